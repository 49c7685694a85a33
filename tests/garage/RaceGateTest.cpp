// From the garage into the next race of the career.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/ui/Ui.h"
#include "garage/career/RecommendCarTip.h"
#include "garage/career/UIMatchDetail.h"
#include "garage/showroom/CarView.h"
#include "testkit/GameRun.h"
#include "ui/UIManager.h"

namespace {

// Asks for a race in the different ways the garage offers and checks whether it starts or which
// window speaks up first. A start shows in playGameCount and loadingGameScene, a refusal in the
// name of the top window. Conditions are set up by changing the saved car state and the first
// level's matches, which match() hands out by reference, so the game reads the same altered
// values.
struct RaceGate : testing::Test {
    RaceGate() { game.run(2); }
    static XGameConfigs::Match& match(int race) {
        // at() throws for a race that the level does not have, instead of reading past its end.
        return XGameConfigs::instance->matchLevels.front().matches.at(static_cast<std::size_t>(race));
    }
    GameRun game{{.scene = "Garage"}};
};

TEST_F(RaceGate, OneRaceStartsHoweverOftenItIsAskedFor) {
    const int played = LocalDB::playGameCount;
    // No frame runs between the three messages, so the game has to notice by itself that a race is
    // already on its way.
    for (int press = 0; press < 3; ++press) MsgFacade::sendMsg(MsgType::RaceNow);
    EXPECT_EQ(LocalDB::playGameCount, played + 1);
    EXPECT_EQ(XGlobal::curCfgMatch, &match(0));
    EXPECT_EQ(XGlobal::curlv, 0);
    game.runUntil([] { return XGlobal::loadingGameScene; }, 3, "the loading screen");
}

TEST_F(RaceGate, CarsMustBeOwnedOrGranted) {
    const int camaro = XGlobal::getCarIdxByName("Camaro", -1);
    const int played = LocalDB::playGameCount;
    // Returns the total since the test began, not the result of this one call: 0 after the
    // refusal, then 1. The pause comes first, so that an earlier request is over before the next
    // is made.
    auto ask = [&] {
        game.run(0.6f);
        LocalDB::updateCurCarIdx(camaro);
        CarView::Instance()->OnRaceNow();
        return LocalDB::playGameCount - played;
    };
    EXPECT_EQ(ask(), 0) << "not the player's car";
    LocalDB::updateCarCanFreePlayState("Camaro", true); // a video was watched for it
    EXPECT_EQ(ask(), 1);
}

TEST_F(RaceGate, WornAndWeakCarsAreSpokenOfFirst) {
    const int played = LocalDB::playGameCount;
    const UIManager& windows = *UIManager::Instance();
    LocalDB::updateCarReducedMaintainNum("Golf", 100);
    CarView::Instance()->OnRaceNow();
    EXPECT_EQ(windows.GetTopUIName(), "Maintain");
    // Being sent to the workshop must not change the wear.
    EXPECT_EQ(LocalDB::getCarReducedMaintainNum("Golf"), 100);

    // The number is added, so this undoes the 100 from above. Otherwise the workshop would come
    // first again and hide the advice about weak cars.
    LocalDB::updateCarReducedMaintainNum("Golf", -100);
    game.run(0.6f);
    // Twelve above the cut value is more than the 10 that still pass as an even race, so the tip
    // has to come.
    match(0).needPerformance = static_cast<int>(XGlobal::getCarBasePerformance(0)) + 12;
    CarView::Instance()->OnRaceNow();
    EXPECT_EQ(windows.GetTopUIName(), "RecommendCarTip");
    EXPECT_EQ(LocalDB::playGameCount, played);
    game.run(0.5f);
    auto& tip = *game.find("RecommendCarTip")->get<RecommendCarTip>();
    using Mode = LocalDB::ControlMode;
    for (const int better : {-1, 1})
        for (const Mode mode : {Mode::Touch, Mode::AutoDrive}) { // the car steers already: no word about it
            LocalDB::updateControlMode(mode);
            tip.tipData.recomendCar = better;
            tip.UpdateUI();
            // A negative value puts the advice in the text about upgrades, a positive one in the
            // text about another car. The hint about steering has to follow the control mode in
            // both.
            const std::string& advice = (better < 0 ? tip.upgradeContent : tip.buyCarContent)->get<Text>()->text;
            EXPECT_EQ(advice.find("steer itself") != std::string::npos, mode == Mode::Touch) << advice;
        }
    // What the tip does when the player goes on regardless. The count rises by one in all, so
    // neither refusal above was counted as a race.
    tip.tipData.continueAction();
    EXPECT_EQ(LocalDB::playGameCount, played + 1);
}

// No focus shows then.
TEST_F(RaceGate, AfterAClickEnterPressesTheButtonThatGlows) {
    // The first race of the career, the one whose demand is raised in the next line.
    XGlobal::curBigLv = XGlobal::curSubLv = 0;
    match(0).needPerformance = static_cast<int>(XGlobal::getCarBasePerformance(0)) + 12;
    UIManager::Instance()->ShowUI(UIScreen::LevelDetail);
    game.run(0.6f);
    game.tap("LevelDetail/DetailDlg/RaceBtn");
    game.run(0.6f);
    ASSERT_EQ(UIManager::Instance()->GetTopUIName(), "RecommendCarTip");
    std::vector<std::string> glowing;
    // Collects every button drawn in the primary shape. Comparing the whole list fails when none
    // stands out as well as when two do.
    for (const Button* button : game.find("RecommendCarTip")->getAllInChildren<Button>(false))
        if (const auto* shape = button->object()->get<Shape>(); shape && shape->shape == "primary")
            glowing.push_back(button->object()->name);
    EXPECT_EQ(glowing, std::vector<std::string>{"BtnContinue"});
    game.press(Key::Enter);
    EXPECT_TRUE(XGlobal::loadingGameScene);
}

TEST_F(RaceGate, OnlyForHisOwnCarThePlayerIsToldToBuyUpgrades) {
    const int camaro = XGlobal::getCarIdxByName("Camaro", -1);
    match(0).needPerformance = static_cast<int>(XGlobal::getCarBasePerformance(camaro)) + 12;
    // The owned car has to come first: the lent one starts the race, and the test ends there.
    for (const bool own : {true, false}) {
        LocalDB::updateCarUnlocked(camaro, "Camaro", own, false);
        // Always the opposite of ownership, so the car may be driven in both passes and only the
        // owner differs.
        LocalDB::updateCarCanFreePlayState("Camaro", !own);
        CarView::Instance()->updateCurCar(camaro, true, false, false);
        CarView::Instance()->OnRaceNow();
        EXPECT_EQ(XGlobal::loadingGameScene, !own);
        if (!own) return;
        game.run(0.6f);
        EXPECT_TRUE(game.find("RecommendCarTip")->get<RecommendCarTip>()->upgradeBtn->isActive());
        // Removes the tip, so that the second request starts from the bare garage.
        UIManager::Instance()->ClearUIStack(UIType::Tip);
    }
}

TEST_F(RaceGate, ALentCarGoesBack) {
    while (match(XGlobal::curSubLv).type != XGameConfigs::MatchType::TestDrive) ++XGlobal::curSubLv;
    CarView::Instance()->OnRaceNow();
    EXPECT_TRUE(XGlobal::loadingGameScene);
    // A test drive puts the player in its own car. Giving it back has to restore the one he had
    // before.
    EXPECT_EQ(XGlobal::getCurCarName(), "Camaro");
    XGlobal::returnLentCar();
    EXPECT_EQ(XGlobal::getCurCarName(), "Golf");
}

TEST_F(RaceGate, OpponentsAreAsStrongAsTheCarIsWeak) {
    XGlobal::curBigLv = XGlobal::curSubLv = 0;
    // For example, 250.7 becomes 250. A demand of 260 is then 9.3 above the real value and 261 is
    // 10.3 above, so the two cases lie on either side of 10.
    const int has = static_cast<int>(XGlobal::getCarBasePerformance(0)); // cut to a whole number
    using enum XGlobal::AiType;
    for (auto [need, strength] : {std::pair{has, Fool}, {has + 10, Normal}, {has + 11, Crazy}}) {
        match(0).needPerformance = need;
        UIMatchDetail::judgeCurrentCar();
        EXPECT_EQ(XGlobal::curMatchAiType, strength) << need;
    }
    // The demand is still the one that gave Crazy in the last pass, so the change to Fool comes
    // from the type of match alone.
    match(0).type = XGameConfigs::MatchType::TestDrive;
    UIMatchDetail::judgeCurrentCar();
    EXPECT_EQ(XGlobal::curMatchAiType, Fool);
}

TEST_F(RaceGate, TheRaceButtonSaysWhatIsMissing) {
    const int camaro = XGlobal::getCarIdxByName("Camaro", -1);
    XGlobal::curBigLv = XGlobal::curSubLv = 0;
    // A bare screen with nothing but the labels, so no window has to be opened and laid out.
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
        // Gathers all labels that are on, not just the expected one, so two at once would show as
        // a longer string.
        std::string names;
        for (const SceneObject* child : screen->object()->children())
            if (child->activeSelf()) names += child->name + " ";
        return names;
    };
    // The cases in order: a sound car of his own, one he cannot pay for, one he can, a worn one,
    // one in repair.
    EXPECT_EQ(shown(0, false), "play ");
    EXPECT_EQ(shown(camaro, false), "goto ");
    EXPECT_EQ(shown(camaro, true), "unlock ");
    LocalDB::updateCarReducedMaintainNum("Golf", 100);
    EXPECT_EQ(shown(0, false), "repair ");
    LocalDB::startMaintainCar("Golf");
    EXPECT_EQ(shown(0, false), "repairing ");
    match(0).type = XGameConfigs::MatchType::TestDrive;
    // For a test drive it does not matter that the Camaro is not owned, although the same call
    // gave "unlock" before.
    EXPECT_EQ(shown(camaro, true), "play ");
}

} // namespace
