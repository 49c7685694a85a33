// The races that the computer players are met in.

#include <gtest/gtest.h>

#include <set>

#include "core/XGlobal.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "race/PlayerRecord.h"
#include "testkit/GameRun.h"

namespace {

// Each run in the list is checked against the car, the index and the match it names, then its
// recording is parsed and measured.
TEST(ComputerRuns, CanAllBeRacedAndCoverTheSeason) {
    GameRun game({.scene = ""});
    SceneObject::create("Configs")->add<XGameConfigs>();
    const XGameConfigs& config = *XGameConfigs::instance;
    auto& runs = *SceneObject::create("Runs")->add<PlayerRecord>();
    const std::string index = json::readResource("RoadRecordData/RecordFileList.txt").dump();
    std::set<std::pair<int, std::string>> covered; // match and class
    const Json list = json::readResource("Backend/Runs.json");
    for (const Json& run : list["runs"]) {
        const std::string name = run["name"];
        SCOPED_TRACE(name);
        const XGameConfigs::Car* car = XGameConfigs::carAt(XGlobal::getCarIdxByName(run["car"], -1));
        ASSERT_TRUE(car);
        EXPECT_EQ(nameOf(car->carRangeId), run["class"].get<std::string>());
        // The index is searched as plain text, so the quotes belong to the name; without them a
        // name that begins a longer one would pass.
        EXPECT_NE(index.find('"' + name + '"'), index.npos);
        const int match = run["match"];
        const auto& road = config.battlePassEventDataConfig.at(0).eventMatches.at(static_cast<std::size_t>(match));
        EXPECT_TRUE(name.starts_with(road.newShowSceneName + road.roadNameSuffix));
        covered.emplace(match, run["class"]);

        const auto file = Resources::read("RoadRecordData/" + name + ".bytes");
        ASSERT_TRUE(file);
        // One PlayerRecord parses run after run, so the samples of the run before are dropped
        // before new ones are read and measured.
        runs.timeList.clear();
        for (auto& values : runs.carDataList) values.clear();
        runs.ParseTrackData(true, PlayerRecord::getDecompressedTrackData(file->text()), {}, {});
        ASSERT_TRUE(runs.trackDataVerifyOk);
        float longest = 0;
        for (std::size_t i = 1; i < runs.timeList.size(); ++i)
            longest = std::max(longest, runs.timeList[i] - runs.timeList[i - 1]);
        EXPECT_LE(longest, 0.0415f) << "the ghost would jump"; // times are cut to a millisecond
        const float lasted = runs.timeList.back() - runs.timeList.front();
        // The list holds milliseconds and the samples seconds: a listed 60000 becomes 60, and a
        // recording that spans about 54 to 66 seconds passes.
        EXPECT_NEAR(lasted, run["time"].get<float>() / 1000, 6) << "with the countdown";
    }
    // The set drops repeated pairs, so a second run for the same match and class fills no gap. Two
    // matches need ten different pairs.
    EXPECT_EQ(covered.size(), config.battlePassEventDataConfig[0].eventMatches.size() * 5);
}

} // namespace
