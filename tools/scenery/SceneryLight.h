#pragma once
// Sun, sky and shade, baked into vertex colours: the world is drawn without any lighting at run time.

#include <unordered_map>

#include "SceneryMesh.h"

// Shines all around, through everything: signs, shop fronts, street lamps.
struct SceneryLamp {
    Vec3 at{0};
    Vec3 light{1};    // linear, straight before it
    float reach = 10; // metres
};

struct SceneryLightSettings {
    Vec3 toSun{0, 1, 0};
    Color sun{1};           // linear, may exceed 1
    Color sky{1};           // light from above
    Color ground{1};        // light thrown back by the ground
    float softness = 0.02f; // radius of the sun's disc, for soft edges
    float shade = 1;        // strength of the shade in corners and under things, 0..1
};

Vec3 linearColor(Color screen); // as seen on screen, to amounts of light
Color screenColor(Vec3 linear);

class SceneryLight {
public:
    SceneryLight(const SceneryLightSettings& settings, const std::vector<const SceneryMesh*>& casters,
                 const SceneryLight* more = nullptr); // more: its casters stand here too

    bool blocked(Vec3 from, Vec3 direction, float reach) const { return hit(from, direction, reach, true) < reach; }
    float hit(Vec3 from, Vec3 direction, float reach, bool any = false) const; // distance; `reach` when nothing is in the way
    Vec3 shade(Vec3 normal) const;                                             // what is left in the shadow of something
    Vec3 light(Vec3 position, Vec3 normal, int rays = 24) const;               // linear amounts of light
    void bake(SceneryMesh& mesh, int rays = 24, std::size_t part = 0, std::size_t parts = 1) const; // parts may be baked at once
    void addLamps(const std::vector<SceneryLamp>& lamps);

private:
    struct Triangle {
        Vec3 a, ab, ac;
    };
    struct Node {
        Vec3 low, high;
        std::uint32_t first = 0, count = 0; // count 0: children at `first` and `first` + 1
    };
    void split(std::uint32_t node, int depth);
    Vec3 lampLight(Vec3 position, Vec3 normal) const;

    const SceneryLight* more_ = nullptr;
    SceneryLightSettings settings_;
    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
    std::unordered_map<std::uint64_t, std::vector<SceneryLamp>> lamps_; // by square of the land
};
