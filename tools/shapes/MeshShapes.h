#pragma once
// Building blocks for generated meshes: smooth curves, lofted surfaces, cutting shapes out of them, and solids
// (boxes, turned and extruded ones). Plain formulas: a triangle's front is the side that cross(b - a, c - a) points to.

#include <array>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/graphics/MeshData.h"

namespace shapes {

// Smooth curve near its control points (cubic B-spline through the first and last one), sampled evenly fine.
std::vector<Vec2> smoothCurve(const std::vector<Vec2>& controls, int stepsPerPoint = 16);
std::vector<Vec3> smoothCurve(const std::vector<Vec3>& controls, int stepsPerPoint = 16);
std::vector<Vec2> resample(const std::vector<Vec2>& line, int points, float bendWeight = 0); // more points where it bends

// y over x, from a line whose x runs one way; clamped at the ends.
struct Graph {
    std::vector<Vec2> points; // rising x
    Graph() = default;
    explicit Graph(std::vector<Vec2> line);
    static Graph smooth(const std::vector<Vec2>& controls) { return Graph(smoothCurve(controls)); }
    float at(float x) const;
};

// Closed outlines in a plane, any winding.
using Polygon = std::vector<Vec2>;
Polygon circle(Vec2 center, float radius, int corners, float turn = 0);
Polygon ellipse(Vec2 center, Vec2 radii, int corners);
Polygon rectangle(Vec2 low, Vec2 high);
Polygon rounded(const Polygon& polygon, float radius, int steps = 3); // cuts corners round
Polygon shrunk(const Polygon& polygon, float distance);               // moves each edge inwards
Polygon band(const std::vector<Vec2>& line, float width);             // a line with a width
std::vector<Polygon> convexPieces(const Polygon& polygon);
bool contains(const Polygon& polygon, Vec2 p);

// Positions as keys, to a tenth of a millimetre.
struct PlaceKey {
    std::int64_t x, y, z;
    explicit PlaceKey(Vec3 p) : x(std::llround(p.x * 1e4f)), y(std::llround(p.y * 1e4f)), z(std::llround(p.z * 1e4f)) {}
    auto operator<=>(const PlaceKey&) const = default;
};

// Triangles with a tag each: which material or which region they belong to.
struct Surface {
    struct Vertex {
        Vec3 position{0}, normal{0};
        Vec2 place{0}; // position on the unrolled surface: shapes can be cut out there
        Vec2 uv{0};
    };
    struct Triangle {
        std::array<std::uint32_t, 3> corners{};
        int tag = 0;
    };
    struct Edge {
        std::uint32_t a, b; // in the direction of its triangle
    };
    using Projection = std::function<Vec2(const Vertex&)>;
    using Filter = std::function<bool(const Vertex&, const Vertex&, const Vertex&)>;

    std::vector<Vertex> vertices;
    std::vector<Triangle> triangles;

    // Net of points; rows of equal length. Faces look towards cross(along the row, to the next row).
    // A row named in `creases` is a sharp line across the net.
    void addNet(const std::vector<std::vector<Vertex>>& rows, int tag, const std::vector<bool>& creases = {},
                bool flipped = false);
    void append(const Surface& other, const Mat4& transform = Mat4(1));
    void addMirrored(); // the other half: x turns to -x

    void smooth();                     // normals from the triangles around each vertex, by shared index
    void smoothByAngle(float degrees); // normals by shared position; sharper edges stay sharp
    void flattenMiddle();              // normals on x = 0 get no x part, so that halves meet without a seam

    // Splits triangles along the outline and gives those inside a new tag. Neighbours stay joined.
    void cut(const Polygon& outline, const Projection& projection, int newTag, const std::vector<int>& onlyTags = {},
             const Filter& filter = {});
    Surface take(int tag); // moves these triangles out
    void remove(int tag);
    void retag(int from, int to);
    std::vector<Edge> border(int tag, bool withMiddle = false) const; // edges towards other tags or nothing; without x = 0
    // Moves a region along its normals (negative: inwards) and closes the step with walls.
    void push(int tag, float distance, int wallTag);
    void pushAlong(int tag, Vec3 way, int wallTag);
    // Walls from a border in steps `ways`, added up.
    void extrude(const std::vector<Edge>& edges, const std::vector<Vec3>& ways, int tag);
    void compact(); // drops unused vertices
    // Joins vertices where it shows least, until `target` triangles are left or the error (metres) would exceed `tolerance`.
    // Outlines of regions, sharp lines and open borders keep their shape.
    // Tells how many triangles were left at which error.
    struct SimplifyStep {
        float error;
        std::size_t triangles;
    };
    // Points in `fixed` stay where they are.
    std::vector<SimplifyStep> simplify(std::size_t target, float tolerance, const std::set<PlaceKey>& fixed = {});
    // Joins points along the borders of these regions only, on both sides alike; returns what is left of them. Whoever keeps
    // those fixed can take the regions apart and simplify each: no cracks.
    std::set<PlaceKey> thinBorders(const std::vector<int>& tags, float tolerance);

    Vec3 minimum() const;
    Vec3 maximum() const;
    // First hit from `from` towards `way`, on triangles that face the ray; false when none.
    bool hit(Vec3 from, Vec3 way, Vertex& found) const;
    MeshData mesh(const std::function<std::string(int)>& material) const;
};

// Solids; all centred on their axis.
Surface box(Vec3 size, float bevel, int tag);
Surface turned(const std::vector<Vec2>& profile, int segments, int tag, float smoothAngle = 40, float fromDegrees = 0,
               float toDegrees = 360);                                       // profile: (radius, x) turned round the x axis,
                                                                             // running towards +x the outside is in front
Surface extruded(const Polygon& outline, float depth, float bevel, int tag); // outline in x, y; towards +z
Surface tube(const std::vector<Vec3>& line, float radius, int sides, int tag, bool closed = false);
Surface sphere(Vec3 radii, int segments, int rings, int tag);

} // namespace shapes
