// A guest with a script and eight addresses, and what is left for Anna, who only wants to play.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <deque>
#include <fstream>
#include <future>
#include <numeric>
#include <random>
#include <thread>

#include "Line.h"
#include "Visitor.h"
#include "backend/Backend.h"
#include "backend/Lines.h"
#include "backend/Records.h"
#include "backend/Turns.h"
#include "testkit/FullDisk.h"
#include "testkit/Paths.h"

namespace {

// Each test gets a real Backend on a loopback port, over a records folder of its own. The server
// reads the time and the free disk space through lambdas over the atomics below, so a test moves
// the days or fills the disk by assigning to them. They are atomic because the server may read
// them from its own threads while the test writes.
struct Guest : testing::Test {
    static constexpr const char* kSeason = "E9172_spring";
    // Declared before server and visitors, so it is made first and destroyed last; a restart in
    // start() finds the same records in it.
    const RecordsFolder folder;
    std::atomic<std::int64_t> time = 1800000000, ahead = 0; // s; and by how much the server's clock is wrong
    std::atomic<std::uintmax_t> freeOnDisk = 1 << 30;       // bytes
    std::optional<Backend> server;
    // A deque, because comes() hands out references and tests hold several at once: emplace_back
    // leaves those to earlier elements valid, where a vector would move them.
    std::deque<Visitor> visitors;

    Guest() { start(); }
    // Serves as the restart, too. Visitors are tied to the port of the server that goes, so they
    // are dropped with it, and references from anna(), comes() or madeUp() must not be used
    // afterwards. The folder, time, ahead and freeOnDisk stay as they are.
    void start() {
        visitors.clear();
        server.reset();
        // clock is the date that the computer claims, with the error in ahead; passed moves with
        // time alone. A test that changes only ahead therefore turns the clock without letting any
        // time go by.
        server.emplace(Backend::Options{.records = folder.path,
                                        .data = dataFolder() + "/Backend",
                                        .tokenWord = Visitor::kWord,
                                        .open = true,
                                        .clock = [this] { return time + ahead; },
                                        .passed = [this] { return time.load(); },
                                        .free = [this] { return freeOnDisk.load(); }});
    }
    static std::string address(int house) { return "127.0.0." + std::to_string(2 + house); }
    // Signs a device in from a chosen loopback address, which is how the server sees visitors as
    // coming from different houses. The same device is expected to get the same uid again, also
    // after a restart. A failed sign-in is reported, but the visitor is returned all the same.
    Visitor& comes(const std::string& device, const std::string& from) {
        Visitor& visitor = visitors.emplace_back(server->port(), device);
        visitor.http.set_interface(from);
        EXPECT_TRUE(visitor.signIn()) << device;
        return visitor;
    }
    Visitor& anna() { return comes("device-anna", "127.0.0.1"); }
    // Spreads the numbers over eight addresses: 0 and 8 are two players in one house.
    Visitor& madeUp(int number) { return comes("made-up " + std::to_string(number), address(number % 8)); }

