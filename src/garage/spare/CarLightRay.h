#pragma once

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"

// The beam of a car's lamp: turns about its own upright axis to face the camera, and fades with the angle it is seen from.
class CarLightRay : public Component {
public:
    float maxAngle = 75; // degrees
    Curve curve;         // opacity over the share of `maxAngle`
    Ref<MeshRenderer> meshRenderer;
    Ref<Camera> mainCam;

    static void describe(Describe& d);
    void started() override { mainCam = Camera::main(); }
    void frame() override;
    void physicsStep() override;
};

// On windows that need the garage's car and the camera that sees it, or that hide them.
class ShowMainCameraAndGarageCar : public Component {
public:
    void onEnabled() override;
};
class HideMainCameraAndGarageCar : public Component {
public:
    void onEnabled() override;
};
