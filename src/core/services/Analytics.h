#pragma once
// Reports of what players do. Used as XGlobal::TrackEvent_Firebase and so on. Event data is "key,value,key,value".

#include <string>

#include "core/Action.h"
#include "core/Enums.h"
#include "engine/Component.h"

struct AnalyticsState {
    NESTED_ENUM(ScoreType, Low, High, Middle)
    NESTED_ENUM(UM_PAGE, None, PlayGame, PauseGame, MaintainCar) // more pages come with their screens
    static inline UM_PAGE curUMPage = UM_PAGE::None;
    static void setUMPage(UM_PAGE page) { curUMPage = page; }

    static void TrackEvent_Firebase(const std::string& category, const std::string& keyValueData = {});
    static void TrackGuideOnce(const std::string& tag, const std::string& event); // once for the player; the store keeps the tag
    static void TrackEvent_Pim(const std::string& event1, const std::string& event2, const std::string& event3, int num_count = 0,
                               int pubchase = 0, const TextAction& listener = {});
    static void TrackLevel_Start_Pim(const std::string& level_id, const std::string& level_name, const TextAction& listener = {});
    static void TrackLevel_Success_Pim(const std::string& level_id, const TextAction& listener = {});
    static void TrackLevel_Failed_Pim(const std::string& level_id, const TextAction& listener = {});
    static void TrackLevel_Failed_LevelScoreHighLow_Pim(const std::string& level_id, ScoreType scoreType,
                                                        const TextAction& listener = {});

    // `item`: what it was earned from or spent on.
    static void TrackEvent_Earn_Gold(const std::string& item, int value);
    static void TrackEvent_Spend_Gold(const std::string& item, int value);
    static void TrackEvent_Earn_Diamonds(const std::string& item, int value);
    static void TrackEvent_Spend_Diamonds(const std::string& item, int value);
    static void TrackEvent_Spend_Money(ConfigEnums::PriceType priceType, const std::string& item,
                                       int value); // gold and diamonds only
    static void TrackEvent_Car(int carIdx, const std::string& carName, const std::string& action, int value);
    static const char* controlName(); // "button", "tilt" or "auto": the chosen control mode
    static void TrackEvent_Control();
    static void TrackEvent_Career_Control();
    static bool TrackEvent_Career_Action(const std::string& action); // only in the career's first two chapters; else false
    // Once for the player, when it has come to that; the store keeps the flag.
    static void reportOnce(bool reached, const std::string& flag, const std::string& event, const std::string& data = {});
    static void reportSecondDay(const std::string& action); // once, on the second day, of players in the first chapters
};
