#pragma once
#include <map>
#include <optional>

#include "effects/spare/IceShadow.h"

// The patches of one material as one mesh: static ones are built when something changes, the others in every frame.
class IceShadowManagerMesh : public Component {
public:
    static constexpr int kMostShadows = 16249; // four corners each, below 65000
    std::shared_ptr<Material> shadowMaterial;
    bool isStatic = false;

    void registerGeometry(IceShadow* s);
    void removeShadow(IceShadow* s);
    void recreateStaticGeometry() { _CreateGeometry(); }
    int getNumShadows() const { return numShadows; } // in the last build
    void started() override;
    void lateFrame() override;

private:
    void _CreateGeometry();
    void fill();
    int numShadows = 0;
    std::vector<Ref<IceShadow>> shadows;
    std::shared_ptr<Mesh> meshes_[2]; // filled by turns: one may still be drawn
    bool pingPong = false;
    MeshData data_;
};

// Knows the batches of its scene. Comes up by itself.
class IceShadowManager : public Component {
public:
    static IceShadowManager* Manager();
    void registerGeometry(IceShadow* s, const IceShadowMeshKey& meshKey);
    void RecalculateStaticGeometry(IceShadow* removeShadow, const IceShadowMeshKey& meshKey); // null removes none
    void RecalculateStaticGeometry(IceShadow* removeShadow);
    const std::optional<std::array<Vec4, 6>>& getCameraFustrumPlanes(); // none without a main camera
    bool sees(Vec3 minimum, Vec3 maximum);                              // everything without a main camera
    void started() override;

private:
    using Batches = std::map<std::shared_ptr<Material>, Ref<IceShadowManagerMesh>>;
    static inline Ref<IceShadowManager> _manager;
    Batches shadowMeshes, shadowMeshesStatic;
    std::int64_t frameCalcedFustrum = -1;
    std::optional<std::array<Vec4, 6>> fustrumPlanes;
};
