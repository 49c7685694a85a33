/*
 * Follows tasks and achievements from counting to payment. updateTask and updateAchieve add to
 * counters in LocalDB, announce what has just been finished and then let checkMissionProgress
 * recount the totals. Claims go through Granting and leave a mark, so that a reward is paid once.
 * missionState is the common reading of counters and marks behind all of this. The lists of drawn
 * tasks have to be filled first, or no task is announced, counted or payable.
 */
#include "economy/Missions.h"

#include <algorithm>

#include "core/Enums.h"
#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MissionTypes.h"
#include "core/MsgFacade.h"
#include "core/PlayState.h"
#include "core/config/RemoteConfig.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "economy/Granting.h"
#include "engine/Log.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "engine/io/Settings.h"
#include "ui/GoodKind.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"

using MissionType = XGameConfigs::MissionType;
using ContentType = MissionTypes::ContentType;
using MissionSet = XGameConfigs::MissionSet;
using CarRange = XGameConfigs::CarRange;

namespace {

// Daily and weekly tasks share one pool, so an id means the same task in both. The static empty
// vector lets the function return a reference even without a config.
const std::vector<MissionSet>& poolOf(ContentType list) {
    static const std::vector<MissionSet> none;
    const XGameConfigs* config = XGameConfigs::instance;
    return !config || list == ContentType::None ? none : list == ContentType::Achieve ? config->achievements : config->dailyTasks;
}

// Achievements have no ladder and get the empty one, so loops over it simply do nothing.
const std::vector<XGameConfigs::HotPointReward>& ladderOf(ContentType list) {
    static const std::vector<XGameConfigs::HotPointReward> none;
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config) return none;
    return list == ContentType::Task       ? config->dayTaskPointRewardList
           : list == ContentType::WeekTask ? config->weekTaskPointRewardList
                                           : none;
}

// "Task done: win three races"
void announce(LanguageTerm news, LanguageTerm description, int id, int target) {
    // Ids start at 0 but the text keys at 1: id 4 reads the description that ends in 5.
    std::string mission = Localization::translate(std::string(nameOf(description)) + std::to_string(id + 1));
    // The target goes into the mission's text before that text goes into the news.
    mission = text::replace(mission, "{[VALUE]}", std::to_string(target));
    NoticeManager::SetNotice(UINoticeType::Normal, text::replace(translate(news), "{tmp}", mission));
}

// Announces the drawn tasks of this type that can be claimed and were not announced before. The
// result tells whether there were any.
bool announceTasks(const std::vector<int>& drawn, ContentType list, MissionType type) {
    bool any = false;
    for (int id : drawn) {
        const Missions::MissionState state = Missions::missionState(list, id);
        if (!state.mission || state.mission->type != type || !state.canClaim() || LocalDB::getTaskFinishTipPushState(id))
            continue;
        // Without this mark each further count of the type would announce the task again. For
        // weekly tasks missionState also reads it, to keep them done after the daily counter
        // starts anew.
        LocalDB::updateTaskFinishTipPushState(id, true);
        if (list == ContentType::Task) AnalyticsState::TrackEvent_Pim("Task", "DailyTask", "Complete", 1);
        announce(LanguageTerm::任务完成, LanguageTerm::每日任务描述, id, state.mission->completeNum);
        any = true;
    }
    return any;
}

} // namespace

// --- progress

Missions::MissionState Missions::missionState(ContentType list, int id) {
    const auto& pool = poolOf(list);
    // An id outside the pool gives a state without a mission, so callers test the mission before
    // using it.
    if (id < 0 || id >= static_cast<int>(pool.size())) return {};
    const MissionSet& mission = pool[static_cast<std::size_t>(id)];
    // Weekly tasks read the daily counter: a weekly target of 10 shows 4 after 4 today.
    const ContentType counter = list == ContentType::Achieve ? list : ContentType::Task;
    int progress = LocalDB::getMissionProgress(mission.type, counter);
    // The counter begins anew each day, but what was announced as done stays so until the week's new draw.
    if (list == ContentType::WeekTask && LocalDB::getTaskFinishTipPushState(id))
        progress = std::max(progress, mission.completeNum);
    // The claim is looked up under the list itself, so the same task can be claimed once as daily
    // and once as weekly.
    return {&mission, progress, progress >= mission.completeNum,
            LocalDB::isMissionRewardGetted(mission.type, list, mission.saveKey)};
}

void Missions::updateTask(MissionType type, int addNum) {
    LocalDB::updateMissionProgress(type, ContentType::Task, addNum);
    // Both calls stand on their own lines on purpose: joined by || directly, the weekly tasks
    // would be skipped whenever a daily one was announced.
    const bool day = announceTasks(dayTaskIdxes, ContentType::Task, type);
    const bool week = announceTasks(weekTaskIdxes, ContentType::WeekTask, type);
    if (day || week) checkMissionProgress();
}

