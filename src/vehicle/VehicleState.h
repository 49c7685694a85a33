#pragma once

// Numbers of the driving model that the whole game shares. Used as XGlobal::crashAIAddNitro and so on.
struct VehicleState {
    static inline bool fullNitroStart = false, ai_new_logic = true;
    static inline float crashAIAddNitro = 30;
    static inline float flatSpinForceCoefficient = 20, minFlatSpinForce = 100, maxFlatSpinForce = 200;
    static inline float barrelRollForceCoefficient = 80, minBarrelRollForce = 100, maxBarrelRollForce = 250;
    static inline float AIRatardProgressCrazy = 0.75f, AIRatardProgressNormal = 0.65f, AIRatardProgressFool = 0.55f;
};
