/*
 * Keeps players, their fields, scores, marks, likes and the list of their files in one SQLite
 * database. Opening it checks it, brings older tables up to date and moves a damaged file aside
 * for a new one. Methods get cached statements through `query`; writes that belong together stand
 * in a Change, which undoes them unless `keep` is reached. Many limits shrink with the free space
 * that the caller passes in. Rows past their `until` are hidden from some reads and go in
 * `forgetExpired`. Nothing here takes a lock, and the cached statements are shared, so calls must
 * not overlap.
 */
#include "backend/Records.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/io/Hash.h"
#include "engine/io/Json.h"

namespace backend {
namespace {

constexpr std::int64_t kMonth = 30 * 86400; // s
constexpr std::int64_t kTogether = 86400;   // s within which houses share the begin of a list

// Of one record, as it is written out. That of an event has 27 fields and less than 1 KB.
constexpr std::size_t kMostRecordBytes = 20000;
// Of one player.
constexpr std::int64_t kMostPlayerFields = 2000, kMostPlayerBytes = 256 << 10;
constexpr int kMostScores = 100; // lists that he stands in
constexpr int kMostBegun = 16;   // lists in a month
constexpr int kMostLikes = 300;  // that are not forgotten yet
constexpr std::int64_t kMostFiles = 100, kMostFileBytes = 16 << 20;
// Of one house.
constexpr int kMostNewcomers = 100;                     // in a month
constexpr std::int64_t kMostHouseFileBytes = 512 << 20; // a player's 50 runs, and as many of each newcomer
// Of all.
constexpr std::int64_t kMostOfAll = std::int64_t{4} << 30; // bytes of files
constexpr std::int64_t kMostPlayers = 50000;

constexpr std::int64_t kVisitor = 2 * 86400;    // s after which one who left nothing is forgotten
constexpr std::int64_t kEmptyList = 2 * kMonth; // and a list in which nobody stands
constexpr std::int64_t kForgottenAtOnce = 500;  // rows of each table

// What a player may have of something: no more than a part of what is free on the disk, or those who came first had all of it.
std::int64_t shareOf(std::uintmax_t free, std::int64_t most, std::uintmax_t parts) {
    // With 10 MB free and 16 KB a part, a player may have 640 fields instead of 2000. The smaller
    // value is chosen before the cast, so that a huge disk cannot turn negative.
    return static_cast<std::int64_t>(std::min(free / parts, static_cast<std::uintmax_t>(most)));
}

// The disk has its room back at once: what a flood has left would be missing for runs.
constexpr const char* kTables = R"(
PRAGMA auto_vacuum = FULL;
VACUUM;
CREATE TABLE IF NOT EXISTS players (uid TEXT PRIMARY KEY, device TEXT UNIQUE NOT NULL, joined INTEGER) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS fields (uid TEXT, record TEXT, field TEXT, value TEXT, until INTEGER,
                                   PRIMARY KEY (uid, record, field)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS scores (list TEXT, uid TEXT, score INTEGER, until INTEGER, PRIMARY KEY (list, uid)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS listsOf ON scores (uid);
CREATE TABLE IF NOT EXISTS lists (list TEXT PRIMARY KEY, since INTEGER) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS marks (uid TEXT, what TEXT, PRIMARY KEY (uid, what)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS marksBy ON marks (what);
CREATE TABLE IF NOT EXISTS files (name TEXT PRIMARY KEY, uid TEXT, size INTEGER, until INTEGER) WITHOUT ROWID;
)";
// What came later, for new files and older ones alike.
constexpr const char* kHouses = R"(
BEGIN;
ALTER TABLE players ADD COLUMN house TEXT NOT NULL DEFAULT '';
CREATE INDEX playersOf ON players (house);
ALTER TABLE lists ADD COLUMN uid TEXT NOT NULL DEFAULT '';
CREATE INDEX listsBy ON lists (uid);
CREATE TABLE likes (uid TEXT, what TEXT, until INTEGER, PRIMARY KEY (uid, what)) WITHOUT ROWID;
CREATE INDEX filesOf ON files (uid);
CREATE INDEX fieldsUntil ON fields (until);
PRAGMA user_version = 1;
COMMIT;
)";
// From one begin for each list to one for each list and house. Old begins get the house '', where
// `beginOf` still finds them for others during a day. The version changes in the same transaction,
// so a start that was broken off does the step again.
constexpr const char* kBegins = R"(
BEGIN;
CREATE TABLE begins (list TEXT, house TEXT, since INTEGER, uid TEXT, PRIMARY KEY (list, house)) WITHOUT ROWID;
CREATE INDEX beginsBy ON begins (uid);
INSERT INTO begins SELECT list, '', since, uid FROM lists;
DROP TABLE lists;
PRAGMA user_version = 2;
COMMIT;
)";
// Older files begin with the day on which the last player came.
constexpr const char* kCalendar = R"(
BEGIN;
CREATE TABLE calendar (over INTEGER, least INTEGER, latest INTEGER, watched INTEGER);
INSERT INTO calendar SELECT 0, max(joined), max(joined), 0 FROM players;
PRAGMA user_version = 3;
COMMIT;
)";
// SQLite's own check does not see a damaged name.
constexpr const char* kAllColumns = R"(
SELECT uid, device, joined, house FROM players LIMIT 0;
SELECT uid, record, field, value, until FROM fields LIMIT 0;
SELECT list, uid, score, until FROM scores LIMIT 0;
SELECT list, house, since, uid FROM begins LIMIT 0;
SELECT uid, what FROM marks LIMIT 0;
SELECT uid, what, until FROM likes LIMIT 0;
SELECT name, uid, size, until FROM files LIMIT 0;
SELECT over, least, latest, watched FROM calendar LIMIT 0;
)";
// What each house keeps, in bytes, and each player; one without a house keeps for himself. Counted at each start, then along with
// the files: to add up a house of 30,000 for each that gives way would hold up everybody. What each file needs beside it: one
// block, and one of the names that a disk has for 16 KB each.
constexpr const char* kKept = R"(
PRAGMA temp_store = MEMORY;
CREATE TEMP VIEW keepers AS SELECT uid, iif(house = '', uid, house) AS keeper FROM players;
CREATE TEMP TABLE kept (keeper TEXT PRIMARY KEY, bytes INTEGER) WITHOUT ROWID;
CREATE TEMP TABLE keptBy (uid TEXT PRIMARY KEY, bytes INTEGER) WITHOUT ROWID;
INSERT INTO kept SELECT keeper, sum(size + 16384) FROM files JOIN keepers USING (uid) GROUP BY keeper;
INSERT INTO keptBy SELECT uid, sum(size + 16384) FROM files GROUP BY uid;
CREATE TEMP TRIGGER fileComes AFTER INSERT ON files BEGIN
    INSERT OR IGNORE INTO kept SELECT keeper, 0 FROM keepers WHERE uid = new.uid;
    UPDATE kept SET bytes = bytes + new.size + 16384 WHERE keeper = (SELECT keeper FROM keepers WHERE uid = new.uid);
    INSERT INTO keptBy VALUES (new.uid, new.size + 16384) ON CONFLICT DO UPDATE SET bytes = bytes + excluded.bytes;
