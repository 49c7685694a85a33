/*
 * Puts a real Backend behind a TestServer line and lets chosen requests go wrong. Each request
 * first takes the fault laid down for its path, is then passed on over HTTP unless the fault
 * stands in for the answer, and gets its reply bent as the fault says. The table of faults is
 * touched only under the mutex.
 */
#include "testkit/FaultyBackend.h"

#include <algorithm>

#include "testkit/Httplib.h"

FaultyBackend::FaultyBackend(const Backend::Options& options) : real_(options) {
    line_.handle("*", [this](const TestServer::Request& request) {
        const Fault fault = takeFault(request.path);
        // A delay or a withheld header alone does not count as broken, so such a request still
        // reaches the real server. With code 500 it does not, unless `lost` is set: then the work
        // is done and only the status is replaced.
        const bool broken = fault.kind == Fault::Silent || fault.kind == Fault::Closes || fault.body || fault.code;
        TestServer::Reply reply;
        if (!broken || fault.lost) reply = passOn(request, fault);
        if (fault.body) reply = {.body = *fault.body};
        if (fault.code) reply.code = fault.code;
        reply.delay = fault.delay, reply.fault = fault.kind, reply.contentLength = fault.contentLength;
        reply.ranges = false; // the real server has seen to them
        return reply;
    });
}

TestServer::Reply FaultyBackend::passOn(const TestServer::Request& request, const Fault& fault) const {
    httplib::Request asked;
    asked.method = request.method == "HEAD" ? "GET" : request.method; // the line measures the body and leaves it out
    asked.path = request.path;
    asked.body = request.body;
    for (const std::string name : {"host", "authorization", "content-type", "range"})
        if (request.headers.contains(name) && (name != "range" || fault.ranges)) asked.set_header(name, request.headers.at(name));
    httplib::Client client("127.0.0.1", real_.port());
    client.set_read_timeout(60);
    const httplib::Result answer = client.send(asked);
    if (!answer) return {.code = 502};
    TestServer::Reply reply{.code = answer->status, .body = answer->body};
    for (const std::string name : {"Content-Type", "Content-Range", "Accept-Ranges"})
        if (answer->has_header(name) && (name != "Accept-Ranges" || fault.acceptRanges))
            reply.headers[name] = answer->get_header_value(name);
    return reply;
}

FaultyBackend::Fault FaultyBackend::takeFault(const std::string& path) {
    std::lock_guard lock(mutex_);
    auto found = faults_.find(path);
    if (found == faults_.end())
        found = std::ranges::find_if(faults_, [&](const auto& entry) {
            return entry.first.ends_with('*') && path.starts_with(entry.first.substr(0, entry.first.size() - 1));
        });
    if (found == faults_.end() || found->second.times == 0) return {};
    // With times = 2 two requests fail and the third finds 0. A negative count is never lowered,
    // so it lasts until heal().
    if (found->second.times > 0) --found->second.times;
    return found->second;
}

void FaultyBackend::fail(const std::string& path, const Fault& fault) {
    std::lock_guard lock(mutex_);
    faults_[path] = fault;
}

void FaultyBackend::heal() {
    std::lock_guard lock(mutex_);
    faults_.clear();
}

int FaultyBackend::requests(const std::string& path) const {
    return static_cast<int>(std::ranges::count(line_.requests(), path, &TestServer::Request::path));
}
