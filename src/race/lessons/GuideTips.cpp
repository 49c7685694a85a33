// What is said during the first race: speech that waits for a tap, captions with the keys to press, praise and voice.

#include <algorithm>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "ui/Parts.h"
#include "ui/SkeletonFigure.h"
#include "ui/TW_Regular.h"

using parts::show;
using Mode = LocalDB::ControlMode;

static constexpr const char* kModes[] = {"Touch", "Tilt", "AssistedDrive"};
static const char* modeName() { return kModes[static_cast<int>(LocalDB::controlMode)]; }

// Tilting left or right, beside the caption.
static std::string phoneHint(GuideTypes::GuideType step) {
    using enum GuideTypes::GuideType;
    const char* side = step == CrashAI || step == TurnRight || step == DriftRight ? "/Guide_Phone_R"
                       : step == TurnLeft || step == DriftLeft                    ? "/Guide_Phone_L"
                                                                                  : nullptr;
    return side ? std::string(nameOf(step)) + side : "";
}

SceneObject* InnerGameGuideManager::showModeTips(SceneObject* container) {
    show(container, true);
    for (const char* mode : kModes) show(container, mode, mode == modeName());
    return container ? container->child(modeName()) : nullptr;
}

void InnerGameGuideManager::hideModeTips(SceneObject* container) {
    show(container, false);
    for (const char* mode : kModes)
        if (SceneObject* tips = container ? container->child(mode) : nullptr) {
            tips->setActive(false);
            for (SceneObject* tip : tips->children()) tip->setActive(false);
        }
}

void InnerGameGuideManager::showMask(bool shown, float alpha) {
    if (!maskBg) return;
    maskBg->object()->setActive(shown);
    if (alpha >= 0) maskBg->color.a = alpha;
}

// --- speech

void InnerGameGuideManager::showPauseTipBeforeGuide(GuideType guideType) {
    show(tapToContinueBtn, true);
    show(tapToSkipBtn, true);
    const SceneObject* tips = showModeTips(guidePauseTips);
    SceneObject* tip =
        tips ? tips->child(guideType == GuideType::AssistedDriveGuide ? "AssistedDrive" : nameOf(guideType)) : nullptr;
    show(tip, true);
    if (showGirl) showGirl->setAnimation(0, "putong_shuohua", true);
    curTypewriterTip = tip ? tip->get<TW_Regular>("Text") : nullptr;
    if (!curTypewriterTip) return show(tapToSkipBtn, false);
    curTypewriterTip->addOnCompleteEvent([button = tapToSkipBtn] { show(button, false); });
    curTypewriterTip->addOnCompleteEvent([shown = Ref<SceneObject>(tip)] {
        if (shown) show(shown, "TapToContinue", true);
    });
}

void InnerGameGuideManager::hidePauseTips() {
    show(tapToContinueBtn, false);
    show(tapToSkipBtn, false);
    hideModeTips(guidePauseTips);
}

// --- captions

void InnerGameGuideManager::showNormalTipInGuide(GuideType guideType) {
    using enum GuideType;
    ShowFingerAnimation(guideType);
    SceneObject* tips = showModeTips(guideNormalTips);
    if (!tips || (LocalDB::controlMode == Mode::AutoDrive && (guideType == TurnRight || guideType == TurnLeft))) return;
    for (SceneObject* tip : tips->children()) tip->setActive(tip->name == nameOf(guideType));
    if (const std::string hint = phoneHint(guideType); LocalDB::controlMode == Mode::Tilt && !hint.empty())
        show(tips, hint, true);
}

void InnerGameGuideManager::hideNormalTips(bool realHide) {
    HideFingerAnimation();
    if (realHide) return hideModeTips(guideNormalTips);
    if (const std::string hint = phoneHint(GuideItem::curGuideType); LocalDB::controlMode == Mode::Tilt && !hint.empty())
        show(guideNormalTips, "Tilt/" + hint, false);
}

void InnerGameGuideManager::ShowFingerAnimation(GuideType guideType) {
    if (SceneObject* keys = showModeTips(fingerTip))
        for (SceneObject* key : keys->children()) key->setActive(key->name == nameOf(guideType));
    SetHaloState(true);
}

void InnerGameGuideManager::HideFingerAnimation() {
    hideModeTips(fingerTip);
    SetHaloState(false);
}

void InnerGameGuideManager::SetHaloState(bool state) {
    const SceneObject* halo = btnCircle ? btnCircle->child(0) : nullptr;
    if (auto* animator = halo ? halo->get<Animator>() : nullptr) animator->setBool("state", state);
}

// --- praise

void InnerGameGuideManager::praise(const char* animName) {
    if (!goodPerfectTip) return;
    goodPerfectTip->object()->setActive(true);
    goodPerfectTip->setAnimation(0, animName, false);
    goodPerfectTip->freeze = false;
    run(praiseEnd());
}

