#pragma once
// What goes over the wire, for the game and the server alike: the kinds of requests, their paths, their fields in their order.
// A new kind is a member of Command, a row in Wire.cpp, an operation of the client (online/ZubCloud.h) and one in Answers.cpp.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Names.h"

namespace wire {

using Fields = std::vector<std::pair<std::string, std::string>>; // in their order

// Up to MarkRedCode numbers and names are those of the backend's protocol; behind it stand the older leaderboard service and the
// statistics, in the order of PimCloudNew::RequestCommand, and the look-ups.
NAMED_ENUM(Command, GetUniqueUid, UploadStringData, UploadJsonData, GetStringData, GetJsonData, GetAllInnerJsonData, UploadScore,
           GetDynamicRankList, GetRankList, GetPageRankList, GetUserScore, GetUserRankIdx, UploadFile, GetFileUrl,
           GetFriendRankList, UploadScoreLimitCount, DeleteRankUserData, GetRankListWithScore, GetRankRewardInfo, VerifyCDKey,
           GetServerTime, GetMail, GetMultiLangMail, DelMail, DelMultiLangMail, GetNotice, GetActivity, GetMultiLangActivity,
           GetFileSize, UserFeedback, UploadStatistics, MarkRedCode, OlderRegister, OlderPushScore, OlderPullList,
           OlderGetUserName, OlderGetServerTime, OlderUpdateUserName, OlderVerifyCDKey, OlderGetMail, OlderDelMail,
           OlderGetNotice, OlderGetActivity, TrackEvent, TrackLevelStart, TrackLevelSuccess, TrackLevelFailed, TrackLevelScore,
           GetCountry, GetPublicAddress)

enum class Form { Plain, Encoded }; // every field for itself, or most of them in the envelope "ciphertext"

enum class Sender {
    Device,  // signs in; no token
    Player,  // signed with a token
    Service, // the fields name the player, a header proves him
    Game,    // names the game only
    Anybody, // no fields
    Older    // of the older leaderboard service, which the game's own server is not
};

struct Kind {
    Command command;
    std::string_view plain, encoded; // the paths of its two forms; "" for none
    Sender sender;
    // Its own fields. "?" marks one that may be missing, "LIST" names a score list by its key, or by tag, period and date; what
    // stands behind "|" closes the request.
    std::string_view fields = {};
};
const Kind& kindOf(Command command);
const Kind* kindAt(std::string_view path); // null: the game's own server has none

struct Slot {
    std::string name;
    bool optional = false;
};
std::vector<Slot> ownSlots(const Kind& kind); // of Kind::fields, "LIST" as it stands there
// All fields of a request, those in the envelope if it has one. `values` tell in which way a score list is named.
std::vector<Slot> orderOf(const Kind& kind, Form form, const Fields& values);
std::vector<Slot> orderAroundEnvelope(const Kind& kind);

const std::string* find(const Fields& fields, std::string_view name); // null: it is missing
Fields arrange(const std::vector<Slot>& order, const Fields& values); // those of the values that have a place, in it
std::optional<std::string> firstMisplaced(const std::vector<Slot>& order, const Fields& fields);

// Signs "user_id", "uuid" and "stamp" of these fields.
std::string token(const Fields& fields, const std::string& appId, const std::string& tokenWord);

} // namespace wire
