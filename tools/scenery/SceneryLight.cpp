/*
 * Works out how much sun, sky and lamp light reaches a point and multiplies it into the colours of
 * mesh vertices. The constructor copies the casters' triangles and split sorts them into a tree of
 * boxes, which hit walks to find what a ray meets. light sends such rays towards the sun and the
 * sky and adds lampLight, and bake calls it for the vertices of a mesh. addLamps has to run before
 * baking, which only reads the lamps. A SceneryLight given as `more` is kept as a pointer, so it
 * must outlive this one.
 */
#include "SceneryLight.h"

#include <algorithm>

namespace {

constexpr float kLampSquare = 24; // metres
// Both numbers keep all their 32 bits, so squares with negative numbers get keys of their own too.
std::uint64_t lampSquare(int x, int z) {
    return static_cast<std::uint64_t>(static_cast<std::uint32_t>(x)) << 32 | static_cast<std::uint32_t>(z);
}
// Rounds down, not towards zero: -1 m lies in square -1 and 30 m in square 1.
int lampSquare(float v) { return static_cast<int>(std::floor(v / kLampSquare)); }

float toLinear(float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); }
float toScreen(float v) { return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f; }

} // namespace

Vec3 linearColor(Color c) { return {toLinear(c.r), toLinear(c.g), toLinear(c.b)}; }

Color screenColor(Vec3 linear) {
    // Bright parts roll off softly instead of being cut at white.
    auto channel = [](float v) {
        // Up to 0.7 the light stays as it is; above, it nears 1 without passing it, so 1.0 becomes
        // about 0.89. The curve sets out with slope 1, so no edge shows at 0.7.
        return maths::clamp01(toScreen(v < 0.7f ? std::max(v, 0.0f) : 0.7f + 0.3f * (1 - std::exp((0.7f - v) / 0.3f))));
    };
    return {channel(linear.r), channel(linear.g), channel(linear.b), 1};
}

SceneryLight::SceneryLight(const SceneryLightSettings& settings, const std::vector<const SceneryMesh*>& casters,
                           const SceneryLight* more)
    : more_(more), settings_(settings) {
    for (const SceneryMesh* mesh : casters)
        for (std::size_t i = 0; i + 2 < mesh->indices.size(); i += 3) {
            Vec3 a = mesh->vertices[mesh->indices[i]].position;
            triangles_.push_back(
                {a, mesh->vertices[mesh->indices[i + 1]].position - a, mesh->vertices[mesh->indices[i + 2]].position - a});
        }
    nodes_.reserve(triangles_.size());
    nodes_.push_back({Vec3(0), Vec3(0), 0, static_cast<std::uint32_t>(triangles_.size())});
    split(0, 0);
}

// Gives the node its box, then halves its triangles at the median along the longest side. Nodes
// are reached by index and not by a kept reference, as push_back may move them.
void SceneryLight::split(std::uint32_t index, int depth) {
    auto first = nodes_[index].first, count = nodes_[index].count;
    Vec3 low(1e9f), high(-1e9f);
    for (std::uint32_t i = first; i < first + count; ++i)
        for (Vec3 p : {triangles_[i].a, triangles_[i].a + triangles_[i].ab, triangles_[i].a + triangles_[i].ac})
            low = glm::min(low, p), high = glm::max(high, p);
    nodes_[index].low = low;
    nodes_[index].high = high;
    // At most four triangles stay together as a leaf. The limit on depth also bounds the stack
    // that hit needs.
    if (count <= 4 || depth > 40) return;
    Vec3 size = high - low;
    int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    auto middle = triangles_.begin() + first + count / 2;
    std::nth_element(triangles_.begin() + first, middle, triangles_.begin() + first + count,
                     [axis](const Triangle& l, const Triangle& r) {
                         // Compares the sums of the three corners, which is three times the
                         // triangle's middle; the division would not change the order.
                         return l.a[axis] * 3 + l.ab[axis] + l.ac[axis] < r.a[axis] * 3 + r.ab[axis] + r.ac[axis];
                     });
    auto child = static_cast<std::uint32_t>(nodes_.size());
    nodes_.push_back({low, high, first, count / 2});
    nodes_.push_back({low, high, first + count / 2, count - count / 2});
    // From here on `first` means the first child instead of the first triangle, and count 0 marks
    // the change. The children were given their ranges before this.
    nodes_[index].first = child;
    nodes_[index].count = 0;
    split(child, depth + 1);
    split(child + 1, depth + 1);
}

