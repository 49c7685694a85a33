// Opponents for the betting duel, out of the records of a real server.

#include <gtest/gtest.h>

#include "backend/Backend.h"
#include "events/CasinoSearch.h"
#include "online/Online.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"

namespace {

constexpr const char* kKey = "E9172_casinoT";

struct Rivals : Online {
    Backend backend{{.records = newStore(), .tokenWord = "gravel", .testing = true}};
    CasinoSearch search;
    std::optional<std::string> found; // names

    Rivals() {
        VornSdk::Init();
        Servers::common = backend.url();
        XGlobal::loginZubCloud();
        EXPECT_TRUE(wait([] { return XGlobal::myselfPlayer != nullptr; }, 10));
        XGlobal::casinoMatchList.resize(1);
        XGlobal::casinoMatchList[0].newRankTag = "casinoT";
        XGlobal::eventType = XGlobal::EventType::Casino;
    }
    std::string ask(const std::function<void(TextAction)>& send) {
        std::optional<std::string> answer;
        send([&](const std::string& text) { answer = text; });
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        return answer.value_or("");
    }
    // Another player has driven this match in a car of that power.
    void drive(const std::string& name, int power, const std::string& run) {
        const std::string device = std::exchange(LocalDB::deviceCloudUid, "device-of-" + name);
        ZubCloud& cloud = ZubCloud::Instance();
        const std::string uid =
            json::textOf(reply::data(ask([&](TextAction done) { cloud.UserLoginAES(done, ZubCloud::PlatFormType::none, ""); })));
        const Json profile = {{"name", name}},
                   record = {{"dataTag", kKey},     {"carName", "x"}, {"accLv", "1"},
                             {"curEvtMchIdx", "0"}, {"score", "1"},   {"trackFile0", run.empty() ? run : backend.url(run)}};
        ask([&](TextAction done) { cloud.UploadJsonDataAES(done, uid, "U9172_", json::write(profile), 10000); });
        ask([&](TextAction done) { cloud.UploadJsonDataAES(done, uid, kKey, json::write(record), 10000); });
        ask([&](TextAction done) { cloud.SubmitScoreAES(done, uid, kKey, power, 10000); });
        LocalDB::deviceCloudUid = device;
    }
    void begin(int least, int most) {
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
    drive("Weak", 100, "/files/a#zub0");
    drive("Equal", 200, "/files/b#zub0");
    drive("NoRun", 205, "");
    drive("Near", 210, "/files/c#zub0");
    begin(190, 220);
    ASSERT_TRUE(wait([&] { return found.has_value(); }));
    EXPECT_EQ(*found, "Equal Near ");
    search.step(20);
    begin(300, 400);
    ASSERT_TRUE(wait([&] { return found.has_value(); }));
    EXPECT_EQ(*found, "");
}

TEST_F(Rivals, SilenceEndsWithTheTimeOutAndAStoppedSearchHearsNothing) {
    drive("Equal", 200, "/files/b#zub0");
    begin(190, 220);
    search.stop();
    wait([frames = 0]() mutable { return ++frames > 300; });
    search.step(20);
    EXPECT_FALSE(found);
    backend.fail("*", {.kind = Backend::Fault::Silent});
    begin(190, 220);
    search.step(12);
    EXPECT_FALSE(found);
    search.step(1);
    ASSERT_TRUE(found);
    EXPECT_EQ(*found, "");
}

} // namespace
