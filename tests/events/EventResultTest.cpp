// What an event race brings, paid once whatever happens; and its way to the server and back.

#include <gtest/gtest.h>

#include <csignal>

#include "EventFinish.h"
#include "engine/io/Http.h"
#include "engine/io/Settings.h"
#include "engine/ui/Ui.h"
#include "events/duels/EventDayRewards.h"
#include "events/duels/RatePosItem.h"
#include "race/PlayerRecord.h"

namespace {

const std::string panel = "GameUI/EventRatingDlg/Panel/";

// A missing object makes find() give null. The focus is checked for null first, so "nothing
// focused" and "no such object" are not taken for a match.
bool isFocused(const GameRun& game, const std::string& path) {
    return EventSystem::current() && EventSystem::current()->focus() &&
           EventSystem::current()->focus() == game.find(panel + path);
}
// The placeholder makes a missing object or a missing Text fail the comparison with a readable
// message instead of ending the whole run on a null pointer.
std::string textOf(const GameRun& game, const std::string& path) {
    const SceneObject* object = game.find(panel + path);
    return object && object->get<Text>() ? object->get<Text>()->text : "(no text)";
}

// However the player leaves, or is thrown out: the next start finds the coins once and the points once.
TEST(EventResult, PaysOnceWhateverIsPressed) {
    // A press without "!" is followed by 0.8 seconds of game time. For "Payout/Double!" the mark
    // is cut off and the next button is pressed in the same moment, while the video is still on.
    struct Case {
        const char* what;
        std::vector<std::string> presses; // "!": the next one follows at once
        int times;                        // the coins that are paid
        bool killed = false;
    };
    for (const Case& c : {Case{"claim, twice", {"Payout/BtnNext", "Payout/BtnNext"}, 1},
                          Case{"double, twice, then claim", {"Payout/Double!", "Payout/Double", "Payout/BtnNext"}, 2},
                          Case{"claim while the video runs", {"Payout/Double!", "Payout/BtnNext"}, 1},
                          Case{"again, unpaid", {"Ways/BtnRestart"}, 1}, Case{"killed before the claim", {}, 1, true},
                          Case{"killed behind it", {"Payout/BtnNext"}, 1, true}}) {
        SCOPED_TRACE(c.what);
        const std::string store = newStore();
        // Runs in a process of its own, so nothing but the store is left for the start that
        // follows. What the race is worth travels there through Settings, since variables of this
        // process are lost.
        auto play = [&] {
            EventRace race({.store = store, .scene = "Garage"});
            VornSdk::use(R"({"rewardVideos": true})");
            race.finish(1);
            ASSERT_TRUE(race.window().result);
            Settings::setInt("testCoins", race.window().result->totalCoinsNum);
            race.game.run(3);
            // Three seconds after the finish nothing has been paid yet, so whatever the next start
            // finds was added by the presses or by that start.
            EXPECT_EQ(LocalDB::gold, 0);
            for (std::string name : c.presses) {
                const bool wait = name.back() != '!';
                if (!wait) name.pop_back();
                // A press may already have led out of the race, and then no window is left to look
                // for buttons in.
                if (!GameUI::instance) break;
                SceneObject* button = race.game.find(panel + name);
                // Buttons are switched on by force and pressed without a tap, so a case can also
                // reach a button that the window does not offer at that moment.
                button->setActive(true);
                button->get<Button>()->press();
                if (wait) race.game.run(0.8f);
            }
            // After a failure the process ends normally instead of being killed. The caller then
            // does not get -SIGKILL, and the failure is not hidden behind the expected death.
            if (!c.killed || testing::Test::HasFailure()) return;
            LocalDB::save();
            raise(SIGKILL);
        };
        if (c.killed)
            EXPECT_EQ(killedInNewProcess(play), -SIGKILL);
        else
            inNewProcess(play);
        // A fresh start from the same store shows what was really kept. The check for more than
        // zero comes first because with no coins at all the product below would be 0 == 0 and
        // prove nothing.
        inNewProcess([&] {
            GameRun game({.store = store});
            game.run(2);
            EXPECT_GT(LocalDB::gold, 0);
            EXPECT_EQ(LocalDB::gold, static_cast<float>(c.times * Settings::getInt("testCoins")));
            EXPECT_EQ(LocalDB::getEventScore("E9172_spring"), 5);
        });
    }
}

// In the first half the process dies right after the line is crossed, before a result exists, and
// the next start must find the pot of 2400 for place 1 and nothing for place 2. The second half
// lets the window come up and checks that the same 2400 is shown and is paid once, not added to
// what was booked at the line.
TEST(EventResult, ThePotIsThePlayersBeforeItShows) {
    for (const int place : {1, 2}) {
        const std::string store = newStore();
        EXPECT_EQ(killedInNewProcess([&] {
                      EventRace race({.store = store, .scene = "Garage"});
                      XGlobal::casinoInfo = std::make_shared<XGlobal::CasinoInfo>();
                      XGlobal::casinoInfo->allBetMoney = 2400;
                      XGlobal::casinoInfo->playerBetMoney = 1200;
                      race.cross(place, EventRace::rival(58000), XGlobal::EventType::Casino);
                      // If a result were already there, the kill would come too late to show that
                      // the pot is booked by the crossing itself.
                      EXPECT_FALSE(race.window().result) << "killed at the line";
                      if (!testing::Test::HasFailure()) raise(SIGKILL);
                  }),
                  -SIGKILL);
        inNewProcess([&] {
            GameRun game({.store = store});
            game.run(2);
            EXPECT_EQ(LocalDB::gold, place == 1 ? 2400 : 0);
        });
    }
    EventRace race;
    XGlobal::casinoInfo = std::make_shared<XGlobal::CasinoInfo>();
    XGlobal::casinoInfo->allBetMoney = 2400;
    race.finish(1, EventRace::rival(58000), XGlobal::EventType::Casino);
    race.wait([&] { return isFocused(race.game, "BtnNext"); });
    EXPECT_EQ(textOf(race.game, "Result/CasinoReward/Num"), "+2,400");
    EXPECT_FALSE(race.game.isShown(panel + "Ways/BtnRestart")) << "nobody races twice for one stake";
    EXPECT_EQ(race.game.layoutFaults(), GameRun::Faults{});
    race.game.press(Key::Enter);
    race.toGarage();
    EXPECT_EQ(LocalDB::gold, 2400);
}

// After a win the same run would pay its points over and over. A car that was lent for the race goes back.
TEST(EventResult, RaceAgainIsOfferedAfterADefeatInOnesOwnCar) {
    // Three runs: a win in the own car, a defeat in the own car, a defeat in a lent one. Only the
    // second may show the ways to restart and upgrade. Each has its own process because the lent
    // car and the race live in global state.
    for (auto [place, own] : {std::pair{1, true}, {2, true}, {2, false}})
        inNewProcess([place = place, own = own] {
            EventRace race;
            if (!own) {
                LocalDB::updateCarCanFreePlayState(XGlobal::getCarNameByIdx(1), true);
                XGlobal::lendCar(1);
            }
            race.finish(place, EventRace::rival(58000));
            race.game.run(4);
            race.game.press(Key::Enter); // the coins
            // The button exists from the start but becomes usable later, so both its visibility
            // and its interactable flag are awaited before the other ways are looked at.
            SceneObject& next = *race.window().nextBtn;
            ASSERT_TRUE(race.wait([&] { return next.isActive() && next.get<Button>()->interactable; }));
            for (const char* way : {"BtnRestart", "UpgradeBtn"})
                EXPECT_EQ(race.game.isShown(panel + "Ways/" + way), place == 2 && own) << way;
        });
}

TEST(EventResult, AHastyEnterClaimsAndGoesOn) {
    EventRace race;
    race.logIn();
    VornSdk::use(R"({"rewardVideos": true})");
    race.finish(2, EventRace::rival(58000));
    XGlobal::spin_lottery_config = true;
    race.wait([&] { return isFocused(race.game, "Payout/BtnNext"); });
    bool offered = false;
    // Up to 100 presses, 0.2 seconds apart, until the window is gone. The wheel must have been on
    // offer at some time, or its staying closed would say nothing.
    for (int i = 0; i < 100 && GameUI::instance; ++i) { // several times a second
        if (race.game.isShown(panel + "Ways/GoSpinLottery")) offered = true;
        race.game.press(Key::Enter);
        // The condition is never true, so this is a plain pause that keeps the game running for
        // 0.2 seconds.
        race.wait([] { return false; }, 0.2f);
        ASSERT_FALSE(race.game.isShown("GameUI/SpinLotteryDlg")) << "nobody asked for the wheel";
    }
    EXPECT_TRUE(offered);
    race.toGarage();
}

TEST(EventResult, CoinsFollowStyleAndTheRivalsCar) {
    EventRace race;
    XGlobal::opponentPlayer = EventRace::rival(58000);
    RaceDeeds deeds;
    deeds.place = 2;
    deeds.time = 60;
    deeds.flyTime = 2.25f;
    deeds.knockDowns = 2;
    deeds.flatSpins = 1;
    deeds.perfectNitros = 3;
    const EventResult lost(deeds);
    // In the order of the deeds above: 11 for the flight, 40 for two knock-downs, 50 for the flat
    // spin and 30 for three nitros, 131 together. A defeat brings just this sum.
    const int style = 11 + 40 + 50 + 30;
    EXPECT_EQ(lost.totalCoinsNum, style);
    const float own = XUser::instance->GetCarData(0).Performance(), theirs = XGlobal::calcCarPerformance(1, 0, 0, 0, 0, false);
    // The mean of both cars is cut to a whole number before a fifth of the own figure is added,
    // and the sum is cut again. With 201 and 204 the mean 202.5 becomes 202, and 40.2 + 202 gives
    // 242. Rounding in another order can miss by one coin.
    const int forWin = static_cast<int>(own * 0.2f + static_cast<float>(static_cast<int>((own + theirs) / 2)));
    EXPECT_EQ(lost.getEventReward(true, false), forWin + style);
    // The second flag raises the part for the win by a tenth and leaves style alone. With a win
    // part of 242 that is 266.2 + 131, cut to 397.
    EXPECT_EQ(lost.getEventReward(true, true), static_cast<int>(static_cast<float>(forWin) * 1.1f + static_cast<float>(style)));

    // The time beside the own one never contradicts the place.
    float time = 58;
    // The own time is 60 and the place is 2, so a rival's time of 58 fits and stays. With 0 there
    // is no time to show, and raceDatas() writes one into the variable that still lies before the
    // own 60.
    EXPECT_EQ(lost.raceDatas(time)[0].time, "00:58:00");
    time = 0;
    lost.raceDatas(time);
    EXPECT_GT(time, 53);
    EXPECT_LT(time, 59);
}

// The own record may still be that of a betting duel, whose scores are cars' power, or of a season that ended during the race.
TEST(EventResult, PointsStayInTheirOwnEvent) {
    EventRace race;
    auto seasons = XGameConfigs::instance->battlePassEventDataConfig;
    // Summer is a copy of spring under another tag. Its finish in 2020 has long passed, which
    // leaves spring as the running season; the later parseEventData() call turns the two around.
    seasons.push_back(seasons.front());
    seasons.back().eventInfo.eventTag = "summer";
    XGameConfigs::instance->battlePassEventDataConfig = seasons;
    XGlobal::parseEventData(R"({"BattlePass": {"FinishTime_summer": "2020-1-2"}})");
    // Sets the global state of a season race against the computer and returns deeds of the given
    // place. Since it reads battlePassEvent anew, a later call belongs to whatever season is
    // chosen by then.
    auto won = [](int place) {
        XGlobal::eventRacing = true;
        XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
        XGlobal::opponentPlayer = XGlobal::dummyAIParsePlayer_New;
        XGlobal::curCfgMatch = &XGameConfigs::instance->battlePassEvent->eventMatches[1];
        RaceDeeds deeds;
        deeds.place = place;
        deeds.time = 60;
        return deeds;
    };
    auto me = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("player1"), 0, true, false);
    XGlobal::myselfPlayer = me;
    me->eventTable = ZubEventTable::createEventTableByUid("player1", "E9172_casino");
    // The player's record holds 600 points and a run, but for the casino event. A season race must
    // treat both as absent: even a second place uploads, and the season's score reads 0 instead of
    // 600.
    me->eventTable->score = 600;
    me->eventTable->trackFile = "http://there#zub0";
    EXPECT_TRUE(EventResult(won(2)).uploads) << "the season has no run of his yet";
    EXPECT_EQ(me->curEventScore(), 0);

