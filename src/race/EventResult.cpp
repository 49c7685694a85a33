/*
 * Settles an event race: its worth in season points and coins, what goes into the store, and the
 * rows that show both cars. The constructor fixes the outcome from the race's deeds and the values
 * stored so far. book() then writes that outcome once, paying a duel's pot at once and leaving the
 * coins of another race as a debt. pay() clears the debt by the player's choice, and close() makes
 * up for whichever of the two steps has not happened.
 */
#include "race/EventResult.h"

#include <algorithm>
#include <utility>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "engine/io/Settings.h"
#include "online/ParsePlayer.h"
#include "race/RaceTime.h"

using MissionType = XGameConfigs::MissionType;
using ContentType = MissionTypes::ContentType;
using UpStateCar = StoreEnums::UpStateCar;

namespace {

bool isCasino() { return XGlobal::eventType == XGlobal::EventType::Casino; }
std::string tagOfMatch() { return XGlobal::curCfgMatch ? XGlobal::curCfgMatch->newRankTag : ""; }

// The player's record, when it is of that event: after a betting duel, or as a season ends, he still carries another one.
const ZubEventTable* recordOf(const std::string& rankKey) {
    const auto& me = XGlobal::myselfPlayer;
    // Null for no player, no record or another list's key. The pointer does not own the record, so
    // fetch it anew once bookPoints() may have replaced the table.
    return me && me->eventTable && me->eventTable->dataTag == rankKey ? me->eventTable.get() : nullptr;
}

// Points so far; the store may know more than the record from the backend.
int ownScore(const std::string& rankKey) {
    const ZubEventTable* record = recordOf(rankKey);
    // No matching record counts as 0. With 120 in the record and 150 in the store the result is
    // 150, and the other way round too.
    return std::max(record ? record->score : 0, LocalDB::getEventScore(rankKey));
}

bool isAgainstComputer() {
    return isCasino() ? XGlobal::eventCasinoRacerIsAI : XGlobal::isDummyParsePlayer(XGlobal::opponentPlayer);
}

bool hasRun(const std::string& rankKey) { return recordOf(rankKey) && !recordOf(rankKey)->trackFile.empty(); }

bool offersDiamonds() {
    const auto& offer = XGlobal::level_over_free_diamond_double_config;
    return LocalDB::getLevelOverDiamondVideoEnableState() && LocalDB::getLevelOverDiamondVideoState(-1, -1) && offer &&
           offer->enable;
}

// The run of the own player as others will meet it.
void describeRun(ZubEventTable& run, int milliseconds) {
    const std::string car = XGlobal::getCurCarName();
    run.carName = car;
    run.time = milliseconds;
    run.accLv = LocalDB::getCarAccLevel(car);
    run.handleLv = LocalDB::getCarHandleLevel(car);
    run.topSpdLv = LocalDB::getCarTopSpeedLevel(car);
    run.nosSpdLv = LocalDB::getCarNosSpeedLevel(car);
    // Each row ties a field of the run to the kind of part the store knows. The loop copies
    // through the member pointer, so a new part needs just one more row.
    const std::pair<int ZubEventTable::*, UpStateCar> parts[] = {{&ZubEventTable::colorIdx, UpStateCar::COLOR},
                                                                 {&ZubEventTable::wheelIdx, UpStateCar::WHEEL},
                                                                 {&ZubEventTable::bumpersFIdx, UpStateCar::BumpersF},
                                                                 {&ZubEventTable::bumpersRIdx, UpStateCar::BumpersR},
                                                                 {&ZubEventTable::decalIdx, UpStateCar::Decal},
                                                                 {&ZubEventTable::exhaustIdx, UpStateCar::Exhaust},
                                                                 {&ZubEventTable::hoodIdx, UpStateCar::Hood},
                                                                 {&ZubEventTable::licenseIdx, UpStateCar::License},
                                                                 {&ZubEventTable::sideSkirtsIdx, UpStateCar::SideSkirts},
                                                                 {&ZubEventTable::tailIdx, UpStateCar::TAIL}};
    for (const auto& [field, kind] : parts) run.*field = LocalDB::getCarCurState(car, kind);
}

void raiseMissionTo(int score) {
    // Missions take an increase, not a total. At score 150 a list standing at 120 gets 30, while
    // one already at 150 or above gets nothing. The two lists are measured separately because
    // their progress can differ.
    const auto missing = [score](ContentType list) { return score - LocalDB::getMissionProgress(MissionType::EventScore, list); };
    if (const int more = missing(ContentType::Task); more > 0) XGlobal::updateTask(MissionType::EventScore, more);
    if (const int more = missing(ContentType::Achieve); more > 0) XGlobal::updateAchieve(MissionType::EventScore, more);
}

} // namespace

