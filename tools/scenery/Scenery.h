#pragma once
// Props: things that stand in the world, put together from simple shapes in a text file.

#include <map>

#include "Description.h"
#include "SceneryLight.h"
#include "SceneryMesh.h"
#include "SceneryText.h"

struct SceneryProp {
    SceneryMesh solid;                         // vertex colours only
    SceneryMesh signs;                         // faces with a picture of the sign sheet
    std::map<std::string, SceneryMesh> sheets; // by material: flat cards that a shader draws, uv in metres, of steam in shares
    SceneryMesh far;                           // `solid` without its small shapes
    std::vector<std::vector<Vec3>> bodies;     // corners of each larger shape, for the shadows they throw
    std::vector<SceneryLamp> lamps;
    float radius = 1;      // room it takes on the ground, metres
    bool landmark = false; // seen from afar, with the land's grain
    Vec3 wire{0};          // where a wire to the next of its kind hangs; zero: none
};

// Shapes, each an object with one of these fields and a "color":
//   "box": [width, height, depth] with "at" (middle of its underside), "turn", "taper"
//   "ramp": [width, height, depth] with "at", "turn": rises away from the viewer
//   "tube": [radius, radius at the end] with "from", "to", "sides"
//   "rock": [width, height, depth] with "at", "rough", "detail"; "soft": without edges, for leaves
//   "pane": [width, height] of a flat face towards the viewer, with "at" (middle of its lower edge), "turn"
//   "lathe": [[radius, height], ...] with "at", "sides", "rough", "colors" (one per ring)
//   "blades": [radius, height] with "at", "count": leaves of a plant
//   "arch": [inner width, inner height, thickness] of a natural bridge, with "rough", "colors" (from the ground upwards)
//   "wheel": [radius, vanes] of a wind pump, with "at", "turn"
//   "sign": [width, height] with "at" (middle of its underside), "turn", "picture" or one of several "pictures"
//   "sheet": [width, height] with "at", "turn", "surface": "Crowd", "Waterfall" or "Steam" (a material below data/Tracks/)
// "light": metres that a shape lights around it, in its own colour, with "strength".
// "small": true leaves the shape out in the distance; "glow" 0..1 lets it shine by itself.
class SceneryProps {
public:
    SceneryProps(const Description& file, std::uint64_t seed);

    // Several makes of each prop, so that rocks differ. Null when the file has no such prop.
    const SceneryProp* find(const std::string& name, std::size_t make = 0) const;
    const SignSheet& signs() const { return sheet_; }

private:
    SceneryProp build(const Description& prop, std::size_t make, SceneryRandom& random) const;

    SignSheet sheet_;
    std::map<std::string, std::vector<SceneryProp>> props_;
};
