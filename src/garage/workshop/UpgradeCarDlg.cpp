/*
 * Runs the upgrade window that follows a race, for the car in LocalDB::curCarIdx: it sells single
 * levels, all levels or the car itself, and leads on to the next step or a replay. show() sets the
 * window up, and updateLabs() redraws it from the car's levels and curUpgradeLabIdx. Levels rise
 * only in the success callback of a purchase or a reward video; celebrate() then plays the
 * animation and has the page redrawn through refresh(). Whether GameUI exists decides what Back
 * does and which shop opens when money is short.
 */
#include "garage/workshop/UpgradeCarDlg.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/XUser.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/ShopOffers.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/ui/Ui.h"
#include "garage/CarPurchase.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarRenderHelper.h"
#include "race/GameUI.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UpgradeCarDlg);

void UpgradeCarDlg::describe(Describe& d) {
    using U = UpgradeCarDlg;
    UpgradePage::describe(d);
    d.field("topSpeedPanel", &U::topSpeedPanel)
        .field("accPanel", &U::accPanel)
        .field("nosSpeedPanel", &U::nosSpeedPanel)
        .field("handlePanel", &U::handlePanel)
        .field("fullBtn", &U::fullBtn)
        .field("freeCoinBtn", &U::freeCoinBtn)
        .field("upgradeBtn", &U::upgradeBtn)
        .field("videoUpgradeBtn", &U::videoUpgradeBtn)
        .field("limitFreeCarPanel", &U::limitFreeCarPanel)
        .field("buyCarBtn", &U::buyCarBtn)
        .field("uiTopSpdFill", &U::uiTopSpdFill)
        .field("uiAccFill", &U::uiAccFill)
        .field("uiNosSpdFill", &U::uiNosSpdFill)
        .field("uiHandleFill", &U::uiHandleFill)
        .field("uiNextTopSpdFill", &U::uiNextTopSpdFill)
        .field("uiNextAccFill", &U::uiNextAccFill)
        .field("uiNextNosSpdFill", &U::uiNextNosSpdFill)
        .field("uiNextHandleFill", &U::uiNextHandleFill)
        .handler("onClick", &U::onClick)
        .handler("onBuyCar", &U::onBuyCar)
        .handler("onFreeGold", &U::onFreeGold)
        .handler("onNext", &U::onNext)
        .handler("onReplay", &U::onReplay);
}

// The stat serves as the index, so the entries must stand in the order of UpgradeType's values.
// The same holds for row() and for the values in updateProperty(); a new stat needs an entry in
// all three.
UpgradePage::Bars UpgradeCarDlg::bars(UpgradeType stat) {
    const Bars all[] = {{uiTopSpdFill, uiNextTopSpdFill},
                        {uiAccFill, uiNextAccFill},
                        {uiNosSpdFill, uiNextNosSpdFill},
                        {uiHandleFill, uiNextHandleFill}};
    return all[static_cast<std::size_t>(stat)];
}
SceneObject* UpgradeCarDlg::row(UpgradeType stat) {
    SceneObject* const rows[] = {topSpeedPanel, accPanel, nosSpeedPanel, handlePanel};
    return rows[static_cast<std::size_t>(stat)];
}

// --- opening

void UpgradeCarDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    UpgradePage::show(showCompleteEvent, hideCompleteEvent, data);
    showWays();
    updateLimitCarState();
    // Set directly and drawn by the next line. changeUpgradeLab() returns when the index is
    // unchanged, so on a second opening it could leave the old figures standing.
    curUpgradeLabIdx = 0;
    updateLabs();
    open();
    if (auto* picture = object()->get<CarRenderHelper>("Picture")) picture->renderPlayersCar(LocalDB::curCarIdx);
    Focus::main({upgradeBtn, object()->child("BtnNext")});
}

void UpgradeCarDlg::showWays() {
    parts::show(freeCoinBtn, ShopOffers::freeGoldWait() == 0 && ShopOffers::freeMoneyLeft() && RewardVideos::hasRewardVideos());
    // A replay is offered only after a normal race outside an event, and not while the car is due
    // for maintenance.
    if (PlayState::gameType != PlayState::GameType::Normal || PlayState::eventRacing ||
        GarageState::CheckCarMustMaintain(LocalDB::curCarIdx))
        parts::show(object(), "BtnReplay", false);
}

