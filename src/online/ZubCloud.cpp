/*
 * Turns backend operations into web requests and hands the text of the answer to a listener. A
 * public method names the command, the form and the user in an Errand and lists its values as
 * Arguments in the order of the wire table's slots. send picks the address for the form, formOf
 * adds the general fields and the token and lets the table choose what travels, and ZubHttpHelper
 * makes the request. Methods ending in AES wrap the chosen fields in an encoded envelope; the
 * others send them as they are. The lookups of the country and the public address take a path of
 * their own, a coroutine without fields or token.
 */
#include "online/ZubCloud.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <string_view>
#include <vector>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/helpers/LogUtil.h"
#include "core/services/PimCloudNew.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "core/services/ZubHttpHelper.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Json.h"

namespace {

using Command = ZubCloud::RequestCommand;
using wire::Fields;
using wire::Form;

// What an operation has for one of its kind's fields, as it travels. A score list brings its own names.
struct Argument {
    // The constructors convert implicitly, so that a call can list strings, numbers, enums and a
    // score list side by side in braces. An order travels as its number, a rank type or a platform
    // as its name.
    Argument(std::string value) : text(std::move(value)) {}
    Argument(int number) : text(std::to_string(number)) {}
    Argument(ZubCloud::RankOrder order) : Argument(static_cast<int>(order)) {}
    Argument(ZubCloud::RankType type) : text(nameOf(type)) {}
    Argument(ZubCloud::PlatFormType platform) : text(nameOf(platform)) {}
    // A score list fills list and leaves text empty. Which of the two is read depends on the
    // slot's name, not on the argument, so a score list has to stand at a LIST slot.
    Argument(const ZubCloud::RankList& rankList) : list(rankList.fields) {}
    std::string text;
    Fields list;
};
using Arguments = std::vector<Argument>; // in the order of the table's fields, but for "appid" and "version"

// What send needs besides the values. The members are filled by position, so their order matters:
// {Command::GetServerTime} alone gives a plain request without a user or a file.
struct Errand {
    Command cmd;
    Form form = Form::Plain;
    std::string uniqueUid = {}; // whom a signed request is about
    std::optional<std::string> fileBytes = {};
};

// What the backend would refuse is brought within its bounds; none: the field is left out.
std::optional<std::string> bounded(Command cmd, Form form, std::string_view name, const std::string& value) {
    // A value that cannot be read as a number falls to the lower bound.
    auto within = [&](int least, int most) {
        return std::to_string(std::clamp(text::parseInt(value).value_or(least), least, most));
    };
    constexpr int any = std::numeric_limits<int>::max();
    // An expiry that is 0, negative or unreadable is left out, except for a file upload, which
    // sends it as it is.
    if (name == "expire" && cmd != Command::UploadFile && text::parseInt(value).value_or(0) <= 0) return std::nullopt;
    // 0 goes out as 1 and 5000 as 1000, while exactly 100 is left out.
    if (name == "num") return value == "100" ? std::nullopt : std::optional(within(1, 1000)); // 100 goes without saying
    if (name == "page") return within(1, any);
    // Only the upper end cuts anything here: a plain request for 80 goes out as 50, an encoded one
    // keeps its 80.
    if (name == "pageSize" && form == Form::Plain) return within(std::numeric_limits<int>::min(), 50);
    // A limit below 1 or an unreadable one becomes 1000.
    if (name == "max_len" && text::parseInt(value).value_or(0) < 1) return "1000";
    return value;
}

// The two lists must be different objects, since a vector's own range may not be inserted into
// itself.
void add(Fields& fields, const Fields& more) { fields.insert(fields.end(), more.begin(), more.end()); }

// "+", "/" and "=" mean something else in a form.
std::string envelope(const Fields& fields) {
    // The JSON keeps the order of the fields. A name that occurs twice keeps its first place and
    // takes its last value.
    Json object = Json::object();
    for (const auto& [name, value] : fields) object[name] = value;
    std::string text = VornSdk::EncodeParams(json::write(object));
    // An encoded text "ab+c/d==" leaves here as "ab-c_d".
    std::erase(text, '=');
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

// An empty base means that there is no backend to ask. The result stays empty to tell send so; a
// bare path would pass its test for an address.
std::string urlOf(std::string_view path) {
    const std::string base = ZubCloud::ServerUrl();
    return base.empty() ? "" : base + std::string(path);
}

// Pairs the arguments with the slots of the command's kind, one after another. The slots for appid
// and version use up no argument, as formOf fills them. When the arguments run out, the remaining
// slots are skipped, so values at the end may be omitted.
Fields named(const Errand& errand, const Arguments& arguments) {
    Fields fields;
    auto next = arguments.begin();
    for (const wire::Slot& slot : wire::ownSlots(wire::kindOf(errand.cmd))) {
        if (slot.name == "appid" || slot.name == "version" || next == arguments.end()) continue;
        // The step forward comes before the value is judged: one that bounded leaves out still
        // uses up its slot, and the next value does not slip into its place.
        const Argument& argument = *next++;
        // This slot is a placeholder: the one or three fields of the score list go in under their
        // own names.
        if (slot.name == "LIST")
            add(fields, argument.list);
        else if (const auto sent = bounded(errand.cmd, errand.form, slot.name, argument.text))
            fields.emplace_back(slot.name, *sent);
    }
    return fields;
}

// Of all that any request may tell, the table picks what this one does.
Fields formOf(const Errand& errand, const Arguments& arguments) {
    const std::string& appId = ZubCloud::GetAppid();
    Fields all = named(errand, arguments);
    add(all, {{"app_id", appId},
              {"appid", appId},
              {"version", VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE)},
              {"debug", "test"}});
    add(all, {{"user_id", errand.uniqueUid}, {"uuid", ZubCloud::GetDeviceUid()}, {"stamp", std::to_string(LocalDB::serverTime)}});
    // The token is computed from the fields gathered so far, so anything it has to cover must be
    // added above this line. v_api comes after it and is not among them.
    all.emplace_back("token", wire::token(all, appId, Servers::tokenWord()));
    if (const int api = ZubCloud::Instance().apiVersion; api != 1) all.emplace_back("v_api", std::to_string(api));

    const wire::Kind& kind = wire::kindOf(errand.cmd);
    Fields fields = wire::arrange(wire::orderOf(kind, errand.form, all), all);
    if (errand.form == Form::Plain) return fields;
    // The fields chosen so far become the envelope, which joins the full list; the second
    // arrangement then picks from that list what travels around it.
    all.emplace_back("ciphertext", envelope(fields));
    return wire::arrange(wire::orderAroundEnvelope(kind), all);
}

// Without an address the listener gets an empty text at once, inside this call, and no request is
// made. Callers must be ready for an answer before send returns.
void send(const Errand& errand, const Arguments& arguments, const TextAction& listener, int timeoutSecond) {
    const std::string url = errand.form == Form::Plain ? ZubCloud::GetUrlNormal(errand.cmd) : ZubCloud::GetUrlAES(errand.cmd);
    if (url.empty()) return callIfSet(listener, ""); // before a device that plays alone gets an id
    // Kinds whose sender is Service pass the device's uid along, behind the word "Device"; for the
    // others this text is empty.
    const bool needsProof = wire::kindOf(errand.cmd).sender == wire::Sender::Service;
    ZubHttpHelper::Instance()->MakeRequest(url, listener, formOf(errand, arguments), errand.fileBytes, timeoutSecond,
                                           ZubHttpHelper::Accept::Success,
                                           needsProof ? "Device " + ZubCloud::GetDeviceUid() : "");
}

// A platform without a uid, or a uid without a platform, counts as no platform. Then the device's
// uid is the single value, and named skips the slots after it.
Arguments loginValues(ZubCloud::PlatFormType platform, const std::string& platUid) {
    if (platform == ZubCloud::PlatFormType::none || platUid.empty()) return {ZubCloud::GetDeviceUid()};
    return {ZubCloud::GetDeviceUid(), platform, platUid};
}

// A stated size below 100 is replaced by the number of bytes: 0 with 2048 bytes gives 2048, while
// 5000 is told as it is.
int sizeToTell(const std::string& fileBytes, int fileSize) {
    return fileSize < 100 ? static_cast<int>(fileBytes.size()) : fileSize;
}

// The parameters are values because the coroutine keeps them in its own frame; references to the
// caller's strings could be gone when the answer arrives. Unlike send, this calls the listener
// only with a good answer: an empty address ends it silently, and a failure is just logged.
Task lookUp(std::string url, std::string name, TextAction listener) {
    if (url.empty()) co_return;
    WebRequest request;
    co_await ZubHttpHelper::lookUp(std::move(url), request);
    if (request.ok())
        callIfSet(listener, request.body());
    else
        Log::error(name + " error:::\n" + request.error());
}

} // namespace

