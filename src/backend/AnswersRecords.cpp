// What players tell about themselves: texts by name, in records that all may read and only their owner writes.

#include "backend/Answers.h"

#include <charconv>

namespace backend {
namespace {

constexpr std::size_t kLongestName = 120; // of a record or a field
constexpr std::size_t kMostAsked = 200;   // players in one request
constexpr const char* kText = "text";     // the field of a record that holds one text

bool isName(const std::string& name) { return !name.empty() && name.size() <= kLongestName; }
bool isLink(const std::string& field) { return field.starts_with("trackFile"); }

// Runs lie on this server alone. Each player calls it by a name of his own, so a link is kept without it.
std::string withoutBase(const std::string& link) {
    const std::size_t at = link.find("/files/");
    if (!link.starts_with("http") || at == link.npos) return "";
    std::string name = link.substr(at + 7), match;
    if (const std::size_t mark = name.find('#'); mark != name.npos) match = name.substr(mark), name.resize(mark);
    return isFileName(name) && match.size() < 20 ? "/files/" + name + match : "";
}

std::vector<std::string> split(const std::string& text) {
    std::vector<std::string> parts;
    for (std::size_t begin = 0; begin <= text.size() && parts.size() < kMostAsked;) {
        const std::size_t end = std::min(text.find(',', begin), text.size());
        if (end > begin) parts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

} // namespace

// A computer player's own facts, and what others left there.
Records::Texts Answers::recordOf(const std::string& uid, const std::string& key) {
    Records::Texts record = records_.fields(uid, key, now());
    if (!rivals_.has(uid)) return record;
    if (key.starts_with('U')) record.merge(rivals_.profile(uid));
    if (key.starts_with('E'))
        record.merge(rivals_.run(uid, key, rivals_.score(uid, key, records_.beginOf(key, now()), now()), now()));
    return record;
}

// As many players as were asked for, in that order.
Reply Answers::getFields(const Call& call) {
    Json players = Json::object();
    for (const std::string& uid : split(call["user_id"])) {
        Json& record = players[uid] = Json::object();
        for (const auto& [name, value] : recordOf(uid, call["rk"]))
            record[name] = isLink(name) && value.starts_with('/') ? baseOf(*call.http) + value : value;
    }
    return data(std::move(players));
}

Reply Answers::getField(const Call& call) {
    const std::string& field = call["sk"];
    Json players = Json::object();
    for (const std::string& uid : split(call["user_id"])) {
        const Records::Texts record = recordOf(uid, call["rk"]);
        const auto found = record.find(field);
        players[uid] = found != record.end() ? found->second : field == "likeNum" ? "0" : "";
    }
    return data(std::move(players));
}

Reply Answers::setFields(const Call& call) {
    const std::string& key = call["rk"];
    const Json object = json::parseForeign(call["json"]); // thousands of members would hold up everybody
    if (!isName(key) || !object.is_object()) return status(0);
    if (!isOwner(call)) return object.size() == 1 && object.contains("likeNum") ? like(call) : status(0);
    Records::Texts fields;
    for (const auto& [name, value] : object.items()) {
        if (!isName(name) || value.is_structured()) return status(0);
        fields[name] = isLink(name) ? withoutBase(json::textOf(value)) : json::textOf(value);
    }
    if (!records_.setFields(caller(), key, fields, untilOf(call))) return status(0);
    settleRevenge(call, fields);
    return status(1);
}

// Who fetches another's run is about to race it.
void Answers::noteRaced(const Request& request) {
    constexpr std::size_t mostHouses = 10000, mostRuns = 8;
    if (!request.path.starts_with("/files/")) return;
    std::lock_guard lock(mutex_);
    if (raced_.size() >= mostHouses) raced_.clear();
    auto& runs = raced_[request.address];
    const std::string run = request.path.substr(7);
    std::erase(runs, run);
    if (runs.size() >= mostRuns) runs.erase(runs.begin());
    runs.push_back(run);
}

// A new run that beats the one that was raced: its driver may take his revenge, and the winner has had his.
void Answers::settleRevenge(const Call& call, const Records::Texts& mine) {
    const std::string& key = call["rk"];
    const auto raced = raced_.find(call.http->address);
    auto number = [](const Records::Texts& record, const std::string& field) {
        int value = 0;
        if (const auto found = record.find(field); found != record.end())
            std::from_chars(found->second.data(), found->second.data() + found->second.size(), value);
        return value;
    };
    if (!key.starts_with('E') || number(mine, "time") <= 0 || raced == raced_.end()) return;
    for (auto run = raced->second.rbegin(); run != raced->second.rend(); ++run) {
        const std::string loser = records_.ownerOf(*run);
        if (loser.empty() || loser == caller()) continue;
        Records::Texts theirs = records_.fields(loser, key, now());
        const int match = number(theirs, "curEvtMchIdx");
        if (match != number(mine, "curEvtMchIdx") || number(theirs, "time") <= number(mine, "time") ||
            !theirs["trackFile" + std::to_string(match)].starts_with("/files/" + *run))
            continue;
        changeRevenge(loser, key, caller(), true);
        changeRevenge(caller(), key, loser, false);
        raced->second.erase(std::next(run).base());
        return;
    }
}

void Answers::changeRevenge(const std::string& of, const std::string& key, const std::string& uid, bool owed) {
    constexpr std::size_t most = 20;
    constexpr std::int64_t life = 40 * 86400;
    const std::string list = 'R' + key.substr(1);
    std::vector<std::string> uids = split(records_.fields(of, list, now())["revengeList"]);
    if (std::erase(uids, uid) == 0 && !owed) return;
    if (owed) uids.insert(uids.begin(), uid);
    if (uids.size() > most) uids.resize(most);
    std::string text;
    for (const std::string& one : uids) text += (text.empty() ? "" : ",") + one;
    records_.setFields(of, list, {{"dataTag", list}, {"revengeList", text}}, now() + life);
}

// The one thing that players may do to another's record. Each counts once, whatever number he sends.
Reply Answers::like(const Call& call) {
    const std::string &uid = call["user_id"], &key = call["rk"];
    Records::Texts record = recordOf(uid, key);
    if (caller().empty() || record.empty() || !key.starts_with('E')) return status(0);
    const std::string mark = "like " + uid + ' ' + key;
    if (records_.isMarked(caller(), mark)) return status(1);
    const std::string& before = record["likeNum"];
    int likes = 0;
    std::from_chars(before.data(), before.data() + before.size(), likes);
    const std::string more = std::to_string(std::clamp(likes, 0, 1000000) + 1);
    // Marked only when there was room: else marks for made-up keys would fill the disk.
    return status(records_.setFields(uid, key, {{"likeNum", more}}, untilOf(call)) && records_.markOnce(caller(), mark));
}

Reply Answers::setText(const Call& call) {
    if (!isOwner(call) || !isName(call["rk"])) return status(0);
    return status(records_.setFields(caller(), call["rk"], {{kText, call["rv"]}}, untilOf(call)));
}
Reply Answers::getText(const Call& call) { return data(recordOf(call["user_id"], call["rk"])[kText]); }

} // namespace backend
