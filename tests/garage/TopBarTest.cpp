// The strip above the garage's windows.

#include "garage/windows/TopBar.h"

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"
#include "garage/windows/KeyDropdown.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

using CarRange = XGameConfigs::CarRange;

struct Bar : testing::Test {
    Bar() {
        waitForGarage(game);
        game.run(1.5f);
    }
    TopBar& bar() { return *TopBar::instance; }
    const std::string& gold() { return bar().goldNum->text; }
    // Adds to the balance, then sends the news by which the bar learns of it. With 0 the news goes
    // out and the gold stays the same.
    void earn(float amount) {
        LocalDB::updateGold(amount);
        MsgFacade::sendMsg(MsgType::UpdateNums);
    }
    GameRun game;
};

TEST_F(Bar, BalancesCountUpAndDown) {
    earn(5000 - LocalDB::gold);
    // Must not disturb the running count. Another amount ends a count at once, so if this repeat
    // did too, the text would read 5,000 below.
    earn(0); // the same news again
    for (int i = 0; i < 25; ++i) game.frame();
    // A count moves by a fiftieth of its amount per frame: 25 frames of 5000 / 50 make 2,500. In
    // the same way 500 / 50 gives the 10 in "5,010" one frame after the next gain.
    EXPECT_EQ(gold(), "2,500");
    earn(500); // ends the first count at once
    game.frame();
    EXPECT_EQ(gold(), "5,010");
    game.run(1.2f);
    EXPECT_EQ(gold(), "5,500");
    // The diamonds have not moved, so their colour serves as the colour of a balance at rest.
    const Color still = bar().diamondNum->color;
    EXPECT_EQ(bar().goldNum->color, still);
    earn(-1500);
    EXPECT_EQ(bar().goldNum->color, *UiTheme::color("bad"));
    EXPECT_EQ(bar().diamondNum->color, still);
    game.run(0.1f);
    LocalDB::updateDiamond(1);
    // This news changes the diamonds while the gold's animation is still running. If it broke that
    // off halfway, the gold would keep a wrong scale or the warning colour, which the checks after
    // the run would show.
    earn(0); // while the gold still swells
    game.run(1.2f);
    EXPECT_EQ(bar().goldNum->object()->localScale(), Vec3(1));
    EXPECT_EQ(gold(), "4,000");
    EXPECT_EQ(bar().goldNum->color, still);
}

TEST_F(Bar, NineDigitsOfBothPursesPrintInOneSize) {
    LocalDB::updateGold(888888888 - LocalDB::gold);
    LocalDB::updateDiamond(888888888 - LocalDB::diamond);
    earn(0);
    game.run(1.2f);
    for (const Text* balance : {bar().goldNum.get(), bar().diamondNum.get()}) {
        const Text::Fit fit = balance->fit(1);
        EXPECT_TRUE(fit.isWhole);
        EXPECT_EQ(fit.shrunk, 1) << balance->text;
    }
    // The fit alone would not notice two different sizes that both have room.
    EXPECT_EQ(bar().goldNum->fontSize, bar().diamondNum->fontSize);
}

TEST_F(Bar, KeysOfTheShownCarComeFirst) {
    KeyDropdown& keys = *bar().keyDropdown;
    LocalDB::updateBKey(7);
    MsgFacade::sendMsg(MsgType::SwitchGarageUIKeyState, CarRange::B);
    std::string order;
    for (const auto& row : keys.keyList) order += nameOf(row->curRange);
    // The row of the shown car's range is moved to the front and the others keep their order: D,
    // C, B, A, S becomes B, D, C, A, S.
    EXPECT_EQ(order, "BDCAS");
    EXPECT_EQ(keys.keyList[0]->numTxt->text, "7");

    game.tap("TopBar/Bar/Right/Counter/Keys/KeyMain");
    game.run(0.3f);
    // At 0.3 after the tap the key must leave the list open; at 0.7 the same key folds it.
    game.press(Key::Down); // too early
    EXPECT_TRUE(keys.Unfold());
    game.run(0.4f);
    EXPECT_TRUE(game.isShown("Counter/Keys/List/5"));
    game.press(Key::Down);
    game.run(0.7f);
    EXPECT_FALSE(keys.Unfold());
    EXPECT_FALSE(game.isShown("Counter/Keys/List"));
}

TEST_F(Bar, StarsTakeThePlaceOfTheKeys) {
    for (int i = 0; i < 2; ++i) { // asked for again, nothing turns round
        bar().SetTopBarKeyState(false);
        game.run(0.5f);
        EXPECT_TRUE(game.isShown("Counter/Stars"));
        EXPECT_FALSE(game.isShown("Counter/Keys/KeyMain"));
    }
    bar().SetTopBarKeyState(true);
    game.run(0.5f);
    EXPECT_FALSE(game.isShown("Counter/Stars"));
    EXPECT_TRUE(game.isShown("Counter/Keys/KeyMain"));
}

TEST_F(Bar, WaysOutOpenAfterTheFirstRace) {
    // Has to be false beforehand, or finding it true later would prove nothing.
    EXPECT_FALSE(LocalDB::missionUnlockAnimShown);
    // A best time in the first race stands for having finished it. The garage is loaded anew
    // afterwards, so that it opens with that result in the store.
    LocalDB::updateLevelBestTime(0, 0, 61);
    World::load("Garage"); // as after the race
    game.run(1.5f);
    EXPECT_TRUE(LocalDB::missionUnlockAnimShown);
    EXPECT_TRUE(LocalDB::drivingLicenseUnlockAnimShown);
    game.run(3);
    // The button may stay locked only where there is no mission window for it to open.
    EXPECT_TRUE(bar().missionBtn->get<Button>()->interactable || !UIManager::Instance()->GetUI("Mission"));
    EXPECT_FALSE(bar().missionBtn->child("MissionLock")->activeSelf());
}

TEST_F(Bar, TheLicencesDotGoesWhenThePlayerLooksAtIt) {
    LocalDB::updateDrivingLicenseGuideState(true);
    World::load("Garage");
    game.run(1.5f);
    const SceneObject* dot = bar().driverInfoBtn->child("LevelImage/New");
    EXPECT_TRUE(dot->activeSelf());
    UIManager::Instance()->ShowUI(UIPopup::DriverInfo);
    // Read straight after the call, with no frame between: showing the window itself has to put
    // out the dot.
    EXPECT_FALSE(dot->activeSelf());
}

TEST_F(Bar, HasRoomForARichPlayerAndAllButtons) {
    LocalDB::updateGold(12'345'678);
    LocalDB::updateDiamond(123'456);
    LocalDB::updateDKey(1042);
    MsgFacade::sendMsg(MsgType::UpdateNums);
    for (auto& button : bar().topBtnList) {
        // A button is shown exactly when its window exists. Buttons bear the name of their window,
        // except BtnActivity, which stands for "Activity".
        EXPECT_EQ(button->activeSelf(),
                  UIManager::Instance()->GetUI(button->name == "BtnActivity" ? "Activity" : button->name) != nullptr);
        // Turned on whether its window exists or not, so that the layout is checked at its
        // fullest, together with the back button.
        button->setActive(true);
    }
    bar().UpdateTopBarBackBtnState(true);
    game.run(1.2f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
}

} // namespace
