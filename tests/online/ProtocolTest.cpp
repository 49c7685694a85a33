// Every request of the game, and what a server sees of it: written out here by hand, not taken from the table that makes them.

#include <gmock/gmock.h>

#include <regex>

#include "core/services/PimCloudNew.h"
#include "core/services/VornSdk.h"
#include "core/services/ZubHttpHelper.h"
#include "engine/Text.h"
#include "engine/io/Hash.h"
#include "online/Online.h"
#include "online/ZubCloud.h"
#include "online/spare/PimCloud.h"

namespace {

using Command = ZubCloud::RequestCommand;
using enum ZubCloud::RankOrder;
using enum ZubCloud::RankType;
using enum ZubCloud::PlatFormType;

// Turns each request into one line of text that can be compared with a line written by hand.
// hear() starts a call and waits for its callback, sent() adds what the server saw of it, and
// plain() and encoded() build the expected line for the two forms of a signed request.
struct Protocol : Online {
    Protocol() {
        provide(server.url("/old"));
        // The time goes into the stamp and the token, and the device's uid into most requests.
        // Both are fixed so that the expected texts stay the same in each run.
        LocalDB::serverTime = 1700000000;
        ZubCloud::SaveDeviceCloudUid("dev");
        server.on("*", {.body = "heard"});
    }
    // The entries reach the requests as follows: "1" is the app id 9172, "2" the address of the
    // older services, "8" the version 7, and tokenWord is mixed into the token.
    static void provide(const std::string& olderService) {
        VornSdk::use(
            json::write({{"config", {{"1", "9172"}, {"2", olderService}, {"8", "7"}}}, {"servers", {{"tokenWord", "gravel"}}}}));
    }

    // "PATH name=value ...", the fields in the order of the body and the envelope opened as "{name=value ...}".
    static std::string seen(const TestServer::Request& request) {
        // POST is the usual method and left out; others are named, as in "GET /publicAddress".
        std::string all = (request.method == "POST" ? "" : request.method + " ") + request.path;
        // A request with a file is multipart, where names stand in part headers; "; name=" does
        // not match a filename there. Otherwise names stand at the start or after an &. The body
        // is searched only for names and their order, and the values come from the decoded fields.
        // So a value like a&b=~ has to be escaped on its way: sent raw, its b would show up as a
        // field of its own.
        const std::regex field(request.file ? "; name=\"(\\w+)\"" : "(?:^|&)(\\w+)=");
        for (std::sregex_iterator at(request.body.begin(), request.body.end(), field), end; at != end; ++at) {
            const std::string name = (*at)[1], value = name == "file" ? *request.file : request.fields.at(name);
            all += ' ' + (name == "ciphertext" ? opened(value) : name + '=' + value);
        }
        // A field that the body does not contain came with the address, which the expected line
        // shows as " ?appid=9172" at its end.
        if (request.fields.contains("appid") && request.body.find("appid") == std::string::npos)
            all += " ?appid=" + request.fields.at("appid");
        return all;
    }
    static std::string opened(const std::string& envelope) {
        EXPECT_EQ(envelope.find_first_of("+/="), envelope.npos);
        std::vector<std::string> fields;
        const Json object = json::parse(hash::decodeBase64(envelope).value_or(""));
        // The members are compared in the order in which they were written, and each is read as a
        // string, so numbers such as a score of 3 must be text inside the envelope.
        for (const auto& [name, value] : object.items()) fields.push_back(name + '=' + value.get<std::string>());
        return '{' + text::join(fields, " ") + '}';
    }

    using Send = std::function<void(TextAction)>;
    std::string hear(const Send& send) {
        // An empty text is a valid answer, the one for a failed request, so only the optional
        // tells it from no callback at all.
        std::optional<std::string> answer;
        send([&](const std::string& text) { answer = text; });
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        return answer.value_or("nothing");
    }
    std::string sent(const Send& send) {
        const std::size_t before = server.requests().size();
        EXPECT_EQ(hear(send), "heard");
        const auto requests = server.requests();
        // None or several requests give a text that equals no expected line, so a doubled or
        // swallowed request fails the comparison too.
        return requests.size() == before + 1 ? seen(requests.back()) : "not one request";
    }

