// Recorded runs: their text, what of a foreign one is believed, and the way there and back.

#include <clocale>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

#include "CareerRace.h"
#include "engine/io/Files.h"
#include "engine/io/Lzma.h"
#include "engine/io/Resources.h"
#include "online/ParsePlayer.h"
#include "race/EventIntro.h"
#include "race/PlayerRecord.h"
#include "race/RunText.h"
#include "testkit/EventRace.h"
#include "testkit/TestServer.h"
#include "vehicle/XCarCamera.h"

static std::string written(float value) {
    std::string text;
    runtext::append(text, value);
    return text;
}

// What the next call finds in memory that it has not written itself.
[[gnu::noinline]] static void leaveDigitsBehind() {
    // Fills the stack that the next call will use. A number whose end is not marked there would
    // drag sevens along. volatile keeps the writes from being dropped, and noinline keeps the
    // array in a frame of its own.
    volatile char stack[4096];
    for (volatile char& place : stack) place = '7';
}

TEST(RunText, NumbersReadAlikeEverywhere) {
    // German writes a decimal comma. The texts must keep the point, or a run recorded under one
    // locale could not be read under another.
    std::setlocale(LC_ALL, "de_DE.UTF-8");
    // Seven significant digits without trailing zeros: 1023.99995 becomes 1024.000 and then
    // "1024". An exact half goes away from zero, so 1234.5625 ends in 563 and not in 562, with
    // either sign. Minus zero loses its sign.
    const std::pair<float, const char*> cases[] = {
        {12.345f, "12.345"},
        {0.0001f, "0.0001"},
        {270, "270"},
        {-103.4417f, "-103.4417"},
        {-0.0f, "0"},
        {1234.5625f, "1234.563"},
        {-1234.5625f, "-1234.563"},
        {1023.99995f, "1024"},
        {100, "100"},
        {1.2345678e7f, "1.234568E+07"},
    };
    for (const auto& [value, text] : cases) {
        leaveDigitsBehind();
        EXPECT_EQ(written(value), text);
    }
    // cut drops digits instead of rounding: 12.3459 would round to 12.346. Below, -0.00005 has
    // nothing left at four places and must not become "-0".
    EXPECT_EQ(written(runtext::cut(12.3459f, 3)), "12.345");
    EXPECT_EQ(written(runtext::cut(-0.00005f, 4)), "0");
    // -3e6 with four places would be -3e10 as a whole number, beyond 32 bits. It stops at
    // -2147483648, which is -214748.36 after dividing by 10000.
    EXPECT_EQ(runtext::cut(-3e6f, 4), -214748.36f) << "a car that fell out of the world";

    EXPECT_EQ(runtext::read(" +1.5e2 "), 150);
    // The whole text has to be one finite number that fits a float. Taking what can be read at the
    // front would turn "1,5" into 1 and "1 2" into 1.
    for (const char* none : {"", " ", "1,5", "nan", "inf", "1e99", "+-1", "1 2", "0x10", "zub#1"})
        EXPECT_FALSE(runtext::read(none)) << none;
}

// Ten fields, the least that counts as a sample. With nine it is passed over; an eleventh is
// ignored.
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
    // A run is time:sample: repeated and closed by #zub. Downloads must open with zub#, runs of
    // the game must not. At least two samples have to remain. A sample of the wrong length costs
    // no more than itself, but an unreadable number or nan refuses the whole run.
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
    XGlobal::opponentPlayer = makeRival("SomeRun");
    for (const Case& one : cases) {
        int good = 0, bad = 0;
        runs.initOpponentData({}, {}); // waits for its file
        runs.ParseTrackData(
            one.builtIn, one.text, [&good] { ++good; }, [&bad] { ++bad; });
        // The counters are compared with 0 or 1, so this also fails when a callback comes twice or
        // both of them come.
        EXPECT_EQ(good, one.samples > 0) << one.what;
        EXPECT_EQ(bad, one.samples == 0) << one.what;
        EXPECT_EQ(runs.getDataCount(), one.samples) << one.what;
        EXPECT_EQ(runs.trackDataVerifyOk, one.samples > 0) << one.what;
    }
}

