/*
 * Draws sprites from lists of simple shapes. readShape turns an entry into a Shape, whose distance
 * function tells how far a pixel lies from the edge; draw turns that distance into smooth cover
 * and blends fill and stroke over the picture. Entries are painted in order, and they can also
 * draw another sprite's list or cut the corners of what is there so far. Pixels stay premultiplied
 * while drawing and are divided by their alpha just before they are written out.
 */
#include "SpriteBake.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace {

struct Picture {
    int width, height;
    std::vector<Color> pixels; // premultiplied, top row first
};

struct Shape {
    enum Kind { Circle, Box, Polygon, Line, Arc } kind = Circle;
    std::vector<Vec2> points;
    // The meaning depends on the kind: `a` is the radius of a circle or arc, the corner radius of
    // a box and the width of a line; `b` and `c` are the degrees at which an arc starts and ends.
    float a = 0, b = 0, c = 0; // radius; corner radius; width; angles
    // Widens a polygon on all sides, which rounds its corners; for an arc it holds the stroke's
    // width.
    float round = 0;
    float turn = 0; // radians
    Vec2 about{0};
    // Bounds before turning, used for the colour gradient and the default centre of rotation.
    Vec2 low{0}, high{0};

    float toSegments(Vec2 p, bool closed, bool& inside) const {
        float nearest = std::numeric_limits<float>::max();
        inside = false;
        // An open line has one segment fewer than points; a closed outline also joins the last
        // point to the first.
        for (std::size_t i = 0; i + (closed ? 0 : 1) < points.size(); ++i) {
            Vec2 from = points[i], to = points[(i + 1) % points.size()], way = to - from, d = p - from;
            // The lower bound avoids dividing by zero when two neighbouring points coincide.
            float t = maths::clamp01(glm::dot(d, way) / std::max(glm::dot(way, way), 1e-9f));
            nearest = std::min(nearest, glm::distance(d, way * t));
            // Even-odd rule: each edge crossed to the right of p flips `inside`. The first test
            // also makes sure that way.y isn't 0.
            if ((from.y > p.y) != (to.y > p.y) && p.x < way.x * (p.y - from.y) / way.y + from.x) inside = !inside;
        }
        return nearest;
    }

    // Pixels to the edge, negative inside.
    float distance(Vec2 p) const {
        // Turns the point backwards instead of the shape forwards, so the formulas below can
        // ignore rotation.
        if (turn != 0) {
            Vec2 d = p - about;
            float c0 = std::cos(-turn), s0 = std::sin(-turn);
            p = about + Vec2(d.x * c0 - d.y * s0, d.x * s0 + d.y * c0);
        }
        bool inside;
        switch (kind) {
        case Circle:
            return glm::distance(p, points[0]) - a;
        case Box: {
            // Measures to a box shrunk by the corner radius, then takes the radius off again. For
            // a box from 0 to 10 with radius 2, the point (12, 5) gives q = (4, -3) and a distance
            // of 4 - 2 = 2.
            Vec2 half = (points[1] - points[0]) * 0.5f, q = glm::abs(p - points[0] - half) - half + a;
            return glm::length(glm::max(q, Vec2(0))) + std::min(std::max(q.x, q.y), 0.0f) - a;
        }
        case Polygon: {
            float d = toSegments(p, true, inside);
            return (inside ? -d : d) - round;
        }
        case Line:
            return toSegments(p, false, inside) - a * 0.5f;
        case Arc: {
            Vec2 d = p - points[0];
            // 0 degrees points up and angles grow clockwise, as y runs downwards.
            float angle = std::atan2(d.x, -d.y) * kRadToDeg;
            // Counting from the start angle lets an arc pass 360: from 300 to 400, a point at 20
            // degrees lies 80 along a span of 100 and is on it. Outside the span the nearer end
            // counts, which makes round caps.
            if (maths::repeat(angle - b, 360) <= c - b) return std::abs(glm::length(d) - a) - round * 0.5f;
            auto end = [&](float degrees) {
                return points[0] + a * Vec2(std::sin(degrees * kDegToRad), -std::cos(degrees * kDegToRad));
            };
            return std::min(glm::distance(p, end(b)), glm::distance(p, end(c))) - round * 0.5f;
        }
        }
        return 0;
    }
};

Shape readShape(const Description& from) {
    Shape shape;
    auto numbers = [&](const char* key, std::size_t count) {
        std::vector<float> all = from.numbers(key);
        if (all.size() != count) from.fail(key, "needs " + std::to_string(count) + " numbers");
        return all;
    };
    shape.round = from.number("round", 0);
    if (from.has("circle")) {
        auto n = numbers("circle", 3);
        shape.points = {{n[0], n[1]}};
        shape.a = n[2];
        shape.low = shape.points[0] - n[2];
        shape.high = shape.points[0] + n[2];
    } else if (from.has("rect")) {
        auto n = numbers("rect", 4);
        shape.kind = Shape::Box;
        shape.low = {n[0], n[1]};
        shape.high = {n[0] + n[2], n[1] + n[3]};
        shape.points = {shape.low, shape.high};
        shape.a = from.number("radius", 0);
    } else if (from.has("arc")) {
        auto n = numbers("arc", 5);
        shape.kind = Shape::Arc;
        shape.points = {{n[0], n[1]}};
        shape.a = n[2];
        shape.b = n[3];
        shape.c = n[4];
        shape.round = from.number("width");
        shape.low = shape.points[0] - n[2];
        shape.high = shape.points[0] + n[2];
    } else {
        if (from.has("star")) {
            auto n = numbers("star", 5);
            shape.kind = Shape::Polygon;
            // Tips and notches alternate, beginning with a tip at the top: 5 points give 10
            // corners, 36 degrees apart.
            for (int i = 0; i < static_cast<int>(n[4]) * 2; ++i) {
                float angle = static_cast<float>(i) * kPi / n[4], radius = i % 2 ? n[3] : n[2];
                shape.points.emplace_back(n[0] + std::sin(angle) * radius, n[1] - std::cos(angle) * radius);
            }
        } else if (from.has("line")) {
            shape.kind = Shape::Line;
            shape.points = from.points("line", 2);
            shape.a = from.number("width");
        } else {
            shape.kind = Shape::Polygon;
            shape.points = from.points("polygon", 2);
        }
        shape.low = shape.high = shape.points[0];
        for (Vec2 p : shape.points) {
            shape.low = glm::min(shape.low, p);
            shape.high = glm::max(shape.high, p);
        }
    }
    shape.turn = from.number("rotate", 0) * kDegToRad;
    shape.about = from.vec2("about", (shape.low + shape.high) * 0.5f);
    return shape;
}

