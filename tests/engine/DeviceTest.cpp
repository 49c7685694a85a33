/*
 * Checks that a player's id survives restarts and damage, and that others on the computer cannot
 * read it. Each test lays out files as an earlier start might have left them and then lets an
 * OtherProcess use Device, so the environment set there does not reach this one. Within it,
 * setPersistent comes before keepIdForUser, and the id is asked for last. The test waits in hear
 * before it looks at results or permissions.
 */
#include "engine/Device.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "engine/io/Files.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"

namespace {

namespace fs = std::filesystem;

// The file by which servers know the player may have suffered. He still is one player, and nobody else.
TEST(Device, AnIdThatSufferedIsMadeAnew) {
    const std::string good = "0123456789abcdef0123456789abcdef";
    // Empty, too short with 27 characters, twice the right length with wrong characters, and one
    // that is whole.
    for (const std::string& found : {std::string(), good.substr(5), std::string(32, '\0'), std::string(32, ' '), good}) {
        const fs::path store = newStore(), state = newStore();
        fs::create_directories(state / "racer");
        // Both copies suffer alike, so neither can mend the other.
        for (const fs::path& file : {store / "device-id", state / "racer/device-id"})
            std::ofstream(file, std::ios::binary) << found;
        std::string ids[2];
        for (std::string& id : ids) { // two starts of the game
            OtherProcess game([&](const std::function<void(std::string)>& say) {
                setenv("XDG_STATE_HOME", state.c_str(), 1);
                Files::setPersistent(store);
                Device::keepIdForUser();
                say(Device::id());
            });
            id = game.hear();
        }
        EXPECT_EQ(ids[0].size(), 32u);
        EXPECT_EQ(ids[0].find_first_not_of("0123456789abcdef"), std::string::npos);
        // The second start must find what the first one stored and not make yet another.
        EXPECT_EQ(ids[0], ids[1]);
        EXPECT_EQ(ids[0] == good, found == good);
        fs::remove_all(store), fs::remove_all(state);
    }
}

// Whoever has it is taken for the player. Older games left it open to everybody on the computer.
TEST(Device, NobodyElseReadsTheId) {
    const fs::path home = newStore(), named = newStore();
    // The empty path stands for the default folder under XDG_STATE_HOME, the other for one the
    // player named.
    for (const fs::path& store : {fs::path(), named}) {
        const fs::path folder = store.empty() ? home / "racer" : store;
        fs::create_directories(folder);
        fs::permissions(folder, fs::perms(0755));
        for (const char* name : {"settings-copy.db.damaged1", "photo.png"}) std::ofstream(folder / name) << "as it was";
        OtherProcess game([&](const std::function<void(std::string)>& say) {
            setenv("XDG_STATE_HOME", home.c_str(), 1);
            Files::setPersistent(folder);
            Device::keepIdForUser();
            for (int start = 0; start < 2; ++start) {
                // The first start writes before keepIdSecret is called, the second after, so files
                // that already lie there open have to be closed to others too.
                if (start == 1) Device::keepIdSecret(store);
                Settings::setText("id", Device::id() + std::to_string(start));
                Settings::close();
            }
            say("stored");
        });
        game.hear();
        // 077 are the rights of the group and of everybody else: 0755 leaves 055 and counts as
        // open, 0700 leaves none.
        auto isOpen = [](const fs::path& file) { return (fs::status(file).permissions() & fs::perms(077)) != fs::perms::none; };
        for (const char* name : {"device-id", "settings.db", "settings-copy.db", "settings-copy.db.damaged1"})
            EXPECT_FALSE(isOpen(folder / name)) << folder / name;
        EXPECT_EQ(isOpen(folder), !store.empty()) << "his own folder stays as he made it";
        EXPECT_TRUE(isOpen(folder / "photo.png"));
    }
    fs::remove_all(home), fs::remove_all(named);
}

} // namespace