END;
CREATE TEMP TRIGGER fileGoes AFTER DELETE ON files BEGIN
    UPDATE kept SET bytes = bytes - old.size - 16384 WHERE keeper = (SELECT keeper FROM keepers WHERE uid = old.uid);
    UPDATE keptBy SET bytes = bytes - old.size - 16384 WHERE uid = old.uid;
END;
)";

// A file that is busy, or a disk that is full, is no damage: the file stays in its place and the
// constructor throws.
bool isDamage(int result) { // SQLITE_ERROR: a table of another shape
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || result == SQLITE_ERROR;
}

// With what SQLite keeps beside it.
std::filesystem::path moveAside(const std::filesystem::path& file) {
    std::string aside;
    // Takes the first free name, ".damaged1", then ".damaged2", so that an earlier damaged file is
    // not overwritten.
    for (int i = 1; aside.empty() || std::filesystem::exists(aside); ++i) aside = file.string() + ".damaged" + std::to_string(i);
    std::error_code ignored; // often there is none
    // These go along, or they would lie beside the new database of the same name. Only the last
    // rename, of the database itself, may throw.
    for (const char* part : {"-wal", "-shm", "-journal"}) std::filesystem::rename(file.string() + part, aside + part, ignored);
    std::filesystem::rename(file, aside);
    return aside;
}

