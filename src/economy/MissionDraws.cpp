// Which tasks the player has today and this week, and what a new player's store begins with.

#include <algorithm>
#include <array>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/store/StoreKeys.h"
#include "economy/Missions.h"
#include "economy/RewardVideos.h"
#include "engine/Maths.h"

using MissionType = XGameConfigs::MissionType;
using ContentType = MissionTypes::ContentType;

namespace {

// Limits a draw both when it is made and when it is read back. It is also the number of ladder
// steps that are reset.
constexpr std::size_t kMostTasks = 10;

// The draw as it was stored; empty when it cannot be read.
std::vector<int> readDraw(const std::string& stored) {
    // The highest valid task index, or -1 without a config or without tasks, which makes the
    // result empty.
    const int last = XGameConfigs::instance ? static_cast<int>(XGameConfigs::instance->dailyTasks.size()) - 1 : -1;
    std::vector<int> tasks;
    if (last < 0 || stored.empty()) return tasks;
    for (const std::string& entry : text::split(stored, ",")) {
        const std::optional<int> task = text::parseInt(entry);
        // One entry that is no number discards the whole draw, and InitTaskData then makes a new
        // one.
        if (!task) return {};
        // Keeps indexes valid when the task list is shorter than at the time of the draw: with 40
        // tasks a stored 57 becomes 39. Entries after the tenth are dropped.
        if (tasks.size() < kMostTasks) tasks.push_back(std::clamp(*task, 0, last));
    }
    return tasks;
}

// The claim mark is kept by type, list and saveKey, the mark of the announcement by id alone. Both
// must be cleared, or a task drawn again would count as claimed or announced already.
void forget(const XGameConfigs::MissionSet& task, int id, ContentType list) {
    LocalDB::updateMissionProgress(task.type, list, -9999999);
    LocalDB::updateMissionRewardGetted(task.type, list, task.saveKey, false);
    LocalDB::updateTaskFinishTipPushState(id, false);
}

// Stores of earlier games lack the mark of a known installation.
bool hasRaced() { return LocalDB::totalStar > 0 || LocalDB::getStatisticsMatchLevelCount() > 0; }

// Each lesson opens its button, in the garage or at the duels.
void awaitLessons() {
    // True means that the lesson is still to come. canBeDone reads four of these marks and keeps
    // tasks out of the draw while their lesson waits.
    LocalDB::updateBuyCarGuideState(true);
    LocalDB::updateUpgradeGuideState(true);
    LocalDB::updateDynamicMaintainGuideState(true);
    LocalDB::updateModGuideState(true);
    LocalDB::updateMissionGuideState(true);
    LocalDB::updateDrivingLicenseGuideState(true);
    LocalDB::updateEventGuideState(true);
    LocalDB::updateEventLeaderboardGuideState(true);
    LocalDB::updateBattlePassGuideState(true);
}

void beginNewStore() {
    LocalDB::updateVersionCode(false);
    DelayInvoke::DelayDo([] { LocalDB::hasVersionGift = LocalDB::checkHasVersionGift(); }, 0.5f);
    // A store that already has a car gets no lessons.
    if (LocalDB::getTotalUnlockedCarCount() == 0) awaitLessons();
    LocalDB::updateCloneAchievementDataState(true);
    LocalDB::updateCloneAchievementDataProState(true);
    // The upper bound is excluded, so the index is 0 to 4.
    LocalDB::updateDefAvatarIdx(rng::range(0, 5));
}

// Only ever raises the counter, by the difference: from 3 to a count of 5 it adds 2, while a count
// of 2 changes nothing. Repeated calls with the same count are therefore harmless.
void raiseAchievement(MissionType type, int count) {
    const int more = count - LocalDB::getMissionProgress(type, ContentType::Achieve);
    if (more > 0) LocalDB::updateMissionProgress(type, ContentType::Achieve, more);
}

// The two enums run in opposite directions: car range 0 gives DRangeCar, range 1 the mission
// number just before it.
MissionType ownedOf(XGameConfigs::CarRange range) { // the mission numbers run from S down to D
    return static_cast<MissionType>(static_cast<int>(MissionType::DRangeCar) - static_cast<int>(range));
}

// Some cars came without being counted.
void countOwnedCars() {
    // One counter for each car range, indexed by its enum value. Cars without a range appear only
    // in the total below.
    std::array<int, 5> owned{};
    if (const XGameConfigs* config = XGameConfigs::instance)
        for (int idx = 0; const auto& car : config->cars)
            if (LocalDB::isCarUnlocked(idx++, car.name) && car.carRangeId != XGameConfigs::CarRange::None)
                ++owned[static_cast<std::size_t>(car.carRangeId)];
    for (int range = 0; int count : owned) raiseAchievement(ownedOf(static_cast<XGameConfigs::CarRange>(range++)), count);
    raiseAchievement(MissionType::TotalCar, LocalDB::getTotalUnlockedCarCount());
}

} // namespace

