// The light discs of lamps and the dark patches below objects, gathered into one mesh of each kind per camera.

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Renderer.h"

// Turns flares and projected shadows into textured rectangles for one camera and hands them on as
// DrawItems. addCards() takes the shadows first, then the flares, and then lets the particle
// systems add their own. The Cards are kept from frame to frame, one per camera for flares and one
// per camera and texture for shadows; their meshes are emptied and refilled whenever they are
// used. softDot() and softBox() paint their textures once, at the first call, with an alpha that
// falls smoothly to 0 at the edge: a light of 0.5 gives 127.
std::shared_ptr<Texture> softDot() {
    static std::shared_ptr<Texture> dot = [] {
        constexpr int size = 64;
        auto texture = Texture::create(size, size);
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                float far = glm::length(Vec2(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f) / (size * 0.5f) - 1.0f);
                float light = std::max(0.0f, 1 - far);
                std::uint8_t* pixel = &texture->pixels[static_cast<std::size_t>((y * size + x) * 4)];
                pixel[0] = pixel[1] = pixel[2] = 255;
                pixel[3] = static_cast<std::uint8_t>(255 * light * light * (3 - 2 * light));
            }
        texture->repeats = false;
        return texture;
    }();
    return dot;
}

namespace {

std::shared_ptr<Texture> softBox() {
    static std::shared_ptr<Texture> box = [] {
        constexpr int width = 32, height = 64;
        auto texture = Texture::create(width, height);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                Vec2 p = glm::abs(Vec2(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f) - Vec2(width, height) * 0.5f);
                // The core reaches 7 pixels sideways and 23 up and down from the middle, and
                // `beyond` is how far a pixel lies outside it. The outermost columns are 15.5 from
                // the middle, thus 8.5 beyond, and get alpha 0, so the patch has no hard edge.
                // Measuring the length rounds the corners.
                Vec2 beyond = glm::max(p - Vec2(width * 0.5f - 9, height * 0.5f - 9), Vec2(0));
                float dark = maths::clamp01(1 - glm::length(beyond) / 8.5f);
                std::uint8_t* pixel = &texture->pixels[static_cast<std::size_t>((y * width + x) * 4)];
                pixel[0] = pixel[1] = pixel[2] = 255;
                pixel[3] = static_cast<std::uint8_t>(255 * dark * dark * (3 - 2 * dark));
            }
        texture->repeats = false;
        return texture;
    }();
    return box;
}

