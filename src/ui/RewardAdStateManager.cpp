/*
 * Keeps one shared answer to whether a video can play, and locks or frees the buttons that offer
 * one. Service events, a return to the app, a regular poll and the covers' own timers lead to
 * checkNetworkAndRewardAdState(), which passes the result to each listed cover. The cover shows or
 * hides itself in updateMaskActive() and sets its button through updateBtnInteractable(). Covers
 * enter the list when they or their buttons are created.
 */
#include "ui/RewardAdStateManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/helpers/Tools.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/SceneObject.h"
#include "engine/ui/Controls.h"
#include "ui/ButtonEx.h"
#include "ui/RewardAdBtn.h"

REGISTER_COMPONENT(RewardAdStateManager);
REGISTER_COMPONENT(RewardAdBtnMask);
REGISTER_COMPONENT(RewardAdBtn);

// --- what is known

RewardAdStateManager* RewardAdStateManager::Instance() {
    // The new component stores itself in instance from created(), which has to run within add()
    // for the return below to find it.
    if (!instance) SceneObject::create("RewardAdStateManager")->add<RewardAdStateManager>();
    return instance;
}

void RewardAdStateManager::created() {
    // A second manager removes itself and its object, and leaves the first one in place.
    if (instance && instance != this) {
        setEnabled(false);
        destroy(object());
        return;
    }
    instance = this;
    object()->keepAcrossScenes();
}

void RewardAdStateManager::started() {
    pollIn_ = 2;
    VornSdkListener* services = VornSdkListener::Instance();
    network_ = services->OnNetworkStatusChanged.add(
        [this](VornSdk::NetworkStatus status) { sdkNetworkReachable = status == VornSdk::NetworkStatus::Online; });
    adverts_ = services->OnAdEvent.add([this](VornSdk::AdEventType type, int, const std::string&, int) {
        using Event = VornSdk::AdEventType;
        // Only remembered here; the covers learn of it at the next check, usually the poll in
        // frame().
        if (type == Event::RewardAdLoadCompleted) sdkVideoAdLoaded = true;
        if (type == Event::RewardAdShowFinished || type == Event::RewardAdShowFailed || type == Event::RewardAdClosed)
            checkNetworkAndRewardAdState(true); // the next one is minutes away
    });
    lifecycle_ = Engine::onLifecycle([this](Engine::Lifecycle event) {
        if (event == Engine::Lifecycle::Resumed) checkNetworkAndRewardAdState(true);
    });
}

void RewardAdStateManager::destroyed() {
    // Still 0 when started() never ran, as for a second manager: then there are no subscriptions
    // to remove.
    if (!lifecycle_) return;
    Engine::removeListener(lifecycle_);
    VornSdkListener::Instance()->OnNetworkStatusChanged.remove(network_);
    VornSdkListener::Instance()->OnAdEvent.remove(adverts_);
}

void RewardAdStateManager::frame() {
    // pollIn_ is never refilled. It delays the first poll by 2 scaled seconds; after that only the
    // real-time gap of more than one second counts, so polling goes on while the game is paused.
    if ((pollIn_ -= Clock::delta()) > 0 || Clock::realTime() - lastCheckedTime <= 1) return;
    lastCheckedTime = Clock::realTime();
    checkNetworkAndRewardAdState(false);
}

void RewardAdStateManager::addBtnMask(RewardAdBtnMask* btnMask) {
    // A cover and its button both register the same cover, so duplicates are expected here, and
    // null comes from a button without a cover.
    if (!btnMask || std::ranges::find(btnMaskList, btnMask, &Ref<RewardAdBtnMask>::get) != btnMaskList.end()) return;
    btnMaskList.push_back(btnMask);
    checkNetworkAndRewardAdState(false);
}

// With true the service is asked for a video again; with false the last known answer is used. The
// network is looked at either way.
void RewardAdStateManager::checkNetworkAndRewardAdState(bool recheckRewardAdStatus) {
    if (recheckRewardAdStatus) sdkVideoAdLoaded = VornSdk::HasRewardAd();
    // One yes is enough: the last status event or the direct question.
    const bool network = sdkNetworkReachable || VornSdk::IsNetworkConnected();
    std::erase_if(btnMaskList, [](const Ref<RewardAdBtnMask>& mask) { return !mask; });
    // By index, because a cover added during an update would invalidate iterators. Going
    // backwards, this pass does not reach such a cover, but addBtnMask() updates it itself.
    for (std::size_t i = btnMaskList.size(); i-- > 0;) btnMaskList[i]->updateUIState(network, sdkVideoAdLoaded);
}