// A list is named either by its key alone, which makes one field, or by tag, type and date
// together, which make three.
ZubCloud::RankList::RankList(const std::string& rankKey) : fields{{"rank_key", rankKey}} {}
ZubCloud::RankList::RankList(const std::string& rankTag, RankType rankType, const std::string& date)
    : fields{{"rank_tag", rankTag}, {"rank_type", std::string(nameOf(rankType))}, {"date", date}} {}

// Nothing is stored here: Servers is asked for the address with each request.
std::string ZubCloud::ServerUrl() { return Servers::url(Servers::Server::backend); }
// The table has a path for each form of a command. send decides between this one and the encoded
// one below, and the fields must be built for the same form.
std::string ZubCloud::GetUrlNormal(RequestCommand cmd) { return urlOf(wire::kindOf(cmd).plain); }
std::string ZubCloud::GetUrlAES(RequestCommand cmd) { return urlOf(wire::kindOf(cmd).encoded); }

const std::string& ZubCloud::GetAppid() { return PimCloudNew::GetAppid(); }
const std::string& ZubCloud::GetDeviceUid() { return LocalDB::ownDeviceUid(); }

// --- login

void ZubCloud::UserLoginAES(const TextAction& listener, PlatFormType platForm, const std::string& platUid, int timeoutSecond) {
    // The device's uid is all that a login takes: neither it nor the envelope belongs into a log.
    LogUtil::LogStep(
        fmt::format("ZubCloud UserLoginAES ：platForm:{}, platUid:***, apiVersion:{}, *** => ***", nameOf(platForm), apiVersion));
    // The lambda holds a copy of the listener, since the reference may be gone when the answer
    // comes. The log gets a shortened answer, the listener the whole one.
    auto take = [listener](const std::string& answer) {
        LogUtil::LogStep("ZubCloud UserLoginAES complete：" + answer.substr(0, ZubHttpHelper::longestLogged));
        callIfSet(listener, answer);
    };
    // The errand names no user, as the request itself asks for the user's uid.
    send({Command::GetUniqueUid, Form::Encoded}, loginValues(platForm, platUid), take, timeoutSecond);
}

