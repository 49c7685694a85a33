/*
 * Runs the garage's upgrade pop-up for one car and sells the next level of the chosen stat, for
 * money or for a reward video. show() settles the car, the stat and whether the upgrade is free
 * before the first drawing, because updateUpgradeLabs() works from these. A success callback
 * raises the level and calls upgraded(), whose animation redraws the page near its end. show() and
 * hide() belong together: one makes room in the CarView, the other takes that back and asks for
 * the car's details to be refreshed.
 */
#include "garage/workshop/UpgradeDlg.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/XUser.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "tutorial/TutorialState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UpgradeDlg);

void UpgradeDlg::describe(Describe& d) {
    UpgradePage::describe(d);
    d.field("upgradeNextTopSpdFill", &UpgradeDlg::upgradeNextTopSpdFill)
        .field("upgradeNextAccFill", &UpgradeDlg::upgradeNextAccFill)
        .field("upgradeNextNosSpdFill", &UpgradeDlg::upgradeNextNosSpdFill)
        .field("upgradeNextHandleFill", &UpgradeDlg::upgradeNextHandleFill)
        .field("upgradeTopSpdFill", &UpgradeDlg::upgradeTopSpdFill)
        .field("upgradeAccFill", &UpgradeDlg::upgradeAccFill)
        .field("upgradeNosSpdFill", &UpgradeDlg::upgradeNosSpdFill)
        .field("upgradeHandleFill", &UpgradeDlg::upgradeHandleFill)
        .handler("OnClick", &UpgradeDlg::OnClick)
        .handler("onUpgradeFull", &UpgradeDlg::onUpgradeFull);
}

UpgradePage::Bars UpgradeDlg::bars(UpgradeType stat) {
    const Bars all[] = {{upgradeTopSpdFill, upgradeNextTopSpdFill},
                        {upgradeAccFill, upgradeNextAccFill},
                        {upgradeNosSpdFill, upgradeNextNosSpdFill},
                        {upgradeHandleFill, upgradeNextHandleFill}};
    return all[static_cast<std::size_t>(stat)];
}
SceneObject* UpgradeDlg::row(UpgradeType stat) {
    // The stat is the index, so the names must keep the order of UpgradeType's values, as must the
    // entries in bars() and in updateCarProperty().
    static constexpr const char* names[] = {"TopSpeed", "ACC", "NosSpeed", "Handle"};
    return object()->child(std::string("ValueBg/ValueDetail/") + names[static_cast<std::size_t>(stat)]);
}

void UpgradeDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    UpgradePage::show(showCompleteEvent, hideCompleteEvent, data);
    // Set directly, since changeCurUpgradeLab() does nothing when the stat is already the chosen
    // one and would then draw nothing for a new car.
    curUpgradeLabIndex = UpgradeType::TopSpeed;
    CarView::showOwnCar(); // a task leads here from any car
    curCarIdx = data.valueOr(LocalDB::curCarIdx);
    // Must be set before the drawing: showChosen() reads it to write the word for free in place of
    // the price and to hide the coin signs.
    onTheHouse = isTutoring();
    updateUpgradeLabs();
    open();
    CarView::makeRoom(true);
}
void UpgradeDlg::hide(const Action& hideCompleteEvent) {
    UpgradePage::hide(hideCompleteEvent);
    CarView::makeRoom(false);
    MsgFacade::sendMsg(MsgType::RefreshCarDetail, false);
}

void UpgradeDlg::changeCurUpgradeLab(int labIndex) {
    const auto stat = static_cast<UpgradeType>(labIndex);
    if (stat == curUpgradeLabIndex) return;
    curUpgradeLabIndex = stat;
    updateUpgradeLabs();
}

void UpgradeDlg::updateUpgradeLabs() {
    const Car* car = carOf(curCarIdx);
    if (!car) return;
    showRows(*car, curUpgradeLabIndex);
    showChosen(*car, curUpgradeLabIndex);
    const bool open = upgrades::level(*car, curUpgradeLabIndex) < upgrades::most(*car);
    // The video button needs a level left to gain, no guide on screen and a stat that isForVideo()
    // allows today.
    parts::show(object(), "Upgrade/Bg/VideoUpgradeBtn",
                open && TutorialState::curDynamicGuideType == TutorialState::UIGuideType::None &&
                    upgrades::isForVideo(curCarIdx, curUpgradeLabIndex));
    // No discount is applied here. The price is rounded to the nearest whole number, 1499.6 to
    // 1500, and onUpgradeFull() rounds in the same way, so label and charge agree.
    showFullUpgrade(*car, object()->child("MaxLevelBtn"), "Content/Price/Num", "Content/Xp/XpNum",
                    static_cast<int>(std::nearbyint(car->fullUpgradePrice.price)));
    upgrades::markFull(*car);
    updateCarProperty();
}

