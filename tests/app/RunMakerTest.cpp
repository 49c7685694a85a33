// The program that races the computer players' runs.

#include <gtest/gtest.h>

#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>
#include <map>

#include "testkit/GameRun.h"
#include "testkit/Paths.h"

namespace fs = std::filesystem;

// Starts runmaker with four sets of words and checks its exit status and that the files in
// RoadRecordData keep their names and times. Without words it really begins to work, and `timeout`
// breaks it off after 3 seconds with status 124, so this case shows that an unfinished run has
// written nothing there.
TEST(RunMaker, TouchesNothingUntilAllHaveArrived) {
    const auto written = [] {
        std::map<fs::path, fs::file_time_type> files;
        for (const auto& file : fs::directory_iterator(dataFolder() + "/RoadRecordData")) files[file] = file.last_write_time();
        return files;
    };
    const auto before = written();
    // Two empty maps would be equal too.
    ASSERT_GT(before.size(), 100u);
    const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "runmaker";
    for (const auto& [words, status] : {std::pair{"--help", 0}, {"--hlep", 2}, {"--times", 2}, {"", 124}}) { // 124: broken off
        const std::string seconds = status == 124 ? "3" : "100"; // a busy computer needs a while to say something
        const std::string command =
            "TMPDIR='" + newStore() + "' timeout " + seconds + " '" + program + "' " + words + " >/dev/null 2>&1";
        EXPECT_EQ(WEXITSTATUS(std::system(command.c_str())), status) << words;
        ASSERT_EQ(written(), before) << words;
    }
}
