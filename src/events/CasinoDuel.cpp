/*
 * Runs the betting as a state machine that step drives. After equal first stakes the turn passes
 * to the other side with each raise, until a call leads through Called to Race. Each turn restarts
 * the countdown, while the opponent's moves and the short pauses use the single pending wait in
 * wait_ and then_. Only the player's part goes through CasinoStake; the opponent's is just a
 * number here.
 */
#include "events/CasinoDuel.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/LocalDB.h"
#include "core/config/RemoteConfig.h"
#include "engine/Maths.h"
#include "events/CasinoStake.h"

CasinoDuel::CasinoDuel() : draw([](int below) { return rng::range(0, below); }) {}

void CasinoDuel::enter(Stage next) {
    stage = next;
    ++moves;
}

// Holds one wait at a time: a new one replaces whatever was pending.
void CasinoDuel::wait(float seconds, Then then) {
    wait_ = seconds;
    then_ = then;
}

// Clears the last duel but leaves escapeMoney, which opponentEscape sets just before it calls
// this.
void CasinoDuel::initBet() {
    timer = 0;
    aduioTimer = betCount = playerBetMoney = opponentBetMoney = allBetMoney = 0;
    playerBetOver = opponentHaveNoEnoughMoney = counting_ = false;
    then_ = nullptr;
    enter(Stage::Idle);

    // The more the player wins, the stronger the opponent.
    const float won = 100 * LocalDB::getEventCasinoRateOfWinning(); // percent
    opponentPlayerType = LocalDB::isFirestPlayCasino() ? DummyPlayerType::VegetableDog
                         : won >= 80                   ? DummyPlayerType::Good
                         : won >= 60                   ? DummyPlayerType::LittleGood
                         : won >= 40                   ? DummyPlayerType::Middle
                                                       : DummyPlayerType::VegetableDog;
    const int power = maths::truncToInt(playerPower);
    // From 80 percent won the tougher range is certain, below that it comes in 67 of 100 draws.
    // With power 500, that range and a shift of 4, the search covers 506 to 534 before the
    // configured extras.
    const auto [least, most] = won >= 80 || draw(100) >= 33 ? std::pair{2, 30}
                               : won <= 20                  ? std::pair{-15, -10}
                                                            : std::pair{-5, 5};
    const int shift = draw(10);
    opponentStartScore = power + least + shift + RemoteConfigState::event_casino_extra_start_score_config;
    opponentEndScore = power + most + shift + RemoteConfigState::event_casino_extra_end_score_config;
    // The configured extras can push the start past the end; this keeps the range in order.
    if (opponentEndScore < opponentStartScore) opponentStartScore = opponentEndScore - 1;
}

void CasinoDuel::findOpponentSuccess(float power) {
    opponentPower = power;
    enter(Stage::Arriving);
    wait(2, &CasinoDuel::betStart);
}

void CasinoDuel::betStart() {
    if (stage != Stage::Arriving) return;
    // The player may start before the 2 s are over, so the pending wait must go or it would
    // outlive this call.
    then_ = nullptr;
    if (!CasinoStake::place(baseGold)) return enter(Stage::Idle);
    playerBetMoney = opponentBetMoney = baseGold;
    allBetMoney = 2 * baseGold;
    // The weaker car decides first. At equal power the opponent does so in 49 of 100 draws.
    const bool opponentFirst = playerPower > opponentPower || (playerPower == opponentPower && draw(100) >= 51);
    opponentFirst ? waitOpponentDecide() : waitPlayerDecide();
}

int CasinoDuel::betMoney() const {
    // With a base of 100 the raises cost 100, 200, 400 and so on. The doubling is done in double
    // and capped before the cast, so a high betCount cannot overflow the int.
    const double money = std::ldexp(static_cast<double>(baseGold), betCount);
    return static_cast<int>(std::min(money, static_cast<double>(std::numeric_limits<int>::max() / 4)));
}
int CasinoDuel::callMoney() const { return std::max(0, opponentBetMoney - playerBetMoney); }
bool CasinoDuel::canBet() const {
    return stage == Stage::PlayerTurn && !playerBetOver && !opponentHaveNoEnoughMoney &&
           LocalDB::gold > static_cast<float>(betMoney());
}

// --- the player's turn

