/*
 * Holds independent scene components: collider walls along a path, a mesh built from eight
 * corners, a camera that renders the six faces of a cube, light settings and a texture shown on an
 * object. None of them calls another. The light settings are copied into the static fields of
 * SceneLight, where they outlast the component that brought them. The others work on their own
 * object or on the ones they refer to.
 */
#include "effects/spare/SceneParts.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/physics/Physics.h"

REGISTER_COMPONENT(FenceWall);
REGISTER_COMPONENT(BuildMesh);
REGISTER_COMPONENT(cubeMapRealTime);
REGISTER_COMPONENT(SerializedLightmapSetting);
REGISTER_COMPONENT(ShadowDistance);
REGISTER_COMPONENT(RenderTextureShadow);

// --- walls

void FenceWall::describe(Describe& d) {
    d.field("Size", &FenceWall::Size)
        .field("BareSize", &FenceWall::BareSize)
        .field("PathParent", &FenceWall::PathParent)
        .field("IsClose", &FenceWall::IsClose)
        .field("IsGizmos", &FenceWall::IsGizmos)
        .field("create", &FenceWall::create);
}

void FenceWall::frame() {
    // The flag works as a push button: it is cleared after one build, so setting it again builds
    // again.
    if (create) CreateFenceWall();
    create = false;
}

void FenceWall::CreateFenceWall() {
    if (!PathParent) return;
    // The old holder goes first, while the name can only mean the earlier one. Without a path the
    // method has returned by now and the old walls stay; a path of fewer than three points leaves
    // an empty holder.
    destroyNow(object()->child("FenceWall"));
    SceneObject* walls = SceneObject::create("FenceWall");
    TraversePath([&](SceneObject* from, SceneObject* to) {
        CreateWall(from, to, [walls](SceneObject* wall) { wall->setParent(walls); });
    });
    walls->setParent(object());
}

void FenceWall::TraversePath(const std::function<void(SceneObject* from, SceneObject* to)>& callback) const {
    const int count = PathParent ? PathParent->childCount() : 0;
    if (count < 3) return;
    // Four points give the pieces 0-1, 1-2 and 2-3. When closed, i also reaches 4, and 4 % 4 leads
    // back to point 0.
    for (int i = 1; i < count + (IsClose ? 1 : 0); ++i) callback(PathParent->child(i - 1), PathParent->child(i % count));
}

void FenceWall::CreateWall(SceneObject* pos1, SceneObject* pos2, const std::function<void(SceneObject* wall)>& callback) {
    const Vec3 way = pos2->position() - pos1->position();
    const float length = glm::length(way);
    if (length <= 0) return; // the same point twice
    SceneObject* wall = SceneObject::create(pos1->name + "->" + pos2->name, object());
    // Inactive until its collider, size and place are complete.
    wall->setActive(false);
    wall->setLayer(Layers::index("Wall"));
    auto* box = wall->add<BoxCollider>();
    // The length lies along x. A piece of 4 metres with BareSize 0.5 gives 4.5, a quarter of a
    // metre beyond each point, so neighbouring walls overlap at the corners. The centre is raised
    // by half the height, so the wall stands on the path.
    box->size = {length + BareSize, Size.y, Size.x};
    box->center = {0, Size.y * 0.5f, 0};
    // For the level way (3, 0, 4) the length is 5 and the yaw asin(-0.8), about -53 degrees, which
    // turns the x axis along the way. For (-3, 0, 4) the sign is flipped and the box points
    // backwards along the same line, which makes no difference to its shape. The clamp keeps
    // rounding errors out of asin.
    const float yaw = std::asin(maths::clamp(-way.z / length, -1.0f, 1.0f)) * kRadToDeg;
    wall->setPlace(pos1->position() + way * 0.5f, maths::euler(0, way.x < 0 ? -yaw : yaw, 0));
    wall->setActive(true);
    if (callback) callback(wall);
}

// --- meshes

void BuildMesh::describe(Describe& d) {
    d.field("vertLeftTopFront", &BuildMesh::vertLeftTopFront)
        .field("vertLeftBottomFront", &BuildMesh::vertLeftBottomFront)
        .field("vertLeftTopBack", &BuildMesh::vertLeftTopBack)
        .field("vertLeftBottomBack", &BuildMesh::vertLeftBottomBack)
        .field("vertRightTopFront", &BuildMesh::vertRightTopFront)
        .field("vertRightBottomFront", &BuildMesh::vertRightBottomFront)
        .field("vertRightTopBack", &BuildMesh::vertRightTopBack)
        .field("vertRightBottomBack", &BuildMesh::vertRightBottomBack);
}

// The rim has segments + 1 points, the first and last in the same place, and there is none in the
// middle: the triangles fan out from point 0. It takes at least 3 segments to enclose an area. The
// texture coordinates map the unit circle from -1..1 to 0..1, so the point at angle 0 gets (1,
// 0.5).
std::shared_ptr<Mesh> BuildMesh::CreateCircleMesh(float radius, int segments) {
    MeshData data;
    for (int i = 0; i <= segments; ++i) {
        const float at = 2 * kPi * (1 - static_cast<float>(i) / static_cast<float>(segments));
        const Vec2 rim(std::cos(at), std::sin(at));
        data.positions.emplace_back(rim.x * radius, 0, rim.y * radius);
        data.uvs.push_back(rim * 0.5f + 0.5f);
    }
    const auto last = static_cast<std::uint32_t>(segments);
    for (std::uint32_t k = 2; k <= last; ++k) data.indices.insert(data.indices.end(), {0, k - 1, k});
    data.indices.insert(data.indices.end(), {0, last, 1});
    data.recomputeNormals();
    return Mesh::create(std::move(data));
}

