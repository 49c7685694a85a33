#pragma once
// Vectors, rotations and the small numeric helpers of the game.
// The frame is left-handed: x right, y up, z forward. Plain formulas hold: yaw +90 turns +z to +x,
// positive pitch is nose down. Only the renderer mirrors anything.

#include <cmath>
#include <cstdint>
#include <vector>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat; // constructor order w, x, y, z
using Mat4 = glm::mat4;
using Color = glm::vec4; // r, g, b, a in 0..1

constexpr float kPi = 3.14159265358979f;
constexpr float kDegToRad = kPi / 180.0f;
constexpr float kRadToDeg = 180.0f / kPi;

inline constexpr Vec3 kUp{0, 1, 0};
inline constexpr Vec3 kForward{0, 0, 1};
inline constexpr Vec3 kRight{1, 0, 0};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0; // x, y: lower left corner
    bool contains(Vec2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    Vec2 center() const { return {x + width * 0.5f, y + height * 0.5f}; }
};

struct Ray {
    Vec3 origin{0}, direction{0, 0, 1}; // direction of length 1
};

namespace maths {

// Tests the lower bound first, so that crossed bounds give `lo`.
inline float clamp(float v, float lo, float hi) { return v < lo ? lo : v > hi ? hi : v; }
inline int clamp(int v, int lo, int hi) { return v < lo ? lo : v > hi ? hi : v; }
inline float clamp01(float v) { return clamp(v, 0.0f, 1.0f); }

// Interpolations clamp their factor to 0..1.
inline float lerp(float a, float b, float t) { return a + (b - a) * clamp01(t); }
inline Vec3 lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * clamp01(t); }
inline Vec4 lerp(Vec4 a, Vec4 b, float t) { return a + (b - a) * clamp01(t); }
float lerpAngle(float a, float b, float t); // degrees, the short way round
Quat slerp(Quat a, Quat b, float t);
Vec3 slerp(Vec3 a, Vec3 b, float t);          // falls back to lerp for zero or parallel vectors
float inverseLerp(float a, float b, float v); // 0 when a == b

float moveTowards(float current, float target, float maxDelta);
Vec3 moveTowards(Vec3 current, Vec3 target, float maxDelta);
float deltaAngle(float from, float to); // shortest way in degrees, -180..180
float repeat(float v, float length);    // wraps into 0..length, also for negative v

// Critically damped follow; `velocity` is kept by the caller. Returns `current` when dt <= 0.
float smoothDamp(float current, float target, float& velocity, float smoothTime, float dt, float maxSpeed = 1e30f);
Vec3 smoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float dt, float maxSpeed = 1e30f);

// Degrees: x pitch, y yaw, z roll; roll is applied first, then pitch, then yaw.
Quat euler(Vec3 degrees);
inline Quat euler(float x, float y, float z) { return euler(Vec3(x, y, z)); }
Vec3 eulerAngles(Quat q); // each in 0..360
Quat angleAxis(float degrees, Vec3 axis);
Quat lookRotation(Vec3 forward, Vec3 up = kUp); // identity for a zero vector
float angle(Vec3 a, Vec3 b);                    // degrees, 0..180; 0 when one is zero
Vec3 normalized(Vec3 v);                        // zero stays zero
Vec3 project(Vec3 v, Vec3 onto);
Vec3 projectOnPlane(Vec3 v, Vec3 normal);

// Whole numbers from floats: values out of range give the nearest possible one, NaN gives 0.
inline int truncToInt(double v) {
    if (v >= 2147483647.0) return 2147483647;
    if (v <= -2147483648.0) return -2147483647 - 1;
    return v == v ? static_cast<int>(v) : 0;
}
inline float roundToEven(float v) { return std::nearbyint(v); }
inline int roundToInt(float v) { return truncToInt(roundToEven(v)); } // ties to even

// Spare: nothing in the game calls these.
Quat fromTo(Vec3 from, Vec3 to);
float signedAngle(Vec3 a, Vec3 b, Vec3 axis);

} // namespace maths

// Keyframe curve, Hermite between keys; input is clamped to the first and last key.
struct Curve {
    struct Key {
        float time = 0, value = 0, inTangent = 0, outTangent = 0;
    };
    std::vector<Key> keys;
    float at(float t) const;                 // 0 without keys
    static Curve line(float from, float to); // over 0..1

    // Spare: nothing in the game calls these.
    static Curve constant(float value);
};

// The one shared random source. Integers come from [a, b); a >= b gives a.
namespace rng {
void seed(std::uint64_t value);
int range(int a, int b);
float range(float a, float b);
float value(); // 0..1
} // namespace rng
