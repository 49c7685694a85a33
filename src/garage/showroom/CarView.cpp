// The showcase: which car stands on the floor, and from where it is seen.

#include "garage/showroom/CarView.h"

#include <fmt/format.h>

#include "content/ContentState.h"
#include "core/Action.h"
#include "core/DeviceState.h"
#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/XUser.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/LogUtil.h"
#include "core/store/StoreKeys.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "garage/showroom/DragRotateCamera.h"
#include "garage/windows/CarABPanel.h"
#include "ui/BaseUI.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(CarView);

void CarViewTypes::CameraSet::describe(Describe& d) {
    d.field("type", &CameraSet::type).field("localPos", &CameraSet::localPos).field("localAngle", &CameraSet::localAngle);
}

void CarView::describe(Describe& d) {
    using V = CarView;
    describeFigures<V>(d);
    d.field("carArgument", &V::carArgument)
        .field("carArgumentAnimator", &V::carArgumentAnimator)
        .field("carRangeSelectTrans", &V::carRangeSelectTrans)
        .field("carRangeToggleList", &V::carRangeToggleList)
        .field("carABPanel", &V::carABPanel)
        .field("preDownloadBtn", &V::preDownloadBtn)
        .field("predownloadProgressTxt", &V::predownloadProgressTxt)
        .field("cameraSets", &V::cameraSets)
        .field("dragRegionUI", &V::dragRegionUI)
        .field("mainCamera", &V::mainCamera);
}

// Other code may call this before created() has run, so the view is looked up by name and init()
// runs on that first find, whoever asks. If nothing is found the result is null and the next call
// looks again.
CarView* CarView::Instance() {
    if (!instance) {
        SceneObject* found = World::find("CarView");
        instance = found ? found->get<CarView>() : nullptr;
        if (instance) instance->init();
    }
    return instance;
}

void CarView::created() {
    // A lent car goes back first, before started() reads which car to show.
    GarageState::returnLentCar();
    MsgFacade::registorMediator(this);
    Instance();
}
void CarView::started() { updateCurCar(LocalDB::curCarIdx, true, false, false); }
void CarView::destroyed() { MsgFacade::removeMediator(this); }

void CarView::init() {
    carRoot = World::find("SceneRoot/CarRoot");
    // The scene's main camera wins over the one set in the field; the search by name is the last
    // resort.
    if (Camera* main = Camera::main())
        mainCamera = main->object();
    else if (!mainCamera)
        mainCamera = World::find("Main Camera");
    if (mainCamera) {
        mainCameraCom = mainCamera->get<Camera>();
        dragRotateCamera = mainCamera->get<DragRotateCamera>();
        if (dragRotateCamera) dragRotateCamera->listenTo(dragRegionUI);
    }
    if (auto* button = preDownloadBtn ? preDownloadBtn->get<Button>() : nullptr)
        button->onClick.add(this, &CarView::OnPreDownloadClick);
    for (std::size_t i = 0; i < carRangeToggleList.size(); ++i)
        if (Toggle* toggle = carRangeToggleList[i])
            toggle->onValueChanged.add(this, [this, i](bool on) {
                // The toggle that loses the selection reports too, with false; ignoring it keeps
                // one click from being handled twice.
                if (on) OnToggleClick(static_cast<int>(i));
            });
}

// A window the manager doesn't know counts as no screen, so hiding it leaves a lent car where it
// is.
static bool isScreen(const std::string& window) {
    const BaseUI* known = UIManager::Instance() ? UIManager::Instance()->GetUI(window) : nullptr;
    return known && known->uIType == UIType::Screen;
}

void CarView::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    switch (msgId) {
    case MsgType::ShowGuideScene:
        LogUtil::LogStep("CarView handleMsg ShowGuideScene");
        return startGuideRace();
    case MsgType::StartRace:
    case MsgType::RaceNow:
        return OnRaceNow();
    case MsgType::OnUIHide: // whatever car a screen needed, it leaves the player his own
        if (const auto* name = body.as<std::string>(); name && isScreen(*name)) GarageState::returnLentCar();
        return;
    case MsgType::CarRangeABDownloadComplete:
        // The index hasn't changed, so force is needed to put the downloaded model on the floor
        // that stayed empty.
        return updateCurCar(curCarIdx, true, false, false);
    case MsgType::SetSpolierAnimatorState:
        if (currentCar) currentCar->setSpolierAnimaState(body.valueOr(false));
        return;
    case MsgType::ApplyGood:
        if (auto* good = body.as<Goods::NewGoodsData>()) applyGood(*good);
        return;
    case MsgType::SetCarRangeUIActive:
        return SetCarRangeSelectActive(body.valueOr(false));
    case MsgType::SetCarArgumentState:
        return SetCarArgumentState(body.valueOr(CarArgumentState::Normal));
    case MsgType::SetCarArgumentActive:
        return SetCarArgumentActive(body.valueOr(false));
    case MsgType::SetCarABPanelActive:
        return SetABPanelState(body.valueOr(false));
    case MsgType::RefreshCarMaintainState:
    case MsgType::RefreshCarDetail:
        return UpdateCarProperty();
    case MsgType::RefreshCarMod:
        return UpdateCarMod(curCarIdx);
    case MsgType::PreDownloadStart:
        parts::show(preDownloadBtn, true);
        return parts::write(predownloadProgressTxt, "0%");
    case MsgType::PreDownloadComplete:
        return parts::show(preDownloadBtn, false);
    default:
        return;
    }
}

