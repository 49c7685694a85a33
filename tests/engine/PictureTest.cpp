/*
 * Writes one two-coloured picture as PNG and as JPEG into memory and checks that Texture::decode
 * reads both, returns nothing for files cut short, and survives random damage. The stb writer is
 * compiled in here as static functions and hands its output to append().
 */
#include <random>

#include <gtest/gtest.h>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

#include "engine/graphics/Graphics.h"

namespace {

using Bytes = std::vector<std::byte>;

// The writer may call this several times for one picture, so each piece is added at the end.
void append(void* to, void* data, int size) {
    auto* bytes = static_cast<std::byte*>(data);
    static_cast<Bytes*>(to)->insert(static_cast<Bytes*>(to)->end(), bytes, bytes + size);
}

// 64 x 32, red above and blue below.
std::vector<std::uint8_t> flag() {
    std::vector<std::uint8_t> pixels;
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 64; ++x)
            for (int part : {y < 16 ? 250 : 0, 0, y < 16 ? 0 : 250, 255}) pixels.push_back(static_cast<std::uint8_t>(part));
    return pixels;
}

// Players' pictures come from outside: a damaged one is no picture, and nothing worse.
TEST(Pictures, AreReadAndDamagedOnesDoNoHarm) {
    Bytes png, jpeg;
    stbi_write_png_to_func(&append, &png, 64, 32, 4, flag().data(), 64 * 4);
    stbi_write_jpg_to_func(&append, &jpeg, 64, 32, 4, flag().data(), 95);
    // A fixed seed damages the same bytes in each run.
    std::mt19937 chance(7);
    for (const Bytes& file : {png, jpeg}) {
        auto read = Texture::decode(file);
        ASSERT_TRUE(read);
        ASSERT_TRUE(read->width == 64 && read->height == 32);
        // Decoded rows run from the bottom up, so row 0 is blue and row 31 red. The limits leave
        // room for what JPEG loses.
        const std::uint8_t* lower = &read->pixels[5 * 4];
        const std::uint8_t* upper = &read->pixels[(31 * 64 + 5) * 4];
        EXPECT_TRUE(lower[2] > 230 && lower[0] < 20 && lower[3] == 255);
        EXPECT_TRUE(upper[0] > 230 && upper[2] < 20);

        for (std::size_t length = 0; length + 32 < file.size(); length += 7) { // the last bytes hold no colours
            EXPECT_FALSE(Texture::decode(std::span(file).first(length))) << "cut to " << length;
        }
        for (int i = 0; i < 3000; ++i) {
            Bytes damaged = file;
            // Damage may go unnoticed, so no result is expected, only that decode returns.
            for (int k = 0; k < 4; ++k) damaged[chance() % damaged.size()] = static_cast<std::byte>(chance());
            Texture::decode(damaged);
        }
    }
    EXPECT_FALSE(Texture::decode({}));
}

} // namespace
