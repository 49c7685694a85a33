// The windows that sell, and the settings.

#include <algorithm>
#include <cstdlib>

#include <gtest/gtest.h>

#include <SDL2/SDL.h>

#include "app/GameSetup.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "economy/shop/FreeCoinDlg.h"
#include "economy/shop/InnerShop.h"
#include "economy/shop/ShopDlg.h"
#include "engine/io/Resources.h"
#include "engine/ui/Ui.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

// Each test starts in the garage with no gold and no diamonds: the balances are cancelled by
// adding their own negative. A test then gives exactly what it wants to spend, so the sums checked
// below are absolute.
struct ShopWindows : testing::Test {
    ShopWindows() {
        waitForGarage(game);
        LocalDB::updateGold(-LocalDB::gold);
        LocalDB::updateDiamond(-LocalDB::diamond);
    }
    void open(const char* window) {
        // The half second lets the window open before its frame is looked for. A failure here is
        // only noted and the test goes on, so later errors may stem from a window that did not
        // open.
        UIManager::Instance()->ShowUI(UIType::Popup, window);
        game.run(0.5f);
        EXPECT_TRUE(game.isShown(std::string(window) + "/Frame"));
    }
    // The object and its Text must exist, since neither is checked for null; ask isShown first
    // where a part may be missing.
    const std::string& textOf(const std::string& path) { return game.find(path)->get<Text>()->text; }
    bool usable(const char* path) { return game.find(path)->get<Button>()->isUsable(); }
    GameRun game;
};

TEST_F(ShopWindows, KeysAloneBuyGold) {
    LocalDB::updateDiamond(5);
    // The services are set before the shop opens; without videos its free box is hidden.
    VornSdk::use(R"({"rewardVideos": false})");
    open("Shop");
    EXPECT_FALSE(game.isShown("Shop/Frame/Body/Offers/Boxes/Box Free 1")) << "there are no videos";
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // The first press goes down, the others go left, until the focused button belongs to Box 1.
    // The name is checked before each press, and the limit of nine keeps a broken navigation from
    // looping for ever.
    for (int i = 0; i < 9 && EventSystem::current()->focus()->parent()->name != "Box 1"; ++i)
        game.press(i == 0 ? Key::Down : Key::Left);
    game.press(Key::Enter);
    EXPECT_EQ(LocalDB::gold, 2500);
    EXPECT_EQ(LocalDB::diamond, 0);
    // The button rests for a moment after a purchase. Without this wait the next Enter could pass
    // for a double press, and the notice about missing diamonds would not come.
    game.run(0.5f);
    game.press(Key::Enter);
    game.frame();
    EXPECT_EQ(LocalDB::gold, 2500);
    EXPECT_TRUE(game.isShown("NoticeManager/Normal")) << "not enough diamonds";
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_FALSE(game.isShown("Shop/Frame"));
}

// A level costs 220 diamonds, so 219 are one too few: the tap must buy nothing and lead to the
// offers instead. A vipLv of -1 means that no level is owned.
TEST_F(ShopWindows, VipLevelsAreBoughtOneByOne) {
    LocalDB::updateDiamond(219);
    open("Shop");
    game.tap("Shop/Frame/Tabs/VIP");
    game.frame();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    EXPECT_EQ(textOf("Shop/Frame/Body/Vip/Levels/3/Off"), "Cars and upgrades 30% cheaper");
    game.tap("Shop/Frame/Body/Vip/Btn/VipBuy"); // too poor: to the offers
    game.frame();
    EXPECT_TRUE(game.isShown("Shop/Frame/Body/Offers"));
    EXPECT_FALSE(game.isShown("Shop/Frame/Body/Vip"));
    EXPECT_EQ(LocalDB::vipLv, -1);

    // Tops the 219 up by 881 to 1100, the price of exactly five levels, so the balance ends at 0.
    LocalDB::updateDiamond(5 * 220 - 219);
    game.tap("Shop/Frame/Tabs/VIP");
    // vipLv counts from 0: the first purchase makes it 0 and the fifth 4, while the card then
    // shows "5". The wait in each round outlasts the rest of the button after the purchase before.
    for (int level = 0; level < 5; ++level) {
        game.run(0.5f);
        game.tap("Shop/Frame/Body/Vip/Btn/VipBuy");
        EXPECT_EQ(LocalDB::vipLv, level);
    }
    EXPECT_EQ(LocalDB::diamond, 0);
    EXPECT_EQ(textOf("Shop/Frame/Body/Vip/Card/Big"), "5");
    EXPECT_FALSE(game.isShown("Shop/Frame/Body/Vip/Btn/VipBuy"));
}

