// The server over real HTTP.

#include <gtest/gtest.h>

#include <atomic>
#include <fstream>
#include <map>
#include <set>

#include "Visitor.h"
#include "backend/Backend.h"
#include "engine/WallClock.h"
#include "testkit/FaultyBackend.h"
#include "testkit/Paths.h"

namespace {

// Starts servers within the test process and asks them over HTTP as players or as a bare client. A
// case first makes a folder for the records, then the server, then visitors, who sign in before
// they ask for anything; the folder is declared first so that it outlives the server. The folder
// named here holds the authored gifts and computer players. Cases that need them pass it as
// `.data`; the others leave it out, and then the rankings hold only the players of the test. Where
// time matters, a clock is passed in and moved by hand.
std::string authored() { return dataFolder() + "/Backend"; }

TEST(Backend, PlayersMeet) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord});
    Visitor anna(server.port(), "device-anna"), bert(server.port(), "device-bert");
    ASSERT_TRUE(anna.signIn());
    ASSERT_TRUE(bert.signIn());
    EXPECT_NE(anna.uid, bert.uid);
    const std::string first = anna.uid;
    // Signing in again from the same device must give the same uid, or a player would lose his
    // record with each start.
    ASSERT_TRUE(anna.signIn());
    EXPECT_EQ(anna.uid, first);

    // Later fields join the earlier ones; readers get the players in the order in which they asked.
    EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid,
                       {{"rk", "U9172_"}, {"json", R"({"name":"Anna","country":"DE"})"}, {"expire", "5000"}})["status"],
              1);
    // Only the country is sent. The name from the first commit must survive, so a commit merges
    // fields and does not replace the record.
    EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "U9172_"}, {"json", R"({"country":"FR"})"}})["status"], 1);
    for (const std::string& both : {anna.uid + ',' + bert.uid, bert.uid + ',' + anna.uid}) {
        Json players = bert.ask("/Gameappdata/hgetall", both, {{"rk", "U9172_"}});
        ASSERT_EQ(players["data"].size(), 2u);
        // Json keeps the order of the answer, so the first key shows whether the order of the
        // request was kept.
        EXPECT_EQ(players["data"].items().begin().key(), both.substr(0, both.find(',')));
        EXPECT_EQ(players["data"][anna.uid], (Json{{"country", "FR"}, {"name", "Anna"}}));
    }
    EXPECT_EQ(bert.ask("/Gameappdata/hget", anna.uid, {{"rk", "U9172_"}, {"sk", "name"}})["data"][anna.uid], "Anna");

    // A run comes back unchanged, also through the link that its driver wrote into his record.
    std::string run(300000, '\0');
    // Fills the run with changing bytes, 0, 3, 7, 11 and so on, among them zeros and values above
    // 127. Text handling on the way would cut or alter them.
    for (std::size_t i = 0; i < run.size(); ++i) run[i] = static_cast<char>(i * 31 >> 3);
    std::string link = json::getText(anna.upload(anna.uid + "spring0", run), "data");
    EXPECT_EQ(link, server.url("/files/" + anna.uid + "spring0"));
    anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "E9172_spring"}, {"json", Json{{"trackFile0", link + "#zub0"}}.dump()}});
    // The "#zub0" behind the link is stored as it came; the server must not shorten or rewrite the
    // field.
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
// Who beats another's run stands in his revenge list until he is beaten himself.
TEST(Backend, BeatenPlayersHaveTheirRevenge) {
    const RecordsFolder records;
    Backend server({.records = records.path, .tokenWord = Visitor::kWord});
    Visitor anna(server.port(), "device A"), bert(server.port(), "device B");
    ASSERT_TRUE(anna.signIn() && bert.signIn());
    // Drives a race as the server sees it: the run is uploaded, then time, match and link go into
    // the record in one commit. The commit is what makes the server compare.
    auto finish = [&](Visitor& player, int match, int time) {
        const std::string number = std::to_string(match),
                          link = json::getText(player.upload(player.uid + "spring" + number, "run"), "data") + "#zub" + number;
        const Json run{{"time", std::to_string(time)}, {"curEvtMchIdx", number}, {"trackFile" + number, link}};
        player.ask("/Gameappdata/hcommit", player.uid, {{"rk", "E9172_spring"}, {"json", run.dump()}});
    };
    // The revenge list as text: the uids of those who beat this player, empty if there are none.
    auto owed = [&](Visitor& player) {
        const Json list = player.ask("/Gameappdata/hget", player.uid, {{"rk", "R9172_spring"}, {"sk", "revengeList"}});
        return json::getText(list["data"], player.uid);
    };
    // Fetching another's run counts as racing against it. Without this a faster time beats nobody.
    auto race = [](Visitor& player, const Visitor& other, int match) {
        EXPECT_TRUE(player.http.Get("/files/" + other.uid + "spring" + std::to_string(match)));
    };
    finish(bert, 1, 76000);
    finish(anna, 1, 60000);
    // 60000 is faster than 76000, but Anna had not fetched Bert's run.
    EXPECT_EQ(owed(bert), "") << "they have not met";
    race(anna, bert, 1);
    finish(anna, 2, 60000);
    EXPECT_EQ(owed(bert), "") << "on another track";
    finish(anna, 1, 77000);
    EXPECT_EQ(owed(bert), "") << "slower";
    // 67000 against 76000 on the match whose run she fetched: now all conditions are met, and she
    // enters his list.
    finish(anna, 1, 67000);
    EXPECT_EQ(owed(bert), anna.uid);
    race(bert, anna, 1);
    // 66000 beats the 67000 of her latest run. Her 60000 from the beginning no longer counts. One
    // finish does both: it clears her from his list and puts him on hers.
    finish(bert, 1, 66000);
    EXPECT_EQ(owed(bert), "");
    EXPECT_EQ(owed(anna), bert.uid);
}