    // Writes to the visitor's own record unless of names somebody else's, as a like does.
    static bool write(Visitor& who, const std::string& key, const Json& fields, const std::string& of = "") {
        return who.ask("/Gameappdata/hcommit", of.empty() ? who.uid : of,
                       {{"rk", key}, {"json", fields.dump()}, {"expire", "1"}})["status"] == 1;
    }
    static bool score(Visitor& who, int points) {
        return who.ask("/Gameappdata/setRankList", who.uid,
                       {{"rank_key", kSeason}, {"score", std::to_string(points)}})["status"] == 1;
    }
    // The first page of a list, as an object with the uids as keys; tests look players up in it
    // with contains() or read their score by uid.
    static Json page(Visitor& who, const std::string& list, int size = 20) {
        return who.ask("/Gameappdata/getRankPageData", who.uid,
                       {{"rank_key", list}, {"order", "1"}, {"page", "1"}, {"pageSize", std::to_string(size)}})["data"];
    }
    // Players whose profiles are as full as they can be; their ids.
    std::string crowd(int size) {
        Json full = {{"name", "Guest"}};
        for (int i = 0; i < 63; ++i) full["f" + std::to_string(i)] = std::string(50, '\1');
        std::string uids;
        for (int i = 0; i < size; ++i) {
            Visitor& guest = madeUp(i);
            EXPECT_TRUE(write(guest, "U9172_", full));
            // The comma comes first so that the result can be put right behind another uid. Used
            // alone it begins with an empty entry, which must not count as a player.
            uids += ',' + guest.uid;
        }
        return uids;
    }
};

TEST_F(Guest, FullRecordsHideNobody) {
    Visitor& player = anna();
    EXPECT_TRUE(write(player, "U9172_", {{"name", "An\1\2\"na"}})) << "an odd name";
    EXPECT_FALSE(write(player, "U9172_", {{"more", std::string(4000, '\1')}})) << "24 KB when it is written out";
    EXPECT_TRUE(write(player, kSeason, {{"all", std::string(9990, '"')}})) << "the longest that a record can be on its way";
    // Written out in full, 80 such profiles would take 80 * 18900 = 1512000 bytes, more than the
    // limit in the next line. The answer has to get shorter without losing a player or a name.
    const Json answer = player.ask("/Gameappdata/hgetall", player.uid + crowd(80), {{"rk", "U9172_"}});
    EXPECT_LT(answer.dump().size(), 1000000u);
    const Json players = json::parseForeign(answer.dump())["data"]; // as the game reads it
    // Anna and the 80 guests. It is an ASSERT because back() on an empty answer would be
    // undefined.
    ASSERT_EQ(players.size(), 81u);
    EXPECT_EQ(players[player.uid], (Json{{"name", "An\1\2\"na"}}));
    EXPECT_EQ(players.back()["name"], "Guest");
}

TEST_F(Guest, AnswersThatHeDoesNotReadCountAgainstHim) {
    const std::string uids = crowd(45);
    Visitor& guest = visitors.front();
    // Built by hand, because Line sends raw text and leaves the answer's body lying, which an
    // ordinary HTTP client would not do.
    const std::string form = Visitor::form({{"app_id", "9172"},
                                            {"version", "1"},
                                            {"user_id", uids},
                                            {"ciphertext", Visitor::envelope(guest.inner(uids, {{"rk", "U9172_"}}))}});
    // Keeps all twenty connections open to the end of the test, so that the answers already given
    // still weigh on the server when the next request comes.
    std::deque<Line> slow;
    int held = 0, refused = 0;
    for (int i = 0; i < 20; ++i) {
        slow.emplace_back(server->port(), address(0))
            .say("POST /Gameappdata/hgetall HTTP/1.1\r\nHost: x\r\nContent-Type: application/x-www-form-urlencoded\r\n"
                 "Content-Length: " +
                 std::to_string(form.size()) + "\r\n\r\n" + form);
        const int code = slow.back().code();
        held += code == 200, refused += code == 503;
    }
    EXPECT_LE(held, 8);
    // Each request gets either the answer or a plain 503; any other code would make the sum
    // smaller than 20.
    EXPECT_EQ(held + refused, 20);
    EXPECT_EQ(anna().ask("/Gameappdata/hgetall", uids, {{"rk", "U9172_"}})["data"].size(), 45u);
}

TEST(Lines, WhoComesLastFindsMemoryForAFullAnswer) {
    backend::Lines lines;
    // Holds stay in here until the test ends, so nothing is given back before the last line asks.
    // Being declared after lines, they also go before it.
    std::deque<backend::Lines::Hold> held;
    // First 8 houses * 24 holds try for 1 MiB each, 192 MiB in all, then as many for 128 KiB, to
    // fill the gaps that were too small for the large ones. Refusals are expected and ignored;
    // what counts is that a newcomer still gets a whole MiB.
    for (const std::size_t bytes : {1 << 20, 128 << 10})
        for (int house = 0; house < 8; ++house)
            for (int i = 0; i < 24; ++i) held.emplace_back(lines, std::to_string(house)).grow(bytes);
    EXPECT_TRUE(backend::Lines::Hold(lines, "anna").grow(1 << 20));
}

TEST_F(Guest, WhatHeSaysDoesNotWorkTheHostsTerminal) {
    std::promise<std::string> told;
    server.reset();
    server.emplace(Backend::Options{.records = folder.path, .log = [&](const std::string& line) { told.set_value(line); }});
    const Line line(server->port());
    // \33 is the escape character, with which a terminal takes commands. The log must show a
    // question mark in its place, and of the endless method just ten characters: "?[2J" and six of
    // the 9000 A's.
    line.say("\33[2J" + std::string(9000, 'A') + " /\33c HTTP/1.1\r\nHost: x\r\n\r\n");
    EXPECT_THAT(told.get_future().get(), testing::StartsWith("127.0.0.1 ?[2JAAAAAA /?c 405"));
    // The log lambda refers to told, a local of this test, while server belongs to the fixture and
    // would live on after it. So the server has to stop here.
    server.reset();
}

TEST_F(Guest, HalfRequestsTakeNobodysLine) {
    std::deque<Line> half;
    // 450 connections from 15 addresses, 30 from each, and all stop in the middle of a header, so
    // that the server has to go on waiting for the rest.
    for (int i = 0; i < 450; ++i) half.emplace_back(server->port(), address(i % 15)).say("POST /Gameuser/myid HTTP/1.1\r\nX-");
    anna();
    // Somebody at one of the guest's own addresses gets in as well.
    comes("beside him", address(0));
    auto open = [&] { return static_cast<unsigned>(std::ranges::count_if(half, &Line::isOpen)); };
    // Closing the surplus may take the server a moment, so this looks up to 50 times, a tenth of a
    // second apart, and stops as soon as few enough are open.
    for (int tenth = 0; tenth < 50 && open() > backend::Lines::kMost; ++tenth)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_LE(open(), backend::Lines::kMost);
    // Completes the "X-" sent before to the header "X-a: b"; the empty line ends the request,
    // which can now be answered.
    half.back().say("a: b\r\n\r\n");
    EXPECT_EQ(half.back().code(), 200) << "the latest ones are still there";
}

TEST_F(Guest, WhoKnocksWithoutEndIsShutOutForAWhile) {
    int heard = 0;
    // Each round opens a connection, sends one byte and closes it again as the temporary Line
    // dies. The loop ends early once say() fails, which is the sign that the address is shut out.
    for (; heard < 3000 && Line(server->port(), address(0), 1).say("G"); ++heard)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_LT(heard, 3000) << "his knocks no longer stand in the queue";
    anna();
    // Anna gets in at once from her own address. The guest's address must be welcome again after
    // these five seconds: madeUp(0) signs in from there and reports it if that fails.
    std::this_thread::sleep_for(std::chrono::seconds(5));
    madeUp(0);
}

TEST(Turns, WhoHasTakenLeastIsNext) {
    using namespace std::chrono_literals;
    backend::Turns turns;
    std::string order;
    // begun says that the first guest has his turn, goOn lets him finish. In between the others
    // can queue up in a known order.
    std::promise<void> begun, goOn;
    std::vector<std::jthread> threads;
    threads.emplace_back([&] { turns.take("guest", [&] { begun.set_value(), goOn.get_future().wait(); }); });
    begun.get_future().wait();
    for (const char* who : {"guest", "guest", "guest", "anna"}) {
        threads.emplace_back([&, who] { turns.take(who, [&] { order += who[0]; }); });
        // Gives each thread time to get into the queue before the next, so Anna is surely the last
        // to come.
        std::this_thread::sleep_for(50ms);
    }
    // Makes the guest's running turn a long one, so that he has clearly taken more than Anna, who
    // has had nothing yet.
    std::this_thread::sleep_for(300ms);
    goOn.set_value();
    // Joins the threads, so order is complete when it is read. It needs no lock, since each letter
    // is added within a turn and turns come one after another.
    threads.clear();
    EXPECT_EQ(order, "aggg");
}

TEST(Turns, WhoHasGoneLeavesTheQueue) {
    backend::Turns turns;
    std::promise<void> begun, goOn;
    std::jthread busy([&] { turns.take("guest", [&] { begun.set_value(), goOn.get_future().wait(); }); });
    begun.get_future().wait();
    // The last argument tells whether the one who waits has gone. Here he has, so take() must
    // return false without running the work, although the turn is still taken.
    EXPECT_FALSE(turns.take(
        "guest", [] { ADD_FAILURE(); }, [] { return true; }));
    // Must come before the end of the scope: there busy is joined, and it would wait for goOn
    // forever.
    goOn.set_value();
}

TEST(Turns, ACrowdOfAddressesLeavesAnnaHerTurn) {
    using namespace std::chrono_literals;
    backend::Turns turns;
    std::atomic<int> served = 0;
    std::atomic<bool> over = false;
    const auto work = [&] { std::this_thread::sleep_for(1ms); };
    // Turns taken while nobody else waits must not put her behind those who come later.
    for (int i = 0; i < 100; ++i) turns.take("anna", work); // she was there before them, and held up nobody
    std::vector<std::jthread> guests;
    for (int house = 0; house < 30; ++house)
        guests.emplace_back([&, who = std::to_string(house)] {
            while (!over) turns.take(who, [&] { std::this_thread::sleep_for(4ms), ++served; });
        });
    while (served < 300) std::this_thread::sleep_for(1ms);
    int before = 0;
    for (int i = 0; i < 10; ++i) {
        // The difference between served now and served when her work starts is the number of
        // guests' turns that she had to wait for.
        const int asked = served;
        turns.take("anna", [&] { before += served - asked, work(); });
    }
    // Ten turns, each after all 30 houses, would make 300; fewer than 100 means that she waits for
    // less than ten guests a time on average.
    EXPECT_LT(before, 100) << "in turn with each of them it would be 300";
    // Without it the guests would never leave their loops, and joining them at the end of the
    // scope would hang. So nothing before this line may leave the test early, as an ASSERT would.
    over = true;
}

TEST(Turns, AfterALongTurnAnnaWaitsForOneOfEachGuest) {
    using namespace std::chrono_literals;
    constexpr int houses = 30;
    backend::Turns turns;
    std::atomic<int> served = 0;
    std::atomic<bool> over = false;
    std::vector<std::jthread> guests;
    // The guests are started inside her turn, so they are all waiting by the time it ends and she
    // has 100 ms more to her account than they have.
    turns.take("anna", [&] {
        for (int house = 0; house < houses; ++house)
            guests.emplace_back([&, who = std::to_string(house)] {
                while (!over) turns.take(who, [&] { std::this_thread::sleep_for(1ms), ++served; });
            });
        std::this_thread::sleep_for(100ms);
    });
    turns.take("anna", [] {});
    // If she had to wait until each guest had used up her 100 ms, at 1 ms a turn, that would be
    // some 100 turns for each of 30 houses, about 3000. The limit is 300.
    EXPECT_LT(served, 10 * houses) << "each as long as she would be some 100";
    over = true;
}

TEST(Turns, LongWorkGivesWayToOthersButNotToHisOwn) {
    using namespace std::chrono_literals;
    backend::Turns turns;
    std::string order;
    std::vector<std::jthread> threads;
    turns.take("guest", [&] {
        for (const char* who : {"guest", "anna"}) threads.emplace_back([&, who] { turns.take(who, [&] { order += who[0]; }); });
        // giveWay() lets others have a turn in the middle of this work and comes back when it may
        // go on. Anna's letter ends the loop; without it the loop gives up after 50 rounds of 100
        // ms.
        for (int i = 0; i < 50 && order.empty(); ++i) std::this_thread::sleep_for(100ms), turns.giveWay();
        order += '.';
    });
    threads.clear();
    // Anna came in during the long work, the full stop marks its end, and the guest's second turn
    // had to wait for that.
    EXPECT_EQ(order, "a.g");
}

TEST_F(Guest, MadeUpPlayersAreNotAllThatOthersSee) {
    // These two are the first in visitors, which is why guestsIn() begins counting at the third.
    Visitor &player = anna(), &brother = comes("device-bert", "127.0.0.1");
    ASSERT_TRUE(score(player, 100001) && score(brother, 100002)); // above the computer players
    // Ten guests at each of eight addresses, all of them with more points than Anna and Bert, so
    // by points alone they would fill every list.
    for (int i = 0; i < 80; ++i) ASSERT_TRUE(score(madeUp(i), 100003 + i));
    auto guestsIn = [&](const Json& list) {
        return std::count_if(visitors.begin() + 2, visitors.end(), [&](Visitor& guest) { return list.contains(guest.uid); });
    };
    const Json opponents = player.askPlain("/Appdata/getRankRange", player.uid,
                                           {{"rank_key", kSeason}, {"start", "-1"}, {"end", "20"}, {"order", "2"}})["data"];
    EXPECT_EQ(opponents.size(), 20u);
    // Eight is one for each address, although 80 guests have the better scores; the page of 1000
    // below shows two for each.
    EXPECT_EQ(guestsIn(opponents), 8);
    EXPECT_TRUE(opponents.contains(brother.uid));
    const Json duel =
        player.ask("/Gameappdata/getRankList_withScore", player.uid,
                   {{"rank_key", kSeason}, {"order", "1"}, {"num", "20"}, {"start_score", "0"}, {"end_score", "200000"}});
    EXPECT_EQ(guestsIn(duel["data"]), 8);
    EXPECT_EQ(guestsIn(page(player, kSeason, 1000)), 16);
    EXPECT_TRUE(page(player, kSeason).contains(brother.uid)) << "the first page has room for others";
    // Only guests who are shown count: 16 of them and Bert are ahead of her, which makes her the
    // 18th. Counting all 80 she would be 82nd.
    EXPECT_EQ(player.ask("/Gameappdata/getLevel", player.uid, {{"rank_key", kSeason}})["data"], 18);
}

TEST_F(Guest, MadeUpListsStopNoComputerPlayer) {
    // The stranger never signs in; he only puts the guest's uid on his requests. A list that he
    // asks for must not be kept going in the guest's name.
    Visitor &guest = madeUp(0), stranger(server->port(), "nobody");
    stranger.uid = guest.uid;
    for (int i = 0; i < 30; ++i) page(guest, "list" + std::to_string(i));
    page(stranger, "unasked");
    Visitor& player = anna();
    // Taken before the day changes. A list with living computer players looks different a day
    // later, one without them stays the same.
    const Json first = page(player, kSeason), begun = page(guest, "list0"), late = page(guest, "list29");
    const Json unasked = page(stranger, "unasked");
    time += 86400;
    EXPECT_NE(page(player, kSeason), first);
    EXPECT_NE(page(guest, "list0"), begun);
    EXPECT_EQ(page(guest, "list29"), late) << "a few for each";
    EXPECT_EQ(page(stranger, "unasked"), unasked);
    time += 61 * 86400;
    // Another player at the same address sees list0 as it was on its first day, so after two
    // months without visitors it has begun anew.
    EXPECT_EQ(page(madeUp(8), "list0"), begun) << "forgotten";
}

TEST_F(Guest, HeCannotBeginNextMonthsSeasonForOthers) {
    // The guest opens the list a month early and even has a score in it. For Anna it must still
    // begin on the day she first looks.
    const Json firstDay = page(madeUp(0), kSeason);
    ASSERT_TRUE(score(visitors.back(), 0));
    time += 30 * 86400;
    Visitor& player = anna();
    EXPECT_EQ(page(player, kSeason), firstDay);
    time += 20 * 3600;
    EXPECT_NE(page(player, kSeason), firstDay);
    EXPECT_EQ(page(comes("device-bert", "127.0.0.10"), kSeason), page(player, kSeason)) << "friends of one day see the same";
}

TEST_F(Guest, AWrongClockDeletesNothing) {
    constexpr std::int64_t day = 86400;
    // 3456000 s are 40 days. The errors of the clock below are larger than that, so a server that
    // simply believed it would take the record for long over.
    auto save = [&](const char* name) {
        Visitor& player = anna();
        return player.ask("/Gameappdata/hcommit", player.uid,
                          {{"rk", "U9172_"}, {"json", Json{{"name", name}}.dump()}, {"expire", "3456000"}})["status"] == 1;
    };
    // Lets an hour pass before it looks, so that the server has time to notice a changed clock,
    // and signs in anew because a restart may have come between.
    auto isKept = [&](const char* name) {
        time += 3600;
        Visitor& player = anna();
        return player.ask("/Gameappdata/hgetall", player.uid, {{"rk", "U9172_"}})["data"][player.uid]["name"] == name;
    };
    ASSERT_TRUE(save("Anna"));
    for (const std::int64_t wrong : {100 * day, -1000 * day, std::int64_t{0}}) {
        ahead = wrong;
        EXPECT_TRUE(isKept("Anna")) << wrong;
    }
    // The other direction: a record written with a date 1000 days back must not be over as soon as
    // the clock is right.
    ahead = -1000 * day;
    ASSERT_TRUE(save("Anne"));
    ahead = 0;
    EXPECT_TRUE(isKept("Anne")) << "saved while it was behind";

    for (const std::int64_t wrong : {100 * day, -1000 * day}) { // from the start on, until the network puts it right
        ahead = wrong;
        // After a restart the server has not seen the clock jump and can only compare it with what
        // it has stored.
        start();
        EXPECT_TRUE(isKept("Anne")) << wrong;
        ASSERT_TRUE(save("Anne"));
        ahead = 0;
        EXPECT_TRUE(isKept("Anne")) << wrong;
        start();
        EXPECT_TRUE(isKept("Anne")) << wrong;
    }
    ahead = 100 * day;
    for (int restart = 0; restart < 5; ++restart) {
        start();
        EXPECT_TRUE(isKept("Anne")) << "still wrong after a restart";
        ASSERT_TRUE(score(anna(), restart));
        EXPECT_TRUE(isKept("Anne"));
    }
    // Far beyond the 40 days, so now it has to go: careful as the server is, it may not keep
    // things forever.
    time += 250 * day;
    EXPECT_FALSE(isKept("Anne"));
}

// Somebody turns the clock forward for one evening, perhaps with a restart in it.
TEST_F(Guest, AnEveningInTheFutureLeavesNoTraces) {
    constexpr std::int64_t day = 86400;
    ASSERT_TRUE(write(anna(), "U9172_", {{"name", "Anna"}}));
    ahead = 100 * day;
    start();
    page(anna(), kSeason);
    time += 2 * 3600;
    ahead = 0;
    start();
    Visitor& player = anna();
    const Json first = page(player, kSeason);
    const std::string run = player.uid + "x0";
    // Uploaded after the evening in the future, so its 1000 s have to be counted from the right
    // date and not from one 100 days ahead.
    ASSERT_EQ(player.upload(run, "run")["status"], 1); // for 1000 s
    time += day;
    // A server that still held on to the later date would let the computer players stand still
    // until the calendar caught up.
    EXPECT_NE(page(player, kSeason), first) << "the computer players go on";
    time += 7 * day; // a new server does not know sooner what is over
    anna();
    EXPECT_FALSE(player.http.Get("/files/" + run)->status == 200) << "it lives no longer than others";
}

// As with an empty battery, until the network tells the time: 1970, or the day on which the computer was made.
TEST_F(Guest, AClockThatIsNotSetYetMovesNoSeasonAndCostsNoMail) {
    constexpr std::int64_t day = 86400;
    auto isWelcomed = [this](const std::string& device) {
        Visitor& who = comes(device, "127.0.0.1");
        return who.post("/api/email/getEmailInfo", {{"appid", "9172"}, {"uid", who.uid}, {"lid", "4"}})["data"].contains(
            "Welcome");
    };
    // The first error sets the clock to 0, the start of 1970; the second puts it 300 days back.
    // The error is part of the device names, so that each round has players of its own.
    for (const std::int64_t wrong : {-time.load(), -300 * day}) {
        const std::string old = "device-bert" + std::to_string(wrong), fresh = "device-carl" + std::to_string(wrong);
        ASSERT_TRUE(score(comes(old, "127.0.0.1"), 5));
        const Json first = page(anna(), kSeason);
        ahead = wrong;
        start();
        EXPECT_EQ(page(anna(), kSeason), first) << wrong;
        // One who was there before the clock failed and one who first comes while it is wrong.
        // Both must find their welcome mail afterwards, and both must lose it after 31 days.
        for (const auto& device : {old, fresh}) ASSERT_TRUE(score(comes(device, "127.0.0.1"), 5));
        ahead = 0;
        start();
        for (const auto& device : {old, fresh}) EXPECT_TRUE(isWelcomed(device)) << device;
        time += 31 * day;
        for (const auto& device : {old, fresh}) EXPECT_FALSE(isWelcomed(device)) << device;
    }
}

// Servers of one evening a day. In one start of ten the clock is years behind or months ahead, and is put right some hours later.
TEST(Calendar, KnowsTheDateWheneverTheClockIsRight) {
    constexpr std::int64_t hour = 3600, day = 24 * hour;
    // A fixed seed, so that a failure comes back in the same evening of the same server.
    std::mt19937 random(1);
    for (int server = 0; server < 40; ++server) {
        std::int64_t time = 1800000000, wrong = 0;
        backend::Calendar::Memory memory;
        std::vector<std::int64_t> stored; // for 40 days
        for (int evening = 0; evening < 200; ++evening, time += 20 * hour) {
            // hour - time makes the clock show one o'clock on the first day of 1970; the other
            // half of the cases are 1 to 300 days ahead.
            if (random() % 10 == 0) wrong = random() % 2 ? hour - time : (1 + random() % 300) * day;
            // Both lambdas refer to the variables, so the calendar sees the clock being put right
            // while it runs. From earlier evenings it knows only what is in memory.
            backend::Calendar calendar([&] { return time + wrong; }, [&] { return time; }, memory);
            // An evening lasts four hours, but the clock may take up to six to be put right, so
            // some evenings end with it still wrong. With the 20 hours of the outer loop a round
            // is a day.
            for (const std::int64_t right = time + 1 + random() % (6 * hour), end = time + 4 * hour; time < end; time += hour) {
                if (time >= right) wrong = 0;
                const std::int64_t date = calendar.date();
                if (wrong == 0) {
                    ASSERT_LE(std::abs(date - time), 2 * day) << server << ' ' << evening;
                    stored.push_back(date);
                }
                while (!stored.empty() && stored.front() + 40 * day <= calendar.over()) stored.erase(stored.begin());
                // Things stored for 40 days may stay somewhat longer while the calendar is in
                // doubt, but the oldest must be gone after 60.
                ASSERT_LE(time - (stored.empty() ? time : stored.front()), 60 * day) << server << ' ' << evening;
            }
            memory = calendar.memory();
            wrong = 0;
        }
    }
}

TEST(Calendar, IsRightAWeekAfterAClockThatItBelieved) {
    constexpr std::int64_t hour = 3600, day = 24 * hour;
    std::int64_t time = 1800000000;
    backend::Calendar::Memory memory;
    for (int evening = 0; evening < 20; ++evening, time += 22 * hour) {
        // Ten evenings with the same error leave the calendar no way to tell it from the truth, so
        // it may follow. From evening 10 on the clock is right, and by evening 18 the date may be
        // at most a day ahead.
        const std::int64_t wrong = evening < 10 ? 100 * day : 0;
        backend::Calendar calendar([&] { return time + wrong; }, [&] { return time; }, memory);
        calendar.over();
        time += 2 * hour;
        memory = calendar.memory();
        ASSERT_LE(calendar.date() - time, evening < 18 ? 100 * day : day) << evening;
    }
}

TEST_F(Guest, LikesOutliveHisAndAreNumbers) {
    Visitor &player = anna(), &guest = madeUp(0), &fan = comes("device-bert", "127.0.0.1");
    ASSERT_TRUE(write(player, kSeason, {{"time", "5"}}) && write(guest, kSeason, {{"likeNum", "many"}}));
    // Three writes by two people. The total must be 2: the guest's second one adds nothing, and no
    // write sets the number to the 1 that it carries.
    for (Visitor* who : {&fan, &guest, &guest}) EXPECT_TRUE(write(*who, kSeason, {{"likeNum", "1"}}, player.uid));
    auto likes = [&] {
        return fan.ask("/Gameappdata/hget", player.uid + ',' + guest.uid, {{"rk", kSeason}, {"sk", "likeNum"}})["data"];
    };
    // The "many" that the guest wrote into his own record does not count as a number.
    EXPECT_EQ(likes()[guest.uid], "0");
    time += 86400;
    EXPECT_EQ(likes()[player.uid], "2");
}

// Who stores how much, and on what disk.
struct Room : testing::Test {
    static constexpr int kMost = 16 << 20; // bytes of one player
    const RecordsFolder folder;
    std::optional<backend::Records> records;
    // What the records should hold by the test's own reckoning. No such files are written;
    // addFile() is only told their names and sizes.
    std::map<std::string, std::int64_t> all; // bytes by file
    std::int64_t disk = std::int64_t{1} << 40;

