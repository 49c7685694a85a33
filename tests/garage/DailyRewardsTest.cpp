// What a player gets by the day: calendar, time played, gifts; and the clip that stands for a video.

#include <set>
#include <utility>

#include <gtest/gtest.h>

#include "app/LoadingScreen.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "economy/OnlineRewards.h"
#include "engine/Clock.h"
#include "engine/ui/Ui.h"
#include "testkit/GameRun.h"
#include "ui/CoinsAnimation.h"
#include "ui/UIManager.h"

namespace {

using Faults = GameRun::Faults;

// Checks what the garage pays by the day, through the keys, taps and windows that a player uses.
// Each test begins in a garage where the calendar has come up by itself and been closed unclaimed,
// so its reward is still to be had. A test then sets the shared state in LocalDB and XGlobal, lets
// the game run until the windows follow, claims, and compares gold and diamonds with amounts noted
// beforehand. Those notes have to be taken before the claim, as the balances are static and keep
// what earlier steps paid.
struct DailyRewards : testing::Test {
    GameRun game{{.calendar = true}};
    DailyRewards() {
        game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 25, "the garage");
        game.runUntil([&] { return game.isShown("LoginReward/Frame"); }, 2, "the calendar, by itself");
        game.press(Key::Escape);
        game.run(1);
        EXPECT_FALSE(game.isShown("LoginReward/Frame"));
    }
    void open(const char* popup) {
        UIManager::Instance()->ShowUI(UIType::Popup, popup);
        game.run(0.5f);
        EXPECT_EQ(game.layoutFaults(), Faults{}) << popup;
    }
    std::string textOf(const std::string& path) {
        const SceneObject* object = game.find(path);
        return object && object->get<Text>() ? object->get<Text>()->text : "missing: " + path;
    }
};

TEST_F(DailyRewards, TheCalendarPaysTodayOnceByKeys) {
    ASSERT_TRUE(LocalDB::hasLoginReward);
    const std::string days = "LoginReward/Frame/Body/DailyReward/";
    open("LoginReward");
    EXPECT_TRUE(game.isShown(days + "Day1/Select"));
    EXPECT_EQ(textOf(days + "Day1/Num"), "300");
    EXPECT_EQ(textOf(days + "Day7/Day"), "Day 7");
    const float before = LocalDB::gold;
    game.press(Key::Enter);
    EXPECT_TRUE(game.isShown(days + "Day1/Received"));
    // The second Enter comes with no time in between and must not pay again: the balance below
    // grows by 300, not 600.
    game.press(Key::Enter);
    EXPECT_EQ(LocalDB::gold, before + 300);
    game.run(1);
    EXPECT_FALSE(game.isShown("LoginReward/Frame"));
    // The limit of ten keeps a tip that refuses to close from hanging the test.
    for (int i = 0; i < 10 && !UIManager::Instance()->PeekUI(UIType::Tip).empty(); ++i) { // that shows what was won
        game.press(Key::Enter);
        game.run(1);
    }
    open("LoginReward"); // again: closed the right way, it can be
    // With today's reward taken there is neither a button to claim nor a mark on the second day.
    EXPECT_FALSE(game.isShown("LoginReward/Frame/Body/Btn-Reward"));
    EXPECT_FALSE(game.isShown(days + "Day2/Select"));
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_FALSE(game.isShown("LoginReward/Frame"));
    EXPECT_EQ(LocalDB::gold, before + 300);
}

