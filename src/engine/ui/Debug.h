#pragma once
// Boxes, labels and buttons drawn over everything, for developers: whoever wants them says so anew in every frame.
//
//   struct FrameRate : Component, DebugPanel {
//       void drawDebug(DebugGui& gui) override { if (gui.button({10, 10, 80, 30}, "Quit")) World::quit(); }
//   };
//
// Rectangles are pixels from the upper LEFT corner of the screen, y down.

#include <string>
#include <string_view>
#include <vector>

#include "engine/Maths.h"

class Texture;
struct UiBatch;

class DebugGui {
public:
    void label(Rect place, std::string_view text, float size = 16, Color color = Color(1)); // breaks its lines
    void box(Rect place, std::string_view text = {});
    bool button(Rect place, std::string_view text);                 // true in the frame of its click
    float slider(Rect place, float value, float least, float most); // returns the new value
    void texture(Rect place, const Texture& texture);               // held by the caller until the frame is drawn
    // What follows is moved by the scroll position and cut off at `view`, until endScroll(). Returns the position, changed by
    // wheel and bar. Rectangles in between count from the upper left corner of the content.
    Vec2 beginScroll(Rect view, Vec2 position, Vec2 contentSize);
    void endScroll();

    // Spare: nothing in the game calls these.
    float labelHeight(std::string_view text, float width, float size = 16) const;

private:
    friend struct UiTree;
    explicit DebugGui(UiBatch& batch) : batch_(batch) {}
    struct UiQuad& quad(Rect place, Color color);
    void text(Rect place, std::string_view text, float size, Color color, bool centred);
    bool isOver(Rect place) const;
    Rect onScreen(Rect place) const;
    UiBatch& batch_;
    Vec2 shift_{0};
    Rect clip_{-1e6f, -1e6f, 2e6f, 2e6f};
};

// Mixed into a component; drawn while that is active.
class DebugPanel {
public:
    DebugPanel();
    virtual ~DebugPanel();
    DebugPanel(const DebugPanel&) = delete;
    virtual void drawDebug(DebugGui& gui) = 0;
    static const std::vector<DebugPanel*>& all();
};