TEST(Backend, RanksThePlayers) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord});
    std::vector<std::string> uids;
    for (int i = 0; i < 5; ++i) {
        Visitor player(server.port(), "device-" + std::to_string(i));
        ASSERT_TRUE(player.signIn());
        uids.push_back(player.uid);
        // The fifth player signs in but gets no score, so the list has the scores 10, 20, 30 and
        // 40 for the devices 0 to 3.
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
    // Without a score he stands behind the four who have one. The place is answered all the same,
    // while the request for his score below is not granted.
    EXPECT_EQ(fresh.ask("/Gameappdata/getLevel", fresh.uid, list)["data"], 5);
    EXPECT_NE(fresh.ask("/Gameappdata/getScore", fresh.uid, list)["status"], 1);

    // `start` tells how many places before the player the stretch begins, `end` how many after him
    // it ends. Order "1" runs from the highest score down, "2" from the lowest up. He is included
    // himself unless a negative start begins behind him.
    auto around = [&](Visitor& who, const char* start, const char* end, const char* order) {
        std::vector<int> scores;
        Json reply = who.askPlain("/Appdata/getRankRange", who.uid,
                                  {{"rank_key", "E9172_x"}, {"start", start}, {"end", end}, {"order", order}});
        for (const Json& score : reply["data"]) scores.push_back(score);
        return scores;
    };
    EXPECT_EQ(around(second, "9", "9", "1"), (std::vector{40, 30, 20, 10}));
    // One place before the 30 and none after it: 40 and 30.
    EXPECT_EQ(around(second, "1", "0", "1"), (std::vector{40, 30}));
    EXPECT_EQ(around(fresh, "-1", "20", "2"), (std::vector{10, 20, 30, 40})); // whom a new player can challenge
    // Now the stretch includes the new player, who is shown with 0 points at the end.
    EXPECT_EQ(around(fresh, "9", "9", "1"), (std::vector{40, 30, 20, 10, 0}));
    Visitor best(server.port(), "device-3");
    best.signIn();
    // Behind the best nobody follows in ascending order. Instead of an empty list he gets the two
    // next below him, so that he too has rivals.
    EXPECT_EQ(around(best, "-1", "2", "2"), (std::vector{20, 30})); // nobody is above: those next to him
}

