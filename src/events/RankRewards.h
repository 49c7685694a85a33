#pragma once
// Rewards for the final rank in events of one race. Used as XGlobal::claimEventBattleReward and so on.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include <nlohmann/json_fwd.hpp>

#include "core/config/XGameConfigs.h"

struct RankRewards {
    using RewardSet = XGameConfigs::EventBattleRewardSet;
    static const XGameConfigs::Reward* getRewardByEventRank(const RewardSet& rewardSet, int rankIdx); // null below rank 1

    struct ParseEventReward { // of a finished event, not yet claimed
        std::string rankTag;
        int rewardGold = 0, rewardDiamond = 0, rankIdx = 0, eventScore = 0;
        std::string eventName, eventImgUrl;
    };
    static inline std::vector<ParseEventReward> eventRewardList;

    // Spare: nothing in the game calls these.
    static const ParseEventReward* getEventBattleRewardByRankTag(const std::string& rankTag); // the one to show; null for none
    static bool checkEventRunning(std::int64_t startTime, std::int64_t finishTime);           // by the server's clock
    static bool checkEventComming(std::int64_t startTime, std::int64_t finishTime);
    static XGameConfigs::Match* getEventMatchByRankTag(const std::string& rankTag); // of allEventsMatchList
    // A duel and the one before it, from the server's JSON; their pictures are fetched meanwhile. None when it cannot be read.
    static std::optional<XGameConfigs::Match> setEventData(const nlohmann::ordered_json& newMatchData,
                                                           const nlohmann::ordered_json& lastMatchData);
    // Seasons pay by points: nothing is asked for a rank, and nothing joins eventRewardList.
    static void queryEventRewardNormal(bool /*queryLast*/, const XGameConfigs::Match&) {}
    static void updateRewardByRank(const std::string& /*rankTag*/, int /*rankIdx*/, int /*eventScore*/,
                                   const std::string& /*eventName*/, const std::string& /*eventImgUrl*/, const RewardSet&) {}
    // Pays the reward of that tag; the tag of the next one to show, if there is one.
    static std::optional<std::string> claimEventBattleReward(const std::string& rankTag);

    // From the server's JSON. What cannot be read ends the reading and is logged.
    static RewardSet generateEventBattleRewardSet(const nlohmann::ordered_json& data);
    static XGameConfigs::Reward generateRewardSet(const nlohmann::ordered_json& data);
    static XGameConfigs::EventReward generateEventReward(const nlohmann::ordered_json& data);
    static std::optional<XGameConfigs::Match> parseEventMainInfo(const nlohmann::ordered_json& data);
};
