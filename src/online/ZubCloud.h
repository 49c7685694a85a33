/*
 * Declares the operations by which the game reaches its backend: login, records, score lists,
 * files, mail and codes. Callers go through the object that Instance() returns and pass a
 * TextAction; no operation returns its answer, so whatever depends on it must start in the
 * listener. Records are asked for by a data key such as ZubUserTable::dataKey, and the record
 * types turn the answer's text into fields. A score list travels as a RankList, which carries the
 * fields that name it. Between requests the object itself keeps only apiVersion.
 */
#pragma once
// What the game asks its backend. Each operation sends one request, in the encoded form if its name ends in AES; the listener
// hears the answer's text, or "" when there is none. What the answers mean, the records say (ZubUserTable.h and its neighbours).
// The device's uid and the server's time are those of the player store.
//
// A new kind of request is a row in the table of backend/Wire.cpp and a line here.

#include <cstdint>
#include <string>

#include "backend/Wire.h"
#include "core/Action.h"
#include "engine/Names.h"
#include "engine/Task.h"
#include "engine/io/Http.h"

class ZubCloud {
public:
    using RequestCommand = wire::Command;
    // Asc follows as 2, so a zero stands for neither order. RankType and PlatFormType below give
    // no values and start at 0, which makes none the zero of the latter.
    NESTED_ENUM(RankOrder, Desc = 1, Asc)
    NESTED_ENUM(RankType, day, week, month, allrak)
    NESTED_ENUM(PlatFormType, none, facebook, twitter, google)

    // A score list, named by its key or by {tag, period, date}.
    struct RankList {
        // Not explicit, so a plain text can be given wherever a RankList is expected:
        // ZubEventTable::dataKey("7") gives "E9172_7", which names that event's score list
        // directly.
        RankList(const std::string& rankKey);
        // Needed for literals: C++ applies just one user-defined conversion implicitly, and a
        // literal would need two, to std::string and then to RankList. The pointer must not be
        // null, since a std::string is built from it.
        RankList(const char* rankKey) : RankList(std::string(rankKey)) {}
        RankList(const std::string& rankTag, RankType rankType, const std::string& date);
        wire::Fields fields;
    };

    // The object is made on the first call and lives until the program ends. Keep the result as a
    // reference: a copy would have an apiVersion of its own, and a change to one would not reach
    // the other.
    static ZubCloud& Instance() {
        static ZubCloud cloud;
        return cloud;
    }

    static std::string ServerUrl();                      // "" without a backend
    static std::string GetUrlNormal(RequestCommand cmd); // likewise
    static std::string GetUrlAES(RequestCommand cmd);
    static const std::string& GetAppid();     // read once
    static const std::string& GetDeviceUid(); // made and stored on first use
    // Shared by whoever uses the object, so a change holds for the later requests of other callers
    // too. At 1 the version is left out; at 2 an encoded request names 2.
    int apiVersion = 1;                       // encoded requests name any other

    // --- login
    void UserLoginAES(const TextAction& listener, PlatFormType platForm, const std::string& platUid, int timeoutSecond = 10);

