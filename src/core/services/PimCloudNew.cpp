/*
 * Turns requests to the statistics server and to the older leaderboard service into forms and
 * sends them. A public method names just its own values; post() then gets the address from GetUrl
 * and the finished form from GetUrlDic, and hands both to PimHttpHelper with the listener. The
 * path, the server and the fields of a command come from the wire tables, so a command has to
 * stand there too. The look-ups of country and public address go another way: a coroutine that
 * sends no form.
 */
#include "core/services/PimCloudNew.h"

#include "core/services/PimHttpHelper.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "core/store/StorePlayer.h"
#include "engine/Log.h"
#include "engine/io/Json.h"

namespace {

// The two enums run in step, counted from OlderRegister: Register becomes OlderRegister itself,
// and TrackEvent, eleven places further, the command eleven places after it. A command put into
// one list must go to the same place in the other.
constexpr wire::Command onTheWire(PimCloudNew::RequestCommand cmd) {
    return static_cast<wire::Command>(static_cast<int>(wire::Command::OlderRegister) + static_cast<int>(cmd));
}
// Compares the last pair, so a command that is added to or dropped from just one list before it
// stops the build. Two that change places do not show here; their order has to be kept by hand.
static_assert(onTheWire(PimCloudNew::RequestCommand::TrackLevel_Failed_LevelScoreHighLow) == wire::Command::TrackLevelScore);

// Where there is no address the listener is called before this returns, so a caller must have its
// state ready before it posts.
void post(PimCloudNew::RequestCommand cmd, const wire::Fields& values, const TextAction& listener) {
    const std::string url = PimCloudNew::GetUrl(cmd);
    if (url.empty()) return callIfSet(listener, ""); // before a device that plays alone gets an id
    PimHttpHelper::Instance()->MakeRequest(url, listener, PimCloudNew::GetUrlDic(cmd, values));
}

} // namespace

std::string PimCloudNew::GetUrl(RequestCommand cmd) {
    const wire::Kind& kind = wire::kindOf(onTheWire(cmd));
    const std::string base = kind.sender == wire::Sender::Older ? LeaderBoardUrl() : Servers::url(Servers::Server::statistics);
    // Without this a bare path would be returned, and post(), which tests for "", would try to
    // send to it.
    if (base.empty()) return "";
    // Some paths want the app id in the address as well as in the form: one that ends in "?appid="
    // gets it appended, so with the id 12 it ends in "?appid=12".
    return base + std::string(kind.plain) + (kind.plain.ends_with("?appid=") ? GetAppid() : "");
}

wire::Fields PimCloudNew::GetUrlDic(RequestCommand cmd, wire::Fields values) {
    // Offered for whatever command it is, so callers need not know which of these it has; the
    // device's id goes in under both of its names. `values` is a copy, and the caller's list stays
    // as it was.
    values.insert(values.end(), {{"appid", GetAppid()},
                                 {"uid", GetUid()},
                                 {"uuid", GetUid()},
                                 {"version", VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE)}});
    return wire::arrange(wire::ownSlots(wire::kindOf(onTheWire(cmd))), values);
}

std::string PimCloudNew::LeaderBoardUrl() {
    // GetConfig says "0" both without settings and for an address that they leave out. Both become
    // "" here, which GetUrl passes on and post() answers at once.
    const std::string url = VornSdk::GetConfig(VornSdk::CONFIG_KEY_LEADER_BOARD_URL);
    return url == "0" ? "" : url; // what they say of a value that they don't have
}

const std::string& PimCloudNew::GetAppid() {
    static std::string appid;
    // The first call has to come after VornSdk::Init. Before it GetConfig says "0", which is not
    // empty and so would be kept for the rest of the run.
    if (appid.empty()) appid = VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID);
    return appid;
}
const std::string& PimCloudNew::GetUid() { return StorePlayer::ownDeviceUid(); }

// Here `pubchase` stands before `num_count`, in AnalyticsState::TrackEvent_Pim after it. Both are
// int, so the compiler does not notice when they are swapped.
void PimCloudNew::TrackEvent(const std::string& event1, const std::string& event2, const std::string& event3, int pubchase,
                             int num_count, const TextAction& listener) {
    post(RequestCommand::TrackEvent,
         {{"event1", event1},
          {"event2", event2},
          {"event3", event3},
          {"pubchase", std::to_string(pubchase)},
          {"num_count", std::to_string(num_count)}},
         listener);
}
void PimCloudNew::TrackLevel_Start(const std::string& level_id, const std::string& level_name, const TextAction& listener) {
    post(RequestCommand::TrackLevel_Start, {{"level_id", level_id}, {"level_name", level_name}}, listener);
}
void PimCloudNew::TrackLevel_Success(const std::string& level_id, const TextAction& listener) {
    post(RequestCommand::TrackLevel_Success, {{"level_id", level_id}}, listener);
}
void PimCloudNew::TrackLevel_Failed(const std::string& level_id, const TextAction& listener) {
    post(RequestCommand::TrackLevel_Failed, {{"level_id", level_id}}, listener);
}
// The score type goes out as its bare number, with no check of its range.
void PimCloudNew::TrackLevel_Failed_LevelScoreHighLow(const std::string& level_id, int scoreType, const TextAction& listener) {
    post(RequestCommand::TrackLevel_Failed_LevelScoreHighLow, {{"level_id", level_id}, {"is_hign", std::to_string(scoreType)}},
         listener);
}

