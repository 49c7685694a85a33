/*
 * Keeps a map of values in memory and mirrors it to two SQLite files in the persistent folder. The
 * first use builds the Store, which locks the folder, reads both files, takes the newer complete
 * one and brings the other up to it. Setters and deletions alter only the map and note what
 * changed; save() or endOfFrame() then hands the changes to both copies as one transaction each,
 * under the same next number. A copy that misses a transaction is marked incomplete and is written
 * whole later. A living Group holds back both ways of writing. The state is shared without a
 * mutex, so the calls belong on one thread.
 */
#include "engine/io/Settings.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <thread>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <variant>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <fmt/format.h>
#include <sqlite3.h>

#include "engine/Log.h"
#include "engine/io/Files.h"

namespace fs = std::filesystem;

namespace Settings {
namespace {

using Value = std::variant<std::int32_t, float, std::string>;

// Together with std::equal_to<>, is_transparent lets find() and contains() take a string_view
// without building a std::string first. It relies on the standard's promise that a string and a
// view of the same text hash alike.
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
using Values = std::unordered_map<std::string, Value, TextHash, std::equal_to<>>;
using Keys = std::unordered_set<std::string, TextHash, std::equal_to<>>;

constexpr double kWriteAfter = 1; // s from the first change
constexpr double kRetryAfter = 5; // s from a failure
constexpr double kLockedFor = 10; // s that a start waits for whoever has locked the store, and
constexpr double kFaultyFor = 1;  // for any other fault to pass

// user_version is a signed 32-bit number, at most 2,147,483,647, so this bound still leaves about
// 147 million transactions before version + 1 could overflow.
constexpr int kMostSaves = 2'000'000'000; // a count above is damaged, and would soon overflow

// One database file. Its user_version counts the transactions: the copy with the higher number is the newer one.
class Copy {
public:
    explicit Copy(fs::path path) : path_(std::move(path)) {}

    // The difference decides whether the game may start: with no complete copy, Absent means a new
    // player, while Unreadable makes the Store throw, so that data which may still be there is not
    // replaced.
    enum class State { Absent, Read, Unreadable };

    // A damaged file is put aside and then absent. Nothing is created.
    State read(Values& values) {
        // Tries the three kinds of access in turn until one gets through opening, checking and
        // reading. It begins from a closed connection, because a start calls it again and again
        // while it waits for a fault to pass.
        close();
        version = 0;
        complete = busy = false;
        std::error_code error;
        fs::file_status status = fs::status(path_, error);
        // Asked before the error, since the library may set an error for a missing file too, and a
        // missing file must not count as unreadable.
        if (status.type() == fs::file_type::not_found) return State::Absent;
        if (error) {
            error_ = error.message();
            return State::Unreadable;
        }
        int result = SQLITE_OK;
        for (Access access : {Access::Shared, Access::Alone, Access::Frozen}) {
            // An attempt that failed midway may have left some rows behind.
            values.clear();
            result = open(access, false);
            if (result == SQLITE_OK) result = check();
            if (result == SQLITE_OK) result = readRows(values);
            if (result == SQLITE_OK) {
                if (access == Access::Frozen) close();         // writing opens it anew
                complete = version != 0 || !values.empty();    // a damaged count is no reason to forget them
                return complete ? State::Read : State::Absent; // nothing was ever written to it
            }
            // Set before putAside(), whose log line quotes it.
            error_ = sqlite3_errstr(result);
            close();
            // Another kind of access would meet the same lock. The caller waits and reads again,
            // and `busy` tells it that the longer wait is worthwhile.
            if (isBusy(result)) break;
            if (isDamage(result)) return putAside() ? State::Absent : State::Unreadable;
        }
        busy = isBusy(result);
        return State::Unreadable;
    }

    int version = 0;       // number of the last transaction that it took
    bool complete = false; // it holds everything up to that one
    bool busy = false;     // somebody else holds it: why it could not be read
    bool damaged = false;  // a file was put aside

