/*
 * Builds a small store of bundles on disk, serves it over a local server and points the game at
 * it. offer() writes a bundle and adds it to the list, writeList() publishes that list, and the
 * manager in tool then fetches from there into the cache folder. Tests compare the files under
 * place with those under cached(), and use restart() to separate what the manager remembers from
 * what the disk holds.
 */
#pragma once
// A player who lacks a track and a car, and a real server that has them.

#include <fstream>

#include <gtest/gtest.h>

#include "content/AssetBundleTool.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "engine/io/Files.h"
#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "engine/io/Pack.h"
#include "engine/io/Resources.h"
#include "testkit/FaultyBackend.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"

namespace content {

inline std::vector<std::byte> bytes(std::string_view text) {
    const auto* first = reinterpret_cast<const std::byte*>(text.data());
    return {first, first + text.size()};
}

struct Content : testing::Test {
    GameRun game;
    const std::filesystem::path offered = newStore();
    const std::filesystem::path place = offered / "bundles/Android@v1";
    FaultyBackend server{{.records = offered / "own", .bundles = offered / "bundles"}};
    Json list = Json::array();
    // Order matters here: offer() uses place and list, so both are declared above, and the car's
    // needs hold the track's full name, so the track comes first.
    const std::string track = offer("track_far", "Scenes/Faraway.xml", {}), car = offer("car_new", "Cars/New/show.mesh", {track});
    AssetBundleTool* tool = nullptr;

    explicit Content(const GameOptions& options = {.scene = ""}) : game(options) {
        if (options.scene.empty()) {
            // Without a scene nothing sets these up, so it is done by hand.
            SceneObject::create("Configs")->add<XGameConfigs>();
            LocalDB::init();
        } else {
            waitForGarage(game);
        }
        XGameConfigs::instance->sceneABConfigList = {{"track_far", "Faraway"}};
        XGlobal::pim_dotting_config = false; // only content is asked for
        Servers::common = server.url();
        writeList();
        tool = AssetBundleTool::wanted();
    }
    // The address is static and would outlive the server, reaching the next test.
    ~Content() override { Servers::common.clear(); }

    // The full name ends in the first eight digits of the file's own hash, which is known only
    // once the file is written; hence the renaming. Tests ask by the short name, while files and
    // requests bear the full one.
    std::string offer(const std::string& name, const std::string& file, const std::vector<std::string>& needs) {
        std::filesystem::create_directories(place);
        std::string noise;
        // Noise that is the same in each run and hardly compressible, so the bundle stays large
        // enough to be cut in the middle. The unsigned product may wrap; the first byte is 198.
        for (unsigned i = 0, x = 1; i < 300000; ++i) noise += static_cast<char>((x = x * 1103515245 + 12345) >> 16);
        Pack::write(place / name, {{file, bytes("<scene/>")}, {name + ".noise", bytes(noise)}});
        const std::string all = read(place / name), digest = hash::sha256(all), full = name + "@" + digest.substr(0, 8);
        std::filesystem::rename(place / name, place / full);
        list.push_back({{"name", full}, {"size", all.size()}, {"sha256", digest}, {"needs", needs}});
        return full;
    }
    // Later changes to list reach the server only when this is called again.
    void writeList() { Pack::write(place / "Android@v1", {{"manifest.json", bytes(json::write(Json{{"bundles", list}}))}}); }
    static std::string read(const std::filesystem::path& file) {
        std::ifstream in(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    static std::filesystem::path cached(const std::string& name) { return Files::persistent().root() / "abCache" / name; }

    bool wait(const std::function<bool()>& condition) { return game.await(condition, 0.001f, 20000); }
    bool fetch(const std::string& name, bool load = false) {
        // -1 means no answer yet; the callback makes it 0 or 1. Should none come, the expectation
        // fails and the result is false.
        int answer = -1;
        tool->fetch(
            {name}, name, {}, [&](bool success) { answer = success; }, load, 10);
        EXPECT_TRUE(wait([&] { return answer >= 0; }));
        return answer == 1;
    }
    void restart() { // of the manager: what it knows is gone, what lies on the disk stays
        destroy(tool->object());
        // The frame lets the old manager go before a new one is asked for. Pointers to the old one
        // are useless afterwards.
        game.frame();
        tool = AssetBundleTool::wanted();
    }
};

} // namespace content
