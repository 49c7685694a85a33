/*
 * Gives each test a fresh game run and a local server, with Servers::common pointing at it. Tests
 * set replies, start requests, and step the game with wait until a condition holds.
 */
#pragma once
// The online side of a player whose game has no scene: the store, the configuration, and answers over real HTTP.

#include <string>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "engine/io/Http.h"
#include "engine/io/Json.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"
#include "testkit/TestServer.h"

struct Online : testing::Test {
    // Declared before the server, so the game outlives it.
    GameRun game{{.scene = ""}};
    TestServer server;

    Online() {
        SceneObject::create("Configs")->add<XGameConfigs>();
        LocalDB::init();
        XGlobal::normal_mail_enable_config = true;
        Servers::common = server.url("");
    }
    ~Online() override { Servers::common.clear(); }

    bool wait(const std::function<bool()>& condition, float pace = 1) { return game.await(condition, 0.001f * pace); }
    // The envelope of status and data; 1 stands for success.
    std::string answer(const Json& data, int status = 1) { return json::write({{"status", status}, {"data", data}}); }
    int asked(const std::string& path) const {
        int count = 0;
        for (const auto& request : server.requests()) count += request.path == path;
        return count;
    }
};
