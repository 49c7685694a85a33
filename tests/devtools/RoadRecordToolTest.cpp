/*
 * Writes recorded runs through RoadRecordTool and reads them back by name, in a new folder that
 * serves both as mounted and as shipped data.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "devtools/RoadRecordTool.h"
#include "engine/io/Files.h"
#include "engine/io/Resources.h"
#include "testkit/GameRun.h"

TEST(RoadRecordTool, NumbersTheRunsOfEachCar) {
    GameRun game({.scene = "Garage"});
    const std::string folder = newStore();
    Resources::mountFolder(folder);
    Files::setShipped(folder);
    XGameConfigs::Match match;
    match.scene = "Harbour";
    match.roadNameSuffix = "s";
    // Only the address is kept, so the match has to outlive the writes below.
    XGlobal::curCfgMatch = &match;
    const std::string car = XGlobal::getCarNameByIdx(LocalDB::curCarIdx), run(200, 'r');

    RoadRecordTool::Instance()->WriteRoadData(std::string(99, 'r'));
    ASSERT_TRUE(RoadRecordTool::instance) << "too short: nothing is written";
    RoadRecordTool::Instance()->WriteRoadData(run);
    // A successful write ends the instance. The next Instance() call starts afresh and has to
    // learn from the stored index that number 0 is taken.
    EXPECT_FALSE(RoadRecordTool::instance);
    RoadRecordTool::Instance()->WriteRoadData(run + "2"); // another day, with the index that was written
    EXPECT_EQ(RoadRecordTool::LoadFileData("Harbours" + car + "0"), run);
    EXPECT_EQ(RoadRecordTool::LoadFileData("Harbours" + car + "1"), run + "2");
    EXPECT_EQ(RoadRecordTool::Instance()->recordFileNameData["Harbour"]["s"][car].size(), 2u);
}
