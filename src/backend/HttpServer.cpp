/*
 * Lets clients in on one thread, hands their sockets to libmicrohttpd, and turns what they send
 * into a Request for the given answer function. The doorman thread admits a client while `hasRoom`
 * says so and ends overdue lines. In the daemon each connection has a thread: `onLine` enters it
 * in `lines`, `onRequest` goes through `begin`, `take` and `finish`, and `onEnd` frees the Call.
 * These threads share the counters, `lines` and the pace, which are atomic or locked. Stopping
 * keeps an order: the door, the doorman, then the daemon.
 */
#include "backend/HttpServer.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <chrono>
#include <cstring>
#include <mutex>
#include <stdexcept>
#include <thread>

#include <fcntl.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <microhttpd.h>

#include "backend/Door.h"
#include "backend/Limiter.h"
#include "backend/Lines.h"

namespace backend {
namespace {

constexpr std::size_t kMostFields = 32;
constexpr std::size_t kLongestForm = 64 << 10; // all fields together; a full record in its envelope has 54 KB at most
constexpr std::size_t kLongestFile = 1 << 20;  // a run has some 60 KB
// 1,114,112 bytes. `take` counts raw bytes against it, so the names and borders of the form's
// parts use it up as well.
constexpr std::size_t kLongestRequest = kLongestFile + kLongestForm;
// Lines that were ended take a moment to go. With a file open on each they stay below what a process may have open.
constexpr unsigned kMostConnections = Lines::kMost + 192, kMostConnectionsFromOne = Lines::kMostFromOne + 16;
constexpr unsigned kMostBeginning = 4;
// Who has spent his 300 gets 30 back a second, and so has the full number again after ten seconds.
constexpr double kRequestsAtOnce = 300, kRequestsPerSecond = 30; // from one address
// The daemon drops a line after this silence. One that sends a byte now and then is not silent,
// and is ended by its deadline in `lines`.
constexpr unsigned kLongestSilence = 20;                         // s between two bytes
constexpr double kLongestAnswer = 900;                           // s to send it

using Time = std::chrono::steady_clock;

bool isHost(std::string_view host) {
    return !host.empty() && host.size() <= 255 && std::ranges::all_of(host, [](unsigned char c) {
        return std::isalnum(c) || c == '.' || c == '-' || c == ':' || c == '[' || c == ']' || c == '_';
    });
}

std::string clientOf(MHD_Connection* connection) {
    const auto* info = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS);
    // The cast holds because `letIn` gives the daemon nothing but sockaddr_in.
    return info && info->client_addr ? addressOf(*reinterpret_cast<const sockaddr_in*>(info->client_addr)) : "";
}

std::string header(MHD_Connection* connection, const char* name) {
    const char* value = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, name);
    return value ? value : "";
}

// "bytes=a-b" of a body with `total` bytes; one that ends behind the last byte is cut. None: the whole body.
struct Part {
    std::uint64_t from = 0, length = 0;
    bool partial = false, outside = false;
};
// With 1000 bytes in all, "bytes=0-99" gives the first 100, "bytes=900-5000" is cut to 900-999,
// and "bytes=1000-" is outside. Several ranges, or "bytes=-500", are not taken apart and give the
// whole.
Part partOf(std::string_view range, std::uint64_t total) {
    Part whole{0, total};
    if (!range.starts_with("bytes=")) return whole;
    range.remove_prefix(6);
    // What "bytes=500-" leaves open: up to the last byte. An empty body has none, and 0 - 1 would
    // wrap around.
    std::uint64_t from = 0, to = total ? total - 1 : 0;
    auto [end, error] = std::from_chars(range.data(), range.data() + range.size(), from);
    if (error != std::errc() || end == range.data() + range.size() || *end != '-') return whole;
    range.remove_prefix(end + 1 - range.data());
    if (!range.empty()) {
        auto [last, wrong] = std::from_chars(range.data(), range.data() + range.size(), to);
        if (wrong != std::errc() || last != range.data() + range.size() || to < from) return whole;
    }
    // Comes before `total - 1` is used below, so that `total` is at least 1 there. An empty body
    // is outside for any range that can be read.
    if (from >= total) return {0, 0, false, true};
    to = std::min(to, total - 1);
    return {from, to - from + 1, true};
}

MHD_Response* responseOf(const std::string& body) {
    // Copied, because `finish` gives up its Reply before the daemon has sent the bytes.
    return MHD_create_response_from_buffer(body.size(), const_cast<char*>(body.data()), MHD_RESPMEM_MUST_COPY);
}

