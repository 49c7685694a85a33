#pragma once

#include "core/GuideTypes.h"
#include "engine/Component.h"

class Animator;
class XCarController;

// Hints in the races of the first chapter, until the player drifts and burns nitro by himself. Seconds are real ones.
class LevelGuideManager : public Component, public GuideTypes {
public:
    static inline Ref<LevelGuideManager> instance;
    static inline int levelDriftCount = 88,
                      levelNitroCount = 88; // of the present race; the first one after the start has no hints
    static void describe(Describe& d);

    int lastLevelDriftCount = 0, lastLevelNitroCount = 0; // of the race before
    Ref<SceneObject> autoDriveTipPanel, touchTipPanel, tiltTipPanel, autoDriveAnimPanel, touchAnimPanel, tiltAnimPanel;
    Ref<SceneObject> girlObj, guideBg;
    Ref<Animator> anim;
    GuideType curGuideType = GuideType::None; // on screen

    void CheckGuide(GuideType guideType, float minTimeScale, float toMinScaleTime, float stayMinScaleTime);
    void StopGuide(GuideType guideType);
    void SetGuide(GuideType guideType, float minTimeScale, float toMinScaleTime, float stayMinScaleTime);
    void HideGuidePanel();

    void created() override;
    void started() override;

private:
    void placeTriggers();
    void InitGuidePanel();
    void ShowGuide(SceneObject* tips, SceneObject* gestures);
    Task SetGuideTimeScale(float minTimeScale, float toMinScaleTime, float stayMinScaleTime);
    TaskHandle slowing_;
    bool guideEventTracked = false;
};
