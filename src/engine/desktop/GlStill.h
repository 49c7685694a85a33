#pragma once
// What looks as it did before need not be drawn again: the car in the garage, a race that is paused, the whole window.

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "engine/desktop/GlLighting.h"

namespace gl {

// The same `sum` for all that looks the same.
struct Print {
    std::uint64_t sum = 0;

    void bytes(const void* data, std::size_t size) {
        sum = sum * 1099511628211u + std::hash<std::string_view>()({static_cast<const char*>(data), size});
    }
    template <typename... T> void values(const T&... value) { (bytes(&value, sizeof value), ...); }
    template <typename T> void list(const std::vector<T>& all) { bytes(all.data(), all.size() * sizeof(T)); }
    void picture(const Texture* texture);
    void material(const Material& material);
};

// Of what a camera sees; a new one each time for one that draws over what is there.
std::uint64_t fingerprint(const CameraView& view, const Lighting& lighting, std::uint64_t sky);

} // namespace gl
