/*
 * Draws car meshes into small pictures on the processor, without a graphics card. `View` projects
 * places onto the picture, `fill` finds the pixels of a triangle, and `Studio` lights them into a
 * buffer three times as fine each way, which `develop` turns into screen colours with
 * transparency. A `Studio` wants `fit` before the first `draw`, solid surfaces before glass, and
 * `develop` at the end. The shadow skips camera and light: it uses `fill` from straight above and
 * blurs the result.
 */
#include "CarPicture.h"

#include <algorithm>

using namespace shapes;
using namespace carMaterials;

namespace {

float smoothStep(float a, float b, float x) {
    x = maths::clamp01((x - a) / (b - a));
    return x * x * (3 - 2 * x);
}

// Soft boxes above, a bright horizon, a dark floor.
Vec3 studio(Vec3 way, float smoothness) {
    // Rough surfaces smear the horizon: the blur is 0.02 at smoothness 1 and 0.52 at 0.
    float blur = 0.02f + (1 - smoothness) * 0.5f;
    Vec3 sky = glm::mix(Vec3(0.62f, 0.64f, 0.68f), Vec3(0.10f, 0.13f, 0.20f), smoothStep(0, 0.8f, way.y));
    Vec3 light = glm::mix(Vec3(0.06f), sky, smoothStep(-blur, blur, way.y));
    if (way.y > 0.2f) {
        // The absolute value makes two bright strips, one on either side. The test above keeps the
        // division away from 0.
        float across = std::abs(way.x / way.y);
        light += Vec3(1.1f) * smoothStep(0.25f, 0.32f, across) * (1 - smoothStep(0.75f, 0.9f, across)) * smoothness;
    }
    // Halves the light in a narrow band just above the horizon: at way.y = 0.05 the factor is 0.5,
    // from 0.14 upwards it is 1 again.
    return light * (1 - 0.5f * smoothStep(-0.02f, 0.02f, way.y) * (1 - smoothStep(0.08f, 0.14f, way.y)));
}

struct Pixel {
    Vec3 color{0};
    float cover = 0, distance = 1e9f;
};

// Calls `draw(pixel index, weights of the corners)` for every pixel inside; corners in pixels.
template <typename Draw> void fill(const std::array<Vec2, 3>& p, int width, int height, Draw draw) {
    // Twice the signed area. Dividing by it below makes the weights positive inside for either
    // winding, so callers sort out back faces themselves.
    float area = (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[1].y - p[0].y) * (p[2].x - p[0].x);
    if (std::abs(area) < 1e-9f) return;
    auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x});
    auto [low, high] = std::minmax({p[0].y, p[1].y, p[2].y});
    int x0 = std::max(0, static_cast<int>(std::floor(left))), x1 = std::min(width - 1, static_cast<int>(std::ceil(right)));
    int y0 = std::max(0, static_cast<int>(std::floor(low))), y1 = std::min(height - 1, static_cast<int>(std::ceil(high)));
    for (int y = y0; y <= y1; ++y) {
        for (int x = x0; x <= x1; ++x) {
            Vec2 q(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            float a = ((p[1].x - q.x) * (p[2].y - q.y) - (p[1].y - q.y) * (p[2].x - q.x)) / area;
            float b = ((p[2].x - q.x) * (p[0].y - q.y) - (p[2].y - q.y) * (p[0].x - q.x)) / area;
            float c = 1 - a - b;
            // The small tolerance keeps neighbouring triangles from leaving gaps along a shared
            // edge; a pixel on that edge may be drawn twice.
            if (a >= -1e-4f && b >= -1e-4f && c >= -1e-4f) draw(static_cast<std::size_t>(y * width + x), a, b, c);
        }
    }
}

std::uint8_t byte(float v) { return static_cast<std::uint8_t>(maths::clamp01(v) * 255 + 0.5f); }

} // namespace

