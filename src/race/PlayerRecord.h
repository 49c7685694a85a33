#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/Action.h"
#include "engine/Component.h"
#include "engine/Maths.h"

// Records the player's runs and replays those of opponents; survives scene changes.
class PlayerRecord : public Component {
public:
    static inline Ref<PlayerRecord> Instance;
    std::shared_ptr<AsyncOperation> downloadingProgress, loadingLocalProgress; // of the opponent's run, null for none
    bool trackDataVerifyOk = false;                                            // an opponent's run is loaded
    float totalRunTime = 0;                                                    // s that the ghost has driven

    // Fetches the run of XGlobal::opponentPlayer and begins a recording. One of the actions is called, once.
    void initOpponentData(Action successAction, Action failedAction); // NOT BUILT YET: always fails

    // The player's run as others can load it; null when there is too little of it.
    std::optional<std::string> getCompressedTrackData() { return {}; } // NOT BUILT YET
};
