/*
 * Copies saved lightmap indices and offsets onto the renderers below the object when LoadLightmap
 * is called; an empty list is logged and changes nothing.
 */
#include "core/spare/PrefabLightmapData.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/Log.h"

REGISTER_COMPONENT(PrefabLightmapData);

void PrefabLightmapData::RendererInfo::describe(Describe& d) {
    d.field("renderer", &RendererInfo::renderer)
        .field("lightmapIndex", &RendererInfo::lightmapIndex)
        .field("lightmapOffsetScale", &RendererInfo::lightmapOffsetScale);
}

void PrefabLightmapData::describe(Describe& d) {
    d.field("rendererList", &PrefabLightmapData::rendererList).handler("LoadLightmap", &PrefabLightmapData::LoadLightmap);
}

void PrefabLightmapData::LoadLightmap() {
    if (rendererList.empty()) return Log::info(object()->name + " 的 光照信息为空");
    const std::vector<MeshRenderer*> renderers = object()->getAllInChildren<MeshRenderer>();
    // Pairs by position, not by the `renderer` reference in the entry, so a changed hierarchy
    // shifts the light to other renderers. With five renderers and three entries the first three
    // are set.
    for (std::size_t i = 0; i < std::min(renderers.size(), rendererList.size()); ++i) {
        renderers[i]->lightmapIndex = rendererList[i].lightmapIndex;
        renderers[i]->lightmapScaleOffset = rendererList[i].lightmapOffsetScale;
    }
}
