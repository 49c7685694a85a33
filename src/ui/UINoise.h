#pragma once

#include <memory>

#include "engine/Component.h"

class Material;

// Drives the disturbance of a picture: the graphic on its object, or the material given.
class UINoise : public Component {
public:
    static void describe(Describe& d);
    std::shared_ptr<Material> mmm;                                                   // none given: an own copy of the graphic's
    float scanLineJitter = 0, verticalJump = 0, horizontalShake = 0, colorDrift = 0; // 0..1

    void created() override;
    void frame() override;

private:
    float verticalJumpTime_ = 0;
};
