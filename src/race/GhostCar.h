#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

class MeshRenderer;
class XCarController;

// The see-through car that drives a recorded run. It stops nobody, throws no shadow and makes no sound.
class GhostCar : public Component {
public:
    // Made of a dressed car that has not driven yet: what drives it, and what could be hit, is taken out. Solid at first.
    static GhostCar* make(XCarController& car);

    std::vector<Ref<MeshRenderer>> colorMeshRenderers; // its painted parts

    void setOpacity(float share);            // 0..1, see-through from the first call on
    void makeWayFor(const SceneObject& car); // fades where both would stand inside each other
    void updateFx(bool braking, int nitroStep);
    void frame() override; // its wheels turn

private:
    std::vector<Ref<MeshRenderer>> drawn_;
    std::vector<Ref<SceneObject>> wheels_, brakeLights_, nitro1_, nitro2_;
    float wheelRadius_ = 0.35f;         // metres
    float near_ = 0;                    // share that it has faded for another car
    int braking_ = -1, nitroStep_ = -1; // as shown; -1: not yet
    Vec3 last_{0};
};
