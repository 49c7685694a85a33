#pragma once
// What the server keeps: one database. Every operation is on the disk when it returns, or throws and changed nothing.
// For one thread at a time.

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace backend {

struct Score {
    std::string uid;
    int score = 0;
};

class Records {
public:
    explicit Records(const std::filesystem::path& file); // throws std::runtime_error
    ~Records();
    Records(const Records&) = delete;
    Records& operator=(const Records&) = delete;

    // A player is known by a uuid, which only he has; the others see his uid.
    std::string recognise(const std::string& uuid); // his uid, "" for a stranger
    std::string welcome(const std::string& uuid, std::int64_t now);
    bool exists(const std::string& uid);
    std::int64_t joined(const std::string& uid);

    using Texts = std::map<std::string, std::string>;
    Texts fields(const std::string& uid, const std::string& key, std::int64_t now);
    // Sets these fields and keeps the others. False, and nothing changes, when the record or the player would hold too much.
    bool setFields(const std::string& uid, const std::string& key, const Texts& fields, std::int64_t until);

    std::vector<Score> scores(const std::string& list, std::int64_t now);
    bool setScore(const std::string& list, const std::string& uid, int score, std::int64_t until, std::int64_t now);
    void removeScore(const std::string& list, const std::string& uid);
    std::int64_t beginOf(const std::string& list, std::int64_t now); // when the list was first asked for

    // Marks something that each player gets once: a mail, a code. False: he had it.
    bool markOnce(const std::string& uid, const std::string& what);
    bool isMarked(const std::string& uid, const std::string& what);
    int countOf(const std::string& what); // how many players have it

    // False when the player or all together would have too many files.
    bool addFile(const std::string& name, const std::string& uid, std::int64_t size, std::int64_t until);

    std::string ownerOf(const std::string& file); // "" without one

    std::vector<std::string> forgetExpired(std::int64_t now); // the names of files that nobody needs any more

private:
    class Query;
    void run(const char* statements);
    Query query(const char* text);
    std::int64_t count(const char* question);
    sqlite3* database_ = nullptr;
    std::map<const char*, sqlite3_stmt*> prepared_;
};

} // namespace backend
