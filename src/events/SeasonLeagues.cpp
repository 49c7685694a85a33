// What a score is worth in the current season: a league, a step within it, and the cars that may race.

#include <algorithm>

#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "events/SeasonState.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "online/ZubEventTable.h"
#include "race/RaceState.h"
#include "ui/LanguageTerm.h"

using League = XGameConfigs::EventLevelType;
using Range = XGameConfigs::CarRange;

namespace {

// Without a season the result is a static empty list, so callers can loop over the reference with
// no test for null.
const std::vector<XGameConfigs::EventLevel>& leagues() {
    static const std::vector<XGameConfigs::EventLevel> none;
    const auto* season = XGameConfigs::season();
    return season ? season->eventLevels : none;
}

// All steps of the season, one league after the other. They are counted from 1.
struct Steps {
    // Runs parallel to leagueOf: level n is found at index n - 1 in both.
    std::vector<int> scores;
    std::vector<League> leagueOf;
    int beyond = 0; // past the last step every so many points count as one more

    Steps() {
        int before = 0;
        for (const auto& league : leagues()) {
            // Holds the last score of the leagues before this one, so it must be taken before this
            // league adds its own steps.
            if (!scores.empty()) before = scores.back();
            for (const auto& step : league.lowLevels) {
                scores.push_back(step.score);
                leagueOf.push_back(league.levelType);
            }
        }
        // The distance from the end of the league before to the last step. Leagues with the steps
        // 0, 100 / 200, 300 / 500 give 500 - 300 = 200. It stays 0 without steps, which is why it
        // is tested before any division.
        if (!scores.empty()) beyond = scores.back() - before;
    }
    int count() const { return static_cast<int>(scores.size()); }
    int reached(int score) const {
        // The count is also the number of the highest step reached, provided that the scores rise
        // from step to step.
        return static_cast<int>(std::ranges::count_if(scores, [=](int s) { return s <= score; }));
    }
    bool has(int level) const { return level >= 1 && level <= count(); }
    // Level 0, meaning no step reached yet, has the score 0, so the differences below need no
    // special case.
    int scoreOf(int level) const { return has(level) ? scores[static_cast<std::size_t>(level - 1)] : 0; }
};

} // namespace

std::string SeasonState::seasonTag() { return XGameConfigs::season() ? ZubEventTable::dataKey(XGameConfigs::seasonTag()) : ""; }
int SeasonState::seasonScore() {
    const std::string tag = seasonTag();
    // Without a season there is no key to look up, and the score is 0.
    return tag.empty() ? 0 : LocalDB::getEventScore(tag);
}

League SeasonState::getEventLevelType(int score) {
    // Searched from the highest league down; the first one whose opening step is reached wins.
    // Leagues without steps are passed over, and a score below all of them falls back to Branze.
    for (auto league = leagues().rbegin(); league != leagues().rend(); ++league)
        if (!league->lowLevels.empty() && league->lowLevels.front().score <= score) return league->levelType;
    return League::Branze;
}

int SeasonState::getEventTotalLevel(int score, bool calcAllLevel) {
    const Steps steps;
    // With the steps 0, 100, 200, 300, 500 and beyond = 200, a score of 950 reaches 5 steps and is
    // 450 over. 450 / 200 adds 2, so the total is 7, or 5 without calcAllLevel.
    const int reached = steps.reached(score), over = score - steps.scoreOf(steps.count());
    return calcAllLevel && steps.beyond > 0 && over > 0 ? reached + over / steps.beyond : reached;
}

int SeasonState::getNextEventLevelNeedScore(int score, bool calcAllLevel) {
    const Steps steps;
    const int reached = steps.reached(score);
    if (reached < steps.count()) return steps.scoreOf(reached + 1) - score;
    // In the same example 950 lacks 200 - 450 % 200 = 150 points. At exactly 700 the remainder is
    // 0 and the full 200 are still to go, so the result is not 0 there.
    return calcAllLevel && steps.beyond > 0 ? steps.beyond - (score - steps.scoreOf(reached)) % steps.beyond : 0;
}