// Members are set in the order the class declares them, and later ones read earlier ones: addScore
// needs uploads and scoreBefore, and uploads needs success and opponentIsAI. Keep that order when
// changing the class. The old score and best time have to be read here, before book() and
// keepBestTime() change them.
EventResult::EventResult(const RaceDeeds& deeds)
    : deeds(deeds), casino(isCasino()), success(deeds.place < 2), rankTag(tagOfMatch()), rankKey(ZubEventTable::dataKey(rankTag)),
      bestTimeKey(casino ? rankKey : rankKey + std::to_string(XGlobal::curEventMatchIdx)), matchIdx(XGlobal::curEventMatchIdx),
      milliseconds(maths::truncToInt(deeds.time * 1000)), lastBest(LocalDB::getEventBestMillisecond(bestTimeKey)),
      isNew(lastBest < 1 || milliseconds < lastBest), opponentIsAI(isAgainstComputer()),
      uploads(success || (opponentIsAI && !hasRun(rankKey))), scoreBefore(ownScore(rankKey)),
      addScore(uploads ? XGlobal::getEventAddScore(success, scoreBefore) : 0), diamondVideoState(offersDiamonds()),
      totalCoinsNum(getEventReward(success, isNew)) {}

// --- coins

int EventResult::getEventReward(bool won, bool best) const {
    int style = 0;
    for (const RaceDeeds::Row& row : deeds.styleRows()) style += row.coins;
    if (!won) return style;
    const int forWin = getEventSuccessReward();
    // A best time adds a tenth to the win part and nothing to style: 1000 for the win and 200 for
    // style give 1300, or 1200 without a best time.
    return best ? maths::truncToInt(static_cast<float>(forWin) * 1.1f + static_cast<float>(style)) : forWin + style;
}

int EventResult::getEventSuccessReward() const {
    if (!XUser::instance) return 0;
    const XUser::CarData& own = XUser::instance->GetCarData(LocalDB::curCarIdx);
    const ParsePlayer nobody(nullptr, 0, false, false);
    const float theirs = (XGlobal::opponentPlayer ? *XGlobal::opponentPlayer : nobody).event().performance();
    // Own performance weighted by the car's class, plus the mean of both cars. With 1000 against
    // 1200 and a ratio of 0.5 that is 500 + 1100 = 1600, so a stronger opponent raises the reward.
    return maths::truncToInt(own.Performance() * getCarRangeRatio(own.carRange) +
                             static_cast<float>(maths::truncToInt((own.Performance() + theirs) * 0.5f)));
}

float EventResult::getCarRangeRatio(XGameConfigs::CarRange carRange) {
    static constexpr float ratios[] = {0.2f, 0.3f, 0.5f, 0.7f, 0.9f}; // D to S
    // A negative class turns into a huge index here, so the one comparison below covers both ends.
    // A class outside the table counts with ratio 1.
    const auto at = static_cast<std::size_t>(carRange);
    return at < std::size(ratios) ? ratios[at] : 1;
}

// --- books

void EventResult::book() {
    // The flag is set before the work, so a later call, such as the one in close(), books nothing
    // twice.
    if (std::exchange(booked_, true)) return;
    {
        const Settings::Group together; // a killed game has the points and the money, or neither
        XGlobal::canFreeRepair = true;
        LocalDB::updateEventDayPlayCount(1);
        if (uploads) bookPoints();
        // A duel is settled here and isPayable() refuses it later, so its totalCoinsNum is never
        // credited.
        if (casino)
            bookCasino();
        else
            LocalDB::updateUnclaimedGold(totalCoinsNum);
        countMissions();
        RaceDeeds::wearCar();
        if (success) {
            LocalDB::updateThisGameWinCount(1);
            LocalDB::updateGet1stCount(1);
        }
        XGlobal::lastGameState = success ? XGlobal::LastGameState::EventSuccess : XGlobal::LastGameState::EventFaild;
        LocalDB::updateFirstPlayEventState(false);
        LocalDB::updateDrivingTime(maths::truncToInt(deeds.time));
        RaceDeeds::useUpFreeRace();
    }
    LocalDB::save();
    report();
}

void EventResult::bookPoints() const {
    if (!casino) raiseMissionTo(score()); // a duel's list ranks cars
    LocalDB::updateEventScore(rankKey, score());
    const auto& me = XGlobal::myselfPlayer;
    if (!me || rankTag.empty()) return;
    if (!recordOf(rankKey)) me->eventTable = ZubEventTable::createEventTableByUid(me->uid(), rankKey);
    ZubEventTable& run = *me->eventTable;
    describeRun(run, milliseconds);
    run.score = score();
    run.curEventMatchIdx = matchIdx;
}

