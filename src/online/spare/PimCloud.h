#pragma once

#include <string>

#include "core/Action.h"

// The oldest leaderboard service: one address for all requests, whose field "a" says what is wanted. `sns`: the player is named
// by his id in the social network; else by the device's uid, for which a device that has none signs in first. The listener hears
// "" when there is no answer, and at once where there is no such server.
class PimCloud {
public:
    static PimCloud& Instance() {
        static PimCloud cloud;
        return cloud;
    }
    std::string UserData = R"({"id":"ff","name":"TestUser","picture":"none"})";

    void SignIn(const TextAction& listener); // hears the device's uid there
    void RequestRank(const std::string& tag, int start, int end, bool asc, const std::string& friends, bool sns,
                     const TextAction& listener);
    void SubmitScore(const std::string& tag, int score, const std::string& info, bool sns, const TextAction& listener);
    void SubmitName(const std::string& name, bool sns, const TextAction& listener);
    void RequestName(bool sns, const TextAction& listener);
    void SubmitUserData(const std::string& data, bool sns, const TextAction& listener);
    void RequestUserData(const std::string& friends, bool sns, const TextAction& listener);
    void RequestNotice(bool sns, const TextAction& listener);
    void VerifyCode(const std::string& code, bool sns, const TextAction& listener);
    void RequestServerMsecTime(bool sns, const TextAction& listener);
    void RequestMail(const std::string& mid, bool sns, const TextAction& listener);
};
