/*
 * Runs two screen effects and reads back what they hand to their materials after a frame. The
 * grabbed picture has to follow the screen's size, and the noise has to turn its jitter into
 * shader values.
 */
#include <gtest/gtest.h>

#include "effects/spare/GrabTexture.h"
#include "engine/World.h"
#include "testkit/GameRun.h"

TEST(ScreenEffects, AMaterialShowsTheSceneAtTheScreensSize) {
    GameRun game({.scene = "Developers/Effects"});
    game.run(0.1f);
    auto* grab = World::first<GrabTexture>();
    ASSERT_TRUE(grab);
    EXPECT_EQ(grab->object()->get<MeshRenderer>()->sharedMaterial()->getTexture("_G"), grab->_SceneColor);
    EXPECT_EQ(grab->_SceneColor->width, 1280);
    Screen::setSize(720, 1280);
    // Size and divisor change before the same frame, so one remake covers both: 720 / 2 = 360 and
    // 1280 / 2 = 640.
    grab->Downsampling = 2;
    game.frame();
    EXPECT_EQ(grab->_SceneColor->width, 360);
    EXPECT_EQ(grab->_SceneColor->height, 640);
    grab->setEnabled(false);
    EXPECT_FALSE(grab->_SceneColor);
    EXPECT_FALSE(World::find("Secondary Camera"));
}

TEST(ScreenEffects, NoiseFeedsItsMaterial) {
    GameRun game({.scene = ""});
    auto* noise = SceneObject::create("Noise")->add<testnoise>();
    noise->mmm = Material::create("glitch");
    // From jitter 0 to 1 the first value grows by 0.05, while the second falls from 1 to 0.
    for (const auto& [jitter, wanted] : {std::pair(0.0f, Vec2(0.002f, 1)), std::pair(1.0f, Vec2(0.052f, 0))}) {
        noise->scanLineJitter = jitter;
        game.frame();
        EXPECT_NEAR(glm::distance(Vec2(noise->mmm->getVector("_ScanLineJitter")), wanted), 0, 1e-5f);
    }
}
