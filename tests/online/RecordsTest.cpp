/*
 * Checks how the tables for users and events read the server's answers, which keys the tables
 * write, and how ParsePlayer keeps the own event record in step with LocalDB and the server. The
 * parsing tests pass answers built in memory straight to the create and update functions, while
 * the later ones send requests to the test server. Which record the player works on follows from
 * XGlobal::eventType and the current battlePassEvent, so those tests call enterSeason first.
 */
#include <gmock/gmock.h>

#include <list>

#include "core/RoomCalls.h"
#include "engine/io/Hash.h"
#include "online/Online.h"
#include "online/ParsePlayer.h"

namespace {

using testing::ElementsAre;

struct Records : Online {
    // Puts a record under its uid, the shape in which the tables look for their own entry.
    std::string one(const std::string& uid, const Json& record) { return answer({{uid, record}}); }
    // A season, and the own player in it.
    std::shared_ptr<ParsePlayer> enterSeason(const char* tag) {
        seasons.push_back({});
        seasons.back().eventInfo.eventTag = tag;
        XGameConfigs::instance->battlePassEvent = &seasons.back();
        XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
        // The player is made once and kept. A second enterSeason therefore meets a player who
        // still holds the record of the season before, which the tests of a season's change rely
        // on.
        if (!XGlobal::myselfPlayer)
            XGlobal::myselfPlayer = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("me"), 0, true, false);
        return XGlobal::myselfPlayer;
    }
    // battlePassEvent keeps the address of an element, and a list leaves its elements in place
    // when another season is added. A vector could move them.
    std::list<XGameConfigs::BattlePassEvent> seasons;
};

TEST_F(Records, AnEventRecordIsBroughtWithinWhatTheGameHas) {
    const auto& golf = XGameConfigs::instance->cars.at(0);
    // The number of upgrade prices is the highest level a part can reach, so it is the bound for
    // accLv below.
    const int top = static_cast<int>(golf.upgradePrices.size());
    const auto run = ZubEventTable::createEventTable("u", "E9172_a",
                                                     one("u", {{"carName", golf.name},
                                                               {"time", -3},
                                                               {"accLv", 99},
                                                               {"handleLv", "-2"},
                                                               {"decalIdx", "-1"},
                                                               {"curEvtMchIdx", "2"},
                                                               {"trackFile1", "old"},
                                                               {"trackFile2", "http://run#roads2#zub2"},
                                                               {"score", "40"}}));
    ASSERT_TRUE(run);
    // Time -3 is raised to 1, accLv 99 is cut to the car's top level and handleLv "-2" is raised
    // to 0, while decalIdx keeps its -1, a permitted value. Numbers sent as text, like the score
    // "40", are read as well.
    EXPECT_THAT((std::vector{run->time, run->accLv, run->handleLv, run->decalIdx, run->score}), ElementsAre(1, top, 0, -1, 40));
    // curEvtMchIdx is 2, so trackFile2 is taken and the "old" of trackFile1 is ignored.
    EXPECT_EQ(run->trackFile, "http://run#roads2#zub2");

    // What is written reads the same again.
    const auto again = ZubEventTable::createEventTable("u", "E9172_a", one("u", json::parse(run->getEventTableAllJsonData())));
    EXPECT_EQ(again->getEventTableAllJsonData(), run->getEventTableAllJsonData());
    // The record stands at match 2. For match 1 there is nothing to write and the text is empty;
    // for match 2 it holds that single key, so an upload of a run touches no other field.
    EXPECT_EQ(run->getEventTableTrackFileJsonData(1, "x"), "");
    EXPECT_EQ(run->getEventTableTrackFileJsonData(2, "x"), R"({"trackFile2":"x"})");

    EXPECT_FALSE(ZubEventTable::createEventTable("u", "E9172_a", one("u", {{"time", "fast"}}))) << "one bad number spoils all";
    EXPECT_FALSE(ZubEventTable::createEventTable("u", "E9172_a", one("other", {{"time", 5}})));
    const auto list = ZubEventTable::createEventTableList(
        "E9172_a",
        answer({{"a", {{"score", "1"}}}, {"b", {{"trackFile0", "http://b"}, {"score", "much"}}}, {"c", {{"score", "3"}}}}));
    ASSERT_EQ(list.size(), 3u) << "but not the neighbours'";
    // The unreadable score "much" empties b's record, even its readable trackFile, but b keeps its
    // place and uid in the list. That is why uid and trackFile together give just "b".
    EXPECT_EQ(list[1]->uid + list[1]->trackFile, "b");
    EXPECT_EQ(list[2]->score, 3);
    // The score 1 is readable and stands before the bad likeNum, yet it must not be taken: an
    // update is applied as a whole or not at all.
    run->updateEventData("E9172_a", one("u", {{"score", "1"}, {"likeNum", "many"}}));
    EXPECT_EQ(run->score, 40) << "an unreadable answer changes nothing";
}

