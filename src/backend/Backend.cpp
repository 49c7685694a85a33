#include "backend/Backend.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <limits>
#include <mutex>
#include <random>

#include "backend/HttpServer.h"
#include "backend/Protocol.h"
#include "backend/Records.h"
#include "engine/Json.h"

namespace fs = std::filesystem;

namespace backend {
namespace {

constexpr std::int64_t kDay = 86400, kLongestLife = 90 * kDay; // s that anything is kept without being written again
constexpr std::size_t kLongestName = 120;                      // of a record, a field, a list, a file

Reply status(int status) { return {.body = Json{{"status", status}}.dump()}; }
Reply success(Json value) {
    Json answer;
    answer["status"] = 1;
    answer["data"] = std::move(value);
    return {.body = json::write(answer)};
}

bool isFileName(std::string_view name) {
    return !name.empty() && name.size() <= kLongestName && name[0] != '.' &&
           std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '_' || c == '-'; });
}

std::vector<std::string> split(const std::string& text, std::size_t most) {
    std::vector<std::string> parts;
    for (std::size_t begin = 0; begin <= text.size() && parts.size() < most;) {
        std::size_t end = std::min(text.find(',', begin), text.size());
        if (end > begin) parts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

} // namespace
} // namespace backend

using namespace backend;

struct Backend::Server {
    explicit Server(Options given) : options(std::move(given)), records(folder(options.records) / "records.db") {
        HttpServer::Options web;
        web.port = options.port, web.open = options.open, web.testing = options.testing;
        web.answer = [this](const Request& request) { return answer(request); };
        web.log = options.log;
        http.emplace(std::move(web));
    }

    static const fs::path& folder(const fs::path& path) {
        fs::create_directories(path / "files");
        return path;
    }

    std::int64_t now() const {
        if (options.clock) return options.clock();
        return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
    }

    std::string base(const Request& request) const {
        return "http://" + (request.host.empty() ? "127.0.0.1:" + std::to_string(http->port()) : request.host);
    }

    Reply answer(const Request& request) {
        std::lock_guard lock(mutex);
        if (request.path.starts_with("/files/")) return file(request.path.substr(7));
        if (request.path.starts_with("/country/")) return {.body = R"({"countryCode":"DE"})"};
        std::string refusal;
        std::optional<Call> call = understand(request, {options.appId, options.tokenWord}, refusal);
        if (!call) return {.code = 404};
        if (!refusal.empty()) {
            if (options.log) options.log("refused " + request.path + ": " + refusal);
            return status(0);
        }
        try {
            return answer(*call);
        } catch (const std::exception& fault) { // a full disk: nothing was changed
            if (options.log) options.log(std::string("failed: ") + fault.what());
            return {.code = 500, .body = R"({"status":0})"};
        }
    }

    Reply answer(const Call& call) {
        switch (call.kind) {
        case Kind::Login:
            return signIn(call);
        case Kind::SetFields:
            return setFields(call);
        case Kind::GetFields:
        case Kind::GetField:
            return getFields(call);
        case Kind::SetScore:
            return setScore(call);
        case Kind::RanksAround:
            return ranksAround(call);
        case Kind::Score:
        case Kind::Place:
            return placeOf(call);
        case Kind::Upload:
            return upload(call);
        case Kind::Clock:
            return {.body = std::to_string(now()), .type = "text/plain"};
        case Kind::Nothing:
            return success(Json::object());
        default:
            return status(0);
        }
    }

    Reply signIn(const Call& call) {
        const std::string& uuid = call["uuid"];
        if (uuid.empty() || uuid.size() > 200) return status(0);
        return success(records.signIn(uuid, call.http->address, now()));
    }

    // Whether the request comes from the player whose records it would change.
    bool isOwner(const Call& call) { return !call["user_id"].empty() && records.uidOf(call["uuid"]) == call["user_id"]; }

    std::int64_t until(const Call& call) const {
        const std::int64_t life = call.number("expire", kLongestLife);
        return now() + std::clamp<std::int64_t>(life <= 0 ? kLongestLife : life, 60, kLongestLife);
    }

    Reply setFields(const Call& call) {
        const std::string &key = call["rk"], &uid = call["user_id"];
        Json object = json::parse(call["json"]);
        if (key.empty() || key.size() > kLongestName || !object.is_object() || object.size() > 100) return status(0);
        Records::Texts fields;
        for (const auto& [name, value] : object.items()) {
            if (name.empty() || name.size() > kLongestName || value.is_structured()) return status(0);
            fields[name] = name.starts_with("trackFile") ? ownLink(json::textOf(value)) : json::textOf(value);
        }
        if (isOwner(call)) return status(records.setFields(uid, key, fields, until(call)));
        // Anybody may like a run, once.
        const std::string liker = records.uidOf(call["uuid"]);
        if (fields.size() != 1 || !fields.contains("likeNum") || liker.empty() || !key.starts_with("E")) return status(0);
        Records::Texts known = records.fields(uid, key, now());
        if (known.empty() || !records.like(uid, key, liker)) return status(1);
        int likes = std::atoi(known["likeNum"].c_str());
        return status(records.setFields(uid, key, {{"likeNum", std::to_string(likes + 1)}}, until(call)));
    }

