/*
 * Bakes the meshes of a stage from a description: boxes, rings and sheets are coloured, turned,
 * repeated and joined into one mesh per name. Meshes under "lit" also get the light of the lamps
 * fixed into their vertex colours. As colours blend in straight lines across a triangle, divide
 * first splits triangles where the light bends too much, and only then does shade replace the
 * plain colours by lit ones.
 */
#include "StageKind.h"

#include <array>
#include <cmath>
#include <map>

#include <glm/gtc/matrix_transform.hpp>

#include "MeshShapes.h"

namespace {

// Stands on y = 0, centred in x and facing -z, which the winding of the corners matches. Texture
// coordinates equal the corners, so a texture keeps its scale at any size.
MeshData sheet(Vec2 size) {
    MeshData mesh;
    const float half = size.x / 2;
    for (Vec2 corner : {Vec2(-half, 0), Vec2(-half, size.y), Vec2(half, size.y), Vec2(half, 0)}) {
        mesh.positions.push_back(Vec3(corner, 0));
        mesh.normals.push_back({0, 0, -1});
        mesh.uvs.push_back(corner);
    }
    mesh.indices = {0, 1, 2, 0, 2, 3};
    return mesh;
}

MeshData ring(Vec3 measures) { // inner and outer radius, height
    const auto [inner, outer, height] = std::tuple(measures.x, measures.y, measures.z);
    std::vector<Vec2> profile{{outer, 0}, {outer, height}, {inner, height}};
    // With an inner radius of 0 the top reaches the axis and there is no inner wall to add.
    if (inner > 0) profile.push_back({inner, 0});
    const shapes::Surface around = shapes::turned(profile, 96, 0, 30);
    MeshData mesh = around.mesh([](int) { return std::string(); });
    // The shape turns round the x axis; it is to stand upright.
    MeshData upright;
    upright.append(mesh, glm::rotate(Mat4(1), 90 * kDegToRad, Vec3(0, 0, 1)));
    return upright;
}

MeshData shapeOf(const Description& from) {
    if (from.has("sheet")) return sheet(from.vec2("sheet"));
    if (from.has("ring")) return ring(from.vec3("ring"));
    const Vec3 size = from.vec3("box");
    MeshData mesh = shapes::box(size, from.number("bevel", 0), 0).mesh([](int) { return std::string(); });
    for (Vec3& p : mesh.positions) p.y += size.y / 2;
    return mesh;
}

MeshData bakeMesh(const std::vector<Description>& list) {
    MeshData all;
    for (const Description& from : list) {
        MeshData shape = shapeOf(from);
        const Color color = from.color("color", Color(1)), top = from.color("top", color);
        // A shape lying flat has no height; the minimum avoids a division by 0 and leaves it in
        // `color` all over.
        const float low = shape.minimum().y, height = std::max(shape.maximum().y - low, 1e-6f);
        shape.colors.clear();
        for (const Vec3& p : shape.positions) shape.colors.push_back(glm::mix(color, top, (p.y - low) / height));
        shape.parts = {{from.text("material"), 0, static_cast<std::uint32_t>(shape.indices.size())}};

        const std::vector<float> repeat = from.numbers("repeat");
        if (!repeat.empty() && (repeat.size() != 4 || repeat[0] < 1 || repeat[0] > 1000))
            from.fail("repeat", "must be a count and the way from one to the next");
        const Mat4 turn = glm::mat4_cast(maths::euler(from.vec3("turn", Vec3(0))));
        // `repeat` [3, 2, 0, 0] with `at` [1, 0, 0] puts copies at x = 1, 3 and 5. Each is turned
        // first and moved after, so the way between them is not turned.
        for (int i = 0; i < (repeat.empty() ? 1 : static_cast<int>(repeat[0])); ++i) {
            Vec3 at = from.vec3("at", Vec3(0));
            if (i > 0) at += static_cast<float>(i) * Vec3(repeat[1], repeat[2], repeat[3]);
            all.append(shape, glm::translate(Mat4(1), at) * turn);
        }
        from.checkAllRead();
    }
    all.mergeParts();
    return all;
}

struct Lamp {
    Vec3 from, to, color;
};

struct RoomLight {
    explicit RoomLight(const Description& file) : ambient(linear(file.color("ambient", Color(0)))) {
        for (const Description& lamp : file.list("lamps")) {
            lamps.push_back({lamp.vec3("from"), lamp.vec3("to"), linear(lamp.color("color")) * lamp.number("power")});
            lamp.checkAllRead();
        }
    }
    // Squaring turns a colour as seen into a rough amount of light, so that lamps can be added up;
    // shown takes the root again.
    static Vec3 linear(Color c) { return Vec3(c) * Vec3(c); }

