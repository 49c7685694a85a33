#pragma once
// Where interface objects stand, and the canvases that show them.
//
// Lengths are interface units: the screen is at least 1152 wide and 720 high, whatever its pixels. x right, y up.
// In the world, one pixel of the screen is one unit: an interface object's position() is its place on the screen in pixels.

#include <array>
#include <optional>
#include <string>

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/Names.h"

class Camera;

// Ready-made anchors: a corner, an edge's middle, or stretched along one or both axes.
NAMED_ENUM(UiAnchor, Custom, Center, Top, Bottom, Left, Right, TopLeft, TopRight, BottomLeft, BottomRight, Stretch, StretchTop,
           StretchBottom, StretchLeft, StretchRight, StretchMiddle, StretchCenter)

// In data:
//   <RectTransform anchor="TopLeft" pos="20 -20" size="200 60"/>     anchor sets anchorMin, anchorMax and pivot in one
//   <RectTransform anchor="Stretch" insets="8 4 8 4"/>               distances from the parent's edges: left top right bottom
class RectTransform final : public Component {
public:
    static void describe(Describe& d);
    void fieldsSet() override;

    // 0..1 of the parent's rectangle; the two corners differ on an axis along which this one stretches with its parent.
    Vec2 anchorMin() const { return anchorMin_; }
    Vec2 anchorMax() const { return anchorMax_; }
    void setAnchors(Vec2 min, Vec2 max);  // keeps anchoredPosition and size
    Vec2 pivot() const { return pivot_; } // 0..1 of its own rectangle: the point that is placed, turned and scaled about
    void setPivot(Vec2 pivot);
    Vec2 anchoredPosition() const; // of the pivot, from the anchor
    void setAnchoredPosition(Vec2 position);

    Vec2 size() const; // the true one, stretched or not
    void setSize(Vec2 size);
    float width() const { return size().x; }
    float height() const { return size().y; }
    void setWidth(float width) { setSize({width, size().y}); }
    void setHeight(float height) { setSize({size().x, height}); }
    Vec2 sizeDelta() const { return sizeDelta_; } // size beyond that of the anchors; the size itself when not stretched
    void setSizeDelta(Vec2 delta);
    void setAnchor(UiAnchor anchor);                                  // anchors and pivot
    void setInsets(float left, float top, float right, float bottom); // from the anchors' rectangle

    Rect rect() const;                        // in its own frame, the pivot is 0, 0
    std::array<Vec3, 4> worldCorners() const; // lower left, upper left, upper right, lower right
    Rect screenRect() const;                  // pixels, around all four corners
    Vec2 toLocal(Vec2 screenPoint) const;     // screen pixels -> own frame
    Vec2 toScreen(Vec2 localPoint) const;
    bool contains(Vec2 screenPoint) const;
    RectTransform* parentRect() const; // null at the top

private:
    friend struct UiTree;
    friend struct UiWalk;
    void sync() const; // takes over a place written to the object itself, and a changed parent
    void place() const;
    Vec2 anchorSpan() const;

    Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f};
    mutable Vec2 anchoredPosition_{0};
    Vec2 sizeDelta_{100, 100};
    UiAnchor anchor_ = UiAnchor::Custom; // these two only while data is read
    std::optional<Vec4> insets_;
    mutable Vec3 placed_{0}; // local position as it was last worked out
    bool isCanvas_ = false;  // of a root canvas: as large as the screen
};

// Shows the interface objects below it. Nested canvases sort by themselves when they override, else they go with the outer one.
class Canvas final : public Component {
public:
    static void describe(Describe& d);
    void onEnabled() override;
    void onDisabled() override;

    Ref<Camera> camera; // optional: drawn right after this camera and only while it is on
    std::string sortingLayer = "UI";
    int sortingOrder = 0;         // higher ones lie in front; equal ones by their place in the scene
    bool overrideSorting = false; // nested canvases only
    // The least size of the screen in interface units, whatever its shape: 16:9 gives 1280x720, 16:10 1152x720, 4:3 1152x864.
    Vec2 reference{1152, 720};

    bool isRoot() const;
    Canvas* rootCanvas();
    float scale() const;                             // screen pixels per interface unit
    static float scaleAt(const SceneObject* object); // of the canvas that shows it, 1 without one
    static void updateAll();                         // forced layout: places and sizes are right afterwards
};

// Lets the pointer reach what its canvas shows. A canvas without one is only seen.
class HitTester : public Component {
public:
    static void describe(Describe& d);
};

// Acts on everything below its object.
class CanvasGroup : public Component {
public:
    static void describe(Describe& d);
    float alpha = 1;
    bool interactable = true;   // false: buttons, toggles, sliders below look and act switched off
    bool blocksRaycasts = true; // false: the pointer passes through
    bool ignoreParentGroups = false;
};

// Cuts off what lies outside of its rectangle.
class Mask : public Component {
public:
    static void describe(Describe& d);
    Vec4 padding{0}; // units further in: left, top, right, bottom
};
