#pragma once

#include <array>
#include <vector>

#include "engine/Component.h"
#include "events/EventState.h"

class Text;

// The rewards for taking part: each day after the second, fifth and ninth event race. Windows carry it as the piece
// "event.dayRewards".
class EventDayRewards : public Component {
public:
    static void describe(Describe& d);
    static constexpr std::array<int, 3> races{2, 5, 9}; // that each reward takes

    std::vector<Ref<SceneObject>> activeRewardFlagList;      // one for each race of the day
    std::vector<Ref<SceneObject>> activeRewardItemList;      // with "ActiveTips/Get", "ActiveTips/Num" and "Halo"
    std::vector<EventState::EventDayReward> activeRewardSet; // in their order
    Ref<Text> eventDayRewardTipTxt;

    void onEnabled() override { updateEventDayRewardData(); }
    void updateEventDayRewardData();
    void onClick(SceneObject* pressed); // "BgReward_1" and so on

    static bool isClaimable(int reward); // 0..2
    bool claim(int reward);              // gives it, once a day, and shows it; a video then doubles it

private:
    static std::string tip();
};
