#pragma once
// Triangles of the track's world before light is baked into their colours.

#include <cstdint>
#include <vector>

#include "engine/graphics/MeshData.h"

// Repeatable random numbers: the same track looks the same on every machine.
class SceneryRandom {
public:
    explicit SceneryRandom(std::uint64_t seed) : state_(seed * 0x9E3779B97F4A7C15ull + 0x632BE59BD9B4E019ull) {}
    float value(); // 0..1
    float range(float a, float b) { return a + (b - a) * value(); }
    float around(float middle, float share) { return middle * range(1 - share, 1 + share); }
    std::size_t pick(std::size_t count) { return static_cast<std::size_t>(value() * static_cast<float>(count)) % count; }

private:
    std::uint64_t state_;
};

// Smooth noise over the plane, -1..1, features of about 1 unit.
float sceneryNoise(Vec2 p, std::uint32_t seed = 0);
float sceneryNoiseSum(Vec2 p, int octaves, std::uint32_t seed = 0);

struct SceneryMesh {
    struct Vertex {
        Vec3 position{0};
        Vec3 normal{0, 1, 0};
        Color color{1}; // alpha: how much it shines by itself, 0 for things that only reflect light
        Vec2 uv{0};
    };
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices; // clockwise seen from the front

    bool empty() const { return indices.empty(); }
    std::size_t triangles() const { return indices.size() / 3; }
    void triangle(Vec3 a, Vec3 b, Vec3 c, Color color);
    void quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color color);             // corners clockwise seen from the front
    void quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color bottom, Color top); // a and d at the bottom
    void texturedQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvMin, Vec2 uvMax, Color color); // a: lower left, b: upper left
    void box(Vec3 center, Vec3 size, Color color, float taper = 1, bool bottom = false);
    void tube(Vec3 from, Vec3 to, float radiusFrom, float radiusTo, int sides, Color color, bool cap = true);
    void append(const SceneryMesh& other, const Mat4& transform = Mat4(1), Color tint = Color(1));
    void bothSides(); // adds the back of every triangle
    void join();      // corners at one place become one: soft forms of a quarter of the vertices
    MeshData toMesh(const std::string& material, bool withUvs) const;
};
