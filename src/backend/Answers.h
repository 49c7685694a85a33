#pragma once
// What the server answers. One operation for each kind of request, by concern: AnswersRecords.cpp, AnswersRanks.cpp and so on.

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/Backend.h"
#include "backend/Calendar.h"
#include "backend/HttpServer.h"
#include "backend/Limiter.h"
#include "backend/Protocol.h"
#include "backend/Records.h"
#include "backend/Rivals.h"
#include "backend/Turns.h"
#include "engine/io/Json.h"

namespace backend {

class Answers {
public:
    explicit Answers(const Backend::Options& options);
    Reply answer(const Request& request); // on any thread

private:
    Reply carryOut(wire::Command command, const Call& call);

    static Reply status(int status);
    static Reply data(Json value);
    std::int64_t now() const { return calendar_.now(); } // as the clock shows it, which may be wrong
    std::int64_t date() { return calendar_.date(); }
    std::int64_t untilOf(const Call& call); // when what it stores is forgotten
    void log(const std::string& line) const;
    // Who proved himself with the request; "" for somebody that the server does not know.
    const std::string& caller() const { return caller_; }
    bool isOwner(const Call& call) const { return !caller_.empty() && call["user_id"] == caller_; }
    // Requests about mail and codes name the player in another field, and prove him by a header.
    bool isAddressee(const Call& call) const { return !caller_.empty() && call["uid"] == caller_; }
    std::uintmax_t freeOnDisk() const; // for records and runs, in bytes
    void giveWay();                    // between two players of a request about many
    void tidy();
    void removeStrayFiles();
    void removeFiles(const std::vector<std::string>& names);

    Reply signIn(const Call& call);
    Reply clock(const Call& call);
    Reply country(const Call& call);
    Reply publicAddress(const Call& call);

    Reply setText(const Call& call);
    Reply getText(const Call& call);
    Reply setFields(const Call& call);
    Reply getFields(const Call& call);
    Reply getField(const Call& call);
    Reply like(const Call& call);
    Records::Texts recordOf(const std::string& uid, const std::string& key);
    Json shown(const Call& call, const Records::Texts& record, std::size_t players) const;
    Reply aboutEach(const Call& call, const std::function<Json(Records::Texts record, std::size_t players)>& tell);

    void noteRaced(const Request& request);
    void settleRevenge(const Call& call, const Records::Texts& mine);
    void letRivalsRace(const std::string& list);
    std::vector<std::string> revengeList(const std::string& of, const std::string& key);
    void changeRevenge(const std::string& of, const std::string& key, const std::string& uid, bool owed);

    Reply setScore(const Call& call);
    Reply leaveRanks(const Call& call);
    Reply score(const Call& call);
    Reply place(const Call& call);
    Reply ranksAround(const Call& call);
    Reply ranks(const Call& call);
    Reply rankPage(const Call& call);
    Reply friendRanks(const Call& call);
    Reply ranksWithScore(const Call& call);
    std::int64_t beginOf(const std::string& list);
    std::vector<Score> allIn(const std::string& list);            // the best first
    void thinOut(std::vector<Score>& list, int mostOfHouse);      // keeps the first of each house but the caller's
    std::vector<Score> listOf(const Call& call, int mostOfHouse); // in the order that it asks for

    Reply upload(const Call& call);
    Reply fileUrl(const Call& call);
    Reply fileSize(const Call& call);
    std::optional<Reply> file(const Request& request) const; // for what is asked by its path alone

    Reply mail(const Call& call);
    Reply deleteMail(const Call& call);
    Reply checkCode(const Call& call);
    Reply markCode(const Call& call);

    const Backend::Options options_;
    std::mutex racedMutex_;
    std::map<std::string, std::vector<std::string>> raced_; // runs that were fetched from each address, the latest last

    Turns turns_; // at all below
    Records records_;
    Calendar calendar_;
    Rivals rivals_;
    Json gifts_; // mails and codes, as authored
    std::string caller_;
    std::int64_t nextTidying_ = 0;
    Limiter newPlayers_{20, 1 / 60.0}, codes_{20, 1 / 60.0}; // by address
};

std::vector<std::string> idsIn(const std::string& text);              // joined by ","; each once, and not too many
int numberIn(const Records::Texts& record, const std::string& field); // 0 for anything else
bool isFileName(std::string_view name);                               // no path, nothing hidden
std::string baseOf(const Request& request);                           // "http://HOST"

} // namespace backend
