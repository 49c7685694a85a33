#pragma once

#include <memory>

#include "core/Action.h"
#include "engine/Component.h"

// Records the player's runs and replays those of opponents; survives scene changes.
class PlayerRecord : public Component {
public:
    static inline Ref<PlayerRecord> Instance;
    std::shared_ptr<AsyncOperation> downloadingProgress, loadingLocalProgress; // of the opponent's run, null for none
    void initOpponentData(Action successAction, Action failedAction);          // NOT BUILT YET: always fails
};
