// Two players in one house: two games with stores of their own, and one server.

#include <gtest/gtest.h>

#include <algorithm>

#include "backend/Backend.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "engine/Device.h"
#include "engine/io/Http.h"
#include "engine/io/Json.h"
#include "engine/ui/Ui.h"
#include "events/duels/UIEventBattle.h"
#include "online/ParsePlayer.h"
#include "online/ZubCloud.h"
#include "testkit/Answers.h"
#include "testkit/Garage.h"
#include "testkit/Paths.h"
#include "ui/UIManager.h"

namespace {

// Lets games in separate processes meet at one server. House starts the server and hands out its
// address, and Player sets up a game with a home folder of its own and logs in. What one player
// learns of another goes through the server: records, scores and uploaded runs. The first player
// must therefore have finished saving before the second looks. kList is the season's ranking list
// and also the key of its event records.
const std::string kRun(50000, 'r'), kSeason = "spring", kList = "E9172_spring";

// The server runs in a process of its own: a process with threads must not be split in two.
struct House {
    // Stands before `server` because members are made in this order and the server's process uses
    // the path at once.
    std::string records = newStore();
    OtherProcess server{[&](const std::function<void(std::string)>& say) {
        Backend backend({.records = records, .data = dataFolder() + "/Backend", .tokenWord = tokenWord()});
        say(backend.url());
    }};
    std::string address() { return server.hear(); }
};

struct Player {
    GameRun game;
    // The game's configs get a pointer to this member, so a Player must stay where it was made and
    // outlive its game's use of the season.
    XGameConfigs::BattlePassEvent season;