// --- records, scores, ranks, files

void ZubCloud::UploadJsonDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                 const std::string& jsonDataValue, int expireTimeSeconds, int timeoutSecond) {
    // Tag, value and expiry stand in the order of the table's slots. Tag and value are both
    // strings, so a swap would compile and send each under the other's name.
    send({Command::UploadJsonData, Form::Encoded, uniqueUid}, {dataTag, jsonDataValue, expireTimeSeconds}, listener,
         timeoutSecond);
}
void ZubCloud::RequestJsonDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                  const std::string& jsonDataKey, int timeoutSecond) {
    // The key follows the tag, again two strings whose order only the table fixes.
    send({Command::GetJsonData, Form::Encoded, uniqueUid}, {dataTag, jsonDataKey}, listener, timeoutSecond);
}
void ZubCloud::RequestAllJsonDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                     int timeoutSecond) {
    // The user is not among the arguments: formOf takes the uid from the errand and adds it as
    // user_id.
    send({Command::GetAllInnerJsonData, Form::Encoded, uniqueUid}, {dataTag}, listener, timeoutSecond);
}

void ZubCloud::SubmitScoreAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                              int expireTimeSeconds, int timeoutSecond) {
    // The list is one argument even where it spreads into three fields, so the score is the second
    // value in either case.
    send({Command::UploadScore, Form::Encoded, uniqueUid}, {list, score, expireTimeSeconds}, listener, timeoutSecond);
}
void ZubCloud::RequestRankListAroundUser(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                         int myRankIdxUpCount, int myRankIdxDownCount, RankOrder order, int timeoutSecond) {
    // The counts up and down come before the order here, whereas the other rank lists put the
    // order right behind the list. This request uses the plain form.
    send({Command::GetDynamicRankList, Form::Plain, uniqueUid}, {list, myRankIdxUpCount, myRankIdxDownCount, order}, listener,
         timeoutSecond);
}
void ZubCloud::RequestPageRankListAES(const TextAction& listener, const std::string& uniqueUid, const std::string& rankKey,
                                      RankOrder order, int page, int pageSize, int timeoutSecond) {
    // The key is wrapped in a RankList because a bare string would add nothing at a LIST slot. A
    // page below 1 is raised to 1, but pageSize goes out as given, since its limit holds for the
    // plain form.
    send({Command::GetPageRankList, Form::Encoded, uniqueUid}, {RankList(rankKey), order, page, pageSize}, listener,
         timeoutSecond);
}
void ZubCloud::RequestFriendRankListAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                        RankOrder order, const std::string& platIds, PlatFormType platType, int timeoutSecond) {
    // The platform goes out by name and the order as a number; Argument's constructors make that
    // choice from the types.
    send({Command::GetFriendRankList, Form::Encoded, uniqueUid}, {list, order, platIds, platType}, listener, timeoutSecond);
}
void ZubCloud::RequestRankListWithScoreAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                           RankOrder order, int startScore, int endScore, int rankCount, int timeoutSecond) {
    // The count goes before the scores, though the signature has it last: scores from 10 to 90
    // with a count of 50 are listed as 50, 10, 90. All three are numbers, so the compiler would
    // not notice a mix-up.
    send({Command::GetRankListWithScore, Form::Encoded, uniqueUid}, {list, order, rankCount, startScore, endScore}, listener,
         timeoutSecond);
}
void ZubCloud::RequestUserScoreAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                   int timeoutSecond) {
    send({Command::GetUserScore, Form::Encoded, uniqueUid}, {list}, listener, timeoutSecond);
}
void ZubCloud::RequestUserRankIdxAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                     int timeoutSecond) {
    // The values are those of the score request above; the command alone tells the two apart.
    send({Command::GetUserRankIdx, Form::Encoded, uniqueUid}, {list}, listener, timeoutSecond);
}

