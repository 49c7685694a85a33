// Whole races without a player's hand.
#include <fstream>
#include <sstream>

#include <gtest/gtest.h>

#include "vehicle/RaceField.h"

namespace {

struct Fate {
    int metresDriven = 0; // nodes of 20 m
    int secondsStanding = 0, secondsOff = 0;
};

// Six racers and twenty cars of traffic for `seconds`.
std::vector<Fate> race(const std::string& variant, float seconds, std::uint64_t seed, std::string* places = nullptr) {
    RaceField field({.scene = "Route66", .seed = seed}, variant);
    field.add("Golf", field.road->startingPoints[5], true);
    for (std::size_t i = 0; i < 5; ++i) field.add(i % 2 ? "Golf" : "Camaro", field.road->startingPoints[i]);
    field.addTraffic(20);
    field.start();
    field.player->car->updateAutoDriveState(true);
    std::vector<Fate> fates(field.cars.size());
    for (float time = 0; time < seconds; time += 1) {
        field.run(1);
        for (std::size_t i = 0; i < fates.size(); ++i) {
            const XCarController* car = field.cars[i];
            Vec3 at = car->trans->position();
            float distance = 0;
            int node = field.road->GetNearestPathNodeDis(at, distance);
            fates[i].metresDriven = static_cast<int>(car->totalLapDetectList.size()) * 20;
            fates[i].secondsStanding += car->currentSpeed < 5 && !car->isCrashed();
            fates[i].secondsOff += distance > 25 * 25 || std::abs(at.y - field.road->nodePosition(node).y) > 10;
            if (places) *places += std::to_string(at.x) + " " + std::to_string(at.z) + " ";
        }
    }
    return fates;
}

} // namespace

TEST(Race, EverybodyKeepsGoing) {
    for (const char* variant : {"", "s"})
        inNewProcess([variant] {
            constexpr float kSeconds = 180;
            for (const Fate& fate : race(variant, kSeconds, 7)) {
                EXPECT_GT(static_cast<float>(fate.metresDriven), kSeconds * 30) << variant;
                EXPECT_LT(fate.secondsStanding, 10) << variant;
                EXPECT_LT(fate.secondsOff, 5) << variant;
            }
        });
}

TEST(Race, SameSeedSameRace) {
    std::string file = newStore() + "/places";
    for (int run = 0; run < 2; ++run)
        inNewProcess([&] {
            std::string places;
            race("", 40, 3, &places);
            if (run == 0)
                std::ofstream(file) << places;
            else {
                std::stringstream first;
                first << std::ifstream(file).rdbuf();
                EXPECT_EQ(first.str(), places);
            }
        });
}
