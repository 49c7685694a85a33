/*
 * Runs the life of scene objects and their components, from attaching and waking through stepping
 * to destruction, and swaps one scene for the next. One shared State holds the roots, the step
 * lists and the queues of starts and ends. A component comes up, waits in toStart, joins its step
 * lists after its started callback, and leaves them when it goes down. Ends asked for during a
 * frame are queued, carried out in endOfFrame, and the memory is deleted after that. Callbacks may
 * change the tree under a running loop, so loops hold Refs or indexes and check again after a
 * call.
 */
#include "engine/World.h"

#include <algorithm>
#include <map>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Lifecycle.h"
#include "engine/SceneBuild.h"

namespace {

// A component's slots_ entry is its index in here, so entries can be nulled in place, but moving
// one means rewriting its slot.
struct StepList {
    std::vector<Component*> components; // null where one left; closed up between frames
    bool gaps = false;
};

struct TimedEnd {
    Ref<Object> object;
    double at; // scaled time
};

struct State {
    std::vector<SceneObject*> roots;
    // The array index is the kind of step: 0 physicsStep, 1 frame, 2 lateFrame. The map runs
    // through the orders upwards, so a lower order is called first.
    std::map<int, StepList> steps[3]; // by step order
    std::vector<Ref<Component>> toStart;
    std::vector<Ref<Object>> toEnd;
    std::vector<TimedEnd> timedEnds;
    // Already marked dead and owned by this list until freeDead deletes them.
    std::vector<Object*> dead;
    std::string scene;
    bool quitting = false;
};

State& state() {
    static auto* s = new State; // never torn down: statics of the game may hold references to the end
    return *s;
}

void report(const std::exception& failure, const Component* component, const char* callback) {
    Engine::callbackFailed(failure, component->type().name + "::" + callback + " of " + component->object()->path());
}

// Keeps a std::exception of one callback from stopping the caller's loop. The Ref tells afterwards
// whether the component ended itself meanwhile; if so, its path is not asked for and just the
// callback's name is reported.
template <typename F> void guarded(Component* component, const char* callback, F&& action) {
    Ref<Component> self = component;
    try {
        action();
    } catch (const std::exception& failure) {
        if (self)
            report(failure, component, callback);
        else
            Engine::callbackFailed(failure, callback);
    }
}

} // namespace

// --- components

void Component::setEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    // Before created has run only the flag changes; wake reads it later through isActive.
    if (!createdRan_ || !object_->isActive()) return;
    if (enabled)
        Lifecycle::comeUp(this);
    else
        Lifecycle::goDown(this);
}

bool Component::isActive() const { return enabled_ && object_ && object_->isActive(); }

// The result says whether a handler was found. What the handler throws goes on to the caller, as
// this is not guarded.
bool Component::call(std::string_view operation, const Argument& argument) {
    const Describe::Handler* handler = type_->description().findHandler(operation);
    if (handler) handler->call(*this, argument);
    return handler != nullptr;
}

// --- life

SceneObject* Lifecycle::bare(const std::string& name, SceneObject* parent) {
    // A new object without a parent is in no list yet: toScene has to make it a root before
    // refreshActive can find it active.
    auto* object = new SceneObject;
    object->name = name;
    object->parent_ = parent;
    if (parent) {
        parent->children_.push_back(object);
        object->layer_ = parent->layer_;
    }
    return object;
}

Component* Lifecycle::attach(SceneObject* object, const ComponentType& type) {
    Component* component = type.make();
    component->object_ = object;
    component->type_ = &type;
    object->components_.push_back(component);
    return component;
}

void Lifecycle::toScene(SceneObject* root) {
    auto& roots = state().roots;
    if (std::find(roots.begin(), roots.end(), root) == roots.end()) roots.push_back(root);
}

void Lifecycle::detach(SceneObject* object) {
    auto& siblings = object->parent_ ? object->parent_->children_ : state().roots;
    auto place = std::find(siblings.begin(), siblings.end(), object);
    // An object without a parent that was never made a root is not found, and nothing is erased.
    if (place != siblings.end()) siblings.erase(place);
    object->parent_ = nullptr;
}

