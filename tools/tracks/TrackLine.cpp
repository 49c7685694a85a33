/*
 * Turns a closed list of corners into evenly spaced samples of a road's middle line and answers
 * questions about it. The constructor replaces corners by arcs, softens them, moves the start to
 * the wanted place and then derives heights, widths, directions and curvature. Distances wrap
 * around the lap. nearest searches a grid of cells that holds indices into the samples, so the
 * grid must be sorted again whenever these change. The plan is two-dimensional: its y is the z of
 * the world.
 */
#include "TrackLine.h"

#include <algorithm>
#include <limits>

namespace {

constexpr float kStep = 2;           // metres between samples
constexpr float kEasing = 44;        // metres over which a bend sets in
constexpr float kHeightEasing = 130; // metres over which the slope changes

float cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
Vec2 directionTo(Vec2 a, Vec2 b) { return glm::normalize(b - a); }
// Heading along +z, right is +x.
Vec2 rightOf(Vec2 forward) { return {forward.y, -forward.x}; }

float turnAngle(const std::vector<TrackLine::Corner>& c, std::size_t i) { // radians, positive to the right
    std::size_t n = c.size();
    Vec2 in = directionTo(c[(i + n - 1) % n].at, c[i].at), out = directionTo(c[i].at, c[(i + 1) % n].at);
    // The minus makes right turns positive: from (0, 1) to (1, 0) the cross product is -1, which
    // gives +90 degrees.
    return std::atan2(-cross(in, out), glm::dot(in, out));
}

float tangentLength(const std::vector<TrackLine::Corner>& c, std::size_t i) {
    // How much of each adjoining side the arc uses up: 50 m for a right angle with a radius of 50
    // m.
    return c[i].radius * std::abs(std::tan(turnAngle(c, i) * 0.5f));
}

// Two passes of a running mean over a closed list: a soft, even easing.
template <typename T> void smooth(std::vector<T>& values, int reach) {
    auto n = static_cast<int>(values.size());
    // Keeps the window from wrapping onto itself on short laps, and the index i - k + n from going
    // negative.
    reach = std::min(reach, n / 4);
    for (int pass = 0; pass < 2; ++pass) {
        // A list of its own, so that each mean is taken from values this pass has not touched.
        std::vector<T> result(values.size());
        for (int i = 0; i < n; ++i) {
            T sum = values[static_cast<std::size_t>(i)];
            for (int k = 1; k <= reach; ++k)
                sum += values[static_cast<std::size_t>((i + k) % n)] + values[static_cast<std::size_t>((i - k + n) % n)];
            result[static_cast<std::size_t>(i)] = sum / static_cast<float>(2 * reach + 1);
        }
        values = std::move(result);
    }
}

// Points at even distances along a closed polyline.
std::vector<Vec2> resample(const std::vector<Vec2>& points, float wantedStep, float& length) {
    length = 0;
    std::size_t n = points.size();
    for (std::size_t i = 0; i < n; ++i) length += glm::length(points[(i + 1) % n] - points[i]);
    // A whole number of steps has to fit the lap, so the step bends a little: 100.6 m at 2 m gives
    // 50 steps of 2.012 m.
    auto count = static_cast<std::size_t>(std::max(8.0f, std::round(length / wantedStep)));
    float step = length / static_cast<float>(count);
    std::vector<Vec2> result;
    result.reserve(count);
    std::size_t i = 0;
    float passed = 0, side = glm::length(points[1] - points[0]);
    // The end of the lap is not added, as it is the first point again.
    for (std::size_t k = 0; k < count; ++k) {
        float wanted = step * static_cast<float>(k);
        // Goes on to the side that holds the wanted distance. The second condition stops at the
        // closing side, even if rounding leaves the sum slightly short.
        while (passed + side < wanted && i + 1 < n) {
            passed += side;
            ++i;
            side = glm::length(points[(i + 1) % n] - points[i]);
        }
        result.push_back(glm::mix(points[i], points[(i + 1) % n], side > 0 ? (wanted - passed) / side : 0.0f));
    }
    return result;
}

// Makes the place nearest to `start` the first point.
void rotateTo(std::vector<Vec2>& points, Vec2 start) {
    std::size_t n = points.size(), best = 0;
    float bestSquare = std::numeric_limits<float>::max();
    Vec2 nearest(0);
    for (std::size_t i = 0; i < n; ++i) {
        Vec2 a = points[i], side = points[(i + 1) % n] - a;
        // Nearest point on this side, kept between its two ends.
        Vec2 p = a + side * maths::clamp01(glm::dot(start - a, side) / std::max(glm::dot(side, side), 1e-9f));
        if (float square = glm::dot(p - start, p - start); square < bestSquare) bestSquare = square, best = i, nearest = p;
    }
    // The nearest place lies on the side that begins at `best`. The point after it moves to the
    // front and the place itself goes before it, so `best` ends up last and the outline keeps its
    // shape.
    std::rotate(points.begin(), points.begin() + static_cast<std::ptrdiff_t>((best + 1) % n), points.end());
    points.insert(points.begin(), nearest);
}

} // namespace

