/*
 * Builds triangle meshes from simple shapes and supplies repeatable random numbers and noise. The
 * shapes append vertices and indices to what the mesh already holds, mostly through quad and
 * triangle, which give every face its own corners and so hard edges. append, bothSides and join
 * then work on whole meshes: they copy one in, give it back faces or merge its corners for smooth
 * shading. toMesh copies the result into a MeshData at the end.
 */
#include "SceneryMesh.h"

#include <algorithm>
#include <array>
#include <map>

// The state must not be zero, or it would stay zero for good. The top 24 bits are used, which a
// float holds exactly, so the result is at least 0 and always below 1.
float SceneryRandom::value() {
    state_ ^= state_ >> 12;
    state_ ^= state_ << 25;
    state_ ^= state_ >> 27;
    return static_cast<float>((state_ * 0x2545F4914F6CDD1Dull) >> 40) * (1.0f / 16777216.0f);
}

// Gives each whole-numbered corner a fixed value from -1 to 1 and blends the four around p. The
// same p and seed always give the same result.
float sceneryNoise(Vec2 p, std::uint32_t seed) {
    auto corner = [seed](int x, int y) {
        std::uint32_t h =
            static_cast<std::uint32_t>(x) * 374761393u + static_cast<std::uint32_t>(y) * 668265263u + seed * 2246822519u;
        h = (h ^ (h >> 13)) * 1274126177u;
        return static_cast<float>((h ^ (h >> 16)) & 0xFFFF) / 32767.5f - 1.0f;
    };
    Vec2 base = glm::floor(p), f = p - base;
    // Flattens the blend at the borders of a square, so that no creases show there: 0.25 becomes
    // about 0.16.
    f = f * f * (3.0f - 2.0f * f);
    int x = static_cast<int>(base.x), y = static_cast<int>(base.y);
    return glm::mix(glm::mix(corner(x, y), corner(x + 1, y), f.x), glm::mix(corner(x, y + 1), corner(x + 1, y + 1), f.x), f.y);
}

// The shares 0.5, 0.25 and so on add up to less than 1, so the sum stays between -1 and 1; three
// octaves reach 0.875 at most.
float sceneryNoiseSum(Vec2 p, int octaves, std::uint32_t seed) {
    float sum = 0, share = 0.5f;
    for (int i = 0; i < octaves; ++i, share *= 0.5f) {
        sum += sceneryNoise(p, seed + static_cast<std::uint32_t>(i)) * share;
        // Doubles the scale and turns the grid by about 37 degrees, so the squares of the octaves
        // do not line up.
        p = Vec2(p.x * 1.6f + p.y * 1.2f, p.y * 1.6f - p.x * 1.2f);
    }
    return sum;
}

void SceneryMesh::triangle(Vec3 a, Vec3 b, Vec3 c, Color color) {
    // The order of the corners decides which way the face looks; shapes must pass them so that
    // this product points outwards.
    Vec3 normal = maths::normalized(glm::cross(b - a, c - a));
    auto first = static_cast<std::uint32_t>(vertices.size());
    for (Vec3 p : {a, b, c}) vertices.push_back({p, normal, color, {0, 0}});
    indices.insert(indices.end(), {first, first + 1, first + 2});
}

void SceneryMesh::quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color color) { quad(a, b, c, d, color, color); }

// a and d are the lower corners, b and c the upper ones, in order around the face.
void SceneryMesh::quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color bottom, Color top) {
    // Taken from the diagonals, so it still holds when two neighbouring corners meet, as b and c
    // do in the sides of a box with taper 0.
    Vec3 normal = maths::normalized(glm::cross(c - a, d - b));
    auto first = static_cast<std::uint32_t>(vertices.size());
    vertices.push_back({a, normal, bottom, {0, 0}});
    vertices.push_back({b, normal, top, {0, 1}});
    vertices.push_back({c, normal, top, {1, 1}});
    vertices.push_back({d, normal, bottom, {1, 0}});
    indices.insert(indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void SceneryMesh::texturedQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvMin, Vec2 uvMax, Color color) {
    quad(a, b, c, d, color);
    // Relies on quad having just added exactly four vertices, in the order a, b, c, d.
    Vertex* v = &vertices[vertices.size() - 4];
    v[0].uv = uvMin;
    v[1].uv = {uvMin.x, uvMax.y};
    v[2].uv = uvMax;
    v[3].uv = {uvMax.x, uvMin.y};
}

void SceneryMesh::box(Vec3 center, Vec3 size, Color color, float taper, bool bottom) {
    Vec3 h = size * 0.5f;
    auto corner = [&](float x, float y, float z) {
        // Only the upper corners shrink: with taper 0.5 a box 4 wide is 2 wide at the top. The
        // normals follow, as quad takes them from the corners.
        float scale = y > 0 ? taper : 1.0f;
        return center + Vec3(x * h.x * scale, y * h.y, z * h.z * scale);
    };
    Vec3 a = corner(-1, -1, -1), b = corner(-1, 1, -1), c = corner(1, 1, -1), d = corner(1, -1, -1);
    Vec3 e = corner(-1, -1, 1), f = corner(-1, 1, 1), g = corner(1, 1, 1), i = corner(1, -1, 1);
    quad(a, b, c, d, color);
    quad(i, g, f, e, color);
    quad(e, f, b, a, color);
    quad(d, c, g, i, color);
    quad(b, f, g, c, color);
    if (bottom) quad(e, a, d, i, color);
}

void SceneryMesh::tube(Vec3 from, Vec3 to, float radiusFrom, float radiusTo, int sides, Color color, bool cap) {
    Vec3 axis = maths::normalized(to - from);
    // An axis close to vertical needs another helper direction, because its cross product with kUp
    // would nearly vanish.
    Vec3 x = glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? kUp : kForward)), y = glm::cross(x, axis);
    auto ring = [&](int k) {
        float a = 2 * kPi * static_cast<float>(k) / static_cast<float>(sides);
        return x * std::cos(a) + y * std::sin(a);
    };
    auto first = static_cast<std::uint32_t>(vertices.size());
    // One pair more than there are sides: the last lies on the first, so the indices below need no
    // wrap-around. Neighbouring sides share their vertices and so look round.
    for (int k = 0; k <= sides; ++k) {
        Vec3 out = ring(k);
        vertices.push_back({from + out * radiusFrom, out, color, {0, 0}});
        vertices.push_back({to + out * radiusTo, out, color, {0, 1}});
    }
    for (std::uint32_t k = 0; k < static_cast<std::uint32_t>(sides); ++k) {
        std::uint32_t i = first + k * 2;
        indices.insert(indices.end(), {i, i + 1, i + 3, i, i + 3, i + 2});
    }
    // Only the end at `to` can be closed, and an end that runs to a point needs no cap.
    if (!cap || radiusTo < 0.01f) return;
    // A fan from the first ring point, 4 triangles for 6 sides. k + 1 comes before k so that the
    // cap faces away from the tube.
    for (int k = 1; k + 1 < sides; ++k)
        triangle(to + ring(0) * radiusTo, to + ring(k + 1) * radiusTo, to + ring(k) * radiusTo, color);
}