void ZubCloud::UploadUserFileAES(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                                 const std::string& fileBytes, int expireSeconds, int timeoutSecond, int fileSize) {
    // The bytes travel beside the fields, so they belong to the errand and not to the arguments.
    // The expiry goes out even when it is 0.
    send({Command::UploadFile, Form::Encoded, uniqueUid, fileBytes},
         {fileNameTag, expireSeconds, sizeToTell(fileBytes, fileSize)}, listener, timeoutSecond);
}

// --- services

void ZubCloud::RequestServerSecTime(const TextAction& listener, int timeoutSecond) {
    LogUtil::LogStep("ZubCloud RequestServerSecTime");
    // The errand's defaults make this a plain request without a user. StoreServer::takeServerTime
    // expects the answer to be a bare number.
    send({Command::GetServerTime}, {}, listener, timeoutSecond);
}
void ZubCloud::RequestMail(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond) {
    // The uid is passed as an argument here, not in the errand: it fills a slot of the table, and
    // the general user_id stays empty.
    send({Command::GetMail}, {uniqueUid, lanId}, listener, timeoutSecond);
}
void ZubCloud::DeleteMail(const std::string& uniqueUid, const std::string& mailId, const TextAction& listener,
                          int timeoutSecond) {
    // The layout is that of RequestMail, with the mail's id in second place.
    send({Command::DelMail}, {uniqueUid, mailId}, listener, timeoutSecond);
}
void ZubCloud::VerifyCDKey(const std::string& uniqueUid, const std::string& cdKey, bool manualDelCdKey,
                           const TextAction& listener, int timeoutSecond) {
    // The flag goes out as the text "1" or "0".
    send({Command::VerifyCDKey}, {uniqueUid, cdKey, manualDelCdKey ? 1 : 0}, listener, timeoutSecond);
}
void ZubCloud::DeleteCDKey(const std::string& uniqueUid, const std::string& cdKey, int placeId, const TextAction& listener,
                           int timeoutSecond) {
    // The command behind this method is MarkRedCode, so that is the name to look for in the table.
    send({Command::MarkRedCode}, {uniqueUid, cdKey, placeId}, listener, timeoutSecond);
}
void ZubCloud::SubmitFeedback(const std::string& uniqueUid, const std::string& nickName, const std::string& feedbackData,
                              const TextAction& listener, int timeoutSecond) {
    send({Command::UserFeedback}, {uniqueUid, nickName, feedbackData}, listener, timeoutSecond);
}