void UpgradeCarDlg::changeUpgradeLab(int index) {
    if (index == curUpgradeLabIdx) return;
    curUpgradeLabIdx = index;
    updateLabs();
}

void UpgradeCarDlg::updateLabs() {
    const Car* car = carOf(LocalDB::curCarIdx);
    if (!car) return;
    // The index is -1 until the first show(); the lower bound turns that into 0, a valid entry for
    // the tables indexed by stat.
    const auto chosen = static_cast<UpgradeType>(std::max(0, curUpgradeLabIdx));
    showRows(*car, chosen);
    showChosen(*car, chosen);
    parts::show(videoUpgradeBtn,
                upgrades::level(*car, chosen) < upgrades::most(*car) && upgrades::isForVideo(LocalDB::curCarIdx, chosen));
    showFullUpgrade(*car, fullBtn, "Price/Num", "Xp/XpNum", Spending::priceForPlayer(car->fullUpgradePrice.price));
    upgrades::markFull(*car);
    updateProperty();
}

void UpgradeCarDlg::updateProperty() {
    if (!XUser::instance) return;
    XUser::CarData& car = XUser::instance->GetCarData(LocalDB::curCarIdx);
    car.updateCarProperty();
    // These bars show the car's Real values, whereas showRows() fills the bars for the next level
    // from upgrades::value(). UpgradeDlg uses the Normal values here, so the two windows may
    // differ for the same car.
    const float values[] = {car.RealTopSpeed(), car.RealAcc(), car.RealNosSpeed(), car.RealHandle()};
    for (UpgradeType stat : upgrades::kStats)
        if (Image* bar = bars(stat).now) bar->fillAmount = upgrades::share(stat, values[static_cast<std::size_t>(stat)]);
}

// --- buying

void UpgradeCarDlg::onClick(SceneObject* pressed) {
    const auto chosen = static_cast<UpgradeType>(std::max(0, curUpgradeLabIdx));
    if (pressed->name == "MaxLevelBtn")
        onFullUpgrade();
    else if (pressed->name == "VideoBtn" || pressed->name == "UpgradeBtn")
        onUpgrade(chosen, pressed->name == "VideoBtn");
    if (pressed->name == "UpgradeBtn") pauseButton(pressed);
}

// While GameUI exists the window closes first, and the message names the one that reopens it. Only
// the other branch picks a tab by the kind of money that was short.
void UpgradeCarDlg::shopFor(PriceType money) {
    using Tab = ShopDlg::ShopTabState;
    if (GameUI::instance) {
        hide({});
        MsgFacade::sendMsg(MsgType::ShowInnerShop, MsgType::ShowUpgradeCar); // comes back here
    } else if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UIPopup::Shop, money == PriceType::Gold ? Tab::NoGold : Tab::NoDiamond);
}

// Other kinds of price end here without either callback being run. The price is cut, not rounded:
// 199.8 after the discount is charged as 199. When the purchase fails the shop opens first, then
// the caller's own failure action runs.
void UpgradeCarDlg::doBuy(PriceType priceType, float price, const Action& success, const Action& failure) {
    if (priceType != PriceType::Gold && priceType != PriceType::Diamond) return;
    Spending::DoBuy(priceType, static_cast<int>(Spending::exactPriceForPlayer(price)), success, [=, this] {
        shopFor(priceType);
        callIfSet(failure);
    });
}

