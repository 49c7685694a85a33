/*
 * Makes flat outlines and curves, and builds triangle surfaces whose regions are told apart by
 * integer tags. An outline is cut into a surface as convex pieces, which gives the triangles
 * inside it a tag of their own; that tag then selects what to push, extrude, take out or give a
 * material. Pushing follows the vertex normals, so these must be right beforehand. Editing appends
 * vertices and leaves old ones in place, which keeps indices and edges valid until compacting or
 * smoothing by angle renumbers them. The last step packs a copy into mesh data, sorted by tag.
 */
#include "MeshShapes.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace shapes {

namespace {

// A uniform cubic B-spline: the curve is drawn towards the inner controls without having to pass
// through them. n controls give n + 1 spans, so 3 controls with 4 steps make 4 * 4 + 1 = 17
// points. Fewer than 3 controls come back unchanged.
template <typename V> std::vector<V> spline(const std::vector<V>& controls, int steps) {
    if (controls.size() < 3) return controls;
    // Tripled ends make the curve start and end on its first and last point.
    std::vector<V> c{controls.front(), controls.front()};
    c.insert(c.end(), controls.begin(), controls.end());
    c.insert(c.end(), {controls.back(), controls.back()});
    std::vector<V> line;
    for (std::size_t i = 0; i + 3 < c.size(); ++i) {
        // k stops short of `steps` because the next span starts at that very point. The end of the
        // last span is added after the loop, exactly on the last control.
        for (int k = 0; k < steps; ++k) {
            float t = static_cast<float>(k) / static_cast<float>(steps), u = 1 - t;
            line.push_back((c[i] * (u * u * u) + c[i + 1] * (3 * t * t * t - 6 * t * t + 4) +
                            c[i + 2] * (-3 * t * t * t + 3 * t * t + 3 * t + 1) + c[i + 3] * (t * t * t)) /
                           6.0f);
        }
    }
    line.push_back(controls.back());
    return line;
}

float cross2(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Signed: positive when the corners run counter-clockwise, negative when clockwise.
// counterClockwise depends on the sign.
float area(const Polygon& p) {
    float sum = 0;
    for (std::size_t i = 0; i < p.size(); ++i) sum += cross2(p[i], p[(i + 1) % p.size()]);
    return sum * 0.5f;
}

Polygon counterClockwise(Polygon p) {
    if (area(p) < 0) std::reverse(p.begin(), p.end());
    return p;
}

} // namespace

std::vector<Vec2> smoothCurve(const std::vector<Vec2>& controls, int steps) { return spline(controls, steps); }
std::vector<Vec3> smoothCurve(const std::vector<Vec3>& controls, int steps) { return spline(controls, steps); }

// Spreads points evenly over length plus weighted bend, so they gather on the way into corners.
// Two steps of length 1 at a right angle with weight 1 measure 2.571 and 1; the middle of 3 points
// then lies at 1.785, or 69% along the first step, instead of on the corner. Needs a line of 2
// points or more, and `points` of at least 2 because of the division by points - 1.
std::vector<Vec2> resample(const std::vector<Vec2>& line, int points, float bendWeight) {
    std::vector<float> along{0};
    for (std::size_t i = 1; i < line.size(); ++i) {
        Vec2 step = line[i] - line[i - 1];
        float bend = 0;
        if (i + 1 < line.size()) {
            Vec2 next = line[i + 1] - line[i];
            // atan2 of cross and dot gives the angle between the steps without normalising them,
            // from 0 for straight on to pi for a full turn back.
            bend = std::abs(std::atan2(cross2(step, next), glm::dot(step, next)));
        }
        along.push_back(along.back() + glm::length(step) + bend * bendWeight);
    }
    std::vector<Vec2> result;
    // Stays where it is between rounds, as `want` only grows; one pass over the line serves all
    // points.
    std::size_t at = 1;
    for (int i = 0; i < points; ++i) {
        float want = along.back() * static_cast<float>(i) / static_cast<float>(points - 1);
        while (at + 1 < along.size() && along[at] < want) ++at;
        // Repeated points give a span of 0, and then the earlier one is taken instead of dividing.
        float span = along[at] - along[at - 1];
        result.push_back(glm::mix(line[at - 1], line[at], span > 0 ? maths::clamp01((want - along[at - 1]) / span) : 0.0f));
    }
    return result;
}

// The search in at() needs x to rise. A line given from right to left is turned round, but nothing
// is sorted, so x must not go back and forth.
Graph::Graph(std::vector<Vec2> line) : points(std::move(line)) {
    if (points.size() > 1 && points.front().x > points.back().x) std::reverse(points.begin(), points.end());
}

// Beyond the ends the value of the end point holds; an empty graph gives 0. At a vertical step the
// later point wins: with (0,0), (1,0), (1,5), (2,5), x = 1 gives 5.
float Graph::at(float x) const {
    if (points.empty()) return 0;
    if (x <= points.front().x) return points.front().y;
    if (x >= points.back().x) return points.back().y;
    // The two checks above guarantee a point on both sides of x, so `next` is neither the first
    // point nor the end.
    auto next = std::upper_bound(points.begin(), points.end(), x, [](float v, Vec2 p) { return v < p.x; });
    Vec2 b = *next, a = *(next - 1);
    return b.x > a.x ? a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x) : b.y;
}

