#pragma once
// Races against one other player, without the windows of a season.

#include <filesystem>
#include <fstream>

#include "core/XGlobal.h"
#include "engine/io/Resources.h"
#include "events/CasinoSearch.h"
#include "online/ParsePlayer.h"
#include "race/PlayerRecord.h"
#include "race/RunText.h"
#include "testkit/Garage.h"

// With that run; "": the game's own opponent, whom the computer drives.
inline std::shared_ptr<ParsePlayer> makeRival(const std::string& trackFile, const std::string& car = "Camaro") {
    auto player = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("rival"), 1, false, false);
    player->eventTable = ZubEventTable::createEventTableByUid("rival", "E9172_test");
    player->userTable->name = "Nina Speed";
    player->userTable->country = "IS";
    ZubEventTable& run = *player->eventTable;
    run.carName = car;
    run.trackFile = trackFile;
    run.colorIdx = run.wheelIdx = run.tailIdx = 3;
    return player;
}

// The text of a run of so many samples, one each 0.02 s along z. A download has "zub#" before it.
inline std::string straightRun(int samples) {
    std::string text;
    for (int i = 0; i < samples; ++i) {
        runtext::append(text, runtext::cut(5 + 0.02f * static_cast<float>(i), 3));
        text += ":0,1," + std::to_string(i) + ",0,0,0,0,0," + std::to_string(i / 100) + ",9:";
    }
    return text + "#zub";
}

// On the track of the first career race. From the garage, or any other scene.
inline void startEventRace(const std::string& trackFile) {
    ownFirstCar();
    static XGameConfigs::Match match;
    match = XGameConfigs::instance->matchLevels.front().matches.front();
    match.type = XGameConfigs::MatchType::Classic;
    match.obstacleAiCars.clear();
    XGlobal::opponentPlayer = makeRival(trackFile);
    XGlobal::dummyAIParsePlayer_New = trackFile.empty() ? XGlobal::opponentPlayer : nullptr;
    XGlobal::dummyAIRacer = XGlobal::getRacerByParsePlayer(*XGlobal::opponentPlayer);
    XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
    XGlobal::eventRacing = true;
    XGlobal::curCfgMatch = &match;
    XGlobal::curlv = -1;
    XGlobal::LoadGameLevel(match.scene);
}

// As the betting window does once both have called; the rival is one made up for a newcomer. From the garage.
inline void startBet(int track) {
    ownFirstCar();
    XGlobal::curCasinoIdx = track;
    XGlobal::opponentPlayer = CasinoSearch::choose({}, DummyPlayerType::VegetableDog);
    XGlobal::eventType = XGlobal::EventType::Casino;
    XGlobal::eventRacing = true;
    MsgFacade::sendMsg(MsgType::StartRace);
}

// The player's run as if it had shipped with the game; the name to race it by.
inline std::string keepRun() {
    static int number = 0;
    const std::string folder = newStore(), name = "Played" + std::to_string(number++);
    std::filesystem::create_directory(folder + "/RoadRecordData");
    std::ofstream(folder + "/RoadRecordData/" + name + ".bytes") << PlayerRecord::Instance->getBuiltInTrackData().value_or("");
    Resources::mountFolder(folder);
    return name;
}
