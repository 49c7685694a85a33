/*
 * Moves fields of scene objects along keyed tracks and calls events at set times, as a machine of
 * named states. stepAll() steps each enabled animator: it takes at most one transition, advances
 * the time, writes the track values with show() and then calls the events passed with fire(). Both
 * may run code that disables, switches or destroys the animator, so current_, and a Ref to itself
 * where needed, is checked again after such calls. current_ points into `states`, which must
 * therefore not grow or shrink while a state plays.
 */
#include "engine/motion/Animator.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/ui/Transform.h"

void Animator::Track::describe(Describe& d) {
    d.field("object", &Track::object).field("field", &Track::field).field("keys", &Track::keys);
}
void Animator::Event::describe(Describe& d) {
    d.field("time", &Event::time).field("call", &Event::call).field("text", &Event::text);
}
void Animator::State::describe(Describe& d) {
    d.field("name", &State::name).field("length", &State::length).field("loop", &State::loop).field("next", &State::next);
    d.field("tracks", &State::tracks).field("events", &State::events);
}
void Animator::Transition::describe(Describe& d) {
    d.field("from", &Transition::from).field("to", &Transition::to).field("when", &Transition::when).field("is", &Transition::is);
}
void Animator::describe(Describe& d) {
    d.field("states", &Animator::states).field("transitions", &Animator::transitions).field("start", &Animator::start);
    d.field("unscaled", &Animator::unscaled).field("speed", &Animator::speed);
}
REGISTER_COMPONENT(Animator);

namespace {

// Created on first use and never deleted, so the list stays valid while other static objects are
// destroyed at exit.
std::vector<Ref<Animator>>& playing() {
    static auto* animators = new std::vector<Ref<Animator>>;
    return *animators;
}

// Position and color letters share the four axes: 'g' is found at 5, and 5 % 4 gives 1, the same
// as 'y'. Anything but one known letter gives -1.
int axisOf(std::string_view name) {
    static constexpr std::string_view axes = "xyzwrgba";
    std::size_t found = name.size() == 1 ? axes.find(name.front()) : axes.npos;
    return found == axes.npos ? -1 : static_cast<int>(found % 4);
}

// Single numbers demand that no axis was given, vectors that one was and that they have it: 'z' on
// a Vec2 is refused. False means that nothing was written.
bool setNumber(void* target, const std::type_info& type, int axis, float value) {
    if (type == typeid(float) && axis < 0)
        *static_cast<float*>(target) = value;
    else if (type == typeid(bool) && axis < 0)
        *static_cast<bool*>(target) = value > 0.5f;
    else if (type == typeid(int) && axis < 0)
        *static_cast<int*>(target) = maths::roundToInt(value);
    else if (type == typeid(Vec2) && axis >= 0 && axis < 2)
        (*static_cast<Vec2*>(target))[axis] = value;
    else if (type == typeid(Vec3) && axis >= 0 && axis < 3)
        (*static_cast<Vec3*>(target))[axis] = value;
    else if (type == typeid(Vec4) && axis >= 0)
        (*static_cast<Vec4*>(target))[axis] = value;
    else
        return false;
    return true;
}

// Takes "active", "pos.x", "scale" or a component's field: "Name.tint.g" splits into the component
// "Name", the member "tint" and axis 1. The std::min calls turn a missing dot into the end of the
// text, so the rest is simply empty.
bool apply(SceneObject& object, std::string_view field, float value) {
    std::size_t dot = std::min(field.find('.'), field.size());
    std::string_view first = field.substr(0, dot), rest = field.substr(std::min(dot + 1, field.size()));
    if (first == "active") return object.setActive(value > 0.5f), true;
    if (first == "pos" || first == "rot" || first == "scale") {
        int axis = axisOf(rest);
        // Only "scale" may stand without an axis; it then sets all three alike.
        if (axis < 0 && !(first == "scale" && rest.empty())) return false;
        Vec3 v = first == "pos" ? object.localPosition() : first == "rot" ? object.localEuler() : object.localScale();
        if (axis < 0)
            v = Vec3(value);
        else
            v[axis] = value;
        if (first == "pos")
            object.setLocalPosition(v);
        else if (first == "rot")
            object.setLocalEuler(v);
        else
            object.setLocalScale(v);
        return true;
    }
    dot = std::min(rest.find('.'), rest.size());
    std::string_view member = rest.substr(0, dot);
    int axis = dot < rest.size() ? axisOf(rest.substr(dot + 1)) : -1;
    for (Component* component : object.components()) {
        // The first component of that name decides; a later one of the same name is not tried,
        // even if the field is not found here.
        if (component->type().name != first) continue;
        const Describe::Field* found = component->type().description().findField(member);
        if (!found || !setNumber(found->address(static_cast<Component*>(component)), *found->type, axis, value)) return false;
        component->fieldsSet();
        return true;
    }
    return false;
}

} // namespace

