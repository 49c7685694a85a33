#include "online/ZubCloud.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <optional>
#include <string_view>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/helpers/LogUtil.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "core/services/ZubHttpHelper.h"
#include "engine/Text.h"
#include "engine/io/Hash.h"
#include "engine/io/Json.h"

namespace {

using Command = ZubCloud::RequestCommand;
using Form = ZubCloud::Form;
using Fields = ZubCloud::Fields;

// --- the kinds of requests

// Who asks stands before a kind's own fields, the version behind them.
enum class Sender {
    Login,   // a device
    Player,  // a player, signed
    Service, // the fields say it: appid, uid; a header proves it
    Nobody
};

// A list of scores has one key, or a tag, a period and a date.
#define RANK_LIST "rank_key rank_tag rank_type date "

struct Kind {
    const char *plain, *encoded; // paths; "" when there is no such form
    Sender sender;
    const char* fields; // in their order; those without a value are left out
};
constexpr Kind kKinds[] = {
    {"/User/myid", "/Gameuser/myid", Sender::Login, "uuid plat plat_id"},
    {"/Appdata/commit", "/Gameappdata/commit", Sender::Player, "rk rv expire"},
    {"/Appdata/hcommit", "/Gameappdata/hcommit", Sender::Player, "rk json expire"},
    {"/Appdata/get", "/Gameappdata/get", Sender::Player, "rk"},
    {"/Appdata/hget", "/Gameappdata/hget", Sender::Player, "rk sk"},
    {"/Appdata/hgetall", "/Gameappdata/hgetall", Sender::Player, "rk"},
    {"/Appdata/setRankList", "/Gameappdata/setRankList", Sender::Player, RANK_LIST "score expire"},
    {"/Appdata/getRankRange", "/Gameappdata/getRankRange", Sender::Player, RANK_LIST "start end order"},
    {"/Appdata/getRankList", "/Gameappdata/getRankList", Sender::Player, RANK_LIST "order num"},
    {"/Appdata/getRankPageData", "/Gameappdata/getRankPageData", Sender::Player, RANK_LIST "order page pageSize"},
    {"/Appdata/getScore", "/Gameappdata/getScore", Sender::Player, RANK_LIST},
    {"/Appdata/getLevel", "/Gameappdata/getLevel", Sender::Player, RANK_LIST},
    {"/Upload", "/Upload/file", Sender::Player, "file_name expire"},
    {"/Upload/getFile", "/Upload/getGameFile", Sender::Player, "file_name"},
    {"/Appdata/getFriendsRank", "/Gameappdata/getFriendsRank", Sender::Player, RANK_LIST "order fb_id plat"},
    {"/Appdata/setFixedLenRank", "/Gameappdata/setFixedLenRank", Sender::Player, RANK_LIST "score max_len"},
    {"/Appdata/deleteRankUser", "/Gameappdata/deleteRankUser", Sender::Player, RANK_LIST},
    {"/Appdata/getRankList_withScore", "/Gameappdata/getRankList_withScore", Sender::Player,
     RANK_LIST "order num start_score end_score"},
    {"/api/section/getAwardInfo", "", Sender::Service, "appid tag lid type"},
    {"/api/redcode/authRedCode", "", Sender::Service, "appid uid redcode callback"},
    {"/api/index/gettime", "", Sender::Nobody, ""},
    {"/api/email/getEmailInfo", "", Sender::Service, "appid uid lid"},
    {"/api/email/getMultiEmailInfo", "", Sender::Service, "appid uid lid"},
    {"/api/email/delEmailInfo", "", Sender::Service, "appid uid id"},
    {"/api/email/delMultiEmailInfo", "", Sender::Service, "appid uid id"},
    {"/api/Notice/getNotInfo", "", Sender::Service, "appid uid lid"},
    {"/api/campaign/getCampaignInfo", "", Sender::Service, "appid lid"},
    {"/api/Active/getMultiActiveInfo", "", Sender::Service, "appid uid lid"},
    {"", "/Gameappdata/getFileSize", Sender::Nobody, "url"},
    {"/api/Response/addResponse", "", Sender::Service, "appid uid nickname version response"},
    {"/api/Dot/setLevelDataWithUserInfo", "", Sender::Service, "appid uid version userInfo"},
    {"/api/redcode/markRedCode", "", Sender::Service, "appid uid redcode id"},
};
static_assert(std::size(kKinds) == static_cast<std::size_t>(Command::MarkRedCode) + 1);
const Kind& kindOf(Command cmd) { return kKinds[static_cast<std::size_t>(cmd)]; }

// --- values

std::string appId() { return VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID); }
std::string appVersion() { return VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE); }

