/*
 * Thins a mesh by moving one point at a time onto a neighbour, cheapest move first, until a
 * triangle count or an error bound is reached. Vertices in one place are first joined to points,
 * which carry the planes of their faces and lines as a sum of squared distances. Possible moves
 * wait in a queue and are checked for age and for damage to the surface when their turn comes. A
 * move that passes rewires triangles in place, merges the two error sums and queues new moves
 * around the survivor.
 */
#include "MeshShapes.h"

#include <algorithm>
#include <map>
#include <queue>

namespace shapes {

namespace {

// Sum of squared distances to planes, as a quadratic form.
struct Quadric {
    // The ten different entries of a symmetric 4x4 matrix. They simply add up, so merging two
    // points needs no list of planes.
    double xx = 0, xy = 0, xz = 0, xw = 0, yy = 0, yz = 0, yw = 0, zz = 0, zw = 0, ww = 0;
    // n must have length 1 for the result to be a distance. With n = (0, 1, 0), through = (0, 2,
    // 0) and weight 3: yy = 3, yw = -6, ww = 12, and at (0, 5, 0) the sum is 75 - 60 + 12 = 27,
    // three times the squared distance 3.
    void addPlane(Vec3 n, Vec3 through, double weight) {
        double a = n.x, b = n.y, c = n.z, d = -glm::dot(n, through);
        xx += weight * a * a, xy += weight * a * b, xz += weight * a * c, xw += weight * a * d;
        yy += weight * b * b, yz += weight * b * c, yw += weight * b * d;
        zz += weight * c * c, zw += weight * c * d, ww += weight * d * d;
    }
    void add(const Quadric& q) {
        xx += q.xx, xy += q.xy, xz += q.xz, xw += q.xw, yy += q.yy, yz += q.yz, yw += q.yw, zz += q.zz, zw += q.zw, ww += q.ww;
    }
    double at(Vec3 p) const {
        double x = p.x, y = p.y, z = p.z;
        return xx * x * x + yy * y * y + zz * z * z + 2 * (xy * x * y + xz * x * z + yz * y * z + xw * x + yw * y + zw * z) + ww;
    }
};

struct Step {
    double cost;
    std::uint32_t from, to;
    std::uint32_t stamp; // of `from` and `to` together, to notice outdated steps
    // Turned round, because priority_queue puts the largest on top and the cheapest is wanted.
    bool operator<(const Step& other) const { return cost > other.cost; }
};

} // namespace

// Points move only onto existing ones, so no new vertex arises. `target` can be undershot, as one
// step may remove two triangles. The result lists after each step the largest error so far, as a
// length, and the triangles left.
std::vector<Surface::SimplifyStep> Surface::simplify(std::size_t target, float tolerance, const std::set<PlaceKey>& fixed) {
    // Points: vertices in one place, whatever their normals.
    std::map<PlaceKey, std::uint32_t> places;
    std::vector<std::uint32_t> pointOf(vertices.size());
    std::vector<Vec3> points;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        Vec3 p = vertices[i].position;
        auto [entry, fresh] = places.try_emplace(PlaceKey(p), static_cast<std::uint32_t>(points.size()));
        if (fresh) points.push_back(p);
        pointOf[i] = entry->second;
    }
    auto corner = [&](std::size_t t, std::size_t k) { return pointOf[triangles[t].corners[k % 3]]; };
    std::vector<bool> gone(triangles.size());
    std::vector<std::vector<std::uint32_t>> around(points.size());
    std::vector<std::vector<std::uint32_t>> variants(points.size()); // the vertices of a point
    std::vector<Quadric> errors(points.size());
    std::size_t left = 0;
    struct Side {
        std::uint32_t triangle, a, b;
    };
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::vector<Side>> edges;
    for (std::uint32_t t = 0; t < triangles.size(); ++t) {
        std::uint32_t a = corner(t, 0), b = corner(t, 1), c = corner(t, 2);
        if (a == b || b == c || c == a) {
            gone[t] = true;
            continue;
        }
        ++left;
        Vec3 face = glm::cross(points[b] - points[a], points[c] - points[a]);
        float area = glm::length(face) / 2;
        Vec3 n = maths::normalized(face);
        for (std::size_t k = 0; k < 3; ++k) {
            std::uint32_t p = corner(t, k), q = corner(t, k + 1);
            around[p].push_back(t);
            variants[p].push_back(triangles[t].corners[k]);
            if (area > 0) errors[p].addPlane(n, points[p], area);
            edges[std::minmax(p, q)].push_back({t, triangles[t].corners[k], triangles[t].corners[(k + 1) % 3]});
        }
    }
    // Lines that must keep their place: where a region, a sharp line or the surface ends.
    std::vector<int> lines(points.size());
    std::vector<Vec3> lineWays(points.size(), Vec3(0)); // sum of the directions of a point's lines: long at a corner
    for (const auto& [edge, sides] : edges) {
        bool plain = sides.size() == 2 && triangles[sides[0].triangle].tag == triangles[sides[1].triangle].tag;
        if (plain) {
            auto same = [&](std::uint32_t v, std::uint32_t w) {
                return v == w || (glm::dot(vertices[v].normal, vertices[w].normal) > 0.995f &&
                                  glm::distance(vertices[v].uv, vertices[w].uv) < 0.02f);
            };
            // Neighbours run along their common edge in opposite directions, so the a of one meets
            // the b of the other.
            plain = same(sides[0].a, sides[1].b) && same(sides[0].b, sides[1].a);
        }
        if (plain) continue;
        Vec3 a = points[edge.first], b = points[edge.second], along = maths::normalized(b - a);
        // The count decides what a point may do: 0 is free, 1 or 2 lies on a line, 3 or more may
        // not move, though others may still move onto it.
        ++lines[edge.first], ++lines[edge.second];
        // Each direction points away from its point, so a straight line cancels to 0 and a right
        // angle sums to 1.41. A turn of more than about 44 degrees passes the 0.75 below.
        lineWays[edge.first] += along, lineWays[edge.second] -= along;
        for (const Side& side : sides) {
            // A plane through the line and upright on the surface: sliding along the line costs
            // nothing, leaving it sideways does.
            Vec3 n = maths::normalized(glm::cross(along, vertices[side.a].normal));
            double weight = glm::distance(a, b) * glm::distance(a, b) * 4;
            errors[edge.first].addPlane(n, a, weight);
            errors[edge.second].addPlane(n, a, weight);
        }
    }