    // Writes the changed keys, or everything when this copy missed something before.
    bool write(const Values& values, const Keys& changed, bool everything, int newVersion, bool flushed) {
        int result = SQLITE_OK;
        for (int attempt = 0; attempt < 2; ++attempt) { // another one follows after a damaged file was put aside
            result = openToWrite();
            // In WAL mode FULL syncs the log at each commit, so the transaction outlasts a power
            // cut; NORMAL may lose the latest commits but keeps the file consistent. SQLite
            // refuses to change this inside a transaction, hence its place before BEGIN.
            if (result == SQLITE_OK) result = run(flushed ? "PRAGMA synchronous=FULL" : "PRAGMA synchronous=NORMAL");
            // Takes the write lock at once, so the number that writeRows() reads cannot change
            // before the commit.
            if (result == SQLITE_OK) result = run("BEGIN IMMEDIATE");
            if (result == SQLITE_OK) result = writeRows(values, changed, everything || !complete, newVersion);
            if (result == SQLITE_OK) result = run("COMMIT");
            if (result == SQLITE_OK) {
                version = newVersion;
                return complete = true;
            }
            // Store::write() forgets the changed keys whatever the outcome, so from here only a
            // full write can bring this copy up to date.
            complete = false;
            // The failure may have come before BEGIN, in which case there is nothing to roll back;
            // the result is ignored for that reason.
            if (db_) run("ROLLBACK");
            // kForeign is no SQLite code; writeRows() has already put its own words into error_.
            if (result != kForeign) error_ = sqlite3_errstr(result);
            if ((result & 0xFF) == SQLITE_CANTOPEN || (result & 0xFF) == SQLITE_READONLY || result == kForeign ||
                isDamage(result))
                close(); // its reason may pass
            if (!isDamage(result) || !putAside()) break;
        }
        return false;
    }

    const fs::path& path() const { return path_; }
    const std::string& error() const { return error_; }

private:
    using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;

    // Negative, so it cannot clash with SQLite's own result codes, which start at 0.
    static constexpr int kForeign = -1; // the file holds what this game neither read nor wrote

    // Shared needs room for one more file. Frozen reads from a folder that cannot be written.
    enum class Access { Shared, Alone, Frozen };

    // The low byte is the primary code, and extended codes add detail above it:
    // SQLITE_BUSY_SNAPSHOT is 517, and 517 & 0xFF gives 5, which is SQLITE_BUSY.
    static bool isBusy(int result) { return (result & 0xFF) == SQLITE_BUSY || (result & 0xFF) == SQLITE_LOCKED; }
    static bool isDamage(int result) { // SQLITE_ERROR: a table of another shape
        return result > 0 && ((result & 0xFF) == SQLITE_CORRUPT || (result & 0xFF) == SQLITE_NOTADB || result == SQLITE_ERROR);
    }

    int run(const char* sql) { return sqlite3_exec(db_.get(), sql, nullptr, nullptr, nullptr); }

    Statement prepare(const char* sql) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v3(db_.get(), sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
        return {statement, &sqlite3_finalize};
    }

    int open(Access access, bool create) {
        std::error_code none;
        // With immutable=1 SQLite passes over the log, so an older state would be taken for the
        // latest. The code returned counts neither as busy nor as damage, so read() ends with
        // Unreadable and leaves the file where it is.
        if (access == Access::Frozen && fs::exists(path_.string() + "-wal", none) &&
            fs::file_size(path_.string() + "-wal", none) > 0)
            return SQLITE_READONLY; // the newest transactions lie beside the file
        int flags = access == Access::Frozen ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE;
        if (create) flags |= SQLITE_OPEN_CREATE;
        sqlite3* db = nullptr;
        int result = sqlite3_open_v2(access == Access::Frozen ? frozenName().c_str() : path_.c_str(), &db,
                                     flags | SQLITE_OPEN_URI, nullptr);
        // Taken over even after a failure, because SQLite usually hands out a handle then too, and
        // it has to be closed.
        db_.reset(db);
        sqlite3_busy_timeout(db, 1000);
        // Must come before the first access in WAL mode: only then does SQLite keep the index of
        // the log in its own memory and do without the -shm file.
        if (result == SQLITE_OK && access == Access::Alone) result = run("PRAGMA locking_mode=EXCLUSIVE");
        if (result == SQLITE_OK && access != Access::Frozen) result = run("PRAGMA journal_mode=WAL");
        return result;
    }

