#include "engine/desktop/GlWarmUp.h"

#include <utility>

#include "engine/ui/WorldCover.h"

namespace gl {

void WarmUp::beginFrame() {
    if (!covered_ && !rehearses_) readied_.clear();
    frameStart_ = std::chrono::steady_clock::now();
    covered_ = behind_ = false;
    rehearses_ = std::exchange(rehearsesNext_, false);
}

void WarmUp::warmUp(const std::shared_ptr<Material>& material, const MeshRenderer* renderer) {
    static const std::shared_ptr<Mesh> speck = [] {
        MeshData data;
        data.positions.resize(3);
        data.indices = {0, 1, 2};
        return Mesh::create(std::move(data));
    }();
    if (!material->shader()) return;
    if (material->shader()->forInterface)
        coldControls_.push_back(material);
    else
        gl_.surfaces.draw({renderer, speck, 0, material, Mat4(1), 0});
}

void WarmUp::loadedMaterials(bool all) {
    for (auto& loaded : Material::takeLoaded()) cold_.push_back(std::move(loaded));
    if (!std::exchange(begun_, true)) // particles and flares
        for (const char* shader : {"fade", "additive"})
            for (const std::shared_ptr<Texture>& texture : {std::shared_ptr<Texture>(), Texture::white()})
                if (auto material = Material::create(shader)) material->setTexture(texture), cold_.push_back(std::move(material));
    std::erase_if(warm_, [](const std::weak_ptr<Material>& material) { return material.expired(); });
    if (std::array light{gl_.lighting.lamps.empty(), gl_.lighting.shadowsOn, gl_.lighting.beamOn()};
        light != warmLight_) { // other light, other shaders
        warmLight_ = light;
        for (const std::weak_ptr<Material>& material : std::exchange(warm_, {})) cold_.push_back(material.lock());
    }
    while (!cold_.empty() && (all || hasTime())) {
        std::shared_ptr<Material> material = std::move(cold_.back());
        cold_.pop_back();
        warmUp(material);
        if (!material->shader()->forInterface) warm_.push_back(material);
    }
}

// Of the scenes after this one; they have a sun and no lamps.
bool WarmUp::prepareAhead() {
    if (const WorldCover* cover = WorldCover::current())
        for (const std::string& folder : cover->ahead)
            if (aheadFolders_.insert(folder).second)
                for (auto& kind : materialKinds(folder)) ahead_.push_back(std::move(kind));
    if (ahead_.empty()) return (aheadFolders_.empty() || !gl_.image.warmUp()) && coldControls_.empty();
    glBindFramebuffer(GL_FRAMEBUFFER, gl_.image.target().framebuffer);
    auto lampsNow = std::exchange(gl_.lighting.lamps, {});
    bool shadowsNow = std::exchange(gl_.lighting.shadowsOn, false);
    while (!ahead_.empty() && hasTime()) {
        warmUp(ahead_.back());
        gl_.context.forgetMaterial();
        ahead_.pop_back();
    }
    gl_.lighting.lamps = std::move(lampsNow);
    gl_.lighting.shadowsOn = shadowsNow;
    return false;
}

bool WarmUp::prepare(const CameraView& view) {
    if (rehearses_) return true;
    covered_ = true;
    const WorldCover* cover = WorldCover::current();
    if (view.draws.empty() || !cover) return false;
    if (cover->isCalm() || !hasTime()) return behind_ = true, false;
    gl_.sky.paint();
    glBindFramebuffer(GL_FRAMEBUFFER, gl_.image.target().framebuffer);
    for (const DrawItem& item : view.draws) {
        std::array<const void*, 3> key{item.renderer, item.renderer ? item.mesh.get() : nullptr, item.material.get()};
        if (readied_.contains(key)) continue;
        if (!hasTime()) return behind_ = true, false;
        readied_.insert(key);
        fresh_ = true;
        gl::prepare(*item.mesh);
        warmUp(std::const_pointer_cast<Material>(item.material), item.renderer);
    }
    loadedMaterials(false);
    behind_ |= !cold_.empty();
    return false;
}

void WarmUp::controls() {
    if (coldControls_.empty() || !hasTime()) return;
    const std::shared_ptr<Material> material = std::move(coldControls_.back()); // one at a time: each takes long
    coldControls_.pop_back();
    UiQuad speck{.rect = {0, 0, 0, 0}, .bottom = Color(0), .top = Color(0), .material = material.get()};
    UiBatch specks{{speck, speck}};
    specks.quads.back().texture = Texture::white().get();
    gl_.interface.draw(specks, Screen::width(), Screen::height(), true);
}

void WarmUp::endFrame() {
    if (rehearses_)
        behind_ = true; // what comes after it is looked at in the next frame
    else if (covered_ && !behind_) {
        if (std::exchange(fresh_, false))
            rehearsesNext_ = behind_ = true;
        else
            behind_ = !prepareAhead();
    }
}

} // namespace gl
