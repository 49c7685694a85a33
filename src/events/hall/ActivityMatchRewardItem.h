#pragma once

#include <memory>

#include "engine/Component.h"
#include "events/ActivityMatchData.h"

class ActivityMatchRewardGoodIntro;
class Animator;
class Image;

// The reward of one level of the ladder. A press claims it once the level was won; before that it tells what it is.
class ActivityMatchRewardItem : public Component {
public:
    static void describe(Describe& d);
    std::shared_ptr<ActivityMatchData> activityMatchData;
    int matchLevelIdx = 0;
    bool hasReward = false, canReveiveReward = false; // not yet claimed; the level was won
    Ref<Image> iconImg;                               // its animator runs while the reward can be claimed
    Ref<SceneObject> gotImg, canReveiveIcon;
    Ref<ActivityMatchRewardGoodIntro> goodIntro;

    void Init(const std::shared_ptr<ActivityMatchData>& data, const ActivityMatchData::ActivityLevel& level, int levelIdx);
    void RefreshState();
    void OnRewardClick();
};
