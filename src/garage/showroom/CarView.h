#pragma once

#include <vector>

#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "garage/showroom/CarInGarage.h"
#include "garage/showroom/CarViewTypes.h"
#include "garage/windows/CarFigures.h"

class Animator;
class CarABPanel;
class DragRotateCamera;
class Image;
class Text;
class Toggle;

// The car that the garage shows, with its figures, and the gate from the garage into a race (RaceGate.cpp).
class CarView : public Component, public CarViewTypes, public CarFigures, public MsgMediator {
public:
    using CarRange = XGameConfigs::CarRange;

    static inline Ref<CarView> instance;
    static CarView* Instance(); // null outside the garage

    // --- set in the scene; each may be missing
    Ref<SceneObject> carArgument;                // the panel with the car's figures
    Ref<Animator> carArgumentAnimator;           // its "State" is a CarArgumentState
    Ref<SceneObject> carRangeSelectTrans;        // choice of the class
    std::vector<Ref<Toggle>> carRangeToggleList; // D, C, B, A, S
    Ref<CarABPanel> carABPanel;
    Ref<SceneObject> preDownloadBtn;
    Ref<Text> predownloadProgressTxt;
    std::vector<CameraSet> cameraSets;
    Ref<SceneObject> dragRegionUI; // where a finger turns the car

    // --- what is shown
    int curCarIdx = 0;                                // in XGameConfigs::cars
    Ref<CarInGarage> currentCar;                      // null while its model is missing
    std::vector<XGameConfigs::Car*> curSelectCarList; // of the chosen class
    Ref<DragRotateCamera> dragRotateCamera;
    Ref<SceneObject> mainCamera, carRoot, lastCarTrans, currentCarTrans; // lastCarTrans: slides out
    Ref<Camera> mainCameraCom;
    std::shared_ptr<RenderTexture> rTexture;
    bool carTweening = false; // a slide runs
    CarRange curRangeId = CarRange::None;
    float preDownloadProgress = 0;
    bool startRace = false; // a race was asked for within the last half second

    int CurCarIdx() const { return curCarIdx; }
    SceneObject* CurCarTrans() const { return currentCar ? currentCar->object() : nullptr; }

    // Hidden cars are passed over, to the left or to the right. Without `force` nothing changes for the car that is shown, nor
    // while another one slides in. `tweenMove`: the old car drives off, the new one in.
    void updateCurCar(int idx, bool force, bool leftBtn, bool tweenMove);
    static void showOwnCar();      // for the workshop, which changes no other: the one that the player chose last
    void UpdateCarProperty();      // the figures of the shown car
    void UpdateCarMod(int carIdx); // dresses the shown model with that car's fitted parts
    void SetCarRangeToggleState(int idx);
    void OnToggleClick(int idx); // chooses a class
    void SetNitroActive(bool state);
    void SetCarSmokeState(bool state);
    void SetCarArgumentActive(bool state);
    void SetCarArgumentState(CarArgumentState state);
    void SetABPanelState(bool state);
    void SetCarRangeSelectActive(bool state);
    void SetCarFreePerspectiveState(bool state, bool tween); // the player turns round the car
    void setPauseState(float pauseTime);
    const CameraSet* GetCameraSet(CameraSetType type) const; // null when the scene has none
    void SetCamera(CameraSetType type, float duration);
    static void makeRoom(bool forPanels); // the car stands clear of a window's panels, or in the middle again
    void OnPreDownloadClick();
    void applyGood(const Goods::NewGoodsData& good); // to the page where a good just won can be used

    // Checks car, repair and track against the chosen match; then the race starts, or the player learns what is missing.
    void OnRaceNow();
    void StartRacing();
    void startGuideRace(); // the first one, with its tutorial

    static void describe(Describe& d);
    void created() override;
    void started() override; // the car already stands there behind the title
    void frame() override;
    void destroyed() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;

    // Spare: nothing in the game calls these.
    void ShowGarageCar(); // and the camera that sees it
    void HideGarageCar();
    std::shared_ptr<RenderTexture> GetGarageCarShadowRenderTexture();

private:
    CameraSetType cameraSet_ = CameraSetType::Normal; // asked for last
    void init();
    void slide(SceneObject* old, SceneObject* arriving, Vec3 centre, bool left, const std::string& carName);
    Task spinWheels(std::vector<Ref<SceneObject>> wheels, Vec3 axis);
    Task endSlide();
    Task rearm();
};
