// Somebody who only ever presses Enter comes from one race to the next, and never spends, stakes or changes his car.

#include "core/config/CarCatalogue.h"
#include "engine/World.h"
#include "events/CasinoStake.h"
#include "events/EventWindows.h"
#include "garage/career/RecommendCarTip.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "vehicle/XCarController.h"

namespace {

// The stage for these tests: a player with money and keys and with events to enter, and helpers
// that press Enter and check after each press that nothing was paid, bought or staked. Others end
// a race at a chosen place or bring him back to the garage, so that one test can go through many
// cases in one game.
struct EnterAlone : EventWindows {
    // Pointers, so that the present amounts are read at each press. The position names the kind in
    // a failure: "3 in Garage" means that cKey fell.
    const std::vector<float*> purse{&LocalDB::gold, &LocalDB::diamond, &LocalDB::dKey, &LocalDB::cKey,
                                    &LocalDB::bKey, &LocalDB::aKey,    &LocalDB::sKey};
    // Read when the fixture is built, so it stays the yardstick however a test changes the current
    // car.
    const int own = LocalDB::curCarIdx;

    EnterAlone() {
        LocalDB::updateUpgradeGuideState(false); // all lessons are over
        LocalDB::updateEventGuideState(false);
        LocalDB::updateModGuideState(false);
        LocalDB::updateDynamicMaintainGuideState(false);
        // He must be able to pay: with an empty purse a press that buys something could go
        // unnoticed.
        LocalDB::updateGold(20000);
        LocalDB::updateDiamond(1000);
        for (auto add : {&LocalDB::updateDKey, &LocalDB::updateCKey, &LocalDB::updateBKey}) add(100, false);
        XGlobal::myselfPlayer = XGlobal::getDummyPlayer(DummyPlayerType::Middle, "");
        XGlobal::casinoMatchList = {*XGlobal::careerMatch(0, 0)};
        for (int race : {0, 1}) season.eventMatches.push_back(*XGlobal::careerMatch(0, race));
    }

    // A race that is over does not count, so after finish() the presses go on until another one
    // has begun.
    static bool racing() { return RaceScene::instance && RaceScene::player() && !UILoading::instance && !GameUI::levelComplete; }
    std::string where() { return racing() ? "a race" : UIManager::Instance() ? top() : "the results"; }

