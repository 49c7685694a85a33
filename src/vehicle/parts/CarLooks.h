#pragma once

#include <memory>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/graphics/Graphics.h"

class XSpoiler;

// Paint, shadow and lamps of a car, and whether it is drawn.
struct CarLooks {
    Ref<MeshRenderer> bodyRenderer, glassRenderer;
    std::vector<Ref<MeshRenderer>> colorModRenderers, decalModRenderers; // paint
    std::vector<Ref<MeshRenderer>> carAllRenders;
    std::shared_ptr<Texture> mirrored;         // surroundings in the player's paint and glass; null for none
    Ref<SceneObject> curBumpersR, curExhaust;  // fitted parts
    std::vector<Ref<SceneObject>> curNitroFxs; // where the fitted nitro effect burns
    Ref<XSpoiler> xSpolier;
    Ref<SceneObject> shadow;
    Ref<ProjectedShadow> spShadow;

    Ref<LensFlare> nightLightL, nightLightR, brakeLightL, brakeLightR;
    Ref<Light> frontLightL, frontLightR;
    bool nightLightOn = false;
    bool flFlashing = false; // the front lights blink
    float flashFLInterval = 0;

    bool flashing = false;                  // the whole car blinks: it was put back on the road
    float flashTime = 0, flashInterval = 0; // seconds until that ends, and until the next blink
    bool hidden = false;                    // the camera is inside

    void updateRenderState(bool st);
    void hideWhileInside(Vec3 eye); // a camera that looks from within the car
    void setReflectionProbes(bool st);
    void setSpolierAnimaState(bool state);
    void resetFLFlashState(bool flash);

protected:
    void dressBody(SceneObject* body, bool isPlayers);
    void findRenderers(const SceneObject* body);
    void setUpLamps();
    void showBrakeLights(bool on);
    void blinkFrontLights(); // in every frame
    bool blink();            // in every physics step while it is flashing; false: the time is over
};
