#pragma once

#include <array>

#include "engine/graphics/Particles.h"
#include "vehicle/XCarController.h"

// Dust behind the player's wheels that run beside the asphalt, in the colour of what lies there.
class RoadsideDust : public Component {
public:
    void started() override;
    void frame() override;

private:
    Ref<XCarController> car_;
    std::array<Ref<ParticleSystem>, 2> clouds_; // of the rear wheels
};
