/*
 * Moves a row of elements round through each other's starting places. created() records the
 * places, frame() waits for flashTime, and flash() puts each element where index says and then
 * advances index.
 */
#include "effects/RoadBlock.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/SceneObject.h"

REGISTER_COMPONENT(RoadBlock);

void RoadBlock::describe(Describe& d) { d.field("flashTime", &RoadBlock::flashTime).field("obj", &RoadBlock::obj); }

void RoadBlock::created() {
    // With nothing to move, the component switches itself off.
    if (obj.empty()) return setEnabled(false);
    for (const SceneObject* element : obj) {
        // An empty slot still gets an entry, so that pos and angle keep the same indices as obj.
        pos.push_back(element ? element->localPosition() : Vec3(0));
        angle.push_back(element ? element->localEuler() : Vec3(0));
    }
}

void RoadBlock::frame() {
    timeCount += Clock::delta();
    if (timeCount < flashTime) return;
    timeCount = 0;
    flash();
}

void RoadBlock::flash() {
    const std::size_t count = obj.size();
    if (count == 0) return;
    for (std::size_t i = 0; i < count; ++i) {
        // With three elements and index 1, element 0 goes to place 1, 1 to 2, and 2 wraps to 0. At
        // index 0 all stand at home, so the first step moves nothing.
        const std::size_t place = (i + static_cast<std::size_t>(index)) % count;
        if (!obj[i]) continue;
        obj[i]->setLocalPosition(pos[place]);
        obj[i]->setLocalEuler(angle[place]);
    }
    index = (index + 1) % static_cast<int>(count);
}

// Spare: nothing in the game calls these.

void RoadBlock::reverse() {
    index = 0;
    if (obj.empty()) return;
    flash(); // home
    index = 0;
    for (SceneObject* element : obj)
        if (element) element->setLocalScale(element->localScale() * Vec3(1, 1, -1));
    std::ranges::reverse(pos);
    std::ranges::reverse(angle);
}
