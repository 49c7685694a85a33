#include "engine/ui/Events.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Asked.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(EventSystem);
REGISTER_COMPONENT(EventTrigger);

// --- handlers

int EventTrigger::add(PointerEventKind kind, Action action) {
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
    std::vector<Ref<Component>> components(object->components().begin(), object->components().end());
    for (const Ref<Component>& component : components) {
        if (!component || !component->isEnabled()) continue;
        try {
            if (auto* trigger = dynamic_cast<EventTrigger*>(component.get())) {
                if (!trigger->has(kind)) continue;
                any = true;
                trigger->call(kind, data);
            } else if (PointerHandler* handler = handle(component, kind, nullptr)) {
                any = true;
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

SceneObject* EventSystem::handlerOf(SceneObject* target, PointerEventKind kind) {
    for (; target; target = target->parent())
        if (handles(target, kind)) return target;
    return nullptr;
}

static bool clickChosen = false; // the control being clicked is one that the player had gone to
static Ref<SceneObject> beingClicked, restingControl;
static double restEnds = 0; // real seconds

void EventSystem::restClicked(float seconds) {
    if (!beingClicked) return;
    if (const auto* control = beingClicked->get<Selectable>(); control && !control->buys)
        Log::error(beingClicked->path() + " spends something, but its control doesn't say buys=\"true\"");
    restingControl = beingClicked;
    restEnds = Clock::realTime() + seconds;
}

SceneObject* EventSystem::send(SceneObject* target, PointerEventKind kind, PointerData& data) {
    const Ref<SceneObject> outerClick = beingClicked;
    if (kind == PointerEventKind::Click) {
        SceneObject* control = handlerOf(target, kind);
        if (control && control == restingControl.get() && Clock::realTime() < restEnds) return control;
        beingClicked = control;
    }
    SceneObject* first = nullptr;
    bool consumed = false;
    std::vector<Ref<SceneObject>> way; // a handler may take objects away
    for (; target; target = target->parent()) way.push_back(target);
    for (const Ref<SceneObject>& at : way) {
        if (consumed) break;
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
SceneObject* nearestWith(const std::string& operation, SceneObject* from) {
    while (from && !hasOperation(from, operation)) from = from->parent();
    return from;
}
} // namespace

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
        auto link = [this, place = bound_.size(), path, operation, context] {
            SceneObject* target = fields::resolve(path, context);
            if (!hasOperation(target, operation)) path.fail("'" + path.text + "' has no operation '" + operation + "'");
            bound_[place].target = target;
        };
        bound_.push_back({nullptr, operation});
        if (context.links)
            context.links->push_back(link);
        else
            link();
    }
}

void UiListeners::copyFrom(const UiListeners& from, const CloneMap& clones) {
    bound_ = from.bound_;
    for (Bound& bound : bound_)
        if (auto found = clones.find(bound.target.get()); bound.target && found != clones.end())
            bound.target = dynamic_cast<SceneObject*>(found->second);
}

int UiListeners::addAny(Ref<Object> owner, bool owned, std::function<void(const void*)> action) {
    std::erase_if(listeners_, [](const Listener& l) { return l.owned && !l.owner; });
    listeners_.push_back({++last_, owner, owned, std::move(action)});
    return last_;
}

void UiListeners::remove(int id) {
    std::erase_if(listeners_, [&](const Listener& l) { return l.id == id; });
}

void UiListeners::invoke(SceneObject* control, const void* value, const Argument& argument) {
    Ref<SceneObject> self = control;
    std::vector<Listener> listeners = listeners_;
    for (const Bound& bound : std::vector(bound_)) {
        Ref<SceneObject> target = bound.target;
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
std::vector<EventSystem*>& systems() {
    static std::vector<EventSystem*> active;
    return active;
}
const bool inFrame [[maybe_unused]] = (Engine::addToPass(Engine::Pass::Interface, &EventSystem::process), true);

bool isHit(const UiNode& node, Vec2 point) {
    if (!node.hittable || !node.clip.contains(point)) return false;
    std::optional<Vec2> own = toOwnFrame(node.place, point);
    if (!own || !node.box.contains(*own)) return false;
    for (Component* component : node.graphic->object()->components())
        if (auto* filter = dynamic_cast<HitFilter*>(component); filter && component->isEnabled())
            if (!filter->IsRaycastLocationValid(point, node.canvas->rootCanvas()->camera)) return false;
    return true;
}

std::vector<UiHit> hitsIn(const std::vector<UiLayer*>& layers, Vec2 point, bool firstOnly) {
    std::vector<UiHit> found;
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
        for (auto node = (*layer)->nodes.rbegin(); node != (*layer)->nodes.rend(); ++node)
            if (isHit(*node, point) && (found.empty() || found.back().object != node->graphic->object())) {
                found.push_back({node->graphic->object(), point});
                if (firstOnly) return found;
            }
    return found;
}
} // namespace

EventSystem* EventSystem::current() { return systems().empty() ? nullptr : systems().back(); }

static bool playsByKeys = false;    // kept from one scene to the next
static bool focusPointedAt = false; // a click moved the focus, and not a key or a window
static bool focusChosen = false;    // the player went there
static bool focusMayBuy = false;

void EventSystem::onEnabled() {
    systems().push_back(this);
    focusShows_ = playsByKeys;
}

// Where the focus was when it rose to a window above: one control at most for each height, the highest last.
static std::vector<Ref<SceneObject>> leftBelow;

static const Canvas* canvasOf(const SceneObject* object) {
    auto* canvas = object->getInParents<Canvas>();
    return canvas ? canvas->rootCanvas() : nullptr;
}
static int heightOf(const SceneObject* object) {
    const Canvas* canvas = canvasOf(object);
    return canvas ? canvas->sortingOrder : 0;
}
static void forgetFrom(int height) {
    std::erase_if(leftBelow, [&](const Ref<SceneObject>& object) { return !object || heightOf(object) >= height; });
}
static void leave(const Ref<SceneObject>& focus) {
    forgetFrom(heightOf(focus));
    leftBelow.push_back(focus);
}

void EventSystem::onDisabled() {
    std::erase(systems(), this);
    playsByKeys = focusShows_;
    for (auto& pointer : pointers_) {
        release(*pointer, false);
        pointer->below = nullptr;
        hover(*pointer);
    }
    if (focus_ && focusShows_) leave(focus_); // a window that opens rests the input for a moment
    setFocus(nullptr);
}

std::vector<UiHit> EventSystem::hits(Vec2 screenPoint) const { return hitsIn(UiTree::layers(), screenPoint, false); }

EventSystem::Pointer& EventSystem::pointerOf(int id) {
    while (static_cast<int>(pointers_.size()) <= id) {
        pointers_.push_back(std::make_unique<Pointer>());
        pointers_.back()->data.pointerId = static_cast<int>(pointers_.size()) - 1;
    }
    return *pointers_[static_cast<std::size_t>(id)];
}

const PointerData* EventSystem::pointer(int id) const {
    return id >= 0 && id < static_cast<int>(pointers_.size()) && pointers_[static_cast<std::size_t>(id)]->isKnown
               ? &pointers_[static_cast<std::size_t>(id)]->data
               : nullptr;
}

void EventSystem::hover(Pointer& pointer) {
    std::vector<SceneObject*> now;
    for (SceneObject* o = pointer.below; o; o = o->parent()) now.push_back(o);
    std::vector<Ref<SceneObject>> before = std::move(pointer.entered);
    pointer.entered.assign(now.begin(), now.end());
    pointer.data.pointerEnter = pointer.below;
    bool consumed = false;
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
    bool again = now - data.pressTime < 0.3f && glm::distance(data.pressPosition, data.position) < 20;
    data.clickCount = again ? data.clickCount + 1 : 1;
    data.pressTime = now;
    data.pressPosition = data.position;
    data.delta = Vec2(0);
    data.dragging = false;
    data.eligibleForClick = true;
    pointer.isDown = true;
    focusShows_ = false;

    // Typing ends before anything hears of this press.
    auto* control = pointer.below ? pointer.below->getInParents<Selectable>() : nullptr;
    Ref<SceneObject> below = pointer.below;
    if (!control || control->object() != focus_) setFocus(control && control->isUsable() ? control->object() : nullptr);
    focusPointedAt = true;
    if (!below) return;
    pointer.click = handlerOf(below, PointerEventKind::Click);
    data.pointerDrag = handlerOf(below, PointerEventKind::Drag);
    data.pointerPress = handlerOf(below, PointerEventKind::Down);
    if (!data.pointerPress) data.pointerPress = pointer.click;
    send(below, PointerEventKind::Down, data);
    if (data.pointerDrag) send(data.pointerDrag, PointerEventKind::PotentialDrag, data);
}

void EventSystem::move(Pointer& pointer, Vec2 position) {
    PointerData& data = pointer.data;
    data.delta = pointer.isKnown ? position - data.position : Vec2(0);
    data.position = position;
    pointer.isKnown = true;
    if (!pointer.isDown || !data.pointerDrag || data.delta == Vec2(0)) return;
    if (!data.dragging) {
        float threshold = dragThreshold * static_cast<float>(Screen::height()) / 720;
        if (glm::distance(position, data.pressPosition) < threshold) return;
        data.dragging = true;
        send(data.pointerDrag, PointerEventKind::BeginDrag, data);
        if (data.pointerPress.get() != data.pointerDrag.get()) { // a list that is pulled by one of its buttons
            data.eligibleForClick = false;
            if (data.pointerPress) send(data.pointerPress, PointerEventKind::Up, data);
            data.pointerPress = nullptr;
        }
    }
    if (data.pointerDrag) send(data.pointerDrag, PointerEventKind::Drag, data);
}

void EventSystem::release(Pointer& pointer, bool mayClick) {
    if (!pointer.isDown) return;
    pointer.isDown = false;
    PointerData& data = pointer.data;
    Ref<SceneObject> pressed = std::exchange(data.pointerPress, nullptr), dragged = std::exchange(data.pointerDrag, nullptr);
    Ref<SceneObject> click = std::exchange(pointer.click, nullptr), below = pointer.below;
    if (pressed) send(pressed, PointerEventKind::Up, data);
    if (mayClick && data.eligibleForClick && click && below && handlerOf(below, PointerEventKind::Click) == click) {
        const bool outer = std::exchange(clickChosen, true);
        send(below, PointerEventKind::Click, data);
        clickChosen = outer;
    }
    if (data.dragging && dragged) send(dragged, PointerEventKind::EndDrag, data);
    data.dragging = data.eligibleForClick = false;
}

void EventSystem::process() {
    Ref<EventSystem> self = current();
    if (!self) return;
    auto below = [](Pointer& pointer) {
        std::vector<UiHit> hit = hitsIn(UiTree::layers(), pointer.data.position, true);
        pointer.below = hit.empty() ? nullptr : hit.front().object;
    };
    bool typing = isTyping();
    for (const InputEvent& event : std::vector(Input::events())) {
        if (!self || !self->isActive()) return;
        using Kind = InputEvent::Kind;
        if (event.kind < Kind::PointerDown || event.kind > Kind::Wheel || event.pointer < 0 || event.pointer > 9) continue;
        Pointer& pointer = self->pointerOf(event.pointer);
        if (event.kind == Kind::PointerMove && event.position != pointer.data.position) self->focusShows_ = false;
        self->move(pointer, event.position);
        if (event.kind == Kind::PointerMove || (event.button != 0 && event.kind != Kind::Wheel))
            continue; // what lies below is looked up once, at the end
        below(pointer);
        if (event.kind == Kind::Wheel) {
            pointer.data.scroll = event.wheel;
            send(pointer.below, PointerEventKind::Scroll, pointer.data);
            continue;
        }
        self->hover(pointer);
        if (!self) return; // ended by a handler
        if (event.kind == Kind::PointerDown)
            self->press(pointer);
        else
            self->release(pointer, event.kind == Kind::PointerUp);
        if (self && event.pointer > 0 && event.kind != Kind::PointerDown) { // a finger that left is nowhere
            pointer.below = nullptr;
            self->hover(pointer);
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
    if (self && self->isActive()) self->handleKeys();
    if (self && self->isActive()) self->keepFocus();
    if (self && (typing || isTyping())) self->typedFrame_ = Clock::frame();
}

// --- what the player asked for

static std::vector<Ref<SceneObject>> askedFor; // windows

void Asked::cameBack(const SceneObject& window) {
    std::erase_if(askedFor, [&](const Ref<SceneObject>& known) { return !known || known.get() == &window; });
}
void Asked::opened(SceneObject& window) {
    cameBack(window);
    if (clickChosen) askedFor.emplace_back(&window);
}
bool Asked::isFor(const SceneObject& control) {
    return std::ranges::any_of(askedFor, [&](const Ref<SceneObject>& window) { return window && control.isChildOf(window); });
}

Asked::Nothing::Nothing() : before_(std::exchange(clickChosen, false)) {}
Asked::Nothing::~Nothing() { clickChosen = before_; }

static void placeFocus(EventSystem& events, SceneObject* object, bool mayBuy) {
    events.showFocus(object);
    focusChosen = false;
    focusMayBuy = mayBuy;
}

void Asked::offerFocus(SceneObject* control) {
    EventSystem* events = EventSystem::current();
    if (!events) events = World::first<EventSystem>(true); // rests while a window opens
    if (events && control) placeFocus(*events, control, clickChosen || isFor(*control));
}

static bool isRefused(const EventSystem& events, const Selectable& control) {
    return control.buys && !(control.object() == events.focus() && focusMayBuy);
}

bool Asked::hasFocus(const SceneObject& control) {
    const EventSystem* events = EventSystem::current();
    const auto* pressed = control.get<Selectable>();
    return events && events->focusShows() && events->focus() == &control && !(pressed && isRefused(*events, *pressed));
}

// At the main control of what shows now, else beside the one that was refused.
static void startFocus(EventSystem& events, bool byPlayer) {
    std::vector<Selectable*> controls = events.reachable();
    if (!byPlayer) std::erase_if(controls, [&](const Selectable* c) { return isRefused(events, *c); });
    if (controls.empty()) return;
    auto first = std::ranges::find_if(controls, &Selectable::firstFocus);
    if (first == controls.end()) {
        const SceneObject* focus = events.focus();
        const auto* refused = focus && focus->isActive() ? focus->get<Selectable>() : nullptr;
        auto middle = [](const SceneObject* object) { return object->get<RectTransform>()->screenRect().center(); };
        auto distance = [&](const Selectable* c) {
            return glm::distance(middle(c->object()), middle(focus)) + (canvasOf(c->object()) == canvasOf(focus) ? 0 : 1e6f);
        };
        first = refused && refused->buys ? std::ranges::min_element(controls, {}, distance) : controls.begin();
    }
    byPlayer ? events.showFocus((*first)->object()) : placeFocus(events, (*first)->object(), false);
}

// --- keys

bool EventSystem::isTyping() {
    EventSystem* events = current();
    if (!events) return false;
    auto* field = events->focus_ ? events->focus_->get<InputField>() : nullptr;
    return (field && field->isFocused()) || events->typedFrame_ == Clock::frame();
}

void EventSystem::setFocus(SceneObject* object) {
    if (object == focus_.get()) return;
    Ref<SceneObject> before = focus_;
    focus_ = object;
    focusChosen = focusMayBuy = false;
    if (!object) focusShows_ = false;
    if (auto* field = before ? before->get<InputField>() : nullptr) field->deactivate();
}

void EventSystem::showFocus(SceneObject* object) {
    if (object && focus_ && heightOf(focus_) < heightOf(object))
        leave(focus_);
    else if (object)
        forgetFrom(heightOf(object));
    setFocus(object);
    focusShows_ = focusChosen = focusMayBuy = object != nullptr;
    focusPointedAt = false;
    if (!object) return;
    if (auto* list = object->getInParents<ScrollRect>())
        if (auto* rect = object->get<RectTransform>()) list->scrollTo(*rect);
}

SceneObject* EventSystem::leftIn(const SceneObject& window) {
    for (const Ref<SceneObject>& object : leftBelow)
        if (object && object->isActive() && object->isChildOf(&window)) return object;
    return nullptr;
}

// Controls that a pointer could press now, and those that their list only has to roll into view.
std::vector<Selectable*> EventSystem::reachable() const {
    if (!Selectable::anyTakesFocus()) return {}; // all through a race: spares laying out the interface
    const std::vector<UiLayer*>& layers = UiTree::layers();
    auto isFree = [&](SceneObject* object, Vec2 point) {
        std::vector<UiHit> hit = hitsIn(layers, point, true);
        return !hit.empty() && hit.front().object->isChildOf(object);
    };
    std::vector<Selectable*> found;
    for (const UiLayer* layer : layers) {
        if (!layer->canvas->isRoot()) continue; // the others lie below these
        for (Selectable* control : layer->canvas->object()->getAllInChildren<Selectable>(false)) {
            auto* rect = control->object()->get<RectTransform>();
            if (!rect || !control->focusable || !control->isUsable()) continue;
            Vec2 middle = rect->screenRect().center();
            auto* list = control->object()->getInParents<ScrollRect>();
            if (isFree(control->object(), middle) ||
                (list && !list->viewRect().contains(middle) && isFree(list->object(), list->viewRect().center())))
                found.push_back(control);
        }
    }
    return found;
}

void EventSystem::moveFocus(Vec2 direction) {
    std::vector<Selectable*> controls = reachable();
    auto isFocus = [&](Selectable* c) { return c->object() == focus_.get(); };
    auto now = std::find_if(controls.begin(), controls.end(), isFocus);
    if (now == controls.end() || isRefused(*this, **now)) return startFocus(*this, true);
    if (!focusShows_) {
        showFocus(focus_);
        return;
    }
    if ((*now)->adjust(direction)) return;
    Rect from = (*now)->object()->get<RectTransform>()->screenRect();
    int along = direction.x != 0 ? 0 : 1, across = 1 - along;
    const Canvas* own = canvasOf((*now)->object());
    Selectable* best = nullptr;
    float shortest = 1e9f;
    for (Selectable* control : controls) {
        if (control == *now) continue;
        Rect to = control->object()->get<RectTransform>()->screenRect();
        Vec2 way = to.center() - from.center();
        float ahead = way[along] * direction[along];
        float sizes = along == 0 ? std::min(from.width, to.width) : std::min(from.height, to.height);
        if (ahead < sizes * 0.3f + 1) continue;
        // Sideways only the gap counts, and a little the middles.
        float gap = std::abs(way[across]) - (across == 0 ? from.width + to.width : from.height + to.height) / 2;
        float distance = ahead + std::max(gap, 0.0f) * 3 + std::abs(way[across]) * 0.3f;
        if (along == 0 && gap > 0) distance += std::abs(way[1]) > ahead ? 1e5f : 1e4f; // rather what lies in the same row
        // Out of the window only where nothing of it lies on the way, and never aslant.
        if (canvasOf(control->object()) != own) {
            if (along == 0 && gap > 0) continue;
            distance += along == 0 ? 1e6f : ahead * 9;
        }
        if (distance < shortest) {
            shortest = distance;
            best = control;
        }
    }
    if (best)
        showFocus(best->object());
    else if (auto* list = focus_->getInParents<ScrollRect>()) { // to the end of what cannot be focused
        PointerData data;
        data.scroll = direction;
        list->OnScroll(data);
    }
}

void EventSystem::walkFocus(int by) {
    std::vector<Selectable*> controls = reachable();
    if (controls.empty()) return;
    int count = static_cast<int>(controls.size()), at = by > 0 ? -1 : count;
    for (int i = 0; i < count; ++i)
        if (controls[static_cast<std::size_t>(i)]->object() == focus_.get()) at = i;
    showFocus(controls[static_cast<std::size_t>((at + by + count) % count)]->object());
}

// Not below another window, which needs the keys itself.
bool EventSystem::focusWaits() const {
    auto* control = focus_ && focus_->isActive() ? focus_->get<Selectable>() : nullptr;
    if (!control || !control->keepsFocus || control->interactable) return false;
    const auto hit = hitsIn(UiTree::layers(), focus_->get<RectTransform>()->screenRect().center(), true);
    return hit.empty() || canvasOf(hit.front().object) == canvasOf(focus_);
}

// A window that opened or closed took the focus's control away: it goes back to where it came from below this window, or on to
// the first one of what shows now.
void EventSystem::keepFocus() {
    if (!focusShows_ || isTyping() || focusWaits()) return;
    const auto* control = focus_ && focus_->isActive() ? focus_->get<Selectable>() : nullptr;
    if (control && isRefused(*this, *control)) return startFocus(*this, false);
    if (auto* rect = focus_ && focus_->isActive() ? focus_->get<RectTransform>() : nullptr) {
        std::vector<UiHit> hit = hitsIn(UiTree::layers(), rect->screenRect().center(), true);
        if (!hit.empty() && hit.front().object->isChildOf(focus_)) return;
    }
    const std::vector<Selectable*> controls = reachable();
    auto isReachable = [&](const SceneObject* object) {
        return std::ranges::any_of(controls, [&](const Selectable* c) { return c->object() == object; });
    };
    if (isReachable(focus_)) return;
    if (focus_) forgetFrom(heightOf(focus_));
    if (!leftBelow.empty() && isReachable(leftBelow.back()))
        placeFocus(*this, leftBelow.back(), false);
    else
        startFocus(*this, false);
}

// Everything on the object that listens to clicks hears the key.
void EventSystem::pressFocus() {
    auto* control = focus_ ? focus_->get<Selectable>() : nullptr;
    if (!control || !focusShows_ || !control->takesPress()) return;
    std::vector<Selectable*> controls = reachable();
    if (std::find(controls.begin(), controls.end(), control) == controls.end() || isRefused(*this, *control))
        return startFocus(*this, false); // left behind in another window
    PointerData data;
    data.position = data.pressPosition = focus_->get<RectTransform>()->screenRect().center();
    data.pointerEnter = data.pointerPress = focus_;
    data.clickCount = 1;
    data.eligibleForClick = true;
    Ref<SceneObject> target = focus_;
    const bool outer = std::exchange(clickChosen, focusChosen || control->buys);
    for (PointerEventKind kind : {PointerEventKind::Down, PointerEventKind::Up, PointerEventKind::Click})
        if (target) send(target, kind, data);
    clickChosen = outer;
}

void EventSystem::handleKeys() {
    if (auto* field = focus_ ? focus_->get<InputField>() : nullptr; field && field->handleKeys()) return;
    if (!keys) return;
    // For Enter after the pointer was used: the window's main button, which stands out even without a focus, or what the window
    // itself has put the focus on. A window that has neither only shows where the focus is.
    auto findMainControl = [this] {
        std::vector<Selectable*> controls = reachable();
        std::erase_if(controls, [this](const Selectable* c) { return isRefused(*this, *c); });
        const bool shows = std::ranges::find(controls, focus_.get(), &Selectable::object) != controls.end();
        const bool meant = !focusPointedAt && shows;
        const auto main = std::ranges::find_if(controls, &Selectable::firstFocus);
        if (!meant && main != controls.end()) {
            placeFocus(*this, (*main)->object(), false);
            return true;
        }
        shows ? placeFocus(*this, focus_, focusMayBuy) : startFocus(*this, false);
        return meant;
    };
    Ref<EventSystem> self = this;
    for (const InputEvent& event : std::vector(Input::events())) {
        if (!self || !isActive()) return;
        if (event.kind != InputEvent::Kind::KeyDown) continue;
        switch (event.key) {
        case Key::Left:
            moveFocus({-1, 0});
            break;
        case Key::Right:
            moveFocus({1, 0});
            break;
        case Key::Up:
            moveFocus({0, 1});
            break;
        case Key::Down:
            moveFocus({0, -1});
            break;
        case Key::Tab:
            walkFocus(Input::isHeld(Key::LeftShift) || Input::isHeld(Key::RightShift) ? -1 : 1);
            break;
        case Key::Enter:
            if (!event.repeated && !focusWaits() && (focusShows_ || findMainControl())) pressFocus();
            break;
        case Key::Space:
            if (!event.repeated && !focusWaits()) pressFocus();
            break;
        default:
            break;
        }
    }
}

// Spare: nothing in the game calls these.

bool EventSystem::isOverInterface(int id) const {
    const PointerData* data = pointer(id);
    return data && data->pointerEnter;
}
