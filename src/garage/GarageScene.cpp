/*
 * Shows the garage screen with its music and turns a press of its race button into a race. The
 * button only picks the match and sends a message; the checks and the start belong to the view of
 * the car.
 */
#include "garage/GarageScene.h"

#include "core/AudioPlayer.h"
#include "core/GameSounds.h"
#include "engine/Describe.h"
#include "engine/Ui.h"
#include "garage/CarView.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(GarageScene);

void GarageScene::describe(Describe& d) {
    BaseUI::describe(d);
    d.handler("OnClick", &GarageScene::OnClick);
}

void GarageScene::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // The enumerator's own name serves as the name of the track, so renaming it changes what is
    // played.
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string(nameOf(GameSounds::GarageMusic::xuanche)));
}

// The first press of Enter already races.
void GarageScene::GainFocus() {
    BaseUI::GainFocus();
    parts::focusOn(object()->child("BtnRace"));
}

void GarageScene::OnClick(SceneObject* go) {
    if (go->name != "BtnRace") return;
    // Must come before the message, whose handler checks the car against the chosen match.
    CarView::chooseNextMatch(); // NOT BUILT YET: the player's own choice of a race
    MsgFacade::sendMsg(MsgType::RaceNow);
}
