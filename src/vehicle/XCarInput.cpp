/*
 * Turns touch buttons, keys and the tilt of the device into the values of a car's controls. A key
 * doesn't write a value itself but calls press and letGo of a button, so it passes the same checks
 * as a finger. The button writes to its target input, at once or, with simulate, in steps per
 * frame, and then fires the press events. Tilt writes the two steering inputs directly in each
 * frame and fires no events. During forced guiding the driving guide, if there is one, decides
 * what tilt may do.
 */
#include "vehicle/XCarInput.h"

#include <utility>

#include "core/services/Analytics.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/ui/Controls.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/DrivingGuide.h"
#include "vehicle/RaceCars.h"
#include "vehicle/XCarButtonInput.h"
#include "vehicle/XCarController.h"
#include "vehicle/XCarTiltInput.h"
#include "vehicle/XInputDevice.h"

REGISTER_COMPONENT(XCarInput);
REGISTER_COMPONENT(XAICarInput);
REGISTER_COMPONENT(XCarButtonInput);
REGISTER_COMPONENT(XCarTiltInput);
REGISTER_COMPONENT(XInputDevice);

void XCarInput::describe(Describe& d) { d.field("maxValue", &XCarInput::maxValue); }

// --- buttons

void XCarButtonInput::describe(Describe& d) {
    XCarInput::describe(d);
    d.field("mainInput", &XCarButtonInput::mainInput)
        .field("deltaPerSecond", &XCarButtonInput::deltaPerSecond)
        .field("simulate", &XCarButtonInput::simulate);
}

void XCarButtonInput::created() {
    // A button without an assigned input serves as its own.
    if (!mainInput) mainInput = this;
}

// Null while the input is disabled, which makes press, letGo and frame do nothing.
XCarInput* XCarButtonInput::target() const { return mainInput && mainInput->isEnabled() ? mainInput.get() : nullptr; }

void XCarButtonInput::OnPointerDown(PointerData&) { press(); }
void XCarButtonInput::OnPointerUp(PointerData&) { letGo(); }

void XCarButtonInput::press() {
    XCarInput* input = target();
    if (!input) return;
    // Keys reach this without a pointer hit, so a hidden or locked button has to be refused here.
    if (GuidedDriving::forceGuiding) {
        auto* button = object()->get<Button>();
        if (!object()->isActive() || (button && !button->interactable)) return;
    }
    input->pressed = true;
    // Set before the event, so that listeners already read the full value. With simulate, frame
    // raises it instead.
    if (!simulate) input->inputValue = input->maxValue;
    input->FirePressDown();
    trackArrow(input);
}

void XCarButtonInput::letGo() {
    XCarInput* input = target();
    if (!input) return;
    input->pressed = false;
    if (!simulate) input->inputValue = 0;
    input->FirePressUp();
}

void XCarButtonInput::frame() {
    XCarInput* input = target();
    if (!input) return;
    // The rate needs the same sign as maxValue, or a pressed control moves away from its end. With
    // maxValue 1, a rate of 4 and frames of 0.05 s, it gains 0.2 per frame and is full after five.
    float step = deltaPerSecond * Clock::delta(), &value = input->inputValue;
    if (input->pressed) {
        value += step;
        if (input->maxValue > 0 ? value > input->maxValue : value < input->maxValue) value = input->maxValue;
    } else {
        value -= step;
        if (input->maxValue > 0 ? value < 0 : value > 0) value = 0;
    }
}

void XCarButtonInput::trackArrow(const XCarInput* input) {
    const XCarController* car = RaceCars::player();
    if (!car || StorePlayer::hasInnerGameForceGuide) return;
    if (input == car->inputSteerL)
        AnalyticsState::TrackEvent_Career_Action("left_arrow");
    else if (input == car->inputSteerR)
        AnalyticsState::TrackEvent_Career_Action("right_arrow");
}

// --- tilt

void XCarTiltInput::describe(Describe& d) {
    XCarInput::describe(d);
    d.field("leftInput", &XCarTiltInput::leftInput)
        .field("rightInput", &XCarTiltInput::rightInput)
        .field("deltaPerSecond", &XCarTiltInput::deltaPerSecond)
        .field("simulate", &XCarTiltInput::simulate);
}

// Releases the opposite side so that both never steer at once. Only the upper end is capped.
static void steer(XCarInput* input, XCarInput* other, float value) {
    input->inputValue = std::min(value, input->maxValue);
    input->pressed = true;
    if (other) other->release();
}

bool XCarTiltInput::checkRightTilt(float minTilt) {
    // Here deltaPerSecond is a plain factor without frame time: a tilt of 0.3 with a factor of 2
    // steers by 0.6.
    float tilt = Input::tilt();
    if (!rightInput || !rightInput->isActive() || !(tilt > minTilt)) return false;
    steer(rightInput, leftInput, tilt * deltaPerSecond);
    return true;
}

bool XCarTiltInput::checkLeftTilt(float minTilt) {
    float tilt = Input::tilt();
    if (!leftInput || !leftInput->isEnabled() || !(tilt < -minTilt)) return false;
    const DrivingGuide* guide = DrivingGuide::current;
    // A hidden left control still steers if the guide allows it, hence the separate checks for
    // enabled and active.
    if (!leftInput->object()->isActive() && !(guide && guide->allowsHiddenLeftTilt())) return false;
    steer(leftInput, rightInput, -tilt * deltaPerSecond);
    return true;
}

void XCarTiltInput::setTiltNull() {
    if (leftInput) leftInput->release();
    if (rightInput) rightInput->release();
    leftDown = rightDown = false;
}

void XCarTiltInput::frame() {
    // Without a guide, right is tried first, then left; within 0.05 of level both are released.
    if (GuidedDriving::forceGuiding && DrivingGuide::current)
        DrivingGuide::current->steerByTilt(*this);
    else if (!checkRightTilt(0.05f) && !checkLeftTilt(0.05f))
        setTiltNull();
}

// --- keys

void XInputDevice::describe(Describe& d) { d.field("input", &XInputDevice::input).field("keycode", &XInputDevice::keycode); }

void XInputDevice::started() {
    if (!input) input = object()->get<XCarButtonInput>();
}

void XInputDevice::frame() {
    if (!input) return;
    bool held = false, pressed = false;
    for (Key key : keycode) {
        // A tap that starts and ends within one frame shows up only in pressed, so both are
        // gathered over all keys.
        held |= Input::isHeld(key);
        pressed |= Input::wasPressed(key);
    }
    const bool inWindow = Selectable::anyTakesFocus(); // the keys move its focus
    // True in the frame after a window has gone if a key was pressed: that press belonged to the
    // window and must not also drive the car.
    const bool closedIt = std::exchange(inWindow_, inWindow) && !inWindow && pressed;
    if (!held_ && (held || pressed)) {
        if (inWindow) return;
        // Set even for a swallowed press, or the key still held would count as a new one in the
        // next frame.
        held_ = true;
        if (!closedIt) input->press();
    } else if (!held && held_) { // at the earliest in the next frame: a tap within one counts as well
        held_ = false;
        input->letGo();
    }
}

void XInputDevice::onDisabled() {
    // No frame will see the key come up any more, so the control is let go here.
    if (held_ && input) input->letGo();
    held_ = false;
}