// The half step turns the corners off the x axis: 4 corners lie at 45, 135, 225 and 315 degrees
// and give an upright box, while circle() with no turn would put them on the axes.
Polygon ellipse(Vec2 center, Vec2 radii, int corners) {
    Polygon result;
    for (int i = 0; i < corners; ++i) {
        float a = 2 * kPi * (static_cast<float>(i) + 0.5f) / static_cast<float>(corners);
        result.push_back(center + Vec2(std::cos(a), std::sin(a)) * radii);
    }
    return result;
}

Polygon circle(Vec2 center, float radius, int corners, float turn) {
    Polygon result;
    for (int i = 0; i < corners; ++i) {
        float a = 2 * kPi * static_cast<float>(i) / static_cast<float>(corners) + turn;
        result.push_back(center + Vec2(std::cos(a), std::sin(a)) * radius);
    }
    return result;
}

Polygon rectangle(Vec2 low, Vec2 high) { return {low, {high.x, low.y}, high, {low.x, high.y}}; }

// Replaces a corner by steps + 1 points of a quadratic curve that has the corner as its control
// point. `steps` must be at least 1, and neighbouring corners must differ, since their directions
// are normalised.
Polygon rounded(const Polygon& p, float radius, int steps) {
    Polygon result;
    for (std::size_t i = 0; i < p.size(); ++i) {
        Vec2 before = p[(i + p.size() - 1) % p.size()], at = p[i], after = p[(i + 1) % p.size()];
        // At most 48% of the shorter edge is used, so two arcs on one edge leave at least 4% of it
        // between them and cannot cross, however large the radius.
        float room = std::min(glm::distance(before, at), glm::distance(after, at)) * 0.48f;
        float r = std::min(radius, room);
        Vec2 a = at + glm::normalize(before - at) * r, b = at + glm::normalize(after - at) * r;
        for (int k = 0; k <= steps; ++k) {
            float t = static_cast<float>(k) / static_cast<float>(steps);
            result.push_back(a * ((1 - t) * (1 - t)) + at * (2 * t * (1 - t)) + b * (t * t));
        }
    }
    return result;
}

// Moves each edge inwards by `distance`, and outwards if that is negative. The result runs
// counter-clockwise whichever way the input ran, because the normals n1 and n2 point inwards only
// in that order.
Polygon shrunk(const Polygon& given, float distance) {
    Polygon p = counterClockwise(given), result;
    for (std::size_t i = 0; i < p.size(); ++i) {
        Vec2 in = glm::normalize(p[i] - p[(i + p.size() - 1) % p.size()]), out = glm::normalize(p[(i + 1) % p.size()] - p[i]);
        Vec2 n1(-in.y, in.x), n2(-out.y, out.x);
        Vec2 middle = n1 + n2;
        // At the corner of a square the normals are (1,0) and (0,1), their dot is 0, and the
        // corner moves by (distance, distance). At a very sharp corner 1 + dot nears 0; the floor
        // of 0.3 stops the corner from shooting far away.
        result.push_back(p[i] + middle * (distance / std::max(0.3f, 1 + glm::dot(n1, n2))));
    }
    return result;
}

// Gives a line a width: the left side forwards, then the right side backwards, as one closed ring.
// Along a straight line this ring is clockwise, which convexPieces puts right.
Polygon band(const std::vector<Vec2>& line, float width) {
    Polygon left, right;
    for (std::size_t i = 0; i < line.size(); ++i) {
        // The direction at an inner point runs from its neighbour before to its neighbour after,
        // so both sides bend evenly there. The ends have a single edge to go by. These two points
        // must not coincide, or there is no direction.
        Vec2 a = line[i > 0 ? i - 1 : 0], b = line[std::min(i + 1, line.size() - 1)];
        Vec2 along = glm::normalize(b - a), side(-along.y, along.x);
        left.push_back(line[i] + side * (width * 0.5f));
        right.push_back(line[i] - side * (width * 0.5f));
    }
    left.insert(left.end(), right.rbegin(), right.rend());
    return left;
}

// Even-odd test: an odd number of edges to the right of q means inside. The first comparison also
// rules out level edges, and with them a division by zero.
bool contains(const Polygon& p, Vec2 q) {
    bool inside = false;
    for (std::size_t i = 0, k = p.size() - 1; i < p.size(); k = i++)
        if ((p[i].y > q.y) != (p[k].y > q.y) && q.x < (p[k].x - p[i].x) * (q.y - p[i].y) / (p[k].y - p[i].y) + p[i].x)
            inside = !inside;
    return inside;
}