// What tests of the game ask for: each kind of trouble by path, and all well again afterwards.
TEST(Backend, FailsAsTold) {
    const RecordsFolder folder;
    FaultyBackend server({.records = folder.path, .tokenWord = Visitor::kWord});
    httplib::Client http("127.0.0.1", server.port());
    // Bounds the wait for the silent fault. The delay of 0.3 seconds further down must stay below
    // it.
    http.set_read_timeout(1);
    const std::string clock = "/api/index/gettime";
    auto get = [&] { return http.Get(clock); };

    server.fail(clock, {.kind = FaultyBackend::Fault::Closes});
    EXPECT_FALSE(get());
    server.fail(clock, {.kind = FaultyBackend::Fault::Cuts});
    EXPECT_FALSE(get());
    server.fail(clock, {.code = 500, .body = "no"});
    // get() sends a new request each time, so this line and the next are two. The count at the end
    // depends on it.
    ASSERT_TRUE(get());
    EXPECT_EQ(get()->status, 500);
    server.fail("/api/*", {.code = 503});
    EXPECT_EQ(http.Get("/api/section")->status, 503);
    // `times` = 1 spends the fault on one request; the next one is answered properly.
    server.fail(clock, {.body = "", .times = 1});
    EXPECT_EQ(get()->body, "");
    EXPECT_GT(std::stoll(get()->body), 1700000000);
    server.fail(clock, {.kind = FaultyBackend::Fault::Silent});
    EXPECT_FALSE(get());
    server.fail(clock, {.delay = 0.3});
    EXPECT_TRUE(get());
    // One each for closing and cutting, two for 500, two for the empty body, one for silence and
    // one for the delay. The request for /api/section has a path of its own and is not among them.
    EXPECT_EQ(server.requests(clock), 8);

    // An answer that is lost leaves what it was about.
    server.heal();
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    // With `lost` the server does the work and only the answer fails. The client sees null, yet
    // the name is stored, as the next request shows.
    server.fail("/Gameappdata/hcommit", {.kind = FaultyBackend::Fault::Closes, .lost = true});
    EXPECT_TRUE(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "U9172_"}, {"json", R"({"name":"Anna"})"}}).is_null());
    EXPECT_EQ(anna.ask("/Gameappdata/hget", anna.uid, {{"rk", "U9172_"}, {"sk", "name"}})["data"][anna.uid], "Anna");
}

// Who knows another's id cannot write in his name: not with a token of his own, not from another device, and not under his file
// names.
TEST(Backend, NobodyWritesAnothersRecord) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .data = authored(), .tokenWord = Visitor::kWord});
    Visitor anna(server.port(), "device-anna"), bert(server.port(), "device-bert"), stranger(server.port(), "device-nobody");
    ASSERT_TRUE(anna.signIn() && bert.signIn());
    const Visitor::Fields score = {{"rank_key", "E9172_x"}, {"score", "99"}};
    // Tells whether the server accepted the commit. `uid` names the owner of the record, `who` the
    // one that sends, and here the two often differ.
    auto write = [](Visitor& who, const std::string& uid, const char* fields) {
        return who.ask("/Gameappdata/hcommit", uid, {{"rk", "E9172_x"}, {"json", fields}})["status"] == 1;
    };
    ASSERT_TRUE(write(anna, anna.uid, R"({"carName":"Golf","likeNum":"3"})"));
    EXPECT_FALSE(write(bert, anna.uid, R"({"carName":"Wren"})"));
    // A like is allowed to others only alone. With another field beside it the whole commit is
    // refused, so the like does not count either.
    EXPECT_FALSE(write(bert, anna.uid, R"({"likeNum":"4","carName":"Wren"})"));
    EXPECT_NE(bert.ask("/Gameappdata/setRankList", anna.uid, score)["status"], 1);
    EXPECT_NE(bert.ask("/Gameappdata/deleteRankUser", anna.uid, {{"rank_key", "E9172_x"}})["status"], 1);
    EXPECT_NE(bert.upload(anna.uid + "x0", "run")["status"], 1);
    Visitor::Fields wrong = bert.inner(anna.uid, score);
    // Bert's message now carries the token that belongs to Anna's id. It is refused all the same,
    // because it was made on his device and not on hers.
    wrong[3].second = anna.token(anna.uid); // overheard
    EXPECT_NE(
        bert.post(
            "/Gameappdata/setRankList",
            {{"app_id", "9172"}, {"version", "1"}, {"user_id", anna.uid}, {"ciphertext", Visitor::envelope(wrong)}})["status"],
        1);

    // A like is the exception: one for each player.
    EXPECT_TRUE(write(bert, anna.uid, R"({"likeNum":"4000"})"));
    // Accepted, but without effect, since Bert has liked her already. The numbers sent do not
    // matter: his first like made 3 into 4, and neither 4000 nor 5000 is stored. The stranger has
    // not signed in and is refused.
    EXPECT_TRUE(write(bert, anna.uid, R"({"likeNum":"5000"})"));
    EXPECT_FALSE(write(stranger, anna.uid, R"({"likeNum":"5"})"));
    EXPECT_EQ(bert.ask("/Gameappdata/hgetall", anna.uid, {{"rk", "E9172_x"}})["data"][anna.uid],
              (Json{{"carName", "Golf"}, {"likeNum", "4"}}));
}

