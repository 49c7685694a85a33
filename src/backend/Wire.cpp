/*
 * Holds the table of request kinds and derives from it which fields a request carries and in what
 * order. slotsOf() turns a row's field text into slots, and orderOf() first puts the common fields
 * around it. The resulting order serves twice: arrange() builds a field list along it, and
 * firstMisplaced() checks one against it. The functions work on constant data and their arguments,
 * so no call depends on an earlier one.
 */
#include "backend/Wire.h"

#include <algorithm>

#include "engine/Text.h"
#include "engine/io/Hash.h"

namespace wire {
namespace {

using enum Command;
using enum Sender;
constexpr Kind kKinds[] = {
    {GetUniqueUid, "/User/myid", "/Gameuser/myid", Device, "uuid plat? plat_id?"},
    {UploadStringData, "/Appdata/commit", "/Gameappdata/commit", Player, "rk rv expire?"},
    {UploadJsonData, "/Appdata/hcommit", "/Gameappdata/hcommit", Player, "rk json expire?"},
    {GetStringData, "/Appdata/get", "/Gameappdata/get", Player, "rk"},
    {GetJsonData, "/Appdata/hget", "/Gameappdata/hget", Player, "rk sk"},
    {GetAllInnerJsonData, "/Appdata/hgetall", "/Gameappdata/hgetall", Player, "rk"},
    {UploadScore, "/Appdata/setRankList", "/Gameappdata/setRankList", Player, "LIST score expire?"},
    {GetDynamicRankList, "/Appdata/getRankRange", "/Gameappdata/getRankRange", Player, "LIST start end order"},
    {GetRankList, "/Appdata/getRankList", "/Gameappdata/getRankList", Player, "LIST order num?"},
    {GetPageRankList, "/Appdata/getRankPageData", "/Gameappdata/getRankPageData", Player, "LIST order page pageSize"},
    {GetUserScore, "/Appdata/getScore", "/Gameappdata/getScore", Player, "LIST"},
    {GetUserRankIdx, "/Appdata/getLevel", "/Gameappdata/getLevel", Player, "LIST"},
    {UploadFile, "/Upload", "/Upload/file", Player, "file_name expire | file_size"},
    {GetFileUrl, "/Upload/getFile", "/Upload/getGameFile", Player, "file_name"},
    {GetFriendRankList, "/Appdata/getFriendsRank", "/Gameappdata/getFriendsRank", Player, "LIST order fb_id plat"},
    {UploadScoreLimitCount, "/Appdata/setFixedLenRank", "/Gameappdata/setFixedLenRank", Player, "LIST score max_len"},
    {DeleteRankUserData, "/Appdata/deleteRankUser", "/Gameappdata/deleteRankUser", Player, "LIST"},
    {GetRankListWithScore, "/Appdata/getRankList_withScore", "/Gameappdata/getRankList_withScore", Player,
     "LIST order num? start_score end_score"},
    {GetRankRewardInfo, "/api/section/getAwardInfo", "", Service, "appid tag lid type"},
    {VerifyCDKey, "/api/redcode/authRedCode", "", Service, "appid uid redcode callback"},
    {GetServerTime, "/api/index/gettime", "", Anybody},
    {GetMail, "/api/email/getEmailInfo", "", Service, "appid uid lid"},
    {GetMultiLangMail, "/api/email/getMultiEmailInfo", "", Service, "appid uid lid"},
    {DelMail, "/api/email/delEmailInfo", "", Service, "appid uid id"},
    {DelMultiLangMail, "/api/email/delMultiEmailInfo", "", Service, "appid uid id"},
    {GetNotice, "/api/Notice/getNotInfo", "", Service, "appid uid lid"},
    {GetActivity, "/api/campaign/getCampaignInfo", "", Service, "appid lid"},
    {GetMultiLangActivity, "/api/Active/getMultiActiveInfo", "", Service, "appid uid lid"},
    {GetFileSize, "", "/Gameappdata/getFileSize", Game, "url"},
    {UserFeedback, "/api/Response/addResponse", "", Service, "appid uid nickname version response"},
    {UploadStatistics, "/api/Dot/setLevelDataWithUserInfo", "", Service, "appid uid version userInfo"},
    {MarkRedCode, "/api/redcode/markRedCode", "", Service, "appid uid redcode id"},
    {OlderRegister, "/index/commit_info", "", Older, "uid appid info"},
    {OlderPushScore, "/index/commit", "", Older, "uid appid tag score info? month? week? day?"},
    {OlderPullList, "/index/mobile_sv", "", Older, "uid appid tag start end month? week? day?"},
    {OlderGetUserName, "/index/getname", "", Older, "uuid appid"},
    {OlderGetServerTime, "/index/gettime", "", Older},
    {OlderUpdateUserName, "/index/upname", "", Older, "uuid appid nick"},
    {OlderVerifyCDKey, "/Redcode/authRedCode?appid=", "", Older, "uid redcode"},
    {OlderGetMail, "/Email/getEmailInfo?appid=", "", Older, "uid lid version"},
    {OlderDelMail, "/Email/delEmailInfo?appid=", "", Older, "uid id"},
    {OlderGetNotice, "/Notice/getNotInfo?appid=", "", Older, "lid version"},
    {OlderGetActivity, "/Active/getActiveInfo?appid=", "", Older, "lid version"},
    {TrackEvent, "/api/Dot/OnEventVer", "", Service, "appid uid event1 event2 event3 pubchase num_count version"},
    {TrackLevelStart, "/api/Dot/StartLevelVer", "", Service, "appid uid level_id level_name version"},
    {TrackLevelSuccess, "/api/Dot/LevelSuccessVer", "", Service, "appid uid level_id version"},
    {TrackLevelFailed, "/api/Dot/LevelFailedVer", "", Service, "appid uid level_id version"},
    {TrackLevelScore, "/api/Dot/LevelScoreHighLowCountAndRateVer", "", Service, "appid level_id version is_hign"},
    {GetCountry, "/country", "", Anybody},
    {GetPublicAddress, "/publicAddress", "", Anybody},
};
// kindOf() takes a command's number as the index into the table, so each row must stand at that
// place; one that is swapped or left out in the middle stops the build here.
static_assert(std::ranges::all_of(kKinds, [](const Kind& kind) { return &kind - kKinds == static_cast<int>(kind.command); }));

// The compiler knows members by their names, and writes any other value as a number: "(wire::Command)50".
template <Command value> constexpr bool isMember() {
    return std::string_view(__PRETTY_FUNCTION__).find("Command)") == std::string_view::npos;
}
// Shows that isMember() can say yes; without this the next check would also pass if it said no to
// everything.
static_assert(isMember<kKinds[std::size(kKinds) - 1].command>());
// Tries the number just behind the last row: the rows are numbered 0 to 49, so 50 must not be a
// member.
static_assert(!isMember<Command(std::size(kKinds))>(), "the last members of Command lack their rows in kKinds");

std::vector<Slot> slotsOf(std::string_view words) {
    std::vector<Slot> slots;
    for (std::string& word : text::split(words, " ")) {
        const bool optional = word.ends_with('?');
        if (optional) word.pop_back();
        // Drops the bar and any empty words; orderOf() relies on this, as it joins its pieces with
        // spaces of their own. "expire?" ends up as the name "expire" with optional set.
        if (!word.empty() && word != "|") slots.push_back({std::move(word), optional});
    }
    return slots;
}

} // namespace

const Kind& kindOf(Command command) { return kKinds[static_cast<std::size_t>(command)]; }

const Kind* kindAt(std::string_view path) {
    // Tested before the table, whose row matches the bare path "/country" only.
    if (path.starts_with("/country/")) return &kindOf(GetCountry); // behind it stands the address that is asked about
    const Kind* kind = std::ranges::find_if(kKinds, [&](const Kind& one) { return path == one.plain || path == one.encoded; });
    // An empty path has to be refused here: it would equal the "" of a form that a kind lacks,
    // such as the second path of GetRankRewardInfo.
    return path.empty() || kind == std::end(kKinds) || kind->sender == Older ? nullptr : kind;
}

std::vector<Slot> ownSlots(const Kind& kind) { return slotsOf(kind.fields); }

// UploadFile in plain form gives app_id, user_id, uuid, stamp, token, file_name, expire, version,
// debug, file_size. Encoded, app_id is left out, as it stands outside the envelope, and an
// optional v_api takes the place of debug.
std::vector<Slot> orderOf(const Kind& kind, Form form, const Fields& values) {
    if (kind.sender != Device && kind.sender != Player) return ownSlots(kind);
    const bool encoded = form == Form::Encoded;
    // Without a bar find() gives npos, which min() turns into the length, so the whole row is
    // taken and nothing follows the version part.
    const std::size_t bar = std::min(kind.fields.find('|'), kind.fields.size());
    std::string words = encoded ? "" : "app_id ";
    if (kind.sender == Player) words += "user_id uuid stamp token ";
    words += kind.fields.substr(0, bar);
    words += encoded ? " version v_api? " : " version debug ";
    if (bar < kind.fields.size()) words += kind.fields.substr(bar + 1);
    // A rank_tag among the values decides: then three slots stand for LIST, otherwise rank_key
    // alone. A request with neither is held to rank_key.
    if (const std::size_t list = words.find("LIST"); list != words.npos)
        words.replace(list, 4, find(values, "rank_tag") ? "rank_tag rank_type date" : "rank_key");
    return slotsOf(words);
}

std::vector<Slot> orderAroundEnvelope(const Kind& kind) {
    return slotsOf(kind.sender == Player   ? "app_id version user_id ciphertext"
                   : kind.sender == Device ? "app_id version ciphertext"
                                           : "app_id ciphertext");
}

const std::string* find(const Fields& fields, std::string_view name) {
    const auto found = std::ranges::find(fields, name, &Fields::value_type::first);
    return found == fields.end() ? nullptr : &found->second;
}

// Silently leaves out values without a slot and slots without a value, required ones included, so
// it takes firstMisplaced() to tell whether something is lacking. Of two values with one name the
// first is taken.
Fields arrange(const std::vector<Slot>& order, const Fields& values) {
    Fields fields;
    for (const Slot& slot : order)
        if (const std::string* value = find(values, slot.name)) fields.emplace_back(slot.name, *value);
    return fields;
}

// Walks order and fields side by side. With the order rk, rv, expire? the fields rk, expire give
// "rv": the name returned is the slot that was expected, not the field that was found. A field
// given twice fails as well, since a slot uses up one at most.
std::optional<std::string> firstMisplaced(const std::vector<Slot>& order, const Fields& fields) {
    std::size_t at = 0;
    for (const Slot& slot : order) {
        if (at < fields.size() && fields[at].first == slot.name)
            ++at;
        else if (!slot.optional)
            return slot.name;
    }
    if (at < fields.size()) return "an unknown field";
    return {};
}

// The parts are joined in this fixed order, and a field that is missing counts as empty. Both ends
// must join them alike, or the digests differ.
std::string token(const Fields& fields, const std::string& appId, const std::string& tokenWord) {
    auto value = [&](std::string_view name) { return find(fields, name) ? *find(fields, name) : ""; };
    return hash::md5(value("user_id") + tokenWord + appId + value("uuid") + value("stamp"));
}

} // namespace wire