// The file, or the part of it that `range` asks for; `code` says which, or why not.
MHD_Response* responseOf(const std::filesystem::path& path, const std::string& range, int& code) {
    struct stat about {};
    // O_NOFOLLOW refuses a link as the last part of the path. The checks then ask the open file,
    // not the path, so they hold for the very file that is sent.
    int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
    if (file >= 0 && (fstat(file, &about) != 0 || !S_ISREG(about.st_mode))) close(std::exchange(file, -1));
    if (file < 0) {
        code = 404;
        return responseOf(std::string());
    }
    const auto total = static_cast<std::uint64_t>(about.st_size);
    const Part part = partOf(range, total);
    MHD_Response* response = MHD_create_response_from_fd_at_offset64(part.length, file, part.from); // closes it
    // Without a response nobody else has taken over the descriptor, so it is closed here.
    if (!response) {
        close(file);
        return nullptr;
    }
    MHD_add_response_header(response, MHD_HTTP_HEADER_ACCEPT_RANGES, "bytes");
    if (!part.partial && !part.outside) return response;
    code = part.outside ? 416 : 206;
    const std::string sent = part.outside ? "*" : std::to_string(part.from) + '-' + std::to_string(part.from + part.length - 1);
    MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_RANGE, ("bytes " + sent + '/' + std::to_string(total)).c_str());
    return response;
}

} // namespace

struct HttpServer::Daemon {
    // `options` is declared before `door` and thus filled first. The door must read from it, as
    // `wanted` has been moved from by then.
    explicit Daemon(Options wanted) : options(std::move(wanted)), door(options.port, options.open) {}

    Options options;
    Door door;
    std::thread doorman;
    MHD_Daemon* daemon = nullptr;
    std::atomic<unsigned> connections = 0; // handed to the daemon and not closed yet
    std::atomic<unsigned> beginning = 0;   // of them, those that it has not looked at yet
    Lines lines;
    std::mutex paceMutex;
    Limiter pace{kRequestsAtOnce, kRequestsPerSecond};

    // One request, from its first line to the last byte of its answer.
    struct Call {
        Request request;
        // Counts the form as it comes in and later the body of the answer. It is given back when
        // `onEnd` deletes the Call.
        Lines::Hold memory;
        MHD_PostProcessor* form = nullptr;
        Time::time_point since = Time::now();
        std::size_t received = 0, formSize = 0; // bytes
        // 0 while nothing is wrong. Once it is set, the rest of the body is read and dropped, and
        // `finish` sends the code in place of an answer.
        int refused = 0;                        // the code

        Call(Lines& lines, const std::string& address) : memory(lines, address) { request.address = address; }
        ~Call() {
            if (form) MHD_destroy_post_processor(form);
        }
    };

    bool isInPace(const std::string& address) {
        // The Limiter has no lock of its own, and requests come on many threads. A server that is
        // not open sets no pace.
        std::lock_guard lock(paceMutex);
        return !options.open || pace.allow(address);
    }

    // Counted here: a daemon that is handed more than its own limit locks itself up. Each line is a thread, which takes a moment
    // to begin: who waits for that is better off at the door, where others may go before him.
    bool hasRoom() const { return connections < kMostConnections && beginning < kMostBeginning; }

    void letIn(int socket, const sockaddr_in& from) {
        // Counted before the daemon gets the socket: the new thread may reach `onLine` before the
        // call returns, and would take the unsigned counters below 0.
        ++connections, ++beginning;
        if (MHD_add_connection(daemon, socket, reinterpret_cast<const sockaddr*>(&from), sizeof from) != MHD_YES)
            --connections, --beginning; // it has closed the socket
    }

