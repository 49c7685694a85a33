// What players tell about themselves: texts by name, in records that all may read and only their owner writes.

#include "backend/Answers.h"

#include <algorithm>
#include <charconv>

namespace backend {
namespace {

constexpr std::size_t kLongestName = 120; // of a record or a field
constexpr std::size_t kMostAsked = 200;   // players in one request
// Of all records in one answer. Games drop one of 1 MB, or with 4096 members.
constexpr std::size_t kMostAnswerBytes = 900000, kMostAnswerFields = 3800;
constexpr std::int64_t kLifeOfLike = 40 * 86400; // s
constexpr const char* kText = "text";            // the field of a record that holds one text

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

} // namespace

std::vector<std::string> idsIn(const std::string& text) {
    constexpr std::size_t longest = 40;
    std::vector<std::string> ids;
    for (std::size_t begin = 0, seen = 0; begin <= text.size() && seen < kMostAsked; ++seen) {
        const std::size_t end = std::min(text.find(',', begin), text.size());
        std::string id = text.substr(begin, end - begin);
        if (!id.empty() && id.size() <= longest && std::ranges::find(ids, id) == ids.end()) ids.push_back(std::move(id));
        begin = end + 1;
    }
    return ids;
}

int numberIn(const Records::Texts& record, const std::string& field) {
    int value = 0;
    if (const auto found = record.find(field); found != record.end())
        std::from_chars(found->second.data(), found->second.data() + found->second.size(), value);
    return value;
}

// A computer player's own facts, and what others left there.
Records::Texts Answers::recordOf(const std::string& uid, const std::string& key) {
    if (!isName(key)) return {};
    if (uid == caller() && key.starts_with('R') && freeOnDisk() > 0) letRivalsRace('E' + key.substr(1));
    Records::Texts record = records_.fields(uid, key, calendar_.over());
    // Games read all likes of an answer, or none.
    if (record.contains("likeNum")) record["likeNum"] = std::to_string(std::clamp(numberIn(record, "likeNum"), 0, 1000000));
    if (!rivals_.has(uid)) return record;
    if (key.starts_with('U')) record.merge(rivals_.profile(uid));
    if (key.starts_with('E')) record.merge(rivals_.run(uid, key, rivals_.score(uid, key, beginOf(key), date()), date()));
    return record;
}

// What fits into its share of an answer about so many players: the longest fields are left out.
Json Answers::shown(const Call& call, const Records::Texts& record, std::size_t players) const {
    std::vector<const Records::Texts::value_type*> fields;
    for (const auto& field : record) fields.push_back(&field);
    std::ranges::stable_sort(fields, {}, [](const auto* field) { return field->first.size() + field->second.size(); });
    fields.resize(std::min(fields.size(), kMostAnswerFields / players));
    std::size_t room = kMostAnswerBytes / players;
    Records::Texts kept;
    for (const auto* field : fields) {
        const auto& [name, stored] = *field;
        if (stored.size() > room) break;
        std::string value = isLink(name) && stored.starts_with('/') ? baseOf(*call.http) + stored : stored;
        const std::size_t size = Records::sizeOf(name, value);
        if (size > room) break;
        room -= size;
        kept[name] = std::move(value);
    }
    return kept;
}

// As many players as were asked for, in that order. Written out one by one: all at once would hold up the others.
Reply Answers::aboutEach(const Call& call, const std::function<Json(Records::Texts, std::size_t)>& tell) {
    const std::vector<std::string> uids = idsIn(call["user_id"]);
    std::string players;
    for (const std::string& uid : uids) {
        giveWay();
        if (!players.empty()) players += ',';
        players += json::write(uid) + ':' + json::write(tell(recordOf(uid, call["rk"]), uids.size()));
    }
    return {.body = R"({"status":1,"data":{)" + players + "}}"};
}

Reply Answers::getFields(const Call& call) {
    return aboutEach(call, [&](const Records::Texts& record, std::size_t players) { return shown(call, record, players); });
}

Reply Answers::getField(const Call& call) {
    const std::string& field = call["sk"];
    return aboutEach(call, [&](Records::Texts record, std::size_t players) -> Json {
        std::erase_if(record, [&](const auto& other) { return other.first != field; });
        return json::getText(shown(call, record, players), field, field == "likeNum" ? "0" : "");
    });
}

Reply Answers::setFields(const Call& call) {
    const std::string& key = call["rk"];
    const Json object = flatObject(call["json"], Records::kMostFields);
    const std::uintmax_t free = freeOnDisk();
    if (!isName(key) || !object.is_object() || free == 0) return status(0);
    if (!isOwner(call)) return object.size() == 1 && object.contains("likeNum") ? like(call) : status(0);
    Records::Texts fields;
    for (const auto& [name, value] : object.items()) {
        if (!isName(name)) return status(0);
        fields[name] = isLink(name) ? withoutBase(json::textOf(value)) : json::textOf(value);
    }
    if (!records_.setFields(caller(), key, fields, untilOf(call), free)) return status(0);
    settleRevenge(call, fields);
    return status(1);
}

// The one thing that players may do to another's record. Each counts once, whatever number and whatever life he sends.
Reply Answers::like(const Call& call) {
    const std::string &uid = call["user_id"], &key = call["rk"];
    const Records::Texts record = recordOf(uid, key);
    if (caller().empty() || record.empty() || !key.starts_with('E')) return status(0);
    return status(records_.like(caller(), uid, key, numberIn(record, "likeNum") + 1, date() + kLifeOfLike, freeOnDisk()));
}

Reply Answers::setText(const Call& call) {
    const std::uintmax_t free = freeOnDisk();
    if (!isOwner(call) || !isName(call["rk"]) || free == 0) return status(0);
    return status(records_.setFields(caller(), call["rk"], {{kText, call["rv"]}}, untilOf(call), free));
}
Reply Answers::getText(const Call& call) {
    return data(json::getText(shown(call, recordOf(call["user_id"], call["rk"]), 1), kText));
}

} // namespace backend