int SeasonState::getNextEventLevelNeedAllScore(int score, bool calcAllLevel) {
    const Steps steps;
    const int reached = steps.reached(score);
    // The full width of the step in progress, to set against what getNextEventLevelNeedScore says
    // is missing: at 120 points it is 200 - 100 = 100, of which 80 are missing.
    if (reached < steps.count()) return steps.scoreOf(reached + 1) - steps.scoreOf(reached);
    return calcAllLevel ? steps.beyond : 0;
}

League SeasonState::getEventLevelTypeByTotalLevel(int level) {
    const Steps steps;
    return steps.has(level) ? steps.leagueOf[static_cast<std::size_t>(level - 1)] : League::Branze;
}

bool SeasonState::checkNextLevelIsGrandChampion(int score) {
    const Steps steps;
    // True only on the last step but one; once the final step is reached it is false again.
    return steps.count() > 0 && steps.reached(score) + 1 == steps.count();
}

std::string SeasonState::getEventLevelDescription(League eventLevel) {
    constexpr LanguageTerm names[] = {LanguageTerm::段位青铜,  LanguageTerm::段位白银, LanguageTerm::段位黄金,
                                      LanguageTerm::段位铂金,  LanguageTerm::段位钻石, LanguageTerm::段位冠军,
                                      LanguageTerm::段位总冠军};
    // The league's number is the index, so the names must stay in the order of the enum. A
    // negative value turns into a huge one and ends as "Null" too.
    const auto at = static_cast<std::size_t>(eventLevel);
    return at < std::size(names) ? translate(names[at]) : "Null";
}

// --- cars

Range SeasonState::getEventCanUseMaxLevelCarRange(League eventLevel) {
    if (nameOf(eventLevel).empty()) return Range::D;
    // League and car range share their numbers; leagues numbered above S are held at S.
    return static_cast<Range>(std::min(static_cast<int>(eventLevel), static_cast<int>(Range::S)));
}

League SeasonState::getLowestEventLevelUseCar(Range carRange) {
    return carRange >= Range::D && carRange <= Range::S ? static_cast<League>(carRange) : League::Branze;
}

// Spare: nothing in the game calls these.

int SeasonState::getEventLevel(int score) {
    const Steps steps;
    const int reached = steps.reached(score);
    // Needed before end - 1, which would otherwise point in front of the first element.
    if (reached == 0) return 0;
    const auto end = steps.leagueOf.begin() + reached;
    // Counts from 0 within the league: if the score has reached two steps of its current league,
    // the result is 1.
    return static_cast<int>(std::count(steps.leagueOf.begin(), end, *(end - 1))) - 1;
}

int SeasonState::getEventLevelBaseScore(int totallevel) { return Steps().scoreOf(totallevel); }

bool SeasonState::checkPlayerCanUseThisCarInEvent(int carIdx) {
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    // The car is tested before its range is read, and the player before his score is used below.
    if (!car || static_cast<int>(RaceState::curDrivingLicense) < static_cast<int>(car->carRangeId) || !OnlineState::myselfPlayer)
        return false;
    return car->carRangeId <= getEventCanUseMaxLevelCarRange(getEventLevelType(OnlineState::myselfPlayer->curEventScore()));
}

std::vector<XGameConfigs::Car*> SeasonState::getEventCanUseCarList(League eventLevel) {
    std::vector<XGameConfigs::Car*> allowed;
    // Taken by reference, because the returned pointers lead into the catalogue and do not own the
    // cars.
    for (XGameConfigs::Car& car : catalogue::cars())
        if (car.carRangeId <= getEventCanUseMaxLevelCarRange(eventLevel)) allowed.push_back(&car);
    return allowed;
}