    // Called on the connection's thread, once when it starts and once when it closes. Each count
    // that `letIn` has raised is taken back here: `beginning` at the start, `connections` at the
    // end.
    static void onLine(void* of, MHD_Connection* connection, void**, MHD_ConnectionNotificationCode code) {
        Daemon& daemon = *static_cast<Daemon*>(of);
        if (code == MHD_CONNECTION_NOTIFY_CLOSED) {
            --daemon.connections;
            return daemon.lines.remove(connection);
        }
        --daemon.beginning;
        const auto* info = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD);
        if (info) daemon.lines.add(connection, info->connect_fd, clientOf(connection), daemon.options.patience);
    }

    // Gets the form piece by piece. MHD_NO stops the parsing; where `refused` is still 0 then,
    // `take` makes it 400.
    static MHD_Result takeField(void* of, MHD_ValueKind, const char* key, const char*, const char*, const char*, const char* data,
                                std::uint64_t offset, std::size_t size) {
        Call& call = *static_cast<Call*>(of);
        if (!key) return MHD_NO; // a part without a name
        const bool isFile = std::strcmp(key, "file") == 0;
        std::string* value = nullptr;
        if (isFile) {
            if (!call.request.file) call.request.file.emplace();
            value = &*call.request.file;
        } else {
            Fields& fields = call.request.fields;
            // Offset 0 begins a new field, so a name that comes twice gives two entries in the
            // order sent. Later pieces of a long value have a larger offset and go to the last
            // entry.
            if (offset == 0 || fields.empty() || fields.back().first != key) {
                if (fields.size() >= kMostFields) return MHD_NO;
                fields.emplace_back(key, "");
            }
            value = &fields.back().second;
        }
        // Sizes are checked and the memory is granted before anything is appended, so a piece that
        // is refused takes no room.
        if (isFile ? value->size() + size > kLongestFile : (call.formSize += size) > kLongestForm)
            call.refused = 413;
        else if (!call.memory.grow(size))
            call.refused = 503;
        else
            value->append(data, size);
        return call.refused ? MHD_NO : MHD_YES;
    }

    static MHD_Result onRequest(void* of, MHD_Connection* connection, const char* url, const char* method, const char*,
                                const char* data, std::size_t* size, void** state) {
        Daemon& daemon = *static_cast<Daemon*>(of);
        // No exception may pass through the daemon, which is C. MHD_NO makes it close the
        // connection without an answer.
        try {
            daemon.lines.heard(connection);
            if (!*state) return daemon.begin(connection, url, method, state);
            Call& call = *static_cast<Call*>(*state);
            if (*size) return daemon.take(call, data, size);
            return daemon.finish(connection, call);
        } catch (const std::exception& fault) {
            if (daemon.options.log) daemon.options.log(std::string("fault: ") + fault.what());
            return MHD_NO;
        }
    }

    // Runs however the request ended, also when `begin` threw before there was a Call, as deleting
    // null does nothing. The line gets fresh patience for the next request, which starts again
    // with an empty state.
    static void onEnd(void* of, MHD_Connection* connection, void** state, MHD_RequestTerminationCode) {
        Daemon& daemon = *static_cast<Daemon*>(of);
        daemon.lines.expect(connection, daemon.options.patience);
        delete static_cast<Call*>(*state);
        *state = nullptr;
    }

    MHD_Result begin(MHD_Connection* connection, const char* url, const char* method, void** state) {
        // Handed to the state at once, so that `onEnd` frees it even if something below throws.
        auto* call = new Call(lines, clientOf(connection));
        *state = call;
        Request& request = call->request;
        request.method = method;
        request.path = url;
        request.range = header(connection, MHD_HTTP_HEADER_RANGE);
        request.host = header(connection, MHD_HTTP_HEADER_HOST);
        if (const auto* info = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD))
            request.isGone = [socket = info->connect_fd] { return hasHungUp(socket); };
        constexpr std::string_view scheme = "Device ";
        if (const std::string proof = header(connection, MHD_HTTP_HEADER_AUTHORIZATION); proof.starts_with(scheme))
            request.device = proof.substr(scheme.size());
        // A missing or odd Host is replaced by this machine's own address, so that `answer` gets a
        // name made of the permitted signs.
        if (!isHost(request.host)) request.host = "127.0.0.1:" + std::to_string(door.port());
        if (!isInPace(request.address)) return send(connection, *call, {.code = 429});
        if (request.method == "POST") {
            std::string length = header(connection, MHD_HTTP_HEADER_CONTENT_LENGTH);
            std::uint64_t bytes = 0;
            // Without the header, or with a number beyond 64 bits, `bytes` stays 0 and the form
            // may begin. `take` then counts what really comes.
            std::from_chars(length.data(), length.data() + length.size(), bytes);
            if (bytes > kLongestRequest) return send(connection, *call, {.code = 413});
            // Null for a kind of body that the daemon cannot take apart. The first piece that
            // arrives then leads to 400.
            call->form = MHD_create_post_processor(connection, 4096, &takeField, call);
        } else if (request.method != "GET" && request.method != "HEAD") {
            return send(connection, *call, {.code = 405});
        }
        return MHD_YES;
    }

    MHD_Result take(Call& call, const char* data, std::size_t* size) {
        if ((call.received += *size) > kLongestRequest) return MHD_NO; // it did not say how long it is
        // `takeField` may set 413 or 503 during the parsing. The second look at `refused` keeps
        // that from being overwritten with 400.
        if (!call.refused && (!call.form || MHD_post_process(call.form, data, *size) != MHD_YES) && !call.refused)
            call.refused = 400;
        *size = 0;
        return MHD_YES;
    }

    MHD_Result finish(MHD_Connection* connection, Call& call) {
        // Closing the form tells whether it was complete. The exchange leaves null behind, so the
        // Call's destructor does not close it again.
        if (call.form && MHD_destroy_post_processor(std::exchange(call.form, nullptr)) != MHD_YES && !call.refused)
            call.refused = 400;
        // From here until `onEnd` the line has 900 s in place of its patience, for working out the
        // answer as well as sending it.
        lines.expect(connection, kLongestAnswer);
        if (call.refused) return send(connection, call, {.code = call.refused});
        const Reply reply = options.answer(call.request);
        // The copy that the daemon makes is counted against the client's address, and without room
        // for it he gets an empty 503. Files are sent from disk and not counted.
        return call.memory.grow(reply.body.size()) ? send(connection, call, reply) : send(connection, call, {.code = 503});
    }

    MHD_Result send(MHD_Connection* connection, const Call& call, const Reply& reply) {
        int code = reply.code;
        // For a file `code` may become 206, 404 or 416. The log below shows what was really sent.
        MHD_Response* response = reply.file.empty() ? responseOf(reply.body) : responseOf(reply.file, call.request.range, code);
        if (!response) return MHD_NO;
        MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_TYPE, reply.type.c_str());
        MHD_add_response_header(response, "X-Content-Type-Options", "nosniff");
        if (code == 429) MHD_add_response_header(response, MHD_HTTP_HEADER_CONNECTION, "close");
        MHD_Result result = MHD_queue_response(connection, static_cast<unsigned>(code), response);
        // Gives up only this function's hold on it; a queued response lives on until it is sent.
        MHD_destroy_response(response);
        if (options.log) {
            // Neither fields nor the query: they hold what players are known by.
            auto spent = std::chrono::duration_cast<std::chrono::milliseconds>(Time::now() - call.since).count();
            std::string asked = call.request.method.substr(0, 10) + ' ' + call.request.path.substr(0, 120);
            // The path is decoded and may contain line breaks, which would look like further lines
            // of the log.
            std::ranges::replace_if(
                asked, [](unsigned char c) { return c < 32 || c > 126; }, '?');
            options.log(call.request.address + ' ' + asked + ' ' + std::to_string(code) + ' ' + std::to_string(spent) + " ms");
        }
        return result;
    }
};

