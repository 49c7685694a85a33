#include "engine/ui/Focus.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/SceneObject.h"
#include "engine/ui/Tree.h"

namespace {

// Who brought it there. From `Request` on it may spend: a window that was asked for. What it opens is asked for only by the
// player.
enum class By { Pointer, Itself, Request, Player };

struct {
    Ref<SceneObject> control;
    By by = By::Pointer;
    bool shows = false;
    std::vector<Ref<SceneObject>> below;    // where it was in the windows below: one for each height, the highest last
    std::vector<Ref<SceneObject>> askedFor; // windows
    bool asking = false;                    // the click that is going on is the player's own choice
    double pressed = 0;                     // when a key last did: real time
} now;

const Canvas* canvasOf(const SceneObject* object) {
    auto* canvas = object->getInParents<Canvas>();
    return canvas ? canvas->rootCanvas() : nullptr;
}
int heightOf(const SceneObject* object) {
    const Canvas* canvas = canvasOf(object);
    return canvas ? canvas->sortingOrder : 0;
}
Vec2 middleOf(const SceneObject* object) { return object->get<RectTransform>()->screenRect().center(); }

// --- where it can be

bool waits(const Selectable& control) { return control.keepsFocus && !control.interactable; }

bool isRefused(const Selectable& control) { return control.buys && !(control.object() == now.control && now.by >= By::Request); }

// Nothing lies over it, or its list only has to roll. Over one that waits its own window may lay something.
bool isFree(const Selectable& control, const std::vector<UiLayer*>& layers) {
    const SceneObject* object = control.object();
    if (!object->get<RectTransform>()) return false;
    const Vec2 middle = middleOf(object);
    const SceneObject* front = EventSystem::frontAt(middle, layers);
    if (front && front->isChildOf(object)) return true;
    if (waits(control)) return !front || canvasOf(front) == canvasOf(object);
    const auto* list = object->getInParents<ScrollRect>();
    if (!list || list->viewRect().contains(middle)) return false;
    front = EventSystem::frontAt(list->viewRect().center(), layers);
    return front && front->isChildOf(list->object());
}

// The control that has it, null once that is gone or covered.
Selectable* current() {
    auto* control = now.control && now.control->isActive() ? now.control->get<Selectable>() : nullptr;
    return control && isFree(*control, UiTree::layers()) ? control : nullptr;
}

// --- where it goes

void place(SceneObject* control, By by) {
    const Ref<SceneObject> before = now.control;
    const bool moves = control != before || !now.shows;
    if (control) {
        if (before) now.below.push_back(before);
        std::erase_if(now.below, [&](const auto& left) { return !left || heightOf(left) >= heightOf(control); });
    }
    now.control = control;
    now.by = by;
    if (by == By::Pointer)
        now.shows = false;
    else if (EventSystem::current()) // else a window opens: who uses the pointer sees none after that
        now.shows = true;
    if (auto* list = control && moves && by != By::Pointer ? control->getInParents<ScrollRect>() : nullptr)
        if (auto* rect = control->get<RectTransform>()) list->scrollTo(*rect);
    if (auto* field = before && control != before ? before->get<InputField>() : nullptr) field->deactivate();
}

// To the main control of what shows, else beside the one that it must leave, else to the first.
void start(By by) {
    std::vector<Selectable*> controls = Focus::reachable();
    if (by != By::Player) std::erase_if(controls, [](const Selectable* c) { return isRefused(*c); });
    if (controls.empty()) return;
    const Selectable* from = current();
    const auto rank = [&](const Selectable* c) {
        if (c->firstFocus) return waits(*c) ? -1.0f : -2.0f;
        if (!from) return 0.0f;
        return glm::distance(middleOf(c->object()), middleOf(from->object())) +
               (canvasOf(c->object()) == canvasOf(from->object()) ? 0 : 1e6f);
    };
    place((*std::ranges::min_element(controls, {}, rank))->object(), by);
}

// What shows may have changed.
void settle() {
    if (!now.shows || EventSystem::isTyping()) return;
    if (const Selectable* control = current()) {
        if (isRefused(*control)) start(By::Itself);
        return;
    }
    const std::vector<Selectable*> controls = Focus::reachable();
    for (const Ref<SceneObject>& left : now.below | std::views::reverse)
        if (left && std::ranges::find(controls, left.get(), &Selectable::object) != controls.end())
            return place(left, By::Itself);
    start(By::Itself);
}

// --- keys

void move(Vec2 direction) {
    Selectable* const from = current();
    if (!from || isRefused(*from)) return start(By::Player);
    if (!now.shows) return place(now.control, By::Player);
    if (from->adjust(direction)) return;
    const Rect box = from->object()->get<RectTransform>()->screenRect();
    int along = direction.x != 0 ? 0 : 1, across = 1 - along;
    const Canvas* own = canvasOf(from->object());
    Selectable* best = nullptr;
    float shortest = 1e9f;
    for (Selectable* control : Focus::reachable()) {
        if (control == from) continue;
        Rect to = control->object()->get<RectTransform>()->screenRect();
        Vec2 way = to.center() - box.center();
        float ahead = way[along] * direction[along];
        float sizes = along == 0 ? std::min(box.width, to.width) : std::min(box.height, to.height);
        if (ahead < sizes * 0.3f + 1) continue;
        // Sideways only the gap counts, and a little the middles.
        float gap = std::abs(way[across]) - (across == 0 ? box.width + to.width : box.height + to.height) / 2;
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
        place(best->object(), By::Player);
    else if (auto* list = from->object()->getInParents<ScrollRect>();
             list && (along == 0 ? list->horizontal : list->vertical)) { // to the end of what cannot be focused
        PointerData data;
        data.scroll = direction;
        list->OnScroll(data);
    }
}

void walk(int by) {
    const std::vector<Selectable*> controls = Focus::reachable();
    if (controls.empty()) return;
    const int count = static_cast<int>(controls.size());
    int at = by > 0 ? -1 : count;
    for (int i = 0; i < count; ++i)
        if (controls[static_cast<std::size_t>(i)]->object() == now.control) at = i;
    place(controls[static_cast<std::size_t>((at + by + count) % count)]->object(), By::Player);
}

// Everything on the object that listens to clicks hears the key.
void press() {
    const Selectable* control = current();
    if (!control || isRefused(*control)) return settle(); // left behind in another window
    if (!control->takesPress() || waits(*control)) return;
    if (!control->isUsable()) { // after a hasty press it stays, else there is nothing left to do
        if (Clock::realTime() - now.pressed > 3) start(By::Itself);
        return;
    }
    now.pressed = Clock::realTime();
    PointerData data;
    data.position = data.pressPosition = middleOf(now.control);
    data.pointerEnter = data.pointerPress = now.control;
    data.clickCount = 1;
    data.eligibleForClick = true;
    const Ref<SceneObject> target = now.control;
    const Focus::Asking asking(now.by == By::Player || control->buys);
    for (PointerEventKind kind : {PointerEventKind::Down, PointerEventKind::Up, PointerEventKind::Click})
        if (target) EventSystem::send(target, kind, data);
}

// For Enter after the pointer was used: it means what a window or keys had put the focus on, else the main control, which stands
// out even without a focus. Where there is neither, the focus only shows.
bool isMeant() {
    if (now.shows) return true;
    const Selectable* control = current();
    if (control && !isRefused(*control) && (now.by != By::Pointer || waits(*control))) return now.shows = true;
    start(By::Itself);
    control = current();
    return control && control->firstFocus;
}

void take(const InputEvent& event) {
    switch (event.key) {
    case Key::Left:
        return move({-1, 0});
    case Key::Right:
        return move({1, 0});
    case Key::Up:
        return move({0, 1});
    case Key::Down:
        return move({0, -1});
    case Key::Tab:
        return walk(Input::isHeld(Key::LeftShift) || Input::isHeld(Key::RightShift) ? -1 : 1);
    case Key::Enter:
        if (!event.repeated && isMeant()) press();
        return;
    case Key::Space:
        if (!event.repeated && now.shows) press();
        return;
    default:
        return;
    }
}

} // namespace

void Focus::frame(bool keys) {
    const EventSystem* events = EventSystem::current();
    auto* field = now.control ? now.control->get<InputField>() : nullptr;
    if (!(field && field->handleKeys()) && keys)
        for (const InputEvent& event : std::vector(Input::events()))
            if (event.kind == InputEvent::Kind::KeyDown && EventSystem::current() == events) take(event);
    if (EventSystem::current() == events) settle();
}

SceneObject* Focus::control() { return now.control; }
bool Focus::shows() { return now.shows; }

std::vector<Selectable*> Focus::reachable() {
    if (!Selectable::anyTakesFocus()) return {}; // all through a race: spares laying out the interface
    const std::vector<UiLayer*>& layers = UiTree::layers();
    std::vector<Selectable*> found;
    for (const UiLayer* layer : layers) {
        if (!layer->canvas->isRoot()) continue; // the others lie below these
        for (Selectable* control : layer->canvas->object()->getAllInChildren<Selectable>(false))
            if (control->focusable && (control->isUsable() || waits(*control)) && isFree(*control, layers))
                found.push_back(control);
    }
    return found;
}

SceneObject* Focus::leftIn(const SceneObject& below) {
    for (const Ref<SceneObject>& left : now.below)
        if (left && left->isActive() && left->isChildOf(&below)) return left;
    return nullptr;
}

void Focus::show(SceneObject* control) { place(control, control ? By::Player : By::Pointer); }
void Focus::offer(SceneObject* control) {
    if (control) place(control, now.asking || isAskedFor(*control) ? By::Request : By::Itself);
}
void Focus::point(SceneObject* control) { place(control, By::Pointer); }
void Focus::hide() { now.shows = false; }

void Focus::rest() {
    if (!now.shows) return place(nullptr, By::Pointer);
    if (auto* field = now.control ? now.control->get<InputField>() : nullptr) field->deactivate();
}

// --- what the player asked for

void Focus::opened(SceneObject& window) {
    std::erase_if(now.askedFor, [&](const Ref<SceneObject>& known) { return !known || known.get() == &window; });
    if (now.asking) now.askedFor.emplace_back(&window);
}
bool Focus::isAskedFor(const SceneObject& control) {
    return std::ranges::any_of(now.askedFor, [&](const Ref<SceneObject>& window) { return window && control.isChildOf(window); });
}

Focus::Asking::Asking(bool asked) : outer_(std::exchange(now.asking, asked)) {}
Focus::Asking::~Asking() { now.asking = outer_; }