void Lifecycle::enter(Component* component) {
    for (int kind = 0; kind < 3; ++kind) {
        // A slot of 0 or more means it is listed already, so entering twice is harmless.
        if (!component->type_->steps[kind] || component->slots_[kind] >= 0) continue;
        auto& list = state().steps[kind][component->type_->order].components;
        component->slots_[kind] = static_cast<int>(list.size());
        list.push_back(component);
    }
}

void Lifecycle::leave(Component* component) {
    for (int kind = 0; kind < 3; ++kind) {
        int& slot = component->slots_[kind];
        if (slot < 0) continue;
        StepList& list = state().steps[kind][component->type_->order];
        // Nulled, not erased, because step may be walking this list by index. When B leaves [A, B,
        // C], C keeps slot 2 until step closes the list to [A, C] and gives it slot 1.
        list.components[static_cast<std::size_t>(slot)] = nullptr;
        list.gaps = true;
        slot = -1;
    }
}

void Lifecycle::comeUp(Component* component) {
    if (component->running_) return;
    // Set before the callback, so a nested comeUp returns at once and a nested goDown sees
    // something to undo.
    component->running_ = true;
    Ref<Component> self = component;
    guarded(component, "onEnabled", [&] { component->onEnabled(); });
    if (!self || !component->running_) return;
    // The first time up, the component waits for startPending, so that started comes before its
    // first step. Later times it goes straight back into the lists.
    if (component->startedRan_)
        enter(component);
    else
        state().toStart.push_back(component);
}

void Lifecycle::goDown(Component* component) {
    if (!component->running_) return;
    component->running_ = false;
    // Leaves before the callback, so a throwing onDisabled cannot keep it in the steps. An entry
    // in toStart stays behind; startPending skips it while running_ is false.
    leave(component);
    guarded(component, "onDisabled", [&] { component->onDisabled(); });
}

void Lifecycle::refreshActive(SceneObject* top) {
    // Without a parent, being listed as a root counts as an active surrounding.
    bool outer = top->parent_ ? top->parent_->activeInTree_
                              : std::find(state().roots.begin(), state().roots.end(), top) != state().roots.end();
    bool active = outer && top->activeSelf_;
    if (active == top->activeInTree_) return;

    std::vector<SceneObject*> changed;
    // Goes down only through children that are switched on themselves. With child A on and child B
    // off, A follows the top, while B and what lies below it stay inactive.
    auto mark = [&](auto&& again, SceneObject* object) -> void {
        object->activeInTree_ = active;
        ++object->placeVersion_;
        changed.push_back(object);
        for (SceneObject* child : object->children_)
            if (child->activeSelf_ && child->activeInTree_ != active) again(again, child);
    };
    mark(mark, top);
    if (active) {
        wake({top});
        return;
    }
    // Collected before the first callback, since an onDisabled may end components or change the
    // component lists.
    std::vector<Ref<Component>> components;
    for (SceneObject* object : changed)
        components.insert(components.end(), object->components_.begin(), object->components_.end());
    for (const Ref<Component>& component : components) {
        if (!component) continue;
        goDown(component);
        // Tasks stop because the object went inactive; setEnabled(false) alone goes through goDown
        // and does not stop them. If onDisabled switched the object on again, they go on.
        if (component && !component->object_->activeInTree_) component->stopTasks();
    }
}

// Works in two passes over the same components, parents before children: created runs throughout
// before the first onEnabled of the second pass, which can thus rely on its neighbours being
// created.
void Lifecycle::wake(const std::vector<SceneObject*>& tops) {
    std::vector<Ref<Component>> components;
    auto gather = [&](auto&& again, SceneObject* object) -> void {
        if (!object->activeInTree_) return;
        components.insert(components.end(), object->components_.begin(), object->components_.end());
        for (SceneObject* child : object->children_) again(again, child);
    };
    for (SceneObject* top : tops) gather(gather, top);
    for (const Ref<Component>& component : components) {
        // An earlier created may have ended this component or switched its object off. enabled_ is
        // not asked: a disabled component on an active object is created too.
        if (!component || component->createdRan_ || !component->object_->activeInTree_) continue;
        component->createdRan_ = true;
        guarded(component, "created", [&] { component->created(); });
    }
    for (const Ref<Component>& component : components)
        if (component && component->isActive() && component->createdRan_) comeUp(component);
}

