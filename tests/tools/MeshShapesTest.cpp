#include <gtest/gtest.h>

#include "MeshShapes.h"

using namespace shapes;

namespace {

// Volume under outward faces: negative or wrong when triangles are turned the wrong way or a hole is open.
float volume(const Surface& s) {
    float sum = 0;
    for (const auto& t : s.triangles) {
        Vec3 a = s.vertices[t.corners[0]].position, b = s.vertices[t.corners[1]].position, c = s.vertices[t.corners[2]].position;
        sum += glm::dot(a, glm::cross(b, c)) / 6;
    }
    return sum;
}

float area(const Surface& s, int tag) {
    float sum = 0;
    for (const auto& t : s.triangles) {
        if (t.tag != tag) continue;
        Vec3 a = s.vertices[t.corners[0]].position, b = s.vertices[t.corners[1]].position, c = s.vertices[t.corners[2]].position;
        sum += glm::length(glm::cross(b - a, c - a)) / 2;
    }
    return sum;
}

TEST(MeshShapes, SolidsAreClosedAndLookOutwards) {
    EXPECT_NEAR(volume(box({1, 2, 3}, 0, 0)), 6, 1e-4f);
    EXPECT_NEAR(volume(box({1, 2, 3}, 0.05f, 0)), 6, 0.1f);
    EXPECT_NEAR(volume(sphere({1, 1, 1}, 48, 24, 0)), 4.18879f, 0.06f);
    EXPECT_NEAR(volume(turned({{0, 0}, {1, 0}, {1, 2}, {0, 2}}, 64, 0)), 2 * kPi, 0.02f);
    EXPECT_NEAR(volume(tube({{0, 0, 0}, {0, 0, 1}, {0, 0, 2}}, 1, 64, 0)), 2 * kPi, 0.02f);
    Polygon arrow{{0, 0}, {2, 0}, {1, 1}, {2, 2}, {0, 2}}; // not convex
    EXPECT_NEAR(volume(extruded(arrow, 1, 0, 0)), 3, 1e-4f);
}

TEST(MeshShapes, CutKeepsTheSurfaceWholeAndItsRegionExact) {
    Surface s;
    std::vector<std::vector<Surface::Vertex>> rows;
    for (int y = 0; y < 8; ++y) {
        std::vector<Surface::Vertex> row;
        for (int x = 0; x < 8; ++x) row.push_back({Vec3(x, y, 0), kForward, Vec2(x, y), {}});
        rows.push_back(row);
    }
    s.addNet(rows, 0);
    Polygon star{{1.2f, 1.1f}, {5.7f, 2.3f}, {3.1f, 3.2f}, {5.1f, 6.4f}, {1.9f, 5.2f}}; // not convex
    float wanted = 0;
    for (std::size_t i = 0; i < star.size(); ++i) {
        Vec2 a = star[i], b = star[(i + 1) % star.size()];
        wanted += (a.x * b.y - a.y * b.x) / 2;
    }
    s.cut(
        star, [](const Surface::Vertex& v) { return v.place; }, 1);
    EXPECT_NEAR(area(s, 1), wanted, 1e-3f);
    EXPECT_NEAR(area(s, 0), 49 - wanted, 1e-3f);

    // Pushed in, the step is closed: the border of everything is still the sheet's own outline.
    s.push(1, -0.5f, 2);
    for (auto& t : s.triangles) t.tag = 0;
    for (const auto& e : s.border(0, true)) {
        Vec3 a = s.vertices[e.a].position, b = s.vertices[e.b].position;
        bool outline = (a.x == b.x && (a.x == 0 || a.x == 7)) || (a.y == b.y && (a.y == 0 || a.y == 7));
        EXPECT_TRUE(outline) << a.x << " " << a.y << " " << a.z;
    }
}

} // namespace
