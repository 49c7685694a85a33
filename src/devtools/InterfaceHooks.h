#pragma once
// For trying things out: they act only where a scene places them.

#include <functional>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Names.h"

class InputField;
class ScrollRect;
class Spline;
class Text;

// Scrolls its list sideways, again and again.
class TestScroll : public Component {
public:
    static void describe(Describe&) {}
    Ref<ScrollRect> rect;
    void started() override;
    void frame() override;
};

// Enter adds what was typed to a chat.
class ControlChatRoom : public Component {
public:
    static void describe(Describe& d);
    Ref<InputField> chatInput;
    Ref<Text> chatText;
    Ref<ScrollRect> scrollRect;
    std::string username = "Racer";
    void frame() override;
};

class closedemo : public Component {
public:
    static void describe(Describe& d);
    void CloseDemo(); // ends the game
};

// Frames per second, on the text of its object.
class FPSHUD : public Component {
public:
    static void describe(Describe& d);
    float updateInterval = 0.5f; // seconds
    float accum = 0;             // sum of the frames' rates
    int frames = 0;
    float timeleft = 0;
    void created() override;
    void started() override;
    void frame() override;

private:
    Ref<Text> text_;
};

// Moves an object along a curve and calls operations on the way.
class CameraPathAnimator : public Component {
public:
    struct Event {
        std::string name;
        float at = 0; // 0..1 of the way
        Ref<SceneObject> target;
        std::string call, argument;
    };
    static void describe(Describe& d);
    Ref<Spline> path;
    Ref<SceneObject> moved; // not set: its own object
    float duration = 10;    // scaled seconds for the whole way
    std::vector<Event> events;
    std::function<void(const std::string& name)> onEvent;
    std::function<void()> onComplete;
    float place = 0; // 0..1
    bool playing = true;
    void Play(float from = 0);
    void frame() override;
};

// A camera that flies over the scene for ever.
class SkyDome : public Component {
public:
    static void describe(Describe& d);
    Ref<Spline> cp;
    Ref<CameraPathAnimator> cpa;
    void cameraPathEventTrigger(int eventIdx);
    void cameraPathComplete();
    void created() override;
};

// L scales the text on its object until it fills the place that it has in the world.
class TextMeshContentSizeFitter : public Component {
public:
    NESTED_ENUM(TextMeshDir, X, Y, Z)
    static void describe(Describe& d);
    float maxCharacterSize = 0.05f;           // largest scale
    float textBgSize = 0.2f;                  // metres
    TextMeshDir textMeshDir = TextMeshDir::Z; // world axis along which it is written
    Ref<Text> textMesh;
    void created() override;
    void frame() override;
    void AdaptSize();
};
