#pragma once
// A web server on loopback that answers as told, also badly. Ends with its object.
//
//     TestServer server;
//     server.on("/login", {.body = "{}", .delay = 0.2});
//     game.backend = server.url("/login");

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class TestServer {
public:
    struct Request {
        std::string method, path;                   // path without the query
        std::map<std::string, std::string> headers; // names in lower case
        std::map<std::string, std::string> fields;  // of the query, a form or a multipart form
        std::optional<std::string> file;            // the multipart field "file"
        std::string body;                           // as it came
    };
    enum class Fault {
        None,
        Silent, // never answers
        Closes, // ends the connection without a word
        Cuts    // ends it in the middle of the body
    };
    struct Reply {
        int code = 200;
        std::string body = {};
        double delay = 0; // s before the answer
        Fault fault = Fault::None;
        bool ranges = true;        // honours "Range" and sends "Accept-Ranges"
        bool contentLength = true; // says how long the body is
        std::map<std::string, std::string> headers = {};
    };
    using Handler = std::function<Reply(const Request&)>; // runs on a thread of the server

    TestServer();
    ~TestServer();
    int port() const;
    std::string url(const std::string& path) const;
    void on(const std::string& path, Reply reply); // anything else gets what "*" says, or 404
    void handle(const std::string& path, Handler handler);
    std::vector<Request> requests() const; // in the order they came
    int mostAtOnce() const;                // requests that were being answered side by side

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
