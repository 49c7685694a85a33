#pragma once
// The small server that the game meets: players, records, scores, runs, mail and codes over real HTTP. It knows the protocol and
// nothing of the game. Runs on threads of its own and ends with its object.
//
//     Backend server({.records = folder, .data = "data/Backend", .tokenWord = word});
//     client.address = server.url();

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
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
        std::function<std::int64_t()> passed = {};        // seconds that have really passed, from any beginning; the same
        std::function<std::uintmax_t()> free = {};        // bytes of the disk that nothing takes; the same
        std::uint64_t seed = 0;                           // of the players' ids; 0: nobody can foresee them
        double patience = 90;                             // s that a request may take to arrive
    };

    // Throws std::runtime_error, with words for the player, when the port is taken or the records cannot be opened.
    explicit Backend(const Options& options);
    ~Backend();

    int port() const;
    std::string url(std::string_view path = {}) const; // "http://127.0.0.1:PORT" and the path
    void stop();                                       // what was answered is on the disk; twice is harmless

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
