/*
 * Plays the client's side of the backend's protocol against a server on this machine. Lists of
 * fields become a form body, and for most requests some of them are first packed as JSON into a
 * base64 envelope; the JSON of the reply is handed back for the test to examine. signIn comes
 * first, because it fills the uid that upload sends. ask and askPlain take the user id from the
 * caller instead, so a test can also ask in another user's name.
 */
#pragma once
// A game as the server sees it: one device that signs in and asks, its requests formed by hand.

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include <unistd.h>

#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "testkit/Httplib.h"

// The records of one test, gone with it.
struct RecordsFolder {
    // Named by process id, so that test programs running side by side keep apart. Two of these
    // alive in one process would share the folder and empty it for each other.
    std::filesystem::path path = std::filesystem::temp_directory_path() / ("backend-" + std::to_string(getpid()));
    // Clears what an earlier process with the same id may have left behind; the folder itself is
    // not created here.
    RecordsFolder() { std::filesystem::remove_all(path); }
    ~RecordsFolder() { std::filesystem::remove_all(path); }
};

struct Visitor {
    using Fields = std::vector<std::pair<std::string, std::string>>;
    static constexpr const char* kWord = "wheels";

    Visitor(int port, std::string device) : http("127.0.0.1", port), uuid(std::move(device)) { http.set_read_timeout(5); }

    httplib::Client http;
    std::string uuid, uid;

    static std::string envelope(const Fields& fields) {
        Json object = Json::object();
        for (const auto& [name, value] : fields) object[name] = value;
        return hash::base64Url(object.dump());
    }
    // Only the values are escaped, so names must be plain: {a, "x&y"}, {b, "1"} becomes
    // a=x%26y&b=1.
    static std::string form(const Fields& fields) {
        std::string text;
        for (const auto& [name, value] : fields)
            text += (text.empty() ? "" : "&") + name + '=' + httplib::detail::encode_query_param(value);
        return text;
    }
    // Null for anything but a readable 200.
    Json post(const std::string& path, const Fields& fields) {
        auto reply = http.Post(path, {{"Authorization", "Device " + uuid}}, form(fields), "application/x-www-form-urlencoded");
        return reply && reply->status == 200 ? Json::parse(reply->body, nullptr, false) : Json();
    }

    // Succeeds only with an id of six characters or more. uid is overwritten by each call, also by
    // one that fails.
    bool signIn() {
        Json reply = post("/Gameuser/myid",
                          {{"app_id", "9172"}, {"version", "1"}, {"ciphertext", envelope({{"uuid", uuid}, {"version", "1"}})}});
        uid = json::getText(reply, "data");
        return uid.size() > 5;
    }
    // The text at the end has to equal the "stamp" that inner sends along, since the token is
    // computed over it.
    std::string token(const std::string& of) const { return hash::md5(of + kWord + "9172" + uuid + "1700000000"); }
    Fields inner(const std::string& of, const Fields& own) const {
        Fields all = {{"user_id", of}, {"uuid", uuid}, {"stamp", "1700000000"}, {"token", token(of)}};
        // In an envelope a repeated name replaces the earlier value, so a test can pass its own
        // "token" or "stamp" here; the plain form sends both. "version" is added last and
        // therefore can't be replaced this way.
        all.insert(all.end(), own.begin(), own.end());
        all.emplace_back("version", "1");
        return all;
    }
    Json ask(const std::string& path, const std::string& of, const Fields& own) {
        return post(path, {{"app_id", "9172"}, {"version", "1"}, {"user_id", of}, {"ciphertext", envelope(inner(of, own))}});
    }
    // The same signed fields as in ask, but readable in the form instead of packed into an
    // envelope.
    Json askPlain(const std::string& path, const std::string& of, const Fields& own) {
        Fields all = inner(of, own);
        all.insert(all.begin(), {"app_id", "9172"});
        all.emplace_back("debug", "test");
        return post(path, all);
    }
    Json upload(const std::string& name, const std::string& bytes) {
        Fields fields = inner(uid, {{"file_name", name}, {"expire", "1000"}});
        // Taken from the bytes really sent, so the size in the envelope agrees with the file part.
        fields.emplace_back("file_size", std::to_string(bytes.size()));
        httplib::MultipartFormDataItems items = {{"app_id", "9172", "", ""},
                                                 {"version", "1", "", ""},
                                                 {"user_id", uid, "", ""},
                                                 {"ciphertext", envelope(fields), "", ""},
                                                 {"file", bytes, "file", "application/octet-stream"}};
        auto reply = http.Post("/Upload/file", items);
        return reply && reply->status == 200 ? Json::parse(reply->body, nullptr, false) : Json();
    }
};