    // These deeds are taken while spring runs and booked after the change to summer. The 5 points
    // must therefore still land in spring, while deeds made after the change start summer at 5.
    const RaceDeeds deeds = won(1);
    const auto computer = XGlobal::opponentPlayer;
    XGlobal::parseEventData(R"({"BattlePass": {}})"); // with each answer about the time
    EXPECT_TRUE(XGlobal::isDummyParsePlayer(computer)) << "who was chosen is still known";
    XGlobal::parseEventData(R"({"BattlePass": {"FinishTime_spring": "2020-1-2", "FinishTime_summer": "2099-1-1"}})");
    ASSERT_EQ(XGlobal::seasonTag(), "E9172_summer");
    EventResult last(deeds);
    last.book();
    EXPECT_EQ(LocalDB::getEventScore("E9172_spring"), 5);
    EXPECT_EQ(me->event().dataTag, "E9172_spring") << "it goes to the old season's list";
    EXPECT_EQ(EventResult(won(1)).score(), 5) << "the new one begins";
    EXPECT_EQ(me->curEventScore(), 0);
}

// --- with a server

TEST(EventResult, AWinnersRunIsThereForOthers) {
    EventRace race;
    race.logIn();
    PlayerRecord::Instance->playerRecordData = "zub#";
    // The squares make the pieces differ from one another, so the record is long and not just one
    // repeated line when it is packed for the upload.
    for (int i = 0; i < 3000; ++i) PlayerRecord::Instance->playerRecordData += std::to_string(i * i) + ",1,2,3,4,5,6,0,2,7,80:";
    race.finish(1, EventRace::rival(58000));
    PlayerRecord::Instance->playerRecordData.clear(); // as some time after the race
    EventRatingDlg& window = race.window();
    EXPECT_EQ(race.game.layoutFaults(), GameRun::Faults{});
    ASSERT_TRUE(race.wait([&] { return isFocused(race.game, "Payout/BtnNext"); }));
    EXPECT_EQ(race.game.layoutFaults(), GameRun::Faults{});
    EXPECT_TRUE(race.game.isShown(panel + "Result/BestTime/New"));
    EXPECT_EQ(LocalDB::getEventBestMillisecond("E9172_spring1"), 60000);
    // The rival's record is 58 seconds and the winner needed 60, so the time shown beside the
    // winner must begin with "01:" to agree with the place.
    const std::string beaten = "Result/Player2/Lab-Time", time = textOf(race.game, beaten);
    EXPECT_EQ(time.substr(0, 3), "01:") << time;
    // Five more seconds of race time must not move the rival's shown time: it is settled once,
    // when the result is made.
    PlayerRecord::Instance->totalRunTime += 5; // his ghost is still on its way
    race.game.run(0.1f);
    EXPECT_EQ(textOf(race.game, beaten), time);
    race.game.press(Key::Enter);
    ASSERT_TRUE(race.wait([&] { return isFocused(race.game, "BtnNext") && window.standings->dataDownloaded; }));
    race.wait([] { return false; }, 3); // the row has flown to its place
    EXPECT_EQ(textOf(race.game, "League/Level"), "01") << "five points are the first step";
    EXPECT_EQ(race.game.layoutFaults(), GameRun::Faults{});

    const auto& rows = window.standings->rankDataList;
    ASSERT_GT(rows.size(), 3u);
    ASSERT_TRUE(window.myselfItem);
    auto* own = window.myselfItem->get<RatePosItem>();
    EXPECT_EQ(own->playerNameTxt->text, XGlobal::getPlayerName());
    EXPECT_EQ(own->rankNumTxt->text, std::to_string(window.standings->myRankIdx));
    EXPECT_TRUE(own->Select->isActive());
    EXPECT_EQ(own->starNumTxt->text, "1");
    // The link is noted after the upload, which may end later than the standings arrive, so it is
    // awaited here.
    EXPECT_TRUE(race.wait([] { return XGlobal::myselfPlayer->event().trackFile.ends_with("#zub1"); }));
    const std::string link = XGlobal::myselfPlayer->event().trackFile;
    // The part from '#' on is a mark of the game and not of the address, so it is cut off before
    // the file is fetched.
    WebRequest run = WebRequest::get(link.substr(0, link.find('#')));
    run.send();
    EXPECT_TRUE(race.wait([&] { return run.done(); }));
    ASSERT_TRUE(PlayerRecord::getDecompressedTrackData(run.body()));
    // The record had 3000 pieces of at least 23 characters, 69000 or more. Above 50000 it has come
    // back unpacked and not as a stub.
    EXPECT_GT(PlayerRecord::getDecompressedTrackData(run.body())->size(), 50000u);
    race.game.press(Key::Enter);
    race.toGarage();
}

