#pragma once
// Who only ever presses Enter spends nothing. A control that buys or stakes (`Selectable::buys`) has the focus only if the player
// moved it there, or opened its window on purpose: by a control that he had gone to himself, with pointer, arrows or Tab.

class SceneObject;

struct Asked {
    static void opened(SceneObject& window);         // on purpose, or by itself: as the click says that opens it
    static void cameBack(const SceneObject& window); // from under another one
    static bool isFor(const SceneObject& control);   // its window was opened on purpose
    // As windows do it. A control that must not have the focus hands it on to its neighbour.
    static void offerFocus(SceneObject* control);
    static bool hasFocus(const SceneObject& control); // so that Enter presses it

    // While it lives, nothing that opens was asked for.
    class Nothing {
    public:
        Nothing();
        ~Nothing();
        Nothing(const Nothing&) = delete;

    private:
        bool before_;
    };
};
