#pragma once

#include <memory>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"

class XSpoiler;

// On the root of a car's show model: the parts that dressing fills, its shadow, smoke and flames.
class CarInGarage : public Component {
public:
    Ref<MeshRenderer> bodyRenderer;
    std::vector<Ref<MeshRenderer>> colorModRenderers, decalModRenderers; // take the paint; carry the decal
    Ref<MeshRenderer> frontLightGlass;
    Ref<SceneObject> centerAxis; // this point of the model stands on its parent's origin
    Ref<LensFlare> frontLightL, frontLightR, tailLightL, tailLightR;
    Ref<SceneObject> carSmoke; // of a car under repair; made on first use
    std::vector<Ref<SceneObject>> exhaustPipePos;
    Ref<SceneObject> curBumpersR, curExhaust; // fitted parts
    std::vector<Ref<SceneObject>> curNitroFxs;
    Ref<XSpoiler> xSpolier;
    Ref<SceneObject> projector, shadow;

    static void describe(Describe& d);
    void created() override;
    void updateProjectorState(bool state);
    void resetPosion(const std::shared_ptr<Shader>& shader, int carIdx); // the shader is not used
    void SetShadow(int carIdx);
    void setCurCarNitroFxState(bool state);
    void setSpolierAnimaState(bool state);
    void setCarSmokeState(bool state);

    // Spare: nothing in the game calls these.
    // Lets the model's shadow quad show the car's stored shadow, or one that a camera above it draws.
    Task RenderShadow(std::shared_ptr<Shader> shader, int carIdx);
};
