#pragma once

#include "engine/ui/Events.h"
#include "vehicle/XCarInput.h"

// A button on the screen that drives an input; keys press it the same way.
class XCarButtonInput : public XCarInput, public PointerDownHandler, public PointerUpHandler {
public:
    Ref<XCarInput> mainInput; // the one it drives; none given: itself
    float deltaPerSecond = 2; // how fast the value grows and shrinks
    bool simulate = true;     // false: the value jumps

    static void describe(Describe& d);
    void created() override;
    void frame() override;
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void press(); // what pointer and keys do
    void letGo();

private:
    XCarInput* target() const; // null when missing or switched off
    void trackArrow(const XCarInput* input);
};
