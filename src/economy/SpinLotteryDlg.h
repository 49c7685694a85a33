#pragma once

#include "core/AudioPlayer.h"

// The lucky wheel after a race.
struct SpinLotteryDlg {
    static inline bool& isActive =
        AudioPlayer::onlyForced; // from showing to hiding; engine and other sounds are silent meanwhile
};
