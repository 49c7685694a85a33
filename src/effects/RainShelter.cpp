/*
 * In each late frame, tests the main camera against the children's boxes and switches the
 * particles of its "RainInner" child to match.
 */
#include "effects/RainShelter.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"

REGISTER_COMPONENT(RainShelter);
void RainShelter::describe(Describe& d) { d.field("size", &RainShelter::size); }

void RainShelter::lateFrame() {
    const Camera* camera = Camera::main();
    SceneObject* fall = camera ? camera->object()->child("RainInner") : nullptr;
    auto* rain = fall && fall->activeSelf() ? fall->get<ParticleSystem>() : nullptr;
    if (!rain) return;
    const Vec3 eye = camera->object()->position();
    const bool dry = std::ranges::any_of(object()->children(), [&](const SceneObject* box) {
        // Measured in the child's own space, so boxes may be turned; a width of 30 reaches 15 to
        // either side.
        return glm::all(glm::lessThan(glm::abs(box->toLocal(eye)), size * 0.5f));
    });
    // Equal means a change is due: dry and playing stops, wet and stopped plays.
    if (dry == rain->isPlaying()) dry ? rain->stop() : rain->play();
}
