#pragma once

#include "engine/Maths.h"

// Numbers of the driving model that the whole game shares. Used as XGlobal::crashAIAddNitro and so on.
struct VehicleState {
    static inline bool fullNitroStart = false, ai_new_logic = true;
    static inline float crashAIAddNitro = 30;
    static inline float flatSpinForceCoefficient = 20, minFlatSpinForce = 100, maxFlatSpinForce = 200;
    static inline float barrelRollForceCoefficient = 80, minBarrelRollForce = 100, maxBarrelRollForce = 250;
    // Shares of a race for which rivals follow the player's figures. The last is that of a player who is strong enough: below it
    // good hands drive away from everybody, above it clumsy ones have too little road left to pass.
    static inline float AIRatardProgressCrazy = 0.75f, AIRatardProgressNormal = 0.65f, AIRatardProgressFool = 0.87f;

    struct XReadOnly {
        static constexpr Color PLAYER_MAP_COLOR{0, 0.82f, 1, 1}, RACER_MAP_COLOR{1, 0.92156863f, 0.015686275f, 1};
    };
};