    Vec3 at(Vec3 place, Vec3 normal) const {
        // Surfaces facing up get all of the ambient light, walls 0.75 of it and ceilings half.
        Vec3 light = ambient * (0.75f + 0.25f * normal.y);
        for (const Lamp& lamp : lamps) {
            // A lamp is a line, stood for by five points from end to end, each with a fifth of its
            // power.
            constexpr int points = 5;
            for (int i = 0; i < points; ++i) {
                const Vec3 way = glm::mix(lamp.from, lamp.to, static_cast<float>(i) / (points - 1)) - place;
                // This is the distance squared: 1 m from a lamp whose ends coincide, and facing
                // it, 1 / 1.3 = 0.77 of its colour arrives. Nothing in between casts a shadow.
                const float distance = glm::dot(way, way);
                const float facing = std::max(glm::dot(normal, way) / std::sqrt(distance + 1e-4f), 0.0f);
                light += lamp.color * (facing / (points * (0.3f + distance)));
            }
        }
        return light;
    }

    Vec3 ambient;
    std::vector<Lamp> lamps;
};

Vec3 shown(const RoomLight& light, Vec3 place, Vec3 normal, Vec3 color) {
    return glm::min(color * glm::sqrt(light.at(place, normal)), Vec3(1));
}

// Halves edges wherever the light along them is no straight blend of their ends'. Both triangles at an edge decide alike.
void divide(MeshData& mesh, const RoomLight& light) {
    constexpr float longest = 4, shortest = 0.6f, difference = 0.008f; // metres; of a colour
    auto isUneven = [&](std::uint32_t a, std::uint32_t b) {
        const float length = glm::distance(mesh.positions[a], mesh.positions[b]);
        // Edges above 4 are split without sampling, where three samples could miss a small bright
        // spot. Those below 0.6 never are, which makes the rounds end.
        if (length > longest || length < shortest) return length > longest;
        auto at = [&](float share) {
            return shown(light, glm::mix(mesh.positions[a], mesh.positions[b], share), mesh.normals[a],
                         glm::mix(Vec3(mesh.colors[a]), Vec3(mesh.colors[b]), share));
        };
        const Vec3 from = at(0), to = at(1);
        for (float share : {0.25f, 0.5f, 0.75f}) {
            // Ends of 0.2 and 0.4 promise 0.3 in the middle; a true 0.31 there is off by 0.01 and
            // splits the edge.
            const Vec3 off = glm::abs(at(share) - glm::mix(from, to, share));
            if (std::max({off.x, off.y, off.z}) > difference) return true;
        }
        return false;
    };
    // Rounds: mark what is to be halved, with the longest edge of each triangle touched, so that none gets too narrow; then
    // halve.
    using Edge = std::pair<std::uint32_t, std::uint32_t>;
    // Smaller index first, so both triangles at an edge find the same entry.
    auto edge = [](std::uint32_t a, std::uint32_t b) { return Edge(std::min(a, b), std::max(a, b)); };
    auto longestOf = [&](const std::uint32_t* t) {
        std::size_t side = 0;
        float most = 0;
        for (std::size_t i = 0; i < 3; ++i)
            if (const float l = glm::distance(mesh.positions[t[i]], mesh.positions[t[(i + 1) % 3]]); l > most + 1e-5f)
                most = l, side = i;
        return side;
    };
    std::map<Edge, std::uint32_t> halved; // to its middle; 0: not made yet
    for (bool found = true; found;) {
        halved.clear();
        for (std::size_t i = 0; i < mesh.indices.size(); i += 3)
            for (std::size_t k = 0; k < 3; ++k)
                if (const Edge e = edge(mesh.indices[i + k], mesh.indices[i + (k + 1) % 3]);
                    !halved.contains(e) && isUneven(e.first, e.second))
                    halved[e] = 0;
        found = !halved.empty();
        // Marking a triangle's longest edge also touches the neighbour there, which may then need
        // its own longest edge marked, so this repeats until nothing changes.
        for (bool more = found; more;) {
            more = false;
            for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
                const std::uint32_t* t = &mesh.indices[i];
                const std::size_t side = longestOf(t);
                if (!halved.contains(edge(t[side], t[(side + 1) % 3])) &&
                    (halved.contains(edge(t[(side + 1) % 3], t[(side + 2) % 3])) ||
                     halved.contains(edge(t[(side + 2) % 3], t[side]))))
                    more = true, halved[edge(t[side], t[(side + 1) % 3])] = 0;
            }
        }
        std::vector<std::uint32_t> done, open = mesh.indices;
        while (!open.empty()) {
            const std::array<std::uint32_t, 3> t{open[open.size() - 3], open[open.size() - 2], open[open.size() - 1]};
            open.resize(open.size() - 3);
            // Tries the longest side first, then the others. New edges are not marked, so a
            // triangle with three marked sides ends as four pieces.
            std::size_t side = longestOf(t.data()), tried = 0;
            while (tried < 3 && !halved.contains(edge(t[side], t[(side + 1) % 3]))) side = (side + 1) % 3, ++tried;
            if (tried == 3) {
                done.insert(done.end(), t.begin(), t.end());
                continue;
            }
            const std::uint32_t a = t[side], b = t[(side + 1) % 3], c = t[(side + 2) % 3];
            std::uint32_t& middle = halved[edge(a, b)];
            // 0 can mean "not made" because middles are appended behind existing vertices. The
            // second triangle at the edge finds the same middle, which leaves no gap.
            if (!middle) {
                middle = static_cast<std::uint32_t>(mesh.positions.size());
                mesh.positions.push_back((mesh.positions[a] + mesh.positions[b]) * 0.5f);
                mesh.normals.push_back(mesh.normals[a]);
                mesh.colors.push_back((mesh.colors[a] + mesh.colors[b]) * 0.5f);
            }
            // Both halves keep the winding and go back on the stack, as they may still have a
            // marked side.
            open.insert(open.end(), {a, middle, c, middle, b, c});
        }
        mesh.indices = done;
    }
}