// Cuts off ears, triangles at outward corners with no other corner in them, and then joins the
// triangles into larger convex pieces. The pieces run counter-clockwise, which touches() and cut()
// need to tell inside from outside.
std::vector<Polygon> convexPieces(const Polygon& given) {
    Polygon p;
    // Corners closer than 1e-5 count as one; an edge of no length would have no direction when
    // cut() normalises it.
    for (Vec2 q : counterClockwise(given))
        if (p.empty() || glm::distance(p.back(), q) > 1e-5f) p.push_back(q);
    if (p.size() > 1 && glm::distance(p.front(), p.back()) < 1e-5f) p.pop_back();
    auto turn = [](Vec2 a, Vec2 b, Vec2 c) { return cross2(b - a, c - b); };
    auto isConvex = [&](const Polygon& q) {
        // The small negative limit lets corners on a straight line pass as convex despite
        // rounding.
        for (std::size_t i = 0; i < q.size(); ++i)
            if (turn(q[i], q[(i + 1) % q.size()], q[(i + 2) % q.size()]) < -1e-8f) return false;
        return true;
    };
    if (isConvex(p)) return {p};

    std::vector<Polygon> pieces;
    Polygon rest = p;
    while (rest.size() > 3) {
        bool found = false;
        for (std::size_t i = 0; i < rest.size() && !found; ++i) {
            Vec2 a = rest[(i + rest.size() - 1) % rest.size()], b = rest[i], c = rest[(i + 1) % rest.size()];
            if (turn(a, b, c) <= 0) continue;
            bool free = true;
            for (Vec2 q : rest) {
                // Compared by position, so a corner that occurs twice in the outline does not
                // block its own ear.
                if (q == a || q == b || q == c) continue;
                if (turn(a, b, q) >= 0 && turn(b, c, q) >= 0 && turn(c, a, q) >= 0) free = false;
            }
            if (!free) continue;
            pieces.push_back({a, b, c});
            rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(i));
            found = true;
        }
        // Without this the loop would run forever once no corner can be cut off; what is left then
        // goes in as one piece.
        if (!found) break;
    }
    pieces.push_back(rest);
    // Joins pieces along a shared edge as long as they stay convex.
    for (bool joined = true; joined;) {
        joined = false;
        for (std::size_t i = 0; i < pieces.size() && !joined; ++i)
            for (std::size_t k = i + 1; k < pieces.size() && !joined; ++k)
                for (std::size_t a = 0; a < pieces[i].size() && !joined; ++a)
                    for (std::size_t b = 0; b < pieces[k].size() && !joined; ++b) {
                        const Polygon &one = pieces[i], &two = pieces[k];
                        // Two counter-clockwise pieces run along a shared edge in opposite
                        // directions. Exact comparison works because corners are copied between
                        // pieces, not computed anew.
                        if (one[a] != two[(b + 1) % two.size()] || one[(a + 1) % one.size()] != two[b]) continue;
                        Polygon both;
                        // Goes once round the first piece, beginning after the shared edge, then
                        // adds the second without the two shared corners: A B C and A C D become A
                        // B C D.
                        for (std::size_t n = 1; n <= one.size(); ++n) both.push_back(one[(a + n) % one.size()]);
                        for (std::size_t n = 2; n < two.size(); ++n) both.push_back(two[(b + n) % two.size()]);
                        if (!isConvex(both)) continue;
                        pieces[i] = both;
                        // k is greater than i, so the joined piece keeps its index. `one` and
                        // `two` may not be used from here on; `joined` ends all four loops and the
                        // search starts again.
                        pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(k));
                        joined = true;
                    }
    }
    return pieces;
}

// Joins neighbouring rows into strips of triangles. There must be at least one row, and all rows
// need the same number of vertices, since i counts along both rows of a strip. Normals are taken
// from the rows as they are.
void Surface::addNet(const std::vector<std::vector<Vertex>>& rows, int tag, const std::vector<bool>& creases, bool flipped) {
    auto emit = [&](const std::vector<Vertex>& row) {
        auto first = static_cast<std::uint32_t>(vertices.size());
        vertices.insert(vertices.end(), row.begin(), row.end());
        return first;
    };
    auto triangle = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        Vec3 n = glm::cross(vertices[b].position - vertices[a].position, vertices[c].position - vertices[a].position);
        // Where a row shrinks to a point, one triangle of the pair has no area and is left out.
        if (glm::length(n) < 1e-9f) return;
        triangles.push_back({flipped ? std::array{a, c, b} : std::array{a, b, c}, tag});
    };
    std::uint32_t below = emit(rows[0]);
    for (std::size_t r = 1; r < rows.size(); ++r) {
        std::uint32_t above = emit(rows[r]);
        for (std::uint32_t i = 0; i + 1 < rows[r].size(); ++i) {
            std::uint32_t a = below + i, b = below + i + 1, c = above + i + 1, d = above + i;
            // The shorter diagonal follows the shape better.
            if (glm::distance(vertices[a].position, vertices[c].position) <=
                glm::distance(vertices[b].position, vertices[d].position)) {
                triangle(a, b, c);
                triangle(a, c, d);
            } else {
                triangle(a, b, d);
                triangle(b, c, d);
            }
        }
        // A sharp row is put in twice, so the strips on its two sides share no vertices and
        // smooth() cannot round the line between them. The first and last rows have a strip on one
        // side and need no copy.
        bool sharp = r < creases.size() && creases[r] && r + 1 < rows.size();
        below = sharp ? emit(rows[r]) : above;
    }
}

