// The ladder's screen, and its races from start to result.

#include <gtest/gtest.h>

#include "EventWindows.h"
#include "events/LadderRewards.h"
#include "events/hall/ActivityMatchRewardGoodIntro.h"
#include "events/hall/ActivityMatchRewardItem.h"
#include "events/hall/UIActivityMatchDlg.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"

namespace {

// Works the ladder's screen by keys, taps and direct calls. screen() dereferences the result of
// its cast, so the window must exist before it is used, and level() throws for an index beyond the
// levels shown.
struct LadderScreen : EventWindows {
    const std::string join = "ActivityMatch/Page/Join/Btn_JoinBPRree", play = "ActivityMatch/Page/Play/Button_play";
    UIActivityMatchDlg& screen() { return *dynamic_cast<UIActivityMatchDlg*>(UIManager::Instance()->GetUI("ActivityMatch")); }
    ActivityMatchRewardItem& level(std::size_t i) { return *screen().items.at(i); }

    // Enter goes to whatever has the focus, so the ladder must be open and ready to play. Waiting
    // for GameUI as well matters because endRace calls it at once.
    void startRace() {
        press(Key::Enter);
        game.runUntil([] { return RaceScene::instance && GameUI::isReady; }, 40, "the race");
    }
    // Ends the race through GameUI instead of driving it. The extra run after the result appears
    // comes before Enter, which then leads on from the result.
    void endRace() {
        GameUI::instance->gameOver();
        game.runUntil([this] { return game.isShown("GameUI/RaceOverDlg/Frame"); }, 10, "the result");
        game.run(1);
        game.press(Key::Enter);
    }
};

// With two wins in two races, the level at index 1 can be claimed and the one at index 2 cannot.
// The ladder has three levels, as the text 2/3 shows.
TEST_F(LadderScreen, PaysEachLevelOnce) {
    ladder().AddWinCount(2);
    ladder().AddTotalCount(2);
    open(UIScreen::ActivityMatch);
    game.run(1.5f);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(textOf("ActivityMatch/Page/Body/Levels/Wins/Num"), "2");
    EXPECT_EQ(textOf("ActivityMatch/Page/Body/Race/Progress/Num"), "2/3");
    const float gold = LocalDB::gold;
    // The second click must not pay again: gold rises by 200 in all, not by 400.
    for (int press = 0; press < 2; ++press) level(1).OnRewardClick();
    EXPECT_EQ(LocalDB::gold, gold + 200);
    // Refused for two different reasons: level 1 has just been paid, and index 7 lies beyond the
    // two wins.
    EXPECT_FALSE(ladder::claimReward(ladder(), 1));
    EXPECT_FALSE(ladder::claimReward(ladder(), 7));
    game.run(1);
    while (top() == "GetNewGoods") press(Key::Escape);

    // The focus is put on the reward by hand, so that it can be checked after Enter has opened the
    // description and Escape has closed it.
    SceneObject* reward = level(2).object()->getInChildren<Button>()->object();
    EventSystem::current()->showFocus(reward);
    press(Key::Enter); // not won: it tells what it is
    game.run(0.3f);
    ASSERT_TRUE(level(2).goodIntro->active);
    const Rect intro = level(2).goodIntro->panel()->screenRect();
    EXPECT_LT(intro.x + intro.width, 1216) << "narrower screens show 64 units less on each side";
    press(Key::Escape);
    EXPECT_FALSE(level(2).goodIntro->active);
    EXPECT_EQ(top(), "ActivityMatch");
    EXPECT_EQ(EventSystem::current()->focus(), reward) << "not on the race";
    EXPECT_EQ(LocalDB::gold, gold + 200);

    // The third win completes the ladder. It is added behind the screen's back, so the screen is
    // left and opened again before its buttons are checked.
    ladder().AddWinCount(1);
    open(UIScreen::Garage);
    open(UIScreen::ActivityMatch);
    EXPECT_TRUE(game.isShown("ActivityMatch/Page/Play/Complete"));
    EXPECT_FALSE(game.isShown(play));
    EXPECT_EQ(game.layoutFaults(), Faults{});
}

TEST_F(LadderScreen, ShowsTheCarThatWillRace) {
    for (const char* car : {"M3", "Golf"}) {
        SCOPED_TRACE(car);
        const int index = XGlobal::getCarIdxByName(car, -1);
        LocalDB::updateCarUnlocked(index, "", true, false);
        CarView::Instance()->updateCurCar(index, true, false, false);
        XGlobal::curDrivingLicense = decltype(XGlobal::curDrivingLicense)::S;
        open(UIScreen::ActivityMatch);
        // curSelectItemIdx is used both for the cards and for GetCarCfg, so card and car must
        // stand in the same order.
        const SceneObject* card = screen().carItems.at(static_cast<std::size_t>(screen().curSelectItemIdx))->object();
        EXPECT_EQ(screen().GetCarCfg(screen().curSelectItemIdx)->name, car);
        const Rect place = card->get<RectTransform>()->screenRect(), view = card->getInParents<ScrollRect>()->viewRect();
        // The chosen card has to lie inside the scrolled view, with one unit of slack at either
        // edge. A card that is selected but scrolled out of sight would fail here.
        EXPECT_GE(place.x, view.x - 1);
        EXPECT_LE(place.x + place.width, view.x + view.width + 1);
        open(UIScreen::Garage);
    }
}

// As they do a moment after each race.
TEST_F(LadderScreen, TheServicesAnswerTakesNeitherCarNorFocus) {
    // The M3 is fit to race while the Golf is worn out, so opening the screen chooses the M3.
    // Choosing the Golf by hand then makes a state that a careless refresh would undo.
    LocalDB::updateCarUnlocked(XGlobal::getCarIdxByName("M3", -1), "M3", true, false);
    LocalDB::updateCarReducedMaintainNum("Golf", 100);
    ladder().UpdateFreePlayState(false);
    XGlobal::curDrivingLicense = decltype(XGlobal::curDrivingLicense)::S;
    open(UIScreen::ActivityMatch);
    EXPECT_EQ(XGlobal::getCurCarName(), "M3") << "the first that is fit to race";
    SceneObject* card = screen().carItems.front()->object()->getInChildren<Button>()->object();
    EventSystem::current()->showFocus(card);
    press(Key::Enter); // the player wants to see what the other one lacks
    ASSERT_EQ(XGlobal::getCurCarName(), "Golf");
    // Kept for comparison: the checks on car and focus mean something only if the answer has
    // really put another ladder in place.
    const auto before = XGlobal::activityMatchData;
    XGlobal::updateExtraData();
    game.run(2);
    ASSERT_NE(XGlobal::activityMatchData, before);
    EXPECT_EQ(XGlobal::getCurCarName(), "Golf");
    EXPECT_EQ(EventSystem::current()->focus(), card);
}

TEST_F(LadderScreen, ThreeLossesStopTheRun) {
    open(UIScreen::ActivityMatch);
    EXPECT_FALSE(game.isShown(play));
    tap(join); // by mouse
    EXPECT_TRUE(game.isShown(play));
    // Three races without a win make three losses, since losses are the races less the wins. That
    // is the number at which the run stops.
    ladder().AddTotalCount(3);
    open(UIScreen::Garage);
    open(UIScreen::ActivityMatch);
    // False means that the failure has been reported for this run, here by opening the screen.
    // ResetFailedCount makes it true again.
    EXPECT_FALSE(ladder().CheckActivityMatchFailedDotiingState()) << "reported";
    game.run(1);
    EXPECT_TRUE(game.isShown("ActivityMatch/Page/Body/Race/Losses/Marks/3/Mark"));
    EXPECT_FALSE(game.isShown(play));
    EXPECT_TRUE(game.isShown(join + "/Again"));
    EXPECT_EQ(game.layoutFaults(), Faults{});
    press(Key::Enter); // by keys
    EXPECT_TRUE(game.isShown(play));
    EXPECT_EQ(ladder().GetFailedCount(), 0);
    EXPECT_FALSE(game.isShown("ActivityMatch/Page/Body/Race/Losses/Marks/1/Mark"));

    // A new try costs 20 diamonds: 19 are refused, 19 + 2 = 21 leave 1. The second call also
    // returns true but takes nothing, as there are no losses left to buy off.
    ladder().AddTotalCount(3); // for diamonds
    LocalDB::updateDiamond(19 - LocalDB::diamond);
    EXPECT_FALSE(ladder::buyReplay(ladder()));
    LocalDB::updateDiamond(2);
    for (int press = 0; press < 2; ++press) EXPECT_TRUE(ladder::buyReplay(ladder()));
    EXPECT_EQ(LocalDB::diamond, 1);
    EXPECT_EQ(ladder().GetFailedCount(), 0);
}

TEST_F(LadderScreen, TheCarsButtonLeadsToWhatTheCarLacks) {
    // With the free play state off, the ladder counts as joined, so the page offers play or the
    // car's button in place of the join button.
    ladder().UpdateFreePlayState(false);
    const std::string button = "ActivityMatch/Page/Play/Btn_Car";
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 100);
    // 999 stands for no car and must be skipped, so one usable car remains in the list.
    ladder().needCars = {0, 999};
    open(UIScreen::ActivityMatch);
    EXPECT_EQ(screen().canUseCarDataList.size(), 1u);
    EXPECT_TRUE(game.isShown(button + "/Maintain"));
    EXPECT_FALSE(game.isShown(play));
    EXPECT_EQ(game.layoutFaults(), Faults{});
    tap(button);
    EXPECT_EQ(top(), "Maintain");
    press(Key::Escape);
    // Takes back the wear from above, so that the button now leads to the garage because of the
    // car the ladder asks for and not because of maintenance.
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), -100);
    ladder().needCars = {1};
    open(UIScreen::Garage);
    open(UIScreen::ActivityMatch);
    tap(button);
    EXPECT_EQ(top(), "Garage");
}