    // As it was found: a press every 1.3 s, until the next race begins, or he is there.
    void pressEnter(int times, std::string_view goal = "a race") {
        // The place is asked before each press, so no Enter falls into the goal itself. 40 presses
        // cover 52 s of play.
        for (int i = 0; i < times && where() != goal; ++i) {
            std::vector<float> before;
            for (const float* money : purse) before.push_back(*money);
            const int cars = LocalDB::getTotalUnlockedCarCount();
            const std::string from = where();
            game.press(Key::Enter);
            game.run(1.3f);
            // Gains are allowed; only a drop fails.
            for (std::size_t kind = 0; kind < purse.size(); ++kind)
                EXPECT_GE(*purse[kind], before[kind]) << kind << " in " << from;
            EXPECT_EQ(LocalDB::getTotalUnlockedCarCount(), cars) << from;
            EXPECT_EQ(CasinoStake::placed(), 0) << from;
        }
    }
    void backToGarage() {
        // Sent only in a running race. Straight after finish() this condition is false, and a test
        // has to send the message itself.
        if (racing()) MsgFacade::sendMsg(MsgType::BackToGarage);
        game.runUntil([] { return UIManager::Instance() && !UILoading::instance; }, 60, "the garage");
        // Up to ten presses of Escape, then the check below tells whether that was enough.
        for (int i = 0; i < 10 && top() != "Garage"; ++i) press(Key::Escape);
        EXPECT_EQ(top(), "Garage");
    }
    // Ends a race without driving it. Waits for the race first, since the player and the GameUI
    // are used without a check; place and time must be written before gameOver() is called.
    void finish(int place) {
        game.runUntil([] { return racing(); }, 60, "the race");
        XCarController& player = *RaceScene::player();
        player.rankIdx = place;
        player.totalRunTime = 60;
        GameUI::instance->gameOver();
        game.run(1);
    }
};

// The cases run one after another in one game, each from the garage and back to it. After the
// finish Enter alone must lead into the next race, except after a bet: there he must stand at
// EventRacing when all 40 presses are used up, with nothing staked.
TEST_F(EnterAlone, LeadsFromEveryResultOnwards) {
    struct Case {
        const char* race;
        std::function<void()> start;
        int place;
        const char* next; // where it leads
    };
    auto testDrive = [] {
        // Takes the first race of level 0 that lends a car; there must be one, as the search has
        // no other end.
        int race = 0;
        while (!XGlobal::careerMatch(0, race)->kind().lendsCar) ++race;
        startRace(0, race);
    };
    auto event = [](XGlobal::EventType type) {
        // These globals describe the event, so they are set before the message starts the race.
        XGlobal::eventRacing = true;
        XGlobal::eventType = type;
        XGlobal::curEventMatchIdx = XGlobal::curCasinoIdx = 0;
        XGlobal::opponentPlayer = XGlobal::dummyAIParsePlayer_New;
        XGlobal::casinoInfo = std::make_shared<XGlobal::CasinoInfo>();
        MsgFacade::sendMsg(MsgType::StartRace);
        // The message may have begun the loading already; then a second start is left out.
        if (!XGlobal::loadingGameScene) CarView::Instance()->StartRacing();
    };
    auto duel = [&] { event(XGlobal::EventType::BattlePassEvent); };
    auto bet = [&] { event(XGlobal::EventType::Casino); };
    auto climb = [&] {
        ladder().UpdateFreePlayState(false);
        XGlobal::gameType = XGlobal::GameType::Activity;
        MsgFacade::sendMsg(MsgType::RaceNow);
        if (!XGlobal::loadingGameScene) CarView::Instance()->StartRacing();
    };
    auto career = [] { startRace(0, 1); };
    for (const Case& c :
         {Case{"career, won", career, 1, "a race"}, Case{"career, lost", career, 5, "a race"},
          Case{"a lent car", testDrive, 1, "a race"}, Case{"duel, won", duel, 1, "a race"}, Case{"duel, lost", duel, 2, "a race"},
          Case{"bet, won", bet, 1, "EventRacing"}, Case{"bet, lost", bet, 2, "EventRacing"},
          Case{"ladder, won", climb, 1, "a race"}, Case{"ladder, lost", climb, 2, "a race"}}) {
        SCOPED_TRACE(c.race);
        c.start();
        finish(c.place);
        pressEnter(40);
        EXPECT_EQ(where(), c.next);
        backToGarage();
        // Matters most after the lent car: both the stored car and the one shown in the garage
        // must be his own again.
        EXPECT_EQ(LocalDB::curCarIdx, own);
        EXPECT_EQ(CarView::Instance()->curCarIdx, own);
    }
}

// Who hammers on the brake and nitro past the end of a betting duel.
TEST_F(EnterAlone, KeysOfTheRaceStakeNothing) {
    XGlobal::eventRacing = true;
    XGlobal::eventType = XGlobal::EventType::Casino;
    XGlobal::curCasinoIdx = 0;
    XGlobal::opponentPlayer = XGlobal::dummyAIParsePlayer_New;
    XGlobal::casinoInfo = std::make_shared<XGlobal::CasinoInfo>();
    MsgFacade::sendMsg(MsgType::StartRace);
    if (!XGlobal::loadingGameScene) CarView::Instance()->StartRacing();
    game.press(Key::Right); // the focus shows
    game.runUntil([] { return racing(); }, 60, "the race");
    // Down and Space in turn, 0.15 s apart, so that 300 presses last 45 s. ASSERT leaves only this
    // lambda, not the whole test.
    const auto hammer = [&](int times) {
        for (int i = 0; i < times; ++i) {
            game.press(i % 2 ? Key::Space : Key::Down);
            game.run(0.15f);
            ASSERT_EQ(CasinoStake::placed(), 0) << where();
        }
    };
    hammer(5);
    finish(1);
    hammer(300);
}

// A video lent him one for a race.
TEST_F(EnterAlone, HasHisOwnCarAgainAfterATestDrive) {
    const int tried = XGlobal::getCarIdxByName("Tarrow", -1);
    CarView::Instance()->updateCurCar(tried, true, false, false);
    LocalDB::updateCarCanFreePlayState("Tarrow", true);
    MsgFacade::sendMsg(MsgType::RefreshCarDetail);
    XGlobal::curBigLv = XGlobal::curSubLv = 0;
    XGlobal::careerMatch()->needCarIdx = own;
    // This race needs his own car, so the stored index goes back to it, while the garage still
    // shows the lent one.
    open(UIScreen::LevelDetail);
    EXPECT_EQ(LocalDB::curCarIdx, own);
    backToGarage();
    EXPECT_EQ(CarView::Instance()->curCarIdx, tried) << "he has not driven it yet";
    // For the next race the lent car is the stored one, and stays so through the race and its
    // finish until he is back in the garage.
    XGlobal::curSubLv = 1;
    open(UIScreen::SelectMatch);
    open(UIScreen::LevelDetail);
    EXPECT_EQ(LocalDB::curCarIdx, tried) << "on his way to the race";
    MsgFacade::sendMsg(MsgType::RaceNow);
    if (!XGlobal::loadingGameScene) CarView::Instance()->StartRacing();
    finish(1);
    EXPECT_EQ(LocalDB::curCarIdx, tried);
    // The race is over and racing() is false, so backToGarage() would not send this.
    MsgFacade::sendMsg(MsgType::BackToGarage);
    backToGarage();
    EXPECT_EQ(LocalDB::curCarIdx, own);
    EXPECT_EQ(CarView::Instance()->curCarIdx, own);
}

// Each as if it came by itself, over a garage whose player could pay for all of it.
TEST_F(EnterAlone, BuysNothingInWindowsThatNobodyOpened) {
    using Advice = RecommendCarTip::RecommendCarType;
    // A car index, used both for the sale and for the advice.
    const int offered = 3;
    auto hammer = [&](std::string_view name) {
        SCOPED_TRACE(name);
        // Stops as soon as the garage is on top, so that Enter is not pressed in the garage
        // itself. Purse, cars and stakes are checked inside.
        pressEnter(6, "Garage");
        backToGarage();
        EXPECT_EQ(LocalDB::curCarIdx, own);
        EXPECT_EQ(CarView::Instance()->curCarIdx, own);
        // Puts his own car on show again, so that the next window starts from the same state.
        CarView::Instance()->updateCurCar(own, true, false, false);
    };
    for (UIPopup popup : allValues<UIPopup>()) {
        // Values that have no window are passed over.
        if (popup == UIPopup::None || !UIManager::Instance()->GetUI(std::string(nameOf(popup)))) continue;
        UIManager::Instance()->ShowUI(popup, popup == UIPopup::CarSale ? MsgBody(offered) : MsgBody{});
        game.run(1);
        hammer(nameOf(popup));
    }
    // Two kinds of advice, each with -1 and with car 3: four windows in all.
    for (Advice type : {Advice::PerformanceLow, Advice::CarNotSuitable})
        for (int other : {-1, offered}) {
            RecommendCarTip::RecommendCarTipData advice;
            advice.type = type;
            advice.recomendCar = other;
            UIManager::Instance()->ShowUI(UITip::RecommendCarTip, advice);
            game.run(1);
            hammer("RecommendCarTip");
        }
}

// None of his cars fits anywhere, so every screen looks at others.
TEST_F(EnterAlone, FindsHisCarInTheGarageAfterEveryScreen) {
    const int other = XGlobal::getCarIdxByName("M3", -1);
    ladder().needCars = {other};
    // By reference, so that the loaded matches themselves ask for the other car; a copy would
    // change nothing.
    for (auto& match : XGameConfigs::instance->matchLevels.front().matches) match.needCarIdx = other;
    for (UIScreen screen : {UIScreen::SelectMatch, UIScreen::LevelDetail, UIScreen::EventSelect, UIScreen::ActivityMatch,
                            UIScreen::EventBattle, UIScreen::EventBattlePass, UIScreen::EventRank}) {
        SCOPED_TRACE(nameOf(screen));
        open(screen);
        game.run(1);
        backToGarage();
        EXPECT_EQ(CarView::Instance()->curCarIdx, own);
        // The first visit only looked and left; this one presses on from the screen.
        open(screen);
        pressEnter(6); // perhaps to a car that he lacks
        backToGarage();
        // These presses start in the garage and may lead away from it, hence the second return.
        pressEnter(3);
        backToGarage();
        open(UIScreen::EventSelect);
        backToGarage();
        EXPECT_EQ(CarView::Instance()->curCarIdx, own);
    }
}

} // namespace
