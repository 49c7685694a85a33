/*
 * Dresses a car with shadow, reflections and smoothness, and switches its drawing and lamps on and
 * off. findRenderers fills the list that updateRenderState, setReflectionProbes and blink work
 * through, so it has to run before them. Hiding for a camera inside and blinking both go through
 * updateRenderState, where hidden has the last word. The blinking of the body is timed in physics
 * steps, that of the front lights in frames.
 */
#include "vehicle/parts/CarLooks.h"

#include "core/DeviceState.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGamePrefabs.h"
#include "core/store/StoreCareer.h"
#include "engine/Clock.h"
#include "engine/io/Resources.h"
#include "vehicle/parts/XSpoiler.h"

template <typename T> static void showObjectOf(const Ref<T>& component, bool shown) {
    if (component) component->object()->setActive(shown);
}

void CarLooks::dressBody(SceneObject* body, bool isPlayers) {
    if (shadow) shadow->setActive(false);
    if (spShadow) {
        spShadow->setEnabled(true);
        std::string texture = CarCatalogue::GetCarShadowTexture(StoreCareer::curCarIdx);
        spShadow->texture = texture.empty() ? nullptr : Resources::load<Texture>(texture);
        spShadow->cutOff = true;
        if (!isPlayers) spShadow->cutOffDistance = 100;
    }
    auto dress = [&](MeshRenderer* renderer, float smoothness) {
        if (!renderer) return;
        for (int i = 0; i < renderer->materialCount(); ++i)
            if (std::shared_ptr<Material> material = renderer->material(i)) {
                // Rivals lose their cube texture; the player's materials keep their own when there
                // is no mirrored one.
                if (mirrored || !isPlayers) material->setTexture("_Cube", isPlayers ? mirrored : nullptr);
                if (smoothness >= 0) material->setFloat("_Glossiness", smoothness);
            }
    };
    const bool small = DeviceState::curDeviceType != DeviceState::DeviceType::Android;
    // A negative smoothness leaves the material's value alone. So Android changes nothing here,
    // while elsewhere the player's paint gets 1 and a rival's 0.65.
    dress(bodyRenderer, !small ? -1 : isPlayers ? 1 : 0.65f);
    dress(glassRenderer, -1);
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    if (isPlayers && small && prefabs && body)
        if (SceneObject* reflection = clone(prefabs->carReflection.get(), body)) reflection->setLocalPosition({0, 1, 0});
}

void CarLooks::findRenderers(const SceneObject* body) {
    carAllRenders.clear();
    if (!body) return;
    // Renderers that are disabled now stay out of the list, so updateRenderState will not switch
    // them on later.
    for (MeshRenderer* renderer : body->getAllInChildren<MeshRenderer>(false))
        if (renderer->isEnabled()) carAllRenders.push_back(renderer);
}

void CarLooks::hideWhileInside(Vec3 eye) {
    const MeshRenderer* body = bodyRenderer;
    if (!body || !body->mesh) return;
    constexpr float kMargin = 0.3f; // what is nearer than that is cut open
    // Compared in the body's own space, so the box turns with the car. With a mesh that ends at x
    // = 0.9, an eye at 1.1 still counts as inside, as the limit is 1.2.
    const Vec3 at = body->object()->toLocal(eye), low = body->mesh->minimum - kMargin, high = body->mesh->maximum + kMargin;
    const bool inside = glm::all(glm::greaterThan(at, low)) && glm::all(glm::lessThan(at, high));
    // Acts on a change only; otherwise each call would overrule the blinking.
    if (inside == hidden) return;
    hidden = inside;
    updateRenderState(true);
}

void CarLooks::updateRenderState(bool st) {
    // A request to show the car is refused while the camera is inside, whoever makes it.
    st = st && !hidden;
    for (std::size_t i = carAllRenders.size(); i-- > 0;)
        if (carAllRenders[i]) carAllRenders[i]->setEnabled(st);
    for (SceneObject* flames : curNitroFxs)
        if (flames) flames->setActive(st);
    if (spShadow) spShadow->setEnabled(st);
    for (LensFlare* lamp : {nightLightL.get(), nightLightR.get(), brakeLightL.get(), brakeLightR.get()})
        if (lamp) lamp->setEnabled(st);
}

void CarLooks::setReflectionProbes(bool st) {
    for (MeshRenderer* renderer : carAllRenders)
        if (renderer) renderer->mirrorsProbes = st;
}

void CarLooks::setSpolierAnimaState(bool state) {
    if (xSpolier) xSpolier->setSpoilerState(state);
}

bool CarLooks::blink() {
    flashTime -= Clock::kStep;
    // The car stays as the last blink left it, perhaps undrawn, so the caller has to show it
    // again.
    if (flashTime < 0) return false;
    if ((flashInterval -= Clock::kStep) < 0) {
        flashInterval = 0.15f;
        // The first renderer stands for the whole car: its state is read and the opposite is given
        // to all.
        if (!carAllRenders.empty() && carAllRenders[0]) updateRenderState(!carAllRenders[0]->isEnabled());
    }
    return true;
}

// --- lamps

void CarLooks::setUpLamps() {
    showObjectOf(nightLightL, nightLightOn);
    showObjectOf(nightLightR, nightLightOn);
    showObjectOf(frontLightL, false);
    showObjectOf(frontLightR, false);
}

void CarLooks::showBrakeLights(bool on) {
    showObjectOf(brakeLightL, on);
    showObjectOf(brakeLightR, on);
}

void CarLooks::resetFLFlashState(bool flash) {
    flFlashing = flash;
    showObjectOf(frontLightL, flash);
    showObjectOf(frontLightR, flash);
    flashFLInterval = 0;
}

void CarLooks::blinkFrontLights() {
    if (!flFlashing || (flashFLInterval += Clock::delta()) <= 0.2f) return;
    flashFLInterval = 0;
    // The left lamp decides for both, so the pair cannot fall out of step.
    const bool on = frontLightL && !frontLightL->object()->activeSelf();
    showObjectOf(frontLightL, on);
    showObjectOf(frontLightR, on);
}
