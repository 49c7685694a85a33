/*
 * Runs a small HTTP server on a thread of its own and lets tests decide what goes over the line.
 * The library accepts connections and parses requests; understand() copies the parsed request into
 * `arriving`, and answer() looks up the handler, waits and sends bytes that written() puts
 * together by hand, because a library would not send broken answers. Handlers, counters and the
 * list of requests are shared between the connection threads and the test, so the mutex guards
 * them.
 */
#include "testkit/TestServer.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <thread>

#include <fmt/format.h>

#include "engine/Text.h"
#include "testkit/Httplib.h"

namespace {

// Lets the library read a request from the socket, and keeps what came. Its answer is dropped: ours may be a bad one.
struct Incoming : httplib::Stream {
    explicit Incoming(int socket) : handle(socket) {}
    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* data, size_t size) override {
        // Keeps the raw bytes too, since the parsed request no longer has a multipart body as it
        // came.
        ssize_t count = recv(handle, data, size, 0);
        if (count > 0) raw.append(data, count);
        return count;
    }
    // Claims that all was written, so the library finishes without an error.
    ssize_t write(const char*, size_t size) override { return static_cast<ssize_t>(size); }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    int socket() const override { return handle; }

    int handle;
    std::string raw;
};

thread_local TestServer::Request arriving; // a connection is served by one thread

void understand(const httplib::Request& request, httplib::Response&) {
    arriving.method = request.method;
    arriving.path = request.path;
    for (const auto& [name, value] : request.headers) {
        std::string lower = name;
        std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return std::tolower(c); });
        arriving.headers[lower] = value;
    }
    for (const auto& [name, value] : request.params) arriving.fields[name] = value;
    for (const auto& [name, part] : request.files)
        if (name == "file")
            arriving.file = part.content;
        else
            arriving.fields[name] = part.content;
}

// Head and body as they go over the line.
std::string written(TestServer::Reply& reply, const TestServer::Request& request) {
    // The order matters: the range shortens the body first, then the length is told, and only then
    // does Cuts halve the body, so the client is promised more than it gets.
    std::string head;
    if (reply.ranges) head += "Accept-Ranges: bytes\r\n";
    auto range = request.headers.find("range");
    if (reply.ranges && reply.code == 200 && range != request.headers.end() && range->second.starts_with("bytes=")) {
        auto ends = text::split(range->second.substr(6), "-");
        std::size_t size = reply.body.size(), from = text::parseInt<std::size_t>(ends[0]).value_or(0);
        // The end is inclusive and stops at the last byte: of 10 bytes, "bytes=2-5" gives 4 bytes
        // and "bytes 2-5/10", while a start at 10 gives 416 with no body.
        std::size_t to = std::min(text::parseInt<std::size_t>(ends.back()).value_or(size), size - 1);
        reply.code = from < size ? 206 : 416;
        reply.body = from < size ? reply.body.substr(from, to - from + 1) : "";
        if (from < size) head += fmt::format("Content-Range: bytes {}-{}/{}\r\n", from, to, size);
    }
    if (reply.contentLength) head += fmt::format("Content-Length: {}\r\n", reply.body.size());
    for (const auto& [name, value] : reply.headers) head += name + ": " + value + "\r\n";
    if (reply.fault == TestServer::Fault::Cuts) reply.body.resize(reply.body.size() / 2);
    return fmt::format("HTTP/1.1 {} Answer\r\n{}Connection: close\r\n\r\n{}", reply.code, head,
                       request.method == "HEAD" ? "" : reply.body);
}

} // namespace

struct TestServer::Server : httplib::Server {
    std::mutex mutex;
    std::condition_variable ending;
    bool ended = false;
    std::map<std::string, TestServer::Handler> handlers;
    std::vector<Request> requests;
    int port = 0, running = 0, mostAtOnce = 0;
    std::thread thread;

    Server() {
        // Clients that heed this variable then go straight to loopback, even where a proxy is set.
        setenv("no_proxy", "127.0.0.1", 1);
        // A delayed or silent answer keeps its thread all the while, so there must be enough of
        // them for requests side by side.
        new_task_queue = [] { return new httplib::ThreadPool(32); };
        Get(".*", understand);
        Post(".*", understand);
        // The system picks a free port, so servers in parallel tests don't collide. Binding comes
        // before the thread starts, so the port is known at once.
        port = bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { listen_after_bind(); });
        while (!is_running()) std::this_thread::yield();
    }

    ~Server() override {
        {
            // Set under the lock, or a thread just about to wait could miss the call.
            std::lock_guard lock(mutex);
            ended = true;
        }
        // Waiting answers must wake before the join; a silent one would otherwise hold it up for
        // an hour.
        ending.notify_all();
        stop();
        thread.join();
    }

    bool process_and_close_socket(int socket) override {
        Incoming incoming(socket);
        // The pool uses its threads again, so the last connection's request must go first.
        arriving = {};
        bool closed = false;
        process_request(incoming, true, closed, {});
        // Stays empty where understand() was not called, as for a broken request or a PUT; such a
        // connection is closed without an answer and not listed.
        if (!arriving.method.empty()) {
            std::size_t body = incoming.raw.find("\r\n\r\n");
            arriving.body = incoming.raw.substr(std::min(body + 4, incoming.raw.size()));
            answer(socket);
        }
        shutdown(socket, SHUT_RDWR);
        ::close(socket);
        return true;
    }

    void answer(int socket) {
        std::unique_lock lock(mutex);
        // Listed before the handler runs, so a test can see requests that still wait for their
        // answer.
        requests.push_back(arriving);
        mostAtOnce = std::max(mostAtOnce, ++running);
        auto found = handlers.find(arriving.path);
        if (found == handlers.end()) found = handlers.find("*");
        TestServer::Handler handler;
        if (found != handlers.end()) handler = found->second;
        // Works on a copy without the lock, so a handler may take its time or call requests(), and
        // others are served meanwhile.
        lock.unlock();
        Reply reply = handler ? handler(arriving) : Reply{.code = 404};
        lock.lock();
        bool silent = reply.fault == Fault::Silent;
        ending.wait_for(lock, std::chrono::duration<double>(silent ? 3600 : reply.delay), [this] { return ended; });
        --running;
        lock.unlock();
        // The caller closes the socket, which is all that the client sees.
        if (silent || reply.fault == Fault::Closes) return;
        std::string bytes = written(reply, arriving);
        for (std::size_t sent = 0; sent < bytes.size();) {
            // send() may take only a part, hence the loop. Without the flag, a client that has
            // hung up would end the whole process by SIGPIPE.
            ssize_t count = send(socket, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
            if (count <= 0) return;
            sent += count;
        }
    }
};

TestServer::TestServer() : server_(std::make_unique<Server>()) {}
// Stands here because unique_ptr needs the complete Server to delete it, and the header only
// declares it.
TestServer::~TestServer() = default;

int TestServer::port() const { return server_->port; }
std::string TestServer::url(const std::string& path) const { return fmt::format("http://127.0.0.1:{}{}", server_->port, path); }

void TestServer::on(const std::string& path, Reply reply) {
    handle(path, [reply = std::move(reply)](const Request&) { return reply; });
}
void TestServer::handle(const std::string& path, Handler handler) {
    std::lock_guard lock(server_->mutex);
    server_->handlers[path] = std::move(handler);
}
std::vector<TestServer::Request> TestServer::requests() const {
    std::lock_guard lock(server_->mutex);
    return server_->requests;
}
int TestServer::mostAtOnce() const {
    std::lock_guard lock(server_->mutex);
    return server_->mostAtOnce;
}