    for (std::size_t i = 0; i < points.size(); ++i)
        if (lines[i] == 2 && glm::length(lineWays[i]) > 0.75f) lines[i] = 3; // corners stay
    for (std::size_t i = 0; i < points.size() && !fixed.empty(); ++i)
        if (fixed.contains(PlaceKey(points[i]))) lines[i] = 3;

    std::vector<std::uint32_t> stamps(points.size());
    std::vector<bool> dead(points.size());
    std::priority_queue<Step> queue;
    // Picks the vertex at `to` that resembles `like` most in normal and uv, so that the two sides
    // of a sharp edge or seam stay apart.
    auto bestVariant = [&](std::uint32_t to, const Vertex& like) {
        std::uint32_t best = variants[to][0];
        float bestScore = -10;
        for (std::uint32_t v : variants[to]) {
            float score = glm::dot(vertices[v].normal, like.normal) - 2 * glm::distance(vertices[v].uv, like.uv);
            if (score > bestScore) best = v, bestScore = score;
        }
        return best;
    };
    auto offer = [&](std::uint32_t from, std::uint32_t to) {
        if (lines[from] > 2) return; // where lines meet
        // A point on a line may not move inwards; the opposite move is allowed.
        if (lines[from] > 0 && lines[to] == 0) return;
        double area = 1e-7;
        for (std::uint32_t t : around[from]) {
            if (gone[t]) continue;
            area += glm::length(
                        glm::cross(points[corner(t, 1)] - points[corner(t, 0)], points[corner(t, 2)] - points[corner(t, 0)])) /
                    2;
        }
        double cost = std::max(0.0, errors[from].at(points[to]));
        // Bent reflections show as much as a moved outline.
        float bend = 0;
        for (std::uint32_t v : variants[from])
            bend = std::max(bend, 1 - glm::dot(vertices[v].normal, vertices[bestVariant(to, vertices[v])].normal));
        // Division by the area takes the weights out again and leaves a squared length, comparable
        // with `limit`. The bend adds to it: points 0.1 apart with normals 60 degrees apart give
        // 0.01 * 0.5 * 3 = 0.015.
        cost = cost / area + std::pow(glm::distance(points[from], points[to]), 2) * bend * 3;
        queue.push({cost, from, to, stamps[from] + stamps[to]});
    };
    auto offerAround = [&](std::uint32_t p) {
        for (std::uint32_t t : around[p]) {
            if (gone[t]) continue;
            for (std::size_t k = 0; k < 3; ++k) {
                std::uint32_t q = corner(t, k);
                if (q != p) offer(p, q), offer(q, p);
            }
        }
    };
    for (const auto& [edge, sides] : edges) offer(edge.first, edge.second), offer(edge.second, edge.first);

