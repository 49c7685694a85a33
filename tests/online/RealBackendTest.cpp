// What the game asks, against the server that it meets, and what is left of it when an answer is lost.

#include <gtest/gtest.h>

#include "online/LateServer.h"
#include "online/Online.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"
#include "online/ZubCloud.h"
#include "testkit/FaultyBackend.h"
#include "testkit/Paths.h"

namespace {

// The backend member is built before the constructor body runs, so its address can go into
// Servers::common. That has to happen before the login, which would otherwise ask another address.
// The waits use EXPECT, so a failed login is reported but the test body still runs.
struct RealBackend : Online {
    RealBackend() {
        VornSdk::Init();
        Servers::common = backend.url();
        XGlobal::loginZubCloud();
        EXPECT_TRUE(wait([] { return XGlobal::myselfPlayer != nullptr; }, 10));
        // Mail is listed and nothing is in flight any more, so a test that later waits for
        // inFlight() == 0 is waiting for its own requests.
        EXPECT_TRUE(wait([] { return !XGlobal::mailDataList.empty() && RequestSlot::inFlight() == 0; }, 10));
    }
    FaultyBackend backend{{.records = newStore(), .data = dataFolder() + "/Backend", .tokenWord = "gravel"}};
};

TEST_F(RealBackend, UnderstandsEveryOperation) {
    ZubCloud& cloud = ZubCloud::Instance();
    const std::string me = LocalDB::uniqueCloudUid, list = "E9172_a";
    const ZubCloud::RankList weekly{"a", ZubCloud::RankType::week, "52"};
    using Order = ZubCloud::RankOrder;
    // Each entry passes its done callback to one ZubCloud call. Entries that read stand after
    // those that write the same thing: "text back" after "text", "file's address" after "plain
    // file", and the weekly list is read before "leave" takes the player out of it. Keep that
    // order when adding entries.
    const std::pair<const char*, std::function<void(TextAction)>> operations[] = {
        {"upload", [&](auto done) { cloud.UploadJsonDataAES(done, me, "U9172_", R"({"name":"Ann"})", 1000); }},
        {"score", [&](auto done) { cloud.SubmitScoreAES(done, me, list, 50, 1000); }},
        {"file", [&](auto done) { cloud.UploadUserFileAES(done, me, me + "a0", std::string(2000, '\0'), 1000); }},
        {"field", [&](auto done) { cloud.RequestJsonDataAES(done, me, "U9172_", "name"); }},
        {"fields", [&](auto done) { cloud.RequestAllJsonDataAES(done, me, "U9172_"); }},
        {"around", [&](auto done) { cloud.RequestRankListAroundUser(done, me, list, -1, 20, Order::Asc); }},
        {"page", [&](auto done) { cloud.RequestPageRankListAES(done, me, list, Order::Desc, 1, 20); }},
        {"friends",
         [&](auto done) {
             cloud.RequestFriendRankListAES(done, me, list, Order::Desc, "1,2", ZubCloud::PlatFormType::facebook);
         }},
        {"window", [&](auto done) { cloud.RequestRankListWithScoreAES(done, me, list, Order::Asc, 0, 1000, 20); }},
        {"own score", [&](auto done) { cloud.RequestUserScoreAES(done, me, list); }},
        {"own rank", [&](auto done) { cloud.RequestUserRankIdxAES(done, me, list); }},
        {"mail", [&](auto done) { cloud.RequestMail(me, 4, done); }},
        {"plain login", [&](auto done) { cloud.UserLogin(done, ZubCloud::PlatFormType::none, ""); }},
        {"text", [&](auto done) { cloud.UploadStringData(done, me, "note", "hello", 0); }},
        {"text back", [&](auto done) { cloud.RequestStringDataAES(done, me, "note"); }},
        {"score by tag", [&](auto done) { cloud.SubmitScoreLimitCount(done, me, weekly, 7, 10); }},
        {"own score by tag", [&](auto done) { cloud.RequestUserScoreAES(done, me, weekly); }},
        {"list by tag", [&](auto done) { cloud.RequestRankListAES(done, me, weekly, Order::Desc, 100); }},
        {"leave", [&](auto done) { cloud.DeleteRankUser(done, me, weekly); }},
        {"plain file", [&](auto done) { cloud.UploadUserFile(done, me, me + "a1", "run", 1000); }},
        {"file's address", [&](auto done) { cloud.RequestUserFileUrl(done, me, me + "a1"); }},
        {"file's size", [&](auto done) { cloud.RequestCDNFileSizeAES(done, backend.url() + "/files/" + me + "a1"); }},
        {"all mail", [&](auto done) { cloud.RequestMultiLangMail(me, 4, done); }},
        {"notices", [&](auto done) { cloud.RequestNotice(me, 4, done); }},
        {"campaigns", [&](auto done) { cloud.RequestActivity(me, 4, done); }},
        {"rewards", [&](auto done) { cloud.RequestRankRewardInfo(done, "a", 4, ZubCloud::RankType::day); }},
    };
    for (const auto& [name, send] : operations) {
        // The answer starts unset for each operation, so an empty reply can be told from none at
        // all: a call that never answers is printed as "-". The next operation is sent only after
        // this wait, and a failure does not stop the rest of the table.
        std::optional<std::string> answer;
        send([&](const std::string& text) { answer = text; });
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        EXPECT_TRUE(reply::succeeded(answer.value_or(""))) << name << ": " << answer.value_or("-");
    }
}

// Their games ask for it as this one does here.
TEST_F(RealBackend, OthersSeeWhatThePlayerChangesAlsoAfterATimeWithoutServer) {
    // Reads the record back from the server into a newly made table, so that values held locally
    // cannot stand in for what others would get. The result is name, avatar and brand, such as
    // "Ann 4 2".
    const auto seen = [&] {
        std::optional<std::string> answer;
        ZubCloud::Instance().RequestAllJsonDataAES([&](const std::string& text) { answer = text; }, LocalDB::uniqueCloudUid,
                                                   ZubUserTable::dataKey);
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        auto user = ZubUserTable::createUserTableByUid(LocalDB::uniqueCloudUid);
        user->updateUserData(answer.value_or(""));
        return user->name + " " + std::to_string(user->defAvatar) + " " + std::to_string(user->brandIdx);
    };
    LocalDB::updateDefAvatarIdx(4);
    LocalDB::updateBrandIdx(2);
    LocalDB::updatePlayerChangedName("Ann");
    // The update calls take no callback, so an empty set of running requests is the sign that the
    // uploads have ended.
    EXPECT_TRUE(wait([] { return RequestSlot::inFlight() == 0; }));
    EXPECT_EQ(seen(), "Ann 4 2");

    backend.fail("*", {.kind = FaultyBackend::Fault::Closes});
    LocalDB::updatePlayerChangedName("Bea");
    EXPECT_TRUE(wait([] { return RequestSlot::inFlight() == 0; }));
    backend.heal();
    // The server still has Ann, which proves that the change to Bea did not get through and that
    // healing the backend has not delivered it yet.
    EXPECT_EQ(seen(), "Ann 4 2");
    LocalDB::signing = false;
    lookForServer(); // as the windows of the events do
    // The upload comes some time after the server is found again, so the record is fetched
    // repeatedly until the new name shows. Each round is a full request with a wait of its own
    // inside the outer one.
    EXPECT_TRUE(wait([&] { return seen().starts_with("Bea"); }));
}

TEST_F(RealBackend, PointsThatTheServerHasLostGoUpAgain) {
    XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
    const std::string list = ZubEventTable::dataKey(XGameConfigs::seasonTag());
    // The 35 points are put into LocalDB alone. The server's list knows nothing of them, so the
    // sync has to notice the difference and submit them under the same key.
    LocalDB::updateEventScore(list, 35);
    XGlobal::myselfPlayer->syncEventTableScore({});
    // Counting the request is not enough, as it may still be unanswered. Waiting for the quiet as
    // well makes sure that the score is stored before it is read back.
    EXPECT_TRUE(wait([&] { return backend.requests("/Gameappdata/setRankList") == 1 && RequestSlot::inFlight() == 0; }));
    std::optional<std::string> answer;
    ZubCloud::Instance().RequestUserScoreAES([&](const std::string& text) { answer = text; }, LocalDB::uniqueCloudUid, list);
    EXPECT_TRUE(wait([&] { return answer.has_value(); }));
    EXPECT_EQ(reply::data(answer.value_or("")), 35);
}

TEST_F(RealBackend, ALostAnswerCostsNothingAndPaysNothingTwice) {
    const float before = LocalDB::gold;
    // The id is copied because the list may be filled anew by a later requestMailData. front()
    // needs at least one mail, which the fixture has waited for.
    const std::string mail = XGlobal::mailDataList.front().mailId;
    for (const char* path : {"/api/email/delEmailInfo", "/api/redcode/markRedCode"})
        backend.fail(path, {.kind = FaultyBackend::Fault::Closes, .lost = true});
    int answers = 0;
    // Both callbacks add 1 only for a refusal, the mail with given == false and the code with
    // NotMarked. A sum of 2 therefore means that neither was paid, and the gold must still be what
    // it was.
    XGlobal::claimMail(mail, [&](bool given) { answers += !given; });
    XGlobal::redeemCode("FIRSTGEAR", [&](XGlobal::CodeResult result) { answers += result == XGlobal::CodeResult::NotMarked; });
    EXPECT_TRUE(wait([&] { return answers == 2; }));
    EXPECT_EQ(LocalDB::gold, before);

    backend.heal();
    // The first round pays what was left open, 300 + 500 for mail and code together. The second
    // round expects the same total, so paying either of them again would show.
    for (int i = 0; i < 2; ++i) { // as each return to the garage and each login do
        bool listed = false;
        XGlobal::requestMailData([&] { listed = true; });
        XGlobal::settleDueCodes();
        EXPECT_TRUE(wait([&] { return listed && RequestSlot::inFlight() == 0; }));
        // Gives a payment that comes late the time to show before the gold is compared.
        game.run(0.1f);
        EXPECT_EQ(LocalDB::gold, before + 300 + 500);
    }
}

} // namespace
