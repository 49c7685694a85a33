#include "engine/Device.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "engine/io/Files.h"
#include "testkit/GameRun.h"

namespace {

namespace fs = std::filesystem;

// The file by which servers know the player may have suffered. He still is one player, and nobody else.
TEST(Device, AnIdThatSufferedIsMadeAnew) {
    const std::string good = "0123456789abcdef0123456789abcdef";
    for (const std::string& found : {std::string(), good.substr(5), std::string(32, '\0'), std::string(32, ' '), good}) {
        const fs::path store = newStore(), state = newStore();
        fs::create_directories(state / "racer");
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
        EXPECT_EQ(ids[0], ids[1]);
        EXPECT_EQ(ids[0] == good, found == good);
        fs::remove_all(store), fs::remove_all(state);
    }
}

} // namespace