void CarView::frame() {
    preDownloadProgress = ContentState::GetPreDownloadProgress();
    // The fraction is cut, not rounded: 0.459 gives "45%", and "100%" appears only at the full
    // value. At zero the text is left alone, so the "0%" written at the start stays.
    if (preDownloadProgress > 0)
        parts::write(predownloadProgressTxt, fmt::format("{}%", maths::truncToInt(preDownloadProgress * 100)));
}

// --- the car on the floor

void CarView::updateCurCar(int idx, bool force, bool leftBtn, bool tweenMove) {
    const int count = catalogue::carCount();
    if (count == 0) return;
    // Stepping past either end wraps round: with ten cars, -1 becomes 9 and 10 becomes 0.
    idx = idx < 0 ? count - 1 : idx >= count ? 0 : idx;
    XGameConfigs::Car* car = catalogue::carAt(idx);
    for (int passed = 0; car->displayState == XGameConfigs::DisplayState::Hide; ++passed) {
        if (passed == count) return; // all are hidden
        // Hidden cars are passed in the direction of browsing. Adding count - 1 steps back without
        // going negative: with ten cars, 0 leads to (0 + 9) % 10 = 9. After a full circle without
        // a visible car, the floor is left as it was.
        idx = (idx + (leftBtn ? count - 1 : 1)) % count;
        car = catalogue::carAt(idx);
    }
    LogUtil::LogStep(fmt::format("CarView UpdateCurCar {} {} {} {} {}", idx, force ? "True" : "False", car->name, car->standard,
                                 car->lowpoly));
    // Unforced calls are ignored for the car already shown and while a slide runs, so quick
    // presses don't pile up cars. Forced calls go through in both cases.
    if (!force && (idx == curCarIdx || carTweening)) return;

    const bool loaded = !carABPanel || carABPanel->isCarABDownloaded(car);
    LogUtil::LogStep(fmt::format("CarView UpdateCurCar carPrefabExist: {}", loaded ? "True" : "False"));
    SceneObject* arriving = nullptr;
    // This is the car of an earlier slide that may still be leaving; it has to go before the
    // pointer is overwritten below.
    if (lastCarTrans) destroyNow(lastCarTrans);
    // A car that isn't downloaded leaves arriving null: the floor is emptied, yet the index, class
    // and messages below still change to the new car.
    if (loaded) {
        carTweening = false;
        if (carRoot && !car->standard.empty()) {
            arriving = clone(Resources::loadTemplate(car->standard), carRoot);
            if (auto* model = arriving->get<CarInGarage>()) {
                model->updateProjectorState(true);
                // Centring comes before the slide, which takes the model's position at that moment
                // as its destination.
                model->resetPosion(nullptr, idx);
            }
        }
    }
    lastCarTrans = currentCarTrans;
    currentCarTrans = arriving;
    currentCar = arriving ? arriving->get<CarInGarage>() : nullptr;
    if (lastCarTrans) {
        // Sliding needs two different cars and a wish for it; a reload of the same car, or a
        // change with nothing arriving, removes the old one at once.
        if (idx == curCarIdx || !tweenMove || !arriving)
            destroyNow(lastCarTrans);
        else
            slide(lastCarTrans, arriving, arriving->localPosition(), leftBtn, car->name);
    }
    // Set after the comparison above, which needs the old index, and before the calls below:
    // OnToggleClick() checks whether this car belongs to the class, and with the old index it
    // could pick another one.
    curCarIdx = idx;

    UpdateCarProperty();
    UpdateCarMod(idx);
    SetCarRangeToggleState(static_cast<int>(car->carRangeId));
    MsgFacade::sendMsg(MsgType::SwitchGarageUIKeyState, car->carRangeId);
    MsgFacade::sendMsg(MsgType::CarViewCarChange);
    // Follows UpdateCarMod(), which fits the flames, so that the newly fitted ones are switched
    // off too.
    SetNitroActive(false);
    GarageState::lendCar(curCarIdx);
}