void Missions::updateAchieve(MissionType type, int addNum) {
    LocalDB::updateMissionProgress(type, ContentType::Achieve, addNum);
    bool any = false;
    // Achievements are not drawn, so the whole pool is searched. Several may share a type with
    // different targets, and one count can finish more than one.
    for (int id = 0; id < static_cast<int>(poolOf(ContentType::Achieve).size()); ++id) {
        if (poolOf(ContentType::Achieve)[static_cast<std::size_t>(id)].type != type) continue;
        const MissionState state = missionState(ContentType::Achieve, id);
        if (!state.canClaim() || LocalDB::getAchieveFinishTipPushState(id)) continue;
        LocalDB::updateAchieveFinishTipPushState(id, true);
        AnalyticsState::TrackEvent_Pim("Task", "Achievement", "Complete", 1);
        announce(LanguageTerm::成就达成, LanguageTerm::成就描述, id, state.mission->completeNum);
        any = true;
    }
    if (any) checkMissionProgress();
}

// Recounts everything from zero instead of adjusting totals, so it can be called at any time and
// any number of times.
void Missions::checkMissionProgress() {
    curCompleteTaskCount = curCompleteAchieveCount = 0;
    missionRewardNoGettedCount = dayTaskRewardNoGettedCount = weekTaskRewardNoGettedCount = achieveRewardNoGettedCount = 0;
    // Stays -1 when no achievement waits for its claim.
    firstAchieveRewardNoGettedIdx = -1;

    auto countTasks = [](const std::vector<int>& drawn, ContentType list, int& waiting) {
        for (int id : drawn) {
            const MissionState state = missionState(list, id);
            if (!state.mission) continue;
            // The flags add up as 0 or 1. Finished tasks stay in this count after their claim; the
            // waiting count takes only those still claimable.
            curCompleteTaskCount += state.completed;
            waiting += state.canClaim();
        }
        // Ladder steps that are reached but not taken wait as well: with 60 points, steps at 20,
        // 50 and 80 and the first one taken, one is added.
        const int points = LocalDB::GetMissionHotPointScore(list);
        for (int step = 0; const auto& reward : ladderOf(list))
            waiting += !LocalDB::GetMissionHotPointRewardGotState(list, step++) && points >= reward.hotPoint;
    };
    countTasks(dayTaskIdxes, ContentType::Task, dayTaskRewardNoGettedCount);
    countTasks(weekTaskIdxes, ContentType::WeekTask, weekTaskRewardNoGettedCount);

    for (int id = 0; id < static_cast<int>(poolOf(ContentType::Achieve).size()); ++id) {
        const MissionState state = missionState(ContentType::Achieve, id);
        curCompleteAchieveCount += state.completed;
        if (!state.canClaim()) continue;
        ++achieveRewardNoGettedCount;
        // Keeps the lowest id, as later ones find the index already set.
        if (firstAchieveRewardNoGettedIdx < 0) firstAchieveRewardNoGettedIdx = id;
    }
    missionRewardNoGettedCount = dayTaskRewardNoGettedCount + weekTaskRewardNoGettedCount + achieveRewardNoGettedCount;

    // Sent once the totals are complete, so that receivers read the new numbers.
    MsgFacade::sendMsg(MsgType::UpdateNewMissionRewardTip);
    MsgFacade::sendMsg(MsgType::MissionDlgScrollToReward);
    // The update adds to the counter, so the difference is passed: a counter of 2 and 5 finished
    // tasks add 3. This goes directly to LocalDB and not through updateTask, which could call this
    // method again.
    LocalDB::updateMissionProgress(MissionType::CompleteTask, ContentType::Task,
                                   curCompleteTaskCount -
                                       LocalDB::getMissionProgress(MissionType::CompleteTask, ContentType::Task));
}

// --- rewards

bool Missions::claimMissionReward(ContentType list, int id) {
    const MissionState state = missionState(list, id);
    const auto& drawn = list == ContentType::Task ? dayTaskIdxes : weekTaskIdxes;
    // Counters are kept by type, so a task of the pool can look finished without being drawn. Only
    // drawn tasks are paid; achievements are open at all times.
    const bool offered = list == ContentType::Achieve || std::ranges::find(drawn, id) != drawn.end();
    if (!state.mission || !state.canClaim() || !offered) return false;
    const bool achievement = list == ContentType::Achieve;
    const char* event = list == ContentType::Task ? "daily_tasks_collect_reward"
                        : achievement             ? "achievements_collect_reward"
                                                  : "weekly_tasks_collect_reward";
    const std::string name = text::replace(state.mission->missionName, " ", "_");
    AnalyticsState::TrackEvent_Firebase(event, achievement ? "" : (list == ContentType::Task ? "task," : "weekly,") + name);

    // Holds the good and the claim mark together, up to the return.
    const Settings::Group together;
    Granting::claimNewGoods(state.mission->newGoods, list == ContentType::Task ? Goods::GoodSource::DayTask
                                                     : achievement             ? Goods::GoodSource::Achievement
                                                                               : Goods::GoodSource::WeekTask);
    AnalyticsState::TrackEvent_Firebase(achievement ? "achievements_collect_reward" : "daily_tasks_collect_reward");
    AnalyticsState::TrackEvent_Pim("Task", achievement ? "Achievement" : "DailyTask", "Claim", 1);
    MsgFacade::sendMsg(MsgType::UpdateNums);
    LocalDB::updateMissionRewardGetted(state.mission->type, list, state.mission->saveKey, true); // counts anew, too
    return true;
}

