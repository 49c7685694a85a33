#pragma once
// Keys, pointers, wheel and typed text, as one snapshot per frame. The window or a test pushes events;
// the frame that follows sees them all, in order: a press and a release between two frames both count.

#include <string>
#include <vector>

#include "engine/Maths.h"
#include "engine/Names.h"

NAMED_ENUM(Key, None, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, Digit0, Digit1, Digit2,
           Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Left, Right, Up, Down, Space, Enter, Escape, Tab, Backspace,
           Delete, Home, End, PageUp, PageDown, LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, Minus,
           Equals, Comma, Period, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12)

struct InputEvent {
    enum class Kind { KeyDown, KeyUp, PointerDown, PointerUp, PointerMove, PointerCancel, Wheel, Text };
    Kind kind = Kind::KeyDown;
    Key key = Key::None;
    bool repeated = false; // KeyDown: held long enough to repeat; not a new press
    int pointer = 0;       // 0: the mouse's left button or the first finger; further fingers 1, 2, ...
    int button = 0;        // of the mouse: 0 left, 1 right, 2 middle
    Vec2 position{0};      // pointers and wheel: pixels from the lower left
    Vec2 wheel{0};         // notches, up and right positive
    std::string text{};    // typed, UTF-8
};

struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Canceled };
    int id = 0;
    Phase phase = Phase::Began;
    Vec2 position{0}, movement{0}; // pixels from the lower left; since the last frame
    float frameTime = 0;           // unscaled seconds of this frame
};

class Input {
public:
    static void push(InputEvent event);             // seen from the next frame on
    static void releaseAll();                       // the window lost the focus: nothing stays held
    static const std::vector<InputEvent>& events(); // of this frame, in order

    static bool isHeld(Key key);
    static bool wasPressed(Key key); // in this frame
    static bool anyKeyPressed();
    static bool backPressed() { return wasPressed(Key::Escape); }
    static float tilt(); // -1..1 g, from the left and right arrow keys

    static Vec2 pointerPosition(); // of the mouse or first finger, also while up
    static bool mouseHeld(int button = 0);
    static bool mousePressed(int button = 0);
    static bool mouseReleased(int button = 0);
    static Vec2 wheel();                        // notches in this frame
    static const std::vector<Touch>& touches(); // down, or let go in this frame
    static bool anyTouch() { return !touches().empty(); }

    static void beginFrame(); // the engine: takes what was pushed

    // Spare: nothing in the game calls these.
    static bool wasReleased(Key key);
};
