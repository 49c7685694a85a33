#pragma once

#include <array>
#include <vector>

#include "engine/SceneObject.h"

namespace Pim::Car {

struct WheelObj {
    Vec3 position{0}, scale{1};
    static void describe(Describe& d);
};

// Where the four wheels of one wheel set go on this car.
struct WheelStatus {
    std::array<WheelObj, 4> wheels; // front left, front right, rear left, rear right
    static void describe(Describe& d);
};

// On a car model's "Wheels": loads wheel sets.
class WheelUtil : public Component {
public:
    static inline const std::string WheelFolder = "WheelPrefab";
    std::vector<WheelStatus> localWheelStatus; // one for each wheel set

    static void describe(Describe& d);
    // Puts the set below `target`; null when the car lists none or the set is missing.
    SceneObject* AddWheel(SceneObject* target, int childIndex);

    // Spare: nothing in the game calls these.
    int GetMaxChildIndex() const;
};

} // namespace Pim::Car
