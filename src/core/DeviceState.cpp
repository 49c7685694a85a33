/*
 * Picks the nearest known screen shape, a render texture format the device supports, and the
 * numbers of two physics layers. The shape is stored in curScreenRatio and keeps its earlier value
 * until detectDeviceRatio runs.
 */
#include "core/DeviceState.h"

#include <cmath>

#include "engine/Layers.h"
#include "engine/Log.h"
#include "engine/io/Resources.h"

void DeviceState::detectDeviceRatio() {
    static constexpr float candidates[] = {2.1f, 1.7777778f, 1.6f, 1.5f, 1.3333334f}; // in the order of ScreenRatio
    const float ratio = static_cast<float>(Screen::width()) / static_cast<float>(Screen::height());
    float best = 999;
    for (int i = 0; float candidate : candidates) {
        // Strictly less, so the earlier candidate wins a tie. 2340 x 1080 gives about 2.17,
        // nearest to 2.1, hence index 0, Config2_1.
        if (std::abs(ratio - candidate) < best) {
            best = std::abs(ratio - candidate);
            curScreenRatio = static_cast<ScreenRatio>(i);
        }
        ++i;
    }
    Log::info("curScreenRatio: " + nameOrNumber(curScreenRatio) + ", Screen.width: " + std::to_string(Screen::width()) +
              ", Screen.height: " + std::to_string(Screen::height()));
}

RenderTexture::Kind DeviceState::GetSupportedRenderTextureFormat() {
    using Kind = RenderTexture::Kind;
    // Tried in this order, so a 16-bit format wins over ARGB32 wherever it is supported.
    for (Kind kind : {Kind::ARGB4444, Kind::ARGB1555, Kind::ARGB32, Kind::ARGB64})
        if (RenderTexture::isSupported(kind)) return kind;
    return Kind::ARGB32;
}

int DeviceState::ItemLayer() {
    static int layer = -1;
    // Looked up by name once and then kept; a negative result is not kept and is looked up again
    // on the next call.
    return layer < 0 ? layer = Layers::index("Item") : layer;
}
int DeviceState::JumpingBoardLayer() {
    static int layer = -1;
    return layer < 0 ? layer = Layers::index("JumpingBoard") : layer;
}
void DeviceState::gc() { Resources::releaseUnused(); }
