// The gift's state is stored under its own id.

#include "core/StoreKeys.h"
#include "economy/EconomyState.h"

using store::foreignKey;

constexpr int kPause = 120; // seconds between two videos

void EconomyState::VideoGift::InitState() {
    // Any stored number above 0 means that the gift has been taken.
    hasVideoGift = Settings::getInt(foreignKey(videoGiftId)) <= 0;
    watchCount = Settings::getInt(foreignKey(videoGiftId, "_count"));
    std::optional<WallClock::Date> next = store::parseDate(Settings::getText(foreignKey(videoGiftId, "_nextTime")));
    // A date that is missing or can't be read counts as 0, so there is no wait.
    nextCanWatchTime = next ? WallClock::localSeconds(*next).value_or(0) : 0;
    // True once the pause is over, not while it lasts.
    isCoolDown = nextCanWatchTime <= WallClock::localSeconds();
}

// With the reward the gift is closed; without it one more video is counted and the pause starts
// anew.
void EconomyState::VideoGift::updateState(bool gotReward) {
    if (gotReward) {
        hasVideoGift = false;
        return Settings::setInt(foreignKey(videoGiftId), 1);
    }
    Settings::setInt(foreignKey(videoGiftId, "_count"), ++watchCount);
    nextCanWatchTime = WallClock::localSeconds() + kPause;
    Settings::setText(foreignKey(videoGiftId, "_nextTime"), store::dateText(WallClock::local(WallClock::now() + kPause)));
    isCoolDown = false;
}
