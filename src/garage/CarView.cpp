#include "garage/CarView.h"

#include "core/LocalDB.h"
#include "core/XGlobal.h"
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
}
