/*
 * Runs the server alone in a terminal, with no game around it. serve() sets up signals and
 * folders, fills the options of the Backend from the services' data, prints the address for the
 * players and then sleeps until a signal ends it. The helpers print lines with the time and find
 * this computer's address in the network.
 */
#include "app/Serve.h"

#include <csignal>
#include <cstdio>
#include <ctime>
#include <mutex>

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include "backend/Backend.h"
#include "engine/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"

namespace {

// One line with the time.
void tell(const std::string& line) {
    const std::time_t now = std::time(nullptr);
    std::tm date{};
    localtime_r(&now, &date);
    char time[32];
    std::strftime(time, sizeof time, "%F %T", &date);
    std::printf("%s %s\n", time, line.c_str());
    // Without this, lines sent to a file or a pipe would stay in the buffer for a long time.
    std::fflush(stdout);
}

// Where other computers find this one.
std::string ownAddress() {
    ifaddrs* all = nullptr;
    std::string found = "127.0.0.1";
    if (getifaddrs(&all) != 0) return found;
    for (const ifaddrs* entry = all; entry; entry = entry->ifa_next) {
        // Takes the first running IPv4 interface that is not the loopback. An entry may have no
        // address at all, so that is tested before its family.
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || entry->ifa_flags & IFF_LOOPBACK ||
            !(entry->ifa_flags & IFF_RUNNING))
            continue;
        char text[INET_ADDRSTRLEN] = "";
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr, text, sizeof text);
        found = text;
        break;
    }
    freeifaddrs(all);
    return found;
}

} // namespace

void serve(const ServeOptions& options) {
    // Its threads leave the signals to this one.
    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction before {};
        // With no new action given, this only asks for the present one.
        sigaction(signal, nullptr, &before);
        if (before.sa_handler != SIG_IGN) sigaddset(&ends, signal); // as nohup wants it
    }
    // Blocked before the Backend exists, because new threads inherit the mask. sigwait() below
    // needs it too: a signal that comes during the start stays pending until then.
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    // Writing to a connection that a player has closed now returns an error instead of ending the
    // process.
    std::signal(SIGPIPE, SIG_IGN);
    Device::printWithoutWaiting();

    Resources::mountFolder(options.data);
    // Has to come before the records' folder is derived from Files::persistent().
    if (!options.store.empty()) Files::setPersistent(options.store);
    const Json services = json::readResource("Data/Services.json");
    Backend::Options own;
    own.records = Files::persistent().root() / "served";
    own.data = std::filesystem::path(options.data) / "Backend";
    own.bundles = options.bundles;
    own.tokenWord = json::getText(json::member(services, "servers"), "tokenWord");
    own.appId = json::getText(json::member(services, "config"), "1");
    const std::string locale = Device::locale(); // "de_DE"
    // "de_DE" gives "DE"; a locale without a country, such as "de", gives "".
    own.country = locale.size() >= 5 ? locale.substr(3, 2) : "";
    own.port = options.port;
    own.open = true;
    own.log = &tell;
    Backend server(own);
    const std::string address = "http://" + ownAddress() + ':' + std::to_string(server.port());
    tell("Ready. Players join with: ./play --server " + address);
    int signal = 0;
    sigwait(&ends, &signal);
    server.stop();
    tell("Ended. All records are on the disk.");
}
