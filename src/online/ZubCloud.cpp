#include "online/ZubCloud.h"

#include <algorithm>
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

// --- values

std::string appId() { return VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID); }
std::string appVersion() { return VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE); }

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

std::string urlOf(std::string_view path) {
    const std::string base = Servers::url(Servers::Server::backend);
    return base.empty() ? "" : base + std::string(path);
}

std::string written(int number) { return std::to_string(number); }
template <typename E>
requires std::is_enum_v<E> std::string written(E member) { return std::string(nameOf(member)); }
std::string written(ZubCloud::RankOrder order) { return std::to_string(static_cast<int>(order)); }

} // namespace

std::string ZubCloud::GetUrlNormal(RequestCommand cmd) { return urlOf(wire::kindOf(cmd).plain); }
std::string ZubCloud::GetUrlAES(RequestCommand cmd) { return urlOf(wire::kindOf(cmd).encoded); }

Fields ZubCloud::form(RequestCommand cmd, Form form, const Player& player, const Fields& values) {
    Fields all;
    for (const auto& [name, value] : values)
        if (const auto sent = bounded(cmd, form, name, value)) all.emplace_back(name, *sent);
    add(all, {{"app_id", appId()}, {"appid", appId()}, {"version", appVersion()}, {"debug", "test"}});
    add(all, {{"user_id", player.uniqueUid}, {"uuid", player.deviceUid}, {"stamp", std::to_string(player.timestampSecond)}});
    all.emplace_back("token", wire::token(all, appId(), Servers::tokenWord()));
    if (player.apiVersion != 1) all.emplace_back("v_api", std::to_string(player.apiVersion));

    const wire::Kind& kind = wire::kindOf(cmd);
    Fields fields = wire::arrange(wire::orderOf(kind, form, all), all);
    if (form == Form::Plain) return fields;
    all.emplace_back("ciphertext", envelope(fields));
    return wire::arrange(wire::orderAroundEnvelope(kind), all);
}

void ZubCloud::request(RequestCommand cmd, Form form, const std::string& uniqueUid, Fields values, TextAction listener,
                       int timeoutSecond, std::optional<std::string> fileBytes) {
    const std::string url = form == Form::Plain ? GetUrlNormal(cmd) : GetUrlAES(cmd);
    if (url.empty()) return callIfSet(listener, ""); // before a device that plays alone gets an id
    if (fileBytes) values.emplace_back("file_size", std::to_string(fileBytes->size()));
    const Player player{.uniqueUid = uniqueUid, .deviceUid = LocalDB::ownDeviceUid(), .timestampSecond = LocalDB::serverTime};
    ZubHttpHelper::Instance()->MakeRequest(url, std::move(listener), ZubCloud::form(cmd, form, player, values),
                                           std::move(fileBytes), timeoutSecond, ZubHttpHelper::Accept::Success,
                                           wire::kindOf(cmd).sender == wire::Sender::Service ? "Device " + player.deviceUid : "");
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