    // Escapes all but letters, digits and slashes, so that a '?' or '%' in a folder name is not
    // read as part of the link: "/my games/a.db" becomes "file:/my%20games/a%2edb?immutable=1".
    std::string frozenName() const { // as a link, which alone takes the option
        std::string name = "file:";
        for (unsigned char c : fs::absolute(path_).string())
            name += std::isalnum(c) || c == '/' ? std::string(1, char(c)) : fmt::format("%{:02x}", c);
        return name + "?immutable=1";
    }

    // Both statements exist only on a connection whose table is ready, so they serve as the sign
    // that nothing is left to do. After read() the connection is often open already and lacks just
    // the table check and the statements.
    int openToWrite() {
        if (put_ && delete_) return SQLITE_OK;
        std::error_code ignored; // opening tells
        fs::create_directories(path_.parent_path(), ignored);
        int result = SQLITE_OK;
        for (Access access : {Access::Shared, Access::Alone}) {
            result = db_ ? SQLITE_OK : open(access, true);
            // `value` has no declared type, so SQLite keeps each value in the kind it was bound
            // with: 1.0f comes back as a float and the text "12" as a text. readRows() depends on
            // that.
            if (result == SQLITE_OK)
                result = run("CREATE TABLE IF NOT EXISTS settings(key TEXT NOT NULL PRIMARY KEY, value) WITHOUT ROWID");
            if (result == SQLITE_OK) {
                put_ = prepare("INSERT OR REPLACE INTO settings VALUES(?, ?)");
                delete_ = prepare("DELETE FROM settings WHERE key = ?");
                if (put_ && delete_) return SQLITE_OK;
                result = sqlite3_errcode(db_.get());
            }
            close();
            // Opening it alone would not help with either; write() decides whether to put the file
            // aside.
            if (isDamage(result) || isBusy(result)) break;
        }
        return result;
    }

    // The statements go first: sqlite3_close_v2 keeps a connection alive, and its file open, until
    // the last of its statements is finalized.
    void close() {
        put_.reset();
        delete_.reset();
        db_.reset();
    }

    // Expects a closed connection. Takes the first free name, so "settings.db" becomes
    // "settings.db.damaged1", or "settings.db.damaged2" when that one exists.
    bool putAside() {
        fs::path aside;
        std::error_code error;
        for (int i = 1; aside.empty() || fs::exists(aside, error); ++i)
            aside = path_.parent_path() / fmt::format("{}.damaged{}", path_.filename().string(), i);
        fs::rename(path_, aside, error);
        if (error) return false;
        // The log must move along, or a new database under the old name would find the log of the
        // damaged one beside it.
        for (const char* part : {"-wal", "-shm"}) {
            std::error_code ignored; // often there is none
            fs::rename(path_.string() + part, aside.string() + part, ignored);
        }
        version = attempted_ = 0;
        damaged = true;
        Log::error(fmt::format("The settings file \"{}\" is damaged ({}), kept as \"{}\"", path_.string(), error_,
                               aside.filename().string()));
        return true;
    }

    // quick_check answers with the single row "ok" or with rows that describe problems. For any
    // other row the callback returns 1, which makes sqlite3_exec stop with SQLITE_ABORT; that is
    // turned into SQLITE_CORRUPT so that isDamage() recognizes it.
    int check() {
        int result = sqlite3_exec(
            db_.get(), "PRAGMA quick_check",
            [](void*, int, char** row, char**) { return std::string_view(row[0]) != "ok" ? 1 : 0; }, nullptr, nullptr);
        return result == SQLITE_ABORT ? SQLITE_CORRUPT : result;
    }