float TrackLine::turnDegrees(const std::vector<Corner>& corners, std::size_t i) { return turnAngle(corners, i) * kRadToDeg; }

float TrackLine::missingStraight(const std::vector<Corner>& corners, std::size_t i) {
    std::size_t n = corners.size(), before = (i + n - 1) % n, after = (i + 1) % n;
    float own = tangentLength(corners, i);
    // Two arcs share the straight between them: tangents of 60 and 50 m on a side of 100 m lack 10
    // m. A negative result is what is left over on the tighter side.
    return std::max(own + tangentLength(corners, before) - glm::length(corners[i].at - corners[before].at),
                    own + tangentLength(corners, after) - glm::length(corners[after].at - corners[i].at));
}

// Neighbouring corners must not coincide, as the direction between them would have no length to
// divide by.
TrackLine::TrackLine(const std::vector<Corner>& corners, Vec2 start) {
    std::size_t n = corners.size();
    std::vector<Vec2> points;
    for (std::size_t i = 0; i < n; ++i) {
        Vec2 in = directionTo(corners[(i + n - 1) % n].at, corners[i].at);
        float turn = turnAngle(corners, i), reach = tangentLength(corners, i);
        // Without a radius, or where the road runs almost straight on, the corner itself is the
        // only point.
        if (corners[i].radius <= 0 || std::abs(turn) < 1e-4f) {
            points.push_back(corners[i].at);
            continue;
        }
        float side = turn > 0 ? 1.0f : -1.0f, radius = corners[i].radius;
        // The arc begins `reach` metres before the corner, and its centre lies on the inner side
        // of the bend.
        Vec2 begin = corners[i].at - in * reach, right = rightOf(in) * side, center = begin + right * radius;
        // About one point every 2 m: a right angle with a radius of 50 m is 78.5 m long and gets
        // 39 steps.
        auto steps = std::max(2, static_cast<int>(std::abs(turn) * radius / kStep));
        for (int k = 0; k <= steps; ++k) {
            float a = std::abs(turn) * static_cast<float>(k) / static_cast<float>(steps);
            // At a = 0 this is `begin`; at the full turn it is the point where the next straight
            // takes over.
            points.push_back(center + radius * (in * std::sin(a) - right * std::cos(a)));
        }
    }
    float length = 0;
    std::vector<Vec2> plan = resample(points, kStep, length);
    // Arcs alone would switch the curvature on at once. The mean reaches 11 samples, or 22 m, to
    // each side and spreads that change.
    smooth(plan, static_cast<int>(kEasing / 2 / kStep));
    rotateTo(plan, start);
    // Smoothing and the inserted start have upset the spacing. Only this second length counts for
    // the lap, with sample 0 at the start.
    plan = resample(plan, kStep, length_);
    std::size_t count = plan.size();
    step_ = length_ / static_cast<float>(count);

    // Each corner's height and width hold where the line passes nearest to the corner.
    std::vector<std::pair<std::size_t, std::size_t>> keys; // sample, corner
    std::size_t from = 0;
    for (std::size_t i = 0; i < n; ++i) {
        std::size_t best = from;
        float bestSquare = std::numeric_limits<float>::max();
        // Looks through the whole lap, because smoothing has pulled the line away from the corners
        // and the start has shifted the indices.
        for (std::size_t k = 0; k < count; ++k) {
            Vec2 d = plan[k] - corners[i].at;
            if (float square = glm::dot(d, d); square < bestSquare) best = k, bestSquare = square;
        }
        // Kept in the order of the corners, whereas `keys` is sorted along the lap below.
        cornerDistance_.push_back(static_cast<float>(best) * step_);
        keys.push_back({best, i});
    }
    std::sort(keys.begin(), keys.end());
    std::vector<float> heights(count), widths(count);
    for (std::size_t k = 0; k < keys.size(); ++k) {
        auto [begin, a] = keys[k];
        auto [end, b] = keys[(k + 1) % keys.size()];
        // Runs over the finish where needed: from sample 990 to 10 of 1000 the span is 20. Two
        // corners at one sample leave nothing to fill between them.
        std::size_t span = (end + count - begin) % count;
        // A single corner spans the whole lap.
        if (!span && keys.size() == 1) span = count;
        for (std::size_t s = 0; s < span; ++s) {
            float t = static_cast<float>(s) / static_cast<float>(span);
            heights[(begin + s) % count] = maths::lerp(corners[a].height, corners[b].height, t);
            widths[(begin + s) % count] = maths::lerp(corners[a].width, corners[b].width, t);
        }
    }
    // The straight ramps from corner to corner would kink at the corners; about 65 m to each side
    // rounds them off. This also takes a little off crests and dips.
    smooth(heights, static_cast<int>(kHeightEasing / 2 / step_));
    smooth(widths, static_cast<int>(20 / step_));

    samples_.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        std::size_t before = (i + count - 1) % count, after = (i + 1) % count;
        Sample& s = samples_[i];
        s.position = {plan[i].x, heights[i], plan[i].y};
        // Taken across both neighbours, so it follows the line through the sample, slope included.
        s.forward = glm::normalize(
            Vec3(plan[after].x - plan[before].x, heights[after] - heights[before], plan[after].y - plan[before].y));
        // Has no height, so the road is level from side to side even on a slope.
        s.right = glm::normalize(Vec3(s.forward.z, 0, -s.forward.x));
        Vec2 in = directionTo(plan[before], plan[i]), out = directionTo(plan[i], plan[after]);
        // Radians per metre, positive to the right: a turn of 0.04 over 2 m gives 0.02, a radius
        // of 50 m.
        s.curvature = std::atan2(-cross(in, out), glm::dot(in, out)) / step_;
        s.width = widths[i];
        s.distance = static_cast<float>(i) * step_;
    }
    std::vector<float> bends(count);
    for (std::size_t i = 0; i < count; ++i) bends[i] = samples_[i].curvature;
    smooth(bends, 3); // single precision makes the raw values restless
    for (std::size_t i = 0; i < count; ++i) samples_[i].curvature = bends[i];
    // Needs the final positions.
    sortIntoCells();
}

