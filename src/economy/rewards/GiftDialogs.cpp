/*
 * Two dialogs that each hand over a gift at the press of one button. show() makes the button
 * usable and writes the amounts; onClick() asks the gift to be claimed, and only on success locks
 * the button, sends the icons flying and closes after kLeaving seconds. A refused claim closes the
 * dialog at once.
 */
#include "economy/rewards/GiftDialogs.h"

#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/helpers/Tools.h"
#include "economy/Gifts.h"
#include "economy/rewards/RewardCell.h"
#include "engine/Describe.h"
#include "engine/ui/Controls.h"
#include "online/OnlineState.h"

REGISTER_COMPONENT(VersionRewardDlg);
REGISTER_COMPONENT(ReturnGiftDlg);

// The gift is seen to leave. A second press meanwhile reaches nothing, neither here nor in the garage behind.
static constexpr float kLeaving = 0.7f; // seconds
// A missing object, or one without a Button, is passed over.
static void allow(SceneObject* button, bool state) {
    if (auto* control = button ? button->get<Button>() : nullptr) control->interactable = state;
}

void VersionRewardDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.handler("onClick", &VersionRewardDlg::onClick);
}

void VersionRewardDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // A claim leaves the button locked, so it has to be freed in case the same dialog is shown
    // again.
    allow(object()->child("Bg/ReceiveBtn"), true);
    parts::write(object(), "Bg/RewardImage/Diamond/Num", amount(VersionGift::diamonds));
    parts::write(object(), "Bg/RewardImage/Coins/Num", amount(VersionGift::gold));
}

void VersionRewardDlg::onClick(SceneObject* go) {
    if (go->name != "ReceiveBtn") return;
    if (!VersionGift::claim()) return onBack();
    allow(go, false);
    rewardCell::fly(fly_type::Gem, object()->child("Bg/RewardImage/Diamond"));
    rewardCell::fly(fly_type::Coin, object()->child("Bg/RewardImage/Coins"));
    AudioPlayer::play("LevelUP");
    after(kLeaving, &VersionRewardDlg::onBack);
}

void ReturnGiftDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("rewardPrefab", &ReturnGiftDlg::rewardPrefab).handler("onClick", &ReturnGiftDlg::onClick);
}

void ReturnGiftDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    allow(object()->descendant("ClaimBtn"), true);
    if (!OnlineState::returnGift || !rewardPrefab) return;
    for (const Goods::GoodsData& good : OnlineState::returnGift->goods) {
        // The prefab serves as the template, and each row is placed beside it under the same
        // parent. The row is switched on only after it has been filled.
        SceneObject* row = Tools::instantiateUI(rewardPrefab, rewardPrefab->parent(), rewardPrefab->localPosition());
        const bool money = good.goodsType == Goods::GoodsType::Money;
        // A row has both pictures and shows the one that fits: gold shows "Coins" alone, and a
        // good that is not money shows neither.
        parts::show(row, "Coins", money && good.goodsId == Goods::GoodsId::Gold);
        parts::show(row, "Diamonds", money && good.goodsId == Goods::GoodsId::Diamond);
        parts::write(row, "Text", amount(good.goodsNum));
        row->setActive(true);
    }
}

void ReturnGiftDlg::onClick(SceneObject* go) {
    if (go->name != "ClaimBtn") return;
    // Read before the claim, since the difference tells what the gift held. If gold goes from 100
    // to 600 and diamonds stay at 20, only coins fly.
    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    if (!ReturningGift::claim()) return onBack();
    allow(go, false);
    if (LocalDB::gold > gold) rewardCell::fly(fly_type::Coin, go);
    if (LocalDB::diamond > diamonds) rewardCell::fly(fly_type::Gem, go);
    AudioPlayer::play("LevelUP");
    after(kLeaving, &ReturnGiftDlg::onBack);
}
