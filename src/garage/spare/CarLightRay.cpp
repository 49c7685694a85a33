/*
 * Turns a beam toward the main camera in `frame` and sets its opacity in `physicsStep`, both
 * through the camera looked up once at the start; two small components show or hide the garage's
 * car when they are enabled.
 */
#include "garage/spare/CarLightRay.h"

#include "engine/Describe.h"
#include "garage/showroom/CarView.h"

REGISTER_COMPONENT(CarLightRay);
REGISTER_COMPONENT(ShowMainCameraAndGarageCar);
REGISTER_COMPONENT(HideMainCameraAndGarageCar);

void CarLightRay::describe(Describe& d) {
    d.field("maxAngle", &CarLightRay::maxAngle)
        .field("curve", &CarLightRay::curve)
        .field("meshRenderer", &CarLightRay::meshRenderer);
}

void CarLightRay::frame() {
    if (!mainCam) return;
    Vec3 to = object()->toLocalDirection(mainCam->object()->position() - object()->position());
    // Dropping the height leaves a turn about the upright axis only.
    to.y = 0;
    // With the camera straight above or below there is no direction to turn to, so the beam stays
    // as it is.
    if (glm::length(to) > 1e-4f) object()->rotate({0, glm::degrees(std::atan2(to.x, to.z)), 0});
}

void CarLightRay::physicsStep() {
    const auto material = mainCam && meshRenderer ? meshRenderer->material() : nullptr;
    if (!material || maxAngle <= 0) return;
    Color color = material->color();
    // With `maxAngle` 75, an angle of 37.5 degrees reads the curve at 0.5.
    color.a = curve.at(maths::angle(object()->up(), mainCam->object()->forward()) / maxAngle);
    material->setColor(color);
}

void ShowMainCameraAndGarageCar::onEnabled() {
    if (CarView* view = CarView::Instance()) view->ShowGarageCar();
}
void HideMainCameraAndGarageCar::onEnabled() {
    if (CarView* view = CarView::Instance()) view->HideGarageCar();
}
