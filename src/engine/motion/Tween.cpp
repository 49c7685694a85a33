/*
 * Moves values over time. A Tween is a handle to a shared TweenState, which is entered in one
 * global list when made, so it runs even if the handle is dropped. Tweens::step advances the list
 * once per call and removes what is finished; seek turns a time into a run and a position in it,
 * eases that and hands the value to the setter. A sequence is a state whose setter is replaced by
 * children, which it seeks itself. The functions in namespace tween wrap getters and setters of
 * objects into such states.
 */
#include "engine/motion/Tween.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/Lifecycle.h"

namespace {

// Four parabolas, each touching 1 where the next takes over. `until` is in units of t * d: for t =
// 0.5 that is 1.375, the second hop, giving 0.0156 + 0.75 = 0.766. At t = 1 no hop matches and the
// result is exactly 1.
float bounceOut(float t) {
    constexpr float n = 7.5625f, d = 2.75f;
    struct {
        float until, middle, floor;
    } static constexpr hops[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {d, 2.625f, 0.984375f}};
    for (const auto& hop : hops)
        if (t * d < hop.until) return n * (t - hop.middle / d) * (t - hop.middle / d) + hop.floor;
    return 1;
}

// The accelerating half of each family; easeAt derives the other shapes by mirroring it.
float easeIn(int family, float t) {
    switch (family) {
    case 0:
        return 1 - std::cos(t * kPi / 2);
    case 1:
        return t * t;
    case 2:
        return t * t * t;
    case 3:
        return t * t * t * t;
    case 4:
        return t * t * t * t * t;
    case 5:
        // The power alone would start at about 0.001 instead of 0.
        return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case 6:
        // The max keeps rounding from giving a negative root.
        return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
    case 7:
        return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f);
    case 8:
        // Dips below 0 before it rises: about -0.088 at t = 0.5. Setters must bear values outside
        // the range of start and end.
        return t * t * (2.70158f * t - 1.70158f);
    default:
        return 1 - bounceOut(1 - t);
    }
}

} // namespace

float easeAt(Ease ease, float t) {
    t = maths::clamp01(t);
    if (ease == Ease::Default) ease = Ease::OutQuad;
    if (ease == Ease::Linear) return t;
    // Relies on the flash kinds standing last in the enum.
    if (ease >= Ease::Flash) { // blinks three times between start and end value, and rests at the end value
        float strength = ease == Ease::InFlash      ? t
                         : ease == Ease::OutFlash   ? 1 - t
                         : ease == Ease::InOutFlash ? 1 - std::abs(2 * t - 1)
                                                    : 1;
        // A triangle wave: blink is 1 at t = 0.2, 0.6 and 1, and 0 at 0, 0.4 and 0.8. Strength
        // mixes it with the straight line: OutFlash at 0.2 gives 0.8 * 1 + 0.2 * 0.2 = 0.84.
        float saw = std::fmod(t * 5, 2.0f);
        float blink = saw <= 1 ? saw : 2 - saw;
        return t >= 1 ? 1 : ease == Ease::Flash ? blink : blink * strength + t * (1 - strength);
    }
    // Counts on the enum order: two values first, then families of three as in, out, in-out. Value
    // 5 gives number 3, so family 1, in. In-out joins two halves: for t * t, 0.25 gives 0.125 and
    // 0.75 gives 0.875.
    int number = static_cast<int>(ease) - 2, family = number / 3;
    switch (number % 3) {
    case 0:
        return easeIn(family, t);
    case 1:
        return 1 - easeIn(family, 1 - t);
    default:
        return t < 0.5f ? easeIn(family, 2 * t) / 2 : 1 - easeIn(family, 2 - 2 * t) / 2;
    }
}

// All that a tween knows, shared by its handles, the global list and the sequence that contains
// it. Times are in seconds; `elapsed` includes the delay.
struct TweenState {
    struct Child {
        float at = 0;
        std::shared_ptr<TweenState> tween; // or
        std::function<void()> action;
    };

