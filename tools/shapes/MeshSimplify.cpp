/*
 * Reduces a surface's triangle count by collapsing edges, cheapest first, with quadric errors as
 * the measure of damage. Vertices in one place become one point, points collect the planes of
 * their triangles and lines, and both directions of each edge are offered to a priority queue as
 * moves. Shape checks run only when a move is taken from the queue; after it, the edges of the
 * surviving point are offered afresh. Triangles are rewritten in place while vertices stay
 * untouched, so indices hold until the final compact. Thinning borders uses the same path with all
 * other points fixed.
 */
#include "MeshShapes.h"

#include <algorithm>
#include <map>
#include <queue>

namespace shapes {

namespace {

// Sum of squared distances to planes, as a quadratic form.
struct Quadric {
    // Coefficients of the sum of weight * (ax + by + cz + d)^2; kept as a sum, two points merge by
    // plain addition. The plane x = 1 with weight 2 gives xx = 2, xw = -2, ww = 2, so at x = 3 the
    // result is 18 - 12 + 2 = 8, twice the squared distance 4.
    double xx = 0, xy = 0, xz = 0, xw = 0, yy = 0, yz = 0, yw = 0, zz = 0, zw = 0, ww = 0;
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
    // Turned round because std::priority_queue hands out the largest element, and the cheapest
    // step has to come first.
    bool operator<(const Step& other) const { return cost > other.cost; }
};

// Takes triangles away by moving one point after the other onto a neighbour, the least seen move first.
// A point is all vertices in one place, whatever their normals.
class Simplifier {
public:
    Simplifier(Surface& surface, const std::set<PlaceKey>& fixed)
        : vertices_(surface.vertices), triangles_(surface.triangles), gone_(triangles_.size()) {
        // The order matters: linking needs the point of each vertex, lines need the finished
        // edges, and offers need both lines and errors.
        findPoints();
        const Edges edges = linkTriangles();
        findLines(edges, fixed);
        for (const auto& [edge, sides] : edges) offer(edge.first, edge.second), offer(edge.second, edge.first);
    }

    std::vector<Surface::SimplifyStep> run(std::size_t target, float tolerance) {
        // Costs are squared distances, so the tolerance is squared as well and the root is taken
        // only for the report.
        const double limit = double(tolerance) * tolerance;
        double reached = 0;
        std::vector<Surface::SimplifyStep> course{{0, left_}};
        // A move inside the surface removes two triangles, so the count can end below the target:
        // 11 with target 10 becomes 9.
        while (left_ > target && !queue_.empty() && !(queue_.top().cost > limit)) {
            const Step step = queue_.top();
            queue_.pop();
            const Point &from = points_[step.from], &to = points_[step.to];
            // Stamps only grow, so an equal sum means that neither point has taken in another
            // since the offer. Dropping outdated steps loses nothing, as make offers the current
            // pairs again.
            if (from.dead || to.dead || from.stamp + to.stamp != step.stamp) continue;
            const Move move = plan(step);
            // The test for empty comes first because leavesLine reads the first shared triangle. A
            // refused pair comes back only when one of its points takes in another.
            if (move.shared.empty() || leavesLine(move) || folds(move) || pinches(move)) continue;
            make(move);
            // A later step can be cheaper than an earlier one; the maximum keeps the reported
            // error from falling.
            reached = std::max(reached, step.cost);
            course.push_back({static_cast<float>(std::sqrt(reached)), left_});
        }
        // Triangles that had two corners in one place from the start are marked gone too, so they
        // drop out here even if nothing moved.
        std::size_t kept = 0;
        for (std::size_t i = 0; i < triangles_.size(); ++i)
            if (!gone_[i]) triangles_[kept++] = triangles_[i];
        triangles_.resize(kept);
        return course;
    }

private:
    using Index = std::uint32_t;
    using Vertex = Surface::Vertex;
    static constexpr int kPinned = 3; // lines of a point that never moves
    struct Point {
        Vec3 place{0};
        std::vector<Index> around{}, variants{}; // its triangles, its vertices
        Quadric error{};
        // 0 moves freely, 1 or 2 only onto another line point, kPinned or more not at all. Merging
        // does not change it.
        int lines = 0;   // that must keep their place: where a region, a sharp line or the surface ends
        Vec3 lineWay{0}; // sum of their directions: long at a corner
        Index stamp = 0;
        bool dead = false;
    };
    // One triangle's use of an edge: a and b are vertices in that triangle's direction, while the
    // map's key holds points, the smaller index first.
    struct Side {
        Index triangle, a, b;
    };
    using Edges = std::map<std::pair<Index, Index>, std::vector<Side>>;
    struct Move {
        Index from, to;
        std::vector<Index> own{}, shared{}; // triangles that are stretched, and that vanish
    };