Vec3 SceneryLight::shade(Vec3 normal) const {
    // The sky is brighter on one side, not straight below the sun: so all walls of a house differ, and its corners are seen.
    constexpr float kMore = 0.22f, kAside = 0.45f;
    // The tiny offset keeps normalize from dividing by zero when the sun stands straight overhead.
    const Vec2 sun = glm::normalize(Vec2(settings_.toSun.x, settings_.toSun.z) + Vec2(1e-6f, 0));
    const Vec2 bright = sun * std::cos(kAside) + Vec2(sun.y, -sun.x) * std::sin(kAside);
    // Upward faces take the sky, downward ones the ground, walls half of each. A wall towards the
    // bright side gets 1.22 times that, the opposite one 0.78 times; level faces are unchanged.
    return glm::mix(Vec3(settings_.ground), Vec3(settings_.sky), normal.y * 0.5f + 0.5f) *
           (1 + kMore * glm::dot(Vec2(normal.x, normal.z), bright));
}

// Narrows `reach` to each nearer hit, so what is left at the end is the nearest distance. With
// `any` it stops at the first hit found, which need not be the nearest. Distances count in lengths
// of `direction`.
float SceneryLight::hit(Vec3 from, Vec3 direction, float reach, bool any) const {
    if (more_) {
        const float before = more_->hit(from, direction, reach, any);
        if (any && before < reach) return before;
        // The casters of more_ have been searched, so triangles here only count if they are nearer
        // still.
        reach = before;
    }
    // Without triangles the root has count 0 and would be taken for a node with children that do
    // not exist.
    if (triangles_.empty()) return reach;
    Vec3 inverse = 1.0f / (direction + Vec3(1e-9f));
    // Each level down leaves at most one more entry waiting, and split ends just past depth 40, so
    // 96 places are enough.
    std::uint32_t stack[96], size = 0;
    stack[size++] = 0;
    while (size) {
        const Node& node = nodes_[stack[--size]];
        Vec3 t0 = (node.low - from) * inverse, t1 = (node.high - from) * inverse;
        Vec3 nearest = glm::min(t0, t1), furthest = glm::max(t0, t1);
        float enter = std::max({nearest.x, nearest.y, nearest.z, 0.0f}),
              leave = std::min({furthest.x, furthest.y, furthest.z, reach});
        // The ray misses the box, or enters it only beyond the nearest hit so far.
        if (enter > leave) continue;
        if (!node.count) {
            stack[size++] = node.first;
            stack[size++] = node.first + 1;
            continue;
        }
        for (std::uint32_t i = node.first; i < node.first + node.count; ++i) {
            const Triangle& t = triangles_[i];
            Vec3 p = glm::cross(direction, t.ac);
            float det = glm::dot(t.ab, p);
            // The ray runs along the plane of the triangle. The sign of det is not looked at, so
            // triangles block from both sides.
            if (std::abs(det) < 1e-9f) continue;
            float scale = 1 / det;
            Vec3 s = from - t.a;
            float u = glm::dot(s, p) * scale;
            if (u < 0 || u > 1) continue;
            Vec3 q = glm::cross(s, t.ab);
            float v = glm::dot(direction, q) * scale;
            if (v < 0 || u + v > 1) continue;
            float distance = glm::dot(t.ac, q) * scale;
            if (distance < 1e-3f || distance >= reach) continue;
            reach = distance;
            if (any) return reach;
        }
    }
    return reach;
}

Vec3 SceneryLight::light(Vec3 position, Vec3 normal, int rays) const {
    // Starts a little off the surface, so that the face does not shade itself.
    Vec3 from = position + normal * 0.06f + Vec3(0, 0.03f, 0);
    float towardsSun = glm::dot(normal, settings_.toSun);
    Vec3 result(0);
    if (towardsSun > 0) {
        constexpr int kSunRays = 5;
        int free = 0;
        for (int i = 0; i < kSunRays; ++i) {
            float a = 2 * kPi * static_cast<float>(i) / kSunRays;
            Vec3 aside = glm::normalize(glm::cross(settings_.toSun, kUp));
            Vec3 above = glm::cross(settings_.toSun, aside);
            // The five rays go to the rim of the sun's disc. If three get through, the point has
            // 0.6 of the sun, which gives shadows a soft edge.
            free += !blocked(from, settings_.toSun + (aside * std::cos(a) + above * std::sin(a)) * settings_.softness, 900);
        }
        result = Vec3(settings_.sun) * (towardsSun * static_cast<float>(free) / kSunRays);
    }

    // Cosine-spread directions on a golden spiral.
    Vec3 x = glm::normalize(glm::cross(normal, std::abs(normal.y) < 0.9f ? kUp : kRight)), y = glm::cross(normal, x);
    float open = 0;
    for (int i = 0; i < rays; ++i) {
        float t = (static_cast<float>(i) + 0.5f) / static_cast<float>(rays), a = 2.399963f * static_cast<float>(i),
              r = std::sqrt(t);
        // Points spread evenly over a disc and lifted onto the half sphere lie denser around the
        // normal. The cosine is thus already in the directions, and a plain count of open rays
        // will do.
        Vec3 d = x * (r * std::cos(a)) + y * (r * std::sin(a)) + normal * std::sqrt(1 - t);
        // Rays that point clearly downwards count as open without a test, so the ground does not
        // darken the walls on it. Things further off than 14 do not shade either.
        if (d.y < -0.05f || !blocked(from, d, 14)) open += 1;
    }
    float sky = rays ? open / static_cast<float>(rays) : 1.0f;
    // With shade 0.5 and 0.4 of the rays open, 1 - 0.5 * 0.6 = 0.7 of the sky light is left.
    sky = 1 - settings_.shade * (1 - sky);
    return result + shade(normal) * sky + lampLight(position, normal);
}

