#pragma once

#include "engine/Component.h"

// The cover of a button that offers a video. NOT BUILT YET: it always tells that none is ready.
class RewardAdBtnMask : public Component {
public:
    bool networkEnabled = false, rewardAdEnabled = false;
};

class RewardAdBtn : public Component {
public:
    Ref<RewardAdBtnMask> rewardAdBtnMask; // null for none
};
