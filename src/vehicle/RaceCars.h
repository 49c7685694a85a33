#pragma once

#include <vector>

#include "core/XUser.h"
#include "engine/Component.h"

class XCarController;

// The cars of one race, as they know each other, and what they tell the race. The race's controller is one; without any, a car
// drives alone.
class RaceCars : public Component {
public:
    static inline Ref<RaceCars> current;
    static XCarController* player(); // the player's car; null outside races

    Ref<XCarController> playerCarEngine;
    std::vector<XCarController*> aiCtrlList;
    std::vector<XUser::CarData> aiCarDataList; // same order
    std::vector<XCarController*> rankedCars;   // racers without traffic, the leader first

    int getAICarsCount() const { return static_cast<int>(aiCtrlList.size()); }
    XCarController* getAICarControl(int aiIdx) const {
        return aiIdx >= 0 && aiIdx < getAICarsCount() ? aiCtrlList[static_cast<std::size_t>(aiIdx)] : nullptr;
    }
    virtual void setMapCamState(bool /*state*/) {}
    virtual void playerLapped() {} // the player's car has one lap more
    virtual void playerIsOut() {}  // eliminated
};
