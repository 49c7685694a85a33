/*
 * Works out when free rewards are due and pays some of them: stamina, play time, the video chest,
 * the garage's video offer and the server's gift. The init methods turn saved moments into the
 * static fields, and the claim and update methods change both the fields and the saved state.
 * Saved moments follow the player's clock, so the chest and the gift treat a wait longer than
 * their full pause as a clock that was set back.
 */
#include "economy/RewardTimers.h"

#include <algorithm>
#include <cmath>

#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/RemoteConfig.h"
#include "core/services/Analytics.h"
#include "core/store/StoreKeys.h"
#include "economy/Granting.h"
#include "economy/OnlineRewards.h"

// Larger than a real step index, so claimVideoMainChest refuses it.
constexpr int kNoStep = 999999;

// --- stamina

constexpr float kFullStamina = RewardTimers::SP_MAX_VALUE * RewardTimers::SP_RESUME_TIME; // seconds

// Stamina is derived from the time until it is full, not counted by itself. With 700 of the 2400
// seconds left, (2400 - 700) / 300 is 5.67, cut to 5 points.
void RewardTimers::initSP() {
    SP_LeftResumeFullTime = maths::clamp(static_cast<float>(LocalDB::getLeftSpFullTime()), 0.0f, kFullStamina);
    SP = maths::truncToInt((kFullStamina - SP_LeftResumeFullTime) / SP_RESUME_TIME);
}

// --- time played today

void RewardTimers::updateOnlineRewardState() {
    LocalDB::hasOnlineReward = false;
    for (int step = 0; step < static_cast<int>(OnlineRewards::thresholds.size()); ++step)
        if (OnlineRewards::canClaim(step)) LocalDB::hasOnlineReward = true;
    MsgFacade::sendMsg(MsgType::UpdateHasOnlineRewardState);
}

// Relies on hasOnlineReward, so updateOnlineRewardState should run first. Thresholds ascend, so
// the first one above the played time is the nearest: after 1000 seconds it is 1800, which leaves
// 800.
float RewardTimers::getNextOnlineRewardTime() {
    if (LocalDB::hasOnlineReward) return 0;
    for (float threshold : OnlineRewards::thresholds)
        if (LocalDB::onlineTime < threshold) return threshold - LocalDB::onlineTime;
    return 0;
}

// --- the video chest

void RewardTimers::initVideoMainChestState() {
    const auto& config = RemoteConfigState::video_main_chest_config;
    if (!config) return;
    // Seconds until the reset; zero or less means it is due.
    const std::int64_t left = -WallClock::since(LocalDB::getNextResetVideoMainChestTimeStamp());
    if (left <= 0) LocalDB::resetVideoMainChestRewardState();
    // Two cases set a new deadline. A due reset has also restored the steps above; a wait that is
    // too long only gets a shorter deadline and keeps the claimed steps claimed.
    if (left <= 0 || left > config->Value) // longer: the clock was set back
        LocalDB::updateNextResetVideoMainChestTimeStamp(WallClock::localSeconds(WallClock::now() + config->Value));
    leftResetVideoMainChestTime = static_cast<double>(left <= 0 ? config->Value : std::min<std::int64_t>(left, config->Value));
    // Comes after the reset, because it reads the flags that the reset changes.
    if (left <= 0) InitVideoMainChest();
}

void RewardTimers::InitVideoMainChest() {
    CurVideoMainChestIdx = kNoStep;
    // Runs from the last step to the first, so the lowest unclaimed step is the one that remains.
    // If none is left, kNoStep stays.
    for (int step = static_cast<int>(videoMainChestRewards.size()) - 1; step >= 0; --step)
        if (LocalDB::getVideoMainChestRewardState(step)) CurVideoMainChestIdx = step;
}

bool RewardTimers::claimVideoMainChest(int step) {
    if (step < 0 || step >= static_cast<int>(videoMainChestRewards.size()) || !LocalDB::getVideoMainChestRewardState(step))
        return false;
    {
        const Settings::Group together;
        // The flag is cleared before the next step is looked up; otherwise InitVideoMainChest
        // would find this one again.
        LocalDB::updateVideoMainChestRewardState(step, false);
        InitVideoMainChest();
        Granting::giveGoods({Goods::GoodSource::VideoMainChest, {videoMainChestRewards[static_cast<std::size_t>(step)]}, {}});
    }
    const std::string number = std::to_string(step + 1);
    AnalyticsState::TrackEvent_Pim("AD_Video", "Video_Main_Chest" + number, "Success");
    AnalyticsState::TrackEvent_Firebase("video_garage_gems_" + number);
    return true;
}

