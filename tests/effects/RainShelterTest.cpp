/*
 * Moves the camera into a tunnel and then out to a road node, and checks that the rain's particles
 * play only at the second place.
 */
#include <gtest/gtest.h>

#include "core/XGlobal.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"
#include "testkit/GameRun.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XRoadSystem.h"

TEST(RainShelter, NoDropFallsInATunnel) {
    XGameConfigs::Match match;
    match.rainEffect = true;
    // The settings must be in place before the game starts; declared ahead of it, they also
    // outlive it.
    XGlobal::curCfgMatch = &match;
    GameRun game({.scene = "Tokyo"});
    game.run(0.1f);
    SceneObject* dry = World::find("Tokyo/Tunnels/Dry 5");
    ASSERT_TRUE(dry);
    // Switched off so that the places set by hand below are kept.
    XCarCamera::instance->setEnabled(false);
    SceneObject* camera = Camera::main()->object();
    auto* rain = camera->child("RainInner")->get<ParticleSystem>();
    for (const auto& [place, falls] :
         {std::pair(dry->position(), false), std::pair(XRoadSystem::instance->nodePosition(0), true)}) {
        camera->setPosition(place + kUp * 3.0f);
        game.run(0.1f);
        EXPECT_EQ(rain->isPlaying(), falls);
    }
}