void UpgradeDlg::updateCarProperty() {
    if (!XUser::instance) return;
    XUser::CarData& car = XUser::instance->GetCarData(curCarIdx);
    car.updateCarProperty();
    // The Normal values, not the Real ones that the window after a race shows.
    const float values[] = {car.NormalTopSpeed(), car.NormalAcc(), car.NormalNosSpeed(), car.NormalHandle()};
    for (UpgradeType stat : upgrades::kStats)
        if (Image* bar = bars(stat).now) bar->fillAmount = upgrades::share(stat, values[static_cast<std::size_t>(stat)]);
}

// --- buying

void UpgradeDlg::OnClick(SceneObject* pressed) {
    if (pressed->name == "UpgradeBtn") {
        onUpgradeCar(curUpgradeLabIndex, false);
        // Only the paid button is paused, as its price stays on screen until the redraw.
        pauseButton(pressed);
    } else if (pressed->name == "VideoUpgradeBtn")
        onUpgradeCar(curUpgradeLabIndex, true);
}

// Shared by single and full upgrades, and called only after the levels have been raised.
// fromRecommend changes nothing but the text of the report.
void UpgradeDlg::upgraded(SceneObject* source, int icons) {
    celebrate(source, icons);
    MsgFacade::sendMsg(MsgType::CheckDrivingLicenseLevelUpAnima);
    AnalyticsState::TrackEvent_Firebase("upgrade_car", fromRecommend ? "action,upgrade_popup_finish" : "action,upgrade_active");
}

static void openShop(ShopDlg::ShopTabState tab) {
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::Shop, tab);
}

void UpgradeDlg::onUpgradeCar(UpgradeType stat, bool watchVideoUpgrade) {
    const Car* car = carOf(curCarIdx);
    const int level = car ? upgrades::level(*car, stat) : 0;
    if (!car || level >= upgrades::most(*car)) return;
    // Holds a Ref because the purchase or the video may outlast the window. The level is raised in
    // either case; coins, messages and the report of upgraded() need the window.
    auto raised = [self = Ref<UpgradeDlg>(this), car, stat] {
        upgrades::raise(*car, stat);
        if (self) self->upgraded(self->object()->child("Upgrade/BottomBg/UpgradeBtn"), 10);
    };
    if (watchVideoUpgrade && !VornSdk::HasRewardAd())
        AnalyticsState::TrackEvent_Pim("AD_Video", "GarageUpgrade", "Failed");
    else if (watchVideoUpgrade)
        RewardVideos::showRewardAd(
            [raised] {
                LocalDB::updateDailyADUpgradeInfo(true);
                raised();
                AnalyticsState::TrackEvent_Pim("AD_Video", "GarageUpgrade", "Success");
                AnalyticsState::TrackEvent_Firebase("video_upgrade_car");
            },
            [self = Ref<UpgradeDlg>(this)] {
                if (self) self->after(0.2f, &UpgradeDlg::updateUpgradeLabs);
            });
    else {
        // Ends the free label with this press, so the next redraw shows a price. What is charged
        // now does not hang on the flag but on isTutoring(), which makes it 0; even then the
        // purchase goes through DoBuy(), so the level is raised by the same callback.
        onTheHouse = false;
        const int price = isTutoring() ? 0 : Spending::priceForPlayer(upgrades::price(*car, stat, level));
        // Read before the raise, because the currency may change with the level and the report
        // must name the one that was paid.
        const auto currency = upgrades::currency(*car, level);
        Spending::DoBuy(
            currency, price,
            [=] {
                AnalyticsState::TrackEvent_Spend_Money(currency, upgrades::eventName(stat), price);
                raised();
            },
            [] { openShop(ShopDlg::ShopTabState::NoGold); });
    }
    // Reached by every press that gets past the check at the top, whether or not the upgrade
    // succeeds, so an attempt is enough to end the guide.
    if (LocalDB::upgradeGuideState) LocalDB::updateUpgradeGuideState(false);
}

// Spare: nothing in the game calls these.

void UpgradeDlg::onUpgradeFull() {
    const Car* car = carOf(curCarIdx);
    if (!car || upgrades::isFull(*car)) return;
    const auto currency = car->fullUpgradePrice.priceType;
    const int price = static_cast<int>(std::nearbyint(car->fullUpgradePrice.price));
    Spending::DoBuy(
        currency, price,
        [=, self = Ref<UpgradeDlg>(this)] {
            AnalyticsState::TrackEvent_Spend_Money(currency, "UpgradeMax", price);
            // Comes before the test for the window, so the levels that were paid for are given
            // even if it has closed.
            upgrades::raiseAll(*car);
            if (!self) return;
            self->upgraded(self->object()->child("MaxLevelBtn"), 15);
            // Redraws at once, without waiting for the redraw that the animation brings 1.4
            // seconds later.
            self->updateUpgradeLabs();
        },
        [] { openShop(ShopDlg::ShopTabState::NoDiamond); });
}
