/*
 * Plays the betting duel without a screen, with time passed in by hand and chance taken from a
 * prepared list. A duel goes from initBet over findOpponentSuccess to the first stakes, then the
 * two take turns until it ends in a race, an escape or a departure. Stakes leave the player's gold
 * when they are placed and stay with CasinoStake until they are settled or given back, so the
 * tests check both sides. The last test starts separate processes on one store, to see that a
 * stake survives a killed game.
 */
#include <gtest/gtest.h>

#include <deque>
#include <unistd.h>

#include "economy/Player.h"
#include "events/CasinoDuel.h"
#include "events/CasinoStake.h"

namespace {

using Stage = CasinoDuel::Stage;

struct Duel : testing::Test, Player {
    CasinoDuel duel;
    // Values are handed out in the order the duel asks for them, whatever it asks about. A
    // leftover or missing value therefore shifts the meaning of all that follow.
    std::deque<int> chances; // drawn next; then 50

    Duel() {
        XGlobal::event_casino_max_bet_config = 4;
        duel.draw = [this](int below) {
            // A draw must lie below its limit, so the usual 50 is cut to fit: with a limit of 13
            // it becomes 12. Values from the list are not cut.
            if (chances.empty()) return std::min(50, below - 1);
            const int next = chances.front();
            chances.pop_front();
            return next;
        };
        duel.baseGold = 1000;
        duel.playerPower = 300;
        own(6000);
    }
    // updateGold adds to the balance, so the difference is passed in to set it.
    static void own(float gold) { LocalDB::updateGold(gold - LocalDB::gold); }
    void run(float seconds) {
        // Counts down in tenths of a second. The 0.01 takes up rounding errors, which could
        // otherwise add one step too many.
        for (float left = seconds; left > 0.01f; left -= 0.1f) duel.step(0.1f);
    }
    // Leads up to the first turn. The 2.1 seconds cover the opponent's arrival, after which the
    // first stakes are down. With the player's power at 300, an opponent of 310 lets the player
    // begin, and one of 290 begins himself.
    void begin(float opponent) {
        duel.initBet();
        duel.findOpponentSuccess(opponent);
        run(2.1f);
    }
    void expectBets(int player, int opponent) const {
        EXPECT_EQ(duel.playerBetMoney, player);
        EXPECT_EQ(duel.opponentBetMoney, opponent);
        EXPECT_EQ(duel.allBetMoney, player + opponent);
    }
};

TEST_F(Duel, StakesDoubleUntilSomebodyCalls) {
    begin(310); // the weaker car acts first
    EXPECT_EQ(duel.stage, Stage::PlayerTurn);
    EXPECT_EQ(LocalDB::gold, 5000);
    expectBets(1000, 1000);
    // The first stakes are already down, so a further start must not take another 1000.
    duel.betStart(); // pressed as well
    EXPECT_EQ(LocalDB::gold, 5000);

    chances = {0}; // decides after 2 s
    EXPECT_TRUE(duel.playerBet());
    // The raise above has passed the turn to the opponent, so neither this second raise nor the
    // call may change the stakes.
    duel.playerBet();
    duel.playerStartGame(); // not his turn
    EXPECT_EQ(duel.stage, Stage::OpponentTurn);
    expectBets(2000, 1000);
    own(3000); // too few for a further raise of 2000
    run(2.1f);
    EXPECT_EQ(duel.stage, Stage::Called);
    expectBets(2000, 2000);
}

TEST_F(Duel, TheOpponentCallsOrRaises) {
    own(20000);
    begin(310);
    chances = {0, 0, 0}; // after 2 s he raises, and stays rich
    duel.playerBet();
    run(2.1f);
    EXPECT_EQ(duel.stage, Stage::PlayerTurn);
    expectBets(2000, 3000);
    // The raise costs 4000. On top of the 2000 already staked that makes 6000, twice the
    // opponent's 3000.
    EXPECT_EQ(duel.betMoney(), 4000);
    // The first value is the time he thinks, counted from 2 seconds: 12 makes 14. He must still be
    // thinking after 13.5 seconds and be done after 14.1.
    chances = {12, 99}; // after 14 s he calls
    duel.playerBet();
    run(13.5f);
    EXPECT_EQ(duel.stage, Stage::OpponentTurn);
    run(0.6f);
    EXPECT_EQ(duel.stage, Stage::Called);
    expectBets(6000, 6000);
    run(0.3f);
    EXPECT_EQ(duel.stage, Stage::Race);
    EXPECT_EQ(LocalDB::gold, 14000);
    EXPECT_EQ(CasinoStake::placed(), 6000);
}

TEST_F(Duel, ATurnThatRunsOutIsACall) {
    own(20000);
    begin(290); // the stronger car acts last
    EXPECT_EQ(duel.stage, Stage::OpponentTurn);
    duel.leave(false);
    begin(290);
    // His time to think was drawn inside begin, so these two decide what he does. 95 just keeps
    // him at the table; 96 makes him walk away in the next test.
    chances = {95, 0}; // does not walk away; raises
    while (duel.stage == Stage::OpponentTurn) run(0.1f);
    EXPECT_EQ(duel.stage, Stage::PlayerTurn);
    expectBets(1000, 2000);
    int soft = 0, urgent = 0;
    // Steps by hand, as run would throw away the tick that step returns.
    while (duel.isCountdown()) {
        const auto tick = duel.step(0.1f);
        soft += tick == CasinoDuel::Tick::Soft;
        urgent += tick == CasinoDuel::Tick::Urgent;
    }
    EXPECT_EQ(soft, 12);
    EXPECT_EQ(urgent, 4); // 3, 2, 1, 0
    // Running out of time adds the missing 1000 to the player's stake, which makes it level with
    // the opponent's.
    expectBets(2000, 2000);
    run(0.4f);
    EXPECT_EQ(duel.stage, Stage::Race);
}

TEST_F(Duel, WhoWalksAwayLeavesThePot) {
    begin(290);
    chances = {96};
    run(15);
    EXPECT_EQ(duel.stage, Stage::Escaped);
    // The pot holds both stakes of 1000. The player had 5000 left after placing his, so winning it
    // brings him to 7000.
    EXPECT_EQ(duel.escapeMoney, 2000);
    EXPECT_EQ(LocalDB::gold, 7000);
    duel.leave(false); // nothing is paid twice
    EXPECT_EQ(LocalDB::gold, 7000);
}

TEST_F(Duel, APlayerRaisesOnlyWhatHeHas) {
    own(2000);
    begin(310);
    EXPECT_FALSE(duel.canBet()); // 1000 of 1000
    EXPECT_FALSE(duel.playerBet());
    EXPECT_EQ(LocalDB::gold, 1000);
    // With nothing to raise with, the player is not timed: 20 seconds later it is still his turn.
    run(20);
    EXPECT_EQ(duel.stage, Stage::PlayerTurn) << "the turn ends with his call";
    duel.playerStartGame();
    run(0.4f);
    EXPECT_EQ(duel.stage, Stage::Race);

    // Once the duel has reached its race, the stake is given back separately, so that the next
    // part begins with nothing placed.
    duel.leave(false);
    CasinoStake::giveBack();
    // One gold short of the base stake: the duel does not start and takes nothing.
    own(999);
    begin(310);
    EXPECT_EQ(duel.stage, Stage::Idle);
    EXPECT_EQ(LocalDB::gold, 999);
}

TEST_F(Duel, NothingOfADuelOutlivesIt) {
    // A confirmed departure forfeits the stake, 6000 - 1000 = 5000. An unconfirmed one gives it
    // back.
    for (const bool confirmed : {true, false}) {
        own(6000);
        begin(290); // the opponent thinks
        duel.leave(confirmed);
        run(20);
        EXPECT_EQ(duel.stage, Stage::Idle);
        EXPECT_EQ(duel.allBetMoney, 0);
        EXPECT_EQ(LocalDB::gold, confirmed ? 5000 : 6000);
        EXPECT_EQ(CasinoStake::placed(), 0);

        duel.findOpponentSuccess(310); // left before the first stakes
        duel.leave(confirmed);
        // Time goes on after the departure, to show that the arrival which was under way no longer
        // places any stakes.
        run(20);
        EXPECT_EQ(CasinoStake::placed(), 0);
    }
}

TEST_F(Duel, OpponentsSuitThePlayersLuck) {
    using enum DummyPlayerType;
    const struct {
        int wins, losses, chance, least, most;
        DummyPlayerType type;
    } cases[] = {{0, 0, 33, 302, 330, VegetableDog},
                 {0, 0, 32, 285, 290, VegetableDog},
                 {85, 15, 0, 302, 330, Good},
                 {60, 40, 32, 295, 305, LittleGood},
                 {50, 50, 99, 302, 330, Middle}};
    for (const auto& c : cases) {
        LocalDB::updateFirstPlayCasino(false);
        LocalDB::eventCasinoWinningCount = c.wins;
        LocalDB::eventCasinoFailedCount = c.losses;
        // From 80 wins in 100 on, no chance is drawn for the opponent's strength. Queuing one
        // anyway would make it the offset that is drawn next.
        if (c.wins < 80) chances = {c.chance};
        chances.push_back(4);
        duel.initBet();
        // The second draw shifts both ends of the range: with 4, the range 302 to 330 becomes 306
        // to 334.
        EXPECT_EQ(duel.opponentStartScore, c.least + 4) << c.wins << " " << c.chance;
        EXPECT_EQ(duel.opponentEndScore, c.most + 4) << c.wins << " " << c.chance;
        EXPECT_EQ(duel.opponentPlayerType, c.type) << c.wins;
    }
    LocalDB::updateFirstPlayCasino(true);
    // Pushes the end of the range far below its start. The start has to follow to one below the
    // end, so that the range does not turn round.
    XGlobal::event_casino_extra_end_score_config = -100;
    duel.initBet();
    EXPECT_EQ(duel.opponentPlayerType, VegetableDog);
    EXPECT_EQ(duel.opponentStartScore, duel.opponentEndScore - 1);
}

// Played through by chance: gold is neither made nor lost, and every duel ends.
TEST_F(Duel, GoldIsKeptWhateverHappens) {
    duel.draw = [](int below) { return rng::range(0, below); };
    int escaped = 0;
    for (int i = 0; i < 2000; ++i) {
        const int gold = rng::range(1000, 40000);
        own(static_cast<float>(gold));
        begin(static_cast<float>(rng::range(290, 311)));
        // The limit on turns keeps a duel that never ends from hanging the test. Such a duel fails
        // at the check for the race below.
        for (int turn = 0; turn < 2000 && duel.stage != Stage::Race && duel.stage != Stage::Escaped; ++turn) {
            if (duel.stage == Stage::PlayerTurn && rng::range(0, 3) == 0)
                duel.canBet() ? void(duel.playerBet()) : duel.playerStartGame();
            duel.step(1);
            // Gold in hand and gold staked must add up to the amount at the start after each step.
            // When the opponent has walked away, the player is richer by half the pot, which is
            // the opponent's stake.
            ASSERT_EQ(LocalDB::gold + static_cast<float>(CasinoStake::placed()),
                      static_cast<float>(gold + (duel.stage == Stage::Escaped ? duel.escapeMoney / 2 : 0)));
        }
        if (duel.stage == Stage::Escaped) {
            ++escaped;
            continue;
        }
        ASSERT_EQ(duel.stage, Stage::Race);
        ASSERT_EQ(duel.playerBetMoney, duel.opponentBetMoney);
        ASSERT_EQ(duel.playerBetMoney, CasinoStake::placed());
        // Hands the stake over to the race, so that the next duel starts with nothing placed.
        CasinoStake::settle();
    }
    // Loose bounds, since real chance is at work: walking away has to happen, but seldom.
    EXPECT_GT(escaped, 5);
    EXPECT_LT(escaped, 100);
}

TEST(CasinoStake, AGameKilledBeforeTheRacePaysItBackOnce) {
    const std::string store = newStore();
    // Wraps a piece of play into a complete start of the game on the same store. play is copied
    // because the returned function outlives this call, while store is held by reference and must
    // live until the last process has run.
    auto open = [&](const std::function<void()>& play) {
        return [&store, play] {
            GameRun game({.store = store, .scene = ""});
            SceneObject::create("Configs")->add<XGameConfigs>();
            LocalDB::init();
            play();
        };
    };
    inNewProcess(open([] { LocalDB::updateGold(1000 - LocalDB::gold); }));
    killedInNewProcess(open([] {
        EXPECT_FALSE(CasinoStake::place(1001));
        EXPECT_TRUE(CasinoStake::place(300));
        EXPECT_TRUE(CasinoStake::place(100));
        LocalDB::save();
        // Leaves without running destructors, as a killed game would. What the next start finds is
        // what save has written: 600 gold and 400 staked.
        _exit(0);
    }));
    // The first start pays the 400 back, and the second must not pay them again.
    for (int start = 0; start < 2; ++start) inNewProcess(open([] { EXPECT_EQ(LocalDB::gold, 1000); }));
    killedInNewProcess(open([] {
        CasinoStake::place(300);
        CasinoStake::settle(); // it has its race
        LocalDB::save();
        _exit(0);
    }));
    // A settled stake belongs to its race, so it is not paid back: 1000 - 300 = 700.
    inNewProcess(open([] { EXPECT_EQ(LocalDB::gold, 700); }));
}

} // namespace
