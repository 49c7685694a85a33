#pragma once
// Which control the keys are on, and what Enter presses. There is one focus for all scenes, like the player's keyboard.
//
// It is on the main control of the window in front, and follows when the window names another one. Once the player has moved it,
// it stays where he put it, also while that is greyed for a moment: a hasty press falls on nothing else. What opens over it gives
// it back.
//
// Who only ever presses Enter spends nothing. A control that buys or stakes (`Selectable::buys`) has the focus only if the player
// moved it there, or opened its window on purpose: by a control that he had gone to himself, with pointer, arrows or Tab. Once
// the pointer has pressed something else in that window, it no longer counts as opened for what it sells.
//
// Keys that drove the car press nothing here until they have rested for a moment.

#include <initializer_list>
#include <vector>

class SceneObject;
class Selectable;

struct Focus {
    // A window's main control where that depends on what goes on: the first of these that can be used. Else data names it, by
    // firstFocus="true".
    static void main(std::initializer_list<SceneObject*> controls);
    static void main(SceneObject* control) { main({control}); }

    static void lead(SceneObject* control);  // from a click's handler: the player presses on there
    static void show(SceneObject* control);  // as if he had moved it there himself
    static void guide(SceneObject* control); // for a single press, also of what buys: nothing after it was his choice

    static SceneObject* control();               // null for none
    static bool shows();                         // once a key was used, until the pointer is
    static std::vector<Selectable*> reachable(); // where it can go: what a pointer could press, now or after scrolling

    // For the window manager.
    static void opened(SceneObject& window);   // on purpose or by itself, as `Asking` says
    static void returned(SceneObject& window); // what lay over it has closed
    static void closed(SceneObject& window);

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
    static void point(SceneObject* control); // the pointer pressed there; null for nothing
    static void hide();
    static void rest(); // no keys for a while
    static void frame(bool keys);
};