// The view must not point straight up or down, where the cross product with `kUp` has no
// direction. `right` needs `forward` and `up` needs both, so the class has to declare them in this
// order.
carPictures::View::View(Vec3 from, Vec3 target, float lens)
    : eye(from), forward(maths::normalized(target - from)), right(maths::normalized(glm::cross(kUp, forward))),
      up(glm::cross(forward, right)), zoom(lens) {}

// Perspective by dividing by depth; the place has to lie in front of the eye. At width 400 and
// zoom 2.45, a point 1 to the right at depth 10 lands 98 pixels right of the middle.
Vec2 carPictures::View::onPicture(Vec3 place, int width, int height) const {
    const Vec3 way = place - eye;
    const float scale = static_cast<float>(width) * zoom / glm::dot(way, forward);
    return {static_cast<float>(width) / 2 + glm::dot(way, right) * scale,
            static_cast<float>(height) / 2 - glm::dot(way, up) * scale};
}

// The inverse of `onPicture`: 98 pixels aside at the same width and zoom give 98 / 980 = 0.1 to
// the right for 1 forward.
Vec3 carPictures::View::way(Vec2 pixel, int width, int height) const {
    const Vec2 aside = (pixel - Vec2(width, height) / 2.0f) / (static_cast<float>(width) * zoom);
    return maths::normalized(forward + right * aside.x - up * aside.y);
}

namespace {

// A studio with its camera. Things are drawn in any order but glass, which comes last.
class Studio {
public:
    Studio(const carPictures::View& view, int width, int height)
        : width_(width * kSamples), height_(height * kSamples), pixels_(static_cast<std::size_t>(width_ * height_)), view_(view) {
    }

    // Fills the picture with these points; `room` is the share that stays empty.
    void fit(const std::vector<Vec3>& points, float room) {
        Vec2 low(1e9f), high(-1e9f);
        for (Vec3 point : points) {
            const Vec2 at = view_.onPicture(point, width_, height_);
            low = glm::min(low, at);
            high = glm::max(high, at);
        }
        const Vec2 size(width_, height_);
        const float larger = (1 - room) * std::min(size.x / (high.x - low.x), size.y / (high.y - low.y));
        // Zooming spreads the points from the picture's middle, so the shift has to grow by the
        // same factor. Only the studio's own copy of the view changes.
        view_.zoom *= larger;
        shift_ = (size - low - high) * 0.5f * larger;
    }

