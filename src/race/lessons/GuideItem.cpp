/*
 * Starts a step of the forced tutorial, or a hint in later races, when the player's car drives
 * into the trigger. forceGuiding chooses between GameUI and LevelGuideManager, and hittedCar lets
 * an item react only once. The current step is static, shared by the items and read by the guide's
 * other code.
 */
#include "race/lessons/GuideItem.h"

#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/physics/Physics.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/LevelGuideManager.h"

REGISTER_COMPONENT(GuideItem);

void GuideItem::describe(Describe& d) {
    d.field("guideType", &GuideItem::guideType)
        .field("autoHideDelayTime", &GuideItem::autoHideDelayTime)
        .field("levelGuideMinTimeScale", &GuideItem::levelGuideMinTimeScale)
        .field("levelGuideToMinTimeScaleTime", &GuideItem::levelGuideToMinTimeScaleTime)
        .field("levelGuideStayMinTimeScaleTime", &GuideItem::levelGuideStayMinTimeScaleTime);
}

void GuideItem::created() {
    curGuideType = GuideType::None; // of a race before
    setEnabled(false);              // triggers reach it all the same
    // Without a layer of that name the index is negative and the object keeps its own.
    if (const int layer = Layers::index("Item"); layer >= 0) object()->setLayer(layer);
}

void GuideItem::triggerEnter(Collider& other) {
    const XCarController* player = RaceScene::player();
    // Compares the root, since the collider may sit on some part of the car.
    if (hittedCar || GameUI::levelComplete || !player || other.object()->root() != player->trans) return;
    hittedCar = true;
    if (forceGuiding) {
        // The end counts only after Nitro2 or CrashAI was the step closed last.
        if (guideType == GuideType::GuideEnd && lastGuideType != GuideType::Nitro2 && lastGuideType != GuideType::CrashAI) return;
        // Set before showGuide(), because the code that shows a step reads it.
        curGuideType = guideType;
        if (GameUI::instance) GameUI::instance->showGuide(guideType, autoHideDelayTime);
    } else if (LevelGuideManager* hints = LevelGuideManager::instance)
        hints->CheckGuide(guideType, levelGuideMinTimeScale, levelGuideToMinTimeScaleTime, levelGuideStayMinTimeScaleTime);
    object()->setActive(false);
}
