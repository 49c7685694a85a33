/*
 * Runs one tour at a time, step by step. RunTutorWithName() chooses the tour, wakes its presenter
 * and calls GoNextTutor(), which ends the present step and begins the next, or ends the tour after
 * the last. The steps ask for GoNextTutor() themselves, while frame() steps in when one can't go
 * on or the interface is gone. The running tour and its step index are the state that all of these
 * share.
 */
#include "tutorial/UI_TutorManager.h"

#include "core/MsgFacade.h"
#include "engine/Clock.h"
#include "engine/motion/Animator.h"
#include "tutorial/UI_TutorData.h"
#include "tutorial/UI_TutorLayer.h"
#include "ui/UIManager.h"

namespace Pim {

UI_TutorManager::UI_TutorManager() = default;
UI_TutorManager::~UI_TutorManager() = default;

void UI_TutorManager::findLayer() {
    // A layer that is already known is kept. If there are several, the last one found is used.
    if (const UIManager* windows = UIManager::Instance(); windows && !UI_TutorLayer_)
        for (UI_TutorLayer* layer : windows->GetUIRoot()->getAllInChildren<UI_TutorLayer>(true)) UI_TutorLayer_ = layer;
}

void UI_TutorManager::created() {
    findLayer();
    UI_TutorData_ = UI_TutorData::GetData();
    if (!UI_TutorData_) Log::error("教学数据初始化失败,教学模块将无法正常使用");
    if (!UI_TutorLayer_) Log::error("教学层初始化失败,教学模块将无法正常使用");
}

void UI_TutorManager::RunTutorWithName(std::string_view name) {
    // The windows may not have been there when this was created, so a layer still unknown is
    // looked for again.
    findLayer();
    // A second tour is refused, not queued; the running one goes on.
    if (IsTutoring()) return Log::error("当前教学未结束,新教学未能正常进行!");
    UI_TutorAtomData* tour = UI_TutorData_ ? UI_TutorData_->GetTutorAtomData(name) : nullptr;
    if (!tour) return;
    if (tour->dataList_.empty()) return Log::warning("当前教学内容为空,新教学未能正常进行!");
    CurrentRunningTutorData_ = tour;
    // At -1 there is no step to end, so the first GoNextTutor() only moves to 0 and begins there.
    CurrentRunningDataIndex_ = -1;
    UIManager* windows = UIManager::Instance();
    // The presenter is looked up once and then kept in the tour. When it can't be found the tour
    // still runs, and its steps get a null Animator.
    if (!tour->tutorAnimator && !tour->tutorAnimatorName.empty() && windows) {
        const SceneObject* root = windows->GetTutorAnimatorRoot();
        const SceneObject* presenter = root ? root->child(tour->tutorAnimatorName) : nullptr;
        if (presenter) tour->tutorAnimator = presenter->get<Animator>();
        if (!tour->tutorAnimator) Log::warning("The tour '" + tour->Name + "' has lost its presenter");
    }
    if (Animator* presenter = tour->tutorAnimator) {
        presenter->object()->setActive(true);
        presenter->setInteger("State", -1);
    }
    GoNextTutor();
}

void UI_TutorManager::GoNextTutor() {
    if (!IsTutoring()) return;
    stuckTime_ = 0;
    if (UI_TutorAtomBaseData* step = CurrentRunningTutorData_->GetDataByIndex(CurrentRunningDataIndex_)) {
        // Timers stop before the step ends, so a late one can't act on the step that follows.
        step->stopTimers();
        step->OnEndTutor(UI_TutorLayer_);
    }
    // The index moves before OnBeginTutor(), so a step that asks to go on from in there ends
    // itself and not its predecessor. In a tour of 3 steps, index 3 finds no step and the tour
    // ends.
    ++CurrentRunningDataIndex_;
    if (UI_TutorAtomBaseData* step = CurrentRunningTutorData_->GetDataByIndex(CurrentRunningDataIndex_))
        step->OnBeginTutor(UI_TutorLayer_, CurrentRunningTutorData_->tutorAnimator);
    else
        EndCurrentTutor();
}

void UI_TutorManager::EndCurrentTutor() {
    if (!IsTutoring()) return;
    // The message needs the tour's name, so it has to go out before the pointer is cleared below.
    MsgFacade::sendMsg(MsgType::OnGuideEnd, CurrentRunningTutorData_->Name);
    if (Animator* presenter = CurrentRunningTutorData_->tutorAnimator) presenter->object()->setActive(false);
    if (UI_TutorLayer_) UI_TutorLayer_->object()->setActive(false); // whatever the last step was
    CurrentRunningTutorData_ = nullptr;
    CurrentRunningDataIndex_ = -1;
}

// A control that went away, or never was there, must not lock the interface.
void UI_TutorManager::frame() {
    if (!IsTutoring()) return;
    UI_TutorAtomBaseData* step = CurrentRunningTutorData_->GetDataByIndex(CurrentRunningDataIndex_);
    if (!UIManager::Instance()) { // the garage was left
        // The layer is gone with the windows, so every OnEndTutor() must cope with null. The
        // remaining steps are not begun.
        if (step) {
            step->stopTimers();
            step->OnEndTutor(nullptr);
        }
        return EndCurrentTutor();
    }
    constexpr float kPatience = 2; // windows open and close meanwhile
    // Only an unbroken wait counts, since one frame in which the step can go on sets it back to 0.
    // At 0.5 s a frame, the fourth blocked frame reaches 2 and the step is skipped.
    stuckTime_ = !step || step->canGoOn() ? 0 : stuckTime_ + Clock::unscaledDelta();
    if (stuckTime_ < kPatience) return;
    Log::warning("Step " + std::to_string(CurrentRunningDataIndex_) + " of the tour '" + CurrentRunningTutorData_->Name +
                 "' waits for something that is not there");
    // Only the blocked step is given up; the tour carries on with the next one, whose wait starts
    // from 0.
    GoNextTutor();
}

} // namespace Pim
