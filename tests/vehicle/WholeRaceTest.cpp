// Whole races without a player's hand.
#include <fstream>
#include <sstream>

#include <gtest/gtest.h>

#include "engine/io/Json.h"
#include "testkit/Paths.h"
#include "vehicle/RaceField.h"

namespace {

struct Road {
    std::string scene, suffix;
    // Without a suffix the scene's name stands alone: "Tokyo" and "" give "Tokyo", "Tokyo" and "x"
    // give "Tokyo_x". GoogleTest makes it part of the test's name, so no two roads may come out
    // equal.
    std::string name() const { return scene + (suffix.empty() ? "" : "_" + suffix); }
};
// GoogleTest finds this by the parameter's type and prints the road's name in its messages instead
// of raw bytes.
std::ostream& operator<<(std::ostream& out, const Road& road) { return out << road.name(); }

// All that matches can name.
std::vector<Road> allRoads() {
    std::vector<Road> roads;
    const auto pictures = Json::parse(std::ifstream(dataFolder() + "/Data/Pictures.json"));
    for (const auto& scene : pictures.at("roadPics"))
        if (scene.at("sceneFolder") == scene.at("sceneName")) // else another hour on the same roads
            for (const auto& road : scene.at("roadSprite"))
                roads.push_back({scene.at("sceneName").get<std::string>(), road.at("roadSuffix").get<std::string>()});
    return roads;
}

struct Fate {
    int metresDriven = 0; // nodes of 20 m
    int secondsStanding = 0, secondsOff = 0;
};

// Seconds that waking traffic has not moved.
struct Stop {
    Vec3 at{0};
    int seconds = 0;
    void look(const XCarController& car) {
        const Vec3 now = car.trans->position();
        // Called once a simulated second: a car less than 2 away from its last place counts as
        // standing. Moving on or no longer being `actived` starts the count anew, so `seconds` is
        // the length of the present stop and not a sum.
        const bool stays = dynamic_cast<const XAICar&>(*car.car).actived && glm::distance(now, at) < 2;
        seconds = stays ? seconds + 1 : 0;
        at = now;
    }
};

// Six racers and twenty cars of traffic for `seconds`. `longestStop`: of the traffic, in seconds.
std::vector<Fate> race(const Road& on, float seconds, std::uint64_t seed, std::string* places = nullptr,
                       int* longestStop = nullptr) {
    RaceField field({.scene = on.scene, .seed = seed}, on.suffix);
    field.add("Golf", field.road->startingPoints[5], true);
    for (std::size_t i = 0; i < 5; ++i) field.add(i % 2 ? "Golf" : "Camaro", field.road->startingPoints[i]);
    field.addTraffic(20);
    field.start();
    field.player->car->updateAutoDriveState(true);
    std::vector<Fate> fates(field.cars.size());
    std::vector<Stop> stops(field.traffic.size());
    for (float time = 0; time < seconds; time += 1) {
        field.run(1);
        field.player->car->handsOffTime = 0; // as if somebody drove
        for (std::size_t i = 0; i < stops.size(); ++i) {
            stops[i].look(*field.traffic[i]);
            if (longestStop) *longestStop = std::max(*longestStop, stops[i].seconds);
        }
        for (std::size_t i = 0; i < fates.size(); ++i) {
            const XCarController* car = field.cars[i];
            Vec3 at = car->trans->position();
            float distance = 0;
            int node = field.road->GetNearestPathNodeDis(at, distance);
            // Taken anew from the length of the list at each look, not added up: 270 entries make
            // 5400 m.
            fates[i].metresDriven = static_cast<int>(car->totalLapDetectList.size()) * 20;
            fates[i].secondsStanding += car->currentSpeed < 5 && !car->isCrashed();
            // `distance` is a square, hence the limit of 25 * 25. A height more than 10 away from
            // the nearest node counts as off the road too, above it or below.
            fates[i].secondsOff += distance > 25 * 25 || std::abs(at.y - field.road->nodePosition(node).y) > 10;
            if (places) *places += std::to_string(at.x) + " " + std::to_string(at.z) + " ";
        }
    }
    return fates;
}

} // namespace

class EveryRoad : public testing::TestWithParam<Road> {};

// 180 seconds at 30 m/s ask for more than 5400 m, which takes at least 271 nodes. With one look a
// second, a car may be found standing 9 times and off the road 4 times, and traffic may stop for 5
// seconds on end.
TEST_P(EveryRoad, KeepsEverybodyGoing) {
    constexpr float kSeconds = 180;
    int longestStop = 0;
    for (const Fate& fate : race(GetParam(), kSeconds, 7, nullptr, &longestStop)) {
        EXPECT_GT(static_cast<float>(fate.metresDriven), kSeconds * 30);
        EXPECT_LT(fate.secondsStanding, 10);
        EXPECT_LT(fate.secondsOff, 5);
    }
    EXPECT_LT(longestStop, 6);
}
INSTANTIATE_TEST_SUITE_P(Race, EveryRoad, testing::ValuesIn(allRoads()), [](const auto& road) { return road.param.name(); });

TEST(Race, CarsGetAwayFromAJumpBoard) {
    RaceField field({.scene = "Tokyo"});
    const SceneObject* board = field.road->object()->child("JumpBoards/JumpBoard 1");
    ASSERT_NE(board, nullptr);
    XCarController* car = field.add("Golf", board);
    field.start();
    struct Place {
        Vec3 at;
        float turned;
    };
    // On its edge behind, and across the one at its side, where the wheels hang in the air.
    for (const Place& place : {Place{{0, 1.75f, 4}, 0}, {{0, 1.75f, 5}, 0}, {{0, 1.75f, 6}, 0}, {{-2.3f, 1.2f, 1.9f}, -90}}) {
        // The place is given in the board's own axes, so it means the same spot wherever the scene
        // has put the board.
        const Vec3 top = board->toWorld(place.at);
        car->trans->setPlace(top, board->rotation() * maths::euler(0, place.turned, 0));
        // One car serves for all four places, so the speed from the last one has to go first.
        car->rigid->setVelocity(Vec3(0));
        car->currentSpeed = 0;
        field.run(8);
        EXPECT_GT(glm::distance(car->trans->position(), top), 15) << place.at.x << " " << place.at.z;
    }
}

TEST(Race, SameSeedSameRace) {
    // Made before the two processes start, so that both use the same path: the first leaves its
    // positions there and the second compares its own with them.
    std::string file = newStore() + "/places";
    // A process for each run keeps globals that the first race changed out of the second.
    for (int run = 0; run < 2; ++run)
        inNewProcess([&] {
            std::string places;
            race({"Route66", ""}, 40, 3, &places);
            if (run == 0)
                std::ofstream(file) << places;
            else {
                std::stringstream first;
                first << std::ifstream(file).rdbuf();
                EXPECT_EQ(first.str(), places);
            }
        });
}
