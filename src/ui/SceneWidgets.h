#pragma once
// Small components that do one thing each on the objects that carry them.

#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/Names.h"

class Button;
class Camera;
class Material;
class MeshRenderer;
class RectTransform;

// Stays upright in the world.
class FixedWorldPosAngleZero : public Component {
public:
    static void describe(Describe&) {}
    void frame() override;
};

class AutoRotate : public Component {
public:
    NESTED_ENUM(Axis, X, Y, Z)
    static void describe(Describe& d);
    Axis axis = Axis::Y;      // of its own frame
    float angularSpeed = 100; // degrees per second
    bool ignoreTimeScale = false;
    void frame() override;
};

// Of a picture in the background: grows, in proportion, until it fills a parent that is wider or higher than itself.
class Backdrop : public Component {
public:
    static void describe(Describe&) {}
    void frame() override;

private:
    Vec2 size_{0}; // as it was made
};

// Spare: nothing in the game calls these.

// A background that shows with its object.
class ShowUIBg : public Component {
public:
    static void describe(Describe& d);
    Ref<SceneObject> bg;
    void onEnabled() override;
    void onDisabled() override;
};

// Reports that a button for a video was seen and pressed.
class Statistics_Show : public Component {
public:
    static void describe(Describe& d);
    std::string statisticsValue; // "VideoBtn_PLACE_Show" reports PLACE
    Ref<Button> videoBtn;        // not set: the one on its object
    void created() override;
    void onEnabled() override;

private:
    void track(const char* event) const;
};

// Keeps the rotation that it started with.
class FixedAxisY : public Component {
public:
    static void describe(Describe&) {}
    Quat origiinRotate{1, 0, 0, 0};
    void started() override;
    void frame() override;
};

// Turns the image on its object into frosted glass: a tiny picture of what the camera saw when it was first shown.
class FrostedGlassPanel : public Component {
public:
    static void describe(Describe& d);
    bool hasInit = false;
    Ref<Camera> cam;
    int textureRate = 32; // pixels of the screen for one of the picture
    void onEnabled() override;
};

// Ends an effect when its particles are gone.
class FxAutoDestruct : public Component {
public:
    NESTED_ENUM(ActionWhenFinish, Destroy, Deactivate, Stop)
    static void describe(Describe& d);
    ActionWhenFinish finishAction = ActionWhenFinish::Destroy;
    void onEnabled() override;

private:
    Task watch();
};

// Needs a renderer: an object without one ends at once.
class ObjFadeInOut : public Component {
public:
    static void describe(Describe& d);
    std::shared_ptr<Material> targetMat, fadeInMat, fadeOutMat;
    Ref<MeshRenderer> objRender; // not set: the one on its object
    bool fadingIn = false, fadingOut = false;
    void created() override;
};

// A line from a panel to the place of an object in the world: the graphic on its own object, stretched from lineStart to lineEnd.
class UICommentBoard : public Component {
public:
    static void describe(Describe& d);
    Ref<SceneObject> lineStart, lineEnd, worldEndpoint;
    void started() override;
    void lateFrame() override;

private:
    Ref<Camera> camera_;
    Ref<RectTransform> line_;
};

class UICarTitle : public Component {
public:
    static void describe(Describe&) {}
};

class SnowManInfo : public Component {
public:
    static void describe(Describe& d);
    std::vector<Ref<SceneObject>> snowMan;
};