void CarView::showOwnCar() {
    if (CarView* view = Instance(); view && !GarageState::ownsCurCar())
        view->updateCurCar(store::read(keys::curCar), true, false, false);
}

// The old car drives out of the picture while the new one comes in.
void CarView::slide(SceneObject* old, SceneObject* arriving, Vec3 centre, bool left, const std::string& carName) {
    carTweening = true;
    centre.z += 0.1f;
    // Both cars move the same way along z. Going left from a centre at z = 0, raised to 0.1, the
    // old car ends at -14.9 and the new one comes from 15.1 to 0.1.
    const Vec3 away{0, 0, left ? -15.0f : 15.0f};
    tween::moveLocal(old, centre + away, left ? 0.35f : 0.7f)
        .ease(Ease::Linear)
        .onComplete([self = Ref<CarView>(this), gone = Ref<SceneObject>(old)] {
            if (gone) destroyNow(gone);
            if (!self) return;
            self->carTweening = false;
            self->SetCamera(self->cameraSet_, 0.2f); // a window may have opened meanwhile
        });
    const int wheel = LocalDB::getCarCurState(carName, LocalDB::UpStateCar::WHEEL);
    std::vector<Ref<SceneObject>> wheels;
    // Fitting the wheels here, ahead of UpdateCarMod(), yields the set that will spin; at most its
    // first four children are taken.
    if (SceneObject* set = GarageState::setCarMod(LocalDB::UpStateCar::WHEEL, wheel, arriving, true, carName))
        for (int i = 0; i < std::min(4, set->childCount()); ++i) wheels.push_back(set->child(i));
    arriving->setLocalPosition(centre - away);
    tween::moveLocal(arriving, centre, 0.35f).ease(Ease::Linear).onComplete([self = Ref<CarView>(this), wheels, left] {
        if (self) self->run(self->spinWheels(wheels, left ? -kRight : kRight));
    });
    // The slide's own callback may not come if its car is destroyed early. This second release of
    // carTweening keeps browsing from being blocked for good.
    run(endSlide());
}

// The wheels are passed by value, so the list survives the waits between frames, and each is
// tested because the car may be replaced meanwhile. Length is counted in unscaled time but the
// turn in scaled time: if the game's clock stands still, the wheels do too, yet the loop ends.
Task CarView::spinWheels(std::vector<Ref<SceneObject>> wheels, Vec3 axis) {
    for (float time = 0; time < 0.1f; time += Clock::unscaledDelta()) {
        for (SceneObject* wheel : wheels)
            if (wheel) wheel->rotate(axis * 40.0f * Clock::delta());
        co_await nextFrame();
    }
}

Task CarView::endSlide() { // whatever happened to the cars
    // Real time, and longer than the longest slide of 0.7 seconds, so it doesn't cut a running one
    // short.
    co_await realSeconds(1);
    carTweening = false;
}

// The index must be that of the car on the floor, because the parts are put on currentCar whatever
// is passed.
void CarView::UpdateCarMod(int carIdx) {
    if (!XUser::instance || !currentCar) return;
    XUser::CarData& car = XUser::instance->GetCarData(carIdx);
    // Must run before the table below, which copies the part numbers out of the record.
    car.updateModData();
    using Kind = LocalDB::UpStateCar;
    const std::pair<Kind, int> parts[] = {
        {Kind::WHEEL, car.carWheel},           {Kind::TAIL, car.carTail},         {Kind::Hood, car.carHood},
        {Kind::BumpersF, car.carBumpersF},     {Kind::BumpersR, car.carBumpersR}, {Kind::Exhaust, car.carExhaust},
        {Kind::SideSkirts, car.carSideSkirts}, {Kind::Decal, car.carDecal},       {Kind::COLOR, car.carColor},
        {Kind::License, car.carLicense},       {Kind::NitroFx, car.carNitroFx},
    };
    for (const auto& [kind, part] : parts) GarageState::setCarMod(kind, part, currentCar->object(), true, car.carName);
}

void CarView::SetNitroActive(bool state) {
    if (currentCar) currentCar->setCurCarNitroFxState(state);
}
void CarView::SetCarSmokeState(bool state) {
    if (currentCar) currentCar->setCarSmokeState(state);
}

