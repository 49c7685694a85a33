#include "engine/io/Http.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>

#include <curl/curl.h>
#include <fmt/format.h>

#include "engine/Beside.h"
#include "engine/Text.h"
#include "engine/io/Files.h"

struct WebRequest::Transfer {
    CURL* curl = nullptr;
    curl_slist* requestHeaders = nullptr;
    curl_mime* parts = nullptr;
    std::string url, onlyServer;
    Done whenDone;
    std::size_t limit = 256u << 20;

    bool sent = false, done = false, failed = false;
    int code = 0;
    std::string error, body;
    int arrivingCode = 0; // of the header block being read
    Fields arriving, headers;
    char reason[CURL_ERROR_SIZE] = "";

    ~Transfer() {
        curl_easy_cleanup(curl);
        curl_mime_free(parts);
        curl_slist_free_all(requestHeaders);
    }

    void fail(std::string why) {
        done = failed = true;
        error = std::move(why);
    }
};

namespace {

using Transfer = WebRequest::Transfer;

bool sameName(std::string_view a, std::string_view b) {
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

std::optional<std::string> find(const WebRequest::Fields& headers, std::string_view name) {
    for (const auto& [key, value] : headers)
        if (sameName(key, name)) return value;
    return std::nullopt;
}

bool mayGoTo(const Transfer& transfer, const std::string& location) {
    const bool isPath = location.starts_with('/') && !location.starts_with("//");
    return transfer.onlyServer.empty() || isPath || location.starts_with(transfer.onlyServer + '/');
}

std::size_t readHeader(char* data, std::size_t, std::size_t size, void* user) {
    auto& transfer = *static_cast<Transfer*>(user);
    std::string_view line = text::trim({data, size});
    if (line.starts_with("HTTP/")) {
        transfer.arriving.clear();
        std::size_t blank = std::min(line.find(' '), line.size());
        transfer.arrivingCode = text::parseInt(line.substr(blank).substr(0, 4)).value_or(0);
    } else if (std::size_t colon = line.find(':'); colon != std::string_view::npos) {
        transfer.arriving.emplace_back(line.substr(0, colon), text::trim(line.substr(colon + 1)));
    } else if (line.empty()) {
        // Neither an interim answer nor a redirection that is followed counts as the answer.
        int code = transfer.arrivingCode;
        const auto next = code >= 300 && code < 400 ? find(transfer.arriving, "Location") : std::nullopt;
        if (next && !mayGoTo(transfer, *next)) {
            transfer.error = "Redirected to another server";
            return 0;
        }
        if (code < 200 || next) return size;
        transfer.code = code;
        transfer.headers = transfer.arriving;
    }
    return size;
}

std::size_t readBody(char* data, std::size_t, std::size_t size, void* user) {
    auto& transfer = *static_cast<Transfer*>(user);
    if (transfer.body.size() + size > transfer.limit) {
        transfer.error = fmt::format("The answer is longer than {} bytes", transfer.limit);
        return 0;
    }
    transfer.body.append(data, size);
    return size;
}

// A field of a form: letters, digits and "-_.*" as they are, blanks as "+".
std::string formText(std::string_view value) {
    std::string result;
    for (char c : value) {
        bool plain =
            (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || std::string_view("-_.*").find(c) < 4;
        if (plain)
            result += c;
        else if (c == ' ')
            result += '+';
        else
            result += fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
    return result;
}

std::string form(const WebRequest::Fields& fields) {
    std::string result;
    for (const auto& [name, value] : fields) result += (result.empty() ? "" : "&") + formText(name) + "=" + formText(value);
    return result;
}

// Files are read when the request is sent, their answer comes with the next pump like any other.
void readFile(Transfer& transfer) {
    char* decoded = curl_easy_unescape(transfer.curl, transfer.url.c_str() + std::string_view("file://").size(), 0, nullptr);
    std::string path = decoded ? decoded : "";
    curl_free(decoded);
    for (const Folder* folder : {&std::as_const(Files::persistent()), &Files::shipped()}) {
        if (!folder->contains(path)) continue;
        if (auto bytes = folder->read(path)) {
            transfer.body = std::move(*bytes);
            transfer.code = 200;
            transfer.done = true;
            return;
        }
    }
    transfer.fail("There is no such file");
}

// The one multi handle and all requests that were sent and whose answer was not given yet. Lives as long as the process.
struct Traffic {
    CURLM* multi = nullptr;
    std::vector<std::shared_ptr<Transfer>> running;

    Traffic() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
    }
    void begin(Transfer& transfer) {
        if (CURLMcode result = curl_multi_add_handle(multi, transfer.curl)) transfer.fail(curl_multi_strerror(result));
    }
    void goOn() {
        int left = 0;
        curl_multi_perform(multi, &left);
        while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            CURLcode result = message->data.result;
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            curl_multi_remove_handle(multi, message->easy_handle);
            transfer->done = true;
            if (result != CURLE_OK)
                transfer->fail(!transfer->error.empty() ? transfer->error
                               : *transfer->reason      ? transfer->reason
                                                        : curl_easy_strerror(result));
            else if (transfer->code >= 400)
                transfer->error = fmt::format("HTTP error {}", transfer->code);
        }
    }
    void finishAll() {
        for (const auto& transfer : running) {
            if (transfer->done) continue;
            begin(*transfer);
            while (goOn(), !transfer->done) curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
    }
    static Traffic& get() {
        static Traffic& traffic = *new Traffic;
        return traffic;
    }
};

int slots = 0;

} // namespace

WebRequest::WebRequest() : WebRequest(std::make_shared<Transfer>()) { transfer_->fail("Nothing was asked"); }
WebRequest::WebRequest(std::shared_ptr<Transfer> transfer) : transfer_(std::move(transfer)) {}
WebRequest::WebRequest(WebRequest&&) noexcept = default;
WebRequest& WebRequest::operator=(WebRequest&& other) noexcept {
    if (this == &other) return *this;
    abort();
    transfer_ = std::move(other.transfer_);
    return *this;
}
WebRequest::~WebRequest() { abort(); }

WebRequest WebRequest::get(std::string url, const Fields& query) {
    Traffic::get(); // sets the library up
    if (!query.empty()) url += (url.find('?') == url.npos ? "?" : "&") + form(query);
    auto transfer = std::make_shared<Transfer>();
    CURL* curl = transfer->curl = curl_easy_init();
    transfer->url = std::move(url);
    curl_easy_setopt(curl, CURLOPT_URL, transfer->url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, static_cast<long>(Http::longestSilence));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, static_cast<long>(Http::longestSilence));
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, transfer->reason);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, &readHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, transfer.get());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &readBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, transfer.get());
    return WebRequest(std::move(transfer));
}