// `other` must not be this surface, because its vertices are read while this one's grow.
void Surface::append(const Surface& other, const Mat4& transform) {
    auto first = static_cast<std::uint32_t>(vertices.size());
    // Normals need the inverse transpose: under uneven scaling the plain matrix would tilt them
    // away from the surface.
    glm::mat3 turn(transform), normalTurn = glm::transpose(glm::inverse(turn));
    bool mirrored = glm::determinant(turn) < 0;
    for (Vertex v : other.vertices) {
        v.position = Vec3(transform * Vec4(v.position, 1));
        v.normal = maths::normalized(normalTurn * v.normal);
        vertices.push_back(v);
    }
    for (Triangle t : other.triangles) {
        for (auto& c : t.corners) c += first;
        // Mirroring reverses the order of the corners as seen from the front; swapping two
        // restores it, so the faces do not turn inside out.
        if (mirrored) std::swap(t.corners[1], t.corners[2]);
        triangles.push_back(t);
    }
}

void Surface::addMirrored() {
    // The copy is needed because append reads one surface while extending the other. Vertices on
    // the plane x = 0 exist twice afterwards.
    Surface half = *this;
    append(half, glm::scale(Mat4(1), Vec3(-1, 1, 1)));
}

// Adds the face normals at a vertex, weighted by the angle of the face there, so the way a flat
// side is divided does not matter: two corners of 45 degrees count as much as one of 90. Vertices
// are told apart by index, so doubled ones keep a sharp line.
void Surface::smooth() {
    for (Vertex& v : vertices) v.normal = Vec3(0);
    for (const Triangle& t : triangles) {
        for (std::size_t k = 0; k < 3; ++k) {
            Vec3 a = vertices[t.corners[k]].position, b = vertices[t.corners[(k + 1) % 3]].position,
                 c = vertices[t.corners[(k + 2) % 3]].position;
            Vec3 n = maths::normalized(glm::cross(b - a, c - a));
            // Rounding can push the dot slightly past 1, where acos gives no number; hence the
            // clamp.
            float angle = std::acos(maths::clamp(glm::dot(maths::normalized(b - a), maths::normalized(c - a)), -1.0f, 1.0f));
            vertices[t.corners[k]].normal += n * angle;
        }
    }
    for (Vertex& v : vertices) v.normal = maths::normalized(v.normal);
}

// Builds the vertices anew: faces that meet at one position share a normal if they differ by no
// more than `degrees`. With a limit of 30 the corner of a box, its faces at 90 degrees, ends up
// with three vertices. Old indices and edges are invalid afterwards.
void Surface::smoothByAngle(float degrees) {
    float limit = std::cos(degrees * kDegToRad);
    struct Corner {
        std::size_t triangle, corner;
    };
    std::map<PlaceKey, std::vector<Corner>> around;
    std::vector<Vec3> faces(triangles.size());
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        const auto& c = triangles[i].corners;
        // Not normalised: the length is twice the area, so large faces weigh more in the sum
        // below.
        faces[i] =
            glm::cross(vertices[c[1]].position - vertices[c[0]].position, vertices[c[2]].position - vertices[c[0]].position);
        for (std::size_t k = 0; k < 3; ++k) around[PlaceKey(vertices[c[k]].position)].push_back({i, k});
    }
    std::vector<Vertex> fresh;
    for (const auto& [key, corners] : around) {
        std::vector<std::uint32_t> made;
        for (const Corner& corner : corners) {
            Vec3 own = maths::normalized(faces[corner.triangle]), sum(0);
            for (const Corner& other : corners)
                if (glm::dot(own, maths::normalized(faces[other.triangle])) >= limit) sum += faces[other.triangle];
            Vertex v = vertices[triangles[corner.triangle].corners[corner.corner]];
            v.normal = maths::normalized(glm::length(sum) > 0 ? sum : own);
            std::uint32_t index = UINT32_MAX;
            // Reuses a vertex made at this position if normal, place and uv agree; otherwise each
            // triangle would have three of its own.
            for (std::uint32_t m : made)
                if (glm::distance(fresh[m].normal, v.normal) < 0.01f && fresh[m].place == v.place && fresh[m].uv == v.uv)
                    index = m;
            if (index == UINT32_MAX) {
                index = static_cast<std::uint32_t>(fresh.size());
                fresh.push_back(v);
                made.push_back(index);
            }
            // A corner is visited once, so the index read above was still an old one. `vertices`
            // has to stay untouched until the loop is done.
            triangles[corner.triangle].corners[corner.corner] = index;
        }
    }
    vertices = std::move(fresh);
}

// Removes the sideways part of normals on the plane x = 0. A half and its mirror image then have
// the same normal there, and no seam shows in the shading.
void Surface::flattenMiddle() {
    for (Vertex& v : vertices)
        if (std::abs(v.position.x) < 1e-4f) v.normal = maths::normalized(Vec3(0, v.normal.y, v.normal.z));
}

