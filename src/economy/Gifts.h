#pragma once
// Gifts that come once: for a new version, and for a player who comes back.

struct VersionGift {
    static constexpr int diamonds = 10, gold = 5000;
    static bool claim(); // false: there is none, or it was claimed
};

struct ReturningGift { // XGlobal::returnGift
    static bool claim();
};
