#pragma once
// How pointer and keys reach the interface.

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/SceneObject.h"
#include "engine/ui/Focus.h"

struct DataNode;
struct ReadContext;
struct UiLayer;

struct PointerData {
    int pointerId = 0; // mouse and first finger 0, further fingers above
    Vec2 position{0};  // pixels from the lower left corner of the screen
    Vec2 delta{0};     // pixels since the last event
    Vec2 pressPosition{0};
    Vec2 scroll{0};      // of the wheel
    float pressTime = 0; // real time
    int clickCount = 0;  // 2: second click within 0.3 s
    bool dragging = false;
    bool eligibleForClick = false;
    Ref<SceneObject> pointerEnter; // the object below the pointer now, null for none
    Ref<SceneObject> pointerPress; // the one that took the press
    Ref<SceneObject> pointerDrag;  // the one that takes the drag
};

// Mixed into components. The nearest object upwards from the hit that handles an event gets it, on all its components.
// A handler whose passesOn() is true hears the event without keeping it from objects further up.
struct PointerHandler {
    virtual ~PointerHandler() = default;
    virtual bool passesOn() const { return false; }
};
#define POINTER_HANDLER(Name)                                                                                                    \
    struct Name##Handler : virtual PointerHandler {                                                                              \
        virtual void On##Name(PointerData& data) = 0;                                                                            \
    }
POINTER_HANDLER(PointerDown);
POINTER_HANDLER(PointerUp); // goes to the object that took the press, wherever the pointer is
POINTER_HANDLER(PointerClick);
POINTER_HANDLER(PointerEnter); // enter and exit reach the whole line of parents
POINTER_HANDLER(PointerExit);
POINTER_HANDLER(InitializePotentialDrag); // at the press
POINTER_HANDLER(BeginDrag);               // after a few pixels
POINTER_HANDLER(Drag);                    // an object that does not have this one gets no drag events
POINTER_HANDLER(EndDrag);
POINTER_HANDLER(Scroll);
#undef POINTER_HANDLER

enum class PointerEventKind { Down, Up, Click, Enter, Exit, PotentialDrag, BeginDrag, Drag, EndDrag, Scroll };

// Handlers added by code to any interface object. They do not keep an event from others.
class EventTrigger : public Component {
public:
    static void describe(Describe&) {}
    using Action = std::function<void(PointerData&)>;
    int add(PointerEventKind kind, Action action); // returns the number that removes it
    template <typename C> int add(PointerEventKind kind, C* owner, void (C::*operation)(PointerData&)) { // ends with its owner
        return add(kind, [ref = Ref<C>(owner), operation](PointerData& data) {
            if (ref) (ref.get()->*operation)(data);
        });
    }
    void remove(int id);
    bool has(PointerEventKind kind) const;
    void call(PointerEventKind kind, PointerData& data);

private:
    struct Entry {
        int id;
        PointerEventKind kind;
        Action action;
    };
    std::vector<Entry> entries_;
    int last_ = 0;
};

// A list of handlers on a control. In data, bound by the name of a described operation: onClick="..:OnRace" calls OnRace of
// the parent object's components; several are separated by ';'. Paths as for references; "OnRace" alone looks upwards for the
// nearest object that has it, from the control itself.
class UiListeners {
public:
    void readFrom(const DataNode& node, const ReadContext& context);
    void copyFrom(const UiListeners& from, const std::unordered_map<const Object*, Object*>& clones);
    void remove(int id);
    bool isEmpty() const { return listeners_.empty() && bound_.empty(); }

    // Spare: nothing in the game calls these.
    void removeAll() { listeners_.clear(); } // those of the data stay

protected:
    struct Bound {
        Ref<SceneObject> target; // null: looked for upwards from the control
        std::string operation;
    };
    int addAny(Ref<Object> owner, bool owned, std::function<void(const void*)> action);
    void invoke(SceneObject* control, const void* value, const Argument& argument);

private:
    struct Listener {
        int id;
        Ref<Object> owner;
        bool owned;
        std::function<void(const void*)> action;
    };
    std::vector<Bound> bound_;
    std::vector<Listener> listeners_;
    int last_ = 0;
};

