/*
 * Turns outlines, profiles and centre lines into solids whose outside is in front. Box builds on
 * extruded and sphere on turned, while turned and tube lay out rows of vertices and let addNet
 * join them. Normals come from smoothByAngle at the end, except in tube, which computes them
 * directly. Segments, sides and rings are divisors and must be above zero.
 */
#include "MeshShapes.h"

#include <algorithm>

namespace shapes {

Surface box(Vec3 size, float bevel, int tag) {
    Polygon outline = rectangle({-size.x / 2, -size.y / 2}, {size.x / 2, size.y / 2});
    Surface s = extruded(outline, size.z, bevel, tag);
    // Extruded starts at z = 0, so half the depth is taken off to centre the box.
    for (auto& v : s.vertices) v.position.z -= size.z / 2;
    return s;
}

Surface extruded(const Polygon& given, float depth, float bevel, int tag) {
    Polygon outline = given;
    float area = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
        area += a.x * b.y - a.y * b.x;
    }
    // The sum is twice the signed area, 2 for a counterclockwise unit square. Clockwise outlines
    // are reversed, or the walls and caps would face inwards.
    if (area < 0) std::reverse(outline.begin(), outline.end());
    Polygon small = bevel > 0 ? shrunk(outline, bevel) : outline;

    Surface s;
    // Corner i of one ring is joined to corner i of the next, so the shrunk outline must keep the
    // number and order of corners. Depth has to be at least twice the bevel, or the middle rings
    // swap places.
    std::vector<std::pair<const Polygon*, float>> rings{
        {&small, 0.0f}, {&outline, bevel}, {&outline, depth - bevel}, {&small, depth}};
    if (bevel <= 0) rings = {{&outline, 0.0f}, {&outline, depth}};
    auto ring = [&](std::size_t r, std::size_t i) { return Vec3((*rings[r].first)[i % outline.size()], rings[r].second); };
    auto triangle = [&](Vec3 a, Vec3 b, Vec3 c) {
        auto first = static_cast<std::uint32_t>(s.vertices.size());
        Vec3 n = maths::normalized(glm::cross(b - a, c - a));
        // Each triangle gets its own vertices with a flat normal; smoothing later works by shared
        // position.
        for (Vec3 p : {a, b, c}) s.vertices.push_back({p, n, Vec2(p), Vec2(p)});
        s.triangles.push_back({{first, first + 1, first + 2}, tag});
    };
    for (std::size_t r = 0; r + 1 < rings.size(); ++r) {
        for (std::size_t i = 0; i < outline.size(); ++i) {
            triangle(ring(r, i), ring(r, i + 1), ring(r + 1, i + 1));
            triangle(ring(r, i), ring(r + 1, i + 1), ring(r + 1, i));
        }
    }
    for (const Polygon& piece : convexPieces(small)) {
        // A fan from the first corner is enough because the pieces are convex. The bottom swaps
        // two corners to face the other way.
        for (std::size_t i = 1; i + 1 < piece.size(); ++i) {
            triangle(Vec3(piece[0], depth), Vec3(piece[i], depth), Vec3(piece[i + 1], depth));
            triangle(Vec3(piece[0], 0), Vec3(piece[i + 1], 0), Vec3(piece[i], 0));
        }
    }
    // A bevel as wide as it is high meets wall and cap at 45 degrees, so 50 shades it softly,
    // while 30 keeps the right angles of a plain solid sharp.
    s.smoothByAngle(bevel > 0 ? 50.0f : 30.0f);
    return s;
}

Surface turned(const std::vector<Vec2>& profile, int segments, int tag, float smoothAngle, float fromDegrees, float toDegrees) {
    Surface s;
    std::vector<std::vector<Surface::Vertex>> rows;
    for (Vec2 p : profile) {
        std::vector<Surface::Vertex> row;
        // One point more than segments: after a full turn the last lies on the first but has its
        // own uv, so t reaches 1.
        for (int i = 0; i <= segments; ++i) {
            float t = static_cast<float>(i) / static_cast<float>(segments);
            float a = (fromDegrees + (toDegrees - fromDegrees) * t) * kDegToRad;
            Surface::Vertex v;
            v.position = Vec3(p.y, p.x * std::sin(a), p.x * std::cos(a));
            v.place = v.uv = Vec2(t, p.y);
            row.push_back(v);
        }
        rows.push_back(row);
    }
    // Along the row and then towards +x gives an inward cross product, so the net is flipped.
    s.addNet(rows, tag, {}, true);
    s.smoothByAngle(smoothAngle);
    return s;
}

Surface tube(const std::vector<Vec3>& line, float radius, int sides, int tag, bool closed) {
    Surface s;
    std::vector<std::vector<Surface::Vertex>> rows;
    Vec3 side(0);
    for (std::size_t i = 0; i < line.size(); ++i) {
        // A closed line must repeat its first point at the end. With five points, both the first
        // and the last take their direction from points 3 and 1.
        Vec3 a = line[i > 0 ? i - 1 : closed ? line.size() - 2 : 0], b = line[i + 1 < line.size() ? i + 1 : closed ? 1 : i];
        Vec3 along = maths::normalized(b - a);
        if (side == Vec3(0)) side = std::abs(along.y) > 0.9f ? kForward : kUp;
        // The previous side is carried on and only its part along the line removed, which keeps
        // the rings from twisting suddenly at bends.
        side = maths::normalized(side - along * glm::dot(side, along));
        Vec3 other = glm::cross(along, side);
        std::vector<Surface::Vertex> row;
        for (int k = 0; k <= sides; ++k) {
            float angle = 2 * kPi * static_cast<float>(k) / static_cast<float>(sides);
            Vec3 n = side * std::cos(angle) + other * std::sin(angle);
            row.push_back({line[i] + n * radius, n, {}, {}});
        }
        rows.push_back(row);
    }
    s.addNet(rows, tag);
    if (!closed) {
        for (std::size_t end : {std::size_t(0), rows.size() - 1}) {
            auto first = static_cast<std::uint32_t>(s.vertices.size());
            Vec3 n = maths::normalized(end == 0 ? line[0] - line[1] : line[end] - line[end - 1]);
            // The caps get their own copies of the end rings, because their normals point along
            // the line.
            for (auto v : rows[end]) {
                v.normal = n;
                s.vertices.push_back(v);
            }
            // The ring's last vertex repeats the first, so the fan leaves it out: 6 sides give 4
            // triangles.
            for (std::uint32_t k = 1; k + 1 < static_cast<std::uint32_t>(sides); ++k) {
                if (end == 0)
                    s.triangles.push_back({{first, first + k + 1, first + k}, tag});
                else
                    s.triangles.push_back({{first, first + k, first + k + 1}, tag});
            }
        }
    }
    return s;
}

Surface sphere(Vec3 radii, int segments, int rings, int tag) {
    std::vector<Vec2> profile;
    for (int i = 0; i <= rings; ++i) {
        float a = kPi * static_cast<float>(i) / static_cast<float>(rings);
        // Half a circle from x = -1 to x = 1, the direction turned needs for the outside to be in
        // front; the poles lie on the x axis.
        profile.push_back({std::sin(a), -std::cos(a)});
    }
    // At 180 degrees no edge counts as sharp. Scaling the unit sphere afterwards allows a
    // different radius for each axis.
    Surface s = turned(profile, segments, tag, 180), result;
    result.append(s, glm::scale(Mat4(1), radii));
    return result;
}

} // namespace shapes
