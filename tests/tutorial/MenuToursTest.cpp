// The tours through garage and menus, as a player meets them.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/XGlobal.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "garage/career/RecommendCarTip.h"
#include "online/ParsePlayer.h"
#include "testkit/Garage.h"
#include "tutorial/UI_TutorLayer.h"
#include "tutorial/UI_TutorManager.h"
#include "tutorial/UI_TutorSteps.h"
#include "ui/HighlightMasks.h"
#include "ui/UIManager.h"

using Pim::UI_TutorData;
using Pim::UI_TutorManager;

namespace {

bool tutoring() { return UI_TutorManager::GetInstance()->IsTutoring(); }
// Runs the game until no tour is active and gives up after 12. A tour that hangs is thus reported
// here and does not block the tests.
void waitForTourEnd(GameRun& game) {
    game.runUntil([] { return !tutoring(); }, 12, "the tour's end");
}
// The index counts from 0, so step 1 is the second entry of the tour. The comparison is >= because
// a step that goes on by itself may have moved the tour past the wanted one between two looks. The
// 0.8 afterwards gives the step time to show itself before the test presses anything.
void waitForStep(GameRun& game, int step) {
    game.runUntil([=] { return UI_TutorManager::GetInstance()->GetCurrentRunningDataIndex() >= step; }, 8, "the next step");
    game.run(0.8f);
}

// Enter is all that a tour asks for.
void pressThrough(GameRun& game) {
    // Twelve presses are the limit, so a tour that Enter cannot move on leaves the loop and fails
    // at the check below.
    for (int i = 0; i < 12 && tutoring(); ++i) {
        game.press(Key::Enter);
        game.run(1.2f);
    }
    EXPECT_FALSE(tutoring());
    // A tour can also end because a step gave up on a missing control. This log line tells that
    // apart from an end reached by pressing.
    EXPECT_FALSE(game.logged("waits for something that is not there"));
    EXPECT_FALSE(game.isShown("TutorLayer"));
}

// "Too slow for this race": with another car, or -1 for an upgrade.
void adviseFaster(int otherCar) {
    RecommendCarTip::RecommendCarTipData advice;
    advice.type = RecommendCarTip::RecommendCarType::PerformanceLow;
    advice.recomendCar = otherCar;
    UIManager::Instance()->ShowUI(UITip::RecommendCarTip, advice);
}

} // namespace

TEST(MenuTours, TheFirstCarIsBoughtWithOnlyTheButtonThatIsLit) {
    GameRun game({.newcomer = true});
    // The two instances come first because && stops at the first that is missing; the tour is
    // asked about only when both exist. Nothing here starts the tour, it has to begin by itself
    // for a newcomer.
    game.runUntil([] { return XGlobal::instance && UIManager::Instance() && tutoring(); }, 30, "the tour");
    waitForStep(game, 1);
    game.press(Key::Escape);
    EXPECT_EQ(UIManager::Instance()->GetTopUIType(), UIType::Screen) << "the back key rests";
    // The arrow button lies outside the lit one. The first object hit at its centre must be the
    // mask, so that a tap there does not reach the button and change the car.
    const Vec2 elsewhere = game.find("Garage/Car/Btn-ArrowR")->get<RectTransform>()->screenRect().center();
    EXPECT_EQ(EventSystem::current()->hits(elsewhere).front().object->name, "Mask");
    const char* buy = "Garage/Car/Locked/Btn-BuyGold";
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    Screen::setSize(1024, 768); // the window changes its shape
    game.run(0.1f);
    // Both rectangles are read after the resize and a short run, so they show whether the pointer
    // followed the button to its new place. Only x is compared, within 1.
    const Rect arrow = game.find("TutorCanvas/Pointer")->get<RectTransform>()->screenRect();
    const Rect button = game.find(buy)->get<RectTransform>()->screenRect();
    EXPECT_NEAR(arrow.center().x, button.center().x, 1);
    EXPECT_TRUE(game.tap(buy));
    waitForTourEnd(game);
    EXPECT_EQ(LocalDB::getTotalUnlockedCarCount(), 1);
    EXPECT_FALSE(game.isShown("TutorLayer"));
}

