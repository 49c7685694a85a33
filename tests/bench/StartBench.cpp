#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "testkit/GameRun.h"
#include "testkit/Paths.h"

// From the start of the program to its first drawn frame, and to its end; about 0.1 s of it goes into writing the picture.
static void startToFirstFrame(benchmark::State& state) {
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "racer";
    std::string store = newStore();
    std::string command = "'" + program.string() + "' --after 0 --screenshot '" + store + "/first.png' --store '" + store +
                          "' --data '" + dataFolder() + "' --pack '" + packFile() + "' >/dev/null 2>&1";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0) state.SkipWithError("the game did not start");
}
BENCHMARK(startToFirstFrame)->Unit(benchmark::kMillisecond)->UseRealTime();
