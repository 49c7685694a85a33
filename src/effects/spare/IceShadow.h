#pragma once
#include <array>

#include "engine/Component.h"
#include "engine/graphics/Graphics.h"

// Which batch a shadow is drawn with.
struct IceShadowMeshKey {
    std::shared_ptr<Material> mat;
    bool isStatic = false;
    bool operator==(const IceShadowMeshKey&) const = default;
};

// A soft patch that an object throws along the light on whatever lies there. All patches of one material are drawn together.
class IceShadow : public Component {
public:
    static void describe(Describe& d);
    float maxProjectionDistance = 100; // metres; there the patch has faded away
    float girth = 1;                   // half its length
    float shadowHoverHeight = 0.2f;    // above the ground, against the light
    LayerMask layerMask;               // what it falls on
    std::shared_ptr<Material> shadowMaterial;
    bool isStatic = false; // computed once
    bool useLightSource = false;
    Ref<SceneObject> lightSource; // a lamp, in place of the direction
    Vec3 lightDirection{0, -1, 0};
    bool isPerspectiveProjection = false; // grows with the distance from the lamp
    bool doVisibilityCulling = false;
    Rect uvs{0, 0, 1, 1}; // of the material's texture
    float aspectRatio = 1;
    Vec3 offset{0};

    void setGirth(float value) { change(girth, value); }
    void setAspectRatio(float value) { change(aspectRatio, value); }
    void setOffset(Vec3 value) { change(offset, value); }
    void CalculateShadowGeometry(bool force);

    const std::array<Vec3, 4>& corners() const { return _corners; }
    Color color() const { return _color; }
    Vec3 normal() const { return _normal; }
    bool isGoodPlaneIntersect = false; // the last computation found a place

    void created() override;
    void frame() override;

private:
    template <typename T> void change(T& field, T value) {
        if (field == value) return;
        field = value;
        CalculateShadowGeometry(true);
    }
    bool findLight();
    Quat turn() const;
    void buildFrame();
    bool project(Vec3 ground);
    std::array<Vec3, 4> _corners{};
    std::array<Ref<SceneObject>, 4> cornerGOs;
    Ref<SceneObject> shadowCaster; // holds the corners before they are thrown
    float _girth = 0;
    bool _isStatic = false;
    Vec3 _lightDirection{0}, _normal{0, 1, 0};
    Color _color{1, 1, 1, 0};
    IceShadowMeshKey meshKey;
};