TEST(Run, EveryWayOfLoadingEndsWithOneAnswer) {
    GameRun game;
    PlayerRecord::init();
    PlayerRecord& runs = *PlayerRecord::Instance;
    const std::string folder = newStore();
    std::filesystem::create_directory(folder + "/RoadRecordData");
    const std::string run = lzma::compress(straightRun(2000)).value();
    std::ofstream(folder + "/RoadRecordData/Straight0.bytes") << run;
    // The same good run one folder higher: if it is refused, that is due to its path and not to
    // its content.
    std::ofstream(folder + "/Outside.bytes") << run;
    Resources::mountFolder(folder);
    TestServer server;
    server.on("/run", {.body = lzma::compress("zub#" + straightRun(2000)).value()});
    // Well formed apart from its length: unpacked it exceeds 4 MiB, which the line below makes
    // sure of, while it travels compressed and is much smaller.
    const std::string endless = "zub#" + straightRun(130000);
    ASSERT_GT(endless.size(), 4u << 20);
    server.on("/endless", {.body = lzma::compress(endless).value()});
    // Exactly kLeastBytes long, which is still too short: a download needs more than that.
    server.on("/short", {.body = run.substr(0, PlayerRecord::kLeastBytes)});
    server.on("/silent", {.fault = TestServer::Fault::Silent});
    std::string bomb = run;
    // Bytes 5 to 12 of the LZMA header hold the unpacked size, lowest byte first. Byte 9 therefore
    // counts in steps of 2^32.
    bomb[9] = 1; // claims 4 GB more
    server.on("/bomb", {.body = bomb});

    // A name stands for a file in RoadRecordData and must match it in full; paths that lead
    // elsewhere give nothing, even when the file exists. A "#zub3" behind an address does not
    // hinder the download.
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
        {server.url("/endless"), 0},
        {server.url("/nothing"), 0},
        {server.url("/silent"), 0},
        {"httpx://here", 0},
    };
    for (const auto& [link, samples] : cases) {
        XGlobal::opponentPlayer = makeRival(link);
        int good = 0, bad = 0;
        runs.initOpponentData([&good] { ++good; }, [&bad] { ++bad; });
        // The server answers in real time while the game's clock is advanced by hand, so web links
        // get a millisecond of sleep per frame. The silent server is given frames of 0.1 s, up to
        // 300 s of game time, so that the waiting can run out.
        for (int i = 0; i < 3000 && !good && !bad; ++i) {
            if (link.starts_with("http")) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            game.frame(link.ends_with("silent") ? 0.1f : 0.01f);
        }
        // One more second, in which a late second answer would show up in the counters.
        game.run(1);
        EXPECT_EQ(good, samples > 0) << link;
        EXPECT_EQ(bad, samples == 0) << link;
        EXPECT_EQ(runs.getDataCount(), samples) << link;
    }
}

TEST(Run, DevelopersReadPlainOnes) {
    GameRun game;
    PlayerRecord::init();
    PlayerRecord& runs = *PlayerRecord::Instance;
    // Plain text without marks at either end. The middle sample has two fields instead of ten and
    // is passed over, so two remain of three.
    Files::persistent().write("1_0", "1:" + kSample + ":2:1,2:3:" + kSample);
    runs.initRecordData("Missing");
    runs.initRecordData("../1_0");
    EXPECT_EQ(runs.getDataCount(), 0);
    runs.initRecordData("1_0");
    EXPECT_EQ(runs.getDataCount(), 2);
    PlayerRecord::testCompressData();
    EXPECT_TRUE(game.logged("compressSuccess: True"));
    runs.TestLoadLocalData();
    game.run(1);
    EXPECT_GT(runs.getDataCount(), 1000);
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
    // Time and place of the car in each frame, against which the recording is held at the end.
    std::vector<std::pair<float, Vec3>> seen;
    for (int i = 0; i < 1000; ++i) {
        race.game.frame();
        seen.emplace_back(Clock::levelTime(), race.player().carBody->position());
    }
    GameUI::levelComplete = true;
    const std::string text = runs.getTrackRecordByteData();
    // Asking for the text closes the recording. A second call must return the same text and not
    // append another end.
    EXPECT_EQ(text, runs.getTrackRecordByteData()) << "closed once";
    const auto sent = runs.getCompressedTrackData();
    ASSERT_TRUE(sent);
    EXPECT_LT(sent->size(), text.size() / 2);
    // The clearing that this starts comes with a delay and could hit what initOpponentData has
    // begun since. After six seconds the new recording must still have its opening mark.
    runs.DestroyOpponent(); // empties the recording later
    XGlobal::opponentPlayer = makeRival("SomeRun");
    runs.initOpponentData({}, {});
    race.game.run(6);
    EXPECT_EQ(runs.playerRecordData, "zub#");

    runs.initOpponentData({}, {});
    // Read as a foreign run, with false, because the recording carries the mark that downloads
    // need.
    runs.ParseTrackData(false, PlayerRecord::getDecompressedTrackData(*sent), {}, {});
    ASSERT_TRUE(runs.trackDataVerifyOk);
    ASSERT_GT(runs.getDataCount(), 500);
    std::size_t at = 0;
    for (std::size_t i = 0; i < runs.timeList.size(); ++i) {
        // For the first sample, i - (i > 0) is 0, so it is compared with itself and no index falls
        // below zero.
        EXPECT_LT(runs.timeList[i] - runs.timeList[i - (i > 0)], 0.0415f);
        while (at < seen.size() && seen[at].first < runs.timeList[i] - 0.005f) ++at;
        ASSERT_LT(at, seen.size());
        // The first three columns are x, y and z. They are compared with the first frame seen no
        // more than 5 ms before the sample; as the times rise, the search goes on from where it
        // stopped.
        const Vec3 recorded(runs.carDataList[0][i], runs.carDataList[1][i], runs.carDataList[2][i]);
        EXPECT_LT(glm::distance(recorded, seen[at].second), 2.5f) << "within a step";
    }
    EXPECT_GT(runs.carDataList[PlayerRecord::CAR_PATH_COUNT].back(), 3);
}

