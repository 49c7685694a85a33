// The windows of the season, in the garage.

#include <gtest/gtest.h>

#include "Season.h"
#include "core/AudioPlayer.h"
#include "engine/ui/Ui.h"
#include "events/duels/EventRatingLevelUp.h"
#include "events/season/BattlePassItem.h"
#include "events/season/UIBattlePass.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

// Starts in the real garage scene, where the configs already exist and SmallSeason takes them
// over. The scene runs before the window manager is asked for anything, and the season is chosen
// before the first window is shown.
struct SeasonWindows : testing::Test, SmallSeason {
    SeasonWindows() : SmallSeason({.scene = "Garage"}) {
        game.run(2);
        choose("2026-3-10");
        windows().ShowUI(UIScreen::Garage);
        LocalDB::updateEventGuideState(false);
        LocalDB::updateBattlePassGuideState(false);
    }
    static UIManager& windows() { return *UIManager::Instance(); }
    // Opens the pass as a player would and gives it time to settle. The window outlives being
    // closed, so the pointer stays usable after another screen is shown.
    UIBattlePass* open() {
        windows().ShowUI(UIScreen::EventBattlePass);
        game.run(2.5f);
        return game.find("EventBattlePass")->get<UIBattlePass>();
    }
};

TEST_F(SeasonWindows, ShowEveryStepAndPayOnce) {
    // The second step gets a chest and the third a car part on the advanced track, so the row has
    // more than gold to draw.
    stepAt(0, 1).advancedReward = {.chestType = XGameConfigs::ChestType::D_Chest};
    stepAt(1, 0).advancedReward = {.newGoodsType = Goods::NewGoodsType::WholeMod, .goods_Value_Int = 2, .goods_Value_Str = "M3"};
    reach(10);
    UIBattlePass* pass = open();
    // The items run on through the leagues: two of Branze, two of Silver and the champion's. Item
    // 2 is therefore Silver's first step, at 20 points.
    ASSERT_EQ(pass->battlePassItems.size(), 5u);
    EXPECT_FALSE(pass->battlePassItems[4]->object()->isActive()) << "the champion stands apart";
    EXPECT_EQ(pass->championItem->LowLevel.score, 60);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});

    auto part = [&](int item, const char* path) {
        return pass->battlePassItems[static_cast<std::size_t>(item)]->object()->child(path);
    };
    // With 10 points the first two steps are reached. The second is where the player stands, and
    // the third is still closed.
    EXPECT_TRUE(part(0, "Free/ReceiveBtn")->isActive());
    EXPECT_TRUE(part(1, "Passed")->isActive());
    EXPECT_FALSE(part(0, "Vip/VipReceiveBtn")->isActive()) << "there is nothing";
    EXPECT_FALSE(part(2, "Free/ReceiveBtn")->isActive()) << "not reached";
    EXPECT_FALSE(part(2, "Free/Kit")->isActive());
    EXPECT_TRUE(part(2, "Vip/Kit")->isActive()) << "its picture is the car";

    // A reward that is still to come is told of; Escape closes that first.
    part(2, "Free")->get<Button>()->press();
    EXPECT_TRUE(part(2, "Free/Good")->isActive());
    game.press(Key::Escape);
    EXPECT_FALSE(part(2, "Free/Good")->isActive());
    EXPECT_EQ(windows().GetTopUIName(), "EventBattlePass");

    const int gold = LocalDB::gold;
    EXPECT_FALSE(part(0, "Free")->get<Button>()->focusable) << "the keys find what claims, not the card below it";
    Button* claim = part(0, "Free/ReceiveBtn")->get<Button>();
    // Called twice with no frame between, as by a fast double press, before the window could hide
    // the button. Only 5 gold may arrive.
    claim->onClick.call(claim->object(), claim->object());
    claim->onClick.call(claim->object(), claim->object());
    EXPECT_EQ(LocalDB::gold, gold + 5);
    EXPECT_EQ(windows().GetTopUIName(), "GetNewGoods");
    EXPECT_TRUE(part(0, "Free/Received")->isActive());
    // With the claim button gone the card below it can take the focus again.
    EXPECT_TRUE(part(0, "Free")->get<Button>()->focusable);
    // The claim put one or more windows on top. Each is sent back in turn until the pass is on top
    // again, with time for it to close.
    while (windows().GetTopUIName() != "EventBattlePass") {
        windows().GetUI(windows().GetTopUIName())->onBack();
        game.run(0.5f);
    }
    game.press(Key::Escape);
    game.run(0.5f);
    EXPECT_EQ(windows().GetTopUIName(), "Garage");
    // The second step, at 10 points, was reached but not claimed.
    EXPECT_TRUE(XGlobal::hasCanReceiveBattlePassReward) << "one waits";
}

