#pragma once
#include "core/Action.h"
#include "engine/ui/Debug.h"
#include "engine/ui/Graphics.h"
#include "vehicle/CameraPaths.h"

namespace Pim::Car {

// A trial of the start show: three flights along the track with white flashes between them, and "3", "2", "1", "GO".
class CameraController : public Component, public DebugPanel {
public:
    static void describe(Describe& d);
    Ref<SceneObject> GameCamara;  // its child "Countdown" has a child for each text
    Ref<SceneObject> canvasTrans; // with the flash
    CameraPaths::CameraPath startCamPath;
    Ref<SceneObject> uiCamTrans; // the copy of GameCamara
    Ref<Camera> uiCamera;
    Ref<SceneObject> countDown;
    Ref<SceneObject> _MainCamera;              // flies
    TaskHandle whiteBgMaskCrt, blackBgMaskCrt; // of the flash that waits
    Ref<Image> bgMask;                         // fills the screen

    void StartCountDown(Action countDownComplete = {});
    void showStartCam(int camIndex);
    void setCountDown(const std::string& num, bool show);
    // Waits, turns white, waits, turns clear again. Nothing without the mask.
    void showWhiteBgMask(float delayShowTime, float showTime, Action showComplete, float delayHideTime, float hideTime,
                         Action hideComplete);
    Task EndGo(); // "GO" has been seen for a frame

    void created() override;
    void started() override;
    void drawDebug(DebugGui& gui) override;

private:
    void hideMask(float hideTime, Action hideComplete);
};

} // namespace Pim::Car