namespace {

using Splits = std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t>;

// Two convex shapes are apart exactly if an edge of one has the whole other shape on its outer
// side. The piece is counter-clockwise, but a projected triangle may run either way, hence `turn`.
// Shapes that merely share an edge do not count as touching.
bool touches(const Polygon& piece, const std::array<Vec2, 3>& t) {
    auto apart = [](const auto& one, const auto& other, float turn) {
        for (std::size_t i = 0; i < one.size(); ++i) {
            Vec2 from = one[i], along = one[(i + 1) % one.size()] - from;
            bool allOut = true;
            for (Vec2 p : other) allOut = allOut && turn * cross2(along, p - from) <= 1e-9f;
            if (allOut) return true;
        }
        return false;
    };
    float turn = cross2(t[1] - t[0], t[2] - t[0]) < 0 ? -1.0f : 1.0f;
    return !apart(piece, t, 1) && !apart(t, piece, turn);
}

// Splits the triangles that still have a whole edge where their neighbour was split.
void followSplits(std::vector<Surface::Triangle>& triangles, const Splits& splits) {
    // The size is read again in each round, so halves added at the end get their turn too.
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        for (bool again = true; again;) {
            again = false;
            for (std::size_t k = 0; k < 3 && !again; ++k) {
                auto c = triangles[i].corners;
                std::uint32_t a = c[k], b = c[(k + 1) % 3], other = c[(k + 2) % 3];
                // The smaller index comes first, as in the keys that cut() makes.
                auto found = splits.find(std::minmax(a, b));
                if (found == splits.end()) continue;
                // The first half stays in this place and is tested again, as another of its edges
                // may be split too. Left whole, an edge beside a split one could open a crack.
                triangles[i].corners = {a, found->second, other};
                triangles.push_back({{found->second, b, other}, triangles[i].tag});
                again = true;
            }
        }
    }
}

// Removes vertices made by a cut that its outline does not need: only where the surface stays exactly the same.
void dropNeedless(Surface& s, std::uint32_t firstFresh, int newTag) {
    // For each vertex made by the cut, the triangles that use it. Entries go stale as vertices are
    // merged, which is why the loop below checks them again.
    std::vector<std::vector<std::size_t>> around(s.vertices.size() - firstFresh);
    for (std::size_t i = 0; i < s.triangles.size(); ++i)
        for (std::uint32_t c : s.triangles[i].corners)
            if (c >= firstFresh) around[c - firstFresh].push_back(i);
    std::vector<bool> gone(s.triangles.size());
    auto faceOf = [&](const std::array<std::uint32_t, 3>& c) {
        Vec3 a = s.vertices[c[0]].position;
        return glm::cross(s.vertices[c[1]].position - a, s.vertices[c[2]].position - a);
    };
    for (std::uint32_t m = firstFresh; m < s.vertices.size(); ++m) {
        std::vector<std::size_t> own;
        std::map<std::uint32_t, std::vector<int>> sides; // neighbour: tags left and right of the edge to it
        bool needed = false;
        for (std::size_t i : around[m - firstFresh]) {
            const auto& t = s.triangles[i];
            if (gone[i] || std::find(t.corners.begin(), t.corners.end(), m) == t.corners.end()) continue;
            own.push_back(i);
            // Vertices of the new region form its outline and stay.
            needed = needed || t.tag == newTag;
            for (std::uint32_t c : t.corners)
                if (c != m) sides[c].push_back(t.tag);
        }
        if (needed || own.empty()) continue;
        std::vector<std::uint32_t> borders, targets;
        for (const auto& [n, tags] : sides) {
            // An edge inside a region has two triangles of the same tag. Anything else is a rim or
            // the line between two regions, which must keep its course.
            if (tags.size() != 2 || tags[0] != tags[1]) borders.push_back(n);
            targets.push_back(n);
        }
        Vec3 at = s.vertices[m].position;
        if (!borders.empty()) {
            // On such a line the vertex may go only if exactly two border edges meet there in a
            // straight line, and then it may only slide along the line to one of their ends.
            if (borders.size() != 2) continue;
            Vec3 a = s.vertices[borders[0]].position - at, b = s.vertices[borders[1]].position - at;
            if (glm::length(glm::cross(maths::normalized(a), maths::normalized(b))) > 1e-3f) continue;
            targets = borders;
        }
        for (std::uint32_t n : targets) {
            bool same = true;
            for (std::size_t i : own) {
                auto c = s.triangles[i].corners;
                // Triangles that hold both m and n collapse and vanish; the others must keep their
                // direction and some area.
                if (std::find(c.begin(), c.end(), n) != c.end()) continue;
                Vec3 before = maths::normalized(faceOf(c));
                std::replace(c.begin(), c.end(), m, n);
                Vec3 after = faceOf(c);
                same = same && glm::length(after) > 1e-8f && glm::dot(before, maths::normalized(after)) > 0.99999f;
            }
            if (!same) continue;
            for (std::size_t i : own) {
                auto& c = s.triangles[i].corners;
                if (std::find(c.begin(), c.end(), n) != c.end()) gone[i] = true;
                std::replace(c.begin(), c.end(), m, n);
                // n takes over the triangle, so that a later round for n sees its full
                // surroundings.
                if (n >= firstFresh && !gone[i]) around[n - firstFresh].push_back(i);
            }
            break;
        }
    }
    std::size_t kept = 0;
    for (std::size_t i = 0; i < s.triangles.size(); ++i)
        if (!gone[i]) s.triangles[kept++] = s.triangles[i];
    s.triangles.resize(kept);
}

} // namespace

