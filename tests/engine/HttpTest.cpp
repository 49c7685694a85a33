/*
 * Sends real requests to a small local server and checks what comes back. Answers arrive through
 * Http::pump(), which the tests must keep calling, so callbacks run on the test's own thread and
 * not inside send(). The settings Http::longestSilence and Beside::waits are global; a test that
 * changes one puts it back for those that follow. The last test leaves the network alone and
 * counts request slots.
 */
#include "engine/io/Http.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include <gtest/gtest.h>

#include "engine/Beside.h"
#include "engine/io/Files.h"
#include "testkit/TestServer.h"

namespace {

using Fault = TestServer::Fault;

// Plays frames until `done`, at most five seconds.
template <class Test> bool pumpUntil(Test done) {
    // Pumps before asking, so an answer delivered by this pump counts in the same round. When the
    // rounds run out the result is false, and the caller's expectation fails instead of hanging.
    for (int frame = 0; frame < 5000; ++frame) {
        Http::pump();
        if (done()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
}

// Takes the request by value and hands it back finished, so temporaries can be passed in and read
// afterwards. One that never finishes fails the expectation but is still returned.
WebRequest answered(WebRequest request) {
    request.send();
    EXPECT_TRUE(pumpUntil([&] { return request.done(); }));
    return request;
}

TEST(Http, TellsGoodAnswersFromBadOnes) {
    TestServer server;
    server.on("/good", {.body = "{\"a\":1}"});
    server.on("/empty", {});
    server.on("/broken", {.code = 500, .body = "sorry"});
    server.on("/closed", {.fault = Fault::Closes});
    server.on("/cut", {.body = std::string(1000, 'x'), .fault = Fault::Cuts});
    server.on("/moved", {.code = 302, .headers = {{"Location", "/good"}}});
    server.on("/to-file", {.code = 302, .headers = {{"Location", "file:///etc/hostname"}}});
    // A network error means that no complete answer came, an HTTP error that a complete one came
    // with a bad code. The code alone does not tell: "/cut" has 200 and half of its 1000 bytes,
    // and is still a network error. Redirects are followed, except from the web to a file address.
    struct {
        const char* path;
        int code;
        bool ok, networkError, httpError;
        std::size_t length;
    } cases[] = {
        {"/good", 200, true, false, false, 7},    {"/empty", 200, true, false, false, 0}, {"/broken", 500, false, false, true, 5},
        {"/missing", 404, false, false, true, 0}, {"/closed", 0, false, true, false, 0},  {"/cut", 200, false, true, false, 500},
        {"/moved", 200, true, false, false, 7},   {"/to-file", 0, false, true, false, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.path);
        WebRequest reply = answered(WebRequest::get(server.url(c.path)));
        EXPECT_EQ(reply.code(), c.code);
        EXPECT_EQ(reply.ok(), c.ok);
        EXPECT_EQ(reply.networkError(), c.networkError);
        EXPECT_EQ(reply.httpError(), c.httpError);
        EXPECT_EQ(reply.body().size(), c.length);
        // The error text is empty exactly when the request went well.
        EXPECT_EQ(reply.error().empty(), c.ok);
    }
    // Addresses that cannot work still go through send() and end as network errors, so callers
    // have one place to handle failure.
    for (auto url : {"", "ftp://127.0.0.1/x", "http://127.0.0.1:1/", "nonsense"})
        EXPECT_TRUE(answered(WebRequest::get(url)).networkError()) << url;
}

TEST(Http, SendsFormsInOrderAndFilesAsMultipart) {
    TestServer server;
    server.on("/", {});
    // The length is given because the text starts with a zero byte, at which a plain C string
    // would end. The line break at its end could be mistaken for part of the multipart frame.
    const std::string bytes("\0\xFF\r\n", 4);
    // In a form a space turns into +, while &, = and the two bytes of é are escaped, so they
    // cannot be taken for separators.
    answered(WebRequest::post(server.url("/"), {{"z", "a b&c=é"}, {"a", "1"}}));
    answered(WebRequest::post(server.url("/"), {{"z", "a b"}, {"a", "1"}}, bytes));
    answered(WebRequest::post(server.url("/"), {}, bytes));
    answered(WebRequest::head(server.url("/")));

    auto sent = server.requests();
    ASSERT_EQ(sent.size(), 4u);
    EXPECT_EQ(sent[0].method, "POST");
    EXPECT_EQ(sent[0].body, "z=a+b%26c%3D%C3%A9&a=1");
    EXPECT_EQ(sent[0].fields["z"], "a b&c=é");
    // An Expect header would make the client wait for the server's go-ahead before it sends the
    // body.
    EXPECT_FALSE(sent[0].headers.contains("expect"));
    EXPECT_LT(sent[1].body.find("name=\"z\""), sent[1].body.find("name=\"a\""));
    EXPECT_EQ(sent[1].fields["z"], "a b");
    EXPECT_EQ(sent[1].file, bytes);
    EXPECT_FALSE(sent[1].headers.contains("expect"));
    // The third request had bytes but no fields, and the bytes alone do not make it a POST.
    EXPECT_EQ(sent[2].method, "GET") << "no fields, no form";
    EXPECT_EQ(sent[3].method, "HEAD");
}

TEST(Http, ResumesWithRangesAndReadsHeadersWithoutCase) {
    TestServer server;
    server.on("/pack", {.body = "0123456789"});
    // This server ignores ranges and does not tell the length, as some do.
    server.on("/plain", {.body = "0123456789", .ranges = false, .contentLength = false});

    WebRequest probe = answered(WebRequest::head(server.url("/pack")));
    EXPECT_EQ(probe.responseHeader("content-LENGTH"), "10");
    EXPECT_TRUE(probe.responseHeader("Accept-Ranges"));
    EXPECT_FALSE(answered(WebRequest::head(server.url("/plain"))).responseHeader("Content-Length"));

    for (auto [path, code, body] : {std::tuple("/pack", 206, "6789"), {"/plain", 200, "0123456789"}}) {
        WebRequest rest = WebRequest::get(server.url(path));
        // Asks from byte 6 to byte 10, one past the last. A server that knows ranges answers 206
        // with the four bytes left; the other sends 200 and the whole body. Whoever resumes a
        // download must look at the code before appending.
        rest.setHeader("Range", "bytes=6-10");
        rest = answered(std::move(rest));
        EXPECT_EQ(rest.code(), code);
        EXPECT_EQ(rest.body(), body);
    }
}

TEST(Http, EndsLateAbortedAndTooLongRequests) {
    TestServer server;
    server.on("/silent", {.fault = Fault::Silent});
    server.on("/long", {.body = std::string(100'000, 'x')});

    // Ends requests that have no time limit of their own when the server stays silent.
    Http::longestSilence = 1;
    WebRequest unlimited = answered(WebRequest::get(server.url("/silent")));
    EXPECT_TRUE(unlimited.networkError()) << "nobody set a time limit";
    // Restored before the next requests go out, so that of these only the one with its own limit
    // of 1 runs out of time.
    Http::longestSilence = 30;

    int answers = 0;
    auto count = [&](const WebRequest&) { ++answers; };
    WebRequest late = WebRequest::get(server.url("/silent")), stopped = WebRequest::get(server.url("/silent"));
    late.setTimeout(1);
    late.send(count);
    stopped.send(count);
    { WebRequest::get(server.url("/silent")).send(count); } // destroyed at once
    // Lets three requests reach the server before anything is aborted.
    EXPECT_TRUE(pumpUntil([&] { return server.requests().size() >= 3; }));
    stopped.abort();
    // A second abort must do no harm. Aborting finishes the request at once as a network error,
    // without calling its callback.
    stopped.abort();
    EXPECT_TRUE(stopped.done() && stopped.networkError());
    EXPECT_TRUE(pumpUntil([&] { return answers > 0; }));
    EXPECT_TRUE(late.networkError());
    EXPECT_EQ(answers, 1) << "only the one that ran out of time";

    WebRequest tooLong = WebRequest::get(server.url("/long"));
    // One byte less than the body has, the tightest case that must fail.
    tooLong.setLimit(99'999);
    tooLong = answered(std::move(tooLong));
    EXPECT_FALSE(tooLong.ok());
    EXPECT_EQ(tooLong.error(), "The answer is longer than 99999 bytes");
}

TEST(Http, AnswersMayDestroyTheirRequestAndSendOthers) {
    TestServer server;
    server.on("/a", {.body = "a"});
    // Optional, so that the callback can destroy the very request that is calling it.
    std::optional<WebRequest> first = WebRequest::get(server.url("/a"));
    WebRequest second = WebRequest::get(server.url("/a"));
    std::string heard;
    first->send([&](const WebRequest& reply) {
        first.reset();
        // Read after the reset on purpose: the reply must outlive its request for the length of
        // the callback.
        heard += reply.body();
        second.send([&](const WebRequest& other) { heard += other.body(); });
    });
    EXPECT_TRUE(heard.empty()) << "never inside send()";
    EXPECT_TRUE(pumpUntil([&] { return heard == "aa"; }));
}

TEST(Http, AGameThatWaitsHasAllAnswersInTheNextFrameInTheirOrder) {
    // In this mode a single pump waits for everything that was sent.
    Beside::waits = true;
    TestServer server;
    server.on("/slow", {.body = "slow ", .delay = 0.1});
    server.on("/quick", {.body = "quick "});
    server.on("/closed", {.fault = Fault::Closes});
    std::string heard;
    const auto hear = [&](const WebRequest& reply) { heard += reply.ok() ? reply.body() : "none "; };
    std::vector<WebRequest> requests;
    for (const char* path : {"/slow", "/closed", "/quick"}) requests.push_back(WebRequest::get(server.url(path)));
    for (WebRequest& request : requests) request.send(hear);
    Http::pump();
    // The slow answer comes first because it was asked for first, and the failed one keeps its
    // place between the others.
    EXPECT_EQ(heard, "slow none quick ");
    // The server never saw two at once: the requests went out one after another.
    EXPECT_EQ(server.mostAtOnce(), 1);
    Beside::waits = false;
}

TEST(Http, FileAddressesStayInTheFoldersOfTheGame) {
    auto folder = std::filesystem::temp_directory_path() / ("http-" + std::to_string(getpid()));
    Files::setPersistent(folder);
    Files::persistent().write("my runs/a.txt", "run");
    bool called = false;
    // The %20 must be decoded, since the folder's name has a real space.
    WebRequest request = WebRequest::get("file://" + folder.string() + "/my%20runs/a.txt");
    request.send([&](const WebRequest& reply) { called = reply.ok() && reply.body() == "run"; });
    // Even a file that could be read at once is answered in the next pump and not inside send(),
    // so callers see one order of events for both kinds of address.
    EXPECT_FALSE(called);
    Http::pump();
    EXPECT_TRUE(called);
    for (std::string path : {"/etc/hostname", "/missing"}) EXPECT_FALSE(answered(WebRequest::get("file://" + path)).ok()) << path;
    // Begins with the permitted folder but climbs out of it again, so comparing the start of the
    // path is not enough.
    EXPECT_FALSE(answered(WebRequest::get("file://" + folder.string() + "/../../etc/hostname")).ok());
    std::filesystem::remove_all(folder);
}

TEST(RequestSlot, IsSharedAndComesBackOnce) {
    RequestSlot a, b, c;
    // The argument is how many others may already be in flight: a finds none, b finds one, and c
    // finds two and is refused.
    EXPECT_TRUE(a.take(1) && b.take(1));
    EXPECT_FALSE(c.take(1)) << "more than one in flight";
    RequestSlot moved = std::move(a);
    // The slot went over to moved, so releasing the emptied a changes nothing.
    a.release();
    EXPECT_EQ(RequestSlot::inFlight(), 2);
    // Assigning gives back the slot that moved held before it takes over b's, which brings the
    // count from two to one.
    moved = std::move(b);
    EXPECT_EQ(RequestSlot::inFlight(), 1);
    moved.release();
    // Releasing twice must not count twice, or the shared number would fall below zero.
    moved.release();
    EXPECT_EQ(RequestSlot::inFlight(), 0);
}

} // namespace
