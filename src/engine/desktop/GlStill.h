#pragma once
// A camera that sees what it saw before need not draw: the car in the garage, a race that is paused.

#include <cstdint>

#include "engine/desktop/GlLighting.h"

namespace gl {

// The same number for all views that look the same; a new one each time where a shader moves by itself.
std::uint64_t fingerprint(const CameraView& view, const Lighting& lighting, std::uint64_t sky);

} // namespace gl