    int readVersion(int& number) {
        Statement statement = prepare("PRAGMA user_version");
        int result = statement ? sqlite3_step(statement.get()) : sqlite3_errcode(db_.get());
        if (result != SQLITE_ROW) return result;
        number = sqlite3_column_int(statement.get(), 0);
        return SQLITE_OK;
    }

    int writeRows(const Values& values, const Keys& changed, bool everything, int newVersion) {
        int found = 0;
        int result = readVersion(found);
        if (result != SQLITE_OK) return result;
        // A number of 0 means a new file. Otherwise the file must stand at the last known
        // transaction or at one that failed by report only: with version 7 and attempted_ 8, a
        // file at 7 or 8 is accepted, while 6 or 9 is foreign and left untouched.
        if (found != 0 && found != version && (found < version || found > attempted_)) { // a disk that came late, or another game
            error_ = "somebody else has written to it";
            return kForeign;
        }
        // Noted before the commit, because a commit can reach the file and still report an error.
        // The next attempt then knows the number it finds as its own.
        attempted_ = newVersion;
        // An empty file lacks the unchanged keys too.
        if (found == 0) everything = true;
        if (everything) {
            result = run("DELETE FROM settings");
            for (auto i = values.begin(); result == SQLITE_OK && i != values.end(); ++i) result = put(i->first, &i->second);
        } else {
            for (auto i = changed.begin(); result == SQLITE_OK && i != changed.end(); ++i) {
                auto value = values.find(*i);
                // A changed key that is no longer in the map was deleted, and null makes put()
                // delete its row.
                result = put(*i, value == values.end() ? nullptr : &value->second);
            }
        }
        return result == SQLITE_OK ? run(fmt::format("PRAGMA user_version={}", newVersion).c_str()) : result;
    }

    int readRows(Values& values) {
        int number = 0;
        if (int result = readVersion(number); result != SQLITE_OK) return result;
        Statement rows = prepare("SELECT key, value FROM settings");
        // Without the table the statement cannot be prepared. At number 0 that is a database
        // nobody has written to; at any other number the error stands and read() treats the file
        // as damaged.
        if (!rows) return number == 0 ? SQLITE_OK : sqlite3_errcode(db_.get());
        // The text is fetched before its length, since SQLite counts the bytes of the form it
        // converted to last. Passing the length also keeps zero bytes inside a text.
        auto textAt = [&](int column) {
            const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(rows.get(), column));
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
        version = attempted_ = number;
        return SQLITE_OK;
    }

    // Writes one row, or deletes it when `value` is null. SQLITE_STATIC means that SQLite does not
    // copy the bytes, so key and value must stay unchanged until the step is over; they lie in the
    // Store's map and set, which no one alters during a write.
    int put(const std::string& key, const Value* value) {
        sqlite3_stmt* statement = value ? put_.get() : delete_.get();
        sqlite3_bind_text(statement, 1, key.data(), static_cast<int>(key.size()), SQLITE_STATIC);
        if (value) {
            if (auto* number = std::get_if<std::int32_t>(value)) sqlite3_bind_int(statement, 2, *number);
            if (auto* number = std::get_if<float>(value)) sqlite3_bind_double(statement, 2, *number);
            if (auto* text = std::get_if<std::string>(value))
                sqlite3_bind_text(statement, 2, text->data(), static_cast<int>(text->size()), SQLITE_STATIC);
        }
        int result = sqlite3_step(statement);
        // Without the reset the statement could not be bound again for the next key.
        sqlite3_reset(statement);
        return result == SQLITE_DONE ? SQLITE_OK : result;
    }

