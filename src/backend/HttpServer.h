#pragma once
// HTTP as the backend needs it: forms in, texts and files out, within limits that nobody outside can stretch.

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "backend/Wire.h"

namespace backend {

using wire::Fields;

struct Request {
    std::string method, path; // path: decoded, without the query
    std::string host;         // as the client calls this server; checked
    std::string address;      // where the client is
    std::string range;        // the header's value
    std::string device;       // behind "Authorization: Device "
    Fields fields;
    std::optional<std::string> file;
    std::function<bool()> isGone; // whoever asked waits for no answer any more
};

struct Reply {
    int code = 200;
    std::string body = {};
    std::string type = "application/json";
    std::filesystem::path file = {}; // sent in place of the body, whole or the asked part
};

class HttpServer {
public:
    struct Options {
        int port = 0;
        bool open = false;
        double patience = 90;
        std::function<Reply(const Request&)> answer; // on any thread
        std::function<void(const std::string&)> log; // may be empty
    };
    explicit HttpServer(Options options);
    ~HttpServer();

    int port() const { return port_; }
    void stop();

private:
    struct Daemon;
    std::unique_ptr<Daemon> daemon_;
    int port_ = 0;
};

} // namespace backend
