#include <filesystem>
#include <string>
#include <unistd.h>

#include <benchmark/benchmark.h>

#include "engine/io/Files.h"
#include "engine/io/Settings.h"

namespace {

// A player's store of 2000 keys in a folder that goes away again.
struct FilledStore {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("settings-bench-" + std::to_string(getpid()));
    FilledStore() {
        Files::setPersistent(folder);
        for (int i = 0; i < 2000; ++i) Settings::setInt("Key" + std::to_string(i), i);
        Settings::save();
    }
    ~FilledStore() {
        Settings::close();
        std::filesystem::remove_all(folder);
    }
};

// One frame of a race that stores three values, with the transaction that falls due every 30 frames.
void storeWritesInEachFrame(benchmark::State& state) {
    FilledStore store;
    int i = 0;
    for (auto _ : state) {
        ++i;
        Settings::setInt("Key7", i);
        Settings::setFloat("Distance", static_cast<float>(i));
        Settings::setText("PlayedUntil", std::to_string(i));
        Settings::endOfFrame(1.0 / 30);
    }
}
BENCHMARK(storeWritesInEachFrame);

// The frame in which the transaction falls due.
void storeTransaction(benchmark::State& state) {
    FilledStore store;
    int i = 0;
    for (auto _ : state) {
        Settings::setInt("Key7", ++i);
        Settings::endOfFrame(1);
    }
}
BENCHMARK(storeTransaction);

void storeOpens(benchmark::State& state) {
    FilledStore store;
    for (auto _ : state) {
        Settings::close();
        benchmark::DoNotOptimize(Settings::getInt("Key7"));
    }
}
BENCHMARK(storeOpens);

void storeSaves(benchmark::State& state) {
    FilledStore store;
    int i = 0;
    for (auto _ : state) {
        Settings::setInt("Key7", ++i);
        Settings::save();
    }
}
BENCHMARK(storeSaves);

} // namespace