    fs::path path_;
    std::string error_;
    int attempted_ = 0; // the highest number that may have reached the file, though it was reported as failed
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> db_{nullptr, &sqlite3_close_v2};
    // Declared after db_ and therefore destroyed before it.
    Statement put_{nullptr, &sqlite3_finalize}, delete_{nullptr, &sqlite3_finalize};
};

// Whoever holds it has the store to himself. Ends with the process, however that ends.
class FolderLock {
public:
    FolderLock() = default;
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;
    ~FolderLock() {
        if (folder_ >= 0) ::close(folder_);
    }
    // False while another game has it. A folder that cannot be locked at all is no reason to stop.
    bool take(const fs::path& folder) {
        // Kept open over repeated attempts, as the lock hangs on this descriptor. O_CLOEXEC stops
        // a program started by the game from inheriting it and so holding the lock after the game
        // has ended.
        if (folder_ < 0) folder_ = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        return folder_ < 0 || flock(folder_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    }

private:
    int folder_ = -1;
};

struct Store {
    FolderLock lock; // the last to go
    Copy copies[2] = {Copy(Files::persistent().root() / "settings.db"), Copy(Files::persistent().root() / "settings-copy.db")};
    Values values;
    Keys changed;
    bool cleared = false;
    bool failing = false; // the last write reached no copy
    bool lost = false;    // damaged beyond repair: the player begins anew
    double waited = 0;    // s since the first unwritten change, or since the last failure
    int version = 0;

    // Ends with values loaded, with an empty map for a new player, or with Unavailable. The lock
    // comes before any reading, since read() may already rename a damaged file.
    Store() {
        const fs::path& folder = Files::persistent().root();
        std::error_code ignored; // writing tells
        fs::create_directories(folder, ignored);
        if (!patiently(kFaultyFor, [&] { return lock.take(folder); }))
            throw Settings::Unavailable("The game is already running.");

        Values read[2];
        Copy::State states[2];
        auto readBoth = [&] {
            for (int i : {0, 1}) states[i] = copies[i].read(read[i]);
            return states[0] != Copy::State::Unreadable && states[1] != Copy::State::Unreadable;
        };
        // All faults get 1 s. Only when a copy is locked by somebody else do 10 - 1 = 9 more
        // seconds follow.
        if (!patiently(kFaultyFor, readBoth) && (copies[0].busy || copies[1].busy)) patiently(kLockedFor - kFaultyFor, readBoth);

        // An index: 1 only when the second copy is complete and the first is incomplete or has a
        // lower number. Equal numbers choose the first, and so does the case where neither is
        // complete.
        int newer = copies[1].complete && (!copies[0].complete || copies[1].version > copies[0].version);
        // A damaged file has been put aside and counts as absent here, but one unreadable copy is
        // enough to refuse: it may hold the player's data.
        if (!copies[newer].complete) {
            for (int i : {0, 1})
                if (states[i] == Copy::State::Unreadable)
                    throw Settings::Unavailable(fmt::format("Your saved game cannot be read, and nothing was changed.\n{}: {}",
                                                            copies[i].path().string(), copies[i].error()));
            lost = copies[0].damaged || copies[1].damaged;
            return; // a new player
        }
        values = std::move(read[newer]);
        version = copies[newer].version;
        if (newer) Log::warning(fmt::format("Settings restored from their copy \"{}\"", copies[1].path().string()));
        Copy& other = copies[1 - newer];
        // At numbers 8 and 7 the copy at 7 counts as incomplete, so the next write replaces all
        // its rows.
        other.complete = other.complete && other.version == version;
        const bool miscounted = version <= 0 || version > kMostSaves;
        if (miscounted) version = 0; // both copies count from the beginning
        // Nothing has changed at this point, yet the write is needed: it fills the copy that is
        // behind, or gives both the number 1 after a bad count. An unreadable copy alone is no
        // cause to write now; the next ordinary write tries it again.
        if (miscounted || (!other.complete && states[1 - newer] != Copy::State::Unreadable)) write(true);
    }

