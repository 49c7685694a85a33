// The server over real HTTP.

#include <gtest/gtest.h>

#include "Visitor.h"
#include "backend/Backend.h"

namespace {

TEST(Backend, PlayersMeet) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord});
    Visitor anna(server.port(), "device-anna"), bert(server.port(), "device-bert");
    ASSERT_TRUE(anna.signIn());
    ASSERT_TRUE(bert.signIn());
    EXPECT_NE(anna.uid, bert.uid);
    const std::string first = anna.uid;
    ASSERT_TRUE(anna.signIn());
    EXPECT_EQ(anna.uid, first);

    // Later fields join the earlier ones; readers get the players in the order in which they asked.
    EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid,
                       {{"rk", "U9172_"}, {"json", R"({"name":"Anna","country":"DE"})"}, {"expire", "5000"}})["status"],
              1);
    EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "U9172_"}, {"json", R"({"country":"FR"})"}})["status"], 1);
    for (const std::string& both : {anna.uid + ',' + bert.uid, bert.uid + ',' + anna.uid}) {
        Json players = bert.ask("/Gameappdata/hgetall", both, {{"rk", "U9172_"}});
        ASSERT_EQ(players["data"].size(), 2u);
        EXPECT_EQ(players["data"].items().begin().key(), both.substr(0, both.find(',')));
        EXPECT_EQ(players["data"][anna.uid], (Json{{"country", "FR"}, {"name", "Anna"}}));
    }
    EXPECT_EQ(bert.ask("/Gameappdata/hget", anna.uid, {{"rk", "U9172_"}, {"sk", "name"}})["data"][anna.uid], "Anna");

    // A run comes back unchanged, also through the link that its driver wrote into his record.
    std::string run(300000, '\0');
    for (std::size_t i = 0; i < run.size(); ++i) run[i] = static_cast<char>(i * 31 >> 3);
    std::string link = json::getText(anna.upload(anna.uid + "spring0", run), "data");
    EXPECT_EQ(link, server.url("/files/" + anna.uid + "spring0"));
    anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "E9172_spring"}, {"json", Json{{"trackFile0", link + "#zub0"}}.dump()}});
    EXPECT_EQ(bert.ask("/Gameappdata/hgetall", anna.uid, {{"rk", "E9172_spring"}})["data"][anna.uid]["trackFile0"],
              link + "#zub0");
    auto back = bert.http.Get("/files/" + anna.uid + "spring0");
    ASSERT_TRUE(back);
    EXPECT_EQ(back->body, run);

    auto time = anna.http.Get("/api/index/gettime");
    ASSERT_TRUE(time);
    EXPECT_GT(std::stoll(time->body), 1700000000);
}

// Scores, places from 1, and the stretch around a player in both orders.
TEST(Backend, RanksThePlayers) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord});
    std::vector<std::string> uids;
    for (int i = 0; i < 5; ++i) {
        Visitor player(server.port(), "device-" + std::to_string(i));
        ASSERT_TRUE(player.signIn());
        uids.push_back(player.uid);
        if (i == 4) break; // has no score yet
        EXPECT_EQ(player.ask("/Gameappdata/setRankList", player.uid,
                             {{"rank_key", "E9172_x"}, {"score", std::to_string(10 * i + 10)}, {"expire", "9000"}})["status"],
                  1);
    }
    Visitor second(server.port(), "device-2"), fresh(server.port(), "device-4");
    second.signIn(), fresh.signIn();
    const Visitor::Fields list = {{"rank_key", "E9172_x"}};
    EXPECT_EQ(second.ask("/Gameappdata/getLevel", second.uid, list)["data"], 2);
    EXPECT_EQ(second.ask("/Gameappdata/getScore", second.uid, list)["data"], 30);
    EXPECT_EQ(fresh.ask("/Gameappdata/getLevel", fresh.uid, list)["data"], 5);
    EXPECT_NE(fresh.ask("/Gameappdata/getScore", fresh.uid, list)["status"], 1);

    auto around = [&](Visitor& who, const char* start, const char* end, const char* order) {
        std::vector<int> scores;
        Json reply = who.askPlain("/Appdata/getRankRange", who.uid,
                                  {{"rank_key", "E9172_x"}, {"start", start}, {"end", end}, {"order", order}});
        for (const Json& score : reply["data"]) scores.push_back(score);
        return scores;
    };
    EXPECT_EQ(around(second, "9", "9", "1"), (std::vector{40, 30, 20, 10}));
    EXPECT_EQ(around(second, "1", "0", "1"), (std::vector{40, 30}));
    EXPECT_EQ(around(fresh, "-1", "20", "2"), (std::vector{10, 20, 30, 40})); // whom a new player can challenge
    EXPECT_EQ(around(fresh, "9", "9", "1"), (std::vector{40, 30, 20, 10, 0}));
    Visitor best(server.port(), "device-3");
    best.signIn();
    EXPECT_EQ(around(best, "-1", "2", "2"), (std::vector{20, 30})); // nobody is above: those next to him
}

// What tests of the game ask for: each kind of trouble by path, and all well again afterwards.
TEST(Backend, FailsAsTold) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord, .testing = true});
    httplib::Client http("127.0.0.1", server.port());
    http.set_read_timeout(1);
    const std::string clock = "/api/index/gettime";
    auto get = [&] { return http.Get(clock); };

    server.fail(clock, {.kind = Backend::Fault::Closes});
    EXPECT_FALSE(get());
    server.fail(clock, {.kind = Backend::Fault::Cuts});
    EXPECT_FALSE(get());
    server.fail(clock, {.code = 500, .body = "no"});
    ASSERT_TRUE(get());
    EXPECT_EQ(get()->status, 500);
    server.fail("/api/*", {.code = 503});
    EXPECT_EQ(http.Get("/api/section")->status, 503);
    server.fail(clock, {.body = "", .times = 1});
    EXPECT_EQ(get()->body, "");
    EXPECT_GT(std::stoll(get()->body), 1700000000);
    server.fail(clock, {.kind = Backend::Fault::Silent});
    EXPECT_FALSE(get());
    server.fail(clock, {.delay = 0.3});
    EXPECT_TRUE(get());
    EXPECT_EQ(server.requests(clock), 8);

    // An answer that is lost leaves what it was about.
    server.heal();
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    server.fail("/Gameappdata/hcommit", {.kind = Backend::Fault::Closes, .lost = true});
    EXPECT_TRUE(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "U9172_"}, {"json", R"({"name":"Anna"})"}}).is_null());
    EXPECT_EQ(anna.ask("/Gameappdata/hget", anna.uid, {{"rk", "U9172_"}, {"sk", "name"}})["data"][anna.uid], "Anna");
}

} // namespace