TEST(MenuTours, RepairAndPaintShopByEnterAlone) {
    GameRun game;
    waitForGarage(game);
    XGlobal::lastLv = 3;
    LocalDB::updateDynamicMaintainGuideState(true);
    // The level and the flag are set while the garage is already open, so it is made to gain focus
    // again to look at them. The tour must be running as soon as the call returns; no frame passes
    // in between.
    UIManager::Instance()->GetUI("Garage")->GainFocus();
    ASSERT_TRUE(tutoring());
    pressThrough(game);
    EXPECT_LT(LocalDB::getCarReducedMaintainNum(XGlobal::getCurCarName()), 100);
    EXPECT_EQ(LocalDB::gold, 0) << "it cost nothing";
    EXPECT_EQ(EventSystem::current()->focus()->name, "BtnBack") << "the way on, asked for while the interface rested";
    // The first tour leaves its windows open. They are closed and given half a second to go, so
    // that the second tour begins without them.
    UIManager::Instance()->ClearUIStack(UIType::Popup);
    game.run(0.5f);

    // This tour is started by name and not by a saved flag; the message that tells the listeners
    // about the guide follows once it runs.
    UI_TutorManager::GetInstance()->RunTutorWithName("Mod");
    MsgFacade::sendMsg(MsgType::OnGuideTriggered, XGlobal::UIGuideType::Mod);
    pressThrough(game);
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "ModShop");
}

TEST(MenuTours, TheFirstUpgradeIsFreeAndOnlyTaughtWhereItHelps) {
    GameRun game;
    waitForGarage(game);
    LocalDB::updateUpgradeGuideState(true);
    // The flag is up, but the tip names car 1, so no tour may start. The flag is not raised again
    // before the second tip, so that tour also proves that this tip did not use it up.
    adviseFaster(1);
    EXPECT_FALSE(tutoring()) << "the tip offers another car, no upgrade";
    UIManager::Instance()->ClearUIStack(UIType::Tip);
    game.run(0.5f);
    adviseFaster(-1);
    ASSERT_TRUE(tutoring());
    // The flag falls when the tour starts, not when it ends: no step has been taken yet.
    EXPECT_FALSE(LocalDB::upgradeGuideState) << "the garage's button is open from now on";
    const int before = LocalDB::getCarTopSpeedLevel(XGlobal::getCurCarName());
    waitForStep(game, 1);
    game.press(Key::Enter);
    waitForStep(game, 3);
    // A reference to the label and not a copy of its text, so the check after the tour reads what
    // the label shows by then. The window is looked up at step 3, after Enter has led to it.
    const Text& price = *game.find("PopupCanvas/Upgrade")->descendant("UpgradeBtn")->get<Text>("Price/Num");
    EXPECT_EQ(price.text, "Free");
    pressThrough(game);
    EXPECT_NE(price.text, "Free") << "the second one is not";
    EXPECT_EQ(LocalDB::getCarTopSpeedLevel(XGlobal::getCurCarName()), before + 1);
    EXPECT_EQ(LocalDB::gold, 0);
    // With an empty purse the next check would prove nothing, since nothing could be bought. The
    // purse is noted after the gift, and any purchase would make it smaller.
    LocalDB::updateGold(5000, true);
    const float purse = LocalDB::gold;
    for (int i = 0; i < 6; ++i, game.run(1.2f)) game.press(Key::Enter); // whoever goes on pressing it buys nothing
    EXPECT_EQ(LocalDB::gold, purse);
}

// The same tour as above, but the step to the upgrade window is a tap and not Enter. The focus
// must still end up somewhere other than the upgrade button.
TEST(MenuTours, EnterGoesOnAfterAnUpgradeThatAClickHadLedTo) {
    GameRun game;
    waitForGarage(game);
    LocalDB::updateUpgradeGuideState(true);
    adviseFaster(-1);
    waitForStep(game, 1);
    EXPECT_TRUE(game.tap("RecommendCarTip/Tip/Frame/BtnUpgrade"));
    waitForStep(game, 3);
    pressThrough(game);
    LocalDB::updateGold(5000, true);
    const float purse = LocalDB::gold;
    for (int i = 0; i < 2; ++i, game.run(1.2f)) game.press(Key::Enter);
    EXPECT_EQ(LocalDB::gold, purse);
    EXPECT_NE(EventSystem::current()->focus()->name, "UpgradeBtn") << "Enter would do nothing there";
}

