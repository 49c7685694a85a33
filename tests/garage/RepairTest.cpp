// Worn cars and their repair.

#include "core/MissionTypes.h"
#include "engine/WallClock.h"
#include "garage/Repairs.h"
#include "garage/Workshop.h"
#include "garage/workshop/MaintainDlg.h"
#include "garage/workshop/MaintainTimerDlg.h"

namespace {

// Wears cars down and has them repaired at once, for gold, for diamonds, for a video or by mere
// waiting. Time is moved by setting WallClock, not by playing on, since a repair is measured from
// the clock. Nearly every test checks that the wear is gone, and some that a repair is paid for
// and counted only once.
struct RepairShop : Workshop {
    MaintainDlg& dialog() { return *game.find("PopupCanvas/Maintain")->get<MaintainDlg>(); }
    static void wear(int idx, float much) {
        // The update adds, so this first takes off whatever wear there is, and the next line sets
        // the exact amount. It relies on the sum stopping at zero.
        LocalDB::updateCarReducedMaintainNum(car(idx).name, -100, false);
        LocalDB::updateCarReducedMaintainNum(car(idx).name, much, false);
    }
    static int counted() {
        return LocalDB::getMissionProgress(XGameConfigs::MissionType::MaintenanceCar, MissionTypes::ContentType::Achieve);
    }
};

TEST_F(RepairShop, AtOnceForNothing) {
    wear(0, 95);
    const int done = counted();
    open(UIPopup::Maintain);
    EXPECT_TRUE(game.isShown("PopupCanvas/Maintain/Bench/State/NeedRepair"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.press(Key::Enter);
    game.run(1);
    EXPECT_EQ(repairs::wear(0), 0);
    EXPECT_EQ(counted(), done + 1);
    EXPECT_TRUE(game.isShown("PopupCanvas/Maintain/Bench/State/Sound"));
    // Asked for a second time on a sound car, the repair must not add to the mission's progress
    // again.
    dialog().onInstantRepair(); // nothing is left to do
    game.run(0.1f);
    EXPECT_EQ(counted(), done + 1);
    // With the work done the focus has moved on, so the same key that repaired now leaves.
    EXPECT_EQ(EventSystem::current()->focus()->name, "BtnBack");
    game.press(Key::Enter);
    game.run(0.3f);
    EXPECT_EQ(topWindow(), "Garage");
}

TEST_F(RepairShop, OneThatTakesTimeCostsByItsCar) {
    own(9);
    wear(9, 100);
    open(UIPopup::Maintain);
    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    dialog().onGoldRepair();
    game.run(0.2f);
    EXPECT_EQ(LocalDB::gold, gold - 2700);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // Ends the repair that the gold has just started; both prices are paid in full.
    dialog().onDiamondRepair();
    EXPECT_EQ(LocalDB::diamond, diamonds - 10); // 3000 s
    EXPECT_EQ(repairs::wear(9), 0);
    EXPECT_FALSE(repairs::isRunning(9));

    // One diamond for every 300 seconds begun: 3000 s cost 10, 300.5 s round up to 2, and a time
    // already over costs nothing.
    for (auto [seconds, price] : {std::pair{300.5f, 2}, {300.0f, 1}, {0.02f, 1}, {-5.0f, 0}})
        EXPECT_EQ(repairs::diamonds(seconds), price) << seconds;
    LocalDB::updateGold(-LocalDB::gold, false);
    wear(9, 50);
    // Without gold the payment fails, and no repair may be started for free.
    EXPECT_FALSE(repairs::payGold(9));
    EXPECT_FALSE(repairs::isRunning(9));
}

TEST_F(RepairShop, ARepairOutlastsNoWrongClock) {
    own(9);
    wear(9, 100);
    repairs::start(9);
    EXPECT_LT(repairs::elapsed(9), 5);
    // The start now lies 400 days in the future. Such a repair has to count as finished, or the
    // car would be gone for all that time.
    WallClock::set(WallClock::now() - 400 * 86400.0); // it was a year ahead
    EXPECT_GE(repairs::elapsed(9), repairs::duration(9));
}

TEST_F(RepairShop, ARepairEndsWithoutItsDialog) {
    wear(0, 50);
    repairs::start(0);
    EXPECT_TRUE(XGlobal::CheckCarIsMainttaining(0));
    // Wear of 50 takes 150 seconds and 100 takes 300, so both jumps of the clock end one second
    // past the finish.
    WallClock::set(WallClock::now() + 151);
    // The question itself settles the finished repair: no window is open, and yet the wear is gone
    // in the next line.
    EXPECT_FALSE(XGlobal::CheckCarIsMainttaining(0));
    EXPECT_EQ(repairs::wear(0), 0);

    wear(0, 100);
    repairs::start(0);
    EXPECT_FALSE(XGlobal::CheckCarCanUse_Maintain(0));
    WallClock::set(WallClock::now() + 301);
    EXPECT_TRUE(XGlobal::CheckCarCanUse_Maintain(0)) << "who asks for a car that is ready gets it";
}

TEST_F(RepairShop, TheSmallWindowEndsARepairForTwoDiamonds) {
    auto openTimer = [&]() -> MaintainTimerDlg& {
        UIManager::Instance()->ShowUI(UIType::Popup, "MaintainTimerDlg");
        game.run(0.3f);
        return *game.find("PopupCanvas/MaintainTimerDlg")->get<MaintainTimerDlg>();
    };
    playVideos();
    wear(0, 100); // 300 s
    repairs::start(0);
    WallClock::set(WallClock::now() + 100);
    MaintainTimerDlg& dialog = openTimer();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // 100 of 300 seconds are 0.333, and the time the window took to open adds a little.
    EXPECT_NEAR(dialog.maintainProgressImage->fillAmount, 0.337f, 0.01f);
    const int done = counted();
    game.press(Key::Enter);
    // The second request must neither take diamonds again nor count as another repair.
    dialog.onDiamondRepair(); // it is done
    EXPECT_EQ(LocalDB::diamond, 498);
    EXPECT_EQ(repairs::wear(0), 0);
    EXPECT_EQ(counted(), done + 1);
    game.run(1);
    EXPECT_EQ(topWindow(), "Garage");

    wear(0, 100);
    repairs::start(0);
    openTimer();
    // Leaves a single diamond, one short of the price, so the shop opens and the repair goes on.
    LocalDB::updateDiamond(-LocalDB::diamond + 1, false);
    dialog.onDiamondRepair();
    EXPECT_EQ(topWindow(), "Shop");
    EXPECT_TRUE(repairs::isRunning(0));
    openTimer();
    // Still the reference from the first opening, so the test relies on the window being kept and
    // reused.
    dialog.onVedioRepair();
    game.run(8);
    EXPECT_FALSE(repairs::isRunning(0));
    EXPECT_FALSE(dialog.isShow) << "nothing is left to wait for";
    // Two in all: the paid one and the one ended by a video. The attempt without enough diamonds
    // added nothing.
    EXPECT_EQ(counted(), done + 2);
}

} // namespace
