/*
 * Adds speed times the last frame's seconds to the yaw, so the turning rate stays independent of
 * the frame rate.
 */
#include "garage/Turntable.h"

#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(Turntable);
void Turntable::describe(Describe& d) { d.field("speed", &Turntable::speed); }
void Turntable::frame() { object()->rotate({0, speed * Clock::delta(), 0}); }