TEST(MenuTours, TasksAndLicenceOnce) {
    GameRun game;
    waitForGarage(game);
    for (const char* window : {"Mission", "DriverInfo"}) {
        // Both flags are raised for either window, before its first showing only. The second
        // showing must start no tour, so the first one has to have used up what it needed.
        LocalDB::updateMissionGuideState(true);
        LocalDB::updateDrivingLicenseGuideState(true);
        UIManager::Instance()->ShowUI(UIType::Popup, window);
        EXPECT_TRUE(tutoring()) << window;
        pressThrough(game);
        UIManager::Instance()->HideUI(UIType::Popup, window);
        game.run(0.5f);
        UIManager::Instance()->ShowUI(UIType::Popup, window);
        EXPECT_FALSE(tutoring()) << window;
        UIManager::Instance()->HideUI(UIType::Popup, window);
        game.run(0.5f);
    }
}

TEST(MenuTours, EventsFromTheGarageToTheSeason) {
    GameRun game;
    waitForGarage(game);
    // The event windows need a player and a finished sync; both are set by hand before the garage
    // looks at the flag.
    XGlobal::myselfPlayer = XGlobal::getDummyPlayer(DummyPlayerType::Middle, "");
    LocalDB::eventSyncSuccess = true;
    LocalDB::updateSubLevelStar(1, 3, 1, false); // the game was closed behind the race that opens the events
    LocalDB::updateEventGuideState(true);
    UIManager* windows = UIManager::Instance();
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    windows->GetUI("Garage")->GainFocus();
    ASSERT_TRUE(tutoring());
    EXPECT_FALSE(LocalDB::eventGuideState);
    pressThrough(game);
    EXPECT_EQ(windows->GetTopUIName(), "EventBattle");
    // Pairs of a tour and the window it must end in. That window is hidden after the checks, so
    // that the second tour does not start on top of the first one's.
    for (const auto& [tour, window] :
         {std::pair{"EventLeaderboard", "EventRank"}, std::pair{"EventBattlePass", "EventBattlePass"}}) {
        game.run(12); // an opponent is found
        UI_TutorManager::GetInstance()->RunTutorWithName(tour);
        ASSERT_TRUE(tutoring()) << tour;
        pressThrough(game);
        EXPECT_EQ(windows->GetTopUIName(), window);
        windows->HideUI(UIType::Screen, window);
    }
}

TEST(MenuTours, NothingMissingLocksTheInterface) {
    GameRun game;
    waitForGarage(game);
    auto* runner = UI_TutorManager::GetInstance();
    // A name can be added once; the second attempt is refused and returns false. The tour has no
    // steps yet, and running it only logs that its content is empty.
    ASSERT_TRUE(runner->UI_TutorData_->AddTutorAtomData("Lost", ""));
    EXPECT_FALSE(runner->UI_TutorData_->AddTutorAtomData("Lost", ""));
    runner->RunTutorWithName("Lost");
    EXPECT_TRUE(game.logged("当前教学内容为空"));
    // A reference to the stored list, so the steps pushed here belong to the tour that is run by
    // name further down.
    auto& steps = runner->UI_TutorData_->GetTutorAtomData("Lost")->dataList_;
    steps.push_back(Pim::UI_TutorStart::Create());
    auto touch = std::make_unique<Pim::UI_TutorTouchUIObjet>();
    // A path that leads to no object. The step cannot be fulfilled by a tap, and the tour still
    // has to come to its end.
    touch->ControlName_ = "ScreenCanvas/Nowhere";
    steps.push_back(std::move(touch));
    steps.push_back(UI_TutorAnimation::Create()); // there is no presenter
    steps.push_back(UI_TutorPanelView::Create());
    runner->RunTutorWithName("Lost");
    // Called while "Lost" is still running, so it is refused with a log line and the running tour
    // goes on.
    runner->RunTutorWithName("Mod");
    EXPECT_TRUE(game.logged("当前教学未结束")) << "one at a time";
    waitForTourEnd(game);
    EXPECT_FALSE(game.isShown("TutorLayer")) << "although no End step hid it";

    // Now that the other tour is over, the same name is accepted. Leaving the scene takes away
    // what its steps point at, and the tour has to end all the same.
    runner->RunTutorWithName("Mod");
    game.run(1);
    startNextRace(game); // the scene is left in the middle of it
    waitForTourEnd(game);
}