void CasinoDuel::waitPlayerDecide() {
    enter(Stage::PlayerTurn);
    playerBetOver = opponentHaveNoEnoughMoney = false;
    startCountdown();
    // Both flags must be cleared before this line because canBet reads them. The chance is 9 in
    // 100, and only once two raises have been made.
    opponentHaveNoEnoughMoney = canBet() && betCount >= 2 && draw(100) >= 91;
}

bool CasinoDuel::playerBet() {
    // A tap outside the turn counts as handled, so false is left to mean that the gold was short.
    if (stage != Stage::PlayerTurn || playerBetOver || opponentHaveNoEnoughMoney) return true;
    const int money = betMoney();
    // The price and canBet must be read before playerBetOver and betCount change, as both depend
    // on them.
    const bool paid = canBet() && CasinoStake::place(money);
    playerBetOver = true;
    stopCountdown();
    ++moves;
    if (!paid) return false; // he can still call
    ++betCount;
    playerBetMoney += money;
    allBetMoney += money;
    waitOpponentDecide();
    return true;
}

void CasinoDuel::playerStartGame() {
    if (stage != Stage::PlayerTurn) return;
    if (const int owed = callMoney(); CasinoStake::place(owed)) {
        playerBetMoney += owed;
        allBetMoney += owed;
    }
    call(0.3f);
}

// --- the opponent's

void CasinoDuel::waitOpponentDecide() {
    enter(Stage::OpponentTurn);
    startCountdown();
    // The wait is 2 to 14 s, so it ends before the 15 s countdown does.
    wait(static_cast<float>(2 + draw(13)), &CasinoDuel::opponentDecides);
}

void CasinoDuel::opponentDecides() {
    stopCountdown();
    if (betCount == 0 && playerPower > opponentPower && draw(100) >= 96) return opponentEscape();
    checkAIWillBet() ? opponentBet() : opponentStartGame();
}

// Never more than the player can call.
bool CasinoDuel::checkAIWillBet() const {
    const int gold = maths::truncToInt(LocalDB::gold);
    // betCount includes the raises of both sides. At exactly the configured maximum the opponent
    // may still raise once more.
    if (playerBetMoney + betMoney() - opponentBetMoney >= gold || betCount > RemoteConfigState::event_casino_max_bet_config)
        return false;
    return gold > 1000 && draw(100) < (gold >= 5000 ? 89 : 51);
}

void CasinoDuel::opponentBet() {
    const int money = betMoney();
    opponentBetMoney += money;
    allBetMoney += money;
    ++betCount;
    waitPlayerDecide();
}

void CasinoDuel::opponentStartGame() {
    if (opponentBetMoney < playerBetMoney) {
        allBetMoney += playerBetMoney - opponentBetMoney;
        opponentBetMoney = playerBetMoney;
    }
    call(0.2f);
}

void CasinoDuel::opponentEscape() {
    // The pot has to be saved and paid before initBet sets it to zero. With no raise made yet it
    // is twice the base, 200 for a base of 100.
    escapeMoney = allBetMoney;
    CasinoStake::settle(allBetMoney);
    initBet();
    enter(Stage::Escaped);
}

// --- the end

void CasinoDuel::call(float seconds) {
    stopCountdown();
    enter(Stage::Called);
    wait(seconds, &CasinoDuel::race);
}

void CasinoDuel::race() { enter(Stage::Race); }

void CasinoDuel::leave(bool confirmed) {
    // Once the stage is Race the stake is left alone here.
    if (stage != Stage::Race) confirmed ? CasinoStake::settle() : CasinoStake::giveBack();
    initBet();
}

// --- time

void CasinoDuel::startCountdown() {
    timer = countdownTime;
    aduioTimer = static_cast<int>(countdownTime);
    counting_ = true;
}

CasinoDuel::Tick CasinoDuel::step(float seconds) {
    Tick heard = Tick::None;
    if (counting_) {
        // The first step of a turn already ticks, at 15. Seconds 15 to 4 are soft, 3 to 0 urgent,
        // and one step gives at most one tick.
        if (timer <= static_cast<float>(aduioTimer)) heard = aduioTimer-- > 3 ? Tick::Soft : Tick::Urgent;
        if (timer <= 0) {
            timer = 0;
            counting_ = false;
            playerStartGame(); // the opponent decides earlier
        } else
            timer = std::max(0.0f, timer - seconds);
    }
    // then_ is emptied before the call, because the called method may set the next wait, as
    // betStart does through waitOpponentDecide.
    if (then_ && (wait_ -= seconds) <= 0) (this->*std::exchange(then_, nullptr))();
    return heard;
}
