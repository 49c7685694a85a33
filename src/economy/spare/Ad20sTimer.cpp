/*
 * Counts time only while showOtherPageAD is down, and raises it after 20 seconds; the static timer
 * is shared by all instances.
 */
#include "economy/spare/Ad20sTimer.h"

#include "economy/RewardVideos.h"
#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(Ad20sTimer);

void Ad20sTimer::frame() {
    if (RewardVideos::showOtherPageAD || (timer += Clock::delta()) < 20) return;
    timer = 0;
    RewardVideos::showOtherPageAD = true;
}
