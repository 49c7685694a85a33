/*
 * Runs the login to the cloud against a local HTTP server: a first login, answers that fail in six
 * ways, a network that goes away, and a few helpers for ranks, names and likes. The fixture is
 * also a message mediator, so that sync messages can be counted beside requests. logIn sets the
 * reply first, then presses, then lets the game run until no request is in flight and userSigning
 * has dropped. What came of it is read from the static state of XGlobal and LocalDB.
 */
#include <gmock/gmock.h>

#include "core/services/VornSdk.h"
#include "online/Online.h"
#include "online/ParsePlayer.h"

namespace {

struct Login : Online, MsgMediator {
    Login() {
        MsgFacade::registorMediator(this);
        server.on("/Gameappdata/hgetall", {.body = answer(Json::object())});
        server.on("/Gameappdata/hcommit", {.body = answer(nullptr)});
        server.on("/api/email/getEmailInfo", {.body = answer(Json::object())});
    }
    // The constructor registered this very object, so it has to leave before it is destroyed.
    ~Login() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType id, const MsgBody&, const Action&, const Action&) override {
        synced += id == MsgType::SyncServerSuccess;
    }
    // Presses for a login until one is sent and answered.
    void logIn(const TestServer::Reply& reply) {
        server.on(path, reply);
        // Earlier logins of the same test are in the count too, so both presses together must
        // raise it by exactly one, say from 6 to 7.
        const int before = asked(path);
        XGlobal::loginZubCloud();
        XGlobal::loginZubCloud(); // one is enough
        EXPECT_TRUE(wait([&] { return asked(path) > before && RequestSlot::inFlight() == 0; }, 10));
        EXPECT_TRUE(wait([] { return !XGlobal::userSigning; }, 10));
        EXPECT_EQ(asked(path), before + 1);
    }
    const std::string path = "/Gameuser/myid";
    int synced = 0;
};

TEST_F(Login, MakesTheOwnPlayerOnceAndUploadsHisProfile) {
    LocalDB::updatePlayerChangedName("Ann");
    logIn({.body = answer("player1")});
    ASSERT_TRUE(XGlobal::myselfPlayer);
    EXPECT_EQ(XGlobal::myselfPlayer->uid(), "player1");
    EXPECT_EQ(LocalDB::uniqueCloudUid, "player1");
    EXPECT_EQ(synced, 1);
    EXPECT_TRUE(wait([&] { return asked("/Gameappdata/hcommit") == 1 && asked("/api/email/getEmailInfo") == 1; }, 10));
    EXPECT_EQ(XGlobal::myselfPlayer->user().name, "Ann");

    // Whoever knows the device's uid is this player: no log has it.
    EXPECT_EQ(LocalDB::deviceCloudUid.size(), 32u) << "made with the first request, not the placeholder";
    EXPECT_FALSE(game.logged(LocalDB::deviceCloudUid));

    XGlobal::loginZubCloud();
    EXPECT_FALSE(XGlobal::userSigning) << "once in each run";
    VornSdkListener::Instance(); // with a social network it logs in anew, as the same player
    const auto me = XGlobal::myselfPlayer;
    // The same device now gets another uid. It changes inside the existing object, so a pointer
    // taken before still leads to the own player.
    server.on(path, {.body = answer("player2")});
    XGlobal::onSnsResult(VornSdk::SnsEventType::LoginSuccess, 0);
    EXPECT_TRUE(wait([&] { return me->uid() == "player2"; }, 10));
    EXPECT_EQ(XGlobal::myselfPlayer, me);
}

TEST_F(Login, ABackendThatWasDownComesBack) {
    using Fault = TestServer::Fault;
    // In turn: a closed connection, text that is no JSON, JSON without a status, a status of -1, a
    // good body under code 500, and a good body cut short.
    const TestServer::Reply bad[] = {{.fault = Fault::Closes},
                                     {.body = "nonsense"},
                                     {.body = "{}"},
                                     {.body = answer("", -1)},
                                     {.code = 500, .body = answer("player1")},
                                     {.body = answer("player1"), .fault = Fault::Cuts}};
    for (const auto& reply : bad) {
        logIn(reply);
        EXPECT_TRUE(XGlobal::serverCrashed) << reply.body;
        EXPECT_FALSE(XGlobal::myselfPlayer || XGlobal::userSigned);
    }
    logIn({.body = answer("player1")});
    EXPECT_TRUE(XGlobal::myselfPlayer && !XGlobal::serverCrashed);

    // A press after a good login is ignored, as the test above shows; this flag opens the way for
    // another request. After six failures and two successes synced is still 1.
    XGlobal::serverCrashed = true; // as another answer would say
    logIn({.body = answer("player1")});
    EXPECT_FALSE(XGlobal::serverCrashed);
    EXPECT_EQ(synced, 1);
}

TEST_F(Login, WaitsForTheNetworkAndNotForEver) {
    auto* services = VornSdkListener::Instance();
    services->onNetworkStatusChanged("0");
    XGlobal::loginZubCloud();
    EXPECT_FALSE(XGlobal::userSigning);
    services->onNetworkStatusChanged("1");
    XGlobal::loginZubCloud();
    services->onNetworkStatusChanged("0"); // lost in the second before the request
    // The attempt has to give up by itself and release userSigning, though no request was ever
    // sent.
    EXPECT_TRUE(wait([] { return !XGlobal::userSigning; }, 10));
    EXPECT_EQ(asked(path), 0);
    services->onNetworkStatusChanged("1");
    logIn({.body = answer("player1")});
    EXPECT_TRUE(XGlobal::myselfPlayer);
}

TEST_F(Login, RankNamesAndLikes) {
    server.on("/Gameappdata/getLevel", {.body = answer(7)});
    int rank = 0;
    auto take = [&](int idx) { rank = idx; };
    XGlobal::queryMyselfRankIdx("E9172_a", take);
    EXPECT_TRUE(wait([&] { return rank == 7; }));
    // The data is still 7, but status 0 makes it a refusal, which is told as -1.
    server.on("/Gameappdata/getLevel", {.body = answer(7, 0)});
    XGlobal::queryMyselfRankIdx("E9172_a", take);
    EXPECT_TRUE(wait([&] { return rank == -1; }));

    XGlobal::likePlayer("tagu1");
    XGlobal::likePlayer("tagu1");
    EXPECT_EQ(XGlobal::likedPlayerList.size(), 1u);
    // Country and nick are remembered: the second call passes both empty and still yields DE and
    // Ann. The car appears twice, as car and with the last argument as prefix.
    XGlobal::makeRankUserInfo("DE", "", "Ann", "spring");
    EXPECT_EQ(XGlobal::makeRankUserInfo("", "Golf", "", "spring"),
              R"({"cid":"DE","nick":"Ann","car":"Golf","spring_car":"Golf"})");
    // The byte FF cannot occur in UTF-8; it becomes U+FFFD, which is written EF BF BD.
    EXPECT_EQ(XGlobal::decodeUserName("A\xff"), "A\xEF\xBF\xBD");
}

} // namespace
