// Wear of cars and their repair times.

#include <cmath>

#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/RemoteConfig.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "economy/Missions.h"
#include "economy/RewardVideos.h"
#include "economy/Spending.h"
#include "engine/Text.h"
#include "engine/io/Settings.h"
#include "garage/GarageState.h"
#include "garage/Repairs.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"

namespace repairs {

// Prices, times, starts and ends the repair of a worn car. Cars are addressed by index here while
// LocalDB keeps wear and start time by name, so the lookups go through this helper. payGold()
// takes the price and calls start(); no timer runs here, and the checks at the end compare times
// whenever they are asked. finish() takes the wear away and reports it.
static std::string nameOfCar(int carIdx) { return CarCatalogue::getCarNameByIdx(carIdx); }

float wear(int carIdx) { return LocalDB::getCarReducedMaintainNum(nameOfCar(carIdx)); }
bool isRunning(int carIdx) { return LocalDB::getCarStartMaintainTime(nameOfCar(carIdx)) > 0; }
// Grows with the wear and the car's index: wear 50 on car 3 gives 50 * 4 * 3 = 600. The + 1 keeps
// car 0 from being repaired in no time.
float duration(int carIdx) { return wear(carIdx) * static_cast<float>(carIdx + 1) * 3; }
float elapsed(int carIdx) {
    const std::int64_t start = LocalDB::getCarStartMaintainTime(nameOfCar(carIdx));
    const std::int64_t passed = WallClock::since(start);
    if (passed < 0) return duration(carIdx); // begun by a clock that was set back since: it would not end for days
    // A start of 0 means that no repair is running, so nothing has elapsed.
    return start > 0 ? static_cast<float>(passed) : 0;
}
// Lacks the + 1 of duration(), so car 0 costs nothing; wear 50 on car 3 costs 450.
int gold(int carIdx) { return static_cast<int>(wear(carIdx) * static_cast<float>(carIdx) * 3); }
// One diamond for each 300 begun: 300 left gives 1, 301 gives 2, and 0 or less gives 0.
int diamonds(float remaining) { return std::max(0, static_cast<int>(std::ceil(remaining / 300))); }
bool endsByVideo() {
    const auto& offer = RemoteConfigState::repair_finish_video_config;
    return RewardVideos::hasRewardVideos() && (!offer || (offer->enable && LocalDB::freeRepairCount < offer->Value));
}
std::string clockText(float seconds) { return Tools::convertToHourTime(std::max(0, maths::truncToInt(seconds)) * 1000); }

bool payGold(int carIdx) {
    const int price = gold(carIdx);
    if (LocalDB::gold < static_cast<float>(price)) return false;
    Spending::restButton();
    // Lives until the return, so it spans both the payment and the start of the repair.
    const Settings::Group together;
    LocalDB::updateGold(static_cast<float>(-price));
    AnalyticsState::TrackEvent_Spend_Gold("Repair", price);
    AnalyticsState::TrackEvent_Car(carIdx, nameOfCar(carIdx), "Repair", 1);
    start(carIdx);
    return true;
}

void start(int carIdx) {
    LocalDB::startMaintainCar(nameOfCar(carIdx));
    MsgFacade::sendMsg(MsgType::UpdateNums);
    MsgFacade::sendMsg(MsgType::RefreshCarMaintainState);
}

bool finish(int carIdx) {
    const Settings::Group together;
    // Has to be read before the next call lowers the wear; a car without wear gets no notice and
    // counts for no mission.
    const bool worn = wear(carIdx) > 0;
    LocalDB::updateCarReducedMaintainNum(nameOfCar(carIdx), -100, false);
    LocalDB::updateDynamicMaintainGuideState(false);
    if (!worn) return false;
    NoticeManager::SetNotice(UINoticeType::Normal,
                             text::replace(translate(LanguageTerm::维修完毕), "{tmp}", XGameConfigs::carShowName(carIdx)));
    Missions::countMission(XGameConfigs::MissionType::MaintenanceCar);
    return true;
}

} // namespace repairs

void GarageState::wearCurCar(float wear) {
    // A lent car takes no wear, nor does an owned one while the repair guide is on.
    if (ownsCurCar() && !LocalDB::dynamicMaintainGuideState) LocalDB::updateCarReducedMaintainNum(getCurCarName(), wear, false);
}

bool GarageState::isCarMaintainComplete(int carIdx) {
    // Does not ask whether a repair was begun, so callers test isRunning() first; otherwise the
    // message would go out for an idle car.
    if (repairs::remaining(carIdx) > 0) return false;
    MsgFacade::sendMsg(MsgType::MaintainCarComplete, carIdx);
    return true;
}

bool GarageState::CheckCarMustMaintain(int carIdx) {
    if (repairs::isRunning(carIdx) && isCarMaintainComplete(carIdx)) return false; // as good as new from now on
    return repairs::wear(carIdx) >= 100;
}
bool GarageState::CheckCarIsMainttaining(int carIdx) { return repairs::isRunning(carIdx) && !isCarMaintainComplete(carIdx); }
