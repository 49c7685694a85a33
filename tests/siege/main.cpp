// Crowds a server of its own from many addresses of this computer, and tells how long somebody who only wants to play has to
// wait:
//
//     build/tests/siege ADDRESSES SECONDS [held|runs]
//
// Each address asks 28 times a second for 200 players whose records are full, and hangs up without waiting. "held": it also keeps
// its last 20 lines open and reads nothing. "runs": in place of all this it stores as many and as long runs as it can, which
// takes up to 4 GiB of the disk.

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include <sys/prctl.h>
#include <sys/wait.h>

#include "../backend/Line.h"
#include "../backend/Visitor.h"
#include "backend/Backend.h"
#include "testkit/Paths.h"

namespace {

using Time = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr int kPlayers = 200, kFromEach = 10, kMostAddresses = 200;

std::string address(int house) { return "127.0.0." + std::to_string(2 + house); }

// In a process of its own, as players meet it. Ends with this one.
int startServer(const std::filesystem::path& records, pid_t& server) {
    int port = 0, ends[2];
    if (pipe(ends) != 0) return 0;
    server = fork();
    if (server == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        Backend backend({.records = records, .data = dataFolder() + "/Backend", .tokenWord = Visitor::kWord, .open = true});
        port = backend.port();
        if (write(ends[1], &port, sizeof port) < 0) _exit(1);
        for (;;) pause();
    }
    return read(ends[0], &port, sizeof port) == sizeof port ? port : 0;
}

// A request that costs the server much.
std::string dearRequest(int port) {
    Json full = Json::object();
    for (int i = 0; i < 63; ++i) full["f" + std::to_string(i)] = std::string(50, '\1');
    std::string uids;
    for (int i = 0; i < kPlayers; ++i) {
        Visitor guest(port, "guest " + std::to_string(i));
        guest.http.set_interface(address(i / kFromEach));
        if (!guest.signIn()) continue;
        guest.ask("/Gameappdata/hcommit", guest.uid, {{"rk", "U9172_"}, {"json", full.dump()}, {"expire", "86400"}});
        uids += (uids.empty() ? "" : ",") + guest.uid;
    }
    const Visitor guest(port, "guest 0");
    const std::string form = Visitor::form({{"app_id", "9172"},
                                            {"version", "1"},
                                            {"user_id", uids},
                                            {"ciphertext", Visitor::envelope(guest.inner(uids, {{"rk", "U9172_"}}))}});
    return "POST /Gameappdata/hgetall HTTP/1.1\r\nHost: x\r\nContent-Type: "
           "application/x-www-form-urlencoded\r\nContent-Length: " +
           std::to_string(form.size()) + "\r\n\r\n" + form;
}

void crowd(int port, const std::string& from, const std::string& request, bool holds, Time::time_point end) {
    std::deque<Line> held;
    for (Time::time_point next = Time::now(); Time::now() < end; std::this_thread::sleep_until(next += 1000ms / 28)) {
        next = std::max(next, Time::now() - 1s);
        Line(port, from, 1).say(request);
        if (!holds) continue;
        held.emplace_back(port, from, 1).say(request);
        if (held.size() > 20) held.pop_front();
    }
}

void fill(int port, const std::string& from, Time::time_point end) {
    const std::string run(1 << 20, 'x');
    for (int player = 0; player < 100 && Time::now() < end; ++player) {
        Visitor guest(port, from + " " + std::to_string(player));
        guest.http.set_interface(from);
        if (!guest.signIn()) std::this_thread::sleep_for(1s);
        for (int i = 0; i < 16 && Time::now() < end; ++i) guest.upload(guest.uid + "x" + std::to_string(i), run);
    }
}

// Somebody looks who is there, saves, asks for the list and stores a run, each time over a new line, as the game does.
void play(const char* when, int port, Time::time_point end) {
    static std::vector<std::string> runs;
    std::vector<double> waits;
    int failed = 0;
    for (int race = 0; Time::now() < end; ++race) {
        Visitor anna(port, std::string("anna, ") + when);
        anna.http.set_connection_timeout(30);
        anna.http.set_read_timeout(30);
        auto timed = [&](auto&& request) {
            const Time::time_point begin = Time::now();
            failed += !request();
            waits.push_back(std::chrono::duration<double>(Time::now() - begin).count());
        };
        timed([&] { return anna.signIn(); });
        timed([&] {
            const std::string record = R"({"name":"Anna"})";
            return anna.ask("/Gameappdata/hcommit", anna.uid,
                            {{"rk", "U9172_"}, {"json", record}, {"expire", "86400"}})["status"] == 1;
        });
        timed([&] {
            return anna.ask("/Gameappdata/getRankPageData", anna.uid,
                            {{"rank_key", "E9172_spring"}, {"order", "1"}, {"page", "1"}, {"pageSize", "20"}})["status"] == 1;
        });
        timed([&] {
            const std::string run = anna.uid + "spring" + std::to_string(race % 36);
            const bool stored = anna.upload(run, std::string(60000, 'r'))["status"] == 1;
            if (stored && race < 36) runs.push_back(run);
            return stored;
        });
        std::this_thread::sleep_for(200ms);
    }
    const auto kept = std::ranges::count_if(runs, [&](const std::string& run) {
        const auto found = httplib::Client("127.0.0.1", port).Head("/files/" + run);
        return found && found->status == 200;
    });
    std::ranges::sort(waits);
    std::printf("%s: %zu requests, half of them within %.3f s, the worst %.2f s, %d in vain; %td of %zu runs are there\n", when,
                waits.size(), waits[waits.size() / 2], waits.back(), failed, kept, runs.size());
}

int memoryOf(pid_t process) { // MB
    std::ifstream about("/proc/" + std::to_string(process) + "/statm");
    long all = 0, resident = 0;
    about >> all >> resident;
    return static_cast<int>(resident * sysconf(_SC_PAGESIZE) >> 20);
}

} // namespace

int main(int count, char** words) {
    const int addresses = count > 2 ? std::atoi(words[1]) : 0, seconds = count > 2 ? std::atoi(words[2]) : 0;
    if (addresses < 1 || addresses > kMostAddresses || seconds < 1 || seconds > 3600) {
        std::fputs("usage: siege ADDRESSES SECONDS [held|runs]\n", stderr);
        return 2;
    }
    const RecordsFolder folder;
    pid_t server = 0;
    const int port = startServer(folder.path, server);
    const std::string mode = count > 3 ? words[3] : "", request = mode == "runs" ? "" : dearRequest(port);
    play("before", port, Time::now() + 3s);
    {
        const Time::time_point end = Time::now() + std::chrono::seconds(seconds);
        std::vector<std::jthread> guests;
        for (int i = 0; i < addresses; ++i)
            guests.emplace_back(
                [&, i] { mode == "runs" ? fill(port, address(i), end) : crowd(port, address(i), request, mode == "held", end); });
        play("crowded", port, end);
    }
    std::printf("the server has %d MB of memory\n", memoryOf(server));
    play("after", port, Time::now() + 30s);
    std::printf("the server has %d MB of memory\n", memoryOf(server));
    kill(server, SIGKILL);
    waitpid(server, nullptr, 0);
}
