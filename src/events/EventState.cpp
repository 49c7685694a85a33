/*
 * Makes the reward list of a day known to Describe.
 */
#include "events/EventState.h"

#include "engine/Describe.h"

void EventState::EventDayReward::describe(Describe& d) { d.field("reward", &EventDayReward::reward); }
