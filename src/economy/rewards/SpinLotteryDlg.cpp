/*
 * Runs the dialog of a prize wheel whose spins are paid for with reward videos. A click leads to
 * watchFor, and the video's callback spends the chance and calls startSpinLottery, which fixes the
 * prize and the number of steps before anything moves. frame then calls step whenever stepDuration
 * has passed, and the last step leads through getReward to showReward, which brings the buttons
 * back. isSpinning drives the steps and blocks clicks meanwhile. The prizes and the draw come from
 * the LuckyWheel base.
 */
#include "economy/rewards/SpinLotteryDlg.h"

#include <algorithm>

#include "core/Action.h"
#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/rewards/RewardCell.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/ui/Ui.h"
#include "ui/NoticeManager.h"

REGISTER_COMPONENT(SpinLotteryDlg);

void SpinLotteryDlg::describe(Describe& d) {
    BaseUI::describe(d);
    d.field("lotteries", &SpinLotteryDlg::lotteries)
        .field("closeBtn", &SpinLotteryDlg::closeBtn)
        .field("watchBtn", &SpinLotteryDlg::watchBtn)
        .field("againBtn", &SpinLotteryDlg::againBtn)
        .field("prize", &SpinLotteryDlg::prize)
        .field("stepDuration", &SpinLotteryDlg::stepDuration)
        .handler("onClick", &SpinLotteryDlg::onClick);
}

void SpinLotteryDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    timer = 1;
    // Stops at the shorter of the two lists, so a layout with more or fewer slots than rewards is
    // not read past its end.
    for (std::size_t slot = 0; slot < std::min(lotteries.size(), rewards.size()); ++slot)
        rewardCell::show(lotteries[slot], rewardCell::newForm(rewards[slot].reward), "Icon/Num");
    resetRing();
    open(true);
    parts::show(prize, false);
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // showCompleteEvent may have started a spin by now, as the one from goSpinLotteryPanel does;
    // the buttons must then stay hidden until the wheel stops.
    if (!isSpinning) showChances();
    AnalyticsState::TrackEvent_Pim("SpinLotteryDlg", PlayState::eventRacing ? "Event" : "Chapter", "Show");
}

void SpinLotteryDlg::hide(const Action& hideCompleteEvent) {
    BaseUI::hide(hideCompleteEvent);
    open(false);
}

void SpinLotteryDlg::destroyed() {
    // isActive refers to a static flag of the AudioPlayer that outlives the dialog. If the dialog
    // goes while shown, without hide, the flag would stay set and keep other sounds silent.
    if (isShow) isActive = false;
}

void SpinLotteryDlg::open(bool state) {
    isActive = state;
    // Closing brings the music back only if the player has it switched on.
    if (AudioPlayer* player = AudioPlayer::Instance()) player->updateMusicState(!state && LocalDB::musicOn);
}

// --- the price of a spin

void SpinLotteryDlg::showChances() {
    // The extra chance is offered only once the first is used. With neither left, or with no video
    // ready for the extra one, the focus goes to the close button.
    const bool again = !hasFirstChance && hasExtraChance;
    parts::show(closeBtn, true);
    parts::show(watchBtn, hasFirstChance);
    parts::show(againBtn, again);
    Focus::main(hasFirstChance ? watchBtn.get() : again && VornSdk::HasRewardAd() ? againBtn.get() : closeBtn.get());
}

void SpinLotteryDlg::watchFor(bool extra) {
    const std::string label = extra ? "SpinLotteryPlayAgain" : "SpinLotteryPlay";
    if (!VornSdk::HasRewardAd()) {
        NoticeManager::SetNotice(UINoticeType::NetWorking);
        return AnalyticsState::TrackEvent_Pim("AD_Video", label, "Failed");
    }
    RewardVideos::statisticsRewardAdClick();
    // The chance is spent inside the callback, so a video that doesn't get that far leaves it in
    // place. The dialog may be gone by then, hence the Ref that is tested first.
    RewardVideos::showRewardAd([self = Ref<SpinLotteryDlg>(this), extra, label] {
        if (!self) return;
        (extra ? self->hasExtraChance : self->hasFirstChance) = false;
        RewardVideos::watchRewardADSuccess = true;
        self->startSpinLottery();
        AnalyticsState::TrackEvent_Pim("AD_Video", label, "Success");
    });
}

void SpinLotteryDlg::onClick(SceneObject* go) {
    if (isSpinning) return;
    if (go->name == "WatchBtn" && hasFirstChance) watchFor(false);
    if (go->name == "AgainBtn" && hasExtraChance) watchFor(true);
    if (go->name != "CloseBtn") return;
    hide({});
    MsgFacade::sendMsg(MsgType::HideSpinLotteryBtn);
}