Task ZubCloud::RequestCountryCode(std::string ipStr, TextAction listener, int) {
    // The address is built during the call, as this is no coroutine itself. The Task goes to the
    // caller, which has to run it, as StoreServer::checkCountryCode does.
    return lookUp(Servers::countryUrl(ipStr), "RequestCountryCode", std::move(listener));
}

// Spare: nothing in the game calls these.

void ZubCloud::SaveDeviceCloudUid(const std::string& deviceUid) { LocalDB::updateDeviceCloudUid(deviceUid); }

void ZubCloud::UserLogin(const TextAction& listener, PlatFormType platForm, const std::string& platUid, int timeoutSecond) {
    // Sends the values of the encoded login in the plain form, without its log lines.
    send({Command::GetUniqueUid, Form::Plain}, loginValues(platForm, platUid), listener, timeoutSecond);
}
void ZubCloud::UploadStringData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                const std::string& stringData, int expireTimeSeconds, int timeoutSecond) {
    // A text has its own command but the layout of UploadJsonData: tag, value, expiry.
    send({Command::UploadStringData, Form::Plain, uniqueUid}, {dataTag, stringData, expireTimeSeconds}, listener, timeoutSecond);
}
void ZubCloud::UploadStringDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                   const std::string& stringData, int expireTimeSeconds, int timeoutSecond) {
    // Differs from the plain variant only in the form, which switches the address and adds the
    // envelope.
    send({Command::UploadStringData, Form::Encoded, uniqueUid}, {dataTag, stringData, expireTimeSeconds}, listener,
         timeoutSecond);
}
void ZubCloud::UploadJsonData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                              const std::string& jsonDataValue, int expireTimeSeconds, int timeoutSecond) {
    send({Command::UploadJsonData, Form::Plain, uniqueUid}, {dataTag, jsonDataValue, expireTimeSeconds}, listener, timeoutSecond);
}
void ZubCloud::RequestStringData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                 int timeoutSecond) {
    // The tag is enough here, where RequestJsonData gives a key as well.
    send({Command::GetStringData, Form::Plain, uniqueUid}, {dataTag}, listener, timeoutSecond);
}
void ZubCloud::RequestStringDataAES(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                    int timeoutSecond) {
    send({Command::GetStringData, Form::Encoded, uniqueUid}, {dataTag}, listener, timeoutSecond);
}
void ZubCloud::RequestJsonData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                               const std::string& jsonDataKey, int timeoutSecond) {
    send({Command::GetJsonData, Form::Plain, uniqueUid}, {dataTag, jsonDataKey}, listener, timeoutSecond);
}
void ZubCloud::RequestAllJsonData(const TextAction& listener, const std::string& uniqueUid, const std::string& dataTag,
                                  int timeoutSecond) {
    send({Command::GetAllInnerJsonData, Form::Plain, uniqueUid}, {dataTag}, listener, timeoutSecond);
}
void ZubCloud::SubmitScore(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                           int expireTimeSeconds, int timeoutSecond) {
    // An expiry of 0 or less is left out, as in the encoded variant.
    send({Command::UploadScore, Form::Plain, uniqueUid}, {list, score, expireTimeSeconds}, listener, timeoutSecond);
}
void ZubCloud::SubmitScoreLimitCount(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                                     int maxCount, int timeoutSecond) {
    // The third value is maxCount, where SubmitScore has its expiry, so the arguments of the two
    // commands are not interchangeable.
    send({Command::UploadScoreLimitCount, Form::Plain, uniqueUid}, {list, score, maxCount}, listener, timeoutSecond);
}
void ZubCloud::SubmitScoreLimitCountAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int score,
                                        int maxCount, int timeoutSecond) {
    send({Command::UploadScoreLimitCount, Form::Encoded, uniqueUid}, {list, score, maxCount}, listener, timeoutSecond);
}
void ZubCloud::DeleteRankUser(const TextAction& listener, const std::string& uniqueUid, const RankList& list, int timeoutSecond) {
    // The list says where to delete, the errand's uid says whom.
    send({Command::DeleteRankUserData, Form::Plain, uniqueUid}, {list}, listener, timeoutSecond);
}
void ZubCloud::DeleteRankUserAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                 int timeoutSecond) {
    send({Command::DeleteRankUserData, Form::Encoded, uniqueUid}, {list}, listener, timeoutSecond);
}
void ZubCloud::RequestRankListAroundUserAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                            int myRankIdxUpCount, int myRankIdxDownCount, RankOrder order, int timeoutSecond) {
    // Keeps the order of the plain variant: up, down, then the rank order.
    send({Command::GetDynamicRankList, Form::Encoded, uniqueUid}, {list, myRankIdxUpCount, myRankIdxDownCount, order}, listener,
         timeoutSecond);
}
void ZubCloud::RequestRankList(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                               int rankCount, int timeoutSecond) {
    // The count is the last value here; RequestRankListWithScore adds the two scores behind it.
    send({Command::GetRankList, Form::Plain, uniqueUid}, {list, order, rankCount}, listener, timeoutSecond);
}
void ZubCloud::RequestRankListAES(const TextAction& listener, const std::string& uniqueUid, const RankList& list, RankOrder order,
                                  int rankCount, int timeoutSecond) {
    send({Command::GetRankList, Form::Encoded, uniqueUid}, {list, order, rankCount}, listener, timeoutSecond);
}
void ZubCloud::RequestPageRankList(const TextAction& listener, const std::string& uniqueUid, const std::string& rankKey,
                                   RankOrder order, int page, int pageSize, int timeoutSecond) {
    // The limit on pageSize applies in this form: 80 goes out as 50, and page 0 as page 1.
    send({Command::GetPageRankList, Form::Plain, uniqueUid}, {RankList(rankKey), order, page, pageSize}, listener, timeoutSecond);
}
void ZubCloud::RequestFriendRankList(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                     RankOrder order, const std::string& platIds, PlatFormType platType, int timeoutSecond) {
    send({Command::GetFriendRankList, Form::Plain, uniqueUid}, {list, order, platIds, platType}, listener, timeoutSecond);
}
void ZubCloud::RequestRankListWithScore(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                        RankOrder order, int startScore, int endScore, int rankCount, int timeoutSecond) {
    // As in the encoded variant, the count goes before the scores.
    send({Command::GetRankListWithScore, Form::Plain, uniqueUid}, {list, order, rankCount, startScore, endScore}, listener,
         timeoutSecond);
}
void ZubCloud::RequestUserScore(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                int timeoutSecond) {
    send({Command::GetUserScore, Form::Plain, uniqueUid}, {list}, listener, timeoutSecond);
}
void ZubCloud::RequestUserRankIdx(const TextAction& listener, const std::string& uniqueUid, const RankList& list,
                                  int timeoutSecond) {
    send({Command::GetUserRankIdx, Form::Plain, uniqueUid}, {list}, listener, timeoutSecond);
}
void ZubCloud::RequestUserFileUrl(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                                  int timeoutSecond) {
    // Asks by the fileNameTag that UploadUserFile sends, together with the errand's user.
    send({Command::GetFileUrl, Form::Plain, uniqueUid}, {fileNameTag}, listener, timeoutSecond);
}
void ZubCloud::RequestUserFileUrlAES(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                                     int timeoutSecond) {
    send({Command::GetFileUrl, Form::Encoded, uniqueUid}, {fileNameTag}, listener, timeoutSecond);
}
void ZubCloud::UploadUserFile(const TextAction& listener, const std::string& uniqueUid, const std::string& fileNameTag,
                              const std::string& fileBytes, int expireSeconds, int timeoutSecond, int fileSize) {
    // The errand takes a copy of the bytes, while the size is counted from the caller's string.
    send({Command::UploadFile, Form::Plain, uniqueUid, fileBytes}, {fileNameTag, expireSeconds, sizeToTell(fileBytes, fileSize)},
         listener, timeoutSecond);
}
void ZubCloud::RequestCDNFileSizeAES(const TextAction& listener, const std::string& fileUrl, int timeoutSecond) {
    // No user is named: the file's address is the single value.
    send({Command::GetFileSize, Form::Encoded}, {fileUrl}, listener, timeoutSecond);
}

