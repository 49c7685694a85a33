#pragma once
// The game's real server behind a line that goes wrong as a test says.
//
//     FaultyBackend server({.records = newStore(), .tokenWord = word});
//     server.fail("/Gameuser/myid", {.kind = FaultyBackend::Fault::Closes});

#include <map>
#include <mutex>
#include <optional>
#include <string>

#include "backend/Backend.h"
#include "testkit/TestServer.h"

class FaultyBackend {
public:
    explicit FaultyBackend(const Backend::Options& options);

    int port() const { return line_.port(); }
    std::string url(const std::string& path = {}) const { return line_.url(path); }

    // What goes wrong with the requests for one path.
    struct Fault {
        using enum TestServer::Fault;
        TestServer::Fault kind = None;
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
    Fault takeFault(const std::string& path);
    TestServer::Reply passOn(const TestServer::Request& request, const Fault& fault) const;

    Backend real_;
    std::mutex mutex_;
    std::map<std::string, Fault> faults_;
    TestServer line_; // ends first
};