    Player(const std::string& server, const std::string& home, bool inGarage = false)
        : game{{.scene = inGarage ? "SplashScene" : ""}} {
        // Comes before the id is kept and the data is loaded. The home is what makes two games the
        // same person or two: Anna's later game passes the same folder again.
        setenv("XDG_STATE_HOME", home.c_str(), 1);
        Device::keepIdForUser();
        if (inGarage)
            waitForGarage(game);
        else {
            // Without a garage no scene sets these up, so the services, the configs and the local
            // data are made by hand. This is quicker, and enough for a test that opens no window.
            VornSdk::Init();
            SceneObject::create("Configs")->add<XGameConfigs>();
            LocalDB::init();
        }
        season.eventInfo.eventTag = kSeason;
        XGameConfigs::instance->battlePassEvent = &season;
        XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
        // The address must be in place before the login, which asks that server.
        Servers::common = server;
        XGlobal::loginZubCloud();
        EXPECT_TRUE(wait([] { return XGlobal::myselfPlayer != nullptr; }));
    }
    bool wait(const std::function<bool()>& condition) { return game.await(condition, 0.005f); }
    // Sends one request and returns the text of its answer, running the game meanwhile.
    std::string ask(const std::function<void(TextAction)>& send) { return answerTo(game, send); }
};

TEST(TwoGames, RankTheirPlayersAndRaceEachOthersRuns) {
    House house;
    const std::string address = house.address(), annasHome = newStore(), bertsHome = newStore();

    inNewProcess([&] {
        Player anna(address, annasHome);
        LocalDB::updatePlayerChangedName("Anna");
        XGlobal::initMyFbData(true);
        const auto me = XGlobal::myselfPlayer;
        ZubEventTable* record = me->changeEvent();
        ASSERT_TRUE(record);
        record->carName = "Golf", record->time = 61000, record->score = 5000;
        anna.ask([&](TextAction done) { ZubCloud::Instance().SubmitScoreAES(done, me->uid(), kList, 5000, 100000); });
        bool saved = false;
        me->saveAllEventInfo([&](int) { saved = true; }, kSeason, 0);
        ASSERT_TRUE(anna.wait([&] { return saved; }));
        me->saveUserTrackFile(kRun, kSeason, 0);
        // The link is there only when the upload has been answered.
        EXPECT_TRUE(anna.wait([&] { return !me->event().trackFile.empty(); }));
        anna.game.run(1); // the link goes into the record
        // This process ends with the block, and requests still under way would be lost with it.
        // Bert would then find no link.
        anna.wait([] { return RequestSlot::inFlight() == 0; });
    });
    inNewProcess([&] {
        Player bert(address, bertsHome);
        const std::string own = LocalDB::uniqueCloudUid;
        const auto ranks = ZubUserTable::createUserTableListByRankScore(bert.ask([&](TextAction done) {
            ZubCloud::Instance().RequestPageRankListAES(done, own, kList, ZubCloud::RankOrder::Desc, 1, 20);
        }));
        ASSERT_EQ(ranks.size(), 20u);
        // In descending order Anna's 5000 stands first among the twenty of the page.
        EXPECT_EQ(ranks[0]->rankScore, 5000);
        const auto runs = ZubEventTable::createEventTableList(
            kList, bert.ask([&](TextAction done) { ZubCloud::Instance().RequestAllJsonDataAES(done, ranks[0]->uid, kList); }));
        ASSERT_EQ(runs.size(), 1u);
        EXPECT_EQ(runs[0]->carName, "Golf");
        const std::string link = runs[0]->trackFile;
        // The part from "#" on tells which match the run belongs to, here 0. It is no part of the
        // address, so it is cut off before the run is fetched.
        ASSERT_TRUE(link.ends_with("#zub0")) << link;
        WebRequest run = WebRequest::get(link.substr(0, link.rfind('#')));
        run.send();
        EXPECT_TRUE(bert.wait([&] { return run.done(); }));
        EXPECT_EQ(run.body(), kRun);
    });
    // Anna has lost her store, or plays with another one: the server knows her again. Who plays beside her is somebody else.
    OtherProcess again([&](const std::function<void(std::string)>& say) {
        Player anna(address, annasHome);
        // Score and name come back from the server some time after the login, so both are awaited
        // before they are reported.
        anna.wait([] { return LocalDB::getEventScore(kList) > 0 && LocalDB::playerChangedName == "Anna"; });
        say(LocalDB::uniqueCloudUid + ' ' + LocalDB::playerChangedName + ' ' + std::to_string(LocalDB::getEventScore(kList)));
    });
    const std::string back = again.hear();
    EXPECT_TRUE(back.ends_with(" Anna 5000")) << back;
    inNewProcess([&] {
        Player beside(address, annasHome);
        // `again` still exists here, so Anna's game holds the home while a second one starts from
        // it. This one must get another uid.
        EXPECT_FALSE(back.starts_with(LocalDB::uniqueCloudUid + ' '));
    });
}

// Anna has beaten Bert, and drives among those near his place.
TEST(TwoGames, WhoWasBeatenFindsHisRevenge) {
    House house;
    const std::string address = house.address(), annasHome = newStore(), bertsHome = newStore();
    OtherProcess annasGame([&](const std::function<void(std::string)>& say) {
        Player anna(address, annasHome);
        const auto me = XGlobal::myselfPlayer;
        me->userTable->name = "Anna";
        ZubEventTable* record = me->changeEvent();
        record->carName = "Golf", record->score = 1;
        // Counts two answers. Together with the score, which ask() waits for, and the link of the
        // run, they make the record that Bert needs.
        int saved = 0;
        me->saveAllUserInfo([&] { ++saved; });
        me->saveAllEventInfo([&](int) { ++saved; }, kSeason, 0);
        anna.ask([&](TextAction done) { ZubCloud::Instance().SubmitScoreAES(done, me->uid(), kList, 1, 100000); });
        me->saveUserTrackFile(kRun, kSeason, 0);
        anna.wait([&] { return saved == 2 && !me->event().trackFile.empty(); });
        anna.game.run(1); // the link goes into the record
        anna.wait([] { return RequestSlot::inFlight() == 0; });
        say(me->uid());
    });
    // Also the signal that Anna's data has been saved; Bert's game starts only after it.
    const std::string annasUid = annasGame.hear();
    inNewProcess([&] {
        // This player needs the real garage, because he opens a window and taps in it.
        Player bert(address, bertsHome, true);
        bert.season.eventMatches = {*XGlobal::careerMatch(0, 0)};
        XGlobal::myselfPlayer->revengeList(); // makes the record
        // Done by hand here: this test is about finding the rival, not about how the server notes
        // a defeat.
        XGlobal::myselfPlayer->addRevengePlayer(annasUid);
        bool saved = false;
        XGlobal::myselfPlayer->saveRevengeInfo([&] { saved = true; }, kSeason);
        // The list must be on the server before the window opens and asks for rivals.
        ASSERT_TRUE(bert.wait([&] { return saved; }));

        UIManager::Instance()->ShowUI(UIScreen::EventBattle);
        // The cast to a reference throws if the window is of another type, so no null check is
        // needed.
        const auto& screen = dynamic_cast<UIEventBattle&>(*UIManager::Instance()->GetUI("EventBattle"));
        ASSERT_TRUE(bert.wait([&] { return screen.opponentEventPlayer != nullptr; }));
        EXPECT_TRUE(std::ranges::count(screen.challengePlayerList, annasUid, [](const auto& player) { return player->uid(); }));
        bert.game.tap("EventBattle/Body/Tabs/RevengeTab/Revenge");
        ASSERT_TRUE(bert.wait([&] { return screen.opponentEventPlayer != nullptr; }));
        EXPECT_EQ(bert.game.find("EventBattle/Body/Opponent/Name")->get<Text>()->text, "Anna");
        EXPECT_TRUE(screen.opponentUserPlayer->isRevenge);
    });
}

} // namespace