// --- races against them

static bool inRace() { return RaceScene::instance && RaceScene::instance->racingStarted && !UILoading::instance; }
// True from the moment the event race counts, which comes after the film and the countdown.
static bool counts() { return RaceScene::eventReady; }

// Puts the run into a new folder as if it came with the game and returns the name to use as its
// link. The text must therefore not begin with zub#.
static std::string shipped(const std::string& text) {
    const std::string folder = newStore();
    std::filesystem::create_directory(folder + "/RoadRecordData");
    std::ofstream(folder + "/RoadRecordData/Straight0.bytes") << lzma::compress(text).value();
    Resources::mountFolder(folder);
    return "Straight0";
}

TEST(Duel, GhostsKeepToTheirRunAndLeadUntilTheyAreCaught) {
    GameRun game;
    waitForGarage(game);
    startEventRace(shipped(straightRun(500)));
    ASSERT_TRUE(game.runUntil([] { return EventIntro::instance && inRace(); }, 20, "the film"));
    game.press(Key::Escape);
    ASSERT_TRUE(game.runUntil(counts, 8, "the countdown"));
    RaceScene& race = *RaceScene::instance;
    PlayerRecord& runs = *PlayerRecord::Instance;
    // The ghost is not among the computer's cars; it hangs on PlayerRecord, and without a collider
    // nobody can bump into it.
    EXPECT_TRUE(race.getAICarControl().empty());
    const SceneObject* ghost = runs.opponentCarTrans;
    ASSERT_TRUE(ghost);
    EXPECT_FALSE(ghost->getInChildren<Collider>());
    MeshRenderer* body = ghost->child("CarBody")->getInChildren<MeshRenderer>();
    auto hidden = [&] { return body->material(0)->getFloat("_Near"); };
    RaceScene::player()->trans->setPosition(ghost->position());
    // Called directly, so that the ghost reacts to the player's new place without a whole game
    // frame moving the cars apart.
    runs.frame();
    EXPECT_EQ(hidden(), 1) << "two cars in one place";
    RaceScene::player()->trans->setPosition(RaceScene::player()->trans->toWorld({3, 0, 0}));
    runs.frame();
    EXPECT_EQ(hidden(), 0);

    const float start = Clock::levelTime();
    float last = 0, longest = 0;
    // Uneven frames, from far shorter to far longer than a step of the recording: the place must
    // follow from the time and not from the number of frames.
    for (const float frame : {0.02f, 0.033f, 0.007f, 0.25f, 0.016f, 0.05f})
        for (int i = 0; i < 15; ++i) {
            game.frame(frame);
            const float due = (Clock::levelTime() - start) * 50, at = ghost->position().z; // 50 m/s
            EXPECT_LE(at, due + 0.1f);
            // The ghost may lag by one step of 0.04 s, 2 m at this speed, but the line above lets
            // it run ahead by no more than 0.1 m.
            EXPECT_GT(at, due - 0.04f * 50 - 0.1f) << "with frames of " << frame;
            if (frame == 0.007f) longest = std::max(longest, at - last);
            last = at;
        }
    // At 50 m/s a frame of 0.007 s is worth 0.35 m. A ghost that jumped from sample to sample
    // would move by metres at once.
    EXPECT_LT(longest, 0.5f) << "it glides between the steps";

    EXPECT_EQ(runs.checkMyselfRank(0, 0), 2);
    EXPECT_EQ(runs.checkMyselfRank(99, 0), 1);
    game.run(6);
    EXPECT_FALSE(runs.opponentCarTrans) << "it has finished";
    // The same 99 that gave first place before now gives second, since a ghost that has finished
    // cannot be overtaken any more.
    EXPECT_EQ(runs.checkMyselfRank(99, 0), 2);
    EXPECT_EQ(game.logged("Exception"), false);
}