TEST(MenuTours, ATapOrTheTimeEndsATipOnce) {
    GameRun game;
    waitForGarage(game);
    auto* runner = UI_TutorManager::GetInstance();
    runner->UI_TutorData_->AddTutorAtomData("Tips", "");
    auto& steps = runner->UI_TutorData_->GetTutorAtomData("Tips")->dataList_;
    steps.push_back(Pim::UI_TutorStart::Create());
    // One tip serves as the pattern. The list owns its steps, so each of the three entries is a
    // separate clone; with the start at index 0 they have the indices 1 to 3.
    Pim::UI_TutorShowTips tip;
    tip.AutoGoNextTutorTime = 1.5f;
    tip.TouchGoNextTutorDelayTime = 0.5f;
    for (int i = 0; i < 3; ++i) steps.push_back(tip.Clone());
    runner->RunTutorWithName("Tips");
    game.runUntil([&] { return runner->GetCurrentRunningDataIndex() == 1; }, 1);
    game.press(Key::Enter);
    EXPECT_EQ(runner->GetCurrentRunningDataIndex(), 1) << "taps count after half a second";
    game.run(0.6f);
    game.press(Key::Enter);
    EXPECT_EQ(runner->GetCurrentRunningDataIndex(), 2);
    // Counted from the first tip, the press came at about 0.6 and the second tip's own time ends
    // at about 2.1. Now it is about 1.8: past the first tip's 1.5, so a timer left over from it
    // would have moved the tour to 3 already. After 0.5 more the second tip ends by itself.
    game.run(1.2f); // the first tip's time would be over
    EXPECT_EQ(runner->GetCurrentRunningDataIndex(), 2);
    game.run(0.5f);
    EXPECT_EQ(runner->GetCurrentRunningDataIndex(), 3);
    waitForTourEnd(game);
}

TEST(MenuTours, AuthorsKeepNamesApart) {
    GameRun game({.scene = ""});
    UI_TutorData data;
    data.AddTutorAtomData("A", "first");
    data.GetTutorAtomData("A")->dataList_.push_back(Pim::UI_TutorDelayTime::Create());
    data.CloneAndAddTutorAtomDataByName("A", "B", "copy");
    // The copy is changed and the original must keep its default of 0.5, so cloning has to copy
    // the steps themselves and not share them. The cast holds because the step was created as this
    // type.
    static_cast<Pim::UI_TutorDelayTime&>(*data.GetTutorAtomData("B")->GetDataByIndex(0)).DelayTime_ = 9;
    EXPECT_EQ(static_cast<Pim::UI_TutorDelayTime&>(*data.GetTutorAtomData("A")->GetDataByIndex(0)).DelayTime_, 0.5f);
    data.RenameTutorAtomData("A", "B", ""); // taken
    EXPECT_TRUE(data.IsDataNameExist("A"));
    data.RenameTutorAtomData("A", "C", "");
    // Renaming keeps the entry at its place in the list. The refused attempt before it left "A" as
    // it was.
    EXPECT_EQ(data.dataList_.front()->Name, "C");
    EXPECT_TRUE(data.DeleteTutorData("B"));
    EXPECT_FALSE(data.DeleteTutorData("B"));
    EXPECT_EQ(data.dataList_.size(), 1u);
    // "C" has one step, at index 0. An index beyond the end gives null, which callers have to
    // expect.
    EXPECT_EQ(data.GetTutorAtomData("C")->GetDataByIndex(1), nullptr);
}
