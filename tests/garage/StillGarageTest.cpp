// A garage or a paused race in which nothing happens costs the computer next to nothing: it is not drawn.

#include <gtest/gtest.h>

#include "core/XGlobal.h"
#include "engine/desktop/GlRenderer.h"
#include "engine/ui/Ui.h"
#include "race/RaceScene.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

// Lets the renderer rest only after the garage has come up, so the loading before it is not part
// of what the tests measure.
struct StillWindow : testing::Test {
    static constexpr int kChange = 2; // pictures; a clock may just go on
    GameRun game{{.scene = "Garage", .graphics = true, .width = 640, .height = 360}};
    GlRenderer* renderer = nullptr;

    StillWindow() {
        waitForGarage(game);
        game.watch([](const GameRun::FrameCost&) {});
        // The cast gives null for any other kind of renderer and the next line dereferences it, so
        // the run above has to have set up the OpenGL one.
        renderer = dynamic_cast<GlRenderer*>(Renderer::current());
        renderer->restsWhenStill = true;
    }
    // The first run lets animations and the last input settle, then 20 frames are looked at one by
    // one. The result lies between 0, nothing drawn, and 20, drawn in each frame.
    int drawnOnceCalm() {
        game.run(3);
        int drawn = 0;
        for (int frame = 0; frame < 20; ++frame) game.frame(), drawn += !renderer->isStill();
        return drawn;
    }
};

TEST_F(StillWindow, OfTheGarageIsLeftAloneUntilSomethingHappens) {
    EXPECT_LE(drawnOnceCalm(), kChange);

    const Vec2 button = game.find("Garage/Car/Races/Btn-Career")->get<RectTransform>()->screenRect().center();
    Input::push({.kind = InputEvent::Kind::PointerMove, .position = button});
    // A single frame between cause and check: after a longer run the change could be drawn and
    // over, and the window still again.
    game.frame();
    EXPECT_FALSE(renderer->isStill()) << "the pointer came over a button";
    EXPECT_LE(drawnOnceCalm(), kChange);
    game.hold(Key::Down);
    game.frame();
    EXPECT_FALSE(renderer->isStill()) << "a key moved the focus";

    UIManager::Instance()->ShowUI(UIManager::Instance()->GetUI("Setting")->uIType, "Setting");
    EXPECT_LE(drawnOnceCalm(), kChange) << "a window, and the garage out of focus behind it";
}

TEST_F(StillWindow, OfAPausedRaceIsLeftAloneToo) {
    startRace(0, 0);
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 60, "the race");
    game.run(6);
    // The counter-check: a renderer that rested too eagerly would pass the test for the pause, but
    // not this one.
    EXPECT_EQ(drawnOnceCalm(), 20) << "it drives";
    game.press(Key::Escape);
    EXPECT_LE(drawnOnceCalm(), kChange);
    game.press(Key::Escape);
    EXPECT_EQ(drawnOnceCalm(), 20) << "it goes on";
}

} // namespace