std::string valueOf(const Fields& values, std::string_view name) {
    const auto found = std::ranges::find(values, name, &Fields::value_type::first);
    return found == values.end() ? "" : found->second;
}

// What the backend would refuse is brought within its bounds; none: the field is left out.
std::optional<std::string> bounded(Command cmd, Form form, std::string_view name, const std::string& value) {
    auto within = [&](int least, int most) {
        return std::to_string(std::clamp(text::parseInt(value).value_or(least), least, most));
    };
    constexpr int any = std::numeric_limits<int>::max();
    if (name == "expire" && cmd != Command::UploadFile && text::parseInt(value).value_or(0) <= 0) return std::nullopt;
    if (name == "num") return value == "100" ? std::nullopt : std::optional(within(1, 1000)); // 100 goes without saying
    if (name == "page") return within(1, any);
    if (name == "pageSize" && form == Form::Plain) return within(std::numeric_limits<int>::min(), 50);
    if (name == "max_len" && text::parseInt(value).value_or(0) < 1) return "1000";
    return value;
}

void add(Fields& fields, const Fields& more) { fields.insert(fields.end(), more.begin(), more.end()); }

// "+", "/" and "=" mean something else in a form.
std::string envelope(const Fields& fields) {
    Json object = Json::object();
    for (const auto& [name, value] : fields) object[name] = value;
    std::string text = VornSdk::EncodeParams(json::write(object));
    std::erase(text, '=');
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::string urlOf(const char* path) {
    const std::string base = Servers::url(Servers::Server::backend);
    return base.empty() ? "" : base + path;
}

std::string written(int number) { return std::to_string(number); }
template <typename E>
requires std::is_enum_v<E> std::string written(E member) { return std::string(nameOf(member)); }
std::string written(ZubCloud::RankOrder order) { return std::to_string(static_cast<int>(order)); }

} // namespace

std::string ZubCloud::GetUrlNormal(RequestCommand cmd) { return urlOf(kindOf(cmd).plain); }
std::string ZubCloud::GetUrlAES(RequestCommand cmd) { return urlOf(kindOf(cmd).encoded); }

Fields ZubCloud::form(RequestCommand cmd, Form form, const Player& player, const Fields& values) {
    const Kind& kind = kindOf(cmd);
    const bool encoded = form == Form::Encoded;
    const Fields app = {{"app_id", appId()}}, version = {{"version", appVersion()}};
    Fields fields;
    if (kind.sender == Sender::Player) {
        const std::string stamp = std::to_string(player.timestampSecond);
        fields = {
            {"user_id", player.uniqueUid},
            {"uuid", player.deviceUid},
            {"stamp", stamp},
            {"token", VornSdk::CalculateMD5Hash(player.uniqueUid + Servers::tokenWord() + appId() + player.deviceUid + stamp)}};
    }
    for (const std::string& name : text::split(kind.fields, " ")) {
        if (kind.sender == Sender::Service && name == "appid")
            add(fields, {{name, appId()}});
        else if (kind.sender == Sender::Service && name == "version")
            add(fields, {{name, appVersion()}});
        else if (std::ranges::count(values, name, &Fields::value_type::first))
            if (const auto value = bounded(cmd, form, name, valueOf(values, name))) add(fields, {{name, *value}});
    }
    const bool signs = kind.sender == Sender::Player || kind.sender == Sender::Login;
    if (signs) {
        add(fields, version);
        if (!encoded)
            add(fields, {{"debug", "test"}});
        else if (player.apiVersion != 1)
            add(fields, {{"v_api", std::to_string(player.apiVersion)}});
    }
    if (cmd == RequestCommand::UploadFile) add(fields, {{"file_size", valueOf(values, "file_size")}});

    if (!encoded) {
        if (signs) fields.insert(fields.begin(), app.front());
        return fields;
    }
    Fields outer = app;
    if (signs) add(outer, version);
    if (kind.sender == Sender::Player) add(outer, {{"user_id", player.uniqueUid}});
    add(outer, {{"ciphertext", envelope(fields)}});
    return outer;
}

