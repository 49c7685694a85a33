// The way into the events, and what ends a season.

#include <gtest/gtest.h>

#include "EventWindows.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "events/hall/UIEventSelectDlg.h"
#include "events/season/UIEventEndDlg.h"
#include "online/ParsePlayer.h"
#include "testkit/Answers.h"
#include "testkit/FaultyBackend.h"

namespace {

const std::string kDuels = "EventSelect/Body/BattlepassEvent", kLadder = "EventSelect/Body/Activity";

// Goes through the three states of the ladder's tile: locked, open and new, and switched off. The
// window is left for the garage and opened again after each change, so that it is built from the
// new state.
TEST_F(EventWindows, TheLadderOpensWithTheSeasonsFifthStep) {
    open(UIScreen::EventSelect);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(textOf("EventSelect/Body/BattlepassEvent/Season"), "Season 4");
    EXPECT_TRUE(game.isShown("EventSelect/Body/BattlepassEvent/Seasons/Season3"));
    EXPECT_EQ(textOf(kLadder + "/Title"), "Up and up");
    tap("EventSelect/Body/ActivityLock");
    EXPECT_EQ(top(), "EventSelect");
    EXPECT_TRUE(game.isShown("NoticeManager/Normal"));

    // The fixture's steps lie at 5, 10, 15, 20 and 25 points, so 25 is exactly the fifth.
    LocalDB::updateEventScore(XGlobal::seasonTag(), 25);
    open(UIScreen::Garage);
    open(UIScreen::EventSelect);
    EXPECT_FALSE(game.isShown("EventSelect/Body/ActivityLock"));
    EXPECT_TRUE(game.isShown(kLadder + "/New"));
    press(Key::Right); // by keys
    press(Key::Enter);
    EXPECT_EQ(top(), "ActivityMatch");
    press(Key::Escape);
    EXPECT_EQ(top(), "EventSelect");
    // One visit to the ladder is enough to take the mark off, even though no race was driven.
    EXPECT_FALSE(game.isShown(kLadder + "/New"));

    ladder().enable = false;
    open(UIScreen::Garage);
    open(UIScreen::EventSelect);
    EXPECT_TRUE(game.isShown(kLadder + "/NoActivity"));
    tap(kLadder);
    EXPECT_EQ(top(), "EventSelect");
}

// The panel ignores presses that come right after it opens: one at 0.2 seconds does nothing, one
// at 0.9 closes it. The same press must not reach the button beneath, or the panel would open
// again, which is why it is checked once more a little later.
TEST_F(EventWindows, WhatTheLadderIsClosesByAnyPress) {
    open(UIScreen::EventSelect);
    const std::string panel = "EventSelect/Info/Frame";
    game.tap("EventSelect/Body/ActivityLock/Info");
    game.run(0.2f);
    ASSERT_TRUE(game.isShown(panel));
    game.press(Key::Enter); // too early
    EXPECT_TRUE(game.isShown(panel));
    game.run(0.7f);
    game.press(Key::Enter);
    EXPECT_FALSE(game.isShown(panel));
    game.run(0.2f);
    EXPECT_FALSE(game.isShown(panel));
    EXPECT_EQ(top(), "EventSelect") << "no button heard it";

    SceneObject* info = game.find("EventSelect/Body/ActivityLock/Info");
    // Opened by key from its own button, the panel has a focus to give back; when it closes, that
    // button must have it again.
    EventSystem::current()->showFocus(info);
    press(Key::Enter);
    ASSERT_TRUE(game.isShown(panel));
    press(Key::Escape);
    EXPECT_FALSE(game.isShown(panel));
    EXPECT_EQ(top(), "EventSelect");
    EXPECT_EQ(EventSystem::current()->focus(), info) << "where the player was";
}

// Where the tile of the duels leads.
TEST_F(EventWindows, DuelsAskForServerSyncAndSeason) {
    open(UIScreen::EventSelect);
    EXPECT_TRUE(game.isShown(kDuels + "/Network"));
    tap(kDuels);
    EXPECT_EQ(top(), "ServerCrash");
    press(Key::Enter);

    XGlobal::myselfPlayer = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("me"), 0, true, false);
    LocalDB::eventSyncSuccess = true;
    // The open window has to react to the message itself; it is not opened again before the check.
    MsgFacade::sendMsg(MsgType::SyncServerSuccess);
    EXPECT_FALSE(game.isShown(kDuels + "/Network"));
    // Ten seconds in the past is enough. battlePassEvent points at this very object, so the game
    // sees the change, but the window reads it when it is opened anew.
    season.eventInfo.finishTime = date(LocalDB::serverTime - 10);
    open(UIScreen::Garage);
    open(UIScreen::EventSelect);
    EXPECT_TRUE(game.isShown(kDuels + "/Ended"));
    tap(kDuels);
    EXPECT_EQ(top(), "BattlePassEnd");
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(textOf("BattlePassEnd/Frame/Body/Next"), "Season 4 comes next");
    EXPECT_TRUE(game.isShown("BattlePassEnd/Frame/Body/Wait"));
    tap("BattlePassEnd/Frame/Body/Btn-Leaderboard");
    EXPECT_EQ(top(), "EventRank");
    press(Key::Escape);

