#pragma once
// Small trials, each of one thing: they act only where a scene places them.

#include <string>

#include "engine/Component.h"

class DragRotateCamera;
class GarageScene;
class RecyclingList;

// In the garage: the arrow keys change the car at once, and the camera keeps circling it.
class CameraHelper : public Component {
public:
    static void describe(Describe& d);
    bool enable = false;
    float speedX = 10; // wanted speed of the camera
    Ref<GarageScene> garage;
    Ref<::DragRotateCamera> DragRotateCamera;
    int curCarIdx = 0; // last asked for
    void started() override;
    void frame() override;
};

// Gives all texts below an object another style of the theme, once.
class ChangeFont : public Component {
public:
    static void describe(Describe& d);
    Ref<SceneObject> changeFontRoot;
    std::string newFont; // a text style
    int cout = 0;        // texts changed
    void changeFont() { findFontText(changeFontRoot.get()); }
    void findFontText(SceneObject* trans);
    void frame() override;
};

// Tells when cameras begin and cease to see its object.
class TestVisibility : public Component {
public:
    void lateFrame() override;

private:
    bool seen_ = false;
};

class PimTest : public Component {};

// Scrolls a list on by an entry in every frame.
class ListAutoScrollTest : public Component {
public:
    static void describe(Describe& d);
    Ref<RecyclingList> scrollRect;
    bool vertical = true, horizontal = false;   // scrolls when one of them is set
    float scrollYSpeed = 18, scrollXSpeed = 18; // held values
    int posIdx = 0;
    void frame() override;
};