// Gives `newTag` to the part of the surface whose projection lies inside the outline. Each convex
// piece cuts the triangles it touches along its edges, one edge after another; what is inside of
// all edges gets the tag, and the trimmings keep their old one. `onlyTags`, if not empty, and
// `filter`, if set, limit which triangles take part.
void Surface::cut(const Polygon& outline, const Projection& projection, int newTag, const std::vector<int>& onlyTags,
                  const Filter& filter) {
    // Corners this near to a cutting line count as on it, which avoids splitting off slivers.
    constexpr float kOnLine = 2e-5f;
    constexpr int kFresh = -1000; // while cutting, so that an older region of the same tag is left alone
    auto firstFresh = static_cast<std::uint32_t>(vertices.size());
    // Runs parallel to `vertices`, so a vertex added below must be added here as well.
    std::vector<Vec2> flat;
    flat.reserve(vertices.size());
    for (const Vertex& v : vertices) flat.push_back(projection(v));

    for (const Polygon& piece : convexPieces(outline)) {
        std::vector<Triangle> open, kept;
        for (const Triangle& t : triangles) {
            // Triangles marked by an earlier piece are left alone. The touch test matters because
            // a cutting line is endless and would otherwise split triangles far outside the piece.
            bool fits = t.tag != kFresh && touches(piece, {flat[t.corners[0]], flat[t.corners[1]], flat[t.corners[2]]}) &&
                        (onlyTags.empty() || std::find(onlyTags.begin(), onlyTags.end(), t.tag) != onlyTags.end()) &&
                        (!filter || filter(vertices[t.corners[0]], vertices[t.corners[1]], vertices[t.corners[2]]));
            (fits ? open : kept).push_back(t);
        }
        // Remembers the new vertex on a split edge, so that both triangles beside the edge use the
        // same one and no gap opens.
        Splits splits;
        for (std::size_t e = 0; e < piece.size(); ++e) {
            Vec2 from = piece[e], along = glm::normalize(piece[(e + 1) % piece.size()] - from);
            auto side = [&](std::uint32_t v) {
                float d = cross2(along, flat[v] - from);
                return std::abs(d) < kOnLine ? 0.0f : d;
            };
            auto split = [&](std::uint32_t a, std::uint32_t b) {
                if (a > b) std::swap(a, b);
                auto [entry, fresh] = splits.try_emplace({a, b}, 0);
                if (fresh) {
                    // The sides differ in sign here, so the divisor is not 0. With da = 0.3 and db
                    // = -0.1, t is 0.75.
                    float da = side(a), db = side(b), t = da / (da - db);
                    Vertex v, va = vertices[a], vb = vertices[b];
                    v.position = glm::mix(va.position, vb.position, t);
                    v.normal = maths::normalized(glm::mix(va.normal, vb.normal, t));
                    v.place = glm::mix(va.place, vb.place, t);
                    v.uv = glm::mix(va.uv, vb.uv, t);
                    entry->second = static_cast<std::uint32_t>(vertices.size());
                    vertices.push_back(v);
                    // Blended instead of projected again, so the point stays on the straight edge
                    // in the plane even if the projection is curved.
                    flat.push_back(glm::mix(flat[a], flat[b], t));
                }
                return entry->second;
            };
            std::vector<Triangle> next;
            for (const Triangle& t : open) {
                std::array<float, 3> d{side(t.corners[0]), side(t.corners[1]), side(t.corners[2])};
                bool anyIn = d[0] > 0 || d[1] > 0 || d[2] > 0, anyOut = d[0] < 0 || d[1] < 0 || d[2] < 0;
                // Triangles wholly on one side need no split. One whose corners all lie on the
                // line counts as inside and goes on to the next edge.
                if (!anyOut || !anyIn) {
                    (anyOut ? kept : next).push_back(t);
                    continue;
                }
                std::vector<std::uint32_t> in, out;
                for (std::size_t k = 0; k < 3; ++k) {
                    std::uint32_t v = t.corners[k], w = t.corners[(k + 1) % 3];
                    float dv = d[k], dw = d[(k + 1) % 3];
                    // A corner on the line joins both rings. With one corner inside and two
                    // outside, `in` gets 3 corners and `out` gets 4, both in the order of the
                    // triangle.
                    if (dv >= 0) in.push_back(v);
                    if (dv <= 0) out.push_back(v);
                    if ((dv > 0 && dw < 0) || (dv < 0 && dw > 0)) {
                        std::uint32_t m = split(v, w);
                        in.push_back(m);
                        out.push_back(m);
                    }
                }
                auto fan = [&](const std::vector<std::uint32_t>& ring, std::vector<Triangle>& to) {
                    // Becomes 0 or 1: a ring of four is divided along its shorter diagonal.
                    std::size_t start =
                        ring.size() == 4 && glm::distance(vertices[ring[1]].position, vertices[ring[3]].position) <
                                                glm::distance(vertices[ring[0]].position, vertices[ring[2]].position);
                    for (std::size_t k = 1; k + 1 < ring.size(); ++k)
                        to.push_back({{ring[start], ring[start + k], ring[(start + k + 1) % ring.size()]}, t.tag});
                };
                fan(in, next);
                fan(out, kept);
            }
            open = std::move(next);
        }
        for (Triangle t : open) {
            t.tag = kFresh;
            kept.push_back(t);
        }
        triangles = std::move(kept);
        // Neighbours outside the piece, or refused by the filter, were not cut themselves but may
        // border on a split edge.
        followSplits(triangles, splits);
    }
    // Has to come before the retagging, while the fresh region can still be told from an older one
    // with the same tag.
    dropNeedless(*this, firstFresh, kFresh);
    retag(kFresh, newTag);
}

