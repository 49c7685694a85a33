#pragma once
// Effects over a camera's image that draw it anew, in as many steps as they like.

#include <memory>
#include <vector>

#include "engine/graphics/Graphics.h"

// What an effect draws with while its camera's image is on its way to the window.
class ImagePass {
public:
    using Image = std::shared_ptr<RenderTexture>;
    virtual ~ImagePass() = default;

    Image source;                   // the image so far
    Image depth;                    // of the scene, 0..1 as the renderer keeps it; null unless the effect needs it
    const Camera* camera = nullptr; // who drew it
    virtual Image temporary(int width, int height) = 0; // another effect may get it once nobody holds it
    // Covers `to` with one pass of the material's shader; null: with what comes in place of the source.
    virtual void draw(const Image& from, const Image& to, Material& material, int pass) = 0;
};

// Its shader has a function `vec4 image(vec2 uv)`, where PASS is the number of the pass and _MainTex what it is drawn from.
class ImageEffect : public CameraEffect {
public:
    static void describe(Describe& d);
    ImageEffect() { amount = 1; } // on or off
    float resolution = 1;         // share of its usual size that the camera's image needs while this is on
    virtual bool needsDepth() const { return false; }
    virtual void onImage(ImagePass& pass) = 0; // its last draw goes to null
    // All that its result depends on beside the image. None: it may always look different, and the window never rests.
    virtual std::vector<float> settings() const { return {}; }

protected:
    // A new one when the component comes up; null, with an error in the log, when there is no such shader.
    static std::shared_ptr<Material> materialOf(const char* shader);
    // For shaders that read the depth: half the visible width and height at a distance of 1, nearest and farthest distance.
    static Vec4 lensOf(const Camera& camera);
};

// Blurs what lies beyond the focus, or everything.
class Defocus : public ImageEffect {
public:
    static void describe(Describe& d);
    enum Pass { Gaussian, Compose, GetZ };
    std::shared_ptr<Material> Material_Defocus;
    int ScreenX = 1280, ScreenY = 720; // of the image
    int Iterations = 4;
    int Downsampling = 4;  // the blurred image is so many times smaller
    float _EdgeSpread = 1; // how soft the border of the focus is
    float _Blur = 1;       // how wide the blur
    float sharpUntil = 12; // m; 0: nothing is sharp, which costs least

    void onEnabled() override;
    bool needsDepth() const override { return sharpUntil > 0; }
    void onImage(ImagePass& pass) override;
    std::vector<float> settings() const override;

private:
    ImagePass::Image blurred(ImagePass& pass, ImagePass::Image image, float spread, Vec2 stretch);
};