// Puts a copy of the lamp into every square that its reach may touch, so lampLight has to look
// into one square only. A lamp at x = 20 with reach 10 goes into squares 0 and 1 along x.
void SceneryLight::addLamps(const std::vector<SceneryLamp>& lamps) {
    for (const SceneryLamp& lamp : lamps)
        for (int x = lampSquare(lamp.at.x - lamp.reach); x <= lampSquare(lamp.at.x + lamp.reach); ++x)
            for (int z = lampSquare(lamp.at.z - lamp.reach); z <= lampSquare(lamp.at.z + lamp.reach); ++z)
                lamps_[lampSquare(x, z)].push_back(lamp);
}

Vec3 SceneryLight::lampLight(Vec3 position, Vec3 normal) const {
    Vec3 sum(0);
    if (lamps_.empty()) return sum;
    const auto found = lamps_.find(lampSquare(lampSquare(position.x), lampSquare(position.z)));
    if (found == lamps_.end()) return sum;
    for (const SceneryLamp& lamp : found->second) {
        const Vec3 to = lamp.at - position;
        const float square = glm::dot(to, to), left = 1 - square / (lamp.reach * lamp.reach);
        // Needed before squaring: beyond the reach `left` is negative, and its square would light
        // the point again.
        if (left <= 0) continue;
        // Faces turned somewhat away still get light, down to a cosine of about -0.43. The 0.01
        // avoids a division by zero right at the lamp.
        const float facing = std::max(0.0f, 0.3f + 0.7f * glm::dot(normal, to) / std::sqrt(square + 0.01f));
        sum += lamp.light * (left * left * facing);
    }
    return sum;
}

// Replaces the colours by lit ones, so a vertex must be baked only once. Several parts can run at
// the same time, because each writes only the colours of its own vertices and nobody changes
// positions or indices.
void SceneryLight::bake(SceneryMesh& mesh, int rays, std::size_t part, std::size_t parts) const {
    // Light is taken a little inside the triangles: right in an edge the neighbour would always be in the way.
    std::vector<Vec4> inside(mesh.vertices.size(), Vec4(0));
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        Vec3 middle(0);
        for (std::size_t k = 0; k < 3; ++k) middle += mesh.vertices[mesh.indices[i + k]].position / 3.0f;
        // w counts the triangles at the vertex, for the average below; it stays 0 for a vertex
        // that no triangle uses.
        for (std::size_t k = 0; k < 3; ++k) inside[mesh.indices[i + k]] += Vec4(middle, 1);
    }
    // The end of one part is the start of the next: 10 vertices in 3 parts give 0-3, 3-6 and 6-10,
    // without gap or overlap.
    for (std::size_t i = mesh.vertices.size() * part / parts; i < mesh.vertices.size() * (part + 1) / parts; ++i) {
        SceneryMesh::Vertex& v = mesh.vertices[i];
        Vec3 from = inside[i].w > 0 ? glm::mix(v.position, Vec3(inside[i]) / inside[i].w, 0.15f) : v.position;
        // Alpha is the glow: at 0 the light found counts, at 1 a fixed 1.6, at 0.5 half of each.
        const Vec3 lit = glm::mix(light(from, v.normal, rays), Vec3(1.6f), v.color.a);
        const float shines = v.color.a < 1 ? v.color.a : 0; // lamps and signs, also at other hours; 1 is a colour without a glow
        v.color = Color(Vec3(screenColor(linearColor(v.color) * lit)), shines);
    }
}
