#pragma once

#include "engine/Component.h"

// Starts up the game each time the garage is entered.
class GameLoader : public Component {
public:
    static inline bool firstEnter = true; // until the first entry is complete: the title screen stays

    void created() override;
    void started() override;
    static void DelayInit(Ref<GameLoader> loader); // goes on without a loader whose garage was left meanwhile

private:
    static Task lateSteps();
};