void ZubCloud::request(RequestCommand cmd, Form form, const std::string& uniqueUid, Fields values, TextAction listener,
                       int timeoutSecond, std::optional<std::string> fileBytes) {
    const std::string url = form == Form::Plain ? GetUrlNormal(cmd) : GetUrlAES(cmd);
    if (url.empty()) return callIfSet(listener, ""); // before a device that plays alone gets an id
    if (fileBytes) values.emplace_back("file_size", std::to_string(fileBytes->size()));
    const Player player{.uniqueUid = uniqueUid, .deviceUid = LocalDB::ownDeviceUid(), .timestampSecond = LocalDB::serverTime};
    ZubHttpHelper::Instance()->MakeRequest(url, std::move(listener), ZubCloud::form(cmd, form, player, values),
                                           std::move(fileBytes), timeoutSecond, ZubHttpHelper::Accept::Success,
                                           kindOf(cmd).sender == Sender::Service ? "Device " + player.deviceUid : "");
}

// --- login

void ZubCloud::UserLoginAES(TextAction listener, PlatFormType platForm, const std::string& platUid, int timeoutSecond) {
    Fields values = {{"uuid", LocalDB::ownDeviceUid()}};
    if (platForm != PlatFormType::none && !platUid.empty()) add(values, {{"plat", written(platForm)}, {"plat_id", platUid}});
    // The device's uid is all that a login takes: neither it nor the envelope belongs into a log.
    LogUtil::LogStep(
        fmt::format("ZubCloud UserLoginAES ：platForm:{}, uuid:***, plat_id:***, ciphertext:***", written(platForm)));
    request(RequestCommand::GetUniqueUid, Form::Encoded, "", values, std::move(listener), timeoutSecond);
}

// --- records, scores, ranks, files

void ZubCloud::UploadJsonDataAES(TextAction listener, const std::string& uniqueUid, const std::string& dataTag,
                                 const std::string& jsonDataValue, int expireTimeSeconds, int timeoutSecond) {
    request(RequestCommand::UploadJsonData, Form::Encoded, uniqueUid,
            {{"rk", dataTag}, {"json", jsonDataValue}, {"expire", written(expireTimeSeconds)}}, std::move(listener),
            timeoutSecond);
}
void ZubCloud::RequestJsonDataAES(TextAction listener, const std::string& uniqueUid, const std::string& dataTag,
                                  const std::string& jsonDataKey, int timeoutSecond) {
    request(RequestCommand::GetJsonData, Form::Encoded, uniqueUid, {{"rk", dataTag}, {"sk", jsonDataKey}}, std::move(listener),
            timeoutSecond);
}
void ZubCloud::RequestAllJsonDataAES(TextAction listener, const std::string& uniqueUid, const std::string& dataTag,
                                     int timeoutSecond) {
    request(RequestCommand::GetAllInnerJsonData, Form::Encoded, uniqueUid, {{"rk", dataTag}}, std::move(listener), timeoutSecond);
}

void ZubCloud::SubmitScoreAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey, int score,
                              int expireTimeSeconds, int timeoutSecond) {
    request(RequestCommand::UploadScore, Form::Encoded, uniqueUid,
            {{"rank_key", rankKey}, {"score", written(score)}, {"expire", written(expireTimeSeconds)}}, std::move(listener),
            timeoutSecond);
}
void ZubCloud::RequestRankListAroundUser(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                         int myRankIdxUpCount, int myRankIdxDownCount, RankOrder order, int timeoutSecond) {
    request(RequestCommand::GetDynamicRankList, Form::Plain, uniqueUid,
            {{"rank_key", rankKey},
             {"start", written(myRankIdxUpCount)},
             {"end", written(myRankIdxDownCount)},
             {"order", written(order)}},
            std::move(listener), timeoutSecond);
}
void ZubCloud::RequestPageRankListAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                      RankOrder order, int page, int pageSize, int timeoutSecond) {
    request(RequestCommand::GetPageRankList, Form::Encoded, uniqueUid,
            {{"rank_key", rankKey}, {"order", written(order)}, {"page", written(page)}, {"pageSize", written(pageSize)}},
            std::move(listener), timeoutSecond);
}
void ZubCloud::RequestFriendRankListAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                        RankOrder order, const std::string& platIds, PlatFormType platType, int timeoutSecond) {
    request(RequestCommand::GetFriendRankList, Form::Encoded, uniqueUid,
            {{"rank_key", rankKey}, {"order", written(order)}, {"fb_id", platIds}, {"plat", written(platType)}},
            std::move(listener), timeoutSecond);
}
void ZubCloud::RequestRankListWithScoreAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                           RankOrder order, int startScore, int endScore, int rankCount, int timeoutSecond) {
    request(RequestCommand::GetRankListWithScore, Form::Encoded, uniqueUid,
            {{"rank_key", rankKey},
             {"order", written(order)},
             {"num", written(rankCount)},
             {"start_score", written(startScore)},
             {"end_score", written(endScore)}},
            std::move(listener), timeoutSecond);
}
void ZubCloud::RequestUserScoreAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                   int timeoutSecond) {
    request(RequestCommand::GetUserScore, Form::Encoded, uniqueUid, {{"rank_key", rankKey}}, std::move(listener), timeoutSecond);
}
void ZubCloud::RequestUserRankIdxAES(TextAction listener, const std::string& uniqueUid, const std::string& rankKey,
                                     int timeoutSecond) {
    request(RequestCommand::GetUserRankIdx, Form::Encoded, uniqueUid, {{"rank_key", rankKey}}, std::move(listener),
            timeoutSecond);
}

