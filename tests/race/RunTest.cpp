// Recorded runs: their text, what of a foreign one is believed, and the way there and back.

#include <clocale>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

#include "CareerRace.h"
#include "engine/Lzma.h"
#include "engine/Resources.h"
#include "online/ParsePlayer.h"
#include "race/PlayerRecord.h"
#include "race/RunText.h"
#include "testkit/TestServer.h"

static std::string written(float value) {
    std::string text;
    runtext::append(text, value);
    return text;
}

TEST(RunText, NumbersReadAlikeEverywhere) {
    std::setlocale(LC_ALL, "de_DE.UTF-8");
    const std::pair<float, const char*> cases[] = {
        {12.345f, "12.345"},   {0.0001f, "0.0001"},        {270, "270"},           {-103.4417f, "-103.4417"}, {-0.0f, "0"},
        {1234.5625f, "1234.563"}, {-1234.5625f, "-1234.563"}, {1023.99995f, "1024"}, {100, "100"},              {1.2345678e7f, "1.234568E+07"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(written(value), text);
    EXPECT_EQ(written(runtext::cut(12.3459f, 3)), "12.345");
    EXPECT_EQ(written(runtext::cut(-0.00005f, 4)), "0");
    EXPECT_EQ(runtext::cut(-3e6f, 4), -214748.36f) << "a car that fell out of the world";

    EXPECT_EQ(runtext::read(" +1.5e2 "), 150);
    for (const char* none : {"", " ", "1,5", "nan", "inf", "1e99", "+-1", "1 2", "0x10", "zub#1"}) EXPECT_FALSE(runtext::read(none)) << none;
}

static std::shared_ptr<ParsePlayer> rival(const std::string& trackFile) {
    auto player = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("rival"), 1, false, false);
    player->eventTable = ZubEventTable::createEventTableByUid("rival", "E9172_test");
    player->eventTable->carName = "Camaro";
    player->eventTable->trackFile = trackFile;
    return player;
}

static const std::string kSample = "1,2,3,4,5,6,0,2,7,80";

TEST(Run, ForeignTextsAreBelievedWhenWhole) {
    GameRun game;
    PlayerRecord::init();
    PlayerRecord& runs = *PlayerRecord::Instance;
    struct Case {
        const char* what;
        bool builtIn;
        std::string text;
        int samples; // 0: refused
    };
    const Case cases[] = {
        {"a download", false, "zub#1:" + kSample + ":2:" + kSample + ":#zub", 2},
        {"a download without its mark", false, "1:" + kSample + ":2:" + kSample + ":#zub", 0},
        {"a run of the game", true, "1:" + kSample + ":2:" + kSample + ":#zub", 2},
        {"one with a mark that it must not have", true, "zub#1:" + kSample + ":2:" + kSample + ":#zub", 0},
        {"something behind the end", false, "zub#1:" + kSample + ":2:" + kSample + ":#zub\n", 0},
        {"one sample", false, "zub#1:" + kSample + ":#zub", 0},
        {"a short sample and a long one", false, "zub#1:1,2,3,4,5,6,7,8,9:2:" + kSample + ",x:3:" + kSample + ":#zub", 2},
        {"an unreadable number", false, "zub#1:" + kSample + ":2:" + kSample + ":3:x" + kSample + ":#zub", 0},
        {"a number that is none", false, "zub#1:" + kSample + ":nan:" + kSample + ":3:" + kSample + ":#zub", 0},
        {"nothing", false, "", 0},
        {"marks alone", false, "zub#::::#zub", 0},
    };
    XGlobal::opponentPlayer = rival("SomeRun");
    for (const Case& one : cases) {
        int good = 0, bad = 0;
        runs.initOpponentData({}, {}); // waits for its file
        runs.ParseTrackData(one.builtIn, one.text, [&good] { ++good; }, [&bad] { ++bad; });
        EXPECT_EQ(good, one.samples > 0) << one.what;
        EXPECT_EQ(bad, one.samples == 0) << one.what;
        EXPECT_EQ(runs.getDataCount(), one.samples) << one.what;
        EXPECT_EQ(runs.trackDataVerifyOk, one.samples > 0) << one.what;
    }
}

// A run of so many samples, one each 0.02 s along z.
static std::string straightRun(int samples) {
    std::string text;
    for (int i = 0; i < samples; ++i) {
        runtext::append(text, runtext::cut(5 + 0.02f * static_cast<float>(i), 3));
        text += ":0,1," + std::to_string(i) + ",0,0,0,0,0," + std::to_string(i / 100) + ",9:";
    }
    return text + "#zub";
}

TEST(Run, EveryWayOfLoadingEndsWithOneAnswer) {
    GameRun game;
    PlayerRecord::init();
    PlayerRecord& runs = *PlayerRecord::Instance;
    const std::string folder = newStore();
    std::filesystem::create_directory(folder + "/RoadRecordData");
    const std::string run = lzma::compress(straightRun(2000)).value();
    std::ofstream(folder + "/RoadRecordData/Straight0.bytes") << run;
    std::ofstream(folder + "/Outside.bytes") << run;
    Resources::mountFolder(folder);
    TestServer server;
    server.on("/run", {.body = lzma::compress("zub#" + straightRun(2000)).value()});
    server.on("/short", {.body = run.substr(0, PlayerRecord::kLeastBytes)});
    server.on("/silent", {.fault = TestServer::Fault::Silent});
    std::string bomb = run;
    bomb[9] = 1; // claims 4 GB more
    server.on("/bomb", {.body = bomb});

    const std::pair<std::string, int> cases[] = {
        {"Straight0", 2000},
        {"../Outside", 0},
        {folder + "/RoadRecordData/Straight0", 0},
        {"Strai", 0},
        {"Missing0", 0},
        {server.url("/run"), 2000},
        {server.url("/run") + "#zub3", 2000},
        {server.url("/short"), 0},
        {server.url("/bomb"), 0},
        {server.url("/nothing"), 0},
        {server.url("/silent"), 0},
        {"httpx://here", 0},
    };
    for (const auto& [link, samples] : cases) {
        XGlobal::opponentPlayer = rival(link);
        int good = 0, bad = 0;
        runs.initOpponentData([&good] { ++good; }, [&bad] { ++bad; });
        for (int i = 0; i < 3000 && !good && !bad; ++i) {
            if (link.starts_with("http")) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            game.frame(link.ends_with("silent") ? 0.1f : 0.01f);
        }
        game.run(1);
        EXPECT_EQ(good, samples > 0) << link;
        EXPECT_EQ(bad, samples == 0) << link;
        EXPECT_EQ(runs.getDataCount(), samples) << link;
    }
}

// What a race writes, another game reads; and no old race empties the recording of the next one.
TEST(Run, RecordedRacesCanBeRead) {
    CareerRace race;
    PlayerRecord& runs = *PlayerRecord::Instance;
    race.load();
    runs.beginRecording();
    runs.updateStartState(true);
    race.game.run(0.5f);
    race.scene().StartRacing();
    std::vector<std::pair<float, Vec3>> seen;
    for (int i = 0; i < 1000; ++i) {
        race.game.frame();
        seen.emplace_back(Clock::levelTime(), race.player().carBody->position());
    }
    GameUI::levelComplete = true;
    const std::string text = runs.getTrackRecordByteData();
    EXPECT_EQ(text, runs.getTrackRecordByteData()) << "closed once";
    const auto sent = runs.getCompressedTrackData();
    ASSERT_TRUE(sent);
    EXPECT_LT(sent->size(), text.size() / 2);
    runs.DestroyOpponent(); // empties the recording later
    XGlobal::opponentPlayer = rival("SomeRun");
    runs.initOpponentData({}, {});
    race.game.run(6);
    EXPECT_EQ(runs.playerRecordData, "zub#");

    runs.initOpponentData({}, {});
    runs.ParseTrackData(false, PlayerRecord::getDecompressedTrackData(*sent), {}, {});
    ASSERT_TRUE(runs.trackDataVerifyOk);
    ASSERT_GT(runs.getDataCount(), 500);
    std::size_t at = 0;
    for (std::size_t i = 0; i < runs.timeList.size(); ++i) {
        EXPECT_LT(runs.timeList[i] - runs.timeList[i - (i > 0)], 0.0415f);
        while (at < seen.size() && seen[at].first < runs.timeList[i] - 0.005f) ++at;
        ASSERT_LT(at, seen.size());
        const Vec3 recorded(runs.carDataList[0][i], runs.carDataList[1][i], runs.carDataList[2][i]);
        EXPECT_LT(glm::distance(recorded, seen[at].second), 2.5f) << "within a step";
    }
    EXPECT_GT(runs.carDataList[PlayerRecord::CAR_PATH_COUNT].back(), 3);
}