TEST_F(Records, TheirKeysAreThoseThatTheGameKnowsByNumber) {
    // Compares the keys a table writes with the names of its enum. Keys in a JSON object are
    // unique, so an equal count (with uid added) and each key being known prove that the two sets
    // match. The event table writes its track with the match number, hence the exception for
    // trackFile0.
    auto expectKeysOf = [](auto kind, const std::string& written) {
        const auto known = namesOfEnum(kind).allNames();
        const Json record = json::parse(written);
        EXPECT_EQ(record.size() + 1, known.size()) << "all but the uid";
        for (const auto& [key, value] : record.items())
            EXPECT_THAT(known, testing::Contains(key == "trackFile0" ? "trackFile" : key));
    };
    expectKeysOf(XGlobal::ParseUserData(), ZubUserTable().getUserTableAllJsonData());
    expectKeysOf(XGlobal::ParseEventData(), ZubEventTable().getEventTableAllJsonData());
    expectKeysOf(XGlobal::ParseRevengeData(), ZubRevengeTable().getRevengeTableJsonData());
}

TEST_F(Records, AProfileReadsLenientlyAndListsPairByPlace) {
    ZubUserTable user;
    user.uid = "u";
    user.friendList = {"friend"};
    // Unlike an event record, a profile survives a bad field: brand "x" leaves brandIdx at 0 while
    // the name is still read. The friendList "false" is no list and leaves the friends as they
    // were.
    user.updateUserData(one("u", {{"name", "Ann"}, {"brand", "x"}, {"subscribed", 1}, {"friendList", "false"}}));
    EXPECT_EQ(user.name, "Ann");
    EXPECT_TRUE(user.subscribed && user.brandIdx == 0);
    EXPECT_THAT(user.friendList, ElementsAre("friend"));
    user.updateUserData(one("u", {{"friendList", "uid001,uid002"}}));
    EXPECT_THAT(user.friendList, ElementsAre("uid001", "uid002"));

    const auto ranks = ZubUserTable::createUserTableListByRankScore(answer({{"a", 5}, {"b", "6"}, {"c", 7}}));
    ASSERT_EQ(ranks.size(), 2u) << "a score is a number";
    EXPECT_EQ(ranks[1]->uid + std::to_string(ranks[1]->rankScore), "c7");
    // Entries are matched by index and then by uid. At index 0 both sides have a; at index 1 the
    // list has c but the answer has x, so nothing is set, and the c at index 2 is not searched
    // for. The data must come in the order of the list.
    ZubUserTable::setUserTableListByUserData(ranks,
                                             answer({{"a", {{"name", "A"}}}, {"x", Json::object()}, {"c", {{"name", "C"}}}}));
    EXPECT_EQ(ranks[0]->name, "A");
    EXPECT_EQ(ranks[1]->name, "") << "it came at another place";
}

TEST_F(Records, TheOwnRecordFollowsTheEventAndKeepsItsBestScore) {
    auto me = enterSeason("spring");
    EXPECT_EQ(me->event().time, 9999999);
    me->changeEvent()->carName = "Golf";
    me->changeEvent()->time = 5000;
    enterSeason("summer");
    me->changeEvent()->carName = "M3";
    // changeEvent found that the season had changed and began a new record, so the 5000 from
    // spring is not carried over.
    EXPECT_EQ(me->event().time, 0) << "the spring's run is over";
    EXPECT_EQ(me->event().dataTag, "E9172_summer");

    const std::string scores = "/Gameappdata/getScore";
    struct {
        Json answer;
        int score;
    } cases[] = {{55, 55}, {30, 55}, {-1, 55}, {"80", 55}, {90, 90}};
    // The cases share one player, so each starts from the score the last one left: 55 is taken, 30
    // and -1 are lower, "80" is text and does not count, and 90 raises it. LocalDB must follow
    // each time.
    for (const auto& c : cases) {
        server.on(scores, {.body = answer(c.answer)});
        bool done = false;
        me->syncEventTableScore([&] { done = true; });
        EXPECT_TRUE(wait([&] { return done; }));
        EXPECT_EQ(me->curEventScore(), c.score) << json::write(c.answer);
        EXPECT_EQ(LocalDB::getEventScore("E9172_summer"), c.score);
    }
    EXPECT_TRUE(wait([&] { return asked("/Gameappdata/setRankList") > 0; })) << "the list had less than the player has won";
    // All five syncs together send the score just once, although more than one answer was below
    // 55.
    EXPECT_EQ(asked("/Gameappdata/setRankList"), 1);

    // One fetch at a time. Without a record in the answer nobody is called, and the player has none.
    server.on("/Gameappdata/hgetall", {.body = one("me", {{"carName", "Golf"}, {"score", "10"}})});
    int fetched = 0;
    me->fetchCurEventParseObj([&] { ++fetched; }, false);
    // Adding 10 instead of 1 keeps the callbacks apart: a sum of 10 or 11 would show that the
    // second one had been called.
    me->fetchCurEventParseObj([&] { fetched += 10; }, false);
    EXPECT_TRUE(wait([&] { return fetched > 0; }));
    EXPECT_EQ(fetched, 1);
    EXPECT_EQ(me->event().carName, "Golf");
    // The fetched record says 10, but the player already has 90. The car is taken from the answer;
    // the better score stays.
    EXPECT_EQ(me->event().score, 90);
}

