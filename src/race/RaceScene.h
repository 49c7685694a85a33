#pragma once

#include <vector>

#include "core/XUser.h"
#include "engine/Component.h"

class XCarController;

// The controller of one race.
class RaceScene : public Component {
public:
    static inline Ref<RaceScene> instance; // null outside races

    XCarController* playerCarEngine = nullptr;
    std::vector<XCarController*> aiCtrlList;
    std::vector<XUser::CarData> aiCarDataList; // same order
    std::vector<XCarController*> rankedCars;   // the leader first
    std::vector<std::string> cubemaps;
    float rainRoadSmoothness = 0, normalRoadSmoothness = 0;

    // NOT BUILT YET: the race comes with the career.
    void StartRacing() {}
    XCarController* getAICarControl(int aiIdx) const {
        return aiIdx >= 0 && aiIdx < getAICarsCount() ? aiCtrlList[static_cast<std::size_t>(aiIdx)] : nullptr;
    }
    int getAICarsCount() const { return static_cast<int>(aiCtrlList.size()); }
    void resetAllObstacleCar() {}
    void setMapCamState(bool) {}
};
