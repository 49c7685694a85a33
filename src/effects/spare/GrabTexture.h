#pragma once
#include "engine/Component.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Debug.h"

// Lets the material of its object show the scene, as a second camera in the main one's place sees it. The object's own layer must
// not be among `Layer`.
class GrabTexture : public Component, public DebugPanel {
public:
    static void describe(Describe& d);
    float RTTSliderValue = 0.3f; // size of the preview, share of the screen
    bool ShowRTT = false;        // a preview for developers
    float AspectRatio = 0;       // of the picture
    Vec2 Scale{0};               // of the preview, pixels
    Ref<Camera> MainCamera;
    LayerMask Layer;
    RenderTexture::Kind TextureFormat = RenderTexture::Kind::ARGB64;
    int Downsampling = 1;                       // 2: half as wide and high as the screen
    Vec2 PreviousTextureSize{1}, RTT_size{128}; // pixels that the picture has, and should have
    Ref<SceneObject> secondaryCamera;
    std::shared_ptr<RenderTexture> _SceneColor;

    void onEnabled() override { CameraSetup(); }
    void onDisabled() override;
    void lateFrame() override;
    void drawDebug(DebugGui& gui) override;

private:
    void CameraSetup();
};

// Disturbs a picture: feeds a material of the shader "glitch".
class testnoise : public Component {
public:
    static void describe(Describe& d);
    std::shared_ptr<Material> mmm;
    float scanLineJitter = 0, verticalJump = 0, horizontalShake = 0, colorDrift = 0; // 0..1
    void frame() override;

private:
    float _verticalJumpTime = 0;
};
