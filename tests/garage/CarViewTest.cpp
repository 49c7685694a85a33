// The garage's showcase and main screen.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Ui.h"
#include "garage/showroom/CarView.h"
#include "garage/showroom/DragRotateCamera.h"
#include "garage/windows/GarageScene.h"
#include "testkit/GameRun.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

namespace {

// Checks the garage's stage and main screen in a running game: which car stands there, whether it
// fits the picture, what the buttons offer and where the keys lead. The fixture waits until the
// car is shown and one second more, so that no test acts on a half-built screen. Tests then change
// the catalogue or the save, bring a car onto the stage with updateCurCar() and read what the
// screen shows. A change to the catalogue shows only after that call, so the order matters.
struct Garage : testing::Test {
    Garage() {
        game.runUntil([&] { return game.isShown("Garage/Car"); }, 25, "the garage");
        game.run(1);
    }
    CarView& view() { return *CarView::Instance(); }
    GarageScene& screen() { return *game.find("Garage")->get<GarageScene>(); }
    static void own(int car) { LocalDB::updateCarUnlocked(car, XGlobal::getCarNameByIdx(car), true, false); }
    static bool owns(int car) { return LocalDB::isCarUnlocked(car, XGlobal::getCarNameByIdx(car)); }
    GameRun game;
};

TEST_F(Garage, ArrowsWalkRoundTheCatalogueAndPassHiddenCars) {
    const int count = catalogue::carCount();
    // The third argument tells the direction of the walk, true towards lower indexes. One step
    // below 0 leads to the last car, one step past the end to the first.
    view().updateCurCar(-1, true, true, false);
    EXPECT_EQ(view().curCarIdx, count - 1);
    view().updateCurCar(count, true, false, false);
    EXPECT_EQ(view().curCarIdx, 0);
    catalogue::carAt(1)->displayState = XGameConfigs::DisplayState::Hide;
    // The direction decides what replaces a hidden car: asked for 1, the walk upwards ends at 2
    // and the one downwards at 0. The index asked for is thus not always the one that is shown.
    view().updateCurCar(1, true, false, false);
    EXPECT_EQ(view().curCarIdx, 2);
    view().updateCurCar(1, true, true, false);
    EXPECT_EQ(view().curCarIdx, 0);
}

TEST_F(Garage, ASlideEndsWithOneCarOnTheFloor) {
    game.tap("Garage/Car/Btn-ArrowR");
    // The index changes when the slide begins, not when it ends, so it can be read here while both
    // cars are still moving.
    const int next = view().curCarIdx;
    EXPECT_NE(next, 0);
    view().updateCurCar(5, false, false, true); // ignored while the cars drive
    EXPECT_EQ(view().curCarIdx, next);
    game.run(1.2f);
    // The car that left must be gone from carRoot by now, or the cars would pile up with each
    // step.
    EXPECT_EQ(view().carRoot->childCount(), 1);
    EXPECT_LT(glm::length(view().CurCarTrans()->localPosition()), 0.5f);
    EXPECT_FALSE(view().carTweening);
}

TEST_F(Garage, EveryCarIsSeenFromEndToEnd) {
    for (int car = 0; car < catalogue::carCount(); ++car) {
        view().updateCurCar(car, true, false, false);
        for (Vec2 size : {Vec2(1280, 720), Vec2(1280, 800), Vec2(1024, 768)}) {
            Screen::setSize(static_cast<int>(size.x), static_cast<int>(size.y));
            // Gives the camera time to settle on the new shape of the screen, from 16:9 over 16:10
            // to 4:3, where a long car has the least room.
            game.run(0.1f);
            // Both start at the wrong end, so that the first corner replaces them: left only ever
            // falls, right only rises.
            float left = 1, right = 0; // shares of the screen
            for (const MeshRenderer* part : view().CurCarTrans()->getAllInChildren<MeshRenderer>(false)) {
                // The shadow is no part of the body and would make the car look wider than it is.
                if (part->object()->name == "Shadow") continue;
                for (const Vec3& corner : part->mesh->data.positions) {
                    const float x = Camera::main()->worldToViewport(part->object()->toWorld(corner)).x;
                    left = std::min(left, x);
                    right = std::max(right, x);
                }
            }
            // The car has to stay between 15 and 95 percent of the width: on 1280 pixels from 192
            // to 1216.
            EXPECT_GT(left, 0.15f) << catalogue::carAt(car)->name << " at " << size.x << "x" << size.y;
            EXPECT_LT(right, 0.95f) << catalogue::carAt(car)->name << " at " << size.x << "x" << size.y;
        }
    }
}

TEST_F(Garage, NoExhaustHidesTheNumberPlate) {
    for (int car = 0; car < catalogue::carCount(); ++car) {
        view().updateCurCar(car, true, false, false);
        game.run(0.1f);
        int pipes = 0;
        for (const SceneObject* bumper : view().CurCarTrans()->child("Mod/Mod_Bumpers_R")->children()) {
            const SceneObject* plate = bumper->child("PlatePostion");
            // A bumper without a place for the plate has nothing that a pipe could hide.
            if (!plate) continue;
            for (const MeshRenderer* part : bumper->getAllInChildren<MeshRenderer>(true)) {
                if (!part->object()->name.starts_with("Mod_Exhaust_")) continue;
                ++pipes;
                const bool hides = std::ranges::any_of(part->mesh->data.positions, [&](const Vec3& corner) {
                    // In the plate's own space the check is a simple box, 0.46 wide and 0.09 high,
                    // open to the back. A corner at (0.1, 0.02, 0.3) hides the plate; one at (0.1,
                    // -0.06, 0.3) passes below it.
                    const Vec3 there = plate->toLocal(part->object()->toWorld(corner));
                    return std::abs(there.x) < 0.23f && std::abs(there.y) < 0.045f && there.z > 0; // it looks backwards
                });
                EXPECT_FALSE(hides) << catalogue::carAt(car)->name << " " << part->object()->path();
            }
        }
        // Without this count the test would pass unnoticed if the names of the pipes or the
        // bumpers changed and nothing was looked at.
        EXPECT_GT(pipes, 0) << catalogue::carAt(car)->name;
    }
}

TEST_F(Garage, EveryWayToACarIsSaidOnce) {
    XGlobal::curDrivingLicense = DrivingLicense::D;
    // Joins the names of the buttons in sight, each followed by a space. Comparing the whole
    // string shows a missing button as well as one too many.
    const auto offers = [&] {
        std::string shown;
        for (const SceneObject* child : game.find("Garage/Car/Locked")->children())
            if (child->activeSelf() && child->get<Button>()) shown += child->name + " ";
        return shown;
    };
    auto& cars = catalogue::cars();
    const int mine = 0, forGold = 1;
    own(mine);
    using Price = XGameConfigs::PriceType;
    struct Case {
        Price price;
        XGameConfigs::CarRange range;
        int videos;
        const char* offers;
    };
    // With licence D, a class A car for gold points to the licence first, while one for keys can
    // be had at once. Three videos watched out of three put the test unlock in place of the price.
    for (const Case& c : {Case{Price::Gold, XGameConfigs::CarRange::D, 0, "Btn-BuyGold "},
                          Case{Price::Diamond, XGameConfigs::CarRange::D, 0, "Btn-BuyDiamond "},
                          Case{Price::Gold, XGameConfigs::CarRange::A, 0, "Btn-DrivingLicense "},
                          Case{Price::BKey, XGameConfigs::CarRange::A, 0, "Btn-BuyKey "},
                          Case{Price::DailyGift, XGameConfigs::CarRange::D, 0, "Btn-DailyCar "},
                          Case{Price::Gold, XGameConfigs::CarRange::D, 3, "Btn_TestUnlock "}}) {
        // All cases use the same car, so price, class and videos are each set anew; otherwise a
        // case would inherit from the one before.
        auto& car = cars[forGold];
        car.unlockPrice.priceType = c.price;
        car.carRangeId = c.range;
        car.freeCarCnfig = {.canFreeUnlock = c.videos > 0, .videoCount = 3};
        LocalDB::updateCarWatchVideoCount(car.name, c.videos);
        view().updateCurCar(forGold, true, false, false);
        EXPECT_EQ(offers(), c.offers);
        EXPECT_FALSE(game.isShown("Garage/Car/Races"));
    }
    view().updateCurCar(mine, true, false, false);
    EXPECT_TRUE(game.isShown("Garage/Car/Races"));
    EXPECT_FALSE(game.isShown("Garage/Car/Locked"));
}

TEST_F(Garage, ACarIsPaidOnceAndStaysLockedWithoutMoney) {
    const int car = 1;
    catalogue::carAt(car)->unlockPrice = {XGameConfigs::PriceType::Gold, 1200};
    // Asked from the game and not taken as 1200, because the player's price may differ from the
    // one in the catalogue.
    const auto price = static_cast<float>(XGlobal::priceForPlayer(catalogue::carAt(car)->unlockPrice.price));
    view().updateCurCar(car, true, false, false);
    LocalDB::updateGold(price - 1 - LocalDB::gold, false);
    screen().OnBuyCar();
    EXPECT_FALSE(owns(car)) << "one coin too few";
    EXPECT_EQ(LocalDB::gold, price - 1);
    // Adds one full price to the price - 1 that is left. If the price is 1200, the gold goes from
    // 1199 to 2399 and, after one payment, back to 1199.
    LocalDB::updateGold(price, false);
    screen().OnBuyCar();
    screen().OnBuyCar();
    EXPECT_TRUE(owns(car));
    EXPECT_EQ(LocalDB::gold, price - 1);
}

TEST_F(Garage, EnterFetchesACarWhoseFileIsMissing) {
    XGameConfigs::Car& car = *catalogue::carAt(1);
    car.standard.clear(), car.lowpoly.clear();
    // Neither model is left and the package name leads to no file, so the car can only be shown
    // once it is fetched.
    car.abName = "nowhere";
    view().updateCurCar(1, true, false, false);
    game.run(1);
    for (int press = 0; press < 2; ++press, game.run(0.5f)) game.press(Key::Enter); // the first may only show the focus
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "AssetBundleTip");
}

