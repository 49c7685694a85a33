/*
 * Ties races, tasks, chests and seasons to their names in the data and holds the few rules these
 * records carry themselves. Copying a race deliberately loses part of it, chest totals are summed
 * up in the shared chest record, and a season passes its leaderboard tag on to its races. The time
 * left is measured against the stored server time, not the device clock.
 */
#include "core/config/MatchRecords.h"

#include "core/MatchKind.h"
#include "core/config/ConfigAssets.h"
#include "core/helpers/Tools.h"
#include "core/services/ServerFacts.h"
#include "engine/Describe.h"

// Both ways of setting the strength are read: a performance above 0 takes precedence over the four
// levels, which then have no effect.
void MatchRecords::Racer::describe(Describe& d) {
    d.field("uid", &Racer::uid)
        .field("name", &Racer::name)
        .field("carIndex", &Racer::carIndex)
        .field("carName", &Racer::carName)
        .field("carColorIdx", &Racer::carColorIdx)
        .field("performance", &Racer::performance)
        .field("topSpdLevel", &Racer::topSpdLevel)
        .field("accLevel", &Racer::accLevel)
        .field("nosSpdLevel", &Racer::nosSpdLevel)
        .field("handleLevel", &Racer::handleLevel);
}

void MatchRecords::ObstacleAiCarSet::describe(Describe& d) {
    d.field("clockwise", &ObstacleAiCarSet::clockwise).field("detectable", &ObstacleAiCarSet::detectable);
}

void MatchRecords::ABSceneConfig::describe(Describe& d) {
    d.field("abName", &ABSceneConfig::abName).field("sceneName", &ABSceneConfig::sceneName);
}

// Also lists the members inherited from MatchSetUp, which has no describe of its own. The two
// reward sets are not among the fields, so they never come from the data.
void MatchRecords::Match::describe(Describe& d) {
    d.field("type", &Match::type)
        .field("scene", &Match::scene)
        .field("newShowSceneName", &Match::newShowSceneName)
        .field("lastShowSceneName", &Match::lastShowSceneName)
        .field("playerStartIdx", &Match::playerStartIdx)
        .field("unlockStarNum", &Match::unlockStarNum)
        .field("lap", &Match::lap)
        .field("needCarName", &Match::needCarName)
        .field("needCarIdx", &Match::needCarIdx)
        .field("needCarRange", &Match::needCarRange)
        .field("needCarsIdx", &Match::needCarsIdx)
        .field("racers", &Match::racers)
        .field("needPerformance", &Match::needPerformance)
        .field("obstacleAiCars", &Match::obstacleAiCars)
        .field("timeStar", &Match::timeStar)
        .field("roadNameSuffix", &Match::roadNameSuffix)
        .field("newMatchImgUrl", &Match::newMatchImgUrl)
        .field("lastMatchImgUrl", &Match::lastMatchImgUrl)
        .field("startTime", &Match::startTime)
        .field("finishTime", &Match::finishTime)
        .field("lastRankTag", &Match::lastRankTag)
        .field("newRankTag", &Match::newRankTag)
        .field("myNewRank", &Match::myNewRank)
        .field("antiClockwise", &Match::antiClockwise)
        .field("rainEffect", &Match::rainEffect)
        .field("endPathNodeIdx", &Match::endPathNodeIdx);
}

// Defined here because the header only declares MatchKind, and returning it by value needs the
// full type.
MatchKind MatchRecords::MatchSetUp::kind() const { return MatchKind::of(type); }

// Only the MatchSetUp part is copied; traffic and reward sets start empty. A race with five
// traffic cars gives a copy with none, while a moved race keeps all five. The noexcept on the move
// constructor matters for this: a growing vector would otherwise copy its races and lose their
// traffic. A new member of Match has to be added here to survive a copy, one of MatchSetUp is
// copied by itself.
MatchRecords::Match::Match(const Match& other) : MatchSetUp(other) {
    // Data may give an empty list in place of the default; a copy has three entries again, so
    // places 3, 2 and 1 can be indexed. A list of one or two entries stays as it is.
    if (timeStar.empty()) timeStar = {0, 0, 0};
}

void MatchRecords::MatchLevel::describe(Describe& d) {
    d.field("name", &MatchLevel::name)
        .field("unlockStarNum", &MatchLevel::unlockStarNum)
        .field("saleCarName", &MatchLevel::saleCarName)
        .field("saleCarLevelIdx", &MatchLevel::saleCarLevelIdx)
        .field("saleCarOldPrice", &MatchLevel::saleCarOldPrice)
        .field("saleCarNewPrice", &MatchLevel::saleCarNewPrice)
        .field("unlockPrice", &MatchLevel::unlockPrice)
        .field("matches", &MatchLevel::matches);
}

void MatchRecords::MissionSet::describe(Describe& d) {
    // The key and the member differ in name because describe is already the name of the static
    // function.
    d.field("describe", &MissionSet::describeText)
        .field("type", &MissionSet::type)
        .field("completeNum", &MissionSet::completeNum)
        .field("missionName", &MissionSet::missionName)
        .field("newGoods", &MissionSet::newGoods)
        .field("saveKey", &MissionSet::saveKey);
}

