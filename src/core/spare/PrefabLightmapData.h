#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Graphics.h"

// Gives a placed template the baked light that its renderers had when it was made.
class PrefabLightmapData : public Component {
public:
    struct RendererInfo {
        static void describe(Describe& d);
        Ref<MeshRenderer> renderer;
        int lightmapIndex = 0;
        Vec4 lightmapOffsetScale{0};
    };
    std::vector<RendererInfo> rendererList; // in the order of the hierarchy

    void LoadLightmap(); // renderers beyond the list keep what they have
    static void describe(Describe& d);
};
