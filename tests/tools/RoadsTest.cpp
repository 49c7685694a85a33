// The roads of the game are worth driving, and the career shows them in turn.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "TrackPlan.h"
#include "core/XGlobal.h"
#include "testkit/GameRun.h"
#include "testkit/Paths.h"

namespace {

// Those of the game, and the guide's first one: whoever begins with a copy of it has a road that may stay.
std::vector<TrackPlan> allTracks() {
    std::vector<TrackPlan> all;
    for (const auto& file : std::filesystem::directory_iterator(dataFolder() + "/Tracks"))
        if (file.path().extension() == ".json")
            all.push_back(TrackPlan::read(Description::read(file.path(), file.path().filename())));
    std::ostringstream guide;
    guide << std::ifstream(dataFolder() + "/../docs/tracks.md").rdbuf();
    const std::string text = guide.str(), open = "```json";
    // Begins right behind the opening mark of the guide's first JSON block; the next line cuts at
    // the closing mark. A different JSON block placed earlier in the guide would be tested as a
    // track instead.
    const std::size_t begin = text.find(open) + open.size();
    all.push_back(TrackPlan::read(Description::parse(text.substr(begin, text.find("```", begin) - begin), "docs/tracks.md")));
    return all;
}

TEST(Roads, EachWindsClimbsAndChangesItsWidth) {
    int roads = 0;
    for (const TrackPlan& plan : allTracks()) {
        for (const TrackPlan::Item& item : plan.items) { // two bodies in one place throw each other off the road
            // The item itself is in the list and matches too, so a count of 1 means that it stands
            // alone. The same kind within 1.2 m on this variant makes it 2.
            const auto isThere = [&](const TrackPlan::Item& other) {
                return other.kind == item.kind && plan.liesOn(other, item.variant) &&
                       glm::distance(plan.placeOf(other), plan.placeOf(item)) < 1.2f;
            };
            EXPECT_EQ(std::ranges::count_if(plan.items, isThere), 1) << plan.name << ": " << item.kind << " at " << item.at;
        }
        for (std::size_t v = 0; v < plan.variants.size(); ++v, ++roads) {
            const TrackPlan::Variant& road = plan.variants[v];
            SCOPED_TRACE(plan.name + " " + road.suffix);
            const std::vector<TrackBend> bends = road.bends();
            // Starts with the whole length and loses each bend with a radius below 1000 m; wider
            // ones count as straight. A road of 3000 m with 2100 m of bends keeps 900 m, a share
            // of 0.3, and passes.
            float straight = road.line.length();
            for (const TrackBend& bend : bends) {
                if (bend.radius < 1000) straight -= bend.to - bend.from;
                const auto isAlike = [&](const TrackBend& other) {
                    // Turns are compared without their sign, so a left and a right bend of the
                    // same shape are alike.
                    return std::abs(other.radius - bend.radius) < 10 && std::abs(std::abs(other.turn) - std::abs(bend.turn)) < 10;
                };
                // The bend counts itself, so one more of its kind is allowed on the road.
                EXPECT_LE(std::ranges::count_if(bends, isAlike), 2) << "bends like that from " << bend.from << " m on";
            }
            EXPECT_LE(straight / road.line.length(), 0.35f);

            std::vector<float> heights, widths;
            // Samples every 10 m; a peak or a narrow place between two samples can be missed.
            for (float d = 0; d < road.line.length(); d += 10) {
                heights.push_back(road.line.at(d).position.y);
                widths.push_back(road.line.at(d).width);
            }
            // Holds for the main variant of these two tracks, the one without a suffix. Their
            // other variants need 25 m of climb like the rest.
            const bool mountain = road.suffix.empty() && (plan.name == "Rio" || plan.name == "Iceland");
            EXPECT_GE(std::ranges::max(heights) - std::ranges::min(heights), mountain ? 60 : 25);
            // Both ends are checked: somewhere the road has to be about 24 m wide and somewhere
            // about 32 to 36 m. A road of constant width fails one of the two.
            EXPECT_NEAR(std::ranges::min(widths), 24, 0.1f);
            EXPECT_NEAR(std::ranges::max(widths), 34, 2.01f);
            // Asked of each variant separately, since an item may lie on one variant and not on
            // another.
            for (const char* fun : {"JumpBoard", "Obstacle"})
                EXPECT_TRUE(std::ranges::any_of(
                    plan.items, [&](const TrackPlan::Item& item) { return item.kind == fun && plan.liesOn(item, v); }))
                    << "no " << fun;
        }
    }
    // Counts variants, not tracks.
    EXPECT_GE(roads, 12);
}

TEST(Roads, NeighboursInAChapterHaveDifferentPictures) {
    // Runs the game first, because the chapters below are read from the configuration instance.
    GameRun game({.scene = "Garage"});
    for (const auto& chapter : XGameConfigs::instance->matchLevels) {
        std::vector<std::string> pictures;
        for (const auto& match : chapter.matches) {
            pictures.push_back(XGlobal::getSceneImgByMatch(match.scene, match.roadNameSuffix));
            EXPECT_NE(pictures.back(), "") << match.scene;
        }
        // Starting at i = apart keeps the index from going below zero. With 4, the fifth race is
        // compared with the first, and a chapter of four races or fewer has no such pair.
        for (std::size_t apart : {1, 4}) // beside each other, and above: a row has four cards
            for (std::size_t i = apart; i < pictures.size(); ++i)
                EXPECT_NE(pictures[i], pictures[i - apart]) << chapter.name << ", race " << i + 1;
    }
}

} // namespace
