// The betting duel as a player meets it: from the event hall over its table into a race.

#include <gtest/gtest.h>

#include "core/XGlobal.h"
#include "engine/ui/Ui.h"
#include "events/CasinoStake.h"
#include "events/hall/EventRacingDlg.h"
#include "events/hall/UIEventCasino.h"
#include "online/ParsePlayer.h"
#include "race/RaceScene.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

using Stage = CasinoDuel::Stage;

// Starts from the garage with one casino match, a base stake of 200 and 3000 gold, the sums on
// which the amounts below rest. The hall and its table belong to the garage.
struct Table : testing::Test {
    GameRun game;
    EventRacingDlg* hall = nullptr;
    Ref<UIEventCasino> table; // goes with the garage

    Table() {
        waitForGarage(game);
        XGlobal::casinoMatchList = {*XGlobal::careerMatch(0, 0)};
        XGlobal::casinoMatchList[0].newRankTag = "casinoT";
        XGlobal::event_casino_base_gold_config = 200;
        LocalDB::updateGold(3000 - LocalDB::gold);
        hall = dynamic_cast<EventRacingDlg*>(UIManager::Instance()->GetUI("EventRacing"));
        table = hall->uiCasino;
    }
    // Ends while the opponent is arriving, before the turns are given out. A test that wants the
    // player to begin sets playerPower to 1 right after this.
    void sitDown() {
        UIManager::Instance()->ShowUI(UIType::Popup, "EventRacing");
        game.run(0.5f);
        hall->showUICasino();
        game.runUntil([&] { return table->duel.stage == Stage::Arriving; }, 14, "an opponent");
    }
    bool waitForTurn() {
        return game.runUntil([&] { return table->duel.stage == Stage::PlayerTurn; }, 20, "the player's turn");
    }
};

TEST_F(Table, IsOneKeyFromWhereTheHallBeginsAlsoAfterALateLogin) {
    // Without the player's record the hall must wait behind its mask. The record that is set later
    // stands for a login that comes late.
    XGlobal::myselfPlayer = nullptr;
    LocalDB::defAvatarIdx = 2;
    UIManager::Instance()->ShowUI(UIType::Popup, "EventRacing");
    game.run(1);
    EXPECT_TRUE(hall->asyncMyDataWaitMask->activeSelf());
    XGlobal::myselfPlayer = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("me"), 0, true, false);
    game.run(0.1f);
    EXPECT_EQ(EventSystem::current()->focus(), hall->racingCasino) << "nobody sits down by accident";
    game.press(Key::Down);
    EXPECT_EQ(EventSystem::current()->focus(), hall->racingCasino->child("Open/BtnRace"));
    EventSystem::current()->showFocus(hall->racingPanel3);
    // The game runs on after each key press, as the panel needs time to open before the second
    // Enter can lead into it.
    for (int i = 0; i < 2; ++i, game.run(0.5f)) game.press(Key::Enter); // opens it, then leads on
    EXPECT_EQ(EventSystem::current()->focus(), hall->racingPanel3->child("Open/BtnRace"));
    hall->showUICasino();
    EXPECT_EQ(game.find("EventCasino/Body/Me/Avatar/Picture")->get<Image>()->sprite, XGlobal::getDefAvatar(2))
        << "as he chose it, whatever his record says";
}