Task InnerGameGuideManager::praiseEnd() {
    co_await realSeconds(1.5f);
    goodPerfectTip->freeze = true;
    goodPerfectTip->object()->setActive(false);
}

void InnerGameGuideManager::playHideGuideSound(GuideType type) {
    using enum GuideType;
    struct Praise {
        GuideType step;
        const char *stop, *play, *figure;
    };
    static constexpr Praise all[] = {{Nitro2, "Guide_Voice_12_Nitro2", "Guide_Voice_13_DriftOk", "great"},
                                     {CrashAI, "Guide_Voice_15_CrashAI", "Guide_Voice_16_CrashAIOk", "perfect"},
                                     {TurnLeft, "Guide_Voice_4_BtnTurnLeft", "Guide_Voice_5_TurnOk", "good"}};
    for (const Praise& one : all) {
        if (one.step != type) continue;
        stopSound(one.stop);
        playSound(one.play);
        praise(one.figure);
    }
}

// --- voice

void InnerGameGuideManager::playShowGuideSound(GuideType type) {
    using enum GuideType;
    if (LocalDB::localLanguage != LanguageId::English || LocalDB::controlMode == Mode::AutoDrive) return;
    const bool tilt = LocalDB::controlMode == Mode::Tilt;
    const auto say = [this](std::initializer_list<const char*> before, const char* now) {
        for (const char* name : before) stopSound(name);
        playSound(now);
    };
    switch (type) {
    case Welcome:
        return say({}, "Guide_Voice_1_Welcome");
    case SelectControl:
        return say({"Guide_Voice_1_Welcome"}, "Guide_Voice_2_SelectCtrl");
    case TurnRight:
        return say({}, tilt ? "Guide_Voice_17_TiltTurnRight" : "Guide_Voice_3_BtnTurnRight");
    case TurnLeft:
        return say({}, tilt ? "Guide_Voice_18_TiltTurnLeft" : "Guide_Voice_4_BtnTurnLeft");
    case DriftVideo:
        return say({"Guide_Voice_6_AutoDrift"}, "Guide_Voice_7_DriftVideo");
    case DriftRight:
        if (std::ranges::find(showGuidePlaySoundGuideList, DriftRight) != showGuidePlaySoundGuideList.end())
            return say({"Guide_Voice_7_DriftVideo"}, "Guide_Voice_8_DriftRight1");
        return say({"Guide_Voice_8_DriftRight1"}, tilt ? "Guide_Voice_19_TiltDriftRight2" : "Guide_Voice_9_BtnDriftRight2");
    case Nitro1:
        return say({"Guide_Voice_9_BtnDriftRight2", "Guide_Voice_19_TiltDriftRight2"}, "Guide_Voice_10_Nitro1");
    case DriftLeft:
        return say({"Guide_Voice_10_Nitro1"}, "Guide_Voice_11_DriftAgin");
    case Nitro2:
        return say({"Guide_Voice_11_DriftAgin"}, "Guide_Voice_12_Nitro2");
    case GenerateCrashingAI:
        return say({"Guide_Voice_12_Nitro2"}, "Guide_Voice_14_GenerateCrashingAI");
    case CrashAI:
        return say({"Guide_Voice_14_GenerateCrashingAI"}, "Guide_Voice_15_CrashAI");
    default:
        return;
    }
}

void InnerGameGuideManager::playSound(const std::string& soundName) {
    voice_ = true;
    AudioPlayer* audio = AudioPlayer::Instance();
    if (audio) audio->playSound(soundName, false);
    const float length = audio ? audio->getSoundSourceLength(soundName) : -1;
    resumeBgMusicVolumeTime = length < 0 ? 2 : length;
}

void InnerGameGuideManager::stopSound(const std::string& soundName) {
    voice_ = false;
    resumeBgMusicVolumeTime = -1;
    AudioPlayer::stop(soundName);
}

// Music and engine step back while somebody speaks.
void InnerGameGuideManager::duckMusic(float real) {
    const float rate = std::min(1.0f, real * bgMusicVolumeSpeed);
    const auto glide = [&](float now, float to) { return maths::lerp(now, to, rate); };
    AudioPlayer* audio = AudioPlayer::Instance();
    XCarController* car = RaceScene::player();
    if (audio && curBgMusicId >= 0)
        audio->setMusicSourceVolume(curBgMusicId, glide(audio->getCurMusicVolume(), voice_ ? 0.1f : originBgMusicVolume));
    if (car && originEngineSoundVolume >= 0)
        car->engineVolume = glide(car->engineVolume, voice_ ? 0.1f : originEngineSoundVolume);
    if (!voice_ || resumeBgMusicVolumeTime < 0) return;
    resumeBgMusicVolumeTime -= real;
    if (resumeBgMusicVolumeTime >= 0.001f) return;
    voice_ = false;
    if (showGirl) showGirl->setAnimation(0, "putong", true);
}