TEST(Backend, RefusesWhatIsOutOfOrder) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord});
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    const Visitor::Fields good = anna.inner(anna.uid, {{"rank_key", "x"}, {"score", "5"}});
    auto send = [&](const Visitor::Fields& inner) {
        return anna.post(
            "/Gameappdata/setRankList",
            {{"app_id", "9172"}, {"version", "1"}, {"user_id", anna.uid}, {"ciphertext", Visitor::envelope(inner)}})["status"];
    };
    // The unchanged message must pass first. Only then do the refusals below come from the one
    // change in each.
    ASSERT_EQ(send(good), 1);
    Visitor::Fields swapped = good, missing = good, added = good, forged = good;
    // The same fields in another order: the order is part of what the server checks, so code that
    // builds a message must keep it.
    std::swap(swapped[4], swapped[5]);
    missing.erase(missing.begin() + 4);
    added.emplace_back("admin", "1");
    // Well formed like a token, but not the one that belongs to this player.
    forged[3].second = hash::md5("guess");
    for (const auto& bad : {swapped, missing, added, forged}) EXPECT_EQ(send(bad), 0);
    EXPECT_EQ(anna.ask("/Gameappdata/getScore", anna.uid, {{"rank_key", "x"}})["data"], 5);
}

// A new player finds one mail with a gift and redeems a code; either pays once, and another player behind the same
// address can neither see nor use up what is his.
TEST(Backend, MailAndCodesPayOnce) {
    const RecordsFolder folder;
    Backend server({.records = folder.path, .data = authored(), .tokenWord = Visitor::kWord});
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    Visitor bert(server.port(), "device-bert");
    ASSERT_TRUE(bert.signIn());
    // The uid in the fields is Anna's whoever sends them, so a call with Bert is an attempt to act
    // in her name. The two common fields go to the front, before those of the request.
    auto postAs = [&](Visitor& visitor, const char* path, Visitor::Fields own) {
        own.insert(own.begin(), {{"appid", "9172"}, {"uid", anna.uid}});
        return visitor.post(path, own);
    };
    auto post = [&](const char* path, Visitor::Fields own) { return postAs(anna, path, std::move(own)); };
    const std::string id = "Welcome";
    Json box = post("/api/email/getEmailInfo", {{"lid", "15"}})["data"];
    ASSERT_TRUE(box.contains(id));
    EXPECT_EQ(box[id]["efrom"], "Normal_Welcome");
    EXPECT_FALSE(json::getText(box[id]["emails"], "eTitle").empty());
    EXPECT_FALSE(box[id]["goods"].empty());
    // A mail that she does not have cannot be claimed.
    EXPECT_EQ(post("/api/email/delEmailInfo", {{"id", "Other"}})["status"], 0);
    EXPECT_EQ(postAs(bert, "/api/email/getEmailInfo", {{"lid", "15"}})["status"], 0);
    EXPECT_EQ(postAs(bert, "/api/email/delEmailInfo", {{"id", id}})["status"], 0);
    // Still pays after Bert's attempt, which therefore used nothing up. Claiming removes the mail,
    // so the same request fails the second time.
    EXPECT_EQ(post("/api/email/delEmailInfo", {{"id", id}})["status"], 1);
    EXPECT_EQ(post("/api/email/delEmailInfo", {{"id", id}})["status"], 0);
    EXPECT_FALSE(post("/api/email/getEmailInfo", {{"lid", "4"}})["data"].contains(id));

    // Checking a code does not use it up; marking does. The answers are 200 for a valid code, 201
    // for an unknown one and 202 for one that this player has used.
    auto check = [&](const char* code) { return post("/api/redcode/authRedCode", {{"redcode", code}, {"callback", "1"}}); };
    EXPECT_EQ(check("NOSUCHCODE")["status"], 201);
    // Small letters and a space at the end are forgiven, as people type codes by hand.
    Json gift = check("firstgear ");
    ASSERT_EQ(gift["status"], 200);
    EXPECT_FALSE(gift["data"].empty());
    // Marking needs the id that the check returned, so the check has to come first.
    const Visitor::Fields mark = {{"redcode", "FIRSTGEAR"}, {"id", json::textOf(gift["id"])}};
    EXPECT_EQ(postAs(bert, "/api/redcode/markRedCode", mark)["status"], 0);
    EXPECT_EQ(post("/api/redcode/markRedCode", mark)["status"], 1);
    EXPECT_EQ(post("/api/redcode/markRedCode", mark)["status"], 0);
    EXPECT_EQ(check("FIRSTGEAR")["status"], 202);
}