// --- the garage's video offer

void RewardTimers::getVideoMainReward(int& gold, int& diamond) {
    static constexpr int diamonds[] = {2, 3, 4, 5, 5}; // by licence
    const int license = static_cast<int>(PlayState::curDrivingLicense);
    gold = diamond = 0;
    if (license < 0 || license >= static_cast<int>(std::size(diamonds))) return;
    // Licence 2 after an earlier video: 1000 * 3 + 500 = 3500 gold, with 4 diamonds. An unknown
    // licence leaves both at 0.
    gold = 1000 * (license + 1) + (LocalDB::videoMainWatchCount > 0 ? 500 : 0);
    diamond = diamonds[license];
}

void RewardTimers::claimVideoMainReward() {
    int gold = 0, diamond = 0;
    // Read before the watch count is updated, since the bonus of 500 depends on that count.
    getVideoMainReward(gold, diamond);
    {
        const Settings::Group together;
        LocalDB::updateDiamond(static_cast<float>(diamond));
        LocalDB::updateGold(static_cast<float>(gold));
        LocalDB::updateVideoMainWatchCount(1);
        LocalDB::updateNextCanWatchVideoMainTime(
            RemoteConfigState::video_main_config ? RemoteConfigState::video_main_config->timeCD : 120);
    }
    AnalyticsState::TrackEvent_Pim("AD_Video", "Video_Main", "Success");
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

// --- the server's gift; its state is stored under its id

constexpr int kGiftPause = 120; // seconds between two videos

// Needs videoGiftId to be set, as the three saved values are stored under it. A missing or
// unreadable date becomes 0, a moment long past, so the next video is allowed at once.
void RewardTimers::VideoGift::InitState() {
    hasVideoGift = Settings::getInt(store::foreignKey(videoGiftId)) <= 0;
    watchCount = Settings::getInt(store::foreignKey(videoGiftId, "_count"));
    std::optional<WallClock::Date> next = store::parseDate(Settings::getText(store::foreignKey(videoGiftId, "_nextTime")));
    nextCanWatchTime = next ? WallClock::localSeconds(*next).value_or(0) : 0;
    const std::int64_t wait = -WallClock::since(nextCanWatchTime);
    isCoolDown = wait <= 0 || wait > kGiftPause; // longer: the clock was set back
}

// True marks the gift as claimed for good: InitState reads the stored 1 and no longer offers it.
// False counts one watched video and starts the pause. Comparing watchCount with totalCount is
// left to the caller.
void RewardTimers::VideoGift::updateState(bool gotReward) {
    if (gotReward) {
        hasVideoGift = false;
        return Settings::setInt(store::foreignKey(videoGiftId), 1);
    }
    Settings::setInt(store::foreignKey(videoGiftId, "_count"), ++watchCount);
    // One moment serves both the field and the saved text, so they agree after a restart.
    const double next = WallClock::now() + kGiftPause;
    nextCanWatchTime = WallClock::localSeconds(next);
    Settings::setText(store::foreignKey(videoGiftId, "_nextTime"), store::dateText(WallClock::local(next)));
    isCoolDown = false;
}

// Spare: nothing in the game calls these.

void RewardTimers::updateSP(int spNum) {
    // A negative spNum spends points. Spending 2 of 5 points with 700 seconds left gives 3 points
    // and 1300 seconds, which initSP would also turn into 3.
    SP = std::clamp(SP + spNum, 0, SP_MAX_VALUE);
    SP_LeftResumeFullTime = maths::clamp(SP_LeftResumeFullTime - static_cast<float>(spNum) * SP_RESUME_TIME, 0.0f, kFullStamina);
    LocalDB::updateSPFullTime(WallClock::localSeconds(WallClock::now() + maths::truncToInt(SP_LeftResumeFullTime)));
}

float RewardTimers::getNextPointSPResumeTime() {
    // The remainder is the part of the current point still to wait for: 700 seconds left means 100
    // until the next one.
    return SP_LeftResumeFullTime <= 0 ? 0 : std::fmod(SP_LeftResumeFullTime, SP_RESUME_TIME);
}
