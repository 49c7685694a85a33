#include "engine/graphics/Renderer.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/WorldCover.h"

namespace {

struct State {
    std::shared_ptr<Renderer> renderer;
    Renderer::InterfaceDrawer interfaceDrawer;
};
State& state() {
    static auto* s = new State;
    return *s;
}

} // namespace

Renderer* Renderer::current() { return state().renderer.get(); }
void Renderer::use(std::shared_ptr<Renderer> renderer) { state().renderer = std::move(renderer); }
void Renderer::setInterfaceDrawer(InterfaceDrawer drawer) { state().interfaceDrawer = std::move(drawer); }

CameraView Renderer::collect(Camera& camera) {
    CameraView view{&camera, {}};
    std::array<Vec4, 6> planes = camera.frustum();
    Vec3 eye = camera.object()->position(), forward = camera.object()->forward();
    // Less than about two pixels high: not worth its triangles.
    float smallest =
        camera.orthographicSize > 0 ? 0 : 4 / std::max(camera.pixelSize().y * std::abs(camera.projection()[1][1]), 1.0f);
    for (MeshRenderer* renderer : MeshRenderer::all()) {
        if (!renderer->mesh || !camera.layers.has(renderer->object()->layer())) continue;
        Vec3 low, high;
        renderer->bounds(low, high);
        if (!isInside(planes, low, high)) continue;
        float distance = glm::distance(eye, glm::clamp(eye, low, high));
        if (glm::distance(low, high) < distance * smallest) continue;
        if (renderer->hideDistance > 0 && distance > renderer->hideDistance) continue;
        bool far = renderer->farMesh && renderer->farDistance > 0 && distance > renderer->farDistance;
        const std::shared_ptr<Mesh>& mesh = far ? renderer->farMesh : renderer->mesh;
        renderer->lastDrawn = Clock::frame();
        float depth = glm::dot((low + high) * 0.5f - eye, forward);
        const int nearParts = renderer->mesh->partCount(), first = std::max(0, nearParts - mesh->partCount());
        for (int part = 0; part < mesh->partCount(); ++part)
            if (auto material = renderer->sharedMaterial(first + part))
                view.draws.push_back({renderer, mesh, part, std::move(material), renderer->object()->worldMatrix(), depth});
        // Materials beyond the parts are layers over the last one.
        for (int layer = nearParts; layer < renderer->materialCount(); ++layer)
            if (auto material = renderer->sharedMaterial(layer))
                view.draws.push_back(
                    {renderer, mesh, mesh->partCount() - 1, std::move(material), renderer->object()->worldMatrix(), depth});
    }
    addCards(camera, view.draws);
    auto queue = [](const DrawItem& item) { return item.material->shader() ? item.material->shader()->queue : 0; };
    std::stable_sort(view.draws.begin(), view.draws.end(), [&](const DrawItem& a, const DrawItem& b) {
        int qa = queue(a), qb = queue(b);
        if (qa != qb) return qa < qb;
        return qa >= 100 ? a.distance > b.distance : a.distance < b.distance;
    });
    return view;
}

void Renderer::drawFrame() {
    std::shared_ptr<Renderer> renderer = state().renderer;
    if (!renderer) return;
    renderer->beginFrame();
    std::vector<Ref<Camera>> cameras(Camera::all().begin(), Camera::all().end());
    std::stable_sort(cameras.begin(), cameras.end(), [](const Ref<Camera>& a, const Ref<Camera>& b) {
        return a->target && b->target   ? a->order < b->order
               : a->target || b->target ? static_cast<bool>(a->target)
                                        : a->order < b->order;
    });
    auto* preparer = WorldCover::current() ? dynamic_cast<WorldPreparer*>(renderer.get()) : nullptr;
    for (const Ref<Camera>& camera : cameras) {
        if (!camera || !camera->isActive()) continue;
        if (CameraView view = collect(*camera); !preparer || preparer->prepare(view)) renderer->drawCamera(view);
        if (state().interfaceDrawer) state().interfaceDrawer(*renderer, camera);
    }
    if (state().interfaceDrawer) state().interfaceDrawer(*renderer, nullptr);
    renderer->endFrame();
}

void Camera::render() {
    if (Renderer* renderer = Renderer::current()) renderer->drawCamera(Renderer::collect(*this));
}

// --- the recording one

void RecordingRenderer::beginFrame() {
    views.clear();
    interface.clear();
    ++frames;
}

void RecordingRenderer::drawCamera(const CameraView& view) { views.push_back({view.camera->object()->path(), view.draws}); }

void RecordingRenderer::drawInterface(const UiBatch& batch, const RenderTexture*) {
    interface.insert(interface.end(), batch.quads.begin(), batch.quads.end());
}

const DrawItem* RecordingRenderer::View::find(std::string_view objectName) const {
    for (const DrawItem& item : draws)
        if (item.renderer && item.renderer->object()->name == objectName) return &item;
    return nullptr;
}
