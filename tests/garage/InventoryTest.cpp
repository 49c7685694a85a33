// The inventory of parts.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/TopBar.h"
#include "garage/workshop/InventoryDlg.h"
#include "garage/workshop/ModShopDlg.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

using Kind = StoreEnums::UpStateCar;
using Type = InventoryDlg::InventoryType;

// Drives the real inventory window inside a running garage and checks what it does to the saved
// car state, the counter of new parts and the car on show. Every test gets its own GameRun, and
// the constructor waits for the garage before UIManager is asked for anything. A test calls open()
// first, then either taps scene paths or calls the dialog's own handlers, and runs some game time
// before it looks at the outcome.
struct Inventory : testing::Test {
    Inventory() {
        waitForGarage(game);
        game.run(1);
    }
    // Looks the window up anew at each call and dereferences it unchecked, so it must already
    // exist. A closed window can still be asked: one test sets a field between Escape and the next
    // open().
    InventoryDlg& dialog() { return *UIManager::Instance()->GetUI("Inventory")->object()->get<InventoryDlg>(); }
    void open(const MsgBody& data = {}) {
        UIManager::Instance()->ShowUI(UIPopup::Inventory, data);
        game.run(0.5f);
    }
    // Goes straight to the click handler, so the cell need not be in view. The position is an
    // index into the cells of the tab that is open, not a save key.
    UIInventoryItem* shared(int position) {
        UIInventoryItem* cell = dialog().inventoryItems[static_cast<std::size_t>(position)];
        dialog().onInventoryItemClick(cell);
        return cell;
    }
    GameRun game;
};

TEST_F(Inventory, ASharedPartGoesOnTheGaragesCar) {
    LocalDB::updateCarStateUnlocked("", 3, true, Kind::WHEEL, false);
    // Read after the part was given, so that it counts as one of the unseen. All later
    // expectations are relative to this number.
    const int unseen = TopBar::inventoryNewCount;
    open();
    game.tap("Inventory/Frame/Tabs/Wheel");
    game.run(0.2f);
    // Without the stock rims the cells begin at key 1, so position 2 holds key 3.
    UIInventoryItem* wheel = shared(2); // the stock rims are not listed
    EXPECT_EQ(wheel->singleMod.saveKey, 3);
    EXPECT_EQ(TopBar::inventoryNewCount, unseen - 1) << "looked at";
    shared(2);
    EXPECT_EQ(TopBar::inventoryNewCount, unseen - 1) << "only once";
    game.tap("Inventory/Frame/Foot/EquipBtn");
    const std::string car = XGlobal::getCarNameByIdx(CarView::Instance()->curCarIdx);
    EXPECT_EQ(LocalDB::getCarCurState(car, Kind::WHEEL), 3);
    EXPECT_TRUE(CarView::Instance()->CurCarTrans()->child("Wheels/Wheel_02")) << "the car wears it at once";
    EXPECT_FALSE(game.isShown("Inventory/Frame/Foot/EquipBtn"));
    EXPECT_TRUE(wheel->equipedGo->isActive());
    LocalDB::updateCarStateUnlocked("", 3, true, Kind::WHEEL, false);
    EXPECT_EQ(TopBar::inventoryNewCount, unseen - 1) << "given again, it is not new";
    // Wheel 4 takes the other way in: it is unlocked for this very car and fitted at once, so
    // neither this car nor the next may report it as new.
    LocalDB::updateCarStateUnlocked(car, 4, true, Kind::WHEEL, false);
    LocalDB::updateCarCurSTATE(car, 4, Kind::WHEEL);
    EXPECT_FALSE(LocalDB::isInventoryItemNew(Kind::WHEEL, "", 4)) << "bought and fitted";
    LocalDB::updateCarCurSTATE("M3", 4, Kind::WHEEL);
    EXPECT_EQ(TopBar::inventoryNewCount, unseen - 1) << "on the next car it is not news";
    LocalDB::updateCarCurSTATE(car, 3, Kind::WHEEL);
    // Position 0 is key 1 by the same shift. Equipping it has to leave key 3 on the car.
    shared(0)->equip(); // not owned
    EXPECT_EQ(LocalDB::getCarCurState(car, Kind::WHEEL), 3);

    game.press(Key::Escape);
    game.run(0.3f);
    // No tab is tapped this time: the window has to remember the one used last.
    open();
    EXPECT_EQ(dialog().curInventoryType, Type::Wheel);
}

