#pragma once
// Plays many games at once, for tables over hundreds of races: the game's state is one per process, so each has its own.

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <type_traits>
#include <vector>

// What an option names: "idle,good".
inline std::vector<std::string> split(const std::string& text) {
    std::vector<std::string> parts;
    std::istringstream in(text);
    for (std::string part; std::getline(in, part, ',');) parts.push_back(part);
    return parts;
}

// Those that nobody else uses now, but at least three.
inline std::size_t freeProcessors() {
    double load = 0;
    getloadavg(&load, 1);
    return static_cast<std::size_t>(std::max(3.0, std::thread::hardware_concurrency() - load + 0.5));
}

// What `play` returns for each of the jobs; a default one for a job whose process did not end by itself.
template <typename Job, typename Play>
auto playMany(const std::vector<Job>& jobs, Play play, std::size_t atOnce = freeProcessors()) {
    using Outcome = decltype(play(jobs.front()));
    static_assert(std::is_trivially_copyable_v<Outcome> && sizeof(Outcome) <= 4096, "it goes through a pipe whole");
    std::vector<Outcome> outcomes(jobs.size());
    std::map<pid_t, std::pair<std::size_t, int>> running;
    std::size_t next = 0;
    while (next < jobs.size() || !running.empty()) {
        if (next < jobs.size() && running.size() < atOnce) {
            int ends[2];
            if (pipe(ends) != 0) break;
            std::fflush(stdout);
            const pid_t child = fork();
            if (child == 0) {
                if (!std::freopen("/dev/null", "w", stderr)) _exit(1);
                const Outcome out = play(jobs[next]);
                _exit(write(ends[1], &out, sizeof out) == sizeof out ? 0 : 1);
            }
            close(ends[1]);
            running[child] = {next++, ends[0]};
            continue;
        }
        const pid_t ended = wait(nullptr);
        const auto [index, end] = running.at(ended);
        Outcome out{};
        if (read(end, &out, sizeof out) == sizeof out)
            outcomes[index] = out;
        else
            std::printf("race %zu did not end by itself\n", index);
        close(end);
        running.erase(ended);
    }
    return outcomes;
}
