/*
 * Turns an order for a car and its parts into a texture, in two steps on different frames: one
 * clones and dresses the model, the next renders it. renderingCar() shows the catalogue's picture
 * and queues the helper; frame() takes the steps once the helper is at the front, and draw() swaps
 * the pictures. order_ and step_ carry the state between these calls. After drawing, the model is
 * dropped unless dontHideCarGo is set, while the texture keeps the picture.
 */
#include "garage/showroom/CarRenderHelper.h"

#include <deque>

#include "core/DeviceState.h"
#include "core/config/CarCatalogue.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/ui/Ui.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(CarRenderHelper);

namespace {

// Helpers that died or went inactive are dropped when they reach the front, so they can't hold up
// those behind them.
std::deque<Ref<CarRenderHelper>>& queue() {
    static std::deque<Ref<CarRenderHelper>> waiting;
    while (!waiting.empty() && (!waiting.front() || !waiting.front()->isActive())) waiting.pop_front();
    return waiting;
}

void turnWheels(const SceneObject& car, float degrees) {
    const SceneObject* sets = car.child("Wheels");
    if (!sets) return;
    // A model can hold several wheel sets; only the active ones are turned.
    for (const SceneObject* set : sets->children())
        if (set->activeSelf())
            for (SceneObject* wheel : set->children()) wheel->rotate({degrees, 0, 0});
}

} // namespace

void CarRenderHelper::describe(Describe& d) {
    using C = CarRenderHelper;
    d.field("rawImage", &C::rawImage)
        .field("carRenderMask", &C::carRenderMask)
        .field("width", &C::width)
        .field("height", &C::height)
        .field("carLocalPos", &C::carLocalPos)
        .field("carLocalAngel", &C::carLocalAngel)
        .field("dontHideCarGo", &C::dontHideCarGo)
        .field("carImg", &C::carImg)
        .field("useCarSprite", &C::useCarSprite);
}

void CarRenderHelper::renderPlayersCar(int carIdx) {
    ModParameter parts;
    parts.initPlayerMod(CarCatalogue::getCarNameByIdx(carIdx));
    renderingCar(carIdx, parts);
}

void CarRenderHelper::renderingCar(int carIdx, const std::optional<ModParameter>& modParameter) {
    Order order{carIdx, modParameter};
    // The comparison covers the parts too, so changing a single part draws the car again.
    const bool drawn = order == order_ && step_ == Step::None && rTexture && rawImage && rawImage->isEnabled();
    if (drawn && !dontHideCarGo) return; // the picture is there
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    showSprite(carIdx);
    // Stored only now, because showSprite() clears order_.
    order_ = std::move(order);
    if (useCarSprite) return;
    makeCamera();
    if (!car || car->standard.empty()) return;
    step_ = Step::Make;
    queue().emplace_back(this);
}

void CarRenderHelper::driveIn() {
    // With order_ emptied, renderingCar() can't take its early return. An order still waiting
    // keeps its turn and merely gains the drive. drivesIn_ is set last, since showSprite() resets
    // it.
    const Order order = std::exchange(order_, {}); // a picture that is there does not serve
    if (step_ == Step::None) renderingCar(order.carIdx, order.parts);
    order_ = order;
    drivesIn_ = step_ != Step::None;
    if (drivesIn_ && carImg) carImg->setEnabled(false); // its place is empty until then
}

void CarRenderHelper::showSprite(int carIdx) {
    destroyNow(renderCar);
    order_ = {};
    step_ = Step::None;
    drivesIn_ = false;
    if (rawImage) rawImage->setEnabled(false);
    if (!carImg) return;
    carImg->sprite = UiState::getCarImg(carIdx);
    carImg->setEnabled(true);
}