// Sorts the samples by place into squares of 64 m, so that nearest looks at a few of them instead
// of the whole lap.
void TrackLine::sortIntoCells() {
    cellSize_ = 64;
    auto flat = [](const Sample& s) { return Vec2(s.position.x, s.position.z); };
    Vec2 low = flat(samples_[0]), high = low;
    for (const Sample& s : samples_) low = glm::min(low, flat(s)), high = glm::max(high, flat(s));
    gridOrigin_ = low;
    // The extra cell takes samples on the far edge: a breadth of exactly 128 m leads to index 2
    // and needs three cells.
    cellsX_ = static_cast<int>((high.x - low.x) / cellSize_) + 1;
    cellsY_ = static_cast<int>((high.y - low.y) / cellSize_) + 1;
    // Also empties the old cells, which reversed relies on, since its copy brings them along.
    cells_.assign(static_cast<std::size_t>(cellsX_ * cellsY_), {});
    for (std::size_t i = 0; i < samples_.size(); ++i) {
        Vec2 cell = (flat(samples_[i]) - low) / cellSize_;
        cells_[static_cast<std::size_t>(static_cast<int>(cell.y) * cellsX_ + static_cast<int>(cell.x))].push_back(
            static_cast<std::uint32_t>(i));
    }
}

TrackLine TrackLine::reversed() const {
    TrackLine back = *this;
    const std::size_t count = samples_.size();
    for (std::size_t i = 0; i < count; ++i) {
        // Sample 0 stays the start, and the one after it is the former last.
        Sample s = samples_[(count - i) % count];
        s.forward = -s.forward;
        // Turns with `forward`, so that right is still the driver's right; the curvature changes
        // its sign for the same reason.
        s.right = -s.right;
        s.curvature = -s.curvature;
        s.distance = static_cast<float>(i) * step_;
        back.samples_[i] = s;
    }
    // The corners are met in the opposite order, so corner i of n is now n - 1 - i.
    std::reverse(back.cornerDistance_.begin(), back.cornerDistance_.end());
    // The wrap keeps a corner at the start at 0 instead of a whole lap.
    for (float& d : back.cornerDistance_) d = maths::repeat(length_ - d, length_);
    // The copied cells still hold indices of the old order.
    back.sortIntoCells();
    return back;
}

TrackLine::Sample TrackLine::at(float distance) const {
    float wrapped = maths::repeat(distance, length_), place = wrapped / step_;
    // Rounding can bring `place` up to the number of samples just before the finish; the limit
    // keeps the index valid.
    std::size_t i = std::min(static_cast<std::size_t>(place), samples_.size() - 1);
    float t = place - static_cast<float>(i);
    // After the last sample comes the first, so there is no seam at the finish.
    const Sample &a = samples_[i], &b = samples_[(i + 1) % samples_.size()];
    Sample result;
    result.position = glm::mix(a.position, b.position, t);
    // A blend of two unit vectors is shorter than 1 where they differ.
    result.forward = glm::normalize(glm::mix(a.forward, b.forward, t));
    result.right = glm::normalize(glm::mix(a.right, b.right, t));
    result.curvature = glm::mix(a.curvature, b.curvature, t);
    result.width = glm::mix(a.width, b.width, t);
    result.distance = wrapped;
    return result;
}

