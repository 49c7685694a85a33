#include "garage/CarView.h"

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/World.h"

REGISTER_COMPONENT(CarView);

void CarView::created() {
    instance = this;
    carRoot = World::find("SceneRoot/CarRoot");
}

void CarView::started() { updateCurCar(LocalDB::curCarIdx, true, false, false); }

void CarView::updateCurCar(int idx, bool force, bool, bool) {
    const int count = XGameConfigs::instance ? static_cast<int>(XGameConfigs::instance->cars.size()) : 0;
    if (count == 0 || !carRoot || (!force && idx == curCarIdx)) return;
    curCarIdx = idx < 0 ? count - 1 : idx >= count ? 0 : idx;

    if (currentCar) destroyNow(currentCar->object());
    const std::string& model = XGameConfigs::instance->cars[static_cast<std::size_t>(curCarIdx)].standard;
    if (model.empty()) return;
    SceneObject* car = clone(Resources::loadTemplate(model), carRoot);
    currentCar = car ? car->get<CarInGarage>() : nullptr;
    if (!currentCar) return;
    currentCar->updateProjectorState(true);
    currentCar->resetPosion(nullptr, curCarIdx);
    UpdateCarMod(curCarIdx);
    currentCar->setCurCarNitroFxState(false);
}

void CarView::UpdateCarMod(int carIdx) {
    if (!XUser::instance) return;
    XUser::CarData& car = XUser::instance->GetCarData(carIdx);
    car.updateModData();
    using Kind = LocalDB::UpStateCar;
    const std::pair<Kind, int> parts[] = {
        {Kind::WHEEL, car.carWheel},           {Kind::TAIL, car.carTail},         {Kind::Hood, car.carHood},
        {Kind::BumpersF, car.carBumpersF},     {Kind::BumpersR, car.carBumpersR}, {Kind::Exhaust, car.carExhaust},
        {Kind::SideSkirts, car.carSideSkirts}, {Kind::Decal, car.carDecal},       {Kind::COLOR, car.carColor},
        {Kind::License, car.carLicense},       {Kind::NitroFx, car.carNitroFx},
    };
    SceneObject* model = currentCar ? currentCar->object() : nullptr;
    for (const auto& [kind, part] : parts) XGlobal::setCarMod(kind, part, model, true, car.carName);
}