    void draw(const Surface& car, Color paint, bool seeThrough, float strength = 1);
    CarPicture develop() const;

private:
    static constexpr int kSamples = 3; // along each side of a pixel
    int width_, height_;
    std::vector<Pixel> pixels_;
    carPictures::View view_;
    Vec2 shift_{0}; // of the picture, pixels
};

void Studio::draw(const Surface& car, Color paint, bool seeThrough, float strength) {
    const Vec3 lamp = maths::normalized(Vec3(0.35f, 0.8f, 0.6f));
    const Vec3 eye = view_.eye;
    for (const auto& t : car.triangles) {
        // One call draws either glass or everything else, so a whole picture takes two calls,
        // glass last.
        if ((t.tag == Glass) != seeThrough) continue;
        std::array<const Surface::Vertex*, 3> v;
        std::array<Vec2, 3> p;
        std::array<float, 3> far;
        for (std::size_t i = 0; i < 3; ++i) {
            v[i] = &car.vertices[t.corners[i]];
            far[i] = glm::dot(v[i]->position - eye, view_.forward);
            p[i] = view_.onPicture(v[i]->position, width_, height_) + shift_;
        }
        Vec3 face = glm::cross(v[1]->position - v[0]->position, v[2]->position - v[0]->position);
        // Skips triangles that turn their back to the eye.
        if (glm::dot(face, eye - v[0]->position) <= 0) continue;
        Look look = lookOf(t.tag, paint);
        // Light is added up in linear values, so the screen colour is converted here and back
        // again in `develop`.
        Vec3 base = glm::pow(Vec3(look.color), Vec3(2.2f));
        fill(p, width_, height_, [&](std::size_t i, float a, float b, float c) {
            float distance = a * far[0] + b * far[1] + c * far[2];
            // At equal depth, what was drawn first stays.
            if (distance >= pixels_[i].distance) return;
            Vec3 n = maths::normalized(v[0]->normal * a + v[1]->normal * b + v[2]->normal * c);
            Vec3 at = v[0]->position * a + v[1]->position * b + v[2]->position * c, toEye = maths::normalized(eye - at);
            float facing = std::max(0.0f, glm::dot(n, toEye));
            Vec3 around = glm::mix(Vec3(0.12f), Vec3(0.55f, 0.58f, 0.64f), n.y * 0.5f + 0.5f);
            Vec3 light =
                base * (1 - look.metallic) * (around + Vec3(1.2f) * std::max(0.0f, glm::dot(n, lamp))) + base * look.glow * 2.0f;
            // Reflection grows towards glancing angles: at smoothness 1 it is 0.05 seen head on
            // and 0.85 edge on. Metals reflect in their own colour instead.
            float edge = 0.05f * look.smoothness + 0.8f * look.smoothness * std::pow(1 - facing, 5.0f);
            Vec3 mirror = glm::mix(Vec3(edge), base, look.metallic);
            light += studio(2 * glm::dot(n, toEye) * n - toEye, look.smoothness) * mirror;
            // Glass covers 0.65 head on and becomes opaque where it is seen at a flat angle.
            float alpha = seeThrough ? std::min(1.0f, 0.6f + edge) : 1;
            pixels_[i].color = glm::mix(pixels_[i].color, light * strength, alpha);
            pixels_[i].cover = std::max(pixels_[i].cover, alpha);
            // Glass leaves the depth alone, so that panes behind one another all blend in, in the
            // order of their triangles.
            if (!seeThrough) pixels_[i].distance = distance;
        });
    }
}

CarPicture Studio::develop() const {
    CarPicture picture{width_ / kSamples, height_ / kSamples, {}};
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            Vec3 color(0);
            float cover = 0;
            for (int k = 0; k < kSamples * kSamples; ++k) {
                const Pixel& pixel =
                    pixels_[static_cast<std::size_t>((y * kSamples + k / kSamples) * width_ + x * kSamples + k % kSamples)];
                Vec3 c = pixel.color;
                c = glm::clamp(c * (2.51f * c + 0.03f) / (c * (2.43f * c + 0.59f) + 0.14f), Vec3(0), Vec3(1)); // film curve
                // Weighting by cover keeps empty samples from darkening the rim. With 3 of 9
                // samples solid, the pixel keeps their full colour and gets alpha 85.
                color += c * pixel.cover;
                cover += pixel.cover;
            }
            if (cover > 0) color /= cover;
            color = glm::pow(color, Vec3(1 / 2.2f));
            picture.rgba.insert(picture.rgba.end(),
                                {byte(color.r), byte(color.g), byte(color.b), byte(cover / (kSamples * kSamples))});
        }
    }
    return picture;
}

} // namespace

CarPicture carPictures::portrait(const Surface& car, const CarPlan& plan, int width, int height) {
    // Distance follows size, so large and small cars fill the picture alike. A low car counts by
    // its length, a tall one by its height: 4.5 long and 1.5 high gives 4.5, as 1.5 * 2.2 is only
    // 3.3.
    const float size = std::max(plan.length, plan.height * 2.2f);
    const Vec3 target(0, plan.height * 0.46f, 0);
    return from(View(target + maths::normalized(Vec3(0.66f, 0.24f, 0.80f)) * size * 2.6f, target, 2.45f), car, plan, width,
                height);
}

CarPicture carPictures::from(const View& view, const Surface& car, const CarPlan& plan, int width, int height) {
    Studio studio(view, width, height);
    for (bool seeThrough : {false, true}) studio.draw(car, plan.paint, seeThrough);
    return studio.develop();
}

