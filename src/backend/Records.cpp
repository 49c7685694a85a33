#include "backend/Records.h"

#include <random>
#include <stdexcept>

#include <sqlite3.h>
#include <sys/stat.h>

#include "engine/io/Hash.h"

namespace backend {
namespace {

constexpr int kMostRecordFields = 200;          // of one record
constexpr std::int64_t kMostOfPlayer = 1 << 20; // bytes in all his records
constexpr int kMostScores = 100;                // lists that one player stands in
constexpr int kMostLists = 10000;               // whose beginning is kept
constexpr int kMostFiles = 100;                 // of one player, and their
constexpr std::int64_t kMostFileBytes = 64 << 20;
constexpr std::int64_t kMostOfAll = std::int64_t{4} << 30; // bytes of everybody's files
constexpr std::int64_t kMostPlayers = 50000;
constexpr std::int64_t kVisitor = 2 * 86400; // s after which one who left nothing is forgotten

constexpr const char* kTables = R"(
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

// The uuid is all that a player proves himself with: it is not kept, only what tells it again.
std::string digest(const std::string& uuid) { return hash::md5("device " + uuid + hash::md5(uuid)); }

std::string newUid() {
    constexpr std::string_view signs = "abcdefghijkmnpqrstuvwxyz23456789";
    std::random_device random;
    std::string uid = "p";
    for (int i = 0; i < 11; ++i) uid += signs[random() % signs.size()];
    return uid;
}

} // namespace

// One use of a prepared statement.
class Records::Query {
public:
    Query(sqlite3* database, sqlite3_stmt* statement) : database_(database), statement_(statement) {}
    Query(const Query&) = delete;
    ~Query() {
        sqlite3_reset(statement_);
        sqlite3_clear_bindings(statement_);
    }
    Query& operator<<(const std::string& text) {
        sqlite3_bind_text(statement_, ++bound_, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
        return *this;
    }
    Query& operator<<(std::int64_t number) {
        sqlite3_bind_int64(statement_, ++bound_, number);
        return *this;
    }
    bool next() {
        int result = sqlite3_step(statement_);
        if (result != SQLITE_ROW && result != SQLITE_DONE)
            throw std::runtime_error(std::string("records: ") + sqlite3_errmsg(database_));
        return result == SQLITE_ROW;
    }
    std::string text(int column) const {
        const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
        return value ? std::string(value, static_cast<std::size_t>(sqlite3_column_bytes(statement_, column))) : "";
    }
    std::int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }

private:
    sqlite3* database_;
    sqlite3_stmt* statement_;
    int bound_ = 0;
};

Records::Records(const std::filesystem::path& file) {
    const mode_t before = umask(077); // nobody else reads it
    int result =
        sqlite3_open_v2(file.c_str(), &database_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOFOLLOW, nullptr);
    umask(before);
    try {
        if (result != SQLITE_OK) throw std::runtime_error(sqlite3_errstr(result));
        sqlite3_busy_timeout(database_, 2000);
        run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL");
        run(kTables);
    } catch (const std::exception& fault) {
        sqlite3_close(database_);
        throw std::runtime_error("the records in '" + file.string() + "' cannot be opened: " + fault.what());
    }
}

Records::~Records() {
    for (auto& [text, statement] : prepared_) sqlite3_finalize(statement);
    sqlite3_close(database_);
}

void Records::run(const char* statements) {
    if (sqlite3_exec(database_, statements, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(database_));
}

Records::Query Records::query(const char* text) {
    sqlite3_stmt*& statement = prepared_[text];
    if (!statement && sqlite3_prepare_v2(database_, text, -1, &statement, nullptr) != SQLITE_OK)
        throw std::runtime_error(std::string("records: ") + sqlite3_errmsg(database_));
    return {database_, statement};
}

std::string Records::recognise(const std::string& uuid) {
    Query known = query("SELECT uid FROM players WHERE device = ?");
    known << digest(uuid);
    return known.next() ? known.text(0) : "";
}

std::string Records::welcome(const std::string& uuid, std::int64_t now) {
    if (count("SELECT count(*) FROM players") >= kMostPlayers) throw std::runtime_error("there are too many players");
    const std::string uid = newUid();
    (query("INSERT INTO players (uid, device, joined) VALUES (?, ?, ?)") << uid << digest(uuid) << now).next();
    return uid;
}

std::int64_t Records::count(const char* question) {
    Query answer = query(question);
    return answer.next() ? answer.number(0) : 0;
}

std::int64_t Records::joined(const std::string& uid) {
    Query known = query("SELECT joined FROM players WHERE uid = ?");
    known << uid;
    return known.next() ? known.number(0) : 0;
}

bool Records::exists(const std::string& uid) { return (query("SELECT 1 FROM players WHERE uid = ?") << uid).next(); }

Records::Texts Records::fields(const std::string& uid, const std::string& key, std::int64_t now) {
    Texts all;
    Query rows = query("SELECT field, value FROM fields WHERE uid = ? AND record = ? AND until > ?");
    rows << uid << key << now;
    while (rows.next()) all[rows.text(0)] = rows.text(1);
    return all;
}

bool Records::setFields(const std::string& uid, const std::string& key, const Texts& fields, std::int64_t until) {
    run("BEGIN IMMEDIATE");
    try {
        for (const auto& [field, value] : fields)
            (query("INSERT OR REPLACE INTO fields VALUES (?, ?, ?, ?, ?)") << uid << key << field << value << until).next();
        bool fits = true;
        {
            Query size =
                query("SELECT total(length(CAST(record AS BLOB)) + length(CAST(field AS BLOB)) + length(CAST(value AS BLOB))), "
                      "total(record = ?) FROM fields WHERE uid = ?");
            size << key << uid;
            fits = size.next() && size.number(0) <= kMostOfPlayer && size.number(1) <= kMostRecordFields;
        }
        run(fits ? "COMMIT" : "ROLLBACK");
        return fits;
    } catch (...) {
        sqlite3_exec(database_, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

std::vector<Score> Records::scores(const std::string& list, std::int64_t now) {
    std::vector<Score> all;
    Query rows = query("SELECT uid, score FROM scores WHERE list = ? AND until > ?");
    rows << list << now;
    while (rows.next()) all.push_back({rows.text(0), static_cast<int>(rows.number(1))});
    return all;
}

bool Records::setScore(const std::string& list, const std::string& uid, int score, std::int64_t until, std::int64_t now) {
    {
        Query lists = query("SELECT count(*) FROM scores WHERE uid = ? AND list <> ? AND until > ?");
        lists << uid << list << now;
        if (lists.next() && lists.number(0) >= kMostScores) return false;
    }
    (query("INSERT OR REPLACE INTO scores VALUES (?, ?, ?, ?)") << list << uid << std::int64_t(score) << until).next();
    return true;
}

void Records::removeScore(const std::string& list, const std::string& uid) {
    (query("DELETE FROM scores WHERE list = ? AND uid = ?") << list << uid).next();
}

std::int64_t Records::beginOf(const std::string& list, std::int64_t now) {
    {
        Query known = query("SELECT since FROM lists WHERE list = ?");
        known << list;
        if (known.next()) return known.number(0);
    }
    // Whoever asks can make names up.
    if (count("SELECT count(*) FROM lists") < kMostLists) (query("INSERT INTO lists VALUES (?, ?)") << list << now).next();
    return now;
}

bool Records::isMarked(const std::string& uid, const std::string& what) {
    return (query("SELECT 1 FROM marks WHERE uid = ? AND what = ?") << uid << what).next();
}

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

bool Records::addFile(const std::string& name, const std::string& uid, std::int64_t size, std::int64_t until) {
    {
        Query own = query("SELECT count(*), total(size) FROM files WHERE uid = ? AND name <> ?");
        own << uid << name;
        own.next();
        if (own.number(0) >= kMostFiles || own.number(1) + size > kMostFileBytes) return false;
    }
    if (count("SELECT total(size) FROM files") + size > kMostOfAll) return false;
    (query("INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?)") << name << uid << size << until).next();
    return true;
}

std::string Records::ownerOf(const std::string& file) {
    Query owner = query("SELECT uid FROM files WHERE name = ?");
    owner << file;
    return owner.next() ? owner.text(0) : "";
}

std::vector<std::string> Records::forgetExpired(std::int64_t now) {
    std::vector<std::string> names;
    {
        Query files = query("SELECT name FROM files WHERE until <= ?");
        files << now;
        while (files.next()) names.push_back(files.text(0));
    }
    for (const char* table :
         {"DELETE FROM fields WHERE until <= ?", "DELETE FROM scores WHERE until <= ?", "DELETE FROM files WHERE until <= ?"})
        (query(table) << now).next();
    (query("DELETE FROM players WHERE joined < ? AND uid NOT IN (SELECT uid FROM fields) AND uid NOT IN (SELECT uid FROM scores) "
           "AND uid NOT IN (SELECT uid FROM marks)")
     << now - kVisitor)
        .next();
    return names;
}

} // namespace backend
