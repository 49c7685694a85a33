// What meets the player when he comes back to the garage.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "garage/CareerMap.h"
#include "garage/windows/GarageScene.h"
#include "race/GameUI.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

// Follows the player back into the garage and checks which window lies on top. Some windows come
// by themselves when their cause is there, and the tests make sure that they come in turn, not
// twice, and not while he is busy. Causes and marks are set by hand in LocalDB, XGlobal and
// GarageScene; then the game runs, since the garage reacts only as time passes.
TEST(GarageEntry, AfterTheTenthRaceComesTheMapThenTheQuestionHowItWas) {
    GameRun game;
    waitForGarage(game);
    LocalDB::updateUpgradeGuideState(false); // all lessons are over
    LocalDB::updateEventGuideState(false);
    LocalDB::updateModGuideState(false);
    LocalDB::updateDynamicMaintainGuideState(false);
    // Races are numbered through all chapters from 0, so the tenth is 9. Taking off the first
    // chapter's races gives the place in the second: with six there, it would be 3.
    startRace(1, 9 - careerMap::raceCount(0));
    ASSERT_EQ(XGlobal::curlv, 9);
    game.runUntil([] { return static_cast<bool>(GameUI::instance); }, 20, "the race");
    game.run(1);
    GameUI::instance->gameSettle("", false);
    // There may be no UIManager while scenes change, so an empty name stands for that.
    auto top = [] { return UIManager::Instance() ? UIManager::Instance()->GetTopUIName() : ""; };
    game.runUntil([&] { return top() == "SelectMatch" && !UILoading::instance; }, 20, "the map");
    game.run(1);
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(top(), "RateTip");
}

// He comes from the first race, but has bought his car since.
TEST(GarageEntry, ANewcomerLeavesTheMapThatHeOpenedHimself) {
    GameRun game({.newcomer = true});
    auto top = [] { return UIManager::Instance() ? UIManager::Instance()->GetTopUIName() : ""; };
    game.runUntil([&] { return game.isShown("TutorLayer"); }, 25, "the way to the first car");
    game.run(2);
    game.press(Key::Enter);
    // The button alone is not enough: the lesson's layer has to be gone, or it would take the next
    // Enter.
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !game.isShown("TutorLayer"); }, 5, "the first car");
    game.run(1);
    game.press(Key::Enter);
    game.run(1);
    EXPECT_EQ(top(), "SelectMatch");
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(top(), "Garage");
}

TEST(GarageEntry, WhatThePlayerOpenedHimselfDoesNotPopUpOnceMore) {
    GameRun game;
    waitForGarage(game);
    game.run(1);
    UIManager& windows = *UIManager::Instance();
    auto* garage = game.find("Garage")->get<GarageScene>();
    // Generic, because popups and tips are named by different enums.
    const auto openAndLeave = [&](auto window) {
        windows.ShowUI(window);
        game.run(0.5f);
        EXPECT_EQ(windows.GetTopUIName(), nameOf(window));
        game.press(Key::Escape);
        game.run(1);
        EXPECT_EQ(windows.GetTopUIName(), "Garage") << nameOf(window);
    };
    // Clears the marks, so that the garage would be free to bring each window by itself.
    GarageScene::loginRewardPushed = GarageScene::videoMainPushed = garage->mailPushed = false;
    // Each cause is set just before its window is opened by hand. The garage must take that as
    // shown and stay on top after Escape.
    LocalDB::hasLoginReward = true;
    openAndLeave(UIPopup::LoginReward);
    garage->showVideoMainDlg = true;
    openAndLeave(UITip::VideoMain);
    XGlobal::mailDataList.emplace_back();
    openAndLeave(UIPopup::Mail);
}

TEST(GarageEntry, NothingPopsUpWhileThePlayerTurnsRoundTheCar) {
    GameRun game;
    waitForGarage(game);
    game.run(1);
    UIManager& windows = *UIManager::Instance();
    windows.ShowUI(UIPopup::Mail);
    game.run(0.5f);
    // The gift falls due while the mail still covers the garage.
    LocalDB::hasVersionGift = true;
    game.press(Key::Escape);
    // No frame runs between Escape and this call, so the garage has no chance to show the gift
    // before the view is free.
    game.find("Garage")->get<GarageScene>()->onFreeView();
    game.run(1);
    EXPECT_EQ(windows.GetTopUIName(), "Garage");
    // This Escape ends the free view, and only then may the gift come.
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(windows.GetTopUIName(), "VersionReward");
}

} // namespace
