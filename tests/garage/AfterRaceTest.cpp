// The workshop at a race's end: upgrades, the offer of a car that was lent, repairs.

#include "core/config/CarCatalogue.h"
#include "core/services/VornSdk.h"
#include "economy/shop/ShopDlg.h"
#include "engine/ui/Ui.h"
#include "garage/Repairs.h"
#include "garage/workshop/MaintainDlg.h"
#include "garage/workshop/UpgradeCarDlg.h"
#include "race/CareerRace.h"
#include "testkit/Garage.h"

#include <gtest/gtest.h>

namespace {

using Stat = UpgradeCarDlg::UpgradeType;

// Starts a career race with an owned car and sets the purse to known sums. The dialogs are opened
// by message, as the game does it, with no need to drive to the finish.
struct AfterRace : testing::Test {
    CareerRace race;
    // Refers into the race, so the race has to be declared first.
    GameRun& game = race.game;
    AfterRace() {
        ownFirstCar();
        race.start();
        // The update adds to what is there, so the difference brings the gold to exactly 1000, and
        // the diamonds to 20 in the same way.
        LocalDB::updateGold(1000 - LocalDB::gold, false);
        LocalDB::updateDiamond(20 - LocalDB::diamond, false);
    }
    // Looked up at each call, because a test may change the current car.
    const XGameConfigs::Car& car() { return *catalogue::carAt(LocalDB::curCarIdx); }
    // The dialog needs some frames after the message before it can be found.
    template <typename Dialog> Dialog& open(MsgType message, const char* name) {
        MsgFacade::sendMsg(message);
        game.run(0.5f);
        return *game.find(fmt::format("GameUI/{}", name))->get<Dialog>();
    }
    UpgradeCarDlg& openUpgrades() { return open<UpgradeCarDlg>(MsgType::ShowUpgradeCar, "UpgradeCarDlg"); }
};

TEST_F(AfterRace, UpgradesCostWhatTheirButtonSays) {
    UpgradeCarDlg& page = openUpgrades();
    page.object()->child("Upgrade/Bg/VideoBtn")->setActive(true); // as on the day's free figure
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("GameUI/UpgradeCarDlg/Upgrade/BottomBg/UpgradeBtn");
    game.press(Key::Enter); // rests: its price is still the last one
    // One upgrade cost 60 of the 1000 gold. The Enter right after the tap must not buy a second
    // one.
    EXPECT_EQ(LocalDB::gold, 940);
    EXPECT_EQ(upgrades::level(car(), Stat::TopSpeed), 1);
    // After the pause the button works again, now for the handling.
    game.run(2);
    game.tap("GameUI/UpgradeCarDlg/ValueBg/ValueDetail/Handle");
    game.tap("GameUI/UpgradeCarDlg/Upgrade/BottomBg/UpgradeBtn");
    EXPECT_EQ(upgrades::level(car(), Stat::Handle), 1);

    LocalDB::updateGold(-LocalDB::gold, false); // the shop comes, and leads back
    // With no gold the upgrade is refused and the page gives way.
    page.onUpgrade(Stat::Acc, false);
    game.run(0.5f);
    EXPECT_EQ(upgrades::level(car(), Stat::Acc), 0);
    EXPECT_FALSE(page.isShow);
    MsgFacade::sendMsg(MsgType::ShowUpgradeCar);
    game.run(0.5f);
    EXPECT_TRUE(page.isShow);
    // The page does not keep the part chosen before.
    EXPECT_EQ(page.curUpgradeLabIdx, 0) << "opens on the top speed";
}

TEST_F(AfterRace, FreeGoldRestsButNotUntilTheDateOfAWrongClock) {
    VornSdk::use(R"({"rewardVideos": true})");
    LocalDB::startFreeCoinTime();
    UpgradeCarDlg& page = openUpgrades();
    EXPECT_FALSE(game.isShown("GameUI/UpgradeCarDlg/FreeCoinBtn"));
    page.hide({});
    // The clock goes back 30 days of 86400 seconds, so the start of the rest now lies in the
    // future. Counting from it would hide the free gold for a month.
    WallClock::set(WallClock::now() - 30 * 86400);
    openUpgrades();
    EXPECT_TRUE(game.isShown("GameUI/UpgradeCarDlg/FreeCoinBtn"));
}

TEST_F(AfterRace, ALentCarIsOfferedUntilItIsBought) {
    // Added to the 1000 from the fixture, this makes 6000, enough to pay the price of 1200 more
    // than once.
    LocalDB::updateGold(5000, false);
    const int lent = 1;
    XGameConfigs::instance->cars[lent].unlockPrice = {XGameConfigs::PriceType::Gold, 1200};
    XGlobal::limitFreeCarIdx = {lent};
    LocalDB::updateCurCarIdx(lent);
    UpgradeCarDlg& page = openUpgrades();
    const std::string offer = "GameUI/UpgradeCarDlg/LimitFreeCar";
    EXPECT_TRUE(game.isShown(offer));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    const float before = LocalDB::gold;
    page.onBuyCar();
    // The second call finds the car owned and must not take another 1200.
    page.onBuyCar();
    EXPECT_EQ(LocalDB::gold, before - car().unlockPrice.price);
    EXPECT_TRUE(LocalDB::isCarUnlocked(lent, car().name));
    game.run(0.5f);
    EXPECT_FALSE(game.isShown(offer));
    // The offer must stay away on a new opening too, though the car is still in the list of lent
    // ones.
    openUpgrades();
    EXPECT_FALSE(game.isShown(offer));
}

TEST_F(AfterRace, WaysOn) {
    VornSdk::use(R"({"rewardVideos": true})");
    // Full wear takes away the replay, but the ways to free gold and to the garage stay open.
    LocalDB::updateCarReducedMaintainNum(car().name, 100);
    openUpgrades();
    EXPECT_FALSE(game.isShown("GameUI/UpgradeCarDlg/BtnReplay")) << "the car is worn out";
    EXPECT_TRUE(game.isShown("GameUI/UpgradeCarDlg/FreeCoinBtn"));
    game.tap("GameUI/UpgradeCarDlg/BtnNext");
    game.runUntil([&] { return game.isShown("Garage/Car"); }, 20, "the garage");
}

TEST_F(AfterRace, AWornCarIsRepairedAtOnceAndRacesAgain) {
    LocalDB::updateCarReducedMaintainNum(car().name, 90);
    open<MaintainDlg>(MsgType::ShowMaintainDlg, "MaintainDlg");
    EXPECT_FALSE(game.isShown("GameUI/MaintainDlg/BtnReplay"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // Enter alone does the repair, and the replay appears only once the wear is back at 0.
    game.press(Key::Enter);
    game.run(1);
    EXPECT_EQ(repairs::wear(LocalDB::curCarIdx), 0);
    EXPECT_TRUE(game.isShown("GameUI/MaintainDlg/BtnReplay"));
    game.tap("GameUI/MaintainDlg/BtnReplay");
    // A race scene alone proves little, as one was there before; the level must also not be
    // complete.
    game.runUntil([] { return RaceScene::instance && !GameUI::levelComplete; }, 20, "the race again");
}

} // namespace
