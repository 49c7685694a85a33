#pragma once

#include <string>
#include <vector>

#include "engine/Graphics.h"
#include "engine/Spline.h"
#include "race/RaceScene.h"

// The path model of a track: the ring of nodes that cars follow, the grid, and where everything starts. One for each variant of a
// track; its object is named "X" or "X@suffix".
class XRoadSystem : public Component {
public:
    struct RoadBlockInfo {
        Ref<SceneObject> roadBlock; // barrier across a closed branch, hidden until shown
        bool isForward = true;      // faces the race direction
        static void describe(Describe& d);
    };

    static inline Ref<XRoadSystem> instance; // the road of the race
    static inline float findPointDisY = 2;   // height span of the nodes, at least 2

    std::vector<Ref<SceneObject>> pathNodes; // a closed ring
    std::vector<Ref<SceneObject>> startingPoints;
    bool antiClockwise = false; // the race runs towards falling node numbers
    Ref<SceneObject> obstacleAiCarPoints; // its children are where traffic starts
    std::vector<Ref<MeshRenderer>> roadRenderList; // surfaces that rain makes shine
    RaceScene::CameraPath startCamPath, startCamPath_OneVsOne;
    std::vector<RoadBlockInfo> roadBlocks;
    float lowestPosY = 0; // of the lowest node
    Ref<SceneObject> pathRoot, startingPointRoot;
    Ref<Spline> roadSpline;
    float splineLength = -1, halfSplineLength = -1; // metres

    static void describe(Describe& d);
};