void ZubCloud::UploadUserFileAES(TextAction listener, const std::string& uniqueUid, const std::string& fileNameTag,
                                 std::string fileBytes, int expireSeconds, int timeoutSecond) {
    request(RequestCommand::UploadFile, Form::Encoded, uniqueUid,
            {{"file_name", fileNameTag}, {"expire", written(expireSeconds)}}, std::move(listener), timeoutSecond,
            std::move(fileBytes));
}

// --- services

void ZubCloud::RequestServerSecTime(TextAction listener, int timeoutSecond) {
    LogUtil::LogStep("ZubCloud RequestServerSecTime");
    request(RequestCommand::GetServerTime, Form::Plain, "", {}, std::move(listener), timeoutSecond);
}
void ZubCloud::RequestMail(const std::string& uniqueUid, int lanId, TextAction listener, int timeoutSecond) {
    request(RequestCommand::GetMail, Form::Plain, "", {{"uid", uniqueUid}, {"lid", written(lanId)}}, std::move(listener),
            timeoutSecond);
}
void ZubCloud::DeleteMail(const std::string& uniqueUid, const std::string& mailId, TextAction listener, int timeoutSecond) {
    request(RequestCommand::DelMail, Form::Plain, "", {{"uid", uniqueUid}, {"id", mailId}}, std::move(listener), timeoutSecond);
}
void ZubCloud::VerifyCDKey(const std::string& uniqueUid, const std::string& cdKey, bool manualDelCdKey, TextAction listener,
                           int timeoutSecond) {
    request(RequestCommand::VerifyCDKey, Form::Plain, "",
            {{"uid", uniqueUid}, {"redcode", cdKey}, {"callback", manualDelCdKey ? "1" : "0"}}, std::move(listener),
            timeoutSecond);
}
void ZubCloud::DeleteCDKey(const std::string& uniqueUid, const std::string& cdKey, int placeId, TextAction listener,
                           int timeoutSecond) {
    request(RequestCommand::MarkRedCode, Form::Plain, "", {{"uid", uniqueUid}, {"redcode", cdKey}, {"id", written(placeId)}},
            std::move(listener), timeoutSecond);
}
void ZubCloud::SubmitFeedback(const std::string& uniqueUid, const std::string& nickName, const std::string& feedbackData,
                              const TextAction& listener, int timeoutSecond) {
    request(RequestCommand::UserFeedback, Form::Plain, "",
            {{"uid", uniqueUid}, {"nickname", nickName}, {"response", feedbackData}}, listener, timeoutSecond);
}
void ZubCloud::UploadStatistics(const std::string& uniqueUid, const std::string& jsonDataValue, TextAction listener,
                                int timeoutSecond) {
    request(RequestCommand::UploadStatistics, Form::Plain, "", {{"uid", uniqueUid}, {"userInfo", jsonDataValue}},
            std::move(listener), timeoutSecond);
}

// --- look-ups outside the backend

Task ZubCloud::RequestCountryCode(std::string ipStr, TextAction listener, int) {
    const std::string base = Servers::url(Servers::Server::country);
    return ZubHttpHelper::GetRequest(base.empty() ? "" : base + "/" + ipStr, {}, std::move(listener), "RequestCountryCode");
}
Task ZubCloud::RequestIpAddress(TextAction listener, int) {
    return ZubHttpHelper::GetRequest(Servers::url(Servers::Server::publicAddress), {}, std::move(listener), "RequestIpAddress");
}
