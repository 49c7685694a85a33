/*
 * Leads from the title picture into the game. show() starts a limited wait for the services; an
 * answer or the end of that wait calls loadLocalCarAB(), which loads the cars one group at a time
 * and counts them. When the count reaches the number of configured cars, enter() waits for the
 * renderer and goes on as a guest through onTouristLogin() to onStart(). That opens the first
 * lesson or the garage. Callbacks that can outlast the screen hold a Ref to it and test it first.
 */
#include "app/UIMainMenu.h"

#include <algorithm>

#include "app/LocalServer.h"
#include "content/AssetBundleTool.h"
#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/helpers/LogUtil.h"
#include "core/services/VornSdk.h"
#include "engine/Describe.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Ui.h"
#include "engine/ui/WorldCover.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

REGISTER_COMPONENT(UIMainMenu);

namespace {
constexpr float kLongestWait = 5; // seconds for the services
constexpr float kIntro = 2;       // seconds of the title picture's entrance
} // namespace

// Ties names in the scene's data to members and handlers. The strings have to match that data,
// whatever the members are called.
void UIMainMenu::describe(Describe& d) {
    BaseUI::describe(d);
    d.field("loadingSlider", &UIMainMenu::loadingSlider)
        .field("maskBtn", &UIMainMenu::maskBtn)
        .field("touristBtn", &UIMainMenu::touristBtn)
        .field("facebookBtn", &UIMainMenu::facebookBtn)
        .field("progressPanel", &UIMainMenu::progressPanel)
        .field("progressBar", &UIMainMenu::progressBar)
        .field("progressBarMaxWidth", &UIMainMenu::progressBarMaxWidth)
        .field("progressTxt", &UIMainMenu::progressTxt)
        .handler("fbUserAutoLogin", &UIMainMenu::fbUserAutoLogin)
        .handler("onFBLogin", &UIMainMenu::onFBLogin)
        .handler("TouristAutoLogin", &UIMainMenu::TouristAutoLogin);
}

void UIMainMenu::created() {
    MsgFacade::registorMediator(this);
    if (!maskBtn && object()->parent()) maskBtn = object()->parent()->child("WaitMask");
}
void UIMainMenu::destroyed() { MsgFacade::removeMediator(this); }

void UIMainMenu::show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) {
    BaseUI::show(showCompleteEvent, hideCompleteEvent, data);
    // The mask stays up while either of the two answers is missing.
    updateWaitMaskState(!LocalDB::extraDataGetted || !LocalDB::eventSyncSuccess);
    if (loadingSlider) loadingSlider->object()->setActive(true);
    if (progressPanel) progressPanel->setActive(true);
    for (SceneObject* login : {touristBtn.get(), facebookBtn.get()})
        if (login) login->setActive(false);
    if (AudioPlayer* player = AudioPlayer::Instance()) player->playMusic(std::string("xuanche"));
    // The wait runs beside everything below and is not stopped by an early answer;
    // loadLocalCarAB() ignores the second call.
    run(endWaiting());

    restart("Cover/In", true);
    restart("Cover/Idle", false);
    // Changes from the entrance to the idle picture once the entrance has had its two seconds.
    tween::timer(this, kIntro, [this] {
        restart("Cover/In", false);
        restart("Cover/Idle", true);
    });
    updateLoadingProgress(0.0f);
    LocalServer::start();
}

// Its animation starts anew with the object.
void UIMainMenu::restart(const char* picture, bool shown) {
    SceneObject* cover = object()->child(picture);
    if (!cover) return;
    cover->setActive(false);
    cover->setActive(shown);
}

// Without an answer of the services the game goes on alone.
Task UIMainMenu::endWaiting() {
    co_await seconds(kLongestWait);
    updateWaitMaskState(false);
    loadLocalCarAB();
}

void UIMainMenu::onBack() { LocalDB::save(); }