TEST(Backend, AtHomeThePlayerHasTheLastOfHisDisk) {
    const RecordsFolder folder;
    // 20 << 20 bytes are 20 MB. Even with so little space left, a record, a score and a run are
    // all accepted.
    Backend server({.records = folder.path, .tokenWord = Visitor::kWord, .free = [] { return std::uintmax_t{20 << 20}; }});
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "E1"}, {"json", R"({"time":"4"})"}})["status"], 1);
    EXPECT_EQ(anna.ask("/Gameappdata/setRankList", anna.uid, {{"rank_key", "E1"}, {"score", "4"}})["status"], 1);
    EXPECT_EQ(anna.upload(anna.uid + "x0", "run")["status"], 1);
}

TEST(Backend, GiftsHoldUntilTheirLastDayIsOverHere) {
    // Set before the server reads the dates: they are whole days without a zone and begin at
    // midnight of the local one.
    WallClock::setTimeZone("America/New_York");
    const RecordsFolder folder;
    const std::filesystem::path data = folder.path / "authored";
    std::filesystem::create_directories(data);
    // Three kinds of mail: "Hello" has no date and counts from a player's first visit, "News" has
    // a date and a length, "Later" begins the day after the first look. The code holds through the
    // day named in `until`.
    std::ofstream(data / "Gifts.json") << R"({
        "codes": {"SUMMER": {"until": "2026-07-31", "goods": [{"goods_type": 1}]}},
        "mails": {"Hello": {"days": 3}, "News": {"sent": "2026-03-01", "days": 153}, "Later": {"sent": "2026-08-01"}}})";
    // Atomic because the server reads it through the clock while the test changes it.
    std::atomic<std::int64_t> now = 1785556740; // 31 July 2026, 23:59 in New York
    Backend server({.records = folder.path, .data = data, .tokenWord = Visitor::kWord, .clock = [&] { return now.load(); }});
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    auto check = [&] {
        return anna.post("/api/redcode/authRedCode",
                         {{"appid", "9172"}, {"uid", anna.uid}, {"redcode", "SUMMER"}, {"callback", "1"}})["status"];
    };
    auto mails = [&] {
        return anna.post("/api/email/getEmailInfo", {{"appid", "9172"}, {"uid", anna.uid}, {"lid", "4"}})["data"];
    };
    EXPECT_EQ(check(), 200);
    Json box = mails();
    EXPECT_EQ(box.size(), 2u);
    EXPECT_EQ(box["Hello"]["start_time"], now.load()) << "her first visit";
    // now + 60 is midnight on 1 August. 153 days of 86400 seconds back from there would be 1 March
    // by summer time; on that day winter time still holds and midnight comes an hour later, hence
    // the 3600.
    EXPECT_EQ(box["News"]["start_time"], now + 60 - 153 * 86400 + 3600) << "to everybody, also who came later";
    EXPECT_EQ(box["News"]["end_time"], now + 60) << "as midnight is in summer";
    // One second past midnight. The code and "News" are over, "Later" has begun, and "Hello" is
    // still within its three days, so the box holds two mails again, but not the same two.
    now += 61;
    EXPECT_EQ(check(), 201);
    box = mails();
    EXPECT_TRUE(box.size() == 2 && box.contains("Hello") && box.contains("Later")) << box;
}

