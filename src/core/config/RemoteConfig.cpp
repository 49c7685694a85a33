/*
 * Refreshes the static tuning values from the remote service. requestRemoteConfig first puts the
 * built-in records back, then reads key after key; the overloads of read pick the parser by the
 * type of the field, and records go through readFields. Car prices follow, and then the steps that
 * depend on the new values: StoreCars, the road names and ConfigInited. An exception cuts the
 * remaining reads short, but those last steps still run.
 */
#include "core/config/RemoteConfig.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "core/config/CarCatalogue.h"
#include "core/helpers/LogUtil.h"
#include "core/helpers/Tools.h"
#include "core/services/ServerFacts.h"
#include "core/services/VornSdk.h"
#include "core/store/StoreCars.h"
#include "core/store/StoreKeys.h"
#include "core/store/StorePlayer.h"
#include "engine/Log.h"

namespace {

// Takes true and false in any letter case and with blanks around them, so " TRUE" is true. Other
// words, "1" included, return false and leave value false, which is why the caller must look at
// the result.
bool readField(std::string_view text, bool& value) {
    std::string word(text::trim(text));
    // Shifts ASCII capitals only, 'T' (84) to 't' (116), so the result does not depend on the
    // locale.
    std::ranges::transform(word, word.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
    value = word == "true";
    return value || word == "false";
}
// A failed parse still writes 0 to value; readFields keeps that from reaching a record by parsing
// into temporaries.
bool readField(std::string_view text, int& value) {
    const auto number = text::parseInt(text);
    value = number.value_or(0);
    return number.has_value();
}
bool readField(std::string_view text, float& value) {
    const auto number = text::parseFloat(text);
    value = number.value_or(0);
    // The test for a number is needed besides isfinite, because the 0 put in for a failed parse is
    // finite too. Infinity and NaN are turned down.
    return number.has_value() && std::isfinite(value);
}

// Parses into a tuple of temporaries and copies it to the fields only when every part was good.
// For a bool and an int, "false,7" sets both, "false,x" and "false" set neither, and in
// "false,7,9" the extra part is ignored.
template <typename... F> bool readFields(const std::string& text, F&... fields) {
    const std::vector<std::string> parts = text::split(text, ",");
    if (parts.size() < sizeof...(F)) return false;
    std::tuple<F...> values;
    const bool all = std::apply(
        [&](F&... value) {
            std::size_t i = 0;
            // The fold over && runs from left to right and stops at the first failure, so part 0
            // goes to the first field, part 1 to the second and so on. The order of the arguments
            // in each SetConfig is therefore the order of the text.
            return (readField(parts[i++], value) && ...);
        },
        values);
    if (all) std::tie(fields...) = values;
    return all;
}

using Key = RemoteConfigState::RemoteConfig;
std::string nameText(Key key) { return std::string(nameOf(key)); }

void read(Key key, bool& field) { field = VornSdk::GetRemoteConfigBoolean(nameText(key)); }
void read(Key key, int& field) { field = VornSdk::GetRemoteConfigInt(nameText(key)); }
void read(Key key, std::vector<float>& field) { SystemExtend::SetConfig(field, VornSdk::GetRemoteConfigString(nameText(key))); }
// The optional must already hold a record, since -> on an empty one is undefined;
// requestRemoteConfig assigns the built-in records first for this reason. The result of SetConfig
// is dropped, because a broken text simply leaves the built-in record in place.
template <typename Record> void read(Key key, std::optional<Record>& field) {
    field->SetConfig(VornSdk::GetRemoteConfigString(nameText(key)));
}
// Forces a received number into the range with both ends included: with 0 and 20, a 25 becomes 20
// and a -3 becomes 0. least must not exceed most, or std::clamp is undefined.
void read(Key key, int& field, int least, int most) {
    read(key, field);
    field = std::clamp(field, least, most);
}

} // namespace

bool RemoteConfigState::RemoteConfig_1Value::SetConfig(const std::string& text) { return readFields(text, enable, Value); }
bool RemoteConfigState::RemoteConfigRewardAD::SetConfig(const std::string& text) {
    return readFields(text, enable, count, cd, diamonds);
}
bool RemoteConfigState::RemoteConfigVideoMain::SetConfig(const std::string& text) {
    return readFields(text, enable, count, startLevel, timeCD, probability);
}
bool RemoteConfigState::RemoteConfigTaskRewardRate::SetConfig(const std::string& text) {
    return readFields(text, enable, dLicenseRate, cLicenseRate, bLicenseRate, aLicenseRate, sLicenseRate);
}
bool RemoteConfigState::AiAdjustArugmentCountInfo::SetConfig(const std::string& text) {
    return readFields(text, advancedValue, followerValue, middleValue, lowestValue);
}
bool RemoteConfigState::AiAdjustArgumentIntervalInfo::SetConfig(const std::string& text) {
    return readFields(text, advancedValue, followerValue, middleValue, lowestValue);
}

void RemoteConfigState::requestRemoteConfig() {
    LogUtil::LogStep("XGlobal requestRemoteConfig");

    // What the service leaves out, or sends broken, is as built in, whatever an earlier read brought.
    ai_adjust_arugment_count_crazy_config = {5, 4, 3, 2};
    ai_adjust_arugment_count_normal_config = {2, 1, 0, 0};
    ai_adjust_arugment_count_fool_config = {1, 1, 1, 1};
    ai_adjust_arugment_interval_config = {0.5f, 0.8f, 1.0f, 1.5f};
    // The values follow the member order of the record: enabled, count 10, cd 120 seconds,
    // diamonds 2. Reordering the members would silently shift them.
    garage_diamond_video_config = {true, 10, 120, 2};
    // Enabled, count 10, startLevel 3, timeCD 120, probability 0.3.
    video_main_config = {true, 10, 3, 120, 0.3f};
    video_main_chest_config = {true, 28800};
    level_over_free_diamond_double_config = {true, 5};
    upgrade_video_config = {true, 1};
    repair_finish_video_config = {true, 10};
    level_double_config = {true, 2};
    event_double_config = {true, 2};
    rating_btn_config = {true, 0};
    taskRewardRateConfig = {true, 1, 2, 3, 4, 5};
    levelBaseScore = {200, 230, 260, 300, 350};
    levelFactor = {5, 5, 4, 4, 3};

    try {
        read(Key::ai_adjust_arugment_count_crazy_config, ai_adjust_arugment_count_crazy_config);
        read(Key::ai_adjust_arugment_count_normal_config, ai_adjust_arugment_count_normal_config);
        read(Key::ai_adjust_arugment_count_fool_config, ai_adjust_arugment_count_fool_config);
        read(Key::ai_adjust_arugment_interval_config, ai_adjust_arugment_interval_config);
        read(Key::level_base_score_config, levelBaseScore);
        read(Key::level_factor_config, levelFactor);
        read(Key::shop_free_video_config, shop_free_video_config);
        read(Key::event_free_video_config, event_free_video_config);
        read(Key::Event_churn_reward, Event_churn_reward);
        read(Key::normal_mail_enable_config, normal_mail_enable_config);
        read(Key::garage_diamond_video_config, garage_diamond_video_config);
        read(Key::video_main_config, video_main_config);
        read(Key::video_main_chest_config, video_main_chest_config);
        read(Key::level_over_free_diamond_double_config, level_over_free_diamond_double_config);
        read(Key::upgrade_video_config, upgrade_video_config);
        read(Key::repair_finish_video_config, repair_finish_video_config);
        read(Key::level_double_config, level_double_config);
        read(Key::event_double_config, event_double_config);
        // Key and field differ in name here: DoubleReward fills rating_btn_config, and
        // daily_task_reward below fills taskRewardRateConfig.
        read(Key::DoubleReward, rating_btn_config);
        read(Key::daily_task_reward, taskRewardRateConfig);
        read(Key::firebase_dotting_config, firebase_dotting_config);
        read(Key::pim_dotting_config, pim_dotting_config);
        read(Key::event_casino_enable_config, event_casino_enable_config);
        read(Key::event_casino_ai_enable_config, event_casino_ai_enable_config);
        read(Key::event_casino_extra_start_score_config, event_casino_extra_start_score_config);
        read(Key::event_casino_extra_end_score_config, event_casino_extra_end_score_config);
        read(Key::event_casino_base_gold_config, event_casino_base_gold_config, 0, 99999);
        read(Key::event_casino_max_bet_config, event_casino_max_bet_config, 0, 20);
        read(Key::nomoney_gold_video_config, nomoney_gold_video_config, 100, 10000);
        read(Key::nomoney_diamond_video_config, nomoney_diamond_video_config, 1, 10);
        read(Key::defalut_camera_config, defalut_camera_config);
        // Has to follow the read above, as the number just received is the fallback for the stored
        // camera mode.
        StorePlayer::camMode = store::readOr(keys::camMode, defalut_camera_config);
        read(Key::spin_lottery_config, spin_lottery_config);
        read(Key::back_2_chapter_first3levels, back_2_chapter_first3levels);
        read(Key::first3levels_short_path_config, first3levels_short_path_config);
        // A malformed price throws. A bad Golf price therefore skips Camaro, but everything read
        // above is already in place.
        RequestCarPrice_Firebase("Golf");
        RequestCarPrice_Firebase("Camaro");
    } catch (const std::exception& failure) {
        // Nothing is rolled back: fields read before the failure keep their new values, records
        // not reached stay as built in, and flags and plain numbers not reached keep what they
        // had.
        Log::error(std::string("requestRemoteConfig ERROR:::\n") + failure.what());
    }

    StoreCars::initRemoteConfig();
    // Depends on first3levels_short_path_config, so it belongs after the reads.
    SetMatchLevelRoadConfig();
    // Set after a failed read as well: it tells that the records are filled, not that the service
    // answered.
    ConfigInited = true;
}

// Currency and price change together or not at all.
void RemoteConfigState::RequestCarPrice_Firebase(const std::string& carName) {
    using PriceType = XGameConfigs::PriceType;
    // The key joins the car's name and the enum name, as in "Golf_price".
    const std::string given = VornSdk::GetRemoteConfigString(carName + "_" + nameText(Key::price));
    const std::vector<std::string> parts = text::split(given, ",");
    // A text with fewer than two parts counts as no price given: the car keeps its present one and
    // nothing is thrown.
    if (parts.size() < 2) return;

    // The currency may be written as an enum name or as its number.
    std::optional<PriceType> currency = valueOf<PriceType>(text::trim(parts[0]));
    // A number counts only if the enum has a name for it, so an arbitrary integer cannot become a
    // PriceType.
    if (auto number = text::parseInt(parts[0]); !currency && number && !nameOf(static_cast<PriceType>(*number)).empty())
        currency = static_cast<PriceType>(*number);
    float price = 0;
    // Throws before anything is assigned, which keeps the old pair whole. A price of 0 is
    // accepted, a negative one is not.
    if (!currency || !readField(parts[1], price) || price < 0)
        throw std::runtime_error("no price of the car " + carName + ": " + given);

    // The index is a position in XGameConfigs::cars. An unknown name gives -1, and the price is
    // then dropped without an error.
    const int car = CarCatalogue::getCarIdxByName(carName, -1);
    if (car >= 0) XGameConfigs::instance->cars[static_cast<std::size_t>(car)].unlockPrice = {*currency, price};
}

// Adds or removes the 's' in the road suffix of the first three matches of the first chapter.
// Repeated calls with the same flag change nothing more, so it can run after every refresh.
// Without configuration or chapters it does nothing.
void RemoteConfigState::SetMatchLevelRoadConfig() {
    if (!XGameConfigs::instance || XGameConfigs::instance->matchLevels.empty()) return;
    auto& matches = XGameConfigs::instance->matchLevels[0].matches;
    // The bound is the smaller of 3 and the number of matches, so a short chapter is not overrun.
    for (std::size_t i = 0; i < std::min<std::size_t>(3, matches.size()); ++i) {
        std::string& suffix = matches[i].roadNameSuffix;
        // With the flag off every 's' goes, so "as" becomes "a". With it on, "a" becomes "as", and
        // a suffix that already has an 's' stays as it is.
        if (!first3levels_short_path_config)
            std::erase(suffix, 's');
        else if (suffix.find('s') == suffix.npos)
            suffix += 's';
    }
}

bool RemoteConfigState::hasNewApkVersion() {
    const std::string installed = VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE);
    // An installed version that is no number counts as 0, so any positive server version is then
    // newer. With 41 installed and 42 on the server the result is true; equal numbers give false.
    const bool newer = text::parseInt(installed).value_or(0) < ServerFacts::ApkVersionCode;
    LogUtil::LogStep(std::string("XGlobal hasNewApkVersion ") + (newer ? "true " : "false ") +
                     std::to_string(ServerFacts::ApkVersionCode) + " " + installed);
    return newer;
}
