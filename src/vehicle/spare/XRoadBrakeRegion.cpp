/*
 * Makes its object a trigger tagged as a brake region, and paints it half-transparent green if it
 * has a renderer.
 */
#include "vehicle/spare/XRoadBrakeRegion.h"

#include "engine/Describe.h"
#include "engine/SceneObject.h"

REGISTER_COMPONENT(XRoadBrakeRegion);

void XRoadBrakeRegion::describe(Describe& d) {
    d.field("maxSpeedKPH", &XRoadBrakeRegion::maxSpeedKPH).field("co", &XRoadBrakeRegion::co);
}

void XRoadBrakeRegion::started() {
    // A collider that was set beforehand is kept; otherwise the object's own is taken, if any.
    if (!co) co = object()->get<Collider>();
    if (co) co->isTrigger = true;
    object()->setLayer(Layers::index("Region"));
    object()->tag = "Brake";
    if (auto* renderer = object()->get<MeshRenderer>()) {
        renderer->castsShadow = false;
        auto material = Material::create("fade");
        material->setColor({0, 1, 0, 0.5f});
        renderer->setMaterials({material});
    }
}
