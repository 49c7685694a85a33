#pragma once

#include <vector>

#include "engine/Names.h"
#include "engine/SceneObject.h"

// The camera flights of a track's start show. Used as RaceScene::CameraPath and so on.
struct CameraPaths {
    struct CameraPathSet {
        std::vector<Ref<SceneObject>> pathNode;
        std::vector<Vec3> path; // their places, once the scene has started
        void initPath();
        static void describe(Describe& d);
    };
    NESTED_ENUM(LookAtType, None, NextPathNode, TargetTransform)
    struct CameraPath { // entry k of the two lists belongs to path set k
        std::vector<CameraPathSet> pathSet;
        std::vector<LookAtType> lookAtType;
        std::vector<Ref<SceneObject>> lookAtTarget;
        static void describe(Describe& d);
    };
};
