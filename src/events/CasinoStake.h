#pragma once

// The player's gold in a betting duel that has not become a race yet. The store keeps it beside the purse, so that a game that is
// killed pays it back at its next start.
struct CasinoStake {
    static int placed();
    static bool place(int gold);     // from the purse; false, and nothing changes, when the purse has less
    static void giveBack();          // to the purse; a second time pays nothing
    static void settle(int won = 0); // the race has begun, or the duel is over; `won` goes to the purse
};