// --- classes

void CarView::SetCarRangeToggleState(int idx) {
    // The toggles are set silently and OnToggleClick() is called once by hand; with notification,
    // the toggle's handler would call it as well.
    for (std::size_t i = 0; i < carRangeToggleList.size(); ++i)
        if (Toggle* toggle = carRangeToggleList[i]) toggle->setIsOnWithoutNotify(static_cast<int>(i) == idx);
    OnToggleClick(idx);
}

void CarView::OnToggleClick(int idx) {
    const auto range = static_cast<CarRange>(idx);
    if (range == curRangeId) return;
    // Set before updateCurCar() is called below, which comes back here through
    // SetCarRangeToggleState(); for a car of this class, that inner call then ends at the check
    // above.
    curRangeId = range;
    curSelectCarList = GarageState::getCarListByCarRange(range, false, true);
    const std::string current = CarCatalogue::getCarNameByIdx(curCarIdx);
    // When the shown car is already in the class, as after updateCurCar(), it stays. Only a change
    // to a class without it moves on to the first car there, and an empty class changes nothing.
    if (std::ranges::any_of(curSelectCarList, [&](const auto* car) { return car->name == current; })) return;
    if (!curSelectCarList.empty()) updateCurCar(CarCatalogue::getCarIdx(*curSelectCarList.front()), true, false, false);
}

// --- panels and camera

void CarView::SetCarArgumentActive(bool state) { parts::show(carArgument, state); }
void CarView::SetCarArgumentState(CarArgumentState state) {
    // The enum's number goes straight to the animator, so its values must match those the
    // animator's states expect.
    if (carArgumentAnimator) carArgumentAnimator->setInteger("State", static_cast<int>(state));
}
void CarView::SetABPanelState(bool state) {
    if (carABPanel) carABPanel->object()->setActive(state);
}
void CarView::SetCarRangeSelectActive(bool state) {
    parts::show(carRangeSelectTrans, state);
    // The button follows the running download, not the state passed in.
    parts::show(preDownloadBtn, ContentState::isPreDownloading());
}
void CarView::OnPreDownloadClick() {
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::PreDownloadTip);
}

void CarView::SetCarFreePerspectiveState(bool state, bool tween) {
    // The drag region is shown even when the camera has no drag component; the rest needs one.
    if (state) parts::show(dragRegionUI, true);
    if (!dragRotateCamera) return;
    if (state)
        dragRotateCamera->enterRotateState(tween);
    else
        dragRotateCamera->leaveRotateState();
}
void CarView::setPauseState(float pauseTime) {
    if (dragRotateCamera) dragRotateCamera->setPauseState(pauseTime);
}

// Returns the first set of the type, or null if there is none. The pointer leads into cameraSets
// and is good only while that list isn't changed.
const CarView::CameraSet* CarView::GetCameraSet(CameraSetType type) const {
    const auto found = std::ranges::find(cameraSets, type, &CameraSet::type);
    return found == cameraSets.end() ? nullptr : &*found;
}
void CarView::makeRoom(bool forPanels) {
    if (CarView* view = Instance()) view->SetCamera(forPanels ? CameraSetType::CarSale : CameraSetType::Normal, 0.2f);
}
void CarView::SetCamera(CameraSetType type, float duration) {
    // Remembered even if no such place exists, because the end of a slide applies it again.
    cameraSet_ = type;
    const CameraSet* place = GetCameraSet(type);
    if (!place || !mainCamera) return;
    // Without this, a move still running would pull the camera towards its old goal alongside the
    // new one.
    tween::kill(mainCamera);
    tween::moveLocal(mainCamera, place->localPos, duration);
    tween::rotateLocal(mainCamera, place->localAngle, duration);
}

// Spare: nothing in the game calls these.

void CarView::ShowGarageCar() {
    if (mainCameraCom) mainCameraCom->setEnabled(true);
    parts::show(carRoot, true);
    if (currentCar) currentCar->updateProjectorState(true);
}

void CarView::HideGarageCar() {
    // Only the camera component is switched off; its object stays active.
    if (mainCameraCom) mainCameraCom->setEnabled(false);
    parts::show(carRoot, false);
}

std::shared_ptr<RenderTexture> CarView::GetGarageCarShadowRenderTexture() {
    // Made at the first call and then shared: each model whose shadow is drawn live renders into
    // this same texture.
    if (!rTexture) {
        rTexture = RenderTexture::create(512, 512, DeviceState::GetSupportedRenderTextureFormat());
        rTexture->mipmaps = false;
    }
    return rTexture;
}
