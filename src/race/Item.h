#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

// Something on the track that reacts to a car.
class Item : public Component {
public:
    NESTED_ENUM(ItemType, NitroBlue, NitroYellow = 3, None = 5)
    ItemType itemType = ItemType::None;
    void carStartSkill() {} // NOT BUILT YET
};
