#pragma once
// The small server that the game meets: players, records, scores, runs, mail and codes over real HTTP. It knows the protocol and
// nothing of the game. Runs on threads of its own and ends with its object.
//
//     Backend server({.records = folder, .data = "data/Backend", .tokenWord = word});
//     client.address = server.url();

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class Backend {
public:
    struct Options {
        std::filesystem::path records;      // folder of the database and of the players' files; made when missing
        std::filesystem::path data = {};    // folder of what is authored: mails, codes, computer players; none: nobody, nothing
        std::filesystem::path bundles = {}; // folder of the content that it offers below /9172/; none: no content
        std::string tokenWord = {};         // signs the requests
        std::string appId = "9172";
        std::string country = {};                         // what it tells those who ask where they are: "DE"
        int port = 0;                                     // 0: any free one
        bool open = false;                                // to the whole network; else to this computer alone
        std::function<void(const std::string&)> log = {}; // called on the server's threads; one line for each request
        std::function<std::int64_t()> clock = {};         // seconds since 1970; none: the computer's own
        double patience = 90;                             // s that a request may take to arrive
        bool testing = false;                             // fail() works and requests are counted
    };

    // Throws std::runtime_error, with words for the player, when the port is taken or the records cannot be opened.
    explicit Backend(const Options& options);
    ~Backend();

    int port() const;
    std::string url(std::string_view path = {}) const; // "http://127.0.0.1:PORT" and the path
    void stop();                                       // what was answered is on the disk; twice is harmless

    // For tests: what goes wrong with the requests for one path.
    struct Fault {
        enum Kind {
            None,
            Silent, // never answers
            Closes, // ends the connection without a word
            Cuts    // ends it in the middle of the body
        } kind = None;
        double delay = 0;                     // s before the answer
        int code = 0;                         // 0: as it would be
        std::optional<std::string> body = {}; // in place of the real one
        bool lost = false;         // with a fault above: the request is carried out all the same, only its answer suffers
        bool ranges = true;        // honours "Range"
        bool acceptRanges = true;  // sends "Accept-Ranges"
        bool contentLength = true; // says how long the body is
        int times = -1;            // so many requests, then all is well; -1: until it is taken back
    };
    void fail(const std::string& path, const Fault& fault); // "/Gameuser/myid"; one that ends in "*" is a beginning
    void heal();                                            // takes all faults back
    int requests(const std::string& path) const;            // how many came, those that failed too

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
