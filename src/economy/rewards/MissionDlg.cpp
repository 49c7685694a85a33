/*
 * Runs the window of daily tasks, weekly tasks and achievements: three tabs, each with a list of
 * rows and perhaps a ladder. show builds the lists once, fills the rows and opens the daily tab;
 * OnTab then brings the page that shows up to date. The state comes from Missions, and messages
 * received between show and hide refresh the markers and ladders. Most methods start from
 * openList, which finds the tab that is on, and do nothing when there is none. The static
 * autoScrolling is shared with the rows, which refuse claims while it is set.
 */
#include "economy/rewards/MissionDlg.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/Action.h"
#include "core/LocalDB.h"
#include "core/MissionTypes.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Tools.h"
#include "economy/Missions.h"
#include "economy/rewards/HotPointIntro.h"
#include "economy/rewards/HotPointLadder.h"
#include "economy/rewards/MissionItem.h"
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "tutorial/TutorialState.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/Parts.h"

REGISTER_COMPONENT(MissionDlg);

void MissionDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("dayTaskBtn", &MissionDlg::dayTaskBtn)
        .field("weekTaskBtn", &MissionDlg::weekTaskBtn)
        .field("achieveBtn", &MissionDlg::achieveBtn)
        .field("taskRefreshTimePanel", &MissionDlg::taskRefreshTimePanel)
        .field("taskRefreshTimeTxt", &MissionDlg::taskRefreshTimeTxt)
        .handler("OnTab", &MissionDlg::OnTab)
        .handler("OnStep", &MissionDlg::OnStep);
}

// --- lists

static std::vector<int> idsOf(MissionTypes::ContentType type) {
    if (type == MissionTypes::ContentType::Task) return Missions::dayTaskIdxes;
    if (type == MissionTypes::ContentType::WeekTask) return Missions::weekTaskIdxes;
    // An achievement's id is its index in the config, so id and row number are the same there;
    // scrollToReward relies on it.
    std::vector<int> ids(XGameConfigs::instance ? XGameConfigs::instance->achievements.size() : 0);
    for (std::size_t i = 0; i < ids.size(); ++i) ids[i] = static_cast<int>(i);
    return ids;
}

void MissionDlg::makeLists() {
    // The tabs and pages are looked up once; later openings reuse the lists with their rows.
    if (!lists_.empty()) return;
    for (const auto& [type, tab] : {std::pair(ContentType::Task, dayTaskBtn), std::pair(ContentType::WeekTask, weekTaskBtn),
                                    std::pair(ContentType::Achieve, achieveBtn)}) {
        List list{type, tab, {}, {}, {}};
        // A tab without a page still gets its entry, with scroll and ladder left null, which is
        // why both are tested before use.
        if (SceneObject* page = tab ? tab->page.get() : nullptr) {
            list.scroll = page->get<ScrollRect>("List");
            list.ladder = page->get<HotPointLadder>("Ladder");
        }
        lists_.push_back(std::move(list));
    }
}

void MissionDlg::refreshRows() {
    for (List& list : lists_) {
        SceneObject* origin = list.scroll ? list.scroll->content->object()->child("Item") : nullptr;
        if (!origin) continue;
        // The template is hidden, not removed, because later calls copy it again when there are
        // more ids than rows.
        origin->setActive(false);
        const std::vector<int> ids = idsOf(list.type);
        while (list.items.size() < ids.size()) list.items.emplace_back(clone(origin, origin->parent())->get<MissionItem>());
        // Rows are added but not taken away. With 5 rows and 3 ids the last two get id -1, and
        // updateState hides a row for which it is given no mission.
        for (std::size_t i = 0; i < list.items.size(); ++i)
            list.items[i]->updateState(i < ids.size() ? ids[i] : -1, static_cast<int>(i), list.type);
    }
}

MissionDlg::List* MissionDlg::openList() {
    const auto open = std::ranges::find_if(lists_, [](const List& list) { return list.tab && list.tab->isOn(); });
    return open == lists_.end() ? nullptr : &*open;
}

// --- opening and closing

void MissionDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    makeLists();
    autoScrolling = false;
    // Undone in hide, and in destroyed for a window that goes without being hidden.
    MsgFacade::registorMediator(this);
    refreshRows();
    if (dayTaskBtn) dayTaskBtn->setIsOn(true);
    OnTab();
    MsgFacade::sendMsg(MsgType::GoOhterPage);
    teachTasks();
}

void MissionDlg::teachTasks() {
    auto* tutor = Pim::UI_TutorManager::GetInstance();
    if (tutor && !tutor->IsTutoring() && LocalDB::missionGuideState) {
        // The flag is cleared before the tutorial starts, so that the next opening doesn't start
        // it again.
        LocalDB::updateMissionGuideState(false);
        tutor->RunTutorWithName(nameOf(TutorialState::UIGuideType::Task));
    }
    // Read after the start, so that a tutorial begun just above counts as well as one that already
    // ran.
    isTutoring = tutor && tutor->IsTutoring();
}

void MissionDlg::hide(const Action& hideCompleteEvent) {
    MsgFacade::removeMediator(this);
    // The flag is static and outlives the opening: left set, it would make the rows refuse claims
    // the next time.
    autoScrolling = false;
    BasePopupUI::hide(hideCompleteEvent);
    LocalDB::save();
}

void MissionDlg::GainFocus() {
    BasePopupUI::GainFocus();
    // Missions may have moved on while another window was in front, so rows and ladders are read
    // again before the main control is chosen from them.
    refreshRows();
    UpdateHotPointUI();
    nameWaiting();
}

