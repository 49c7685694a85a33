// A new player on a fresh machine with nothing set up: the game brings its own server.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "app/LocalServer.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "engine/WallClock.h"
#include "engine/io/Http.h"
#include "online/ParsePlayer.h"
#include "testkit/GameRun.h"

namespace {

// Plays against the server that the game starts for itself when asked with `.server = true`. Once
// it stands, its address is in Servers::common, and without it that stays empty. Answers arrive
// while the game runs, so the tests send a request, wait for its callback or a visible effect, and
// only then compare.
TEST(LocalServer, TheEventsOpenThoughItTellsTheTimeBeforeTheSeasonIsKnown) {
    GameRun game({.server = true});
    ASSERT_TRUE(game.await([] { return !Servers::common.empty(); }, 0.00001f));
    LocalDB::signing = false; // as when the server stood before the first question
    ASSERT_TRUE(game.await([&] { return game.logged("RequestServerSecTime Complete"); }, 0.00001f));
    // The order is the point: the time has been answered while the season is still missing. With a
    // season here, the next check would prove nothing.
    ASSERT_FALSE(XGameConfigs::season());
    game.run(1.5f);
    EXPECT_TRUE(LocalDB::eventSyncSuccess);
}

TEST(LocalServer, GivesANewPlayerRivalsMailAndCodes) {
    GameRun game({.server = true});
    ASSERT_TRUE(game.await([] { return XGlobal::myselfPlayer && !XGlobal::mailDataList.empty(); }, 0.01f));
    EXPECT_GT(LocalDB::uniqueCloudUid.size(), 5u);
    ASSERT_EQ(XGlobal::mailDataList.size(), 1u);
    EXPECT_FALSE(XGlobal::mailDataList[0].goodsList.empty());

    int rank = 0;
    XGlobal::queryMyselfRankIdx("E9172_first", [&](int place) { rank = place; });
    // Places count from 1, so 0 can stand for "not answered yet".
    EXPECT_TRUE(game.await([&] { return rank != 0; }, 0.01f));
    EXPECT_EQ(rank, 61); // behind the others

    const int gold = LocalDB::gold;
    bool claimed = false;
    XGlobal::claimMail(XGlobal::mailDataList[0].mailId, [&](bool given) { claimed = given; });
    EXPECT_TRUE(game.await([&] { return claimed; }, 0.01f));
    EXPECT_EQ(LocalDB::gold, gold + 300);
    std::vector<XGlobal::CodeResult> results;
    // The second request goes out only after the first was answered, so the order of the results
    // is certain.
    for (std::size_t i = 1; i <= 2; ++i) {
        XGlobal::redeemCode("FIRSTGEAR", [&](XGlobal::CodeResult result) { results.push_back(result); });
        EXPECT_TRUE(game.await([&] { return results.size() == i; }, 0.01f));
    }
    EXPECT_EQ(results, (std::vector{XGlobal::CodeResult::Given, XGlobal::CodeResult::Used}));
    // 300 from the mail and 500 from the code; the second try added nothing.
    EXPECT_EQ(LocalDB::gold, gold + 800);
}

TEST(LocalServer, OffersTheContentBesideTheGame) {
    LocalServer::bundles = newStore();
    std::filesystem::create_directories(LocalServer::bundles + "/Android@v1");
    std::ofstream(LocalServer::bundles + "/Android@v1/car") << "a car";
    GameRun game({.server = true});
    ASSERT_TRUE(game.await([] { return !Servers::common.empty(); }, 0.00001f));
    WebRequest car = WebRequest::get(Servers::common + "/9172/Android@v1/car");
    car.send();
    EXPECT_TRUE(game.await([&] { return car.done(); }, 0.00001f));
    EXPECT_EQ(car.body(), "a car");
}

// Measurements compare whole careers.
TEST(LocalServer, GivesTheSameSeedTheSameGame) {
    // The story is made of the numbers of the frames in which the log grew, followed by the
    // player's uid. Two runs thus agree only if things happen in the same frames.
    const auto play = [](const std::function<void(std::string)>& say) {
        WallClock::set(1772618400);
        GameRun game({.seed = 7, .server = true, .repeats = true});
        std::string story;
        for (std::size_t frame = 0, lines = 0; frame < 600; ++frame) {
            game.frame();
            // std::exchange stores the new count and returns the old one, so the comparison tells
            // whether this frame logged something.
            if (std::exchange(lines, game.log().size()) != game.log().size()) story += std::to_string(frame) + ' ';
        }
        say(story + LocalDB::uniqueCloudUid);
    };
    // Processes of their own, so that neither run finds static state left by the other.
    OtherProcess one(play), other(play);
    const std::string story = one.hear();
    // Before the uid there are only digits and spaces, so " p" can come only from the uid. Two
    // runs without a login would otherwise be equal too.
    EXPECT_NE(story.find(" p"), story.npos) << "he is known to the server";
    EXPECT_EQ(story, other.hear());
}

// Whoever plays without one meets nobody and loses nothing.
TEST(LocalServer, StaysAwayUnlessTheGameAsksForIt) {
    GameRun game;
    game.run(5);
    EXPECT_EQ(Servers::common, "");
    EXPECT_FALSE(XGlobal::myselfPlayer);
}

} // namespace
