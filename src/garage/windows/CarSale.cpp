/*
 * Runs the dialogs that sell a car or lend it for a drive: a sale at a reduced price, a notice for
 * a locked car, a smaller one with only a price, and an offer of a test drive before a race. Each
 * `show` finds the car and works out what to display, and the dialogs that sell keep the price so
 * that the later click charges what was shown. Purchases go through `buyCar` with one closure for
 * success and one that leads to the shop. Test drives depend on a reward video, whose callback
 * chooses the car. Choosing the car comes before any message that starts the race.
 */
#include "garage/windows/CarSale.h"

#include <cmath>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/Text.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "garage/CarPurchase.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/TopBar.h"
#include "race/RaceState.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(CarSaleDlg);
REGISTER_COMPONENT(LockedCarTipDlg);
REGISTER_COMPONENT(LockedCarTipBuyDlg);
REGISTER_COMPONENT(TestDriveDlg);

using PriceType = XGameConfigs::PriceType;
using Tab = ShopDlg::ShopTabState;

namespace {

// With the usual rounding mode, halves go to the even number: 2.5 gives 2 and 3.5 gives 4.
int nearest(float value) { return static_cast<int>(std::nearbyint(value)); }

void openShop(Tab tab) {
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::Shop, tab);
}

} // namespace

// --- the car that was just driven

void CarSaleDlg::describe(Describe& d) {
    using C = CarSaleDlg;
    BasePopupUI::describe(d);
    d.field("testDrivePanel", &C::testDrivePanel)
        .field("goldTxt", &C::goldTxt)
        .field("diamondTxt", &C::diamondTxt)
        .handler("commonClick", &C::commonClick)
        .handler("onGetFreeTrialCar", &C::onGetFreeTrialCar);
}

void CarSaleDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    updateNums();
    // Opened without an index, the dialog shows the car it had last.
    updateContent(data.valueOr(curCarIdx));
    // From here on the showcase is rearranged for the sale: the top bar and the class list go, the
    // car's figures appear. `hide` has to undo it.
    CarView::makeRoom(true);
    if (TopBar* bar = TopBar::instance) {
        bar->SetTopBarActive(false);
        bar->SetTopBarStarState(false);
    }
    MsgFacade::sendMsg(MsgType::SetCarRangeUIActive, false);
    MsgFacade::sendMsg(MsgType::SetCarArgumentActive, true);
    MsgFacade::sendMsg(MsgType::SetCarArgumentState, CarView::CarArgumentState::Normal);
}

void CarSaleDlg::hide(const Action& hideCompleteEvent) {
    BasePopupUI::hide(hideCompleteEvent);
    if (TopBar* bar = TopBar::instance) {
        bar->SetTopBarActive(true);
        // The stars stay off here too, although the bar itself comes back; the class list likewise
        // stays hidden.
        bar->SetTopBarStarState(false);
    }
    MsgFacade::sendMsg(MsgType::SetCarRangeUIActive, false);
    MsgFacade::sendMsg(MsgType::SetCarArgumentActive, false);
    CarView::makeRoom(false);
}

void CarSaleDlg::updateNums() {
    parts::write(goldTxt, amount(LocalDB::gold));
    parts::write(diamondTxt, amount(LocalDB::diamond));
}

// Shows the car in the showcase and fills the sale panel. `curCarIdx` and `carPriceNum` are kept
// for `commonClick`, so this must have run before a purchase.
void CarSaleDlg::updateContent(int carIdx) {
    if (CarView* view = CarView::Instance()) view->updateCurCar(carIdx, true, false, false);
    curCarIdx = std::max(0, carIdx);
    const XGameConfigs::Car* car = catalogue::carAt(curCarIdx);
    // An index without a car hides the panel, and the rest is skipped.
    parts::show(testDrivePanel, car);
    if (!car) return;
    const int before = nearest(car->unlockPrice.price);
    // A fifth off the rounded price: 999 becomes 799.2 and is sold for 799.
    carPriceNum = nearest(static_cast<float>(before) * 0.8f);
    parts::show(testDrivePanel, "IconDiamond", car->unlockPrice.priceType == PriceType::Diamond);
    parts::show(testDrivePanel, "IconGold", car->unlockPrice.priceType != PriceType::Diamond);
    // Shown when the car's class is above the player's licence; the comparison relies on the order
    // in which the classes are declared.
    parts::show(testDrivePanel, "License", static_cast<int>(car->carRangeId) > static_cast<int>(PlayState::curDrivingLicense));
    parts::write(testDrivePanel, "License",
                 text::replace(Localization::translate("Sale_License"), "{tmp}", nameOf(car->carRangeId)));
    parts::write(testDrivePanel, "PriceBefore", amount(before));
    parts::write(testDrivePanel, "PriceAfter", amount(carPriceNum));
}

