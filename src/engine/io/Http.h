#pragma once
// Requests that run beside the game. Http::pump() moves them on once per frame; everything happens on the main thread.
//
//     login = WebRequest::post(url, {{"user", name}});
//     login.setTimeout(10);
//     login.send([](const WebRequest& reply) { if (reply.ok()) read(reply.body()); });
//
// A request ends silently when its WebRequest is destroyed, so the owner keeps it until the answer is there.

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Http {
void pump();
void carryOn(int milliseconds); // for a game that rests so long: the bytes go on, the answers wait for the next pump()
inline int longestSilence = 30; // s after which a request fails when nothing comes any more, whatever its own time limit
} // namespace Http

class WebRequest {
public:
    using Fields = std::vector<std::pair<std::string, std::string>>;
    using Done = std::function<void(const WebRequest&)>;

    WebRequest(); // asks nothing: done at once, with an error
    // http, https, and file for what lies in the game's two folders (Files.h).
    static WebRequest get(std::string url, const Fields& query = {});
    static WebRequest head(std::string url);
    // A form with the fields in this order; with `file` as multipart with one more part "file". Without fields it is a GET.
    static WebRequest post(std::string url, Fields fields, std::optional<std::string> file = std::nullopt);

    WebRequest(WebRequest&&) noexcept;
    WebRequest& operator=(WebRequest&&) noexcept;
    ~WebRequest();

    void setHeader(std::string_view name, std::string_view value); // such as "Range"
    void setTimeout(int seconds);                                  // for the whole transfer; 0, at first, is none
    void setLimit(std::size_t bytes);                              // longest accepted body, at first 256 MB
    void stayAt(std::string server);                               // "http://host:port": a redirection that leaves it fails

    void send(Done done = {}); // `done` runs in a later pump(), once, unless the request is aborted
    void abort();              // at any time; twice is harmless

    bool done() const;
    bool ok() const;                  // done with code 200 and without an error
    int code() const;                 // 0 until the final headers are there
    bool networkError() const;        // no complete answer: no connection, time-out, cut, aborted
    const std::string& error() const; // "" when there is none
    const std::string& body() const;  // bytes or text; while running what has come so far
    std::optional<std::string> responseHeader(std::string_view name) const; // without regard to case

    struct Transfer;

    // Spare: nothing in the game calls these.
    bool httpError() const { return code() >= 400; }
    bool hasHeaders() const;

private:
    friend void Http::pump();
    explicit WebRequest(std::shared_ptr<Transfer> transfer);
    std::shared_ptr<Transfer> transfer_;
};

// One of the places for requests in flight that several parts of the game share.
class RequestSlot {
public:
    RequestSlot() = default;
    RequestSlot(RequestSlot&& other) noexcept : taken_(std::exchange(other.taken_, false)) {}
    RequestSlot& operator=(RequestSlot&& other) noexcept;
    ~RequestSlot() { release(); }

    static int inFlight();
    bool take(int most); // false while more than `most` are in flight: look again next frame
    void release();      // twice is harmless

private:
    bool taken_ = false;
};
