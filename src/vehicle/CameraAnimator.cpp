/*
 * SetAnimator stores a curve and restarts the clock; lateFrame then moves the camera along it,
 * turned to the target if there is one, until the time is up.
 */
#include "vehicle/CameraAnimator.h"

#include "engine/Clock.h"

namespace Pim::Car {

// At t = 0.5 the three points weigh 0.25, 0.5 and 0.25.
Vec3 SplineQuadraticBezierSolver::GetPoint(float t) const {
    const float rest = 1 - t;
    return rest * rest * _nodes[0] + 2 * rest * t * _nodes[1] + t * t * _nodes[2];
}

void CameraAnimator::SetAnimator(SceneObject* flown, float seconds, SceneObject* target, const std::vector<Vec3>& nodes) {
    // GetPoint reads three nodes unchecked, so a shorter list must not start.
    bShouldStop = nodes.size() < 3;
    _solver._nodes = nodes;
    camera = flown;
    lookTarget = target;
    duration = seconds;
    startTimer = 0;
}

void CameraAnimator::lateFrame() {
    if (bShouldStop) return;
    Vec3 at;
    if (startTimer + Clock::delta() < duration) {
        at = _solver.GetPoint(startTimer / duration);
        startTimer += Clock::delta();
    } else {
        // Ends exactly on the last point, whatever the frame length.
        at = _solver.GetPoint(1);
        startTimer = duration + 0.001f;
        bShouldStop = true;
    }
    if (!camera) return;
    camera->setPosition(at);
    if (lookTarget) camera->lookAt(lookTarget->position());
}

} // namespace Pim::Car
