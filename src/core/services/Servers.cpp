/*
 * Works out a server's address from the settings that VornSdk holds, or else from the shared
 * address.
 */
#include "core/services/Servers.h"

#include "core/services/VornSdk.h"

std::string Servers::url(Server server) {
    const std::string named = VornSdk::GetServer(std::string(nameOf(server)));
    if (named == "none") return "";
    if (!named.empty() || common.empty()) return named;
    // On the shared server the two look-ups have paths of their own: with C as `common`,
    // countryUrl("1") gives C/country/1, while statistics gives plain C.
    const bool lookUp = server == Server::country || server == Server::publicAddress;
    return lookUp ? common + "/" + std::string(nameOf(server)) : common;
}

std::string Servers::countryUrl(const std::string& ip) {
    const std::string base = url(Server::country);
    return base.empty() ? "" : base + "/" + ip;
}

std::string Servers::tokenWord() { return VornSdk::GetServer("tokenWord"); }
bool Servers::needsCommon() { return common.empty() && VornSdk::GetServer(std::string(nameOf(Server::backend))).empty(); }
