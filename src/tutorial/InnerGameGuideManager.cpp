/*
 * Registers the tutorial's component and makes the button objects of its three control modes
 * available as fields to fill in.
 */
#include "tutorial/InnerGameGuideManager.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(InnerGameGuideManager);

void InnerGameGuideManager::describe(Describe& d) {
    d.field("ctrlTouch", &InnerGameGuideManager::ctrlTouch)
        .field("ctrlTilt", &InnerGameGuideManager::ctrlTilt)
        .field("ctrlAutoDrive", &InnerGameGuideManager::ctrlAutoDrive);
}
