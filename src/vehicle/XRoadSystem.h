#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Graphics.h"
#include "engine/motion/Spline.h"
#include "vehicle/CameraPaths.h"

// The path model of a track: the ring of nodes that cars follow, the grid, and where everything starts. One for each variant of a
// track; its object is named "X" or "X@suffix".
class XRoadSystem : public Component {
public:
    struct RoadBlockInfo {
        Ref<SceneObject> roadBlock; // barrier across a closed branch, hidden until shown
        bool isForward = true;      // faces the race direction
        static void describe(Describe& d);
    };

    // A stretch along which wheels beside the asphalt raise dust.
    struct Verge {
        int from = 0, to = 0; // nodes, the last one included
        float edge = 12;      // metres from the middle to the end of the asphalt
        Color dust{1};
        static void describe(Describe& d);
    };

    static inline Ref<XRoadSystem> instance; // the road of the race
    static inline float findPointDisY = 2;   // height span of the nodes, at least 2

    std::vector<Ref<SceneObject>> pathNodes; // a closed ring
    std::vector<Ref<SceneObject>> startingPoints;
    bool antiClockwise = false;                    // the race runs towards falling node numbers
    Ref<SceneObject> obstacleAiCarPoints;          // its children are where traffic starts
    std::vector<Ref<MeshRenderer>> roadRenderList; // surfaces that rain makes shine
    CameraPaths::CameraPath startCamPath, startCamPath_OneVsOne;
    std::vector<RoadBlockInfo> roadBlocks;
    std::vector<Verge> verges;
    float lowestPosY = 0; // of the lowest node
    Ref<SceneObject> pathRoot, startingPointRoot;
    Ref<Spline> roadSpline;
    float splineLength = -1, halfSplineLength = -1; // metres

    static void describe(Describe& d);
    void created() override; // a variant that the match doesn't use goes at once
    void started() override;

    int GetNextIndex(int i) const; // in race direction
    int GetPrevIndex(int i) const;
    int GetNearestPathNode(Vec3 pos, float maxY) const;          // among nodes less than `maxY` above or below; -1 for none
    Vec3 GetPathNodeDirection(int i) const;                      // to the next node, not normalised
    float getPassedTimeOnSpline(Vec3 pos, int iterations) const; // 0..1
    Quat getRotationOnSpline(float passedTime) const;
    Vec3 getPositionOnSpline(float passedTime) const;
    void showRoadBlock();
    void setRain(bool rain, float smoothness); // how the road shines, 0..1
    Vec3 nodePosition(int i) const;
    // Null on the asphalt, and where nothing is loose beside it. `near`: a node not far from there.
    const Verge* vergeAt(Vec3 pos, int near) const;
    float yawAt(Vec3 pos) const; // of a racer at that place, degrees

    // Spare: nothing in the game calls these.
    int GetNearestPathNodeDis(Vec3 pos, float& minDis) const;       // squared metres
    Vec3 GetNearestPointOnPath(int targetNodeIndex, Vec3 pt) const; // on the line through the target and the node before it
    float getSplineLength() const { return splineLength; }
    float getHalfSplineLength() const { return halfSplineLength; }
    SceneObject* AddPathNode(Vec3 position);
    SceneObject* AddStartingPoint(Vec3 position);
    void AddPathRoot();
    void AddStartingPointRoot();
    void AddRegionRoot();
    void Normalize(); // forgets deleted starting points
};

// Marks a node of the path.
class XRoadPathNode : public Component {
public:
    void created() override { setEnabled(false); }
};