TEST(Duel, AnOpponentWithoutARunLeadsBackWithAWord) {
    GameRun game;
    waitForGarage(game);
    startEventRace("Missing0");
    ASSERT_TRUE(game.runUntil([] { return World::sceneName() == "Garage"; }, 20, "the garage"));
    // The garage alone is not enough: the player must also be told why there was no race.
    EXPECT_TRUE(game.runUntil([&] { return game.isShown("NoticeManager/Normal"); }, 2, "what happened"));
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
}

// Restarted or left in each part of the film, and skipped twice: every time the next race starts as the first one did.
TEST(Duel, FilmsCanBeLeftAtAnyMoment) {
    GameRun game;
    waitForGarage(game);
    const std::string run = shipped(straightRun(3000));
    int number = 0;
    for (const float moment : {0.3f, 4.7f, 9.2f, 14.6f, 17.0f}) {
        // Races without a run and with one take turns: 0.3, 9.2 and 17 s have none, 4.7 and 14.6 s
        // have one. The first two moments restart, the other three go back to the garage.
        startEventRace(number++ % 2 ? run : "");
        ASSERT_TRUE(game.runUntil([] { return EventIntro::instance && inRace(); }, 20, "the film")) << moment;
        game.run(moment);
        MsgFacade::sendMsg(moment > 9 ? MsgType::BackToGarage : MsgType::RestartGame);
        // Waits until the old scene is gone. Otherwise inRace below could still be true for the
        // race that is being left.
        ASSERT_TRUE(game.runUntil([] { return !RaceScene::instance; }, 5, "the way out"));
        game.run(1);
        if (moment > 9)
            ASSERT_TRUE(game.runUntil([] { return World::sceneName() == "Garage" && !UILoading::instance; }, 20, "the garage"));
        else
            ASSERT_TRUE(game.runUntil(inRace, 20, "the race again"));
    }
    startEventRace(run);
    ASSERT_TRUE(game.runUntil([] { return EventIntro::instance && inRace(); }, 20, "the film"));
    // Noted during the film, to see that the skipped film leaves the car on its place at the
    // start.
    const Vec3 grid = RaceScene::player()->trans->position();
    game.run(1);
    EXPECT_TRUE(game.tap("GameUI/SkipEventStartingShow"));
    // The second skip comes right after the tap and must not start the race twice or move the car.
    game.press(Key::Escape);
    ASSERT_TRUE(game.runUntil([] { return GameUI::isReady; }, 12, "the start"));
    EXPECT_LT(glm::distance(RaceScene::player()->trans->position(), grid), 0.5f);
    EXPECT_FALSE(EventIntro::instance);
    game.run(4);
    EXPECT_GT(RaceScene::player()->currentSpeedKPH, 30);
    EXPECT_EQ(Camera::main(), XCarCamera::instance->sceneCam);
}