    double limit = double(tolerance) * tolerance, reached = 0;
    std::vector<SimplifyStep> course{{0, left}};
    while (left > target && !queue.empty()) {
        Step step = queue.top();
        if (step.cost > limit) break;
        queue.pop();
        std::uint32_t from = step.from, to = step.to;
        // Stamps only grow, so an equal sum means that no point has been merged into either one
        // since the offer.
        if (dead[from] || dead[to] || stamps[from] + stamps[to] != step.stamp) continue;
        std::vector<std::uint32_t> own, shared, neighbours, others;
        for (std::uint32_t t : around[from]) {
            if (gone[t]) continue;
            bool both = corner(t, 0) == to || corner(t, 1) == to || corner(t, 2) == to;
            (both ? shared : own).push_back(t);
            for (std::size_t k = 0; k < 3; ++k) neighbours.push_back(corner(t, k));
        }
        if (shared.empty()) continue;
        // On a line only along it.
        bool sound = true;
        if (lines[from] > 0) {
            // Both ends may lie on lines while the edge between them does not. It does if it has
            // one triangle, two tags or, as tested below, a jump in normal or uv.
            bool alongLine = shared.size() == 1 || triangles[shared[0]].tag != triangles[shared[1]].tag;
            if (!alongLine && shared.size() == 2) {
                auto vertexAt = [&](std::uint32_t t) {
                    for (std::size_t k = 0; k < 3; ++k)
                        if (corner(t, k) == from) return vertices[triangles[t].corners[k]];
                    return Vertex();
                };
                Vertex one = vertexAt(shared[0]), other = vertexAt(shared[1]);
                alongLine = glm::dot(one.normal, other.normal) < 0.995f || glm::distance(one.uv, other.uv) > 0.02f;
            }
            sound = alongLine;
        }
        // No folds and no needles.
        for (std::uint32_t t : own) {
            Vec3 p[3], q[3], shine(0); // shine: sum of the normals
            for (std::size_t k = 0; k < 3; ++k) {
                const Vertex& v = vertices[triangles[t].corners[k]];
                shine += corner(t, k) == from ? vertices[bestVariant(to, v)].normal : v.normal;
                p[k] = points[corner(t, k)];
                q[k] = corner(t, k) == from ? points[to] : p[k];
            }
            // A cross product is twice the area: with a longest side of 1 the height must exceed
            // 0.02, unless the triangle keeps over 90 % of its area. The first 0.6 lets a face
            // turn by about 53 degrees.
            Vec3 before = glm::cross(p[1] - p[0], p[2] - p[0]), after = glm::cross(q[1] - q[0], q[2] - q[0]);
            float longest = std::max({glm::distance(q[0], q[1]), glm::distance(q[1], q[2]), glm::distance(q[2], q[0])});
            sound = sound && glm::dot(maths::normalized(before), maths::normalized(after)) > 0.6f &&
                    glm::dot(maths::normalized(after), shine) > 0.6f &&
                    (glm::length(after) > longest * longest * 0.02f || glm::length(after) > glm::length(before) * 0.9f);
        }
        // Both may share only the neighbours of their common triangles, else the surface would pinch.
        if (sound) {
            std::sort(neighbours.begin(), neighbours.end());
            neighbours.erase(std::unique(neighbours.begin(), neighbours.end()), neighbours.end());
            for (std::uint32_t t : around[to])
                if (!gone[t])
                    for (std::size_t k = 0; k < 3; ++k) others.push_back(corner(t, k));
            std::sort(others.begin(), others.end());
            others.erase(std::unique(others.begin(), others.end()), others.end());
            std::vector<std::uint32_t> common;
            std::set_intersection(neighbours.begin(), neighbours.end(), others.begin(), others.end(), std::back_inserter(common));
            // The common points are `from`, `to` and the third corner of each shared triangle: 4
            // inside a surface, 3 at its rim.
            sound = common.size() == shared.size() + 2;
        }
        if (!sound) continue;
        for (std::uint32_t t : own) {
            for (std::uint32_t& c : triangles[t].corners)
                if (pointOf[c] == from) c = bestVariant(to, vertices[c]);
            around[to].push_back(t);
        }
        for (std::uint32_t t : shared) gone[t] = true;
        left -= shared.size();
        dead[from] = true;
        errors[to].add(errors[from]);
        // Raised before offerAround(), so that the new steps bear the new stamp and the older ones
        // of `to` fall out.
        ++stamps[to];
        offerAround(to);
        // A step queued later can be cheaper than one already done; the maximum keeps the course
        // from falling.
        reached = std::max(reached, step.cost);
        course.push_back({static_cast<float>(std::sqrt(reached)), left});
    }
    std::size_t kept = 0;
    for (std::size_t i = 0; i < triangles.size(); ++i)
        if (!gone[i]) triangles[kept++] = triangles[i];
    triangles.resize(kept);
    compact();
    return course;
}

// Everything off the borders is held fixed, so only points on them move, and of these simplify()
// still holds corners and places where lines meet. Target 0 sets no count to stop at, so the
// tolerance or a lack of possible steps ends it.
std::set<PlaceKey> Surface::thinBorders(const std::vector<int>& tags, float tolerance) {
    auto borders = [&] {
        std::set<PlaceKey> places;
        for (int tag : tags)
            for (Edge edge : border(tag)) places.emplace(vertices[edge.a].position), places.emplace(vertices[edge.b].position);
        return places;
    };
    std::set<PlaceKey> movable = borders(), fixed;
    for (const Vertex& v : vertices)
        if (!movable.contains(PlaceKey(v.position))) fixed.emplace(v.position);
    simplify(0, tolerance, fixed);
    // Collected anew, since some of the earlier places may be gone.
    return borders();
}

} // namespace shapes