WebRequest WebRequest::head(std::string url) {
    WebRequest request = get(std::move(url));
    curl_easy_setopt(request.transfer_->curl, CURLOPT_NOBODY, 1L);
    return request;
}

WebRequest WebRequest::post(std::string url, Fields fields, std::optional<std::string> file) {
    WebRequest request = get(std::move(url));
    if (fields.empty()) return request;
    Transfer& transfer = *request.transfer_;
    request.setHeader("Expect", ""); // no question before the body
    if (!file) {
        const std::string body = form(fields);
        curl_easy_setopt(transfer.curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        curl_easy_setopt(transfer.curl, CURLOPT_COPYPOSTFIELDS, body.c_str());
        return request;
    }
    transfer.parts = curl_mime_init(transfer.curl);
    for (const auto& [name, value] : fields) {
        curl_mimepart* part = curl_mime_addpart(transfer.parts);
        curl_mime_name(part, name.c_str());
        curl_mime_data(part, value.data(), value.size());
    }
    curl_mimepart* part = curl_mime_addpart(transfer.parts);
    curl_mime_name(part, "file");
    curl_mime_filename(part, "file.dat");
    curl_mime_type(part, "application/octet-stream");
    curl_mime_data(part, file->data(), file->size());
    curl_easy_setopt(transfer.curl, CURLOPT_MIMEPOST, transfer.parts);
    return request;
}

void WebRequest::setHeader(std::string_view name, std::string_view value) {
    // A line break would start another header.
    if (name.find_first_of("\r\n:") != std::string_view::npos || value.find_first_of("\r\n") != std::string_view::npos) return;
    transfer_->requestHeaders = curl_slist_append(transfer_->requestHeaders, fmt::format("{}: {}", name, value).c_str());
}
void WebRequest::setTimeout(int seconds) {
    curl_easy_setopt(transfer_->curl, CURLOPT_TIMEOUT, static_cast<long>(std::max(seconds, 0)));
}
void WebRequest::setLimit(std::size_t bytes) { transfer_->limit = bytes; }
void WebRequest::stayAt(std::string server) { transfer_->onlyServer = std::move(server); }

void WebRequest::send(Done whenDone) {
    if (std::exchange(transfer_->sent, true)) return;
    transfer_->whenDone = std::move(whenDone);
    Traffic::get().running.push_back(transfer_);
    if (transfer_->done) return; // an empty or ended request: the answer comes with the next pump
    if (transfer_->url.starts_with("file://")) return readFile(*transfer_);
    curl_easy_setopt(transfer_->curl, CURLOPT_HTTPHEADER, transfer_->requestHeaders);
    curl_easy_setopt(transfer_->curl, CURLOPT_PRIVATE, transfer_.get());
    if (!Beside::waits) Traffic::get().begin(*transfer_);
}

void WebRequest::abort() {
    if (!transfer_) return; // moved from
    auto& running = Traffic::get().running;
    auto found = std::ranges::find(running, transfer_);
    if (found != running.end()) running.erase(found);
    if (transfer_->done) return;
    curl_multi_remove_handle(Traffic::get().multi, transfer_->curl);
    transfer_->fail("Aborted");
}

bool WebRequest::done() const { return transfer_->done; }
bool WebRequest::ok() const { return transfer_->done && !transfer_->failed && transfer_->code == 200; }
int WebRequest::code() const { return transfer_->code; }
bool WebRequest::networkError() const { return transfer_->failed; }
const std::string& WebRequest::error() const { return transfer_->error; }
const std::string& WebRequest::body() const { return transfer_->body; }
std::optional<std::string> WebRequest::responseHeader(std::string_view name) const { return find(transfer_->headers, name); }

void Http::carryOn(int milliseconds) {
    using namespace std::chrono;
    CURLM* multi = Traffic::get().multi;
    const auto end = steady_clock::now() + std::chrono::milliseconds(milliseconds);
    for (int rest = milliseconds, left = 0; rest > 0;) {
        curl_multi_perform(multi, &left);
        curl_multi_poll(multi, nullptr, 0, rest, nullptr);
        rest = static_cast<int>(duration_cast<std::chrono::milliseconds>(end - steady_clock::now()).count());
    }
}

void Http::pump() {
    Traffic& traffic = Traffic::get();
    if (traffic.running.empty()) return;
    Beside::waits ? traffic.finishAll() : traffic.goOn();
    // Answers may send, abort and destroy requests, also the one that they belong to.
    std::vector<std::shared_ptr<Transfer>> ended;
    std::ranges::copy_if(traffic.running, std::back_inserter(ended), &Transfer::done);
    for (const auto& transfer : ended) {
        auto found = std::ranges::find(traffic.running, transfer);
        if (found == traffic.running.end()) continue;
        traffic.running.erase(found);
        if (!transfer->whenDone) continue;
        auto whenDone = std::exchange(transfer->whenDone, {});
        whenDone(WebRequest(transfer));
    }
}

RequestSlot& RequestSlot::operator=(RequestSlot&& other) noexcept {
    if (this != &other) release();
    taken_ = std::exchange(other.taken_, taken_);
    return *this;
}
int RequestSlot::inFlight() { return slots; }
bool RequestSlot::take(int most) {
    if (taken_) return true;
    if (slots > most) return false;
    ++slots;
    return taken_ = true;
}
void RequestSlot::release() {
    if (std::exchange(taken_, false)) --slots;
}

// Spare: nothing in the game calls these.

bool WebRequest::hasHeaders() const { return !transfer_->headers.empty(); }
