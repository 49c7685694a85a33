#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// A PNG file of RGBA pixels, the top row first; empty when it cannot be made.
std::vector<std::byte> encodePng(int width, int height, std::span<const std::uint8_t> rgba);
