#pragma once

#include <vector>

#include "engine/Input.h"
#include "vehicle/XCarButtonInput.h"

// Keys that press a button of the race's display, unless a window that they operate is open.
class XInputDevice : public Component {
public:
    Ref<XCarButtonInput> input; // none given: the one on its object
    std::vector<Key> keycode;   // any of them

    static void describe(Describe& d);
    void started() override;
    void frame() override;
    void onDisabled() override;

private:
    bool held_ = false, inWindow_ = false;
};
