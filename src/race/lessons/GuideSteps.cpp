// What a step of the first race puts on the screen in each control mode, and what it takes away again.

#include <cmath>

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "engine/Clock.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "race/lessons/VideoPlayer.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/SkeletonFigure.h"
#include "vehicle/XCarCamera.h"

using parts::show;
using Mode = LocalDB::ControlMode;
using NosState = XCarController::NosState;
using CarState = XCarController::CarState;

static constexpr const char *kHoldRight = "Hold \"RIGHT\" button", *kHoldLeft = "Hold \"LEFT\" button";

// A mode without a panel of its own falls back to the one for tilt. The result may still be null,
// so the callers check it.
SceneObject* InnerGameGuideManager::layout() const {
    SceneObject* own = LocalDB::controlMode == Mode::Touch  ? ctrlTouch.get()
                       : LocalDB::controlMode == Mode::Tilt ? ctrlTilt.get()
                                                            : ctrlAutoDrive.get();
    return own ? own : ctrlTilt.get();
}

// These are names of children in the panel that layout() gives, and buttons are found by them
// alone. They must match the objects there, and differ by mode: the brake is BtnBrakeL with touch
// but BtnBrakeR with tilt.
InnerGameGuideManager::ButtonNames InnerGameGuideManager::names() {
    switch (LocalDB::controlMode) {
    case Mode::Touch:
        return {"BtnL", "BtnR", "BtnBrakeL", "BtnNitroL"};
    case Mode::Tilt:
        return {"BtnL", "BtnR", "BtnBrakeR", "BtnNitroL"};
    default:
        return {"BtnL", "BtnR", "BtnDrift", "BtnNitro"};
    }
}

// --- buttons

void InnerGameGuideManager::setGuideBtnActive(bool shown, bool showNitro) {
    SceneObject* panel = layout();
    if (!panel) return;
    // Reaches only buttons that are in the panel now; lifted ones have another parent and stay as
    // they are. Nitro is taken away afterwards, so (true, false) means everything but nitro.
    for (SceneObject* button : panel->children()) button->setActive(shown);
    if (shown && !showNitro) show(panel, names().nitro, false);
}

// Over the mask, where the button can be pressed. Only all of them together.
bool InnerGameGuideManager::lift(std::initializer_list<const char*> buttons) {
    const SceneObject* panel = layout();
    if (!panel || !lifted) return false;
    // A first pass that changes nothing, so one missing button leaves the others in place. A
    // button already lifted counts as found, and lifting twice does no harm.
    for (const char* name : buttons)
        if (!panel->child(name) && !lifted->child(name)) return false;
    for (const char* name : buttons) {
        SceneObject* button = lifted->child(name);
        if (!button) {
            button = panel->child(name);
            button->setParent(lifted, false);
        }
        button->setActive(true);
    }
    return true;
}

void InnerGameGuideManager::giveBack(std::initializer_list<const char*> buttons) {
    SceneObject* panel = layout();
    if (!panel || !lifted) return;
    // Buttons that were not lifted are skipped, so a caller may name more than he took. Those
    // given back are switched on; who wants one hidden must do that afterwards.
    for (const char* name : buttons)
        if (SceneObject* button = lifted->child(name)) {
            button->setParent(panel, false);
            button->setActive(true);
        }
}

