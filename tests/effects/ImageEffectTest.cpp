/*
 * Checks two camera effects in different ways. The defocus is given a recording pass in place of
 * the real one, so its sequence of draws, target widths and blur offsets can be read without a
 * picture. The snow is really rendered, and single pixels of screenshots are compared with the
 * effect on and off.
 */
#include <fstream>
#include <iterator>
#include <span>

#include <gtest/gtest.h>

#include "effects/spare/ScreenSpaceSnow.h"
#include "engine/World.h"
#include "testkit/GameRun.h"

namespace {

// Notes what an effect would draw.
struct Notes : ImagePass {
    struct Drawn {
        int pass, width;
        Vec2 offset; // pixels of the source
    };
    std::vector<Drawn> drawn;
    int images = 0;
    // Without withDepth the depth image stays empty, which is how an effect learns that there is
    // none.
    Notes(int width, int height, const Camera& by, bool withDepth) {
        source = RenderTexture::create(width, height);
        if (withDepth) depth = RenderTexture::create(width, height);
        camera = &by;
    }
    Image temporary(int width, int height) override { return ++images, RenderTexture::create(width, height); }
    void draw(const Image&, const Image& to, Material& with, int pass) override {
        // The offset is a fraction of the image and is turned into pixels of the full source: 4 /
        // 720 is noted as 4. It has to be read during the draw, as the material carries other
        // values by the next pass.
        const Vec4 offset = with.getVector("_Offset");
        // An empty target stands for the final output, which is noted with the source's width.
        drawn.push_back({pass,
                         to ? to->width : source->width,
                         {offset.x * static_cast<float>(source->width), offset.y * static_cast<float>(source->height)}});
    }
};

TEST(ImageEffects, DefocusBlursASmallImageWiderInTheEnd) {
    GameRun game({.scene = "Developers/Winter"});
    const Camera& camera = *Camera::main();
    auto* lens = camera.object()->get<Defocus>();
    lens->_Blur = 2;
    Notes notes(1280, 720, camera, true);
    lens->onImage(notes);
    // One pass into the small image, eight blurs, the depth pass, eight blurs of the depth and the
    // composing pass: 19 in all.
    ASSERT_EQ(notes.drawn.size(), 1u + 8 + 1 + 8 + 1);
    EXPECT_EQ(notes.drawn[0].width, 320);
    // The blurs begin along y with 4 pixels, and the last of the first eight runs along x with 6.
    EXPECT_EQ(notes.drawn[1].offset, Vec2(0, 4));
    EXPECT_EQ(notes.drawn[8].offset, Vec2(6, 0));
    EXPECT_EQ(notes.drawn[9].pass, Defocus::GetZ);
    EXPECT_EQ(notes.drawn[17].offset, Vec2(2, 0)) << "the focus has a width of its own";
    EXPECT_EQ(notes.drawn[18].pass, Defocus::Compose);
    EXPECT_EQ(notes.drawn[18].width, 1280);

    // With no iterations and no depth, both blur runs and the depth pass drop out, leaving two
    // draws.
    lens->Iterations = 0;
    Notes plain(1280, 720, camera, false);
    lens->onImage(plain);
    EXPECT_EQ(plain.drawn.size(), 2u);
}

// The sky shows no snow, the ground does; without the effect it is gray.
TEST(ImageEffects, SnowLiesOnWhatFacesUpwards) {
    GameRun game({.scene = "Developers/Winter", .graphics = true});
    Camera& camera = *Camera::main();
    // Only one pixel is read for each place, and a blur would mix its surroundings into it.
    camera.object()->get<Defocus>()->setEnabled(false);
    const std::string folder = newStore();
    auto brightness = [&](Vec3 place) {
        const Vec3 at = camera.worldToScreen(place);
        const std::string file = folder + "/picture.png";
        EXPECT_TRUE(game.screenshot(file));
        std::ifstream in(file, std::ios::binary);
        const std::vector<char> bytes{std::istreambuf_iterator<char>(in), {}};
        const auto picture = Texture::decode(std::as_bytes(std::span(bytes)));
        // Pixels lie row by row with four bytes each: column 3 of row 2 in a picture 1280 wide
        // starts at (2 * 1280 + 3) * 4 = 10252. The sum leaves out the fourth byte and so runs
        // from 0 to 765.
        const std::uint8_t* pixel =
            &picture->pixels[static_cast<std::size_t>((static_cast<int>(at.y) * picture->width + static_cast<int>(at.x)) * 4)];
        return pixel[0] + pixel[1] + pixel[2];
    };
    game.run(0.1f);
    const Vec3 ground(-8, 0, 0), wall(-3, 1, -5);
    // Both values are taken while the snow is still on; the same places are measured again after
    // it is switched off.
    const int snowy = brightness(ground), side = brightness(wall);
    camera.object()->get<ScreenSpaceSnow>()->setEnabled(false);
    game.run(0.1f);
    EXPECT_GT(snowy, brightness(ground) + 100);
    EXPECT_NEAR(side, brightness(wall), 12);
}

} // namespace
