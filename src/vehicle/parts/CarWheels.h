#pragma once

#include <array>
#include <memory>

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"

class XWheelSuspension;

// The four wheels of a car as they are seen, and the suspensions that they follow.
struct CarWheels {
    Ref<SceneObject> wheelFL, wheelFR, wheelRL, wheelRR;
    Ref<XWheelSuspension> suspensionFL, suspensionFR, suspensionRL, suspensionRR;
    float wheelRadius = 0.35f, wheelPerimeter = 2.2f;

protected:
    struct Wheel {
        SceneObject* visible;
        XWheelSuspension* suspension;
    };
    std::array<Wheel, 4> wheels() const;     // front left, front right, rear left, rear right
    void turnWheels(float speed, float yaw); // by one frame; metres per second, degrees of the front ones
    void blurWheels(bool fast);              // nobody sees single spokes then

private:
    std::array<std::shared_ptr<Mesh>, 4> stillWheels_; // while they are drawn spun
    bool wheelsBlurred_ = false;

public:
    // Spare: nothing in the game calls these.
    void setVisualWheelsSuspension();
    float FLCompression = 0, FRCompression = 0, RLCompression = 0, RRCompression = 0;
    float FLCompressionTemp = 0, FRCompressionTemp = 0, RLCompressionTemp = 0, RRCompressionTemp = 0; // what they ease towards
};
