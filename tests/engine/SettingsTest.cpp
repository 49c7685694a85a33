/*
 * Checks the settings store through its static calls, mostly by writing values, ending the run and
 * reading again. A run ends either with Settings::close() or with a forked child that dies by
 * SIGKILL, and the next call on Settings opens the store anew. Between the two, tests damage the
 * files, fill the disk, take away rights, hold locks or move the folder. The fixture gives each
 * test process a folder of its own and collects log messages, so that tests can count what the
 * player would be told.
 */
#include "engine/io/Settings.h"

#include <csignal>
#include <fstream>
#include <functional>
#include <sys/wait.h>
#include <unistd.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sqlite3.h>

#include "engine/Log.h"
#include "engine/io/Files.h"
#include "testkit/FullDisk.h"

namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::HasSubstr;

constexpr int kNobody = 65534;

struct SettingsTest : testing::Test {
    fs::path folder = fs::temp_directory_path() / ("settings-" + std::to_string(getpid()));
    std::vector<std::string> log;
    // Declared after log, because members are built in this order and a message may come as soon
    // as the subscription exists. The lambda holds this, which is why the destructor has to
    // unsubscribe.
    int listener = Log::subscribe([this](const std::string& message, const std::string&, LogType) { log.push_back(message); });

    SettingsTest() { Files::setPersistent(folder); }
    ~SettingsTest() override {
        // Closing comes first, while the folder and the listener are still there, since closing
        // can write values that wait in memory.
        Settings::close();
        Log::unsubscribe(listener);
        fs::remove_all(folder);
    }

    // Plays in a process of its own that dies without a word, at its end or `after` microseconds from playing(). This one is the
    // next start.
    void playAndDie(const std::function<void()>& play, int after = -1) {
        // The store is closed before the fork, because an open SQLite connection must not be
        // carried into a child. It also writes what the parent still holds, so the child starts
        // from that state.
        Settings::close();
        pid_t player = fork();
        if (player == 0) {
            play();
            // SIGKILL runs no destructors and no exit handlers, so only what had already reached
            // the files survives.
            raise(SIGKILL);
        }
        // The delay counts from the child's signal and not from the fork, whose cost varies. A
        // play function used with a delay must therefore call playing(), or this loop never ends.
        // Removing the file readies the signal for the next round.
        if (after >= 0) {
            while (!fs::exists(folder / "plays")) usleep(1000);
            fs::remove(folder / "plays");
            usleep(after);
            kill(player, SIGKILL);
        }
        // Waits until the child is really gone, because its file locks last as long as it does and
        // the next start needs the store.
        waitpid(player, nullptr, 0);
    }

    // The mere existence of the file is the signal. An ofstream creates a file but no folder, so
    // callers save first.
    void playing() { std::ofstream(folder / "plays").flush(); }

    void fill(const char* name, const std::string& bytes) { std::ofstream(folder / name, std::ios::binary) << bytes; }
    std::vector<std::string> files() { return Files::persistent().list(); }
};