    Ref<Object> target;
    // Tells a tween made without a target, which runs on, from one whose target is gone, which is
    // dead.
    bool hasTarget = false;
    std::function<Vec4()> get;
    std::function<void(Vec4)> set;
    Vec4 start{0}, end{0};
    float duration = 0, delay = 0;
    Ease ease = Ease::Default;
    Curve curve;
    int loops = 1;
    Loop loopKind = Loop::Restart;
    bool unscaled = false, isRelative = false, isFrom = false, isSequence = false;
    std::function<void()> onStart, onStep, onComplete;
    std::vector<Child> children; // of a sequence, sorted by time
    float lastAppended = 0;

    float elapsed = 0;
    // Below 0, so that an action at time 0 counts as passed at the first evaluation.
    float sequenceTime = -1; // where a sequence stood at the last evaluation
    bool begun = false, ended = false, paused = false, nested = false;
    // Tweens::step passes over a tween in the frame that made it, so its time starts with the next
    // frame.
    std::int64_t madeIn = Clock::frame();

    bool isDead() const { return ended || (hasTarget && !target); }
    bool isEndless() const { return loops < 0; }
    // As a part of a sequence an endless tween counts as one run.
    float total() const { return delay + duration * static_cast<float>(isEndless() ? 1 : std::max(loops, 1)); }

    // Children of equal time thus keep the order in which they were added, which is also the order
    // they are visited in going forward.
    void add(Child child) { // behind those of the same time
        auto place =
            std::upper_bound(children.begin(), children.end(), child.at, [](float t, const Child& c) { return t < c.at; });
        children.insert(place, std::move(child));
    }

    // Runs at the first seek past the delay, not when the tween is made, so a later part of a
    // sequence starts from what earlier parts left behind. With a current value of 5 and a given
    // 2: plain runs 5 to 2, relative 5 to 7, from 2 to 5, and both together 7 to 5.
    void begin() {
        begun = true;
        if (onStart) onStart();
        if (!get) return;
        start = get();
        if (isFrom)
            std::swap(start, end), start = isRelative ? end + start : start;
        else if (isRelative)
            end += start;
    }

    // A curve with keys wins over the ease. A sequence without an ease runs straight, or its
    // children would be played at a changing pace.
    float eased(float t) const {
        return curve.keys.empty() ? easeAt(isSequence && ease == Ease::Default ? Ease::Linear : ease, t) : curve.at(t);
    }

    // Any moment of the whole run, start delay included; backwards too.
    void seek(float time) {
        // Asks for the target but not for `ended`, because kill sets that before it seeks to the
        // end.
        if (hasTarget && !target) return;
        time -= delay;
        if (time < 0) {
            if (!begun) return;
            // Wound back into the delay after it has begun, it rests at its start value.
            time = 0;
        }
        if (!begun) begin();
        int run = 0;
        // Without a duration the end value is reached at once.
        float part = 1;
        if (duration > 0) {
            float runs = time / duration;
            run = static_cast<int>(runs);
            if (!isEndless() || nested) {
                int last = std::max(nested && isEndless() ? 1 : loops, 1) - 1;
                // With duration 2 and 3 loops, time 5 is run 2 at 0.5. Time 6 would be run 3 at 0,
                // the start value again; held to the last run it is run 2 at 1.
                if (run > last) run = last, runs = static_cast<float>(last + 1);
            }
            part = std::min(runs - static_cast<float>(run), 1.0f);
        }
        // Odd runs go backwards, so an even number of loops ends at the start value.
        if (loopKind == Loop::Yoyo && run % 2) part = 1 - part;
        float position = eased(part);
        if (isSequence)
            evaluate(position * duration);
        else if (set) {
            Vec4 from = start, to = end;
            // Each run begins where the last one ended: from 0 to 10, run 2 goes from 20 to 30.
            if (loopKind == Loop::Incremental)
                from += (end - start) * static_cast<float>(run), to += (end - start) * static_cast<float>(run);
            set(from + (to - from) * position);
        }
        if (onStep) onStep();
    }