CarPicture carPictures::part(const Surface& car, const Surface& part, Box place, Vec3 from, int width, int height) {
    const Vec3 middle = (place.low + place.high) * 0.5f;
    // The zoom of 1 is just a start; `fit` replaces it.
    Studio studio(View(middle + maths::normalized(from) * 9.0f, middle, 1), width, height);
    std::vector<Vec3> corners;
    // The three lowest bits of i choose low or high on each axis, which gives the eight corners.
    for (int i = 0; i < 8; ++i)
        corners.emplace_back(i & 1 ? place.low.x : place.high.x, i & 2 ? place.low.y : place.high.y,
                             i & 4 ? place.low.z : place.high.z);
    studio.fit(corners, 0.06f);
    constexpr Color kQuiet(0.30f, 0.36f, 0.50f, 1), kLoud(0.95f, 0.42f, 0.12f, 1);
    // Both surfaces take part in each pass: solids of the car drawn after glass of the part would
    // paint over it.
    for (bool seeThrough : {false, true}) {
        studio.draw(car, kQuiet, seeThrough, 0.55f);
        studio.draw(part, kLoud, seeThrough, 1.25f);
    }
    return studio.develop();
}

CarPicture carPictures::shadow(const Surface& car, const CarPlan& plan, float margin) {
    constexpr int kWidth = 96, kHeight = 192;
    // Lengthwise the car is centred by its bounds; across, its middle has to be at x = 0.
    float across = plan.width + 2 * margin, along = plan.length + 2 * margin, middle = (car.maximum().z + car.minimum().z) / 2;
    std::vector<float> dark(kWidth * kHeight);
    for (const auto& t : car.triangles) {
        std::array<Vec2, 3> p;
        float height = 0;
        for (std::size_t i = 0; i < 3; ++i) {
            Vec3 v = car.vertices[t.corners[i]].position;
            p[i] = Vec2((v.x / across + 0.5f) * kWidth, (0.5f - (v.z - middle) / along) * kHeight);
            height += v.y / 3;
        }
        // What hangs low darkens more.
        float weight = maths::clamp01(1.05f - height * 0.35f);
        fill(p, kWidth, kHeight, [&](std::size_t i, float, float, float) { dark[i] = std::max(dark[i], weight); });
    }
    // A quarter of the margin in pixels, so that three passes stay within the margin across: width
    // 1.5 and margin 0.5 give 19 pixels of margin, a reach of 4 and a spread of 12.
    int reach = std::max(1, static_cast<int>(margin / across * kWidth * 0.25f));
    for (int pass = 0; pass < 3; ++pass) {
        for (bool upright : {false, true}) {
            // A second buffer, because neighbours still need the values from before this pass.
            std::vector<float> soft(dark.size());
            for (int y = 0; y < kHeight; ++y)
                for (int x = 0; x < kWidth; ++x) {
                    float sum = 0;
                    for (int k = -reach; k <= reach; ++k) {
                        int sx = upright ? x : x + k, sy = upright ? y + k : y;
                        if (sx >= 0 && sy >= 0 && sx < kWidth && sy < kHeight)
                            sum += dark[static_cast<std::size_t>(sy * kWidth + sx)];
                    }
                    // Dividing by the full span even at the border counts what lies outside as
                    // empty, so the shadow fades out there.
                    soft[static_cast<std::size_t>(y * kWidth + x)] = sum / static_cast<float>(2 * reach + 1);
                }
            dark = soft;
        }
    }
    CarPicture picture{kWidth, kHeight, {}};
    // The factor makes up for what the blur took: from about 0.83 upwards the shadow is fully
    // opaque.
    for (float d : dark) picture.rgba.insert(picture.rgba.end(), {0, 0, 0, byte(d * 1.2f)});
    return picture;
}