TEST_F(Garage, EscapeLeavesTheFreeViewBeforeAnythingElse) {
    screen().onFreeView();
    game.run(1);
    ASSERT_TRUE(view().dragRotateCamera->rotate);
    const Vec3 before = view().mainCamera->position();
    game.hold(Key::Right);
    // The key has to be held over several frames: the camera turns as long as it is down, and a
    // single press might move it too little to measure.
    game.run(0.5f);
    game.release(Key::Right);
    EXPECT_GT(glm::length(view().mainCamera->position() - before), 0.5f);
    game.press(Key::Escape);
    game.run(1);
    EXPECT_FALSE(view().dragRotateCamera->rotate);
    // Escape was used up by the free view. Had it gone on to the garage, another window would be
    // on top now.
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "Garage");
    // The camera need not return to the very same point; being within 3 units is enough.
    EXPECT_LT(glm::length(view().mainCamera->position() - before), 3.0f);
}

TEST_F(Garage, KeysReturnFromTheFreeViewToTheCar) {
    for (int car : {0, catalogue::carCount() - 1}) { // an own one, and one that cannot be bought yet
        view().updateCurCar(car, true, false, false);
        game.run(1);
        SceneObject* stop = screen().object()->child("Car/CarStop");
        Focus::show(stop);
        game.press(Key::Enter);
        game.run(1.5f);
        ASSERT_TRUE(view().dragRotateCamera->rotate);
        game.press(Key::Escape);
        game.run(1.5f);
        // It must be the very object that had the focus before, or a player with keys would have
        // to search for his place again.
        EXPECT_EQ(EventSystem::current()->focus(), stop) << "car " << car;
    }
    UIManager::Instance()->ShowUI(UIPopup::DriverInfo);
    game.run(1);
    game.press(Key::Down); // the focus goes into the window
    game.press(Key::Escape);
    game.run(1);
    // Stops here if nothing has the focus, as the next line reads a name through the pointer.
    ASSERT_TRUE(EventSystem::current()->focus());
    EXPECT_EQ(EventSystem::current()->focus()->name, "CarStop") << "where the keys were";
}

} // namespace
