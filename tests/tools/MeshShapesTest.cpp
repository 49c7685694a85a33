/*
 * Checks the mesh building blocks by quantities that can be worked out by hand: the volume of
 * solids, the area of cut regions and the borders that remain after cutting, pushing and
 * simplifying. Triangles carry a tag that names their region; cut() assigns one, and area() and
 * border() select by it. The later tests follow one sheet through several such steps, so their
 * order matters.
 */
#include <gtest/gtest.h>

#include "MeshShapes.h"

using namespace shapes;

namespace {

// Volume under outward faces: negative or wrong when triangles are turned the wrong way or a hole is open.
float volume(const Surface& s) {
    float sum = 0;
    for (const auto& t : s.triangles) {
        Vec3 a = s.vertices[t.corners[0]].position, b = s.vertices[t.corners[1]].position, c = s.vertices[t.corners[2]].position;
        // Signed volume of the tetrahedron between the origin and the triangle. Faces turned away
        // from the origin add and the others subtract, so for a closed surface the origin may lie
        // anywhere.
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
    // The second argument takes a little off the solid, hence the wider tolerance.
    EXPECT_NEAR(volume(box({1, 2, 3}, 0.05f, 0)), 6, 0.1f);
    // A ball of radius 1 holds 4/3 π = 4.18879. Flat facets between points on the ball cut off a
    // little, which the tolerance allows for.
    EXPECT_NEAR(volume(sphere({1, 1, 1}, 48, 24, 0)), 4.18879f, 0.06f);
    EXPECT_NEAR(volume(turned({{0, 0}, {1, 0}, {1, 2}, {0, 2}}, 64, 0)), 2 * kPi, 0.02f);
    EXPECT_NEAR(volume(tube({{0, 0, 0}, {0, 0, 1}, {0, 0, 2}}, 1, 64, 0)), 2 * kPi, 0.02f);
    Polygon arrow{{0, 0}, {2, 0}, {1, 1}, {2, 2}, {0, 2}}; // not convex
    // The square of 2 by 2 has area 4, the notch takes away a triangle of area 1, and a depth of 1
    // leaves the volume at 3. Filling the notch would give 4.
    EXPECT_NEAR(volume(extruded(arrow, 1, 0, 0)), 3, 1e-4f);
}

TEST(MeshShapes, CutKeepsTheSurfaceWholeAndItsRegionExact) {
    Surface s;
    std::vector<std::vector<Surface::Vertex>> rows;
    // Eight points each way make 7 by 7 squares, so the sheet's area is 49.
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
        // Shoelace formula; it is positive because the star's corners run counterclockwise. They
        // give about 10.67, which leaves 38.33 for the rest of the sheet.
        wanted += (a.x * b.y - a.y * b.x) / 2;
    }
    s.cut(
        star, [](const Surface::Vertex& v) { return v.place; }, 1);
    EXPECT_NEAR(area(s, 1), wanted, 1e-3f);
    EXPECT_NEAR(area(s, 0), 49 - wanted, 1e-3f);

    // Pushed in, the step is closed: the border of everything is still the sheet's own outline.
    s.push(1, -0.5f, 2);
    // With one tag for all, edges between the regions are no longer borders, and what remains is
    // the outline or a crack.
    for (auto& t : s.triangles) t.tag = 0;
    for (const auto& e : s.border(0, true)) {
        Vec3 a = s.vertices[e.a].position, b = s.vertices[e.b].position;
        // Exact comparison works because the outline's coordinates are the whole numbers 0 and 7.
        bool outline = (a.x == b.x && (a.x == 0 || a.x == 7)) || (a.y == b.y && (a.y == 0 || a.y == 7));
        EXPECT_TRUE(outline) << a.x << " " << a.y << " " << a.z;
    }
}

TEST(MeshShapes, PiecesSimplifiedApartStillMeetWithoutCracks) {
    Surface sheet;
    std::vector<std::vector<Surface::Vertex>> rows;
    for (int y = 0; y < 20; ++y) {
        std::vector<Surface::Vertex> row;
        for (int x = 0; x < 20; ++x) row.push_back({Vec3(x, y, std::sin(0.3f * x) + 0.05f * y * y), kForward, Vec2(x, y), {}});
        rows.push_back(row);
    }
    sheet.addNet(rows, 0);
    sheet.smooth();
    sheet.cut(
        circle({9, 9}, 5.3f, 40), [](const Surface::Vertex& v) { return v.place; }, 1);
    // Counted before the border is thinned, as the measure for how many points the thinning
    // removed.
    std::size_t cutPoints = sheet.border(1).size();
    std::set<PlaceKey> seam = sheet.thinBorders({1}, 0.05f);
    EXPECT_GT(seam.size(), 8u);
    EXPECT_LT(seam.size(), cutPoints * 2 / 3);
    Surface piece = sheet.take(1);
    std::size_t before = sheet.triangles.size() + piece.triangles.size();
    // The two sides get different tolerances, and the shared seam is the thing that keeps them
    // together. Without it each would move or drop border points on its own.
    sheet.simplify(0, 0.3f, seam);
    piece.simplify(0, 0.1f, seam);
    EXPECT_LT(sheet.triangles.size() + piece.triangles.size(), before / 2);
    auto border = [&](const Surface& s, int tag) {
        std::set<PlaceKey> places;
        // The sheet also has its outer outline, so points outside the seam are left out. On a
        // closed border each point begins an edge, which is why looking at e.a is enough.
        for (const auto& e : s.border(tag))
            if (seam.contains(PlaceKey(s.vertices[e.a].position))) places.emplace(s.vertices[e.a].position);
        return places;
    };
    EXPECT_EQ(border(piece, 1), seam);
    EXPECT_EQ(border(sheet, 0), seam);
    // The comparison above filters out additional points. A closed loop has as many edges as
    // points, so an equal count shows that the piece has none.
    EXPECT_EQ(piece.border(1).size(), seam.size()) << "points beside the seam";
}

} // namespace
