/*
 * Turns each request into a reply. Paths that name a file are answered first, without waiting.
 * Other requests are matched to a known kind, checked, and then carried out in a turn, where a
 * table leads from the command to the operation. The turns guard the records, the calendar and the
 * caller, who is set anew for each request before its operation runs. Old data is cleared away in
 * the same turns, so no thread of its own is needed.
 */
#include "backend/Answers.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <fstream>

#include "engine/DataNode.h"

namespace fs = std::filesystem;

namespace backend {
namespace {

constexpr std::int64_t kLongestLife = 90 * 86400; // s that anything is kept without being written again
constexpr std::size_t kLongestUuid = 200;
constexpr std::size_t kLongestList = 200; // the name of a score list

// Hands its argument back so that the folders exist before the constructor's initializer opens the
// database in them.
const fs::path& ready(const fs::path& folder) {
    fs::create_directories(folder / "files");
    return folder;
}

// Clocks given in the options replace the system's. The time of day can be set back or forth, the
// time passed since boot cannot, and the memory from the records lets the calendar carry on after
// a restart.
Calendar calendarOf(const Backend::Options& options, Calendar::Memory last) {
    using namespace std::chrono;
    auto clock = options.clock, passed = options.passed;
    if (!clock) clock = [] { return duration_cast<seconds>(system_clock::now().time_since_epoch()).count(); };
    if (!passed)
        passed = [] {
            timespec time{};
            clock_gettime(CLOCK_BOOTTIME, &time); // also while the computer sleeps
            return std::int64_t{time.tv_sec};
        };
    return {clock, passed, last};
}

// Without the file there are simply no gifts. The text is read twice: DataNode knows the file's
// name for its messages and checks the outermost kind, then the second parser makes the value that
// is kept.
Json readGifts(const fs::path& file) {
    std::ifstream in(file);
    if (!in) return Json::object();
    const std::string text(std::istreambuf_iterator<char>(in), {});
    const DataNode root = DataNode::parseJson(text, file.string());
    if (root.kind != DataNode::Kind::Record) root.fail("mails and codes are missing");
    return json::parse(text);
}

} // namespace

// Members are initialized in the order the class declares them. calendar_ reads from records_, so
// records_ must stay declared before it. Stray files are removed last, since the records tell who
// owns a file.
Answers::Answers(const Backend::Options& options)
    : options_(options), records_(ready(options.records) / "records.db", options.seed),
      calendar_(calendarOf(options, records_.calendar())), rivals_(options.data), gifts_(readGifts(options.data / "Gifts.json")) {
    if (!records_.putAside().empty()) log("The records were damaged and begin anew. Kept as " + records_.putAside().string());
    removeStrayFiles();
}

Reply Answers::carryOut(wire::Command command, const Call& call) {
    using enum wire::Command;
    static const std::map<wire::Command, Reply (Answers::*)(const Call&)> operations = {
        {GetUniqueUid, &Answers::signIn},
        {UploadStringData, &Answers::setText},
        {UploadJsonData, &Answers::setFields},
        {GetStringData, &Answers::getText},
        {GetJsonData, &Answers::getField},
        {GetAllInnerJsonData, &Answers::getFields},
        {UploadScore, &Answers::setScore},
        {UploadScoreLimitCount, &Answers::setScore},
        {GetDynamicRankList, &Answers::ranksAround},
        {GetRankList, &Answers::ranks},
        {GetPageRankList, &Answers::rankPage},
        {GetUserScore, &Answers::score},
        {GetUserRankIdx, &Answers::place},
        {GetFriendRankList, &Answers::friendRanks},
        {DeleteRankUserData, &Answers::leaveRanks},
        {GetRankListWithScore, &Answers::ranksWithScore},
        {UploadFile, &Answers::upload},
        {GetFileUrl, &Answers::fileUrl},
        {GetFileSize, &Answers::fileSize},
        {VerifyCDKey, &Answers::checkCode},
        {MarkRedCode, &Answers::markCode},
        {GetMail, &Answers::mail},
        {GetMultiLangMail, &Answers::mail},
        {DelMail, &Answers::deleteMail},
        {DelMultiLangMail, &Answers::deleteMail},
        {GetServerTime, &Answers::clock},
        {GetCountry, &Answers::country},
        {GetPublicAddress, &Answers::publicAddress},
    };
    // A command missing from the table is answered as a success with empty data, not as an error.
    const auto operation = operations.find(command);
    // There are no notices and no campaigns, and nobody reads statistics.
    return operation == operations.end() ? data(Json::object()) : (this->*operation->second)(call);
}

Reply Answers::answer(const Request& request) {
    if (std::optional<Reply> known = file(request)) {
        noteRaced(request);
        return *known;
    }
    const wire::Kind* kind = wire::kindAt(request.path);
    if (!kind) return {.code = 404};
    Call call;
    if (const std::string fault = understand(request, *kind, {options_.appId, options_.tokenWord}, call); !fault.empty()) {
        log("refused " + request.path + ": " + fault);
        return status(0);
    }
    if (call.rankKey().size() > kLongestList) return status(0);
    // This answer stays if the turn ends without the work being run.
    Reply reply{.code = 503};
    const auto work = [&] {
        try {
            const std::string& device = kind->sender == wire::Sender::Service ? request.device : call["uuid"];
            tidy();
            // Set in every turn, also to "", so that no operation sees the caller of the request
            // before. Requests of the Device kind stay without one: signIn looks the device up
            // itself.
            caller_ = device.empty() || kind->sender == wire::Sender::Device ? "" : records_.recognise(device);
            reply = carryOut(kind->command, call);
        } catch (const std::exception& fault) { // such as a full disk: nothing was changed
            log(std::string("failed: ") + fault.what());
            reply = {.code = 500, .body = R"({"status":0})"};
        }
    };
    turns_.take(request.address, work, request.isGone);
    return reply;
}

// Others may run meanwhile and overwrite caller_, so it is kept here and put back. Whatever was
// read from the records before the call may be outdated after it.
void Answers::giveWay() {
    std::string own = caller_;
    turns_.giveWay();
    caller_ = std::move(own);
}

// Once an hour; when there is much, a part each second.
void Answers::tidy() {
    if (calendar_.passed() < nextTidying_) return;
    // Set before the work, so that a failure waits an hour instead of returning with every
    // request.
    nextTidying_ = calendar_.passed() + 3600;
    try {
        const std::int64_t over = calendar_.over();
        // Files go before their records. If the program ends in between, the records still name
        // them and the next tidying tries again.
        removeFiles(records_.expiredFiles(over));
        if (!records_.forgetExpired(over)) nextTidying_ = calendar_.passed() + 1;
        records_.remember(calendar_.memory());
    } catch (const std::exception& fault) { // whoever asks now may only want to read
        log(std::string("not tidied: ") + fault.what());
    }
}

Reply Answers::status(int status) { return {.body = "{\"status\":" + std::to_string(status) + '}'}; }
Reply Answers::data(Json value) {
    Json answer;
    answer["status"] = 1;
    answer["data"] = std::move(value);
    return {.body = json::write(answer)};
}

// An "expire" of 10 becomes 60 s, 200 days become 90, and 0 or less means the full 90 days.
std::int64_t Answers::untilOf(const Call& call) {
    const std::int64_t life = call.number("expire");
    return date() + (life > 0 ? std::clamp<std::int64_t>(life, 60, kLongestLife) : kLongestLife);
}

void Answers::log(const std::string& line) const {
    if (options_.log) options_.log(line);
}

Reply Answers::signIn(const Call& call) {
    const std::string &uuid = call["uuid"], &address = call.http->address;
    if (uuid.empty() || uuid.size() > kLongestUuid) return status(0);
    std::string uid = records_.recognise(uuid);
    if (uid.empty()) {
        // Only unknown devices count against the limit of their address, so known players can sign
        // in as often as they like.
        if (options_.open && !newPlayers_.allow(address)) return status(0);
        uid = records_.welcome(uuid, options_.open ? address : "", date());
    } else if (calendar_.isSet()) {
        records_.correctJoined(uid, date());
    }
    return uid.empty() ? status(0) : data(uid);
}

// Sends the bare number, without the status and data that wrap most answers, and takes the clock
// as it is, not the calendar's date.
Reply Answers::clock(const Call&) { return {.body = std::to_string(now()), .type = "text/plain"}; }
Reply Answers::country(const Call&) { return {.body = json::write(Json{{"countryCode", options_.country}})}; }
Reply Answers::publicAddress(const Call& call) { return {.body = call.http->address, .type = "text/plain"}; }

// A slash is not among the allowed characters, so a name cannot lead to another folder. Refusing a
// leading dot shuts out ".." and also the ".half-" files of unfinished uploads.
bool isFileName(std::string_view name) {
    return !name.empty() && name.size() <= 120 && name[0] != '.' && std::ranges::all_of(name, [](unsigned char c) {
        return std::isalnum(c) || c == '.' || c == '_' || c == '-' || c == '@';
    });
}

// The host is the one the request named, so links lead back the way the client came.
std::string baseOf(const Request& request) { return "http://" + request.host; }

} // namespace backend
