/*
 * Draws triangles into a picture without a graphics card. renderTrack() first fills an enlarged
 * canvas with the sky, one ray per pixel, then cuts each triangle at the near plane, projects it
 * and keeps the nearest surface per pixel. Surfaces get their paint, texture, daylight and haze
 * right there, and blocks of samples are finally averaged into pixels. Since depth decides, the
 * order of the meshes matters only where distances are equal.
 */
#include "TrackPicture.h"

#include <algorithm>

// `d` must have length 1, since its y and its dot product with `toSun` are used as sine and
// cosine.
Vec3 TrackSky::at(Vec3 d) const {
    float height = std::max(d.y, 0.0f), near = std::max(glm::dot(d, toSun), 0.0f);
    // Starts at the horizon colour and nears the top colour quickly: at a height of 0.2 already 47
    // percent of it, straight up 96.
    Vec3 color = glm::mix(horizon, top, 1 - std::exp(-3.2f * height)), glow = sun * sunSize;
    color += glow * (std::pow(near, 6.0f) * 0.12f + std::pow(near, 40.0f) * 0.25f + std::pow(near, 400.0f) * 0.5f);
    // The disc itself, full within about 2 degrees of its centre and gone at 2.8.
    color += sun * glm::smoothstep(0.9988f, 0.9994f, near) * std::min(sunSize, 1.0f);
    // The edges run downwards: the share is 0 at the horizon and 1 from d.y = -0.08, where 85
    // percent ground colour covers sky and glow.
    return glm::clamp(glm::mix(color, glm::mix(horizon, ground, 0.85f), glm::smoothstep(0.0f, -0.08f, d.y)), Vec3(0), Vec3(1));
}

namespace {

// Metres before the camera. Cutting here keeps 1 / z finite and positive in `fill`.
constexpr float kNear = 0.2f;

struct Corner {
    Vec3 view; // x right, y up, z forward
    Color color;
    Vec2 uv;
};

// Takes a single texel without blending and ignores its alpha. The clamps hold uvs outside 0 to 1
// at the border, so textures don't repeat.
Vec3 sampleTexture(const TrackPicture& t, Vec2 uv) {
    float x = maths::clamp(uv.x * static_cast<float>(t.width) - 0.5f, 0.0f, static_cast<float>(t.width - 1));
    float y = maths::clamp((1 - uv.y) * static_cast<float>(t.height) - 0.5f, 0.0f, static_cast<float>(t.height - 1));
    const std::uint8_t* p =
        &t.rgba[(static_cast<std::size_t>(y) * static_cast<std::size_t>(t.width) + static_cast<std::size_t>(x)) * 4];
    return Vec3(p[0], p[1], p[2]) / 255.0f;
}

} // namespace

