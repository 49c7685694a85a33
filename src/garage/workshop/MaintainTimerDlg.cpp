/*
 * Counts down the running repair of the current car and offers two ways to end it early. show()
 * reads total and elapsed seconds through readClock(); from then on frame() advances them itself
 * and redraws with showTime(), until repairTime falls under 0.01 s and repairComplete() ends the
 * repair. Paying diamonds leads to the same repairComplete(), while a video ends the repair
 * elsewhere and frame() notices it. The flag repairing gates the countdown and both buttons.
 */
#include "garage/workshop/MaintainTimerDlg.h"

#include "core/LocalDB.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/Missions.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/Repairs.h"
#include "ui/ButtonEx.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(MaintainTimerDlg);

static constexpr int kPrice = 2; // diamonds, however long it still takes

void MaintainTimerDlg::describe(Describe& d) {
    using M = MaintainTimerDlg;
    BasePopupUI::describe(d);
    d.field("finishBtn", &M::finishBtn)
        .field("maintainProgressImage", &M::maintainProgressImage)
        .field("maintainTime", &M::maintainTime)
        .field("diamondNum", &M::diamondNum)
        .field("freeRepairBtn", &M::freeRepairBtn)
        .handler("onDiamondRepair", &M::onDiamondRepair)
        .handler("onVedioRepair", &M::onVedioRepair);
}

void MaintainTimerDlg::created() {
    // The countdown adds up frame times, which leave out a stay in the background, so both figures
    // are read anew on return. The listener captures this window, hence destroyed() has to remove
    // it by the kept id.
    lifecycle_ = Engine::onLifecycle([this](Engine::Lifecycle event) {
        if (event == Engine::Lifecycle::Resumed && repairing) readClock();
    });
}
void MaintainTimerDlg::destroyed() { Engine::removeListener(lifecycle_); }

void MaintainTimerDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    parts::write(diamondNum, amount(kPrice));
    // An earlier repairComplete() may still be running the bar to full, which would overwrite the
    // fill that showTime() sets below.
    if (maintainProgressImage) tween::kill(maintainProgressImage);
    readClock();
    repairing = true;
    showTime();
    parts::show(freeRepairBtn, repairs::endsByVideo());
    if (auto* button = freeRepairBtn ? freeRepairBtn->get<Button>() : nullptr) button->interactable = VornSdk::HasRewardAd();
    if (auto* look = freeRepairBtn ? freeRepairBtn->get<ButtonEx>() : nullptr) look->updateBtnInteractiveState();
}

void MaintainTimerDlg::readClock() {
    totalTimeNew = repairs::duration(LocalDB::curCarIdx);
    passedTimeNew = repairs::elapsed(LocalDB::curCarIdx);
    repairTime = totalTimeNew - passedTimeNew;
}

void MaintainTimerDlg::showTime() {
    // With 30 of 120 seconds passed the bar stands at 0.25. A total of 0 can't be divided by and
    // counts as full.
    if (maintainProgressImage)
        maintainProgressImage->fillAmount = totalTimeNew > 0 ? maths::clamp01(passedTimeNew / totalTimeNew) : 1;
    parts::write(maintainTime, repairs::clockText(repairTime));
}

void MaintainTimerDlg::frame() {
    if (!repairing || !isShow) return;
    if (!repairs::isRunning(LocalDB::curCarIdx) && repairTime >= 0.01f) { // a video ended it
        repairing = false;
        return onBack();
    }
    repairTime -= Clock::delta();
    passedTimeNew += Clock::delta();
    showTime();
    if (repairTime < 0.01f) repairComplete(-1);
}

void MaintainTimerDlg::repairComplete(int carIdx) {
    const bool worn = repairs::finish(carIdx < 0 ? LocalDB::curCarIdx : carIdx);
    if (!isShow) return;
    // Stops frame() from ending the repair a second time, and a late tap from being charged,
    // during the 0.5 s until the window closes. The bar needs 0.3 s of that to fill.
    repairing = false;
    if (!worn) return Missions::countMission(XGameConfigs::MissionType::MaintenanceCar); // the others are counted already
    if (maintainProgressImage) tween::to(maintainProgressImage.get(), &Image::fillAmount, 1.0f, 0.3f);
    after(0.5f, &MaintainTimerDlg::onBack);
}

void MaintainTimerDlg::onDiamondRepair() {
    if (!repairing) return;
    Spending::DoBuy(
        XGameConfigs::PriceType::Diamond, kPrice,
        [this] {
            AnalyticsState::TrackEvent_Firebase("spend_virtual_currency",
                                                "item_name,Repair,virtual_currency_name,Diamond,value," + std::to_string(kPrice));
            AnalyticsState::TrackEvent_Spend_Diamonds("RepairFinish", kPrice);
            repairComplete(-1);
            // "Btn-Next" is no field of this window: it is found by its path from two levels above
            // the video button, so moving either in the layout breaks this.
            SceneObject* panel = freeRepairBtn ? freeRepairBtn->parent() : nullptr;
            parts::show(panel ? panel->parent() : nullptr, "OperateCarList/GameBtnParent/Btn-Next", true);
        },
        [] {
            if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoDiamond);
        });
}

void MaintainTimerDlg::onVedioRepair() {
    if (!repairing) return;
    const bool ready = VornSdk::HasRewardAd();
    if (ready)
        RewardVideos::getFreeRepair(LocalDB::curCarIdx);
    else
        NoticeManager::SetNotice(UINoticeType::NetWorking);
    AnalyticsState::TrackEvent_Pim("AD_Video", "InMaintain_Finish", ready ? "Success" : "Failed");
}