// --- the cover

void RewardAdBtnMask::describe(Describe& d) {
    d.field("rewardAdBtn", &RewardAdBtnMask::rewardAdBtn)
        .field("videoMask", &RewardAdBtnMask::videoMask)
        .field("networkMask", &RewardAdBtnMask::networkMask)
        .field("otherMaskCtrl", &RewardAdBtnMask::otherMaskCtrl)
        .field("timeLeft", &RewardAdBtnMask::timeLeft);
}

void RewardAdBtnMask::created() {
    if (!rewardAdBtn && object()->parent()) rewardAdBtn = object()->parent()->get<RewardAdBtn>();
    RewardAdStateManager::Instance()->addBtnMask(this);
}

void RewardAdBtnMask::onEnabled() {
    lastCheckedTime = Clock::realTime();
    showTimeLeft();
}

void RewardAdBtnMask::showTimeLeft() {
    const int seconds = static_cast<int>(std::ceil(VornSdk::NextRewardAd()));
    // The text is set only when the whole second changes: 61.4 and 61.3 both round up to 62, so
    // the second call returns. The initial -1 lets the first call through, even with 0 seconds
    // left.
    if (!timeLeft || std::exchange(shownSeconds_, seconds) == seconds) return;
    timeLeft->setTerm(seconds > 0 ? "Video_Soon" : "Race_NoVideo");
    timeLeft->setParameter("VALUE", Tools::convertToMinuteTime_NoH(seconds));
}

void RewardAdBtnMask::frame() {
    showTimeLeft();
    // Real time, so a visible cover also asks in a paused race. The answer goes to all covers, not
    // just this one.
    if (Clock::realTime() - lastCheckedTime <= 5) return;
    lastCheckedTime = Clock::realTime();
    RewardAdStateManager::Instance()->checkNetworkAndRewardAdState(true);
}

// Without a network only networkMask shows; with a network but no video, only videoMask; with
// both, the whole cover goes. otherMaskCtrl can still lock the button then. It is read only here,
// so a change in it takes effect with the next update.
void RewardAdBtnMask::updateMaskActive() {
    const bool ready = networkEnabled && rewardAdEnabled;
    object()->setActive(!ready);
    if (networkMask) networkMask->setActive(!networkEnabled);
    if (videoMask) videoMask->setActive(networkEnabled && !rewardAdEnabled);
    if (rewardAdBtn) rewardAdBtn->updateBtnInteractable(ready && !(otherMaskCtrl && otherMaskCtrl->isActive()));
}

void RewardAdBtnMask::updateBtnActiveState(bool state) {
    if (state) RewardAdStateManager::Instance()->checkNetworkAndRewardAdState(true);
    // Needed after the check, too: a cover that is no longer in the manager's list gets no update
    // from there.
    updateMaskActive();
}

void RewardAdBtnMask::updateUIState(bool networkState, bool rewardAdState) {
    networkEnabled = networkState;
    rewardAdEnabled = rewardAdState;
    updateMaskActive();
}

// --- the button

void RewardAdBtn::describe(Describe& d) {
    d.field("btn", &RewardAdBtn::btn).field("rewardAdBtnMask", &RewardAdBtn::rewardAdBtnMask);
}

void RewardAdBtn::created() {
    if (!btn) btn = object()->get<Button>();
    if (!rewardAdBtnMask) rewardAdBtnMask = object()->getInChildren<RewardAdBtnMask>();
    if (btn && rewardAdBtnMask) btn->disabledColor = Color(1); // or the button would shine through its cover
    RewardAdStateManager::Instance()->addBtnMask(rewardAdBtnMask);
}
void RewardAdBtn::onEnabled() {
    if (rewardAdBtnMask) rewardAdBtnMask->updateBtnActiveState(true);
}
void RewardAdBtn::onDisabled() {
    if (rewardAdBtnMask) rewardAdBtnMask->updateBtnActiveState(false);
}

void RewardAdBtn::updateBtnInteractable(bool state) {
    if (!btn) return;
    btn->interactable = state;
    // After interactable is set, so that the button's looks follow the new state.
    if (auto* looks = btn->object()->get<ButtonEx>()) looks->updateBtnInteractiveState();
}
