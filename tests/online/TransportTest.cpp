/*
 * Checks the request layer against a test server that can fail, stall or break off. The requests
 * share a small number of places, and their callbacks run while wait or game.run drives the game.
 * A failure reaches the callback of MakeRequest as an empty text, so a caller cannot tell it from
 * an empty answer.
 */
#include <gmock/gmock.h>

#include "core/services/PimCloudNew.h"
#include "core/services/ZubHttpHelper.h"
#include "online/Online.h"
#include "online/ZubCloud.h"

namespace {

struct Transport : Online {
    // Notes each answer as "path=text", so nothing after the sign means an empty or failed answer.
    void ask(const std::string& path, int seconds = 10) {
        ZubHttpHelper::Instance()->MakeRequest(
            server.url(path), [this, path](const std::string& text) { heard.push_back(path + "=" + text); }, {{"a", "b"}}, {},
            seconds);
    }
    std::vector<std::string> heard;
};

TEST_F(Transport, OnlyAGoodAnswerIsHeardAndEveryoneHearsOnce) {
    using Fault = TestServer::Fault;
    // Of the seven only "/good" brings text. The 1000 bytes of "/cut" are dropped rather than
    // passed on in part, the 2 MiB of "/long" are more than is accepted, and "/silent" ends by the
    // timeout of one second.
    const std::pair<const char*, TestServer::Reply> answers[] = {{"/good", {.body = "text"}},
                                                                 {"/empty", {}},
                                                                 {"/broken", {.code = 500, .body = "sorry"}},
                                                                 {"/closed", {.fault = Fault::Closes}},
                                                                 {"/cut", {.body = std::string(1000, 'x'), .fault = Fault::Cuts}},
                                                                 {"/long", {.body = std::string(2 << 20, 'x')}},
                                                                 {"/silent", {.fault = Fault::Silent}}};
    for (const auto& [path, reply] : answers) {
        server.on(path, reply);
        ask(path, 1);
    }
    EXPECT_TRUE(wait([&] { return heard.size() == std::size(answers); }));
    EXPECT_THAT(heard,
                testing::UnorderedElementsAre("/good=text", "/empty=", "/broken=", "/closed=", "/cut=", "/long=", "/silent="));
    EXPECT_EQ(RequestSlot::inFlight(), 0);
    EXPECT_LE(server.mostAtOnce(), 4);
}

TEST_F(Transport, ABackendThatIsDownAndAMissingOneAnswerAtOnce) {
    XGlobal::serverCrashed = true;
    ask("/good");
    // There is no wait before this check: the callback must have run before MakeRequest returned.
    EXPECT_THAT(heard, testing::ElementsAre("/good="));
    XGlobal::serverCrashed = false;
    Servers::common.clear();
    bool answered = false;
    ZubCloud::Instance().RequestServerSecTime([&](const std::string& text) { answered = text.empty(); });
    EXPECT_TRUE(answered);
    EXPECT_TRUE(server.requests().empty());
}

// Hanging statistics leave the backend a way through, and end.
TEST_F(Transport, StatisticsNeverHoldTheBackendUp) {
    server.on("/api/Dot/OnEventVer", {.fault = TestServer::Fault::Silent});
    server.on("/api/index/gettime", {.body = "1700000000"});
    for (int i = 0; i < 6; ++i) PimCloudNew::TrackEvent("event", "a", "b", 0, 1, {});
    // Six events are sent but only three get out to the silent server. With four places in all,
    // one remains for the question about the time.
    EXPECT_TRUE(wait([&] { return asked("/api/Dot/OnEventVer") == 3; }));
    std::string time;
    ZubCloud::Instance().RequestServerSecTime([&](const std::string& text) { time = text; });
    EXPECT_TRUE(wait([&] { return !time.empty(); }));
    EXPECT_EQ(time, "1700000000");
    EXPECT_EQ(server.requests().front().fields.at("uid"), LocalDB::deviceCloudUid);
}

TEST_F(Transport, ACountryIsOnlyHeardWhenThereIsOne) {
    server.on("/country/", {.body = R"({"countryCode":"DE"})"});
    std::string heard;
    auto* runner = ZubHttpHelper::Instance();
    runner->run(ZubCloud::Instance().RequestCountryCode("", [&](const std::string& text) { heard += text; }));
    EXPECT_TRUE(wait([&] { return !heard.empty(); }));
    runner->run(ZubCloud::Instance().RequestCountryCode("1.2.3.4", [&](const std::string&) { heard += "!"; }));
    // The second request has no country and its callback stays silent, so the logged error is the
    // only sign that it has ended. A call would have added "!".
    EXPECT_TRUE(wait([&] { return game.logged("RequestCountryCode error:::"); }));
    EXPECT_EQ(heard, R"({"countryCode":"DE"})");

    server.on("/look", {.body = "up"});
    runner->run(
        ZubHttpHelper::GetRequest(server.url("/look"), {{"q", "a b&c=d"}}, [&](const std::string& text) { heard = text; }));
    EXPECT_TRUE(wait([&] { return heard == "up"; }));
    // The value must arrive whole. Unescaped, its & would split it into q = "a b" and a second
    // field c = "d".
    EXPECT_EQ(server.requests().back().fields.at("q"), "a b&c=d");
    runner->run(ZubHttpHelper::GetRequest(server.url("/nothing"), {}, [&](const std::string& text) { heard = text; }));
    EXPECT_TRUE(wait([&] { return heard.empty(); }));
}

TEST_F(Transport, PlacesTakenByHandHoldRequestsBack) {
    server.on("/good", {.body = "text"});
    ZubHttpHelper::RecycleRequestCount();
    EXPECT_EQ(ZubHttpHelper::GetCurTotalRequestCount(), 0);
    // Takes all four places, so the request below cannot start until one is given back.
    for (int i = 0; i < 4; ++i) ZubHttpHelper::UseRequestCount();
    ask("/good");
    game.run(0.5f);
    EXPECT_FALSE(game.logged("PostRequest"));
    ZubHttpHelper::RecycleRequestCount();
    EXPECT_TRUE(wait([&] { return !heard.empty(); }));
    // Four were taken and one was given back; the request used that place and freed it again,
    // which leaves 3.
    EXPECT_EQ(ZubHttpHelper::GetCurTotalRequestCount(), 3);
}

TEST_F(Transport, AGameThatRestsFindsItsAnswersWhenItIsBack) {
    server.on("/slow", {.body = "here", .delay = 0.2});
    std::string answer;
    WebRequest request = WebRequest::get(server.url("/slow"));
    request.setTimeout(2);
    request.send([&](const WebRequest& reply) { answer = reply.ok() ? reply.body() : reply.error(); });
    Http::pump();
    // carryOn brings the transfer to its end but calls nobody back; the answer is kept until the
    // next pump.
    for (int i = 0; i < 50; ++i) Http::carryOn(50);
    EXPECT_EQ(answer, "");
    Http::pump();
    EXPECT_EQ(answer, "here");
}

} // namespace
