/*
 * Works out what a race earned and writes it to LocalDB. The constructor compares the deeds with
 * the stored stars and best time, so it has to run before anything of this race is booked. book
 * then stores the bests, the tutorial's gold or a ladder's win, and for a career race goes on to
 * rate, which stores the stars and leaves the coins as unclaimed gold. pay turns that debt into
 * gold, and close does whatever of this is still open. bestsBooked_, rated_ and paid_ keep each
 * step from happening twice.
 */
#include "race/RaceResult.h"

#include <algorithm>
#include <utility>

#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "engine/Text.h"
#include "engine/io/Settings.h"

using MissionType = XGameConfigs::MissionType;

static int rewardUnit(int number) { return number * 5 + 30; }

// Places 1 to 4 give 3, 2, 1 and 0 stars, and a fifth gives -1, so users of the number must expect
// it below zero. In a duel the loser gets none.
static int starsFor(int place) { return XGlobal::matchKind().duel && place > 1 ? 0 : 4 - place; }

// Star n is worth n + 1 units, and stars won earlier are not paid again. In race number 2 a unit
// is 40: going from one star to three gives (3 + 4) * 40 = 280, and no gain gives 0.
int RaceResult::getCareerReward(int curSubLvIndex, int gotStar, int nowStar) {
    int units = 0;
    for (int star = gotStar + 1; star <= nowStar; ++star) units += star + 1;
    return units * rewardUnit(curSubLvIndex);
}

RaceResult::RaceResult(const RaceDeeds& deeds)
    : deeds(deeds), tutorial(LocalDB::hasInnerGameForceGuide), career(XGlobal::gameType == XGlobal::GameType::Normal),
      newRecord(LocalDB::isLevelBestTime(XGlobal::curBigLv, XGlobal::curSubLv, deeds.time)), win(deeds.place == 1),
      stars(starsFor(deeds.place)) {
    addRows(LocalDB::getSubLevelStar(XGlobal::curBigLv, XGlobal::curSubLv));
    for (const RaceDeeds::Row& row : rows) coins += row.coins;
    // Replaces the sum; the rows themselves stay as they are.
    if (tutorial) coins = 500;
}

void RaceResult::addRows(int starsBefore) {
    const int number = XGlobal::careerRaceNumber();
    // Above zero just when the race brought new stars. stars is then 1 to 3, so 4 - stars below is
    // the place again, and the experience goes to a third star that was not held before.
    if (const int forStars = getCareerReward(number, starsBefore, stars); forStars > 0) {
        if (stars == 3) experience = XGlobal::getMatchExp(XGlobal::curBigLv, XGlobal::curSubLv);
        const std::string place = XGlobal::getStarRankDetail(4 - stars);
        rows.push_back({text::replace(translate(LanguageTerm::完成比赛名次), "{tmp}", place), "", forStars, experience});
    }
    for (RaceDeeds::Row& row : deeds.styleRows()) rows.push_back(std::move(row));
    // A tenth of what three new stars would bring, 2 + 3 + 4 = 9 units: 36 coins in race number 2.
    const int forRecord = maths::truncToInt(static_cast<float>(rewardUnit(number) * 9) * 0.1f);
    if (newRecord && !deeds.onlyWatched) rows.push_back({translate(LanguageTerm::新记录), "", forRecord, 0, true});
}

// --- books

void RaceResult::bookBests() {
    if (std::exchange(bestsBooked_, true)) return;
    if (tutorial) return bookTutorial();
    if (!career) return bookActivity();
    LocalDB::updateLevelBestTime(XGlobal::curBigLv, XGlobal::curSubLv, deeds.time, false);
    LocalDB::updateLevelBestRank(XGlobal::curBigLv, XGlobal::curSubLv, deeds.place);
}

void RaceResult::bookTutorial() const {
    {
        // Gold and the end of the guide are stored together, so a killed game cannot keep one
        // without the other. The member tutorial still tells what this race was.
        const Settings::Group together;
        LocalDB::updateGold(static_cast<float>(coins), false);
        LocalDB::updateInnerGameForceGuide(false);
    }
    LocalDB::save();
    XGlobal::TrackEvent_Firebase("tutorial_complete");
}

ActivityMatchData RaceResult::ladderOfRace() {
    ActivityMatchData ladder;
    if (XGlobal::curCfgMatch) ladder.tag = XGlobal::curCfgMatch->newRankTag;
    return ladder;
}

void RaceResult::bookActivity() const {
    ActivityMatchData ladder = ladderOfRace();
    // Read before the win is added, so the event names the level as it stood for this race.
    XGlobal::TrackEvent_Firebase("race_event_all_over_today",
                                 "action,level_" + std::to_string(ladder.GetActivityProgressIdx() + 1));
    {
        const Settings::Group together;
        if (win) ladder.AddWinCount(1);
        XGlobal::countMission(MissionType::RaceInActivityLevel);
        RaceDeeds::useUpFreeRace();
    }
    LocalDB::save(); // the race has counted since its start: without the win it would stand as lost
}