// One handler for all the buttons, told apart by object name, so renaming a button in the scene
// disconnects it here. The three names for buying do the same thing.
void CarSaleDlg::commonClick(SceneObject* btn) {
    if (btn->name == "Btn-NotBuy") {
        // Declining also drops any waiting reward listeners.
        RewardVideos::removeAllRewardListener();
        onBack();
    } else if (btn->name == "OnlyCar" || btn->name == "TestCar" || btn->name == "RandomTestCar")
        buyCar(
            curCarIdx, carPriceNum,
            [self = Ref<CarSaleDlg>(this)] {
                // The dialog may be gone when the purchase completes; the garage is told to
                // refresh either way.
                if (self) self->onBack();
                MsgFacade::sendMsg(MsgType::RefreshCarDetail);
            },
            [car = curCarIdx] {
                RaceState::carSaleIdx = car; // the offer comes back once the shop closes
                openShop(Tab::Diamond);
            });
}

// Spare: nothing in the game calls these.

static void showCurrency(SceneObject* gold, SceneObject* diamond, PriceType money) {
    // A price type that is neither gold nor diamonds, such as a daily gift, hides both icons.
    parts::show(gold, money == PriceType::Gold);
    parts::show(diamond, money == PriceType::Diamond);
}

static bool owned(const XGameConfigs::Car& car) { return LocalDB::isCarUnlocked(CarCatalogue::getCarIdx(car), car.name); }

static void choose(const XGameConfigs::Car& car) { chooseCar(CarCatalogue::getCarIdx(car)); }

// `success` runs from the video's own callback, so nothing is lent before that; the event is
// reported after it.
static void playTestDrive(const Action& success) {
    RewardVideos::showRewardAd([success] {
        callIfSet(success);
        AnalyticsState::TrackEvent_Pim("AD_Video", "LockedCar_Test", "Success");
    });
}
static bool hasVideo() {
    // The click is counted even if no video turns out to be ready.
    RewardVideos::statisticsRewardAdClick();
    if (VornSdk::HasRewardAd()) return true;
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    AnalyticsState::TrackEvent_Pim("AD_Video", "LockedCar_Test", "Failed");
    return false;
}

// Disables the pressed button for 3 seconds so that a second press does not repeat the action. The
// object must have a `Button`, as it is used without a check.
static void rest(SceneObject* pressed) {
    auto* button = pressed->get<Button>();
    button->interactable = false;
    tween::timer(button, 3, [button] { button->interactable = true; });
}

void LockedCarTipDlg::describe(Describe& d) {
    using L = LockedCarTipDlg;
    BasePopupUI::describe(d);
    d.field("carImg", &L::carImg)
        .field("videoBtn", &L::videoBtn)
        .field("buyCarBtn", &L::buyCarBtn)
        .field("dailyCarBtn", &L::dailyCarBtn)
        .field("maintainBtn", &L::maintainBtn)
        .field("coinIcon", &L::coinIcon)
        .field("diamondIcon", &L::diamondIcon)
        .field("carNameTxt", &L::carNameTxt)
        .field("priceTxt", &L::priceTxt)
        .handler("onClose", &L::onClose)
        .handler("onBuyCar", &L::onBuyCar)
        .handler("goMaintain", &L::goMaintain)
        .handler("watchVideoTestDrive", &L::watchVideoTestDrive);
}

