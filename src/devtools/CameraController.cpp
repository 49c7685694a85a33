/*
 * Plays a start countdown as a chain of callbacks on one white screen flash. Each flash waits,
 * fades to white, runs one step while the picture is covered, fades to clear and runs another
 * step, which begins the following flash or ends the show. Cameras change and numbers vanish under
 * the white, so the cuts are not seen. The mask and its task handle are shared, so one countdown
 * runs at a time.
 */
#include "devtools/CameraController.h"

#include "core/DelayInvoke.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Transform.h"
#include "vehicle/CameraAnimator.h"

namespace Pim::Car {

REGISTER_COMPONENT(CameraController);

void CameraController::describe(Describe& d) {
    d.field("GameCamara", &CameraController::GameCamara)
        .field("canvasTrans", &CameraController::canvasTrans)
        .field("startCamPath", &CameraController::startCamPath)
        .field("_MainCamera", &CameraController::_MainCamera)
        .field("bgMask", &CameraController::bgMask);
}

void CameraController::created() {
    uiCamTrans = clone(GameCamara.get());
    if (!uiCamTrans) return;
    uiCamera = uiCamTrans->get<Camera>();
    if (Canvas* canvas = canvasTrans ? canvasTrans->get<Canvas>() : nullptr) {
        // The old camera has to be switched off before the next line overwrites the pointer used
        // to reach it.
        if (canvas->camera) canvas->camera->object()->setActive(false);
        canvas->camera = uiCamera;
    }
    countDown = uiCamTrans->child("Countdown");
    if (!countDown) return;
    countDown->setActive(false);
    for (SceneObject* text : countDown->children()) text->setActive(false);
}

void CameraController::started() {
    for (auto set = startCamPath.pathSet.rbegin(); set != startCamPath.pathSet.rend(); ++set) set->initPath();
}

void CameraController::drawDebug(DebugGui& gui) {
    if (gui.button({30, 260, 200, 60}, "显示 CountDown")) StartCountDown();
}

// The lambdas are built from last to first, because each holds a copy of the one that follows it.
// The flashes last 1.6, 1.6 and 2.0 seconds, so "GO" comes about 5.2 seconds after the call.
// Without bgMask the chain stays at "3" and countDownComplete is not called.
void CameraController::StartCountDown(Action countDownComplete) {
    showStartCam(0);
    if (countDown) countDown->setActive(true);
    setCountDown("3", true);
    auto go = [this, countDownComplete] {
        setCountDown("GO", true);
        callIfSet(countDownComplete);
        run(EndGo());
    };
    auto landed = [this] {
        setCountDown("1", false);
        // Ends the last flight while the screen is white; the 0.4 second hold below keeps the halt
        // out of sight.
        tween::kill(_MainCamera.get());
    };
    auto third = [this, landed, go] {
        setCountDown("1", true);
        showWhiteBgMask(1, 0.3f, landed, 0.4f, 0.3f, go);
    };
    auto next = [this](int camera, const char* number) {
        return [this, camera, number] {
            showStartCam(camera);
            setCountDown(number, false);
        };
    };
    auto second = [this, next, third] {
        setCountDown("2", true);
        showWhiteBgMask(1, 0.3f, next(2, "2"), 0, 0.3f, third);
    };
    showWhiteBgMask(1, 0.3f, next(1, "3"), 0, 0.3f, second);
}

void CameraController::showStartCam(int camIndex) {
    // A negative index turns into a huge unsigned number, so the size test also rejects -1.
    const auto index = static_cast<std::size_t>(camIndex);
    if (index >= startCamPath.pathSet.size() || index >= startCamPath.lookAtTarget.size()) return;
    if (CameraAnimator* animator = CameraAnimator::GetInstance())
        animator->SetAnimator(_MainCamera.get(), 2, startCamPath.lookAtTarget[index].get(), startCamPath.pathSet[index].path);
}

void CameraController::setCountDown(const std::string& num, bool show) {
    if (SceneObject* text = countDown ? countDown->child(num) : nullptr) text->setActive(show);
}

void CameraController::showWhiteBgMask(float delayShowTime, float showTime, Action showComplete, float delayHideTime,
                                       float hideTime, Action hideComplete) {
    if (!bgMask) return;
    // An earlier flash loses its tween and its waiting step first, or two would write the same
    // colour.
    tween::kill(bgMask.get());
    whiteBgMaskCrt.stop();
    blackBgMaskCrt.stop();
    auto hide = [this, hideTime, hideComplete] { hideMask(hideTime, hideComplete); };
    auto white = [this, showComplete, delayHideTime, hide] {
        callIfSet(showComplete);
        whiteBgMaskCrt = run(DelayInvoke::Run(hide, delayHideTime));
    };
    auto show = [this, showTime, white] {
        bgMask->color = Color(1, 1, 1, 0);
        bgMask->object()->setActive(true);
        tween::to(bgMask.get(), &Image::color, Color(1), showTime).onComplete(white);
    };
    whiteBgMaskCrt = run(DelayInvoke::Run(show, delayShowTime));
}

void CameraController::hideMask(float hideTime, Action hideComplete) {
    tween::to(bgMask.get(), &Image::color, Color(1, 1, 1, 0), hideTime).onComplete([this, hideComplete] {
        // This may start the next flash. The mask can still be switched off afterwards, because
        // the new flash turns it on only after its own delay, 1 second in the countdown.
        callIfSet(hideComplete);
        bgMask->object()->setActive(false);
    });
}

Task CameraController::EndGo() {
    co_await nextFrame();
    setCountDown("GO", false);
    if (countDown) countDown->setActive(false);
}

} // namespace Pim::Car
