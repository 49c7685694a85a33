#pragma once

#include "engine/graphics/Graphics.h"

struct PointerData;

// The garage's free view: the player turns the camera round the car, by drag or arrow keys. It keeps clear of the car's body.
class DragRotateCamera : public Component {
public:
    NESTED_ENUM(AxisType, Normal, Dynamic) // Dynamic: the pivot moves with the view
    static void describe(Describe& d);

    // --- set in the scene
    Ref<SceneObject> carRoot;     // what the camera turns round
    float minDis = 1, maxDis = 1; // limits of targetDis
    LayerMask carLayer;
    AxisType axisType = AxisType::Normal;
    float weight = 0.5f; // share of the car's surface distance in the camera's

    // --- state
    bool arrowKeys = true;              // turn the car, as A, D, W and S do
    Ref<SceneObject> androidDragRegion; // the whole screen; shown in the free view
    Vec3 normalPos{0};                  // of the pivot
    bool rotate = false, isDraging = false, isZoom = false, pauseState = false;
    float speedX = 0, speedY = 0; // of the last drag, pixels
    float hitPosToCarDis = 0, targetDis = 0, realDis = 0, pauseTimer = 0;
    float angleX = 0, angleY = 0, angleZ = 0;
    float doubleTouchLastDisSqr = 0;

    void listenTo(SceneObject* region); // where the player drags
    void enterRotateState(bool tween);  // `tween`: turns towards the car first
    void leaveRotateState();
    void setPauseState(float pauseTime);
    static Vec3 GetVerticalDir(Vec3 dir); // level, and to the left of `dir`

    void DragBegin(PointerData& data);
    void Drag(PointerData& data);
    void DragEnd(PointerData& data);
    void turnWheel(PointerData& data); // nearer or further

    void created() override;
    void frame() override;
    void lateFrame() override;

    // Spare: nothing in the game calls these.
    void setAxisState(AxisType type);
    void lookAtCar();

private:
    bool seeCar(); // measures the way from the pivot to the car's surface
    void measure();
    void zoom();
    void orbit();
    void readKeys();
    Vec3 pivot() const;
};
