#pragma once

#include <vector>

#include "engine/Component.h"

class RewardAdBtnMask;

// Knows whether a video can play and tells it to the covers of all buttons that offer one. Made on first use; survives scenes.
class RewardAdStateManager : public Component {
public:
    static inline Ref<RewardAdStateManager> instance;
    static RewardAdStateManager* Instance(); // made on first use
    void init() {}
    void clear() { btnMaskList.clear(); } // at each change of the scene

    std::vector<Ref<RewardAdBtnMask>> btnMaskList;
    bool sdkNetworkReachable = true, sdkVideoAdLoaded = false;
    float lastCheckedTime = 0; // real seconds

    void addBtnMask(RewardAdBtnMask* btnMask);
    void checkNetworkAndRewardAdState(bool recheckRewardAdStatus);

    void created() override;
    void started() override;
    void frame() override;
    void destroyed() override;

private:
    int lifecycle_ = 0, network_ = 0, adverts_ = 0; // subscriptions
    float pollIn_ = 0;                              // scaled seconds until the first look at the network
};