TEST_F(SettingsTest, KeepsKindsAndOddKeysOverARestart) {
    using namespace std::string_literals;
    // The s suffix keeps the zero bytes; a plain literal would end at the first one. The quotes,
    // the percent sign and the underscore are there because they mean something in SQL.
    const std::string odd = "Mail'\"%_\0中😀"s, text = "a\0b\n"s;
    Settings::setInt("Lowest", -2147483647 - 1);
    Settings::setFloat("Volume", 0.1f);
    Settings::setFloat("Whole", 2.0f);
    Settings::setText(odd, text);
    Settings::setText("", "no key");
    Settings::setInt("Gone", 1);
    Settings::deleteKey("Gone");
    // The same checks run twice: the first round reads what was just set, then close() at its end
    // makes the second round read the files.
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
    // The store is closed here, so deleteAll() has to open it first. The deletion and the value
    // set after it must both reach the disk, in that order.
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
        // While the group is open, neither an explicit save nor two seconds of frames may write
        // Paid. The kill comes before the group's destructor, so the next start must find nothing
        // of the purchase.
        Settings::Group purchase;
        Settings::setInt("Paid", 1);
        Settings::save(); // somebody else, in between
        Settings::endOfFrame(2);
        raise(SIGKILL);
    });
    EXPECT_FALSE(Settings::hasKey("Paid"));

    int last = 0;
    // Each round kills the child at another moment of its endless saving, so the cut falls into
    // different stages of a write.
    for (int after : {3000, 7000, 12000, 20000, 31000}) {
        playAndDie(
            [this] {
                // Goes on from the number the last round left, so a later round can never end
                // below an earlier one unless a save was lost.
                const int first = Settings::getInt("Paid") + 1;
                for (int i = first;; ++i) {
                    Settings::setInt("Paid", i);
                    // The padding stands between the two halves and changes its length from save
                    // to save, up to 4999 bytes, so the writes differ in size.
                    Settings::setText("Padding", std::string(i % 5000, 'x'));
                    Settings::setInt("Granted", i);
                    Settings::save();
                    // Signals only after the first complete save, which guarantees that every
                    // round leaves at least one pair on the disk.
                    if (i == first) playing();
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
    // keptAside tells whether the damaged file stays under another name, which makes one file
    // more. Empty and deleted files hold nothing worth keeping.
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
        // With 9000 bytes in one value the file is certainly longer than the 5000 to which one
        // case cuts it. As SQLite pages are powers of two from 512 up, that cut also falls inside
        // a page.
        Settings::setText("Long", std::string(9000, 'a'));
        Settings::close();
        // Cleared after the close and before the damage, so that messages found below come from
        // the starts that met the damage.
        log.clear();
        std::size_t before = files().size();
        c.damage();
        // The first start has to recover the value from the other copy, the second shows that the
        // first left a sound store behind.
        for (int start : {1, 2}) {
            EXPECT_EQ(Settings::getInt("Gold"), gold) << "start " << start;
            Settings::close();
        }
        EXPECT_FALSE(log.empty());
        // The bool adds 0 or 1. For the deleted file the count fits only if the start has made it
        // again, and a second start must not set aside another one.
        EXPECT_EQ(files().size(), before + c.keptAside);
    }

    fill("settings.db", garbage);
    fill("settings-copy.db", garbage);
    EXPECT_FALSE(Settings::hasKey("Gold")) << "nothing left to start from";
    EXPECT_TRUE(Settings::isLost());
    Settings::setInt("Gold", 1);
    EXPECT_TRUE(Settings::save());
}

// A start must be able to read without writing anything. The failed save keeps 2 in memory, and
// the later save writes it without another setInt().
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
    // A deletion and a new value wait together here, because a later attempt has to carry out
    // both.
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

// Everything that can keep a start from reading what is there. None of it makes a new player, and none costs a value.
TEST_F(SettingsTest, AStoreThatCannotBeReadIsNeverANewPlayers) {
    if (geteuid() == 0) { // nothing is forbidden to root
        fs::create_directories(folder);
        // The folder must belong to the new user, or the process could not write there after
        // giving up root. The single | runs both calls, and the result is 0 only if both succeed.
        ASSERT_EQ(chown(folder.c_str(), kNobody, kNobody) | seteuid(kNobody), 0);
    }
    // An empty name gives the folder itself. The rights replace the old ones and are not added to
    // them.
    auto allow = [&](const char* name, int rights) { fs::permissions(folder / name, fs::perms(rights)); };
    // plays tells whether a start still gets at the values. Where it cannot, open() has to throw
    // instead of starting with an empty store.
    const struct {
        const char* what;
        std::function<void()> fault, end;
        bool plays;
    } cases[] = {
        {"folder that cannot be written", [&] { allow("", 0500); }, [&] { allow("", 0700); }, true},
        {"files that cannot be written", [&] { allow("settings.db", 0400), allow("settings-copy.db", 0400); },
         [&] {
             for (const std::string& name : files()) allow(name.c_str(), 0600); // with those beside them
         },
         true},
        {"folder that cannot be entered", [&] { allow("", 0); }, [&] { allow("", 0700); }, false},
        {"files that cannot be read", [&] { allow("settings.db", 0), allow("settings-copy.db", 0); },
         [&] { allow("settings.db", 0600), allow("settings-copy.db", 0600); }, false},
        {"one file that cannot be read", [&] { allow("settings.db", 0); }, [&] { allow("settings.db", 0600); }, true},
    };
    int gold = 0;
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        Settings::setInt("Gold", ++gold);
        Settings::setInt("Cars", 3);
        Settings::close();
        c.fault();
        if (c.plays) {
            EXPECT_EQ(Settings::getInt("Gold"), gold);
            Settings::setInt("Gold", ++gold);
            // The result is not checked, because the fault may keep this save from the disk. The
            // value must survive in memory until the fault has ended.
            Settings::save();
        } else
            EXPECT_THROW(Settings::open(), Settings::Unavailable);
        c.end();
        // For the cases that could not play, this is the first opening that succeeds. In the
        // others it writes the raised value, for instance 2 after the first case began with 1.
        EXPECT_TRUE(Settings::save());
        EXPECT_FALSE(Settings::isFailing());
        Settings::close();
        EXPECT_EQ(Settings::getInt("Gold"), gold);
        EXPECT_EQ(Settings::getInt("Cars"), 3);
    }
}

TEST_F(SettingsTest, WaitsForWhoeverHasLockedTheStore) {
    Settings::setInt("Gold", 1);
    Settings::close();
    const pid_t other = fork(); // another program: a backup, a virus scanner
    if (other == 0) {
        std::vector<sqlite3*> held(2);
        for (int i : {0, 1}) {
            sqlite3_open((folder / (i ? "settings-copy.db" : "settings.db")).c_str(), &held[i]);
            // In exclusive locking mode a connection keeps its file locks after the transaction.
            // The rollback takes the table back, so the files stay as they were and only the locks
            // remain.
            sqlite3_exec(held[i], "PRAGMA locking_mode=EXCLUSIVE; BEGIN EXCLUSIVE; CREATE TABLE x(y); ROLLBACK", nullptr, nullptr,
                         nullptr);
        }
        std::ofstream(folder / "held").flush();
        sleep(5);
        raise(SIGKILL);
    }
    while (!fs::exists(folder / "held")) usleep(1000);
    // The locks end with the other process, about five seconds later. Until then the call has to
    // wait; neither the default 0 nor an exception would be right.
    EXPECT_EQ(Settings::getInt("Gold"), 1);
    waitpid(other, nullptr, 0);
}

TEST_F(SettingsTest, OneGameAtATimeHasTheStore) {
    // Forked before this process has touched the store, so the child is the first to open it. It
    // holds it in pause() until the kill below releases it.
    const pid_t first = fork();
    if (first == 0) {
        Settings::setInt("Gold", 1);
        Settings::save();
        playing();
        pause();
    }
    while (!fs::exists(folder / "plays")) usleep(1000);
    EXPECT_THROW(Settings::open(), Settings::Unavailable);
    kill(first, SIGKILL);
    waitpid(first, nullptr, 0);
    EXPECT_EQ(Settings::getInt("Gold"), 1);
}

// The player's disk was missing at the start and comes while the game runs.
TEST_F(SettingsTest, NeverWritesOverWhatItHasNotRead) {
    Settings::setInt("Gold", 500);
    Settings::close();
    const fs::path away = folder.string() + "-away";
    fs::rename(folder, away);
    EXPECT_FALSE(Settings::hasKey("Gold"));
    // The start without the disk may have made a new folder, and a rename cannot replace one that
    // holds files.
    fs::remove_all(folder);
    fs::rename(away, folder);
    Settings::setInt("Gold", 1);
    // The store in memory began empty and has never seen the 500, so writing it would destroy the
    // player's state. Closing must not write it either.
    EXPECT_FALSE(Settings::save());
    EXPECT_TRUE(Settings::isFailing());
    Settings::close();
    EXPECT_EQ(Settings::getInt("Gold"), 500);
}

TEST_F(SettingsTest, ADamagedCountOfSavesLosesNothing) {
    int gold = 1;
    Settings::setInt("Gold", gold);
    // The numbers are both ends of a signed 32-bit value, the one below the top, and those around
    // zero. Both copies get the same one, so it cannot tell which of them is newer.
    for (const std::string count : {"2147483647", "2147483646", "-2147483648", "-1", "0"}) {
        Settings::close();
        for (const char* copy : {"settings.db", "settings-copy.db"}) {
            sqlite3* db = nullptr;
            sqlite3_open((folder / copy).c_str(), &db);
            ASSERT_EQ(sqlite3_exec(db, ("PRAGMA user_version=" + count).c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
            sqlite3_close(db);
        }
        // One good start is not enough: what the following saves make of the number has to read
        // back as well.
        for (int start = 0; start < 3; ++start) {
            EXPECT_EQ(Settings::getInt("Gold"), gold) << count;
            Settings::setInt("Gold", ++gold);
            EXPECT_TRUE(Settings::save());
            Settings::close();
        }
    }
}

} // namespace