// A mesh that grows by rectangles; kept from frame to frame.
struct Cards {
    std::shared_ptr<Mesh> mesh = Mesh::create();
    std::shared_ptr<Material> material;
    // x and y reach from the middle to the sides, so they are half the edges. Indices count from
    // the corners already there: the second rectangle starts at 4 and uses 4, 5, 6 and 4, 6, 7.
    void add(Vec3 middle, Vec3 x, Vec3 y, Color color) {
        MeshData& data = mesh->data;
        auto first = static_cast<std::uint32_t>(data.positions.size());
        for (Vec2 c : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
            data.positions.push_back(middle + x * c.x + y * c.y);
            data.uvs.push_back(c * 0.5f + 0.5f);
            data.colors.push_back(color);
        }
        data.indices.insert(data.indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    void finish(std::vector<DrawItem>& draws, float distance) {
        if (mesh->data.indices.empty() || !material) return;
        // The data was written directly, so the mesh has to be told. The corners are in world
        // space already, hence the identity matrix.
        mesh->changed();
        draws.push_back({nullptr, mesh, 0, material, Mat4(1), distance});
    }
};

Cards fresh(const char* shader, std::shared_ptr<Texture> texture) {
    Cards cards;
    cards.material = Material::create(shader);
    if (cards.material) cards.material->setTexture(std::move(texture));
    return cards;
}

void addFlares(const Camera& camera, std::vector<DrawItem>& draws) {
    if (LensFlare::all().empty()) return;
    static std::map<const Camera*, Cards> kept; // one each: all cameras of a frame are drawn before the next one
    auto [entry, isNew] = kept.try_emplace(&camera);
    if (isNew) entry->second = fresh("additive", softDot());
    Cards& cards = entry->second;
    // Drops the rectangles of the last frame but keeps the mesh and its material.
    cards.mesh->data = {};
    Vec3 eye = camera.object()->position(), right = camera.object()->right(), up = camera.object()->up();
    for (const LensFlare* flare : LensFlare::all()) {
        if (!camera.layers.has(flare->object()->layer()) || flare->brightness <= 0) continue;
        Vec3 at = flare->object()->position(), way = eye - at;
        float far = glm::length(way);
        // Right at the eye there is no direction to speak of, and the division by `far` below
        // needs a length.
        if (far < 0.01f || far > camera.farPlane) continue;
        // Full within the first third of maxAngle, then falling to 0. With a maxAngle of 90, 30
        // degrees off gives 1, 60 gives 0.5 and 90 gives 0. From 180 on the lamp shines all round.
        float share =
            flare->maxAngle >= 180
                ? 1
                : maths::clamp01(1.5f * (1 - maths::angle(flare->object()->forward(), way) / std::max(flare->maxAngle, 1.0f)));
        if (share <= 0) continue;
        // With size 2 the half side is 1 close up and 2 * (0.5 + 0.6) = 2.2 at a distance of 100.
        float half = flare->size * (0.5f + far * 0.006f); // far lamps stay visible
        // Moved towards the eye by its own half side, clear of the lamp's body, but at most
        // halfway, so that it cannot pass the eye.
        Vec3 nearer = at + way * std::min(0.5f, half / far);
        Color color = flare->color;
        color.a *= maths::clamp01(flare->brightness * share * 0.8f);
        cards.add(nearer, right * half, up * half, color);
        // A white core, 0.3 times as large, lies over the coloured disc.
        cards.add(nearer, right * (half * 0.3f), up * (half * 0.3f), Color(1, 1, 1, color.a));
    }
    cards.finish(draws, 0);
}

void addShadows(const Camera& camera, std::vector<DrawItem>& draws) {
    if (ProjectedShadow::all().empty()) return;
    // A mesh is drawn with one material, so shadows with different textures need separate Cards.
    static std::map<std::pair<const Camera*, const Texture*>, Cards> kept;
    std::vector<Cards*> used;
    Vec3 eye = camera.object()->position();
    for (const ProjectedShadow* shadow : ProjectedShadow::all()) {
        const SceneObject* object = shadow->object();
        if (!camera.layers.has(object->layer())) continue;
        Vec3 at = object->position();
        if (shadow->cutOff && glm::distance(at, eye) > shadow->cutOffDistance) continue;
        auto [entry, isNew] = kept.try_emplace({&camera, shadow->texture.get()});
        if (isNew) entry->second = fresh("fade", shadow->texture ? shadow->texture : softBox());
        Cards& cards = entry->second;
        // The first shadow of this call that uses these Cards empties them, and later ones add to
        // them. The pointers stay good because a std::map does not move its entries when it grows.
        if (std::find(used.begin(), used.end(), &cards) == used.end()) {
            used.push_back(&cards);
            cards.mesh->data = {};
        }
        Vec3 up = object->up();
        Vec3 middle = at + up * (shadow->height + 0.02f);
        // Drawn nearer and smaller, it looks the same, but stays before the road where that bends up into it.
        const float nearer = std::min(0.01f + 0.25f / std::max(glm::distance(middle, eye), 0.1f), 0.2f);
        middle += (eye - middle) * nearer;
        Vec2 half = shadow->size * (0.5f * (1 - nearer));
        cards.add(middle, object->right() * half.x, object->forward() * half.y, Color(0, 0, 0, shadow->opacity));
    }
    for (Cards* cards : used) cards->finish(draws, 1e6f); // first of the blended ones
}

} // namespace

void addCards(const Camera& camera, std::vector<DrawItem>& draws) {
    addShadows(camera, draws);
    addFlares(camera, draws);
    for (ParticleSystem* system : ParticleSystem::all())
        if (camera.layers.has(system->object()->layer())) system->addTo(draws, camera);
}
