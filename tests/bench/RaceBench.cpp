#include <benchmark/benchmark.h>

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
