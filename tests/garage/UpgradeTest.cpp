// The garage's page for upgrades.

#include "core/MissionTypes.h"
#include "garage/Workshop.h"
#include "garage/workshop/UpgradeDlg.h"

namespace {

using Stat = UpgradeDlg::UpgradeType;
constexpr auto kUpgraded = XGameConfigs::MissionType::UpgradeCar;

struct Upgrades : Workshop {
    // Finds the page in the scene and dereferences it, so a test opens the window before it calls
    // this.
    UpgradeDlg& page() { return *game.find("PopupCanvas/Upgrade")->get<UpgradeDlg>(); }
    static int counted() { return LocalDB::getMissionProgress(kUpgraded, MissionTypes::ContentType::Achieve); }
};

TEST_F(Upgrades, ALevelIsPaidAndTheCarsAtOnce) {
    game.tap("Garage/Car/Tools/Upgrade/Btn-Upgrade"); // he wants one, so it is the next press
    game.run(0.3f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    EXPECT_EQ(text("PopupCanvas/Upgrade/Upgrade/BottomBg/ProcessBar/ValueChange/NextNum"), "195 km/h");
    const float before = LocalDB::gold;
    const int exp = XGlobal::carExp, done = counted();
    game.press(Key::Enter);
    // The second press follows without a pause and must buy nothing: the checks below expect one
    // level, one price of 60 and one step of the mission.
    game.press(Key::Enter); // the button rests
    EXPECT_EQ(upgrades::level(car(0), Stat::TopSpeed), 1);
    EXPECT_EQ(LocalDB::gold, before - 60);
    EXPECT_EQ(XGlobal::carExp, exp + 50);
    EXPECT_EQ(counted(), done + 1);
    game.run(2);
    EXPECT_EQ(text("PopupCanvas/Upgrade/ValueBg/ValueDetail/TopSpeed/ValueNum"), "195 km/h");

    // Choosing another row changes what the same button buys, so this purchase goes to Handle
    // while TopSpeed stays as it was.
    game.tap("PopupCanvas/Upgrade/ValueBg/ValueDetail/Handle");
    game.tap("PopupCanvas/Upgrade/Upgrade/BottomBg/UpgradeBtn");
    EXPECT_EQ(upgrades::level(car(0), Stat::Handle), 1);
    game.run(2);
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_EQ(topWindow(), "Garage");
}

TEST_F(Upgrades, ATaskLeadsFromAnyCarToThePlayersOwn) {
    // A car on show that is not the player's. Pressing the button must raise car 0 instead and
    // bring it into view, leaving the strange car at level 0.
    const int strange = 3;
    CarView::Instance()->updateCurCar(strange, true, false, false);
    open(UIPopup::Upgrade);
    game.tap("PopupCanvas/Upgrade/Upgrade/BottomBg/UpgradeBtn");
    EXPECT_EQ(upgrades::level(car(strange), Stat::TopSpeed), 0);
    EXPECT_EQ(upgrades::level(car(0), Stat::TopSpeed), 1);
    EXPECT_EQ(CarView::Instance()->curCarIdx, 0);
}

TEST_F(Upgrades, NothingIsTakenForNothing) {
    open(UIPopup::Upgrade);
    // One less than the 60 that the first level costs, so the purchase fails at the very edge and
    // the shop opens.
    LocalDB::updateGold(59 - LocalDB::gold, false);
    page().onUpgradeCar(Stat::TopSpeed, false);
    EXPECT_EQ(upgrades::level(car(0), Stat::TopSpeed), 0);
    EXPECT_EQ(LocalDB::gold, 59);
    EXPECT_EQ(topWindow(), "Shop");
    open(UIPopup::Upgrade);

    LocalDB::updateGold(1000, false);
    LocalDB::UpdateExtraExp(5000); // a new licence would open the profile meanwhile
    XGlobal::curDrivingLicense = DrivingLicense::None;
    XGlobal::calculateAllGotExp(false, false);
    // Raises the levels directly, past the page and its prices. The balance is noted only
    // afterwards.
    for (Stat stat : upgrades::kStats)
        while (upgrades::level(car(0), stat) < 10) upgrades::raise(car(0), stat);
    const float before = LocalDB::gold;
    // With 59 + 1000 = 1059 gold the price of a level would be there, so an unchanged balance
    // shows that the full level stops the purchase and not a lack of money.
    page().onUpgradeCar(Stat::TopSpeed, false);
    page().onUpgradeFull();
    EXPECT_EQ(LocalDB::gold, before);
    EXPECT_TRUE(LocalDB::isCarFullLv("Golf"));
    // The levels changed without the page taking part, so it is told to update before its display
    // is checked.
    page().updateUpgradeLabs();
    EXPECT_TRUE(game.isShown("PopupCanvas/Upgrade/Upgrade/BottomBg/MaxLevels"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
}

TEST_F(Upgrades, AllAtOnceCountsWhatWasMissing) {
    open(UIPopup::Upgrade, 1); // another car than the chosen one
    for (int i = 0; i < 4; ++i) upgrades::raise(car(1), Stat::Acc);
    const int done = counted();
    const float before = LocalDB::diamond;
    page().onUpgradeFull();
    EXPECT_TRUE(upgrades::isFull(car(1)));
    // A car has 40 levels in all. Four of them were raised before, so the mission counts the 36
    // that this call adds.
    EXPECT_EQ(counted(), done + 36);
    EXPECT_EQ(LocalDB::diamond, before - 60);
    // The chosen car is still car 0; had the page upgraded that one instead of the car it was
    // opened with, fewer than 40 would be left.
    EXPECT_EQ(upgrades::levelsLeft(car(0)), 40);
}

TEST_F(Upgrades, AVideoRaisesTheFigureOfTheDay) {
    playVideos();
    LocalDB::hasRewardADToUpgrade = true;
    // The stored type counts from 1 and the enum from 0, so a 1 means the first stat.
    const auto today = static_cast<Stat>(LocalDB::GetADUpgradeType(0) - 1);
    open(UIPopup::Upgrade);
    for (Stat stat : upgrades::kStats) {
        page().changeCurUpgradeLab(static_cast<int>(stat));
        EXPECT_EQ(game.isShown("PopupCanvas/Upgrade/Upgrade/Bg/VideoUpgradeBtn"), stat == today);
    }
    page().changeCurUpgradeLab(static_cast<int>(today));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    const float before = LocalDB::gold;
    game.tap("PopupCanvas/Upgrade/Upgrade/Bg/VideoUpgradeBtn");
    upgrades::raise(car(0), today); // bought while it plays
    game.run(5);
    // One level from the purchase and one from the video. The reward must add to the level at the
    // end of the clip; counted from the level at its start, it would give 1.
    EXPECT_EQ(upgrades::level(car(0), today), 2);
    EXPECT_EQ(LocalDB::gold, before);
}

TEST_F(Upgrades, ACarWithoutLevelsIsShownToo) {
    // Without prices there are no levels to buy. Such a car counts as full, and upgrading it fully
    // must leave the 500 diamonds of the fixture alone.
    car(2).upgradePrices.clear();
    open(UIPopup::Upgrade, 2);
    EXPECT_TRUE(game.isShown("PopupCanvas/Upgrade/Upgrade/BottomBg/MaxLevels"));
    page().onUpgradeFull();
    EXPECT_EQ(LocalDB::diamond, 500);
}

} // namespace
