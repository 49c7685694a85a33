/*
 * Sells parts of the player's cars and fits them. buy() first checks the car and the part, then
 * leaves the payment to Spending::DoBuy, whose success callback reports the purchase, records
 * ownership and ends in fit(). fit() can also be called by itself; it does not check that the part
 * is owned.
 */
#include "garage/PartShop.h"

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "economy/Missions.h"
#include "economy/Spending.h"
#include "engine/io/Settings.h"

using Price = XGameConfigs::PriceType;
using Route = XGameConfigs::UnlockType;

namespace {

struct Report {
    const char *spentOn, *action;
};
// The enum's value is the index, so the rows must stay in the order of UpStateCar, and a new kind
// needs its row at the same position.
Report reportOf(partShop::Kind kind) {
    static constexpr Report reports[] = {{"", ""},
                                         {"RefittingSpoiler", "BuySpoiler"},
                                         {"RefittingWheel", "BuyWheel"},
                                         {"RefittingHood", "BuyHood"},
                                         {"RefittingBF", "BuyBumpersF"},
                                         {"RefittingBR", "BuyBumpersR"},
                                         {"RefittingExhaust", "BuyExhaust"},
                                         {"RefittingSide", "BuySideSkirts"},
                                         {"RefittingDecal", "BuyDecal"},
                                         {"RefittingNitro", "BuyNitro"},
                                         {"RefittingPlate", "BuyPlate"}};
    return reports[static_cast<std::size_t>(kind)];
}

} // namespace

bool partShop::isForSale(const Part& part) { return part.unlockType == Route::None; }

void partShop::buy(int carIdx, Kind kind, const Part& part, const Action& bought, const Action& tooLittle) {
    const std::string car = CarCatalogue::getCarNameByIdx(carIdx);
    // A part with another price type can still count as for sale, yet it is left alone here, and
    // then neither callback runs.
    const bool forMoney = part.priceType == Price::Gold || part.priceType == Price::Diamond;
    if (!forMoney || !isForSale(part) || !LocalDB::isCarUnlocked(carIdx, car) ||
        LocalDB::isCarStateUnlocked(car, part.saveKey, kind))
        return;
    // The callback refers to this function's locals and parameters, so it has to run before DoBuy
    // returns.
    Spending::DoBuy(
        part.priceType, part.price,
        [&] {
            const Report report = reportOf(kind);
            AnalyticsState::TrackEvent_Spend_Money(part.priceType, report.spentOn, part.price);
            AnalyticsState::TrackEvent_Car(carIdx, car, report.action, 1);
            LocalDB::updateCarStateUnlocked(car, part.saveKey, true, kind, true);
            fit(car, kind, part.saveKey);
            callIfSet(bought);
        },
        tooLittle);
}

void partShop::fit(const std::string& carName, Kind kind, int saveKey) {
    const Settings::Group together;
    LocalDB::updateCarCurSTATE(carName, saveKey, kind);
    // Paint counts for two missions, as painting and as refitting; other kinds count for the
    // second alone.
    if (kind == Kind::COLOR) Missions::countMission(XGameConfigs::MissionType::PaintCar);
    Missions::countMission(XGameConfigs::MissionType::RefitCar);
}
