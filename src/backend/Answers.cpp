#include "backend/Answers.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <stdexcept>

#include "engine/DataNode.h"

namespace fs = std::filesystem;

namespace backend {
namespace {

constexpr std::int64_t kLongestLife = 90 * 86400; // s that anything is kept without being written again
constexpr std::size_t kLongestUuid = 200;
constexpr std::size_t kLongestList = 200; // the name of a score list

const fs::path& ready(const fs::path& folder) {
    fs::create_directories(folder / "files");
    return folder;
}

Json readGifts(const fs::path& file) {
    std::ifstream in(file);
    if (!in) return Json::object();
    const std::string text(std::istreambuf_iterator<char>(in), {});
    const DataNode root = DataNode::parseJson(text, file.string());
    if (root.kind != DataNode::Kind::Record) root.fail("mails and codes are missing");
    return json::parse(text);
}

} // namespace

Answers::Answers(const Backend::Options& options)
    : options_(options), records_(ready(options.records) / "records.db"), rivals_(options.data),
      gifts_(readGifts(options.data / "Gifts.json")) {}

// The one table of requests and their handlers.
struct Answers::Row {
    Shape shape;
    Reply (Answers::*answer)(const Call&);
};
const Answers::Row* Answers::rowOf(std::string_view path) {
    using A = Answers;
    static constexpr Row table[] = {
        {{"/User/myid", "/Gameuser/myid", Form::Login, ""}, &A::signIn},
        {{"/Appdata/commit", "/Gameappdata/commit", Form::Player, "rk rv expire?"}, &A::setText},
        {{"/Appdata/hcommit", "/Gameappdata/hcommit", Form::Player, "rk json expire?"}, &A::setFields},
        {{"/Appdata/get", "/Gameappdata/get", Form::Player, "rk"}, &A::getText},
        {{"/Appdata/hget", "/Gameappdata/hget", Form::Player, "rk sk"}, &A::getField},
        {{"/Appdata/hgetall", "/Gameappdata/hgetall", Form::Player, "rk"}, &A::getFields},
        {{"/Appdata/setRankList", "/Gameappdata/setRankList", Form::Player, "LIST score expire?"}, &A::setScore},
        {{"/Appdata/getRankRange", "/Gameappdata/getRankRange", Form::Player, "LIST start end order"}, &A::ranksAround},
        {{"/Appdata/getRankList", "/Gameappdata/getRankList", Form::Player, "LIST order num?"}, &A::ranks},
        {{"/Appdata/getRankPageData", "/Gameappdata/getRankPageData", Form::Player, "LIST order page pageSize"}, &A::rankPage},
        {{"/Appdata/getScore", "/Gameappdata/getScore", Form::Player, "LIST"}, &A::score},
        {{"/Appdata/getLevel", "/Gameappdata/getLevel", Form::Player, "LIST"}, &A::place},
        {{"/Upload", "/Upload/file", Form::Player, "file_name expire | file_size"}, &A::upload},
        {{"/Upload/getFile", "/Upload/getGameFile", Form::Player, "file_name"}, &A::fileUrl},
        {{"/Appdata/getFriendsRank", "/Gameappdata/getFriendsRank", Form::Player, "LIST order fb_id plat"}, &A::friendRanks},
        {{"/Appdata/setFixedLenRank", "/Gameappdata/setFixedLenRank", Form::Player, "LIST score max_len"}, &A::setScore},
        {{"/Appdata/deleteRankUser", "/Gameappdata/deleteRankUser", Form::Player, "LIST"}, &A::leaveRanks},
        {{"/Appdata/getRankList_withScore", "/Gameappdata/getRankList_withScore", Form::Player,
          "LIST order num? start_score end_score"},
         &A::ranksWithScore},
        {{"/api/section/getAwardInfo", "", Form::Service, "appid tag lid type"}, &A::nothing},
        {{"/api/redcode/authRedCode", "", Form::Service, "appid uid redcode callback"}, &A::checkCode},
        {{"/api/redcode/markRedCode", "", Form::Service, "appid uid redcode id"}, &A::markCode},
        {{"/api/index/gettime", "", Form::Open, ""}, &A::clock},
        {{"/api/email/getEmailInfo", "", Form::Service, "appid uid lid"}, &A::mail},
        {{"/api/email/getMultiEmailInfo", "", Form::Service, "appid uid lid"}, &A::mail},
        {{"/api/email/delEmailInfo", "", Form::Service, "appid uid id"}, &A::deleteMail},
        {{"/api/email/delMultiEmailInfo", "", Form::Service, "appid uid id"}, &A::deleteMail},
        {{"/api/Notice/getNotInfo", "", Form::Service, "appid uid lid"}, &A::nothing},
        {{"/api/campaign/getCampaignInfo", "", Form::Service, "appid lid"}, &A::nothing},
        {{"/api/Active/getMultiActiveInfo", "", Form::Service, "appid uid lid"}, &A::nothing},
        {{"", "/Gameappdata/getFileSize", Form::Probe, ""}, &A::fileSize},
        {{"/api/Response/addResponse", "", Form::Service, "appid uid nickname version response"}, &A::nothing},
        {{"/api/Dot/setLevelDataWithUserInfo", "", Form::Service, "appid uid version userInfo"}, &A::nothing},
        {{"/api/Dot/OnEventVer", "", Form::Service, "appid uid event1 event2 event3 pubchase num_count version"}, &A::nothing},
        {{"/api/Dot/StartLevelVer", "", Form::Service, "appid uid level_id level_name version"}, &A::nothing},
        {{"/api/Dot/LevelSuccessVer", "", Form::Service, "appid uid level_id version"}, &A::nothing},
        {{"/api/Dot/LevelFailedVer", "", Form::Service, "appid uid level_id version"}, &A::nothing},
        {{"/api/Dot/LevelScoreHighLowCountAndRateVer", "", Form::Service, "appid level_id version is_hign"}, &A::nothing},
        {{"/country", "", Form::Open, ""}, &A::country},
        {{"/publicAddress", "", Form::Open, ""}, &A::publicAddress},
    };
    if (path.starts_with("/country/")) path = "/country"; // behind it stands the address that is asked about
    const auto* row = std::ranges::find_if(table, [&](const Row& candidate) { return candidate.shape.isAskedAt(path); });
    return row == std::end(table) ? nullptr : row;
}

Reply Answers::answer(const Request& request) {
    if (std::optional<Reply> known = file(request)) {
        noteRaced(request);
        return *known;
    }
    const Row* row = rowOf(request.path);
    if (!row) return {.code = 404};
    Call call;
    if (const std::string fault = understand(request, row->shape, {options_.appId, options_.tokenWord}, call); !fault.empty()) {
        log("refused " + request.path + ": " + fault);
        return status(0);
    }
    if (call.rankKey().size() > kLongestList) return status(0);
    std::lock_guard lock(mutex_);
    try {
        tidy();
        const std::string& device = row->shape.form == Form::Service ? request.device : call["uuid"];
        caller_ = device.empty() || row->shape.form == Form::Login ? "" : records_.recognise(device);
        return (this->*row->answer)(call);
    } catch (const std::exception& fault) { // such as a full disk: nothing was changed
        log(std::string("failed: ") + fault.what());
        return {.code = 500, .body = R"({"status":0})"};
    }
}

// Once an hour.
void Answers::tidy() {
    if (now() - tidied_ < 3600) return;
    tidied_ = now();
    for (const std::string& name : records_.forgetExpired(now())) {
        std::error_code ignored;
        fs::remove(options_.records / "files" / name, ignored);
    }
}

Reply Answers::status(int status) { return {.body = "{\"status\":" + std::to_string(status) + '}'}; }
Reply Answers::data(Json value) {
    Json answer;
    answer["status"] = 1;
    answer["data"] = std::move(value);
    return {.body = json::write(answer)};
}

std::int64_t Answers::now() const {
    if (options_.clock) return options_.clock();
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

std::int64_t Answers::untilOf(const Call& call) const {
    const std::int64_t life = call.number("expire");
    return now() + (life > 0 ? std::clamp<std::int64_t>(life, 60, kLongestLife) : kLongestLife);
}

void Answers::log(const std::string& line) const {
    if (options_.log) options_.log(line);
}

Reply Answers::signIn(const Call& call) {
    const std::string &uuid = call["uuid"], &address = call.http->address;
    if (uuid.empty() || uuid.size() > kLongestUuid) return status(0);
    std::string uid = records_.recognise(uuid);
    if (uid.empty()) {
        if (options_.open && !newPlayers_.allow(address)) return status(0);
        uid = records_.welcome(uuid, now());
    }
    return data(uid);
}

Reply Answers::clock(const Call&) { return {.body = std::to_string(now()), .type = "text/plain"}; }
Reply Answers::country(const Call&) { return {.body = json::write(Json{{"countryCode", options_.country}})}; }
Reply Answers::publicAddress(const Call& call) { return {.body = call.http->address, .type = "text/plain"}; }
Reply Answers::nothing(const Call&) { return data(Json::object()); }

bool isFileName(std::string_view name) {
    return !name.empty() && name.size() <= 120 && name[0] != '.' && std::ranges::all_of(name, [](unsigned char c) {
        return std::isalnum(c) || c == '.' || c == '_' || c == '-' || c == '@';
    });
}

std::string baseOf(const Request& request) { return "http://" + request.host; }

} // namespace backend