template <typename T> class UiEvent : public UiListeners {
public:
    // button->onClick.add(this, &Garage::OnRace);           with the value or without; dropped when its owner is destroyed
    template <typename C, typename R, typename... A> int add(C* owner, R (C::*operation)(A...)) {
        return addAny(owner, true, [owner, operation](const void* value [[maybe_unused]]) {
            if constexpr (sizeof...(A) == 0)
                (owner->*operation)();
            else
                (owner->*operation)(*static_cast<const T*>(value));
        });
    }
    // button->onClick.add(this, [this](SceneObject* pressed) { ... });
    template <typename F>
    requires(!std::is_member_function_pointer_v<F>) int add(Object* owner, F action) {
        return addAny(owner, true, wrap(std::move(action)));
    }
    template <typename F>
    requires std::is_invocable_v<F> || std::is_invocable_v<F, T>
    int add(F action) { return addAny(nullptr, false, wrap(std::move(action))); }
    void call(SceneObject* control, T value) {
        if constexpr (std::is_constructible_v<Argument, T>)
            invoke(control, &value, Argument(value));
        else
            invoke(control, &value, {});
    }

private:
    template <typename F> static std::function<void(const void*)> wrap(F action) {
        return [action = std::move(action)](const void* value [[maybe_unused]]) mutable {
            if constexpr (std::is_invocable_v<F, T>)
                action(*static_cast<const T*>(value));
            else
                action();
        };
    }
};

struct UiHit {
    SceneObject* object;
    Vec2 position; // screen pixels
};

// The one way in for pointer and keys. While its object is inactive nothing of the interface hears them.
//
// Keys: arrows move the focus between the controls that the pointer could reach, Enter and Space press, Tab walks on; see
// Focus.h. Escape is the game's own: Input::backPressed().
class EventSystem final : public Component {
public:
    static void describe(Describe& d);
    static EventSystem* current(); // the active one; null when there is none
    static void process();         // once a frame, by the engine

    float dragThreshold = 8; // pixels on a screen 720 high
    bool keys = true;        // false: keys move no focus

    // All objects below a point of the screen, front first.
    std::vector<UiHit> hits(Vec2 screenPoint) const;
    // Sends an event to the nearest handler from `target` upwards; returns the object that had one, null for none.
    static SceneObject* send(SceneObject* target, PointerEventKind kind, PointerData& data);
    static SceneObject* handlerOf(SceneObject* target, PointerEventKind kind);
    static SceneObject* frontAt(Vec2 screenPoint, const std::vector<UiLayer*>& layers); // null for none
    const PointerData* pointer(int id = 0) const; // last known state; null before that pointer came

    static void restClicked(float seconds); // from a click's handler: its control takes no other click for so long
    static bool isTyping();                 // an input field takes the keys, also in the frame in which that ends

    SceneObject* focus() const { return Focus::control(); }
    bool focusShows() const { return Focus::shows(); }
    void setFocus(SceneObject* object) { Focus::point(object); }
    void showFocus(SceneObject* object) { Focus::show(object); }
    std::vector<Selectable*> reachable() const { return Focus::reachable(); }

    void onEnabled() override;
    void onDisabled() override;

    // Spare: nothing in the game calls these.
    bool isOverInterface(int id = 0) const;

private:
    struct Pointer {
        PointerData data;
        SceneObject* below = nullptr;          // of this moment
        std::vector<Ref<SceneObject>> entered; // innermost first
        Ref<SceneObject> click;
        bool isDown = false, isKnown = false;
    };
    Pointer& pointerOf(int id);
    void press(Pointer& pointer);
    void move(Pointer& pointer, Vec2 position);
    void release(Pointer& pointer, bool mayClick);
    void hover(Pointer& pointer);

    std::vector<std::unique_ptr<Pointer>> pointers_;
};
