// The shop for paint and parts.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "garage/showroom/DragRotateCamera.h"
#include "garage/workshop/ModShopDlg.h"
#include "garage/workshop/ModShopItem.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

namespace {

using Kind = StoreEnums::UpStateCar;

// Opens the shop on the car that stands in the garage and compares three things: what the car
// wears, what is saved for it and what was paid. Parts are tried on by take() or by keys and
// become the car's own only through a purchase. The constructor adds plenty of money, so a test
// about poverty has to take it away again.
struct ModShop : testing::Test {
    ModShop() {
        waitForGarage(game);
        game.run(1);
        car = XGlobal::getCarNameByIdx(CarView::Instance()->curCarIdx);
        // The amount is added to the balance, it does not replace it. It also stays below
        // 16,777,216, up to which a float holds every whole number, so that a price can be
        // subtracted exactly.
        LocalDB::updateGold(12345678, false);
        LocalDB::updateDiamond(98765, false);
    }
    ModShopDlg& shop() { return *UIManager::Instance()->GetUI("ModShop")->object()->get<ModShopDlg>(); }
    void open(const MsgBody& data = {}) {
        UIManager::Instance()->ShowUI(UIPopup::ModShop, data);
        game.run(2);
    }
    // Some tests read the camera or the parts right after this, so the wait has to cover the
    // camera's way and the new list.
    void tab(const std::string& name) {
        game.tap("ModShop/ModTab/ModGroup/Content/" + name);
        game.run(0.9f);
    }
    // Indexes modItems only. Paints are kept in modItems_Color, so this does not serve the colour
    // tab.
    void take(int position) {
        shop().onModItemClick(shop().modItems[static_cast<std::size_t>(position)]);
        game.run(0.3f);
    }
    // A part that does not exist counts as not worn, and so does one that is there but switched
    // off.
    bool wears(const std::string& part) {
        const SceneObject* found = CarView::Instance()->CurCarTrans()->child(part);
        return found && found->isActive();
    }
    GameRun game;
    std::string car;
};

TEST_F(ModShop, APartIsTriedOnThenPaidOnce) {
    open();
    tab("Btn-Spoiler");
    const Vec3 before = CarView::Instance()->mainCamera->position();
    tab("Btn-BumpersF");
    EXPECT_GT(glm::length(CarView::Instance()->mainCamera->position() - before), 4) << "the camera goes to the part";
    tab("Btn-Spoiler");
    take(2);
    EXPECT_TRUE(wears("Mod/Mod_Spoiler/Mod_Spoiler_02"));
    EXPECT_EQ(LocalDB::getCarCurState(car, Kind::TAIL), 0) << "only tried on";
    tab("Btn-Hood");
    EXPECT_TRUE(wears("Mod/Mod_Spoiler/Mod_Spoiler_00")) << "comes off with the next kind";

    tab("Btn-Spoiler");
    // Tried on again, because the change of tabs took it off.
    take(2);
    // The price is that of car 0, so the test relies on the garage starting with that car.
    const float gold = LocalDB::gold, price = static_cast<float>(catalogue::carAt(0)->mod_Spoiler[2].price);
    game.tap("ModShop/BtnGroup/Btn-Buy");
    // A second purchase right after the tap. The part is owned by then, so the price may be taken
    // off only once.
    shop().buyMod();
    EXPECT_EQ(LocalDB::gold, gold - price);
    EXPECT_TRUE(LocalDB::isCarStateUnlocked(car, 2, Kind::TAIL));
    EXPECT_EQ(LocalDB::getCarCurState(car, Kind::TAIL), 2);
    EXPECT_FALSE(game.isShown("ModShop/BtnGroup/Btn-Buy"));

    // Spoiler 1 is tried on but not bought. Escape has to bring back spoiler 2, which is saved as
    // fitted.
    take(1);
    game.press(Key::Escape);
    game.run(0.5f);
    EXPECT_FALSE(game.isShown("ModShop"));
    EXPECT_TRUE(wears("Mod/Mod_Spoiler/Mod_Spoiler_02")) << "the car leaves in what it owns";
    EXPECT_TRUE(game.isShown("Garage/Car"));
}

TEST_F(ModShop, WithoutMoneyNothingChanges) {
    // Since the amount is added, 139 minus the balance leaves exactly 139, one short of the price.
    LocalDB::updateGold(139 - LocalDB::gold, false); // an exhaust costs 140
    open();
    tab("Btn-Exhaust");
    take(1);
    shop().buyMod();
    EXPECT_EQ(LocalDB::gold, 139);
    EXPECT_FALSE(LocalDB::isCarStateUnlocked(car, 1, Kind::Exhaust));
    EXPECT_EQ(LocalDB::getCarCurState(car, Kind::Exhaust), 0);
}

TEST_F(ModShop, WhatDoesNotFitTheBumperCannotBeChosen) {
    open();
    tab("Btn-Exhaust"); // the stock bumper takes 0, 1 and 2
    EXPECT_FALSE(shop().modItems[3]->enAbleState);
    take(3);
    // The refused click leaves the choice on the stock exhaust and explains itself in a notice.
    EXPECT_EQ(shop().curItemIdx, 0);
    EXPECT_EQ(NoticeManager::Instance()->normalNotice->get<Text>("Text")->text,
              "To fit this exhaust first put on: Wide rear bumper");
    take(2);
    EXPECT_EQ(shop().curItemIdx, 2);
    // Bought and not just tried on, since the next tab would take it off again.
    shop().buyMod();
    tab("Btn-BumpersR"); // with that exhaust the wide one is possible
    take(3);
    // Each rear bumper has its own exhaust nodes below it, so the path proves both parts at once:
    // bumper 3, with exhaust 2 on it.
    EXPECT_TRUE(wears("Mod/Mod_Bumpers_R/Mod_Bumpers_R_03/Mod_Exhaust_02")) << "the exhaust moves to the new bumper";
}

TEST_F(ModShop, OpensOnAPartOnceThenOnWhatIsFitted) {
    open(ModShopDlg::EnterModShopData{Kind::WHEEL, 5});
    EXPECT_EQ(shop().curUpState, Kind::WHEEL);
    EXPECT_EQ(shop().curSaveKey, 5);
    // Eight wheels: those behind the chosen one are in view, too.
    EXPECT_LT(shop().itemContent->get<RectTransform>()->anchoredPosition().x, -400);
    game.press(Key::Escape);
    game.run(0.5f);
    open();
    // The kind is remembered from the last visit, but the key is not: wheel 5 was never bought, so
    // the fitted wheel 0 is chosen.
    EXPECT_EQ(shop().curUpState, Kind::WHEEL);
    EXPECT_EQ(shop().curSaveKey, 0);

    // Hidden first, then owned and fitted. The shop still has to choose key 2, although that part
    // has no visible entry in the list.
    XGameConfigs::instance->normal_NitroFx[2].displayState = XGameConfigs::DisplayState::Hide; // of another season
    LocalDB::updateCarStateUnlocked(car, 2, true, Kind::NitroFx, false);
    LocalDB::updateCarCurSTATE(car, 2, Kind::NitroFx);
    tab("Btn-Nirto");
    EXPECT_EQ(shop().curSaveKey, 2);
    EXPECT_FALSE(game.isShown("ModShop/BtnGroup/Btn-Apply"));
    EXPECT_FALSE(shop().modItems[2]->object()->isActive());
}

TEST_F(ModShop, EnterTriesOnThenLeadsToThePurchase) {
    open();
    game.press(Key::Right); // shows the focus
    game.press(Key::Right);
    game.press(Key::Right);
    const float before = LocalDB::gold;
    // The first Enter tries the part on and the second moves the focus to the purchase button.
    // Only the third, below, spends gold.
    for (int presses = 0; presses < 2; ++presses) {
        game.press(Key::Enter);
        game.run(0.5f);
        EXPECT_EQ(LocalDB::gold, before) << "nothing is bought by accident";
    }
    EXPECT_EQ(EventSystem::current()->focus()->name, "Btn-Buy");
    game.press(Key::Enter);
    game.run(0.5f);
    EXPECT_LT(LocalDB::gold, before);
    EXPECT_TRUE(shop().object()->isActive());
}

TEST_F(ModShop, EnterLeavesOnTheCarWhatWasClicked) {
    open();
    const int next = shop().curItemIdx + 1;
    const SceneObject* paint = shop().modItems_Color[static_cast<std::size_t>(next)]->object();
    // Real pointer events at the place on screen instead of the click handler, since the test is
    // about what a click does to the focus.
    const Vec2 place = paint->get<RectTransform>()->screenRect().center();
    for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp})
        Input::push({.kind = kind, .position = place});
    game.run(0.5f);
    // An assertion that ends the test: if the click missed, the check after Enter would say
    // nothing.
    ASSERT_EQ(shop().curItemIdx, next);
    game.press(Key::Enter);
    game.run(0.5f);
    EXPECT_EQ(shop().curItemIdx, next);
}

