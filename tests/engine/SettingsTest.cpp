#include "engine/Settings.h"

#include <csignal>
#include <fstream>
#include <functional>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Files.h"
#include "engine/Log.h"

namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::HasSubstr;

struct SettingsTest : testing::Test {
    fs::path folder = fs::temp_directory_path() / ("settings-" + std::to_string(getpid()));
    std::vector<std::string> log;
    int listener = Log::subscribe([this](const std::string& message, const std::string&, LogType) { log.push_back(message); });

    SettingsTest() { Files::setPersistent(folder); }
    ~SettingsTest() override {
        Settings::close();
        Log::unsubscribe(listener);
        fs::remove_all(folder);
    }

    // Plays in a process of its own that dies without a word, at its end or `after` microseconds. This one is the next start.
    void playAndDie(const std::function<void()>& play, int after = -1) {
        Settings::close();
        pid_t player = fork();
        if (player == 0) {
            play();
            raise(SIGKILL);
        }
        if (after >= 0) {
            usleep(after);
            kill(player, SIGKILL);
        }
        waitpid(player, nullptr, 0);
    }

    void fill(const char* name, const std::string& bytes) { std::ofstream(folder / name, std::ios::binary) << bytes; }
    std::vector<std::string> files() { return Files::persistent().list(); }
};

TEST_F(SettingsTest, KeepsKindsAndOddKeysOverARestart) {
    using namespace std::string_literals;
    const std::string odd = "Mail'\"%_\0中😀"s, text = "a\0b\n"s;
    Settings::setInt("Lowest", -2147483647 - 1);
    Settings::setFloat("Volume", 0.1f);
    Settings::setFloat("Whole", 2.0f);
    Settings::setText(odd, text);
    Settings::setText("", "no key");
    Settings::setInt("Gone", 1);
    Settings::deleteKey("Gone");
    for (auto moment : {"in memory", "after a restart"}) {
        SCOPED_TRACE(moment);
        EXPECT_EQ(Settings::getInt("Lowest"), -2147483647 - 1);
        EXPECT_EQ(Settings::getFloat("Volume"), 0.1f);
        EXPECT_EQ(Settings::getFloat("Whole"), 2.0f);
        EXPECT_EQ(Settings::getInt("Whole", 7), 7) << "another kind gives the default";
        EXPECT_EQ(Settings::getText(odd), text);
        EXPECT_EQ(Settings::getText(""), "no key");
        EXPECT_FALSE(Settings::hasKey("Gone"));
        EXPECT_FALSE(Settings::hasKey("lowest"));
        Settings::close();
    }
    Settings::deleteAll();
    Settings::setInt("Fresh", 1);
    Settings::close();
    EXPECT_FALSE(Settings::hasKey("Lowest"));
    EXPECT_EQ(Settings::getInt("Fresh"), 1);
}

TEST_F(SettingsTest, DiskFollowsWithinASecond) {
    playAndDie([] {
        Settings::setInt("Gold", 5);
        Settings::endOfFrame(0.9);
        Settings::endOfFrame(0.2);
        Settings::setInt("Gold", 6);
        Settings::endOfFrame(0.9);
    });
    EXPECT_EQ(Settings::getInt("Gold"), 5);
}

TEST_F(SettingsTest, AChargeNeverLandsWithoutItsGrant) {
    playAndDie([] {
        Settings::Group purchase;
        Settings::setInt("Paid", 1);
        Settings::save(); // somebody else, in between
        Settings::endOfFrame(2);
        raise(SIGKILL);
    });
    EXPECT_FALSE(Settings::hasKey("Paid"));

    int last = 0;
    for (int after : {3000, 7000, 12000, 20000, 31000}) {
        playAndDie(
            [] {
                for (int i = Settings::getInt("Paid") + 1;; ++i) {
                    Settings::setInt("Paid", i);
                    Settings::setText("Padding", std::string(i % 5000, 'x'));
                    Settings::setInt("Granted", i);
                    Settings::save();
                }
            },
            after);
        EXPECT_EQ(Settings::getInt("Paid"), Settings::getInt("Granted"));
        EXPECT_GE(Settings::getInt("Paid"), last);
        last = Settings::getInt("Paid");
    }
    EXPECT_GT(last, 0);
}

TEST_F(SettingsTest, ADamagedFileCostsNothingAndIsKept) {
    const std::string garbage(5000, 'x');
    struct {
        const char* what;
        std::function<void()> damage;
        bool keptAside;
    } cases[] = {
        {"overwritten", [&] { fill("settings.db", garbage); }, true},
        {"cut", [&] { fs::resize_file(folder / "settings.db", 5000); }, true},
        {"emptied", [&] { fill("settings.db", ""); }, false},
        {"deleted", [&] { fs::remove(folder / "settings.db"); }, false},
        {"the copy overwritten", [&] { fill("settings-copy.db", garbage); }, true},
    };
    int gold = 0;
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        Settings::setInt("Gold", ++gold);
        Settings::setText("Long", std::string(9000, 'a'));
        Settings::close();
        log.clear();
        std::size_t before = files().size();
        c.damage();
        for (int start : {1, 2}) {
            EXPECT_EQ(Settings::getInt("Gold"), gold) << "start " << start;
            Settings::close();
        }
        EXPECT_FALSE(log.empty());
        EXPECT_EQ(files().size(), before + c.keptAside);
    }

    fill("settings.db", garbage);
    fill("settings-copy.db", garbage);
    EXPECT_FALSE(Settings::hasKey("Gold")) << "nothing left to start from";
    Settings::setInt("Gold", 1);
    EXPECT_TRUE(Settings::save());
}

// No file can grow while it lives.
struct FullDisk {
    rlimit before{};
    FullDisk() {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit full = before;
        full.rlim_cur = 1;
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
};

TEST_F(SettingsTest, StartsOnAFullDiskWithTheLastGoodState) {
    Settings::setInt("Gold", 1);
    Settings::setInt("Cars", 3);
    Settings::close();
    {
        FullDisk full;
        EXPECT_EQ(Settings::getInt("Gold"), 1);
        Settings::setInt("Gold", 2);
        EXPECT_FALSE(Settings::save());
    }
    EXPECT_TRUE(Settings::save()) << "there is room again";
    Settings::close();
    EXPECT_EQ(Settings::getInt("Gold"), 2);
    EXPECT_EQ(Settings::getInt("Cars"), 3);
}

TEST_F(SettingsTest, GoesOnWithAFullDiskAndTriesAgain) {
    Settings::setInt("Gold", 1);
    Settings::save();
    Settings::deleteKey("Gold");
    Settings::setInt("Diamonds", 2);

    log.clear();
    {
        FullDisk full;
        EXPECT_FALSE(Settings::save());
        Settings::endOfFrame(10);
    }
    EXPECT_EQ(log.size(), 1u) << "one message, not one for each attempt";
    EXPECT_EQ(Settings::getInt("Diamonds"), 2);

    playAndDie([] {}); // saves first
    EXPECT_EQ(Settings::getInt("Diamonds"), 2);
    EXPECT_FALSE(Settings::hasKey("Gold"));
    EXPECT_THAT(log, Contains(HasSubstr("written again")));
}

} // namespace
