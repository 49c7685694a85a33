#include "garage/GarageScene.h"

#include "engine/Describe.h"
#include "engine/Ui.h"
#include "garage/CarView.h"

REGISTER_COMPONENT(GarageScene);

void GarageScene::describe(Describe& d) {
    BaseUI::describe(d);
    d.handler("OnClick", &GarageScene::OnClick);
}

// The first press of Enter already races.
void GarageScene::GainFocus() {
    BaseUI::GainFocus();
    SceneObject* race = object()->child("BtnRace");
    if (EventSystem* events = EventSystem::current(); events && race) events->showFocus(race);
}

void GarageScene::OnClick(SceneObject* go) {
    if (go->name != "BtnRace") return;
    CarView::chooseNextMatch(); // NOT BUILT YET: the player's own choice of a race
    MsgFacade::sendMsg(MsgType::RaceNow);
}
