// Races from the countdown to the result, without any display.

#include <gtest/gtest.h>

#include "CareerRace.h"
#include "race/RaceResult.h"
#include "race/course/RaceCourse.h"

using MatchType = CareerRace::MatchType;

namespace {

// Writes down the moments of the course, in tenths of a second from the countdown.
struct BareRace : CareerRace, CourseListener {
    // Kept in order of arrival, and a name may come more than once: when() takes its first entry,
    // while a test that cares about repeats counts them itself.
    std::vector<std::pair<std::string, int>> moments;
    double begun = 0;

    // The prefab's name has to go before load(), for the scene then builds no display. The five
    // inputs stand in for its buttons and hang under the player's car. The start is noted right
    // before the countdown, so the digit 3 falls at 0.
    explicit BareRace(MatchType type) : CareerRace(type) {
        XGlobal::gameUIPrefab.clear();
        load();
        auto input = [this](const char* name) { return SceneObject::create(name, player().trans)->add<XCarInput>(); };
        player().takeInputs({input("Left"), input("Right"), input("Brake"), input("Nitro"), input("Drift")});
        player().car->updateAutoDriveState(true);
        game.run(1.5f);
        course().setListener(this);
        begun = Clock::time();
        scene().startCountDown(0);
    }
    // Runs before the base closes the game, so the course cannot report to a listener that is
    // already half gone.
    ~BareRace() { course().setListener(nullptr); }
    RaceCourse& course() { return *scene().course; }

    // The small addition keeps a moment that falls a hair short from losing a tenth: 1.5999 s
    // gives 15.999 + 0.05 and is cut to 16, not 15.
    void note(const std::string& what) { moments.emplace_back(what, static_cast<int>((Clock::time() - begun) * 10 + 0.05)); }
    int when(const std::string& what) const {
        const auto found = std::ranges::find(moments, what, &std::pair<std::string, int>::first);
        return found == moments.end() ? -1 : found->second;
    }
    void digitShown(int digit) override { note(std::to_string(digit)); }
    void carsReady() override { note("ready"); }
    void countdownOver() override { note("over"); }
    void timerStarts() override { note("timer"); }
    void carIsOut(int place) override { note("out " + std::to_string(place)); }
    void raceEnded() override { note("end"); }
    void resultIsDue() override { note("result"); }
};

} // namespace

TEST(Course, ARaceRunsFromItsCountdownToItsResultWithoutADisplay) {
    BareRace race(MatchType::Classic);
    ASSERT_FALSE(GameUI::instance);
    race.game.run(5);
    EXPECT_LT(race.player().currentSpeedKPH, 1) << "held until GO";
    race.game.run(3);
    EXPECT_GT(race.player().currentSpeedKPH, 20);
    for (auto [what, due] : {std::pair("3", 0), {"2", 16}, {"1", 32}, {"ready", 45}, {"0", 52}, {"over", 71}})
        EXPECT_NEAR(race.when(what), due, 1) << what;

    // No frame passes between the two presses; the result below has to count both as nitros, and
    // one of them as perfect.
    race.player().inputNitroPressed(nullptr);
    race.player().inputNitroPressed(nullptr);
    race.player().safeDriveTime = 20;
    // finish() gives 0 when the end did not come, so this also proves that the player arrived.
    ASSERT_GT(race.finish(200), 60);
    const auto result = RaceScene::playerResult();
    EXPECT_EQ(result->deeds.place, race.player().rankIdx);
    EXPECT_EQ(result->deeds.perfectNitros, 1);
    EXPECT_EQ(result->deeds.nitros, 2);
    EXPECT_GT(result->deeds.safeDrives, 0);
    EXPECT_EQ(LocalDB::getLevelBestRank(XGlobal::curBigLv, XGlobal::curSubLv), result->deeds.place) << "booked at the line";
    race.game.run(2);
    // The result is due 1.1 s after the end, which the two seconds above leave room for.
    EXPECT_NEAR(race.when("result") - race.when("end"), 11, 1);
    EXPECT_TRUE(race.player().isAI) << "the computer drives on";
}

TEST(Course, TheLastCarIsOutEveryFifteenSecondsUnlessPaused) {
    BareRace race(MatchType::Elimination);
    race.game.run(10);
    RaceCourse::pause(0.5f, false); // a lesson's slow motion: 2 s of the race's clock
    race.game.run(4);
    RaceCourse::resume();
    race.game.runUntil([&] { return race.when("out 2") >= 0; }, 150, "the last but one");
    race.game.run(2);
    // The cars are ready at 45, the slow motion costs 20 (4 s at half speed are worth 2), and the
    // timer waits 10 s more: 165.
    EXPECT_NEAR(race.when("timer"), 45 + 20 + 100, 1);
    // Place 6 goes one interval after the timer, at 165 + 150 = 315, and place 2 after five, at
    // 165 + 750 = 915.
    for (int place = 6; place >= 2; --place)
        EXPECT_NEAR(race.when("out " + std::to_string(place)), 165 + 150 * (7 - place), 2) << place;
    EXPECT_EQ(race.scene().getRacerCount(), 1);
    // The last elimination must not bring the result a second time.
    EXPECT_EQ(std::ranges::count(race.moments, "result", &std::pair<std::string, int>::first), 1);
}

TEST(Course, AnEndForAllKeepsPlacesAndTimes) {
    BareRace race(MatchType::Classic);
    race.game.run(14);
    race.course().endForAll();
    // Pairs each car with its time in order of rank, so one comparison notices a changed place as
    // well as a clock that went on running.
    auto table = [&] {
        std::vector<std::pair<XCarController*, float>> rows;
        for (XCarController* car : race.scene().rankedCars) rows.emplace_back(car, car->totalRunTime);
        return rows;
    };
    const auto atTheEnd = table();
    // Places count from 1 and rows from 0; at() throws if the place lies outside the table.
    EXPECT_EQ(atTheEnd.at(static_cast<std::size_t>(RaceScene::playerResult()->deeds.place) - 1).first, &race.player());
    race.game.run(10);
    EXPECT_EQ(table(), atTheEnd);
}
