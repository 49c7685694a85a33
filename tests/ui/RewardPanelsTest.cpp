/*
 * Plays the reward panels by tapping them and compares the balances in LocalDB, the texts on show
 * and the coin flights sent as messages. Most tests share a fixture that empties the balances,
 * starts the tip hub and records the flights; from there a claim list is asked for, shown, tapped
 * and counted. Time passes only through the game runner, so a panel needs a short run before it
 * can be read or tapped. The tests of quitting and of screen shapes run in processes of their own,
 * because they need a fresh start of the game.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/XGamePrefabs.h"
#include "core/services/VornSdk.h"
#include "economy/account/FeedbackDlg.h"
#include "economy/rewards/TipManager.h"
#include "engine/Clock.h"
#include "engine/io/Resources.h"
#include "engine/ui/Check.h"
#include "engine/ui/Ui.h"
#include "testkit/GameRun.h"
#include "ui/CoinsAnimation.h"
#include "ui/UIManager.h"

namespace {

using Mode = TipManager::TipMode;
using GoodsData = Goods::GoodsData;
using enum Goods::GoodsId;
constexpr auto Money = Goods::GoodsType::Money;

// Registers itself when created and leaves when destroyed, so the facade keeps no pointer to a
// dead component. Flights are stored by value, so a test can read them long after the message is
// gone.
struct Listener : Component, MsgMediator {
    std::vector<CoinsAnimationData> flights;
    void created() override { MsgFacade::registorMediator(this); }
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType, const MsgBody& body, const Action&, const Action&) override {
        // The type of the body decides, not the message id: a body of another type gives null and
        // is passed over.
        if (auto* data = body.as<CoinsAnimationData>()) flights.push_back(*data);
    }
};

struct Rewards : testing::Test {
    GameRun game{{.scene = ""}};
    Listener* bus = nullptr;
    SceneObject* hub = nullptr;

    void SetUp() override {
        // Without rewardVideos in the settings no video is offered; a test that wants one calls
        // videos() first.
        VornSdk::use("{}");
        SceneObject::create("Configs")->add<XGameConfigs>();
        LocalDB::init();
        // Taking away a million leaves exactly 0, whatever LocalDB started with. The tests compare
        // exact sums, such as 300 + 40 = 340, so any start money would break them.
        LocalDB::updateGold(-1e6f);
        LocalDB::updateDiamond(-1e6f);
        SceneObject::create("EventSystem")->add<EventSystem>();
        bus = SceneObject::create("Bus")->add<Listener>();
        hub = clone(Resources::loadTemplate("UIPrefab/TipManager"));
        game.run(0.1f);
    }
    // Both settings offer videos, and they differ in the pause between two of them. With false,
    // one video is used up here, so the long pause is already running and the double button
    // appears under its NoVideo cover.
    void videos(bool ready) {
        VornSdk::use(ready ? R"({"rewardVideos": true})" : R"({"rewardVideos": true, "rewardVideoPause": 1000})");
        if (!ready) VornSdk::ShowRewardAd(0); // the next one has to be waited for
    }
    // After a doubled claim "claimed" runs. After a plain claim "normally" runs in its place, or
    // "claimed" if no "normally" was given. The run at the end gives the panel time to open before
    // a test reads or taps it.
    void ask(std::vector<GoodsData> goods, bool doubles = false, Action claimed = {}, Action normally = {}) {
        TipManager::showTip(Mode::ClaimReward, goods, doubles, claimed, normally);
        game.run(0.3f);
    }
    // Writes the visible items in child order: 300 gold and 5 diamonds give "x300g x5d ". Inactive
    // children are skipped, as the row may hold more items than the list needs.
    std::string items() {
        std::string all;
        for (SceneObject* item : hub->child("ClaimReward/Frame/Items")->children())
            if (item->isActive())
                all += item->get<Text>("Text")->text + (item->child("Coins")->isActive() ? "g " : "") +
                       (item->child("Diamonds")->isActive() ? "d " : "");
        return all;
    }
};

TEST_F(Rewards, ListsAreClaimedOneAfterTheOther) {
    // The car is granted but gets no item of its own, so two of the three goods are listed. The
    // second list waits behind this one instead of being merged into it.
    ask({{Goods::GoodsType::Car, None, 0}, {Money, Gold, 300}, {Money, Diamond, 5}});
    ask({{Money, Gold, 40}});
    EXPECT_EQ(items(), "x300g x5d ");
    EXPECT_FALSE(game.isShown("TipManager/ClaimReward/Frame/Buttons/DoubleBtn"));
    EXPECT_TRUE(TipManager::isActive());
    // Read before the tap, since the row shows the next list afterwards. The first flight has to
    // start to the left of this item.
    Vec3 place = hub->child("ClaimReward/Frame/Items")->child(2)->position();
    game.tap("TipManager/ClaimReward/Frame/Buttons/ClaimBtn");
    EXPECT_EQ(LocalDB::gold, 340); // both lists were given when they were asked for
    EXPECT_EQ(LocalDB::diamond, 5);
    ASSERT_EQ(bus->flights.size(), 2u);
    EXPECT_EQ(bus->flights[1].type, fly_type::Gem);
    EXPECT_GT(place.x, bus->flights[0].source.x);
    game.run(0.3f);
    EXPECT_EQ(items(), "x40g ");
    game.tap("TipManager/ClaimReward/Frame/Buttons/ClaimBtn");
    // The second claim only closes the list. Its 40 are already part of the 340, so paying again
    // would show 380.
    EXPECT_EQ(LocalDB::gold, 340);
    EXPECT_FALSE(TipManager::isActive());

    ask({{Goods::GoodsType::Car, None, 1}}); // nothing to show
    EXPECT_FALSE(TipManager::isActive());
    EXPECT_TRUE(LocalDB::isCarUnlocked(1, XGlobal::getCarNameByIdx(1)));
}

// Each list keeps its own offer and its own actions.
TEST_F(Rewards, AVideoDoublesOnlyWhatItIsOfferedFor) {
    std::string order;
    // The text pointer is copied into the action, because the parameter is gone when the action
    // runs later. Capitals mark "claimed", small letters mark "normally".
    auto note = [&](const char* what) { return [&order, what] { order += what; }; };
    videos(false);
    ask({{Money, Gold, 100}}, true, note("A"), note("a"));
    ask({{Money, Gold, 7}}, false, note("B"), note("b"));
    const std::string doubled = "TipManager/ClaimReward/Frame/Buttons/DoubleBtn",
                      claim = "TipManager/ClaimReward/Frame/Buttons/ClaimBtn";

    game.tap(doubled); // no video: nothing is lost, the offer stands
    game.run(0.5f);
    // Lists that carry actions are paid when they are claimed, not when they are asked for, so
    // neither the 100 nor the 7 is here yet.
    EXPECT_EQ(LocalDB::gold, 0);
    EXPECT_EQ(items(), "x100g ");
    ASSERT_TRUE(game.isShown(doubled));

    videos(true);
    // The cover does not lift at the moment a video becomes ready, so the tap has to wait for it.
    game.runUntil([&] { return !game.isShown(doubled + "/NoVideo"); }, 6, "the end of the cover");
    game.tap(doubled);
    // While the video runs the plain claim is out of reach, so the same list cannot be taken
    // twice.
    EXPECT_FALSE(game.isShown(claim));
    game.runUntil([&] { return game.isShown(claim); }, 10, "the next reward");
    // 100 doubled is 200. The 7 of the waiting list are neither doubled nor paid yet, and its
    // actions have not run.
    EXPECT_EQ(LocalDB::gold, 200);
    EXPECT_EQ(order, "A");
    EXPECT_EQ(bus->flights.size(), 1u);
    game.run(0.3f);
    EXPECT_FALSE(game.isShown(doubled));
    game.tap(claim);
    EXPECT_EQ(LocalDB::gold, 207);
    EXPECT_EQ(order, "Ab");
}

TEST_F(Rewards, ActionsMayAskForMore) {
    // The new list is asked for while the first claim is still being handled. It has no action, so
    // its 20 are paid at once: 1 + 20 = 21 after the first tap, and the second tap only closes it.
    ask({{Money, Gold, 1}}, true, [&] { TipManager::showTip(Mode::ClaimReward, std::vector<GoodsData>{{Money, Gold, 20}}); });
    game.tap("TipManager/ClaimReward/Frame/Buttons/ClaimBtn");
    EXPECT_EQ(LocalDB::gold, 21);
    game.run(0.3f);
    game.tap("TipManager/ClaimReward/Frame/Buttons/ClaimBtn");
    EXPECT_EQ(LocalDB::gold, 21);
}

// What was marked as given already must arrive; what an action would have marked can be claimed again.
TEST(RewardsOnQuit, WhatWaitsIsPaidWhenTheGameEnds) {
    const std::string store = newStore();
    float before = 0;
    // Each start gets a process of its own, so nothing survives in static fields. The second start
    // sees only what the first one wrote to the shared store.
    auto start = [&](const std::function<void(GameRun&)>& play) {
        inNewProcess([&] {
            GameRun game({.store = store, .scene = ""});
            SceneObject::create("Configs")->add<XGameConfigs>();
            LocalDB::init();
            play(game);
        });
    };
    start([&](GameRun& game) {
        clone(Resources::loadTemplate("UIPrefab/TipManager"));
        game.run(0.1f);
        LocalDB::updateDiamond(-1e6f);
        LocalDB::updateSnowBall(60);
        // The third offer costs 50 snowballs and gives 13 diamonds. No game time passes after
        // these three calls, so the game ends with the lists still unclaimed.
        TipManager::instance->onSnowStoreButtonClick(3);
        TipManager::showTip(Mode::ClaimReward, std::vector<GoodsData>{{Money, Diamond, 1000}}, true, [] {});
        TipManager::showTip(Mode::ClaimReward, std::vector<GoodsData>{{Money, Diamond, 200}});
    });
    start([&](GameRun&) {
        EXPECT_EQ(LocalDB::snowBall, 10);
        // 13 from the store and 200 from the list without an action make 213. The 1000 are missing
        // on purpose: their action never ran, so they count as not given.
        EXPECT_EQ(LocalDB::diamond, before + 213);
    });
}

TEST_F(Rewards, TheSnowStoreSellsWhatThePlayerCanPay) {
    LocalDB::updateSnowBall(60);
    TipManager::showTip(Mode::SnowStore);
    game.run(0.1f);
    const std::string pages = "TipManager/SnowStore/Bg/RedeemPage/Content/Page";
    std::string open;
    // Builds one character per page, the digit if it can be paid and a dash if not. With 60
    // snowballs that is "123--".
    for (char page = '1'; page <= '5'; ++page)
        open += game.find(pages + page + "/RedeemBtn")->get<Button>()->interactable ? page : '-';
    EXPECT_EQ(open, "123--");
    game.tap(pages + "3/RedeemBtn");
    EXPECT_EQ(LocalDB::snowBall, 10);
    game.run(0.3f);
    EXPECT_EQ(items(), "x13d ");
    game.tap("TipManager/ClaimReward/Frame/Buttons/ClaimBtn");
    TipManager::instance->onSnowStoreButtonClick(2); // too few are left
    // There are five pages, so a sixth offer must neither take snowballs nor give diamonds.
    TipManager::instance->onSnowStoreButtonClick(6);
    EXPECT_EQ(LocalDB::snowBall, 10);
    EXPECT_EQ(LocalDB::diamond, 13);
    game.run(0.3f);
    game.tap("TipManager/SnowStore/Bg/Btn-Close");
    EXPECT_FALSE(TipManager::isActive());
}

// The chest is paid in each of three cases: without a panel, with a panel that lacks the picture
// of this chest, and with both. Only the last may open the panel, because a panel without its
// picture could not be closed.
TEST_F(Rewards, AChestThatCannotBeShownIsGrantedAllTheSame) {
    if (XGameConfigs::instance) XGameConfigs::instance->chestConfig.clear(); // empty chests hold 2000 gold
    TipManager::showTip(Mode::GetChest, XGameConfigs::ChestType::D_Chest, Goods::GoodSource::DayTask);
    EXPECT_EQ(LocalDB::gold, 2000) << "no panel at all";
    SceneObject* panel = SceneObject::create("Chest", hub);
    panel->setActive(false);
    // The picture is found by the name of the chest type below OpenBoxAnim. It lies inside the
    // panel switched off above, so it counts as active only once the panel has opened.
    SceneObject* shown = SceneObject::create("D_Chest", SceneObject::create("OpenBoxAnim", panel));
    TipManager::instance->getChestTip = panel;
    TipManager::showTip(Mode::GetChest, XGameConfigs::ChestType::S_Chest, Goods::GoodSource::DayTask);
    EXPECT_EQ(LocalDB::gold, 4000) << "no picture of this one";
    EXPECT_FALSE(panel->activeSelf()) << "it would have no way out";
    TipManager::showTip(Mode::GetChest, XGameConfigs::ChestType::D_Chest, Goods::GoodSource::DayTask);
    EXPECT_EQ(LocalDB::gold, 6000);
    EXPECT_TRUE(shown->isActive());
}

TEST_F(Rewards, TheVideoGiftCountsVideosAndPaysOnce) {
    auto gift = std::make_shared<XGlobal::VideoGift>();
    gift->videoGiftId = "spring";
    gift->totalCount = 2;
    gift->goodsList = {{Money, Diamond, 30}};
    gift->InitState();
    XGlobal::videoGift = gift;
    WallClock::set(1.8e9);
    videos(true);
    const std::string buttons = "TipManager/VideoGift/Image/Btn_Group/";
    TipManager::showTip(Mode::VideoGift);
    game.run(0.2f);
    game.tap(buttons + "Btn-Video");
    game.runUntil([&] { return gift->watchCount == 1; }, 10, "the first video");
    // The flag reads the other way round than one may expect: it is false while the pause runs and
    // turns true when the pause is over.
    EXPECT_FALSE(gift->isCoolDown);
    game.run(1.2f);
    // The pause is two minutes long and a little more than a second has gone, so the text stands
    // just below 02:00. Comparing four characters accepts anything from 01:50 to 01:59.
    EXPECT_EQ(game.find(buttons + "Btn-Video/Time")->get<Text>()->text.substr(0, 4), "01:5");
    game.runUntil([&] { return gift->isCoolDown; }, 121, "the end of the pause");
    game.run(0.2f);
    game.tap(buttons + "Btn-Video");
    game.runUntil([&] { return game.isShown(buttons + "Btn-Claim"); }, 10, "the gift");
    game.tap(buttons + "Btn-Claim");
    // Calls the handler directly, because a tap needs a visible button. The 30 diamonds must still
    // be paid only once.
    TipManager::instance->onVideoGiftButtonClick(game.find(buttons + "Btn-Claim")); // a double click
    game.run(0.3f);
    game.tap("TipManager/ClaimReward/Frame/Buttons/ClaimBtn");
    EXPECT_EQ(LocalDB::diamond, 30);
    EXPECT_FALSE(TipManager::isActive());
    XGlobal::VideoGift again = *gift; // as read at the next start
    again.InitState();
    EXPECT_FALSE(again.hasVideoGift);
    EXPECT_EQ(again.watchCount, 2);
}

TEST_F(Rewards, FeedbackNeedsAnOpinionAndAlsoLeavesTheStackOfWindows) {
    SceneObject* ui = SceneObject::create("UI");
    // Kept inactive until the parent of the tips and the dialog are in place, so that the manager
    // first wakes with both set.
    ui->setActive(false);
    auto* windows = ui->add<UIManager>();
    windows->tipUIParent = SceneObject::create("Tips", ui);
    windows->tipUIParent->add<Canvas>()->sortingOrder = 300;
    windows->tipUIParent->add<HitTester>();
    auto* dialog = clone(Resources::loadTemplate("UIPrefab/Feedback"), windows->tipUIParent)->get<FeedbackDlg>();
    TipManager::instance->feedbackTipDlg = dialog;
    ui->setActive(true);

    // The same dialog is opened first through TipManager and then through UIManager. Both ways
    // must leave no active tip and no window on the stack.
    for (bool asWindow : {false, true}) {
        if (asWindow)
            windows->ShowUI(UITip::Feedback);
        else
            TipManager::showTip(Mode::FeedbackTip);
        game.run(0.1f);
        EXPECT_TRUE(TipManager::isActive());
        EXPECT_FALSE(dialog->sendBtn->interactable);
        game.tap("Feedback/Frame/Body/Presets/Slow_Preset");
        game.tap("Feedback/Frame/Body/Presets/Crash_Preset");
        dialog->inputTxt->activate();
        dialog->inputTxt->type("  not bad ");
        // Slow was tapped first, yet Crash comes first: the text does not follow the order of the
        // taps.
        EXPECT_EQ(dialog->selectedPresetData, "Crash:Slow:");
        dialog->inputTxt->deactivate();
        // The stored opinion is trimmed, while the field keeps its spaces, as the check after
        // sending shows.
        EXPECT_EQ(dialog->inputedData, "not bad");
        game.tap("Feedback/Frame/Body/SendBtn");
        EXPECT_FALSE(dialog->isShow || TipManager::isActive());
        EXPECT_EQ(windows->GetTopUIName(), "");
        game.run(0.1f); // nobody is there to take it: it is kept for another try
        EXPECT_EQ(dialog->inputTxt->text(), "  not bad ");
        EXPECT_EQ(dialog->selectedPresetData, "Crash:Slow:");
        // Empties the kept text and presets, otherwise the second round would begin with the send
        // button enabled.
        dialog->clear();
    }
}

TEST_F(Rewards, IconsBurstAndReachTheCounter) {
    int ended = 0;
    auto end = [&] { ++ended; };
    EXPECT_EQ(CoinsAnimation::Play(fly_type::Coin, {}, {}, 5, 15, end, true), 0); // nobody is there
    clone(Resources::loadTemplate("GamePrefabs"));
    SceneObject* flights = clone(Resources::loadTemplate("UI/CoinsAnimation"));
    const Vec3 source(300, 200, 0), target(900, 680, 0);
    auto flying = [&] { return std::ranges::count_if(flights->children(), [](SceneObject* icon) { return icon->isActive(); }); };
    // Even a burst asked for too early must call back, or whoever waits for its end would wait
    // forever.
    CoinsAnimation::Play(fly_type::Coin, source, target, 5, 15, end, true); // before the icons are made
    EXPECT_EQ(ended, 0);
    game.run(0.3f);
    EXPECT_EQ(ended, 1);

    // The way is 600 across and 480 up, so its length is about 768.4 and the result about 3.07.
    // This is not the wait for the callback, which comes within 1.4 seconds of running time below.
    EXPECT_NEAR(CoinsAnimation::Play(fly_type::Coin, source, target, 3, 15, end, true), 768.4f / 250, 0.01f);
    game.run(0.4f);
    EXPECT_EQ(flying(), 15);
    // With the clock at scale 0 the icons stand still, so three seconds later all 15 are still on
    // their way.
    Clock::setScale(0);
    game.run(3);
    EXPECT_EQ(flying(), 15);
    Clock::setScale(1);
    game.run(0.7f); // the first one is about to arrive
    SceneObject* last = flights->child(0);
    EXPECT_LT(glm::distance(last->position(), target), 250);
    game.run(0.3f);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(flying(), 0);

    CoinsAnimation::Play(fly_type::sKey, source, target, 20, 15, end, true); // more than there are
    game.run(0.4f);
    EXPECT_EQ(flying(), 15);
    // Source and target are the same point, so this flight has no length. It starts while the
    // burst before is still in the air.
    CoinsAnimation::Play(fly_type::dKey, source, source, 0, 15, end, true);
    game.run(2);
    EXPECT_EQ(ended, 3); // one callback for both
}

// At each shape of the screen.
TEST(RewardPanels, Fit) {
    // The size is given when the game starts, so each shape needs a process of its own.
    for (Vec2 size : {Vec2(1280, 720), Vec2(1152, 720), Vec2(1024, 768)})
        inNewProcess([size] {
            GameRun game({.scene = "", .width = static_cast<int>(size.x), .height = static_cast<int>(size.y)});
            SceneObject* canvas = SceneObject::create("Canvas");
            canvas->add<Canvas>();
            canvas->add<HitTester>();
            SceneObject::create("EventSystem")->add<EventSystem>();
            for (const char* name : {"ClaimReward", "VideoGift", "SnowStore", "Feedback"}) {
                SceneObject* panel = clone(Resources::loadTemplate(std::string("UIPrefab/") + name), canvas);
                panel->setActive(true);
                game.run(0.4f);
                EXPECT_THAT(layoutFaults(), testing::IsEmpty()) << name << " at " << size.x;
                // Removed at once, so that the next panel is laid out and judged alone.
                destroyNow(panel);
            }
        });
}

} // namespace