TrackPicture renderTrack(const std::vector<TrackPictureMesh>& meshes, const TrackSky& sky, const TrackCamera& camera, int width,
                         int height, int samples) {
    int w = width * samples, h = height * samples;
    std::vector<Vec3> colors(static_cast<std::size_t>(w * h));
    // 0 stands for infinitely far, so any surface beats the sky.
    std::vector<float> depths(static_cast<std::size_t>(w * h), 0); // 1 / distance
    // The view must not be parallel to kUp, or the cross product has no length to normalize.
    Vec3 forward = glm::normalize(camera.target - camera.position), right = glm::normalize(glm::cross(kUp, forward));
    Vec3 up = glm::cross(forward, right);
    // Pixels that one metre covers at a distance of one metre: 1440 rows and 55 degrees give about
    // 1383.
    float focus = static_cast<float>(h) * 0.5f / std::tan(camera.fieldOfView * kDegToRad * 0.5f);
    float cx = static_cast<float>(w) * 0.5f, cy = static_cast<float>(h) * 0.5f;

    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            Vec3 d = forward * focus + right * (static_cast<float>(x) + 0.5f - cx) - up * (static_cast<float>(y) + 0.5f - cy);
            colors[static_cast<std::size_t>(y * w + x)] = sky.at(glm::normalize(d));
        }

    auto fill = [&](const Corner& a, const Corner& b, const Corner& c, const TrackPictureMesh& source) {
        float z0 = 1 / a.view.z, z1 = 1 / b.view.z, z2 = 1 / c.view.z;
        Vec2 p0{cx + a.view.x * z0 * focus, cy - a.view.y * z0 * focus};
        Vec2 p1{cx + b.view.x * z1 * focus, cy - b.view.y * z1 * focus};
        Vec2 p2{cx + c.view.x * z2 * focus, cy - c.view.y * z2 * focus};
        float area = (p1.x - p0.x) * (p2.y - p0.y) - (p1.y - p0.y) * (p2.x - p0.x);
        // Twice the signed area, positive for corners that run clockwise on the screen. Slivers
        // near 0 go too, which keeps `scale` finite.
        if (area <= 1e-6f) return; // from behind
        int left = std::max(0, static_cast<int>(std::floor(std::min({p0.x, p1.x, p2.x}))));
        int last = std::min(w - 1, static_cast<int>(std::ceil(std::max({p0.x, p1.x, p2.x}))));
        int top = std::max(0, static_cast<int>(std::floor(std::min({p0.y, p1.y, p2.y}))));
        int bottom = std::min(h - 1, static_cast<int>(std::ceil(std::max({p0.y, p1.y, p2.y}))));
        float scale = 1 / area;
        for (int y = top; y <= bottom; ++y)
            for (int x = left; x <= last; ++x) {
                Vec2 p{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
                float w0 = ((p1.x - p.x) * (p2.y - p.y) - (p1.y - p.y) * (p2.x - p.x)) * scale;
                float w1 = ((p2.x - p.x) * (p0.y - p.y) - (p2.y - p.y) * (p0.x - p.x)) * scale;
                float w2 = 1 - w0 - w1;
                if (w0 < 0 || w1 < 0 || w2 < 0) continue;
                // 1 / z, unlike z, is linear on the screen. Halfway between depths 2 and 6 it is
                // 1/3, so the point is 3 away and not 4; colour and uv are therefore weighted by 1
                // / z as well.
                float inverse = w0 * z0 + w1 * z1 + w2 * z2;
                auto at = static_cast<std::size_t>(y * w + x);
                // Larger is nearer; on a tie the earlier surface stays.
                if (inverse <= depths[at]) continue;
                depths[at] = inverse;
                float z = 1 / inverse;
                Color blend = (a.color * (w0 * z0) + b.color * (w1 * z1) + c.color * (w2 * z2)) * z;
                Vec3 color(blend);
                Vec2 uv = (a.uv * (w0 * z0) + b.uv * (w1 * z1) + c.uv * (w2 * z2)) * z;
                // The paint replaces the vertex colour, while a texture multiplies whatever is
                // there.
                if (source.paint) color = source.paint(blend, uv, z / focus);
                if (source.texture) color *= sampleTexture(*source.texture, uv);
                // Daylight comes before the haze, so that the haze colour is mixed in undimmed.
                colors[at] = glm::mix(color * sky.daylight, sky.haze, sky.hazeShare(z));
            }
    };

    for (const TrackPictureMesh& source : meshes) {
        const MeshData& mesh = *source.mesh;
        auto corner = [&](std::uint32_t i) {
            Vec3 d = mesh.positions[i] - camera.position;
            return Corner{{glm::dot(d, right), glm::dot(d, up), glm::dot(d, forward)},
                          mesh.colors[i],
                          mesh.uvs.empty() ? Vec2(0) : mesh.uvs[i]};
        };
        for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
            std::array<Corner, 3> c{corner(mesh.indices[i]), corner(mesh.indices[i + 1]), corner(mesh.indices[i + 2])};
            // Cutting a triangle at one plane leaves at most four corners.
            std::array<Corner, 4> kept;
            std::size_t count = 0;
            for (std::size_t k = 0; k < 3; ++k) {
                const Corner &from = c[k], &to = c[(k + 1) % 3];
                if (from.view.z >= kNear) kept[count++] = from;
                // The edge crosses the plane, so the crossing point joins the outline. From z =
                // -0.8 to 1.2, t is 1 / 2.
                if ((from.view.z >= kNear) != (to.view.z >= kNear)) {
                    float t = (kNear - from.view.z) / (to.view.z - from.view.z);
                    kept[count++] = {glm::mix(from.view, to.view, t), glm::mix(from.color, to.color, t),
                                     glm::mix(from.uv, to.uv, t)};
                }
            }
            // A fan from the first corner: nothing for 0 corners, one triangle for 3, two for 4.
            // The winding stays, which the test for back faces needs.
            for (std::size_t k = 1; k + 1 < count; ++k) fill(kept[0], kept[k], kept[k + 1], source);
        }
    }

    TrackPicture picture{width, height, {}};
    picture.rgba.reserve(static_cast<std::size_t>(width * height) * 4);
    float share = 255.0f / static_cast<float>(samples * samples);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Vec3 sum(0);
            // Each sample is clamped before it is added, so one overbright sample can't outshine
            // its neighbours in the pixel.
            for (int j = 0; j < samples; ++j)
                for (int i = 0; i < samples; ++i)
                    sum +=
                        glm::clamp(colors[static_cast<std::size_t>((y * samples + j) * w + x * samples + i)], Vec3(0), Vec3(1));
            for (int k = 0; k < 3; ++k) picture.rgba.push_back(static_cast<std::uint8_t>(sum[k] * share + 0.5f));
            picture.rgba.push_back(255);
        }
    return picture;
}
