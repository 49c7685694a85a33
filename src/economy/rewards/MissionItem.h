#pragma once

#include "core/MissionTypes.h"
#include "engine/Component.h"

// A row of the missions: what is asked, how far the player is, what it pays.
class MissionItem : public Component {
public:
    static void describe(Describe& d);

    int itemId = 0;    // into the tasks, or into the achievements
    int itemIndex = 0; // place in the list
    MissionTypes::ContentType type = MissionTypes::ContentType::None;
    bool completed = false, rewardGetted = false;

    void updateState(int id, int index, MissionTypes::ContentType tp);
    void onGetReward();
    void onGoto(); // to where the mission is played
};
