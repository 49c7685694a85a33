#pragma once

#include <cstdint>

// What the server said last. Used as LocalDB::serverTime and so on.
struct ServerFacts {
    static inline std::int64_t serverTime = 0; // Unix seconds
    static inline int ApkVersionCode = 0;      // latest published version of the game
};
