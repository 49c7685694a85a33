#pragma once
// Pictures as the game stores them: with their mipmaps, and quicker to read than PNG. Runs of equal pixels are stored once.

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

struct PictureData {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;  // RGBA, the lowest row first
    std::vector<std::uint8_t> mipmaps; // of half the size, a quarter and so on, down to one pixel

    void makeMipmaps();
    static std::vector<std::uint8_t> mipmapsOf(int width, int height, std::span<const std::uint8_t> rgba);
    std::vector<std::byte> encode() const;
    static PictureData decodeSize(std::span<const std::byte> bytes); // no pixels yet
    static PictureData decode(std::span<const std::byte> bytes);     // throws std::runtime_error when damaged
};
