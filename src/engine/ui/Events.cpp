/*
 * Turns the frame's input events into calls on the components of the interface. process() moves a
 * pointer, looks up the front object below it, updates which objects it has entered, and then
 * presses or releases. Most events go through send(), which walks from the target up through its
 * parents until a handler keeps the event. UiListeners carries a control's own events on to named
 * operations in the scene and to functions added by code. A handler may destroy or disable nearly
 * anything, the event system included, so objects are held by Ref and lists are copied before
 * calling.
 */
#include "engine/ui/Events.h"

#include <algorithm>
#include <ranges>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(EventSystem);
REGISTER_COMPONENT(EventTrigger);

// --- handlers

int EventTrigger::add(PointerEventKind kind, Action action) {
    // Ids count up and aren't given out again after a removal, so removing an old id can't hit a
    // newer entry.
    entries_.push_back({++last_, kind, std::move(action)});
    return last_;
}
void EventTrigger::remove(int id) {
    std::erase_if(entries_, [&](const Entry& e) { return e.id == id; });
}
bool EventTrigger::has(PointerEventKind kind) const {
    return std::any_of(entries_.begin(), entries_.end(), [&](const Entry& e) { return e.kind == kind; });
}
void EventTrigger::call(PointerEventKind kind, PointerData& data) {
    for (const Entry& entry : std::vector(entries_)) // a handler may add and remove
        if (entry.kind == kind) entry.action(data);
}

namespace {

// The part of a component that handles `kind`; with `data` it is called. Null when it has none.
PointerHandler* handle(Component* component, PointerEventKind kind, PointerData* data) {
// The handler interfaces are separate bases beside Component, so only a dynamic_cast gets from one
// to the other. With null `data` the cast alone answers whether the component handles the kind.
#define CASE(Kind, Name)                                                                                                         \
    case PointerEventKind::Kind:                                                                                                 \
        if (auto* handler = dynamic_cast<Name##Handler*>(component)) {                                                           \
            if (data) handler->On##Name(*data);                                                                                  \
            return handler;                                                                                                      \
        }                                                                                                                        \
        return nullptr
    switch (kind) {
        CASE(Down, PointerDown);
        CASE(Up, PointerUp);
        CASE(Click, PointerClick);
        CASE(Enter, PointerEnter);
        CASE(Exit, PointerExit);
        CASE(PotentialDrag, InitializePotentialDrag);
        CASE(BeginDrag, BeginDrag);
        CASE(Drag, Drag);
        CASE(EndDrag, EndDrag);
        CASE(Scroll, Scroll);
    }
#undef CASE
    return nullptr;
}

// Uses the same conditions as callAll(): disabled components don't count, and a trigger counts
// only if it has an entry for this kind.
bool handles(SceneObject* object, PointerEventKind kind) {
    for (Component* component : object->components()) {
        if (!component->isEnabled()) continue;
        if (handle(component, kind, nullptr)) return true;
        if (auto* trigger = dynamic_cast<EventTrigger*>(component); trigger && trigger->has(kind)) return true;
    }
    return false;
}

// Calls all handlers of one object. `consumed` when one keeps the event to itself.
bool callAll(SceneObject* object, PointerEventKind kind, PointerData& data, bool& consumed) {
    bool any = false;
    // Refs in a list of its own, because a handler may add, remove or destroy components of this
    // object during the loop.
    std::vector<Ref<Component>> components(object->components().begin(), object->components().end());
    for (const Ref<Component>& component : components) {
        // Asked anew for each one, since a handler called before may have destroyed or disabled
        // it.
        if (!component || !component->isEnabled()) continue;
        // A handler that throws is reported and the remaining ones still run.
        try {
            if (auto* trigger = dynamic_cast<EventTrigger*>(component.get())) {
                if (!trigger->has(kind)) continue;
                any = true;
                // A trigger doesn't touch `consumed`, so the event goes on to the parents.
                trigger->call(kind, data);
            } else if (PointerHandler* handler = handle(component, kind, nullptr)) {
                any = true;
                // Must be read before the call, which may destroy the component and its handler
                // with it.
                consumed |= !handler->passesOn();
                handle(component, kind, &data);
            }
        } catch (const std::exception& failure) {
            Engine::callbackFailed(failure, "a pointer event");
        }
    }
    return any;
}

} // namespace

// The target itself counts first. Null when nothing on the way up handles the kind.
SceneObject* EventSystem::handlerOf(SceneObject* target, PointerEventKind kind) {
    for (; target; target = target->parent())
        if (handles(target, kind)) return target;
    return nullptr;
}