// `other` must not be this mesh, since its vertices are read while new ones are added. The tint
// leaves alpha alone, which carries the glow.
void SceneryMesh::append(const SceneryMesh& other, const Mat4& transform, Color tint) {
    auto before = static_cast<std::uint32_t>(vertices.size());
    // Normals need the inverse transpose to stay upright on their faces under uneven scaling; the
    // transform must therefore be invertible.
    glm::mat3 turn(transform), normalTurn = glm::transpose(glm::inverse(turn));
    bool mirrored = glm::determinant(turn) < 0;
    for (const Vertex& v : other.vertices)
        vertices.push_back({Vec3(transform * Vec4(v.position, 1)), maths::normalized(normalTurn * v.normal),
                            Color(Vec3(v.color) * Vec3(tint), v.color.a), v.uv});
    for (std::size_t i = 0; i + 2 < other.indices.size(); i += 3) {
        std::uint32_t a = other.indices[i] + before, b = other.indices[i + 1] + before, c = other.indices[i + 2] + before;
        // A mirroring transform reverses the order of the corners, so it is turned back to agree
        // with the normals.
        if (mirrored) std::swap(b, c);
        indices.insert(indices.end(), {a, b, c});
    }
}

// Both sizes are taken first, so the loops do not run on into what they add. A back needs its own
// vertices, as its normals are opposite.
void SceneryMesh::bothSides() {
    auto before = static_cast<std::uint32_t>(vertices.size());
    std::size_t count = indices.size();
    for (std::uint32_t i = 0; i < before; ++i) {
        Vertex v = vertices[i];
        v.normal = -v.normal;
        vertices.push_back(v);
    }
    for (std::size_t i = 0; i + 2 < count; i += 3) {
        std::uint32_t a = indices[i] + before, b = indices[i + 1] + before, c = indices[i + 2] + before;
        indices.insert(indices.end(), {a, c, b});
    }
}

void SceneryMesh::join() {
    std::map<std::array<std::int64_t, 3>, std::uint32_t> places;
    std::vector<std::uint32_t> now;
    std::vector<Vertex> joined;
    std::vector<float> shares;
    for (const Vertex& v : vertices) {
        std::array<std::int64_t, 3> key;
        for (int k = 0; k < 3; ++k) key[static_cast<std::size_t>(k)] = std::llround(v.position[k] * 1000);
        const auto [at, fresh] = places.emplace(key, static_cast<std::uint32_t>(joined.size()));
        if (fresh) joined.push_back({v.position, Vec3(0), Color(0), v.uv}), shares.push_back(0);
        joined[at->second].normal += v.normal;
        joined[at->second].color += v.color;
        shares[at->second] += 1;
        now.push_back(at->second);
    }
    for (std::size_t i = 0; i < joined.size(); ++i) {
        joined[i].normal = maths::normalized(joined[i].normal);
        joined[i].color /= shares[i];
    }
    vertices = std::move(joined);
    // `now` is looked up by the old vertex number, so each index may be translated only once.
    for (std::uint32_t& i : indices) i = now[i];
}

MeshData SceneryMesh::toMesh(const std::string& material, bool withUvs) const {
    MeshData mesh;
    for (const Vertex& v : vertices) {
        mesh.positions.push_back(v.position);
        mesh.normals.push_back(v.normal);
        mesh.colors.push_back(v.color);
        if (withUvs) mesh.uvs.push_back(v.uv);
    }
    mesh.indices = indices;
    // One part with one material covers all the indices.
    mesh.parts.push_back({material, 0, static_cast<std::uint32_t>(indices.size())});
    return mesh;
}