Vec3 TrackLine::point(float distance, float side, float up) const {
    Sample s = at(distance);
    // `side` is positive to the right, and `up` is straight up, not square to the slope.
    return s.position + s.right * side + Vec3(0, up, 0);
}

// Searches the cells in square rings around the position, which may lie outside the grid.
TrackLine::Place TrackLine::nearest(Vec2 position) const {
    Vec2 middle = (position - gridOrigin_) / cellSize_;
    int cx = static_cast<int>(std::floor(middle.x)), cy = static_cast<int>(std::floor(middle.y));
    float bestSquare = std::numeric_limits<float>::max();
    std::size_t best = 0;
    // Enough rings to reach the far end of the grid from wherever the position is.
    int furthest = std::max({std::abs(cx), std::abs(cy), std::abs(cellsX_ - cx), std::abs(cellsY_ - cy)}) + 1;
    for (int ring = 0; ring <= furthest; ++ring) {
        float reached = static_cast<float>(ring - 1) * cellSize_;
        // Cells of this ring are at least ring - 1 cells away. With a sample found at 50 m, ring 2
        // begins no nearer than 64 m, so the search can end.
        if (ring > 1 && bestSquare < reached * reached) break;
        for (int y = std::max(0, cy - ring); y <= std::min(cellsY_ - 1, cy + ring); ++y)
            for (int x = std::max(0, cx - ring); x <= std::min(cellsX_ - 1, cx + ring); ++x) {
                // The inner cells of the square were searched in earlier rings.
                if (std::max(std::abs(x - cx), std::abs(y - cy)) != ring) continue;
                for (std::uint32_t i : cells_[static_cast<std::size_t>(y * cellsX_ + x)]) {
                    Vec2 d = Vec2(samples_[i].position.x, samples_[i].position.z) - position;
                    if (float square = glm::dot(d, d); square < bestSquare) bestSquare = square, best = i;
                }
            }
    }
    const Sample& s = samples_[best];
    Vec2 offset = position - Vec2(s.position.x, s.position.z);
    Vec2 ahead = glm::normalize(Vec2(s.forward.x, s.forward.z));
    // Places between samples come from the offset along the road: 0.8 m ahead and 3 m left of the
    // sample at 100 gives a distance of 100.8 and a side of -3. The wrap covers places just before
    // the start.
    return {maths::repeat(s.distance + glm::dot(offset, ahead), length_), glm::dot(offset, Vec2(s.right.x, s.right.z))};
}

float TrackLine::distanceTo(Vec2 position) const {
    Place place = nearest(position);
    // Measured from the blended line, not from the nearest sample.
    Vec3 p = at(place.distance).position;
    return glm::length(position - Vec2(p.x, p.z));
}

float TrackLine::beyondEdge(Vec2 position) const {
    const Sample s = at(nearest(position).distance);
    // Negative on the road: 8 m from the middle of a road 10 m wide gives 3, and 2 m gives -3.
    return glm::length(position - Vec2(s.position.x, s.position.z)) - s.width / 2;
}

float TrackLine::tightestRadius(float* where) const {
    // Bounds the result at 1000 km for a straight line and avoids a division by zero; `where` is
    // then left untouched.
    float sharpest = 1e-6f;
    for (const Sample& s : samples_)
        if (std::abs(s.curvature) > sharpest) {
            sharpest = std::abs(s.curvature);
            if (where) *where = s.distance;
        }
    return 1 / sharpest;
}

float TrackLine::tightestVerticalRadius(float* where) const {
    // Over 20 m on each side: what a car's suspension feels at speed.
    auto reach = std::max<std::size_t>(1, static_cast<std::size_t>(20 / step_));
    std::size_t n = samples_.size();
    // Measured with whole steps, so that the span matches the samples compared below.
    float span = static_cast<float>(reach) * step_, sharpest = 1e-7f;
    for (std::size_t i = 0; i < n; ++i) {
        // Second difference of the heights, about 1 / radius; crests and dips count alike.
        // Neighbours 1 m higher at 20 m on each side give 2 / 400, a radius of 200 m.
        float bend = std::abs(samples_[(i + reach) % n].position.y - 2 * samples_[i].position.y +
                              samples_[(i + n - reach) % n].position.y) /
                     (span * span);
        if (bend > sharpest) {
            sharpest = bend;
            if (where) *where = samples_[i].distance;
        }
    }
    return 1 / sharpest;
}
