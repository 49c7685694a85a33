/*
 * On every second physics step, decides whether one wheel leaves a mark and adds it to the shared
 * ring, a little ahead of the ground point that the suspension found. The number of the last
 * section is carried from call to call: while it is kept the strip goes on, and -1 ends it.
 */
#include "vehicle/wheels/XWheelSkidmarks.h"

#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "vehicle/DriverDisplay.h"

REGISTER_COMPONENT(XWheelSkidmarks);

void XWheelSkidmarks::describe(Describe& d) {
    d.field("vehicle", &XWheelSkidmarks::vehicle).field("intensityFactor", &XWheelSkidmarks::intensityFactor);
}

void XWheelSkidmarks::started() {
    if (!vehicle) vehicle = object()->getInParents<XCarController>();
    intensityFactor = maths::clamp01(intensityFactor);
    wheelSuspension = object()->get<XWheelSuspension>();
    if (vehicle) vehicleRigid = vehicle->object()->get<RigidBody>();
    // The first ring listed serves; with none, physicsStep() lays nothing.
    skidmarks = XSkidmarks::all().empty() ? nullptr : XSkidmarks::all().front();
}

void XWheelSkidmarks::physicsStep() {
    if (++interval < 2) return;
    interval = 0;
    if (!vehicle || !wheelSuspension || !skidmarks) return;
    if (vehicle->isAI && !StorePlayer::hasInnerGameForceGuide) setEnabled(false); // after this step
    hit = wheelSuspension->hit;
    const Vec3 forward = maths::normalized(vehicle->runningForward);
    if (animatorCtrlSkid) {
        lastSkidmark = skidmarks->AddSkidMark(hit.point + forward * (180 * XCarController::kKphToMs * Clock::kStep), hit.normal,
                                              0.5f, lastSkidmark);
        return;
    }
    // In this branch AI cars mark the road only once the level is complete; the cut-scene branch
    // above asks for none of these conditions.
    bool skids = vehicle->isDrifting() && vehicle->currentSpeed > 20 && (!vehicle->isAI || DriveGates::levelComplete);
    if (!skids) {
        // Forgetting the number keeps the next skid from being joined to this one across the gap.
        lastSkidmark = -1;
        return;
    }
    skidPoint = hit.point + forward * (2 * vehicle->currentSpeed * Clock::kStep);
    // Half of driftCarAngleMax with a factor of 1 gives 0.5; a tenth of it would give 0.1 and is
    // lifted to 0.2.
    skidIntensity = std::max(vehicle->carAngleABS / vehicle->driftCarAngleMax * intensityFactor, 0.2f);
    lastSkidmark = skidmarks->AddSkidMark(skidPoint, hit.normal, skidIntensity, lastSkidmark);
}
