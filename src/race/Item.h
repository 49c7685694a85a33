#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Physics.h"
#include "race/GuidePostType.h"

// Something on the track that reacts to a car.
class Item : public Component {
public:
    NESTED_ENUM(ItemType, NitroBlue, Obstacle, EndFlag, NitroYellow, SpeedUP, None, JumpBoard, ResetCar, DriftPoint, SnowMan,
                SnowManGuide, GuidePost, EndFlagPlus)

    ItemType iType = ItemType::None;
    Ref<Collider> iCollider;        // none: the object's own
    float nitroVolume = 20;         // of a pick-up; the gauge holds 100
    std::string hitCarSndName;      // "" silent
    float SpeedUpItemDelayTime = 2; // seconds after a speed pad until nitro is used up again
    GuidePostType guidePostType = GuidePostType::None;

    static void describe(Describe& d);
    void carStartSkill() {} // NOT BUILT YET
};