void InnerGameGuideManager::mark(int marker, const char* name, const std::string& text) {
    // Works only after lift(), since it looks for the button among the lifted ones; otherwise
    // nothing is marked.
    const SceneObject* button = lifted ? lifted->child(name) : nullptr;
    if (!button) return;
    const auto& place = *button->get<RectTransform>();
    for (SceneObject* part : {marker == 1 ? btnCircle.get() : btnCircle2.get(), marker == 1 ? tapTip.get() : tapTip2.get()}) {
        if (!part) continue;
        part->setActive(true);
        auto& rect = *part->get<RectTransform>();
        // The marker takes over the button's anchors and pivot as well as its position, because
        // the position alone means nothing without them.
        rect.setAnchors(place.anchorMin(), place.anchorMax());
        rect.setPivot(place.pivot());
        rect.setAnchoredPosition(place.anchoredPosition());
    }
    // The words lean towards the middle of the screen: beside the buttons on the right stands the speed.
    const float side = place.anchorMin().x > 0.5f ? 1.0f : 0.0f;
    if (const SceneObject* bubble = marker == 1 ? tapTip.get() : tapTip2.get())
        for (SceneObject* part : bubble->children()) {
            auto& rect = *part->get<RectTransform>();
            const Vec2 at = rect.anchoredPosition();
            rect.setAnchors({side, 1}, {side, 1});
            rect.setPivot({side, 1});
            // The sign comes from the side and not from the old value, so marking again does not
            // flip it: 30 or -30 becomes 30 on the right and -30 on the left.
            rect.setAnchoredPosition({side > 0 ? std::abs(at.x) : -std::abs(at.x), at.y});
        }
    parts::write(marker == 1 ? tapTipTxt : tapTipTxt2, text);
}

// --- showing

// The car runs straight on, whatever it did before.
void InnerGameGuideManager::straightRun() {
    XCarController& car = *RaceScene::player();
    car.runningForward = car.trans->forward();
    // The lower of the guide's speed and the car's own top, so a slow car is not pushed beyond
    // what it can do.
    drive(car, std::min(playerCarTopSpeed, car.topSpeed()), car.runningForward);
    // Spin left over from a slide would go on turning the body while it runs straight.
    car.rigid->setAngularVelocity({0, 0, 0});
}

void InnerGameGuideManager::showDrift(GuideType step, const char* steer) {
    const ButtonNames button = names();
    const bool automatic = LocalDB::controlMode == Mode::AutoDrive, right = step == GuideType::DriftRight;
    showNormalTipInGuide(step);
    // Only a drift to the left is straightened here; for the right, showModeGuide() does it in the
    // stage before.
    if (!right && !automatic) straightRun();
    // In automatic mode the car steers itself, so only the drift button is lifted. If a button is
    // missing, the tip stays but nothing is marked.
    if (automatic ? !lift({button.brake}) : !lift({steer, button.brake})) return;
    if (LocalDB::controlMode == Mode::Touch) mark(1, steer, right ? kHoldRight : kHoldLeft);
    // Who already drifts need not be told to start.
    if (!RaceScene::player()->isDrifting())
        mark(2, button.brake, translate(automatic ? LanguageTerm::Text_TapDrift : LanguageTerm::Text_TapBrake));
}

void InnerGameGuideManager::showModeGuide(GuideType step) {
    using enum GuideType;
    XCarController& car = *RaceScene::player();
    const ButtonNames button = names();
    const bool touch = LocalDB::controlMode == Mode::Touch, automatic = LocalDB::controlMode == Mode::AutoDrive;
    switch (step) {
    case Nitro1:
    case Nitro2:
        // With touch the gauge is filled up whatever it holds, in the other modes only below 50.
        if (touch || car.totalNitro < 50)
            car.addNitro(100, TrackItem::ItemType::None, false); // an empty gauge would wait for ever
        lift({button.nitro});
        mark(1, button.nitro, translate(step == Nitro1 ? LanguageTerm::Text_TapNitro : LanguageTerm::Text_DoubleTap));
        return showNormalTipInGuide(step);
    case TurnRight:
    case TurnLeft: {
        const char* steer = step == TurnRight ? button.right : button.left;
        if (touch) {
            lift({steer});
            mark(1, steer, step == TurnRight ? kHoldRight : kHoldLeft);
        } else {
            // Without touch the steering buttons are just shown in the panel, neither lifted nor
            // marked.
            show(layout(), button.left, true);
            show(layout(), button.right, true);
        }
        return showNormalTipInGuide(step);
    }
    case DriftVideo:
        return showDriftVideo();
    case DriftLeft:
        return showDrift(step, button.left);
    case DriftRight:
        // Comes in two stages. While curGuideType is Null it prepares: buttons, the pausing tip
        // and a straight run. With a step set it shows what to press.
        if (GuideItem::curGuideType != Null) return showDrift(step, button.right);
        show(layout(), button.right, !automatic);
        show(layout(), button.brake, true);
        showPauseTipBeforeGuide(step);
        return straightRun();
    case AssistedDriveGuide:
    case Welcome:
        return showPauseTipBeforeGuide(step);
    case GetNitro:
        showPauseTipBeforeGuide(step);
        return car.resetControl();
    case GenerateCrashingAI:
        return showGenerateCrashingAI();
    case CrashAI:
        return showCrashAI();
    case GuideEnd:
        return showGuideEnd();
    // Steps not named above go to showHands(), which ignores those it does not know.
    default:
        return showHands(step);
    }
}

