#pragma once

#include "engine/Component.h"

// Marks where the sun of a track stands; the camera glares when it looks there.
class OnRenderFlare : public Component {
public:
    float maxAngle = 50; // degrees
    float minBloom = 0.5f, maxBloom = 2;
    SceneObject* trans = nullptr;

    static void describe(Describe& d);
    void created() override;
};