// Moves the triangles of a tag into a surface of their own. The result is compacted, while this
// surface keeps all its vertices so that its indices remain valid.
Surface Surface::take(int tag) {
    Surface result;
    result.vertices = vertices;
    std::vector<Triangle> rest;
    for (const Triangle& t : triangles) (t.tag == tag ? result.triangles : rest).push_back(t);
    triangles = std::move(rest);
    result.compact();
    return result;
}

// The vertices stay behind, and minimum() and maximum() go on counting them until compact() is
// called.
void Surface::remove(int tag) {
    std::erase_if(triangles, [&](const Triangle& t) { return t.tag == tag; });
}

void Surface::retag(int from, int to) {
    for (Triangle& t : triangles)
        if (t.tag == from) t.tag = to;
}

// Finds the edges that have the region on one side only. They keep the direction of their
// triangle, which later decides where walls face.
std::vector<Surface::Edge> Surface::border(int tag, bool withMiddle) const {
    // Edges are matched by position: sharp lines have two vertices in one place.
    std::map<std::pair<PlaceKey, PlaceKey>, Edge> open;
    for (const Triangle& t : triangles) {
        if (t.tag != tag) continue;
        for (std::size_t k = 0; k < 3; ++k) {
            std::uint32_t a = t.corners[k], b = t.corners[(k + 1) % 3];
            PlaceKey ka(vertices[a].position), kb(vertices[b].position);
            if (ka == kb) continue;
            // Neighbouring triangles run along their common edge in opposite directions, so the
            // second one cancels the first and the rim is left over.
            if (!open.erase({kb, ka})) open.insert({{ka, kb}, {a, b}});
        }
    }
    std::vector<Edge> result;
    for (const auto& [key, edge] : open) {
        // Edges on the plane x = 0 are where a mirrored half joins, so a wall there would end up
        // inside the body.
        bool middle = std::abs(vertices[edge.a].position.x) < 1e-4f && std::abs(vertices[edge.b].position.x) < 1e-4f;
        if (!middle || withMiddle) result.push_back(edge);
    }
    return result;
}

namespace {
// Adds a flat four-cornered face with vertices of its own, so its edges stay hard. The normal sums
// both halves and still holds when one has no area. a and d take place and uv from va, b and c
// from vb.
void wall(Surface& s, Vec3 a, Vec3 b, Vec3 c, Vec3 d, const Surface::Vertex& va, const Surface::Vertex& vb, int tag) {
    Vec3 n = maths::normalized(glm::cross(b - a, c - a) + glm::cross(c - a, d - a));
    if (glm::length(n) == 0) return;
    auto first = static_cast<std::uint32_t>(s.vertices.size());
    for (auto [p, v] : {std::pair{a, &va}, {b, &vb}, {c, &vb}, {d, &va}}) s.vertices.push_back({p, n, v->place, v->uv});
    s.triangles.push_back({{first, first + 1, first + 2}, tag});
    s.triangles.push_back({{first, first + 2, first + 3}, tag});
}
} // namespace

// The ways follow one another: (0,0,1) and then (0,1,0) give two strips, the second starting where
// the first ended.
void Surface::extrude(const std::vector<Edge>& edges, const std::vector<Vec3>& ways, int tag) {
    for (const Edge& e : edges) {
        // Copies, because wall() adds to `vertices` and may move the array.
        Vertex va = vertices[e.a], vb = vertices[e.b];
        Vec3 a = va.position, b = vb.position;
        for (Vec3 way : ways) {
            wall(*this, a, b, b + way, a + way, va, vb, tag);
            a += way, b += way;
        }
    }
}

namespace {
// Moves a region and closes the gap around it with walls. The border is taken first, while the
// region still lies in its old place, and the old vertices remain for the neighbours and the
// walls.
template <typename Way> void moveRegion(Surface& s, int tag, int wallTag, Way way) {
    std::vector<Surface::Edge> edges = s.border(tag);
    std::map<std::uint32_t, std::uint32_t> moved;
    // Where sharp lines have several vertices in one place, all move together.
    std::map<PlaceKey, std::pair<Vec3, int>> ways;
    for (const auto& t : s.triangles) {
        if (t.tag != tag) continue;
        for (std::uint32_t c : t.corners) {
            auto& [sum, count] = ways[PlaceKey(s.vertices[c].position)];
            // The ways of all corners in one place are averaged. Two corners with (0,0,1) and
            // (1,0,0) both move by (0.5, 0, 0.5), so a sharp line does not tear open.
            sum += way(s.vertices[c]);
            ++count;
        }
    }
    auto target = [&](std::uint32_t c) {
        const auto& [sum, count] = ways.at(PlaceKey(s.vertices[c].position));
        return s.vertices[c].position + sum / static_cast<float>(count);
    };
    std::vector<std::array<Vec3, 4>> corners;
    for (const auto& e : edges) corners.push_back({s.vertices[e.a].position, s.vertices[e.b].position, target(e.b), target(e.a)});
    for (std::size_t i = 0; i < s.triangles.size(); ++i) {
        if (s.triangles[i].tag != tag) continue;
        for (std::uint32_t& c : s.triangles[i].corners) {
            // A shared vertex is copied once, at its first use, and the copy serves all triangles
            // of the region.
            auto [entry, fresh] = moved.try_emplace(c, 0);
            if (fresh) {
                Surface::Vertex v = s.vertices[c];
                v.position = target(c);
                entry->second = static_cast<std::uint32_t>(s.vertices.size());
                s.vertices.push_back(v);
            }
            c = entry->second;
        }
    }
    for (std::size_t i = 0; i < edges.size(); ++i) {
        const auto& q = corners[i];
        Surface::Vertex va = s.vertices[edges[i].a], vb = s.vertices[edges[i].b];
        // The quad runs along the old edge and back along the moved one. A raised region thus gets
        // walls facing outwards, a sunken one walls facing into the hollow.
        wall(s, q[0], q[1], q[2], q[3], va, vb, wallTag);
    }
}
} // namespace

