#pragma once
#include "engine/graphics/ImageEffect.h"

// Snow on everything in the camera's image that faces upwards.
class ScreenSpaceSnow : public ImageEffect {
public:
    static void describe(Describe& d);
    Ref<Camera> m_Cam; // whose place counts; its own when not given
    std::shared_ptr<Texture> SnowTexture;
    Color SnowColor{1};
    float SnowTextureScale = 0.1f;               // of its width in a metre
    float BottomThreshold = 0, TopThreshold = 1; // how steep a surface may be to carry none, and all: 0 is a wall, 1 the ground
    std::shared_ptr<Material> _material;

    void onEnabled() override { _material = materialOf("Tarnvelo/ScreenSpaceSnow"); }
    bool needsDepth() const override { return true; }
    void onImage(ImagePass& pass) override;
};
