/*
 * Checks that goods from mails and redeem codes are paid exactly once, whatever happens to the
 * answers. Both follow the same path: the goods are noted in the settings, the server is told that
 * they are taken, and the gold is added when it confirms. If that confirmation is lost, a later
 * mail list or a later check of the code settles the matter. The fixture's helpers send one
 * request each and wait for its callback, and got() tells how much gold has come since the test
 * began.
 */
#include <gmock/gmock.h>

#include "core/store/StoreKeys.h"
#include "online/Online.h"
#include "testkit/FullDisk.h"

namespace {

using Result = XGlobal::CodeResult;

struct Mails : Online {
    // Mails and codes are tried without a login, so the flag that one would leave is set by hand.
    Mails() { XGlobal::userSigned = true; }
    static constexpr const char *list = "/api/email/getEmailInfo", *deletion = "/api/email/delEmailInfo",
                                *check = "/api/redcode/authRedCode", *mark = "/api/redcode/markRedCode";
    // Goods of type 1 are gold. The amount is Json rather than a number so that a test can also
    // pass text where a number belongs.
    static Json gold(Json amount) { return Json::array({{{"goods_type", 1}, {"goods_id", ""}, {"goods_num", amount}}}); }
    // The start is text and the end a number on purpose: both forms have to be read.
    static Json mail(const char* from, Json goods) {
        return {{"efrom", from},
                {"start_time", "1700000000"},
                {"end_time", 1800000000},
                {"emails", {{"eTitle", "Hello"}, {"eContent", "There"}}},
                {"goods", goods}};
    }
    void fetch(const Json& mails) {
        server.on(list, {.body = answer(mails)});
        bool done = false;
        XGlobal::requestMailData([&] { done = true; });
        EXPECT_FALSE(XGlobal::checkHasUnreadMail()) << "empty while it waits";
        EXPECT_TRUE(wait([&] { return done; }));
    }
    std::string ids() {
        std::string all;
        for (const auto& mail : XGlobal::mailDataList) all += mail.mailId + " ";
        return all;
    }
    // Three states are needed: 0 while nothing was heard, then 1 for given or -1 for not given.
    bool claim(const std::string& id) {
        int heard = 0;
        XGlobal::claimMail(id, [&](bool given) { heard = given ? 1 : -1; });
        EXPECT_TRUE(wait([&] { return heard != 0; }));
        return heard > 0;
    }
    // A pace above 1 enlarges the step handed to game.await: 1000 makes it 1 instead of 0.001, so
    // that the game's own time limits run out before a slow answer is there.
    Result redeem(const std::string& code, float pace = 1) {
        std::vector<Result> heard;
        XGlobal::redeemCode(code, [&](Result result) { heard.push_back(result); });
        EXPECT_TRUE(wait([&] { return !heard.empty(); }, pace));
        return heard.empty() ? Result::NoAnswer : heard.front();
    }
    // Read after the constructor of Online has run LocalDB::init(), so it holds the loaded balance
    // and got() is only what this test earned.
    const float before = LocalDB::gold;
    float got() const { return LocalDB::gold - before; }
};

TEST_F(Mails, TheListShowsWhatIsForThisGameAndReplacesTheOldOne) {
    Json all = {{"1", mail("Normal_a", gold(5))},      {"2", mail("Event_x", false)}, {"3", mail("Event_churn_reward", false)},
                {"4", mail("Stranger", false)},        {"5", {{"efrom", "Normal_"}}}, {"6", mail("Normal_a", gold("many"))},
                {"7", mail("Normal_b", Json::array())}};
    all["8"] = mail("Stranger", false);
    all["8"]["emails"] = nullptr;
    server.on(list, {.body = answer(all)});
    XGlobal::requestMailData({}); // two at once, as on the way into the garage
    fetch(all);
    EXPECT_TRUE(wait([] { return RequestSlot::inFlight() == 0; }));
    // 3 goes because of its sender, 4 as a stranger's mail with a text, 5 for its missing fields
    // and 6 for an amount that is no number. 7 stays without goods, and 8 stays because its emails
    // are null. Two requests at once leave no mail twice.
    EXPECT_EQ(ids(), "1 2 7 8 ");
    EXPECT_EQ(XGlobal::mailDataList[0].goodsList.size(), 1u);
    XGlobal::findMail("2")->updateReadState(true);
    fetch(all);
    // The list was built anew, so the read mark must be carried over by id.
    EXPECT_TRUE(XGlobal::findMail("2")->hasRead);
    XGlobal::normal_mail_enable_config = false;
    fetch(all);
    // The switch takes out 1 and 7, whose sender begins with Normal_, and leaves the others.
    EXPECT_EQ(ids(), "2 8 ");
    // The last one has its status as text, which is not accepted for the number 1. A failed
    // request still calls back, and the old list does not survive it.
    for (const char* bad : {"", "nonsense", "[]", R"({"status":1})", R"({"status":1,"data":7})", R"({"status":"1","data":{}})"}) {
        server.on(list, {.body = bad});
        bool done = false;
        XGlobal::requestMailData([&] { done = true; });
        EXPECT_TRUE(wait([&] { return done; })) << bad;
        EXPECT_TRUE(XGlobal::mailDataList.empty());
    }
}

TEST_F(Mails, AMailPaysOnceHoweverOftenAndLateTheAnswersCome) {
    fetch({{"Gold", mail("Normal_a", gold(300))}, {"2", mail("Normal_a", gold(10))}});
    server.on(deletion, {.body = answer(nullptr), .delay = 0.05});
    int paid = 0;
    // Each press gets its own callback with true, so paid reaches 3, while the 300 gold are added
    // once.
    for (int press = 0; press < 3; ++press) XGlobal::claimMail("Gold", [&](bool given) { paid += given; });
    fetch({{"Gold", mail("Normal_a", gold(300))}, {"2", mail("Normal_a", gold(10))}}); // from before the deletion
    EXPECT_TRUE(wait([&] { return paid == 3; }));
    EXPECT_EQ(got(), 300);
    EXPECT_TRUE(XGlobal::findMail("Gold")->hasRead);
    // The mail's id is the very key under which the balance is stored. A note written under the
    // bare id would overwrite it.
    EXPECT_EQ(LocalDB::gold, Settings::getFloat("Gold")) << "the id is no key of the player's";

    // Refused: the mail stays. When the answer is lost, the next list tells.
    server.on(deletion, {.body = answer(nullptr, 0)});
    EXPECT_FALSE(claim("2"));
    // The mail is still listed after the refusal, so nothing was taken and nothing is owed.
    fetch({{"2", mail("Normal_a", gold(10))}});
    EXPECT_EQ(got(), 300);
    server.on(deletion, {.fault = TestServer::Fault::Closes});
    EXPECT_FALSE(claim("2"));
    server.on(list, {.body = "nonsense"});
    XGlobal::requestMailData({});
    EXPECT_TRUE(wait([] { return RequestSlot::inFlight() == 0; }));
    EXPECT_EQ(got(), 300) << "no list, no word";
    Settings::close(); // the game ends and starts again
    // The claim has to come back from the stored settings. The list no longer has mail 2, so the
    // deletion did reach the server and its 10 gold are paid: 300 becomes 310. The second empty
    // list finds nothing owed any more.
    fetch(Json::object());
    EXPECT_EQ(got(), 310);
    fetch(Json::object());
    EXPECT_EQ(got(), 310);

    // A list from before the deletion is no word about one whose answer gets lost later.
    fetch({{"3", mail("Normal_a", gold(5))}});
    server.on(deletion, {.delay = 0.3, .fault = TestServer::Fault::Closes});
    bool lost = false;
    XGlobal::claimMail("3", [&](bool given) { lost = !given; });
    // This list still names mail 3, but was asked for while the deletion was under way. Taking it
    // as a refusal would drop the claim, and the 5 gold would not come with the next list.
    fetch({{"3", mail("Normal_a", gold(5))}});
    EXPECT_FALSE(lost);
    EXPECT_TRUE(wait([&] { return lost; }));
    fetch(Json::object());
    EXPECT_EQ(got(), 315);
}

TEST_F(Mails, ACodePaysOnceAndEveryOutcomeHasItsName) {
    const std::string good = json::write({{"status", 200}, {"data", gold(500)}, {"id", 7}});
    server.on(mark, {.body = answer(nullptr)});
    const std::pair<std::string, Result> cases[] = {
        {R"({"status":201})", Result::Invalid},
        {R"({"status":202})", Result::Used},
        {R"({"status":500})", Result::NoAnswer},
        {"nonsense", Result::NoAnswer},
        {json::write({{"status", 200}, {"data", Json::array()}, {"id", 7}}), Result::Empty},
        {json::write({{"status", 200}, {"data", gold("x")}, {"id", 7}}), Result::NoAnswer},
    };
    for (const auto& [body, result] : cases) {
        server.on(check, {.body = body});
        EXPECT_EQ(redeem("CODE1"), result) << body;
    }
    // Two of the answers had status 200, one with no goods and one with a broken amount. Marking
    // comes after the goods are understood, since a marked code cannot be redeemed again.
    EXPECT_EQ(asked(mark), 0) << "nothing is spent for goods that cannot be given";
    EXPECT_EQ(redeem("ab"), Result::Rejected);

    server.on(check, {.body = good});
    EXPECT_EQ(redeem("CODE1"), Result::Given);
    EXPECT_EQ(got(), 500);
    // The id from the check's answer goes back with the mark.
    EXPECT_EQ(server.requests().back().fields.at("id"), "7");

    // The mark's answer is lost. The next check says that the code is used, and by whom is known here.
    server.on(mark, {.fault = TestServer::Fault::Closes});
    EXPECT_EQ(redeem("CODE2"), Result::NotMarked);
    EXPECT_EQ(got(), 500);
    // Status 202 alone means Used. Here CODE2 is still noted as due, so the same answer proves
    // that the lost mark arrived, and the 500 are paid: 500 becomes 1000.
    server.on(check, {.body = R"({"status":202})"});
    XGlobal::settleDueCodes(); // with the next login
    EXPECT_TRUE(wait([&] { return got() == 1000; }));
    EXPECT_EQ(redeem("CODE2"), Result::Used);

    // A mark that came twice on its way is refused the second time. However the code is spelled then, it pays once.
    server.on(check, {.body = good});
    server.on(mark, {.body = answer(nullptr, 0)});
    EXPECT_EQ(redeem("code4"), Result::NotMarked);
    server.on(check, {.body = R"({"status":202})"});
    // Letter case and the space do not count, so this finds the note made for code4. Compared as
    // typed, it would be Used and the goods lost.
    EXPECT_EQ(redeem("CODE 4"), Result::Given);
    EXPECT_EQ(redeem("code4"), Result::Used);
    EXPECT_EQ(got(), 1500);

    // Too late to be told, not too late to be paid.
    server.on(check, {.body = good});
    server.on(mark, {.body = answer(nullptr), .delay = 1.5});
    // The caller hears Rejected before the mark's answer, held back by 1.5, comes in. That answer
    // still pays, from 1500 to 2000, and clears the last note.
    EXPECT_EQ(redeem("CODE3", 1000), Result::Rejected);
    EXPECT_TRUE(wait([&] { return got() == 2000; }));
    EXPECT_FALSE(Settings::hasKey(keys::goodsDue.text));
}

// Whoever has the server in hand can give, but not take and not break.
// The server forgets what it was told is taken: first the goods must be safe here.
TEST_F(Mails, AFullDiskLeavesTheGoodsAtTheServer) {
    fetch({{"1", mail("Normal_a", gold(300))}});
    server.on(deletion, {.body = answer(nullptr)});
    server.on(mark, {.body = answer(nullptr)});
    server.on(check, {.body = json::write({{"status", 200}, {"data", gold(500)}, {"id", 7}})});
    {
        // Holds only within this block. Neither claim may reach the server while its note cannot
        // be written; once there is room, the same two claims succeed and give 300 + 500.
        const FullDisk full;
        EXPECT_FALSE(claim("1"));
        EXPECT_EQ(redeem("CODE1"), Result::Rejected);
    }
    EXPECT_EQ(asked(deletion) + asked(mark), 0);
    EXPECT_EQ(got(), 0);
    EXPECT_TRUE(claim("1"));
    EXPECT_EQ(redeem("CODE1"), Result::Given);
    EXPECT_EQ(got(), 800);
}

TEST_F(Mails, GoodsThatTheGameDoesNotHaveAreRefused) {
    // One fault in each: an unknown car, a negative amount, two unknown types, and an id that
    // would lead out of its folder. A mail with such goods is not listed at all.
    const Json goods[] = {{{"goods_type", 3}, {"goods_id", "NoCar"}, {"goods_num", 1}},
                          {{"goods_type", 1}, {"goods_id", ""}, {"goods_num", -500}},
                          {{"goods_type", 999}, {"goods_id", ""}, {"goods_num", 1}},
                          {{"goods_type", 10999}, {"goods_id", ""}, {"goods_num", 1}},
                          {{"goods_type", 8}, {"goods_id", "../x"}, {"goods_num", 1}}};
    Json mails = Json::object();
    for (const Json& good : goods) mails[std::to_string(mails.size())] = mail("Normal_a", Json::array({good}));
    fetch(mails);
    EXPECT_EQ(ids(), "");
}

} // namespace