TEST_F(ModShop, UpLeadsFromEachPartToItsPurchase) {
    open();
    for (const char* kind : {"Btn-Color", "Btn-Spoiler"}) {
        tab(kind);
        // Chosen after tab(), because curUpState decides which list is on screen.
        const auto& parts = shop().curUpState == Kind::COLOR ? shop().modItems_Color : shop().modItems;
        // Starts at 1, since the stock spoiler 0 is already on the car and leaves nothing to buy.
        for (std::size_t part = 1; part < 4; ++part) {
            shop().onModItemClick(parts[part]);
            game.run(0.3f);
            EventSystem::current()->showFocus(parts[part]->object());
            game.press(Key::Up);
            EXPECT_EQ(EventSystem::current()->focus()->name, "Btn-Buy") << kind << ' ' << part;
        }
    }
}

TEST_F(ModShop, ArrowsStayInTheShopWhileItLiesOnTheWay) {
    open();
    for (SceneObject* tab : shop().tabContent->children()) {
        // Every tab gets the focus in turn, so that none of them lets Right slip past the parts to
        // something behind the shop.
        EventSystem::current()->showFocus(tab);
        game.press(Key::Right);
        EXPECT_TRUE(EventSystem::current()->focus()->isChildOf(shop().object())) << EventSystem::current()->focus()->path();
    }
    const auto* first = shop().modItems_Color.front()->object()->get<RectTransform>();
    EventSystem::current()->showFocus(first->object());
    const float place = first->screenRect().x;
    game.press(Key::Down); // nothing is there
    EXPECT_EQ(first->screenRect().x, place) << "it is not rolled away under the focus";
    for (int entry = 0; entry < 7; ++entry) {
        const Ref<SceneObject> from = EventSystem::current()->focus();
        game.press(Key::Up);
        const SceneObject* to = EventSystem::current()->focus();
        EXPECT_TRUE(to->isChildOf(shop().object())) << entry << ": " << to->path();
        // Puts the focus back in the row, so that Right goes on to the next entry and not sideways
        // from whatever lay above.
        EventSystem::current()->showFocus(from);
        game.press(Key::Right);
    }
    // More presses than the way up through the shop needs, so the focus must have left it at the
    // end.
    for (int rows = 0; rows < 13; ++rows) game.press(Key::Up);
    EXPECT_FALSE(EventSystem::current()->focus()->isChildOf(shop().object())) << "behind the last tab comes the top bar";
}

