#include "engine/ui/Focus.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/SceneObject.h"
#include "engine/ui/Tree.h"

namespace {

// What moves the focus            where to                        whose it is then
//   a window opens                  its main control                Window, or Request
//   it names another one            there, if it isn't his          the same
//   what has it goes away           back to where he had it here,   Return
//                                   else to the main control        Window, or Request
//   a window closes                 the same in the one below
//   the pointer presses             there                           Pointer
//   arrows, Tab                     to the next control             Player
//   a tour                          to what it tells of             Guide
enum class By {
    Window,  // it follows the main control
    Request, // the same in a window that the player opened on purpose: it may spend
    Pointer, // it waits there, but Enter means the main control
    Return,  // where the player had it before
    Guide,   // it may spend, but only one press is the tour's
    Player,  // it may spend, and what it opens was opened on purpose
};
bool isHis(By by) { return by >= By::Return; }

struct Place {
    Ref<SceneObject> control;
    By by = By::Window;
};
struct Window {
    Ref<SceneObject> object; // null: all that is in none
    bool askedFor = false;
    std::vector<Ref<SceneObject>> mains{}; // as it named them
    std::vector<Place> left{};             // where the player had it while this one was in front

    bool has(const SceneObject& control) const { return !object || control.isChildOf(object); }
};

constexpr double kNever = -9; // in real time, as all times here

struct : Place {
    bool shows = false;
    std::vector<Window> windows{1}; // the one in front last
    bool enters = false;            // the window in front takes it as soon as it can
    bool named = false;             // that has another main control
    double looked = kNever;         // when what shows was last looked at
    double pressed = kNever;        // when a key last pressed a control
    double keyed = kNever;          // when a key last went down
    bool drives = false;            // also past the end of the race, until the keys have rested
    bool asking = false;            // the click that is going on is the player's own choice
} now;

// Seconds: that keys rest after driving; between two looks at what shows; that a pressed control keeps it though greyed.
constexpr double kRest = 0.4, kLook = 0.05, kGreyed = 0.6;

using Layers = std::vector<UiLayer*>;

const Canvas* canvasOf(const SceneObject* object) {
    auto* canvas = object->getInParents<Canvas>();
    return canvas ? canvas->rootCanvas() : nullptr;
}
int heightOf(const SceneObject* object) {
    const Canvas* canvas = canvasOf(object);
    return canvas ? canvas->sortingOrder : 0;
}
Vec2 middleOf(const SceneObject* object) { return object->get<RectTransform>()->screenRect().center(); }

Window& windowOf(const SceneObject& control) {
    for (Window& window : now.windows | std::views::reverse)
        if (window.object && window.has(control)) return window;
    return now.windows.back(); // the top bar serves the one in front
}

// --- where it can be

bool isInFront(const SceneObject* object, Vec2 at, const Layers& layers) {
    const SceneObject* front = EventSystem::frontAt(at, layers);
    return front && front->isChildOf(object);
}

// Nothing lies over it, or its list only has to roll.
bool isFree(const Selectable& control, const Layers& layers) {
    const SceneObject* object = control.object();
    if (!object->get<RectTransform>()) return false;
    const Vec2 middle = middleOf(object);
    if (isInFront(object, middle, layers)) return true;
    const auto* list = object->getInParents<ScrollRect>();
    return list && !list->viewRect().contains(middle) && isInFront(list->object(), list->viewRect().center(), layers);
}

void rollTo(const SceneObject* control) {
    auto* list = control->getInParents<ScrollRect>();
    if (auto* rect = control->get<RectTransform>(); rect && list) list->scrollTo(*rect);
}

Selectable* freeControl(const Ref<SceneObject>& object, const Layers& layers) {
    auto* control = object && object->isActive() ? object->get<Selectable>() : nullptr;
    return control && isFree(*control, layers) ? control : nullptr;
}

std::vector<Selectable*> reachableIn(const Layers& layers) {
    std::vector<Selectable*> found;
    for (const UiLayer* layer : layers) {
        if (!layer->canvas->isRoot()) continue; // the others lie below these
        for (Selectable* control : layer->canvas->object()->getAllInChildren<Selectable>(false))
            if (control->focusable && control->isUsable() && isFree(*control, layers)) found.push_back(control);
    }
    return found;
}

bool isRefused(const Selectable& control) {
    return control.buys && (control.object() != now.control || now.by == By::Window || now.by == By::Return);
}
bool mayOffer(const Selectable* control) { return !control->buys || windowOf(*control->object()).askedFor; }

// --- where it goes

void place(SceneObject* control, By by) {
    const Place before = now;
    if (control) {
        Window& front = now.windows.back();
        std::erase_if(front.left, [&](const Place& place) {
            return !place.control || place.control == control || (isHis(by) && heightOf(place.control) >= heightOf(control));
        });
        if (before.control && before.control != control && isHis(before.by) && !isHis(by) && front.has(*before.control))
            front.left.push_back(before);
    }
    static_cast<Place&>(now) = {control, by};
    if (control && now.shows) rollTo(control);
    if (auto* field = before.control && control != before.control ? before.control->get<InputField>() : nullptr)
        field->deactivate();
}
void offer(const Selectable& control) {
    place(control.object(), windowOf(*control.object()).askedFor ? By::Request : By::Window);
}

bool goBack(const Layers& layers) {
    for (const Place& left : std::vector(now.windows.back().left) | std::views::reverse)
        if (const Selectable* control = freeControl(left.control, layers); control && control->isUsable() && !control->buys) {
            place(left.control, By::Return);
            return true;
        }
    return false;
}

// Null for none: of the window in front, else of those below.
Selectable* mainControl(const Layers& layers, const std::vector<Selectable*>& controls) {
    for (const Window& window : now.windows | std::views::reverse) {
        Selectable* greyed = nullptr;
        for (const Ref<SceneObject>& main : window.mains)
            if (Selectable* control = freeControl(main, layers); control && mayOffer(control)) {
                if (control->isUsable()) return control;
                if (!greyed) greyed = control;
            }
        for (Selectable* control : controls)
            if (control->firstFocus && window.has(*control->object()) && mayOffer(control)) return control;
        if (greyed) return greyed;
        if (now.enters || (now.control && window.has(*now.control))) break;
    }
    return nullptr;
}

// To the main control; else, within a window, beside the one that it must leave; else to the open tab, or the first control.
void start(const Layers& layers, const Selectable* from) {
    std::vector<Selectable*> controls = reachableIn(layers);
    std::erase_if(controls, [](const Selectable* control) { return !mayOffer(control); });
    if (const Selectable* main = mainControl(layers, controls)) {
        now.enters = false;
        if (main->object() != now.control) offer(*main);
        return;
    }
    const Window& front = now.windows.back();
    const bool stays = from && !isRefused(*from);
    if (stays) std::erase_if(controls, [&](const Selectable* control) { return !front.has(*control->object()); });
    if (controls.empty() || (stays && !now.enters)) return;
    const bool isBeside = from && front.has(*from->object());
    const auto rank = [&](const Selectable* control) {
        const auto* tab = dynamic_cast<const Toggle*>(control);
        float far = !tab || !tab->group ? 0 : tab->isOn() ? -1 : 1e4f;
        if (!front.has(*control->object())) far += 1e6f;
        return isBeside ? far + glm::distance(middleOf(control->object()), middleOf(from->object())) : far;
    };
    offer(**std::ranges::min_element(controls, {}, rank));
}

// What shows may have changed.
void settle() {
    if (EventSystem::isTyping() || !Selectable::anyTakesFocus()) return;
    const bool seen = Clock::realTime() < now.looked + kLook;
    if (!seen) now.looked = Clock::realTime();
    const Layers& layers = UiTree::layers();
    const Selectable* control = freeControl(now.control, layers);
    if (control && now.enters && now.windows.back().has(*now.control)) now.enters = false;
    if (control && !now.enters && isHis(now.by) && !control->isUsable() && Clock::realTime() < now.pressed + kGreyed) return;
    const bool named = std::exchange(now.named, false);
    if (control && !now.enters && !isRefused(*control)) {
        const bool waits = now.by == By::Pointer || !control->isUsable(); // until the window names another main control
        if (waits ? !named : isHis(now.by) || seen) return;
    }
    if (!control && !now.enters && goBack(layers)) return;
    start(layers, control);
}

// --- keys

// Also while the pointer is in use.
bool standsOut(const Selectable& control, const Layers& layers) {
    const auto* tab = dynamic_cast<const Toggle*>(&control);
    return (tab && tab->isOn()) || mainControl(layers, reachableIn(layers)) == &control;
}

void move(Vec2 direction) {
    if (!now.shows) now.looked = kNever, settle();
    now.enters = false;
    const Layers& layers = UiTree::layers();
    Selectable* const from = freeControl(now.control, layers);
    if (!std::exchange(now.shows, true) && from && (isHis(now.by) || !standsOut(*from, layers)))
        return place(now.control, By::Player);
    if (!from) return settle();
    if (from->adjust(direction)) return;
    const Rect box = from->object()->get<RectTransform>()->screenRect();
    int along = direction.x != 0 ? 0 : 1, across = 1 - along;
    const Canvas* own = canvasOf(from->object());
    Selectable* best = nullptr;
    float shortest = 1e9f;
    for (Selectable* control : reachableIn(layers)) {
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
    if (best) return place(best->object(), By::Player);
    // To the end of what cannot be focused.
    auto* list = from->object()->getInParents<ScrollRect>();
    if (Slider* bar =
            list && list->bar && list->bar->isUsable() && list->bar->vertical == (along == 1) ? list->bar.get() : nullptr) {
        place(bar->object(), By::Player);
        bar->adjust(direction);
    }
}

void walk(int by) {
    const std::vector<Selectable*> controls = Focus::reachable();
    if (controls.empty()) return;
    const int count = static_cast<int>(controls.size());
    int at = by > 0 ? -1 : count;
    for (int i = 0; i < count; ++i)
        if (controls[static_cast<std::size_t>(i)]->object() == now.control) at = i;
    now.shows = true;
    now.enters = false;
    place(controls[static_cast<std::size_t>((at + by + count) % count)]->object(), By::Player);
}

// Everything on the object that listens to clicks hears the key.
void press() {
    const Layers& layers = UiTree::layers();
    const Selectable* control = freeControl(now.control, layers);
    if (!control || isRefused(*control)) return settle(); // left behind in another window
    if (!control->takesPress()) return;
    if (!control->isUsable()) { // after a hasty press it stays, else there is nothing left to do
        if (Clock::realTime() - now.pressed > 3) start(layers, nullptr);
        return;
    }
    now.pressed = Clock::realTime();
    PointerData data;
    data.position = data.pressPosition = middleOf(now.control);
    data.pointerEnter = data.pointerPress = now.control;
    data.clickCount = 1;
    data.eligibleForClick = true;
    const Ref<SceneObject> target = now.control;
    const Focus::Asking asking(now.by == By::Player || (control->buys && now.by != By::Guide));
    if (now.by == By::Guide) {
        now.by = By::Window;
        windowOf(*target).askedFor = false;
    }
    for (PointerEventKind kind : {PointerEventKind::Down, PointerEventKind::Up, PointerEventKind::Click})
        if (target) EventSystem::send(target, kind, data);
}

// For Enter after the pointer was used: it means the main control, which stands out even without a focus, or what keys had moved
// it to. Where there is neither, or it has been rolled out of sight, the focus only shows.
bool isMeant() {
    if (now.shows) return true;
    const auto* pressed = now.by == By::Pointer && now.control ? now.control->get<Selectable>() : nullptr;
    if (pressed && pressed->isUsable() && !pressed->buys) now.by = By::Window;
    now.looked = kNever;
    settle();
    now.shows = true;
    const Layers& layers = UiTree::layers();
    const Selectable* control = freeControl(now.control, layers);
    if (!control) return false;
    const bool wasSeen = isInFront(now.control, middleOf(now.control), layers);
    rollTo(now.control);
    return wasSeen && (isHis(now.by) || standsOut(*control, layers));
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
    case Key::Escape: // what it opens or uncovers shows where it is
        isMeant();
        return;
    default:
        return;
    }
}

} // namespace