TEST_F(Table, ACallLeadsIntoTheRaceWithThePot) {
    UIManager::Instance()->ShowUI(UIType::Popup, "EventRacing");
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    hall->showUICasino();
    game.run(0.5f);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.runUntil([&] { return table->duel.stage == Stage::Arriving; }, 14, "an opponent");
    EXPECT_TRUE(XGlobal::eventCasinoRacerIsAI) << "the first one is made up";
    for (const char* car : {"Me", "Opponent"}) EXPECT_TRUE(game.isShown(std::string("EventCasino/Body/") + car + "/Car")) << car;
    // Has to be changed before the first stakes, when it is decided who begins.
    table->duel.playerPower = 1; // the weaker car acts first
    ASSERT_TRUE(waitForTurn());
    game.run(0.5f);
    EXPECT_EQ(LocalDB::gold, 2800);
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.tap("EventRacing/EventCasino/Body/Bets/RaceBtn");
    game.runUntil([] { return XGlobal::loadingGameScene; }, 2, "the race");
    EXPECT_TRUE(XGlobal::eventRacing);
    EXPECT_EQ(XGlobal::eventType, XGlobal::EventType::Casino);
    EXPECT_EQ(XGlobal::curCfgMatch, &XGlobal::casinoMatchList[0]);
    ASSERT_TRUE(XGlobal::casinoInfo);
    // Both base stakes of 200 make the pot, while the player's own share is handed on separately.
    EXPECT_EQ(XGlobal::casinoInfo->allBetMoney, 400);
    EXPECT_EQ(XGlobal::casinoInfo->playerBetMoney, 200);
    EXPECT_EQ(CasinoStake::placed(), 200);
    // The stake stays placed while the race is loading and is settled when the race starts. Until
    // then it could still be paid back.
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 40, "the start");
    EXPECT_EQ(CasinoStake::placed(), 0) << "the race has it now";
    EXPECT_EQ(LocalDB::gold, 2800);
    EXPECT_EQ(RaceScene::instance->getAICarControl().size(), 1u);

    // Leaving the race leads back to the hall and not to the garage alone, and Escape from there
    // goes on to the choice of events.
    MsgFacade::sendMsg(MsgType::BackToGarage);
    game.runUntil([] { return UIManager::Instance() && UIManager::Instance()->GetTopUIName() == "EventRacing"; }, 40, "the hall");
    game.run(1);
    game.press(Key::Escape);
    game.run(1);
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "EventSelect");
}

TEST_F(Table, IsForThoseWhoCanBetAndRace) {
    UIManager& windows = *UIManager::Instance();
    auto enter = [&] {
        windows.ShowUI(UIType::Popup, "EventRacing");
        game.run(0.5f);
        game.press(Key::Down); // in the panel that was open last
        game.press(Key::Enter);
        game.run(0.2f);
        return windows.GetTopUIName();
    };
    // Without a player's record the panel must not open the table, even when it is entered
    // directly.
    XGlobal::myselfPlayer = nullptr;
    hall->enterRacingPanel(EventRacingDlg::kCasino);
    EXPECT_FALSE(table->isShow);
    XGlobal::myselfPlayer = XGlobal::getDummyPlayer(DummyPlayerType::Middle, "");
    // One gold short of the base stake leads to the shop. Exactly 200 is enough, so the next
    // obstacle is the worn car.
    LocalDB::updateGold(199 - LocalDB::gold);
    EXPECT_EQ(enter(), "Shop");
    LocalDB::updateGold(200 - LocalDB::gold);
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 100, false);
    EXPECT_EQ(enter(), "Maintain");
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), -100, false);
    EXPECT_EQ(enter(), "EventRacing");
    EXPECT_TRUE(table->isShow);
}

TEST_F(Table, ARaceThatTheGarageRefusesCostsNothing) {
    sitDown();
    table->duel.playerPower = 1;
    ASSERT_TRUE(waitForTurn());
    // The car is worn out after the player has sat down, so the refusal comes when the race is
    // about to begin. The 200 already staked must then come back.
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), 100, false);
    game.tap("EventRacing/EventCasino/Body/Bets/RaceBtn");
    game.runUntil([&] { return !table->isShow; }, 2, "the end of the duel");
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "Maintain");
    EXPECT_FALSE(XGlobal::eventRacing || XGlobal::casinoInfo);
    EXPECT_EQ(LocalDB::gold, 3000);
    EXPECT_EQ(CasinoStake::placed(), 0);
}

TEST_F(Table, ARaceAgainstNobodysRunCostsNothing) {
    sitDown();
    table->duel.playerPower = 1;
    ASSERT_TRUE(waitForTurn());
    XGlobal::eventCasinoRacerIsAI = false; // a real driver, whose run is missing
    // A real driver is raced by his recorded run. With that gone there is nothing to race against,
    // so the duel ends without a race and the stake is returned.
    table->opponentEventPlayer->eventTable->trackFile.clear();
    game.tap("EventRacing/EventCasino/Body/Bets/RaceBtn");
    game.runUntil([&] { return !table->isShow; }, 2, "the end of the duel");
    EXPECT_FALSE(XGlobal::eventRacing || XGlobal::casinoInfo);
    EXPECT_EQ(LocalDB::gold, 3000);
    EXPECT_EQ(CasinoStake::placed(), 0);
}

