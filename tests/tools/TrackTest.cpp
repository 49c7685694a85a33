/*
 * Takes a small oval track with two variants through the whole chain: reading and refusing plans,
 * triangulating ground, baking, and loading the baked scene into the engine. The scene test serves
 * the baked files from memory through BakedSource, then probes road and barriers with rays. kOval
 * is the common input, and the tests change copies of it by replacing or inserting text, so its
 * exact wording and line breaks matter.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "TrackKind.h"
#include "TrackPlan.h"
#include "TrackTerrain.h"
#include "core/XGlobal.h"
#include "engine/Engine.h"
#include "engine/Layers.h"
#include "engine/World.h"
#include "engine/graphics/MeshData.h"
#include "engine/io/Resources.h"
#include "engine/physics/Physics.h"
#include "race/Item.h"
#include "testkit/Paths.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XRoadSystem.h"

namespace {

// A flat-out oval whose four bends all ask for a drift; the short one turns in earlier.
const std::string kOval = R"({
    "theme": "Route66",
    "finish": [-60, 230],
    "traffic": 4, "bendObstacles": 40,
    "variants": [
        {"suffix": "", "corners": [
            {"at": [-360, 230], "radius": 170, "height": 2},
            {"at": [360, 230], "radius": 170, "height": 2},
            {"at": [360, -230], "radius": 170, "height": 3},
            {"at": [-360, -230], "radius": 170, "height": 2}
        ]},
        {"suffix": "s", "corners": [
            {"at": [-360, 230], "radius": 170, "height": 2},
            {"at": [360, 230], "radius": 170, "height": 2},
            {"at": [360, -130], "radius": 170, "height": 2},
            {"at": [-360, -130], "radius": 170, "height": 2}
        ]}
    ],
    "items": [{"item": "NitroBlue", "at": 200}],
    "picture": {"at": 100}
})";

// The plan itself is thrown away; what counts is whether reading it raises a fault.
std::string faultOf(const std::string& text) {
    try {
        TrackPlan::read(Description::parse(text, "data/Tracks/Oval.json"));
    } catch (const DescriptionError& error) {
        return error.what();
    }
    return "no fault";
}

TEST(TrackPlan, RefusesWhatCarsCannotDriveOnAndSaysWhere) {
    // The unchanged oval has to be accepted first, otherwise the faults below could come from
    // something other than the changed part.
    ASSERT_EQ(faultOf(kOval), "no fault");
    struct Case {
        std::string part, instead, expected;
    };
    // The numbers follow from the oval. A radius of 300 beside one of 170 needs 470 m on a side
    // that is 460 m long. A finish at 180 lies 50 m away from the straight at 230. The line
    // numbers count from the opening brace of kOval.
    const Case cases[] = {
        {"360, 230], \"radius\": 170", "360, 230], \"radius\": 120", ":7: radius: bends need a radius of 150 m or more"},
        {"360, 230], \"radius\": 170", "360, 230], \"radius\": 300", ":7: radius: the bend needs"},
        {"360, 230], \"radius\": 170", "360, 230], \"radius\": 0", ":7: radius: the road turns here and needs one"},
        {"\"radius\": 170, \"height\": 3", "\"radius\": 170, \"height\": 60", "height: the road rises or falls too suddenly"},
        {"\"radius\": 170, \"height\": 3", "\"radius\": 170, \"width\": 18", ":9: width: the road must be at least 24 m wide"},
        {"\"finish\": [-60, 230]", "\"finish\": [130, 230]",
         ":6: corners: the first 109 m after the finish hold the grid and must be straight"},
        {"\"finish\": [-60, 230]", "\"finish\": [-60, 180]", ":6: corners: this variant passes the finish at a distance of 50 m"},
        {"\"suffix\": \"s\"", "\"suffix\": \"\"", ":12: suffix: another variant has the same one"},
        {"\"at\": 200", "\"at\": 9000", ":19: at: is 9000, must lie between 0 and"},
        {"360, 230], \"radius\"", "360, -1e30], \"radius\"", ":7: at: lies farther than 5000 m"},
        {"\"traffic\": 4", "\"trafic\": 4", ":4: trafic: no such field is known here"},
    };
    for (const Case& c : cases) {
        std::string text = kOval;
        std::size_t at = text.find(c.part);
        ASSERT_NE(at, text.npos) << c.part;
        text.replace(at, c.part.size(), c.instead);
        std::string fault = faultOf(text);
        // The start must name the file, while the expected part may stand anywhere behind it; the
        // height case thus leaves the line open.
        EXPECT_TRUE(fault.starts_with("data/Tracks/Oval.json:") && fault.find(c.expected) != fault.npos)
            << c.instead << "\n gave: " << fault;
    }
    std::string wide = kOval; // bends that ask for no drift
    // The search goes on from the same place after each replacement and still ends, because "185"
    // does not contain what is looked for.
    for (std::size_t at = 0; (at = wide.find("170", at)) != wide.npos;) wide.replace(at, 3, "185");
    EXPECT_NE(faultOf(wide).find("at least 2 bends must ask for a drift"), std::string::npos) << faultOf(wide);
}

TEST(Triangulate, CoversTheWholeHullWithoutOverlaps) {
    std::vector<Vec2> points;
    for (int y = 0; y < 12; ++y) // an even grid: every circle passes through four points
        for (int x = 0; x < 12; ++x) points.push_back(Vec2(x, y) * 10.0f);
    // One point off the grid, inside a square, so the triangulation also has to deal with an
    // irregular place.
    points.push_back({33, 47});
    auto triangles = triangulate(points);
    float area = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        Vec2 a = points[triangles[i]], b = points[triangles[i + 1]], c = points[triangles[i + 2]];
        // Twice the signed area. The corners (0, 0), (0, 10), (10, 0) run clockwise and give 10 *
        // 10 - 0 = 100, so 50 is added below.
        float own = (c.x - a.x) * (b.y - a.y) - (b.x - a.x) * (c.y - a.y); // clockwise: positive
        EXPECT_GT(own, 0);
        area += own / 2;
    }
    // The grid spans 110 by 110. As no triangle is turned over, an overlap would make the sum too
    // large and a hole too small.
    EXPECT_NEAR(area, 110.0f * 110.0f, 1);
}

// Files that a bake left in memory.
struct BakedSource : ResourceSource {
    // Keeps a reference to the output's files and no copy, so the BakeOutput has to outlive the
    // mounted source.
    explicit BakedSource(const BakeOutput& out) : files(out.files()) {}
    std::optional<ResourceBytes> read(const std::string& path) override {
        auto found = files.find(path);
        // An empty result says that this source does not have the file, which is no error.
        if (found == files.end()) return std::nullopt;
        return ResourceBytes{found->second, nullptr, path};
    }
    std::vector<std::string> list(const std::string&) override { return {}; }
    const std::map<std::string, std::vector<std::byte>>& files;
};

TEST(TrackScene, GivesCarsARingOfNodesOnTheRoadBetweenTwoBarriers) {
    BakeOutput out(dataFolder());
    trackKind().bake(Description::parse(kOval, "data/Tracks/Oval.json"), out);
    // Gives the eight names the layers 8 to 15. They must exist before the scene is loaded and
    // before the rays below ask for masks by name.
    int index = 8;
    for (const char* name : {"Vehicle", "Road", "RoadSide", "Item", "JumpingBoard", "Map", "Wall", "SpeedBar"})
        Layers::define(index++, name);
    Resources::mountFolder(dataFolder());
    Resources::mount(std::make_shared<BakedSource>(out));
    XGameConfigs::Match match;
    // The global points at this local variable, so changing the suffix in the loop is enough to
    // choose the variant for the next load.
    XGlobal::curCfgMatch = &match;
    for (const char* suffix : {"", "s"}) {
        SCOPED_TRACE(suffix);
        match.roadNameSuffix = suffix;
        World::load("Oval");
        // Lets the scene run for two short steps before its objects are examined.
        Engine::frame(0.02);
        Engine::frame(0.02);
        XRoadSystem* road = XRoadSystem::instance;
        ASSERT_NE(road, nullptr);
        EXPECT_EQ(road->object()->name, *suffix ? "Oval@s" : "Oval");
        Spline* spline = road->roadSpline;
        ASSERT_GE(road->pathNodes.size(), 20u);
        std::size_t count = road->pathNodes.size();
        for (std::size_t i = 0; i < count; ++i) {
            // The remainder leads from the last node back to the first, so the gap that closes the
            // ring is checked as well.
            Vec3 node = road->pathNodes[i]->position(), next = road->pathNodes[(i + 1) % count]->position();
            float apart = glm::distance(node, next);
            EXPECT_TRUE(apart >= 15 && apart <= 25) << i << ": " << apart;
            // The spline's parameter has to advance evenly with the nodes: node 5 of 100 belongs
            // at 0.05, give or take 0.004.
            EXPECT_NEAR(spline->nearest(node), static_cast<float>(i) / static_cast<float>(count), 0.004f) << i;

            RayHit hit;
            // Starts 3 m above the node, so a node lying slightly below the surface still finds
            // the road from above.
            ASSERT_TRUE(Physics::rayCast(node + Vec3(0, 3, 0), {0, -1, 0}, 10, Layers::mask("Road"), &hit)) << i;
            EXPECT_NEAR(hit.point.y, node.y, 0.05f) << i;
            // Up crossed with the direction of travel points to the right; side -1 thus has to
            // meet the left barrier.
            Vec3 right = glm::normalize(glm::cross(kUp, next - node));
            for (float side : {-1.0f, 1.0f}) {
                ASSERT_TRUE(Physics::rayCast(node + Vec3(0, 1.4f, 0), right * side, 30, Layers::mask("RoadSide"), &hit)) << i;
                EXPECT_EQ(hit.object->name, side < 0 ? "BarrierLeft" : "BarrierRight");
                EXPECT_EQ(hit.object->tag, "RoadSide");
                // 12 m is half of the narrowest road allowed, 24 m.
                EXPECT_GT(hit.distance, 12) << i;
                // A normal without a vertical part means that the barrier stands upright.
                EXPECT_LT(std::abs(hit.normal.y), 0.01f) << i;
            }
        }

        ASSERT_EQ(road->startingPoints.size(), 6u);
        Vec3 finish = World::find("EndFlag")->position();
        float rearmost = 1e9f;
        for (std::size_t i = 0; i < 6; ++i) {
            SceneObject* slot = road->startingPoints[i];
            Vec3 fromFinish = slot->position() - finish;
            // Distance along the slot's own direction: positive is past the finish. The smallest
            // value belongs to the last car of the grid.
            rearmost = std::min(rearmost, glm::dot(fromFinish, slot->forward()));
            for (std::size_t k = 0; k < i; ++k) {
                // In the slot's own axes x is sideways and z lengthwise. Two cars must be 3 m
                // apart side by side or 8 m one behind the other; either is enough.
                Vec3 apart = slot->toLocalDirection(slot->position() - road->startingPoints[k]->position());
                EXPECT_TRUE(std::abs(apart.x) >= 3 || std::abs(apart.z) >= 8) << i << " and " << k;
            }
        }
        EXPECT_TRUE(rearmost >= 50 && rearmost <= 60) << rearmost;
        // The same number as "traffic" in kOval.
        EXPECT_EQ(road->obstacleAiCarPoints->childCount(), 4);
        EXPECT_EQ(road->startCamPath.pathSet.size(), 3u);
        EXPECT_TRUE(XCarCamera::instance->object()->child("LensFlaresFixed/Oval")); // glares towards this track's sun
        EXPECT_FALSE(road->roadBlocks.empty());                                     // the other variant's road leaves here

        // Only the bumpers of this road are awake. They stand at its barriers and pay nothing.
        int bumpers = 0;
        // Bumpers come from two places: the group shared by the scene and the one that belongs to
        // this variant's road.
        for (const SceneObject* group : {World::find("Items"), road->object()->child("OwnItems")}) {
            EXPECT_GT(group->childCount(), 5) << group->name;
            for (SceneObject* bumper : group->children()) {
                ++bumpers;
                EXPECT_EQ(bumper->get<Item>()->iType, Item::ItemType::None);
                const Vec3 middle = road->getPositionOnSpline(road->getPassedTimeOnSpline(bumper->position(), 5));
                // Measured from the middle of the road at the bumper's own place along the spline,
                // so it holds in bends too.
                EXPECT_NEAR(glm::distance(bumper->position(), middle), 12.5f, 0.6f) << group->name << "/" << bumper->name;
            }
        }
        // Four bends with about seven each: a quarter circle of radius 170 is 267 m long, and 267
        // / 40 is about 6.7.
        EXPECT_NEAR(bumpers, 4 * 7, 2);
    }
    Engine::shutDown();
}

TEST(TrackScene, HoursUnderAnotherSunHaveShadowsOfTheirOwn) {
    std::string text = kOval;
    // The last brace closes the hour that the inserted text opens below, so this piece is not
    // complete JSON by itself.
    const std::string look =
        R"("sky": {"top": "#205080", "horizon": "#c0d0e0", "ground": "#806040", "haze": "#c0d0e0", "hazeDensity": 0.0004,
         "sun": "#ffffff", "sunSize": 1, "clouds": 0, "sunDirection": 242, "sunHeight": 12},
         "light": {"sun": "#ffffff", "sunStrength": 1, "sky": "#ffffff", "skyStrength": 1, "ground": "#ffffff", "groundStrength": 1}})";
    // Position 1 is right behind the opening brace of kOval, and the inserted text ends with a
    // comma so that the old fields can follow.
    text.insert(1, R"("hours": [{"scene": "OvalMorning", )" + look + R"(, {"scene": "OvalNight", "night": true, )" + look + R"(],
    "stands": [{"prop": "TelegraphPole", "from": 0, "to": 900, "every": 30, "side": 6}],)");
    BakeOutput out(dataFolder());
    trackKind().bake(Description::parse(text, "data/Tracks/Oval.json"), out);

    int lit = 0, props = 0;
    for (const auto& [path, bytes] : out.files()) {
        EXPECT_EQ(path.find("Oval/OvalNight/"), std::string::npos) << path; // the moon throws no shadows
        if (path.starts_with("Tracks/Oval/OvalMorning/") && path.ends_with(".paint")) {
            std::vector<Color> colors;
            // A paint file holds colors for a mesh stored elsewhere and names that mesh. It must
            // exist and have one color for each vertex, or the colors could not be matched.
            const std::string shape = MeshData::decodePaint(bytes, colors);
            ASSERT_TRUE(out.files().contains(shape + ".mesh")) << path;
            const MeshData own = MeshData::decode(out.files().at(shape + ".mesh"));
            EXPECT_EQ(colors.size(), own.positions.size()) << path;
            // Counts the paints that really differ; one equal to the mesh's own colors would mean
            // the other sun changed nothing.
            lit += colors != own.colors;
        }
        if (path.find("/props_") == std::string::npos || !path.ends_with(".mesh")) continue;
        ++props;
        EXPECT_GT(MeshData::decode(bytes).minimum().y, -60) << path << ": a shadow fell through the land";
    }
    // Both counts guard against a loop that met no matching file and so checked nothing.
    EXPECT_GT(lit, 0);
    EXPECT_GT(props, 0);
}

} // namespace