    // --- records: texts by name, under a data key. `uniqueUid` is the owner; for reads several, joined by ",".
    void UploadJsonDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                           const std::string& jsonDataValue, int expireTimeSeconds, int timeoutSecond = 15);
    // With several owners their order matters: ZubUserTable::setUserTableListByUserData gives the
    // n-th answer to the n-th record. Asked with "u1,u2", the second answer must find the record
    // of u2 in second place.
    void RequestJsonDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                            const std::string& jsonDataKey, int timeoutSecond = 15);
    void RequestAllJsonDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                               int timeoutSecond = 15);

    // --- scores and ranks
    void SubmitScoreAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                        int expireTimeSeconds, int timeoutSecond = 15);
    // Goes out in the plain form, unlike its neighbours here; the encoded twin is among the spare
    // ones. The two counts are separate, so 3 and 2 ask for up to three places above the player
    // and two below.
    void RequestRankListAroundUser(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                   int myRankIdxUpCount, int myRankIdxDownCount, RankOrder order, int timeoutSecond = 15);
    // Takes the key itself, so a list named by {tag, period, date} cannot be given. With pages
    // from 1 and a pageSize of 20, page 3 stands for places 41 to 60.
    void RequestPageRankListAES(const TextAction& listener, const std::string& uniqueUid, const std::string& rankKey,
                                RankOrder order, int page, int pageSize, int timeoutSecond = 15); // pages from 1
    void RequestFriendRankListAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                                  const std::string& platIds, PlatFormType platType, int timeoutSecond = 15);
    // The bounds are scores, not places, and rankCount limits the answer. All three are ints in a
    // row, so the compiler accepts them in any order.
    void RequestRankListWithScoreAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                     RankOrder order, int startScore, int endScore, int rankCount, int timeoutSecond = 15);
    void RequestUserScoreAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                             int timeoutSecond = 15);
    void RequestUserRankIdxAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                               int timeoutSecond = 15);

    // --- files. A `fileSize` below 100 stands for the number of bytes.
    void UploadUserFileAES(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                           const std::string& fileBytes, int expireSeconds, int timeoutSecond = 60, int fileSize = 0);

    // --- services
    void RequestServerSecTime(const TextAction& listener, int timeoutSecond = 10); // Unix seconds in decimal
    // From here to the end of the group the uid leads and the listener comes after the request's
    // own arguments, unlike in the groups above.
    void RequestMail(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond = 10);
    void DeleteMail(const std::string& uniqueUid, const std::string& mailId, const TextAction& listener, int timeoutSecond = 10);
    void VerifyCDKey(const std::string& uniqueUid, const std::string& cdKey, bool manualDelCdKey, const TextAction& listener,
                     int timeoutSecond = 10);
    void DeleteCDKey(const std::string& uniqueUid, const std::string& cdKey, int placeId, const TextAction& listener,
                     int timeoutSecond = 10);
    void SubmitFeedback(const std::string& uniqueUid, const std::string& nickName, const std::string& feedbackData,
                        const TextAction& listener, int timeoutSecond = 10);

    // --- a look-up outside the backend; without an answer the listener hears nothing
    Task RequestCountryCode(std::string ipStr, TextAction listener, int timeoutSecond = 10); // JSON with "countryCode"; "": own

    // Spare: nothing in the game calls these.
    static void SaveDeviceCloudUid(const std::string& deviceUid);
    // Takes the same arguments as UserLoginAES and differs in the form that is sent. The other
    // pairs below are built alike, so a change to one signature belongs in its twin too.
    void UserLogin(const TextAction& listener, PlatFormType platForm, const std::string& platUid, int timeoutSecond = 10);
    // Stores one text for the whole data key, where the Json operations keep texts by name under
    // it.
    void UploadStringData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                          const std::string& stringData, int expireTimeSeconds, int timeoutSecond = 15);
    void UploadStringDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                             const std::string& stringData, int expireTimeSeconds, int timeoutSecond = 15);
    void UploadJsonData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                        const std::string& jsonDataValue, int expireTimeSeconds, int timeoutSecond = 15);
    void RequestStringData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                           int timeoutSecond = 15);
    void RequestStringDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                              int timeoutSecond = 15);
    void RequestJsonData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                         const std::string& jsonDataKey, int timeoutSecond = 15);
    void RequestAllJsonData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                            int timeoutSecond = 15);
    void SubmitScore(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                     int expireTimeSeconds, int timeoutSecond = 15);
    // maxCount stands where SubmitScore takes expireTimeSeconds, and both are ints. Changing only
    // the method's name in a call would turn 86400 seconds, one day, into a count of 86400.
    void SubmitScoreLimitCount(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                               int maxCount, int timeoutSecond = 15);
    void SubmitScoreLimitCountAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                                  int maxCount, int timeoutSecond = 15);
    void DeleteRankUser(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int timeoutSecond = 15);
    void DeleteRankUserAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                           int timeoutSecond = 15);
    void RequestRankListAroundUserAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                      int myRankIdxUpCount, int myRankIdxDownCount, RankOrder order, int timeoutSecond = 15);
    void RequestRankList(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                         int rankCount, int timeoutSecond = 15);
    void RequestRankListAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                            int rankCount, int timeoutSecond = 15);
    void RequestPageRankList(const TextAction& listener, const std::string& uniqueUid, const std::string& rankKey,
                             RankOrder order, int page, int pageSize, int timeoutSecond = 15);
    void RequestFriendRankList(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                               const std::string& platIds, PlatFormType platType, int timeoutSecond = 15);
    void RequestRankListWithScore(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                                  int startScore, int endScore, int rankCount, int timeoutSecond = 15);
    void RequestUserScore(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int timeoutSecond = 15);
    void RequestUserRankIdx(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                            int timeoutSecond = 15);
    void RequestUserFileUrl(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                            int timeoutSecond = 15);
    void RequestUserFileUrlAES(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                               int timeoutSecond = 15);
    // fileSize comes after the timeout, so giving it means giving both. Its default 0 is below 100
    // and thus means the length of fileBytes; 99 does too, while 100 is taken as it is.
    void UploadUserFile(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                        const std::string& fileBytes, int expireSeconds, int timeoutSecond = 60, int fileSize = 0);
    void RequestCDNFileSizeAES(const TextAction& listener, const std::string& fileUrl, int timeoutSecond = 15);
    // UserDataStatisticsManager::Upload calls this with a map written as JSON and takes a "status"
    // of 1 in the answer as success. It sends nothing while the player's uid is empty.
    void UploadStatistics(const std::string& uniqueUid, const std::string& jsonDataValue, const TextAction& listener,
                          int timeoutSecond = 10);
    void RequestMultiLangMail(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond = 10);
    void DeleteMultiLangMail(const std::string& uniqueUid, const std::string& mailId, const TextAction& listener,
                             int timeoutSecond = 10);
    void RequestNotice(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond = 10);
    void RequestActivity(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond = 10);
    void RequestMultiLangActivity(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond = 10);
    void RequestRankRewardInfo(const TextAction& listener, const std::string& rankTag, int langId, RankType rankType,
                               int timeoutSecond = 10);
    // Like RequestCountryCode it takes the listener by value: a task may still be waiting when the
    // caller's own object is gone.
    Task RequestIpAddress(TextAction listener, int timeoutSecond = 10);
};