// Either message is enough. After it the screen no longer listens, so the other one does not reach
// it.
void UIMainMenu::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId != MsgType::GetExtraDataSuccess && msgId != MsgType::SyncServerSuccess) return;
    MsgFacade::removeMediator(this); // the first of the two counts
    updateWaitMaskState(false);
    loadLocalCarAB();
}

void UIMainMenu::updateWaitMaskState(bool state) {
    if (maskBtn) maskBtn->setActive(state);
}

// --- the cars on the device

void UIMainMenu::updateLoadingProgress(float progressValue) {
    if (progressBar) progressBar->setWidth(progressBarMaxWidth * progressValue);
    // Cut off, not rounded: 0.999 shows 99%, and 100% appears only when all is done.
    if (progressTxt) progressTxt->text = std::to_string(maths::truncToInt(progressValue * 100)) + "%";
}

// Can be reached both by a message and by the end of the wait. The exchange sets the flag and
// tells whether it was set before, so the loading starts once for this screen.
void UIMainMenu::loadLocalCarAB() {
    if (std::exchange(localCarABLoading, true)) return;
    Action cars = [self = Ref<UIMainMenu>(this)] {
        if (self) self->loadCars();
    };
    // With a content tool the cars wait until its Init() reports back; without one they are looked
    // up at once.
    if (AssetBundleTool* content = AssetBundleTool::wanted())
        content->Init(cars);
    else
        cars();
}

void UIMainMenu::loadCars() {
    std::vector<XGameConfigs::Car*> cars;
    if (XGameConfigs::instance)
        for (XGameConfigs::Car& car : XGameConfigs::instance->cars) cars.push_back(&car);
    // With no cars no group would ever report, so a call that adds nothing makes the count of 0
    // equal the total of 0 and finishes the loading.
    if (cars.empty()) updateLoadingProgress(0, "");
    for (XGameConfigs::Car* car : cars) {
        // A car without a name has nothing to load but is part of the total, so it has to count or
        // the end would never be reached.
        if (car->name.empty()) {
            updateLoadingProgress(1, "");
            continue;
        }
        LogUtil::LogStep("checkCarRangeABExist : " + car->name + " " + car->standard + " " + car->lowpoly);
        // A group that loads already never reports back: its car counts at once, and a late answer counts nothing.
        auto counted = std::make_shared<bool>(false);
        // Both the callback and the direct call below may run for one car; the shared flag lets
        // the first one count. It is shared because the callback can outlive this loop.
        Action count = [self = Ref<UIMainMenu>(this), counted, name = car->abName] {
            if (self && !std::exchange(*counted, true)) self->updateLoadingProgress(1, name);
        };
        const auto& loading = XGlobal::loadingLocalABGroupNameList;
        // Asked before the call below, so that it tells whether the group was loading already and
        // not whether this call has started it.
        bool busy = std::ranges::find(loading, car->abName) != loading.end();
        XGlobal::checkCarRangeABExist(car->abName, {car}, {}, {}, count, true);
        if (busy) count();
    }
}

// Adds finished cars and shows their share: 10 of 40 give 0.25, or 25%. At the full count it
// starts the way into the game.
void UIMainMenu::updateLoadingProgress(int addLoadedCount, const std::string&) {
    int all = XGameConfigs::instance ? static_cast<int>(XGameConfigs::instance->cars.size()) : 0;
    totalLoadedCount += addLoadedCount;
    updateLoadingProgress(all > 0 ? static_cast<float>(totalLoadedCount) / static_cast<float>(all) : 1.0f);
    // Cars count one at a time, so equality is met once. A car counted twice would open the game
    // before the last one is there.
    if (totalLoadedCount != all) return;

    XGlobal::readDecalAB();
    localCarABLoadCompleted = true;
    if (progressPanel) progressPanel->setActive(false);
    updateLoadingProgress(1.0f);
    run(enter());
    AssetBundleTool* content = AssetBundleTool::Instance;
    XGameConfigs* config = XGameConfigs::instance;
    if (!content || !config) return;
    const auto& shared = config->dynamicMaterial;
    if (shared.material.empty() && XGlobal::instance) // not on this screen, which may close before it arrives
        XGlobal::instance->run(content->GetPrefabByName(shared.abName, shared.materialName, [](const std::string& found) {
            // Looked up again because the configuration may have gone by the time the material is
            // found.
            if (XGameConfigs::instance) XGameConfigs::instance->dynamicMaterial.material = found;
        }));
    content->fetch({config->decalABGroupName}, config->decalABGroupName, {}, {}, true, 15);
}

