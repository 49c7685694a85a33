#pragma once
// The fixed ground near a body, gathered once for many steps. Only Physics*.cpp include this.

#include <vector>

#include <btBulletDynamicsCommon.h>

struct SolidMesh;

struct NearTriangle {
    btVector3 corners[3]; // in the mesh's frame, as all here
    btVector3 low, high;
    btVector3 normal; // of any side; zero for a triangle without area
    int index = 0;
};

struct NearMesh {
    SolidMesh* mesh = nullptr;
    btCollisionObject* object = nullptr;
    btTransform toMesh;                     // from the world
    std::vector<NearTriangle> triangles;    // in the order of the mesh's tree
    std::vector<const NearTriangle*> close; // to the body, at the last look
};

// A mesh's tree need not be walked while the triangles near the other body are known.
class SolidMeshShape : public btBvhTriangleMeshShape {
public:
    using btBvhTriangleMeshShape::btBvhTriangleMeshShape;
    const std::vector<const NearTriangle*>* close = nullptr;
    void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override;
};

class Surroundings {
public:
    // Whether all fixed solid objects within these bounds are known; `version` changes whenever one of them does.
    bool cover(unsigned version, const btVector3& low, const btVector3& high) const;
    // Looks around the body of these bounds, and ahead on its way.
    void gather(btBroadphaseInterface& broadphase, unsigned version, const btVector3& low, const btVector3& high,
                const btVector3& velocity);
    // The nearest hit within what is covered, as btCollisionWorld::rayTest would find it.
    void rayTest(btCollisionWorld::ClosestRayResultCallback& nearest) const;
    // With the triangles that the body's shape may touch in its present place; null when none is even near.
    NearMesh* touched(const btCollisionObject* mesh, const btCollisionObject& body);

private:
    btVector3 low_, high_;
    unsigned version_ = 0;
    std::vector<NearMesh> meshes_;
    std::vector<btCollisionObject*> others_;
};
