/*
 * Scalar, vector and rotation helpers, keyframe curves and random numbers. Angles go in and out as
 * degrees and become radians only inside. The angle differences build on repeat, the rotations on
 * normalized, and both forms of smoothDamp on one spring. Nothing is kept between calls but the
 * random engine; a caller of smoothDamp holds the velocity itself and passes it in again each
 * time.
 */
#include "engine/Maths.h"

#include <algorithm>
#include <random>

#include <glm/gtc/matrix_transform.hpp>

namespace maths {

float repeat(float v, float length) {
    if (length <= 0) return 0;
    // floor, unlike truncation, also lifts negative values: -90 with length 360 gives -90 + 360 =
    // 270. For a tiny negative v, rounding may yield the length itself.
    float r = v - std::floor(v / length) * length;
    return clamp(r, 0.0f, length);
}

float deltaAngle(float from, float to) {
    // From 350 to 10 the difference -340 wraps to 20; from 10 to 350 it is 340, which becomes -20.
    float d = repeat(to - from, 360.0f);
    return d > 180.0f ? d - 360.0f : d;
}

float lerpAngle(float a, float b, float t) { return a + deltaAngle(a, b) * clamp01(t); }

Quat slerp(Quat a, Quat b, float t) { return glm::normalize(glm::slerp(a, b, clamp01(t))); }

Vec3 slerp(Vec3 a, Vec3 b, float t) {
    t = clamp01(t);
    float la = glm::length(a), lb = glm::length(b);
    if (la < 1e-6f || lb < 1e-6f) return lerp(a, b, t);
    Vec3 na = a / la, nb = b / lb;
    float cosine = clamp(glm::dot(na, nb), -1.0f, 1.0f);
    // sin(theta) is close to 0 here and would be a divisor below.
    if (std::abs(cosine) > 0.99999f) return lerp(a, b, t);
    float theta = std::acos(cosine), s = std::sin(theta);
    return (na * (std::sin((1 - t) * theta) / s) + nb * (std::sin(t * theta) / s)) * (la + (lb - la) * t);
}

float inverseLerp(float a, float b, float v) { return a == b ? 0.0f : clamp01((v - a) / (b - a)); }

float moveTowards(float current, float target, float maxDelta) {
    // Within reach it returns the target itself, so a test for equality holds on arrival: 9
    // towards 10 by 3 gives 10, 2 towards 10 by 3 gives 5.
    return std::abs(target - current) <= maxDelta ? target : current + std::copysign(maxDelta, target - current);
}

Vec3 moveTowards(Vec3 current, Vec3 target, float maxDelta) {
    Vec3 d = target - current;
    float length = glm::length(d);
    return length <= maxDelta || length == 0 ? target : current + d / length * maxDelta;
}

namespace {
// Critically damped spring with a polynomial in place of the exponential.
template <typename T, typename Limit> T damp(T current, T target, T& velocity, float smoothTime, float dt, Limit limit) {
    if (dt <= 0) return current;
    smoothTime = std::max(0.0001f, smoothTime);
    float omega = 2.0f / smoothTime;
    float x = omega * dt;
    // Approximates exp(-x): for x = 1 it gives 1 / 2.715 = 0.3683, against 0.3679.
    float decay = 1.0f / (1.0f + x + 0.48f * x * x + 0.235f * x * x * x);
    T change = limit(current - target);
    // With the distance cut to the limit, the spring pulls towards a nearer goal, which caps the
    // speed.
    T goal = current - change;
    T temp = (velocity + omega * change) * dt;
    velocity = (velocity - omega * temp) * decay;
    return goal + (change + temp) * decay;
}
} // namespace

float smoothDamp(float current, float target, float& velocity, float smoothTime, float dt, float maxSpeed) {
    float limit = maxSpeed * std::max(0.0001f, smoothTime);
    float before = current;
    float result = damp(current, target, velocity, smoothTime, dt, [&](float c) { return clamp(c, -limit, limit); });
    // From 0 to 10 a result of 10.2 gives true == true, from 10 to 0 one of -0.2 gives false ==
    // false; both snap to the target. Without dt > 0, a value resting on its target would lose its
    // velocity in a step of no time.
    if (dt > 0 && (target - before > 0) == (result > target)) { // never overshoots
        result = target;
        velocity = 0;
    }
    return result;
}

Vec3 smoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float dt, float maxSpeed) {
    float limit = maxSpeed * std::max(0.0001f, smoothTime);
    Vec3 before = current;
    Vec3 result = damp(current, target, velocity, smoothTime, dt, [&](Vec3 c) {
        float length = glm::length(c);
        return length > limit ? c / length * limit : c;
    });
    // Positive when the result lies beyond the target, measured along the way from the start to
    // it.
    if (dt > 0 && glm::dot(target - before, result - target) > 0) {
        result = target;
        velocity = Vec3(0);
    }
    return result;
}

Quat angleAxis(float degrees, Vec3 axis) { return glm::angleAxis(degrees * kDegToRad, normalized(axis)); }

Quat euler(Vec3 degrees) {
    Vec3 half = degrees * (kDegToRad * 0.5f);
    Quat pitch(std::cos(half.x), std::sin(half.x), 0, 0);
    Quat yaw(std::cos(half.y), 0, std::sin(half.y), 0);
    Quat roll(std::cos(half.z), 0, 0, std::sin(half.z));
    return yaw * pitch * roll;
}

