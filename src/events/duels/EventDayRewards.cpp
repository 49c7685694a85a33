/*
 * Shows how far the player has come with the day's event races and pays the rewards for them. The
 * race count and the claim marks live in LocalDB, and each refresh works out flags, items and tip
 * from them. A press is turned from the button's name into an index for claim, which tests it
 * again, writes mark and goods together, saves and refreshes. Buttons, tip and claim share the one
 * test in isClaimable.
 */
#include "events/duels/EventDayRewards.h"

#include <algorithm>

#include "core/LocalDB.h"
#include "economy/EconomyState.h"
#include "economy/rewards/TipManager.h"
#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/io/Settings.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(EventDayRewards);

void EventDayRewards::describe(Describe& d) {
    d.field("activeRewardFlagList", &EventDayRewards::activeRewardFlagList)
        .field("activeRewardItemList", &EventDayRewards::activeRewardItemList)
        .field("activeRewardSet", &EventDayRewards::activeRewardSet)
        .field("eventDayRewardTipTxt", &EventDayRewards::eventDayRewardTipTxt)
        .handler("onClick", &EventDayRewards::onClick);
}

bool EventDayRewards::isClaimable(int reward) {
    // A negative index turns into a huge number here, so the one comparison below covers both ends
    // before races is read.
    const auto at = static_cast<std::size_t>(reward);
    return at < races.size() && LocalDB::getEventDayPlayCount() >= races[at] && !LocalDB::getEventDayRewardReceivedState(reward);
}

std::string EventDayRewards::tip() {
    for (int i = 0; i < static_cast<int>(races.size()); ++i)
        if (isClaimable(i)) return Localization::translate("EventDay_Claim");
    const int raced = LocalDB::getEventDayPlayCount();
    // The first larger count is the next one because races ascends. After 3 races it finds 5 and
    // the tip says 2; after 9 it finds none.
    const auto next = std::ranges::find_if(races, [raced](int count) { return raced < count; });
    if (next == races.end()) return Localization::translate("EventDay_Tomorrow");
    return text::replace(Localization::translate("EventDay_Races"), "{num}", std::to_string(*next - raced));
}

void EventDayRewards::updateEventDayRewardData() {
    for (int i = 0; SceneObject * flag : activeRewardFlagList) parts::show(flag, i++ < LocalDB::getEventDayPlayCount());
    for (int i = 0; SceneObject * item : activeRewardItemList) {
        // The two are worked out from left to right, so both see the same i before it moves on.
        const bool claimed = LocalDB::getEventDayRewardReceivedState(i), open = isClaimable(i++);
        parts::show(item, "ActiveTips/Get", claimed);
        parts::show(item, "ActiveTips/Num", !claimed);
        parts::show(item, "Halo", open);
        if (auto* button = item ? item->get<Button>() : nullptr) button->interactable = open;
    }
    parts::write(eventDayRewardTipTxt, tip());
}

void EventDayRewards::onClick(SceneObject* pressed) {
    for (int i = 0; i < static_cast<int>(races.size()); ++i)
        if (pressed->name == "BgReward_" + std::to_string(i + 1)) claim(i);
}

bool EventDayRewards::claim(int reward) {
    // The list of goods is filled from outside and may be shorter than races, hence a bound of its
    // own.
    if (!isClaimable(reward) || static_cast<std::size_t>(reward) >= activeRewardSet.size()) return false;
    const std::vector<Goods::GoodsData>& goods = activeRewardSet[static_cast<std::size_t>(reward)].reward;
    {
        const Settings::Group together;
        // In one group with the goods, so that a reward is not marked without being given.
        LocalDB::updateEventDayRewardReceivedState(reward, true);
        if (TipManager::instance)
            TipManager::showTip(TipManager::TipMode::ClaimReward, goods, true); // gives them now
        else
            EconomyState::claimGoodsReward(goods, false);
    }
    LocalDB::save();
    updateEventDayRewardData();
    return true;
}