TEST_F(DailyRewards, TimePlayedPaysAllStepsAtOnce) {
    // 2000 seconds are 33 minutes: past the step at 30, short of the one at 60.
    LocalDB::onlineTime = 2000;
    const std::string body = "OnlineReward/Frame/Body/";
    open("OnlineReward");
    EXPECT_TRUE(game.isShown(body + "ProcessBar/30Min/CanReceive"));
    // The bar marks the highest step reached and no lower one, though the claim pays the lower
    // ones as well.
    EXPECT_FALSE(game.isShown(body + "ProcessBar/15Min/CanReceive"));
    EXPECT_FALSE(game.isShown(body + "Panel/Reward60min/Select"));
    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    game.tap(body + "Claim");
    EXPECT_EQ(LocalDB::gold, gold + 300);
    EXPECT_EQ(LocalDB::diamond, diamonds + 1);
    EXPECT_TRUE(game.isShown(body + "Panel/Reward30min/Recevied"));
    EXPECT_FALSE(game.isShown(body + "Claim"));
}

TEST_F(DailyRewards, ATileTellsWhenTimePlayedPays) {
    const std::string tile = "Garage/Car/Offers/OnlineRewardBtn", claim = "OnlineReward/Frame/Body/Claim";
    // Reads the tile as a player would: its text if there is one, "!" if a reward waits, "?" if it
    // shows neither.
    auto shows = [&] { return game.isShown(tile + "/Time") ? textOf(tile + "/Time") : game.isShown(tile + "/New") ? "!" : "?"; };
    // The first step is due at 300 seconds. 9.5 are left, and the tile rounds them up to 00:10.
    LocalDB::onlineTime = 290.5f;
    game.run(0.3f);
    EXPECT_EQ(shows(), "00:10");
    game.tap(tile);
    // Brings the time to about 299, just short of the step; the three seconds after the next check
    // carry it past 300.
    game.run(8);
    EXPECT_FALSE(game.isShown(claim));
    game.run(3); // it comes while the window is open
    ASSERT_TRUE(game.isShown(claim));
    EXPECT_EQ(game.layoutFaults(), Faults{});
    const float before = LocalDB::gold;
    game.press(Key::Escape);
    game.run(0.5f);
    EXPECT_EQ(shows(), "!") << "not taken yet";
    game.tap(tile);
    game.run(0.5f);
    game.tap(claim);
    EXPECT_EQ(LocalDB::gold, before + 50);
    game.press(Key::Escape);
    game.run(0.5f);
    // The next step is at 15 minutes. A little over 300 of its 900 seconds have gone by, so not
    // quite ten minutes remain, rounded up again.
    EXPECT_EQ(shows(), "10 min");
    LocalDB::onlineTime = 4000;
    game.run(0.3f);
    EXPECT_EQ(shows(), "!");
    // Claims without the window, and no frame runs before the next check: the tile has to change
    // within this call.
    OnlineRewards::claim();
    EXPECT_EQ(shows(), "All taken");
}

TEST_F(DailyRewards, GiftsPayOnceAndClose) {
    LocalDB::hasVersionGift = true;
    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    UIManager::Instance()->ShowUI(UITip::VersionReward);
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    game.press(Key::Enter);
    // A second Enter at once, to show that the gift is paid a single time.
    game.press(Key::Enter);
    EXPECT_EQ(LocalDB::gold, gold + 5000);
    EXPECT_EQ(LocalDB::diamond, diamonds + 10);
    game.run(1);
    EXPECT_FALSE(game.isShown("VersionReward/Bg"));

    using Id = Goods::GoodsId;
    XGlobal::returnGift = std::make_shared<XGlobal::ReturnGift>(
        XGlobal::ReturnGift{"back1", {{Goods::GoodsType::Money, Id::Gold, 300}, {Goods::GoodsType::Money, Id::Diamond, 5}}});
    MsgFacade::sendMsg(MsgType::ShowReturnGiftDlg);
    game.run(1);
    EXPECT_EQ(game.find("ReturnGift/Frame/Body/Goods")->childCount(), 3);
    game.tap("ReturnGift/Frame/Body/ClaimBtn");
    game.run(1);
    // Both gifts count from the same notes: 5000 + 300 gold, and below 10 + 5 diamonds.
    EXPECT_EQ(LocalDB::gold, gold + 5300);
    EXPECT_EQ(LocalDB::diamond, diamonds + 15);
    EXPECT_FALSE(game.isShown("ReturnGift/Frame"));
}

