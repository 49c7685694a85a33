// Making a shader stops the picture for a tenth of a second: a race makes none.

#include <gtest/gtest.h>

#include "engine/desktop/GlRenderer.h"
#include "engine/ui/WorldCover.h"
#include "race/CareerRace.h"
#include "testkit/Garage.h"

namespace {

// Plays one race in each place with graphics on and checks that shaders are made up to the race's
// first picture and none after it. Once the cover is gone, takeNewShaders() must return something,
// which also empties the renderer's list. From there each stage brings up another look, such as
// lamps, nitro or a grey picture, and the next call must find the list still empty.
struct Place {
    const char* scene;
    bool rain;
};

class RaceShaders : public testing::TestWithParam<Place> {};

TEST_P(RaceShaders, TheLoadingScreenHasMadeThemAll) {
    GameRun game({.graphics = true, .width = 320, .height = 180});
    waitForGarage(game);
    // Every match of the first chapter gets the scene, so it does not matter which of them
    // startNextRace() picks.
    for (XGameConfigs::Match& match : XGameConfigs::instance->matchLevels.front().matches) {
        match.scene = match.newShowSceneName = GetParam().scene;
        match.roadNameSuffix.clear();
        match.rainEffect = GetParam().rain;
    }
    LocalDB::controlMode = LocalDB::ControlMode::AutoDrive;
    startNextRace(game);
    ASSERT_TRUE(game.runUntil([] { return RaceScene::instance != nullptr; }, 10, "the race's scene"));
    game.watch([](const GameRun::FrameCost&) {});
    auto& renderer = dynamic_cast<GlRenderer&>(*Renderer::current());
    ASSERT_TRUE(game.runUntil([] { return !WorldCover::current(); }, 10, "the race's first picture"));
    game.watch({});
    // If nothing were recorded here, the empty lists further down would prove nothing.
    ASSERT_FALSE(renderer.takeNewShaders().empty());

    XCarController& player = *RaceScene::instance->playerCarEngine;
    auto lookOn = [&](const char* what, int pictures) {
        for (int i = 0; i < pictures; ++i) game.run(0.4f), game.play(1);
        EXPECT_EQ(renderer.takeNewShaders(), std::vector<std::string>{}) << what;
    };
    lookOn("the start", 25);
    for (Light* lamp : World::all<Light>(true))
        if (lamp->kind == Light::Kind::Spot) lamp->object()->setActive(true);
    lookOn("flashing headlights", 2);
    player.totalNitro = 100;
    player.setNitroState(XCarController::NosState::Step1, false);
    lookOn("nitro", 3);
    Grayscale* crash = Camera::main()->object()->get<Grayscale>();
    crash->setEnabled(true);
    crash->amount = 1;
    lookOn("the grey of a crash", 2);
    lookOn("the road", 30);
}

// The scene becomes the test's name, so it must be letters and digits and may stand here only
// once: Tokyo dry beside Tokyo in rain would clash.
INSTANTIATE_TEST_SUITE_P(Places, RaceShaders,
                         testing::Values(Place{"Route66", false}, Place{"Tokyo", true}, Place{"Iceland", false}),
                         [](const auto& info) { return info.param.scene; });

} // namespace
