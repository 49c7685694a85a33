/*
 * Remembers the static solid objects near a body, so that rays and contact tests go through a few
 * triangles instead of the broadphase and whole mesh trees. gather() fills the lists for bounds
 * larger than the body's, and cover() tells whether they still hold for new bounds and the present
 * version; when it says no, gather() has to run before they are used again. rayTest() reads the
 * lists as they are. touched() narrows one mesh down to the triangles at the body, and
 * SolidMeshShape hands such a list to Bullet when its `close` points to it.
 */
#include "engine/physics/Surroundings.h"

#include <algorithm>

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/PhysicsWorld.h"

namespace {

// Bounds that merely touch count as overlapping, so a flat triangle, whose low and high are equal
// on one axis, is still found.
bool overlap(const btVector3& lowA, const btVector3& highA, const btVector3& lowB, const btVector3& highB) {
    return lowA.y() <= highB.y() && highA.y() >= lowB.y() && lowA.x() <= highB.x() && highA.x() >= lowB.x() &&
           lowA.z() <= highB.z() && highA.z() >= lowB.z();
}

// Bounds of a box in another frame.
void boundsIn(const btTransform& frame, const btVector3& low, const btVector3& high, btVector3& lowIn, btVector3& highIn) {
    // The centre is moved by the whole frame, the half size is only turned: a square of half size
    // 1 turned by 45 degrees reaches 1.41 to each side.
    btTransformAabb((high - low) * 0.5f, 0, btTransform(frame.getBasis(), frame * ((low + high) * 0.5f)), lowIn, highIn);
}

// Whether a plane along a side of the box, or along an edge of each, parts a triangle from the box around the origin.
bool areParted(const btVector3 (&corners)[3], const btVector3& half) {
    // The corners must be given from the box's centre and along its axes. The triangle's own plane
    // is not tried here; touched() does that before.
    btVector3 low = corners[0], high = corners[0];
    for (int i = 1; i < 3; ++i) {
        low.setMin(corners[i]);
        high.setMax(corners[i]);
    }
    if (!overlap(low, high, -half, half)) return true;
    for (int i = 0; i < 3; ++i) {
        const btVector3 edge = corners[(i + 1) % 3] - corners[i], size = edge.absolute();
        // Each component is for the plane along this edge and that axis.
        low = high = edge.cross(corners[i]);
        // Both ends of an edge give the same product, so one of them and the corner opposite show
        // the triangle's whole extent.
        const btVector3 opposite = edge.cross(corners[(i + 2) % 3]);
        low.setMin(opposite);
        high.setMax(opposite);
        // How far the box reaches in the same directions, scaled by the edge like the products
        // above. Half sizes 1, 2, 3 and an edge (0, 4, 0) give (12, 0, 4).
        const btVector3 box(size.y() * half.z() + size.z() * half.y(), size.z() * half.x() + size.x() * half.z(),
                            size.x() * half.y() + size.y() * half.x());
        if (!overlap(low, high, -box, box)) return true;
    }
    return false;
}

// Whether a line passes a triangle by more than a little.
bool passes(const btVector3& from, const btVector3& way, const NearTriangle& triangle) {
    constexpr float kLittle = 0.01f; // of the triangle's size
    const btVector3 a = triangle.corners[0] - from, b = triangle.corners[1] - from, c = triangle.corners[2] - from;
    // Divided by `all`, the shares are the corners' weights where the line crosses the plane,
    // negative beyond an edge. With 0.6, 0.42 and -0.02 the line passes; with -0.005 as the lowest
    // it does not.
    const float shares[] = {way.triple(a, b), way.triple(b, c), way.triple(c, a)}, all = shares[0] + shares[1] + shares[2];
    // Multiplying by `all` makes the side from which the line comes irrelevant. A line along the
    // plane has `all` zero and is not sorted out here.
    return std::ranges::any_of(shares, [&](float share) { return share * all < -kLittle * all * all; });
}

void findTriangles(NearMesh& near, const btVector3& low, const btVector3& high) {
    struct Visitor : btNodeOverlapCallback {
        NearMesh& near;
        btVector3 low, high;
        explicit Visitor(NearMesh& mesh) : near(mesh) {}
        void processNode(int, int index) override {
            NearTriangle triangle;
            triangle.index = index;
            const int* corner = &near.mesh->indices[static_cast<std::size_t>(index) * 3];
            for (int i = 0; i < 3; ++i) triangle.corners[i] = near.mesh->vertices[static_cast<std::size_t>(corner[i])];
            const btVector3 &a = triangle.corners[0], &b = triangle.corners[1], &c = triangle.corners[2];
            triangle.low = triangle.high = a;
            for (const btVector3& p : {b, c}) {
                triangle.low.setMin(p);
                triangle.high.setMax(p);
            }
            // So far only the box in the tree has overlapped, which may be larger than the
            // triangle's own.
            if (!overlap(triangle.low, triangle.high, low, high)) return;
            triangle.normal = (b - a).cross(c - a);
            float length = triangle.normal.length();
            // Without area there is no direction to divide out. A zero normal never fails the
            // plane test in touched(), so areParted() decides there.
            triangle.normal = length > 0 ? triangle.normal / length : btVector3(0, 0, 0);
            near.triangles.push_back(triangle);
        }
    } visitor(near);
    boundsIn(near.toMesh, low, high, visitor.low, visitor.high);
    near.mesh->shape->getOptimizedBvh()->reportAabbOverlappingNodex(&visitor, visitor.low, visitor.high);
}

} // namespace

