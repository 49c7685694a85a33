#pragma once
// A smooth closed curve through its points. The parameter runs from 0 to 1 in proportion to the way along the curve.

#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

class Spline : public Component {
public:
    std::vector<Vec3> points; // in the object's frame; the last one leads on to the first

    Vec3 position(float t) const; // in the world; t wraps
    Quat rotation(float t) const; // looks along the curve, upright
    Vec3 direction(float t) const;
    float length() const; // metres
    // Parameter of the point of the curve closest to `point`; more iterations are more exact, 3 give millimetres.
    float nearest(Vec3 point, int iterations = 3) const;
    float nearestFrom(float t, Vec3 point) const; // the same to some centimetres, sought from a parameter close by

    static void describe(Describe& d);
    void fieldsSet() override;

    // Spare: nothing in the game calls these.
    void setPoints(std::vector<Vec3> newPoints);

private:
    void measure() const;
    Vec3 local(float t, Vec3* tangent) const;
    mutable std::vector<float> lengths_; // way from the start to each sample
    mutable std::vector<Vec3> marks_;    // evenly along the curve: where `nearest` looks first
};
