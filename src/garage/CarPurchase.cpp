#include "garage/CarPurchase.h"

#include "core/CarCatalogue.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"

void buyCar(int carIdx, int price, const Action& bought, const Action& tooLittle) {
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car || LocalDB::isCarUnlocked(carIdx, car->name)) return;
    const auto money = car->unlockPrice.priceType;
    XGlobal::DoBuy(
        money, price,
        [=] {
            LocalDB::updateCarUnlocked(carIdx, car->name, true, true);
            XGlobal::TrackEvent_Car(carIdx, car->name, "Unlock_Buy", 1);
            XGlobal::TrackEvent_Spend_Money(money, "BuyCar", price);
            callIfSet(bought);
        },
        tooLittle);
}