// Moves along the normals, so a curved region grows or shrinks with its form; a negative distance
// sinks it.
void Surface::push(int tag, float distance, int wallTag) {
    moveRegion(*this, tag, wallTag, [&](const Vertex& v) { return v.normal * distance; });
}
// The same way for all vertices, so the region keeps its exact shape.
void Surface::pushAlong(int tag, Vec3 way, int wallTag) {
    moveRegion(*this, tag, wallTag, [&](const Vertex&) { return way; });
}

// Drops unused vertices and numbers the rest in the order the triangles first use them. Indices
// and edges kept from before no longer fit.
void Surface::compact() {
    std::vector<std::uint32_t> place(vertices.size(), UINT32_MAX);
    std::vector<Vertex> used;
    for (Triangle& t : triangles) {
        for (std::uint32_t& c : t.corners) {
            if (place[c] == UINT32_MAX) {
                place[c] = static_cast<std::uint32_t>(used.size());
                used.push_back(vertices[c]);
            }
            c = place[c];
        }
    }
    vertices = std::move(used);
}

Vec3 Surface::minimum() const {
    // An empty surface gives 1e9, and maximum() -1e9, so minimum above maximum means there is
    // nothing.
    Vec3 result(1e9f);
    for (const Vertex& v : vertices) result = glm::min(result, v.position);
    return result;
}
Vec3 Surface::maximum() const {
    Vec3 result(-1e9f);
    for (const Vertex& v : vertices) result = glm::max(result, v.position);
    return result;
}

// Finds the nearest front face along the ray and blends its vertex values at the point hit. `way`
// need not have length 1; distances count in its lengths. On a miss `found` is left unchanged.
bool Surface::hit(Vec3 from, Vec3 way, Vertex& found) const {
    float best = 1e9f;
    for (const Triangle& t : triangles) {
        const Vertex &a = vertices[t.corners[0]], &b = vertices[t.corners[1]], &c = vertices[t.corners[2]];
        Vec3 e1 = b.position - a.position, e2 = c.position - a.position;
        // Faces seen from behind do not count, so a ray starting inside a closed body passes out
        // through it.
        if (glm::dot(glm::cross(e1, e2), way) >= 0) continue;
        Vec3 p = glm::cross(way, e2);
        float det = glm::dot(e1, p);
        if (std::abs(det) < 1e-12f) continue;
        Vec3 s = from - a.position, q = glm::cross(s, e1);
        // u and v are the weights of b and c, and a gets the rest; a negative weight or a sum
        // above 1 lies outside the triangle.
        float u = glm::dot(s, p) / det, v = glm::dot(way, q) / det, distance = glm::dot(e2, q) / det;
        if (u < 0 || v < 0 || u + v > 1 || distance < 0 || distance >= best) continue;
        best = distance;
        float w = 1 - u - v;
        found.position = from + way * distance;
        found.normal = maths::normalized(a.normal * w + b.normal * u + c.normal * v);
        found.place = a.place * w + b.place * u + c.place * v;
        found.uv = a.uv * w + b.uv * u + c.uv * v;
    }
    return best < 1e9f;
}

MeshData Surface::mesh(const std::function<std::string(int)>& material) const {
    // A map, so the parts come out in rising order of tags.
    std::map<int, std::vector<std::uint32_t>> runs;
    Surface packed = *this;
    // Triangles without area are left out of the copy. Its indices still match `vertices` here;
    // they change with compact(), which therefore has to come after.
    std::erase_if(packed.triangles, [&](const Triangle& t) {
        Vec3 a = vertices[t.corners[0]].position, b = vertices[t.corners[1]].position, c = vertices[t.corners[2]].position;
        return glm::length(glm::cross(b - a, c - a)) < 1e-9f;
    });
    packed.compact();
    for (const Triangle& t : packed.triangles) runs[t.tag].insert(runs[t.tag].end(), t.corners.begin(), t.corners.end());
    MeshData mesh;
    for (const Vertex& v : packed.vertices) {
        mesh.positions.push_back(v.position);
        // A normal that was not set, or cancelled out to nearly nothing, is replaced by straight
        // up.
        mesh.normals.push_back(glm::length(v.normal) > 0.5f ? v.normal : kUp);
        mesh.uvs.push_back(v.uv);
    }
    for (const auto& [tag, indices] : runs) {
        mesh.parts.push_back(
            {material(tag), static_cast<std::uint32_t>(mesh.indices.size()), static_cast<std::uint32_t>(indices.size())});
        mesh.indices.insert(mesh.indices.end(), indices.begin(), indices.end());
    }
    mesh.mergeParts();
    return mesh;
}

} // namespace shapes
