/*
 * Registers the row component and exposes its three callbacks as handlers by name.
 */
#include "core/helpers/ScrollCellCallBack.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(ScrollCellCallBack);

void ScrollCellCallBack::describe(Describe& d) {
    // These point to virtual methods, so a call through them reaches the override of the derived
    // row class.
    d.handler("ScrollCellIndex", &ScrollCellCallBack::ScrollCellIndex)
        .handler("ScrollCellReturn", &ScrollCellCallBack::ScrollCellReturn)
        .handler("ScrollCellContent", &ScrollCellCallBack::ScrollCellContent);
}
