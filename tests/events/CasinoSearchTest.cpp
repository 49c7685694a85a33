// Opponents for the betting duel, out of the records of a real server.

#include <gtest/gtest.h>

#include "events/CasinoSearch.h"
#include "online/Online.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"
#include "testkit/Answers.h"
#include "testkit/FaultyBackend.h"

namespace {

// The list in which the search looks for rivals. It ends in the rank tag set in Rivals, and the
// two must agree or the added players are not found.
constexpr const char* kKey = "E9172_casinoT";

struct Rivals : Online {
    FaultyBackend backend{{.records = newStore(), .tokenWord = "gravel"}};
    CasinoSearch search;
    std::optional<std::string> found; // names

    Rivals() {
        VornSdk::Init();
        // The address has to be set before the login, which then goes to the local backend. The
        // login takes some frames, hence the wait for the player's own record.
        Servers::common = backend.url();
        XGlobal::loginZubCloud();
        EXPECT_TRUE(wait([] { return XGlobal::myselfPlayer != nullptr; }, 10));
        XGlobal::casinoMatchList.resize(1);
        XGlobal::casinoMatchList[0].newRankTag = "casinoT";
        XGlobal::eventType = XGlobal::EventType::Casino;
    }
    // Another player has driven this match in a car of that power.
    void drive(const std::string& name, int power, const std::string& run) {
        // The power is stored as the score of the list, by which rivals are chosen. An empty run
        // stays empty instead of becoming an address.
        const Json record = {{"carName", "x"},
                             {"accLv", "1"},
                             {"curEvtMchIdx", "0"},
                             {"score", "1"},
                             {"trackFile0", run.empty() ? run : backend.url(run)}};
        addPlayer(game, name, {.profile = {}, .record = record, .list = kKey, .score = power});
    }
    void begin(int least, int most) {
        // No value means that no answer has come yet, while an empty string means an answer
        // without rivals. The callback checks that it is heard once per search.
        found.reset();
        search.begin(
            least, most, [] {},
            [this](CasinoSearch::List players) {
                EXPECT_FALSE(found) << "heard twice";
                found.emplace();
                for (const auto& player : players) *found += player->user().name + " ";
            });
    }
};

TEST_F(Rivals, AreThoseOfTheRightPowerWithARun) {
    drive("Weak", 100, "/files/a#roads2#zub0");
    drive("Equal", 200, "/files/b#roads2#zub0");
    drive("NoRun", 205, "");
    drive("EarlierRoads", 206, "/files/old#zub0");
    drive("Near", 210, "/files/c#roads2#zub0");
    // Weak lies below 190, NoRun has nothing to race against, and EarlierRoads lacks the mark
    // roads2. That leaves Equal and Near.
    begin(190, 220);
    ASSERT_TRUE(wait([&] { return found.has_value(); }));
    EXPECT_EQ(*found, "Equal Near ");
    // Passes the time-out after the answer has come. A second call of the callback would fail
    // there.
    search.step(20);
    begin(300, 400);
    ASSERT_TRUE(wait([&] { return found.has_value(); }));
    EXPECT_EQ(*found, "");
}

TEST_F(Rivals, SilenceEndsWithTheTimeOutAndAStoppedSearchHearsNothing) {
    drive("Equal", 200, "/files/b#roads2#zub0");
    begin(190, 220);
    search.stop();
    // Lets 300 frames pass, so that an answer already on its way could still arrive.
    wait([frames = 0]() mutable { return ++frames > 300; });
    search.step(20);
    EXPECT_FALSE(found);
    backend.fail("*", {.kind = FaultyBackend::Fault::Silent});
    begin(190, 220);
    // The time-out lies between 12 and 13 seconds. It ends the search with an empty list instead
    // of leaving the player waiting.
    search.step(12);
    EXPECT_FALSE(found);
    search.step(1);
    ASSERT_TRUE(found);
    EXPECT_EQ(*found, "");
}

} // namespace
