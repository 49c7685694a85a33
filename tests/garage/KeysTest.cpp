// The garage's windows without a mouse.

#include <deque>
#include <set>

#include "engine/ui/Controls.h"
#include "garage/Workshop.h"

namespace {

// Plays the garage with keys alone and watches where the focus goes. The core is unreached(),
// which explores the focus like a graph: controls are the nodes and arrow presses the edges. The
// tests open windows through Workshop's helpers or with Enter on a button, and then check the top
// window and the focused control.
struct Keyboard : Workshop {
    // Where the arrows lead from the present focus on, against what a pointer could press.
    std::string unreached() {
        EventSystem& events = *EventSystem::current();
        game.press(Key::Down); // shows the focus
        // A control enters the queue only when it is new to this set, so the search ends although
        // arrows lead in circles.
        std::set<SceneObject*> seen{events.focus()};
        std::deque<Ref<SceneObject>> next{events.focus()};
        while (!next.empty()) {
            const Ref<SceneObject> from = next.front();
            next.pop_front();
            for (Key arrow : {Key::Up, Key::Down, Key::Left, Key::Right}) {
                // Tested before every arrow and not once per control, because the press before may
                // have closed or hidden it.
                if (!from || !from->isActive()) break;
                // The previous arrow moved the focus away. Without this, Left would be tried from
                // wherever Down had led.
                events.showFocus(from);
                game.press(arrow);
                if (SceneObject* to = events.focus(); to && seen.insert(to).second) next.push_back(to);
            }
        }
        // Guards the search itself: with hardly any controls on screen, nothing would be missing
        // and the test would pass for no reason.
        EXPECT_GT(seen.size(), 6u); // the top bar alone has more
        std::string missing;
        // The yardstick is what the event system calls reachable once the walk is over. The paths
        // of the rest are joined, so a failure names every control that was left out.
        for (const Selectable* control : events.reachable())
            if (!seen.contains(control->object())) missing += control->object()->path() + " ";
        return missing;
    }
};

TEST_F(Keyboard, ArrowsReachWhatAPointerCouldPressAndEscapeIsOneStepBack) {
    EXPECT_EQ(unreached(), "") << "Garage";
    // A generic lambda, because popups and screens are values of two different enums.
    auto visit = [&](auto window) {
        open(window);
        game.run(0.5f);
        EXPECT_EQ(unreached(), "") << nameOf(window);
        // One press only: a window that needs two to get back to the garage fails here.
        game.press(Key::Escape);
        game.run(0.6f);
        EXPECT_EQ(topWindow(), "Garage") << nameOf(window);
    };
    for (UIPopup window : {UIPopup::Mail, UIPopup::Setting, UIPopup::Shop, UIPopup::DriverInfo, UIPopup::Activity,
                           UIPopup::Inventory, UIPopup::Upgrade, UIPopup::Maintain, UIPopup::ModShop, UIPopup::Mission})
        visit(window);
    for (UIScreen screen : {UIScreen::SelectMatch, UIScreen::EventSelect}) visit(screen);
}

TEST_F(Keyboard, AClosedTipGivesTheFocusBack) {
    XGlobal::curDrivingLicense = DrivingLicense::D;
    // The last car of the catalogue with licence D gives the locked panel whose licence button is
    // pressed below.
    CarView::Instance()->updateCurCar(catalogue::carCount() - 1, true, false, false);
    game.run(1);
    EventSystem& events = *EventSystem::current();
    SceneObject* button = game.find("Garage/Car/Locked/Btn-DrivingLicense");
    events.showFocus(button);
    game.press(Key::Enter);
    game.run(1);
    EXPECT_EQ(topWindow(), "LicenseTip");
    // The tip has to take the focus, otherwise the next Enter would press the button behind it
    // again.
    EXPECT_EQ(events.focus()->name, "CloseBtn");
    game.press(Key::Enter);
    game.run(1);
    EXPECT_EQ(events.focus(), button);
}

TEST_F(Keyboard, EnterGoesOnFromCarToCar) {
    SceneObject* arrow = game.find("Garage/Car/Btn-ArrowR");
    EventSystem::current()->showFocus(arrow);
    const int first = CarView::Instance()->curCarIdx;
    for (int i = 1; i <= 3; ++i) {
        game.press(Key::Enter);
        // Time for the change of cars to finish before the next Enter. The focus must outlast it,
        // as the arrow is not focused again.
        game.run(0.7f);
        EXPECT_EQ(CarView::Instance()->curCarIdx, first + i);
        EXPECT_EQ(EventSystem::current()->focus(), arrow);
    }
}

TEST_F(Keyboard, AClosedPageLeavesThemWhereItWasOpened) {
    EventSystem& events = *EventSystem::current();
    // Each row holds the button that opens a window, the window expected on top and the control
    // that has the focus first.
    for (auto [name, window, begin] : {std::tuple{"Garage/Car/Tools/Upgrade/Btn-Upgrade", "Upgrade", "UpgradeBtn"},
                                       {"Garage/Car/Tools/Mod/Btn-Mod", "ModShop", "ModShopItem_Color"},
                                       {"TopBar/Bar/Right/Shop", "Shop", "Offers"},
                                       {"TopBar/Bar/Right/Setting", "Setting", "Slider"}}) {
        SceneObject* button = game.find(name);
        events.showFocus(button);
        game.press(Key::Enter);
        game.run(1.5f);
        EXPECT_EQ(topWindow(), window);
        EXPECT_EQ(events.focus()->name, begin);
        game.press(Key::Down); // he looks around there
        game.press(Key::Escape);
        game.run(1.5f);
        EXPECT_EQ(topWindow(), "Garage");
        EXPECT_EQ(events.focus(), button) << events.focus()->path();
    }
}

TEST_F(Keyboard, AfterTheMouseEnterMeansWhatStandsOutOrWasClicked) {
    EventSystem::current()->showFocus(game.find("Garage/Car/Tools/Upgrade/Btn-Upgrade"));
    // The keys open the workshop and leave it, which puts the focus back on its button. The clicks
    // that follow have to make that focus void.
    for (Key key : {Key::Enter, Key::Escape}) game.press(key), game.run(1.5f);
    for (const char* button : {"TopBar/Bar/Right/Setting", "Setting/Frame/Btn-Close"}) game.tap(button), game.run(1.5f);
    game.press(Key::Enter);
    game.run(1.5f);
    EXPECT_EQ(topWindow(), "SelectMatch") << "long ago the keys were on the workshop's button";
    game.press(Key::Escape);
    game.run(1.5f);

    for (const char* button : {"Garage/Car/Tools/Upgrade/Btn-Upgrade", "PopupCanvas/Upgrade/Upgrade/BottomBg/UpgradeBtn"})
        game.tap(button), game.run(4);
    // Read after the clicked upgrade was paid for, so that only purchases made with Enter count.
    const float gold = LocalDB::gold;
    // The first Enter after a click only makes the focus visible; the second one presses.
    game.press(Key::Enter);
    EXPECT_EQ(LocalDB::gold, gold) << "it shows where the keys are";
    game.press(Key::Enter);
    EXPECT_LT(LocalDB::gold, gold) << "once more what he had clicked";
}

} // namespace