    // Brings the children to `now` from where the sequence last stood. Going back they are visited
    // in reverse, so that where several set the same value the earliest has the last word.
    void evaluate(float now) {
        float before = std::exchange(sequenceTime, now);
        bool forward = now >= before;
        auto visit = [&](Child& child) {
            if (child.tween) {
                // A child already passed is sought too, so that a long frame leaves it at its end,
                // and winding back leaves it at its start.
                bool wasIn = before > child.at || child.tween->begun;
                // An action is called when its time is crossed, in either direction. With one at
                // 1, a step from 0.9 to 1 calls it and the next from 1 to 1.1 does not; a yoyo run
                // calls it again on the way back.
                if (now >= child.at || wasIn) child.tween->seekNested(now - child.at);
            } else if (forward ? before < child.at && now >= child.at : before >= child.at && now < child.at)
                child.action();
        };
        if (forward)
            for (std::size_t i = 0; i < children.size(); ++i) visit(children[i]);
        else
            for (std::size_t i = children.size(); i-- > 0;) visit(children[i]);
    }

    // Drives a child by its sequence's clock. Clamping makes later times equal to the end, and the
    // check below then leaves a finished child alone, so it does not overwrite what follows it.
    // The `begun` test lets the first call through, as `elapsed` is 0 from the start.
    void seekNested(float time) {
        float before = std::exchange(elapsed, maths::clamp(time, 0.0f, total()));
        if (before == elapsed && begun) return;
        seek(elapsed);
        if (elapsed >= total() && before < total() && onComplete) onComplete();
    }

    void advance() {
        if (paused || isDead()) return;
        elapsed += unscaled ? Clock::unscaledDelta() : Clock::delta();
        bool over = !isEndless() && elapsed >= total();
        // Sought at exactly the total, so that the last value does not depend on the frame time.
        seek(over ? total() : elapsed);
        // A callback inside seek may have killed the tween; its completion is then not reported
        // again.
        if (!over || ended) return;
        ended = true;
        if (onComplete) onComplete();
    }

    static std::vector<std::shared_ptr<TweenState>>& all() {
        // Never freed, so the list still exists for destructors that run at exit.
        static auto* tweens = new std::vector<std::shared_ptr<TweenState>>;
        return *tweens;
    }
    static std::shared_ptr<TweenState> make(Object* target) {
        auto state = std::make_shared<TweenState>();
        state->target = target;
        state->hasTarget = target != nullptr;
        all().push_back(state);
        return state;
    }
};

// Callbacks may make and kill tweens meanwhile. New ones are added behind `count` and wait for
// their turn, killed ones stay in place until the loop is over, and the copied pointer keeps the
// state alive when the list grows.
void Tweens::step() {
    auto& tweens = TweenState::all();
    for (std::size_t i = 0, count = tweens.size(); i < count; ++i) {
        std::shared_ptr<TweenState> state = tweens[i];
        if (state->nested || state->madeIn >= Clock::frame()) continue;
        try {
            state->advance();
        } catch (const std::exception& failure) {
            // A callback that throws ends its own tween; the others go on.
            state->ended = true;
            Engine::callbackFailed(failure, "tween");
        }
    }
    // Nested states leave the list here; their sequence holds and drives them from then on.
    std::erase_if(tweens, [](const auto& state) { return state->nested || state->isDead(); });
}

// The setters return the handle for chaining and do nothing on an empty one. Set delay and loops
// before a tween joins a sequence, which reads its total length just once, on insertion.
Tween& Tween::delay(float seconds) { return state_ ? (state_->delay = std::max(0.0f, seconds), *this) : *this; }
Tween& Tween::ease(Ease ease) { return state_ ? (state_->ease = ease, *this) : *this; }
Tween& Tween::ease(Curve curve) { return state_ ? (state_->curve = std::move(curve), *this) : *this; }
// A negative count repeats without end; 0 runs once, like 1.
Tween& Tween::loops(int count, Loop kind) { return state_ ? (state_->loops = count, state_->loopKind = kind, *this) : *this; }
Tween& Tween::unscaled(bool unscaled) { return state_ ? (state_->unscaled = unscaled, *this) : *this; }
Tween& Tween::relative() { return state_ ? (state_->isRelative = true, *this) : *this; }
Tween& Tween::from() { return state_ ? (state_->isFrom = true, *this) : *this; }
Tween& Tween::onStart(std::function<void()> action) { return state_ ? (state_->onStart = std::move(action), *this) : *this; }
Tween& Tween::onStep(std::function<void()> action) { return state_ ? (state_->onStep = std::move(action), *this) : *this; }
Tween& Tween::onComplete(std::function<void()> action) {
    return state_ ? (state_->onComplete = std::move(action), *this) : *this;
}