    // Runs are kept here alone, whatever name this server has for each player.
    static std::string ownLink(const std::string& link) {
        std::size_t at = link.find("/files/");
        if (!link.starts_with("http") || at == link.npos) return "";
        std::string name = link.substr(at + 7), mark;
        if (std::size_t hash = name.find('#'); hash != name.npos) mark = name.substr(hash), name.resize(hash);
        return isFileName(name) && mark.size() < 20 ? "/files/" + name + mark : "";
    }

    Reply getFields(const Call& call) {
        const std::string &key = call["rk"], &one = call["sk"];
        Json all = Json::object();
        for (const std::string& uid : split(call["user_id"], 200)) {
            Records::Texts fields = records.fields(uid, key, now());
            Json record = Json::object();
            for (auto& [name, value] : fields)
                record[name] = name.starts_with("trackFile") && !value.empty() ? base(*call.http) + value : value;
            if (call.kind == Kind::GetFields)
                all[uid] = std::move(record);
            else
                all[uid] = record.contains(one) ? record[one] : Json("0");
        }
        return success(std::move(all));
    }

    Reply setScore(const Call& call) {
        const std::int64_t score = call.number("score", -1);
        const std::string list = call.rankKey();
        if (!isOwner(call) || score < 0 || score > std::numeric_limits<int>::max() || list.size() > kLongestName)
            return status(0);
        return status(records.setScore(list, call["user_id"], static_cast<int>(score), until(call), now()));
    }

    // The best first; equal ones by their ids, so that places do not change between two looks.
    std::vector<Score> ranks(const std::string& list) {
        std::vector<Score> all = records.scores(list, now());
        std::ranges::sort(all,
                          [](const Score& a, const Score& b) { return a.score != b.score ? a.score > b.score : a.uid < b.uid; });
        return all;
    }

    // The asking player's place among them; who has no score yet stands last.
    static std::size_t placeIn(std::vector<Score>& all, const std::string& uid) {
        auto found = std::ranges::find(all, uid, &Score::uid);
        if (found == all.end()) found = all.insert(all.end(), {uid, 0});
        return static_cast<std::size_t>(found - all.begin());
    }

    Reply placeOf(const Call& call) {
        const std::string& uid = call["user_id"];
        std::vector<Score> all = ranks(call.rankKey());
        if (call.kind == Kind::Score) {
            auto found = std::ranges::find(all, uid, &Score::uid);
            return found == all.end() ? status(0) : success(found->score);
        }
        return records.exists(uid) ? success(placeIn(all, uid) + 1) : status(0);
    }

    // `start` entries before the player and `end` after him. With a start below 0 he is not among them, and the stretch keeps its
    // length as far as there are others.
    Reply ranksAround(const Call& call) {
        const std::string& uid = call["user_id"];
        if (!records.exists(uid)) return status(0);
        std::vector<Score> all = ranks(call.rankKey());
        placeIn(all, uid);
        if (call["order"] == "2") std::ranges::reverse(all);
        const auto count = static_cast<std::int64_t>(all.size());
        std::int64_t place = std::ranges::find(all, uid, &Score::uid) - all.begin();
        std::int64_t before = std::clamp<std::int64_t>(call.number("start"), -1, 100),
                     after = std::clamp<std::int64_t>(call.number("end"), 0, 100);
        std::int64_t from = place - before, to = std::min(place + after, count - 1);
        if (before < 0 && place + after >= count) from = count - 1 - after;
        Json entries = Json::object();
        for (std::int64_t i = std::max<std::int64_t>(from, 0); i <= to; ++i)
            if (before >= 0 || i != place) entries[all[i].uid] = all[i].score;
        return success(std::move(entries));
    }

    Reply upload(const Call& call) {
        const std::string& name = call["file_name"];
        if (!isOwner(call) || !call.http->file || !isFileName(name) || !name.starts_with(call["user_id"])) return status(0);
        const fs::path path = options.records / "files" / name, half = options.records / "files" / (".half-" + name);
        {
            std::ofstream out(half, std::ios::binary | std::ios::trunc);
            out << *call.http->file;
            out.close();
            if (!out) {
                fs::remove(half);
                return status(0);
            }
        }
        fs::rename(half, path);
        return success(base(*call.http) + "/files/" + name);
    }

    Reply file(const std::string& name) const {
        if (!isFileName(name)) return {.code = 404};
        return {.type = "application/octet-stream", .file = options.records / "files" / name};
    }

    Options options;
    std::mutex mutex; // of all below
    Records records;
    std::optional<HttpServer> http; // ends first
};

Backend::Backend(Options options) : server_(std::make_unique<Server>(std::move(options))) {}
Backend::~Backend() = default;
int Backend::port() const { return server_->http->port(); }
std::string Backend::url(std::string_view path) const { return "http://127.0.0.1:" + std::to_string(port()) + std::string(path); }
void Backend::stop() { server_->http->stop(); }
void Backend::fail(const std::string& path, const Fault& fault) { server_->http->fail(path, fault); }
void Backend::heal() { server_->http->heal(); }
int Backend::requests(const std::string& path) const { return server_->http->requests(path); }