// The uuid is all that a player proves himself with: it is not kept, only what tells it again.
std::string digest(const std::string& uuid) { return hash::md5("device " + uuid + hash::md5(uuid)); }

std::string newUid(std::optional<std::mt19937>& foreseen) {
    std::random_device random;
    // 32 signs, without l, o, 0 and 1, which are easily mixed up. As 32 divides the range of both
    // generators, each sign is equally likely.
    constexpr std::string_view signs = "abcdefghijkmnpqrstuvwxyz23456789";
    std::string uid = "p";
    for (int i = 0; i < 11; ++i) uid += signs[(foreseen ? (*foreseen)() : random()) % signs.size()];
    return uid;
}

} // namespace

// One use of a prepared statement.
class Records::Query {
public:
    Query(sqlite3* database, sqlite3_stmt* statement) : database_(database), statement_(statement) {}
    Query(const Query&) = delete;
    ~Query() {
        // The statement stays in the cache, so it must be left ready for its next use. Until the
        // reset a read that was not finished would stay open.
        sqlite3_reset(statement_);
        sqlite3_clear_bindings(statement_);
    }
    Query& operator<<(const std::string& text) {
        // Values are bound in the order of the `<<`, counted from 1, which is also what ?1, ?2 and
        // ?3 refer to. SQLite makes its own copy, as the text may be a temporary.
        sqlite3_bind_text(statement_, ++bound_, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
        return *this;
    }
    Query& operator<<(std::int64_t number) {
        sqlite3_bind_int64(statement_, ++bound_, number);
        return *this;
    }
    bool next() {
        int result = sqlite3_step(statement_);
        // A broken constraint or a full disk ends up here too, so writes throw where they are not
        // done.
        if (result != SQLITE_ROW && result != SQLITE_DONE)
            throw std::runtime_error(std::string("records: ") + sqlite3_errmsg(database_));
        return result == SQLITE_ROW;
    }
    std::string text(int column) const {
        // The text is asked for before its length, as SQLite may have to convert the value first.
        // NULL becomes "".
        const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
        return value ? std::string(value, static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))) : "";
    }
    std::int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }
    // Of a question with one answer or none.
    std::int64_t number() { return next() ? number(0) : 0; }
    std::string text() { return next() ? text(0) : ""; }

private:
    sqlite3* database_;
    sqlite3_stmt* statement_;
    int bound_ = 0;
};

// Several statements that count together, once they are kept.
class Records::Change {
public:
    // Takes the right to write at once, so that what is read inside still holds when it is
    // written. Changes cannot be nested: a second BEGIN fails.
    explicit Change(Records& records) : records_(records) { records.run("BEGIN IMMEDIATE"); }
    Change(const Change&) = delete;
    ~Change() {
        // After COMMIT, or when SQLite itself has rolled back after an error, there is no
        // transaction left to undo.
        if (!sqlite3_get_autocommit(records_.database_)) sqlite3_exec(records_.database_, "ROLLBACK", nullptr, nullptr, nullptr);
    }
    void keep() { records_.run("COMMIT"); }

private:
    Records& records_;
};

Records::Records(const std::filesystem::path& file, std::uint64_t seed) {
    // With a seed other than 0 the ids come in the same order at each run; otherwise they are
    // random.
    if (seed) foreseenIds_.emplace(static_cast<std::uint32_t>(seed));
    int result = open(file);
    if (isDamage(result)) {
        putAside_ = moveAside(file);
        result = open(file);
    }
    // By now `open` has closed the database, so the words come from the code alone.
    if (result != SQLITE_OK)
        throw std::runtime_error("the records in '" + file.string() + "' cannot be opened: " + sqlite3_errstr(result));
}