void EventResult::bookCasino() {
    success ? LocalDB::updateEventCasinoWinningCount() : LocalDB::updateEventCasinoFailedCount();
    if (success) LocalDB::updateFirstPlayCasino(false);
    const auto stake = std::exchange(XGlobal::casinoInfo, nullptr); // nobody else pays it
    if (!stake) return;
    casinoType = stake->casinoType;
    casinoMoney = success ? stake->allBetMoney : stake->playerBetMoney;
    if (!success) return;
    if (casinoType == Goods::GoodsId::Gold) LocalDB::updateGold(static_cast<float>(casinoMoney));
    if (casinoType == Goods::GoodsId::Diamond) LocalDB::updateDiamond(static_cast<float>(casinoMoney));
}

void EventResult::countMissions() const {
    if (success) XGlobal::countMission(MissionType::WinEvent);
    XGlobal::countMission(MissionType::TotalEvent);
    XGlobal::countMission(MissionType::Vs);
    deeds.countMissions();
}

void EventResult::report() const {
    if (casino) {
        // Duels are reported from 20000 up: index 3 becomes level 20003.
        const std::string level = std::to_string(XGlobal::curCasinoIdx + 20000);
        success ? XGlobal::TrackLevel_Success_Pim(level) : XGlobal::TrackLevel_Failed_Pim(level);
    }
    XGlobal::TrackEvent_Firebase(
        "race_pvp_all_over_today",
        "action,level_" + std::to_string(XGlobal::getEventTotalLevel(LocalDB::getEventScore(XGlobal::seasonTag()), false)));
    XGlobal::TrackGuideOnce("EventOver", "tutorial_first_pvp_over");
    XGlobal::TrackEvent_Firebase("race_over_daily");
}

void EventResult::keepBestTime() const {
    // book() leaves the best time alone, so the caller has to call this as well. Repeating it
    // writes the same value, since isNew was fixed at construction.
    if (isNew) LocalDB::updateEventBestMillisecond(milliseconds, bestTimeKey);
}

// --- payout

int EventResult::diamonds() {
    const auto& offer = XGlobal::level_over_free_diamond_double_config;
    return offer ? offer->Value : 0;
}

void EventResult::pay(Payout how) {
    if (!isPayable()) return;
    paid_ = true;
    // The gold and the clearing of the debt belong together: gold stored with the debt still open
    // would be paid again at the next start.
    const Settings::Group together;
    if (how == Payout::WithDiamonds) {
        // The diamonds come on top of the single coins: with 500 coins, Single and WithDiamonds
        // both credit 500 gold and Double 1000.
        LocalDB::updateDiamond(static_cast<float>(diamonds()));
        LocalDB::updateLevelOverDiamondVideoState(-1, -1, false);
        XGlobal::TrackEvent_Earn_Diamonds("PvpClaim", diamonds());
    }
    LocalDB::updateGold(static_cast<float>(goldFor(how)));
    LocalDB::updateUnclaimedGold(0);
    XGlobal::TrackEvent_Earn_Gold("PvpClaim", goldFor(how));
}

void EventResult::close() {
    book();
    if (!isPayable()) return;
    pay(Payout::Single);
    LocalDB::save();
}

// --- both cars

std::array<EventResult::RaceData, 2> EventResult::raceDatas(float& opponentTime) const {
    // Corrects an opponent's time that contradicts the place. A win in 80 s against 75 s makes it
    // 81.1 to 86.6 s; a loss in 80 s against 90 s, or against no time, makes it 73.4 to 78.9 s.
    // The reference hands the new value back to the caller.
    const bool ahead = success && deeds.time > opponentTime,
               behind = !success && (deeds.time < opponentTime || opponentTime <= 0);
    if (ahead) opponentTime = deeds.time + rng::range(1.1f, 6.6f);
    if (behind) opponentTime = std::max(deeds.time - rng::range(1.1f, 6.6f), 0.0f);
    RaceData me, rival;
    me.isMe = true;
    if (XGlobal::myselfPlayer) me.avatarUrl = XGlobal::myselfPlayer->user().avatarUrl;
    me.defAvatar = LocalDB::defAvatarIdx;
    me.playerName = XGlobal::getPlayerName();
    me.carName = XGameConfigs::carShowName(LocalDB::curCarIdx);
    me.time = raceTimeText(deeds.time);
    if (const auto& other = XGlobal::opponentPlayer) {
        rival.avatarUrl = other->user().avatarUrl;
        rival.defAvatar = other->user().defAvatar;
        rival.playerName = other->user().name;
        rival.carName = XGameConfigs::carShowName(other->event().carName);
    }
    rival.time = raceTimeText(opponentTime);
    return success ? std::array{me, rival} : std::array{rival, me};
}
