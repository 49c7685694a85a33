// Wear of cars and their repair times.

#include "core/LocalDB.h"
#include "core/XGlobal.h"

void GarageState::wearCurCar(float wear) {
    if (ownsCurCar() && !LocalDB::dynamicMaintainGuideState) LocalDB::updateCarReducedMaintainNum(getCurCarName(), wear, false);
}

bool GarageState::isCarMaintainComplete(int carIdx) {
    const std::string name = getCarNameByIdx(carIdx);
    const float duration = LocalDB::getCarReducedMaintainNum(name) * static_cast<float>(carIdx + 1) * 3; // seconds
    const std::int64_t start = LocalDB::getCarStartMaintainTime(name);
    const std::int64_t elapsed = start > 0 ? WallClock::localSeconds() - start : 0;
    if (duration - static_cast<float>(elapsed) > 0) return false;
    MsgFacade::sendMsg(MsgType::MaintainCarComplete, carIdx);
    return true;
}

bool GarageState::CheckCarMustMaintain(int carIdx) { return LocalDB::getCarReducedMaintainNum(getCarNameByIdx(carIdx)) >= 100; }
bool GarageState::CheckCarIsMainttaining(int carIdx) {
    return LocalDB::getCarStartMaintainTime(getCarNameByIdx(carIdx)) > 0 && !isCarMaintainComplete(carIdx);
}
