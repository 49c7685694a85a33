/*
 * Feeds thousands of damaged server answers to the parsers and checks that the game survives and
 * the player's gold stays as it was. Valid answers are built from the tables' own JSON, and
 * spoil() damages a fresh copy for each call. Mail takes the longer way through the test server. A
 * second test covers texts that are too deep or too crowded, which must come back as null or
 * empty.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/store/StoreKeys.h"
#include "online/Online.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"

namespace {

// Whoever has the server or the line in hand can show wrong texts and numbers. He changes no value of the player's, and nothing
// ends.
struct HostileAnswers : Online {
    // A fixed seed, so that a failure comes again in the next run.
    std::mt19937 chance{7};
    // Gives 0 to end - 1. The end must be at least 1, since 0 - 1 would wrap round to the largest
    // number; spoil() therefore stops at an empty text.
    std::size_t below(std::size_t end) { return std::uniform_int_distribution<std::size_t>(0, end - 1)(chance); }

    // A few bytes lost, doubled, or replaced by what is awkward.
    std::string spoil(std::string text) {
        // Breaks in the structure, wrong types, and values at the limits: 2147483648 is one more
        // than a 32-bit int holds, 1e999 is beyond a double, and \xff is not valid UTF-8.
        static const std::string awkward[] = {
            "{",       "[",    "\"",  ",",  "null", "-1",        "1e999", "99999999999999999999",
            "\\u0000", "\xff", "../", "[[", "{}",   "\"Gold\":", "true",  "2147483648"};
        for (std::size_t changes = 1 + below(4); changes > 0 && !text.empty(); --changes) {
            // Up to 5 bytes, cut off at the end of the text. With length 0 the replacement becomes
            // a pure insertion; the doubling below takes eight times the length, so up to 40
            // bytes.
            const std::size_t at = below(text.size()), length = std::min(text.size() - at, below(6));
            if (below(2))
                text.replace(at, length, awkward[below(std::size(awkward))]);
            else
                text.insert(below(text.size()), text.substr(at, length * 8));
        }
        return text;
    }
};

TEST_F(HostileAnswers, AreReadWithoutHarm) {
    XGlobal::myselfPlayer = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("player1"), 0, true, false);
    XGlobal::myselfPlayer->eventTable = ZubEventTable::createEventTableByUid("player1", "E9172_a");
    // A mark to recognise at the end, when both the balance in memory and the saved one must still
    // be 777.
    LocalDB::updateGold(777);
    const std::string record = XGlobal::myselfPlayer->eventTable->getEventTableAllJsonData();
    const std::string profile = XGlobal::myselfPlayer->userTable->getUserTableAllJsonData();
    const std::string events = answer({{"player1", json::parse(record)}, {"player2", json::parse(record)}});
    const std::string users = answer({{"player1", json::parse(profile)}, {"player2", json::parse(profile)}});
    const std::string scores = answer({{"player1", 3}, {"player2", 4}}), likes = answer({{"player1", "3"}, {"player2", "4"}});
    const std::string login = answer("player1");
    const std::string push = R"({"mType":0,"mID":"gift","goods":"a:1,b:1,c:5"})";
    // Nothing is compared in the loop: a crash or an exception that gets out is the failure.
    // Tables that were read are also written out again, as odd values may do harm only there.
    for (int i = 0; i < 4000; ++i) {
        const auto runs = ZubEventTable::createEventTableList("E9172_a", spoil(events));
        ZubEventTable::updateEventTableListLikeNum(runs, spoil(likes));
        for (const auto& run : runs) run->getEventTableAllJsonData();
        auto people = ZubUserTable::createUserTableListByRankScore(spoil(scores));
        ZubUserTable::setUserTableListByUserData(people, spoil(users));
        for (const auto& person : people) person->getUserTableAllJsonData();
        XGlobal::myselfPlayer->eventTable->updateEventData("E9172_a", spoil(events));
        ZubRevengeTable::createRevengeTable("player1", "R9172_a", spoil(events));
        ZubUserTable::createMyselfUserTable(spoil(login));
        XGlobal::myselfPlayer->updateUid(spoil(login));
        XGlobal::onReceiveNotificationData(spoil(push));
        LocalDB::takeServerTime(spoil("1700000000"));
        XGlobal::makeRankUserInfo(spoil(R"({"cid":"DE","car":"Golf","nick":"Ann"})"), "a");
    }

    const Json mail = {{"efrom", "Normal_a"},
                       {"start_time", "1"},
                       {"end_time", 2},
                       {"emails", {{"eTitle", "Hello"}, {"eContent", "There"}}},
                       {"goods", Json::array({{{"goods_type", 1}, {"goods_id", ""}, {"goods_num", 5}}})}};
    const std::string mails = answer({{"1", mail}, {"2", mail}});
    // Spoils the mails anew for each request, so the rounds below get different answers.
    server.handle("/api/email/getEmailInfo", [&](const TestServer::Request&) { return TestServer::Reply{.body = spoil(mails)}; });
    for (int i = 0; i < 60; ++i) {
        bool done = false;
        // Set back for each round, so that what one bad answer leaves behind does not decide the
        // next.
        XGlobal::serverCrashed = false;
        XGlobal::requestMailData([&] { done = true; });
        // Whatever the answer looks like, the callback has to come, or the game would wait for its
        // mail without end.
        ASSERT_TRUE(wait([&] { return done; }));
    }
    EXPECT_EQ(LocalDB::gold, 777);
    EXPECT_EQ(Settings::getFloat("Gold"), 777);
}

TEST_F(HostileAnswers, DeepAndCrowdedTextsAreNoAnswers) {
    EXPECT_TRUE(json::parseForeign(std::string(200000, '[')).is_null());
    EXPECT_TRUE(json::parseForeign(json::write(std::vector<Json>(5000, Json::object()))).is_null()) << "each costs as all before";
    // Properly closed, unlike the first text, so it is the depth and not the syntax that must lead
    // to the refusal.
    EXPECT_TRUE(json::parseForeign(std::string(100000, '[') + std::string(100000, ']')).is_null());
    std::string crowded = R"({"status":1,"data":{)";
    for (int i = 0; i < 60000; ++i) crowded += "\"" + std::to_string(i) + "\":1,";
    crowded += "\"x\":1}}";
    EXPECT_TRUE(ZubUserTable::createUserTableListByRankScore(crowded).empty());
    // The counter-check: an ordinary answer still gets through, so the limits do not simply refuse
    // everything.
    EXPECT_EQ(reply::data(answer(5)), 5);
}

} // namespace
