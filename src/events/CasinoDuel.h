#pragma once

#include <functional>

#include "core/Goods.h"
#include "race/RaceState.h"

// The rules of the betting duel: two drivers put in a stake, then take turns. Who is to act raises, which costs twice as much
// each time, or calls: then they race for the pot. Gold moves when it is bet (CasinoStake.h). Knows no window: one steps it each
// frame and hands on what the player chose. All its waits end with it.
class CasinoDuel {
public:
    enum class Stage { Idle, Arriving, PlayerTurn, OpponentTurn, Called, Race, Escaped };
    static constexpr float countdownTime = 15; // s for a turn

    int baseGold = 100; // of the first stake
    float playerPower = 0, opponentPower = 0;

    Stage stage = Stage::Idle;
    int moves = 0;      // grows with everything that changes but the clock
    float timer = 0;    // s left of the turn
    int aduioTimer = 0; // the next whole second that is heard
    int betCount = 0;   // since the first stakes, of both
    int playerBetMoney = 0, opponentBetMoney = 0, allBetMoney = 0;
    int escapeMoney = 0; // what an opponent who walked away left to the player, with the player's own stake
    bool playerBetOver = false, opponentHaveNoEnoughMoney = false; // in this turn

    // Whom to look for: cars of this power; or, when nobody is there, an opponent of this strength.
    int opponentStartScore = 0, opponentEndScore = 0;
    DummyPlayerType opponentPlayerType = DummyPlayerType::VegetableDog;

    void initBet(); // for the car of `playerPower`
    void findOpponentSuccess(float power);
    void betStart();        // the first stakes, once; by itself 2 s after the opponent has come
    bool playerBet();       // false: the player cannot pay it
    void playerStartGame(); // he calls
    int betMoney() const;   // what the next raise costs
    int callMoney() const;  // what the player still owes to call
    bool canBet() const;    // the player may raise now
    bool isCountdown() const { return counting_; }

    // The duel ends here without a race. A confirmed exit costs the stake; whatever else closes the duel gives it back.
    void leave(bool confirmed);

    enum class Tick { None, Soft, Urgent };
    Tick step(float seconds);

    std::function<int(int)> draw; // chances: a whole number from 0 to below this one

    CasinoDuel();

private:
    using Then = void (CasinoDuel::*)();
    void wait(float seconds, Then then);
    void startCountdown();
    void stopCountdown() { counting_ = false; }
    void waitPlayerDecide();
    void waitOpponentDecide();
    void opponentDecides();
    bool checkAIWillBet() const;
    void opponentBet();
    void opponentStartGame();
    void opponentEscape();
    void call(float seconds);
    void race();
    void enter(Stage next);

    bool counting_ = false;
    float wait_ = 0; // s
    Then then_ = nullptr;
};
