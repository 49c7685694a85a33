// The screen of the season's duels, with a real server behind it.

#include <gtest/gtest.h>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "core/services/Servers.h"
#include "engine/Text.h"
#include "engine/io/Http.h"
#include "engine/io/Json.h"
#include "engine/io/Lzma.h"
#include "engine/ui/Ui.h"
#include "events/Opponents.h"
#include "events/duels/UIEventBattle.h"
#include "events/duels/UIEventPlayerInfo.h"
#include "events/duels/UIEventPlayerItem.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"
#include "race/EventIntro.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Answers.h"
#include "testkit/EventRace.h"
#include "testkit/FaultyBackend.h"
#include "testkit/Garage.h"
#include "testkit/Paths.h"
#include "ui/UIManager.h"
#include "ui/UIProgressBar.h"
#include "vehicle/XCarController.h"

namespace {

// Ends in the tag that Season sets. Leaderboard entries and the player's points in LocalDB go by
// this key, so the key and the tag change together.
constexpr const char* kKey = "E9172_spring";

// A season of two races and two leagues.
struct Season : XGameConfigs::BattlePassEvent {
    Season() {
        eventInfo.enable = true;
        eventInfo.eventTag = "spring";
        eventInfo.startTime = "2001-01-01-00-00-00";
        eventInfo.finishTime = "2099-01-01-00-00-00";
        // The races are copies of the first two matches of career level 0, so the season's matches
        // have addresses of their own. TheRaceBeginsAgainstTheChosenRun compares against them.
        for (int race : {0, 1}) eventMatches.push_back(*XGlobal::careerMatch(0, race));
        eventLevels.resize(2);
        eventLevels[1].levelType = XGameConfigs::EventLevelType::Silver;
        // The comparison serves as the league's index: 5 and 20 are not 50 and go to league 0,
        // while 50 goes to league 1. The steps of the season are therefore 5 and 20 in the first
        // league and 50 in the second.
        for (int score : {5, 20, 50}) eventLevels[score == 50].lowLevels.emplace_back().score = score;
        // The configuration keeps a plain pointer to this object, so a season must stay where it
        // was built for as long as the game reads it. The destructor takes the pointer back.
        XGameConfigs::instance->battlePassEvent = this;
    }
    ~Season() { XGameConfigs::instance->battlePassEvent = nullptr; }
};

// Only those whom the test lets in stand on this server.
struct Duels : testing::Test {
    // Declared before the game and so destroyed after it: the game can still have requests out
    // while it is torn down.
    FaultyBackend server{{.records = newStore(), .tokenWord = tokenWord()}};
    GameRun game;
    // Empty until the garage is there, because the constructor of Season reads the loaded
    // configuration. As it is declared after the game, it also goes first and clears its pointer
    // while the game still stands.
    std::optional<Season> season;
    UIEventBattle* screen = nullptr;

    Duels() {
        waitForGarage(game);
        season.emplace();
        // The address has to be set before the login, which goes to this server.
        Servers::common = server.url();
        XGlobal::loginZubCloud();
        // The login is answered over the network. Tests use myselfPlayer without checking it for
        // null, so the fixture waits for it here.
        EXPECT_TRUE(wait([] { return XGlobal::myselfPlayer != nullptr; }));
        screen = dynamic_cast<UIEventBattle*>(UIManager::Instance()->GetUI("EventBattle"));
    }
    // The address is static and outlives the fixture. Left in place, it would send the next test
    // to a server that is gone.
    ~Duels() override { Servers::common.clear(); }

