// What happens to a server that is open to a network: rude visitors, a full disk, a sudden end.

#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <mutex>

#include <sys/wait.h>

#include "Line.h"
#include "Visitor.h"
#include "backend/Backend.h"
#include "testkit/FullDisk.h"
#include "testkit/Paths.h"

namespace {

class OpenServer : public testing::Test {
protected:
    const RecordsFolder folder;
    std::mutex mutex;
    std::string log;
    Backend::Options options() {
        return {.records = folder.path / "own",
                .data = dataFolder() + "/Backend",
                .bundles = folder.path / "bundles",
                .tokenWord = Visitor::kWord,
                .open = true,
                .log =
                    [this](const std::string& line) {
                        std::lock_guard lock(mutex);
                        log += line + '\n';
                    },
                .patience = 1};
    }
    static std::string get(const std::string& path) { return "GET " + path + " HTTP/1.1\r\nHost: x\r\n\r\n"; }
};

TEST_F(OpenServer, SurvivesRudeVisitors) {
    Backend server(options());
    std::ofstream(folder.path / "secret") << "secret";
    std::filesystem::create_directories(folder.path / "bundles" / "Android@v1");
    std::filesystem::create_symlink(folder.path / "secret", folder.path / "own" / "files" / "link");
    for (const char* path : {"/files/../records.db", "/files/%2e%2e/records.db", "/files/..%2frecords.db", "/files/..", "/files/",
                             "/files/link", "/files/.half-x", "/9172/../secret", "/9172/Android@v1/../../secret",
                             "/9172/Android@v1/..%2f..%2fsecret", "/9172/%2e%2e/secret", "/pictures/../Gifts.json",
                             "/pictures/%2e%2e%2fGifts.json", "/files/records.db%00.png", "//etc/passwd"}) {
        Line line(server.port());
        line.say(get(path));
        EXPECT_EQ(line.code(), 404) << path;
    }

    const std::string form = "POST /Gameuser/myid HTTP/1.1\r\nHost: x\r\nContent-Type: application/x-www-form-urlencoded\r\n";
    const std::string nonsense[] = {
        std::string("\0\xff\x16\x03\x01", 5) + "\r\n\r\n",
        "GET /" + std::string(100000, 'a') + " HTTP/1.1\r\n\r\n",
        "GET / HTTP/1.1\r\nX: " + std::string(200000, 'a') + "\r\n\r\n",
        form + "Content-Length: 99999999999999\r\n\r\n",
        form + "Content-Length: -5\r\n\r\nab",
        form + "Content-Length: 300000\r\n\r\na=" + std::string(299998, 'b'),
        form + "Transfer-Encoding: chunked\r\n\r\nffffffffffffffff\r\nabc",
        "POST /Upload/file HTTP/1.1\r\nHost: x\r\nContent-Type: multipart/form-data; boundary=x\r\n"
        "Content-Length: 46\r\n\r\n--x\r\nContent-Type: text/plain\r\n\r\nabcd\r\n--x--\r\n", // no name
        "DELETE /files/x HTTP/1.1\r\nHost: x\r\n\r\n"};
    for (const std::string& text : nonsense) {
        Line line(server.port());
        line.say(text);
        EXPECT_NE(line.code(), 200) << text.substr(0, 150);
    }

    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    for (const std::string& json :
         {std::string(40000, '['), "{\"a\":" + std::string(40000, '['), std::string("{\"a\":{\"b\":1}}")})
        EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "U"}, {"json", json}})["status"], 0);
    std::string many = "{";
    for (int i = 0; i < 3000; ++i) many += '"' + std::to_string(i) + "\":1,";
    EXPECT_EQ(anna.ask("/Gameappdata/hcommit", anna.uid, {{"rk", "U"}, {"json", many + "\"a\":1}"}})["status"], 0);
    EXPECT_EQ(anna.ask("/Gameappdata/getLevel", anna.uid, {{"rank_key", std::string(5000, 'a')}})["status"], 0);
    Json guess;
    for (int i = 0; i <= 20; ++i)
        guess = anna.post("/api/redcode/authRedCode",
                          {{"appid", "9172"}, {"uid", anna.uid}, {"redcode", i < 20 ? "NONE" : "FIRSTGEAR"}, {"callback", "1"}});
    EXPECT_EQ(guess["status"], 0) << "guessing does not pay";
    for (const char* name : {"/../x", "/etc/x", "%2fx", " x"})
        EXPECT_EQ(anna.upload(anna.uid + name, "run")["status"], 0) << name;
}

