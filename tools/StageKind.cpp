/*
 * Builds simple solids from JSON descriptions and writes them as meshes under Garage/. Each list
 * below "meshes" becomes one file: bakeMesh takes its entries in turn, lets shapeOf choose the
 * form, colours it by height and appends its placed copies to one mesh. The forms stand on y = 0,
 * so an entry's position is that of its foot.
 */
#include "StageKind.h"

#include <glm/gtc/matrix_transform.hpp>

#include "MeshShapes.h"

namespace {

// The uvs are the corner positions themselves: a sheet of 4 by 2 runs from -2 to 2 and 0 to 2 in
// both, so a texture keeps its scale whatever the size.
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
    if (inner > 0) profile.push_back({inner, 0});
    const shapes::Surface around = shapes::turned(profile, 96, 0, 30);
    MeshData mesh = around.mesh([](int) { return std::string(); });
    // The shape turns round the x axis; it is to stand upright.
    MeshData upright;
    // Turning by 90 degrees about z takes the x axis to the y axis.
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
        // The floor of 1e-6 keeps a shape without height from dividing by zero; it then gets the
        // lower colour throughout. In a shape 2 high, a point 0.5 up is a quarter of the way to
        // `top`.
        const float low = shape.minimum().y, height = std::max(shape.maximum().y - low, 1e-6f);
        shape.colors.clear();
        for (const Vec3& p : shape.positions) shape.colors.push_back(glm::mix(color, top, (p.y - low) / height));
        shape.parts = {{from.text("material"), 0, static_cast<std::uint32_t>(shape.indices.size())}};

        const std::vector<float> repeat = from.numbers("repeat");
        if (!repeat.empty() && (repeat.size() != 4 || repeat[0] < 1 || repeat[0] > 1000))
            from.fail("repeat", "must be a count and the way from one to the next");
        const Mat4 turn = glm::mat4_cast(maths::euler(from.vec3("turn", Vec3(0))));
        for (int i = 0; i < (repeat.empty() ? 1 : static_cast<int>(repeat[0])); ++i) {
            Vec3 at = from.vec3("at", Vec3(0));
            if (i > 0) at += static_cast<float>(i) * Vec3(repeat[1], repeat[2], repeat[3]);
            // The turn comes first, so the copies step along unturned axes.
            all.append(shape, glm::translate(Mat4(1), at) * turn);
        }
        from.checkAllRead();
    }
    all.mergeParts();
    return all;
}

} // namespace

BakeKind stageKind() {
    return {"stage", "Garage", ".json", [](const Description& from, BakeOutput& out) {
                const Description meshes = from.part("meshes");
                for (const std::string& name : meshes.keys()) out.mesh("Garage/" + name + ".mesh", bakeMesh(meshes.list(name)));
                from.checkAllRead();
            }};
}