void Focus::frame(bool keys) {
    const EventSystem* events = EventSystem::current();
    auto* field = now.control ? now.control->get<InputField>() : nullptr;
    const bool typing = field && field->handleKeys();
    for (const InputEvent& event : std::vector(Input::events())) {
        if (event.kind != InputEvent::Kind::KeyDown || EventSystem::current() != events) continue;
        const bool rested = Clock::realTime() - std::exchange(now.keyed, Clock::realTime()) > kRest;
        const bool chooses = event.key == Key::Enter || event.key == Key::Escape; // no car is driven with these
        now.drives = !chooses && (!Selectable::anyTakesFocus() || (now.drives && !rested));
        if (keys && !typing && !now.drives) take(event);
    }
    if (EventSystem::current() == events && (now.shows || Clock::realTime() > now.looked + kLook)) settle();
}

SceneObject* Focus::control() { return now.control; }
bool Focus::shows() { return now.shows; }

std::vector<Selectable*> Focus::reachable() {
    return Selectable::anyTakesFocus() ? reachableIn(UiTree::layers()) : std::vector<Selectable*>();
}

void Focus::main(std::initializer_list<SceneObject*> controls) {
    std::vector<Ref<SceneObject>> mains;
    for (SceneObject* control : controls)
        if (control) mains.emplace_back(control);
    if (mains.empty()) return;
    Window& window = windowOf(*mains.front());
    window.mains = std::move(mains);
    now.named = true;
    now.looked = kNever;
}