Vec3 eulerAngles(Quat q) {
    q = glm::normalize(q);
    // Rounding can push the sine just past 1, where asin gives NaN.
    float sinPitch = clamp(2 * (q.w * q.x - q.y * q.z), -1.0f, 1.0f);
    float pitch = std::asin(sinPitch), yaw, roll;
    if (std::abs(sinPitch) > 0.99999f) { // looking straight up or down: all turning counts as yaw
        yaw = 2 * std::atan2(q.y, q.w);
        roll = 0;
    } else {
        yaw = std::atan2(2 * (q.x * q.z + q.w * q.y), 1 - 2 * (q.x * q.x + q.y * q.y));
        roll = std::atan2(2 * (q.x * q.y + q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z));
    }
    auto positive = [](float radians) {
        float degrees = radians * kRadToDeg;
        if (degrees < 0) degrees += 360.0f;
        return degrees >= 360.0f ? 0.0f : degrees;
    };
    return {positive(pitch), positive(yaw), positive(roll)};
}

Vec3 normalized(Vec3 v) {
    float length = glm::length(v);
    return length > 1e-6f ? v / length : Vec3(0);
}

Quat lookRotation(Vec3 forward, Vec3 up) {
    Vec3 z = normalized(forward);
    if (z == Vec3(0)) return Quat(1, 0, 0, 0);
    Vec3 x = normalized(glm::cross(up, z));
    // Here up runs along forward and gives no side axis, so an axis that z is not parallel to
    // takes its place.
    if (x == Vec3(0)) x = normalized(glm::cross(std::abs(z.y) > 0.9f ? kForward : kUp, z));
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

float angle(Vec3 a, Vec3 b) {
    float product = glm::length(a) * glm::length(b);
    return product < 1e-9f ? 0.0f : std::acos(clamp(glm::dot(a, b) / product, -1.0f, 1.0f)) * kRadToDeg;
}

Vec3 project(Vec3 v, Vec3 onto) {
    float square = glm::dot(onto, onto);
    return square < 1e-12f ? Vec3(0) : onto * (glm::dot(v, onto) / square);
}

Vec3 projectOnPlane(Vec3 v, Vec3 normal) { return v - project(v, normal); }

} // namespace maths

float Curve::at(float t) const {
    if (keys.empty()) return 0;
    // Keys must be in order of time. These two exits leave t strictly inside, so that next has a
    // key before it and span is above 0.
    if (t <= keys.front().time) return keys.front().value;
    if (t >= keys.back().time) return keys.back().value;
    auto next = std::upper_bound(keys.begin(), keys.end(), t, [](float value, const Key& k) { return value < k.time; });
    const Key &a = *(next - 1), &b = *next;
    float span = b.time - a.time;
    float s = (t - a.time) / span, s2 = s * s, s3 = s2 * s;
    return (2 * s3 - 3 * s2 + 1) * a.value + (s3 - 2 * s2 + s) * span * a.outTangent + (3 * s2 - 2 * s3) * b.value +
           (s3 - s2) * span * b.inTangent;
}

Curve Curve::line(float from, float to) { return {{{0, from, to - from, to - from}, {1, to, to - from, to - from}}}; }

namespace rng {
namespace {
std::mt19937_64& source() {
    static std::mt19937_64 engine(std::random_device{}());
    return engine;
}
} // namespace

void seed(std::uint64_t value) { source().seed(value); }

// 24 bits: every step is exact in a float, and 1 itself is never reached.
float value() { return static_cast<float>(source()() >> 40) * (1.0f / 16777216.0f); }

// value() stays below 1, yet the sum may round up to b: range(1, 2) can give 2.
float range(float a, float b) { return a + (b - a) * value(); }

int range(int a, int b) {
    if (a >= b) return a;
    // In 64 bits, since b - a may not fit an int: from -2000000000 to 2000000000 it is 4000000000.
    auto span = static_cast<std::uint64_t>(static_cast<std::int64_t>(b) - a);
    return static_cast<int>(a + static_cast<std::int64_t>(source()() % span));
}
} // namespace rng

// Spare: nothing in the game calls these.

Quat maths::fromTo(Vec3 from, Vec3 to) {
    Vec3 a = normalized(from), b = normalized(to);
    float d = glm::dot(a, b);
    if (d > 0.999999f || a == Vec3(0) || b == Vec3(0)) return Quat(1, 0, 0, 0);
    if (d < -0.999999f) return angleAxis(180, glm::cross(a, std::abs(a.x) < 0.9f ? kRight : kUp));
    Vec3 c = glm::cross(a, b);
    // 1 + cos and sin stand in the same ratio as the cosine and sine of the half angle, so
    // normalizing is all that is left to do.
    return glm::normalize(Quat(1 + d, c.x, c.y, c.z));
}

float maths::signedAngle(Vec3 a, Vec3 b, Vec3 axis) {
    float unsignedAngle = angle(a, b);
    return glm::dot(axis, glm::cross(a, b)) < 0 ? -unsignedAngle : unsignedAngle;
}

Curve Curve::constant(float value) { return {{{0, value, 0, 0}}}; }
