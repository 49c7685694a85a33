#pragma once

// The lucky wheel after a race.
struct SpinLotteryDlg {
    static inline bool isActive = false; // from showing to hiding; engine and other sounds are silent meanwhile
};
