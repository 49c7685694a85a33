#include "garage/GarageScene.h"

#include "engine/Describe.h"
#include "engine/Ui.h"
#include "garage/CarView.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(GarageScene);

void GarageScene::describe(Describe& d) {
    BaseUI::describe(d);
    d.handler("OnClick", &GarageScene::OnClick);
}

// The first press of Enter already races.
void GarageScene::GainFocus() {
    BaseUI::GainFocus();
    parts::focusOn(object()->child("BtnRace"));
}

void GarageScene::OnClick(SceneObject* go) {
    if (go->name != "BtnRace") return;
    CarView::chooseNextMatch(); // NOT BUILT YET: the player's own choice of a race
    MsgFacade::sendMsg(MsgType::RaceNow);
}
