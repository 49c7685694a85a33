#pragma once
// Inside the toolkit: one walk over all canvases finds what is shown, where, and in which order. Drawing and hits both use it.

#include <optional>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "engine/ui/Ui.h"

using UiPlace = glm::mat3x2; // own frame -> screen pixels

// The way back; none when the place is squeezed flat.
std::optional<Vec2> toOwnFrame(const UiPlace& place, Vec2 screenPoint);

// What a graphic gets to draw itself.
struct UiPaint {
    UiBatch* batch = nullptr;
    UiPlace place{1, 0, 0, 1, 0, 0};
    Rect rect;       // of its object, own frame
    float scale = 1; // pixels per unit of the canvas: for sharp text
    Color tint{1};   // of groups and of the control's state
    Rect clip;       // screen pixels
    bool focused = false;

    UiQuad& add(const Rect& rect, Color color) const; // in the own frame, in units
};

struct UiNode {
    Graphic* graphic = nullptr;
    RectTransform* rect = nullptr;
    Canvas* canvas = nullptr;
    Rect box; // own frame
    UiPlace place{1, 0, 0, 1, 0, 0};
    Rect clip;
    Color tint{1};
    bool hittable = true;
    bool focused = false;
};

// A canvas that sorts by itself, with all it shows in drawing order.
struct UiLayer {
    Canvas* canvas = nullptr;
    Camera* camera = nullptr; // of the root canvas
    int order = 0;
    std::vector<UiNode> nodes;
};

struct UiTree {
    static const std::vector<UiLayer*>& layers(); // back to front, as they are right now; lays out on the way
    static void draw(Renderer& renderer, const Camera* camera);
    static void placeCanvas(Canvas& canvas);
    static bool isUsable(const SceneObject* object); // by the groups above it
    static Vec2 screenSize(const Canvas& canvas);
};