void Focus::lead(SceneObject* control) {
    if (now.shows) place(control, now.asking ? By::Player : By::Window);
}
void Focus::show(SceneObject* control) {
    now.shows = control;
    now.enters = false;
    place(control, By::Player);
}
void Focus::guide(SceneObject* control) {
    show(control);
    now.by = By::Guide;
}
void Focus::point(SceneObject* control) {
    now.shows = false;
    now.enters = false;
    if (!control) return rest();         // beside everything: he chose nothing else
    windowOf(*control).askedFor = false; // what shows there from now on is not what he came for
    place(control, By::Pointer);
    now.windows.back().left.clear(); // nor is where the keys had been
}
void Focus::hide() { now.shows = false; }
void Focus::rest() {
    if (auto* field = now.control ? now.control->get<InputField>() : nullptr) field->deactivate();
}

// --- windows

static void bringForward(SceneObject& object) {
    auto& all = now.windows;
    const auto known = std::ranges::find(all, &object, [](const Window& window) { return window.object.get(); });
    Window window = known != all.end() ? *known : Window{&object, false, {}};
    window.askedFor = now.asking;
    std::erase_if(
        all, [&](const Window& other) { return &other != &all.front() && (!other.object || other.object == window.object); });
    // Others may lie over it.
    const auto isHigher = [height = heightOf(&object)](const Window& other) {
        return other.object && heightOf(other.object) > height;
    };
    all.insert(std::ranges::find_if(all, isHigher), std::move(window));
    now.looked = kNever;
}

void Focus::opened(SceneObject& window) {
    for (Window& other : now.windows)
        if (other.object && other.object.get() != &window && window.isChildOf(other.object)) { // a part of that one
            other.askedFor = now.asking;
            return;
        }
    if (Window& front = now.windows.back(); now.control && isHis(now.by) && front.object.get() != &window)
        front.left.push_back(now);
    bringForward(window);
    if (now.windows.back().object.get() != &window) return;
    now.enters = now.windows.back().left.empty();
    if (!now.enters) now.control = nullptr; // a screen that comes back
}
void Focus::returned(SceneObject& window) {
    bringForward(window);
    now.enters = false;
    if (!isHis(now.by)) now.control = nullptr;
}
void Focus::closed(SceneObject& window) {
    const auto isIn = [&](const SceneObject* control) { return !control || control->isChildOf(&window); };
    if (isIn(now.control)) place(nullptr, By::Window);
    std::erase_if(now.windows, [&](const Window& known) { return known.object.get() == &window; });
    for (Window& other : now.windows) std::erase_if(other.left, [&](const Place& place) { return isIn(place.control); });
}

Focus::Asking::Asking(bool asked) : outer_(std::exchange(now.asking, asked)) {}
Focus::Asking::~Asking() { now.asking = outer_; }
