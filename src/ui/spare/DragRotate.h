#pragma once

#include "core/helpers/CircleQueue.h"
#include "engine/Names.h"
#include "engine/ui/Events.h"

class RigidBody;

// Lets the player spin a body by dragging over a region of the interface. It spins on when let go, and never quite stops.
class DragRotate : public Component {
public:
    NESTED_ENUM(Axis, X, Y, Z)
    static void describe(Describe& d);

    Axis axis = Axis::Y;                                 // Z cannot be dragged
    Ref<EventTrigger> androidDragRegion, iPadDragRegion; // the second one is not used
    float minAngularSpeed = 10;                          // radians per second
    float dragSensitivity = 0.3f;                        // degrees for a pixel
    bool manualRot = false;                              // a drag goes on

    float AngularSpeed() const; // radians per second about the axis
    void setAngularSpeed(float speed);
    void setDragRegionState(bool state);
    void RotateToEulerAngle(float) {}

    void DragBegin(PointerData& data);
    void Drag(PointerData& data);
    void DragEnd(PointerData& data);

    void started() override;
    void physicsStep() override;

private:
    Ref<RigidBody> rigid;
    double lastDragTime = 0;
    CircleQueue<float> lastAngularSpeeds{5}; // degrees per second
};
