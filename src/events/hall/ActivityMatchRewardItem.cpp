/*
 * Draws the reward of one ladder level and answers presses on it. Init ties it to the shared
 * ladder data, and RefreshState derives the whole look from that data, so it has to run again
 * whenever a claim or a win changes it.
 */
#include "events/hall/ActivityMatchRewardItem.h"

#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "events/LadderRewards.h"
#include "events/hall/ActivityMatchRewardGoodIntro.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(ActivityMatchRewardItem);

void ActivityMatchRewardItem::describe(Describe& d) {
    using I = ActivityMatchRewardItem;
    d.field("iconImg", &I::iconImg)
        .field("gotImg", &I::gotImg)
        .field("canReveiveIcon", &I::canReveiveIcon)
        .field("goodIntro", &I::goodIntro)
        .handler("OnRewardClick", &I::OnRewardClick);
}

void ActivityMatchRewardItem::Init(const std::shared_ptr<ActivityMatchData>& data, const ActivityMatchData::ActivityLevel& level,
                                   int levelIdx) {
    activityMatchData = data;
    matchLevelIdx = levelIdx;
    if (iconImg) iconImg->sprite = UiState::getGoodSprite(level.reward);
    parts::write(object(), "Num", std::to_string(levelIdx + 1));
    // The intro gets its good before RefreshState() enables or closes it.
    if (goodIntro) goodIntro->init(level.reward, levelIdx);
    RefreshState();
}

void ActivityMatchRewardItem::RefreshState() {
    if (!activityMatchData) return;
    hasReward = ladder::isUnclaimed(*activityMatchData, matchLevelIdx);
    canReveiveReward = ladder::isWon(*activityMatchData, matchLevelIdx);
    // Unclaimed and won: the icon moves and can be claimed. Unclaimed and not won: the icon is
    // still and the intro is enabled. Claimed: only gotImg is left of the two pictures.
    const bool waits = hasReward && canReveiveReward;
    parts::show(gotImg, !hasReward);
    parts::show(canReveiveIcon, waits);
    if (iconImg) {
        iconImg->object()->setActive(hasReward);
        if (auto* animator = iconImg->object()->get<Animator>()) animator->setEnabled(waits);
    }
    if (goodIntro) goodIntro->setEnable(hasReward && !canReveiveReward);
}

void ActivityMatchRewardItem::OnRewardClick() {
    if (!activityMatchData) return;
    // A successful claim redraws and ends here; when nothing was claimed, the press toggles the
    // intro instead.
    if (ladder::claimReward(*activityMatchData, matchLevelIdx)) return RefreshState();
    if (goodIntro) goodIntro->switchState();
}
