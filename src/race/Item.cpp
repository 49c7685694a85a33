#include "race/Item.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(Item);

void Item::describe(Describe& d) {
    d.field("iType", &Item::iType)
        .field("iCollider", &Item::iCollider)
        .field("nitroVolume", &Item::nitroVolume)
        .field("hitCarSndName", &Item::hitCarSndName)
        .field("SpeedUpItemDelayTime", &Item::SpeedUpItemDelayTime)
        .field("guidePostType", &Item::guidePostType);
}