// All shapes of a lit mesh share their material.
void shade(MeshData& mesh, const RoomLight& light) {
    // divide makes no texture coordinates for its new vertices, so they must be gone before it
    // runs.
    mesh.uvs.clear();
    divide(mesh, light);
    mesh.parts.resize(1);
    mesh.parts[0].indexCount = static_cast<std::uint32_t>(mesh.indices.size());
    // Comes after divide, which needs the unlit colours because it applies the light itself.
    for (std::size_t i = 0; i < mesh.positions.size(); ++i)
        mesh.colors[i] = Color(shown(light, mesh.positions[i], mesh.normals[i], Vec3(mesh.colors[i])), 1);
}

} // namespace

BakeKind stageKind() {
    return {"stage", "Garage", ".json", [](const Description& from, BakeOutput& out) {
                const RoomLight light(from);
                for (const char* kind : {"plain", "lit"}) {
                    const Description meshes = from.part(kind);
                    for (const std::string& name : meshes.keys()) {
                        MeshData mesh = bakeMesh(meshes.list(name));
                        if (kind == std::string_view("lit")) {
                            // Checked before shade, which keeps only the first part.
                            if (mesh.parts.size() != 1) meshes.fail(name, "must have one material");
                            shade(mesh, light);
                        }
                        out.mesh("Garage/" + name + ".mesh", mesh);
                    }
                }
                // Comes last, once the lights and both groups of meshes have been read.
                from.checkAllRead();
            }};
}