// The computer players: there from the first day, the same at every look, never falling back, and as far as players get.
TEST(Backend, ComputerPlayersGoOnFromDayToDay) {
    const RecordsFolder folder;
    std::atomic<std::int64_t> time = 1800000000;
    Backend server(
        {.records = folder.path, .data = authored(), .tokenWord = Visitor::kWord, .clock = [&] { return time.load(); }});
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    // Order "1" puts the highest score first, and a page of 100 has room for all 60.
    auto look = [&] {
        return anna.ask("/Gameappdata/getRankPageData", anna.uid,
                        {{"rank_key", "E9172_spring"}, {"order", "1"}, {"page", "1"}, {"pageSize", "100"}})["data"];
    };
    const Json first = look();
    EXPECT_EQ(first.size(), 60u);
    // With the clock standing still, the answer must not change from one look to the next.
    EXPECT_EQ(look(), first);
    Json before = first;
    for (int day = 0; day < 30; ++day) {
        time += 86400;
        const Json now = look();
        // Compared by uid, not by place, since players may overtake each other while no score
        // falls.
        for (const auto& [uid, score] : before.items()) EXPECT_GE(now[uid], score);
        before = now;
    }
    // The order of the answer is kept, so front() is the highest score and back() the lowest.
    std::vector<int> scores(before.begin(), before.end());
    EXPECT_GT(scores.front(), 1200);
    EXPECT_LE(scores.back(), 5); // a newcomer finds his like at any time

    const std::string best = before.items().begin().key();
    Json profile = anna.ask("/Gameappdata/hgetall", best, {{"rk", "U9172_"}})["data"][best];
    EXPECT_FALSE(json::getText(profile, "name").empty());
    EXPECT_EQ(json::getText(profile, "country").size(), 2u);
    Json run = anna.ask("/Gameappdata/hgetall", best, {{"rk", "E9172_spring"}})["data"][best];
    // The record and the ranking must agree on the score, since players can see both.
    EXPECT_EQ(json::getText(run, "score"), std::to_string(scores.front()));
    // Each can be raced: by a recording of the match that he names, in a car of the class that his league admits.
    const Json recorded = Json::parse(std::ifstream(dataFolder() + "/Backend/Runs.json"))["runs"];
    // Follows a computer player's record to the recording it names and checks that match and car
    // agree with it. Returns the recording, or null if there is none, after reporting that.
    auto raced = [&](const std::string& uid, const std::string& list) {
        const Json record = anna.ask("/Gameappdata/hgetall", uid, {{"rk", list}})["data"][uid];
        const std::string match = json::getText(record, "curEvtMchIdx"), name = json::getText(record, "trackFile" + match);
        const auto found = std::ranges::find_if(recorded, [&](const Json& entry) { return entry["name"] == name; });
        EXPECT_TRUE(found != recorded.end()) << record;
        if (found == recorded.end()) return Json();
        EXPECT_EQ(json::textOf((*found)["match"]), match);
        EXPECT_EQ((*found)["car"], record["carName"]);
        return *found;
    };
    std::set<std::string> matches;
    std::map<std::string, Json> met;
    for (const auto& [uid, score] : before.items()) {
        const Json entry = met[uid] = raced(uid, "E9172_spring");
        matches.insert(json::textOf(entry["match"]));
        // Below 55 points only class D is allowed, so that a beginner meets cars that he can keep
        // up with.
        EXPECT_TRUE(score >= 55 || entry["class"] == "D") << uid;
        // The points tell how fast they are, whatever they drive.
        const auto slower = std::ranges::count_if(
            recorded, [&](const Json& other) { return other["match"] == entry["match"] && other["time"] > entry["time"]; });
        // Speed is measured by the recordings of the same match that took longer. Below 35 points
        // fewer than 5 may be slower, from 720 points on more than 5 must be. In between nothing
        // is demanded.
        EXPECT_TRUE(score >= 35 || slower < 5) << uid;
        EXPECT_TRUE(score < 720 || slower > 5) << uid;
    }
    EXPECT_EQ(matches.size(), 6u);
    // Who can't beat any of them finds them in other races later.
    time += 3 * 3600;
    // After three more hours over 40 of the 60 must name another recording than the one kept in
    // `met`. Some may keep theirs, since a new choice can fall on the same one.
    EXPECT_GT(std::ranges::count_if(met, [&](auto& entry) { return raced(entry.first, "E9172_spring") != entry.second; }), 40);
    // For a bet they stand by the strength of the car.
    const Json duel = anna.ask("/Gameappdata/getRankPageData", anna.uid,
                               {{"rank_key", "E9172_casino3"}, {"order", "1"}, {"page", "1"}, {"pageSize", "100"}})["data"];
    for (const auto& [uid, score] : duel.items()) {
        const Json entry = raced(uid, "E9172_casino3");
        // The number at the end of the list's name is the match. In these lists the score is the
        // strength of the car and not the points of the season.
        EXPECT_EQ(entry["match"], 3);
        EXPECT_EQ(entry["strength"], score);
    }
}