    // Blocks the calling thread and tries every 100 ms. The time is checked after the attempt, so
    // there is at least one, however short the limit.
    static bool patiently(double seconds, const std::function<bool()>& attempt) {
        using Time = std::chrono::steady_clock;
        for (const Time::time_point end =
                 Time::now() + std::chrono::duration_cast<Time::duration>(std::chrono::duration<double>(seconds));
             ;) {
            if (attempt()) return true;
            if (Time::now() >= end) return false;
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    }

    // `failing` has to count as well: after a failed write `changed` is empty, and nothing else
    // would lead to another try.
    bool dirty() const { return cleared || !changed.empty() || failing; }

    // Setting the same value again costs no write. The kind belongs to the comparison, so 1 and
    // 1.0f differ, and a NaN, unequal even to itself, is noted each time. A new key is noted even
    // when set to 0, the content of a fresh Value().
    void set(std::string_view key, Value value) {
        auto found = values.find(key);
        if (found == values.end())
            found = values.emplace(key, Value()).first;
        else if (found->second == value)
            return;
        found->second = std::move(value);
        changed.emplace(key);
    }

    // Both copies are tried, whatever happens to the first, and one success is enough. Only the
    // first is flushed on request. If both fail, `version` stays: after 7 the next try uses 8
    // again, which attempted_ allows for. The log speaks only when failing begins or ends, not at
    // each retry.
    bool write(bool flushed) {
        int next = version + 1;
        bool first = copies[0].write(values, changed, cleared, next, flushed),
             second = copies[1].write(values, changed, cleared, next, false);
        changed.clear(); // a copy that missed them is written whole next time
        cleared = false;
        waited = 0;
        if (first || second) version = next;
        bool failed = !first && !second;
        if (failed && !failing)
            Log::error(fmt::format("Settings cannot be written to \"{}\" ({}); trying again", copies[0].path().string(),
                                   copies[0].error()));
        if (!failed && failing) Log::warning("Settings are written again");
        failing = failed;
        return !failed;
    }
};

// Empty before the first use and after close(). Destroying the Store writes nothing, which is why
// close() saves first.
std::optional<Store> opened;
int groups = 0;
bool saveAfterGroup = false;

Store& store() {
    if (!opened) opened.emplace();
    return *opened;
}

// Null for a missing key and for a value of another kind; numbers are not converted. The pointer
// is good only until the key is deleted or overwritten.
template <class T> const T* find(std::string_view key) {
    auto found = store().values.find(key);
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
    // Noted before the erase, so that a `key` which views the stored text can still be read.
    store().changed.emplace(key);
    store().values.erase(found);
}

// Single changes need no noting any more: `cleared` makes the next write replace all rows with
// what the map holds by then.
void deleteAll() {
    store().values.clear();
    store().changed.clear();
    store().cleared = true;
}

// Inside a group the true means only that the request was noted, not that anything is on the disk.
// With nothing to write it is true without touching the files.
bool save() {
    if (groups > 0) {
        saveAfterGroup = true;
        return true;
    }
    return !store().dirty() || store().write(true);
}

// Does not open the store by itself. Later changes do not restart the waiting, so steady changes
// still reach the disk about once a second. The time runs on during a group, and an overdue write
// comes in the first frame after it.
void endOfFrame(double realSeconds) {
    if (!opened || !opened->dirty()) return;
    opened->waited += realSeconds;
    if (groups == 0 && opened->waited >= (opened->failing ? kRetryAfter : kWriteAfter)) opened->write(false);
}

void open() { store(); }
bool isFailing() { return opened && opened->failing; }
bool isLost() { return opened && opened->lost; }

void close() {
    if (opened) save();
    opened.reset();
}

Group::Group() { ++groups; }
Group::~Group() {
    // Only the end of the outermost group gets to the exchange, which takes back the request
    // before saving. If that save fails, the store stays dirty and endOfFrame() tries again.
    if (--groups == 0 && std::exchange(saveAfterGroup, false)) save();
}

} // namespace Settings
