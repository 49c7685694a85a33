// Crowds a server of its own from many addresses of this computer, and tells how long somebody who only wants to play has to
// wait:
//
//     build/tests/siege ADDRESSES SECONDS [held]
//
// Each address asks 28 times a second for 200 players whose records are full, and hangs up without waiting. "held": it also keeps
// its last 20 lines open and reads nothing.

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <deque>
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

// Anna looks who is there, saves, and asks for the list, each time over a new line, as her game does.
void play(const char* when, int port, Time::time_point end) {
    std::vector<double> waits;
    int failed = 0;
    while (Time::now() < end) {
        Visitor anna(port, "device-anna");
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
        std::this_thread::sleep_for(200ms);
    }
    std::ranges::sort(waits);
    std::printf("%s: %zu requests, half of them within %.3f s, the worst %.2f s, %d without an answer\n", when, waits.size(),
                waits[waits.size() / 2], waits.back(), failed);
}

} // namespace

int main(int count, char** words) {
    const int addresses = count > 2 ? std::atoi(words[1]) : 0, seconds = count > 2 ? std::atoi(words[2]) : 0;
    if (addresses < 1 || addresses > kMostAddresses || seconds < 1 || seconds > 3600) {
        std::fputs("usage: siege ADDRESSES SECONDS [held]\n", stderr);
        return 2;
    }
    const RecordsFolder folder;
    pid_t server = 0;
    const int port = startServer(folder.path, server);
    const std::string request = dearRequest(port);
    play("before", port, Time::now() + 3s);
    {
        const Time::time_point end = Time::now() + std::chrono::seconds(seconds);
        std::vector<std::jthread> guests;
        for (int i = 0; i < addresses; ++i) guests.emplace_back([&, i] { crowd(port, address(i), request, count > 3, end); });
        play("crowded", port, end);
    }
    play("after", port, Time::now() + 30s);
    kill(server, SIGKILL);
    waitpid(server, nullptr, 0);
}