// The car is unlocked and chosen before the race ends, so the score that goes to the server is
// that of car 5. In a betting duel the score is the car's performance cut to a whole number, not
// points.
TEST(EventResult, ADuelRanksCarsByTheFigureThatOpponentsAreLookedForBy) {
    EventRace race;
    race.logIn();
    const int car = 5;
    LocalDB::updateCarUnlocked(car, XGlobal::getCarNameByIdx(car), true, false);
    LocalDB::updateCurCarIdx(car);
    race.finish(1, EventRace::rival(58000), XGlobal::EventType::Casino);
    const EventStandings& standings = *race.window().standings;
    ASSERT_TRUE(race.wait([&] { return standings.dataDownloaded; }));
    const auto me = standings.getRankPlayerData(standings.myselfItemIdx);
    ASSERT_TRUE(me);
    EXPECT_EQ(me->curEventScore(), static_cast<int>(XUser::instance->GetCarData(car).Performance()));
}

// Nobody waits long for a bad server, and no coin depends on it.
TEST(EventResult, ABadServerHoldsNobody) {
    using Fault = FaultyBackend::Fault;
    struct Case {
        const char* what;
        Fault fault;
        bool arrives = false; // the run, all the same
    };
    // The first four faults keep the run from arriving in any form worth waiting for. "Slow" only
    // delays the answers by half a second, so there the upload must succeed as well.
    for (const Case& c :
         {Case{"silent", {.kind = Fault::Silent}}, Case{"cut", {.kind = Fault::Cuts}}, Case{"closes", {.kind = Fault::Closes}},
          Case{"nonsense", {.body = "<html>"}}, Case{"slow", {.delay = 0.5}, true}})
        inNewProcess([&] {
            SCOPED_TRACE(c.what);
            EventRace race;
            race.logIn();
            // The login's own requests must be over before the faults begin, or the case would be
            // about a failed login instead of a failed result.
            race.wait([] { return RequestSlot::inFlight() == 0; });
            PlayerRecord::Instance->playerRecordData = "zub#" + std::string(5000, '1');
            for (int i = 0; i < 2000; ++i) PlayerRecord::Instance->playerRecordData += std::to_string(i * i) + ":";
            race.server->fail("/Game*", c.fault);
            race.finish(1, EventRace::rival(58000));
            const int coins = race.window().result->totalCoinsNum;
            // The limits are the point here: 5 seconds until the payout shows and 7 until the way
            // on has the focus, whatever the server does.
            ASSERT_TRUE(race.wait([&] { return race.game.isShown(panel + "Payout"); }, 5));
            race.game.tap(panel + "Payout/BtnNext");
            EXPECT_TRUE(race.wait([&] { return isFocused(race.game, "BtnNext"); }, 7));
            race.game.tap(panel + "BtnNext");
            race.toGarage();
            EXPECT_EQ(LocalDB::gold, static_cast<float>(coins));
            EXPECT_EQ(LocalDB::getEventScore("E9172_spring"), 5);
            // For the cases that do not arrive the first half is already true and the long wait is
            // skipped.
            EXPECT_TRUE(!c.arrives || race.wait([] { return XGlobal::myselfPlayer->event().trackFile.ends_with("#zub1"); }, 100));
        });
}

