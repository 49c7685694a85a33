/*
 * Keeps the settings in memory and writes them to two SQLite files, so that one can stand in for
 * the other. The first access opens the Store, which reads both copies and takes the newer
 * complete one. Setters change only the map and note the key; endOfFrame() writes the notes after
 * a short wait, save() at once and flushed. While a Group lives, both hold back. The state is
 * shared without a lock, so calls must not overlap, and endOfFrame() has to run regularly for the
 * delayed writing to happen.
 */
#include "engine/Settings.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <variant>

#include <fmt/format.h>
#include <sqlite3.h>

#include "engine/Files.h"
#include "engine/Log.h"

namespace fs = std::filesystem;

namespace Settings {
namespace {

using Value = std::variant<std::int32_t, float, std::string>;

// is_transparent, together with equal_to<>, allows look-ups by string_view without building a
// string.
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
using Values = std::unordered_map<std::string, Value, TextHash, std::equal_to<>>;
using Keys = std::unordered_set<std::string, TextHash, std::equal_to<>>;

constexpr double kWriteAfter = 1; // s from the first change
constexpr double kRetryAfter = 5; // s from a failure

// One database file. Its user_version counts the transactions: the copy with the higher number is the newer one.
class Copy {
public:
    explicit Copy(fs::path path) : path_(std::move(path)) {}

    // False when there is no readable content; a damaged file is put aside.
    bool read(Values& values) {
        // Tests for the file first, since open() would create a missing one.
        if (!fs::exists(path_) || !open()) return false;
        // A sound database answers with the single row "ok". Any other row makes the callback
        // return 1, which sqlite3_exec reports as SQLITE_ABORT; it is turned into SQLITE_CORRUPT
        // so that failed() puts the file aside.
        int result = sqlite3_exec(
            db_.get(), "PRAGMA quick_check",
            [](void*, int, char** row, char**) { return std::string_view(row[0]) != "ok" ? 1 : 0; }, nullptr, nullptr);
        if (result == SQLITE_ABORT) result = SQLITE_CORRUPT;
        if (result == SQLITE_OK) result = readRows(values);
        if (result != SQLITE_OK) failed(result);
        // After a failure values may hold part of the rows, so the caller must look at complete
        // before using them.
        return complete = result == SQLITE_OK;
    }

    int version = 0;       // number of the last transaction that it took
    bool complete = false; // it holds everything up to that one

    // Writes the changed keys, or everything when this copy missed something before.
    bool write(const Values& values, const Keys& changed, bool everything, int newVersion, bool flushed) {
        if (!open()) return false;
        // A file that was missing, damaged or failed at its last write lacks more than the changed
        // keys.
        if (!complete) everything = true;
        // Has to come before BEGIN, as SQLite refuses to change it inside a transaction. FULL
        // syncs at the commit; NORMAL may lose the latest commits in a power cut but keeps the
        // file consistent.
        int result = run(flushed ? "PRAGMA synchronous=FULL" : "PRAGMA synchronous=NORMAL");
        // Takes the write lock now, so a busy database shows here and not halfway through the
        // rows.
        if (result == SQLITE_OK) result = run("BEGIN IMMEDIATE");
        if (result == SQLITE_OK && everything) result = run("DELETE FROM settings");
        if (everything) {
            for (auto i = values.begin(); result == SQLITE_OK && i != values.end(); ++i) result = put(i->first, &i->second);
        } else {
            for (auto i = changed.begin(); result == SQLITE_OK && i != changed.end(); ++i) {
                auto found = values.find(*i);
                // A changed key that is no longer in values was deleted, and the null makes put()
                // delete its row.
                result = put(*i, found == values.end() ? nullptr : &found->second);
            }
        }
        if (result == SQLITE_OK) result = run(fmt::format("PRAGMA user_version={}", newVersion).c_str());
        if (result == SQLITE_OK) result = run("COMMIT");
        if (result == SQLITE_OK) {
            version = newVersion;
            return complete = true;
        }
        // Before failed(), which may close the connection. If BEGIN itself failed there is nothing
        // to roll back, and the error from this is ignored.
        run("ROLLBACK");
        complete = false;
        failed(result);
        return false;
    }

