#pragma once

#include "engine/Maths.h"
#include "engine/Names.h"

class Describe;

// Used as CarView::CarArgumentState and so on.
struct CarViewTypes {
    NESTED_ENUM(CarArgumentState, Normal, Upward, FadeOut) // looks of the panel with the car's figures
    NESTED_ENUM(CameraSetType, Normal, CarSale)
    struct CameraSet { // where the garage's camera stands
        CameraSetType type = CameraSetType::Normal;
        Vec3 localPos{0}, localAngle{0}; // degrees
        static void describe(Describe& d);
    };
};