int Records::open(const std::filesystem::path& file) {
    // The mask belongs to the whole process and is put back at once, whether or not the file could
    // be opened.
    const mode_t before = umask(077); // nobody else reads it
    int result =
        sqlite3_open_v2(file.c_str(), &database_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOFOLLOW, nullptr);
    umask(before);
    // After the first failure `result` stays as it is, and the further steps do nothing and give
    // "".
    auto step = [&](const char* statements) { // gives the last value of the last row
        std::string last;
        auto take = [](void* text, int, char** row, char**) { return *static_cast<std::string*>(text) = *row ? *row : "", 0; };
        if (result == SQLITE_OK) result = sqlite3_exec(database_, statements, take, &last, nullptr);
        return last;
    };
    if (result == SQLITE_OK) sqlite3_busy_timeout(database_, 2000);
    // Other processes are kept out: their writes would pass by the triggers that count in `kept`,
    // which belong to this connection alone. FULL has each commit reach the disk before it counts
    // as done.
    step("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL");
    if (step("PRAGMA integrity_check(1)") != "ok" && result == SQLITE_OK) result = SQLITE_CORRUPT;
    // Only its head can forbid writing to a file that may be written.
    if (result == SQLITE_OK && sqlite3_db_readonly(database_, "main") == 1 && access(file.c_str(), W_OK) == 0)
        result = SQLITE_CORRUPT;
    // A new file has version 0 and passes through all the steps up to 3, as each `if` asks again.
    // `kTables` stands outside a transaction, since VACUUM cannot run in one; IF NOT EXISTS lets
    // it be repeated.
    if (step("PRAGMA user_version") == "0") step(kTables), step(kHouses);
    if (step("PRAGMA user_version") == "1") step(kBegins);
    if (step("PRAGMA user_version") == "2") step(kCalendar);
    // Reads no rows. A missing table or column already fails when the statement is prepared, with
    // SQLITE_ERROR, which `isDamage` takes for damage.
    step(kAllColumns);
    step(kKept);
    // SQLite gives out a handle even when opening fails. The constructor may call `open` again or
    // throw, and in neither case would anybody else close this one.
    if (result != SQLITE_OK) sqlite3_close(std::exchange(database_, nullptr));
    return result;
}

Records::~Records() {
    // SQLite does not close a database that still has statements.
    for (auto& [text, statement] : prepared_) sqlite3_finalize(statement);
    sqlite3_close(database_);
}