void Lifecycle::startPending() {
    auto& pending = state().toStart;
    for (std::size_t i = 0; i < pending.size(); ++i) { // a started callback may bring up more
        // A copy, because the callback may grow the vector and move its elements.
        Ref<Component> component = pending[i];
        if (!component || !component->running_ || component->startedRan_) continue;
        component->startedRan_ = true;
        guarded(component, "started", [&] { component->started(); });
        // If started disabled the component, it stays out; comeUp enters it later, as startedRan_
        // is set by now.
        if (component && component->running_) enter(component);
    }
    pending.clear();
}

void Lifecycle::step(ComponentType::Step kind) {
    static constexpr const char* names[] = {"physicsStep", "frame", "lateFrame"};
    static constexpr void (Component::*callbacks[])() = {&Component::physicsStep, &Component::frame, &Component::lateFrame};
    for (auto& [order, list] : state().steps[kind]) {
        // The count is taken beforehand, so a component added to this list during the pass gets
        // its first call in the next one.
        for (std::size_t i = 0, count = list.components.size(); i < count; ++i) {
            Component* component = list.components[i];
            if (!component) continue;
            try {
                (component->*callbacks[kind])();
            } catch (const std::exception& failure) {
                // A null entry means the component left during its callback, so its type is not
                // asked for its name.
                Engine::callbackFailed(failure, list.components[i] ? component->type().name + "::" + names[kind] : names[kind]);
            }
        }
        // Closed up after the walk, when indexes may shift again; the order of those that remain
        // is kept.
        if (list.gaps) {
            std::size_t kept = 0;
            for (Component* component : list.components)
                if (component) {
                    component->slots_[kind] = static_cast<int>(kept);
                    list.components[kept++] = component;
                }
            list.components.resize(kept);
            list.gaps = false;
        }
    }
}

// --- ends

void Lifecycle::endComponent(Component* component) {
    Ref<Component> self = component;
    goDown(component);
    if (!self) return;
    component->stopTasks();
    // The exchange clears the flag before the call, so destroyed runs once at most, and not at all
    // if created never ran.
    if (std::exchange(component->createdRan_, false)) guarded(component, "destroyed", [&] { component->destroyed(); });
    if (!self) return;
    component->markDead();
    std::erase(component->object_->components_, component);
    state().dead.push_back(component);
}

void Lifecycle::endObject(SceneObject* object) {
    Ref<SceneObject> self = object;
    object->activeSelf_ = false;
    // Switching the top off first sends onDisabled through the tree while the objects are still
    // linked and alive.
    refreshActive(object);
    if (!self) return; // ended by its own callback
    std::vector<Ref<Component>> components;
    for (Component* component : object->getAllInChildren<Component>()) components.push_back(component);
    for (const Ref<Component>& component : components) // left over when an onDisabled called this
        if (component) goDown(component);
    for (const Ref<Component>& component : components) // a callback may call this again: each hears it once
        if (component && std::exchange(component->createdRan_, false))
            guarded(component, "destroyed", [&] { component->destroyed(); });
    if (!self) return;
    // Detached after the destroyed callbacks, which can therefore still reach parents and
    // siblings. Only the top is cut off and queued for deletion; its children stay linked to it.
    detach(object);
    auto kill = [](auto&& again, SceneObject* dying) -> void {
        dying->markDead();
        for (Component* component : dying->components_) {
            component->stopTasks();
            component->markDead();
        }
        for (SceneObject* child : dying->children_) again(again, child);
    };
    kill(kill, object);
    state().dead.push_back(object);
}

void Lifecycle::end(Object* object, bool atOnce) {
    // Makes repeated ends harmless: an object queued twice is ended by the first entry and skipped
    // at the second.
    if (!object || !object->isAlive()) return;
    if (!atOnce)
        state().toEnd.push_back(object);
    else if (auto* sceneObject = dynamic_cast<SceneObject*>(object))
        endObject(sceneObject);
    else if (auto* component = dynamic_cast<Component*>(object))
        endComponent(component);
}