// A box costs 5 diamonds and there are plenty, so only the rest of the button can stop a second
// purchase. Each pair of clicks or presses must take 5: 500, 495, 490, 485.
TEST_F(ShopWindows, ADoubleClickOrPressBuysOnce) {
    LocalDB::updateDiamond(500);
    open("Shop");
    const std::string box = "Shop/Frame/Body/Offers/Boxes/Box 1/BuyBtn";
    game.tap(box);
    game.run(0.2f);
    game.tap(box);
    EXPECT_EQ(LocalDB::diamond, 495);
    game.run(0.5f);
    EventSystem::current()->showFocus(game.find(box));
    game.press(Key::Enter);
    game.press(Key::Enter);
    EXPECT_EQ(LocalDB::diamond, 490);
    game.run(0.5f);
    game.press(Key::Enter);
    game.hold(Key::Enter); // while a picture takes long
    // One frame of 0.8 s is longer than the half second after which the button sells again. The
    // Enter that went down before it must still not count as a new purchase.
    game.frame(0.8f);
    game.release(Key::Enter);
    EXPECT_EQ(LocalDB::diamond, 485);
    game.tap("Shop/Frame/Tabs/VIP"); // only the button rests
    game.frame();
    // The tap comes right after a purchase of a box, so this button must not share that one's
    // rest. The 485 diamonds would pay for two levels; that vipLv stays 0 shows that the second
    // tap did nothing.
    for (int click = 0; click < 2; ++click) game.tap("Shop/Frame/Body/Vip/Btn/VipBuy");
    EXPECT_EQ(LocalDB::vipLv, 0);
}

TEST_F(ShopWindows, EnterInAndAfterAClipCostsNothing) {
    LocalDB::updateDiamond(100);
    VornSdk::use(R"({"rewardVideos": true, "rewardVideoLength": 3, "rewardVideoPause": 600})");
    // Gives the service time to have a video ready before the shop is opened.
    game.run(1.5f);
    open("Shop");
    EventSystem::current()->showFocus(game.find("Shop/Frame/Body/Offers/Boxes/Box Free 1/BuyBtn"));
    // Twenty presses, 0.3 s apart, cover 6 s, twice the length of the clip, so Enter falls before,
    // during and after it. One reward of 1000 gold and untouched diamonds show that no press
    // reached a box that costs something.
    for (int press = 0; press < 20 && game.isShown("Shop/Frame"); ++press) {
        game.press(Key::Enter);
        game.run(0.3f);
    }
    EXPECT_EQ(LocalDB::gold, 1000);
    EXPECT_EQ(LocalDB::diamond, 100);

    // One pause holds for the offers of both windows. It lasts 600 s and some seconds have gone
    // by, so the text must start with nine minutes. The text is only read if it is shown, because
    // textOf needs an existing object.
    for (const auto& [window, button] : {std::pair{"Shop", "Shop/Frame/Body/Offers/Boxes/Box Free 2/BuyBtn"},
                                         {"Setting", "Setting/Frame/Body/More/Videos/Btn_Video_Gold"}}) {
        open(window);
        const std::string wait = std::string(button) + "/NoVideo/Text";
        EXPECT_TRUE(game.isShown(wait) && textOf(wait).starts_with("Next video in 09:")) << window;
        EXPECT_FALSE(usable(button)) << window;
    }
}

