// Mails, redeem codes, announcements, ranks and opinions, as the player meets them, with a real server behind.

#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "economy/account/ActivityDlg.h"
#include "economy/account/CDKTip.h"
#include "economy/account/MailDlg.h"
#include "economy/account/RankDlg.h"
#include "economy/account/RateTip.h"
#include "engine/io/Http.h"
#include "engine/io/Json.h"
#include "engine/ui/Ui.h"
#include "testkit/Answers.h"
#include "testkit/FaultyBackend.h"
#include "testkit/Garage.h"
#include "testkit/Paths.h"
#include "ui/NoticeManager.h"
#include "ui/UIManager.h"

namespace {

using Faults = GameRun::Faults;

// As authored, with the welcome as the only mail: presses go to the first one.
std::string oneMail() {
    // Works on a copy in a new folder, so the authored files stay as they are. The output stream
    // below is a temporary that closes at the end of its statement; the file is complete before
    // the server gets the folder.
    const std::string folder = newStore(), gifts = folder + "/Gifts.json";
    std::filesystem::copy(dataFolder() + "/Backend", folder);
    Json authored = Json::parse(std::ifstream(gifts));
    authored["mails"] = {{"Welcome", authored["mails"]["Welcome"]}};
    std::ofstream(gifts) << authored;
    return folder;
}

// Runs the full game against a server of its own. The server is declared before the game, so it is
// built first and outlives it. The constructor waits until the garage stands, yet the game gets
// the server's address only when logIn sets Servers::common; tests that skip logIn play without a
// server. A test opens a window, acts by keys, taps or direct calls, and where the server is asked
// it waits for the answer before it compares balances.
struct OnlineWindows : testing::Test {
    FaultyBackend server{{.records = newStore(), .data = oneMail(), .tokenWord = tokenWord()}};
    GameRun game;
    static constexpr const char* deletion = "/api/email/delEmailInfo";

    OnlineWindows() { waitForGarage(game); }
    // The address is static and would lead the next test to a server that has gone.
    ~OnlineWindows() override { Servers::common.clear(); }

