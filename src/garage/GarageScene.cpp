#include "garage/GarageScene.h"

#include "core/XGlobal.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(GarageScene);

void GarageScene::describe(Describe& d) {
    BaseUI::describe(d);
    d.handler("OnClick", &GarageScene::OnClick);
}

void GarageScene::OnClick(SceneObject* go) {
    if (go->name != "BtnRace" || !XGameConfigs::instance || XGameConfigs::instance->matchLevels.empty()) return;
    // NOT BUILT YET: the choice of a race. The career's first one starts.
    auto& matches = XGameConfigs::instance->matchLevels.front().matches;
    if (matches.empty()) return;
    XGlobal::eventRacing = false;
    XGlobal::gameType = XGlobal::GameType::Normal;
    XGlobal::curBigLv = XGlobal::curSubLv = XGlobal::curlv = 0;
    XGlobal::curCfgMatch = &matches.front();
    XGlobal::LoadGameLevel(matches.front().scene);
}
