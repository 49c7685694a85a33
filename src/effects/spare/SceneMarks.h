#pragma once
// What a scene may carry for its author: none of it changes the picture.

#include "engine/Component.h"
#include "engine/graphics/Graphics.h"

// Tells of every step in which its object, or the camera on it, is drawn: many lines in each frame.
class TestMat : public Component {
public:
    void lateFrame() override;

private:
    bool seen_ = false;
};

// Switches itself off.
class Combine_Test : public Component {
public:
    void started() override { setEnabled(false); }
};

// Names the camera that looks at a lit ball, and the material that is to wear its picture. Held values.
class MC_CreateMatCap : public Component {
public:
    static void describe(Describe& d);
    Ref<Camera> screenshotCamera;
    std::shared_ptr<Material> previewMaterial;
    bool revealOnSave = true;
};

class Buildanglemesh : public Component {};