// A win and a loss, each counted once, although the ladder is no longer announced when the race ends.
TEST_F(LadderScreen, RacesCountOnceWhateverIsAnnouncedMeanwhile) {
    ladder().UpdateFreePlayState(false);
    open(UIScreen::ActivityMatch);
    startRace();
    // The race is added to the total at its start, while a win is added at its end.
    EXPECT_EQ(ladder().GetTotalPlayCount(), 1);
    GameUI::instance->gameOver();
    EXPECT_EQ(ladder().GetWinCount(), 1) << "at the line, whatever happens to the game then";
    // This calls gameOver a second time for the same race. The win count must still be 1
    // afterwards.
    endRace();
    game.runUntil([this] { return game.isShown(play) && !UILoading::instance; }, 40, "the ladder again");
    EXPECT_EQ(ladder().GetWinCount(), 1);
    EXPECT_EQ(ladder().GetFailedCount(), 0);

    startRace();
    // Holds on to the ladder that is being raced, because the announcement that follows carries
    // none. The result must still be booked here: two races with one win.
    const auto raced = XGlobal::activityMatchData;
    announce({{"News", "none"}});
    endRace();
    // With no ladder announced there is no ladder screen to return to, so the way back ends in the
    // choice of events.
    game.runUntil([this] { return game.isShown("EventSelect/Body") && !UILoading::instance; }, 40, "the way into the events");
    EXPECT_EQ(raced->GetWinCount(), 1);
    EXPECT_EQ(raced->GetTotalPlayCount(), 2);
    game.run(1);
    press(Key::Escape);
    EXPECT_EQ(top(), "Garage");
}

// Nothing to climb: the player chooses anew.
TEST_F(LadderScreen, AnEmptyLadderLeadsBack) {
    ladder().activityLevels.clear();
    // The choice of events is opened first, so that there is a window to fall back to when the
    // ladder without levels does not stay open.
    open(UIScreen::EventSelect);
    open(UIScreen::ActivityMatch);
    EXPECT_EQ(top(), "EventSelect");
    press(Key::Escape);
    EXPECT_EQ(top(), "Garage");
}

} // namespace
