// Experience and licence.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "testkit/GameRun.h"

// Checks how experience is added up and which licence it gives. The first test walks along both
// sides of each limit: 4500 already gives C, while 34000 is still C and B begins one point later.
// The second asks for cars and races separately.
TEST(DrivingLicense, FollowsTheExperience) {
    struct Case {
        int exp;
        DrivingLicense license;
    };
    using enum DrivingLicense;
    for (const Case& c : {Case{-1, None}, Case{0, D}, Case{4499, D}, Case{4500, C}, Case{34000, C}, Case{34001, B},
                          Case{88000, B}, Case{88001, A}, Case{250000, A}, Case{250001, S}})
        EXPECT_EQ(XGlobal::getDriverLicense(c.exp), c.license) << c.exp;
}

TEST(DrivingLicense, CountsCarsUpgradesAndRaces) {
    GameRun game({.scene = "Garage"});
    game.run(0.5f);
    const XGameConfigs::Car& third = XGameConfigs::instance->cars[2]; // of the first class
    EXPECT_EQ(XGlobal::getCarNextUpgradeLevelExp(2, 0), 60);
    EXPECT_EQ(XGlobal::getCarNextUpgradeLevelExp(2, 2), 120);
    XGlobal::calculateAllGotExp(true, true);
    const int before = XGlobal::allGotExp;
    LocalDB::updateCarUnlocked(2, third.name, true, false);
    LocalDB::updateCarAccLevel(third.name, 2);
    XGlobal::calculateAllGotExp(true, false);
    // 120 for the car itself, then 60 and 90 for its two upgrades: 270. The part is counted
    // afresh, not added to the last result.
    EXPECT_EQ(XGlobal::allGotExp, before + 120 + 60 + 90);
    LocalDB::updateSubLevelStar(0, 1, 2, false);
    XGlobal::calculateAllGotExp(false, true);
    // Two stars bring nothing; the third brings the 56 below.
    EXPECT_EQ(XGlobal::allGotExp, before + 270);
    LocalDB::updateSubLevelStar(0, 1, 3, false);
    XGlobal::calculateAllGotExp(false, true);
    EXPECT_EQ(XGlobal::allGotExp, before + 270 + 56);
}
