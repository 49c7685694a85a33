/*
 * Registers the component and describes its two display settings as fields.
 */
#include "vehicle/spare/XNodeHandle.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(XNodeHandle);

void XNodeHandle::describe(Describe& d) {
    d.field("displayMode", &XNodeHandle::displayMode).field("iconName", &XNodeHandle::iconName);
}
