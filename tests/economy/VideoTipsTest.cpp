// The garage's two offers for videos.

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "economy/InGarage.h"
#include "economy/rewards/VideoMainChestDlg.h"
#include "economy/rewards/VideoMainDlg.h"
#include "engine/ui/Ui.h"

namespace {

// The videos are switched on only after the garage has been entered, and for each test anew.
struct VideoTips : testing::Test {
    GameRun game;
    void SetUp() override {
        enterGarage(game);
        VornSdk::use(R"({"rewardVideos": true})");
    }
    bool shows(const char* part) { return game.isShown(part); }
};

TEST_F(VideoTips, TheChestOpensStepByStep) {
    auto* windows = UIManager::Instance();
    XGlobal::InitVideoMainChest();
    ASSERT_EQ(XGlobal::CurVideoMainChestIdx, 0);
    const float diamonds = LocalDB::diamond;
    // The limit of 15 s has to cover the whole clip and the reward's window after it.
    windows->ShowUI(UITip::VideoMainChest); // the first video begins at once
    game.runUntil([&] { return shows("GetNewGoods"); }, 15, "the first reward");
    EXPECT_EQ(LocalDB::diamond, diamonds + 2);
    game.press(Key::Enter);
    game.run(0.3f);
    // One step is done, the next is on offer and those behind it stay locked.
    EXPECT_TRUE(shows("VideoMainChest/Frame/Body/Steps/1/Received"));
    EXPECT_TRUE(shows("VideoMainChest/Frame/Body/Steps/2/Select"));
    EXPECT_TRUE(shows("VideoMainChest/Frame/Body/Steps/3/Lock"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});

    // The first video ran by itself, so four more rounds bring the chest to its fifth and last
    // step.
    for (int step = 1; step < 5; ++step) {
        // Without this the pause after the last clip could outlast the 7 s allowed for the button.
        VornSdk::use(R"({"rewardVideos": true})"); // the next one is ready
        game.runUntil([&] { return game.find("VideoMainChest/Frame/Body/ReceivedBtn")->get<Button>()->interactable; }, 7,
                      "a video");
        game.tap("VideoMainChest/Frame/Body/ReceivedBtn");
        game.runUntil([&] { return shows("GetNewGoods"); }, 15, "the next reward");
        game.run(3);
        game.press(Key::Enter);
        game.run(0.5f);
    }
    EXPECT_FALSE(shows("VideoMainChest")); // nothing is left
    // Opened again with no step left, the window must offer a message instead of the button and
    // start no video.
    windows->ShowUI(UITip::VideoMainChest);
    game.run(0.5f);
    EXPECT_TRUE(shows("VideoMainChest/Frame/Body/Later"));
    EXPECT_FALSE(shows("VideoMainChest/Frame/Body/ReceivedBtn"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.press(Key::Escape);
    game.run(0.5f);
    EXPECT_FALSE(shows("VideoMainChest"));
}

TEST_F(VideoTips, TheOfferPaysAndLeavesByItself) {
    auto* windows = UIManager::Instance();
    // With true the offer counts down from 10 s. At 0.5 s the text still says "10s", so it rounds
    // up; at 9.5 s the window is there, at 10.5 s it is gone.
    windows->ShowUI(UITip::VideoMain, true);
    game.run(0.5f);
    EXPECT_EQ(game.find("VideoMain/Frame/Time/Text")->get<Text>()->text, "10s");
    game.run(9);
    EXPECT_TRUE(shows("VideoMain"));
    game.run(1);
    EXPECT_FALSE(shows("VideoMain"));

    const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
    windows->ShowUI(UITip::VideoMain);
    game.run(0.2f);
    EXPECT_FALSE(shows("VideoMain/Frame/Time"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // Longer than the countdown above: an offer opened without it has to stay.
    game.run(11);
    // Fetched while the window is open, since the amounts it promised are compared after it has
    // closed.
    const auto* offer = windows->GetUI("VideoMain")->object()->get<VideoMainDlg>();
    game.tap("VideoMain/Frame/Body/Btn_VideoWatch");
    game.runUntil([&] { return LocalDB::gold > gold; }, 15, "the money");
    EXPECT_EQ(LocalDB::gold, gold + static_cast<float>(offer->goldNum));
    EXPECT_EQ(LocalDB::diamond, diamonds + static_cast<float>(offer->diamondNum));
    EXPECT_FALSE(shows("VideoMain"));
}

} // namespace
