// The gift's state is stored under its own id.

#include "core/StoreKeys.h"
#include "economy/EconomyState.h"

constexpr int kPause = 120; // seconds between two videos

void EconomyState::VideoGift::InitState() {
    hasVideoGift = Settings::getInt(videoGiftId) <= 0;
    watchCount = Settings::getInt(videoGiftId + "_count");
    std::optional<WallClock::Date> next = store::parseDate(Settings::getText(videoGiftId + "_nextTime"));
    nextCanWatchTime = next ? WallClock::localSeconds(*next).value_or(0) : 0;
    isCoolDown = nextCanWatchTime <= WallClock::localSeconds();
}

void EconomyState::VideoGift::updateState(bool gotReward) {
    if (gotReward) {
        hasVideoGift = false;
        return Settings::setInt(videoGiftId, 1);
    }
    Settings::setInt(videoGiftId + "_count", ++watchCount);
    nextCanWatchTime = WallClock::localSeconds() + kPause;
    Settings::setText(videoGiftId + "_nextTime", store::dateText(WallClock::local(WallClock::now() + kPause)));
    isCoolDown = false;
}