    bool wait(const std::function<bool()>& condition) { return game.await(condition); }
    // Another player's game tells the server of its run; returns his uid.
    std::string join(const std::string& name, int score, const std::string& run = "/files/run#roads2#zub1", int match = 1,
                     int car = 1, int milliseconds = 60000) {
        // The score in the record stays 1 while the leaderboard gets the score passed in, so a
        // test can tell which of the two a card shows. The match also names the field of the run:
        // match 1 gives "trackFile1". An empty run stays empty instead of becoming the bare
        // address of the server.
        const Json record = {{"carName", XGlobal::getCarNameByIdx(car)},
                             {"time", std::to_string(milliseconds)},
                             {"accLv", "1"},
                             {"curEvtMchIdx", std::to_string(match)},
                             {"score", "1"},
                             {fmt::format("trackFile{}", match), run.empty() ? "" : server.url(run)}};
        // The picture's address is a Unix device that can be read without end.
        // OthersDoNotChooseWhichFilesAreOpened expects default picture 2 in its place.
        return addPlayer(
            game, name,
            {.profile = {{"avatarUrl", "/dev/zero"}, {"defAvatar", "2"}}, .record = record, .list = kKey, .score = score});
    }
    // No opponent is awaited here. Tests that need one call found(), while others look at the
    // screen before the server has answered.
    void open() {
        UIManager::Instance()->ShowUI(UIScreen::EventBattle);
        game.frame();
    }
    // Returns at once if an opponent is already set.
    bool found() {
        return wait([&] { return screen->opponentEventPlayer != nullptr; });
    }
    // Names in the slots of the open tab.
    std::string shown() const {
        std::string names;
        // A page with fewer players than slots hides the rest, so hidden slots are left out. A
        // space follows each name, which is why the expected lists end in one.
        for (UIEventPlayerItem* item : screen->revengeToggleBtn->isOn() ? screen->revengePlayerItem : screen->challengePlayerItem)
            if (item->object()->isActive()) names += item->player->user().name + " ";
        return names;
    }
    // Gives an empty name while nobody is chosen, so tests can compare it without a check for
    // null.
    std::string chosen() const { return screen->opponentUserPlayer ? screen->opponentUserPlayer->user().name : ""; }
    std::string textOf(const std::string& path) { return game.find("EventBattle/Body/" + path)->get<Text>()->text; }
};

TEST_F(Duels, OpponentsOfTheLeaderboardPageByPage) {
    for (int i = 1; i <= 5; ++i) join("P" + std::to_string(i), i * 10);
    // With 12 and 13 points these two stand between P1 and P2, so they would be on the first page
    // if they were let through. One has no run, and the link of the other ends in zub0 although
    // its record says match 1.
    join("NoRun", 12, "");
    join("OldRun", 13, "/files/run#roads2#zub0"); // of another match than the record
    open();
    ASSERT_TRUE(found());
    EXPECT_EQ(shown(), "P1 P2 P3 ");
    EXPECT_EQ(chosen(), "P1");
    EXPECT_EQ(textOf("Opponent/Name"), "P1");
    EXPECT_EQ(textOf("Opponent/Score"), "10") << "the leaderboard's, not the record's";
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    EXPECT_TRUE(game.logged("RealMatchDataIdx:::0, EventTable.curEventMatchIdx:::1"));

    // Slots count from 1 here: the second one holds P2. The card follows the tap without a wait
    // for the server.
    game.tap("EventBattle/Body/Challenge/View/Panel/2");
    EXPECT_EQ(chosen(), "P2");
    game.tap("EventBattle/Body/Btn-Refresh");
    // Three slots and five players make a second page of two, and its first player is chosen at
    // once.
    EXPECT_EQ(shown(), "P4 P5 ");
    EXPECT_EQ(chosen(), "P4");

    // A visit to the garage must not bring the first page back, so the second page is expected
    // again without a wait.
    UIManager::Instance()->ShowUI(UIScreen::Garage); // and back
    game.run(0.2f);
    open();
    EXPECT_EQ(shown(), "P4 P5 ");
    game.tap("EventBattle/Body/Btn-Refresh"); // the list is used up
    // With no third page the list has to be fetched again. Until it arrives nobody is chosen, so
    // found() below really waits for the new list.
    EXPECT_EQ(chosen(), "");
    ASSERT_TRUE(found());
    EXPECT_EQ(shown(), "P1 P2 P3 ");
}

TEST_F(Duels, RunsOfEarlierRoadsAreNotRacedAndPointsStay) {
    const auto& me = XGlobal::myselfPlayer;
    LocalDB::updateEventScore(kKey, 15);
    // The link names match 1 but no roads, so it counts as a run on earlier roads although the
    // match is right.
    const Json own = {{"curEvtMchIdx", "1"}, {"score", "15"}, {"trackFile1", server.url("/files/own#zub1")}};
    me->eventTable = ZubEventTable::createEventTableByUid(me->uid(), kKey);
    me->eventTable->setEventData(me->uid(), kKey, own);
    EXPECT_EQ(me->event().score, 15);
    EXPECT_NE(opponents::standBy()->uid(), me->uid()) << "his own old run does not stand in";

    join("Old", 20, "/files/run#zub1");
    join("New", 21, ZubEventTable::runLink("/files/run", 1));
    // This link is built by the function of the game itself, so it carries the current roads. The
    // two others spell theirs out and must be refused.
    join("Later", 22, "/files/run#roads21#zub1");
    // "#roads21" begins with "#roads2", so a comparison that does not look at the end of the
    // number would let Later in.
    open();
    ASSERT_TRUE(found());
    EXPECT_EQ(shown(), "New ");
    // Only the run is out of date; the 15 points he made with it still count.
    EXPECT_EQ(EventState::seasonScore(), 15);
}

TEST_F(Duels, ThereIsAlwaysSomebodyToRace) {
    // The login in the fixture is over by now, so what fails are the requests of the screen
    // itself.
    server.fail("/*", {.kind = FaultyBackend::Fault::Closes});
    open();
    ASSERT_TRUE(found()) << "long before the patience of ten seconds ends";
    EXPECT_EQ(screen->opponentUserPlayer, XGlobal::dummyAIParsePlayer_New);

    // Who has a run of his own races that, under another name.
    LocalDB::updateEventScore(kKey, 5);
    ZubEventTable* record = XGlobal::myselfPlayer->changeEvent();
    // The link ends in zub1 and the record says match 1. The two agree, so this run may stand in.
    record->trackFile = "http://somewhere/run#roads2#zub1", record->curEventMatchIdx = 1;
    // An empty list and a fetch that is not completed put the screen back to where nobody has come
    // from the server. The check must then find somebody by itself.
    screen->challengePlayerList.clear();
    screen->challengeDataFetchCompleted = false;
    screen->checkChallengePlayerList();
    EXPECT_EQ(screen->opponentUserPlayer->uid(), LocalDB::uniqueCloudUid);
    EXPECT_NE(chosen(), XGlobal::getPlayerName());

    // Not on another track: the run of his last race has not arrived at the backend yet.
    record->curEventMatchIdx = 0;
    screen->challengePlayerList.clear();
    screen->challengeDataFetchCompleted = false;
    screen->checkChallengePlayerList();
    EXPECT_EQ(screen->opponentUserPlayer, XGlobal::dummyAIParsePlayer_New);
}

TEST_F(Duels, LateAnswersChangeNothing) {
    join("Late", 10);
    server.fail("/*", {.delay = 2});
    open();
    // The game's clock passes the limit of ten seconds while the answers, held back for two real
    // seconds, are still on their way.
    game.run(10.1f); // of the game's time, which does not wait for the network
    const auto chosen = screen->opponentUserPlayer;
    EXPECT_EQ(chosen, XGlobal::dummyAIParsePlayer_New);
    // Once no request is in flight the late answers have come in, and only then does an unchanged
    // opponent prove something.
    wait([] { return RequestSlot::inFlight() == 0; });
    EXPECT_EQ(screen->opponentUserPlayer, chosen);
}

// As after a duel, when its screen opens anew.
TEST_F(Duels, EnterWaitsForALateOpponentAndThenRaces) {
    join("Late", 10);
    server.fail("/*", {.delay = 0.5});
    game.press(Key::Right);
    const int own = LocalDB::curCarIdx;
    open();
    int early = 0;
    // Each round presses Enter and then lets at most 50 steps of a millisecond pass, so many
    // presses fall into the half second by which the answer is late. The bound of 100 ends the
    // loop if nobody comes.
    for (; !screen->opponentEventPlayer && early < 100; ++early) {
        game.press(Key::Enter);
        game.await([&] { return screen->opponentEventPlayer != nullptr; }, 0.001f, 50);
    }
    // Shows that Enter was really pressed several times before the opponent came; otherwise the
    // checks below would pass without testing a thing.
    EXPECT_GT(early, 3);
    EXPECT_EQ(chosen(), "Late");
    EXPECT_EQ(LocalDB::curCarIdx, own);
    EXPECT_FALSE(XGlobal::loadingGameScene);
    // The pause sets the next Enter apart from the early ones, which must neither have started the
    // race nor changed the car.
    game.run(0.5f);
    game.press(Key::Enter);
    game.run(0.5f);
    EXPECT_TRUE(XGlobal::loadingGameScene);
    EXPECT_EQ(LocalDB::curCarIdx, own);
}

// Out of the casino and into the duels before the server has answered.
TEST_F(Duels, TheEventBeforeHoldsNobodyUp) {
    join("Ann", 10);
    XGlobal::casinoMatchList = {*XGlobal::careerMatch(0, 0)};
    XGlobal::casinoMatchList[0].newRankTag = "casinoT";
    XGlobal::eventType = XGlobal::EventType::Casino;
    // The answer is not awaited, so the request for the casino's record is still out when the
    // duels open. It must not keep the screen from finding Ann.
    XGlobal::myselfPlayer->fetchCurEventParseObj({}, true);
    open();
    ASSERT_TRUE(found());
    EXPECT_EQ(chosen(), "Ann");
}

TEST_F(Duels, ThoseWhoBeatThePlayerStandOnTheSecondTab) {
    // While this lesson is pending the tab stays locked, as ANewcomerFindsTheOtherScreensOneByOne
    // shows, so it is marked as done first.
    LocalDB::updateEventRvengeGuideState(false);
    join("Harmless", 10);
    std::string uids;
    // The list is one string of uids with commas between them. The same five also stand on the
    // leaderboard, with 100 to 500 points.
    for (int i = 1; i <= 5; ++i) uids += (i > 1 ? "," : "") + join("R" + std::to_string(i), 100 * i);
    answerTo(game, [&](TextAction done) {
        // The list is stored under the player's own uid. Its key ends like kKey but begins with R,
        // which keeps it apart from the records of the season.
        ZubCloud::Instance().UploadJsonDataAES(done, LocalDB::uniqueCloudUid, "R9172_spring",
                                               json::write(Json{{"revengeList", uids}}), 10000);
    });
    open();
    ASSERT_TRUE(found());
    EXPECT_TRUE(wait([&] { return game.isShown("EventBattle/Body/Tabs/RevengeTab/New"); })) << "before the tab is opened";
    game.tap("EventBattle/Body/Tabs/RevengeTab/Revenge");
    ASSERT_TRUE(found());
    EXPECT_EQ(shown(), "R1 R2 R3 ");
    EXPECT_EQ(chosen(), "R1");
    EXPECT_TRUE(game.isShown("EventBattle/Body/Opponent/Revenge"));
    game.tap("EventBattle/Body/Btn-Refresh");
    EXPECT_EQ(shown(), "R4 R5 ");
    // Here a new page chooses nobody, unlike on the first tab, where the first player of the new
    // page is taken at once.
    EXPECT_EQ(chosen(), "") << "until he picks one";
    game.tap("EventBattle/Body/Race/RaceBtn");
    EXPECT_TRUE(game.isShown("NoticeManager/Normal")) << "asks for one";
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("EventBattle/Body/Btn-Refresh");
    // After the last page this tab starts over with the first one, without the wait that a used-up
    // leaderboard brings.
    EXPECT_EQ(shown(), "R1 R2 R3 ");

    game.tap("EventBattle/Body/Tabs/Challenge");
    // Who is on the page depends on how far the leaderboard was turned, so no name is fixed here.
    // The text before the first space is the name in the first slot.
    EXPECT_EQ(chosen(), shown().substr(0, shown().find(' '))) << "card and list agree";
    EXPECT_FALSE(game.isShown("EventBattle/Body/Opponent/Revenge"));
}

TEST_F(Duels, WhereNobodyStandsNobodyIsRaced) {
    LocalDB::updateEventRvengeGuideState(false);
    join("Ann", 10);
    open(); // the tab is opened while its list is still on its way
    // Set directly and without found() before it, so the change of tab falls into the time in
    // which the requests are out.
    screen->revengeToggleBtn->setIsOn(true);
    ASSERT_TRUE(wait([&] { return game.isShown("EventBattle/Body/Nobody"); }));
    EXPECT_FALSE(screen->racingBtn->interactable);
    EXPECT_FALSE(game.isShown("EventBattle/Body/Tabs/RevengeTab/New"));
    game.tap("EventBattle/Body/Tabs/Challenge");
    ASSERT_TRUE(found());
    // The empty second tab had switched the button off, and going back to a tab with an opponent
    // must switch it on again.
    EXPECT_TRUE(screen->racingBtn->interactable);
}

TEST_F(Duels, TheRaceBeginsAgainstTheChosenRun) {
    join("Ann", 10);
    open();
    ASSERT_TRUE(found());
    // The season has races 0 and 1, so this index left over from before lies outside it. The race
    // must be taken from the opponent's record instead.
    XGlobal::curEventMatchIdx = 7; // of a longer season, over now
    const auto ann = screen->opponentUserPlayer;
    // The first index past the end: with two races, 2 is already too many, and the tap must change
    // nothing.
    ann->eventTable->curEventMatchIdx = 2; // no such race
    game.tap("EventBattle/Body/Race/RaceBtn");
    EXPECT_FALSE(XGlobal::loadingGameScene);
    EXPECT_FALSE(XGlobal::eventRacing);

    ann->eventTable->curEventMatchIdx = 1;
    // The configuration points to this very season, so the game sees the new end at once. The
    // exchange hands back the old one, which is restored below so that the last tap can succeed.
    const std::string end = std::exchange(season->eventInfo.finishTime, "2002-01-01");
    game.run(1);
    game.tap("EventBattle/Body/Race/RaceBtn");
    EXPECT_FALSE(XGlobal::eventRacing) << "the season ended while he chose";
    EXPECT_TRUE(UIManager::Instance()->GetUI("BattlePassEnd")->isShow);
    UIManager::Instance()->GetUI("BattlePassEnd")->onBack();
    season->eventInfo.finishTime = end;
    game.run(1);
    game.tap("EventBattle/Body/Race/RaceBtn");
    EXPECT_TRUE(XGlobal::loadingGameScene);
    EXPECT_EQ(XGlobal::opponentPlayer, ann);
    // Compares addresses, not contents: the race has to be the season's own second match, chosen
    // by Ann's index 1 and not by the 7 left over above.
    EXPECT_EQ(XGlobal::curCfgMatch, &season->eventMatches[1]);
}

// Ann drives again once the player has found her. Her new run lies where the old one lay.
TEST_F(Duels, ThePlayerMeetsTheCarAndTimeOfTheLatestRun) {
    // The upload goes out under the player's own uid, so the file lies there too. Ann's records
    // merely link to it, which is enough to race her.
    const std::string me = LocalDB::uniqueCloudUid, run = "/files/" + me + "run#roads2#zub1";
    answerTo(game, [&](TextAction done) {
        ZubCloud::Instance().UploadUserFileAES(done, me, me + "run", lzma::compress("zub#" + straightRun(2000)).value(), 10000);
    });
    LocalDB::updatePlayerChangedName("Ann"); // so the other one goes by another name, in another colour
    join("Ann", 10, run);
    open();
    ASSERT_TRUE(found());
    // Kept from before her second record, because the colour must stay the same while car and time
    // change.
    const int colour = screen->opponentEventPlayer->event().colorIdx;
    // Same name and same link as before, but car 2 and 48500 milliseconds. Only the record can
    // tell the game that she drove again.
    join("Ann", 12, run, 1, 2, 48500);
    game.run(1);
    game.tap("EventBattle/Body/Race/RaceBtn");
    // Steps of 0.02 seconds keep short moments, such as the loading screen, from being passed
    // over.
    const auto reach = [&](const std::function<bool()>& moment) { return game.await(moment, 0.02f); };
    ASSERT_TRUE(reach([] { return UILoading::instance && !UILoading::instance->isPreparing(); }));
    const std::string car = XGameConfigs::carShowName(2);
    EXPECT_EQ(UILoading::instance->eventPlayerList[0]->get<Text>("Car")->text, car);
    EXPECT_EQ(XGlobal::opponentPlayer->event().colorIdx, colour) << "as the window showed him";
    ASSERT_TRUE(reach([] { return EventIntro::instance && !UILoading::instance; }));
    game.press(Key::Escape);
    ASSERT_TRUE(reach([] { return GameUI::isReady; }));
    // Second place with 50 seconds, behind the 48.5 of Ann, so that her line is the one for the
    // winner.
    RaceScene::player()->rankIdx = 2;
    RaceScene::player()->totalRunTime = 50;
    GameUI::instance->gameOver();
    ASSERT_TRUE(reach([&] { return game.isShown("GameUI/EventRatingDlg/Panel/Result/Player1/Lab-Time"); }));
    const SceneObject* winner = game.find("GameUI/EventRatingDlg/Panel/Result/Player1");
    EXPECT_EQ(winner->get<Text>("Lab-Car")->text, car);
    // The 48500 milliseconds of the second record are 48 seconds and 50 hundredths. The first
    // record would have shown a minute.
    EXPECT_EQ(winner->get<Text>("Lab-Time")->text, "00:48:50");
}

TEST_F(Duels, AHastyEnterWaitsForTheRaceButton) {
    const int car = LocalDB::curCarIdx;
    Servers::common = "http://127.0.0.1:1"; // the search goes on for a while
    UIManager::Instance()->ShowUI(UIScreen::EventBattle);
    int presses = 0;
    // The button is looked at before each press, so Enter is pressed only while it is off and the
    // loop ends before a press could start a race.
    for (; presses < 20 && !game.find("EventBattle/Body/Race/RaceBtn")->get<Button>()->interactable; ++presses)
        game.press(Key::Enter);
    EXPECT_GT(presses, 0);
    // An Enter that comes too early must not go to another control and change the car.
    EXPECT_EQ(LocalDB::curCarIdx, car);
    EXPECT_EQ(EventSystem::current()->focus(), game.find("EventBattle/Body/Race/RaceBtn"));
}

TEST_F(Duels, ANewSeasonBringsItsOwnOpponents) {
    join("Ann", 10);
    // 60 points lie past the step at 50 and put him in the second league, where a class C car may
    // race.
    LocalDB::updateEventScore(kKey, 60);
    LocalDB::updateEventLevel_Show(kKey, 9); // he has seen the league before
    const auto& cars = catalogue::cars();
    const auto faster =
        std::ranges::find(cars, XGameConfigs::CarRange::C, &XGameConfigs::Car::carRangeId); // for the second league only
    LocalDB::updateCarUnlocked(-1, faster->name, true, false);
    // The catalogue's index of the car is its distance from the beginning.
    CarView::Instance()->updateCurCar(static_cast<int>(faster - cars.begin()), true, false, false);
    open();
    ASSERT_TRUE(found());
    ASSERT_EQ(XGlobal::getCurCarName(), faster->name);
    // The new tag makes a new key, under which he has no points. The 60 stay with the spring
    // season, and he starts again in the first league.
    season->eventInfo.eventTag = "summer"; // while he chose
    game.run(1);
    game.tap("EventBattle/Body/Race/RaceBtn");
    EXPECT_FALSE(XGlobal::eventRacing);
    ASSERT_TRUE(found());
    EXPECT_NE(chosen(), "Ann");
    // The first league does not race class C, so he must be moved from the car he chose to one of
    // class D.
    EXPECT_EQ(catalogue::carAt(LocalDB::curCarIdx)->carRangeId, XGameConfigs::CarRange::D);
    EXPECT_NE(screen->myInfo->carPerformanceTxt->text, "");
    // No points yet, and the first step of the season lies at 5.
    EXPECT_EQ(textOf("Pass/Btn-BattlePass/Progress/PointNum"), "00/05");
}

TEST_F(Duels, CarsThatCannotRaceSayWhy) {
    join("Ann", 10);
    LocalDB::updateCurCarIdx(0);
    open();
    ASSERT_TRUE(found());
    auto caption = [&] {
        std::string names;
        // The names of the active captions are strung together, so two captions at once would give
        // something like "PlayGoto" and fail the comparison.
        for (const char* name : {"Play", "Goto", "Unlock", "Maintain", "Maintaining", "Daily"})
            if (game.find(std::string("EventBattle/Body/Race/RaceBtn/") + name)->activeSelf()) names += name;
        return names;
    };
    EXPECT_EQ(caption(), "Play");
    // The first car of the list has nothing to its left, so the arrow is hidden.
    EXPECT_FALSE(game.isShown("EventBattle/Body/Me/Btn-ArrowL"));

    const std::string car = XGlobal::getCurCarName();
    LocalDB::updateCarReducedMaintainNum(car, 100);
    screen->updateMyCarState(0);
    EXPECT_EQ(caption(), "Maintain");
    EXPECT_TRUE(game.isShown("EventBattle/Body/Me/NeedMaintain"));
    // Takes the wear back, so that the checks below meet a car that can race.
    LocalDB::updateCarReducedMaintainNum(car, -100);

    // A car for sale: bought here, at the player's price.
    const int sale = 1;
    screen->curSelectCarList[sale]->unlockPrice = {XGameConfigs::PriceType::Gold, 1200};
    // The screen needs a moment between two changes of car, as the two quick taps below show,
    // hence the pauses before each change.
    game.run(0.6f);
    screen->updateMyCar(sale, false, false);
    // Without enough gold the button leads elsewhere; once the gold is there and the state is
    // refreshed, the same button offers to unlock.
    EXPECT_EQ(caption(), "Goto");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    LocalDB::updateGold(1e6f, false);
    screen->updateMyCarState(LocalDB::curCarIdx);
    EXPECT_EQ(caption(), "Unlock");
    const float before = LocalDB::gold;
    game.tap("EventBattle/Body/Me/Lock/GoldBuy");
    // Compares the gold that is gone with the price worked out for this player, which need not be
    // the 1200 set above.
    EXPECT_EQ(before - LocalDB::gold, XGlobal::priceForPlayer(screen->curSelectCarList[sale]->unlockPrice.price));
    EXPECT_EQ(caption(), "Play");
    UIManager::Instance()->ClearUIStack(UIType::Tip); // it tells of the new car

    // One of a class that only higher leagues race.
    game.run(0.6f);
    screen->updateMyCar(static_cast<int>(screen->curSelectCarList.size()) - 1, false, false);
    EXPECT_EQ(caption(), "");
    EXPECT_TRUE(game.isShown("EventBattle/Body/Race/DivisionMask"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.run(0.6f);
    game.tap("EventBattle/Body/Me/Btn-ArrowL");
    const int now = screen->curCarListIdx;
    game.tap("EventBattle/Body/Me/Btn-ArrowL"); // at once
    EXPECT_EQ(screen->curCarListIdx, now);

    // Who comes in one sits in another that he owns, and hears why.
    game.run(0.6f);
    screen->initMyCarList();
    // Car 1 was bought above and fits the league, so the list opens on it and not on the car he
    // had turned to.
    EXPECT_EQ(screen->curCarListIdx, sale);
    game.run(0.3f);
    EXPECT_EQ(game.find("NoticeManager/Normal/Text")->get<Text>()->text, "Your league races cars up to class D");
}

// What another game has told the server of its player may be anything.
TEST_F(Duels, AStrangersRecordFitsItsCard) {
    // Markup, line breaks with control characters, great length, and bytes that are not UTF-8. The
    // last one is given its length of 4, since it would otherwise end at the zero inside it.
    const std::string names[] = {"<size=900>Big</size>", "two\nlines\x1b[2J \u202Eback", std::string(300000, 'W'),
                                 std::string("\xff\xfe\0x", 4)};
    // The score serves just to alternate the extremes: 4 is even and gives -2147483647, 3 gives
    // 2147483647, and so on.
    for (int score = 4; const std::string& name : names) {
        const Json record = {{"carName", "<size=900>" + std::string(5000, 'C')},
                             {"time", "-5"},
                             {"accLv", "2147483647"},
                             {"colorIdx", "-2147483648"},
                             {"curEvtMchIdx", "1"},
                             {"score", "-1"},
                             {"trackFile1", server.url("/files/run#roads2#zub1")}};
        addPlayer(game, name,
                  {.profile = {{"defAvatar", "-7"}, {"brand", "99999"}, {"country", std::string(9000, 'X')}},
                   .record = record,
                   .list = kKey,
                   .score = score-- % 2 ? 2147483647 : -2147483647});
    }
    open();
    ASSERT_TRUE(found());
    game.run(1);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // Goes through the whole fetched list, including whoever has no slot on the first page.
    for (const auto& player : screen->challengePlayerList) {
        EXPECT_LE(text::characters(player->user().name), 40u);
        EXPECT_EQ(player->user().name.find_first_of("<\n\x1b"), std::string::npos);
    }
}

// A window over the screen takes nothing away; one beside it changes nothing at all.
TEST_F(Duels, OtherWindowsLeaveTheScreenUsable) {
    LocalDB::updateEventRvengeGuideState(false);
    join("Ann", 10);
    open();
    ASSERT_TRUE(found());
    game.run(0.6f);
    game.tap("EventBattle/Body/Me/Btn-ArrowR");
    // Read right after the tap, and the popup opens at once, so it falls into the change of car.
    // The arrows must work again after it closes.
    const int car = screen->curCarListIdx;
    UIManager::Instance()->ShowUI(UIPopup::Setting); // at once
    game.run(1);
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(EventSystem::current()->focus(), game.find("EventBattle/Body/Race/RaceBtn")) << "Enter races";
    // At the first car the left arrow is hidden, so the arrow is picked by where he stands in the
    // list.
    game.tap(screen->curCarListIdx > 0 ? "EventBattle/Body/Me/Btn-ArrowL" : "EventBattle/Body/Me/Btn-ArrowR");
    EXPECT_NE(screen->curCarListIdx, car) << "the arrows still work";

    game.tap("EventBattle/Body/Tabs/RevengeTab/Revenge");
    game.run(0.5f);
    ASSERT_TRUE(screen->revengeToggleBtn->isOn());
    // This window lies over the second tab, and the tab must still be chosen with it open.
    UIManager::Instance()->ShowUI(UITip::NetworkError);
    game.run(0.5f);
    EXPECT_TRUE(screen->revengeToggleBtn->isOn());
}

TEST_F(Duels, OthersDoNotChooseWhichFilesAreOpened) {
    join("Eve", 10); // her picture lies at "/dev/zero"
    open();
    ASSERT_TRUE(found());
    game.run(0.5f);
    // The default picture is the 2 that join() puts into the profile, not what lies at the address
    // given there.
    EXPECT_EQ(game.find("EventBattle/Body/Opponent/Avatar/Picture")->get<Image>()->sprite, XGlobal::getDefAvatar(2));

    // An opponent of the player's own name gets another one.
    auto twin = ParsePlayer::clonePlayer(screen->opponentUserPlayer);
    twin->userTable->name = XGlobal::getPlayerName();
    screen->updateSelectPlayerUserInfo(twin);
    EXPECT_TRUE(chosen().starts_with("Player") && chosen() != XGlobal::getPlayerName()) << chosen();
}

TEST_F(Duels, ACardCountsTheCarThatIsShown) {
    open();
    UIEventPlayerInfo& card = *screen->opponentInfo;
    const std::string recorded = XGlobal::getCarNameByIdx(2), shown = XGlobal::getCarNameByIdx(1);
    // The run was driven in car 2 while the card shows car 1. The speed bar takes its value from
    // the first and the performance number from the second, so a mix-up of the two would show.
    card.updateCarProperty(recorded, 0, 0, 0, 0, shown);
    EXPECT_FLOAT_EQ(card.topSpdBar->Value(), catalogue::carAt(2)->topSpeed);
    EXPECT_EQ(text::parseFloat(card.carPerformanceTxt->text), XGlobal::calcCarPerformance(1, 0, 0, 0, 0, false));
    // So high a value would bring the time to 100 km/h below zero; the bar must then be full and
    // not overflow.
    card.updateCarProperty(recorded, 1000, 0, 0, 0, ""); // less than no time to 100 km/h
    EXPECT_EQ(card.accBar->Value(), card.accBar->MaxValue());
}

// Each lesson waits for the one before it.
TEST_F(Duels, ANewcomerFindsTheOtherScreensOneByOne) {
    join("Ann", 10);
    // True means that the lesson is still to come. All three are set, so the three ways out of the
    // screen start locked.
    LocalDB::updateEventLeaderboardGuideState(true);
    LocalDB::updateEventRvengeGuideState(true);
    LocalDB::updateBattlePassGuideState(true);
    LocalDB::updateEventScore(kKey, 5);
    // A lesson moves on when the screen is entered, so each stage goes by way of the garage.
    auto reopen = [&] {
        UIManager::Instance()->ShowUI(UIScreen::Garage);
        game.run(0.1f);
        open();
        ASSERT_TRUE(found());
    };
    auto locks = [&] {
        std::string names;
        // Gives the first letter of each lock that is shown: W for the leaderboard, T for the
        // second tab and P for the battle pass.
        for (const char* lock : {"Ways/Rank/LeaderboardLock", "Tabs/RevengeTab/RevengeLock", "Pass/BattlePassBtnLock"})
            if (game.isShown(std::string("EventBattle/Body/") + lock)) names += std::string(lock).substr(0, 1);
        return names;
    };
    reopen();
    EXPECT_EQ(textOf("Me/Card/Score"), "5");
    EXPECT_EQ(locks(), "WTP");
    EXPECT_FALSE(screen->rankBtn->interactable || screen->revengeToggleBtn->interactable);
    LocalDB::updateEnterEventCount(); // the first duel is over
    reopen();
    EXPECT_EQ(locks(), "TP");
    EXPECT_TRUE(screen->rankBtn->interactable);
    reopen();
    EXPECT_EQ(locks(), "T");
    // The steps lie at 5, 20 and 50, so 5 points make level 1 and the 20 below make level 2.
    EXPECT_EQ(LocalDB::getEventLevel_Show(kKey), 1);
    LocalDB::updateEventScore(kKey, 20);
    reopen();
    EXPECT_EQ(LocalDB::getEventLevel_Show(kKey), 2) << "told of the new level";
}

} // namespace
