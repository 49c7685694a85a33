#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>

#include "testkit/GameRun.h"
#include "testkit/Paths.h"

// From the start of the program to its first drawn frame, and to its end; about 0.1 s of it goes into writing the picture.
static void startToFirstFrame(benchmark::State& state) {
    const std::string store = newStore();
    const std::pair<const char*, std::string> paths[] = {
        {"PROGRAM", std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "racer"},
        {"STORE", store},
        {"DATA", dataFolder()},
        {"PACK", packFile()}};
    for (const auto& [name, path] : paths) setenv(name, path.c_str(), 1); // a shell takes these as they are
    const char* command =
        R"("$PROGRAM" --after 0 --screenshot "$STORE/first.png" --store "$STORE" --data "$DATA" --pack "$PACK" )"
        ">/dev/null 2>&1";
    for (auto _ : state)
        if (std::system(command) != 0) state.SkipWithError("the game did not start");
}
BENCHMARK(startToFirstFrame)->Unit(benchmark::kMillisecond)->UseRealTime();