void Lifecycle::endOfFrame() {
    auto& timed = state().timedEnds;
    // Something due at 12.5 goes at the first frame end where the clock shows 12.5 or more.
    for (std::size_t i = 0; i < timed.size(); ++i)
        if (timed[i].at <= Clock::time()) state().toEnd.push_back(std::exchange(timed[i].object, nullptr));
    // Drops those just handed over and those whose object died earlier in another way.
    std::erase_if(timed, [](const TimedEnd& t) { return !t.object; });
    auto& ends = state().toEnd;
    // Walked by index, as the list may grow; ends added by callbacks are still carried out in this
    // frame.
    for (std::size_t i = 0; i < ends.size(); ++i) { // a destroyed callback may end more
        Ref<Object> object = ends[i];
        end(object, true);
    }
    ends.clear();
    freeDead();
}

void Lifecycle::freeDead() {
    // The list is emptied before the first delete, so a destructor that adds to it does not
    // disturb the loop.
    for (Object* object : std::exchange(state().dead, {})) delete object;
}

void destroy(Object* object) { Lifecycle::end(object, false); }
void destroyNow(Object* object) { Lifecycle::end(object, true); }
void destroyAfter(Object* object, float seconds) {
    if (object && object->isAlive()) state().timedEnds.push_back({object, Clock::time() + seconds});
}

// --- scenes

const std::vector<SceneObject*>& World::roots() { return state().roots; }
const std::string& World::sceneName() { return state().scene; }
void World::quit() { state().quitting = true; }
bool World::isQuitting() { return state().quitting; }
bool World::hasScene(const std::string& scene) { return Resources::read("Scenes/" + scene + ".xml").has_value(); }

SceneObject* World::find(std::string_view path) {
    // "A/B/C" gives first "A" and rest "B/C". A lone "A" gives an empty rest, and the min calls
    // keep substr inside the text.
    std::size_t end = std::min(path.find('/'), path.size());
    std::string_view first = path.substr(0, end), rest = path.substr(std::min(end + 1, path.size()));
    auto below = [&](SceneObject* o) { return rest.empty() ? o : o->child(rest); };
    // Roots with that name win over deeper objects, and several of the same name are tried until
    // one has the rest of the path.
    for (SceneObject* root : state().roots)
        if (root->name == first)
            if (SceneObject* found = below(root)) return found;
    for (SceneObject* root : state().roots)
        if (SceneObject* found = root->descendant(first))
            if ((found = below(found))) return found;
    return nullptr;
}

std::vector<SceneObject*> World::withTag(std::string_view tag) {
    std::vector<SceneObject*> found;
    auto search = [&](auto&& again, SceneObject* object) -> void {
        if (object->tag == tag) found.push_back(object);
        for (SceneObject* child : object->children()) again(again, child);
    };
    for (SceneObject* root : state().roots) search(search, root);
    return found;
}

void Lifecycle::endScene(bool persistentToo) {
    while (true) { // a destroyed callback may leave new objects behind
        auto& roots = state().roots;
        // Searched from the front again after each end, because endObject and its callbacks change
        // the roots.
        auto next =
            std::find_if(roots.begin(), roots.end(), [&](SceneObject* root) { return persistentToo || !root->persistent_; });
        if (next == roots.end()) break;
        endObject(*next);
    }
    // Also carries out ends still queued and frees the old objects before loadScene builds new
    // ones.
    endOfFrame();
}

void Lifecycle::loadScene(SceneBuild& build) {
    endScene(false);
    state().scene = build.name;
    ClockControl::sceneLoaded();
    const std::vector<SceneObject*> roots = build.finish();
    for (SceneObject* root : roots) {
        // Sets the flags without callbacks, so that one wake can treat the roots as a batch:
        // created runs across the whole scene before the first onEnabled from that wake.
        auto mark = [](auto&& again, SceneObject* object) -> void {
            object->activeInTree_ = object->activeSelf_;
            if (object->activeSelf_)
                for (SceneObject* child : object->children_) again(again, child);
        };
        mark(mark, root);
    }
    wake(roots);
}
