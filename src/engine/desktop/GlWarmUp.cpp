/*
 * Uses the time while a cover hides the world to make shaders, textures and meshes ready, so that
 * they don't hold up the first visible frames. beginFrame() starts the clock, prepare() readies a
 * view piece by piece and endFrame() runs chores for what may come later. Once a covered frame has
 * finished its new things, the next is a rehearsal, for which prepare() returns true. `behind_`
 * records that something is still to do.
 */
#include "engine/desktop/GlWarmUp.h"

#include <bit>
#include <utility>

#include "engine/World.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/Graphics.h"

namespace gl {

void WarmUp::beginFrame() {
    // The flags still describe the last frame here, so this must come before they are reset. What
    // was readied is remembered across covered frames and rehearsals.
    if (!covered_ && !rehearses_) readied_.clear();
    frameStart_ = std::chrono::steady_clock::now();
    covered_ = behind_ = worked_ = false;
    rehearses_ = std::exchange(rehearsesNext_, false);
}

void WarmUp::warmUp(const std::shared_ptr<const Material>& material, const MeshRenderer* renderer) {
    static const std::shared_ptr<Mesh> speck = [] {
        MeshData data;
        data.positions.resize(3);
        data.indices = {0, 1, 2};
        return Mesh::create(std::move(data));
    }();
    worked_ = true;
    // Draws one triangle instead of just asking for the program, since drivers may put off part of
    // the work until the first draw.
    if (material->shader() && !material->shader()->forInterface) gl_.surfaces.draw({renderer, speck, 0, material, Mat4(1), 0});
}

bool WarmUp::hasTimeAfterPicturesOf(const Material& material) {
    for (const auto& [name, value] : material.values())
        while (value.texture && isStillStored(*value.texture) && hasTime()) bringNearer(*value.texture), worked_ = true;
    gl_.context.forgetMaterial(); // its pictures are no longer the bound ones
    return hasTime();
}

void WarmUp::loadedMaterials(bool all) {
    for (auto& loaded : Material::takeLoaded()) cold_.push_back(std::move(loaded));
    // Must come before the lock() below: with the expired ones gone, none of those put back into
    // `cold_` is null, and the loop can follow them unchecked.
    std::erase_if(warm_, [](const std::weak_ptr<Material>& material) { return material.expired(); });
    if (std::array light{gl_.lighting.shadowsOn, gl_.lighting.beamOn()}; light != warmLight_) { // other light, other shaders
        warmLight_ = light;
        for (const std::weak_ptr<Material>& material : std::exchange(warm_, {})) cold_.push_back(material.lock());
    }
    // With `all` the clock isn't asked. Otherwise a material whose pictures aren't finished stays
    // at the back and is taken up again next time. `warm_` holds it weakly and so doesn't keep it
    // alive.
    while (!cold_.empty() && (all || hasTimeAfterPicturesOf(*cold_.back()))) {
        std::shared_ptr<Material> material = std::move(cold_.back());
        cold_.pop_back();
        warmUp(material);
        warm_.push_back(material);
    }
}

bool WarmUp::prepare(const CameraView& view) {
    if (rehearses_) return true;
    covered_ = true;
    const WorldCover* cover = WorldCover::current();
    if (view.draws.empty() || !cover) return false;
    // Nothing readied yet means that the cover has just begun. The mark stays until endFrame()
    // takes it, even if this frame runs out of time.
    laterIsDue_ |= cover->thorough && readied_.empty();
    if (cover->isCalm() || !hasTime()) return behind_ = true, false;
    gl_.sky.paint();
    glBindFramebuffer(GL_FRAMEBUFFER, gl_.image.target().framebuffer);
    for (const DrawItem& item : view.draws) {
        // Things without a renderer are told apart by material alone, so cards that share one are
        // readied once.
        std::array<const void*, 3> key{item.renderer, item.renderer ? item.mesh.get() : nullptr, item.material.get()};
        if (readied_.contains(key)) continue;
        // Leaves the rest for the next frame, which skips the keys already noted and goes on from
        // here.
        if (!hasTimeAfterPicturesOf(*item.material)) return behind_ = true, false;
        readied_.insert(key);
        fresh_ = true;
        // warmUp() draws its own small mesh, so the item's must be uploaded separately.
        gl::prepare(*item.mesh);
        warmUp(item.material, item.renderer);
    }
    loadedMaterials(false);
    behind_ |= !cold_.empty();
    return false;
}

void WarmUp::noteWhatComesLater() {
    for (const Graphic* control : World::all<Graphic>(true)) {
        const auto* image = dynamic_cast<const Image*>(control);
        const auto* raw = dynamic_cast<const RawImage*>(control);
        noteControl(control->material, image && image->sprite ? image->sprite->texture : raw ? raw->texture : nullptr);
    }
    // A set, so a material that many renderers share becomes one chore.
    std::set<std::shared_ptr<Material>> worn;
    for (const MeshRenderer* renderer : World::all<MeshRenderer>(true))
        for (int i = 0; i < renderer->materialCount(); ++i) worn.insert(renderer->sharedMaterial(i));
    for (const char* shader : {"fade", "additive"}) // particles, flares, markers
        for (const std::shared_ptr<Texture>& texture : {std::shared_ptr<Texture>(), softDot()})
            if (auto material = Material::create(shader)) material->setTexture(texture), worn.insert(material);
    worn.erase(nullptr);
    for (const std::shared_ptr<Material>& material : worn)
        chores_.push_back([this, material] {
            // Each chore binds its target itself, because others run before it and may have bound
            // another.
            glBindFramebuffer(GL_FRAMEBUFFER, gl_.image.target().framebuffer);
            warmUp(material);
            gl_.context.forgetMaterial(); // it may go with this chore
        });
    for (unsigned kinds : gl_.image.comingMixtures()) chores_.push_back([this, kinds] { gl_.image.warmUp(kinds); });
}

// A software rasteriser makes a shader anew for each kind of picture that it reads.
void WarmUp::noteControl(const std::shared_ptr<Material>& material, const std::shared_ptr<Texture>& picture) {
    // The traits become bits behind a leading 1, which keeps a plain picture (32) apart from none
    // (0). A smooth one, 256 by 100, without mipmaps or repeat, gives binary 100110, which is 38.
    unsigned kind = 0;
    if (picture)
        for (bool trait : {true, picture->mipmaps && !dynamic_cast<RenderTexture*>(picture.get()), picture->repeats,
                           picture->smooth, std::has_single_bit(static_cast<unsigned>(picture->width)),
                           std::has_single_bit(static_cast<unsigned>(picture->height))})
            kind = kind * 2 + trait;
    // A pair of shader and kind that is already known adds no chores.
    if (!controlKinds_.emplace(material ? material->shader().get() : nullptr, kind).second) return;
    for (float radius : {0.0f, 1.0f})
        chores_.push_back([=, this] {
            if (picture) gl::prepare(*picture); // may bind another target
            glBindFramebuffer(GL_FRAMEBUFFER, 0);
            const UiQuad speck{.rect = {0, 0, 0, 0},
                               .radii = Vec4(radius),
                               .bottom = Color(0),
                               .top = Color(0),
                               .texture = picture.get(),
                               .material = material.get()};
            gl_.interface.arrange({{speck}}, Screen::width(), Screen::height(), false);
            gl_.interface.draw();
        });
}

void WarmUp::endFrame() {
    if (rehearses_) {
        gl_.image.forgetGlow(); // that of whatever the image held before
        behind_ = true;         // what comes after it is looked at in the next frame
        return;
    }
    // Chores wait until the views themselves are ready.
    if (covered_ && behind_) return;
    // Something new was readied, so the next frame draws the views in full. That frame counts as
    // still to come, hence `behind_`.
    if (covered_ && std::exchange(fresh_, false)) rehearsesNext_ = behind_ = true;
    if (std::exchange(laterIsDue_, false)) noteWhatComesLater();
    // Under a cover the chores stop when time is up; without one they are finished at once,
    // however long they take. They run from the back, and a chore must not add others, as the pop
    // would then remove the wrong one.
    for (; !chores_.empty() && (!covered_ || hasTime()); chores_.pop_back()) chores_.back()(), worked_ = true;
    behind_ |= !chores_.empty();
}

} // namespace gl
