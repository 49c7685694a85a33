#pragma once

#include <memory>
#include <string>

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"
#include "garage/ModParameter.h"

class Image;

// Shows a dressed car in front of an interface's camera, and glides it from place to place.
class CarRender_UICamera : public Component {
public:
    struct CameraSet {
        Vec3 localPos{0}, localAngle{0}; // of the car before the camera; degrees
    };

    Vec3 carLocalPos{1.5f, 0.6f, 6}, carLocalAngel{10, -130, 8};
    Ref<Camera> uiCamera;
    Ref<Image> img; // shown while the model is missing
    Ref<SceneObject> renderCar;
    std::string renderCarName;
    std::shared_ptr<const CameraSet> curCameraSet;

    static void describe(Describe& d);
    void renderingCar(const std::string& carName, const ModParameter& modParameter);
    void setNitroFxState(bool state);
    void setPos(const std::shared_ptr<const CameraSet>& cameraSet);
    void setCarState(bool state);
    void destroyed() override;
};