    bool wait(const std::function<bool()>& condition) { return game.await(condition, 0.02f); }
    // Being signed in is not enough: the tests go on with the mails, so the wait ends only when
    // the list has one. A failed ASSERT leaves just this helper, not the test that called it.
    void logIn() {
        Servers::common = server.url();
        XGlobal::loginZubCloud();
        ASSERT_TRUE(wait([] { return XGlobal::userSigned && !XGlobal::mailDataList.empty(); }));
    }
    template <typename Name> void open(Name window) {
        UIManager::Instance()->ShowUI(window);
        game.run(0.5f);
    }
    void openPopup(const char* window) {
        UIManager::Instance()->ShowUI(UIType::Popup, window);
        game.run(0.5f);
    }
    std::string top() const { return UIManager::Instance()->GetTopUIName(); }
    // The name must belong to a window of type W, since a failed cast gives null. It also reaches
    // a window that is not open, as the rank test does before it shows the list.
    template <typename W> W& window(const char* name) { return *dynamic_cast<W*>(UIManager::Instance()->GetUI(name)); }
    std::string textOf(const std::string& path) { return game.find(path)->get<Text>()->text; }
    // The goods tip goes on by a press for each good.
    void takeGoods() {
        // Twenty rounds are a bound: a tip that does not close ends in the failed check below and
        // not in an endless loop.
        for (int i = 0; i < 20 && top() == "GetNewGoods"; ++i) {
            game.run(1);
            game.press(Key::Escape);
        }
        EXPECT_NE(top(), "GetNewGoods");
    }
    // The first Enter begins the editing, the second ends it and sends the code: callers press
    // nothing more and wait for the answer. The window must have given the focus to its field
    // beforehand.
    void type(const std::string& text) {
        const auto field = EventSystem::current()->focus()->get<InputField>();
        ASSERT_TRUE(field) << "the field has the focus";
        game.press(Key::Enter);
        field->type(text);
        game.press(Key::Enter);
    }
};

TEST_F(OnlineWindows, KeysAloneClaimTheWelcomeMailOnce) {
    logIn();
    EXPECT_TRUE(game.isShown("TopBar/Bar/Right/Mail"));
    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    game.tap("TopBar/Bar/Right/Mail");
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(textOf("Mail/Frame/Body/MailPanel/ScrollText/Title"), "Welcome to the street");

    // The answer comes after the window's patience: a second press asks again, and both answers say yes.
    server.fail(deletion, {.delay = 3});
    for (int press = 0; press < 2; ++press) {
        game.press(Key::Enter);
        EXPECT_TRUE(NoticeManager::isWaiting());
        for (int i = 0; i < 260; ++i) game.frame();
    }
    ASSERT_TRUE(wait([&] { return top() == "GetNewGoods"; }));
    // The second answer has to be in before the balances are read, or a double payment would come
    // too late to be seen. Two requests still pay once: 300 gold and 5 diamonds, not 600 and 10.
    EXPECT_TRUE(wait([] { return RequestSlot::inFlight() == 0; }));
    EXPECT_EQ(server.requests(deletion), 2);
    takeGoods();
    EXPECT_EQ(LocalDB::gold, gold + 300);
    EXPECT_EQ(LocalDB::diamond, diamonds + 5);
    EXPECT_TRUE(game.isShown("Mail/Frame/Body/MailPanel/Received"));
    EXPECT_FALSE(game.isShown("Mail/Frame/Body/MailPanel/Btn-Receive"));

    // Closed through the window manager: it opens again.
    for (int i = 0; i < 2; ++i) {
        if (i == 0)
            game.press(Key::Enter); // nothing is left to do there
        else
            game.tap("Mail/Frame/Btn-Close");
        game.run(0.3f);
        EXPECT_EQ(top(), "Garage");
        open(UIPopup::Mail);
        EXPECT_EQ(top(), "Mail");
    }
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_EQ(top(), "Garage");
}

TEST_F(OnlineWindows, WhoClaimsHisMailRightAfterTheLoginReadsThatNoneIsLeft) {
    logIn();
    open(UIPopup::Mail);
    game.press(Key::Enter);
    EXPECT_TRUE(wait([&] { return top() == "GetNewGoods"; }));
    // Asks for the list again while the goods are still on show. The claimed mail is gone from the
    // server, so the answer is empty and the window must change to its text for no mail.
    XGlobal::requestMailData({}); // as the login does after a while
    EXPECT_TRUE(wait([] { return RequestSlot::inFlight() == 0; }));
    EXPECT_EQ(textOf("Mail/Frame/Body/NoMail/Detail"), "News and gifts will wait for you here.");
}

TEST_F(OnlineWindows, ARefusedMailStaysAndSaysSo) {
    logIn();
    const float gold = LocalDB::gold;
    open(UIPopup::Mail);
    server.fail(deletion, {.code = 500});
    game.tap("Mail/Frame/Body/MailPanel/Btn-Receive");
    ASSERT_TRUE(wait([&] { return top() == "NetworkError"; }));
    // The goods depend on the server's yes to the deletion: with code 500 no gold comes, the
    // waiting ends, and the mail keeps its button for another try.
    EXPECT_FALSE(NoticeManager::isWaiting());
    EXPECT_EQ(LocalDB::gold, gold);
    server.heal();
    game.press(Key::Escape);
    game.run(0.3f);
    game.tap("Mail/Frame/Body/MailPanel/Btn-Receive");
    EXPECT_TRUE(wait([&] { return top() == "GetNewGoods"; }));
    EXPECT_EQ(LocalDB::gold, gold + 300);
}

TEST_F(OnlineWindows, ManyLongMailsAreReadByKeys) {
    WallClock::setTimeZone("Pacific/Apia"); // a day ahead of its zone of 1970
    WallClock::set(1772621760);             // 4 March 2026, 23:56
    const std::string words = "The season of the long northern nights is over and here is what it brought you. ";
    for (int i = 0; i < 30; ++i) {
        XGlobal::MailData mail;
        mail.mailId = "m" + std::to_string(i), mail.mailTitle = words, mail.mailFrom = "Event_long";
        for (int n = 0; n < 12; ++n) mail.mailContent += words;
        // Three cases for the days left: mail 1 ends in exactly 400 days, mail 2 in one, and the
        // rest ended in 2023 and must show 0, not a negative number. The mails go straight into
        // the list, so no login is needed.
        mail.mailStartTime = 1700000000, mail.mailEndTime = i == 1   ? 1772621760 + 400 * 86400
                                                            : i == 2 ? 1772621760 + 86400
                                                                     : 1700000000;
        if (i == 1) mail.goodsList.assign(7, {.newGoodsType = Goods::NewGoodsType::Gold, .goods_Value_Int = 1234567});
        XGlobal::mailDataList.push_back(mail);
    }
    open(UIPopup::Mail);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(textOf("Mail/Frame/Body/Tabs/View/Content/Tab/Time"), ""); // the template
    auto& mails = window<MailDlg>("Mail");
    EXPECT_TRUE(XGlobal::mailDataList[0].hasRead) << "opened, and it brings nothing";
    EXPECT_FALSE(XGlobal::mailDataList[1].hasRead);
    game.press(Key::Down);
    game.press(Key::Enter);
    game.run(0.2f);
    EXPECT_EQ(mails.selectedMailIdx, 1);
    EXPECT_EQ(mails.rewardTransList.size(), 7u);
    EXPECT_EQ(mails.mailTabList[1]->object()->get<Text>("DayLeft")->text, "400 days left") << "over the end of a year";
    EXPECT_EQ(mails.mailTabList[2]->object()->get<Text>("DayLeft")->text, "1 day left");
    EXPECT_EQ(mails.mailTabList[3]->object()->get<Text>("DayLeft")->text, "0 days left");
    // 1700000000 is 22:13 on 14 November in UTC; Apia is 13 hours ahead, which gives 11:13 on the
    // 15th.
    EXPECT_EQ(mails.mailTabList[1]->object()->get<Text>("Time")->text, "2023-11-15 11:13") << "by the player's clock";
    EXPECT_EQ(game.layoutFaults(), Faults{});
    for (int i = 0; i < 28; ++i) game.press(Key::Down);
    game.press(Key::Enter);
    EXPECT_EQ(mails.selectedMailIdx, 29);

    // A new list comes while the window is open: the open mail stays the open one.
    XGlobal::mailDataList.erase(XGlobal::mailDataList.begin());
    MsgFacade::sendMsg(MsgType::UpdateMailNoticeActivityState);
    // The open mail was number 29 and the one removed stood before it, so the same mail is now
    // number 28. Keeping the old number would point past the end of 29 mails.
    EXPECT_EQ(mails.selectedMailIdx, 28);
    EXPECT_EQ(mails.mailTabList.size(), 29u);
}

// The server may send a megabyte.
TEST_F(OnlineWindows, AMailOfAnyLengthIsReadWithoutStandstill) {
    std::string letter;
    while (letter.size() < 900000) letter += "The season of the long northern nights is over and here is what it brought you.\n";
    server.fail("/api/email/getEmailInfo",
                {.body = json::write({{"status", 1},
                                      {"data",
                                       {{"long",
                                         {{"efrom", "Normal_x"},
                                          {"start_time", 1},
                                          {"end_time", 2},
                                          {"emails", {{"eTitle", letter.substr(0, 50000)}, {"eContent", letter}}},
                                          {"goods", false}}}}}})});
    // The long answer must be set before the login, because logIn fetches the list and waits for
    // it.
    logIn();
    open(UIPopup::Mail);
    const std::string shown = textOf("Mail/Frame/Body/MailPanel/Text/View/Content/Text");
    EXPECT_GE(shown.size(), 20000u);
    EXPECT_LT(shown.size(), 21000u);
    EXPECT_TRUE(shown.ends_with(" [...]"));
    EXPECT_LT(game.drawn().interface.size(), 5000u) << "what is scrolled out of sight is not drawn";
}

TEST_F(OnlineWindows, EveryWindowSaysInOneLineThatTheServerIsAway) {
    // There is no logIn before this, so no server address is set. Mail and Rank say so in a text
    // of their own, while a code typed into Activity opens CDKError; the player's rank reads -1 as
    // long as none is known.
    open(UIPopup::Mail);
    EXPECT_THAT(textOf("Mail/Frame/Body/NoMail/Detail"), testing::HasSubstr("cannot reach its server"));
    EXPECT_EQ(game.layoutFaults(), Faults{});
    openPopup("Rank");
    EXPECT_THAT(textOf("PopupCanvas/Rank/Frame/Body/RankFailed/Detail"), testing::HasSubstr("cannot reach its server"));
    EXPECT_EQ(textOf("PopupCanvas/Rank/Frame/Body/Player/RankNum"), "-1");
    EXPECT_EQ(game.layoutFaults(), Faults{});
    open(UIPopup::Activity);
    type("FIRSTGEAR");
    ASSERT_TRUE(wait([&] { return top() == "CDKError"; }));
    EXPECT_TRUE(game.isShown("CDKError/Frame/NoAnswer"));
    EXPECT_FALSE(NoticeManager::isWaiting());
}

TEST_F(OnlineWindows, ACodeIsTypedAndPaysOnce) {
    logIn();
    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    open(UIPopup::Setting);
    game.tap("Setting/Frame/Body/More/Redeem_Btn");
    game.run(0.3f);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    type("FIRSTGEAR");
    ASSERT_TRUE(wait([&] { return top() == "GetNewGoods"; }));
    EXPECT_TRUE(game.isShown("TipCanvas/Mask")) << "it stays for the tip that shows the goods";
    EXPECT_EQ(LocalDB::gold, gold + 500);
    takeGoods();
    EXPECT_EQ(top(), "Setting") << "the code's tip has closed";

    struct {
        const char *code, *panel;
    } cases[] = {{"FIRSTGEAR", "Used"}, {"NOSUCHCODE", "Invalid"}, {"ab", "NoAnswer"}};
    // These codes go straight to verifyCDKey, past the input field. FIRSTGEAR was paid above and
    // counts as used now; "ab" gets the same panel as a server out of reach. Enter and Escape lead
    // back through the error and the tip to Setting.
    for (const auto& [code, panel] : cases) {
        open(UITip::CDKTip);
        window<CDKTip>("CDKTip").verifyCDKey(code);
        ASSERT_TRUE(wait([&] { return top() == "CDKError"; })) << code;
        EXPECT_TRUE(game.isShown(std::string("CDKError/Frame/") + panel)) << code;
        EXPECT_EQ(game.layoutFaults(), Faults{});
        game.press(Key::Enter);
        game.press(Key::Escape);
        game.run(0.3f);
        EXPECT_EQ(top(), "Setting");
    }
    EXPECT_EQ(LocalDB::gold, gold + 500);

    // What was begun and left does not stand before the next code.
    open(UIPopup::Activity);
    game.press(Key::Enter);
    // Typed but not sent: Tab leaves the field and Escape closes the window. If the text were
    // kept, NIGHTSHIFT below would go out as FIRSTNIGHTSHIFT, which is not the code that pays.
    window<ActivityDlg>("Activity").codeInput->type("FIRST");
    game.press(Key::Tab);
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_NE(top(), "Activity");
    open(UIPopup::Activity);

    // Diamonds are goods of type 2: nothing else may come of them here.
    const int cars = LocalDB::getTotalUnlockedCarCount();
    type("NIGHTSHIFT");
    ASSERT_TRUE(wait([&] { return top() == "GetNewGoods"; }));
    takeGoods();
    EXPECT_EQ(LocalDB::diamond, diamonds + 10);
    EXPECT_EQ(LocalDB::getTotalUnlockedCarCount(), cars);
    EXPECT_EQ(top(), "Activity");
}

TEST_F(OnlineWindows, TheOlderCodeWindowPaysToo) {
    logIn();
    const float gold = LocalDB::gold;
    openPopup("CDKey");
    EXPECT_EQ(game.layoutFaults(), Faults{});
    type("FIRSTGEAR");
    ASSERT_TRUE(wait([&] { return top() == "GetNewGoods"; }));
    EXPECT_EQ(LocalDB::gold, gold + 500);
    takeGoods();
    game.tap("CDKey/Frame/Btn-Close");
    game.run(0.3f);
    EXPECT_EQ(top(), "Garage");
}

TEST_F(OnlineWindows, CardsComeToTheFrontOfTheFan) {
    open(UIPopup::Activity);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    auto& cards = window<ActivityDlg>("Activity");
    auto places = [&] {
        std::vector<int> x;
        for (auto& card : cards.activityUIDatas)
            x.push_back(static_cast<int>(std::lround(card.panel->get<RectTransform>()->anchoredPosition().x)));
        return x;
    };
    EXPECT_EQ(places(), (std::vector{0})) << "alone it stands in the middle";
    game.press(Key::Escape);
    game.run(0.3f);
    for (const char* text : {"Night races begin on Friday.", "New roads in the north."})
        XGlobal::noticeDataList.push_back(
            {.noticeId = "", .bigTitle = "", .content = text, .date = "", .startDate = "", .endDate = ""});
    open(UIPopup::Activity);
    EXPECT_EQ(places(), (std::vector{-220, 0, 220}));
    EXPECT_EQ(game.layoutFaults(), Faults{});
    // The number of stops before Edge is left open; eight presses are the limit, so a focus that
    // goes elsewhere cannot hang the test.
    for (int i = 0; i < 8 && EventSystem::current()->focus()->name != "Edge"; ++i) game.press(Key::Right);
    game.press(Key::Right); // to the outermost
    game.press(Key::Enter);
    game.run(0.6f);
    // The fan turns as a ring: card 2 moves from 220 to the middle, card 0 from -220 to 220, card
    // 1 from 0 to -220.
    EXPECT_EQ(places(), (std::vector{0, 220, -220})) << "third, first, second";
    EXPECT_TRUE(cards.activityUIDatas[2].isShow);
    EXPECT_TRUE(cards.activityUIDatas[2].panel->child("Content")->isActive());
    game.press(Key::Enter); // its close button has the focus
    game.run(0.3f);
    EXPECT_EQ(top(), "Garage");
    XGlobal::noticeDataList.clear();
}

TEST_F(OnlineWindows, TheNewPlayerStandsBehindSixtyOthers) {
    logIn();
    openPopup("Rank");
    auto& ranks = window<RankDlg>("Rank");
    ASSERT_TRUE(wait([&] { return !ranks.rankInfo.empty(); }));
    EXPECT_EQ(ranks.rankInfo.size(), 61u);
    EXPECT_EQ(textOf("PopupCanvas/Rank/Frame/Body/Player/RankNum"), "61");
    EXPECT_EQ(ranks.rankInfo[1][RankDlg::RANK], "1");
    EXPECT_NE(ranks.rankInfo[1][RankDlg::NAME], "");
    EXPECT_NE(ranks.rankInfo[1][RankDlg::CAR], "");
    game.run(0.2f);
    EXPECT_EQ(game.layoutFaults(), Faults{});
}

TEST_F(OnlineWindows, RankTextsAreReadAsFarAsTheyMakeSense) {
    auto& ranks = window<RankDlg>("Rank");
    // Times are milliseconds, shown as minutes, seconds and hundredths: 83456 gives 01:23:45, with
    // the last 6 dropped. The field i is JSON within a string. Without it name and car stay empty
    // and the last column becomes "global".
    ranks.setRankInfo(R"([{"r":7,"s":83456,"i":"{\"nick\":\"Ada\",\"car\":\"Golf\",\"cid\":\"DE\"}"},{"r":8,"s":90000},
                          {"r":9,"s":91000,"i":"nonsense"},{"r":10,"s":92000}])");
    ASSERT_EQ(ranks.rankInfo.size(), 4u);
    EXPECT_EQ(ranks.rankInfo[0], (std::array<std::string, 5>{"7", "Ada", "01:23:45", "Golf", "DE"}));
    EXPECT_EQ(ranks.rankInfo[1], (std::array<std::string, 5>{"8", "", "01:30:00", "", "global"}));
    // Reading stops at the broken third entry. The four slots exist by then, so the fourth stays
    // empty though its own text can be read.
    EXPECT_EQ(ranks.rankInfo[3][RankDlg::RANK], "");
    EXPECT_TRUE(game.logged("parse rank json data error:::"));