// Order matters here. A new store sets its lesson marks first, because the draws leave out tasks
// whose lesson is still waiting. The achievement targets and car counts are settled before the
// final check compares them.
void Missions::InitTaskData() {
    const Settings::Group together;
    // Has to be worked out before the mark of the new installation is cleared further down.
    const bool newStore = LocalDB::isNewInstall && !hasRaced();
    if (newStore) beginNewStore();

    // The stored draw is read first, so a second start on the same day keeps its tasks. A new day,
    // a new store, a missing reset mark or an unusable text leads to a new draw.
    dayTaskIdxes = readDraw(LocalDB::getDayTaskIdx());
    if (LocalDB::isNewDay || newStore || !LocalDB::GetResetDailyTaskState() || dayTaskIdxes.empty())
        GenerateTaskData(ContentType::Task);
    LocalDB::isNewDay = false; // until the next day begins

    weekTaskIdxes = readDraw(LocalDB::GetWeekTaskIdx());
    if (LocalDB::isNewWeek || newStore || weekTaskIdxes.empty()) GenerateTaskData(ContentType::WeekTask);
    // Comes after the test of isNewWeek, which needs the mark still standing.
    LocalDB::consumeNewWeek();

    if (LocalDB::isNewInstall) LocalDB::updateNewInstallState(false);
    setAchievementCondition();
    countOwnedCars();
    checkMissionProgress();
}

// Tells whether the player can work on such a task now. A guide state that is still true means a
// lesson not yet taken, which shuts out the tasks that depend on it.
bool Missions::canBeDone(MissionType type) {
    switch (type) {
    case MissionType::TotalEvent:
    case MissionType::WinEvent:
    case MissionType::EventScore:
        // Event tasks need the lesson done and an event battle pass as well.
        return !LocalDB::eventGuideState && XGlobal::hasEventBattlePass();
    case MissionType::RaceInActivityLevel:
        return !LocalDB::eventGuideState;
    case MissionType::UpgradeCar:
        return !LocalDB::upgradeGuideState;
    case MissionType::PaintCar:
    case MissionType::RefitCar:
        return !LocalDB::modGuideState;
    case MissionType::MaintenanceCar:
        return !LocalDB::dynamicMaintainGuideState;
    case MissionType::WatchRewardAd:
        return RewardVideos::hasRewardVideos();
    default:
        return true;
    }
}

