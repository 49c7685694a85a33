/*
 * Builds meshes from plain numbers and sets them up as a street scene. box(), ball() and skin()
 * each return a MeshData; car() joins several of them under part names, and build() turns the
 * meshes into objects with materials, a light, an environment and a camera. No random numbers are
 * used, so every call gives the same street. Colours mostly sit in the vertices, which lets many
 * objects share one material.
 */
#include "testkit/StreetScene.h"

#include <glm/gtc/matrix_transform.hpp>

namespace street {

// Every side gets four corners of its own, 24 in all, because a corner shared by three sides could
// hold only one normal and the edges would look round.
MeshData box(Vec3 a, Vec3 b, Color color) {
    MeshData mesh;
    const Vec3 sides[6] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    Vec3 middle = (a + b) * 0.5f, half = (b - a) * 0.5f;
    for (Vec3 n : sides) {
        // `up` must not be parallel to the normal, or the cross product would be zero; so top and
        // bottom take kForward instead.
        Vec3 up = std::abs(n.y) > 0.5f ? kForward : kUp, right = glm::cross(up, n);
        auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (Vec2 c : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
            // The bracket holds 1 or -1 on each axis, and `half` scales each axis by itself. A box
            // from (-6, -2, -8) to (6, 7, 8) has its middle at (0, 2.5, 0) and half (6, 4.5, 8),
            // so the bracket (1, 1, 1) gives the corner (6, 7, 8).
            mesh.positions.push_back(middle + (n + right * c.x + up * c.y) * half);
            mesh.normals.push_back(n);
            mesh.uvs.push_back(c * 0.5f + 0.5f);
            mesh.colors.push_back(color);
        }
        // Seen from outside, `right` points to the left.
        mesh.indices.insert(mesh.indices.end(), {first, first + 3, first + 2, first, first + 2, first + 1});
    }
    return mesh;
}

// Rows of points from pole to pole; the last point of each row repeats the first, so that the
// squares need no wrap-around. With 4 rings there are 8 squares around, 5 x 9 = 45 points and 64
// triangles, of which those with two corners in a pole have no area.
MeshData ball(float radius, int rings, Color color) {
    MeshData mesh;
    int around = rings * 2;
    for (int i = 0; i <= rings; ++i)
        for (int k = 0; k <= around; ++k) {
            float up = kPi * (static_cast<float>(i) / static_cast<float>(rings) - 0.5f),
                  turn = 2 * kPi * static_cast<float>(k) / static_cast<float>(around);
            Vec3 n(std::cos(up) * std::cos(turn), std::sin(up), std::cos(up) * std::sin(turn));
            mesh.positions.push_back(n * radius);
            mesh.normals.push_back(n);
            mesh.colors.push_back(color);
        }
    for (int i = 0; i < rings; ++i)
        for (int k = 0; k < around; ++k) {
            // `b` lies one row above `a`; a row has around + 1 points, not `around`.
            auto a = static_cast<std::uint32_t>(i * (around + 1) + k), b = a + static_cast<std::uint32_t>(around) + 1;
            mesh.indices.insert(mesh.indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    return mesh;
}

namespace {

// Joins cross-sections along z into a closed skin; each section is a list of points (x, y), the same number in all.
MeshData skin(const std::vector<std::pair<float, std::vector<Vec2>>>& sections) {
    MeshData mesh;
    // Needs at least one section; the first one's number of points is taken for all.
    auto count = static_cast<std::uint32_t>(sections.front().second.size());
    for (auto& [z, points] : sections)
        for (Vec2 p : points) mesh.positions.push_back({p, z});
    for (std::uint32_t s = 0; s + 1 < sections.size(); ++s)
        for (std::uint32_t i = 0; i < count; ++i) {
            // The remainder joins the last point of a section to its first. With 12 points, s = 0
            // and i = 11: a = 11, b = 0, c = 23, d = 12.
            std::uint32_t a = s * count + i, b = s * count + (i + 1) % count, c = a + count, d = b + count;
            mesh.indices.insert(mesh.indices.end(), {a, c, b, b, c, d});
        }
    // Closes both ends with a fan around the section's first point, which works because the ovals
    // have no dents. The far end runs the other way round, so that both face outwards.
    for (std::uint32_t i = 1; i + 1 < count; ++i) {
        std::uint32_t last = static_cast<std::uint32_t>(sections.size() - 1) * count;
        mesh.indices.insert(mesh.indices.end(), {0, i, i + 1, last, last + i + 1, last + i});
    }
    mesh.recomputeNormals();
    return mesh;
}

std::vector<Vec2> oval(float halfWidth, float low, float high, int points) {
    std::vector<Vec2> list;
    for (int i = 0; i < points; ++i) {
        float a = 2 * kPi * static_cast<float>(i) / static_cast<float>(points), c = std::cos(a), s = std::sin(a);
        // A power below 1 pushes the points towards the corners, which makes a rounded box of the
        // ellipse: at 45 degrees 0.71 becomes 0.86. The sign is kept apart because a negative
        // number has no real power of 0.45.
        auto square = [](float v) { return (v < 0 ? -1.0f : 1.0f) * std::pow(std::abs(v), 0.45f); };
        list.push_back({square(c) * halfWidth, (low + high) * 0.5f + square(s) * (high - low) * 0.5f});
    }
    return list;
}

std::shared_ptr<Material> material(const char* shader, Color color, float smoothness = 0.2f, float metallic = 0) {
    auto m = Material::create(shader);
    // Some shaders call their main colour "_Color0"; where that exists it is the one to set.
    m->setColor(m->has("_Color0") ? "_Color0" : "_Color", color);
    m->setFloat("_Glossiness", smoothness);
    m->setFloat("_Metallic", metallic);
    return m;
}

} // namespace

MeshData car(bool far) {
    // Declares the whole mesh to be one part, from its first index to its last, so that the name
    // can later be matched with a material.
    auto part = [](const char* name, MeshData mesh) {
        mesh.parts = {{name, 0, static_cast<std::uint32_t>(mesh.indices.size())}};
        return mesh;
    };
    // The far car has the same shapes and part names with fewer points, so it can stand in for the
    // near one with the same materials.
    const int n = far ? 12 : 28;
    MeshData mesh = part("paint", skin({{-2.15f, oval(0.75f, 0.42f, 0.80f, n)},
                                        {-2.05f, oval(0.86f, 0.32f, 0.94f, n)},
                                        {-1.2f, oval(0.91f, 0.24f, 0.98f, n)},
                                        {0, oval(0.9f, 0.22f, 0.95f, n)},
                                        {1.1f, oval(0.9f, 0.24f, 0.9f, n)},
                                        {1.9f, oval(0.86f, 0.3f, 0.78f, n)},
                                        {2.15f, oval(0.7f, 0.4f, 0.64f, n)}}));
    mesh.append(part("glass", skin({{-1.6f, oval(0.7f, 0.7f, 0.95f, n)},
                                    {-0.9f, oval(0.68f, 0.7f, 1.3f, n)},
                                    {0.1f, oval(0.66f, 0.7f, 1.32f, n)},
                                    {1.0f, oval(0.7f, 0.7f, 0.88f, n)}})));
    mesh.append(part("paint", skin({{-0.95f, oval(0.62f, 1.2f, 1.325f, n)},
                                    {-0.4f, oval(0.62f, 1.2f, 1.36f, n)},
                                    {0.15f, oval(0.6f, 1.2f, 1.33f, n)}})));
    for (float x : {-0.8f, 0.8f})
        for (float z : {-1.3f, 1.35f}) {
            MeshData wheel = ball(0.33f, far ? 4 : 10, Color(0.05f, 0.05f, 0.055f, 1));
            // The scale works first and flattens the ball to a wheel 0.3 wide; then it moves up by
            // its own radius, so that it just touches the ground at 0.
            mesh.append(part("dark", wheel), glm::translate(Mat4(1), Vec3(x, 0.33f, z)) * glm::scale(Mat4(1), Vec3(0.45f, 1, 1)));
        }
    for (float x : {-0.55f, 0.55f}) {
        // Front and rear lamps share one part and one white material; only the vertex colours make
        // them white or red.
        mesh.append(part("lamp", box({x - 0.16f, 0.55f, 1.9f}, {x + 0.16f, 0.66f, 2.12f}, {1, 0.98f, 0.9f, 1})));
        mesh.append(part("lamp", box({x - 0.2f, 0.7f, -2.13f}, {x + 0.2f, 0.78f, -2.0f}, {1, 0.05f, 0.03f, 1})));
    }
    // Paint was added twice, dark and lamp four times each; build() chooses one material for each
    // part that is left.
    mesh.mergeParts();
    return mesh;
}

Camera* build() {
    auto* root = SceneObject::create("Street");
    // Materials go in the order of the mesh's parts. Everything hangs below `root`.
    auto put = [&](const char* name, std::shared_ptr<Mesh> mesh, std::vector<std::shared_ptr<Material>> materials,
                   Vec3 at = Vec3(0), float yaw = 0) {
        auto* object = SceneObject::create(name, root);
        object->setPosition(at);
        object->setEuler({0, yaw, 0});
        auto* renderer = object->add<MeshRenderer>();
        renderer->mesh = std::move(mesh);
        renderer->materials = std::move(materials);
        return renderer;
    };
    auto* environment = SceneObject::create("Environment", root)->add<Environment>();
    environment->clouds = 0.6f;
    auto* sun = SceneObject::create("Sun", root)->add<Light>();
    sun->object()->setEuler({35, 215, 0});
    sun->color = {1, 0.93f, 0.8f, 1};
    sun->intensity = 1.6f;

    // Hilly ground: 100 x 120 squares, the road in its middle.
    MeshData ground;
    // Flat up to 18 from the middle, so road, cars and trees stand at 0. Beyond that it rises with
    // the square of the distance, at most to 24, and the wave takes up to 60% off: at x = 58 the
    // slope gives 40 * 40 * 0.004 = 6.4, which becomes 2.6 to 6.4.
    auto height = [](float x, float z) {
        float side = std::max(0.0f, std::abs(x) - 18);
        return std::min(side * side * 0.004f, 24.0f) * (0.7f + 0.3f * std::sin(z * 0.031f + x * 0.02f));
    };
    constexpr int across = 100, along = 120;
    for (int j = 0; j <= along; ++j)
        for (int i = 0; i <= across; ++i) {
            // Multiplying t by its own size keeps the sign and crowds the columns near the road:
            // the squares are 0.08 wide in the middle and about 7.9 at the edge. The rows run from
            // z = -60, behind the camera, to 660.
            float t = static_cast<float>(i) / across * 2 - 1, x = 200 * t * std::abs(t), z = static_cast<float>(j) * 6 - 60;
            ground.positions.push_back({x, height(x, z), z});
            float shade = 0.85f + 0.15f * std::sin(x * 0.3f + std::sin(z * 0.2f));
            ground.colors.push_back(std::abs(x) < 8 ? Color(0.24f, 0.24f, 0.26f, 1) * shade
                                                    : Color(0.38f, 0.44f, 0.22f, 1) * shade);
        }
    for (int j = 0; j < along; ++j)
        for (int i = 0; i < across; ++i) {
            auto a = static_cast<std::uint32_t>(j * (across + 1) + i), c = a + across + 1;
            ground.indices.insert(ground.indices.end(), {a, c, c + 1, a, c + 1, a + 1});
        }
    ground.recomputeNormals();
    put("Ground", Mesh::create(ground), {material("lit", Color(1))});
    MeshData lines;
    // Dashes of 4 with gaps of 6, lifted by 0.02, since at the height of the road they would
    // flicker with it.
    for (int i = 0; i < 60; ++i)
        lines.append(box({-0.1f, 0.02f, static_cast<float>(i) * 10}, {0.1f, 0.04f, static_cast<float>(i) * 10 + 4}));
    lines.mergeParts();
    put("Lines", Mesh::create(lines), {material("lit", {0.9f, 0.9f, 0.85f, 1})});

    auto wall = material("lit", {0.8f, 0.75f, 0.68f, 1}), dark = material("lit", {1, 1, 1, 1}, 0.4f);
    auto tree = Mesh::create(ball(2.2f, 6, {0.25f, 0.4f, 0.16f, 1}));
    for (int i = 0; i < 16; ++i) {
        float side = i % 2 ? 1.0f : -1.0f, z = static_cast<float>(i) * 22 + 10;
        // The remainder varies the heights without chance: 7, 14, 10, 17 and so on, never above
        // 17. The walls begin at -2, below the ground.
        MeshData house = box({-6, -2, -8}, {6, 7 + static_cast<float>(i * 7 % 11), 8},
                             {0.7f + 0.03f * static_cast<float>(i % 5), 0.7f, 0.68f, 1});
        // Each box goes right through the house and sticks out 0.05 on both sides, so one box
        // makes two windows.
        for (int w = 0; w < 6; ++w)
            house.append(box({-6.05f, 2, static_cast<float>(w) * 2.5f - 7}, {6.05f, 3.5f, static_cast<float>(w) * 2.5f - 5.6f},
                             {0.12f, 0.16f, 0.2f, 1}));
        house.mergeParts();
        put("House", Mesh::create(house), {wall}, {side * 24, 0, z});
        put("Tree", tree, {dark}, {side * 13, 3.2f, z + 9});
    }
    auto body = Mesh::create(car()), farBody = Mesh::create(car(true));
    auto glass = material("glass", {0.03f, 0.04f, 0.05f, 0.8f}, 0.95f), lamp = material("unlit", Color(1));
    const Color paints[] = {{0.75f, 0.04f, 0.05f, 1},
                            {0.05f, 0.2f, 0.6f, 1},
                            {0.9f, 0.9f, 0.92f, 1},
                            {0.95f, 0.6f, 0.05f, 1},
                            {0.06f, 0.06f, 0.07f, 1}};
    for (int i = 0; i < 24; ++i) {
        std::vector<std::shared_ptr<Material>> materials;
        // Only the paint differs from car to car; the other materials are shared by all of them.
        for (const MeshData::Part& part : body->data.parts)
            materials.push_back(part.material == "paint"   ? material("paint", paints[i % 5], 0.92f, 0.25f)
                                : part.material == "glass" ? glass
                                : part.material == "lamp"  ? lamp
                                                           : dark);
        auto* renderer =
            put("Car", body, materials, {i % 2 ? 2.2f : -2.2f, 0, 7 + static_cast<float>(i) * 9}, i == 0 ? 25.0f : 0.0f);
        // Both meshes come from car() with their parts in the same order, so the one list of
        // materials fits either.
        renderer->farMesh = farBody;
        renderer->farDistance = 45; // as the game's cars
        renderer->object()->add<ProjectedShadow>();
    }
    auto* camera = SceneObject::create("Camera", root)->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPosition({0, 2.2f, -1});
    camera->object()->setEuler({6, 0, 0});
    return camera;
}

} // namespace street
