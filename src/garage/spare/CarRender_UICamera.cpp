/*
 * Puts a copy of a car's model under the interface's camera, dresses it with the given parts and
 * keeps it until another car is asked for. When there is no model to load, a flat picture stands
 * in. `setPos` glides the copy to a new place, and `curCameraSet` remembers that place so that the
 * next car starts there. The copy belongs to this component and goes with it.
 */
#include "garage/spare/CarRender_UICamera.h"

#include "core/config/CarCatalogue.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarInGarage.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(CarRender_UICamera);

void CarRender_UICamera::describe(Describe& d) {
    using C = CarRender_UICamera;
    d.field("carLocalPos", &C::carLocalPos)
        .field("carLocalAngel", &C::carLocalAngel)
        .field("uiCamera", &C::uiCamera)
        .field("img", &C::img);
}

void CarRender_UICamera::renderingCar(const std::string& carName, const ModParameter& modParameter) {
    const int carIdx = CarCatalogue::getCarIdxByName(carName, 0);
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    const SceneObject* model = car && !car->standard.empty() ? Resources::loadTemplate(car->standard) : nullptr;
    if (img) parts::show(img->object(), !model);
    if (!model || !uiCamera) {
        destroyNow(renderCar);
        if (img) img->sprite = UiState::getCarImg(carIdx);
        return;
    }
    // The same car asked for again keeps its copy and place and is only dressed anew.
    if (!renderCar || renderCarName != carName) {
        destroyNow(renderCar);
        // The last goal of `setPos` becomes the starting place, even if the old car was still on
        // its way there.
        if (curCameraSet) {
            carLocalPos = curCameraSet->localPos;
            carLocalAngel = curCameraSet->localAngle;
        }
        renderCar = clone(model, uiCamera->object());
        renderCar->setLocalPosition(carLocalPos);
        renderCar->setLocalEuler(carLocalAngel);
        renderCarName = carName;
    }
    modParameter.dress(renderCar, car->name, true);
    setNitroFxState(false);
}

void CarRender_UICamera::setNitroFxState(bool state) {
    if (auto* car = renderCar ? renderCar->get<CarInGarage>() : nullptr) car->setCurCarNitroFxState(state);
}

void CarRender_UICamera::setCarState(bool state) {
    if (renderCar)
        renderCar->setActive(state);
    else if (img)
        parts::show(img->object(), state);
}

void CarRender_UICamera::setPos(const std::shared_ptr<const CameraSet>& cameraSet) {
    // Sets are compared by pointer: an equal set in another object starts a new glide.
    if (!renderCar || !cameraSet || cameraSet == curCameraSet) return;
    curCameraSet = cameraSet;
    // An earlier glide would go on pulling the car toward its own goal.
    tween::kill(renderCar);
    // The tween only supplies a second of ticks; its value is unused. Each tick covers a share of
    // the way left, about 0.12 at 60 frames a second, so the car slows as it arrives. The cap of 1
    // keeps a long frame from overshooting.
    tween::value(renderCar, 0, 1, 1, [car = renderCar, to = *cameraSet](float) {
        const float share = std::min(Clock::delta() * 7, 1.0f);
        car->setLocalPosition(maths::lerp(car->localPosition(), to.localPos, share));
        car->setLocalRotation(glm::slerp(car->localRotation(), maths::euler(to.localAngle), share));
    });
}

void CarRender_UICamera::destroyed() { destroyNow(renderCar); }