TEST_F(Inventory, LeadsToTheShopOrToTheCar) {
    open();
    auto* row = dialog().loopVerticalScroll->rowAt(0)->get<UIInventoryItem_Loop>();
    // The third cell of the first row has to arrive in the shop as front bumper 2, both as the
    // kind and as the chosen key.
    dialog().onModGridItemClick(row->inventoryItems[2]);
    game.run(0.1f);
    game.tap("Inventory/Frame/Foot/PreviewBtn");
    game.run(2);
    auto* shop = UIManager::Instance()->GetUI("ModShop")->object()->get<ModShopDlg>();
    EXPECT_TRUE(shop->isShow);
    EXPECT_EQ(shop->curUpState, Kind::BumpersF);
    EXPECT_EQ(shop->curSaveKey, 2);

    open();
    const int strange = XGlobal::getCarIdxByName("Vortex", -1); // of class S, not owned
    game.tap("Inventory/Frame/Classes/S_level");
    // The list needs this time to roll to the car; only then is its row asked for.
    game.run(1.5f);
    EXPECT_EQ(dialog().curShowCarIdx, strange);
    EXPECT_TRUE(game.isShown("Inventory/Frame/Classes/S_level/Select"));
    // The list has one row per car, so a car's index is also its row.
    row = dialog().loopVerticalScroll->rowAt(strange)->get<UIInventoryItem_Loop>();
    dialog().onModGridItemClick(row->inventoryItems[0]);
    game.run(0.1f);
    game.tap("Inventory/Frame/Foot/UnlockCarBtn");
    game.run(0.5f);
    EXPECT_EQ(CarView::Instance()->curCarIdx, strange);
    EXPECT_TRUE(game.isShown("Garage/Car"));
}

TEST_F(Inventory, AClassThatIsChosenByKeysKeepsTheFocus) {
    open();
    SceneObject* chosen = game.find("Inventory/Frame/Classes/S_level");
    EventSystem::current()->showFocus(chosen);
    game.press(Key::Enter);
    // Checked frame by frame, since a focus that is lost for a moment and then restored would not
    // be noticed after a single longer run.
    for (int frame = 0; frame < 100; ++frame) { // while the list rolls there, and after that
        game.frame();
        ASSERT_EQ(EventSystem::current()->focus(), chosen);
    }
    EXPECT_TRUE(game.isShown("Inventory/Frame/Classes/S_level/Select"));
}

TEST_F(Inventory, IsWellLaidOut) {
    open();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("Inventory/Frame/Tabs/Decal");
    game.run(0.2f);
    shared(1);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
}

TEST_F(Inventory, ComesBackToTheCarThatWasChosen) {
    open();
    EXPECT_EQ(dialog().getTargetCarHeigtNormalizedValue(0), 0);
    // The car count is one past the last index and marks the lower end of the list, hence 1, the
    // far end of the scale.
    EXPECT_EQ(dialog().getTargetCarHeigtNormalizedValue(catalogue::carCount()), 1);
    for (int car : {1, 5, 9}) {
        game.press(Key::Escape);
        game.run(0.3f);
        // Set while the window is closed, so that only the next opening can bring the list to this
        // car.
        dialog().curSelectCarIdx = car;
        open(true);
        EXPECT_EQ(dialog().curShowCarIdx, car);
        const RecyclingList& list = *dialog().loopVerticalScroll;
        const Rect row = list.rowAt(car)->get<RectTransform>()->screenRect(), view = list.viewRect();
        // The same edge of row and view must agree within one unit, which shows that the list
        // really moved and not only the index.
        EXPECT_NEAR(row.y + row.height, view.y + view.height, 1);
    }
}

} // namespace