    // With a newer version there is nothing to wait for: the window drops its waiting text and
    // offers the update instead.
    XGlobal::hasNewVersionEvent = true;
    open(UIPopup::BattlePassEnd);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_FALSE(game.isShown("BattlePassEnd/Frame/Body/Wait"));
    tap("BattlePassEnd/Frame/Body/BtnUpdate");
    EXPECT_EQ(top(), "UpdateApk");
}

TEST_F(EventWindows, DuelsOpenAsSoonAsALateServerIsThere) {
    FaultyBackend server({.records = newStore(), .data = dataFolder() + "/Backend", .tokenWord = tokenWord()});
    // Set before the game learns the address, so that even the first request meets a closed
    // connection.
    server.fail("*", {.kind = FaultyBackend::Fault::Closes});
    Servers::common = server.url();
    open(UIScreen::EventSelect);
    // Twice, because the tile must stay usable after the first refusal and the game must not give
    // up asking for the server.
    for (int i = 0; i < 2; ++i) {
        tap(kDuels);
        EXPECT_EQ(top(), "ServerCrash");
        press(Key::Enter);
        game.run(20); // longer than it asks by itself
    }
    server.heal();
    // Nobody taps here: the mark has to vanish through the game's own repeated requests once the
    // server answers.
    EXPECT_TRUE(game.await([&] { return !game.isShown(kDuels + "/Network"); }, 0.01f));
    tap(kDuels);
    EXPECT_EQ(top(), "EventBattle");
    Servers::common.clear();
}

TEST_F(EventWindows, ARewardByRankIsTakenOnce) {
    UIManager* windows = UIManager::Instance();
    // One entry of 40 gold, found by the tag that the window is given below. The claim is noted
    // under the same tag, which is what keeps it from being paid again.
    XGlobal::eventRewardList = {{.rankTag = "spring", .rewardGold = 40, .eventName = "", .eventImgUrl = ""}};
    const int gold = LocalDB::gold;
    windows->ShowUI(UIType::Popup, "EventReward", std::string("spring"));
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    press(Key::Enter);
    EXPECT_TRUE(LocalDB::getRewardReceivedState("spring"));
    EXPECT_EQ(LocalDB::gold, gold + 40);
    EXPECT_EQ(top(), "Garage");
    // Without a tag there is no reward to show, so the window must not stay in front of the
    // garage.
    windows->ShowUI(UIType::Popup, "EventReward"); // for no event
    game.run(0.5f);
    EXPECT_EQ(top(), "Garage");
}

} // namespace
