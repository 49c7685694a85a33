/*
 * Hands out an event's rank reward after a tap. The tag kept by show() also serves as the state:
 * while it is set and the pop-up is open, another show() is ignored, and once it is empty a claim
 * does nothing.
 */
#include "events/spare/UIEventBattleReward.h"

#include <utility>

#include "engine/Describe.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"

REGISTER_COMPONENT(UIEventBattleReward);

void UIEventBattleReward::describe(Describe& d) {
    using R = UIEventBattleReward;
    BasePopupUI::describe(d);
    d.field("rewardAnim", &R::rewardAnim).field("claimBtn", &R::claimBtn).handler("onClaimReward", &R::onClaimReward);
}

void UIEventBattleReward::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    if (isShow && !curShowRankTag.empty()) return;
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    if (claimBtn) claimBtn->interactable = true;
    curShowRankTag = data.valueOr(std::string());
    if (curShowRankTag.empty()) return onBack(); // nothing to show
    if (rewardAnim) rewardAnim->setInteger("State", 1);
}

void UIEventBattleReward::onClaimReward() {
    if (curShowRankTag.empty()) return;
    if (claimBtn) claimBtn->interactable = false;
    // The exchange empties the tag as it is handed over, so a second tap during the 0.3 seconds
    // before closing stops at the check above.
    EventState::claimEventBattleReward(std::exchange(curShowRankTag, {}));
    if (rewardAnim) rewardAnim->setInteger("State", 2);
    after(rewardAnim ? 0.3f : 0, &UIEventBattleReward::onBack);
}

void UIEventBattleReward::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    curShowRankTag.clear();
}