bool MissionDlg::CanBack() {
    for (const List& list : lists_)
        if (HotPointIntro* intro = list.ladder ? list.ladder->openIntro() : nullptr) {
            // One step back closes one panel and keeps the window; the next one finds no panel
            // open and may leave.
            intro->hide();
            return false;
        }
    return true;
}

void MissionDlg::nameWaiting() {
    const List* list = openList();
    if (!list) return;
    // A ladder's step goes before the rows. When nothing waits in either, the main control stays
    // as it was.
    if (SceneObject* step = list->ladder ? list->ladder->waiting() : nullptr) return Focus::main(step);
    for (const Ref<MissionItem>& item : list->items)
        if (item->completed && !item->rewardGetted) return Focus::main(item->object()->child("ClaimBtn"));
}

// --- tabs

void MissionDlg::OnTab() {
    const List* list = openList();
    if (!isShow || !list) return;
    parts::show(taskRefreshTimePanel, list->type != ContentType::Achieve);
    // 1 is the top of the list, so a tab opens at its first row.
    if (list->scroll) list->scroll->setVerticalNormalizedPosition(1);
    UpdateHotPointUI();
    refreshMarkers();
    nameWaiting();
    if (list->type == ContentType::Achieve) run(scrollToReward());
}

void MissionDlg::refreshMarkers() {
    auto mark = [](const Toggle* tab, int waiting) {
        if (tab) parts::show(tab->object(), "New", waiting > 0);
    };
    mark(dayTaskBtn, Missions::dayTaskRewardNoGettedCount);
    mark(weekTaskBtn, Missions::weekTaskRewardNoGettedCount);
    mark(achieveBtn, Missions::achieveRewardNoGettedCount);
}

void MissionDlg::frame() {
    const List* list = openList();
    if (!isShow || !list) return;
    // Repeated in each frame, because a drag could set the list moving again.
    if (isTutoring && list->scroll) list->scroll->StopMovement();
    if (list->type == ContentType::Achieve) return;
    const int nights = LocalDB::nightsLeft(list->type == ContentType::WeekTask);
    const std::int64_t left = nights > 0 ? WallClock::untilMidnight(nights) : 0;
    // Hours aren't wrapped at a day, since a week's tasks can be further off: 93784 seconds give
    // 26:03:04.
    parts::write(taskRefreshTimeTxt, fmt::format("{:02}:{:02}:{:02}", left / 3600, left / 60 % 60, left % 60));
}

void MissionDlg::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::UpdateNewMissionRewardTip) refreshMarkers();
    if (msgId == MsgType::MissionDlgScrollToReward && achieveBtn && achieveBtn->isOn()) run(scrollToReward());
    if (msgId == MsgType::OnHotPointValueChange) UpdateHotPointUI();
    if (msgId == MsgType::OnGuideTriggered || msgId == MsgType::OnGuideEnd) isTutoring = msgId == MsgType::OnGuideTriggered;
}

// The first achievement that can be claimed glides to the top, when it is out of sight.
Task MissionDlg::scrollToReward() {
    // The tab may change or the window close during the wait, so everything is read and checked
    // after it.
    co_await realSeconds(0.15f);
    const int id = Missions::firstAchieveRewardNoGettedIdx;
    const List* list = openList();
    if (!isShow || autoScrolling || !list || list->type != ContentType::Achieve || !list->scroll || id < 0 ||
        id >= static_cast<int>(list->items.size()))
        co_return;
    Ref<ScrollRect> scroll = list->scroll;
    const auto& row = *list->items[static_cast<std::size_t>(id)]->object()->get<RectTransform>();
    const Ref<RectTransform> rows = scroll->content;
    const Vec2 from = rows->anchoredPosition();
    // A trial move: if the rows stay where they are, the achievement is already in sight and there
    // is nothing to do.
    scroll->scrollTo(row);
    if (rows->anchoredPosition() == from) co_return;
    scroll->setVerticalNormalizedPosition(0); // seen from the end, it comes in at the top
    scroll->scrollTo(row);
    // The rows now stand at their goal. Its height is noted and they go back to the start before
    // the glide, so the trial isn't seen as a jump.
    const float to = rows->anchoredPosition().y;
    rows->setAnchoredPosition(from);
    autoScrolling = true;
    scroll->vertical = false; // nor does it take a position then: the rows themselves move
    tween::value(scroll.get(), from.y, to, 0.5f, [rows, from](float y) {
        if (rows) rows->setAnchoredPosition({from.x, y});
    }).unscaled();
    // A little longer than the glide of 0.5 seconds, so the list takes over again after the last
    // position is written.
    co_await realSeconds(0.55f);
    // The list may be gone after the wait, but the static flag has to be cleared even then.
    if (scroll) scroll->vertical = true;
    autoScrolling = false;
    nameWaiting();
}

// --- ladders

void MissionDlg::UpdateHotPointUI() {
    for (const List& list : lists_)
        if (list.ladder) list.ladder->refresh();
}

void MissionDlg::OnStep(SceneObject* step) {
    const List* list = openList();
    // The step itself knows its index: makeSteps gave it to the step's HotPointIntro through init.
    auto* intro = step->get<HotPointIntro>();
    if (list && list->ladder && intro) OnGetHotPointReward(intro->rewardIdx);
}

void MissionDlg::OnGetHotPointReward(int idx) {
    const List* list = openList();
    if (!list || !list->ladder || idx < 0 || idx >= static_cast<int>(list->ladder->steps.size())) return;
    // When the claim is refused, a click on the step works its panel of goods instead.
    if (!Missions::claimHotPointReward(list->type, idx)) list->ladder->steps[static_cast<std::size_t>(idx)]->switchState();
    UpdateHotPointUI();
}