TEST_F(ModShop, KeysChooseAndTurn) {
    open();
    auto* camera = CarView::Instance()->mainCamera.get();
    const Vec3 start = camera->position();
    game.press(Key::Right); // shows the focus
    game.press(Key::Right);
    game.run(0.5f);
    // Arrows choose parts and must hardly move the camera. The held key below is what turns it.
    EXPECT_LT(glm::length(camera->position() - start), 0.3f);
    game.hold(Key::D);
    game.run(0.6f);
    game.release(Key::D);
    EXPECT_GT(glm::length(camera->position() - start), 0.5f);

    // A reference, so that it shows the present value after each turn of the wheel, while the copy
    // below keeps the old one.
    const float& distance = CarView::Instance()->dragRotateCamera->targetDis;
    auto turnWheel = [&](Vec2 place) {
        Input::push({.kind = InputEvent::Kind::Wheel, .position = place, .wheel = {0, 1}});
        game.run(0.1f);
    };
    const float before = distance;
    // The same wheel event at two places: over the list it must not zoom, over the car it brings
    // the camera nearer.
    turnWheel({640, 60});
    EXPECT_EQ(distance, before) << "the list of parts scrolls";
    turnWheel({700, 420});
    EXPECT_LT(distance, before);
}

TEST_F(ModShop, IsWellLaidOut) {
    open();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    tab("Btn-BumpersF");
    // Checked again with a part tried on, when the purchase button has joined the layout.
    take(3);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
}

} // namespace