// Shared by all event systems. `beingClicked` is set only while send() delivers a click; the other
// two outlast it and block later clicks on the same control.
static Ref<SceneObject> beingClicked, restingControl;
static double restEnds = 0; // real seconds

// Works only from within a click, as it rests whatever is being clicked at that moment; at other
// times it does nothing.
void EventSystem::restClicked(float seconds) {
    if (!beingClicked) return;
    if (const auto* control = beingClicked->get<Selectable>(); control && !control->buys)
        Log::error(beingClicked->path() + " spends something, but its control doesn't say buys=\"true\"");
    restingControl = beingClicked;
    restEnds = Clock::realTime() + seconds;
}

SceneObject* EventSystem::send(SceneObject* target, PointerEventKind kind, PointerData& data) {
    // A click's handler may send a click of its own. The outer one is put back at the end, so
    // restClicked() still finds the right control after the inner one.
    const Ref<SceneObject> outerClick = beingClicked;
    if (kind == PointerEventKind::Click) {
        SceneObject* control = handlerOf(target, kind);
        const double earliest = Clock::realTime() - Clock::unscaledDelta(); // it may have come while the last frame took long
        // Dropped, but reported as handled. If the rest ends at 10.0 and the click is processed at
        // 10.05 after a frame of 0.1 seconds, it may date from 9.95 and doesn't count.
        if (control && control == restingControl.get() && earliest < restEnds) return control;
        beingClicked = control;
    }
    SceneObject* first = nullptr;
    bool consumed = false;
    std::vector<Ref<SceneObject>> way; // a handler may take objects away
    // The way up is fixed before the first call, so a handler that moves the target to another
    // parent doesn't change who hears of the event.
    for (; target; target = target->parent()) way.push_back(target);
    for (const Ref<SceneObject>& at : way) {
        if (consumed) break;
        // callAll() has to stand before the test of `first`: the other way round, parents would no
        // longer be called once an object had handled the event.
        if (at && callAll(at, kind, data, consumed) && !first) first = at;
    }
    beingClicked = outerClick;
    return first;
}

// --- listeners of controls

namespace {
bool hasOperation(const SceneObject* object, const std::string& operation) {
    const auto& components = object->components();
    return std::any_of(components.begin(), components.end(),
                       [&](Component* c) { return c->type().description().findHandler(operation) != nullptr; });
}
// Begins at `from` itself and gives null when nothing up to the root has the operation.
SceneObject* nearestWith(const std::string& operation, SceneObject* from) {
    while (from && !hasOperation(from, operation)) from = from->parent();
    return from;
}
} // namespace

// An entry is either "operation", looked up from the control upwards when it fires, or
// "path:operation" with a fixed target. The last colon divides them: "Shop/Window:open" gives the
// path "Shop/Window" and the operation "open".
void UiListeners::readFrom(const DataNode& node, const ReadContext& context) {
    bound_.clear();
    for (const DataNode& entry : fields::entries(node)) {
        std::size_t colon = entry.text.rfind(':');
        if (colon == entry.text.npos) {
            bound_.push_back({nullptr, entry.text});
            if (context.links && !context.root) // in a scene; templates may find it where they are put
                context.links->push_back([entry, context] {
                    if (!nearestWith(entry.text, context.object))
                        entry.fail("nobody above has the operation '" + entry.text + "'");
                });
            continue;
        }
        std::string operation = entry.text.substr(colon + 1);
        DataNode path = entry;
        path.text = entry.text.substr(0, colon);
        // Keeps the entry's index, not its address, because `bound_` may move in memory as more
        // entries are added. The index is taken before the push below, so it is that of the new
        // entry. `this` is captured too, so the object must stay where it is until the link has
        // run.
        auto link = [this, place = bound_.size(), path, operation, context] {
            SceneObject* target = fields::resolve(path, context);
            if (!hasOperation(target, operation)) path.fail("'" + path.text + "' has no operation '" + operation + "'");
            bound_[place].target = target;
        };
        bound_.push_back({nullptr, operation});
        // With a list of links the target is resolved later, when whoever holds the list runs it;
        // a path may then name an object that is read after this one. Without one it must exist
        // already.
        if (context.links)
            context.links->push_back(link);
        else
            link();
    }
}

// A target that was copied along is replaced by its copy; one outside the copied tree stays
// shared. Listeners added by code aren't taken over.
void UiListeners::copyFrom(const UiListeners& from, const CloneMap& clones) {
    bound_ = from.bound_;
    for (Bound& bound : bound_)
        if (auto found = clones.find(bound.target.get()); bound.target && found != clones.end())
            bound.target = dynamic_cast<SceneObject*>(found->second);
}

