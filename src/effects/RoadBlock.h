#pragma once
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

// Barriers whose elements take each other's places, one after the other, like running lights.
class RoadBlock : public Component {
public:
    static void describe(Describe& d);
    float flashTime = 0.3f; // seconds between two steps
    std::vector<Ref<SceneObject>> obj;
    std::vector<Vec3> pos, angle; // of the places, local
    float timeCount = 0;
    int index = 0; // places that the elements have moved on

    void flash();
    void created() override;
    void frame() override;

    // Spare: nothing in the game calls these.
    void reverse(); // all go home, and from then on the other way round
};
