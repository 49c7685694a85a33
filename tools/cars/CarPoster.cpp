/*
 * Bakes a picture of a car on a road at dusk. The car is first rendered on its own, then each
 * pixel sends one ray into a scene made of formulas: sky, mountains and road, with the car's baked
 * shadow on it. The car is laid over that by its alpha, and the glow of its lamps is added last.
 * Car, rays and lamps share one View, or they would not line up.
 */
#include "CarPoster.h"

#include <algorithm>
#include <cmath>

#include "CarPicture.h"
#include "CarWheel.h"

namespace {

using Light = Vec3; // as on screen

// It stands behind the car, where z is negative, and about 2 degrees above the horizon. It has
// length 1 because sky uses it in a dot product.
const Vec3 kSun = maths::normalized(Vec3(-0.22f, 0.035f, -1));

// Goes from 0 at `from` to 1 at `to`, level at both ends. The two must differ, as their distance
// is a divisor.
float soft(float from, float to, float x) {
    x = maths::clamp01((x - from) / (to - from));
    return x * x * (3 - 2 * x);
}

// Expects a direction of length 1. The two powers make a wide glow and a small disc: 2 degrees
// from the sun the first is still 0.98, the second only 0.22.
Light sky(Vec3 way) {
    const float up = std::max(way.y, 0.0f), toSun = std::max(0.0f, glm::dot(way, kSun));
    Light light = glm::mix(Light(0.93f, 0.42f, 0.24f), Light(0.36f, 0.20f, 0.38f), soft(0, 0.16f, up));
    light = glm::mix(light, Light(0.06f, 0.08f, 0.19f), soft(0.08f, 0.42f, up));
    return light + Light(0.5f, 0.3f, 0.1f) * std::pow(toSun, 40.0f) + Light(1, 0.8f, 0.5f) * std::pow(toSun, 2500.0f);
}

// Table mountains along the horizon: how high they stand in this direction.
float mountains(float turn) {
    // `turn` is in radians, 0 towards negative z, and the result is compared with the y of a
    // direction. Each table is flat for 72% of its half width and then falls off: the first stands
    // 0.06 high around -0.62 and is gone 0.14 away from there.
    float high = 0.012f + 0.006f * std::sin(turn * 9);
    for (auto [at, half, top] : {std::tuple{-0.62f, 0.14f, 0.10f},
                                 {-0.30f, 0.07f, 0.065f},
                                 {0.20f, 0.10f, 0.085f},
                                 {0.48f, 0.16f, 0.12f},
                                 {0.86f, 0.12f, 0.075f},
                                 {-0.98f, 0.16f, 0.12f}})
        high = std::max(high, 0.6f * top * (1 - soft(half * 0.72f, half, std::abs(turn - at))));
    return high;
}

Light road(Vec3 p, float far, const CarPlan& plan, const CarPicture& shadow) {
    constexpr float kLane = 3.7f, kEdge = 5.6f; // the car drives in the middle of its lane, right of the double line
    // `across` is counted from the double line, which puts the car at -1.85. Line edges blur with
    // distance, by 0.07 m at 50 m, or thin lines would break up into jagged steps.
    const float across = -p.x - kLane / 2, wide = 0.012f * far / 10 + 0.01f;
    auto line = [&](float at, float half) { return 1 - soft(half, half + wide, std::abs(across - at)); };
    Light light(0.105f, 0.10f, 0.145f);
    const float grain = std::sin(p.x * 91.7f + std::sin(p.z * 57.3f) * 3) * std::sin(p.z * 83.1f);
    // The grain fades with distance too: at 20 m a quarter of it is left.
    light *= 1 + 0.07f * grain / (1 + far * 0.15f);
    light = glm::mix(light, Light(0.85f, 0.52f, 0.12f), 0.9f * std::max(line(-0.16f, 0.06f), line(0.16f, 0.06f)));
    light = glm::mix(light, Light(0.62f, 0.6f, 0.66f), 0.8f * std::max(line(kEdge, 0.07f), line(-kEdge, 0.07f)));
    light = glm::mix(light, Light(0.17f, 0.095f, 0.115f), soft(kEdge + 0.5f, kEdge + 0.8f, std::abs(across)));
    // Its own lamps light the road ahead.
    const float ahead = p.z - plan.length / 2;
    if (ahead > 0)
        light += Light(0.5f, 0.46f, 0.36f) *
                 (soft(0, 0.8f, ahead) * std::exp(-ahead * 0.35f) * std::exp(-p.x * p.x / (0.8f + ahead * 0.6f)));
    // The 0.7 is twice the margin that bakePoster hands to carPictures::shadow; change both
    // together. z is subtracted because the front of the car is the picture's upper edge.
    const Vec2 at(p.x / (plan.width + 0.7f) + 0.5f, 0.5f - p.z / (plan.length + 0.7f));
    if (at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1) {
        const auto x = static_cast<std::size_t>(at.x * static_cast<float>(shadow.width)),
                   y = static_cast<std::size_t>(at.y * static_cast<float>(shadow.height));
        // Only the alpha counts; the darkest shadow leaves 8% of the light.
        light *= 1 - 0.92f * static_cast<float>(shadow.rgba[(y * static_cast<std::size_t>(shadow.width) + x) * 4 + 3]) / 255;
    }
    return light;
}

void bakePoster(const Description& poster, BakeOutput& out) {
    auto read = [&](const std::string& path) { return Description::read(out.dependsOn(path), "data/" + path); };
    const Description car = read("Cars/" + poster.text("car") + ".json");
    const CarPlan plan = CarPlan::read(car, read("CarStyles/" + car.text("style") + ".json"));
    const shapes::Surface whole =
        CarModel::build(plan, CarWheel::read(read("CarWheels/" + car.text("rim") + ".json")), CarPlan::Detail::Show).assembled();
    const Vec2 size = poster.vec2("size");
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    if (width < 1 || height < 1 || width > 2048 || height > 2048) poster.fail("size", "must be within 1 and 2048");
    const carPictures::View view(poster.vec3("eye"), poster.vec3("target"), poster.numberIn("zoom", 0.2f, 10));
    CarPicture picture = carPictures::from(view, whole, plan, width, height);
    const CarPicture shadow = carPictures::shadow(whole, plan, 0.35f);

    std::vector<Vec2> lamps;
    Vec3 sum(0);
    float count = 0;
    // Averages the first corners of lamp triangles on one side, low and in the front half. The
    // other lamp is its mirror image in x.
    for (const auto& t : whole.triangles)
        if (const Vec3 p = whole.vertices[t.corners[0]].position;
            t.tag == carMaterials::Light && p.x > 0.2f && p.z > 0 && p.y < 1)
            sum += p, ++count;
    // Without any lamp triangle the list stays empty, which also avoids dividing by 0.
    for (float side : {-1.0f, 1.0f})
        if (count > 0) lamps.push_back(view.onPicture(sum / count * Vec3(side, 1, 1), width, height));

    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Vec2 pixel(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            const Vec3 way = view.way(pixel, width, height);
            const float turn = std::atan2(way.x, -way.z);
            Light light = sky(way);
            // The sky just above the horizon in the same direction; mountains and distant road
            // fade towards it.
            const Light haze = sky(maths::normalized(Vec3(way.x, 0.01f, way.z)));
            if (way.y < mountains(turn)) light = glm::mix(haze, Light(0.20f, 0.10f, 0.19f), 0.72f);
            if (way.y < 0) {
                // Where the ray meets the ground at y = 0: from 1.2 m up, a y of -0.1 gives 12 m.
                // The condition above keeps the divisor from being 0.
                const float far = -view.eye.y / way.y;
                light = road(view.eye + way * far, far, plan, shadow);
                // The mirrored sky weighs 0.32 at a y of -0.02 but only 0.02 at -0.2.
                light += sky(way * Vec3(1, -1, 1)) * (0.42f * std::pow(1 + way.y, 14.0f)); // it shines at flat angles
                light = glm::mix(light, haze * 0.62f, 1 - std::exp(-far * 0.006f));
            }
            std::uint8_t* p = &picture.rgba[static_cast<std::size_t>(y * width + x) * 4];
            const float cover = static_cast<float>(p[3]) / 255;
            const Light body = Light(p[0], p[1], p[2]) / 255.0f * Light(0.86f, 0.76f, 0.80f);
            light = glm::mix(light, body, cover);
            for (Vec2 lamp : lamps) {
                // As a share of the width, so the glow looks alike at every picture size.
                const float away = glm::distance(lamp, pixel) / static_cast<float>(width);
                light += Light(1, 0.93f, 0.78f) * (0.85f * std::exp(-away * 130) + 0.22f * std::exp(-away * 26));
            }
            // The added lights can exceed 1, so they are clamped before rounding. The car's alpha
            // in p[3] was read above and can now be overwritten.
            for (int c = 0; c < 3; ++c) p[c] = static_cast<std::uint8_t>(maths::clamp01(light[c]) * 255 + 0.5f);
            p[3] = 255;
        }
    }
    out.image("Posters/" + poster.name() + ".png", width, height, picture.rgba);
}

} // namespace

BakeKind posterKind() { return {"poster", "Posters", ".json", bakePoster}; }