int UiListeners::addAny(Ref<Object> owner, bool owned, std::function<void(const void*)> action) {
    // Listeners whose owner is gone are swept out here, on the next addition; until then invoke()
    // passes over them.
    std::erase_if(listeners_, [](const Listener& l) { return l.owned && !l.owner; });
    listeners_.push_back({++last_, owner, owned, std::move(action)});
    return last_;
}

void UiListeners::remove(int id) {
    std::erase_if(listeners_, [&](const Listener& l) { return l.id == id; });
}

void UiListeners::invoke(SceneObject* control, const void* value, const Argument& argument) {
    Ref<SceneObject> self = control;
    // Copied before anything is called, since a handler may change the lists or destroy the
    // control that holds them. A listener added by one of the operations below therefore first
    // hears of the next event.
    std::vector<Listener> listeners = listeners_;
    for (const Bound& bound : std::vector(bound_)) {
        Ref<SceneObject> target = bound.target;
        // Looked up at each call, starting with the control itself, so a control that was moved
        // finds the operation in its new surroundings.
        if (!target) target = nearestWith(bound.operation, self);
        if (target)
            target->call(bound.operation, argument);
        else
            Log::warning("nobody above " + (self ? self->path() : "a control") + " has the operation '" + bound.operation + "'");
    }
    for (const Listener& listener : listeners)
        if (!listener.owned || listener.owner) listener.action(value);
}

// --- pointers

void EventSystem::describe(Describe& d) {
    d.field("dragThreshold", &EventSystem::dragThreshold).field("keys", &EventSystem::keys);
}

namespace {
// The system enabled last stands at the end and is the current one; when it is disabled, the one
// before it takes over again.
std::vector<EventSystem*>& systems() {
    static std::vector<EventSystem*> active;
    return active;
}
// Exists for its initialiser, which registers process() with the interface pass while the program
// starts.
const bool inFrame [[maybe_unused]] = (Engine::addToPass(Engine::Pass::Interface, &EventSystem::process), true);

bool isHit(const UiNode& node, Vec2 point) {
    if (!node.hittable || !node.clip.contains(point)) return false;
    // The clip area is in screen pixels, but the box is in the node's own frame, so the point is
    // carried back into that frame. This way turned and scaled nodes are hit exactly. A node whose
    // transform gives no way back can't be hit.
    std::optional<Vec2> own = toOwnFrame(node.place, point);
    if (!own || !node.box.contains(*own)) return false;
    // Each enabled filter on the object can reject the point; one refusal is enough.
    for (Component* component : node.graphic->object()->components())
        if (auto* filter = dynamic_cast<HitFilter*>(component); filter && component->isEnabled())
            if (!filter->IsRaycastLocationValid(point, node.canvas->rootCanvas()->camera)) return false;
    return true;
}

} // namespace

EventSystem* EventSystem::current() { return systems().empty() ? nullptr : systems().back(); }

void EventSystem::onEnabled() { systems().push_back(this); }

void EventSystem::onDisabled() {
    std::erase(systems(), this);
    // Ends what the pointers were doing, without a click: what was pressed hears Up, what was
    // dragged EndDrag, and what was entered Exit. Otherwise controls would stay pressed or
    // hovered.
    for (auto& pointer : pointers_) {
        release(*pointer, false);
        pointer->below = nullptr;
        hover(*pointer);
    }
    Focus::rest(); // a window that opens rests the input for a moment
}

// Front to back. Neighbouring nodes of the same object are merged into one hit, by comparing with
// the last one found.
std::vector<UiHit> EventSystem::hits(Vec2 screenPoint) const {
    std::vector<UiHit> found;
    for (const UiLayer* layer : UiTree::layers() | std::views::reverse)
        for (const UiNode& node : layer->nodes | std::views::reverse)
            if (isHit(node, screenPoint) && (found.empty() || found.back().object != node.graphic->object()))
                found.push_back({node.graphic->object(), screenPoint});
    return found;
}

// Walks in the same order as hits() but stops at the first, which is the object that gets the
// events.
SceneObject* EventSystem::frontAt(Vec2 screenPoint, const std::vector<UiLayer*>& layers) {
    for (const UiLayer* layer : layers | std::views::reverse)
        for (const UiNode& node : layer->nodes | std::views::reverse)
            if (isHit(node, screenPoint)) return node.graphic->object();
    return nullptr;
}

