/*
 * Shows the time played today against four rewards and claims those that are due. OnlineRewards, a
 * base class, supplies the thresholds, the rewards and the claim; the code here turns them into
 * amounts, marks and a bar. show writes the amounts once for each opening, while frame keeps the
 * time and the marks current.
 */
#include "economy/rewards/OnlineRewardDlg.h"

#include "core/Action.h"
#include "core/AudioPlayer.h"
#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "economy/rewards/RewardCell.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "ui/UIProgressBar.h"

REGISTER_COMPONENT(OnlineRewardDlg);

// Indexed by step and used to build the names of cells and marks, such as "Reward5min" and "5Min".
// The order has to match the thresholds and rewards, and a further step needs an entry here.
static constexpr const char* kMinutes[] = {"5", "15", "30", "60"};

void OnlineRewardDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("panel", &OnlineRewardDlg::panel)
        .field("fillBar", &OnlineRewardDlg::fillBar)
        .field("onlineText", &OnlineRewardDlg::onlineText)
        .handler("onGetReward", &OnlineRewardDlg::onGetReward);
}

void OnlineRewardDlg::created() {
    // refresh passes a share from 0 to 1, not seconds.
    if (fillBar) fillBar->setMaxValue(1);
}

void OnlineRewardDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    for (std::size_t step = 0; step < onlineRewards.size(); ++step) {
        const SceneObject* cells = panel ? panel->child(std::string("Reward") + kMinutes[step] + "min") : nullptr;
        int gold = 0, diamonds = 0;
        for (const Goods::GoodsData& good : onlineRewards[step].onlineReward)
            if (good.goodsType == Goods::GoodsType::Money)
                (good.goodsId == Goods::GoodsId::Gold ? gold : diamonds) += good.goodsNum;
        parts::show(cells, "Goods/Gold", gold > 0);
        parts::write(cells, "Goods/Gold/Text", amount(gold));
        parts::show(cells, "Goods/Diamond", diamonds > 0);
        parts::write(cells, "Goods/Diamond/Text", amount(diamonds));
    }
    refresh();
    AnalyticsState::TrackEvent_Pim("OnlineRewardDlg", "Garage", "Show");
}

void OnlineRewardDlg::frame() {
    writeTime();
    // The clock is written in each frame, the marks, which need many lookups by name, in every
    // 50th.
    if (++temp % 50 == 0) refresh();
}

void OnlineRewardDlg::writeTime() {
    parts::write(onlineText, Tools::convertToMinuteTime_NoH(static_cast<int>(LocalDB::onlineTime)));
}

void OnlineRewardDlg::refresh() {
    writeTime();
    const float time = LocalDB::onlineTime;
    const SceneObject* bar = object()->descendant("ProcessBar");
    int claimable = 0, highest = -1;
    for (int step = 0; step < static_cast<int>(thresholds.size()); ++step) {
        // A step that is reached but can't be claimed counts as claimed.
        const bool waits = canClaim(step), claimed = isReached(step) && !waits;
        if (waits) highest = step, ++claimable;
        const std::string minutes = kMinutes[step], cell = "Reward" + minutes + "min", mark = minutes + "Min";
        parts::show(panel, cell + "/Select", waits);
        parts::show(panel, cell + "/Recevied", claimed);
        parts::show(bar, mark + "/Received", claimed);
        parts::show(bar, mark + "/CanReceive", false);
    }
    // The loop has put out all these marks; the highest waiting step alone gets one. If the steps
    // of 5 and 15 minutes wait, it is the one at 15.
    if (claimable > 0 && claimable < 4) parts::show(bar, std::string(kMinutes[highest]) + "Min/CanReceive", true);
    // With a whole bar of 3600 seconds, 900 seconds fill a quarter.
    if (fillBar) fillBar->setValueNoTween(std::clamp(time / totalTime, 0.0f, 1.0f));
    SceneObject* button = object()->descendant("Claim");
    parts::show(button, claimable > 0);
}

void OnlineRewardDlg::onGetReward() {
    const Claim paid = claim();
    if (!paid.steps.empty()) {
        // Icons for all steps paid at once start from one cell, that of the last step in the list.
        const SceneObject* source = panel ? panel->child(std::string("Reward") + kMinutes[paid.steps.back()] + "min") : nullptr;
        if (paid.gold > 0) rewardCell::fly(fly_type::Coin, source);
        if (paid.diamonds > 0) rewardCell::fly(fly_type::Gem, source);
        for (int step : paid.steps) parts::show(panel, std::string("Reward") + kMinutes[step] + "min/Get", true);
        AudioPlayer::play("LevelUP");
    }
    // Also runs when nothing was paid, so the button and marks match the state after a refused
    // claim.
    refresh();
}