    const fs::path& path() const { return path_; }
    const std::string& error() const { return error_; }

private:
    using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;

    int run(const char* sql) { return sqlite3_exec(db_.get(), sql, nullptr, nullptr, nullptr); }

    Statement prepare(const char* sql) {
        sqlite3_stmt* statement = nullptr;
        // On an error the statement stays null, which the callers test.
        sqlite3_prepare_v3(db_.get(), sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
        return {statement, &sqlite3_finalize};
    }

    bool open() {
        if (db_) return true;
        std::error_code ignored; // opening tells
        fs::create_directories(path_.parent_path(), ignored);
        bool full = false; // no room for the file by which several processes share the database: read it without
        for (int attempt = 0; attempt < 3; ++attempt) { // another one follows after a damaged file was put aside
            sqlite3* db = nullptr;
            int result = sqlite3_open_v2(path_.c_str(), &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
            // Taken over before the result is looked at, because SQLite usually hands out a
            // connection even when opening fails, and that one needs closing too.
            db_.reset(db);
            sqlite3_busy_timeout(db, 1000);
            // Must precede the first use of WAL: with exclusive locking SQLite keeps the WAL index
            // in its own memory and needs no -shm file.
            if (result == SQLITE_OK && full) result = run("PRAGMA locking_mode=EXCLUSIVE");
            if (result == SQLITE_OK) result = run("PRAGMA journal_mode=WAL");
            if (result == SQLITE_OK)
                result = run("CREATE TABLE IF NOT EXISTS settings(key TEXT NOT NULL PRIMARY KEY, value) WITHOUT ROWID");
            if (result == SQLITE_OK) {
                put_ = prepare("INSERT OR REPLACE INTO settings VALUES(?, ?)");
                delete_ = prepare("DELETE FROM settings WHERE key = ?");
                if (put_ && delete_) return true;
                result = SQLITE_CORRUPT; // a table of another shape
            }
            // True means that the path is free again, and the next round creates a new file.
            if (failed(result)) continue;
            close();
            // The first other failure sets full and tries once more; the second gives up.
            if (std::exchange(full, true)) break;
        }
        return false;
    }

    void close() {
        // Statements go first: sqlite3_close_v2 keeps a connection alive while any remain, and the
        // file would still be open when failed() renames it.
        put_.reset();
        delete_.reset();
        db_.reset();
    }

    // Notes the reason. True when the file was damaged and has been put aside, so that a new one can take its place.
    bool failed(int result) {
        error_ = sqlite3_errstr(result);
        // The low byte is the basic code; extended ones add detail above it, as in 779 & 0xFF =
        // 11, SQLITE_CORRUPT.
        int kind = result & 0xFF;
        bool damaged = kind == SQLITE_CORRUPT || kind == SQLITE_NOTADB || kind == SQLITE_ERROR;
        // Other reasons, such as a busy database, leave the connection open for the next try.
        if (!damaged && kind != SQLITE_CANTOPEN) return false;
        close();
        if (!damaged) return false;
        fs::path aside;
        // Finds the first free name: "settings.db.damaged1", then "settings.db.damaged2", so
        // earlier ones are not overwritten.
        for (int i = 1; aside.empty() || fs::exists(aside); ++i)
            aside = path_.parent_path() / fmt::format("{}.damaged{}", path_.filename().string(), i);
        std::error_code error;
        fs::rename(path_, aside, error);
        // The log may hold commits that the main file lacks, and it must not lie beside a new
        // database of the same name.
        for (const char* part : {"-wal", "-shm"}) {
            std::error_code ignored; // often there is none
            fs::rename(path_.string() + part, aside.string() + part, ignored);
        }
        Log::error(fmt::format("The settings file \"{}\" is damaged ({}), kept as \"{}\"", path_.string(), error_,
                               aside.filename().string()));
        return !error;
    }

    int readRows(Values& values) {
        Statement number = prepare("PRAGMA user_version"), rows = prepare("SELECT key, value FROM settings");
        if (!number || !rows) return sqlite3_errcode(db_.get());
        if (int result = sqlite3_step(number.get()); result != SQLITE_ROW) return result;
        auto textAt = [&](int column) {
            const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(rows.get(), column));
            // The length is asked for after the text, since fetching the text may convert the
            // value. Using it keeps zero bytes inside a string.
            return std::string(bytes ? bytes : "", sqlite3_column_bytes(rows.get(), column));
        };
        int result;
        while ((result = sqlite3_step(rows.get())) == SQLITE_ROW) {
            Value& value = values[textAt(0)];
            switch (sqlite3_column_type(rows.get(), 1)) {
            case SQLITE_INTEGER:
                value = sqlite3_column_int(rows.get(), 1);
                break;
            case SQLITE_FLOAT:
                value = static_cast<float>(sqlite3_column_double(rows.get(), 1));
                break;
            case SQLITE_NULL:
                value = std::numeric_limits<float>::quiet_NaN();
                break; // how the database keeps one
            default:
                value = textAt(1);
            }
        }
        if (result != SQLITE_DONE) return result;
        // Set only when all rows have been read, so a failed read leaves the old number.
        version = sqlite3_column_int(number.get(), 0);
        return SQLITE_OK;
    }

    int put(const std::string& key, const Value* value) {
        sqlite3_stmt* statement = value ? put_.get() : delete_.get();
        // SQLITE_STATIC means that SQLite does not copy the bytes; key and value outlive the step
        // below, and each call binds anew before it steps.
        sqlite3_bind_text(statement, 1, key.data(), static_cast<int>(key.size()), SQLITE_STATIC);
        if (value) {
            if (auto* number = std::get_if<std::int32_t>(value)) sqlite3_bind_int(statement, 2, *number);
            // SQLite stores a NaN as NULL, which readRows() turns back.
            if (auto* number = std::get_if<float>(value)) sqlite3_bind_double(statement, 2, *number);
            if (auto* text = std::get_if<std::string>(value))
                sqlite3_bind_text(statement, 2, text->data(), static_cast<int>(text->size()), SQLITE_STATIC);
        }
        int result = sqlite3_step(statement);
        sqlite3_reset(statement);
        // Success becomes SQLITE_OK, so that write() can chain it with the results of run().
        return result == SQLITE_DONE ? SQLITE_OK : result;
    }

    fs::path path_;
    std::string error_;
    // Declared before the statements, so it is destroyed after them.
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> db_{nullptr, &sqlite3_close_v2};
    Statement put_{nullptr, &sqlite3_finalize}, delete_{nullptr, &sqlite3_finalize};
};

struct Store {
    Copy copies[2] = {Copy(Files::persistent().root() / "settings.db"), Copy(Files::persistent().root() / "settings-copy.db")};
    Values values;
    Keys changed;
    // Set by deleteAll(): the rows to remove are no longer listed in changed, so the next write
    // empties the table first.
    bool cleared = false;
    bool failing = false; // the last write reached no copy
    double waited = 0;    // s since the first unwritten change, or since the last failure
    int version = 0;