void CarRenderHelper::makeCamera() {
    if (!renderGo) renderGo = SceneObject::create("RenderGo");
    if (!carRenderCamera) {
        carRenderCamera = renderGo->add<Camera>();
        carRenderCamera->setEnabled(false); // draws when it is told to
        carRenderCamera->layers = carRenderMask;
        carRenderCamera->fieldOfView = 30;
        carRenderCamera->farPlane = 20;
        carRenderCamera->clear = Camera::Clear::Color;
        carRenderCamera->color = Color(0.08f, 0.1f, 0.18f, 0); // no bright rim on dark panels
        // The third camera stands at x = 1200. With 100 between neighbours and a far plane of 20,
        // no camera sees another's car.
        renderGo->setPosition({1000 + 100 * static_cast<float>(curRenderTextureIdx++), 1000, 0});
    }
    if (rTexture) return;
    rTexture = RenderTexture::create(width, height, DeviceState::GetSupportedRenderTextureFormat());
    rTexture->mipmaps = rTexture->repeats = false;
    rTexture->antiAliasing = 1;
    carRenderCamera->target = rTexture;
}

void CarRenderHelper::frame() {
    static std::int64_t worked = -1;
    // worked is shared by all helpers, which limits them to one step a frame together: three cars
    // take six frames.
    if (step_ == Step::None || worked == Clock::frame() || queue().empty() || queue().front() != this) return;
    worked = Clock::frame();
    if (step_ == Step::Make) {
        step_ = makeCar() ? Step::Draw : Step::None;
        if (step_ == Step::Draw) return;
    } else
        draw();
    queue().pop_front();
}

bool CarRenderHelper::makeCar() {
    const XGameConfigs::Car* car = catalogue::carAt(order_.carIdx);
    const SceneObject* model = car ? Resources::loadTemplate(car->standard) : nullptr;
    if (!model || !renderGo) return false;
    renderGo->setActive(true);
    renderCar = clone(model, renderGo);
    renderCar->setLocalPosition(carLocalPos);
    renderCar->setLocalEuler(carLocalAngel);
    if (order_.parts) order_.parts->dress(renderCar, car->name, false);
    return true;
}

void CarRenderHelper::draw() {
    step_ = Step::None;
    const bool rolls = std::exchange(drivesIn_, false);
    if (rolls)
        run(roll());
    else
        carRenderCamera->render();
    if (rawImage) {
        rawImage->texture = rTexture;
        rawImage->setEnabled(true);
    }
    if (carImg) carImg->setEnabled(false);
    if (!rolls) after(0.5f, &CarRenderHelper::rest);
}

// From behind its place, ever slower.
Task CarRenderHelper::roll() {
    constexpr float kWay = 5, kTime = 2; // metres, seconds
    const Ref<SceneObject> car = renderCar;
    car->setPosition(car->position() - car->forward() * kWay);
    for (float elapsed = 0; elapsed < kTime; elapsed += Clock::delta()) {
        // At 60 frames a second each frame covers about 4.7% of the way left, so a small rest
        // remains after two seconds and the car is set exactly on its place below.
        car->setLocalPosition(glm::mix(car->localPosition(), carLocalPos, maths::clamp01(2.8f * Clock::delta())));
        turnWheels(*car, 8 * (kTime - elapsed) / kTime);
        carRenderCamera->render();
        co_await nextFrame();
        if (!car) co_return; // another one was asked for
    }
    car->setLocalPosition(carLocalPos);
    carRenderCamera->render();
    rest();
}

void CarRenderHelper::rest() {
    // A timer from an earlier picture may fire while a new order is under way; its car must not be
    // dropped before it is drawn.
    if (step_ == Step::None && !dontHideCarGo) setState(false);
}

void CarRenderHelper::setState(bool state) {
    if (!renderGo) return;
    renderGo->setActive(state);
    if (!state) destroyNow(renderCar);
}

void CarRenderHelper::onDisabled() { // its timer ends with it
    setState(false);
    // An unfinished order is forgotten, while a finished one still matches its texture.
    if (step_ != Step::None) order_ = {};
    step_ = Step::None;
}

// The camera's object has no parent, so it would outlive this component; the car below it goes
// too.
void CarRenderHelper::destroyed() { destroyNow(renderGo); }
