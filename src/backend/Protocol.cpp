#include "backend/Protocol.h"

#include <algorithm>
#include <charconv>

#include "engine/Hash.h"
#include "engine/Json.h"

namespace backend {
namespace {

// The fields of a request in their order. "?" marks one that may be missing, "LIST" names a score list by its key, or by tag,
// period and date.
struct Row {
    std::string_view plain, encoded; // paths; "" when there is no such form
    Kind kind;
    Form form;
    std::string_view fields;
};

constexpr Row kTable[] = {
    {"/User/myid", "/Gameuser/myid", Kind::Login, Form::Login, ""},
    {"/Appdata/commit", "/Gameappdata/commit", Kind::SetText, Form::Player, "rk rv expire?"},
    {"/Appdata/hcommit", "/Gameappdata/hcommit", Kind::SetFields, Form::Player, "rk json expire?"},
    {"/Appdata/get", "/Gameappdata/get", Kind::GetText, Form::Player, "rk"},
    {"/Appdata/hget", "/Gameappdata/hget", Kind::GetField, Form::Player, "rk sk"},
    {"/Appdata/hgetall", "/Gameappdata/hgetall", Kind::GetFields, Form::Player, "rk"},
    {"/Appdata/setRankList", "/Gameappdata/setRankList", Kind::SetScore, Form::Player, "LIST score expire?"},
    {"/Appdata/getRankRange", "/Gameappdata/getRankRange", Kind::RanksAround, Form::Player, "LIST start end order"},
    {"/Appdata/getRankList", "/Gameappdata/getRankList", Kind::Ranks, Form::Player, "LIST order num?"},
    {"/Appdata/getRankPageData", "/Gameappdata/getRankPageData", Kind::RankPage, Form::Player, "LIST order page pageSize"},
    {"/Appdata/getScore", "/Gameappdata/getScore", Kind::Score, Form::Player, "LIST"},
    {"/Appdata/getLevel", "/Gameappdata/getLevel", Kind::Place, Form::Player, "LIST"},
    {"/Upload", "/Upload/file", Kind::Upload, Form::Player, "file_name expire"},
    {"/Upload/getFile", "/Upload/getGameFile", Kind::FileUrl, Form::Player, "file_name"},
    {"/Appdata/getFriendsRank", "/Gameappdata/getFriendsRank", Kind::FriendRanks, Form::Player, "LIST order fb_id plat"},
    {"/Appdata/setFixedLenRank", "/Gameappdata/setFixedLenRank", Kind::SetScoreOfFew, Form::Player, "LIST score max_len"},
    {"/Appdata/deleteRankUser", "/Gameappdata/deleteRankUser", Kind::LeaveRanks, Form::Player, "LIST"},
    {"/Appdata/getRankList_withScore", "/Gameappdata/getRankList_withScore", Kind::RanksWithScore, Form::Player,
     "LIST order num? start_score end_score"},
    {"/api/section/getAwardInfo", "", Kind::RankReward, Form::Service, "appid tag lid type"},
    {"/api/redcode/authRedCode", "", Kind::CheckCode, Form::Service, "appid uid redcode callback"},
    {"/api/redcode/markRedCode", "", Kind::MarkCode, Form::Service, "appid uid redcode id"},
    {"/api/index/gettime", "", Kind::Clock, Form::Open, ""},
    {"/api/email/getEmailInfo", "", Kind::Mail, Form::Service, "appid uid lid"},
    {"/api/email/getMultiEmailInfo", "", Kind::Mail, Form::Service, "appid uid lid"},
    {"/api/email/delEmailInfo", "", Kind::DeleteMail, Form::Service, "appid uid id"},
    {"/api/email/delMultiEmailInfo", "", Kind::DeleteMail, Form::Service, "appid uid id"},
    {"/api/Notice/getNotInfo", "", Kind::Nothing, Form::Service, "appid uid lid"},
    {"/api/campaign/getCampaignInfo", "", Kind::Nothing, Form::Service, "appid lid"},
    {"/api/Active/getMultiActiveInfo", "", Kind::Nothing, Form::Service, "appid uid lid"},
    {"", "/Gameappdata/getFileSize", Kind::FileSize, Form::Probe, ""},
    {"/api/Response/addResponse", "", Kind::Nothing, Form::Service, "appid uid nickname version response"},
    {"/api/Dot/setLevelDataWithUserInfo", "", Kind::Nothing, Form::Service, "appid uid version userInfo"},
    {"/api/Dot/OnEventVer", "", Kind::Nothing, Form::Service, "appid uid event1 event2 event3 pubchase num_count version"},
    {"/api/Dot/StartLevelVer", "", Kind::Nothing, Form::Service, "appid uid level_id level_name version"},
    {"/api/Dot/LevelSuccessVer", "", Kind::Nothing, Form::Service, "appid uid level_id version"},
    {"/api/Dot/LevelFailedVer", "", Kind::Nothing, Form::Service, "appid uid level_id version"},
    {"/api/Dot/LevelScoreHighLowCountAndRateVer", "", Kind::Nothing, Form::Service, "appid level_id version is_hign"},
    {"/country", "", Kind::Country, Form::Open, ""},
    {"/country/", "", Kind::Country, Form::Open, ""},
};

// The first field that stands where another should; "" when all are as the words say.
std::string firstMisplaced(const Fields& fields, const std::string& words) {
    std::size_t at = 0;
    for (std::size_t begin = 0; begin < words.size();) {
        std::size_t end = std::min(words.find(' ', begin), words.size());
        std::string_view word(words.data() + begin, end - begin);
        begin = end + 1;
        if (word.empty()) continue;
        const bool optional = word.ends_with('?');
        if (optional) word.remove_suffix(1);
        if (at < fields.size() && fields[at].first == word)
            ++at;
        else if (!optional)
            return std::string(word);
    }
    return at < fields.size() ? "an unknown field" : "";
}

std::string orderOf(const Row& row, const Fields& fields, bool encoded) {
    if (row.form == Form::Service) return std::string(row.fields);
    if (row.form == Form::Probe) return "url";
    if (row.form == Form::Login)
        return encoded ? "uuid plat? plat_id? version v_api?" : "app_id uuid plat? plat_id? version debug";
    std::string words = encoded ? "" : "app_id ";
    words += "user_id uuid stamp token " + std::string(row.fields) + (encoded ? " version v_api?" : " version debug");
    if (row.kind == Kind::Upload) words += " file_size";
    if (std::size_t list = words.find("LIST"); list != words.npos) {
        const bool byTag = std::ranges::any_of(fields, [](const auto& field) { return field.first == "rank_tag"; });
        words.replace(list, 4, byTag ? "rank_tag rank_type date" : "rank_key");
    }
    return words;
}

// The fields in the envelope: a flat object of texts.
bool open(std::string_view ciphertext, Fields& inner) {
    std::optional<std::string> text = hash::decodeBase64(ciphertext);
    if (!text) return false;
    bool fine = true;
    int keys = 0;
    auto flat = [&](int depth, nlohmann::detail::parse_event_t event, Json&) {
        using Event = nlohmann::detail::parse_event_t;
        if (depth > 1 || event == Event::array_start || (event == Event::key && ++keys > 32)) fine = false;
        return fine;
    };
    Json object = Json::parse(*text, flat, false);
    if (!fine || !object.is_object()) return false;
    for (const auto& [name, value] : object.items()) {
        if (!value.is_string()) return false;
        inner.emplace_back(name, value.get<std::string>());
    }
    return true;
}

} // namespace

const std::string& Call::operator[](std::string_view name) const {
    static const std::string none;
    auto found = std::ranges::find(fields, name, [](const auto& field) -> std::string_view { return field.first; });
    return found == fields.end() ? none : found->second;
}

std::int64_t Call::number(std::string_view name, std::int64_t fallback) const {
    const std::string& text = (*this)[name];
    std::int64_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() && !text.empty() ? value : fallback;
}

std::string Call::rankKey() const {
    const std::string& key = (*this)["rank_key"];
    return key.empty() ? (*this)["rank_tag"] + '/' + (*this)["rank_type"] + '/' + (*this)["date"] : key;
}

std::optional<Call> understand(const Request& request, const Keys& keys, std::string& refusal) {
    const auto* row =
        std::ranges::find_if(kTable, [&](const Row& r) { return request.path == r.plain || request.path == r.encoded; });
    if (row == std::end(kTable)) return {};
    Call call{row->kind, row->form, {}, &request};
    if (row->form == Form::Open) return call;
    auto refuse = [&](std::string why) {
        refusal = std::move(why);
        return call;
    };
    if (request.method != "POST") return refuse("not a form");

    const bool encoded = request.path == row->encoded;
    call.fields = request.fields;
    std::string appId = call[row->form == Form::Service ? "appid" : "app_id"], outerId = call["user_id"];
    if (encoded) {
        std::string outer = row->form == Form::Probe   ? "app_id ciphertext"
                            : row->form == Form::Login ? "app_id version ciphertext"
                                                       : "app_id version user_id ciphertext";
        if (std::string wrong = firstMisplaced(request.fields, outer); !wrong.empty()) return refuse("misplaced: " + wrong);
        Fields inner;
        if (!open(call["ciphertext"], inner)) return refuse("unreadable envelope");
        call.fields = std::move(inner);
        if (row->form == Form::Player && call["user_id"] != outerId) return refuse("two players");
    }
    if (std::string wrong = firstMisplaced(call.fields, orderOf(*row, call.fields, encoded)); !wrong.empty())
        return refuse("misplaced: " + wrong);
    if (appId != keys.appId) return refuse("another game");
    if (row->form == Form::Player &&
        call["token"] != hash::md5(call["user_id"] + keys.tokenWord + appId + call["uuid"] + call["stamp"]))
        return refuse("wrong token");
    return call;
}

} // namespace backend
