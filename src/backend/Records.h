#pragma once
// What the server keeps: one database. Every operation is on the disk when it returns, or throws and changed nothing.
// For one thread at a time.
//
// Anybody can make players up, but not addresses. So each player of an open server belongs to the house from whose address he
// first came, and limits hold for houses too. The house "" is that of everybody else, and has none.

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "backend/Calendar.h"

struct sqlite3;
struct sqlite3_stmt;

namespace backend {

struct Score {
    std::string uid;
    int score = 0;
    std::string house = {};
};

class Records {
public:
    // Throws std::runtime_error. A damaged file is put aside, and a new one begun.
    explicit Records(const std::filesystem::path& file, std::uint64_t seed = 0); // see Backend::Options
    ~Records();
    Records(const Records&) = delete;
    Records& operator=(const Records&) = delete;
    const std::filesystem::path& putAside() const { return putAside_; } // where a damaged file went; empty: all was well

    // A player is known by a uuid, which only he has; the others see his uid.
    std::string recognise(const std::string& uuid);                                             // his uid, "" for a stranger
    std::string welcome(const std::string& uuid, const std::string& address, std::int64_t now); // "": the house is full
    std::string houseOf(const std::string& uid);
    bool exists(const std::string& uid);
    std::int64_t joined(const std::string& uid);
    void correctJoined(const std::string& uid, std::int64_t now); // when the clock was wrong as he came

    using Texts = std::map<std::string, std::string>;
    static constexpr int kMostFields = 64; // of one record
    Texts fields(const std::string& uid, const std::string& key, std::int64_t now);
    // Sets these fields and keeps the others. False, and nothing changes, when the record or the player would hold too much: on a
    // disk with little `free`, a small part of it.
    bool setFields(const std::string& uid, const std::string& key, const Texts& fields, std::int64_t until, std::uintmax_t free);
    static std::size_t sizeOf(const std::string& field, const std::string& value); // bytes in an answer
    // Sets the record's "likeNum", unless he has liked it before. False when he has liked too many.
    bool like(const std::string& by, const std::string& uid, const std::string& key, int likes, std::int64_t until,
              std::uintmax_t free);

    std::vector<Score> scores(const std::string& list, std::int64_t now);
    bool setScore(const std::string& list, const std::string& uid, int score, std::int64_t until, std::int64_t now,
                  std::uintmax_t free);
    void removeScore(const std::string& list, const std::string& uid);
    // When a known player of the asker's house first asked for the list; now, when none has. Each begins a few. Houses that come
    // within a day share their begin; no more, or a guest could begin next month's season today. One that is still to come was
    // noted while the clock was ahead, and does not count.
    std::int64_t beginOf(const std::string& list, const std::string& asker, std::int64_t now);

    // Marks something that each player gets once: a mail, a code. False: he had it.
    bool markOnce(const std::string& uid, const std::string& what);
    bool isMarked(const std::string& uid, const std::string& what);
    int countOf(const std::string& what); // how many players have it

    // Room for a file, and the names of those that gave way to it. All together take no more than the disk has `free`: half of a
    // small one stays for the records. When they or a house would have too much, the house that keeps most gives way, in it the
    // player who keeps most, with what ends first: who keeps less than others always finds room, and loses nothing. None when
    // that is himself, or when he would have too many.
    std::optional<std::vector<std::string>> addFile(const std::string& name, const std::string& uid, std::int64_t size,
                                                    std::int64_t until, std::uintmax_t free);
    std::string ownerOf(const std::string& file); // "" without one

    // Some of what is over: nobody shall wait for all of it. The files go first: on a full disk, forgetting takes their room.
    std::vector<std::string> expiredFiles(std::int64_t now);
    bool forgetExpired(std::int64_t now); // these files, and the rest; true: that was all

    Calendar::Memory calendar();
    void remember(const Calendar::Memory& calendar);

private:
    class Query;
    class Change;
    int open(const std::filesystem::path& file); // SQLite's result
    void run(const char* statements);
    Query query(const char* text);
    std::filesystem::path putAside_;
    std::optional<std::mt19937> foreseenIds_;
    sqlite3* database_ = nullptr;
    std::map<const char*, sqlite3_stmt*> prepared_;
};

} // namespace backend