// Bytes that drip hold no line for long, and nobody else waits for them.
TEST_F(OpenServer, LetsNobodyHoldItUp) {
    Backend server(options());
    std::vector<std::unique_ptr<Line>> slow;
    for (int i = 0; i < 20; ++i) {
        slow.push_back(std::make_unique<Line>(server.port()));
        slow.back()->say(i % 2 ? "GET /api/index/gettime HTTP/1.1\r\nX-"
                               : "POST /Upload/file HTTP/1.1\r\nHost: x\r\nContent-Length: 5000\r\n\r\n");
    }
    Visitor anna(server.port(), "device-anna");
    EXPECT_TRUE(anna.signIn());
    for (int tenth = 0; tenth < 25; ++tenth) {
        for (const auto& line : slow) line->say("a");
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    for (const auto& line : slow) EXPECT_EQ(line->code(), 0);

    // Too many requests of one computer are refused for a while.
    int refused = 0;
    anna.http.set_keep_alive(true);
    for (int i = 0; i < 500 && !refused; ++i) refused = anna.http.Get("/api/index/gettime")->status == 429;
    EXPECT_TRUE(refused);
}

TEST_F(OpenServer, LogsNoSecrets) {
    {
        Backend server(options());
        Visitor anna(server.port(), "device-anna");
        ASSERT_TRUE(anna.signIn());
        anna.askPlain("/Appdata/getRankRange", anna.uid, {{"rank_key", "x"}, {"start", "9"}, {"end", "9"}, {"order", "1"}});
        anna.http.Get("/api/index/gettime?uuid=device-anna");
        anna.post("/api/redcode/authRedCode",
                  {{"appid", "9172"}, {"uid", anna.uid}, {"redcode", "FIRSTGEAR"}, {"callback", "1"}});
        anna.ask("/Gameappdata/hcommit", anna.uid, {{"wrong", "order"}});
        EXPECT_NE(log.find("/Gameuser/myid 200"), log.npos);
        EXPECT_NE(log.find("refused"), log.npos);
        for (const std::string& secret : {anna.uuid, anna.token(anna.uid), std::string("FIRSTGEAR")})
            EXPECT_EQ(log.find(secret), log.npos);
    }
    std::ifstream records(folder.path / "own" / "records.db", std::ios::binary);
    const std::string bytes((std::istreambuf_iterator<char>(records)), {});
    EXPECT_GT(bytes.size(), 4096u);
    EXPECT_EQ(bytes.find("device-anna"), bytes.npos); // nor are they kept
}

// What was answered with a success is there after a kill.
TEST_F(OpenServer, LosesNothingWhenKilled) {
    int port = 0, ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t child = fork();
    if (child == 0) {
        Backend server({.records = folder.path / "own", .tokenWord = Visitor::kWord});
        port = server.port();
        if (write(ends[1], &port, sizeof port) < 0) _exit(1);
        for (;;) pause();
    }
    ASSERT_EQ(read(ends[0], &port, sizeof port), static_cast<ssize_t>(sizeof port));
    std::string uid, run(200000, 'r');
    int confirmed = -1;
    {
        Visitor anna(port, "device-anna");
        ASSERT_TRUE(anna.signIn());
        uid = anna.uid;
        ASSERT_EQ(anna.upload(uid + "x0", run)["status"], 1);
        std::thread end([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            kill(child, SIGKILL);
        });
        while (anna.ask("/Gameappdata/hcommit", uid, {{"rk", "U"}, {"json", Json{{"count", confirmed + 1}}.dump()}})["status"] ==
               1)
            ++confirmed;
        end.join();
        waitpid(child, nullptr, 0);
    }
    EXPECT_GT(confirmed, 0);
    Backend server(options());
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    EXPECT_EQ(anna.uid, uid);
    const int count = std::stoi(json::getText(anna.ask("/Gameappdata/hget", uid, {{"rk", "U"}, {"sk", "count"}})["data"], uid));
    EXPECT_TRUE(count == confirmed || count == confirmed + 1)
        << count << " after " << confirmed; // the last may have been on its way
    EXPECT_EQ(anna.http.Get("/files/" + uid + "x0")->body, run);
}

TEST_F(OpenServer, SaysWhenTheDiskIsFullAndGoesOn) {
    Backend server(options());
    Visitor anna(server.port(), "device-anna");
    ASSERT_TRUE(anna.signIn());
    auto write = [&](int i, std::size_t size) {
        return anna.ask("/Gameappdata/hcommit", anna.uid,
                        {{"rk", "U"}, {"json", Json{{"f" + std::to_string(i), std::string(size, 'x')}}.dump()}})["status"] == 1;
    };
    ASSERT_TRUE(write(0, 10));
    ASSERT_EQ(anna.upload(anna.uid + "x0", "the first run")["status"], 1);

    int written = 1;
    {
        const FullDisk full(150000);
        while (written < 50 && write(written, 300)) ++written;
        EXPECT_LT(written, 50);
        EXPECT_NE(anna.upload(anna.uid + "x0", std::string(300000, 'r'))["status"], 1);
        EXPECT_TRUE(anna.signIn()); // who is known can still play
    }

    EXPECT_TRUE(write(60, 300));
    EXPECT_EQ(anna.ask("/Gameappdata/hgetall", anna.uid, {{"rk", "U"}})["data"][anna.uid].size(),
              static_cast<std::size_t>(written) + 1);
    EXPECT_EQ(anna.http.Get("/files/" + anna.uid + "x0")->body, "the first run");
}

} // namespace