void InnerGameGuideManager::showGuideEnd() {
    hidePauseTips();
    hideNormalTips(true);
    showMask(false);
    SetSkipBtnState(false);
    if (XCarCamera::instance) XCarCamera::instance->stopPhotoFilter();
    // Must be off before gameOver(): with it on, triggers would still start steps of the tutorial
    // instead of hints. The screen is cleared and the game set running first, so the race does not
    // end behind a mask or in a pause.
    GuideItem::forceGuiding = false;
    GameUI::instance->resumeGame();
    setGuideBtnActive(true, false);
    GameUI::instance->gameOver();
}

// Pointing hands at the buttons, and the tip that belongs to them.
void InnerGameGuideManager::showHands(GuideType step) {
    using enum GuideType;
    if (LocalDB::controlMode == Mode::AutoDrive) return;
    const ButtonNames button = names();
    const char *left = nullptr, *right = nullptr;
    // Number of the child among the mode's tips: 3 for the brake, 4 for drift and flat spin, 5 for
    // nitro in a drift. Direction keeps 0.
    int tip = 0;
    if (step == Direction)
        left = button.left, right = button.right;
    else if (step == Brake)
        left = button.brake, tip = 3;
    else if (step == Drift || step == FlatSpin)
        left = button.left, right = button.brake, tip = 4;
    else if (step == DriftNitro && RaceScene::player()->isDrifting())
        right = button.nitro, tip = 5;
    else
        return;
    // A hand without a button is hidden. Otherwise it becomes the button's child at position zero,
    // so it sits on the button wherever the layout puts it.
    const auto point = [this](SceneObject* hand, const char* name) {
        SceneObject* target = name && layout() ? layout()->child(name) : nullptr;
        show(hand, target);
        if (!hand || !target) return;
        target->setActive(true);
        hand->setParent(target, false);
        hand->get<RectTransform>()->setAnchoredPosition({0, 0});
        // The button may have been locked, and a hand must not point at one that does not react.
        if (auto* control = target->get<Button>()) control->interactable = true;
    };
    point(guideHandL, left);
    point(guideHandR, right);
    if (SceneObject* tips = showModeTips(guidePauseTips)) show(tips->child(tip), true);
}

// --- the film that shows how to drift

void InnerGameGuideManager::showDriftVideo() {
    const bool touch = LocalDB::controlMode == Mode::Touch;
    showNormalTipInGuide(GuideType::DriftVideo);
    show(tapToContinueBtn, true);
    show(spinePanel, true);
    auto* figure = spinePanel ? spinePanel->get<SkeletonFigure>("ObjUse/SpinePhone") : nullptr;
    RaceScene* race = RaceScene::instance;
    Ref<VideoPlayer> clip = touch ? race->touchMediaPlayer : race->tiltMediaPlayer,
                     other = touch ? race->tiltMediaPlayer : race->touchMediaPlayer;
    // Without a figure nothing would ever call onComplete, so the film counts as seen at once.
    if (!figure) {
        driftVideoCompleted = true;
        return;
    }
    // Stands still while the frame grows; the end of the tween sets its animation and lets it go.
    figure->freeze = true;
    // The callback may run after the guide is gone, hence the reference that is checked first.
    // Rewinding the clip whenever the animation completes keeps the two together.
    figure->onComplete = [self = Ref<InnerGameGuideManager>(this), clip] {
        if (!self) return;
        self->driftVideoCompleted = true;
        show(self->driftVideoCompleteTip, true);
        if (clip) clip->rewind();
    };
    if (clip) clip->play();
    SceneObject* frame = spinePanel->child("ObjUse");
    frame->setLocalScale(Vec3(1));
    // Unscaled, so the frame grows even while the game's time is slowed or stopped. The clip has
    // been running for these 0.2 s and is rewound at the end, so that it starts together with the
    // figure; the other mode's clip is closed then.
    tween::scale(frame, Vec3(1.5f), 0.2f).unscaled().onComplete([=, panel = spinePanel, shown = Ref<SkeletonFigure>(figure)] {
        if (!shown) return;
        shown->setAnimation(0, touch ? "Touch_Drift" : "Tilt_Drift", true);
        shown->freeze = false;
        show(panel, "ObjUse/VideoImg", true);
        if (clip) clip->rewind();
        if (other) other->close();
    });
}

