#pragma once

#include <string>
#include <vector>

#include "core/XUser.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Spline.h"

class XCarController;
class XRoadSystem;

// The controller of one race.
class RaceScene : public Component {
public:
    // The camera flights of the start show; entry k of the two lists belongs to path set k.
    struct CameraPathSet {
        std::vector<Ref<SceneObject>> pathNode;
        std::vector<Vec3> path; // their places, once the scene has started
        static void describe(Describe& d);
    };
    NESTED_ENUM(LookAtType, None, NextPathNode, TargetTransform)
    struct CameraPath {
        std::vector<CameraPathSet> pathSet;
        std::vector<LookAtType> lookAtType;
        std::vector<Ref<SceneObject>> lookAtTarget;
        static void describe(Describe& d);
    };

    static inline Ref<RaceScene> instance; // null outside races

    // --- set in the scene
    bool isNight = false; // cars switch their lights on
    Ref<SceneObject> mapCamera;
    Ref<XRoadSystem> roadSystem;           // none: the live one
    Ref<SceneObject> NosItem, SpeedUpItem; // all nitro pick-ups and all speed pads of the track
    Color normalSkyboxColor{1}, rainSkyboxColor{0, 0, 0, 1}, normalAmbientSkyColor{1}, rainAmbientSkyColor{0, 0, 0, 1};
    Color normalEquatorColor{1}, rainEquatorColor{0, 0, 0, 1}, normalGroundColor{1}, rainGroundColor{0, 0, 0, 1};
    std::vector<Ref<SceneObject>> normalLight, rainLight;
    Ref<Spline> eventOpponentStartSpline, eventMyselfStartSpline;
    Ref<SceneObject> autoDriftGuidePlayerResetPoint, autoCrashAIGuideAIGeneratePoint, crashAIGuideAIGeneratePoint;
    Ref<SceneObject> playerCrashingAILookAtPoint, afterAutoDriftGuideLookAtPoint, crashAIGuideResetPoint;

    XCarController* playerCarEngine = nullptr;
    std::vector<XCarController*> aiCtrlList;
    std::vector<XUser::CarData> aiCarDataList; // same order
    std::vector<XCarController*> rankedCars;   // the leader first
    std::vector<std::string> cubemaps;
    float rainRoadSmoothness = 0.85f, normalRoadSmoothness = 0.3f;

    static void describe(Describe& d);

    // NOT BUILT YET: the race comes with the career.
    void StartRacing() {}
    XCarController* getAICarControl(int aiIdx) const {
        return aiIdx >= 0 && aiIdx < getAICarsCount() ? aiCtrlList[static_cast<std::size_t>(aiIdx)] : nullptr;
    }
    int getAICarsCount() const { return static_cast<int>(aiCtrlList.size()); }
    void resetAllObstacleCar() {}
    void setMapCamState(bool) {}
};