// Decides which of the buttons fit the car. An owned car offers maintenance; one that is not owned
// and within the licence offers either a purchase or the daily gift; one above the licence offers
// neither.
void LockedCarTipDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    const DataStruct about = data.valueOr(DataStruct{});
    carData = catalogue::nearestCar(about.intAttr);
    if (!carData) return;
    // Kept until a purchase or a video has succeeded.
    successAction = about.successActionAttr;
    const PriceType money = carData->unlockPrice.priceType;
    const bool mine = owned(*carData);
    const bool licensed = static_cast<int>(PlayState::curDrivingLicense) >= static_cast<int>(carData->carRangeId);
    const bool sold = !mine && licensed, gift = money == PriceType::DailyGift;
    // 0 means there is nothing to buy here; otherwise this is the price that `onBuyCar` charges.
    priceNum = sold ? Spending::priceForPlayer(carData->unlockPrice.price) : 0;
    // Needs both the caller's consent, passed in `boolAttr`, and a video to show.
    parts::show(videoBtn, about.boolAttr && RewardVideos::hasRewardVideos());
    parts::show(maintainBtn, mine);
    parts::show(dailyCarBtn, sold && gift);
    parts::show(buyCarBtn, sold && !gift);
    if (priceTxt) parts::show(priceTxt->object()->parent(), sold && !gift);
    showCurrency(coinIcon, diamondIcon, money);
    parts::write(priceTxt, amount(priceNum));
    parts::write(carNameTxt, XGameConfigs::carShowName(carData->name));
    // A picture with a render helper shows the player's own car; otherwise the ready-made image is
    // used.
    if (auto* picture = carImg ? carImg->object()->get<CarRenderHelper>() : nullptr)
        picture->renderPlayersCar(CarCatalogue::getCarIdx(*carData));
    else if (carImg)
        carImg->sprite = UiState::getCarImg(CarCatalogue::getCarIdx(*carData));
}

void LockedCarTipDlg::onBuyCar() {
    // Taken before the dialog closes, so that the steps after `onBack` do not rely on what closing
    // leaves behind.
    const XGameConfigs::Car* car = carData;
    onBack();
    if (!car) return;
    const PriceType money = car->unlockPrice.priceType;
    // Gift cars have no price to pay; they come from the login reward window.
    if (money == PriceType::DailyGift) {
        if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::LoginReward);
        return;
    }
    if (!Spending::canBuyThisCarByGoldOrDiamonds(*car)) return;
    buyCar(
        CarCatalogue::getCarIdx(*car), priceNum,
        [car, then = std::exchange(successAction, {})] {
            choose(*car);
            callIfSet(then);
        },
        [money] { openShop(money == PriceType::Gold ? Tab::NoGold : Tab::NoDiamond); });
}

void LockedCarTipDlg::goMaintain() {
    // Taken out before `onBack`, so that closing this dialog finds it empty. It is handed on to
    // the maintenance window instead, or to the message if there is no window manager.
    const Action then = std::exchange(hideEvent, {});
    onBack();
    if (UIManager* windows = UIManager::Instance())
        windows->ShowUI(UIPopup::Maintain, {}, {}, then);
    else
        MsgFacade::sendMsg(MsgType::ShowMaintainDlg, {}, {}, then);
}

void LockedCarTipDlg::watchVideoTestDrive() {
    // Asked first, so that the dialog stays open when there is no video.
    if (!hasVideo()) return;
    onBack();
    if (!carData) return;
    // The car becomes the chosen one before the caller's action runs, so that action can rely on
    // it.
    playTestDrive([car = carData, then = std::exchange(successAction, {})] {
        choose(*car);
        callIfSet(then);
    });
}

void LockedCarTipBuyDlg::describe(Describe& d) {
    using L = LockedCarTipBuyDlg;
    BasePopupUI::describe(d);
    d.field("goldObj", &L::goldObj)
        .field("diamondObj", &L::diamondObj)
        .field("priceTxt", &L::priceTxt)
        .handler("onClose", &L::onClose)
        .handler("onBuyCar", &L::onBuyCar);
}

void LockedCarTipBuyDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Without an index in the message, the search starts from car 0.
    const XGameConfigs::Car* car = catalogue::nearestCar(data.valueOr(0));
    if (!car) return;
    showCurrency(goldObj, diamondObj, car->unlockPrice.priceType);
    parts::write(priceTxt, amount(Spending::priceForPlayer(car->unlockPrice.price)));
}

