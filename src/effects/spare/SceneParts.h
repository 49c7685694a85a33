#pragma once
// What a scene's author puts along roads and into showrooms.

#include <functional>
#include <vector>

#include "engine/Component.h"
#include "engine/graphics/Graphics.h"

// Invisible walls from point to point of a path.
class FenceWall : public Component {
public:
    static void describe(Describe& d);
    Vec2 Size{1, 10};            // thickness and height
    float BareSize = 0.5f;       // metres by which each wall is longer than its piece of the path
    Ref<SceneObject> PathParent; // its children are the points
    bool IsClose = false;        // also from the last point to the first
    bool IsGizmos = false;       // held value
    bool create = false;         // builds them in the next frame

    void CreateFenceWall(); // in place of those built before
    void TraversePath(const std::function<void(SceneObject* from, SceneObject* to)>& callback) const;
    void CreateWall(SceneObject* pos1, SceneObject* pos2, const std::function<void(SceneObject* wall)>& callback);
    void frame() override;
};

// A box between eight corners, made anew in every frame.
class BuildMesh : public Component {
public:
    static void describe(Describe& d);
    Vec3 vertLeftTopFront{-1, 1, 1}, vertLeftBottomFront{-1, -1, 1}, vertLeftTopBack{-1, 1, -1}, vertLeftBottomBack{-1, -1, -1};
    Vec3 vertRightTopFront{1, 1, 1}, vertRightBottomFront{1, -1, 1}, vertRightTopBack{1, 1, -1}, vertRightBottomBack{1, -1, -1};

    static std::shared_ptr<Mesh> CreateCircleMesh(float radius, int segments); // lies flat
    void started() override;
    void frame() override;

private:
    std::shared_ptr<Mesh> mesh_;
};

// Pictures of the surroundings of its object, in all six directions.
class cubeMapRealTime : public Component {
public:
    static void describe(Describe& d);
    Ref<Camera> camera_cubeMapRealTime;
    std::vector<std::shared_ptr<RenderTexture>> cubeMap; // right, left, up, down, front, back
    void UpdateCubemap();
    void started() override { UpdateCubemap(); }
    void lateFrame() override { UpdateCubemap(); }
};

// What scenes ask of the light. Held values: the renderer has neither lightmaps nor a distance for shadows.
struct SceneLight {
    NESTED_ENUM(LightmapsMode, NonDirectional, CombinedDirectional)
    struct Lightmap {
        std::shared_ptr<Texture> color, direction;
    };
    static inline LightmapsMode mode = LightmapsMode::NonDirectional;
    static inline std::vector<Lightmap> lightmaps;
    static inline float shadowDistance = 150;
};

class SerializedLightmapSetting : public Component {
public:
    static void describe(Describe& d);
    std::vector<std::shared_ptr<Texture>> lightmapFar, lightmapNear; // colours, directions
    SceneLight::LightmapsMode mode = SceneLight::LightmapsMode::NonDirectional;
    void created() override;
};

class ShadowDistance : public Component {
public:
    static void describe(Describe& d);
    float shadowDistance = 2000;
    void created() override { SceneLight::shadowDistance = shadowDistance; }
};

// Shows what a camera draws on its object.
class RenderTextureShadow : public Component {
public:
    static void describe(Describe& d);
    std::shared_ptr<RenderTexture> t;
    Ref<MeshRenderer> r;
    void started() override;
    void frame() override;
};