// --- into the game

// As soon as the garage can be drawn.
Task UIMainMenu::enter() {
    co_await nextFrame();                 // the renderer has seen what lies behind the title
    while (!WorldCover::isWorldReady()) { // long only at the very first start
        parts::show(object(), "Preparing", true);
        co_await nextFrame();
    }
    onTouristLogin();
}

void UIMainMenu::onTouristLogin() {
    LogUtil::LogStep("onTouristLogin");
    XGlobal::logoutFB({});
    XGlobal::TrackEvent_Pim("Login", "Tourists", "Success");
    // The stored flag makes this event go out once per player, not at each start. onFBLogin() uses
    // the same flag, so whichever login comes first is the one counted.
    if (!LocalDB::getFirstChoiseLoginDottingState()) {
        LocalDB::updateFirstChoiseLoginDottingState(true);
        XGlobal::TrackEvent_Firebase("first_tourist_login");
    }
    onStart();
}

void UIMainMenu::onStart() {
    LogUtil::LogStep("UIMainMenu onStart");
    XGlobal::requestRemoteConfig();
    hide({});
    // A new player goes straight to the lessons; the return keeps the garage from opening over
    // them.
    if (LocalDB::hasInnerGameForceGuide) {
        LogUtil::LogStep("UIMainMenu sendMsg:ShowGuideScene");
        MsgFacade::sendMsg(MsgType::ShowGuideScene);
        XGlobal::TrackEvent_Firebase("tutorial_begin");
        return;
    }
    UIManager* windows = UIManager::Instance();
    // Not opened a second time when it is on top already.
    if (windows && windows->GetTopUIName() != nameOf(UIScreen::Garage)) windows->ShowUI(UIScreen::Garage);
}

// Spare: nothing in the game calls these.

void UIMainMenu::fbUserAutoLogin() {
    if (!LocalDB::isFBUser) return;
    updateWaitMaskState(true);
    // Takes the mask away after the wait even if the login never answers.
    run(DelayInvoke::Run([this] { updateWaitMaskState(false); }, kLongestWait));
    onFBLogin();
}

void UIMainMenu::onFBLogin() {
    if (loginFBSucceess) return;
    XGlobal::TrackEvent_Pim("Login", "Tourists", "Click");
    if (!LocalDB::getFirstChoiseLoginDottingState()) {
        LocalDB::updateFirstChoiseLoginDottingState(true);
        XGlobal::TrackEvent_Firebase("first_fb_login");
    }
    autoEnter = true;
    Action done = [self = Ref<UIMainMenu>(this)] {
        if (!self) return;
        self->loginFBSucceess = true;
        self->autoLoginAndLoadingABCompleted = localCarABLoadCompleted;
        if (localCarABLoadCompleted && self->autoEnter) self->loginFBCallback();
    };
    // Somebody who is logged in already gets the same continuation at once, without asking the
    // network.
    if (XGlobal::fbLoginState || VornSdk::IsLogin())
        done();
    else
        XGlobal::loginFB(done);
}

// Goes into the game after the login, or without it if autoEnter is still set. The flag is cleared
// afterwards, so a failed later call does not enter again.
void UIMainMenu::loginFBCallback() {
    updateWaitMaskState(false);
    if (XGlobal::fbLoginState || VornSdk::IsLogin()) {
        XGlobal::TrackEvent_Pim("Login", "Tourists", "Success");
        XGlobal::fbLoginState = true;
        onStart();
        XGlobal::initMyFbData(false);
    } else if (autoEnter)
        onStart();
    autoEnter = false;
}
