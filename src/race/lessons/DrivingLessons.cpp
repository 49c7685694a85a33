// How the first race's tutorial holds the player's hand, and what it and the later hints learn of his driving.

#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "race/lessons/LevelGuideManager.h"
#include "vehicle/XCarTiltInput.h"

using GuideType = GuideTypes::GuideType;

namespace {

// The single object at the end registers itself as `current` when it is constructed, so users of
// DrivingGuide reach the lessons without knowing this class. It keeps no state of its own: the
// step comes from GuideItem, the rest from the two managers.
class DrivingLessons final : public DrivingGuide {
public:
    DrivingLessons() { current = this; }

    bool allowsHiddenLeftTilt() const override {
        const GuideType step = GuideItem::curGuideType;
        // Both are needed: a steering or drift step left in curGuideType means nothing once
        // forceGuiding is off.
        return GuideItem::forceGuiding && (step == GuideType::TurnRight || step == GuideType::TurnLeft ||
                                           step == GuideType::DriftLeft || step == GuideType::DriftRight);
    }

    // Only the tilt that the step asks for counts, and steers by a fixed value.
    void steerByTilt(XCarTiltInput& tilt) override {
        constexpr float kTilt = 0.2f;
        const InnerGameGuideManager* manager = InnerGameGuideManager::instance;
        const float value = manager ? manager->guideDirInputFixValue : 1;
        // Gives back whether the tilt was accepted, even when there is no input to write to. The
        // callers null the tilt only after a refusal.
        auto right = [&](bool accepted) {
            if (accepted && tilt.rightInput) tilt.rightInput->inputValue = value;
            return accepted;
        };
        auto left = [&](bool accepted) {
            if (accepted && tilt.leftInput) tilt.leftInput->inputValue = value;
            return accepted;
        };
        // Decided in three stages: steps with a rule of their own, then the step closed last, then
        // the general rule at the end.
        switch (GuideItem::curGuideType) {
        case GuideType::SelectControl:
            return tilt.setTiltNull();
        case GuideType::TurnRight:
        case GuideType::DriftRight:
            // autoDriftRight stands in for the tilt, so the car keeps steering right even when the
            // device is held level.
            if (!right(tilt.checkRightTilt(kTilt) || InnerGameGuideManager::autoDriftRight)) tilt.setTiltNull();
            return;
        case GuideType::TurnLeft:
        case GuideType::DriftLeft:
            if (!left(tilt.checkLeftTilt(kTilt) || InnerGameGuideManager::autoDriftLeft)) tilt.setTiltNull();
            return;
        case GuideType::AutoDriftRight:
            return;
        default:
            break;
        }
        // After these steps the inputs stay as they are, neither set nor nulled, so steering that
        // is under way is not cut off.
        switch (GuideItem::lastGuideType) {
        case GuideType::Nitro1:
        case GuideType::AutoDriftRight:
        case GuideType::DriftLeft:
        case GuideType::DriftRight:
            return;
        default:
            break;
        }
        // While ramming only a tilt to the right counts, and only once the other car is past.
        // Until then the tilt is nulled.
        if (GuideItem::curGuideType == GuideType::CrashAI || GuideItem::curGuideType == GuideType::GenerateCrashingAI) {
            if (!right(tilt.checkRightTilt(kTilt) && manager && manager->crashingAIOvertaked)) tilt.setTiltNull();
        } else if (!right(tilt.checkRightTilt(kTilt)) && !left(tilt.checkLeftTilt(kTilt)))
            tilt.setTiltNull();
    }

    void drifted() override {
        // Counted even when no hint manager exists; only the stopping of hints needs one.
        ++LevelGuideManager::levelDriftCount;
        if (LevelGuideManager* hints = LevelGuideManager::instance) {
            hints->StopGuide(GuideType::DriftRight);
            hints->StopGuide(GuideType::DriftLeft);
        }
    }

    void knockedDown() override {
        InnerGameGuideManager* manager = InnerGameGuideManager::instance;
        if (!manager || (GuideItem::curGuideType != GuideType::CrashAI && GuideItem::curGuideType != GuideType::AutoCrashAI))
            return;
        // Both ramming steps close with the sound of CrashAI. A car knocked down during another
        // step closes nothing.
        manager->playHideGuideSound(GuideType::CrashAI);
        manager->hideGuide(true);
    }
} lessons;

} // namespace