// The first step pays on both tracks, so Enter has to find two claims without the mouse and get
// through the windows that come between them.
TEST_F(SeasonWindows, EnterAloneClaimsEverything) {
    stepAt(0, 0).advancedReward = stepAt(0, 0).baseReward;
    reach(10);
    open();
    // Twenty presses are the limit, so a focus that gets stuck fails the test instead of hanging
    // it. The loop watches the free track only; the advanced one is checked afterwards.
    for (int i = 0; i < 20 && LocalDB::hasBattlePassReward(League::Branze, 5, false); ++i) {
        game.press(Key::Enter);
        game.run(0.7f);
    }
    EXPECT_FALSE(LocalDB::hasBattlePassReward(League::Branze, 5, false));
    EXPECT_FALSE(LocalDB::hasBattlePassReward(League::Branze, 5, true));
}

// The bar is measured against the cells themselves, not fixed numbers. At 5 points it ends at the
// middle of the first cell, at 35 at the middle of the fourth.
TEST_F(SeasonWindows, TheBarEndsWhereThePlayerStands) {
    const UIBattlePass* pass = open();
    const float cell = pass->battlePassItems[0]->object()->get<RectTransform>()->width();
    auto centre = [&](std::size_t item) {
        return pass->battlePassItems[item]->object()->get<RectTransform>()->anchoredPosition().x;
    };
    EXPECT_NEAR(pass->getPlayerBarWidth(5), centre(0), 0.5f);
    EXPECT_NEAR(pass->getPlayerBarWidth(35), centre(3), 0.5f);
    EXPECT_NEAR(pass->getPlayerBarWidth(60), centre(3) + cell / 2 - 10, 0.5f) << "the champion has no cell in the row";
    // Between two steps the bar goes on past the last one reached: 7 points lie between 5 and 10.
    EXPECT_GT(pass->getPlayerBarWidth(7), centre(0));
    // Closed before it has grown, the bar is right the next time.
    reach(7);
    windows().ShowUI(UIScreen::Garage);
    game.run(0.5f);
    windows().ShowUI(UIScreen::EventBattlePass);
    // Too short for the bar to finish growing. Closing must leave it at its full width for 7
    // points, not at the width it had just then.
    game.run(0.4f);
    windows().ShowUI(UIScreen::Garage);
    EXPECT_NEAR(pass->processBar->width(), pass->getPlayerBarWidth(7), 0.5f);
}

TEST_F(SeasonWindows, TheRowShowsThePlayerFromTheStart) {
    auto& league = configs->battlePassEvent->eventLevels[1];
    // Twenty more steps make Silver long, so the row can't show all of them at once and has to
    // scroll to the player.
    for (int score = 36; score < 56; ++score) league.lowLevels.push_back(step(score));
    // The scores cover the start, the middle and the end of the row, then the champion's step and
    // points beyond it.
    for (const int score : {0, 22, 45, 55, 60, 100}) {
        SCOPED_TRACE(score);
        reach(score);
        const UIBattlePass* pass = open();
        // The content moves inside its parent, so the parent's rectangle is the visible part. The
        // avatar must lie within it from left to right.
        const Rect view = pass->battlePassItemContent->parentRect()->screenRect(), me = pass->myselfAvatarRectTrans->screenRect();
        EXPECT_TRUE(pass->myselfAvatarRectTrans->object()->isActive());
        EXPECT_GE(me.x, view.x);
        EXPECT_LE(me.x + me.width, view.x + view.width);
        // Closed each time, so the next score is met by a fresh opening.
        windows().ShowUI(UIScreen::Garage);
        game.run(0.5f);
    }
}