TEST_F(Records, ARunIsUploadedAndItsAddressWrittenIntoTheRecord) {
    auto me = enterSeason("spring");
    me->changeEvent()->curEventMatchIdx = 2;
    server.on("/Gameappdata/hcommit", {.body = answer(nullptr)});
    server.on("/Upload/file", {.body = answer("http://files/1")});
    me->saveUserTrackFile("", "spring", 2); // there is nothing to send
    me->saveUserTrackFile("run bytes", "spring", 2);
    // The upload has two steps: the file goes up first, and the address in its answer is then
    // written into the record by hcommit. Waiting for the second step covers both.
    EXPECT_TRUE(wait([&] { return asked("/Gameappdata/hcommit") == 1; }));
    EXPECT_EQ(me->event().trackFile, "http://files/1#roads2#zub2");
    EXPECT_EQ(asked("/Upload/file"), 1);
    EXPECT_EQ(server.requests().front().file, "run bytes");

    // Meanwhile the player looks for a duel, or leaves the events: others shall race the new run all the same.
    server.on("/Upload/file", {.body = answer("http://files/2"), .delay = 0.1});
    XGlobal::casinoMatchList.resize(1);
    XGlobal::casinoMatchList[0].newRankTag = "casino";
    // One commit was made above, so the first pass waits for the second and the next pass for the
    // third.
    for (int uploads = 2; auto next : {XGlobal::EventType::Casino, XGlobal::EventType::None}) {
        XGlobal::eventType = XGlobal::EventType::BattlePassEvent;
        me->eventTable = ZubEventTable::createEventTableByUid("me", "E9172_spring");
        me->eventTable->curEventMatchIdx = 2;
        me->saveUserTrackFile("better", "spring", 2);
        // The file's answer is delayed by 0.1, so the event changes while the upload is under way.
        // In the second pass there is no eventTable at all, and event() must still be readable.
        XGlobal::eventType = next;
        me->eventTable = next == XGlobal::EventType::None ? nullptr : ZubEventTable::createEventTableByUid("me", "E9172_casino");
        EXPECT_TRUE(wait([&] { return asked("/Gameappdata/hcommit") == uploads; }));
        EXPECT_EQ(me->event().trackFile, "") << "that one is of another event";
        // The last request must name the spring record, although the player has moved on, and
        // carry only the track's key. Parsing without exceptions turns a broken text into a failed
        // comparison.
        const Json sent =
            Json::parse(hash::decodeBase64(server.requests().back().fields["ciphertext"]).value_or(""), nullptr, false);
        EXPECT_EQ(json::getText(sent, "rk"), "E9172_spring");
        EXPECT_EQ(json::getText(sent, "json"), R"({"trackFile2":"http://files/2#roads2#zub2"})");
        ++uploads;
    }
    me->eventTable = ZubEventTable::createEventTableByUid("me", "E9172_spring");
    me->eventTable->trackFile = "http://files/1#roads2#zub2";

    me->saveUserTrackFile("more", "spring", 2);
    enterSeason("summer");
    // The fourth upload follows the first one and the two of the loop. That nothing changes
    // afterwards cannot be waited for directly, so the test waits until no request is left.
    EXPECT_TRUE(wait([&] { return asked("/Upload/file") == 4 && RequestSlot::inFlight() == 0; }));
    EXPECT_EQ(me->event().trackFile, "http://files/1#roads2#zub2") << "the season is over";
}

TEST_F(Records, ThePlayerHearsThatHisRunFoundNoRoom) {
    // The listener stays registered after the test has returned, so the text it writes to has to
    // outlive the function.
    static std::string told;
    RoomCalls::toast.listener = [](const std::string& message) { told = message; };
    auto me = enterSeason("spring");
    server.on("/Upload/file", {.body = R"({"status":0})"});
    me->saveUserTrackFile("run bytes", "spring", 2);
    EXPECT_TRUE(wait([&] { return !told.empty(); }));
    EXPECT_EQ(told, "Your race was not stored: others cannot drive against it");
}

} // namespace