    Index corner(Index t, std::size_t k) const { return pointOf_[triangles_[t].corners[k % 3]]; }
    Vec3 place(Index t, std::size_t k) const { return points_[corner(t, k)].place; }
    Vec3 face(Index t) const { return glm::cross(place(t, 1) - place(t, 0), place(t, 2) - place(t, 0)); }

    void findPoints() {
        std::map<PlaceKey, Index> places;
        for (const Vertex& v : vertices_) {
            auto [entry, fresh] = places.try_emplace(PlaceKey(v.position), static_cast<Index>(points_.size()));
            if (fresh) points_.push_back({v.position});
            pointOf_.push_back(entry->second);
        }
    }

    // Each plane is weighted with its triangle's area, so a finely divided patch does not outweigh
    // a coarse one of the same size.
    Edges linkTriangles() {
        Edges edges;
        for (Index t = 0; t < triangles_.size(); ++t) {
            gone_[t] = corner(t, 0) == corner(t, 1) || corner(t, 1) == corner(t, 2) || corner(t, 2) == corner(t, 0);
            if (gone_[t]) continue;
            ++left_;
            const float area = glm::length(face(t)) / 2;
            const Vec3 normal = maths::normalized(face(t));
            const auto& corners = triangles_[t].corners;
            for (std::size_t k = 0; k < 3; ++k) {
                const Index p = corner(t, k), q = corner(t, k + 1);
                points_[p].around.push_back(t);
                points_[p].variants.push_back(corners[k]);
                if (area > 0) points_[p].error.addPlane(normal, points_[p].place, area);
                edges[std::minmax(p, q)].push_back({t, corners[k], corners[(k + 1) % 3]});
            }
        }
        return edges;
    }

    // Neighbours wound alike run along their common edge in opposite directions, so the a of one
    // side is compared with the b of the other. Separate vertices still count as joined when their
    // normals differ by less than about 6 degrees and their uv by less than 0.02.
    bool isLine(const std::vector<Side>& sides) const {
        auto same = [&](Index v, Index w) {
            return v == w || (glm::dot(vertices_[v].normal, vertices_[w].normal) > 0.995f &&
                              glm::distance(vertices_[v].uv, vertices_[w].uv) < 0.02f);
        };
        return sides.size() != 2 || triangles_[sides[0].triangle].tag != triangles_[sides[1].triangle].tag ||
               !same(sides[0].a, sides[1].b) || !same(sides[0].b, sides[1].a);
    }

    void findLines(const Edges& edges, const std::set<PlaceKey>& fixed) {
        for (const auto& [edge, sides] : edges) {
            if (!isLine(sides)) continue;
            Point &a = points_[edge.first], &b = points_[edge.second];
            const Vec3 along = maths::normalized(b.place - a.place);
            ++a.lines, ++b.lines;
            // Both directions point away from their own point, so a straight line adds up to 0 and
            // a right angle to about 1.41.
            a.lineWay += along, b.lineWay -= along;
            const double weight = glm::distance(a.place, b.place) * glm::distance(a.place, b.place) * 4;
            for (const Side& side : sides) {
                // This plane contains the edge and stands upright on the surface: sliding along a
                // straight line is free, leaving it sideways costs. The weight is a squared
                // length, so it has the same unit as the triangle areas.
                const Vec3 normal = maths::normalized(glm::cross(along, vertices_[side.a].normal));
                a.error.addPlane(normal, a.place, weight);
                b.error.addPlane(normal, a.place, weight);
            }
        }
        // Two unit directions add up to 2 * sin(turn / 2), so 0.75 pins a point where its line
        // turns by more than about 44 degrees.
        for (Point& p : points_)
            if ((p.lines == 2 && glm::length(p.lineWay) > 0.75f) || fixed.contains(PlaceKey(p.place))) p.lines = kPinned;
    }

