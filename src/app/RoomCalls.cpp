// Who listens to the ground floor.

#include "core/RoomCalls.h"

#include "app/RoomCalls.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/BattlePassConfig.h"
#include "economy/Missions.h"
#include "economy/RewardConfig.h"
#include "economy/rewards/RewardClip.h"
#include "economy/rewards/TipManager.h"
#include "engine/DataNode.h"
#include "engine/io/Resources.h"
#include "events/EventState.h"
#include "garage/GarageState.h"
#include "garage/windows/CarTips.h"
#include "garage/windows/TopBar.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"
#include "vehicle/XCarCamera.h"

namespace {

// Some files are first read in the middle of the game, or not missed at all: a damaged installation shows at the start.
void checkLaterFiles() {
    // Throws DataError with the name of the first file that cannot be loaded.
    for (const std::string path : {"PIMData/FirstRace", "PIMData/GameActions", "PIMData/UI_TutorData"})
        if (!Resources::loadData(path)) throw DataError(path + ".json: there is no such file");
}

} // namespace

// Fills the slots through which the core reaches the garage, the economy and the windows without
// including them. Each slot is assigned, not added to, so a later assignment replaces the listener
// set here.
void connectRooms() {
    // Nothing of this runs while connecting, only when the slot is called. The file check comes
    // first, so that a missing file stops the start before the rewards are applied.
    RoomCalls::configured.listener = [] {
        checkLaterFiles();
        RewardConfig::apply();
        EventState::casinoMatchList = BattlePassConfig::GetData()->casinoMatches;
    };
    RoomCalls::missionCounted.listener = &Missions::countMission;
    RoomCalls::missionClaimed.listener = &Missions::checkMissionProgress;
    RoomCalls::carsChanged.listener = [] {
        // The sum is brought up to date before the message, so that a window drawing itself anew
        // finds the new value.
        GarageState::calculateAllGotExp(true, false);
        MsgFacade::sendMsg(MsgType::RefreshCarDetail); // the garage may be showing it
    };
    RoomCalls::carWon.listener = [](const std::string& name) {
        if (LocalDB::getTotalUnlockedCarCount() > 0) GetCarTip::tellOf(name); // with the first car the way is on to the race
    };
    // `more` is a difference, not a total: with 3 on show, a call with 2 sets 5.
    RoomCalls::newPartsChanged.listener = [](int more) { TopBar::setInventoryNewCount(TopBar::inventoryNewCount + more); };
    RoomCalls::profileChanged.listener = [] { OnlineState::initMyFbData(true); };
    RoomCalls::blurChanged.listener = [](bool blur) {
        // Without a camera there is nothing to blur, and the call is dropped.
        if (XCarCamera* camera = XCarCamera::instance) camera->updateBloomState(blur);
    };
    RoomCalls::quitAsked.listener = [] {
        if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIType::Tip, std::string(nameOf(UITip::QuitGame)));
    };
    RoomCalls::toast.listener = [](const std::string& message) { NoticeManager::SetNotice(UINoticeType::Normal, message); };
    RoomCalls::clipAsked.listener = &RewardClip::play;
    RoomCalls::wayBack.listener = [](bool there) {
        if (TopBar::instance) TopBar::instance->UpdateTopBarBackBtnState(there);
    };
    // This slot and the next are plain functions with a result, because the caller needs an
    // answer.
    RoomCalls::touring = &isTutoring;
    // True means that something was there to close. One call closes one thing: the key panel of
    // the top bar goes first, and an open tip has to wait for the next call.
    RoomCalls::closePanel = [] {
        if (TopBar::instance && TopBar::instance->foldKeys()) return true;
        if (!TipManager::isActive()) return false;
        TipManager::instance->onBack();
        return true;
    };
}