// Without `complete` the value stays where it is and onComplete is not called. `ended` is set
// first, so a kill from a callback returns at once, and the local pointer keeps the state alive if
// a callback reassigns this handle.
void Tween::kill(bool complete) {
    if (!isRunning()) return;
    auto state = state_;
    state->ended = true;
    if (!complete) return;
    state->seek(state->total());
    if (state->onComplete) state->onComplete();
}
// Heeded by advance alone: a part of a sequence is moved by seekNested and goes on, so pause the
// sequence instead.
void Tween::pause() {
    if (state_) state_->paused = true;
}
void Tween::resume() {
    if (state_) state_->paused = false;
}
bool Tween::isRunning() const { return state_ && !state_->isDead(); }
void Tween::seek(float seconds) {
    // Stores the time as well, so the next step goes on from there. Completion is left to that
    // step.
    if (isRunning()) state_->seek(state_->elapsed = seconds);
}

Sequence::Sequence(Object* target) : Tween(TweenState::make(target)) { state()->isSequence = true; }

// Append places a part at the present end, join beside the part placed last. A of 1 s lands at 0,
// then B of 2 s at 1, making 3 s in all; joining C of 5 s puts it at 1 too and stretches the whole
// to 6 s.
Sequence& Sequence::append(Tween tween) { return insert(state()->duration, std::move(tween)); }
Sequence& Sequence::join(Tween tween) { return insert(state()->lastAppended, std::move(tween)); }
Sequence& Sequence::insert(float at, Tween tween) {
    // An empty or finished handle adds nothing and leaves the times as they were.
    if (!tween.isRunning()) return *this;
    tween.state()->nested = true;
    state()->lastAppended = at;
    state()->duration = std::max(state()->duration, at + tween.state()->total());
    state()->add({at, tween.state(), {}});
    return *this;
}
Sequence& Sequence::call(std::function<void()> action) { return callAt(state()->duration, std::move(action)); }
// Lengthens the sequence if the call lies past its end, or it would not be reached. lastAppended
// stays, so a join after it still goes beside the last tween.
Sequence& Sequence::callAt(float at, std::function<void()> action) {
    state()->duration = std::max(state()->duration, at);
    state()->add({at, nullptr, std::move(action)});
    return *this;
}
// Moves the end alone; the next append then starts later.
Sequence& Sequence::wait(float seconds) {
    state()->duration += std::max(0.0f, seconds);
    return *this;
}
float Sequence::length() const { return state()->duration; }