// With `close` set, nothing outside that list is reported, so it must hold all that the query
// could reach. Its pointers lead into NearMesh::triangles and end with the next gather().
void SolidMeshShape::processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const {
    if (!close) return btBvhTriangleMeshShape::processAllTriangles(callback, low, high);
    for (const NearTriangle* triangle : *close) {
        if (!overlap(triangle->low, triangle->high, low, high)) continue;
        btVector3 corners[3] = {triangle->corners[0], triangle->corners[1], triangle->corners[2]};
        callback->processTriangle(corners, 0, triangle->index);
    }
}

// The version is 0 until the first gather(), so callers that count from 1 are not covered before
// it.
bool Surroundings::cover(unsigned version, const btVector3& low, const btVector3& high) const {
    auto inside = [&](int axis) { return low[axis] >= low_[axis] && high[axis] <= high_[axis]; };
    return version_ == version && inside(0) && inside(1) && inside(2);
}

void Surroundings::gather(btBroadphaseInterface& broadphase, unsigned version, const btVector3& low, const btVector3& high,
                          const btVector3& velocity) {
    constexpr float kAround = 2, kAhead = 0.2f; // metres, seconds
    version_ = version;
    const btVector3 around(kAround, kAround, kAround), way = velocity * kAhead;
    low_ = low - around;
    high_ = high + around;
    // Only the side towards which the body moves is extended. Bounds 0 to 1 at 10 m/s become -2 to
    // 3, then -2 to 5.
    low_.setMin(low_ + way);
    high_.setMax(high_ + way);

    struct Visitor : btBroadphaseAabbCallback {
        std::vector<btCollisionObject*> found;
        bool process(const btBroadphaseProxy* proxy) override {
            auto* object = static_cast<btCollisionObject*>(proxy->m_clientObject);
            if (object->isStaticObject() && object->hasContactResponse()) found.push_back(object);
            return true;
        }
    } visitor;
    broadphase.aabbTest(low_, high_, visitor);
    auto id = [](const btCollisionObject* o) { return PhysicsWorld::state(static_cast<Collider*>(o->getUserPointer())).id; };
    // The broadphase reports in the order of its tree; sorting by creation gives the same order in
    // every run.
    std::sort(visitor.found.begin(), visitor.found.end(), [&](auto* a, auto* b) { return id(a) < id(b); });
    others_.clear();
    std::size_t count = 0; // the lists are used again
    for (btCollisionObject* object : visitor.found) {
        SolidMesh* mesh = PhysicsWorld::state(static_cast<Collider*>(object->getUserPointer())).mesh.get();
        if (!mesh) {
            others_.push_back(object);
            continue;
        }
        // `count` grows only if the mesh has triangles within the bounds; otherwise the next mesh
        // takes over the same entry. What is left behind the last one is cut off after the loop.
        if (count == meshes_.size()) meshes_.emplace_back();
        NearMesh& near = meshes_[count];
        near.mesh = mesh;
        near.object = object;
        near.toMesh = object->getWorldTransform().inverse();
        near.triangles.clear();
        findTriangles(near, low_, high_);
        if (!near.triangles.empty()) ++count;
    }
    meshes_.resize(count);
}