// With a run already on record and 12 points, a second place has nothing to add: no request to set
// the ranking goes out, the score stays at 12, and the best time stays at -1, which stands for
// none. The standings still have to load, since they are only read.
TEST(EventResult, ALossAgainstAPlayerLeavesTheRecordAlone) {
    EventRace race;
    race.logIn();
    race.wait([] { return RequestSlot::inFlight() == 0; });
    XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
    XGlobal::myselfPlayer->changeEvent()->trackFile = "http://there#zub1";
    LocalDB::updateEventScore("E9172_spring", 12);
    race.finish(2, EventRace::rival(58000));
    const EventStandings& standings = *race.window().standings;
    EXPECT_TRUE(race.wait([&] { return standings.dataDownloaded; }));
    EXPECT_EQ(race.server->requests("/Gameappdata/setRankList"), 0);
    EXPECT_EQ(LocalDB::getEventScore("E9172_spring"), 12);
    EXPECT_EQ(LocalDB::getEventBestMillisecond("E9172_spring1"), -1);
    EXPECT_EQ(textOf(race.game, "RaceRank"), "2nd");
}

TEST(EventDayRewards, EachOnceADay) {
    EventRace race;
    // Four races before and the one that finishes below make five today. That opens the first two
    // rewards but not the third, which takes nine.
    LocalDB::updateEventDayPlayCount(4);
    race.finish(2, EventRace::rival(58000));
    race.game.run(3);
    const float before = LocalDB::gold;
    EXPECT_EQ(textOf(race.game, "Today/Text"), "Tap icon to claim rewards.");
    auto& rewards = *race.window().dayRewards;
    race.game.tap(panel + "Today/BgReward_1");
    EXPECT_TRUE(race.game.isShown("GameUI/EventRatingDlg/Rewards/ClaimReward"));
    // The tap has already claimed reward 0, so asking again must refuse and leave the gold at 300
    // more than before. Closing the window with Escape must not pay either.
    EXPECT_FALSE(rewards.claim(0));
    EXPECT_EQ(LocalDB::gold, before + 300);
    race.game.press(Key::Escape);
    EXPECT_FALSE(race.game.isShown("GameUI/EventRatingDlg/Rewards/ClaimReward"));
    EXPECT_EQ(LocalDB::gold, before + 300);
    EXPECT_TRUE(rewards.claim(1));
    EXPECT_FALSE(rewards.claim(2)) << "after nine races";
    // Nine races are needed and five are driven, so the text names the four that are left.
    EXPECT_EQ(textOf(race.game, "Today/Text"), "Claim rewards after participating in race 4 times.");
}

} // namespace
