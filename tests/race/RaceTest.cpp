// Whole races of the career, driven by the computer.

#include <malloc.h>

#include <algorithm>

#include <gtest/gtest.h>

#include "CareerRace.h"

using MatchType = CareerRace::MatchType;

TEST(Race, EveryKindRunsToItsEnd) {
    struct Case {
        MatchType type;
        std::size_t racers;
        int laps;          // of the player at the end
        float least, most; // seconds
    };
    for (const Case& c : {Case{MatchType::Classic, 6, 1, 70, 150}, Case{MatchType::OneVsOne, 2, 1, 70, 150},
                          Case{MatchType::Elimination, 6, 0, 80, 90}, Case{MatchType::TimeTrail, 1, 1, 70, 150},
                          Case{MatchType::TestDrive, 2, 1, 70, 150}, Case{MatchType::DriftMode, 6, 2, 130, 300}})
        inNewProcess([&c] {
            SCOPED_TRACE(nameOf(c.type));
            CareerRace race(c.type);
            race.start();
            EXPECT_EQ(race.scene().rankedCars.size(), c.racers);
            EXPECT_EQ(race.scene().obstacleAiCars.size(), race.match.obstacleAiCars.size());
            const float time = race.finish(c.most);
            EXPECT_GT(time, c.least);
            EXPECT_EQ(race.player().curLap, c.laps);
            EXPECT_NEAR(race.player().totalRunTime, time, 1.5f);
            race.game.run(2); // the computer takes over behind the results
            EXPECT_TRUE(race.player().isAI);
            const auto& table = race.scene().rankedCars;
            EXPECT_EQ(table.at(static_cast<std::size_t>(race.player().rankIdx) - 1), &race.player());
            const std::size_t nodes = race.player().totalLapDetectList.size();
            race.game.run(10);
            EXPECT_GT(race.player().totalLapDetectList.size(), nodes + 5);
        });
}

static int objectsAlive() {
    int count = 0;
    auto visit = [&](auto&& again, const SceneObject* object) -> void {
        ++count;
        for (const SceneObject* child : object->children()) again(again, child);
    };
    for (const SceneObject* root : World::roots()) visit(visit, root);
    return count;
}

TEST(Race, TenInARowLeaveNothingBehind) {
    CareerRace race;
    std::vector<int> objects;
    std::vector<std::size_t> bytes;
    for (int i = 0; i < 10; ++i) {
        rng::seed(1); // cars wear nearly the same parts
        race.start();
        objects.push_back(objectsAlive());
        bytes.push_back(mallinfo2().uordblks);
        ASSERT_GT(race.finish(150), 0) << i;
        race.game.run(3);
    }
    EXPECT_NEAR(objects.front(), objects.back(), 60); // exhausts have one to four pipes
    std::vector<long> growth;                         // now and then a decal is drawn for the first time, and stays
    for (std::size_t i = 3; i < bytes.size(); ++i)
        growth.push_back(static_cast<long>(bytes[i]) - static_cast<long>(bytes[i - 1]));
    std::ranges::sort(growth);
    EXPECT_LT(growth[growth.size() / 2], 32 << 10); // the log grows
}
