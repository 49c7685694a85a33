/*
 * Passes game events on to two statistics services, each behind its own switch in the remote
 * configuration. The more specific methods build event names and data texts from the player's and
 * the race's state, then go through the general ones, which check the switch. Events meant to be
 * sent once are guarded by flags kept in StorePlayer, which are set before the event goes out.
 * Data for Firebase is a single text in which names and values alternate, separated by commas.
 */
#include "core/services/Analytics.h"

#include "core/PlayState.h"
#include "core/config/RemoteConfig.h"
#include "core/helpers/Tools.h"
#include "core/services/PimCloudNew.h"
#include "core/services/VornSdk.h"
#include "core/store/StoreCareer.h"
#include "core/store/StoreDaily.h"
#include "core/store/StorePlayer.h"
#include "engine/Describe.h"

using ControlMode = StorePlayer::ControlMode;

void AnalyticsState::TrackEvent_Firebase(const std::string& category, const std::string& keyValueData) {
    if (RemoteConfigState::firebase_dotting_config) VornSdk::TrackEvent(category, keyValueData);
}

void AnalyticsState::TrackGuideOnce(const std::string& tag, const std::string& event) {
    if (StorePlayer::GetGuideDottingState(tag)) return;
    // Marked before the event is passed on, so later calls with this tag stop at the check above.
    StorePlayer::UpdateGuideDottingState(tag, true);
    TrackEvent_Firebase(event);
}

// The statistics server takes the two numbers the other way round.
void AnalyticsState::TrackEvent_Pim(const std::string& event1, const std::string& event2, const std::string& event3,
                                    int num_count, int pubchase, const TextAction& listener) {
    if (RemoteConfigState::pim_dotting_config) PimCloudNew::TrackEvent(event1, event2, event3, pubchase, num_count, listener);
}
void AnalyticsState::TrackLevel_Start_Pim(const std::string& level_id, const std::string& level_name,
                                          const TextAction& listener) {
    if (RemoteConfigState::pim_dotting_config) PimCloudNew::TrackLevel_Start(level_id, level_name, listener);
}
void AnalyticsState::TrackLevel_Success_Pim(const std::string& level_id, const TextAction& listener) {
    if (RemoteConfigState::pim_dotting_config) PimCloudNew::TrackLevel_Success(level_id, listener);
}
void AnalyticsState::TrackLevel_Failed_Pim(const std::string& level_id, const TextAction& listener) {
    if (RemoteConfigState::pim_dotting_config) PimCloudNew::TrackLevel_Failed(level_id, listener);
}
void AnalyticsState::TrackLevel_Failed_LevelScoreHighLow_Pim(const std::string& level_id, ScoreType scoreType,
                                                             const TextAction& listener) {
    // A middle score is not reported; the others go out as the number of their enum value.
    if (scoreType != ScoreType::Middle && RemoteConfigState::pim_dotting_config)
        PimCloudNew::TrackLevel_Failed_LevelScoreHighLow(level_id, static_cast<int>(scoreType), listener);
}

// --- currencies

namespace {
// Reports one currency change to both services. Earning 50 coins for "chest" sends
// "virtual_currency_name,coin,item_name,chest,value,50" to the first, while the second gets
// `statistic`, the item and the number as separate arguments.
void trackCurrency(const char* event, const char* currency, const char* statistic, const std::string& item, int value) {
    AnalyticsState::TrackEvent_Firebase(event, std::string("virtual_currency_name,") + currency + ",item_name," + item +
                                                   ",value," + std::to_string(value));
    AnalyticsState::TrackEvent_Pim("Virtual_Currency", statistic, item, value);
}
} // namespace

void AnalyticsState::TrackEvent_Earn_Gold(const std::string& item, int value) {
    trackCurrency("earn_virtual_currency", "coin", "VC_CoinEarn_Item", item, value);
}
void AnalyticsState::TrackEvent_Spend_Gold(const std::string& item, int value) {
    trackCurrency("spend_virtual_currency", "coin", "VC_CoinSpend_Item", item, value);
}
void AnalyticsState::TrackEvent_Earn_Diamonds(const std::string& item, int value) {
    trackCurrency("earn_virtual_currency", "diamond", "VC_GemEarn_Item", item, value);
}
void AnalyticsState::TrackEvent_Spend_Diamonds(const std::string& item, int value) {
    trackCurrency("spend_virtual_currency", "diamond", "VC_GemSpend_Item", item, value);
}
// Picks the currency by price type; types other than Diamond and Gold send nothing.
void AnalyticsState::TrackEvent_Spend_Money(ConfigEnums::PriceType priceType, const std::string& item, int value) {
    if (priceType == ConfigEnums::PriceType::Diamond) TrackEvent_Spend_Diamonds(item, value);
    if (priceType == ConfigEnums::PriceType::Gold) TrackEvent_Spend_Gold(item, value);
}

// --- races

void AnalyticsState::TrackEvent_Car(int carIdx, const std::string& carName, const std::string& action, int value) {
    // Index and name are joined into one field, so index 3 with the name "Fox" is sent as "3_Fox".
    TrackEvent_Pim("CarData", std::to_string(carIdx) + "_" + carName, action, value);
}

const char* AnalyticsState::controlName() {
    // Modes other than AutoDrive and Tilt are reported as "button".
    return StorePlayer::controlMode == ControlMode::AutoDrive ? "auto"
           : StorePlayer::controlMode == ControlMode::Tilt    ? "tilt"
                                                              : "button";
}

void AnalyticsState::TrackEvent_Control() { TrackEvent_Firebase("drive_mode", std::string("action,") + controlName()); }
void AnalyticsState::TrackEvent_Career_Control() {
    // Nothing is sent while the forced guide flag is set.
    if (!StorePlayer::hasInnerGameForceGuide) TrackEvent_Career_Action(controlName());
}
// Covers only normal races outside events, with `curBigLv` at most 1. The result tells whether the
// race qualified, not whether the event was sent, since the switch is checked further down.
bool AnalyticsState::TrackEvent_Career_Action(const std::string& action) {
    if (PlayState::eventRacing || PlayState::gameType != PlayState::GameType::Normal || PlayState::curBigLv > 1) return false;
    // Both levels count from 0 and are reported from 1: `curlv` 4 and `curBigLv` 1 with "tilt"
    // give the event "career_level_5" and the data "action2,tilt".
    TrackEvent_Firebase("career_level_" + std::to_string(PlayState::curlv + 1),
                        "action" + std::to_string(PlayState::curBigLv + 1) + "," + action);
    return true;
}

// --- milestones of the first days

void AnalyticsState::reportOnce(bool reached, const std::string& flag, const std::string& event, const std::string& data) {
    // An unmet condition leaves the flag alone, so a later call can still report the milestone.
    if (!reached || StorePlayer::GetOtherDottingState(flag)) return;
    StorePlayer::UpdateOtherDottingState(flag, true);
    AnalyticsState::TrackEvent_Firebase(event, data);
}

// One flag serves all actions: the first that gets through is sent, and later ones stop in
// reportOnce even under another name. Players whose highest `BigLv` is above 1 are left out.
void AnalyticsState::reportSecondDay(const std::string& action) {
    if (StoreCareer::getCurMaxBigLv() > 1) return;
    const WallClock::Date first = StoreDaily::GetFirstOpenGameTime(), today = WallClock::local();
    if (today.year == first.year && today.dayOfYear == first.dayOfYear + 1)
        reportOnce(true, "day2_user_profile", "Day2_user_profile", "action," + action);
}
