#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

// Something on the track that reacts to a car, as cars know it. Used as Item::ItemType and so on.
class TrackItem : public Component {
public:
    NESTED_ENUM(ItemType, NitroBlue, Obstacle, EndFlag, NitroYellow, SpeedUP, None, JumpBoard, ResetCar, DriftPoint, SnowMan,
                SnowManGuide, GuidePost, EndFlagPlus)

    // Spare: nothing in the game calls these.
    virtual void carStartSkill() {} // a stunt starts from here
};