// Makes a new daily or weekly draw, resets what belongs to its tasks and stores it. Other lists
// are left alone.
void Missions::GenerateTaskData(ContentType dataType) {
    const XGameConfigs* config = XGameConfigs::instance;
    const bool daily = dataType == ContentType::Task;
    if (!config || (!daily && dataType != ContentType::WeekTask)) return;
    const Settings::Group together;
    if (daily) LocalDB::UpdateResetDailyTaskState(true);

    // A reference to the live list, so the new draw replaces the old one in place.
    std::vector<int>& tasks = daily ? dayTaskIdxes : weekTaskIdxes;
    tasks.clear();
    for (const XGameConfigs::TaskSet& set : daily ? config->fixedDayTaskList : config->fixedWeekTaskList) {
        // A copy, since lists are struck out while drawing and the config must stay whole for the
        // next draw.
        auto lists = set.taskIdxListRandomList;
        // A list is drawn as a whole, so one task that cannot be done rules out all of it. Ids
        // outside the pool do not count here; they are skipped when the list is taken over.
        std::erase_if(lists, [&](const auto& list) {
            return std::ranges::any_of(list.taskIdxList, [&](int id) {
                return id >= 0 && id < static_cast<int>(config->dailyTasks.size()) &&
                       !canBeDone(config->dailyTasks[static_cast<std::size_t>(id)].type);
            });
        });
        // Draws without putting back: two draws from three lists give two different lists. It
        // stops early when no list is left.
        for (int drawn = 0; drawn < set.spawnListCount && !lists.empty(); ++drawn) {
            const auto pick = lists.begin() + rng::range(0, static_cast<int>(lists.size()));
            for (int id : pick->taskIdxList)
                if (tasks.size() < kMostTasks && id >= 0 && id < static_cast<int>(config->dailyTasks.size())) tasks.push_back(id);
            // Comes last in the round, because erasing ends the life of the iterator pick.
            lists.erase(pick);
        }
    }
    std::string stored;
    for (int id : tasks) {
        forget(config->dailyTasks[static_cast<std::size_t>(id)], id, dataType);
        stored += (stored.empty() ? "" : ",") + std::to_string(id);
    }
    // The player is here already, so the login counts at once. It has to follow the loop above,
    // which would wipe it again for a drawn login task.
    LocalDB::updateMissionProgress(MissionType::Login, dataType, 1);
    LocalDB::UpdateMissionHotPointScore(dataType, -888888);
    for (int step = 0; step < static_cast<int>(kMostTasks); ++step)
        LocalDB::UpdateMissionHotPointRewardGotState(dataType, step, false);
    // An empty draw does not overwrite the stored text.
    if (!stored.empty()) daily ? LocalDB::setDayTaskIdx(stored) : LocalDB::SetWeekTaskIdx(stored);
}

// --- achievements

void Missions::setAchievementCondition() {
    // Writes the targets into the loaded config itself, so whatever reads completeNum later sees
    // the number of cars that are not hidden.
    if (!XGameConfigs::instance) return;
    for (XGameConfigs::MissionSet& mission : XGameConfigs::instance->achievements) {
        auto range = XGameConfigs::CarRange::None;
        // Missions for a car range always take the size of their range. TotalCar and FullLevelCar
        // do so only from a target of 30 up: with 45 visible cars a target of 50 becomes 45, while
        // a target of 10 stays.
        if (mission.type >= MissionType::SRangeCar && mission.type <= MissionType::DRangeCar)
            range =
                static_cast<XGameConfigs::CarRange>(static_cast<int>(MissionType::DRangeCar) - static_cast<int>(mission.type));
        else if ((mission.type != MissionType::TotalCar && mission.type != MissionType::FullLevelCar) || mission.completeNum < 30)
            continue;
        // At least 1, since a target of 0 for an empty range would be complete from the start.
        mission.completeNum = std::max(1, getActivatedCarCount(range));
    }
}

// Old games counted each achievement by itself, under its target.
void Missions::cloneAchievementDataPro() {
    if (!XGameConfigs::instance) return;
    const Settings::Group together;
    constexpr auto list = ContentType::Achieve;
    // Reads an old counter, whose key is made of list, type and target together.
    auto old = [](MissionType type, int target) { return Settings::getInt(store::keyText(nameOf(list), type, target)); };
    const auto& achievements = XGameConfigs::instance->achievements;
    std::vector<bool> claimed; // the old marks may have the names of new ones
    for (const XGameConfigs::MissionSet& mission : achievements) {
        // Raised first, so that the test of the claim below already sees the old progress.
        raiseAchievement(mission.type, old(mission.type, mission.completeNum));
        claimed.push_back(LocalDB::isMissionRewardGetted(mission.type, list, mission.completeNum) &&
                          LocalDB::getMissionProgress(mission.type, list) >= mission.completeNum);
    }
    // A second loop, because writing a mark in the first could change what a later achievement
    // reads as its old one.
    for (std::size_t i = 0; i < achievements.size(); ++i)
        LocalDB::updateMissionRewardGetted(achievements[i].type, list, achievements[i].saveKey, claimed[i]);
    // Goes through old counters for targets that the config no longer has, too. The highest one
    // wins: 5 under one target and 8 under another leave 8.
    for (int type = 0; type < 40; ++type)
        for (int target = 0; target < 55; ++target)
            raiseAchievement(static_cast<MissionType>(type), old(static_cast<MissionType>(type), target));
}
