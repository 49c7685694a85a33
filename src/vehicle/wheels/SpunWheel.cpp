/*
 * Builds a second mesh for a wheel, with a flat disc before its spokes, and hands out the same one
 * as long as somebody holds it. A wheel without colours, normals or spokes comes back unchanged.
 * Otherwise the mesh data is copied, the spoke vertex that stands out furthest is found, rings of
 * vertices are laid just before it, and their triangles join the index range that already holds
 * the spokes.
 */
#include "vehicle/wheels/SpunWheel.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/graphics/Graphics.h"

namespace {

constexpr float kSpokeEnd = 0.79f; // share of the radius; then comes the tyre

// The axle runs along x through the origin, so y and z alone give the distance from it.
float radiusOf(Vec3 p) { return std::hypot(p.y, p.z); }

std::shared_ptr<Mesh> spin(const Mesh& still) {
    MeshData data = still.data;
    const Vec3 high = still.maximum;
    const float size = std::max(high.y, high.z);
    // Spokes stand at the outer side; at the inner one there is only the barrel's wall.
    std::size_t spoke = data.positions.size();
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        const float r = radiusOf(data.positions[i]) / size;
        if (r < 0.1f || r > kSpokeEnd) continue;
        if (spoke == data.positions.size() || std::abs(data.positions[i].x) > std::abs(data.positions[spoke].x)) spoke = i;
    }
    if (spoke == data.positions.size()) return nullptr;
    const float outside = data.positions[spoke].x < 0 ? -1 : 1;

    // Between hub and tyre: as far out as the spokes, in their mean colour.
    const float face = std::abs(data.positions[spoke].x);
    Color color(0);
    float count = 0;
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        if (radiusOf(data.positions[i]) > kSpokeEnd * size || data.positions[i].x * outside < 0.6f * face) continue;
        color += data.colors[i];
        ++count;
    }
    // The spoke vertex found above passes both tests itself, so count is not zero here.
    color /= count;

    constexpr int kCorners = 20;
    constexpr std::pair<float, float> kRings[] = {
        {0, 0.9f}, {0.2f, 0.8f}, {0.3f, 0.5f}, {0.6f, 0.62f}, {0.78f, 0.75f}}; // radius, light
    const auto first = static_cast<std::uint32_t>(data.positions.size());
    for (auto [radius, light] : kRings)
        for (int i = 0; i < kCorners; ++i) {
            const float angle = static_cast<float>(i) * 2 * kPi / kCorners;
            // The disc lies 0.5% of the wheel's radius before the spokes; at the same depth the
            // two would flicker through each other.
            data.positions.emplace_back(outside * (face + 0.005f * size), radius * size * std::sin(angle),
                                        radius * size * std::cos(angle));
            data.normals.emplace_back(outside, 0, 0);
            // Optional arrays grow only if the wheel has them, so that they stay as long as
            // positions. The spoke's uv gives the whole disc one spot of the texture.
            if (!data.uvs.empty()) data.uvs.push_back(data.uvs[spoke]);
            if (!data.tangents.empty()) data.tangents.push_back(data.tangents[spoke]);
            data.colors.push_back(color * Color(light, light, light, 1));
        }
    std::vector<std::uint32_t> disc;
    for (std::uint32_t r = 0; r + 1 < std::size(kRings); ++r)
        for (std::uint32_t i = 0; i < kCorners; ++i) {
            const std::uint32_t a = first + r * kCorners + i, b = first + r * kCorners + (i + 1) % kCorners;
            for (std::uint32_t corner : {a, a + kCorners, b, b, a + kCorners, b + kCorners}) disc.push_back(corner);
        }
    const std::size_t some = 6 * kCorners; // those in the middle have no area
    const Vec3 &a = data.positions[disc[some]], &b = data.positions[disc[some + 1]], &c = data.positions[disc[some + 2]];
    // Built as above, the triangles face -x, so a wheel whose outer side is +x needs two corners
    // of each swapped.
    if (glm::cross(b - a, c - a).x * outside < 0)
        for (std::size_t i = 0; i < disc.size(); i += 3) std::swap(disc[i], disc[i + 1]);

    // Into the part that the spokes belong to: no draw more than before.
    std::size_t end = data.indices.size(), part = 0;
    for (; part < data.parts.size(); ++part) {
        const auto from = data.indices.begin() + data.parts[part].firstIndex, to = from + data.parts[part].indexCount;
        if (std::find(from, to, static_cast<std::uint32_t>(spoke)) == to) continue;
        end = data.parts[part].firstIndex + data.parts[part].indexCount;
        data.parts[part].indexCount += static_cast<std::uint32_t>(disc.size());
        break;
    }
    data.indices.insert(data.indices.begin() + static_cast<std::ptrdiff_t>(end), disc.begin(), disc.end());
    // The parts behind start later by the disc's length. This relies on the parts being listed in
    // the order of their indices.
    for (++part; part < data.parts.size(); ++part) data.parts[part].firstIndex += static_cast<std::uint32_t>(disc.size());
    auto mesh = Mesh::create(std::move(data));
    mesh->name = still.name + " spun";
    return mesh;
}

} // namespace

std::shared_ptr<Mesh> spunWheel(const std::shared_ptr<Mesh>& wheel) {
    if (!wheel || wheel->data.colors.empty() || wheel->data.normals.empty()) return wheel;
    // Weak on both sides, so the cache keeps no mesh alive; owner_less gives a key the same order
    // even after its wheel is gone.
    static std::map<std::weak_ptr<Mesh>, std::weak_ptr<Mesh>, std::owner_less<>> made;
    std::weak_ptr<Mesh>& known = made[wheel];
    if (auto mesh = known.lock()) return mesh;
    auto mesh = spin(*wheel);
    if (!mesh) return wheel;
    known = mesh;
    return mesh;
}
