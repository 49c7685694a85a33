/*
 * Shows a row of rewards that the player earns one after another by watching videos. RewardTimers
 * holds the rewards and the current step; init copies that step into curRewardIdx and redraws the
 * row from it, on opening and again after each claim. A watched video claims the step it was
 * started for, and claiming the last one closes the popup. On closing, the panel shrinks towards
 * its button in the garage, and only then is the hiding reported as finished.
 */
#include "economy/rewards/VideoMainChestDlg.h"

#include "core/Action.h"
#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/helpers/Tools.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/RewardTimers.h"
#include "economy/RewardVideos.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Maths.h"
#include "engine/Object.h"
#include "engine/Task.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(VideoMainChestDlg);

// Fields and handler are registered under these strings, so their spelling has to match whatever
// refers to them.
void VideoMainChestDlg::describe(Describe& d) {
    BasePopupUI::describe(d);
    d.field("panel", &VideoMainChestDlg::panel)
        .field("leftTimeTxt", &VideoMainChestDlg::leftTimeTxt)
        .field("rewardContent", &VideoMainChestDlg::rewardContent)
        .field("watchBtn", &VideoMainChestDlg::watchBtn)
        .field("loaddingBtn", &VideoMainChestDlg::loaddingBtn)
        .handler("onClick", &VideoMainChestDlg::onClick);
}

void VideoMainChestDlg::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    // Otherwise a flyBack still waiting would reach HideAnimationEnd and end the popup just
    // reopened.
    stopTasks(); // of a closing that had begun
    BasePopupUI::show(showCompleteEvent, hideCompleteEvent, data);
    // The last closing may have left the panel tiny and moved away, so its tweens are stopped and
    // position and scale set anew.
    tween::kill(panel.get());
    panel->get<RectTransform>()->setAnchoredPosition({0, -37});
    panel->setLocalScale(Vec3(0.8f));
    tween::scale(panel, Vec3(1), 0.25f).ease(Ease::OutBack).unscaled();
    // Has to come before the next step, which tests the curRewardIdx set here.
    init();
    // The first video comes by itself, once the player has seen what it is for.
    firstVideo_ = curRewardIdx == 0 ? after(1.5f, &VideoMainChestDlg::reveiveReward) : TaskHandle();
}

void VideoMainChestDlg::init() {
    updateTime();
    RewardTimers::InitVideoMainChest();
    curRewardIdx = RewardTimers::CurVideoMainChestIdx;
    const auto& rewards = RewardTimers::videoMainChestRewards;
    for (int step = 0; step < static_cast<int>(rewards.size()); ++step) {
        SceneObject* cell = rewardContent ? rewardContent->child(static_cast<std::size_t>(step)) : nullptr;
        // Cells and rewards are paired by position; surplus rewards have no cell.
        if (!cell) break;
        const Goods::NewGoodsData& good = rewards[static_cast<std::size_t>(step)];
        if (auto* icon = cell->get<Image>("Icon")) icon->sprite = UiState::getGoodSprite(good);
        parts::write(cell, "Num", UiState::getNewGoodsDescription(good));
        // True means the reward is still to be had. At step 2, claimed cells 0 and 1 show
        // Received, cell 2 Select, and unclaimed ones from 3 on Lock.
        const bool waits = LocalDB::getVideoMainChestRewardState(step);
        parts::show(cell, "Received", !waits);
        parts::show(cell, "Lock", waits && step > curRewardIdx);
        parts::show(cell, "Select", step == curRewardIdx);
    }
    const bool left = curRewardIdx < static_cast<int>(rewards.size());
    parts::show(watchBtn, left);
    parts::show(loaddingBtn, !left);
}

void VideoMainChestDlg::updateTime() {
    parts::write(leftTimeTxt,
                 Tools::convertSecondToHMSTime(static_cast<std::int64_t>(RewardTimers::leftResetVideoMainChestTime)));
}

void VideoMainChestDlg::frame() {
    // Refreshing the text every 31st frame is enough for a display in seconds.
    if (isShow && Clock::frame() % 31 == 0) updateTime();
}

void VideoMainChestDlg::reveiveReward() {
    // Pressing the button before the automatic start would otherwise lead to a second video.
    firstVideo_.stop();
    if (!isShow || isHiding()) return;
    const int step = curRewardIdx;
    if (step >= static_cast<int>(RewardTimers::videoMainChestRewards.size())) return;
    // Steps are tracked counting from 1, so step 0 is reported as "Video_Main_Chest1".
    if (!VornSdk::HasRewardAd())
        return AnalyticsState::TrackEvent_Pim("AD_Video", "Video_Main_Chest" + std::to_string(step + 1), "Failed");
    // The step is captured, so the claim fits the video even if curRewardIdx changes, and it goes
    // through without the popup.
    RewardVideos::showRewardAd([step, self = Ref<VideoMainChestDlg>(this)] {
        RewardTimers::claimVideoMainChest(step);
        if (!self) return;
        self->init();
        if (self->curRewardIdx >= static_cast<int>(RewardTimers::videoMainChestRewards.size())) self->onBack();
    });
}

void VideoMainChestDlg::onClick(SceneObject* go) {
    if (go->name == "ReceivedBtn") reveiveReward();
    if (go->name == "Close") onBack();
}

void VideoMainChestDlg::PlayHideAnimation() {
    if (object()->isActive()) run(flyBack());
}

Task VideoMainChestDlg::flyBack() {
    constexpr float length = 0.25f;
    const UIManager* windows = UIManager::Instance();
    const BaseUI* garage = windows ? windows->GetUI(std::string(nameOf(UIScreen::Garage))) : nullptr;
    const SceneObject* button = garage ? garage->object()->descendant("VideoMainChestBtn") : nullptr;
    tween::kill(panel.get());
    tween::scale(panel, Vec3(0.05f), length).ease(Ease::InQuad).unscaled();
    // Without a visible garage button the panel just shrinks where it is.
    if (button && button->isActive()) tween::move(panel, button->position(), length).ease(Ease::InQuad).unscaled();
    // Waits in real time, as the tweens are unscaled and take the same length.
    co_await realSeconds(length);
    HideAnimationEnd();
}
