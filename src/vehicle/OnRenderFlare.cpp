/*
 * Registers the sun marker and its three tunable numbers, keeps its object at hand and switches
 * itself off once created.
 */
#include "vehicle/OnRenderFlare.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(OnRenderFlare);

void OnRenderFlare::describe(Describe& d) {
    d.field("maxAngle", &OnRenderFlare::maxAngle)
        .field("minBloom", &OnRenderFlare::minBloom)
        .field("maxBloom", &OnRenderFlare::maxBloom);
}

void OnRenderFlare::created() {
    trans = object();
    setEnabled(false);
}