void MatchRecords::TaskIdxList::describe(Describe& d) { d.field("taskIdxList", &TaskIdxList::taskIdxList); }

// Two levels of lists: each entry of taskIdxListRandomList is a whole group of tasks, and
// spawnListCount counts groups, not tasks.
void MatchRecords::TaskSet::describe(Describe& d) {
    d.field("spawnListCount", &TaskSet::spawnListCount).field("taskIdxListRandomList", &TaskSet::taskIdxListRandomList);
}

void MatchRecords::HotPointReward::describe(Describe& d) {
    d.field("hotPoint", &HotPointReward::hotPoint).field("goods", &HotPointReward::goods);
}

// percent is relative to totalPercent: a weight of 5 in a total of 20 is a quarter, not five per
// cent.
void MatchRecords::ChestGoodData::describe(Describe& d) {
    d.field("percent", &ChestGoodData::percent).field("newGoods", &ChestGoodData::newGoods);
}

// totalPercent can be read from the data, but SetAllPercent replaces it with the real sum.
void MatchRecords::ChestConfig::describe(Describe& d) {
    d.field("chestType", &ChestConfig::chestType)
        .field("chestGoods_Mod", &ChestConfig::chestGoods_Mod)
        .field("chestGoods_Decal", &ChestConfig::chestGoods_Decal)
        .field("chestGoods_NitroFx", &ChestConfig::chestGoods_NitroFx)
        .field("chestGoods_License", &ChestConfig::chestGoods_License)
        .field("chestGoods_Wheel", &ChestConfig::chestGoods_Wheel)
        .field("totalPercent", &ChestConfig::totalPercent);
}

// When firstMonth is set, BattlePassConfig::GetCloneData overwrites all of these except imgUrl, so
// authored dates and tags count only without it.
void MatchRecords::EventInfo::describe(Describe& d) {
    d.field("enable", &EventInfo::enable)
        .field("version", &EventInfo::version)
        .field("eventTag", &EventInfo::eventTag)
        .field("startTime", &EventInfo::startTime)
        .field("finishTime", &EventInfo::finishTime)
        .field("imgUrl", &EventInfo::imgUrl);
}

void MatchRecords::EventLowLevel::describe(Describe& d) {
    d.field("score", &EventLowLevel::score)
        .field("baseReward", &EventLowLevel::baseReward)
        .field("baseReward_got", &EventLowLevel::baseReward_got)
        .field("advancedReward", &EventLowLevel::advancedReward)
        .field("advancedReward_got", &EventLowLevel::advancedReward_got);
}

void MatchRecords::EventLevel::describe(Describe& d) {
    d.field("levelType", &EventLevel::levelType).field("lowLevels", &EventLevel::lowLevels);
}

void MatchRecords::BattlePassImgs::describe(Describe& d) {
    d.field("champion_freeCarImg", &BattlePassImgs::champion_freeCarImg)
        .field("champion_vipCarImg", &BattlePassImgs::champion_vipCarImg);
}

void MatchRecords::BattlePassEvent::describe(Describe& d) {
    d.field("eventInfo", &BattlePassEvent::eventInfo)
        .field("eventMatches", &BattlePassEvent::eventMatches)
        .field("eventLevels", &BattlePassEvent::eventLevels)
        .field("battlePassImgs", &BattlePassEvent::battlePassImgs);
}

// Works on the shared record, not on the chest it is named after, and throws when the chests' file
// is absent. Copies taken earlier keep their old totals.
void MatchRecords::ChestConfig::SetAllPercent() {
    const auto chests = ChestDataConfig::GetData();
    for (ChestConfig& chest : chests->chestConfig) {
        // Starting from 0 makes repeated calls harmless; otherwise each call would add the weights
        // once more, on top of a total read from the data.
        chest.totalPercent = 0;
        // Weights of all five lists share one total: 30 and 50 among the mods and 20 among the
        // wheels make 100. A further list of goods has to be added here too, or its weights would
        // be missing from the total.
        for (const auto* goods : {&chest.chestGoods_Mod, &chest.chestGoods_Decal, &chest.chestGoods_License,
                                  &chest.chestGoods_NitroFx, &chest.chestGoods_Wheel})
            for (const ChestGoodData& good : *goods) chest.totalPercent += good.percent;
    }
}

// Call it after eventTag has been set or changed, because the races hold copies of the tag.
// GetCloneData gives its seasons new tags without calling this, so until then their races keep the
// authored newRankTag. lastRankTag is left alone.
void MatchRecords::BattlePassEvent::OnEventMatchDataChange() {
    for (Match& match : eventMatches) match.newRankTag = eventInfo.eventTag;
}

// Gives 60 when the end lies at second 1000 and the server time is 940, and 0 in the second of the
// end itself, which already belongs to the next monthly season. The result is only as fresh as the
// stored server time.
std::int64_t MatchRecords::EventInfo::getLeftTime() const {
    return Tools::convertDateTimeToSecond(finishTime) - ServerFacts::serverTime;
}
