#pragma once
// Which control the keys are on, and what Enter presses. There is one for all scenes, like the player's keyboard.
//
// It stays for as long as nothing lies over its control, also while that is greyed for a moment: a hasty press falls on nothing
// else. Then it goes back to where it was in the window below, else to the main control of what shows.
//
// Who only ever presses Enter spends nothing. A control that buys or stakes (`Selectable::buys`) has the focus only if the player
// moved it there, or opened its window on purpose: by a control that he had gone to himself, with pointer, arrows or Tab.

#include <vector>

class SceneObject;
class Selectable;

struct Focus {
    static SceneObject* control();                        // null for none
    static bool shows();                                  // once a key was used, until the pointer is
    static std::vector<Selectable*> reachable();          // where it can go: what a pointer could press, now or after scrolling
    static SceneObject* leftIn(const SceneObject& below); // where it was in a window when another one took it; null for nowhere

    static void show(SceneObject* control);  // as if keys had moved it there
    static void offer(SceneObject* control); // as windows do it. One that must not have it hands it on to its neighbour
    static void point(SceneObject* control); // the pointer pressed there; null for nothing

    static void opened(SceneObject& window);            // or it came back: on purpose or by itself, as `Asking` says
    static bool isAskedFor(const SceneObject& control); // its window was opened on purpose

    // While it lives, what opens was asked for by the player, or was not.
    class Asking {
    public:
        explicit Asking(bool asked);
        ~Asking();
        Asking(const Asking&) = delete;

    private:
        bool outer_;
    };

    // For the event system.
    static void hide();
    static void rest(); // no keys for a while
    static void frame(bool keys);
};