TEST(RewardClips, OnlyTheOneThatPaidIsFollowedByAPauseWhichOutlastsTheGameButNotAWrongClock) {
    const std::string store = newStore();
    // Each phase runs in a process of its own and shares nothing but the store with the others, so
    // a pause can only come from what was saved. The clock is set before Init, which thus starts
    // at the phase's own time. The phases build on each other and must keep their order.
    auto startAt = [&](double later, const std::function<void(GameRun&)>& phase) {
        inNewProcess([&] {
            GameRun game({.store = store, .scene = ""});
            WallClock::set(1772618400 + later);
            VornSdk::Init();
            phase(game);
        });
    };
    // The game ends while the clip is still running. Nothing was paid, so the next phase must find
    // a video ready.
    startAt(0, [](GameRun& game) {
        VornSdk::ShowRewardAd(100);
        game.run(2);
        EXPECT_FALSE(VornSdk::HasRewardAd()) << "beside the one that runs";
    });
    startAt(10, [](GameRun& game) {
        ASSERT_TRUE(VornSdk::HasRewardAd()) << "that one ended with the game";
        VornSdk::ShowRewardAd(100);
        game.run(2);
        game.press(Key::Escape);
        game.run(0.1f);
        ASSERT_TRUE(VornSdk::HasRewardAd()) << "that one was closed";
        VornSdk::ShowRewardAd(100);
        // Seven seconds are enough for this clip to end and pay, unlike the two that were cut
        // short; only now does the pause begin.
        game.run(7);
        EXPECT_NEAR(VornSdk::NextRewardAd(), 600, 2);
        // Setting the clock differs from time going by. The clock ends up only 300 s later than
        // when the pause began, so a pause measured by it alone would have 300 s left, though 600
        // s have passed.
        WallClock::set(WallClock::now() - 300); // somebody sets it right
        WallClock::advance(600);
        VornSdk::ShowRewardAd(100);
        game.run(2);
        game.press(Key::Escape);
        game.run(0.1f);
        EXPECT_TRUE(VornSdk::HasRewardAd()) << "closed, too, and the pause was over";
    });
    // The paid clip ended about 19 s after the first start, so the pause ends near 619, and at 40
    // some 580 s are left. The clip that was closed afterwards must not have begun a new pause.
    startAt(40, [](GameRun&) { EXPECT_NEAR(VornSdk::NextRewardAd(), 580, 5); });
    startAt(621, [](GameRun&) { EXPECT_TRUE(VornSdk::HasRewardAd()); });
    // With the clock a day behind, the saved end would be more than a day away. Such a wait is
    // longer than any pause, so a video must be ready.
    startAt(-86400, [](GameRun&) { EXPECT_TRUE(VornSdk::HasRewardAd()); });
}

TEST_F(ShopWindows, AVideoPaysAndThenTheOfferRests) {
    VornSdk::use(R"({"rewardVideos": true})");
    game.run(1.5f);
    open("Shop");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("Shop/Frame/Body/Offers/Boxes/Box Free 1/BuyBtn");
    game.run(2);
    EXPECT_EQ(LocalDB::gold, 1000);
    // Each free box rests by itself: the second one can still be used after the first has paid.
    EXPECT_FALSE(usable("Shop/Frame/Body/Offers/Boxes/Box Free 1/BuyBtn"));
    EXPECT_TRUE(usable("Shop/Frame/Body/Offers/Boxes/Box Free 2/BuyBtn"));

    open("FreeCoin");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    const std::string gold = "FreeCoin/Frame/Body/WatchGold_ADSCard/WatchGold_ADS";
    // The gold offer of this window already counts down, though only the shop's box was used: the
    // two share their pause.
    EXPECT_TRUE(game.isShown(gold + "/Time"));
    // Texts of the form hh:mm:ss with fixed width sort like the times they tell, so a plain
    // comparison shows that more than 1:50 is left.
    EXPECT_GT(textOf(gold + "/Time"), "00:01:50");
    game.tap("FreeCoin/Frame/Body/WatchDiaCard/WatchDia");
    game.run(2);
    EXPECT_EQ(LocalDB::diamond, 2);
    EXPECT_FALSE(usable("FreeCoin/Frame/Body/WatchDiaCard/WatchDia"));
}

TEST_F(ShopWindows, SettingsAreChangedByKeysAndKept) {
    // Taken before the window opens, so that a toggle which reports a change while it is merely
    // being set up is noticed.
    const int changes = LocalDB::getChangeControlModeCount();
    const auto mode = LocalDB::controlMode;
    open("Setting");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    EXPECT_EQ(LocalDB::getChangeControlModeCount(), changes) << "opening changes nothing";
    EXPECT_EQ(LocalDB::controlMode, mode);
    EXPECT_TRUE(game.find("Setting/Frame/Body/More/Language/English")->get<Toggle>()->isOn());
    EXPECT_FALSE(game.isShown("Setting/Frame/Body/More/Language/German")) << "the game has no German texts";

    // Walks up or down to the row, then at most one step sideways, so the wanted choice must be
    // next to the one where the focus arrives. A row is the focus's grandparent: in
    // Blur/Choice/Off the parent of Off is Choice, and the row is Blur.
    auto choose = [&](Key upOrDown, const char* row, Key side, const char* name) {
        const auto rowOfFocus = [] { return EventSystem::current()->focus()->parent()->parent()->name; };
        for (int i = 0; i < 8 && rowOfFocus() != row; ++i) game.press(upOrDown);
        if (EventSystem::current()->focus()->name != name) game.press(side);
        EXPECT_EQ(EventSystem::current()->focus()->name, name);
        game.press(Key::Enter);
    };
    for (int i = 0; i < 10; ++i) game.press(Key::Left); // the focus starts on the music
    // The choices are numbered from 1 but camMode from 0, so "2" is kept as 1.
    choose(Key::Up, "Camera", Key::Right, "2");
    choose(Key::Up, "Control", Key::Right, "AutoDrive");
    choose(Key::Down, "Quality", Key::Left, "Medium");
    EXPECT_FALSE(LocalDB::blurState);
    EXPECT_TRUE(game.find("Setting/Frame/Body/Settings/Blur/Choice/Off")->get<Toggle>()->isOn());
    choose(Key::Down, "Blur", Key::Right, "On");
    game.press(Key::Escape);
    game.run(0.3f);
    EXPECT_FALSE(game.isShown("Setting/Frame"));
    // The results are read after the window has closed, so they show what was kept. The control
    // mode was chosen once and counts as one change.
    EXPECT_FALSE(LocalDB::musicOn);
    EXPECT_EQ(LocalDB::controlMode, LocalDB::ControlMode::AutoDrive);
    EXPECT_EQ(LocalDB::getChangeControlModeCount(), changes + 1);
    EXPECT_FALSE(LocalDB::isHighQuality());
    EXPECT_EQ(LocalDB::camMode, 1);
    EXPECT_TRUE(LocalDB::blurState);
}