void RaceResult::rate() {
    if (std::exchange(rated_, true)) return;
    bookBests();
    {
        const Settings::Group together; // a killed game has the stars and the debt, or neither
        if (win) XGlobal::countMission(MissionType::Rank1st);
        if (stars == 3) LocalDB::updateGet1stCount(1);
        LocalDB::updateDrivingTime(maths::truncToInt(deeds.time));
        // The clamp turns the -1 of a fifth place into 0.
        XGlobal::lastGameState = static_cast<XGlobal::LastGameState>(std::clamp(stars, 0, 4));
        if (!tutorial) {
            LocalDB::updateUnclaimedGold(coins);
            bookStars();
            RaceDeeds::wearCar();
            countMissions();
        }
        // Third place, with its one star, does not move the stored progress; in a duel it takes
        // the win.
        if (career && stars >= 2) {
            LocalDB::UpdateMaxLv(XGlobal::curlv);
            LocalDB::updateCurMaxBigLv(XGlobal::curBigLv);
        }
        offerDiamonds();
        LocalDB::updateAutoNextLevel(XGlobal::curBigLv, XGlobal::curSubLv, true);
        RaceDeeds::useUpFreeRace();
    }
    LocalDB::save();
    report();
}

void RaceResult::bookStars() {
    // Read before the update below overwrites it: experience is recalculated just the first time
    // that the third star is reached.
    const int before = LocalDB::getSubLevelStar(XGlobal::curBigLv, XGlobal::curSubLv);
    LocalDB::updateSubLevelStar(XGlobal::curBigLv, XGlobal::curSubLv, stars, false);
    if (before > 2 || stars != 3) return;
    XGlobal::calculateAllGotExp(false, true);
    licenseGrows = XGlobal::curDrivingLicense != DrivingLicense::S;
}

void RaceResult::countMissions() const {
    deeds.countMissions();
    XGlobal::countMission(MissionType::TotalCareer);
    XGlobal::countMission(MissionType::PerfectNitro, deeds.perfectNitros);
    if (const auto& mission = XGlobal::matchKind().mission) XGlobal::countMission(*mission);
    if (deeds.knockDowns > 2) XGlobal::countMission(MissionType::OneLevelKnockDown3Car);
    // Counts the gain over the stored maximum: with 3 stored and 5 now, the mission moves on by 2
    // and 5 is stored.
    if (const int more = deeds.knockDowns - LocalDB::oneLevelMaxKnockDownCar; more > 0) {
        XGlobal::countMission(MissionType::OneLevelKnockDownCar, more);
        LocalDB::updateOneLevelMaxKnockDownCar(deeds.knockDowns);
    }
}

// Once, from the third race on, a video brings diamonds.
void RaceResult::offerDiamonds() {
    const auto& offer = XGlobal::level_over_free_diamond_double_config;
    if (LocalDB::getLevelOverDiamondVideoEnableState())
        offersDiamonds = LocalDB::getLevelOverDiamondVideoState(1, 1) && offer && offer->enable;
    else if (XGlobal::curlv >= 2) {
        LocalDB::updateLevelOverDiamondVideoEnableState(true);
        offersDiamonds = true;
    }
}

// --- payout

void RaceResult::pay(Payout how) {
    if (!isPayable()) return;
    paid_ = true;
    const Settings::Group together;
    const char* source = how == Payout::Single ? "LevelClaim" : "LevelClaimDouble";
    if (how == Payout::WithDiamonds) {
        const auto& offer = XGlobal::level_over_free_diamond_double_config;
        const int diamonds = offer ? offer->Value : 0;
        LocalDB::updateDiamond(static_cast<float>(diamonds));
        XGlobal::TrackEvent_Earn_Diamonds(source, diamonds);
        LocalDB::updateLevelOverDiamondVideoState(1, 1, false);
    }
    LocalDB::updateGold(static_cast<float>(goldFor(how)));
    // Cleared in the same group that adds the gold; otherwise a game killed in between could pay
    // the debt again at its next start.
    LocalDB::updateUnclaimedGold(0);
    XGlobal::TrackEvent_Earn_Gold(source, goldFor(how));
    if (how != Payout::Single) LocalDB::updateDoubleCoinTimes(1);
}

void RaceResult::book() {
    bookBests();
    if (career && !tutorial) rate();
}

void RaceResult::close() {
    book();
    if (!isPayable()) return;
    pay(Payout::Single);
    LocalDB::save();
}
