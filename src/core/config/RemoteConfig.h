/*
 * Keeps one program-wide set of tuning values in static members, together with the keys they are
 * read by and the record types that parse themselves from text. Flags, numbers and chapter lists
 * have usable values from the start, while the records sit in optionals that requestRemoteConfig
 * fills. Code that can run before that must test the optional or ConfigInited first.
 */
#pragma once
// Tuning values that can change without a new version. Used as XGlobal::video_main_config and so on.
// Records are null until the first read, just after the first garage entry.

#include <optional>
#include <string>
#include <vector>

#include "engine/Names.h"

struct RemoteConfigState {
    // The member names are the keys.
    NESTED_ENUM(RemoteConfig, ai_adjust_arugment_count_crazy_config, ai_adjust_arugment_count_normal_config,
                ai_adjust_arugment_count_fool_config, ai_adjust_arugment_interval_config, level_base_score_config,
                level_factor_config, shop_free_video_config, event_free_video_config, Event_churn_reward,
                normal_mail_enable_config, garage_diamond_video_config, video_main_config, video_main_chest_config,
                level_over_free_diamond_double_config, upgrade_video_config, repair_finish_video_config, level_double_config,
                event_double_config, DoubleReward, daily_task_reward, firebase_dotting_config, pim_dotting_config,
                event_casino_enable_config, event_casino_ai_enable_config, event_casino_extra_start_score_config,
                event_casino_extra_end_score_config, event_casino_base_gold_config, event_casino_max_bet_config,
                nomoney_gold_video_config, nomoney_diamond_video_config, defalut_camera_config, spin_lottery_config,
                back_2_chapter_first3levels, first3levels_short_path_config, price)

    // Each SetConfig takes the fields in order, separated by commas: all of them or, when one is missing or broken, none.
    struct RemoteConfig_1Value {
        // "false,3" switches the feature off and sets Value to 3; "false" alone changes nothing,
        // because the second field is missing.
        bool enable = true;
        int Value = 0;
        bool SetConfig(const std::string& configString);
    };
    struct RemoteConfigRewardAD {
        bool enable = true;
        int count = 0, cd = 0, diamonds = 0; // cd: seconds between two videos
        bool SetConfig(const std::string& configString);
    };
    struct RemoteConfigVideoMain {
        bool enable = true;
        int count = 0, startLevel = 0, timeCD = 0;
        // SetConfig demands a finite number but sets no bounds, so do not assume 0 to 1 from the
        // parser alone.
        float probability = 0;
        bool SetConfig(const std::string& configString);
    };
    struct RemoteConfigTaskRewardRate {
        bool enable = true;
        // The text lists the rates from D up to S. The built-in record has 1 for D, 2 for C, 3 for
        // B, 4 for A and 5 for S, while these initialisers apply only to a record made without
        // values.
        int dLicenseRate = 1, cLicenseRate = 1, bLicenseRate = 1, aLicenseRate = 1, sLicenseRate = 1;
        bool SetConfig(const std::string& configString);
    };
    struct AiAdjustArugmentCountInfo {
        // The order runs from advanced to lowest; the built-in crazy record, for example, has 5,
        // 4, 3 and 2.
        int advancedValue = 0, followerValue = 0, middleValue = 0, lowestValue = 0;
        bool SetConfig(const std::string& configString);
    };
    struct AiAdjustArgumentIntervalInfo {
        // Same order as the counts, but the built-in numbers rise, from 0.5 for advanced to 1.5
        // for lowest.
        float advancedValue = 0, followerValue = 0, middleValue = 0, lowestValue = 0;
        bool SetConfig(const std::string& configString);
    };

    // Each refresh assigns a complete built-in record before reading, so once filled these do not
    // become null again.
    static inline std::optional<AiAdjustArugmentCountInfo> ai_adjust_arugment_count_crazy_config,
        ai_adjust_arugment_count_normal_config, ai_adjust_arugment_count_fool_config;
    static inline std::optional<AiAdjustArgumentIntervalInfo> ai_adjust_arugment_interval_config;
    static inline std::optional<RemoteConfigRewardAD> garage_diamond_video_config;
    static inline std::optional<RemoteConfigVideoMain> video_main_config;
    // One record type serves all of these, so what Value means depends on the code that uses the
    // particular field.
    static inline std::optional<RemoteConfig_1Value> video_main_chest_config, level_over_free_diamond_double_config,
        upgrade_video_config, repair_finish_video_config, level_double_config, event_double_config, rating_btn_config;
    static inline std::optional<RemoteConfigTaskRewardRate> taskRewardRateConfig;
    // The first four start off and the rest on, and that is what code sees before the first read.
    // requestRemoteConfig does not put these back to their initial values before it reads.
    static inline bool shop_free_video_config = false, event_free_video_config = false, Event_churn_reward = false,
                       normal_mail_enable_config = false, firebase_dotting_config = true, pim_dotting_config = true,
                       event_casino_enable_config = true, event_casino_ai_enable_config = true, spin_lottery_config = true,
                       back_2_chapter_first3levels = true, first3levels_short_path_config = true;
    // requestRemoteConfig assigns the same numbers again before each read, so a changed default
    // has to be changed in both places.
    static inline std::vector<float> levelBaseScore{200, 230, 260, 300, 350}, levelFactor{5, 5, 4, 4, 3}; // of each chapter
    // After a read the base gold lies in 0 to 99999, the highest bet in 0 to 20, the gold video in
    // 100 to 10000 and the diamond video in 1 to 10. The two extra scores and the camera number
    // are taken unclamped.
    static inline int event_casino_extra_start_score_config = 0, event_casino_extra_end_score_config = 0,
                      event_casino_base_gold_config = 0, event_casino_max_bet_config = 0, nomoney_gold_video_config = 500,
                      nomoney_diamond_video_config = 2, defalut_camera_config = 0;
    static inline bool ConfigInited = false; // the first read is done

    // May be called again: the records and chapter lists start over from their built-in values
    // each time.
    static void requestRemoteConfig();
    // Throws std::runtime_error when two or more parts are given but the currency or price is
    // unusable; requestRemoteConfig catches it, any other caller has to do so itself.
    static void RequestCarPrice_Firebase(const std::string& carName);
    static void SetMatchLevelRoadConfig();
    static bool hasNewApkVersion();
};
