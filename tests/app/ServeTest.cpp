#include <gtest/gtest.h>

#include <csignal>
#include <fstream>

#include <sys/wait.h>
#include <unistd.h>

#include "testkit/GameRun.h"
#include "testkit/Paths.h"

namespace {

// A game keeps at hand what it once needed. A server would never give back what a crowd took.
TEST(Serve, KeepsNoMemoryAtHand) {
    const std::string program = packFile().substr(0, packFile().rfind('/')) + "/racer", store = newStore(),
                      port = std::to_string(20000 + getpid() % 20000);
    int said[2];
    ASSERT_EQ(pipe(said), 0);
    const pid_t server = fork();
    if (server == 0) {
        dup2(said[1], STDOUT_FILENO);
        execl(program.c_str(), "racer", "--serve", port.c_str(), "--store", store.c_str(), nullptr);
        _exit(1);
    }
    close(said[1]);
    char first = 0;
    EXPECT_EQ(read(said[0], &first, 1), 1) << program << " did not start";
    std::ifstream about("/proc/" + std::to_string(server) + "/statm");
    long pages[6] = {};
    for (long& number : pages) about >> number;
    const long data = pages[5] * sysconf(_SC_PAGESIZE) >> 20; // MB that are its own, touched or not
    EXPECT_GT(data, 0);
#ifndef __SANITIZE_ADDRESS__ // which takes terabytes that it never touches
    EXPECT_LT(data, 200);
#endif
    kill(server, SIGTERM);
    waitpid(server, nullptr, 0);
}

} // namespace