void UpgradeCarDlg::onUpgrade(UpgradeType stat, bool watchVideoUpgrade) {
    const Car* car = carOf(LocalDB::curCarIdx);
    const int level = car ? upgrades::level(*car, stat) : 0;
    // A stat at its top level has no next price, so a late press ends here before anything is
    // charged or any video starts.
    if (!car || level >= upgrades::most(*car)) return;
    // A purchase or a video may end after the window is gone. The level is raised regardless,
    // since it has been paid for, and only the animation depends on the window still being there.
    auto raised = [self = Ref<UpgradeCarDlg>(this), car, stat] {
        upgrades::raise(*car, stat);
        AnalyticsState::TrackEvent_Firebase("upgrade_car");
        if (self) self->celebrate(self->row(stat), 10);
    };
    if (!watchVideoUpgrade) {
        // Price and currency belong to the level before the raise. They are read now and copied
        // into the callback, because once the level has risen the same calls would answer for the
        // next one.
        const float price = upgrades::price(*car, stat, level);
        const PriceType money = upgrades::currency(*car, level);
        return doBuy(money, price, [=] {
            AnalyticsState::TrackEvent_Spend_Money(money, upgrades::eventName(stat), static_cast<int>(price));
            raised();
        });
    }
    if (!VornSdk::HasRewardAd()) return AnalyticsState::TrackEvent_Pim("AD_Video", "RaceOverUpgrade", "Failed");
    RewardVideos::showRewardAd(
        [raised] {
            // Recorded before the raise, so the redraw that follows the animation asks
            // isForVideo() with this video already entered.
            LocalDB::updateDailyADUpgradeInfo(true);
            raised();
            AnalyticsState::TrackEvent_Pim("AD_Video", "RaceOverUpgrade", "Success");
        },
        [self = Ref<UpgradeCarDlg>(this)] {
            // Without a reward no animation runs, and so nothing else would redraw the page.
            if (self) self->after(0.2f, &UpgradeCarDlg::updateLabs);
        });
}

void UpgradeCarDlg::onFullUpgrade() {
    const Car* car = carOf(LocalDB::curCarIdx);
    if (!car || upgrades::isFull(*car)) return;
    const auto full = car->fullUpgradePrice;
    doBuy(full.priceType, full.price, [=, this] {
        AnalyticsState::TrackEvent_Spend_Money(full.priceType, "UpgradeMax", static_cast<int>(full.price));
        upgrades::raiseAll(*car);
        AnalyticsState::TrackEvent_Firebase("upgrade_car");
        celebrate(fullBtn, 10);
    });
}

// --- the car that was free this week

void UpgradeCarDlg::updateLimitCarState() {
    if (!limitFreeCarPanel || !buyCarBtn) return;
    const Car* car = carOf(LocalDB::curCarIdx);
    // The offer needs a car that is free for now and not owned, so once the car is bought the next
    // call hides the panel.
    const bool offered =
        car && GarageState::isCarLimitFree(LocalDB::curCarIdx) && !LocalDB::isCarUnlocked(LocalDB::curCarIdx, car->name);
    limitFreeCarPanel->setActive(offered);
    if (!offered) return;
    parts::show(buyCarBtn, "Diamond", car->unlockPrice.priceType == PriceType::Diamond);
    parts::show(buyCarBtn, "Coin", car->unlockPrice.priceType == PriceType::Gold);
    parts::write(buyCarBtn, "Price", amount(Spending::priceForPlayer(car->unlockPrice.price)));
}

void UpgradeCarDlg::onBuyCar() {
    const Car* car = carOf(LocalDB::curCarIdx);
    if (!car || !Spending::canBuyThisCarByGoldOrDiamonds(*car)) return;
    // Success only hides the offer, and failure opens the shop for the car's own currency. That
    // currency is copied when the purchase starts.
    buyCar(
        LocalDB::curCarIdx, static_cast<int>(Spending::exactPriceForPlayer(car->unlockPrice.price)),
        [this] { parts::show(limitFreeCarPanel, false); }, [this, money = car->unlockPrice.priceType] { shopFor(money); });
}

// --- the ways on

void UpgradeCarDlg::onFreeGold() {
    // Hidden before the video starts, so that one offer cannot be pressed twice. The next show()
    // decides anew whether to bring it back.
    parts::show(freeCoinBtn, false);
    RewardVideos::getFreeGold();
}
void UpgradeCarDlg::onNext() {
    hide({});
    if (GameUI::instance) GameUI::instance->gameSettle("UpgradeCar_Next", false);
}
// While GameUI exists, Back does the same as Next. onNext() has already closed the window by then,
// so false keeps the caller from going back as well.
bool UpgradeCarDlg::CanBack() {
    if (!GameUI::instance) return true;
    onNext();
    return false;
}
void UpgradeCarDlg::onReplay() {
    hide({});
    MsgFacade::sendMsg(MsgType::RestartGame);
}