void draw(Picture& picture, const std::vector<Description>& entries, const std::map<std::string, std::vector<Description>>& all,
          int depth = 0) {
    // The latest shape not flagged `inside`, to which flagged ones are clipped. It belongs to this
    // call, so shapes drawn through "use" don't replace it.
    Shape before;
    for (const Description& entry : entries) {
        if (entry.has("use")) {
            auto other = all.find(entry.text("use"));
            // A sprite is entered in `all` before it is drawn and so can find itself; the depth
            // limit ends such a loop with an error.
            if (other == all.end() || depth > 4) entry.fail("use", "there is no such sprite before this one");
            draw(picture, other->second, all, depth + 1);
            entry.checkAllRead();
            continue;
        }
        if (entry.has("frame")) { // cuts the corners of all that is there
            Shape frame;
            frame.kind = Shape::Box;
            frame.points = {Vec2(0), Vec2(picture.width, picture.height)};
            frame.a = entry.number("frame");
            for (int y = 0; y < picture.height; ++y)
                for (int x = 0; x < picture.width; ++x)
                    picture.pixels[static_cast<std::size_t>(y * picture.width + x)] *=
                        maths::clamp01(0.5f - frame.distance({static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}));
            entry.checkAllRead();
            continue;
        }
        Shape shape = readShape(entry);
        Color top = entry.color("fill", Color(0)), bottom = entry.color("fillTo", top);
        Color stroke = entry.color("stroke", Color(0));
        // Below 1 the edge would be narrower than a pixel and look jagged.
        float strokeWidth = entry.number("strokeWidth", 0), soft = std::max(entry.number("soft", 1), 1.0f);
        bool inside = entry.flag("inside");
        entry.checkAllRead();
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) {
                Vec2 p(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
                float d = shape.distance(p);
                // Past this distance neither stroke nor fill has any cover left.
                if (d > strokeWidth + soft) continue;
                float limit = inside ? maths::clamp01(0.5f - before.distance(p)) : 1;
                Color& pixel = picture.pixels[static_cast<std::size_t>(y * picture.width + x)];
                auto paint = [&](Color color, float cover) {
                    color.a *= cover * limit;
                    // Premultiplied "over": what was there keeps the share that the new colour's
                    // alpha leaves.
                    pixel = Color(Vec3(color) * color.a, color.a) + pixel * (1 - color.a);
                };
                // The stroke is painted first, as a shape grown by its width, and the fill then
                // covers its inner part. A translucent fill lets it show through.
                if (strokeWidth > 0) paint(stroke, maths::clamp01(0.5f - (d - strokeWidth)));
                // At least 1, since a level line has no height to divide by.
                float height = std::max(shape.high.y - shape.low.y, 1.0f);
                // With soft = 4 the fill fades from 2 pixels inside the edge to 2 outside.
                paint(glm::mix(top, bottom, maths::clamp01((p.y - shape.low.y) / height)), maths::clamp01(0.5f - d / soft));
            }
        if (!inside) before = shape;
    }
}

} // namespace

BakeKind spriteKind() {
    return {"sprites", "Sprites", ".json", [](const Description& from, BakeOutput& out) {
                std::string folder = from.text("folder", "");
                // "/Icons" becomes "Icons", "Cars" becomes "Sprites/Cars", and no folder gives
                // "Sprites".
                folder = folder.starts_with('/') ? folder.substr(1) : folder.empty() ? "Sprites" : "Sprites/" + folder;
                Vec2 size = from.vec2("size");
                if (size.x < 1 || size.y < 1 || size.x > 2048 || size.y > 2048) from.fail("size", "must be within 1 and 2048");
                std::map<std::string, std::vector<Description>> all;
                Description sprites = from.part("sprites");
                for (const std::string& name : sprites.keys()) {
                    // Stored even for names with an underscore, and before drawing, so that
                    // sprites further on can refer to it.
                    all[name] = sprites.list(name);
                    if (name.starts_with('_')) continue; // only for others to use
                    Picture picture{static_cast<int>(size.x), static_cast<int>(size.y), {}};
                    picture.pixels.assign(static_cast<std::size_t>(picture.width * picture.height), Color(0));
                    draw(picture, all[name], all);
                    std::vector<std::uint8_t> bytes;
                    for (Color c : picture.pixels) {
                        // Fully transparent pixels have no colour to recover and become black,
                        // which avoids dividing by zero.
                        Vec3 tone = c.a > 0 ? Vec3(c) / c.a : Vec3(0);
                        for (float v : {tone.x, tone.y, tone.z, c.a})
                            bytes.push_back(static_cast<std::uint8_t>(std::lround(maths::clamp01(v) * 255)));
                    }
                    out.image(folder + "/" + name + ".png", picture.width, picture.height, bytes);
                }
                from.checkAllRead();
            }};
}