void BuildMesh::started() {
    mesh_ = CreateCircleMesh(5, 30);
    // The renderer shares this mesh with mesh_, so what frame() writes into it is what gets drawn.
    // frame() needs it to exist.
    object()->getOrAdd<MeshRenderer>()->mesh = mesh_;
}

void BuildMesh::frame() {
    MeshData& data = mesh_->data;
    // Emptied first because texture coordinates and indices are appended below and would otherwise
    // pile up from frame to frame.
    data = {};
    // Each corner appears three times, once for each side it belongs to, so that every side has
    // its own normals and texture coordinates.
    data.positions = {
        vertLeftTopFront,    vertRightTopFront,  vertLeftBottomFront,  vertRightBottomFront, // front
        vertRightTopBack,    vertLeftTopBack,    vertRightBottomBack,  vertLeftBottomBack,   // back
        vertLeftTopBack,     vertLeftTopFront,   vertLeftBottomBack,   vertLeftBottomFront,  // left
        vertRightTopFront,   vertRightTopBack,   vertRightBottomFront, vertRightBottomBack,  // right
        vertRightTopFront,   vertLeftTopFront,   vertRightTopBack,     vertLeftTopBack,      // top
        vertRightBottomBack, vertLeftBottomBack, vertRightBottomFront, vertLeftBottomFront,  // bottom
    };
    for (std::uint32_t corner = 0; corner < 24; corner += 4) {
        data.uvs.insert(data.uvs.end(), {{0, 1}, {0, 0}, {1, 1}, {1, 0}});
        // Each side lists two upper corners, then two lower ones. The second side starts at 4 and
        // gives the triangles 4, 6, 7 and 7, 5, 4.
        data.indices.insert(data.indices.end(), {corner, corner + 2, corner + 3, corner + 3, corner + 1, corner});
    }
    data.recomputeNormals();
    mesh_->changed();
}

// --- pictures and light

void cubeMapRealTime::describe(Describe& d) {
    d.field("camera_cubeMapRealTime", &cubeMapRealTime::camera_cubeMapRealTime).field("cubeMap", &cubeMapRealTime::cubeMap);
}

void cubeMapRealTime::UpdateCubemap() {
    Camera* camera = camera_cubeMapRealTime.get();
    if (!camera) return;
    // In the order of the cubeMap list. A view of 90 degrees for each direction lets the six
    // pictures meet at their edges. Missing pictures are skipped, and entries beyond the sixth are
    // not used.
    static constexpr Vec3 turns[] = {{0, 90, 0}, {0, -90, 0}, {-90, 0, 0}, {90, 0, 0}, {0, 0, 0}, {0, 180, 0}};
    const Quat before = camera->object()->rotation();
    const auto target = camera->target;
    const float fieldOfView = std::exchange(camera->fieldOfView, 90.0f);
    for (std::size_t face = 0; face < std::min(cubeMap.size(), std::size(turns)); ++face) {
        if (!cubeMap[face]) continue;
        camera->object()->setPlace(object()->position(), maths::euler(turns[face]));
        camera->target = cubeMap[face];
        camera->render();
    }
    // Rotation, target and field of view are given back, but the camera stays at this object's
    // position.
    camera->object()->setPlace(object()->position(), before);
    camera->target = target;
    camera->fieldOfView = fieldOfView;
}

void SerializedLightmapSetting::describe(Describe& d) {
    d.field("lightmapFar", &SerializedLightmapSetting::lightmapFar)
        .field("lightmapNear", &SerializedLightmapSetting::lightmapNear)
        .field("mode", &SerializedLightmapSetting::mode);
}

void SerializedLightmapSetting::created() {
    SceneLight::mode = mode;
    // Sized by the longer list, so three colours and one direction make three entries, two of them
    // without a direction. Entries of an earlier scene are dropped.
    SceneLight::lightmaps.assign(std::max(lightmapFar.size(), lightmapNear.size()), {});
    for (std::size_t i = 0; i < lightmapFar.size(); ++i) SceneLight::lightmaps[i].color = lightmapFar[i];
    for (std::size_t i = 0; i < lightmapNear.size(); ++i) SceneLight::lightmaps[i].direction = lightmapNear[i];
    // Only the component goes; its values stay in SceneLight.
    destroy(this);
}

void ShadowDistance::describe(Describe& d) { d.field("shadowDistance", &ShadowDistance::shadowDistance); }

void RenderTextureShadow::describe(Describe& d) { d.field("t", &RenderTextureShadow::t); }
void RenderTextureShadow::started() { r = object()->get<MeshRenderer>(); }
void RenderTextureShadow::frame() {
    // Set in each frame, so a new texture or material is picked up. The renderer is looked up only
    // once, at the start.
    if (r)
        if (auto material = r->material()) material->setTexture(t);
}
