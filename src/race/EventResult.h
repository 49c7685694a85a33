#pragma once

#include <array>
#include <memory>
#include <string>

#include "core/Enums.h"
#include "core/EventTypes.h"
#include "core/Goods.h"
#include "race/course/RaceDeeds.h"

class ParsePlayer;

// What a race against one opponent was worth: decided when it is made, booked once. The pot of a betting duel is paid with the
// books. The coins of any other event race wait for the player's choice as a debt that is stored together with the points, so
// that also a killed game pays them, at its next start.
class EventResult {
public:
    enum class Payout { Single, Double, WithDiamonds };
    struct RaceData { // one of the two cars, the winner first
        std::string avatarUrl;
        int defAvatar = 0;
        std::string playerName, carName, time;
        bool isMe = false;
    };

    explicit EventResult(const RaceDeeds& deeds); // of the event race that runs

    const RaceDeeds deeds;
    const bool casino, success;
    const std::string rankTag, rankKey, bestTimeKey; // of the event; of its score list; of the stored best time
    const int matchIdx;                              // in the season
    const int milliseconds, lastBest;                // the run; the stored best, below 1: none
    const bool isNew;                                // beats it, or is the first
    const bool opponentIsAI, uploads;                // uploads: others shall race this run
    const int scoreBefore, addScore;                 // season points
    int score() const { return scoreBefore + addScore; }
    const bool diamondVideoState; // a video brings diamonds instead of double coins
    int totalCoinsNum = 0;
    int casinoMoney = 0; // the pot that was won, or the stake that was lost
    Goods::GoodsId casinoType = Goods::GoodsId::Gold;

    int lastBestRacingTime() const { return lastBest < 1 || milliseconds < lastBest ? milliseconds : lastBest; }
    std::array<RaceData, 2> raceDatas(float& opponentTime) const; // s; changed where it would contradict the result

    void book();  // points, missions, wear, money
    void close(); // books and pays what is still open
    bool isPayable() const { return booked_ && !paid_ && !casino; }
    int goldFor(Payout how) const { return how == Payout::Double ? 2 * totalCoinsNum : totalCoinsNum; }
    static int diamonds(); // of Payout::WithDiamonds
    void pay(Payout how);  // once
    void keepBestTime() const;

    int getEventReward(bool success, bool isNew) const; // coins
    int getEventSuccessReward() const;                  // the part for a win
    static float getCarRangeRatio(ConfigEnums::CarRange carRange);

private:
    void bookPoints() const;
    void bookCasino();
    void countMissions() const;
    void report() const;
    bool booked_ = false, paid_ = false;
};