TEST(Duel, AGhostTakesAnotherShaderAndColour) {
    GameRun game;
    waitForGarage(game);
    startEventRace(shipped(straightRun(500)));
    ASSERT_TRUE(game.runUntil([] { return EventIntro::instance && inRace(); }, 20, "the film"));
    PlayerRecord& runs = *PlayerRecord::Instance;
    const auto body = runs.getOpponentCarTrans()->get<MeshRenderer>("CarBody/Meshes/Car_Body")->material();
    const auto wheel =
        runs.getOpponentCarTrans()->child("CarBody/Wheels")->getAllInChildren<MeshRenderer>(false).front()->material();
    const Color red(1, 0, 0, 0.5f), green(0, 1, 0, 0.2f);
    // An unknown shader name changes nothing, not even the colour handed over with it.
    runs.setOpponentCarShader(true, red, "no such shader", false, -1);
    EXPECT_NE(body->getColor("_TintColor"), red);
    runs.setOpponentCarShader(true, red, "ghost", false, -1);
    EXPECT_EQ(body->getColor("_TintColor"), red);
    // With false the colour goes to the body alone: its opacity is the 0.2 of the alpha, and the
    // wheel stays at 1.
    runs.updateOpponentCarColor(green, false);
    EXPECT_EQ(body->getFloat("_Opacity"), 0.2f);
    EXPECT_EQ(wheel->getFloat("_Opacity"), 1);
    runs.updateOpponentCarColor(green, true);
    // With true the wheels fade as well, but in white: they take the alpha and not the green.
    EXPECT_EQ(wheel->getColor("_TintColor"), Color(1, 1, 1, 0.2f));
    RaceScene::instance->updateAIOpponentCarColor(red);
    EXPECT_EQ(body->getColor("_TintColor"), red);
    EXPECT_EQ(wheel->getFloat("_Opacity"), 0.5f);
}

// Another player's game may have written anything into his record and his run.
TEST(Duel, NonsenseInARecordStopsNobody) {
    GameRun game;
    waitForGarage(game);
    // Ten fields, so it passes as a sample. The values lie close to the largest float, about
    // 3.4e38, and differences or squares of them overflow.
    const std::string far = "1e38,-1e38,3e38,9e37,-1e38,0,-1e30,1e30,1e38,-1e38";
    std::string run;
    // Times that stand still, run backwards and leap, so a step between two samples can be zero,
    // negative or huge.
    for (const char* time : {"5", "5", "-1e38", "5.1", "5.2", "1e38"}) run += time + (":" + far + ":");
    for (int i = 0; i < 2000; ++i) run += std::to_string(i * i) + ":1:"; // too short to be samples
    run += "#zub";
    for (const std::string& track : {shipped(run), std::string()}) {
        startEventRace(track);
        ParsePlayer& rival = *XGlobal::opponentPlayer;
        // Far too long for any label, with a line break, two bytes that never occur in UTF-8, and
        // placeholders of two kinds of formatting.
        rival.userTable->name = std::string(20000, 'W') + "\n\xff\xfe{0}%s";
        rival.userTable->country = "../../etc";
        rival.userTable->avatarUrl = "/dev/zero";
        // The lowest int, written as a difference because 2147483648 itself does not fit an int.
        // As an index it lies below any list, and its negation overflows.
        rival.userTable->defAvatar = rival.userTable->brandIdx = -2147483647 - 1;
        ZubEventTable& record = *rival.eventTable;
        record.carName = "../Nothing";
        record.time = 2147483647;
        // Wheels and decal get the highest int and the other parts the lowest, so both ends of the
        // index checks are tried.
        for (int* part : {&record.colorIdx, &record.tailIdx, &record.wheelIdx, &record.bumpersFIdx, &record.decalIdx,
                          &record.hoodIdx, &record.licenseIdx, &record.exhaustIdx, &record.nitroFxIdx})
            *part = (part == &record.wheelIdx || part == &record.decalIdx) ? 2147483647 : -2147483647 - 1;
        // The record is spoiled after the race was asked for and before it has loaded, so the film
        // and the cars are built from these values.
        ASSERT_TRUE(game.runUntil([] { return EventIntro::instance && inRace(); }, 20, "the film"));
        game.run(2);
        game.press(Key::Escape);
        ASSERT_TRUE(game.runUntil([] { return GameUI::isReady; }, 12, "the start"));
        game.run(4);
        EXPECT_GT(RaceScene::player()->currentSpeedKPH, 30);
        // The results and the way back have to survive the record too; the second round then
        // starts from the garage, this time without a run.
        GameUI::instance->gameOver();
        game.run(8);
        EXPECT_FALSE(game.logged("Exception"));
        MsgFacade::sendMsg(MsgType::BackToGarage);
        ASSERT_TRUE(game.runUntil([] { return World::sceneName() == "Garage" && !UILoading::instance; }, 20, "the garage"));
    }
}
