// From the garage into the next race of the career.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "garage/CarView.h"
#include "race/UIMatchDetail.h"
#include "testkit/GameRun.h"

namespace {

struct RaceGate : testing::Test {
    RaceGate() { game.run(2); }
    static int owns(const char* name) {
        const int car = XGlobal::getCarIdxByName(name, -1);
        LocalDB::updateCarUnlocked(car, name, true, false);
        return car;
    }
    static XGameConfigs::Match& match(int race) {
        return XGameConfigs::instance->matchLevels.front().matches.at(static_cast<std::size_t>(race));
    }
    GameRun game{{.scene = "Garage"}};
};

TEST_F(RaceGate, TheNextRaceFollowsTheFinishedOne) {
    match(1).unlockStarNum = 1;
    CarView::chooseNextMatch();
    EXPECT_EQ(XGlobal::curSubLv, 0);
    LocalDB::updateAutoNextLevel(0, 0, true); // raced, but without a star
    CarView::chooseNextMatch();
    EXPECT_EQ(XGlobal::curSubLv, 0);
    LocalDB::updateSubLevelStar(0, 0, 3, false);
    LocalDB::updateAutoNextLevel(0, 0, true);
    for (int again = 0; again < 2; ++again) { // also when the race did not come about
        CarView::chooseNextMatch();
        EXPECT_EQ(XGlobal::curSubLv, 1);
    }
}

TEST_F(RaceGate, OneRaceStartsHoweverOftenItIsAskedFor) {
    CarView::chooseNextMatch();
    const int played = LocalDB::playGameCount;
    for (int press = 0; press < 3; ++press) MsgFacade::sendMsg(MsgType::RaceNow);
    EXPECT_EQ(LocalDB::playGameCount, played + 1);
    EXPECT_EQ(XGlobal::curCfgMatch, &match(0));
    EXPECT_EQ(XGlobal::curlv, 0);
    game.runUntil([] { return XGlobal::loadingGameScene; }, 3, "the loading screen");
}

TEST_F(RaceGate, AWornCarIsRepairedUntilTheWorkshopOpens) {
    LocalDB::updateCarReducedMaintainNum("Golf", 100);
    CarView::chooseNextMatch();
    CarView::Instance()->OnRaceNow();
    EXPECT_EQ(LocalDB::getCarReducedMaintainNum("Golf"), 0);
    game.runUntil([] { return XGlobal::loadingGameScene; }, 3, "the loading screen");
}

TEST_F(RaceGate, CarsMustBeOwnedAndAdmittedUnlessLent) {
    const int camaro = XGlobal::getCarIdxByName("Camaro", -1);
    LocalDB::updateCurCarIdx(camaro);
    const int played = LocalDB::playGameCount;
    CarView::Instance()->OnRaceNow();
    EXPECT_EQ(LocalDB::playGameCount, played) << "not the player's car";

    const int vortex = owns("Vortex");
    match(0).needCarRange = XGameConfigs::CarRange::S;
    CarView::chooseNextMatch();
    EXPECT_EQ(LocalDB::curCarIdx, vortex) << "the only one that may enter";

    game.run(0.6f);
    while (match(XGlobal::curSubLv).type != XGameConfigs::MatchType::TestDrive) ++XGlobal::curSubLv;
    CarView::Instance()->OnRaceNow();
    EXPECT_EQ(LocalDB::playGameCount, played + 1);
    EXPECT_EQ(LocalDB::curCarIdx, camaro) << "the race lends its car";
}

TEST_F(RaceGate, OpponentsAreAsStrongAsTheCarIsWeak) {
    XGlobal::curBigLv = XGlobal::curSubLv = 0;
    const int has = static_cast<int>(XGlobal::getCarBasePerformance(0)); // cut to a whole number
    using enum XGlobal::AiType;
    for (auto [need, strength] : {std::pair{has, Fool}, {has + 10, Normal}, {has + 11, Crazy}}) {
        match(0).needPerformance = need;
        UIMatchDetail::judgeCurrentCar();
        EXPECT_EQ(XGlobal::curMatchAiType, strength) << need;
    }
    match(0).type = XGameConfigs::MatchType::TestDrive;
    UIMatchDetail::judgeCurrentCar();
    EXPECT_EQ(XGlobal::curMatchAiType, Fool);
}

TEST_F(RaceGate, TheRaceButtonSaysWhatIsMissing) {
    const int camaro = XGlobal::getCarIdxByName("Camaro", -1);
    XGlobal::curBigLv = XGlobal::curSubLv = 0;
    auto* screen = SceneObject::create("LevelDetail")->add<UIMatchDetail>();
    auto label = [&](const char* name) { return Ref<SceneObject>(SceneObject::create(name, screen->object())); };
    screen->btnPlayTxtObj = label("play");
    screen->btnGotoTxtObj = label("goto");
    screen->btnUnlockTxtObj = label("unlock");
    screen->btnMaintainTxtObj = label("repair");
    screen->btnMaintainingTxtObj = label("repairing");
    screen->btnDailyTxtObj = label("daily");
    auto shown = [&](int car, bool canPay) {
        LocalDB::updateCurCarIdx(car);
        screen->UpdateRaceBtnState(canPay);
        std::string names;
        for (const SceneObject* child : screen->object()->children())
            if (child->activeSelf()) names += child->name + " ";
        return names;
    };
    EXPECT_EQ(shown(0, false), "play ");
    EXPECT_EQ(shown(camaro, false), "goto ");
    EXPECT_EQ(shown(camaro, true), "unlock ");
    LocalDB::updateCarReducedMaintainNum("Golf", 100);
    EXPECT_EQ(shown(0, false), "repair ");
    LocalDB::startMaintainCar("Golf");
    EXPECT_EQ(shown(0, false), "repairing ");
    match(0).type = XGameConfigs::MatchType::TestDrive;
    EXPECT_EQ(shown(camaro, true), "play ");
}

} // namespace
