#include <algorithm>
#include <filesystem>
#include <set>

#include <benchmark/benchmark.h>

#include "engine/Memory.h"
#include "engine/graphics/Renderer.h"
#include "race/CareerRace.h"
#include "testkit/GameRun.h"
#include "testkit/Paths.h"
#include "vehicle/RaceField.h"

// One physics step of a race with everything in it: driving models, drivers, wheels, contacts. All traffic is awake.
static void raceStep(benchmark::State& state) {
    RaceField field;
    field.add("Golf", field.road->startingPoints[5], true);
    for (std::size_t i = 0; i < 5; ++i) field.add(i % 2 ? "Golf" : "Camaro", field.road->startingPoints[i]);
    field.addTraffic(20);
    for (XCarController* car : field.traffic) car->car->activeDis = 1e5f;
    field.start();
    field.player->car->updateAutoDriveState(true);
    for (auto _ : state) field.step();
}
BENCHMARK(raceStep)->Unit(benchmark::kMicrosecond)->Iterations(3000);

// A race of the career from "GO" to the player's finish, with all of the game running but the drawing.
static void raceSimulated(benchmark::State& state) {
    CareerRace race;
    Renderer::use(nullptr);
    double seconds = 0;
    for (auto _ : state) {
        state.PauseTiming();
        race.start();
        state.ResumeTiming();
        seconds += race.finish(200);
    }
    state.counters["times_real"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(raceSimulated)->Unit(benchmark::kMillisecond)->Iterations(3);

// A lap of a track at 1280x720, driven by the game: median and worst tenth of its frames, and of their processor time.
static void lapDrawn(benchmark::State& state, const std::string& scene) {
    Memory::keepAtHand();
    CareerRace race(CareerRace::MatchType::Classic, {.scene = "Garage", .graphics = true});
    race.match.scene = race.match.newShowSceneName = scene;
    race.match.roadNameSuffix.clear();
    race.match.lap = 1;
    race.start();
    race.game.play(30);
    std::vector<float> real, all;
    for (auto _ : state) {
        while (!GameUI::levelComplete && real.size() < 2000) {
            race.game.run(0.2f);
            const GameRun::FrameCost cost = race.game.play(1).front();
            real.push_back(cost.real), all.push_back(cost.processor);
        }
        state.SetIterationTime(1e-3);
    }
    for (auto* costs : {&real, &all}) {
        std::sort(costs->begin(), costs->end());
        const std::string name = costs == &real ? "" : "_all";
        state.counters["median" + name] = static_cast<double>((*costs)[costs->size() / 2]);
        state.counters["tenth" + name] = static_cast<double>((*costs)[costs->size() * 9 / 10]);
    }
}
[[maybe_unused]] static const bool lapsListed = [] {
    std::set<std::string> scenes;
    for (const auto& file : std::filesystem::directory_iterator(dataFolder() + "/Tracks"))
        if (file.path().extension() == ".json") scenes.insert(file.path().stem());
    for (const std::string& scene : scenes)
        benchmark::RegisterBenchmark(("lapDrawn/" + scene).c_str(), lapDrawn, scene)->Iterations(1)->UseManualTime();
    return true;
}();
