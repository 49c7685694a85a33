// A garage in which nothing happens costs the computer next to nothing: it is not drawn.

#include <gtest/gtest.h>

#include "core/XGlobal.h"
#include "engine/desktop/GlRenderer.h"
#include "engine/ui/Ui.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

TEST(StillGarage, IsLeftAloneUntilSomethingHappens) {
    GameRun game({.scene = "Garage", .graphics = true, .width = 640, .height = 360});
    waitForGarage(game);
    game.watch([](const GameRun::FrameCost&) {});
    auto& renderer = dynamic_cast<GlRenderer&>(*Renderer::current());
    renderer.restsWhenStill = true;
    const auto drawnOnceCalm = [&] {
        game.run(2);
        int drawn = 0;
        for (int frame = 0; frame < 20; ++frame) game.frame(), drawn += !renderer.isStill();
        return drawn;
    };
    constexpr int kChange = 2; // pictures; a clock may just go on
    EXPECT_LE(drawnOnceCalm(), kChange);

    const Vec2 button = game.find("Garage/Car/Races/Btn-Career")->get<RectTransform>()->screenRect().center();
    Input::push({.kind = InputEvent::Kind::PointerMove, .position = button});
    game.frame();
    EXPECT_FALSE(renderer.isStill()) << "the pointer came over a button";
    EXPECT_LE(drawnOnceCalm(), kChange);
    game.hold(Key::Down);
    game.frame();
    EXPECT_FALSE(renderer.isStill()) << "a key moved the focus";

    UIManager::Instance()->ShowUI(UIManager::Instance()->GetUI("Setting")->uIType, "Setting");
    EXPECT_LE(drawnOnceCalm(), kChange) << "a window, and the garage out of focus behind it";
}
