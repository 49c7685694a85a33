/*
 * Turns a dressed car into a ghost that shows a recorded run. make() collects the wheels, lamps,
 * flames and painted parts, destroys the car's physics and control, and hands back the component
 * that stays on the same object. From then on setOpacity() and makeWayFor() write to the materials
 * of the body, updateFx() switches lamps and flames, and frame() turns the wheels by the distance
 * the object has moved. Nothing here moves the ghost; that is left to its owner.
 */
#include "race/GhostCar.h"

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"
#include "ui/Parts.h"
#include "vehicle/VehicleState.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"

REGISTER_COMPONENT(GhostCar);

using parts::show;

// Those of the effects that are there, all switched off.
static std::vector<Ref<SceneObject>> effects(const XCarController& car, const char* name) {
    std::vector<Ref<SceneObject>> found;
    for (const SceneObject* point : car.curNitroFxs)
        if (SceneObject* effect = point ? point->child(name) : nullptr) {
            effect->setActive(false);
            found.push_back(effect);
        }
    return found;
}

GhostCar* GhostCar::make(XCarController& car) {
    SceneObject* trans = car.trans;
    auto* ghost = trans->add<GhostCar>();
    for (SceneObject* wheel : {car.wheelFL.get(), car.wheelFR.get(), car.wheelRL.get(), car.wheelRR.get()})
        if (wheel) ghost->wheels_.push_back(wheel);
    // The upper edge of the first wheel's mesh serves as the radius, which takes the axle to be at
    // the mesh's origin. The floor of 0.2 m keeps frame() from dividing by next to nothing;
    // without a mesh 0.35 m stays.
    if (!ghost->wheels_.empty())
        if (const auto* tyre = ghost->wheels_.front()->getInChildren<MeshRenderer>(); tyre && tyre->mesh)
            ghost->wheelRadius_ = std::max(tyre->mesh->maximum.y, 0.2f);
    for (MeshRenderer* part : car.colorModRenderers)
        if (part) ghost->colorMeshRenderers.push_back(part); // the others became one with the body
    // Called just to switch these flames off, so the list is not kept.
    effects(car, "Fire");
    ghost->nitro1_ = effects(car, "Nitro1");
    ghost->nitro2_ = effects(car, "Nitro2");
    for (const LensFlare* lamp : {car.brakeLightL.get(), car.brakeLightR.get()})
        if (lamp) ghost->brakeLights_.push_back(lamp->object());
    for (const LensFlare* lamp : {car.nightLightL.get(), car.nightLightR.get()})
        if (lamp) lamp->object()->setActive(car.nightLightOn);
    for (const Light* lamp : {car.frontLightL.get(), car.frontLightR.get()})
        if (lamp) lamp->object()->setActive(false);
    for (SceneObject* lamp : ghost->brakeLights_) lamp->setActive(false);
    if (SceneObject* marker = trans->child("MapCarPoint"); auto* point = marker ? marker->getInChildren<MeshRenderer>() : nullptr)
        point->material()->setColor(VehicleState::XReadOnly::RACER_MAP_COLOR);

    for (Collider* collider : trans->getAllInChildren<Collider>()) destroyNow(collider);
    for (const char* part : {"SteerInput", "BrakeInput", "Suspensions"}) destroyNow(trans->child(part));
    destroyNow(trans->get<ProjectedShadow>());
    destroyNow(trans->get<XAICar>());
    destroyNow(trans->get<RigidBody>());
    // Goes last because the lists above are read from it. From here on car refers to a destroyed
    // object, so go on with trans and ghost.
    destroyNow(&car);
    if (SceneObject* body = trans->child("CarBody"))
        for (MeshRenderer* renderer : body->getAllInChildren<MeshRenderer>(false)) ghost->drawn_.push_back(renderer);
    // Without this the first frame() would measure its way from the world's origin.
    ghost->last_ = trans->position();
    return ghost;
}

void GhostCar::setOpacity(float share) {
    for (MeshRenderer* renderer : drawn_) {
        if (!renderer) continue;
        renderer->castsShadow = false;
        for (int i = 0; i < renderer->materialCount(); ++i)
            if (const auto material = renderer->material(i)) {
                if (!material->has("_Opacity")) material->setShader("ghost");
                material->setFloat("_Opacity", share);
            }
    }
}

// Cars are up to 5 m long and 2.2 m wide. It is gone once the other is halfway inside, and whole where they only touch.
static float overlap(Vec3 apart) {
    // With the other car 1.65 m to the side and level with it, 1.65 / 2.2 is 0.75 and the result
    // 0.5. At 1.1 m it is 1, at 2.2 m 0.
    return 1 - maths::clamp01(2 * std::max(std::abs(apart.x) / 2.2f, std::abs(apart.z) / 5.0f) - 1);
}

void GhostCar::makeWayFor(const SceneObject& car) {
    const float near = overlap(car.toLocal(object()->position()));
    // near_ starts at 0, so no material is written while the cars stay apart.
    if (std::exchange(near_, near) == near) return;
    for (MeshRenderer* renderer : drawn_)
        for (int i = 0; renderer && i < renderer->materialCount(); ++i)
            if (const auto material = renderer->material(i)) material->setFloat("_Near", near);
}

void GhostCar::updateFx(bool braking, int nitroStep) {
    // Both fields start at -1, so the first call sets the lamps even when braking is false.
    if (std::exchange(braking_, braking) != braking)
        for (SceneObject* lamp : brakeLights_) show(lamp, braking);
    if (std::exchange(nitroStep_, nitroStep) == nitroStep) return;
    for (SceneObject* flame : nitro1_) show(flame, nitroStep == 1);
    for (SceneObject* flame : nitro2_) show(flame, nitroStep == 2);
}

void GhostCar::frame() {
    const Vec3 moved = object()->position() - std::exchange(last_, object()->position());
    // Just the part along the nose counts, negative in reverse, so that sliding sideways does not
    // turn the wheels.
    const float way = glm::dot(moved, object()->forward());
    if (way == 0 || std::abs(way) > 10) return; // put elsewhere
    // A way of 0.35 m on a radius of 0.35 m is one radian, about 57.3 degrees.
    for (SceneObject* wheel : wheels_)
        if (wheel) wheel->rotate({glm::degrees(way / wheelRadius_), 0, 0});
}
