/*
 * Sends a small picture and its mipmaps through encode and decode unchanged, then makes sure that
 * every shortened file and four damaged ones throw std::runtime_error.
 */
#include "engine/graphics/PictureData.h"

#include <gtest/gtest.h>

TEST(PictureData, KeepsPicturesAndTheirMipmapsAndRefusesDamagedOnes) {
    PictureData picture{5, 4, {}, {}};
    for (int i = 0; i < 5 * 4 * 4; ++i) picture.pixels.push_back(static_cast<std::uint8_t>(i < 40 ? 8 : i)); // a run, then none
    picture.makeMipmaps();
    // 5 x 4 halves to 2 x 2 and then 1 x 1, rounded down, with four bytes a pixel: 20 bytes.
    EXPECT_EQ(picture.mipmaps.size(), (2 * 2 + 1) * 4u);
    EXPECT_EQ(picture.mipmaps[0], 8);

    const std::vector<std::byte> bytes = picture.encode();
    const PictureData read = PictureData::decode(bytes);
    EXPECT_EQ(read.width, 5);
    EXPECT_EQ(read.pixels, picture.pixels);
    EXPECT_EQ(read.mipmaps, picture.mipmaps);

    for (std::size_t size = 0; size < bytes.size(); ++size)
        EXPECT_THROW(PictureData::decode(std::span(bytes).first(size)), std::runtime_error) << size;
    for (std::size_t at : {0u, 7u, 12u, 15u}) { // magic, width, the first run
        std::vector<std::byte> damaged = bytes;
        damaged[at] = std::byte{0x7F};
        EXPECT_THROW(PictureData::decode(damaged), std::runtime_error) << at;
    }
}
