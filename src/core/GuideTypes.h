#pragma once

#include "engine/Names.h"

// Steps of the first race's tutorial. Used as GuideItem::GuideType; the names are parts of stored keys.
struct GuideTypes {
    NESTED_ENUM(GuideType, None, GuideEnd, SelectControl, Direction, Nitro1, Nitro2, Brake, Drift, FlatSpin, Null, DriftNitro,
                CrashAI, TurnRight, TurnLeft, AutoDriftRight, AutoDriftLeft, DriftVideo, DriftLeft, DriftLeftNitro, DriftRight,
                DriftRightNitro, AutoCrashAI, GenerateAutoCrashingAI, GenerateCrashingAI, Welcome, AssistedDriveGuide, GetNitro)
};
