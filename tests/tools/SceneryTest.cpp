/*
 * Bakes sunlight into four small props, each made of a single shape, and compares the green
 * channel of vertices that face the sun with those that face away. The colors are grey, so one
 * channel stands for all.
 */
#include <gtest/gtest.h>

#include "Scenery.h"

// Whatever a thing is made of, its side towards the sun is bright and its back is not, unless it shines by itself.
TEST(Scenery, ThingsAreBrightTowardsTheSunAndDarkBehind) {
    const std::string text = R"({"props": {
        "Block": {"shapes": [{"box": [4, 4, 4], "color": "#808080"}]},
        "Column": {"shapes": [{"lathe": [[3, 0], [3, 9]], "sides": 12, "colors": ["#808080"]}]},
        "Gate": {"shapes": [{"arch": [20, 9, 8], "colors": ["#808080"]}]},
        "Lantern": {"shapes": [{"lathe": [[3, 0], [3, 9]], "sides": 12, "colors": ["#808080"], "glow": 1}]}}})";
    const SceneryProps props(Description::parse(text, "Things.json"), 1);
    SceneryLightSettings settings;
    settings.toSun = glm::normalize(Vec3(0, 0.3f, -1));
    // Equal light from above and below keeps these two from making a difference between front and
    // back, which leaves the sun.
    settings.sky = settings.ground = Color(0.2f);
    const SceneryLight sun(settings, {});
    for (const auto& [name, shines] : {std::pair("Block", false), {"Column", false}, {"Gate", false}, {"Lantern", true}}) {
        SCOPED_TRACE(name);
        // A copy, because the bake writes the colors into the mesh and props is shared by all
        // rounds.
        SceneryMesh mesh = props.find(name)->solid;
        sun.bake(mesh, 0);
        // Compares the brightest vertex in front with the darkest at the back, so each starts at
        // the opposite end of the range.
        float front = 0, back = 1;
        for (const auto& v : mesh.vertices) {
            if (v.normal.z < -0.9f) front = std::max(front, v.color.g);
            if (v.normal.z > 0.9f) back = std::min(back, v.color.g);
        }
        if (shines)
            EXPECT_GT(back, 0.8f * front);
        else
            EXPECT_LT(back, 0.6f * front);
    }
}