// The callbacks keep a pointer to the Daemon. It lies on the heap and stays where it is until
// `stop` has ended the threads that use it.
HttpServer::HttpServer(Options options) : daemon_(std::make_unique<Daemon>(std::move(options))), port_(daemon_->door.port()) {
    Daemon& daemon = *daemon_;
    // The daemon does not listen, since the door accepts. Its own limit is 896, twice the 448 of
    // `hasRoom`, and so is not what turns clients away. The options are variadic: each value needs
    // exactly the type that the daemon reads, hence std::size_t around the sizes.
    daemon.daemon = MHD_start_daemon(
        MHD_USE_THREAD_PER_CONNECTION | MHD_USE_INTERNAL_POLLING_THREAD | MHD_USE_POLL | MHD_USE_ITC | MHD_USE_NO_LISTEN_SOCKET,
        0, nullptr, nullptr, &Daemon::onRequest, &daemon, MHD_OPTION_NOTIFY_COMPLETED, &Daemon::onEnd, &daemon,
        MHD_OPTION_NOTIFY_CONNECTION, &Daemon::onLine, &daemon, MHD_OPTION_CONNECTION_LIMIT, 2 * kMostConnections,
        MHD_OPTION_PER_IP_CONNECTION_LIMIT, kMostConnectionsFromOne, MHD_OPTION_CONNECTION_TIMEOUT, kLongestSilence,
        MHD_OPTION_CONNECTION_MEMORY_LIMIT, std::size_t(32 << 10), MHD_OPTION_THREAD_STACK_SIZE, std::size_t(512 << 10),
        MHD_OPTION_END);
    if (!daemon.daemon) throw std::runtime_error(std::string("no server can start: ") + std::strerror(errno));
    // Started last, when there is a daemon for `letIn` to hand sockets to.
    daemon.doorman = std::thread([&daemon] {
        daemon.door.attend([&] { return daemon.hasRoom(); },
                           [&](int socket, const sockaddr_in& from) { daemon.letIn(socket, from); },
                           [&] { daemon.lines.endOverdue(); });
    });
}

HttpServer::~HttpServer() { stop(); }

// The doorman is joined before the daemon goes, because `letIn` uses the pointer that is cleared
// here. Stopping the daemon still calls `onEnd` and `onLine`, so the Daemon must outlive it. The
// destructor comes here again, and finds thread and daemon already ended.
void HttpServer::stop() {
    daemon_->door.close();
    if (daemon_->doorman.joinable()) daemon_->doorman.join();
    if (daemon_->daemon) MHD_stop_daemon(std::exchange(daemon_->daemon, nullptr));
}

} // namespace backend
