/*
 * Holds one value of each type side by side; no field tells which one counts.
 */
#pragma once

#include <string>

class Describe;

// Used as XGlobal::XVariant.
struct VariantTypes {
    struct XVariant {
        static void describe(Describe& d);
        bool boolValue = false;
        int intValue = 0;
        float floatValue = 0;
        std::string stringValue;
    };
};