void TestDriveDlg::describe(Describe& d) {
    using T = TestDriveDlg;
    BasePopupUI::describe(d);
    d.field("carImg", &T::carImg)
        .field("carNameText", &T::carNameText)
        .field("carRangeParent", &T::carRangeParent)
        .field("diamondsIcon", &T::diamondsIcon)
        .field("goldsIcon", &T::goldsIcon)
        .field("priceText", &T::priceText)
        .handler("commomClick", &T::commomClick)
        .handler("watchVideoTestDrive", &T::watchVideoTestDrive)
        .handler("onClose", &T::onClose);
}

void TestDriveDlg::report(const char* what) const {
    // Events are split by where the offer came up: an event race or a chapter.
    AnalyticsState::TrackEvent_Pim("TestDrive", PlayState::eventRacing ? "Event" : "Chapter", what);
}

void TestDriveDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // Opened again without an index, it keeps the earlier car, or takes car 0 the first time.
    const int car = data.valueOr(carData ? CarCatalogue::getCarIdx(*carData) : 0);
    carData = catalogue::nearestCar(car);
    if (!carData) return;
    if (carImg) carImg->sprite = UiState::getCarImg(car);
    parts::write(carNameText, XGameConfigs::carShowName(carData->name));
    if (carRangeParent)
        for (SceneObject* range : carRangeParent->children()) range->setActive(range->name == nameOf(carData->carRangeId));
    if (Spending::canBuyThisCarByGoldOrDiamonds(*carData)) showCurrency(goldsIcon, diamondsIcon, carData->unlockPrice.priceType);
    priceNum = Spending::priceForPlayer(carData->unlockPrice.price);
    parts::write(priceText, amount(priceNum));
    parts::show(object(), "Frame/TestBtn", RewardVideos::hasRewardVideos());
    report("Show");
}

void TestDriveDlg::commomClick(SceneObject* pressed) {
    // Closing means racing without the offer: the flag is cleared and a lent car returned before
    // the message starts the race.
    if (pressed->name == "CloseBtn") {
        report("Close");
        rest(pressed);
        RaceState::canTestDrive = false;
        GarageState::returnLentCar();
        MsgFacade::sendMsg(MsgType::StartRace);
    } else if (pressed->name == "TestBtn") {
        report("TestDrive");
        rest(pressed);
        if (VornSdk::HasRewardAd())
            RewardVideos::showRewardAd([car = carData] {
                // Set only once the video's callback runs, and before the message, so that the
                // race starts with the test drive allowed and the lent car chosen.
                RaceState::canTestDrive = true;
                choose(*car);
                MsgFacade::sendMsg(MsgType::StartRace);
            });
    } else if (pressed->name == "BuyBtn")
        doBuy();
}

void TestDriveDlg::doBuy() {
    report("BuyClick");
    if (!carData) return;
    const XGameConfigs::Car& car = *carData;
    // Refers to the configuration's record, not to this dialog's pointer, so a later change of
    // `carData` does not alter which car is raced.
    auto race = [&car] {
        choose(car);
        MsgFacade::sendMsg(MsgType::StartRace);
    };
    // A car that is already owned is not charged again; it goes straight to the race.
    if (owned(car)) return race();
    if (!Spending::canBuyThisCarByGoldOrDiamonds(car)) return;
    buyCar(
        CarCatalogue::getCarIdx(car), priceNum,
        [this, race] {
            report("BuySuccess");
            race();
        },
        [money = car.unlockPrice.priceType] { openShop(money == PriceType::Gold ? Tab::NoGold : Tab::Diamond); });
}

void TestDriveDlg::watchVideoTestDrive() {
    if (!hasVideo()) return;
    onBack();
    // Only chooses the car after the video; unlike the "TestBtn" button, it does not start the
    // race.
    if (carData) playTestDrive([car = carData] { choose(*car); });
}

void CarSaleDlg::onGetFreeTrialCar() {
    // Counts the click before asking for the trial of the car on sale.
    RewardVideos::statisticsRewardAdClick();
    RewardVideos::getFreeTrialCar(curCarIdx);
}