// Who plays alone is beaten too, by runs that he can race, and has his revenge by beating them.
TEST(Backend, ComputerPlayersBeatHisRunNowAndThen) {
    const RecordsFolder folder;
    std::atomic<std::int64_t> time = 1800000000;
    Backend server(
        {.records = folder.path, .data = authored(), .tokenWord = Visitor::kWord, .clock = [&] { return time.load(); }});
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    // Sends only time and match, without a link: her run need not be uploaded for a computer
    // player to beat it.
    auto finish = [&](const Json& match, int ms) {
        const Json run{{"time", std::to_string(ms)}, {"curEvtMchIdx", match}};
        anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "E9172_spring"}, {"json", run.dump()}});
    };
    auto record = [&](const std::string& uid, const char* key) {
        return anna.ask("/Gameappdata/hgetall", uid, {{"rk", key}})["data"][uid];
    };
    auto owed = [&] { return json::getText(record(anna.uid, "R9172_spring"), "revengeList"); };
    EXPECT_EQ(owed(), "") << "she has no run";
    int beaten = 0;
    for (int race = 0; race < 60; ++race) {
        time += 600;
        // The matches 0 to 5 take turns. Five minutes is slow enough to be beaten, and adding
        // `race` makes each time a new one.
        finish(std::to_string(race % 6), 300000 + race);
        const std::string winner = owed();
        if (winner.empty()) continue;
        ++beaten;
        // The list is the same when read again at the same moment, so opening the window twice
        // costs the player nothing.
        EXPECT_EQ(owed(), winner) << "looking again brings no other";
        const Json his = record(winner, "E9172_spring");
        // The winner's record must name the match on which he beat her and a run for it, or she
        // could not race him for revenge.
        EXPECT_EQ(his["curEvtMchIdx"], std::to_string(race % 6));
        EXPECT_NE(json::getText(his, "trackFile" + std::to_string(race % 6)), "");
        // One second is faster than any run. It takes the revenge, and nobody can beat it until
        // the next round sends a slow time again.
        finish(his["curEvtMchIdx"], 1000);
        ASSERT_EQ(owed(), "") << "nobody is faster";
    }
    // The share must stay between the extremes: more than 10 of 60 races, so that it happens at
    // all, and fewer than 50, so that it is no rule.
    EXPECT_GT(beaten, 10);
    EXPECT_LT(beaten, 50);
    finish("0", 300000);
    // The time moves first, then the list is read, so each of the 60 looks gives somebody a new
    // occasion. The slow run stays unavenged all the while.
    for (int look = 0; look < 60; ++look) time += 3 * 3600, owed();
    // The uids are separated by commas, so two commas are three players.
    EXPECT_EQ(std::ranges::count(owed(), ','), 2) << "three at most";
}

// Whoever writes these files is told where the mistake is.
TEST(Backend, NamesTheLineOfAMistakeInItsData) {
    // `where` is the file with the line and the colon that the message must contain. Lines count
    // from 1.
    struct Case {
        const char *file, *text, *where;
    };
    for (const Case& c : {
             // The texts are broken on purpose at known places. Some are no valid JSON, such as
             // the missing comma here; others can be parsed but hold an unknown key, a class that
             // does not exist, a word in place of a number or the wrong kind of value. The second
             // kind needs the line too, although the parser has no complaint.
             Case{"Players.json", "{\n \"players\": [\n  {\"name\": \"Ann\" \"goal\": 5}\n]}", "Players.json:3: "},
             Case{"Players.json", "{\n \"players\": [\n  {\"name\": \"Ann\", \"gaol\": 5}\n]}", "Players.json:3: "},
             Case{"Players.json", "{\n \"leagues\": [\n  {\"class\": \"X\"}\n]}", "Players.json:3: "},
             Case{"Players.json", "{\n \"players\": [{\"name\": \"Ann\", \"goal\": \"many\"}]}", "Players.json:2: "},
             Case{"Runs.json", "{\n\n \"runs\": 7}", "Runs.json:3: "},
             Case{"Gifts.json", "{\n \"mails\": }", "Gifts.json:2: "},
             Case{"Gifts.json", "[]", "Gifts.json:1: "},
         }) {
        SCOPED_TRACE(c.text);
        const RecordsFolder folder;
        std::filesystem::create_directories(folder.path / "data");
        std::ofstream(folder.path / "data" / c.file) << c.text;
        try {
            // The data is read in the constructor, so a mistake stops the server at its start and
            // not at the first request. Its records go to a folder of their own, beside the data.
            const Backend server({.records = folder.path / "own", .data = folder.path / "data"});
            ADD_FAILURE() << "it was taken";
        } catch (const std::exception& fault) {
            EXPECT_NE(std::string(fault.what()).find(c.where), std::string::npos) << fault.what();
        }
    }
}

