// The lucky wheel after a race.

#include <gtest/gtest.h>

#include "app/LoadingScreen.h"
#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "economy/rewards/SpinLotteryDlg.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"

namespace {

// Runs a race up to its start, opens the lucky wheel by message and takes it through a refusal, a
// first spin, an extra spin and the closing. The prize is in the purse as soon as the wheel turns,
// while its display waits for the stop. The video settings decide whether the wheel opens and when
// the extra spin can be had. AudioPlayer::onlyForced has to follow the wheel: on when it opens,
// off by either way out.
TEST(Wheel, PaysAtTheDrawAndShowsItAtTheStop) {
    GameRun game;
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !UILoading::instance; }, 25, "the garage");
    game.frame();
    startNextRace(game);
    game.runUntil([] { return XGlobal::readied; }, 25, "the start");
    GameUI::instance->levelComplete = true; // its display rests
    auto* wheel = dynamic_cast<SpinLotteryDlg*>(GameUI::instance->spinLotteryDlg.get());
    ASSERT_TRUE(wheel);
    VornSdk::use("{}");
    MsgFacade::sendMsg(MsgType::ShowSpinLotteryDlg);
    EXPECT_FALSE(wheel->isShow); // no video, no wheel

    VornSdk::use(R"({"rewardVideos": true, "rewardVideoPause": 30})");
    MsgFacade::sendMsg(MsgType::ShowSpinLotteryDlg);
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    EXPECT_TRUE(AudioPlayer::onlyForced);
    // Gold and diamonds are added up so that the check holds for either kind of prize: 500 gold
    // and 20 diamonds with 5 diamonds won give 525.
    const float before = LocalDB::gold + LocalDB::diamond;
    game.press(Key::Enter);
    game.runUntil([&] { return wheel->isSpinning; }, 2, "the spin");
    const auto& good = LuckyWheel::rewards.at(static_cast<std::size_t>(wheel->targetIndex)).reward;
    EXPECT_EQ(LocalDB::gold + LocalDB::diamond, before + static_cast<float>(good.goodsNum));
    game.press(Key::Escape); // not while it turns
    EXPECT_TRUE(wheel->isShow);
    game.runUntil([&] { return !wheel->isSpinning; }, 20, "its end");
    EXPECT_TRUE(wheel->lotteries.at(static_cast<std::size_t>(wheel->targetIndex))->child("Select")->isActive());
    game.run(1.2f);
    const std::string side = "GameUI/SpinLotteryDlg/Side/";
    EXPECT_TRUE(game.isShown("GameUI/SpinLotteryDlg/Prize"));
    EXPECT_TRUE(game.isShown(side + "AgainBtn") && game.isShown(side + "AgainBtn/NoVideo")); // its video has to be waited for
    EXPECT_TRUE(game.find(side + "AgainBtn/NoVideo/Text")->get<Text>()->text.starts_with("Next video in 00:"));
    // The pause between videos is set to 30 seconds, so after this the button can be tapped for
    // the extra spin.
    game.run(30);
    game.tap(side + "AgainBtn");
    game.runUntil([&] { return wheel->isSpinning; }, 2, "the extra spin");
    game.runUntil([&] { return game.isShown(side + "CloseBtn"); }, 20, "its end");
    EXPECT_FALSE(game.isShown(side + "AgainBtn"));
    game.press(Key::Escape);
    EXPECT_FALSE(wheel->isShow);
    EXPECT_FALSE(AudioPlayer::onlyForced);

    // Leaving for the garage has to release the sound as well, though nobody closed the wheel: the
    // flag is static and outlives the race.
    MsgFacade::sendMsg(MsgType::ShowSpinLotteryDlg);
    MsgFacade::sendMsg(MsgType::BackToGarage); // with the wheel open
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career"); }, 25, "the garage");
    EXPECT_FALSE(AudioPlayer::onlyForced);
}

} // namespace