// --- hiding

void InnerGameGuideManager::hideModeGuide(bool readyNextGuide) {
    using enum GuideType;
    const ButtonNames button = names();
    const bool touch = LocalDB::controlMode == Mode::Touch, automatic = LocalDB::controlMode == Mode::AutoDrive;
    const GuideType step = GuideItem::curGuideType;
    XCarController* car = RaceScene::player();
    // How a case leaves matters: `break` goes on to resetControl() at the end, `return` keeps the
    // car's control as it is, so that a turn can pass into the next step.
    switch (step) {
    case SelectControl:
        show(controlOption, false);
        if (GameUI::instance) GameUI::instance->updateCarCtrl();
        if (auto* display = spinePanel ? spinePanel->get<VideoImage>("ObjUse/VideoImg") : nullptr; display && RaceScene::instance)
            display->source =
                LocalDB::controlMode == Mode::Tilt ? RaceScene::instance->tiltMediaPlayer : RaceScene::instance->touchMediaPlayer;
        return;
    case Nitro1:
        giveBack({button.nitro});
        // After giveBack(), which switches the button on.
        show(layout(), button.nitro, false);
        if (automatic) setGuideBtnActive(false, false);
        break;
    case Nitro2:
        giveBack({button.nitro});
        setGuideBtnActive(true, true);
        if (auto* animator = layout() ? layout()->get<Animator>() : nullptr) animator->setInteger("State", 1);
        run(endLater(2, false));
        // Undoes the line above for automatic mode, where the buttons stay away after this step.
        if (automatic) setGuideBtnActive(false, false);
        break;
    case CrashAI:
    case AutoCrashAI:
        // Cleared so that checkCrash() begins again with the overtaking and a full second to ram.
        // The car itself goes 1.5 s later, and the step is not closed again by that.
        crashingAIOvertaked = false;
        crashAICountTime = 0;
        run(removeCrashingCar(1.5f, false));
        // With tilt no button was lifted for this step.
        if (touch || automatic) giveBack({button.right});
        break;
    case TurnRight:
        if (touch) giveBack({button.right});
        return;
    case TurnLeft:
        if (!touch) return;
        giveBack({button.left});
        // The right button comes back for what follows the left turn.
        return show(layout(), button.right, true);
    case DriftLeft:
    case DriftRight: {
        // The drift is not finished with yet: lifted buttons stay over the mask, and with tilt the
        // tip is shown once more.
        if (!readyNextGuide) {
            if (LocalDB::controlMode == Mode::Tilt) showNormalTipInGuide(step);
            return;
        }
        // In automatic mode the steering button was never lifted, and giveBack() passes over it.
        giveBack({step == DriftLeft ? button.left : button.right, button.brake});
        // After the left drift the buttons come back without nitro, after the right one they are
        // hidden. Automatic mode keeps the panel as it is.
        if (!automatic) setGuideBtnActive(step == DriftLeft, false);
        break;
    }
    case AutoDriftRight:
        setGuideBtnActive(false, false);
        break;
    default:
        return;
    }
    if (car) car->resetControl();
}
