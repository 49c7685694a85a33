#pragma once

#include "race/course/RaceDeeds.h"

class ActivityMatchData;

// What a race was worth to the player: decided when it is made, booked once. Windows show it and choose the payout; whatever they
// left open is booked when the scene or the game ends. Coins that are not claimed yet are stored as a debt together with the
// stars, so that even a killed game pays them, at its next start.
class RaceResult {
public:
    enum class Payout { Single, Double, WithDiamonds };

    explicit RaceResult(const RaceDeeds& deeds); // of the current match

    const RaceDeeds deeds;
    const bool tutorial, career; // neither: a match of an activity
    const bool newRecord;        // beats the stored best time
    const bool win;
    const int stars; // 3 for the first place; 0 or less: none
    std::vector<RaceDeeds::Row> rows;
    int coins = 0;      // of all rows
    int experience = 0; // for the first three stars

    // --- known once it is rated
    bool licenseGrows = false;   // the experience counts towards the next licence
    bool offersDiamonds = false; // a video brings diamonds instead of double coins

    void book();  // at the line: bests, a ladder's win, the first race's gold, and in the career what rate() does
    void rate();  // stars, wear, tasks, debt
    void close(); // books and pays what is still open

    bool isPayable() const { return rated_ && !paid_ && !tutorial; }
    int goldFor(Payout how) const { return how == Payout::Double ? 2 * coins : coins; }
    void pay(Payout how); // once

    static int getCareerReward(int curSubLvIndex, int gotStar, int nowStar); // coins for new stars in a race of that number
    // Counts wins and races begun of the ladder that the race belongs to, whatever has been announced since.
    static ActivityMatchData ladderOfRace();

private:
    void bookBests();
    void addRows(int starsBefore);
    void bookTutorial() const;
    void bookActivity() const;
    void bookStars();
    void countMissions() const;
    void offerDiamonds();
    void report() const;
    void reportFailure() const;
    bool bestsBooked_ = false, rated_ = false, paid_ = false;
};
