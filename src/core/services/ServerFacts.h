#pragma once

#include <cstdint>

// XGlobal::serverCrashed: the backend refused a login. Until the next one no request is sent, each is answered "" at once.
struct ServerMark {
    static inline bool serverCrashed = false;
};

// What the server said last. Used as LocalDB::serverTime and so on.
struct ServerFacts {
    static inline std::int64_t serverTime = 0; // Unix seconds; runs on by itself
    static inline int ApkVersionCode = 0;      // latest published version of the game
};