TEST_F(SeasonWindows, TellOfNewLevels) {
    reach(20);
    windows().ShowUI(UIPopup::BattlePassLevelUp);
    EXPECT_TRUE(AudioPlayer::Instance()->isSoundPlaying("DivisionUp"));
    game.run(1);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // Twenty points reach the third step, the first of Silver, which is why the league's name is
    // shown as well.
    EXPECT_EQ(game.find("BattlePassLevelUp/Badge/Num")->get<Text>()->text, "03");
    EXPECT_TRUE(game.isShown("BattlePassLevelUp/League/Text")) << "a new league";
    game.tap("BattlePassLevelUp/Btn-ReceiveRewards");
    game.run(2.5f);
    EXPECT_EQ(windows().GetTopUIName(), "EventBattlePass");

    // Tells of a rise from 15 to 20 points. It first shows the old level, 15 - 10 = 5 of the 10
    // points between 10 and 20, then the new one, 0 of the 15 up to 35.
    windows().ShowUI(UIType::Popup, "EventRatingLevelUp", EventRatingLevelUp::LevelUpInfo{15, 20});
    game.run(1);
    auto text = [&](const char* path) { return game.find("EventRatingLevelUp/Frame/Body")->get<Text>(path)->text; };
    EXPECT_EQ(text("Points"), "5/10");
    EXPECT_EQ(text("Badge/Num"), "2");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.run(1.5f);
    EXPECT_EQ(text("Points"), "0/15");
    EXPECT_EQ(text("Badge/Num"), "3");
    game.tap("EventRatingLevelUp/Frame/Body/Continue");
    game.run(0.5f);
    EXPECT_FALSE(game.isShown("EventRatingLevelUp"));
}

TEST_F(SeasonWindows, APartThatWasWonIsSeenOnTheCar) {
    open();
    // The wheel is given directly, without a claim, to reach the window that offers the preview.
    XGlobal::giveGoods({Goods::GoodSource::BattlePass, {{.newGoodsType = Goods::NewGoodsType::Wheel, .goods_Value_Int = 2}}, {}});
    game.run(1);
    game.tap("GetNewGoods/Normal/Buttons/PreviewNor");
    game.run(1);
    EXPECT_EQ(windows().GetTopUIName(), "ModShop");
    EXPECT_FALSE(game.isShown("EventBattlePass")) << "it would hide the car";
    EXPECT_TRUE(game.isShown("TopBar/Bar/Right/BG-Money")) << "what can be spent here";
    // Leaving the preview leads back to the pass it came from, not to the garage.
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(windows().GetTopUIName(), "EventBattlePass");
    EXPECT_TRUE(game.isShown("EventBattlePass"));
    EXPECT_FALSE(game.isShown("TopBar/Bar/Right/BG-Money"));
}

TEST_F(SeasonWindows, AreOpenedFromTheGarage) {
    reach(7);
    // The garage button shows the stored flag, which has to be brought up to date after the points
    // are set.
    XGlobal::updateHasCanReceiveBattlePassRewardState();
    // The garage is left and entered again so that it draws its button with the new points.
    windows().ShowUI(UIScreen::SelectMatch);
    game.run(0.5f);
    windows().ShowUI(UIScreen::Garage);
    game.run(1);
    const std::string button = "Garage/Car/Offers/BtnSubscription";
    ASSERT_TRUE(game.isShown(button));
    // At 7 points the player is 7 - 5 = 2 into the 5 points between the first two steps.
    EXPECT_EQ(game.find(button)->get<Text>("Bar/PointNum")->text, "02/05");
    EXPECT_TRUE(game.isShown(button + "/CanReceiveBtn"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap(button);
    game.run(1);
    EXPECT_EQ(windows().GetTopUIName(), "EventBattlePass");
    windows().ShowUI(UITip::EventClose);
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("EventClose/Frame/BtnClose");
    EXPECT_FALSE(game.isShown("EventClose"));
}

} // namespace