TEST_F(ShopWindows, FullScreenIsKeptByWhicheverWayItWasChosen) {
    // SDL reads this when its video starts, so it must be set before the first Window is made; no
    // real screen is needed then.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    std::unique_ptr<Window> window;
    const auto startAgain = [&] {
        // The old window goes before the new one is made, as when the game is started again. Only
        // the stored choice can carry over.
        window = nullptr;
        Window::Options options{.grows = true}, picture{.grows = true, .hidden = true};
        keepFullScreen(options);
        keepFullScreen(picture);
        EXPECT_FALSE(picture.fullScreen) << "it has the size that was asked for";
        window = std::make_unique<Window>(options);
    };
    startAgain();
    EXPECT_FALSE(window->isFullScreen());
    open("Setting");
    const std::string toggle = "Setting/Frame/Body/More/FullScreen/Switch";
    // The order tries each way in both directions: key to full screen, tap back, tap to full
    // screen, key back. After each change the toggle must agree with the window, and so must a new
    // start.
    for (const bool byKey : {true, false, false, true}) {
        const bool before = window->isFullScreen();
        if (byKey) {
            // The key goes through SDL's own queue and takeEvents, the way a real one arrives.
            SDL_Event event{.type = SDL_KEYDOWN};
            event.key.keysym = {SDL_SCANCODE_F11, SDLK_F11, 0, 0};
            SDL_PushEvent(&event);
            window->takeEvents();
        } else
            game.tap(toggle);
        game.frame();
        EXPECT_NE(window->isFullScreen(), before);
        EXPECT_NE(game.find(toggle)->get<Toggle>()->isOn(), before);
        startAgain();
        EXPECT_NE(window->isFullScreen(), before);
    }
}

// Notes the type of each message while it lives. It must be removed in the destructor, or the
// facade would be left with a pointer to a dead object.
struct Heard : MsgMediator {
    std::vector<MsgType> messages;
    Heard() { MsgFacade::registorMediator(this); }
    ~Heard() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType message, const MsgBody&, const Action&, const Action&) override { messages.push_back(message); }
};

TEST_F(ShopWindows, TheRacesShopSendsThePlayerBack) {
    SceneObject* object = clone(Resources::loadTemplate("UIPrefab/InnerShop"), game.find("PopupCanvas"));
    auto& shop = *object->get<InnerShop>();
    LocalDB::updateDiamond(50);
    const Heard heard;
    auto timesSent = [&] { return std::ranges::count(heard.messages, MsgType::ShowUpgradeCar); };
    // The last argument is the message that is sent when the shop closes; the player's way back
    // hangs on it.
    shop.show({}, {}, MsgType::ShowUpgradeCar);
    game.frame();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("InnerShop/Frame/Body/Box 5/BuyBtn");
    EXPECT_EQ(LocalDB::gold, 25000);
    game.tap("InnerShop/Frame/BtnClose");
    EXPECT_FALSE(shop.isShow);
    EXPECT_EQ(timesSent(), 1);
    // Shown without such a message, the shop must not send the one from last time: the count stays
    // at 1.
    shop.show({}, {}, {});
    shop.hide({});
    EXPECT_EQ(timesSent(), 1);
}

} // namespace
