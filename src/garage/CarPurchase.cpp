/*
 * Tells whether a car can be bought, makes a chosen car the current one, and carries out the
 * purchase. buyCarOrShowWay() works out the player's price and passes it to buyCar() together with
 * what to open when the money is short. buyCar() leaves the payment to Spending::DoBuy and unlocks
 * the car in the action it hands over.
 */
#include "garage/CarPurchase.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/PlayState.h"
#include "core/config/CarCatalogue.h"
#include "core/services/Analytics.h"
#include "economy/Spending.h"
#include "economy/shop/ShopDlg.h"
#include "garage/GarageState.h"
#include "ui/UIManager.h"

using Price = XGameConfigs::PriceType;

bool canBuyCar(const XGameConfigs::Car& car) {
    const Price money = car.unlockPrice.priceType;
    // The two enums are compared as numbers, so their values have to rise in the same order.
    if (static_cast<int>(PlayState::curDrivingLicense) < static_cast<int>(car.carRangeId)) return false;
    if (money == Price::BattlePassLimit || money == Price::BattlePassOverDue) return false;
    const bool costs = money == Price::Gold || money == Price::Diamond || isKey(money);
    return !costs || Spending::canAfford(money, Spending::priceForPlayer(car.unlockPrice.price));
}

void chooseCar(int carIdx) {
    GarageState::lendCar(carIdx);
    // An owned car is saved as the current one; one that may only be raced is kept in lastCarIdx,
    // and any other changes neither.
    if (GarageState::ownsCurCar())
        LocalDB::updateCurCarIdx(carIdx);
    else if (GarageState::mayRace(carIdx))
        LocalDB::lastCarIdx = carIdx;
}

void buyCar(int carIdx, int price, const Action& bought, const Action& tooLittle) {
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car || LocalDB::isCarUnlocked(carIdx, car->name)) return;
    const auto money = car->unlockPrice.priceType;
    Spending::DoBuy(
        money, price,
        [=] {
            // The car is unlocked before it becomes the current one, and the caller's action runs
            // last, when both are done.
            LocalDB::updateCarUnlocked(carIdx, car->name, true, true);
            LocalDB::updateCurCarIdx(carIdx);
            AnalyticsState::TrackEvent_Car(carIdx, car->name, "Unlock_Buy", 1);
            AnalyticsState::TrackEvent_Spend_Money(money, "BuyCar", price);
            callIfSet(bought);
        },
        tooLittle);
}

void buyCarOrShowWay(int carIdx, const Action& bought) {
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    UIManager* windows = UIManager::Instance();
    if (!car || !windows || LocalDB::isCarUnlocked(carIdx, car->name)) return;
    const Price money = car->unlockPrice.priceType;
    // A calendar car is not for sale, so this comes before any payment is tried.
    if (money == Price::DailyGift) return windows->ShowUI(UIPopup::LoginReward);
    buyCar(carIdx, Spending::priceForPlayer(car->unlockPrice.price), bought, [windows, money] {
        if (isKey(money))
            windows->ShowUI(UITip::NoEnoughKey);
        else if (money == Price::Gold)
            windows->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoGold);
        else if (money == Price::Diamond)
            windows->ShowUI(UIPopup::Shop, ShopDlg::ShopTabState::NoDiamond);
    });
}