    // Picks the vertex that a corner moved here should use, so that it keeps to its side of a
    // sharp line or uv seam. A normal match of 1 with uv 0.4 away scores 0.2 and loses to 0.9 with
    // uv 0.1 away, which scores 0.7. If no score beats -10, the first variant is used, so the
    // point needs at least one.
    Index bestVariant(Index point, const Vertex& like) const {
        Index best = points_[point].variants[0];
        float bestScore = -10;
        for (Index v : points_[point].variants) {
            const float score = glm::dot(vertices_[v].normal, like.normal) - 2 * glm::distance(vertices_[v].uv, like.uv);
            if (score > bestScore) best = v, bestScore = score;
        }
        return best;
    }

    void offer(Index from, Index to) {
        const Point &a = points_[from], &b = points_[to];
        // Two line points can still be joined by an edge that is no line; leavesLine sorts that
        // out when the step is taken.
        if (a.lines >= kPinned || (a.lines > 0 && b.lines == 0)) return;
        // Dividing by the area turns the weighted sum into roughly a mean squared distance. The
        // tiny start value prevents a division by zero.
        double area = 1e-7;
        for (Index t : a.around)
            if (!gone_[t]) area += glm::length(face(t)) / 2;
        float bend = 0; // bent reflections show as much as a moved outline
        for (Index v : a.variants)
            bend = std::max(bend, 1 - glm::dot(vertices_[v].normal, vertices_[bestVariant(to, vertices_[v])].normal));
        // Rounding can push the quadric slightly below zero, hence the max. Normals 60 degrees
        // apart over a distance of 0.1 add 0.01 * 0.5 * 3 = 0.015, an error of about 0.12 even
        // where the shape is flat.
        const double cost = std::max(0.0, a.error.at(b.place)) / area + std::pow(glm::distance(a.place, b.place), 2) * bend * 3;
        queue_.push({cost, from, to, a.stamp + b.stamp});
    }

    Move plan(const Step& step) const {
        Move move{step.from, step.to};
        for (Index t : points_[step.from].around) {
            if (gone_[t]) continue;
            const bool both = corner(t, 0) == step.to || corner(t, 1) == step.to || corner(t, 2) == step.to;
            (both ? move.shared : move.own).push_back(t);
        }
        return move;
    }

    // A point on a line moves only along it.
    bool leavesLine(const Move& move) const {
        const std::vector<Index>& shared = move.shared;
        // One shared triangle means an open border and two tags mean a region's outline, so in
        // both cases the edge itself is the line.
        if (points_[move.from].lines == 0 || shared.size() == 1 || triangles_[shared[0]].tag != triangles_[shared[1]].tag)
            return false;
        if (shared.size() > 2) return true;
        auto moved = [&](Index t) -> const Vertex& {
            return vertices_[*std::ranges::find(triangles_[t].corners, move.from, [&](Index v) { return pointOf_[v]; })];
        };
        const Vertex &one = moved(shared[0]), &other = moved(shared[1]);
        // Equal normals and uv on both sides show that the edge only crosses smooth surface
        // between lines, so the move is refused.
        return !(glm::dot(one.normal, other.normal) < 0.995f || glm::distance(one.uv, other.uv) > 0.02f);
    }

