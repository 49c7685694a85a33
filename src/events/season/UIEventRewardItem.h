#pragma once

#include "engine/Component.h"

class Text;

// What a band of ranks pays; the layout has the figures.
class UIEventRewardItem : public Component {
public:
    static void describe(Describe& d);
    Ref<Text> goldTxt, diamondTxt;
    void updateData(int /*eventIdx*/) {}
};
