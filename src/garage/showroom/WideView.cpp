/*
 * Sets the camera's vertical angle late in each frame from `fieldOfView`, not from the camera's
 * own last value, so the widening never builds up.
 */
#include "garage/showroom/WideView.h"

#include <algorithm>
#include <cmath>

#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"

REGISTER_COMPONENT(WideView);

void WideView::describe(Describe& d) { d.field("fieldOfView", &WideView::fieldOfView); }

void WideView::lateFrame() {
    auto* camera = object()->get<Camera>();
    if (!camera) return;
    // 1 at 16:9 or wider; at 4:3 it is 1.33, which turns 60 degrees into about 75.
    const float narrower = std::max(16.0f / 9 / std::max(camera->aspect(), 0.1f), 1.0f);
    camera->fieldOfView = 2 * std::atan(std::tan(fieldOfView * kDegToRad / 2) * narrower) / kDegToRad;
}
