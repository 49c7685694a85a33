#include "race/RaceScene.h"

#include "engine/Describe.h"
#include "vehicle/XRoadSystem.h"

REGISTER_COMPONENT(RaceScene);

void RaceScene::CameraPathSet::describe(Describe& d) { d.field("pathNode", &CameraPathSet::pathNode); }

void RaceScene::CameraPath::describe(Describe& d) {
    d.field("pathSet", &CameraPath::pathSet)
        .field("lookAtType", &CameraPath::lookAtType)
        .field("lookAtTarget", &CameraPath::lookAtTarget);
}

void RaceScene::describe(Describe& d) {
    d.field("isNight", &RaceScene::isNight)
        .field("mapCamera", &RaceScene::mapCamera)
        .field("roadSystem", &RaceScene::roadSystem)
        .field("NosItem", &RaceScene::NosItem)
        .field("SpeedUpItem", &RaceScene::SpeedUpItem)
        .field("cubemaps", &RaceScene::cubemaps)
        .field("normalRoadSmoothness", &RaceScene::normalRoadSmoothness)
        .field("rainRoadSmoothness", &RaceScene::rainRoadSmoothness)
        .field("normalSkyboxColor", &RaceScene::normalSkyboxColor)
        .field("rainSkyboxColor", &RaceScene::rainSkyboxColor)
        .field("normalAmbientSkyColor", &RaceScene::normalAmbientSkyColor)
        .field("rainAmbientSkyColor", &RaceScene::rainAmbientSkyColor)
        .field("normalEquatorColor", &RaceScene::normalEquatorColor)
        .field("rainEquatorColor", &RaceScene::rainEquatorColor)
        .field("normalGroundColor", &RaceScene::normalGroundColor)
        .field("rainGroundColor", &RaceScene::rainGroundColor)
        .field("normalLight", &RaceScene::normalLight)
        .field("rainLight", &RaceScene::rainLight)
        .field("eventOpponentStartSpline", &RaceScene::eventOpponentStartSpline)
        .field("eventMyselfStartSpline", &RaceScene::eventMyselfStartSpline)
        .field("autoDriftGuidePlayerResetPoint", &RaceScene::autoDriftGuidePlayerResetPoint)
        .field("autoCrashAIGuideAIGeneratePoint", &RaceScene::autoCrashAIGuideAIGeneratePoint)
        .field("crashAIGuideAIGeneratePoint", &RaceScene::crashAIGuideAIGeneratePoint)
        .field("playerCrashingAILookAtPoint", &RaceScene::playerCrashingAILookAtPoint)
        .field("afterAutoDriftGuideLookAtPoint", &RaceScene::afterAutoDriftGuideLookAtPoint)
        .field("crashAIGuideResetPoint", &RaceScene::crashAIGuideResetPoint);
}