TEST_F(Table, LeavingAsksFirstAndEndsEverything) {
    XGlobal::myselfPlayer = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid("me"), 0, true, false);
    UIManager::Instance()->ShowUI(UIType::Popup, "EventRacing");
    game.run(1);
    for (Key key : {Key::Down, Key::Enter}) game.press(key);
    game.runUntil([&] { return table->duel.stage == Stage::Arriving; }, 14, "an opponent");
    // The question does not stop the duel: the turn passes to the player while it is open, and the
    // focus must afterwards go to his buttons.
    game.press(Key::Escape); // while the opponent thinks
    game.run(0.3f);
    table->duel.playerPower = 1;
    ASSERT_TRUE(waitForTurn());
    EXPECT_TRUE(game.isShown("EventCasino/Questions/Bg/Content/ExitConfirm"));
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    game.press(Key::Enter); // stays
    game.run(0.2f);
    EXPECT_TRUE(table->isShow && !game.isShown("EventCasino/Questions"));
    EXPECT_EQ(EventSystem::current()->focus(), table->betPanel->child("RaceBtn")) << "his turn has begun meanwhile";
    game.tap("EventCasino/ExitBtn");
    game.run(0.3f);
    game.tap("EventCasino/Questions/Bg/Content/ExitConfirm/ExitConfirmExitBtn");
    game.run(30); // what the duel had waited for
    EXPECT_FALSE(table->isShow);
    EXPECT_TRUE(game.isShown("EventRacing/Body"));
    EXPECT_TRUE(hall->racingCasino->child("Open/BtnRace")->isActive()) << "the panel is open from which he came";
    // He confirmed that he leaves, so the base stake is lost: 3000 - 200 = 2800.
    EXPECT_EQ(LocalDB::gold, 2800);

    sitDown();
    game.run(2.2f);
    EXPECT_EQ(LocalDB::gold, 2600);
    // The table is closed by another window here, without the player's consent to lose anything.
    // The 200 come back, from 2600 to 2800.
    UIManager::Instance()->ShowUI(UIPopup::Setting); // a window in its place, without a question
    game.run(30);
    EXPECT_EQ(LocalDB::gold, 2800);
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "Setting");
}

TEST_F(Table, TheRaceWaitsForTheAnswerWhenTheClockRunsOutDuringTheQuestion) {
    // Leaving comes first because staying loads the race and takes the garage away, after which
    // nobody could sit down again.
    for (const bool leaves : {true, false}) {
        LocalDB::updateGold(3000 - LocalDB::gold);
        sitDown();
        table->duel.playerPower = 1;
        ASSERT_TRUE(waitForTurn());
        game.press(Key::Escape);
        game.run(20);
        // The clock runs on under the question and turns into a call, but the step from there to
        // the race is held back until an answer is given.
        EXPECT_EQ(table->duel.stage, Stage::Called);
        ASSERT_TRUE(game.isShown("EventCasino/Questions/Bg/Content/ExitConfirm")) << "nobody has answered yet";
        EXPECT_FALSE(XGlobal::loadingGameScene);
        game.tap("EventCasino/Questions/Bg/Content/ExitConfirm/" +
                 std::string(leaves ? "ExitConfirmExitBtn" : "ExitConfirmStayBtn"));
        game.run(1);
        EXPECT_EQ(XGlobal::loadingGameScene, !leaves);
        // When the garage has gone, the reference is empty, so it is tested before use.
        EXPECT_FALSE(table && table->isShow);
        // The gold is the same both ways, for different reasons. Leaving forfeits the 200 and
        // nothing stays placed; staying keeps them placed for the race that is loading.
        EXPECT_EQ(LocalDB::gold, 2800);
        EXPECT_EQ(CasinoStake::placed(), leaves ? 0 : 200);
    }
}

} // namespace
