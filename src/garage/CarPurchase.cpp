#include "garage/CarPurchase.h"

#include "core/Action.h"
#include "core/Analytics.h"
#include "core/CarCatalogue.h"
#include "core/LocalDB.h"
#include "core/XGameConfigs.h"
#include "economy/Spending.h"

void buyCar(int carIdx, int price, const Action& bought, const Action& tooLittle) {
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car || LocalDB::isCarUnlocked(carIdx, car->name)) return;
    const auto money = car->unlockPrice.priceType;
    Spending::DoBuy(
        money, price,
        [=] {
            LocalDB::updateCarUnlocked(carIdx, car->name, true, true);
            AnalyticsState::TrackEvent_Car(carIdx, car->name, "Unlock_Buy", 1);
            AnalyticsState::TrackEvent_Spend_Money(money, "BuyCar", price);
            callIfSet(bought);
        },
        tooLittle);
}