    // A signed request in its two forms.
    static std::string signature(const std::string& uid = "u1") {
        // The token is the hash of uid, token word, app id, device uid and time written without
        // separators, for u1 "u1gravel9172dev1700000000". With an empty uid the rest stays, and
        // the field user_id is still sent.
        return "user_id=" + uid + " uuid=dev stamp=1700000000 token=" + hash::md5(uid + "gravel9172dev1700000000");
    }
    // The order is fixed: app id, signature, the operation's own fields, version and debug. What a
    // file upload adds comes after them.
    static std::string plain(const std::string& path, const std::string& own, const std::string& last = "") {
        return path + " app_id=9172 " + signature() + ' ' + own + " version=7 debug=test" + last;
    }
    // Outside the envelope are only the app id, the version and the user, the last two being
    // repeated inside. The uuid, stamp and token are seen in the envelope alone, and debug is not
    // sent in this form.
    static std::string encoded(const std::string& path, const std::string& own, const std::string& last = "") {
        return path + " app_id=9172 version=7 user_id=u1 {" + signature() + ' ' + own + " version=7" + last + '}';
    }

    ZubCloud& cloud = ZubCloud::Instance();
};

// Wraps a call so that it runs only when hear() or sent() invokes it, with done as its callback.
// The argument may hold several statements, which some cases use to change a setting right before
// their request. Names are captured by reference, so they must outlive the run.
#define ASK(call) [&](TextAction done) { call; }
// Both forms of a request about a player, and what they send between token and version.
#define BOTH(operation, path, own, ...)                                                                                          \
    {ASK(cloud.operation(done, "u1", __VA_ARGS__)), plain("/Appdata/" path, own)}, {                                             \
        ASK(cloud.operation##AES(done, "u1", __VA_ARGS__)), encoded("/Gameappdata/" path, own)                                   \
    }
// The three fields that a RankList sends in place of rank_key. It is a macro so that the literal
// joins with its neighbours at compile time.
#define TAG "rank_tag=t rank_type=allrak date=d"

// Several cases hold a choice between arguments. A login sends the platform only together with an
// id: facebook with "" leaves both out. The older leaderboard sends one period, the longest that
// is given: m, w and d yield month=m, w and d yield week=w, and d alone yields day=d. The oldest
// service sends the Facebook uid with sns=1 only when its flag is set; afterwards facebookUid is
// still f1, yet the calls with false go out as dev.
TEST_F(Protocol, EveryRequestGoesOverTheWireAsItsServerReadsIt) {
    const ZubCloud::RankList tag{"t", allrak, "d"};
    PimCloud& oldest = PimCloud::Instance();
    using Pim = PimCloudNew;
    // Many numbers are bounded or left out. A record's or score's expiry of 0 or -1 is not sent,
    // while an upload sends its expire=0. A max_len of 0 becomes 1000, and 5000 stays.
    // RequestRankList turns 0 into num=1 and 5000 into num=1000, and omits 100. Page 0 becomes 1;
    // a page size of 80 becomes 50 in the plain form but stays 80 in the encoded one. For the
    // three bytes of "run" the plain upload sends the size it was given, 100, the encoded one the
    // real 3.
    const std::pair<Send, std::string> cases[] = {
        // login
        {ASK(cloud.UserLogin(done, none, "5")), "/User/myid app_id=9172 uuid=dev version=7 debug=test"},
        {ASK(cloud.UserLogin(done, google, "5")), "/User/myid app_id=9172 uuid=dev plat=google plat_id=5 version=7 debug=test"},
        {ASK(cloud.UserLoginAES(done, facebook, "")), "/Gameuser/myid app_id=9172 version=7 {uuid=dev version=7}"},
        {ASK(cloud.UserLoginAES(done, facebook, "5")),
         "/Gameuser/myid app_id=9172 version=7 {uuid=dev plat=facebook plat_id=5 version=7}"},
        // records
        BOTH(UploadStringData, "commit", "rk=k rv=a&b=~~~~~>>>>>?a?b?c? expire=9", "k", "a&b=~~~~~>>>>>?a?b?c?", 9),
        BOTH(UploadStringData, "commit", "rk= rv=", "", "", 0),
        BOTH(UploadJsonData, "hcommit", R"(rk=k json={"a":"1"} expire=9)", "k", R"({"a":"1"})", 9),
        BOTH(UploadJsonData, "hcommit", "rk=k json={}", "k", "{}", -1),
        BOTH(RequestStringData, "get", "rk=k", "k"),
        BOTH(RequestJsonData, "hget", "rk=k sk=s", "k", "s"),
        BOTH(RequestAllJsonData, "hgetall", "rk=k", "k"),
        {ASK(cloud.RequestStringData(done, "", "k")), "/Appdata/get app_id=9172 " + signature("") + " rk=k version=7 debug=test"},
        // scores
        BOTH(SubmitScore, "setRankList", "rank_key=k score=3 expire=9", "k", 3, 9),
        BOTH(SubmitScore, "setRankList", TAG " score=-3", tag, -3, 0),
        BOTH(SubmitScoreLimitCount, "setFixedLenRank", "rank_key=k score=3 max_len=1000", "k", 3, 0),
        BOTH(SubmitScoreLimitCount, "setFixedLenRank", TAG " score=3 max_len=5000", tag, 3, 5000),
        BOTH(DeleteRankUser, "deleteRankUser", "rank_key=k", "k"),
        BOTH(DeleteRankUser, "deleteRankUser", TAG, tag),
        BOTH(RequestUserScore, "getScore", "rank_key=k", "k"),
        BOTH(RequestUserScore, "getScore", TAG, tag),
        BOTH(RequestUserRankIdx, "getLevel", "rank_key=k", "k"),
        BOTH(RequestUserRankIdx, "getLevel", TAG, tag),
        // lists
        BOTH(RequestRankListAroundUser, "getRankRange", "rank_key=k start=-1 end=20 order=2", "k", -1, 20, Asc),
        BOTH(RequestRankListAroundUser, "getRankRange", TAG " start=9 end=8 order=1", tag, 9, 8, Desc),
        BOTH(RequestRankList, "getRankList", "rank_key=k order=1 num=1", "k", Desc, 0),
        BOTH(RequestRankList, "getRankList", "rank_key=k order=1", "k", Desc, 100),
        BOTH(RequestRankList, "getRankList", TAG " order=2 num=1000", tag, Asc, 5000),
        BOTH(RequestPageRankList, "getRankPageData", "rank_key=k order=1 page=2 pageSize=20", "k", Desc, 2, 20),
        {ASK(cloud.RequestPageRankList(done, "u1", "k", Asc, 0, 80)),
         plain("/Appdata/getRankPageData", "rank_key=k order=2 page=1 pageSize=50")},
        {ASK(cloud.RequestPageRankListAES(done, "u1", "k", Asc, 0, 80)),
         encoded("/Gameappdata/getRankPageData", "rank_key=k order=2 page=1 pageSize=80")},
        BOTH(RequestFriendRankList, "getFriendsRank", "rank_key=k order=1 fb_id=1,2 plat=facebook", "k", Desc, "1,2", facebook),
        BOTH(RequestFriendRankList, "getFriendsRank", TAG " order=2 fb_id=1 plat=twitter", tag, Asc, "1", twitter),
        BOTH(RequestRankListWithScore, "getRankList_withScore", "rank_key=k order=2 num=20 start_score=1 end_score=5", "k", Asc,
             1, 5, 20),
        BOTH(RequestRankListWithScore, "getRankList_withScore", TAG " order=1 start_score=1 end_score=5", tag, Desc, 1, 5, 100),
        // files
        {ASK(cloud.UploadUserFile(done, "u1", "f", "run", 9, 60, 100)),
         plain("/Upload", "file_name=f expire=9", " file_size=100 file=run")},
        {ASK(cloud.UploadUserFileAES(done, "u1", "f", "run", 0, 60, 99)),
         encoded("/Upload/file", "file_name=f expire=0", " file_size=3") + " file=run"},
        {ASK(cloud.RequestUserFileUrl(done, "u1", "f")), plain("/Upload/getFile", "file_name=f")},
        {ASK(cloud.RequestUserFileUrlAES(done, "u1", "f")), encoded("/Upload/getGameFile", "file_name=f")},
        {ASK(cloud.RequestCDNFileSizeAES(done, "http://a/f")), "/Gameappdata/getFileSize app_id=9172 {url=http://a/f}"},
        // services
        {ASK(cloud.RequestServerSecTime(done)), "GET /api/index/gettime"},
        {ASK(cloud.RequestMail("u1", 4, done)), "/api/email/getEmailInfo appid=9172 uid=u1 lid=4"},
        {ASK(cloud.RequestMultiLangMail("u1", 4, done)), "/api/email/getMultiEmailInfo appid=9172 uid=u1 lid=4"},
        {ASK(cloud.DeleteMail("u1", "m", done)), "/api/email/delEmailInfo appid=9172 uid=u1 id=m"},
        {ASK(cloud.DeleteMultiLangMail("u1", "m", done)), "/api/email/delMultiEmailInfo appid=9172 uid=u1 id=m"},
        {ASK(cloud.RequestNotice("u1", 4, done)), "/api/Notice/getNotInfo appid=9172 uid=u1 lid=4"},
        {ASK(cloud.RequestActivity("u1", 4, done)), "/api/campaign/getCampaignInfo appid=9172 lid=4"},
        {ASK(cloud.RequestMultiLangActivity("u1", 4, done)), "/api/Active/getMultiActiveInfo appid=9172 uid=u1 lid=4"},
        {ASK(cloud.VerifyCDKey("u1", "C", true, done)), "/api/redcode/authRedCode appid=9172 uid=u1 redcode=C callback=1"},
        {ASK(cloud.VerifyCDKey("u1", "", false, done)), "/api/redcode/authRedCode appid=9172 uid=u1 redcode= callback=0"},
        {ASK(cloud.DeleteCDKey("u1", "C", 2, done)), "/api/redcode/markRedCode appid=9172 uid=u1 redcode=C id=2"},
        {ASK(cloud.SubmitFeedback("u1", "Ann", "fun", done)),
         "/api/Response/addResponse appid=9172 uid=u1 nickname=Ann version=7 response=fun"},
        {ASK(cloud.UploadStatistics("u1", "{}", done)),
         "/api/Dot/setLevelDataWithUserInfo appid=9172 uid=u1 version=7 userInfo={}"},
        {ASK(cloud.RequestRankRewardInfo(done, "t", 4, week)), "/api/section/getAwardInfo appid=9172 tag=t lid=4 type=week"},
        // statistics
        {ASK(Pim::TrackEvent("a", "b", "c", 1, 2, done)),
         "/api/Dot/OnEventVer appid=9172 uid=dev event1=a event2=b event3=c pubchase=1 num_count=2 version=7"},
        {ASK(Pim::TrackLevel_Start("1", "n", done)),
         "/api/Dot/StartLevelVer appid=9172 uid=dev level_id=1 level_name=n version=7"},
        {ASK(Pim::TrackLevel_Success("1", done)), "/api/Dot/LevelSuccessVer appid=9172 uid=dev level_id=1 version=7"},
        {ASK(Pim::TrackLevel_Failed("1", done)), "/api/Dot/LevelFailedVer appid=9172 uid=dev level_id=1 version=7"},
        {ASK(Pim::TrackLevel_Failed_LevelScoreHighLow("1", 0, done)),
         "/api/Dot/LevelScoreHighLowCountAndRateVer appid=9172 level_id=1 version=7 is_hign=0"},
        // the older leaderboard service
        {ASK(Pim::RegisterUser("A\"n", done)), R"(/old/index/commit_info uid=dev appid=9172 info={"nick":"A\"n"})"},
        {ASK(Pim::UpdateUserInfo("nick", done)), "/old/index/commit_info uid=dev appid=9172 info=nick"},
        {ASK(Pim::SubmitScore("t", 3, "i", "", "w", "d", done)),
         "/old/index/commit uid=dev appid=9172 tag=t score=3 info=i week=w"},
        {ASK(Pim::SubmitScore("t", 3, "", "", "", "", done)), "/old/index/commit uid=dev appid=9172 tag=t score=3"},
        {ASK(Pim::RequestLeaderBoardsData("t", 0, 9, "m", "w", "d", done)),
         "/old/index/mobile_sv uid=dev appid=9172 tag=t start=0 end=9 month=m"},
        {ASK(Pim::RequestLeaderBoardsData("t", 0, 9, "", "", "d", done)),
         "/old/index/mobile_sv uid=dev appid=9172 tag=t start=0 end=9 day=d"},
        {ASK(Pim::RequestCloudName(done)), "/old/index/getname uuid=dev appid=9172"},
        {ASK(Pim::RequestServerSecTime(done)), "GET /old/index/gettime"},
        {ASK(Pim::SubmitName("Ann", done)), "/old/index/upname uuid=dev appid=9172 nick=Ann"},
        {ASK(Pim::VerifyCDKey("C", done)), "/old/Redcode/authRedCode uid=dev redcode=C ?appid=9172"},
        {ASK(Pim::RequestMail(4, done)), "/old/Email/getEmailInfo uid=dev lid=4 version=7 ?appid=9172"},
        {ASK(Pim::DeleteMail("m", done)), "/old/Email/delEmailInfo uid=dev id=m ?appid=9172"},
        {ASK(Pim::RequestNotice(4, done)), "/old/Notice/getNotInfo lid=4 version=7 ?appid=9172"},
        {ASK(Pim::RequestActivity(4, done)), "/old/Active/getActiveInfo lid=4 version=7 ?appid=9172"},
        // the oldest one
        {ASK(oldest.SignIn(done)), "/old v=1 a=uid appid=9172 unicode=" + VornSdk::GetConfig(VornSdk::CONFIG_KEY_UUID)},
        {ASK(oldest.RequestRank("t", 0, 9, true, "", false, done)),
         "/old v=1 a=rank appid=9172 uid=dev tag=t start=0 end=9 asc=1"},
        {ASK(LocalDB::facebookUid = "f1"; oldest.RequestRank("t", 0, 9, false, "f2", true, done)),
         "/old v=1 a=rank appid=9172 uid=f1 sns=1 tag=t start=0 end=9 asc=0 friends=f2"},
        {ASK(oldest.SubmitScore("t", 3, "i", false, done)), "/old v=1 a=submit appid=9172 uid=dev tag=t score=3 info=i"},
        {ASK(oldest.SubmitName("Ann", false, done)), "/old v=1 a=name appid=9172 uid=dev name=Ann"},
        {ASK(oldest.RequestName(false, done)), "/old v=1 a=name appid=9172 uid=dev"},
        {ASK(oldest.SubmitUserData("x", false, done)), "/old v=1 a=userdata appid=9172 uid=dev data=x"},
        {ASK(oldest.RequestUserData("f2", false, done)), "/old v=1 a=userdata appid=9172 uid=dev friends=f2"},
        {ASK(oldest.RequestNotice(false, done)), "/old v=1 a=notice appid=9172 uid=dev"},
        {ASK(oldest.VerifyCode("C", false, done)), "/old v=1 a=verify appid=9172 uid=dev code=C"},
        {ASK(oldest.RequestServerMsecTime(false, done)), "/old v=1 a=msectime appid=9172 uid=dev"},
        {ASK(oldest.RequestMail("m", false, done)), "/old v=1 a=mail_get appid=9172 uid=dev mid=m"},
        // look-ups
        {ASK(ZubHttpHelper::Instance()->run(cloud.RequestCountryCode("1.2.3.4", done))), "GET /country/1.2.3.4"},
        {ASK(ZubHttpHelper::Instance()->run(cloud.RequestIpAddress(done))), "GET /publicAddress"},
        {ASK(ZubHttpHelper::Instance()->run(Pim::RequestCountryCode("", done))), "GET /country/"},
        {ASK(ZubHttpHelper::Instance()->run(Pim::RequestIpAddress(done))), "GET /publicAddress"},
        // from here on with another version of the protocol, which only the encoded form names
        {ASK(cloud.apiVersion = 2; cloud.RequestUserScore(done, "u1", "k")), plain("/Appdata/getScore", "rank_key=k")},
        {ASK(cloud.UserLoginAES(done, none, "")), "/Gameuser/myid app_id=9172 version=7 {uuid=dev version=7 v_api=2}"},
        {ASK(cloud.UploadUserFileAES(done, "u1", "f", "run", 9)),
         encoded("/Upload/file", "file_name=f expire=9", " v_api=2 file_size=3") + " file=run"},
    };
    // The order of the list matters. Cases run one after the other, each waiting for its answer,
    // and what a case sets stays for those behind it: apiVersion = 2 is set in the third from the
    // end and still holds for the last two. New cases without v_api therefore belong before it.
    for (const auto& [send, expected] : cases) EXPECT_EQ(sent(send), expected);
}

TEST_F(Protocol, AnOlderServiceWithoutAnAddressIsNotAsked) {
    EXPECT_EQ(hear(ASK(PimCloudNew::UpdateUserInfo(R"({"car":"a"})", done))), "") << "it has no name";
    // Without a uid the older services would first have to ask for one. It must still be empty at
    // the end, so no such sign-in was answered either.
    LocalDB::deviceCloudUid.clear();
    Servers::common.clear();
    // Both "" and "0" count as no address. The callback still has to come, with an empty text, or
    // callers would wait for ever.
    for (const char* address : {"", "0"}) {
        provide(address);
        EXPECT_EQ(hear(ASK(PimCloudNew::RequestMail(4, done))), "");
        EXPECT_EQ(hear(ASK(PimCloud::Instance().RequestNotice(false, done))), "");
        EXPECT_EQ(hear(ASK(ZubHttpHelper::Instance()->run(PimCloudNew::RequestIpAddress(done)))), "");
    }
    // An empty answer could also come from a request that failed, so the log is searched to show
    // that none was started.
    EXPECT_FALSE(game.logged("PostRequest"));
    EXPECT_EQ(LocalDB::deviceCloudUid, "");
}

TEST_F(Protocol, TheOlderLeaderboardBeginsWithTheOwnEntry) {
    LocalDB::updateDriverName("Ann");
    const std::string other = R"({"r":1,"u":"bert","i":"","s":9})", own = R"({"r":2,"u":"dev","i":"","s":5})";
    auto list = [&](const std::string& answer) {
        server.on("/old/index/mobile_sv", {.body = answer});
        return hear(ASK(PimCloudNew::RequestLeaderBoardsData("t", 0, 9, "", "", "", done)));
    };
    // The list has only bert, so an entry for dev is put in front, with -1 for the rank and score
    // that are not known. Its field i is JSON inside a string, which is why the quotes are
    // escaped.
    EXPECT_EQ(list('[' + other + ']'), R"([{"r":-1,"u":"dev","i":"{\"nick\":\"Ann\"}","s":-1},)" + other + ']');
    // These come back unchanged: a list that has the own uid already, an object, an empty list,
    // broken JSON and an empty text.
    for (const std::string& same : std::vector<std::string>{'[' + own + ',' + other + ']', R"({"status":0})", "[]", "[", ""})
        EXPECT_EQ(list(same), same);
}

TEST_F(Protocol, ADeviceWithoutAUidSignsInToTheOldestServiceFirst) {
    const Send ask = ASK(PimCloud::Instance().RequestNotice(false, done));
    // This value counts as no uid: a request then signs in first and goes out only with the uid it
    // gets.
    LocalDB::deviceCloudUid = "mqy.voz";
    // An error page must not be taken for a uid. The sign-in fails, the notice is not delivered,
    // and the old value stays, so the next request tries again.
    server.on("/old", {.code = 500, .body = "<h1>Sorry</h1>"});
    EXPECT_EQ(hear(ask), "");
    EXPECT_EQ(LocalDB::deviceCloudUid, "mqy.voz");

    server.on("/old", {.body = "4711"});
    hear(ask);
    // One call has made two requests. The last is the notice itself and already bears the new uid,
    // which is also stored for the next run.
    EXPECT_EQ(seen(server.requests().back()), "/old v=1 a=notice appid=9172 uid=4711");
    EXPECT_EQ(Settings::getText("UidDvC"), "4711");

    LocalDB::deviceCloudUid.clear();
    // The uid is saved right after the sign-in has started, before its answer 4711 can be handled.
    // That late answer must not replace it, or the device would change its identity in the middle
    // of a run.
    hear(ASK(ask(done); ZubCloud::SaveDeviceCloudUid("known")));
    EXPECT_EQ(ZubCloud::GetDeviceUid(), "known") << "a uid that came meanwhile stays";
}

TEST_F(Protocol, AddressesComeFromTheSettingsOrTheCommonServer) {
    VornSdk::use(R"({"servers": {"backend": "https://here"}})");
    Servers::common.clear();
    EXPECT_EQ(ZubCloud::GetUrlAES(Command::GetUniqueUid), "https://here/Gameuser/myid");
    // This command exists only in the encoded form, so no path is added to the address.
    EXPECT_EQ(ZubCloud::GetUrlNormal(Command::GetFileSize), "https://here") << "there is no such form";
    // The settings name only a backend, so country depends on the common server and has no address
    // while that is empty.
    EXPECT_EQ(Servers::url(Servers::Server::country), "");
    Servers::common = "http://127.0.0.1:1";
    // The common address gets the server's name as its path. A server named in the settings keeps
    // its own address, as the backend shows.
    EXPECT_EQ(Servers::url(Servers::Server::country), "http://127.0.0.1:1/country");
    EXPECT_EQ(Servers::url(Servers::Server::backend), "https://here");
    EXPECT_FALSE(Servers::needsCommon());
    // The common server is still set here, but "none" does not fall back to it: the backend is
    // switched off.
    VornSdk::use(R"({"servers": {"backend": "none"}})");
    EXPECT_EQ(ZubCloud::GetUrlAES(Command::GetUniqueUid), "") << "an empty address, not a bare path";
}

} // namespace
