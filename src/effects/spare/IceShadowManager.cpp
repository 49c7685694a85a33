/*
 * Gathers shadow patches into one batch per material, static and moving ones apart, and turns each
 * batch into a single mesh of quads. Shadows register during their own computation, and a moving
 * batch builds its mesh in lateFrame and then empties its list, so registration has to come before
 * that in each frame. A static batch keeps its list, builds once when started and again when a
 * recalculation is asked for. The manager also keeps the main camera's frustum for the culling
 * tests of all shadows.
 */
#include "effects/spare/IceShadowManager.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/graphics/Renderer.h"

REGISTER_COMPONENT(IceShadowManager);
REGISTER_COMPONENT(IceShadowManagerMesh);

// --- one batch

void IceShadowManagerMesh::registerGeometry(IceShadow* s) {
    // A wrong material is only reported: the shadow is still added and is drawn with the material
    // of the batch.
    if (s->shadowMaterial != shadowMaterial) Log::error("Shadow did not have the same material");
    shadows.push_back(s);
}

void IceShadowManagerMesh::removeShadow(IceShadow* s) {
    const auto found = std::ranges::find_if(shadows, [s](const Ref<IceShadow>& other) { return other.get() == s; });
    if (found != shadows.end()) shadows.erase(found);
}

void IceShadowManagerMesh::started() {
    if (isStatic) _CreateGeometry();
}
void IceShadowManagerMesh::lateFrame() {
    if (!isStatic) _CreateGeometry();
}

void IceShadowManagerMesh::_CreateGeometry() {
    // Shadows destroyed since they registered leave empty references, which must go before the
    // layer is read and fill() follows them.
    std::erase_if(shadows, [](const Ref<IceShadow>& s) { return !s; });
    numShadows = static_cast<int>(shadows.size());
    // One mesh has one layer, so the first shadow decides for the whole batch. With no shadows
    // left the build still goes on, as the empty mesh has to replace the old picture.
    if (numShadows > 0) object()->setLayer(shadows.front()->object()->layer());
    auto* renderer = object()->get<MeshRenderer>();
    if (!renderer) {
        renderer = object()->add<MeshRenderer>();
        renderer->setMaterials({shadowMaterial});
        renderer->castsShadow = false;
    }
    std::shared_ptr<Mesh>& mesh = meshes_[pingPong];
    pingPong = !pingPong;
    if (!mesh) mesh = Mesh::create();
    // At the limit there are 16249 * 4 = 64996 corners. One shadow more and the whole batch is
    // drawn empty, not cut short.
    if (numShadows > kMostShadows) {
        Log::error("Too many shadows. limit is " + std::to_string(kMostShadows + 1));
        mesh->data = {};
    } else {
        fill();
        // A copy, so data_ keeps its memory for the next build while the two meshes take turns.
        mesh->data = data_;
    }
    mesh->name = "shadow mesh";
    mesh->changed();
    renderer->mesh = mesh;
    if (!isStatic) shadows.clear(); // they come again with the next frame
}

void IceShadowManagerMesh::fill() {
    const std::size_t corners = shadows.size() * 4;
    data_.positions.resize(corners);
    data_.uvs.resize(corners);
    data_.normals.resize(corners);
    data_.colors.resize(corners);
    data_.indices.clear();
    std::size_t k = 0;
    for (const Ref<IceShadow>& s : shadows) {
        const Rect& uv = s->uvs;
        // Same ring order as the corners of the shadow, so that corner i gets texture corner i. A
        // rectangle of {0, 0, 0.5, 1} gives (0, 0), (0.5, 0), (0.5, 1), (0, 1).
        const Vec2 places[] = {
            {uv.x, uv.y}, {uv.x + uv.width, uv.y}, {uv.x + uv.width, uv.y + uv.height}, {uv.x, uv.y + uv.height}};
        const auto first = static_cast<std::uint32_t>(k);
        // Two triangles share the diagonal from the first to the third corner. The second patch
        // starts at 4 and adds 4, 5, 6, 6, 7, 4.
        data_.indices.insert(data_.indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
        for (std::size_t i = 0; i < 4; ++i, ++k) {
            data_.positions[k] = s->corners()[i];
            data_.uvs[k] = places[i];
            data_.normals[k] = s->normal();
            data_.colors[k] = s->color();
        }
    }
}

// --- all of them

IceShadowManager* IceShadowManager::Manager() {
    // The reference outlives any one manager, being static, so it is checked at each call: first
    // the remembered one, then one present in the world, then a new one.
    if (!_manager) _manager = World::first<IceShadowManager>();
    if (!_manager) _manager = SceneObject::create("IceShadowManager")->add<IceShadowManager>();
    return _manager.get();
}

void IceShadowManager::started() {
    const std::size_t count = World::all<IceShadowManager>().size();
    if (count > 1) Log::warning("There should only be one IceShadowManager in the scene. Found " + std::to_string(count));
}

void IceShadowManager::registerGeometry(IceShadow* s, const IceShadowMeshKey& meshKey) {
    // A reference into the map, so assigning to it stores the new batch there. A batch that has
    // been destroyed leaves an empty entry and is made anew. The material must not be null, since
    // its name is read for the new object.
    Ref<IceShadowManagerMesh>& batch = (meshKey.isStatic ? shadowMeshesStatic : shadowMeshes)[meshKey.mat];
    if (!batch) {
        const char* kind = meshKey.isStatic ? "ShadowMeshStatic_" : "ShadowMesh_";
        batch = SceneObject::create(kind + meshKey.mat->name, object())->add<IceShadowManagerMesh>();
        // Set only after the component was added, so started(), which asks for isStatic, has to
        // run later than this.
        batch->isStatic = meshKey.isStatic;
        batch->shadowMaterial = s->shadowMaterial;
    }
    batch->registerGeometry(s);
}

void IceShadowManager::RecalculateStaticGeometry(IceShadow* removeShadow, const IceShadowMeshKey& meshKey) {
    // Looks up with find, as indexing would add an empty entry for an unknown material. The shadow
    // is removed before the rebuild, or it would be in the new mesh again.
    const auto found = shadowMeshesStatic.find(meshKey.mat);
    if (found == shadowMeshesStatic.end() || !found->second) return;
    if (removeShadow) found->second->removeShadow(removeShadow);
    found->second->recreateStaticGeometry();
}

void IceShadowManager::RecalculateStaticGeometry(IceShadow* removeShadow) {
    if (removeShadow) RecalculateStaticGeometry(removeShadow, {removeShadow->shadowMaterial, true});
}

const std::optional<std::array<Vec4, 6>>& IceShadowManager::getCameraFustrumPlanes() {
    // Computed at most once a frame for all shadows. A missing camera is remembered in the same
    // way, so its warning also comes once a frame at most. Camera movements after the first call
    // count from the next frame.
    if (frameCalcedFustrum == Clock::frame()) return fustrumPlanes;
    frameCalcedFustrum = Clock::frame();
    fustrumPlanes.reset();
    if (const Camera* camera = Camera::main())
        fustrumPlanes = camera->frustum();
    else
        Log::warning("No main camera could be found for visibility culling.");
    return fustrumPlanes;
}

bool IceShadowManager::sees(Vec3 minimum, Vec3 maximum) {
    const auto& planes = getCameraFustrumPlanes();
    return !planes || isInside(*planes, minimum, maximum);
}
