#pragma once

#include "ui/UIProgressBar.h"

// The bars of a car's values.
class UICarArgumentPanel : public Component {
public:
    static void describe(Describe& d);
    Ref<UIProgressBar> topSpd, acc, nosSpd, handle;
};
