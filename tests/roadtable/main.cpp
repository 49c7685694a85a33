// Drives every road to the end, at each hour and in each weather, and tells where cars stood, fell or were stopped:
//
//     build/tests/roadtable [--scenes Tokyo,RioSunset] [--drivers computer,beginner,left,right] [--seed 1] [--dry]
//
// Six racers and traffic both ways. "left" and "right" steer the player's car into that barrier all along. Ends with 1 if
// anything was wrong.

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iostream>

#include <gtest/gtest.h>

#include "engine/io/Json.h"
#include "race/CareerRace.h"
#include "testkit/Beginner.h"
#include "testkit/ManyGames.h"
#include "testkit/Paths.h"
#include "testkit/WallRider.h"

namespace {

// Makes one job for each wanted road, weather and driver, plays them all through playMany() and
// prints a line for each. In play() one loop moves the game by fixed steps, and after each step
// every watched car is looked at and its trouble added to the outcome's faults. The loop goes on
// after the player's finish so that slower racers can come in. The outcomes are read by the index
// of their job, and the exit code tells whether any race had a fault.
struct Job {
    std::string scene, suffix;
    bool rain;
    std::string driver;
    unsigned seed;
};

// Sums up one kind of trouble over a race. The count is raised by the caller, once for a car or
// once for a stop, while add() only keeps the worst amount with its place and car.
struct Fault {
    int count = 0; // cars
    float most = 0;
    Vec3 at{0};
    const char* who = ""; // the worst
    void add(float amount, Vec3 place, const char* car) {
        // As most starts at 0, amounts of zero or less leave no trace, so callers may pass them in
        // every frame.
        if (amount > most) most = amount, at = place, who = car;
    }
};

struct Outcome {
    bool ended = false; // by itself
    float time = 0;     // of the player, seconds
    int behind = 0;     // racers that had not come round two minutes after him: they slow down
    Fault stood;        // seconds
    Fault off;          // metres away from the road
    Fault stopped;      // km/h that the player lost at once at a barrier, and was left with nearly none
};

// What became of one car, looked at in every frame.
struct Watched {
    const XCarController* car;
    Vec3 stoodAt{0};
    float standing = 0;
    bool stood = false, off = false;

    // Must be called once per frame after the game has moved, since it adds the whole step to the
    // standing time.
    void look(const XRoadSystem& road, float step, Outcome& out) {
        const Vec3 at = car->trans->position();
        const auto* driver = dynamic_cast<const XAICar*>(car->car.get());
        const bool traffic = car->car->obstacleAI;
        const char* who = traffic     ? driver->clockwise == road.antiClockwise ? "oncoming" : "traffic"
                          : car->isAI ? "racer"
                                      : "player";
        // Traffic that is not active is left out, and its clock starts afresh when it comes back.
        if (traffic && !(driver && driver->actived)) return void(standing = 0);
        // A car stands as long as it stays within 4 metres of where the clock began, so rocking to
        // and fro does not count as driving. Crashed and eliminated cars have a reason to stand.
        if (glm::distance(at, stoodAt) > 4 || car->isCrashed() || car->eliminated) stoodAt = at, standing = 0;
        standing += step;
        // The flag counts a car once, but the time goes on growing: 12 seconds of standing give a
        // count of 1 and a worst of 12.
        if (standing > 5 && !stood) stood = true, ++out.stood.count;
        if (standing > 5) out.stood.add(standing, at, who);

        float squared = 0;
        const int node = road.GetNearestPathNodeDis(at, squared);
        // The nearest node may be 25 metres away and the car 3 metres lower than it. A car 30
        // metres off and 1 metre lower gives 5 and -2, so it is 5 metres away from the road.
        const float aside = std::sqrt(squared) - 25, below = road.nodePosition(node).y - at.y - 3;
        const float away = std::max(aside, below);
        if (away > 0 && !off) off = true, ++out.off.count;
        out.off.add(away, at, who);
    }
};

Outcome play(const Job& job) {
    Outcome out;
    CareerRace race(CareerRace::MatchType::Classic, {.scene = "Garage", .seed = job.seed});
    race.match.scene = race.match.newShowSceneName = job.scene;
    race.match.roadNameSuffix = job.suffix;
    race.match.rainEffect = job.rain;
    race.match.lap = 1;
    race.match.obstacleAiCars.clear();
    // Even numbers go clockwise and odd ones the other way, eight cars each.
    for (int i = 0; i < 16; ++i) race.match.obstacleAiCars.push_back({.clockwise = i % 2 == 0});
    const bool computer = job.driver == "computer";
    LocalDB::controlMode = computer ? LocalDB::ControlMode::AutoDrive : LocalDB::ControlMode::Touch;
    race.start();
    Renderer::use(nullptr);

    const XRoadSystem& road = *XRoadSystem::instance;
    // The player comes first, which the loop below relies on. The cars are borrowed from the race
    // and listed once, so one added later would not be watched.
    std::vector<Watched> cars{{&race.player()}};
    for (const XCarController* car : race.scene().getAICarControl()) cars.push_back({car});
    for (const XAICar* car : race.scene().obstacleAiCars) cars.push_back({car->getCarEngine()});
    for (Watched& car : cars) car.stoodAt = car.car->trans->position();

    Beginner hands(race.game, job.seed);
    // Steers only for drivers other than the computer and the beginner. Any such name but "left"
    // takes the right barrier.
    WallRider rider(race.game, job.driver == "left" ? Key::Left : Key::Right);
    constexpr float kStep = 0.02f;
    const auto behind = [&] {
        return static_cast<int>(std::ranges::count_if(race.scene().getAICarControl(), [&](const XCarController* car) {
            // Four nodes may be missing: on a road of 500 a racer with 496 has come round, one
            // with 495 has not.
            return car->totalLapDetectList.size() + 4 < road.pathNodes.size();
        }));
    };
    float after = 0; // the player's end
    // Until the player is home only the 400 seconds count. After that the race ends when no racer
    // is behind, or after 120 seconds more: home at 90, it stops by 210.
    for (float time = 0; time < 400 && after < 120 && (after == 0 || behind() > 0); time += kStep) {
        if (GameUI::levelComplete) {
            after += kStep;
            race.game.frame(kStep);
        } else if (computer) {
            // Has to be set again before each frame, because the game is driven here without any
            // key being pressed.
            race.player().car->handsOffTime = 0; // as if somebody drove
            race.game.frame(kStep);
        } else if (job.driver == "beginner")
            hands.frame();
        else if (const float lost = rider.frame(); lost > 0 && glm::length(race.player().rigid->velocity()) * 3.6f < 20)
            ++out.stopped.count, out.stopped.add(lost, race.player().trans->position(), "player");
        // Asked again because the frame just played may have finished the race. The time is taken
        // only once and the keys are let go.
        if (GameUI::levelComplete) {
            if (!out.ended) out.ended = true, out.time = race.player().totalRunTime, hands.letGo();
            // Cleared before the cars are looked at, so the player's clock never gets beyond one
            // step after the finish.
            cars.front().standing = 0; // rests
        }
        for (Watched& car : cars) car.look(road, kStep, out);
    }
    out.behind = behind();
    return out;
}

// Adds to the line that main() has begun and ends it nowhere, so the caller has to. Gives true if
// there was something to tell.
bool print(const char* what, const Fault& fault, const char* unit) {
    if (fault.count == 0) return false;
    std::printf("; %s %d (%s, %.0f %s at %.0f %.0f %.0f)", what, fault.count, fault.who, static_cast<double>(fault.most), unit,
                static_cast<double>(fault.at.x), static_cast<double>(fault.at.y), static_cast<double>(fault.at.z));
    return true;
}

} // namespace

