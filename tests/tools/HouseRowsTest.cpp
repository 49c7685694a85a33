/*
 * Builds the house rows of each track in the data folder and tests the resulting walls in two
 * ways. First each wall vertex is measured against the roads, then rays are sent from the edge of
 * the road through each closed row to count the gaps. Both work on the same wall mesh, and tracks
 * without rows are passed over.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "HouseRows.h"
#include "testkit/Paths.h"

// On every track that has houses: none stands on a road, and between two of a row nobody looks through.
TEST(HouseRows, CloseTheStreetAndLeaveTheRoadsFree) {
    auto read = [](const std::string& path) { return Description::read(dataFolder() + "/" + path + ".json"); };
    int rows = 0;
    for (const auto& file : std::filesystem::directory_iterator(dataFolder() + "/Tracks")) {
        if (file.path().extension() != ".json") continue;
        const std::string name = file.path().stem();
        SCOPED_TRACE(name);
        const TrackPlan plan = TrackPlan::read(read("Tracks/" + name));
        if (plan.rows.empty()) continue;
        const Theme theme = Theme::read(read("Themes/" + plan.theme));
        const SceneryProps props(read(theme.props), plan.seed);
        const TrackTerrain terrain(plan, theme);
        const SceneryMesh walls = HouseRows::build(plan, theme, props, terrain).meshes.walls;
        for (const auto& v : walls.vertices) {
            const Vec2 place(v.position.x, v.position.z);
            if (plan.gap(place) > 3) continue;
            // Only high above a tunnel.
            bool above = false;
            for (std::size_t i = 0; i < plan.variants.size(); ++i) {
                const TrackLine::Sample road = plan.variants[i].line.at(plan.variants[i].line.nearest(place).distance);
                // One variant whose road lies more than 7 m below is enough to accept the vertex.
                above |= v.position.y > road.position.y + 7;
            }
            ASSERT_TRUE(above) << v.position.x << " " << v.position.y << " " << v.position.z;
        }

        const SceneryLight sight(theme.light, {&walls});
        for (const HouseRow& row : plan.rows) {
            // Rows with a spacing have gaps on purpose, so looking through them is no fault.
            if (row.over || row.spacing > 0 || row.to < row.from) continue;
            ++rows;
            const TrackLine& line = plan.variants[row.variant].line;
            const float side = row.side > 0 ? 1.0f : -1.0f;
            int open = 0, seen = 0;
            // Stays 20 m away from both ends of the row, and a row of 40 m or less is not sampled
            // at all. Places skipped below still count in seen, because it grows in the loop
            // header.
            for (float d = row.from + 20; d < row.to - 20; d += 1.3f, ++seen) {
                const TrackLine::Sample s = line.at(d);
                // The eye is at the edge of the road on the side of the row, 6 m up, and looks
                // straight outwards.
                const Vec3 eye = s.position + s.right * (side * s.width / 2) + kUp * 6.0f;
                const float reach = std::abs(row.side) + 12;
                // Where another road branches off, houses leave room.
                const Vec3 there = s.position + s.right * (side * (s.width / 2 + std::abs(row.side) + 7));
                // For a row 8 m from the road, the point lies 8 + 7 = 15 m beyond the edge and
                // must keep a gap of 8 + 6 = 14. Its own road leaves that much; a second road
                // nearby does not, and the place is skipped.
                if (plan.gap({there.x, there.z}) < std::min(std::abs(row.side), 12.0f) + 6) continue;
                open += !sight.blocked(eye, s.right * side, reach);
            }
            // Integer division: with 100 places seen the limit is 6, so 5 may be open. Below 20
            // places none may.
            EXPECT_LT(open, 1 + seen / 20) << row.houses << " from " << row.from << " to " << row.to;
        }
    }
    // Without this the test would pass even if no row had been looked at.
    EXPECT_GT(rows, 10);
}