// Fills the list up to `id`, so a pointer's id is also its index: asking for 2 in an empty list
// creates 0, 1 and 2. Each Pointer is allocated on its own, so references to it stay valid while
// the list grows. `id` must not be negative.
EventSystem::Pointer& EventSystem::pointerOf(int id) {
    while (static_cast<int>(pointers_.size()) <= id) {
        pointers_.push_back(std::make_unique<Pointer>());
        pointers_.back()->data.pointerId = static_cast<int>(pointers_.size()) - 1;
    }
    return *pointers_[static_cast<std::size_t>(id)];
}

// Null for an id never seen and for a finger that has been lifted.
const PointerData* EventSystem::pointer(int id) const {
    return id >= 0 && id < static_cast<int>(pointers_.size()) && pointers_[static_cast<std::size_t>(id)]->isKnown
               ? &pointers_[static_cast<std::size_t>(id)]->data
               : nullptr;
}

// Compares the chain of parents entered before with the present one and tells only the difference.
// Going from A/B to A/C sends Exit to B and Enter to C, while A hears nothing.
void EventSystem::hover(Pointer& pointer) {
    std::vector<SceneObject*> now;
    for (SceneObject* o = pointer.below; o; o = o->parent()) now.push_back(o);
    std::vector<Ref<SceneObject>> before = std::move(pointer.entered);
    // Stored before any handler runs, so a call to hover() from within one already starts from the
    // new chain.
    pointer.entered.assign(now.begin(), now.end());
    pointer.data.pointerEnter = pointer.below;
    // callAll() needs it, but it isn't read here: Enter and Exit reach each object of the chain,
    // whatever the handlers keep to themselves.
    bool consumed = false;
    // `now` holds plain pointers, which is enough because they are only compared and not followed
    // after handlers have run.
    for (const Ref<SceneObject>& object : before)
        if (object && std::find(now.begin(), now.end(), object.get()) == now.end())
            callAll(object, PointerEventKind::Exit, pointer.data, consumed);
    for (const Ref<SceneObject>& object : std::vector(pointer.entered))
        if (object && std::find(before.begin(), before.end(), object) == before.end())
            callAll(object, PointerEventKind::Enter, pointer.data, consumed);
}

void EventSystem::press(Pointer& pointer) {
    PointerData& data = pointer.data;
    auto now = static_cast<float>(Clock::realTime());
    // Measured from the previous press, not the first of a series: presses at 0, 0.2 and 0.4
    // seconds in one place count 1, 2 and 3.
    bool again = now - data.pressTime < 0.3f && glm::distance(data.pressPosition, data.position) < 20;
    data.clickCount = again ? data.clickCount + 1 : 1;
    data.pressTime = now;
    data.pressPosition = data.position;
    data.delta = Vec2(0);
    data.dragging = false;
    data.eligibleForClick = true;
    pointer.isDown = true;

    // Typing ends before anything hears of this press.
    auto* control = pointer.below ? pointer.below->getInParents<Selectable>() : nullptr;
    // Held by Ref because ending an edit tells listeners, and these may destroy what lies below;
    // the press then hits nothing.
    Ref<SceneObject> below = pointer.below;
    Focus::point(control ? control->object() : nullptr);
    if (!below) return;
    // Remembered for release(), which clicks only if it finds the same handler again.
    pointer.click = handlerOf(below, PointerEventKind::Click);
    data.pointerDrag = handlerOf(below, PointerEventKind::Drag);
    data.pointerPress = handlerOf(below, PointerEventKind::Down);
    // An object that handles only clicks still counts as pressed and gets the Up.
    if (!data.pointerPress) data.pointerPress = pointer.click;
    send(below, PointerEventKind::Down, data);
    // Checked again, as a handler of Down may have destroyed it.
    if (data.pointerDrag) send(data.pointerDrag, PointerEventKind::PotentialDrag, data);
}

void EventSystem::move(Pointer& pointer, Vec2 position) {
    PointerData& data = pointer.data;
    // A pointer seen for the first time has no earlier position to measure from.
    data.delta = pointer.isKnown ? position - data.position : Vec2(0);
    data.position = position;
    pointer.isKnown = true;
    if (!pointer.isDown || !data.pointerDrag || data.delta == Vec2(0)) return;
    if (!data.dragging) {
        // The threshold is meant for a screen 720 high and grows with it: 10 becomes 20 pixels at
        // 1440.
        float threshold = dragThreshold * static_cast<float>(Screen::height()) / 720;
        if (glm::distance(position, data.pressPosition) < threshold) return;
        data.dragging = true;
        send(data.pointerDrag, PointerEventKind::BeginDrag, data);
        // What is pressed then hears Up now, so it doesn't stay pressed, and release() won't
        // click. Where one object is both pressed and dragged, as a slider is, the press goes on.
        if (data.pointerPress.get() != data.pointerDrag.get()) { // a list that is pulled by one of its buttons
            data.eligibleForClick = false;
            if (data.pointerPress) send(data.pointerPress, PointerEventKind::Up, data);
            data.pointerPress = nullptr;
        }
    }
    // The move that starts a drag also sends the first Drag, unless BeginDrag destroyed the
    // object.
    if (data.pointerDrag) send(data.pointerDrag, PointerEventKind::Drag, data);
}