    std::string many = "[";
    for (int i = 1; i <= 150; ++i) many += (i > 1 ? "," : "") + std::string(R"({"r":)") + std::to_string(i) + R"(,"s":1000})";
    ranks.setRankInfo(many + "]");
    openPopup("Rank");
    // Of 150 entries the list shows 100. A text that is no array then empties the ranks instead of
    // leaving the old ones.
    EXPECT_EQ(ranks.verticalScrollRect->totalCount, 100);
    ranks.setRankInfo("{}");
    EXPECT_TRUE(ranks.rankInfo.empty());
}

TEST_F(OnlineWindows, ARatingIsAskedForOnceAndABadOneBecomesFeedback) {
    open(UITip::RateTip);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    game.press(Key::Enter);
    game.run(0.3f);
    EXPECT_TRUE(LocalDB::getPlayerRated());
    EXPECT_EQ(top(), "Garage");
    EXPECT_TRUE(game.isShown("NoticeManager/Normal"));
    // Set before the tip opens, so opening must leave the count alone. Two stars lead to the
    // Feedback window, while the untouched tip above ended in the garage with a notice.
    window<RateTip>("RateTip").selectedRateStarCount = 2;
    open(UITip::RateTip);
    game.tap("RateTip/Frame/SubmitBtn");
    game.run(0.3f);
    EXPECT_EQ(top(), "Feedback");
}

} // namespace
