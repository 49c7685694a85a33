#pragma once
// The scene's light as the world's shaders get it: sun, lamps, headlights, haze, and the sun's shadows.

#include <vector>

#include "engine/desktop/GlContext.h"
#include "engine/graphics/Renderer.h"

namespace gl {

// As in data/Shaders/engine/frame.glsl.
struct Frame {
    Mat4 viewProjection, sunView;
    Vec4 eyeTime, sunDirection, sunColor, ambientSky, ambientEquator, ambientGround, haze, settings, daylight, beamPlace, beamWay,
        beamColor;
};

struct Lamp {
    Vec4 place, color, direction;
    Vec3 position;
    float range, strength;
};

const Environment& environment(); // the scene's, or a plain one

class Lighting {
public:
    explicit Lighting(Context& context);
    void collect(); // once a frame
    void drawShadowMap(const CameraView& view);
    void lookFrom(const Camera& camera); // hands all to the shaders

    const Light* sun = nullptr; // until the frame ends
    std::vector<Lamp> lamps;
    bool shadowsOn = false;
    const Frame& frame() const { return frame_; }
    bool beamOn() const { return frame_.beamColor.a > 0; }

private:
    void makeShadowMap();

    Context& context_;
    Frame frame_{};
    GLuint buffer_ = 0, shadowTexture_ = 0, shadowTarget_ = 0;
};

} // namespace gl
