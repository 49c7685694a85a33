/*
 * Holds the one object that lives through all scenes and drives what goes on everywhere. created()
 * keeps the first instance and connects it to the services, Init() loads the player's state and
 * the texts, and frame() then moves the timers, stamina and online time forward and handles the
 * back key. The size of the window is followed from created() and frame(), and each change sets
 * the resolution anew.
 */
#include <cmath>
#include <utility>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "core/config/ConfigAsset.h"
#include "core/helpers/LogUtil.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Layers.h"
#include "engine/Log.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "engine/io/Settings.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Events.h"
#include "engine/ui/Localization.h"
#include "race/EventIntro.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/lessons/InnerTimelineGuideManager.h"
#include "race/lessons/LevelGuideManager.h"
#include "ui/RewardAdStateManager.h"

REGISTER_COMPONENT(XGlobal);

static double lastFrame = 0; // WallClock::passed() then

void XGlobal::created() {
    if (instance) { // each entry of the garage brings another one
        // Switched off before it is destroyed, and left before anything below is registered a
        // second time.
        setEnabled(false);
        destroy(object());
        return;
    }
    instance = this;
    // Set here so that the first frame does not subtract all the time that passed before this
    // object existed.
    lastFrame = WallClock::passed();
    LocalDB::loadAudioSet(); // the scene's music comes next
    object()->keepAcrossScenes();
    PlayerRecord::init();
    MsgFacade::registorMediator(this);
    curDeviceType = DeviceType::Android;

    VornSdkListener* services = VornSdkListener::Instance();
    services->OnReceiveNotificationData.add(&onReceiveNotificationData);
    services->OnDeepLinkReceived.add(&OnDeepLinkReceived);
    services->OnSNSEvent.add(&onSnsResult);
    services->OnAdEvent.add(&onAdResult);

    followScreenSize(); // the first garage is loaded before anything listens to the message
    LevelGuideManager::levelDriftCount = LevelGuideManager::levelNitroCount = 88;
    // Static because guideMatch is a bare pointer into it; the asset has to live as long as the
    // program.
    static const auto firstRace = readAsset<XGameConfigs::Match>("PIMData/FirstRace");
    guideMatch = firstRace.get();
}
void XGlobal::destroyed() { MsgFacade::removeMediator(this); }

// --- start-up of a garage entry

namespace {

std::vector<std::string> textList(const Json& data, const char* key) {
    std::vector<std::string> texts;
    for (const Json& item : json::member(data, key)) texts.push_back(json::textOf(item));
    return texts;
}

} // namespace

// Goes first through LocalDB::init(), whose loaded values the later steps build on, such as the
// flags of the copied achievements.
void XGlobal::Init() {
    LogUtil::LogStep("XGlobal Init");
    const Settings::Group together; // a new day and its tasks
    LocalDB::init();
    calculateAllGotExp(true, true);
    if (!XUser::instance && XGameConfigs::instance) new XUser; // lives as long as the process

    const Json names = json::readResource("Data/NameDict.json");
    firstNames = textList(names, "FirstName");
    lastNames = textList(names, "LastName");
    tips = textList(json::readResource("Data/Tips.json"), "Tip");

    InitTaskData();
    initSP();
    initExtraData();
    detectDeviceRatio();
    RewardAdStateManager::Instance()->init();

    if (!LocalDB::cloneAchievementDataState) LocalDB::updateCloneAchievementDataState(true);
    // The flag is stored with the player, so the copying is done once and not at each entry.
    if (!LocalDB::cloneAchievementDataProState) {
        LocalDB::updateCloneAchievementDataProState(true);
        cloneAchievementDataPro();
    }
    fix_Car_Alfieri_NameChangeDataLost();
    initMod();
    initVideoMainChestState();
    tween::timer(instance, 3, &ExpDoting);
}

// --- main loop

void XGlobal::frame() {
    followScreenSize();
    ++tempOnline;
    ++tempSP;
    // Adds the engine's frame time, while the countdowns below use the wall clock.
    LocalDB::onlineTime += Clock::delta();
    // Waits run on while the window is away.
    const double now = WallClock::passed(), before = std::exchange(lastFrame, now);
    // This countdown stands still while the game is paused, unlike the one for SP.
    if (Clock::scale() > 0) leftResetVideoMainChestTime -= now - before;
    if (leftResetVideoMainChestTime <= 0) initVideoMainChestState(); // before anybody can open it: later it would pay again
    if (SP_LeftResumeFullTime > 0) SP_LeftResumeFullTime -= static_cast<float>(now - before); // also refills in a pause
    // Subtracts whole seconds so that nothing is lost: from 10.7 to 11.2 adds 11 - 10 = 1, from
    // 11.2 to 11.7 adds 0. Cutting off the difference itself would add 0 each time.
    LocalDB::serverTime += static_cast<std::int64_t>(now) - static_cast<std::int64_t>(before);

    // Every tenth frame, so that saving does not happen in each one.
    if (tempOnline > 9) {
        tempOnline = 0;
        LocalDB::saveOnlineTime();
        updateOnlineRewardState();
    }
    if (tempSP >= 60) {
        tempSP = 0;
        // Works back from the time left until full. With a maximum of 10, 300 seconds for each and
        // 750 left, (3000 - 750) / 300 = 7.5 gives 7; a point counts only when it is complete.
        SP = maths::truncToInt((SP_MAX_VALUE * SP_RESUME_TIME - SP_LeftResumeFullTime) / SP_RESUME_TIME);
    }

    if (!Input::backPressed() || EventSystem::isTyping()) return; // there it takes back what was typed
    if (readied || !GameUI::instance)
        MsgFacade::sendMsg(MsgType::OnBack, false);
    else if (!EventIntro::skipped() && !InnerTimelineGuideManager::skipped())
        VornSdk::Toast(Localization::translate("你不能返回")); // no way back during the countdown
}

void XGlobal::handleMsg(MsgType msgId, const MsgBody&, const Action&, const Action&) {
    if (msgId == MsgType::UpdateQuality) updateQualitySetting();
}

// --- screen

// The window may grow or shrink at any time, and the picture's size is a share of it.
void XGlobal::followScreenSize() {
    // Runs each frame, so it leaves at once while the size is the same; setting the resolution is
    // for real changes.
    if (screenW == Screen::width() && screenH == Screen::height()) return;
    screenW = Screen::width();
    screenH = Screen::height();
    updateQualitySetting();
}

void XGlobal::updateQualitySetting() {
    const auto width = static_cast<float>(screenW), height = static_cast<float>(screenH);
    // Outside a race the picture has 0.8 of the window's width and height: 1920 x 1080 gives 1536
    // x 864. In a race that holds for high quality only; otherwise 0.6 gives 1152 x 648, with
    // antialiasing at 2.
    if (!loadingGameScene) {
        Screen::setResolution(static_cast<int>(std::nearbyint(width * 0.8f)), static_cast<int>(std::nearbyint(height * 0.8f)));
        Screen::setAntiAliasing(0);
    } else {
        const bool high = LocalDB::isHighQuality();
        // Reports the quality of the first race once per player.
        if (!LocalDB::GetOtherDottingState("auto_graphics")) {
            LocalDB::UpdateOtherDottingState("auto_graphics", true);
            TrackEvent_Firebase(high ? "graphics_high" : "graphics_medium");
        }
        const float share = high ? 0.8f : 0.6f;
        Screen::setResolution(static_cast<int>(width * share), static_cast<int>(height * share));
        Screen::setAntiAliasing(high ? 0 : 2);
    }
    Engine::setTargetFrameRate(30);
}