TEST_F(DailyRewards, OnlyWhatIsPaidFlies) {
    // Listens to the messages and keeps the kind of each flight it meets. In a set, many coins
    // count once, so the checks ask which kinds flew and not how many.
    struct Flights : MsgMediator {
        std::set<fly_type> seen;
        void handleMsg(MsgType, const MsgBody& body, const Action&, const Action&) override {
            if (const auto* flight = body.as<CoinsAnimationData>()) seen.insert(flight->type);
        }
    } flights;
    MsgFacade::registorMediator(&flights);
    open("LoginReward");
    game.tap("LoginReward/Frame/Body/VIPReward/VipClaimBtn");
    game.run(1);
    // The exchange empties the set as it reads it, so that the next claim is judged by its own
    // flights.
    EXPECT_EQ(std::exchange(flights.seen, {}), std::set{fly_type::Coin});
    game.press(Key::Escape); // the tip that shows the gold
    game.run(1);

    // These are 16 minutes, enough for the steps at 5 and 15. The diamond comes with a later step,
    // so no gem may fly here.
    LocalDB::onlineTime = 1000; // two steps of gold
    open("OnlineReward");
    game.tap("OnlineReward/Frame/Body/Claim");
    EXPECT_EQ(std::exchange(flights.seen, {}), std::set{fly_type::Coin});
    game.press(Key::Escape);
    game.run(1);

    XGlobal::returnGift = std::make_shared<XGlobal::ReturnGift>(
        XGlobal::ReturnGift{"back1", {{Goods::GoodsType::Money, Goods::GoodsId::Diamond, 5}}});
    MsgFacade::sendMsg(MsgType::ShowReturnGiftDlg);
    game.run(1);
    game.tap("ReturnGift/Frame/Body/ClaimBtn");
    EXPECT_EQ(flights.seen, std::set{fly_type::Gem});
}

TEST_F(DailyRewards, AClipCoversAllAndPaysAtItsEnd) {
    const char* provider = R"({"rewardVideos": true, "rewardVideoLength": 5, "rewardVideoPause": 60})";
    std::string heard;
    // Offers a clip anew and starts it. Its end adds "+" to what was heard and breaking it off
    // adds "-", so the string keeps the order of all outcomes.
    auto watch = [&] {
        VornSdk::use(provider);
        XGlobal::showRewardAd([&] { heard += "+"; }, [&] { heard += "-"; });
        game.run(1.5f);
        EXPECT_TRUE(game.isShown("RewardClip/Stage/Car"));
    };
    // Game time stands still, yet the clip has to go on and end.
    Clock::setScale(0); // as in a pause
    watch();
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(heard, "");
    // 1.5 seconds ran in watch, so these four make 5.5 and pass the clip's length of 5.
    game.run(4);
    EXPECT_EQ(heard, "+");
    EXPECT_FALSE(game.find("RewardClip"));
    EXPECT_FALSE(VornSdk::HasRewardAd());

    open("LoginReward");
    watch();
    game.press(Key::Enter); // does nothing, here or below
    game.run(0.1f);
    EXPECT_EQ(heard, "+");
    game.tap("RewardClip/CloseBtn");
    EXPECT_EQ(heard, "+-");
    watch();
    game.press(Key::Escape);
    game.run(0.1f);
    EXPECT_EQ(heard, "+--");
    EXPECT_TRUE(game.isShown("LoginReward/Frame")); // the key closed the clip only
    // The Enter pressed during the clip did not reach the calendar beneath it, or today's reward
    // would be gone.
    EXPECT_TRUE(LocalDB::hasLoginReward);
    // The scale belongs to the whole program and would otherwise stay at zero for the tests that
    // follow.
    Clock::setScale(1);
}

} // namespace
