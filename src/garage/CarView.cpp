/*
 * Puts the model of the chosen car into the garage and keeps it dressed with its fitted parts.
 * Messages and the first start lead to updateCurCar(), which settles on a visible car, replaces
 * the model, applies the parts through UpdateCarMod(), tells the listeners and stores the choice.
 * currentCar may be null when a car has no model, so each use of it is guarded.
 */
#include "garage/CarView.h"

#include <fmt/format.h>

#include "core/CarCatalogue.h"
#include "core/LocalDB.h"
#include "core/LogUtil.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "engine/Describe.h"
#include "engine/World.h"

REGISTER_COMPONENT(CarView);

void CarView::created() {
    MsgFacade::registorMediator(this);
    if (instance) return;
    instance = this;
    carRoot = World::find("SceneRoot/CarRoot");
}
// Forced, because curCarIdx begins at 0 and a stored car 0 would otherwise pass for one already
// shown.
void CarView::started() { updateCurCar(LocalDB::curCarIdx, true, false, false); }
void CarView::destroyed() { MsgFacade::removeMediator(this); }

void CarView::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    switch (msgId) {
    case MsgType::StartRace:
    case MsgType::RaceNow:
        return OnRaceNow();
    case MsgType::CarRangeABDownloadComplete:
        // The index is unchanged after a download, so only a forced update loads the model.
        return updateCurCar(curCarIdx, true, false, false);
    case MsgType::RefreshCarMod:
        return UpdateCarMod(curCarIdx);
    case MsgType::SetSpolierAnimatorState:
        if (currentCar) currentCar->setSpolierAnimaState(body.valueOr(false));
        return;
    default:
        return;
    }
}

void CarView::updateCurCar(int idx, bool force, bool leftBtn, bool) {
    const int count = catalogue::carCount();
    // Also protects the modulo below from a count of 0.
    if (count == 0) return;
    // Steps past either end wrap around: with 10 cars, -1 becomes 9 and 10 becomes 0.
    idx = idx < 0 ? count - 1 : idx >= count ? 0 : idx;
    const XGameConfigs::Car* car = catalogue::carAt(idx);
    for (int passed = 0; car->displayState == XGameConfigs::DisplayState::Hide; ++passed) {
        if (passed == count) return; // all are hidden
        // Adding count - 1 goes one to the left without turning negative: with 10 cars, 0 becomes
        // 9.
        idx = (idx + (leftBtn ? count - 1 : 1)) % count;
        car = catalogue::carAt(idx);
    }
    LogUtil::LogStep(fmt::format("CarView UpdateCurCar {} {} {} {} {}", idx, force ? "True" : "False", car->name, car->standard,
                                 car->lowpoly));
    if (!force && idx == curCarIdx) return;

    if (currentCar) destroyNow(currentCar->object());
    // Without a root or a model path the car is still chosen, only with no model.
    SceneObject* model = carRoot && !car->standard.empty() ? clone(Resources::loadTemplate(car->standard), carRoot) : nullptr;
    currentCar = model ? model->get<CarInGarage>() : nullptr;
    if (currentCar) {
        currentCar->updateProjectorState(true);
        currentCar->resetPosion(nullptr, idx);
    }
    // Set before the messages, so that a listener who reads it finds the new car.
    curCarIdx = idx;
    UpdateCarMod(idx);
    MsgFacade::sendMsg(MsgType::SwitchGarageUIKeyState, car->carRangeId);
    MsgFacade::sendMsg(MsgType::CarViewCarChange);
    SetNitroActive(false);
    LocalDB::updateCurCarIdx(curCarIdx);
}

void CarView::SetNitroActive(bool state) {
    if (currentCar) currentCar->setCurCarNitroFxState(state);
}

void CarView::UpdateCarMod(int carIdx) {
    if (!XUser::instance || !currentCar) return;
    XUser::CarData& car = XUser::instance->GetCarData(carIdx);
    // Must come before the table below, which copies the part numbers.
    car.updateModData();
    using Kind = LocalDB::UpStateCar;
    const std::pair<Kind, int> parts[] = {
        {Kind::WHEEL, car.carWheel},           {Kind::TAIL, car.carTail},         {Kind::Hood, car.carHood},
        {Kind::BumpersF, car.carBumpersF},     {Kind::BumpersR, car.carBumpersR}, {Kind::Exhaust, car.carExhaust},
        {Kind::SideSkirts, car.carSideSkirts}, {Kind::Decal, car.carDecal},       {Kind::COLOR, car.carColor},
        {Kind::License, car.carLicense},       {Kind::NitroFx, car.carNitroFx},
    };
    for (const auto& [kind, part] : parts) XGlobal::setCarMod(kind, part, currentCar->object(), true, car.carName);
}