void Records::run(const char* statements) {
    if (sqlite3_exec(database_, statements, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(database_));
}

Records::Query Records::query(const char* text) {
    // One statement for each text, prepared at its first use. Two Query objects with the same text
    // must not live at once: they would step and bind the same statement.
    sqlite3_stmt*& statement = prepared_[text];
    if (!statement && sqlite3_prepare_v2(database_, text, -1, &statement, nullptr) != SQLITE_OK)
        throw std::runtime_error(std::string("records: ") + sqlite3_errmsg(database_));
    return {database_, statement};
}

std::string Records::recognise(const std::string& uuid) {
    // Gives "" for an unknown one. Players are found again by this digest alone, so another way to
    // compute it would lose all who are already here.
    return (query("SELECT uid FROM players WHERE device = ?") << digest(uuid)).text();
}

std::string Records::welcome(const std::string& uuid, const std::string& address, std::int64_t now) {
    if (query("SELECT count(*) FROM players").number() >= kMostPlayers) throw std::runtime_error("there are too many players");
    // The house is the first 12 signs of the address's digest. Without an address it is '', and
    // newcomers are not limited by it.
    const std::string house = address.empty() ? "" : digest(address).substr(0, 12);
    if (!house.empty() &&
        (query("SELECT count(*) FROM players WHERE house = ? AND joined > ?") << house << now - kMonth).number() >=
            kMostNewcomers)
        return "";
    // Nobody looks whether the id is taken: uid is the primary key, and the insert would throw.
    const std::string uid = newUid(foreseenIds_);
    (query("INSERT INTO players VALUES (?, ?, ?, ?)") << uid << digest(uuid) << now << house).next();
    return uid;
}

std::string Records::houseOf(const std::string& uid) { return (query("SELECT house FROM players WHERE uid = ?") << uid).text(); }

std::int64_t Records::joined(const std::string& uid) {
    return (query("SELECT joined FROM players WHERE uid = ?") << uid).number();
}

// Changes only a day that lies in the future or before the earliest one that the calendar accepts,
// as a wrong clock may have left it.
void Records::correctJoined(const std::string& uid, std::int64_t now) {
    (query("UPDATE players SET joined = ?1 WHERE uid = ?2 AND joined NOT BETWEEN ?3 AND ?1") << now << uid << Calendar::kEarliest)
        .next();
}

bool Records::exists(const std::string& uid) { return (query("SELECT 1 FROM players WHERE uid = ?") << uid).next(); }

Records::Texts Records::fields(const std::string& uid, const std::string& key, std::int64_t now) {
    Texts all;
    Query rows = query("SELECT field, value FROM fields WHERE uid = ? AND record = ? AND until > ?");
    rows << uid << key << now;
    while (rows.next()) all[rows.text(0)] = rows.text(1);
    return all;
}

// Two more for the colon and the comma.
std::size_t Records::sizeOf(const std::string& field, const std::string& value) {
    return json::write(field).size() + json::write(value).size() + 2;
}

bool Records::setFields(const std::string& uid, const std::string& key, const Texts& changed, std::int64_t until,
                        std::uintmax_t free) {
    // What was kept under wider limits may stay, but not grow.
    auto measure = [&] {
        // The time 0 also lets in rows that have run out but are not deleted yet, as they still
        // take room.
        const Texts record = fields(uid, key, 0);
        std::size_t bytes = 0;
        for (const auto& [field, value] : record) bytes += sizeOf(field, value);
        // Cast to a blob, since length() of a text counts characters and not bytes.
        Query all = query("SELECT count(*), total(length(CAST(record || field || value AS BLOB))) FROM fields WHERE uid = ?");
        (all << uid).next();
        return std::array<std::int64_t, 4>{std::ssize(record), static_cast<std::int64_t>(bytes), all.number(0), all.number(1)};
    };
    // In the same order as the four values from `measure`: fields and bytes of this record, then
    // fields and bytes of the player.
    const std::array<std::int64_t, 4> most = {kMostFields, kMostRecordBytes, shareOf(free, kMostPlayerFields, 16 << 10),
                                              shareOf(free, kMostPlayerBytes, 256)};
    if (changed.size() > kMostFields) return false;
    Change change(*this);
    const auto before = measure();
    for (const auto& [field, value] : changed)
        (query("INSERT OR REPLACE INTO fields VALUES (?, ?, ?, ?, ?)") << uid << key << field << value << until).next();
    const auto after = measure();
    // Where 640 fields are allowed and 700 are there, values may be replaced, but a 701st field is
    // refused. Returning without `keep` undoes the writes above.
    for (std::size_t i = 0; i < most.size(); ++i)
        if (after[i] > std::max(most[i], before[i])) return false;
    change.keep();
    return true;
}

bool Records::like(const std::string& by, const std::string& uid, const std::string& key, int likes, std::int64_t until,
                   std::uintmax_t free) {
    const std::string what = "like " + uid + ' ' + key;
    // Liked before counts as done and leaves the number alone. A like may stand among the marks or
    // in the table of likes.
    if (isMarked(by, what) || (query("SELECT 1 FROM likes WHERE uid = ? AND what = ?") << by << what).next()) return true;
    if ((query("SELECT count(*) FROM likes WHERE uid = ?") << by).number() >= shareOf(free, kMostLikes, 64 << 10)) return false;
    // The like and the new number go together. `likes` is the number itself, written as it is
    // given, not added; the record keeps the later of the two ends.
    Change change(*this);
    (query("INSERT INTO likes VALUES (?, ?, ?)") << by << what << until).next();
    (query("INSERT INTO fields VALUES (?, ?, 'likeNum', ?, ?) "
           "ON CONFLICT DO UPDATE SET value = excluded.value, until = max(until, excluded.until)")
     << uid << key << std::to_string(likes) << until)
        .next();
    change.keep();
    return true;
}

std::vector<Score> Records::scores(const std::string& list, std::int64_t now) {
    std::vector<Score> all;
    // LEFT JOIN, so a score whose player is gone still comes, with the house "".
    Query rows = query("SELECT uid, score, house FROM scores LEFT JOIN players USING (uid) WHERE list = ? AND until > ?");
    rows << list << now;
    while (rows.next()) all.push_back({rows.text(0), static_cast<int>(rows.number(1)), rows.text(2)});
    return all;
}

bool Records::setScore(const std::string& list, const std::string& uid, int score, std::int64_t until, std::int64_t now,
                       std::uintmax_t free) {
    {
        // Gives 0 if he already stands in this list: with 100 lists he may still renew a score in
        // each of them, but not enter another. The new score replaces the old one even if it is
        // lower.
        Query lists = query("SELECT count(*) FROM scores WHERE uid = ?1 AND until > ?3 "
                            "AND NOT EXISTS (SELECT 1 FROM scores WHERE uid = ?1 AND list = ?2)");
        lists << uid << list << now;
        if (lists.next() && lists.number(0) >= shareOf(free, kMostScores, 256 << 10)) return false;
    }
    (query("INSERT OR REPLACE INTO scores VALUES (?, ?, ?, ?)") << list << uid << std::int64_t(score) << until).next();
    return true;
}

void Records::removeScore(const std::string& list, const std::string& uid) {
    (query("DELETE FROM scores WHERE list = ? AND uid = ?") << list << uid).next();
}

std::int64_t Records::beginOf(const std::string& list, const std::string& asker, std::int64_t now) {
    const std::string house = houseOf(asker);
    {
        Query known = query("SELECT since FROM begins WHERE list = ? AND house = ?");
        known << list << house;
        // A begin that lies in the future, as after a clock was set back, is worked out anew and
        // replaced below.
        if (known.next() && known.number(0) <= now) return known.number(0);
    }
    // The earliest begin that another house got within the last day, else now. If one house began
    // at 1,000,000, another that asks at 1,050,000 shares this begin, while one that asks at
    // 1,100,000 gets its own. As the shared time is what is stored, the day does not stretch from
    // house to house.
    const std::int64_t since = (query("SELECT ifnull(min(since), ?1) FROM begins WHERE list = ?2 AND since BETWEEN ?3 AND ?1")
                                << now << list << now - kTogether)
                                   .number();
    // Who has begun 16 lists within a month, or has no id, still gets an answer, but it is not
    // stored.
    if (!asker.empty() &&
        (query("SELECT count(*) FROM begins WHERE uid = ? AND since > ?") << asker << now - kMonth).number() < kMostBegun) {
        try {
            (query("INSERT OR REPLACE INTO begins VALUES (?, ?, ?, ?)") << list << house << since << asker).next();
        } catch (const std::runtime_error&) { // on a full disk he may still look
        }
    }
    return since;
}

bool Records::isMarked(const std::string& uid, const std::string& what) {
    return (query("SELECT 1 FROM marks WHERE uid = ? AND what = ?") << uid << what).next();
}

// True the first time only, so that a caller can tie to it what may happen once.
bool Records::markOnce(const std::string& uid, const std::string& what) {
    if (isMarked(uid, what)) return false;
    (query("INSERT INTO marks VALUES (?, ?)") << uid << what).next();
    return true;
}

int Records::countOf(const std::string& what) {
    Query count = query("SELECT count(*) FROM marks WHERE what = ?");
    count << what;
    return count.next() ? static_cast<int>(count.number(0)) : 0;
}

std::optional<std::vector<std::string>> Records::addFile(const std::string& name, const std::string& uid, std::int64_t size,
                                                         std::int64_t until, std::uintmax_t free) {
    // The name under which `kept` counts him: his house, or himself if he has none.
    const std::string house = houseOf(uid), own = house.empty() ? uid : house;
    const auto all = [&] { return query("SELECT total(bytes) FROM kept").number(); };
    // Where something else has filled the disk, what is there may stay.
    const std::int64_t most = std::max(all(), static_cast<std::int64_t>(std::min<std::uintmax_t>(kMostOfAll, free)));
    // Deleted and inserted, not replaced: REPLACE would by default not fire the trigger
    // `fileGoes`, and the old size would stay in the count.
    Change change(*this);
    (query("DELETE FROM files WHERE name = ?") << name).next();
    (query("INSERT INTO files VALUES (?, ?, ?, ?)") << name << uid << size << until).next();
    Query his = query("SELECT count(*), total(size) FROM files WHERE uid = ?");
    (his << uid).next();
    // His own limits take the bare sizes, with the new file among them. The limits of houses below
    // count 16 KB more for each file: 60,000 bytes are 76,384 there.
    if (his.number(0) > kMostFiles || his.number(1) > kMostFileBytes) return {};
    std::vector<std::string> gaveWay;
    while (true) {
        // If the fullest is within its limit, so are all the others. Among equals his own house
        // comes first, so that he does not push out those who have no more than he.
        Query fullest = query("SELECT keeper, bytes FROM kept ORDER BY bytes DESC, keeper = ? DESC LIMIT 1");
        (fullest << own).next();
        if (fullest.number(1) <= kMostHouseFileBytes && all() <= most) break;
        // Within that house it falls on the player who keeps the most, and among equals on the one
        // who is adding.
        const std::string who = (query("SELECT uid FROM players JOIN keptBy USING (uid) WHERE house = ?1 OR uid = ?1 "
                                       "ORDER BY bytes DESC, uid = ?2 DESC, uid LIMIT 1")
                                 << fullest.text(0) << uid)
                                    .text();
        // He would have to give way himself, so the file is refused. This also brings back what
        // others lost in earlier rounds.
        if (who == uid) return {};
        // The file that would run out first. Only its row goes here, and the caller gets the name.
        // The trigger lowers the counts, so that the next round sees the new state.
        gaveWay.push_back((query("SELECT name FROM files WHERE uid = ? ORDER BY until LIMIT 1") << who).text());
        (query("DELETE FROM files WHERE name = ?") << gaveWay.back()).next();
    }
    change.keep();
    return gaveWay;
}

std::string Records::ownerOf(const std::string& file) { return (query("SELECT uid FROM files WHERE name = ?") << file).text(); }

std::vector<std::string> Records::expiredFiles(std::int64_t now) {
    std::vector<std::string> names;
    // The same rows, order and limit as in `forgetExpired`. Called before it with the same `now`,
    // and with no change between, this names just the files whose rows go there.
    Query rows = query("SELECT name FROM files WHERE until <= ? ORDER BY name LIMIT ?");
    rows << now << kForgottenAtOnce;
    while (rows.next()) names.push_back(rows.text(0));
    return names;
}

// One round, at most 500 rows of each table, so that a large backlog does not hold up everything
// else. False means that a table reached the limit and another round is needed.
bool Records::forgetExpired(std::int64_t now) {
    bool isAll = true;
    Change change(*this);
    auto forget = [&](const char* statement, std::int64_t before) {
        (query(statement) << before << kForgottenAtOnce).next();
        // Exactly 500 also counts as not done; the next round then finds nothing more.
        if (sqlite3_changes(database_) >= kForgottenAtOnce) isAll = false;
    };
    forget("DELETE FROM files WHERE name IN (SELECT name FROM files WHERE until <= ? ORDER BY name LIMIT ?)", now);
    forget("DELETE FROM fields WHERE (uid, record, field) IN (SELECT uid, record, field FROM fields WHERE until <= ? LIMIT ?)",
           now);
    forget("DELETE FROM scores WHERE (list, uid) IN (SELECT list, uid FROM scores WHERE until <= ? LIMIT ?)", now);
    forget("DELETE FROM likes WHERE (uid, what) IN (SELECT uid, what FROM likes WHERE until <= ? LIMIT ?)", now);
    forget("DELETE FROM begins WHERE (list, house) IN (SELECT list, house FROM begins AS l WHERE since < ? "
           "AND NOT EXISTS (SELECT 1 FROM scores WHERE list = l.list) LIMIT ?)",
           now - kEmptyList);
    // Comes last: what has run out above no longer holds a player. He must not go before his
    // files, as the trigger `fileGoes` finds his house through his row. Likes and begun lists do
    // not hold him.
    forget(
        "DELETE FROM players WHERE uid IN (SELECT uid FROM players AS p WHERE joined < ? "
        "AND NOT EXISTS (SELECT 1 FROM fields WHERE uid = p.uid) AND NOT EXISTS (SELECT 1 FROM scores WHERE uid = p.uid) "
        "AND NOT EXISTS (SELECT 1 FROM marks WHERE uid = p.uid) AND NOT EXISTS (SELECT 1 FROM files WHERE uid = p.uid) LIMIT ?)",
        now - kVisitor);
    change.keep();
    return isAll;
}

Calendar::Memory Records::calendar() {
    Query row = query("SELECT over, least, latest, watched FROM calendar");
    if (!row.next()) return {};
    // With no players at the time the table was made, `least` and `latest` are NULL and read as 0.
    return {row.number(0), row.number(1), row.number(2), row.number(3)};
}

// The table has the one row that was made with it, so no WHERE is needed; `date` goes into the
// column `latest`.
void Records::remember(const Calendar::Memory& calendar) {
    (query("UPDATE calendar SET over = ?, least = ?, latest = ?, watched = ?")
     << calendar.over << calendar.least << calendar.date << calendar.watched)
        .next();
}

} // namespace backend