// Spare: nothing in the game calls these.

namespace {

std::string infoOfNick(const std::string& name) { return json::write(Json{{"nick", name}}); }

// Month goes before week and week before day: "", "12", "3" gives just the week 12. With all three
// empty the form names no period.
wire::Fields firstPeriod(const std::string& month, const std::string& week, const std::string& day) {
    for (const auto& period : wire::Fields{{"month", month}, {"week", week}, {"day", day}})
        if (!period.second.empty()) return {period};
    return {};
}

// Readers take the first entry for the player's own, so one without a rank stands in for a player who has none.
std::string withOwnEntry(const std::string& answer) {
    // An invalid text parses to null, which is no array, so it reaches the listener unchanged, as
    // does an empty list. Just the first entry is compared with the own id, since that is where
    // the own one is expected.
    Json list = json::parseForeign(answer);
    if (!list.is_array() || list.empty() || json::textOf(json::member(list[0], "u")) == PimCloudNew::GetUid()) return answer;
    list.insert(list.begin(),
                Json{{"r", -1}, {"u", PimCloudNew::GetUid()}, {"i", infoOfNick(StorePlayer::getDriverName())}, {"s", -1}});
    return json::write(list);
}

// Url and listener are taken by value because the coroutine goes on after its caller has returned;
// references could point at nothing by then.
Task askOutside(std::string url, TextAction listener) {
    WebRequest request;
    if (!url.empty()) {
        co_await ZubHttpHelper::lookUp(std::move(url), request);
        if (request.ok())
            Log::info("RequestCountryCode success:\n" + request.body().substr(0, ZubHttpHelper::longestLogged));
        else
            Log::error("RequestCountryCode error:\n" + request.error());
    }
    // Reached on success, on failure and with an empty url, so the listener is called once in each
    // case. It gets the whole body; just the log line is cut.
    callIfSet(listener, request.ok() ? request.body() : "");
}

} // namespace

void PimCloudNew::RegisterUser(const std::string& userName, const TextAction& listener) {
    UpdateUserInfo(infoOfNick(userName), listener);
}
void PimCloudNew::UpdateUserInfo(const std::string& infoStr, const TextAction& listener) {
    // A plain search of the text, not a parse. What RegisterUser passes always has the word, as
    // infoOfNick writes it as the key.
    if (infoStr.find("nick") == infoStr.npos) return callIfSet(listener, "");
    post(RequestCommand::Register, {{"info", infoStr}}, listener);
}
void PimCloudNew::SubmitScore(const std::string& rankTag, int score, const std::string& infoJsonStr, const std::string& month,
                              const std::string& week, const std::string& day, const TextAction& listener) {
    wire::Fields values = firstPeriod(month, week, day);
    values.insert(values.end(), {{"tag", rankTag}, {"score", std::to_string(score)}});
    if (!infoJsonStr.empty()) values.emplace_back("info", infoJsonStr);
    post(RequestCommand::PushScore, values, listener);
}
void PimCloudNew::RequestLeaderBoardsData(const std::string& rankTag, int startIdx, int endIdx, const std::string& month,
                                          const std::string& week, const std::string& day, const TextAction& listener) {
    wire::Fields values = firstPeriod(month, week, day);
    values.insert(values.end(), {{"tag", rankTag}, {"start", std::to_string(startIdx)}, {"end", std::to_string(endIdx)}});
    // The listener is copied into the lambda, which runs when the answer comes, after this method
    // has returned. A "" for no answer passes through withOwnEntry unchanged.
    post(RequestCommand::PullList, values, [listener](const std::string& answer) { callIfSet(listener, withOwnEntry(answer)); });
}
void PimCloudNew::RequestCloudName(const TextAction& listener) { post(RequestCommand::GetUserName, {}, listener); }
void PimCloudNew::RequestServerSecTime(const TextAction& listener) { post(RequestCommand::GetServerTime, {}, listener); }
void PimCloudNew::SubmitName(const std::string& name, const TextAction& listener) {
    post(RequestCommand::UpdateUserName, {{"nick", name}}, listener);
}
void PimCloudNew::VerifyCDKey(const std::string& cdkey, const TextAction& listener) {
    post(RequestCommand::VerifyCDKey, {{"redcode", cdkey}}, listener);
}
void PimCloudNew::RequestMail(int lanId, const TextAction& listener) {
    post(RequestCommand::GetMail, {{"lid", std::to_string(lanId)}}, listener);
}
void PimCloudNew::DeleteMail(const std::string& mailId, const TextAction& listener) {
    post(RequestCommand::DelMail, {{"id", mailId}}, listener);
}
void PimCloudNew::RequestNotice(int lanId, const TextAction& listener) {
    post(RequestCommand::GetNotice, {{"lid", std::to_string(lanId)}}, listener);
}
void PimCloudNew::RequestActivity(int lanId, const TextAction& listener) {
    post(RequestCommand::GetActivity, {{"lid", std::to_string(lanId)}}, listener);
}

Task PimCloudNew::RequestCountryCode(std::string ipStr, TextAction listener) {
    return askOutside(Servers::countryUrl(ipStr), std::move(listener));
}
Task PimCloudNew::RequestIpAddress(TextAction listener) {
    return askOutside(Servers::url(Servers::Server::publicAddress), std::move(listener));
}
