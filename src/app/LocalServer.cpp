/*
 * Runs a Backend inside the game when no common server is configured. start() builds it on another
 * thread, look() picks it up in the engine's input pass, publishes its address in Servers::common
 * and then asks for the time, and stop() takes it down again. The future and the server pointer
 * together tell whether one is being built or runs already.
 */
#include "app/LocalServer.h"

#include <future>
#include <memory>

#include "backend/Backend.h"
#include "core/LocalDB.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "engine/Beside.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/WallClock.h"
#include "engine/io/Files.h"

namespace {
std::future<std::unique_ptr<Backend>> starting;
std::unique_ptr<Backend> server;
bool signingIn = false;
} // namespace

void LocalServer::start() {
    if (!allowed_ || server || starting.valid() || !Servers::needsCommon()) return;
    Backend::Options options;
    options.records = Files::persistent().root() / "server";
    options.data = Files::shipped().root() / "Backend";
    options.bundles = bundles;
    options.tokenWord = Servers::tokenWord();
    options.appId = VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID);
    options.country = VornSdk::GetConfig(VornSdk::CONFIG_KEY_COUNTRY);
    options.clock = [] { return static_cast<std::int64_t>(WallClock::now()); };
    options.seed = seed_;
    // The options are copied into the task, since start() has returned by the time the thread uses
    // them.
    starting = std::async(std::launch::async, [options] { return std::make_unique<Backend>(options); });
    // A static initializer runs once, so a second start() does not add look() to the pass again.
    static const bool looks = (Engine::addToPass(Engine::Pass::Input, &look), true);
    static_cast<void>(looks);
}

void LocalServer::look() {
    if (starting.valid() && Beside::isDone(starting)) {
        try {
            // get() also rethrows what the constructor threw on the other thread, and leaves the
            // future invalid, so this block runs once per start.
            server = starting.get();
            Servers::common = server->url();
            signingIn = true;
        } catch (const std::exception& fault) { // he plays on as if offline
            Log::warning(std::string("The game has no server of its own: ") + fault.what());
        }
    }
    // Asking for the time is what signs the player in. An earlier question may still be waiting for nobody.
    if (!signingIn || LocalDB::signing) return;
    signingIn = false;
    LocalDB::requestTimeServer(0);
}

void LocalServer::stop() {
    // A server still being built has to be finished before it can be dropped.
    if (starting.valid()) starting.wait();
    starting = {};
    if (!server) return;
    server.reset();
    Servers::common.clear();
}
