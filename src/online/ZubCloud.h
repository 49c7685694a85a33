#pragma once
// What the game asks its backend. Each operation sends one request; the listener hears the answer's text, or "" when there is
// none. What the answers mean, the records say (ZubUserTable.h and its neighbours).
//
// A new kind of request is a row in the table of backend/Wire.cpp and a line here.

#include <cstdint>
#include <optional>
#include <string>

#include "backend/Wire.h"
#include "core/Action.h"
#include "engine/Names.h"
#include "engine/Task.h"
#include "engine/io/Http.h"

class ZubCloud {
public:
    using RequestCommand = wire::Command;
    NESTED_ENUM(RankOrder, Desc = 1, Asc)
    NESTED_ENUM(RankType, day, week, month, allrak)
    NESTED_ENUM(PlatFormType, none, facebook, twitter, google)

    static ZubCloud& Instance() {
        static ZubCloud cloud;
        return cloud;
    }

    // --- login
    void UserLoginAES(TextAction listener, PlatFormType platForm, const std::string& platUid, int timeoutSecond = 10);

    // --- records: texts by name, under a data key. `uniqueUid` is the owner; for reads several, joined by ",".
    void UploadJsonDataAES(TextAction listener, const std::string& uniqueUid, const std::string& dataTag,
                           const std::string& jsonDataValue, int expireTimeSeconds, int timeoutSecond = 15);
    void RequestJsonDataAES(TextAction listener, const std::string& uniqueUid, const std::string& dataTag,
                            const std::string& jsonDataKey, int timeoutSecond = 15);
    void RequestAllJsonDataAES(TextAction listener, const std::string& uniqueUid, const std::string& dataTag,
                               int timeoutSecond = 15);

    // --- scores and ranks
    void SubmitScoreAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey, int score,
                        int expireTimeSeconds, int timeoutSecond = 15);
    void RequestRankListAroundUser(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                   int myRankIdxUpCount, int myRankIdxDownCount, RankOrder order, int timeoutSecond = 15);
    void RequestPageRankListAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey, RankOrder order,
                                int page, int pageSize, int timeoutSecond = 15); // pages from 1
    void RequestFriendRankListAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey, RankOrder order,
                                  const std::string& platIds, PlatFormType platType, int timeoutSecond = 15);
    void RequestRankListWithScoreAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                     RankOrder order, int startScore, int endScore, int rankCount, int timeoutSecond = 15);
    void RequestUserScoreAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                             int timeoutSecond = 15);
    void RequestUserRankIdxAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                               int timeoutSecond = 15);

    // --- files
    void UploadUserFileAES(TextAction listener, const std::string& uniqueUid, const std::string& fileNameTag,
                           std::string fileBytes, int expireSeconds, int timeoutSecond = 60);

    // --- services
    void RequestServerSecTime(TextAction listener, int timeoutSecond = 10); // Unix seconds in decimal
    void RequestMail(const std::string& uniqueUid, int lanId, TextAction listener, int timeoutSecond = 10);
    void DeleteMail(const std::string& uniqueUid, const std::string& mailId, TextAction listener, int timeoutSecond = 10);
    void VerifyCDKey(const std::string& uniqueUid, const std::string& cdKey, bool manualDelCdKey, TextAction listener,
                     int timeoutSecond = 10);
    void DeleteCDKey(const std::string& uniqueUid, const std::string& cdKey, int placeId, TextAction listener,
                     int timeoutSecond = 10);
    void SubmitFeedback(const std::string& uniqueUid, const std::string& nickName, const std::string& feedbackData,
                        const TextAction& listener, int timeoutSecond = 10);
    void UploadStatistics(const std::string& uniqueUid, const std::string& jsonDataValue, TextAction listener,
                          int timeoutSecond = 10);

    // --- look-ups outside the backend; without an answer the listener hears nothing
    Task RequestCountryCode(std::string ipStr, TextAction listener, int timeoutSecond = 10); // JSON with "countryCode"; "": own
    Task RequestIpAddress(TextAction listener, int timeoutSecond = 10);

    // --- the form of requests
    using Form = wire::Form;
    using Fields = WebRequest::Fields;
    struct Player { // whom a request is about, and who asks
        std::string uniqueUid, deviceUid;
        std::int64_t timestampSecond = 0;
        int apiVersion = 1;
    };
    static std::string GetUrlNormal(RequestCommand cmd); // "" without a backend
    static std::string GetUrlAES(RequestCommand cmd);
    // The form that goes over the line. `values` come in any order; the table says which ones a kind has.
    static Fields form(RequestCommand cmd, Form form, const Player& player, const Fields& values);
    // Sends any kind, also those that have no operation above.
    static void request(RequestCommand cmd, Form form, const std::string& uniqueUid, Fields values, TextAction listener,
                        int timeoutSecond, std::optional<std::string> fileBytes = {});
};