// The factor for ladder rewards by driving licence. It is 1 without a config, with the config
// switched off or for a licence not listed.
static int rewardRate() {
    const auto& rates = RemoteConfigState::taskRewardRateConfig;
    if (!rates || !rates->enable) return 1;
    switch (PlayState::curDrivingLicense) {
    case DrivingLicense::D:
        return rates->dLicenseRate;
    case DrivingLicense::C:
        return rates->cLicenseRate;
    case DrivingLicense::B:
        return rates->bLicenseRate;
    case DrivingLicense::A:
        return rates->aLicenseRate;
    case DrivingLicense::S:
        return rates->sLicenseRate;
    default:
        return 1;
    }
}

// Builds the steps as they are shown and paid. The goods are copies, so the rate never reaches the
// config and cannot pile up over several calls.
std::vector<Missions::LadderStep> Missions::hotPointLadder(ContentType list) {
    std::vector<LadderStep> steps;
    // A configured rate below 1 counts as 1 and cannot shrink a reward.
    const int points = LocalDB::GetMissionHotPointScore(list), rate = std::max(1, rewardRate());
    for (const auto& reward : ladderOf(list)) {
        // The number of steps built so far is the index of the next one, and the stored marks use
        // the same index.
        const int step = static_cast<int>(steps.size());
        steps.push_back(
            {reward.hotPoint, points >= reward.hotPoint, LocalDB::GetMissionHotPointRewardGotState(list, step), reward.goods});
        for (Goods::NewGoodsData& good : steps.back().goods)
            if (GoodKind::of(good).counted) good.goods_Value_Int *= rate;
    }
    return steps;
}

bool Missions::claimHotPointReward(ContentType list, int step) {
    // Built anew for the claim, so points, marks and rate are current and the sum paid is that of
    // hotPointLadder.
    const std::vector<LadderStep> steps = hotPointLadder(list);
    if (step < 0 || step >= static_cast<int>(steps.size()) || !steps[static_cast<std::size_t>(step)].canClaim()) return false;
    const bool daily = list == ContentType::Task;
    {
        const Settings::Group together;
        // Mark and goods share one group, as giveGoods asks of whoever marks a claim.
        LocalDB::UpdateMissionHotPointRewardGotState(list, step, true);
        Granting::giveGoods(
            {daily ? Goods::GoodSource::DayTask : Goods::GoodSource::WeekTask, steps[static_cast<std::size_t>(step)].goods, {}});
    }
    // The event counts chests from 1, so step 0 is reported as chest1.
    AnalyticsState::TrackEvent_Firebase(daily ? "daily_tasks_collect_chests" : "weekly_tasks_collect_chests",
                                        (daily ? "dailychest,chest" : "weeklychest,chest") + std::to_string(step + 1));
    // The step no longer waits, so the totals have to be counted again.
    checkMissionProgress();
    return true;
}

// --- look-ups

int Missions::GetAchievementCompletedCount() {
    // Counts claimed rewards: an achievement that is finished but not claimed is left out.
    return static_cast<int>(std::ranges::count_if(poolOf(ContentType::Achieve), [](const MissionSet& mission) {
        return LocalDB::isMissionRewardGetted(mission.type, ContentType::Achieve, mission.saveKey);
    }));
}

// None stands for all ranges. Hidden cars never count, which keeps the targets set from this
// number within what is on show.
int Missions::getActivatedCarCount(CarRange carRange) {
    if (!XGameConfigs::instance) return 0;
    return static_cast<int>(std::ranges::count_if(XGameConfigs::instance->cars, [carRange](const XGameConfigs::Car& car) {
        return car.displayState != XGameConfigs::DisplayState::Hide && (carRange == CarRange::None || car.carRangeId == carRange);
    }));
}

// Spare: nothing in the game calls these.

int Missions::GetDailyTaskIdxByMissionType(MissionType missionType) {
    const auto& pool = poolOf(ContentType::Task);
    const auto found = std::ranges::find(pool, missionType, &MissionSet::type);
    // An index of 0 can be the first task or a failed search; only the log line tells them apart.
    if (found != pool.end()) return static_cast<int>(found - pool.begin());
    Log::error("Error:::::::::::::::: No found Task!!" + nameOrNumber(missionType) + "    ,please Check  missionConfig!!");
    return 0;
}

int Missions::getAchieveMissionTypeIdx(MissionType missionType) {
    const auto& pool = poolOf(ContentType::Achieve);
    const auto found = std::ranges::find(pool, missionType, &MissionSet::type);
    // Here a missing type gives 0 as well, without a log line.
    return found == pool.end() ? 0 : static_cast<int>(found - pool.begin());
}
