#include <gmock/gmock.h>

#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "online/ZubCloud.h"

namespace {

using Command = ZubCloud::RequestCommand;
using Form = ZubCloud::Form;
using Fields = ZubCloud::Fields;

struct Protocol : testing::Test {
    Protocol() {
        VornSdk::use(R"({"config": {"1": "9172", "8": "7"}, "servers": {"tokenWord": "gravel", "backend": "https://here"}})");
    }
    ~Protocol() override { VornSdk::use(""); }
    static constexpr auto names = [](const Fields& fields) {
        std::string all;
        for (const auto& [name, value] : fields) all += (all.empty() ? "" : " ") + name;
        return all;
    };
    static std::string value(const Fields& fields, const std::string& name) {
        for (const auto& [key, text] : fields)
            if (key == name) return text;
        return "-";
    }
    // What is in the envelope, as the backend reads it.
    static Fields inner(const Fields& outer) {
        Fields fields;
        const std::string envelope = value(outer, "ciphertext");
        EXPECT_EQ(envelope.find_first_of("+/="), envelope.npos);
        const Json object = json::parse(hash::decodeBase64(envelope).value_or(""));
        for (const auto& [name, text] : object.items()) fields.emplace_back(name, text.get<std::string>());
        return fields;
    }
    ZubCloud::Player player{.uniqueUid = "u1", .deviceUid = "dev", .timestampSecond = 1700000000};
};

TEST_F(Protocol, FieldsGoOutInTheirOrderInBothForms) {
    struct {
        Command command;
        Fields values; // in any order
        const char* own;
    } cases[] = {
        {Command::UploadJsonData, {{"expire", "9"}, {"json", "{}"}, {"rk", "U"}}, "rk json expire"},
        {Command::UploadScore, {{"rank_key", "k"}, {"score", "3"}, {"expire", "0"}}, "rank_key score"},
        {Command::UploadScore,
         {{"rank_tag", "t"}, {"rank_type", "allrak"}, {"date", "d"}, {"score", "3"}},
         "rank_tag rank_type date score"},
        {Command::GetRankListWithScore,
         {{"rank_key", "k"}, {"order", "2"}, {"start_score", "1"}, {"end_score", "5"}, {"num", "20"}},
         "rank_key order num start_score end_score"},
        {Command::GetUserRankIdx, {{"rank_key", "k"}}, "rank_key"},
    };
    for (const auto& c : cases) {
        const std::string own = c.own, who = "user_id uuid stamp token ";
        EXPECT_EQ(names(ZubCloud::form(c.command, Form::Plain, player, c.values)), "app_id " + who + own + " version debug");
        const Fields outer = ZubCloud::form(c.command, Form::Encoded, player, c.values);
        EXPECT_EQ(names(outer), "app_id version user_id ciphertext");
        EXPECT_EQ(names(inner(outer)), who + own + " version");
    }
    player.apiVersion = 2;
    EXPECT_EQ(value(inner(ZubCloud::form(Command::GetStringData, Form::Encoded, player, {{"rk", "a"}})), "v_api"), "2");

    const Fields file = {{"file_name", "run"}, {"expire", "0"}, {"file_size", "2000"}};
    EXPECT_EQ(names(inner(ZubCloud::form(Command::UploadFile, Form::Encoded, player, file))),
              "user_id uuid stamp token file_name expire version v_api file_size");
    const Fields login = ZubCloud::form(Command::GetUniqueUid, Form::Encoded, {}, {{"uuid", "dev"}});
    EXPECT_EQ(names(login), "app_id version ciphertext");
    EXPECT_EQ(names(inner(login)), "uuid version");
    EXPECT_EQ(names(ZubCloud::form(Command::GetMail, Form::Plain, {}, {{"lid", "4"}, {"uid", "u1"}})), "appid uid lid");
    EXPECT_EQ(names(ZubCloud::form(Command::GetActivity, Form::Plain, {}, {{"lid", "4"}, {"uid", "u1"}})), "appid lid");
    EXPECT_EQ(names(ZubCloud::form(Command::UserFeedback, Form::Plain, {}, {{"uid", "u"}, {"nickname", "n"}, {"response", "r"}})),
              "appid uid nickname version response");
    EXPECT_TRUE(ZubCloud::form(Command::GetServerTime, Form::Plain, {}, {}).empty());
}

TEST_F(Protocol, TheTokenSignsWhoAsksAndWhen) {
    EXPECT_EQ(value(ZubCloud::form(Command::GetStringData, Form::Plain, player, {}), "token"),
              hash::md5("u1gravel9172dev1700000000"));
    player.uniqueUid.clear();
    EXPECT_EQ(value(ZubCloud::form(Command::GetStringData, Form::Plain, player, {}), "token"),
              hash::md5("gravel9172dev1700000000"));
}

TEST_F(Protocol, NumbersKeepToTheBackendsBounds) {
    struct {
        Command command;
        Form form;
        const char *name, *given, *sent; // "-": left out
    } cases[] = {
        {Command::GetRankList, Form::Plain, "num", "0", "1"},
        {Command::GetRankList, Form::Plain, "num", "100", "-"},
        {Command::GetRankList, Form::Encoded, "num", "5000", "1000"},
        {Command::GetPageRankList, Form::Plain, "page", "0", "1"},
        {Command::GetPageRankList, Form::Plain, "pageSize", "80", "50"},
        {Command::GetPageRankList, Form::Encoded, "pageSize", "80", "80"},
        {Command::UploadScoreLimitCount, Form::Plain, "max_len", "0", "1000"},
        {Command::UploadStringData, Form::Plain, "expire", "0", "-"},
        {Command::UploadFile, Form::Plain, "expire", "0", "0"},
        {Command::GetDynamicRankList, Form::Plain, "start", "-1", "-1"},
    };
    for (const auto& c : cases) {
        Fields fields = ZubCloud::form(c.command, c.form, player, {{c.name, c.given}});
        if (c.form == Form::Encoded) fields = inner(fields);
        EXPECT_EQ(value(fields, c.name), c.sent) << c.name << " " << c.given;
    }
}

TEST_F(Protocol, AddressesComeFromTheSettingsOrTheCommonServer) {
    EXPECT_EQ(ZubCloud::GetUrlAES(Command::GetUniqueUid), "https://here/Gameuser/myid");
    EXPECT_EQ(ZubCloud::GetUrlNormal(Command::GetFileSize), "https://here") << "there is no such form";
    EXPECT_EQ(Servers::url(Servers::Server::country), "");
    Servers::common = "http://127.0.0.1:1";
    EXPECT_EQ(Servers::url(Servers::Server::country), "http://127.0.0.1:1/country");
    EXPECT_EQ(Servers::url(Servers::Server::backend), "https://here");
    EXPECT_FALSE(Servers::needsCommon());
    VornSdk::use(R"({"servers": {"backend": "none"}})");
    EXPECT_EQ(ZubCloud::GetUrlAES(Command::GetUniqueUid), "") << "an empty address, not a bare path";
}

} // namespace