int main(int count, char** words) {
    // Takes the test library's own flags out of the words, so that the loop below does not reject
    // them.
    testing::InitGoogleTest(&count, words);
    std::string scenes, drivers = "computer,beginner,left,right";
    unsigned seed = 1;
    bool dry = false;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i], next = i + 1 < count ? words[i + 1] : "";
        if (word == "--dry")
            dry = true;
        else if (word == "--scenes")
            scenes = next, ++i;
        else if (word == "--drivers")
            drivers = next, ++i;
        else if (word == "--seed")
            seed = static_cast<unsigned>(std::stoul(next)), ++i;
        else
            return std::cerr << "what is '" << word << "'?\n", 2;
    }
    const std::vector<std::string> wanted = split(scenes);
    std::vector<Job> jobs;
    const auto pictures = Json::parse(std::ifstream(dataFolder() + "/Data/Pictures.json"));
    for (const auto& scene : pictures.at("roadPics")) {
        const auto name = scene.at("sceneName").get<std::string>();
        // An empty list lets every scene through; otherwise the name must match exactly.
        if (!wanted.empty() && std::ranges::find(wanted, name) == wanted.end()) continue;
        for (const auto& road : scene.at("roadSprite"))
            for (bool rain : {false, true})
                if (!rain || !dry)
                    for (const std::string& driver : split(drivers))
                        jobs.push_back({name, road.at("roadSuffix").get<std::string>(), rain, driver, seed});
    }
    const std::vector<Outcome> outcomes = playMany(jobs, play);

    int wrong = 0;
    for (std::size_t i = 0; i < jobs.size(); ++i) {
        const Job& job = jobs[i];
        const Outcome& out = outcomes[i];
        std::printf("%-14s%-3s %-4s %-9s", job.scene.c_str(), job.suffix.c_str(), job.rain ? "rain" : "dry", job.driver.c_str());
        out.ended ? std::printf("%6.1f s", static_cast<double>(out.time)) : std::printf("NOT ENDED");
        bool fault = !out.ended || out.behind;
        if (out.behind) std::printf("; %d racers not at the end", out.behind);
        fault |= print("stood", out.stood, "s");
        fault |= print("off the road", out.off, "m");
        fault |= print("stopped at a barrier", out.stopped, "km/h");
        std::puts("");
        // A race counts once, however many kinds of fault it had.
        wrong += fault;
    }
    std::printf("%zu races, %d with faults\n", jobs.size(), wrong);
    // Gives 1 for faults and 0 for none; 2 is kept for a word that was not understood.
    return wrong > 0;
}