    // A triangle would turn over, or become a needle.
    bool folds(const Move& move) const {
        return !std::ranges::all_of(move.own, [&](Index t) {
            Vec3 q[3], shine(0); // shine: sum of the normals
            for (std::size_t k = 0; k < 3; ++k) {
                const Vertex& v = vertices_[triangles_[t].corners[k]];
                const bool moves = corner(t, k) == move.from;
                shine += moves ? vertices_[bestVariant(move.to, v)].normal : v.normal;
                q[k] = moves ? points_[move.to].place : place(t, k);
            }
            const Vec3 before = face(t), after = glm::cross(q[1] - q[0], q[2] - q[0]);
            const float longest = std::max({glm::distance(q[0], q[1]), glm::distance(q[1], q[2]), glm::distance(q[2], q[0])});
            // The face may tilt by about 53 degrees. The cross product's length is twice the area,
            // so with a longest side of 1 a height under 0.02 counts as a needle; triangles that
            // were thin before still pass if they keep 90 percent of their area.
            return glm::dot(maths::normalized(before), maths::normalized(after)) > 0.6f &&
                   glm::dot(maths::normalized(after), shine) > 0.6f &&
                   (glm::length(after) > longest * longest * 0.02f || glm::length(after) > glm::length(before) * 0.9f);
        });
    }

    std::vector<Index> neighbours(Index point) const { // sorted, with itself
        std::vector<Index> all;
        for (Index t : points_[point].around)
            if (!gone_[t]) all.insert(all.end(), {corner(t, 0), corner(t, 1), corner(t, 2)});
        std::ranges::sort(all);
        all.erase(std::unique(all.begin(), all.end()), all.end());
        return all;
    }

    // Both may share only the neighbours of their common triangles.
    bool pinches(const Move& move) const {
        // Both lists contain both points, and each shared triangle adds its third corner: an inner
        // edge gives 2 + 2 = 4. Any further common neighbour means that the move would press
        // separate parts of the surface together.
        std::vector<Index> common;
        std::ranges::set_intersection(neighbours(move.from), neighbours(move.to), std::back_inserter(common));
        return common.size() != move.shared.size() + 2;
    }

    void make(const Move& move) {
        Point &from = points_[move.from], &to = points_[move.to];
        // Corners switch to vertices the target already has, so no vertex is ever added.
        for (Index t : move.own) {
            for (Index& v : triangles_[t].corners)
                if (pointOf_[v] == move.from) v = bestVariant(move.to, vertices_[v]);
            to.around.push_back(t);
        }
        for (Index t : move.shared) gone_[t] = true;
        left_ -= move.shared.size();
        from.dead = true;
        // The survivor keeps the planes of the points it took in, so error is measured against the
        // initial surface and cannot creep in unnoticed.
        to.error.add(from.error);
        // Has to happen before the offers below, which store the new stamp.
        ++to.stamp;
        for (Index t : to.around)
            for (std::size_t k = 0; k < 3 && !gone_[t]; ++k)
                if (const Index q = corner(t, k); q != move.to) offer(move.to, q), offer(q, move.to);
    }

    const std::vector<Vertex>& vertices_;
    decltype(Surface::triangles)& triangles_;
    std::vector<bool> gone_;     // of each triangle
    std::vector<Index> pointOf_; // each vertex
    // Grows only in findPoints; run and make hold references into it.
    std::vector<Point> points_;
    std::size_t left_ = 0; // triangles
    std::priority_queue<Step> queue_;
};

} // namespace

std::vector<Surface::SimplifyStep> Surface::simplify(std::size_t target, float tolerance, const std::set<PlaceKey>& fixed) {
    std::vector<SimplifyStep> course = Simplifier(*this, fixed).run(target, tolerance);
    // Has to wait until the simplifier is done, since its tables refer to vertices by index.
    compact();
    return course;
}

std::set<PlaceKey> Surface::thinBorders(const std::vector<int>& tags, float tolerance) {
    auto borders = [&] {
        std::set<PlaceKey> places;
        for (int tag : tags)
            for (Edge edge : border(tag)) places.emplace(vertices[edge.a].position), places.emplace(vertices[edge.b].position);
        return places;
    };
    // Every place off these borders is fixed, so only border points can move. Regions on both
    // sides follow together because a point covers all vertices in its place.
    std::set<PlaceKey> movable = borders(), fixed;
    for (const Vertex& v : vertices)
        if (!movable.contains(PlaceKey(v.position))) fixed.emplace(v.position);
    // With target 0 only the tolerance or a lack of allowed moves ends the run.
    simplify(0, tolerance, fixed);
    return borders();
}

} // namespace shapes