void EventSystem::release(Pointer& pointer, bool mayClick) {
    if (!pointer.isDown) return;
    // Cleared before any handler is called: if one disables the event system, onDisabled()
    // releases the pointer again and returns here at once.
    pointer.isDown = false;
    PointerData& data = pointer.data;
    // Taken out of the pointer first, so handlers find it already free. Below, the order is Up,
    // Click, EndDrag.
    Ref<SceneObject> pressed = std::exchange(data.pointerPress, nullptr), dragged = std::exchange(data.pointerDrag, nullptr);
    Ref<SceneObject> click = std::exchange(pointer.click, nullptr), below = pointer.below;
    if (pressed) send(pressed, PointerEventKind::Up, data);
    // Compares handlers, not the objects hit: a press on a button's label and a release on its
    // icon still click the button.
    if (mayClick && data.eligibleForClick && click && below && handlerOf(below, PointerEventKind::Click) == click) {
        const Focus::Asking asking(true);
        send(below, PointerEventKind::Click, data);
    }
    if (data.dragging && dragged) send(dragged, PointerEventKind::EndDrag, data);
    data.dragging = data.eligibleForClick = false;
}

void EventSystem::process() {
    Ref<EventSystem> self = current();
    if (!self) return;
    auto below = [](Pointer& pointer) { pointer.below = frontAt(pointer.data.position, UiTree::layers()); };
    for (const InputEvent& event : std::vector(Input::events())) {
        // A handler of the previous event may have ended or disabled this system; the rest of the
        // frame's events is then dropped.
        if (!self || !self->isActive()) return;
        using Kind = InputEvent::Kind;
        // Relies on the order of InputEvent::Kind, where the pointer's kinds lie between
        // PointerDown and Wheel. Ids from 0 to 9 are accepted.
        if (event.kind < Kind::PointerDown || event.kind > Kind::Wheel || event.pointer < 0 || event.pointer > 9) continue;
        Pointer& pointer = self->pointerOf(event.pointer);
        // A move reported at the same position isn't the player's hand, so the keyboard's focus
        // stays visible.
        if (event.kind == Kind::Wheel || (event.kind == Kind::PointerMove && event.position != pointer.data.position))
            Focus::hide();
        self->move(pointer, event.position);
        // Buttons other than 0 move the pointer but don't press.
        if (event.kind == Kind::PointerMove || (event.button != 0 && event.kind != Kind::Wheel))
            continue; // what lies below is looked up once, at the end
        below(pointer);
        if (event.kind == Kind::Wheel) {
            pointer.data.scroll = event.wheel;
            send(pointer.below, PointerEventKind::Scroll, pointer.data);
            continue;
        }
        // Before the press or release, so an object hears Enter ahead of Down, which matters for a
        // finger that appears right on it.
        self->hover(pointer);
        if (!self) return; // ended by a handler
        if (event.kind == Kind::PointerDown)
            self->press(pointer);
        else
            self->release(pointer, event.kind == Kind::PointerUp);
        if (self && event.pointer > 0 && event.kind != Kind::PointerDown) { // a finger that left is nowhere
            pointer.below = nullptr;
            self->hover(pointer);
            // The next touch with this id then starts with a delta of zero instead of a jump from
            // the old place.
            pointer.isKnown = false;
        }
    }
    if (!self || !self->isActive()) return;
    // The interface may have moved under a resting pointer.
    for (std::size_t i = 0; self && i < self->pointers_.size(); ++i)
        if (Pointer& pointer = *self->pointers_[i]; pointer.isKnown) {
            below(pointer);
            self->hover(pointer);
        }
    // Keys come last, after the pointers' handlers, and only if the system has survived them.
    if (self && self->isActive()) Focus::frame(self->keys);
}

// Spare: nothing in the game calls these.

bool EventSystem::isOverInterface(int id) const {
    // As of the last hover(), not looked up anew.
    const PointerData* data = pointer(id);
    return data && data->pointerEnter;
}
