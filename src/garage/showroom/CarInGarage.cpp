/*
 * Keeps one car's show model in order: its place on the floor, its shadow and projector, and the
 * effects that are switched on and off. Shadow and projector start hidden; CarView clones the
 * model, shows both, then centres it and gives it the stored shadow texture. CarRenderHelper
 * clones models without showing these two, so its pictures go without them. Smoke is cloned when
 * it is first wanted.
 */
#include "garage/showroom/CarInGarage.h"

#include "core/config/CarCatalogue.h"
#include "core/config/XGamePrefabs.h"
#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/graphics/Graphics.h"
#include "garage/showroom/CarView.h"
#include "vehicle/parts/XSpoiler.h"

REGISTER_COMPONENT(CarInGarage);

void CarInGarage::describe(Describe& d) {
    d.field("bodyRenderer", &CarInGarage::bodyRenderer)
        .field("colorModRenderers", &CarInGarage::colorModRenderers)
        .field("decalModRenderers", &CarInGarage::decalModRenderers)
        .field("frontLightGlass", &CarInGarage::frontLightGlass)
        .field("centerAxis", &CarInGarage::centerAxis)
        .field("frontLightL", &CarInGarage::frontLightL)
        .field("frontLightR", &CarInGarage::frontLightR)
        .field("tailLightL", &CarInGarage::tailLightL)
        .field("tailLightR", &CarInGarage::tailLightR)
        .field("carSmoke", &CarInGarage::carSmoke)
        .field("exhaustPipePos", &CarInGarage::exhaustPipePos)
        .field("curBumpersR", &CarInGarage::curBumpersR)
        .field("curExhaust", &CarInGarage::curExhaust)
        .field("xSpolier", &CarInGarage::xSpolier)
        .field("projector", &CarInGarage::projector)
        .field("shadow", &CarInGarage::shadow);
}

void CarInGarage::created() {
    if (!projector) projector = object()->child("Projector");
    if (!shadow) shadow = object()->child("Shadow");
    updateProjectorState(false);
    if (SceneObject* camera = object()->child("ShadowCam")) destroy(camera);
}

void CarInGarage::updateProjectorState(bool state) {
    if (projector) projector->setActive(state);
    if (shadow) shadow->setActive(state);
}

void CarInGarage::resetPosion(const std::shared_ptr<Shader>&, int carIdx) {
    // Only the axis offset is subtracted, so this fits an unrotated, unscaled model standing on
    // its parent's origin: with the axis at (0.2, 0, 1) the model goes to (-0.2, 0, -1). A second
    // call would shift it again, so call it once for a clone.
    if (centerAxis) object()->setLocalPosition(object()->localPosition() - centerAxis->localPosition());
    SetShadow(carIdx);
}

void CarInGarage::SetShadow(int carIdx) {
    SceneObject* ground = object()->child("Shadow");
    auto* renderer = ground ? ground->get<MeshRenderer>() : nullptr;
    // A negative index, like an empty texture name below, leaves the present texture in place.
    if (!renderer || carIdx < 0) return;
    std::string texture = CarCatalogue::GetCarShadowTexture(carIdx);
    if (auto material = renderer->material(); material && !texture.empty())
        material->setTexture(Resources::load<Texture>(texture));
}

void CarInGarage::setCurCarNitroFxState(bool state) {
    for (SceneObject* effect : curNitroFxs)
        if (effect) effect->setActive(state);
}

void CarInGarage::setSpolierAnimaState(bool state) {
    if (xSpolier) xSpolier->setSpoilerState(state);
}

void CarInGarage::setCarSmokeState(bool state) {
    // Switching off before any smoke exists creates nothing.
    if (state && !carSmoke && XGamePrefabs::instance) {
        carSmoke = clone(XGamePrefabs::instance->maintainSmoke.get(), object());
        if (carSmoke) carSmoke->setLocalPosition({0, 0.5f, 1.2f});
    }
    if (carSmoke) carSmoke->setActive(state);
}

// Spare: nothing in the game calls these.

Task CarInGarage::RenderShadow(std::shared_ptr<Shader> shader, int carIdx) {
    SceneObject* ground = object()->child("Shadow");
    if (!ground) co_return;
    const Vec3 place = ground->localPosition();
    ground->setLocalPosition({place.x, 0.02f, place.z});
    auto* renderer = ground->get<MeshRenderer>();
    if (!renderer) co_return;
    const auto material = renderer->material();
    if (material && shader) material->setShader(shader->name);
    // A catalogue index needs no camera, because the stored texture will do; a negative one goes
    // on to the live drawing below.
    if (carIdx >= 0) {
        SetShadow(carIdx);
        co_return;
    }
    renderer->castsShadow = renderer->receivesShadow = renderer->mirrorsProbes = false;
    CarView* view = CarView::Instance();
    if (!material || !view) co_return;
    SceneObject* above = SceneObject::create("RenderGo", object());
    // Seven above the model and pitched by 90 degrees, the camera looks straight down on it.
    above->setLocalPosition({0, 7, 0});
    above->setLocalEuler({90, 0, 0});
    auto* camera = above->add<Camera>();
    camera->layers = {Layers::mask("Vehicle")};
    camera->fieldOfView = 50;
    camera->farPlane = 20;
    camera->clear = Camera::Clear::Color;
    // Alpha is zero, so the texture stays transparent where no car is drawn.
    camera->color = Color(1, 1, 1, 0);
    camera->target = view->GetGarageCarShadowRenderTexture();
    above->add<RadialBlur>()->amount = 0.1f;
    material->setTexture(camera->target);
}
