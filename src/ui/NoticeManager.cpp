/*
 * Queues short texts, shows a network notice that hides itself again, and switches the wait mask.
 * Callers use the static SetNotice(), which finds the component through Instance() and picks the
 * method by type. setNormalTip() adds a text to normalTipList, and showStackNormalTip() shows the
 * front one, then schedules itself again until the list is empty. normalTipCoroutine tells both
 * whether a text is on the screen.
 */
#include "ui/NoticeManager.h"

#include <algorithm>
#include <cmath>

#include "core/DelayInvoke.h"
#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "vehicle/DriverDisplay.h"

REGISTER_COMPONENT(NoticeManager);

void NoticeManager::describe(Describe& d) {
    d.field("canvas", &NoticeManager::canvas)
        .field("normalNotice", &NoticeManager::normalNotice)
        .field("netWorkingNotice", &NoticeManager::netWorkingNotice)
        .field("waitMaskNotice", &NoticeManager::waitMaskNotice);
}

NoticeManager* NoticeManager::Instance() {
    if (!mInstance) {
        mInstance = World::first<NoticeManager>();
        if (mInstance) mInstance->Init();
    }
    return mInstance;
}

void NoticeManager::started() {
    // Instance() may have found this component and run Init() before; then nothing is left to do.
    if (mInstance) return;
    mInstance = this;
    Init();
}

void NoticeManager::Init() {
    if (!canvas) return;
    // A current driver display wins: the UICamera is looked up only when there is none.
    if (DriverDisplay::current) {
        if (auto* display = DriverDisplay::current->object()->get<Canvas>()) canvas->camera = display->camera;
    } else if (SceneObject* camera = World::find("UICamera"))
        canvas->camera = camera->get<Camera>();
}

void NoticeManager::SetNotice(UINoticeType type, const MsgBody& body) {
    NoticeManager* notices = Instance();
    if (!notices) return;
    if (type == UINoticeType::Normal) notices->setNormalTip(true, body.as<std::string>());
    if (type == UINoticeType::NetWorking) notices->setNetErrorTip(true);
    // Without a bool in the body the mask is switched off.
    if (type == UINoticeType::WaitMask) notices->SetWaitMaskState(body.valueOr(false));
}

bool NoticeManager::isWaiting() {
    const NoticeManager* notices = Instance();
    return notices && notices->waitMaskNotice && notices->waitMaskNotice->isActive();
}

void NoticeManager::setNormalTip(bool show, const std::string* content) {
    if (!normalNotice) return;
    normalNotice->setActive(show);
    if (!show || !content) return;
    // Once in the line is enough: a button that is hammered would keep its answer on the screen for minutes.
    if (std::ranges::find(normalTipList, *content) == normalTipList.end()) normalTipList.push_back(*content);
    // While a text shows, new ones only wait. A, B and C sent together start at 0, 2 and 4, and
    // the notice goes at 6.
    if (!normalTipCoroutine.isRunning()) showStackNormalTip();
}

void NoticeManager::showStackNormalTip() {
    normalNotice->setActive(false);
    // This runs from the very task that the handle names. Cleared here, the handle lets the next
    // setNormalTip() start at once when the list turns out to be empty.
    normalTipCoroutine = {};
    if (normalTipList.empty()) return;
    normalNotice->setActive(true);
    if (auto* animator = normalNotice->get<Animator>()) animator->play("Tip");
    if (auto* text = normalNotice->get<Text>("Text")) text->text = normalTipList.front();
    // The shown text leaves the list, so the same text can join it once more meanwhile.
    normalTipList.pop_front();
    // It passes in a paused race, too. The task ends with this component.
    normalTipCoroutine = run(DelayInvoke::RunIgnoreTimeScale([this] { showStackNormalTip(); }, 2));
}

void NoticeManager::setNetErrorTip(bool show) {
    if (!netWorkingNotice) return;
    // Compared before setActive(), so listeners hear of changes only.
    if (netWorkingNotice->activeSelf() != show) MsgFacade::sendMsg(MsgType::UpdateTipsState, show);
    netWorkingNotice->setActive(show);
    if (!show) return;
    if (auto* text = netWorkingNotice->get<Text>("Text")) {
        const float wait = VornSdk::NextRewardAd(); // what is missing is the next video, not the network
        text->setTerm(wait > 0 ? "Clip_Next" : "Network_Notice");
        // Rounded up, so that 0.3 seconds left reads as 1 and not as 0.
        text->setParameter("VALUE", Tools::convertToMinuteTime_NoH(static_cast<int>(std::ceil(wait))));
    }
    // The callback holds a Ref and tests it, because the component may be gone by then.
    DelayInvoke::DelayDo(
        [self = Ref<NoticeManager>(this)] {
            if (self) self->setNetErrorTip(false);
        },
        1, true);
}

void NoticeManager::SetWaitMaskState(bool state) {
    if (waitMaskNotice) waitMaskNotice->setActive(state);
}
