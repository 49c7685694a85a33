/*
 * Puts one of the ready-made wheel sets on a car: the index is clamped to the listed sets, names
 * the template to clone, and picks the entry whose places and scales the clone's wheels then get.
 */
#include "vehicle/wheels/WheelUtil.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/Log.h"

namespace Pim::Car {

REGISTER_COMPONENT(WheelUtil);

void WheelObj::describe(Describe& d) { d.field("position", &WheelObj::position).field("scale", &WheelObj::scale); }
void WheelStatus::describe(Describe& d) { d.field("wheels", &WheelStatus::wheels); }
void WheelUtil::describe(Describe& d) { d.field("localWheelStatus", &WheelUtil::localWheelStatus); }

SceneObject* WheelUtil::AddWheel(SceneObject* target, int childIndex) {
    if (localWheelStatus.empty()) {
        Log::warning("no wheel sets are listed for " + object()->path());
        return nullptr;
    }
    int index = std::clamp(childIndex, 0, static_cast<int>(localWheelStatus.size()) - 1);
    // Template names carry two digits: index 7 loads Wheel_07, index 12 loads Wheel_12.
    std::string number = (index < 10 ? "0" : "") + std::to_string(index);
    SceneObject* wheels = clone(Resources::loadTemplate("TransferedPictures/" + WheelFolder + "/Wheel_" + number), target);
    if (!wheels) return nullptr;
    wheels->setActive(true);
    wheels->setLocalPosition(Vec3(0));
    wheels->setLocalRotation(Quat(1, 0, 0, 0));
    const WheelStatus& status = localWheelStatus[static_cast<std::size_t>(index)];
    // A status holds four places, so further children keep the template's own; a set with fewer
    // children uses just the first places.
    for (int i = 0; i < std::min(wheels->childCount(), 4); ++i) {
        const WheelObj& place = status.wheels[static_cast<std::size_t>(i)];
        wheels->child(i)->setLocalPosition(place.position);
        wheels->child(i)->setLocalScale(place.scale);
    }
    return wheels;
}

// Spare: nothing in the game calls these.

int WheelUtil::GetMaxChildIndex() const {
    // Gives 0 both for one set and for none, where size - 1 would be -1.
    return localWheelStatus.size() < 2 ? 0 : static_cast<int>(localWheelStatus.size()) - 1;
}

} // namespace Pim::Car
