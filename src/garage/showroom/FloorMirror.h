#pragma once

#include <memory>

#include "engine/graphics/Graphics.h"

// Lets a polished floor mirror the scene: a second camera below the floor follows the main one. On that camera's object; its
// layers leave out the floor. The floor lies level, at the height of this object's parent.
class FloorMirror : public Component {
public:
    static void describe(Describe& d);
    Ref<MeshRenderer> floor; // its material shows the picture as _MainTex
    float share = 0.4f;      // size of the picture, of the main camera's

    void lateFrame() override;
};