// The view points at the name inside `states`.
std::string_view Animator::state() const { return current_ ? std::string_view(current_->name) : std::string_view(); }

// Can exceed 1: a state that neither loops nor goes on keeps counting, so 3 s into a length of 2
// gives 1.5. A state without length gives 0 at its start and 1 after that.
float Animator::normalizedTime() const {
    if (!current_) return 0;
    return current_->length > 0 ? time_ / current_->length : time_ > 0 ? 1.0f : 0.0f;
}

// An unknown name leaves the current state running. The pose shows at once, but events wait for
// the next step(), which includes the starting time, so one at 0 is not lost.
void Animator::play(std::string_view name, float normalizedTime) {
    auto found = std::find_if(states.begin(), states.end(), [&](const State& s) { return s.name == name; });
    if (found == states.end()) return;
    current_ = &*found;
    time_ = normalizedTime * current_->length;
    show();
}

void Animator::onEnabled() {
    auto& all = playing();
    if (std::find(all.begin(), all.end(), this) == all.end()) all.push_back(this);
    isInterface_ = object()->getInParents<RectTransform>() != nullptr;
    if (!states.empty()) play(start.empty() ? states.front().name : start);
}

// The null in current_ is also the signal by which a show(), fire() or step() still under way
// stops.
void Animator::onDisabled() {
    std::erase_if(playing(), [this](const Ref<Animator>& a) { return a.get() == this; });
    current_ = nullptr;
    parameters_.clear();
    triggers_.clear();
}

void Animator::stepAll() {
    // Goes over a copy, because events may enable or disable animators and so alter the list. The
    // check of each Ref skips those destroyed meanwhile.
    for (const Ref<Animator>& animator : std::vector(playing()))
        if (animator && animator->isActive())
            animator->step((animator->unscaled.value_or(animator->isInterface_) ? Clock::unscaledDelta() : Clock::delta()) *
                           animator->speed);
}

// The first fitting transition in the list wins. A trigger is used up only by the transition it
// sets off and otherwise waits for a later step, while a parameter stays and must equal `is`. An
// empty `from` fits any state.
void Animator::takeTransitions() {
    for (const Transition& transition : transitions) {
        if (!current_ || (!transition.from.empty() && transition.from != current_->name) || transition.to == current_->name)
            continue;
        auto trigger = triggers_.find(transition.when);
        auto parameter = parameters_.find(transition.when);
        if (trigger == triggers_.end() && (parameter == parameters_.end() || parameter->second != transition.is)) continue;
        if (trigger != triggers_.end()) triggers_.erase(trigger);
        play(transition.to);
        return;
    }
}

void Animator::step(float seconds) {
    takeTransitions();
    // Transitions come before this, so they are taken even while the clock stands still.
    if (!current_ || seconds <= 0) return;
    Ref<Animator> self = this;
    const State* playingState = current_;
    float before = time_;
    time_ += seconds;
    // False once a state that does not loop was already at its end before this step: its last pose
    // is shown and its last events are called.
    if (time_ < current_->length || before < current_->length || current_->loop) {
        show();
        fire(before, time_);
        if (!self || current_ != playingState) return; // an event went elsewhere
    }
    if (time_ < current_->length) return;
    if (current_->loop && current_->length > 0) {
        // With length 2, a step from 1.9 to 2.2 first fires the range up to the end; the time then
        // becomes 0.2, and the events from 0 to 0.2 belong to the new round.
        time_ = std::fmod(time_, current_->length);
        fire(0, time_);
    } else if (!current_->next.empty())
        play(current_->next);
}

void Animator::show() {
    const State* shown = current_;
    // A loop wraps, so 2.2 of 2 shows the pose at 0.2; any other state rests on its last pose.
    float at = shown->loop && shown->length > 0 ? std::fmod(time_, shown->length) : std::min(time_, shown->length);
    for (const Track& track : shown->tracks) {
        SceneObject* target = track.object.empty() ? object() : object()->child(track.object);
        if (target && !apply(*target, track.field, track.keys.at(at)))
            Log::warning("animator of " + object()->path() + ": '" + track.field + "' cannot be moved on " + target->path());
        if (current_ != shown) return; // switched itself off
    }
}

void Animator::fire(float from, float to) {
    Ref<Animator> self = this;
    const State* state = current_;
    for (const Event& event : state->events) {
        float at = std::min(event.time, state->length);
        if (at < from || (at >= to && !(at == state->length && to >= at))) continue; // the clip's last moment belongs to it
        object()->call(event.call, event.text.empty() ? Argument() : Argument(event.text));
        if (!self || current_ != state) return;
    }
}

// Spare: nothing in the game calls these.

int Animator::integer(const std::string& name) const {
    auto found = parameters_.find(name);
    return found == parameters_.end() ? 0 : found->second;
}

bool Animator::hasState(std::string_view name) const {
    return std::any_of(states.begin(), states.end(), [&](const State& s) { return s.name == name; });
}
