// The three records of a player, read from answers and written for uploads. All values travel as texts.

#include <algorithm>
#include <array>
#include <stdexcept>

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/RoadEdition.h"
#include "core/XGlobal.h"
#include "engine/Log.h"
#include "online/ParsePlayer.h"
#include "online/Reply.h"
#include "online/ZubEventTable.h"
#include "online/ZubRevengeTable.h"
#include "online/ZubUserTable.h"

namespace {

constexpr std::size_t kShortestUid = 6; // characters; what is shorter means "none"

// Throws std::invalid_argument when parseInt finds no number. The callers then give up the record,
// or the whole batch of likes.
int strictNumber(const Json& value) {
    const auto number = text::parseInt(json::textOf(value));
    if (!number) throw std::invalid_argument("not a number: " + json::textOf(value));
    return *number;
}
// What cannot be read counts as 0, so one bad field does not cost the whole profile.
int lenientNumber(const Json& value) { return text::parseInt(json::textOf(value)).value_or(0); }

// The value under `uid` in the answer's data, when it is a record.
Json recordOf(const std::string& jsonData, const std::string& uid) {
    const Json data = reply::data(jsonData);
    const Json& record = json::member(data, uid);
    // A missing player and a value that is no object both give a null Json, so callers need to
    // test only is_null().
    return record.is_object() ? record : Json();
}

// Calls `use(n, uid, value)` for each entry of the answer's data.
template <typename F> void forEachPlayer(const std::string& jsonData, F use) {
    const Json data = reply::data(jsonData);
    if (!data.is_object()) return;
    std::size_t n = 0;
    // `n` also rises for entries that `use` skips: it is the place in the answer, not in a list
    // that `use` builds.
    for (const auto& [uid, value] : data.items()) use(n++, uid, value);
}

// Another player's name as it may be shown: a line of its own, and no marks that texts here understand.
std::string shownName(const Json& value) {
    constexpr std::size_t longest = 40; // characters; those of this game have less
    // The first cut, at ten times the limit, spares decoding a huge name whole. The limit of 40
    // comes after the removal, so dropped characters use up none of it.
    std::u32string name = text::decode(text::cut(json::textOf(value), 10 * longest));
    std::erase_if(name, [](char32_t c) {
        const bool control = c < 0x20 || (c >= 0x7F && c < 0xA0);
        // Direction marks, embeddings and isolates, along with the line and paragraph separators
        // of Unicode. They could reorder or break the text that is drawn around the name.
        const bool turnsLine = c == 0x200E || c == 0x200F || (c >= 0x2028 && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
        return control || turnsLine;
    });
    // One character for one look-alike: the name keeps its length and stays legible, but opens no
    // tag.
    std::ranges::replace(name, U'<', U'\u2039');
    return text::encode(std::u32string_view(name).substr(0, longest));
}

std::string textOf(int number) { return std::to_string(number); }
std::string withMember(const char* name, Json value) { return json::write(Json{{name, std::move(value)}}); }

// Null as long as there is no own player, so test it before use.
const ParsePlayer* ownPlayer() { return XGlobal::myselfPlayer.get(); }

} // namespace

// --- profile

ZubUserTable::Ptr ZubUserTable::createUserTableByUid(const std::string& userId) {
    auto table = std::make_shared<ZubUserTable>();
    table->uid = userId;
    return table;
}

// Copies member by member, but leaves the social network id and the friends with the original.
// Null gives null.
ZubUserTable::Ptr ZubUserTable::cloneUserTable(const Ptr& table) {
    if (!table) return nullptr;
    auto copy = std::make_shared<ZubUserTable>(*table);
    copy->fbUid.clear();
    copy->friendList.clear();
    return copy;
}

// Status 1 with a uid gives a table, stores the uid and takes serverCrashed back. An answer
// without a status, or with -1, raises that flag. Any other status, or 1 without a uid, returns
// null and leaves the flag as it was.
ZubUserTable::Ptr ZubUserTable::createMyselfUserTable(const std::string& jsonData) {
    const Json answer = json::parseForeign(jsonData);
    if (!answer.contains("status")) {
        XGlobal::serverCrashed = true;
        return nullptr;
    }
    const auto status = reply::status(answer);
    if (status == -1) XGlobal::serverCrashed = true;
    const std::string uid = status == 1 ? json::textOf(json::member(answer, "data")) : "";
    if (uid.empty()) return nullptr;
    XGlobal::serverCrashed = false;
    LocalDB::updateUniqueCloudUid(uid);
    return createUserTableByUid(uid);
}

// The answer maps uids to scores. Entries without a readable score are left out, so the list can
// be shorter than the answer.
std::vector<ZubUserTable::Ptr> ZubUserTable::createUserTableListByRankScore(const std::string& jsonData) {
    std::vector<Ptr> tables;
    forEachPlayer(jsonData, [&](std::size_t, const std::string& uid, const Json& score) {
        if (const auto number = reply::number(score); number && !uid.empty())
            tables.emplace_back(createUserTableByUid(uid))->rankScore = *number;
    });
    return tables;
}

// Fills the tables in place. Entry n must belong to table n and carry its uid; otherwise it is
// skipped, not searched for. With tables A, B and an answer of A, C, only A is filled.
void ZubUserTable::setUserTableListByUserData(const std::vector<Ptr>& tableList, const std::string& jsonData) {
    forEachPlayer(jsonData, [&](std::size_t n, const std::string& uid, const Json& record) {
        if (n < tableList.size() && tableList[n] && tableList[n]->uid == uid) tableList[n]->setUserData(uid, record);
    });
}

// Takes over only the fields that the record has, so an answer with part of a profile leaves the
// rest alone. An absent number keeps its value, while an unreadable one becomes 0.
void ZubUserTable::setUserData(const std::string& userId, const Json& record) {
    if (userId.empty() || !record.is_object()) return;
    uid = userId;
    auto read = [&](const char* key, auto take) {
        if (record.contains(key)) take(record[key]);
    };
    auto text = [](std::string& field) { return [&field](const Json& value) { field = json::textOf(value); }; };
    auto number = [](int& field) { return [&field](const Json& value) { field = lenientNumber(value); }; };
    // Flags travel as numbers: "1" is true, while "0", "-1" and an unreadable text are false.
    auto flag = [](bool& field) { return [&field](const Json& value) { field = lenientNumber(value) > 0; }; };
    read("fbUid", text(fbUid));
    // The field holds the form made for display, so that is also what a later upload sends.
    read("name", [this](const Json& value) { name = shownName(value); });
    read("avatarUrl", text(avatarUrl));
    read("defAvatar", number(defAvatar));
    read("brand", number(brandIdx));
    read("country", text(country));
    read("subscribed", flag(subscribed));
    read("battlePassVip", flag(battlePassVip));
    // A text shorter than one uid, such as "0", counts as no list. The friends known so far then
    // stay, rather than being cleared.
    const std::string friends = json::textOf(json::member(record, "friendList"));
    if (friends.size() >= kShortestUid) friendList = text::split(friends, ",");
}

// Without a record under the present uid, recordOf gives null, which setUserData ignores.
void ZubUserTable::updateUserData(const std::string& jsonData) { setUserData(uid, recordOf(jsonData, uid)); }

// Subscription and pass are open to everybody; avatar and badge are those chosen here.
std::string ZubUserTable::getUserTableAllJsonData() const {
    // These are the keys that setUserData reads back. One changed here alone would lose its field
    // on the next reading.
    return json::write({{"fbUid", fbUid},
                        {"name", name},
                        {"avatarUrl", avatarUrl},
                        {"country", country},
                        {"subscribed", "1"},
                        {"defAvatar", textOf(LocalDB::defAvatarIdx)},
                        {"brand", textOf(LocalDB::brandIdx)},
                        {"battlePassVip", "1"},
                        {"friendList", text::join(friendList, ",")}});
}
std::string ZubUserTable::getUserTableFriendListJsonData() const { return withMember("friendList", text::join(friendList, ",")); }
std::string ZubUserTable::getUseSubscribedInfoJsonData() const { return withMember("subscribed", "1"); }

// --- event

namespace {

// Ties a key of the record to an int field. Reading and writing walk the same rows, so a new
// number needs one row besides its field.
struct Number {
    const char* key;
    int ZubEventTable::*field;
};
// Kept apart from the parts because levels are held to the limits of the car, both when read and
// when written.
constexpr Number kLevels[] = {{"accLv", &ZubEventTable::accLv},
                              {"handleLv", &ZubEventTable::handleLv},
                              {"topSpdLv", &ZubEventTable::topSpdLv},
                              {"nosSpdLv", &ZubEventTable::nosSpdLv}};
constexpr Number kParts[] = {{"colorIdx", &ZubEventTable::colorIdx},       {"tailIdx", &ZubEventTable::tailIdx},
                             {"wheelIdx", &ZubEventTable::wheelIdx},       {"bumpersFIdx", &ZubEventTable::bumpersFIdx},
                             {"bumpersRIdx", &ZubEventTable::bumpersRIdx}, {"decalIdx", &ZubEventTable::decalIdx},
                             {"exhaustIdx", &ZubEventTable::exhaustIdx},   {"hoodIdx", &ZubEventTable::hoodIdx},
                             {"licenseIdx", &ZubEventTable::licenseIdx},   {"sideSkirtsIdx", &ZubEventTable::sideSkirtsIdx}};

// The number of upgrade prices is the highest level. With 5 prices, 9 becomes 5 and -2 becomes 0;
// a car without a config allows only 0.
int withinLevels(int level, int car) {
    const XGameConfigs::Car* config = XGameConfigs::carAt(car);
    return std::clamp(level, 0, config ? static_cast<int>(config->upgradePrices.size()) : 0);
}

// The match is part of the key, "trackFile2" for match 2, so the files of different matches do not
// share one entry.
std::string trackFileKey(int match) { return "trackFile" + std::to_string(match); }

// The closing # keeps edition 1 from being found in the mark of edition 12: "#roads1#" is no part
// of "#roads12#".
std::string roadsMark() { return "#roads" + std::to_string(kRoadEdition) + "#"; }
// Only a web link can be of other roads. A text that does not start with http passes, whatever it
// holds.
bool isOfOtherRoads(const std::string& link) { return link.starts_with("http") && link.find(roadsMark()) == link.npos; }

} // namespace

// With edition 3 and match 2 the link ends in "#roads3#zub2". In a URL this is the fragment, which
// belongs to the reader and not to the address of the file; isOfOtherRoads looks for the mark in
// it.
std::string ZubEventTable::runLink(const std::string& address, int match) {
    return address + roadsMark() + "zub" + std::to_string(match);
}

// When setEventData had to put a similar car into `carName`, the rating still goes by the one in
// `realCarName`. An unknown name is rated as car 0.
float ZubEventTable::performance() const {
    const int car = XGlobal::getCarIdxByName(realCarName.empty() ? carName : realCarName, 0);
    return XGlobal::calcCarPerformance(car, accLv, nosSpdLv, topSpdLv, handleLv, false);
}

ZubEventTable::Ptr ZubEventTable::createEventTableByUid(const std::string& userId, const std::string& eventTag) {
    auto table = std::make_shared<ZubEventTable>();
    table->uid = userId;
    table->dataTag = eventTag;
    return table;
}

// The rank belongs to the original's place in a list, so the copy gets the default, taken from a
// fresh table to keep that value defined in one place.
ZubEventTable::Ptr ZubEventTable::cloneEventTable(const Ptr& table) {
    if (!table) return nullptr;
    auto copy = std::make_shared<ZubEventTable>(*table);
    copy->nitroFxIdx = 0;
    copy->rankIdx = ZubEventTable().rankIdx;
    return copy;
}

// Null when the answer has no record of this player or when one of its numbers cannot be read. The
// half-filled table is dropped with the exception and never gets out.
ZubEventTable::Ptr ZubEventTable::createEventTable(const std::string& userId, const std::string& eventTag,
                                                   const std::string& jsonData) {
    const Json record = recordOf(jsonData, userId);
    if (userId.empty() || record.is_null()) return nullptr;
    try {
        auto table = std::make_shared<ZubEventTable>();
        table->setEventData(userId, eventTag, record);
        return table;
    } catch (const std::invalid_argument&) {
        return nullptr;
    }
}

std::vector<ZubEventTable::Ptr> ZubEventTable::createEventTableList(const std::string& eventTag, const std::string& jsonData) {
    std::vector<Ptr> tables;
    forEachPlayer(jsonData, [&](std::size_t, const std::string& uid, const Json& record) {
        if (uid.empty() || !record.is_object()) return;
        try {
            // Pushed before it is read: when setEventData throws, back() is the half-filled table,
            // and the handler puts one with only uid and tag in its place.
            tables.push_back(std::make_shared<ZubEventTable>());
            tables.back()->setEventData(uid, eventTag, record);
        } catch (const std::invalid_argument&) { // he keeps his place, so that he hides nobody
            tables.back() = createEventTableByUid(uid, eventTag);
        }
    });
    return tables;
}

// All or nothing: the counts are gathered first and written only after the whole answer was read.
// As with the profiles, entry n must carry the uid of table n.
void ZubEventTable::updateEventTableListLikeNum(const std::vector<Ptr>& tableList, const std::string& jsonData) {
    std::vector<std::pair<Ptr, int>> counts;
    try {
        forEachPlayer(jsonData, [&](std::size_t n, const std::string& uid, const Json& likes) {
            // An entry that is no text is passed over, whereas a text that is no number throws and
            // drops the whole batch.
            if (n < tableList.size() && tableList[n] && tableList[n]->uid == uid && likes.is_string())
                counts.emplace_back(tableList[n], strictNumber(likes));
        });
    } catch (const std::invalid_argument&) {
        return;
    }
    for (const auto& [table, likes] : counts) table->likeNum = likes;
}

// Throws std::invalid_argument at the first unreadable number, with earlier fields already
// changed, so call it on a table that can be thrown away. The order counts: the car is settled
// before the levels, whose limit it sets, and the match before the track file, whose key contains
// it.
void ZubEventTable::setEventData(const std::string& userId, const std::string& eventTag, const Json& record) {
    if (userId.empty() || record.is_null()) return;
    uid = userId;
    dataTag = eventTag;
    if (!record.is_object()) return;
    // Tells whether the key was there. An absent key keeps the field as it is; a present one must
    // hold a number.
    auto read = [&](const std::string& key, int& field) {
        const bool has = record.contains(key);
        if (has) field = strictNumber(record[key]);
        return has;
    };
    if (record.contains("carName")) carName = json::textOf(record["carName"]);
    // -1 tells an unknown name from car 0. Such a name, unless empty, is replaced by that of car
    // 0, and the levels below are held to that car.
    int car = XGlobal::getCarIdxByName(carName, -1);
    if (car < 0 && !carName.empty()) carName = XGlobal::getCarNameByIdx(0); // nobody's text
    car = std::max(car, 0);
    // A car that lacks its standard or its lowpoly entry gives way to a similar one. `realCarName`
    // keeps the name from the record for performance(), while the levels are held to the limits of
    // the substitute.
    if (const auto* config = XGameConfigs::carAt(car); config && (config->standard.empty() || config->lowpoly.empty())) {
        realCarName = carName;
        car = XGlobal::GetDownloadedSimilarCar(carName);
        carName = XGlobal::getCarNameByIdx(car);
    }
    read("time", time);
    // No run takes less than 1: a time of 0 or -5 becomes 1.
    time = std::max(time, 1);
    for (const auto& [key, field] : kLevels) {
        read(key, this->*field);
        // Done even when the key is missing, since the car may have changed under a level kept
        // from before.
        this->*field = withinLevels(this->*field, car);
    }
    for (const auto& [key, field] : kParts) read(key, this->*field);
    // Nested because the key depends on the number just read: with "2" only "trackFile2" is looked
    // at. A link made for other roads is emptied, as its run does not fit these; a missing key
    // leaves the field alone.
    if (read("curEvtMchIdx", curEventMatchIdx))
        if (const Json& file = json::member(record, trackFileKey(curEventMatchIdx)); !file.is_null())
            trackFile = isOfOtherRoads(json::textOf(file)) ? "" : json::textOf(file);
    read("likeNum", likeNum);
    const ParsePlayer* own = ownPlayer();
    // For the own player, known by either of his two ids, the score on this device replaces the
    // one from the backend. This happens only when the record has a score.
    if (read("score", score) && own && (uid == own->uid() || uid == own->user().fbUid)) score = LocalDB::getEventScore(dataTag);
}

std::string ZubEventTable::getEventTableAllJsonData() const {
    Json record = {{"dataTag", dataTag}, {"carName", carName}, {"time", textOf(time)}};
    const int car = XGlobal::getCarIdxByName(carName, 0);
    // Held to the car that goes up with them, so the record carries no level beyond that car's
    // upgrades.
    for (const auto& [key, field] : kLevels) record[key] = textOf(withinLevels(this->*field, car));
    for (const auto& [key, field] : kParts) record[key] = textOf(this->*field);
    record["curEvtMchIdx"] = textOf(curEventMatchIdx);
    // The same key that setEventData looks for. Only the file of the present match goes up.
    record[trackFileKey(curEventMatchIdx)] = trackFile;
    if (!ownPlayer() || ownPlayer()->uid() != uid) record["likeNum"] = textOf(likeNum); // others count the own ones
    record["score"] = textOf(score);
    return json::write(record);
}

std::string ZubEventTable::getEventTableLikeNumJsonData() const { return withMember("likeNum", textOf(likeNum)); }

std::string ZubEventTable::getEventTableTrackFileJsonData(int matchDataIdx, const std::string& fileUrl) const {
    auto complain = [](const std::string& what) { Log::error("Catched!!!EventTable.getEventTableTrackFileJsonData, " + what); };
    // An upload may end after the record has moved on to another match. Its file must not be
    // entered there, so the result is "".
    if (matchDataIdx < 0 || matchDataIdx != curEventMatchIdx) {
        complain(fmt::format("RealMatchDataIdx:::{}, EventTable.curEventMatchIdx:::{}", matchDataIdx, curEventMatchIdx));
        return "";
    }
    // A different link is only logged; what goes up is the given one, not the field.
    if (fileUrl != trackFile) complain("RealTrackFile:::" + fileUrl + ", EventTable.trackFile:::" + trackFile);
    return json::write(Json{{trackFileKey(matchDataIdx), fileUrl}});
}

// --- revenge

ZubRevengeTable::Ptr ZubRevengeTable::createRevengeTableByUid(const std::string& userId, const std::string& rankTag) {
    auto table = std::make_shared<ZubRevengeTable>();
    table->uid = userId;
    table->dataTag = rankTag;
    return table;
}

ZubRevengeTable::Ptr ZubRevengeTable::createRevengeTable(const std::string& userId, const std::string& rankTag,
                                                         const std::string& jsonData) {
    const Json record = recordOf(jsonData, userId);
    if (userId.empty() || record.is_null()) return nullptr;
    auto table = std::make_shared<ZubRevengeTable>();
    table->setRevengeData(userId, rankTag, record);
    return table;
}

void ZubRevengeTable::setRevengeData(const std::string& userId, const std::string& rankTag, const Json& record) {
    if (userId.empty() || record.is_null()) return;
    uid = userId;
    dataTag = rankTag;
    // A list in the record replaces the old one whole; without one the old list stays.
    if (const Json& list = json::member(record, "revengeList"); !list.is_null())
        revengeList = text::split(json::textOf(list), ",");
}

// Spare: nothing in the game calls these.

static void addOnce(std::vector<std::string>& list, const std::string& uid) {
    // A uid that is already there keeps its place.
    if (!std::ranges::count(list, uid)) list.push_back(uid);
}

// Unlike setUserTableListByUserData, this makes the tables from the answer itself and needs no
// list to match it.
std::vector<ZubUserTable::Ptr> ZubUserTable::createUserTableListByUserData(const std::string& jsonData) {
    std::vector<Ptr> tables;
    forEachPlayer(jsonData, [&](std::size_t, const std::string& uid, const Json& record) {
        if (!uid.empty() && record.is_object()) tables.emplace_back(createUserTableByUid(uid))->setUserData(uid, record);
    });
    return tables;
}

// Takes a uid that is already in the list a second time; addUniqueFriend does not.
void ZubUserTable::addFriend(const std::string& friendUid) {
    if (friendUid.size() >= kShortestUid) friendList.push_back(friendUid);
}
void ZubUserTable::addUniqueFriend(const std::string& friendUid) {
    if (friendUid.size() >= kShortestUid) addOnce(friendList, friendUid);
}

void ZubEventTable::updateEventData(const std::string& eventTag, const std::string& jsonData) {
    // Works on a copy, because setEventData can throw halfway. The copy is moved back only when
    // the whole record was readable.
    ZubEventTable fresh = *this;
    // Emptied first, so that a record without a file does not leave the link of an earlier run in
    // place.
    fresh.trackFile.clear();
    const Json record = recordOf(jsonData, uid);
    if (record.is_null()) return;
    try {
        fresh.setEventData(uid, eventTag, record);
        *this = std::move(fresh);
    } catch (const std::invalid_argument&) { // keeps what it has
    }
}

void ZubRevengeTable::addUniqueRevenger(const std::string& revengerUid) { addOnce(revengeList, revengerUid); }

std::string ZubRevengeTable::getRevengeTableJsonData() const {
    return json::write({{"dataTag", dataTag}, {"revengeList", text::join(revengeList, ",")}});
}
