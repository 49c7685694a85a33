#pragma once
// Where the game's servers are. Services.json may name each, without a slash at the end; "none" is a server that is switched off.
// Those it leaves out are all one: the server that the game runs itself, or the one that the player named.

#include <string>

#include "engine/Names.h"

struct Servers {
    NESTED_ENUM(Server, backend, statistics, country, publicAddress, content) // their names in Services.json
    static std::string url(Server server);                // "": there is none, its requests are answered at once, with nothing
    static std::string countryUrl(const std::string& ip); // likewise; "" asks about the own address
    static std::string tokenWord();                       // signs the backend's requests; the backend has the same
    static inline std::string common = {};                // for all that Services.json leaves out; "" while there is none
    static bool needsCommon();                            // the settings leave the backend out and nobody has named it yet
};
