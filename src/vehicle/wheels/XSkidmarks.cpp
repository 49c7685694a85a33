/*
 * Keeps the latest skid sections in a ring and turns them into one mesh of quads. Adding a section
 * stores it under the next number and links it to the one before in its strip; the late frame step
 * rebuilds the mesh only if something was added since. A caller passes back the number it got last
 * to go on with a strip, or -1 to begin one.
 */
#include "vehicle/wheels/XSkidmarks.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(XSkidmarks);

void XSkidmarks::describe(Describe& d) {
    d.field("maxMarks", &XSkidmarks::maxMarks)
        .field("markWidth", &XSkidmarks::markWidth)
        .field("groundOffset", &XSkidmarks::groundOffset);
}

void XSkidmarks::created() {
    // section() takes numbers modulo maxMarks, so maxMarks must stay as it is from here on.
    skidmarks.resize(static_cast<std::size_t>(maxMarks));
    auto* renderer = object()->getOrAdd<MeshRenderer>();
    if (!renderer->mesh) renderer->mesh = Mesh::create();
    renderer->castsShadow = false;
}

void XSkidmarks::started() {
    // Marks are stored in world coordinates, so the object must not move with a parent.
    object()->setParent(nullptr);
    object()->setPlace(Vec3(0), Quat(1, 0, 0, 0));
}

int XSkidmarks::AddSkidMark(Vec3 pos, Vec3 normal, float intensity, int lastIndex) {
    if (intensity < 0) return -1;
    markSection& mark = section(numMarks);
    mark = {.pos = pos + normal * groundOffset, .normal = normal, .intensity = std::min(intensity, 1.0f), .lastIndex = lastIndex};
    if (lastIndex != -1) {
        markSection& last = section(lastIndex);
        // Across the way travelled: going along +z on flat ground, side is -x, and half of 0.275
        // puts the edges 0.1375 m to each side.
        Vec3 side = maths::normalized(glm::cross(mark.pos - last.pos, normal)), edge = side * (markWidth * 0.5f);
        mark.posl = mark.pos + edge;
        mark.posr = mark.pos - edge;
        mark.tangent = Vec4(side, 1);
        // The first section had no direction yet and its edges are still zero; a quad from there
        // would reach to the world's origin.
        if (last.lastIndex == -1) { // a strip begins with a quad of no length
            last.tangent = mark.tangent;
            last.posl = mark.posl;
            last.posr = mark.posr;
        }
    }
    updated = true;
    return numMarks++;
}

void XSkidmarks::lateFrame() {
    if (!updated) return;
    updated = false;
    Mesh& mesh = *object()->get<MeshRenderer>()->mesh;
    MeshData& data = mesh.data;
    data = {};
    for (const markSection& mark : skidmarks) {
        // After 1030 marks in a ring of 1024, numbers 0 to 5 are overwritten; links to 6 or below
        // are left out.
        if (mark.lastIndex == -1 || mark.lastIndex <= numMarks - maxMarks) continue; // the one before is gone
        const markSection& last = section(mark.lastIndex);
        auto first = static_cast<std::uint32_t>(data.positions.size());
        for (const markSection* end : {&last, &mark})
            for (const Vec3& edge : {end->posl, end->posr}) {
                data.positions.push_back(edge);
                data.normals.push_back(end->normal);
                data.tangents.push_back(end->tangent);
                data.colors.emplace_back(0, 0, 0, end->intensity);
            }
        for (Vec2 uv : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) data.uvs.push_back(uv);
        for (std::uint32_t corner : {0u, 2u, 1u, 2u, 3u, 1u}) data.indices.push_back(first + corner);
    }
    mesh.changed();
}