void Surroundings::rayTest(btCollisionWorld::ClosestRayResultCallback& nearest) const {
    struct Ray : btTriangleRaycastCallback {
        btVector3 normal;
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        // The returned fraction becomes the ray's new limit, so a later triangle must be nearer to
        // count, and `normal` ends up as that of the nearest.
        btScalar reportHit(const btVector3& hitNormal, btScalar fraction, int, int) override {
            normal = hitNormal;
            return fraction;
        }
    };
    const btVector3 slack(0.02f, 0.02f, 0.02f); // a ray may pass a little beside a triangle's edge
    for (const NearMesh& near : meshes_) {
        if (!nearest.needsCollision(near.object->getBroadphaseHandle())) continue;
        Ray ray(near.toMesh * nearest.m_rayFromWorld, near.toMesh * nearest.m_rayToWorld);
        // Starting from the best hit so far leaves out whatever lies behind the meshes already
        // tried.
        ray.m_hitFraction = nearest.m_closestHitFraction;
        btVector3 low = ray.m_from, high = ray.m_from;
        low.setMin(ray.m_to);
        high.setMax(ray.m_to);
        low -= slack;
        high += slack;
        for (const NearTriangle& triangle : near.triangles)
            if (overlap(triangle.low, triangle.high, low, high) && !passes(ray.m_from, ray.m_to - ray.m_from, triangle))
                ray.processTriangle(const_cast<btVector3*>(triangle.corners), 0, triangle.index);
        // Nothing nearer was hit, so ray.normal may not even be set.
        if (ray.m_hitFraction >= nearest.m_closestHitFraction) continue;
        btCollisionWorld::LocalRayResult result(near.object, nullptr, near.object->getWorldTransform().getBasis() * ray.normal,
                                                ray.m_hitFraction);
        nearest.addSingleResult(result, true);
    }
    btTransform from = btTransform::getIdentity(), to = from;
    from.setOrigin(nearest.m_rayFromWorld);
    to.setOrigin(nearest.m_rayToWorld);
    for (btCollisionObject* object : others_)
        if (nearest.needsCollision(object->getBroadphaseHandle()))
            btCollisionWorld::rayTestSingle(from, to, object, object->getCollisionShape(), object->getWorldTransform(), nearest);
}

NearMesh* Surroundings::touched(const btCollisionObject* mesh, const btCollisionObject& body) {
    auto near = std::find_if(meshes_.begin(), meshes_.end(), [&](const NearMesh& m) { return m.object == mesh; });
    if (near == meshes_.end()) return nullptr;
    near->close.clear();
    const btCollisionShape& shape = *body.getCollisionShape();
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    // Bullet's contacts begin this far off.
    const float disc = ((high - low).length() + (high + low).length()) * 0.5f;
    // `disc` is half the diagonal plus the centre's distance from the body's origin. Bounds of -1
    // to 1 give 1.73; with a threshold of 0.02 and a margin of 0.04 the box grows by about 0.085
    // on each side.
    const float reach = near->mesh->shape->getMargin() + disc * gContactBreakingThreshold + 0.01f;
    const btVector3 half = (high - low) * 0.5f + btVector3(reach, reach, reach);
    const btTransform pose = near->toMesh * body.getWorldTransform();
    const btVector3 middle = pose * ((low + high) * 0.5f);
    // The transpose of a rotation is its inverse: this turns directions of the mesh's frame into
    // the body's.
    const btMatrix3x3 axes = pose.getBasis().transpose();
    const btVector3 extent = pose.getBasis().absolute() * half;
    low = middle - extent;
    high = middle + extent;
    bool isNear = false; // not the same as close: while any triangle is near, Bullet keeps the contacts it has
    for (const NearTriangle& triangle : near->triangles) {
        if (!overlap(triangle.low, triangle.high, low, high)) continue;
        const auto& [a, b, c] = triangle.corners;
        // The right side is how far the turned box reaches along the normal; a middle farther from
        // the plane than that cannot touch.
        if (std::abs(triangle.normal.dot(middle - a)) > (axes * triangle.normal).absolute().dot(half)) continue;
        isNear = true;
        if (!areParted({axes * (a - middle), axes * (b - middle), axes * (c - middle)}, half)) near->close.push_back(&triangle);
    }
    // The result points into meshes_ and holds until the next gather(). Its `close` may be empty.
    return isNear ? &*near : nullptr;
}