namespace tween {

void kill(Object* target, bool complete) {
    if (!target) return;
    // Goes over a copy, since completion callbacks may add tweens to the list. Nested ones are
    // left to their sequence, which is killed if it has this target itself.
    for (const auto& state : std::vector(TweenState::all()))
        if (state->target.get() == target && !state->nested) Tween(state).kill(complete);
}

// The common base: values of up to four parts travel as a Vec4, whatever the property. `get` is
// called when the tween begins, not here.
Tween to(Object* target, std::function<Vec4()> get, std::function<void(Vec4)> set, Vec4 end, float duration) {
    auto state = TweenState::make(target);
    state->get = std::move(get);
    state->set = std::move(set);
    state->end = end;
    state->duration = std::max(0.0f, duration);
    return Tween(state);
}

Tween value(Object* target, float from, float end, float duration, std::function<void(float)> set) {
    return to(
        target, [from] { return Vec4(from, 0, 0, 0); }, [set = std::move(set)](Vec4 v) { set(v.x); }, Vec4(end, 0, 0, 0),
        duration);
}

// Has neither getter nor setter: the run just takes its time and then completes.
Tween timer(Object* target, float seconds, std::function<void()> done) {
    auto state = TweenState::make(target);
    state->duration = std::max(0.0f, seconds);
    state->onComplete = std::move(done);
    return Tween(state);
}

namespace {
// The lambdas hold the bare pointer; seek checks the target before it comes to them.
Tween place(SceneObject* object, Vec3 end, float duration, Vec3 (SceneObject::*get)() const, void (SceneObject::*set)(Vec3)) {
    return to(
        object, [=] { return Vec4((object->*get)(), 0); }, [=](Vec4 v) { (object->*set)(Vec3(v)); }, Vec4(end, 0), duration);
}
Tween axis(SceneObject* object, int axis, float end, float duration, Vec3 (SceneObject::*get)() const,
           void (SceneObject::*set)(Vec3)) {
    return to(
        object, [=] { return Vec4((object->*get)()[axis], 0, 0, 0); },
        [=](Vec4 v) {
            // Reads the whole vector afresh and changes one part, so tweens of x and y can run on
            // one object side by side.
            Vec3 at = (object->*get)();
            at[axis] = v.x;
            (object->*set)(at);
        },
        Vec4(end, 0, 0, 0), duration);
}
// Tweens a share from 0 to 1 and lets slerp find the rotation. The getter notes the starting
// rotation in `from`, which both lambdas share, and returns 0 as the start value. Slerp takes the
// shorter way: 270 degrees about one axis, from rest, turns 90 the other way.
Tween turn(SceneObject* object, Vec3 degrees, float duration, Quat (SceneObject::*get)() const, void (SceneObject::*set)(Quat)) {
    auto from = std::make_shared<Quat>();
    Quat end = maths::euler(degrees);
    return to(
        object, [=] { return *from = (object->*get)(), Vec4(0); },
        [=](Vec4 v) { (object->*set)(glm::normalize(glm::slerp(*from, end, v.x))); }, Vec4(1, 0, 0, 0), duration);
}
} // namespace

Tween move(SceneObject* o, Vec3 end, float d) { return place(o, end, d, &SceneObject::position, &SceneObject::setPosition); }
Tween moveLocal(SceneObject* o, Vec3 end, float d) {
    return place(o, end, d, &SceneObject::localPosition, &SceneObject::setLocalPosition);
}
// `a` is the index of the part: 0 for x, 1 for y, 2 for z.
Tween moveAxis(SceneObject* o, int a, float end, float d) {
    return axis(o, a, end, d, &SceneObject::position, &SceneObject::setPosition);
}
Tween moveLocalAxis(SceneObject* o, int a, float end, float d) {
    return axis(o, a, end, d, &SceneObject::localPosition, &SceneObject::setLocalPosition);
}
Tween scale(SceneObject* o, Vec3 end, float d) { return place(o, end, d, &SceneObject::localScale, &SceneObject::setLocalScale); }
Tween rotate(SceneObject* o, Vec3 degrees, float d) {
    return turn(o, degrees, d, &SceneObject::rotation, &SceneObject::setRotation);
}
Tween rotateLocal(SceneObject* o, Vec3 degrees, float d) {
    return turn(o, degrees, d, &SceneObject::localRotation, &SceneObject::setLocalRotation);
}

// Swings about the local position found at the beginning, and sets it each step, so other movement
// of that position is overwritten. `vibrato` is swings per second: 10 over 0.5 s gives 5 on x,
// with y and z at slightly different rates. The fade reaches 0 at the end, which puts the object
// back exactly.
Tween shake(SceneObject* object, float duration, Vec3 strength, int vibrato) {
    auto origin = std::make_shared<Vec3>();
    // A random phase makes each shake look different.
    float phase = rng::value() * 100;
    return to(
               object, [=] { return *origin = object->localPosition(), Vec4(0); },
               [=](Vec4 v) {
                   float t = v.x, fade = 1 - t, turns = t * static_cast<float>(vibrato) * duration * 2 * kPi;
                   Vec3 swing(std::sin(turns + phase), std::sin(turns * 1.31f + phase * 2), std::sin(turns * 0.87f + phase * 3));
                   object->setLocalPosition(*origin + swing * strength * fade);
               },
               Vec4(1, 0, 0, 0), duration)
        .ease(Ease::Linear);
}

// Spare: nothing in the game calls these.

bool isTweening(Object* target) {
    const auto& all = TweenState::all();
    return target &&
           std::any_of(all.begin(), all.end(), [&](const auto& s) { return s->target.get() == target && !s->isDead(); });
}

} // namespace tween