    Store() {
        Values read[2];
        // Read into separate maps, so the rows of a broken copy do not mix with those of a good
        // one.
        for (int i : {0, 1}) copies[i].read(read[i]);
        // An index: 1 only when the second copy is complete and the first is not or has a lower
        // number. With 7 and 8 it is 1, with 7 and 7 it is 0.
        int newer = copies[1].complete && (!copies[0].complete || copies[1].version > copies[0].version);
        if (!copies[newer].complete) return; // a new player
        values = std::move(read[newer]);
        version = copies[newer].version;
        if (newer) Log::warning(fmt::format("Settings restored from their copy \"{}\"", copies[1].path().string()));
        Copy& other = copies[1 - newer];
        other.complete = other.complete && other.version == version;
        // Brings the lagging copy level. With 7 and 8, both get number 9: the old one is written
        // whole, the newer one takes just the number, as changed is empty.
        if (!other.complete) write(true);
    }

    // failing counts as well, because a write clears changed even when it reached no copy.
    bool dirty() const { return cleared || !changed.empty() || failing; }

    void set(std::string_view key, Value value) {
        // A new key skips the comparison: its first value is the integer 0, and setting it to 0
        // would look like no change. The comparison includes the type, so 1 and 1.0f differ.
        auto found = values.find(key);
        if (found == values.end())
            found = values.emplace(key, Value()).first;
        else if (found->second == value)
            return;
        found->second = std::move(value);
        changed.emplace(key);
    }