// Content: its length by HEAD, whole, and from any byte on. Clients ask up to the byte behind the last.
TEST(Backend, OffersContentInParts) {
    const RecordsFolder folder;
    std::filesystem::create_directories(folder.path / "bundles/Android@v1");
    const std::string bytes = "0123456789";
    std::ofstream(folder.path / "bundles/Android@v1/car@1a") << bytes;
    Backend server({.records = folder.path / "own", .bundles = folder.path / "bundles"});
    httplib::Client http("127.0.0.1", server.port());
    // Behind the number the path is the one below the bundles folder, with its "@" signs.
    const std::string path = "/9172/Android@v1/car@1a";
    auto head = http.Head(path);
    ASSERT_TRUE(head);
    EXPECT_EQ(head->get_header_value("Content-Length"), "10");
    EXPECT_EQ(head->get_header_value("Accept-Ranges"), "bytes");
    // The ten bytes have the places 0 to 9. "4-10" reaches one too far and is cut to "456789",
    // "7-" runs to the end, and "10-12" begins behind the last byte and gets 416. A header that is
    // no range is ignored, and the whole comes with 200.
    struct {
        const char* range;
        int code;
        std::string body;
    } const cases[] = {{"", 200, bytes},         {"bytes=4-10", 206, "456789"}, {"bytes=2-3", 206, "23"},
                       {"bytes=7-", 206, "789"}, {"bytes=10-12", 416, ""},      {"nonsense", 200, bytes}};
    for (const auto& [range, code, body] : cases) {
        // An empty range stands for a request without the header, not for one with an empty
        // header.
        auto part = http.Get(path, *range ? httplib::Headers{{"Range", range}} : httplib::Headers());
        ASSERT_TRUE(part) << range;
        EXPECT_EQ(part->status, code) << range;
        EXPECT_EQ(part->body, body) << range;
    }
    FaultyBackend simple({.records = folder.path / "other", .bundles = folder.path / "bundles"});
    // Behaves like a plain server that knows no ranges. A client that asked for a part then gets
    // 200 with the whole, and must go by the status to see that the bytes begin at 0.
    simple.fail("/9172/*", {.ranges = false, .acceptRanges = false, .contentLength = false});
    auto whole = httplib::Client("127.0.0.1", simple.port()).Get(path, {{"Range", "bytes=4-10"}});
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->status, 200);
    EXPECT_EQ(whole->body, bytes);
    EXPECT_FALSE(whole->has_header("Content-Length") || whole->has_header("Accept-Ranges"));
    // Asked of the first server, which still runs beside the second.
    EXPECT_EQ(http.Get("/9172/Android@v1/missing")->status, 404);
}

// What is authored for them exists in the game.
TEST(Backend, ComputerPlayersHaveFlagsAndPicturesOfTheGame) {
    auto read = [](const std::string& file) { return Json::parse(std::ifstream(dataFolder() + file)); };
    const Json players = read("/Backend/Players.json")["players"], flags = read("/Sprites/Flags.json")["sprites"];
    const Json pictures = read("/Data/Pictures.json");
    for (const Json& player : players) {
        EXPECT_TRUE(flags.contains(player["country"])) << player;
        // Avatar and brand are positions in these lists, counted from 0, so a number equal to the
        // size would already be outside. Shortening a list can break players who are not touched.
        EXPECT_LT(player["avatar"], pictures["defAvatarSpriteList"].size()) << player;
        EXPECT_LT(player["brand"], pictures["brandList"].size()) << player;
    }
}

} // namespace
