#pragma once

#include <vector>

#include "core/helpers/Singleton.h"
#include "engine/Maths.h"

namespace Pim::Car {

// A quadratic Bezier curve: from the first point to the third, drawn towards the second.
struct SplineQuadraticBezierSolver {
    std::vector<Vec3> _nodes;
    Vec3 GetPoint(float t) const; // t in 0..1
};

// Flies a camera through the start show of a race.
class CameraAnimator : public Singleton<CameraAnimator> {
public:
    // Replaces a running flight. Seconds are scaled ones; needs three nodes.
    void SetAnimator(SceneObject* camera, float duration, SceneObject* lookTarget, const std::vector<Vec3>& nodes);
    void stop() { bShouldStop = true; }
    void lateFrame() override;

    SplineQuadraticBezierSolver _solver;
    float startTimer = 0, duration = 0; // seconds
    bool bShouldStop = true;
    Ref<SceneObject> camera, lookTarget;
};

} // namespace Pim::Car