bool SpinLotteryDlg::CanBack() {
    // Goes through onClick, so that the back key also sends HideSpinLotteryBtn. The answer is
    // false because the closing is already done here; during a spin closeBtn is hidden and nothing
    // happens.
    if (closeBtn && closeBtn->activeSelf()) onClick(closeBtn);
    return false;
}

// --- the ring

void SpinLotteryDlg::updateLotterySelectState(int index, bool state) {
    if (index >= 0 && index < static_cast<int>(lotteries.size()))
        parts::show(lotteries[static_cast<std::size_t>(index)], "Select", state);
}

int SpinLotteryDlg::nextSlot(bool reverse) const {
    // At least 1, so that an empty ring doesn't divide by zero. Going back adds count - 1 instead
    // of subtracting, which keeps the sum from turning negative: of 8 slots, 0 leads to 7.
    const int count = std::max(1, static_cast<int>(lotteries.size()));
    return (highlighted_ + (reverse ? count - 1 : 1)) % count;
}

void SpinLotteryDlg::resetRing() {
    for (int slot = 0; slot < static_cast<int>(lotteries.size()); ++slot) updateLotterySelectState(slot, slot == 0);
    highlighted_ = 0;
}

void SpinLotteryDlg::startSpinLottery() {
    // stepsTo below is given only the target, not the place of the highlight, so the ring has to
    // stand at slot 0 first.
    resetRing();
    targetIndex = spin(); // it is paid now, and shown when the wheel stops
    allChangeCount = remainChangeCount = stepsTo(targetIndex);
    timer = 0;
    isSpinning = true;
    for (SceneObject* part : {closeBtn.get(), watchBtn.get(), againBtn.get(), prize.get()}) parts::show(part, false);
}

void SpinLotteryDlg::frame() {
    if (isSpinning) {
        if (timer > stepDuration)
            step();
        else
            timer += Clock::delta();
    }
}

// Faster and faster at first, slower at the end.
void SpinLotteryDlg::step() {
    timer = 0;
    // The first nine steps speed up, the last eight slow down. Starting from 1 s, the clamp below
    // makes the pause 0.5 after the first step, then 0.4, 0.3, 0.2 and 0.1, where it stays; at the
    // end it climbs back to 0.5. In a short spin the first rule wins where both apply.
    if (allChangeCount - remainChangeCount < 9)
        stepDuration -= 0.1f;
    else if (remainChangeCount <= 8)
        stepDuration += 0.1f;
    stepDuration = std::clamp(stepDuration, 0.1f, 0.5f);
    --remainChangeCount;
    updateLotterySelectState(highlighted_, false);
    highlighted_ = nextSlot(false);
    updateLotterySelectState(highlighted_, true);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playSound("spinLotterySwitch", true);
    if (remainChangeCount <= 0) getReward();
}

void SpinLotteryDlg::getReward() {
    // Ends the stepping in frame. Clicks are no longer blocked by the flag, but the buttons stay
    // hidden until showReward runs.
    isSpinning = false;
    after(1, &SpinLotteryDlg::showReward);
}

void SpinLotteryDlg::showReward() {
    // Stands in when the target lies past the end of the rewards: no prize is drawn, yet the
    // buttons still return.
    const Goods::GoodsData none{Goods::GoodsType::None, {}, 0};
    const Goods::GoodsData& good =
        targetIndex < static_cast<int>(rewards.size()) ? rewards[static_cast<std::size_t>(targetIndex)].reward : none;
    if (good.goodsType == Goods::GoodsType::Money) {
        rewardCell::show(prize, rewardCell::newForm(good));
        parts::show(prize, true);
        rewardCell::fly(good.goodsId == Goods::GoodsId::Diamond ? fly_type::Gem : fly_type::Coin, prize);
        if (AudioPlayer* player = AudioPlayer::Instance()) player->playSound("LevelUP", true);
    }
    // The prize was granted when the spin began; the counters are told only now, so they don't
    // give it away early.
    MsgFacade::sendMsg(MsgType::UpdateNums);
    showChances();
}

// Spare: nothing in the game calls these.

void SpinLotteryDlg::goSpinLotteryPanel() {
    // Counted before the check for a video, while watchFor counts a click only when one is ready.
    RewardVideos::statisticsRewardAdClick();
    if (!VornSdk::HasRewardAd()) return AnalyticsState::TrackEvent_Pim("AD_Video", "GoSpinLottery", "Failed");
    RewardVideos::showRewardAd([self = Ref<SpinLotteryDlg>(this)] {
        if (!self) return;
        RewardVideos::watchRewardADSuccess = true;
        // The spin waits for showCompleteEvent, and the dialog can vanish in between, so self is
        // tested again inside. No chance is spent on this way in.
        self->show(
            [self] {
                if (self) self->startSpinLottery();
            },
            {}, {});
        MsgFacade::sendMsg(MsgType::HideSpinLotteryBtn);
        AnalyticsState::TrackEvent_Pim("AD_Video", "GoSpinLottery", "Success");
    });
}
