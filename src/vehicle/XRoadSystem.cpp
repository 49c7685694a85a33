#include "vehicle/XRoadSystem.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(XRoadSystem);

void XRoadSystem::RoadBlockInfo::describe(Describe& d) {
    d.field("roadBlock", &RoadBlockInfo::roadBlock).field("isForward", &RoadBlockInfo::isForward);
}

void XRoadSystem::describe(Describe& d) {
    d.field("pathNodes", &XRoadSystem::pathNodes)
        .field("startingPoints", &XRoadSystem::startingPoints)
        .field("antiClockwise", &XRoadSystem::antiClockwise)
        .field("obstacleAiCarPoints", &XRoadSystem::obstacleAiCarPoints)
        .field("roadRenderList", &XRoadSystem::roadRenderList)
        .field("startCamPath", &XRoadSystem::startCamPath)
        .field("startCamPath_OneVsOne", &XRoadSystem::startCamPath_OneVsOne)
        .field("roadBlocks", &XRoadSystem::roadBlocks)
        .field("pathRoot", &XRoadSystem::pathRoot)
        .field("startingPointRoot", &XRoadSystem::startingPointRoot);
}