void ZubCloud::UploadStatistics(const std::string& uniqueUid, const std::string& jsonDataValue, const TextAction& listener,
                                int timeoutSecond) {
    // The JSON goes out as plain text and is not parsed here, so the caller answers for its form.
    send({Command::UploadStatistics}, {uniqueUid, jsonDataValue}, listener, timeoutSecond);
}
void ZubCloud::RequestMultiLangMail(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond) {
    // Takes the values of RequestMail under another command, the language as its number.
    send({Command::GetMultiLangMail}, {uniqueUid, lanId}, listener, timeoutSecond);
}
void ZubCloud::DeleteMultiLangMail(const std::string& uniqueUid, const std::string& mailId, const TextAction& listener,
                                   int timeoutSecond) {
    send({Command::DelMultiLangMail}, {uniqueUid, mailId}, listener, timeoutSecond);
}
void ZubCloud::RequestNotice(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond) {
    send({Command::GetNotice}, {uniqueUid, lanId}, listener, timeoutSecond);
}
void ZubCloud::RequestActivity(const std::string&, int lanId, const TextAction& listener, int timeoutSecond) {
    // The uid in the signature is not sent: lanId is the first argument and fills the first open
    // slot. RequestMultiLangActivity sends both.
    send({Command::GetActivity}, {lanId}, listener, timeoutSecond);
}
void ZubCloud::RequestMultiLangActivity(const std::string& uniqueUid, int lanId, const TextAction& listener, int timeoutSecond) {
    send({Command::GetMultiLangActivity}, {uniqueUid, lanId}, listener, timeoutSecond);
}
void ZubCloud::RequestRankRewardInfo(const TextAction& listener, const std::string& rankTag, int langId, RankType rankType,
                                     int timeoutSecond) {
    // Tag and type are separate arguments here, with the language between them, and not a
    // RankList, so each fills a slot of its own.
    send({Command::GetRankRewardInfo}, {rankTag, langId, rankType}, listener, timeoutSecond);
}

Task ZubCloud::RequestIpAddress(TextAction listener, int) {
    // The address comes from Servers, not from the table, and no uid goes along.
    return lookUp(Servers::url(Servers::Server::publicAddress), "RequestIpAddress", std::move(listener));
}