    bool write(bool flushed) {
        int next = version + 1;
        // Both are tried whatever the first gives. Only the first is flushed, so a flushed save
        // waits for one full sync at commit.
        bool first = copies[0].write(values, changed, cleared, next, flushed),
             second = copies[1].write(values, changed, cleared, next, false);
        changed.clear(); // a copy that missed them is written whole next time
        cleared = false;
        waited = 0;
        // One copy is enough to move on. The other keeps its lower number and loses the comparison
        // at the next start; when both fail, the same number is used again.
        if (first || second) version = next;
        bool failed = !first && !second;
        // Logged only when the state turns, so the retries do not fill the log.
        if (failed && !failing)
            Log::error(fmt::format("Settings cannot be written to \"{}\" ({}); trying again", copies[0].path().string(),
                                   copies[0].error()));
        if (!failed && failing) Log::info("Settings are written again");
        failing = failed;
        return !failed;
    }
};

// Made at the first access and not at program start, since the constructor already needs Files and
// may log.
std::optional<Store> opened;
int groups = 0;
bool saveAfterGroup = false;

Store& store() {
    if (!opened) opened.emplace();
    return *opened;
}

template <class T> const T* find(std::string_view key) {
    auto found = store().values.find(key);
    // There is no conversion between types: a key set as an integer gives null when asked for as a
    // float, and the getter returns its fallback.
    return found == store().values.end() ? nullptr : std::get_if<T>(&found->second);
}

} // namespace

std::int32_t getInt(std::string_view key, std::int32_t fallback) {
    const auto* value = find<std::int32_t>(key);
    return value ? *value : fallback;
}
float getFloat(std::string_view key, float fallback) {
    const auto* value = find<float>(key);
    return value ? *value : fallback;
}
std::string getText(std::string_view key, std::string_view fallback) {
    const auto* value = find<std::string>(key);
    return value ? *value : std::string(fallback);
}

void setInt(std::string_view key, std::int32_t value) { store().set(key, value); }
void setFloat(std::string_view key, float value) { store().set(key, value); }
void setText(std::string_view key, std::string_view value) { store().set(key, std::string(value)); }

bool hasKey(std::string_view key) { return store().values.contains(key); }

void deleteKey(std::string_view key) {
    auto found = store().values.find(key);
    if (found == store().values.end()) return;
    // The key is noted here and gone from values, which together tell write() to delete the row.
    store().changed.emplace(key);
    store().values.erase(found);
}

void deleteAll() {
    store().values.clear();
    // Earlier notes are pointless once the table is emptied; keys set afterwards are written with
    // all of values.
    store().changed.clear();
    store().cleared = true;
}

bool save() {
    if (groups > 0) {
        // True here means only that the request was noted; the outermost Group carries it out at
        // its end.
        saveAfterGroup = true;
        return true;
    }
    return !store().dirty() || store().write(true);
}

void endOfFrame(double realSeconds) {
    if (!opened || !opened->dirty()) return;
    // Counts from the first unwritten change, and later ones do not restart it, so steady changes
    // cannot put off the write. Time inside a group counts too.
    opened->waited += realSeconds;
    if (groups == 0 && opened->waited >= (opened->failing ? kRetryAfter : kWriteAfter)) opened->write(false);
}

void close() {
    if (opened) save();
    opened.reset();
}

Group::Group() { ++groups; }
Group::~Group() {
    // With nested groups only the last one to end saves, and the flag is cleared before save()
    // runs.
    if (--groups == 0 && std::exchange(saveAfterGroup, false)) save();
}

} // namespace Settings
