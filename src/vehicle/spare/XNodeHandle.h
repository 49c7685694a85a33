#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Names.h"

// How a point of a track shows to those who build it; nothing in a race.
class XNodeHandle : public Component {
public:
    NESTED_ENUM(Display, Cube, Icon)
    Display displayMode = Display::Cube;
    std::string iconName;
    static void describe(Describe& d);
};
