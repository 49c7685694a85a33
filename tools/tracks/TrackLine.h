#pragma once
// The closed centre line of a road: straights and bends in the plane, smoothed into easy transitions, with heights and widths.

#include <string>
#include <vector>

#include "engine/Maths.h"

class TrackLine {
public:
    // A corner of the polygon that the road follows; the bend is rounded with `radius`.
    struct Corner {
        Vec2 at{0};       // x east, y north (world z), metres
        float radius = 0; // metres; 0: no bend, the point only carries a height
        float height = 0; // of the road, metres
        float width = 24; // drivable, metres
    };
    struct Sample {
        Vec3 position{0};
        Vec3 forward{0, 0, 1}; // with the slope, length 1
        Vec3 right{1, 0, 0};   // horizontal, length 1
        float curvature = 0;   // 1/m, positive to the right
        float width = 24;
        float distance = 0; // from the start, metres
    };
    struct Place {
        float distance = 0; // along the line
        float side = 0;     // metres to the right of it
    };

    TrackLine() = default;
    TrackLine(const std::vector<Corner>& corners, Vec2 start); // distance 0 lies nearest to `start`

    TrackLine reversed() const; // the same road driven the other way, from the same start

    // Metres missing between corner i and its neighbours so that the bends fit; 0 or less when they do.
    static float missingStraight(const std::vector<Corner>& corners, std::size_t i);
    static float turnDegrees(const std::vector<Corner>& corners, std::size_t i); // positive to the right

    float length() const { return length_; }
    Sample at(float distance) const; // wraps
    Vec3 point(float distance, float side, float up = 0) const;
    Place nearest(Vec2 position) const;
    float distanceTo(Vec2 position) const; // to the centre line, in the plane
    float beyondEdge(Vec2 position) const; // metres from the drivable edge, negative on the road
    float tightestRadius(float* where = nullptr) const;
    float tightestVerticalRadius(float* where = nullptr) const;
    float cornerDistance(std::size_t i) const { return cornerDistance_[i]; } // middle of the bend

private:
    void sortIntoCells();

    std::vector<Sample> samples_; // evenly spaced, closed
    std::vector<float> cornerDistance_;
    float length_ = 0, step_ = 1;
    // Samples sorted into squares, for the nearest search.
    float cellSize_ = 64;
    int cellsX_ = 0, cellsY_ = 0;
    Vec2 gridOrigin_{0};
    std::vector<std::vector<std::uint32_t>> cells_;
};