    Room() { std::filesystem::create_directories(folder.path), start(); }
    void start() { records.emplace(folder.path / "records.db"); }
    // The start value is 64 bits wide because the sum goes up to 4 GiB, more than an int holds.
    std::int64_t sum() const {
        return std::accumulate(all.begin(), all.end(), std::int64_t{0}, [](auto sum, auto& file) { return sum + file.second; });
    }
    // Returns how many files were accepted. A newcomer is welcomed first; if his house is full,
    // his uid stays empty and nothing is stored. File names are made of uid, size and number, so a
    // second call with the same size would name the same files again.
    int store(const std::string& who, const std::string& from, int files, std::int64_t size, std::int64_t until = 100) {
        std::string uid = records->recognise(who);
        if (uid.empty()) uid = records->welcome(who, from, 0);
        int stored = 0;
        for (int i = 0; i < files && !uid.empty(); ++i) {
            const std::string name = uid + std::to_string(size) + '_' + std::to_string(i);
            if (const auto gaveWay = records->addFile(name, uid, size, until, static_cast<std::uintmax_t>(disk - sum()))) {
                all[name] = size, ++stored;
                // Each file that gave way must be one that was there, and be named just once;
                // otherwise the test's reckoning and the records differ.
                for (const std::string& file : *gaveWay) EXPECT_EQ(all.erase(file), 1u);
            }
        }
        return stored;
    }
    // Only for players who are known: an unknown one has an empty uid, and every name begins with
    // that.
    auto runsOf(const std::string& who) {
        return std::ranges::count_if(all, [uid = records->recognise(who)](auto& file) { return file.first.starts_with(uid); });
    }
};

TEST_F(Room, AHouseHasItsShareAndWhatIsOverGoesInParts) {
    int players = 0, files = 0;
    for (; players < 150 && !records->welcome(std::to_string(players), "127.0.0.2", 0).empty(); ++players)
        files += store(std::to_string(players), "", 1, kMost);
    EXPECT_EQ(players, 100);
    // 31 * 16 MiB are 496 MiB; one more would reach the 512.
    EXPECT_EQ(files, 31) << "512 MB";
    EXPECT_EQ(store("anna", "127.0.0.1", 1, 60000, 1000), 1);

    const std::string anna = records->recognise("anna");
    backend::Records::Texts tiny;
    // Fifty fields without any text. They must count as well, or a player could store them without
    // end.
    for (int i = 0; i < 50; ++i) tiny[std::to_string(i)] = "";
    int kept = 0;
    while (kept < 100 && records->setFields(anna, std::to_string(kept), tiny, 100, 1 << 30)) ++kept;
    EXPECT_EQ(kept, 40);
    // Opens the records anew before it measures, so that the size is that of a freshly opened
    // file.
    const auto size = [&] { return start(), std::filesystem::file_size(folder.path / "records.db"); };
    const std::uintmax_t before = size();
    EXPECT_EQ(records->expiredFiles(200).size(), 31u);
    // Forgetting goes in parts, and false means that there is more to do. Here the fifth call is
    // the one that finishes.
    for (int i = 0; i < 4; ++i) EXPECT_FALSE(records->forgetExpired(200));
    EXPECT_TRUE(records->forgetExpired(200));
    EXPECT_TRUE(records->expiredFiles(200).empty());
    EXPECT_LT(size(), before / 2) << "the disk has its room back";
    EXPECT_TRUE(records->setFields(anna, "new", tiny, 1000, 1 << 30));
}

TEST_F(Room, WhoKeepsMostGivesWayWhenAllIsFull) {
    EXPECT_EQ(store("anna", "127.0.0.1", 20, 60000, 50), 20) << "hers would be over first";
    EXPECT_EQ(store("old friend", "", 20, 60000, 50), 20) << "he came before there were houses";
    for (int guest = 0; guest < 36 * 8; ++guest) store(std::to_string(guest), std::to_string(guest % 36), 1, kMost);
    // The guests try for 288 * 16 MiB, which is 4.5 GiB. 255 files make 4080 MiB, and a 256th
    // would go over the 4 GiB together with the 40 small runs.
    EXPECT_EQ(all.size(), 40u + 255u) << "4 GiB";
    start();
    EXPECT_EQ(store("bert", "127.0.0.2", 20, 60000), 20);
    EXPECT_EQ(store("greedy", "0", 1, kMost), 0) << "he would keep as much as any";
    for (int house = 1000; house < 1500; ++house) store(std::to_string(house), std::to_string(house), 1, kMost / 2, 200);
    EXPECT_EQ(store("carl", "127.0.0.3", 20, 60000), 20) << "nor does a crowd of houses take the room";
    for (const char* who : {"anna", "old friend", "bert"}) EXPECT_EQ(runsOf(who), 20) << who;
    EXPECT_LE(sum(), std::int64_t{4} << 30);
    EXPECT_FALSE(records->forgetExpired(1000));
    EXPECT_TRUE(records->forgetExpired(1000));
    EXPECT_EQ(store("greedy", "0", 1, kMost, 2000), 1);
}

TEST_F(Room, GuestsAtAPlayersAddressCostHimNoRun) {
    const std::string home = "127.0.0.1";
    ASSERT_EQ(store("anna", home, 36, 60000, 50), 36);
    // Three files of 700000 bytes are 2.1 MB, a little less than Anna's 36 * 60000 = 2.16 MB. With
    // the 24 large files that follow, the house wants some 562 MB of its 537, so something has to
    // give way, but not what is hers.
    for (int guest = 0; guest < 75; ++guest) store(std::to_string(guest), home, 3, 700000);
    for (int guest = 75; guest < 99; ++guest) store(std::to_string(guest), home, 1, kMost);
    EXPECT_LE(sum(), 512 << 20);
    EXPECT_EQ(runsOf("anna"), 36) << "though most of them kept less";
    // One byte more than before gives these runs new names, so they are added to the 36 and make
    // 50.
    EXPECT_EQ(store("anna", home, 14, 60001), 14);
    // 9 * 32 files of 16 MiB are 4.5 GiB, so now the limit for all houses together is reached as
    // well.
    for (int house = 0; house < 9; ++house)
        for (int guest = 0; guest < 32; ++guest)
            store(std::to_string(house) + '-' + std::to_string(guest), std::to_string(house), 1, kMost);
    EXPECT_EQ(runsOf("anna"), 50) << "when her house gives way, too";
}

TEST_F(Room, HalfOfASmallDiskStaysForTheRecords) {
    disk = 300 << 20;
    ASSERT_EQ(store("anna", "127.0.0.1", 20, 60000, 50), 20);
    for (int guest = 0; guest < 40; ++guest) store(std::to_string(guest), std::to_string(guest % 4), 1, kMost);
    EXPECT_LE(sum(), 150 << 20);
    // Nine large files and Anna's runs take about 145 MiB and a tenth would pass 150, so the half
    // is really used and not just kept free.
    EXPECT_GT(sum(), 120 << 20);
    EXPECT_EQ(store("bert", "127.0.0.2", 20, 60000), 20);

    // Nothing is free any more, so Carl's runs find room only if larger files go.
    disk = sum(); // something else has filled it
    EXPECT_EQ(store("carl", "127.0.0.3", 20, 60000), 20);
    for (const char* who : {"anna", "bert"}) EXPECT_EQ(runsOf(who), 20) << who;
}

TEST_F(Guest, OfASmallDiskHeTakesASmallPartForHisRecords) {
    freeOnDisk = 36 << 20; // 32 of them stay free
    Visitor &guest = madeUp(0), &player = anna();
    const auto isListed = [&](int list) {
        const Visitor::Fields entry = {{"rank_key", std::to_string(list)}, {"score", "4"}};
        return guest.ask("/Gameappdata/setRankList", guest.uid, entry)["status"] == 1;
    };
    int records = 0, lists = 0;
    while (records < 20 && write(guest, std::to_string(records), {{"all", std::string(4000, 'x')}})) ++records;
    while (lists < 30 && isListed(lists)) ++lists;
    EXPECT_EQ(records, 4);
    EXPECT_EQ(lists, 16);
    // A list that he is in already takes no further room, so he may go on playing there although
    // new ones are refused.
    EXPECT_TRUE(isListed(0)) << "again";
    EXPECT_TRUE(write(player, kSeason, {{"time", "5"}}) && score(player, 5));
}

TEST_F(Guest, TheLastOfTheDiskIsForReadingAndClaiming) {
    Visitor& player = anna();
    ASSERT_TRUE(write(player, kSeason, {{"time", "5"}}) && score(player, 100000));
    freeOnDisk = 32 << 20;
    for (const auto& [path, fields] : std::initializer_list<std::pair<const char*, Visitor::Fields>>{
             {"/Gameappdata/hcommit", {{"rk", kSeason}, {"json", R"({"time":"4"})"}}},
             {"/Gameappdata/commit", {{"rk", "text"}, {"rv", "4"}}},
             {"/Gameappdata/setRankList", {{"rank_key", kSeason}, {"score", "4"}}}})
        EXPECT_EQ(player.ask(path, player.uid, fields)["status"], 0) << path;
    // Status 0 is a proper refusal; the values read below show that none of the attempts changed
    // anything.
    EXPECT_EQ(player.upload(player.uid + "x0", "run")["status"], 0);

    Visitor& other = comes("device-bert", "127.0.0.1");
    EXPECT_EQ(other.ask("/Gameappdata/hgetall", player.uid, {{"rk", kSeason}})["data"][player.uid]["time"], "5");
    EXPECT_EQ(page(other, kSeason)[player.uid], 100000);
    const Visitor::Fields mail = {{"appid", "9172"}, {"uid", player.uid}, {"id", "Welcome"}};
    EXPECT_EQ(player.post("/api/email/delEmailInfo", mail)["status"], 1);
}

// Forgetting takes room itself.
TEST_F(Guest, WhatIsOverLeavesAFullDisk) {
    Visitor& player = anna();
    const std::string run = player.uid + "x0";
    ASSERT_EQ(player.upload(run, "run")["status"], 1);
    // 7000000 s are 81 days, so this record outlasts the 30 days that pass here, while the
    // uploaded run does not.
    const Visitor::Fields slow = {{"rk", kSeason}, {"json", R"({"time":"900000"})"}, {"expire", "7000000"}};
    ASSERT_EQ(player.ask("/Gameappdata/hcommit", player.uid, slow)["status"], 1);
    time += 30 * 86400;
    freeOnDisk = 0;
    const FullDisk full(0);
    EXPECT_TRUE(player.signIn()) << "that takes none";
    EXPECT_FALSE(std::filesystem::exists(folder.path / "files" / run));
    EXPECT_EQ(page(player, "E9172_summer").size(), 20u) << "a list that nobody has seen yet";
    // Twelve looks, half a day apart, cover six days. Each has to be answered, although nothing
    // can be stored on the way.
    for (int look = 0; look < 12; ++look, time += 43200) // others race his run meanwhile
        EXPECT_EQ(player.ask("/Gameappdata/hgetall", player.uid, {{"rk", "R9172_spring"}})["status"], 1) << look;
}

TEST_F(Guest, AKillInAnUploadLeavesNothing) {
    const std::string run = anna().uid + "x0";
    ASSERT_EQ(visitors.back().upload(run, "run")["status"], 1);
    // What a server leaves behind when it is killed in the middle of an upload. The next start
    // must remove it and keep the whole file beside it.
    std::ofstream(folder.path / "files" / (".half-" + run)) << "ru";
    start();
    EXPECT_TRUE(std::filesystem::exists(folder.path / "files" / run));
    EXPECT_FALSE(std::filesystem::exists(folder.path / "files" / (".half-" + run)));
}

TEST_F(Guest, DamagedRecordsArePutAside) {
    int damaged = 0;
    server.reset();
    std::ifstream sound(folder.path / "records.db");
    // Finds where the name of a column stands in the file, for the last kind of damage below. The
    // server is stopped first, so that the file is read while nobody writes to it.
    const std::size_t column = std::string(std::istreambuf_iterator<char>(sound), {}).find("score INTEGER");
    start();
    // Its head, tables behind a sound one, the byte that allows writing, a name.
    for (const auto& [from, bytes] : {std::pair<std::size_t, std::size_t>{0, 9000}, {4096 * 3, 9000}, {18, 1}, {column, 1}}) {
        ASSERT_TRUE(score(anna(), 5));
        server.reset();
        // An fstream, because it opens the file without emptying it, so just these bytes change.
        // The server has to be down meanwhile.
        std::fstream(folder.path / "records.db").seekp(static_cast<std::streamoff>(from)) << std::string(bytes, 'x');
        start();
        // The number goes up with each case, so an earlier damaged file is kept and not replaced
        // by the next.
        EXPECT_TRUE(std::filesystem::exists(folder.path / ("records.db.damaged" + std::to_string(++damaged))));
        Visitor& player = anna();
        EXPECT_TRUE(score(player, 100000));
        EXPECT_TRUE(page(player, kSeason).contains(player.uid));
    }
}

} // namespace
