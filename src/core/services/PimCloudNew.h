#pragma once

#include <string>

#include "backend/Wire.h"
#include "core/Action.h"
#include "engine/Task.h"

// The statistics server, and the older leaderboard service. The listener hears "" when there is no answer, and at once where
// there is no such server.
class PimCloudNew {
public:
    NESTED_ENUM(RequestCommand, Register, PushScore, PullList, GetUserName, GetServerTime, UpdateUserName, VerifyCDKey, GetMail,
                DelMail, GetNotice, GetActivity, TrackEvent, TrackLevel_Start, TrackLevel_Success, TrackLevel_Failed,
                TrackLevel_Failed_LevelScoreHighLow)
    static std::string GetUrl(RequestCommand cmd); // "" without its server
    // The form: those of `values` that the command has, and who sends it, in the order of backend/Wire.cpp.
    static wire::Fields GetUrlDic(RequestCommand cmd, wire::Fields values);
    static std::string LeaderBoardUrl();  // of the older service; "" when the mobile services name none
    static const std::string& GetAppid(); // read once
    static const std::string& GetUid();   // of the device

    static void TrackEvent(const std::string& event1, const std::string& event2, const std::string& event3, int pubchase,
                           int num_count, const TextAction& listener);
    static void TrackLevel_Start(const std::string& level_id, const std::string& level_name, const TextAction& listener);
    static void TrackLevel_Success(const std::string& level_id, const TextAction& listener);
    static void TrackLevel_Failed(const std::string& level_id, const TextAction& listener);
    static void TrackLevel_Failed_LevelScoreHighLow(const std::string& level_id, int scoreType, const TextAction& listener);

    // Spare: nothing in the game calls these.
    static void RegisterUser(const std::string& userName, const TextAction& listener);
    static void UpdateUserInfo(const std::string& infoStr, const TextAction& listener); // not sent without a "nick"
    static void SubmitScore(const std::string& rankTag, int score, const std::string& infoJsonStr, const std::string& month,
                            const std::string& week, const std::string& day,
                            const TextAction& listener); // the first period that is named counts
    static void RequestLeaderBoardsData(const std::string& rankTag, int startIdx, int endIdx, const std::string& month,
                                        const std::string& week, const std::string& day,
                                        const TextAction& listener); // the own entry stands first
    static void RequestCloudName(const TextAction& listener);
    static void RequestServerSecTime(const TextAction& listener);
    static void SubmitName(const std::string& name, const TextAction& listener);
    static void VerifyCDKey(const std::string& cdkey, const TextAction& listener);
    static void RequestMail(int lanId, const TextAction& listener);
    static void DeleteMail(const std::string& mailId, const TextAction& listener);
    static void RequestNotice(int lanId, const TextAction& listener);
    static void RequestActivity(int lanId, const TextAction& listener);
    static Task RequestCountryCode(std::string ipStr, TextAction listener);
    static Task RequestIpAddress(TextAction listener);
};
