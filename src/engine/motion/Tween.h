#pragma once
// Values that glide to an end value over time.
//
//   tween::to(image, &Image::fill, 1.0f, 0.3f).ease(Ease::OutQuad).onComplete([...]{ ... });
//   tween::move(car, {0, 1, 0}, 2).unscaled().loops(-1, Loop::Yoyo);
//   tween::kill(image);                                 // all of that target, without completion
//
// A tween first advances on the frame after it was made, also with duration 0. It goes on while its target is inactive, ends
// silently when the target is destroyed, and survives scene changes when the target does.

#include <functional>
#include <memory>
#include <type_traits>

#include "engine/Maths.h"
#include "engine/Object.h"

class SceneObject;
class Component;

// Each family: in, out, in-out. The numbers are those that authored data uses.
enum class Ease {
    Default = 0,
    Linear = 1,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Flash,
    InFlash,
    OutFlash,
    InOutFlash
};
enum class Loop {
    Restart,
    Yoyo,
    Incremental
}; // Yoyo: odd runs go backwards; Incremental: each run starts where the last one ended

float easeAt(Ease ease, float t); // t in 0..1; Default = OutQuad

struct TweenState;

// A handle; harmless once the tween has ended.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<TweenState> state) : state_(std::move(state)) {}

    Tween& delay(float seconds);
    Tween& ease(Ease ease);
    Tween& ease(Curve curve);
    Tween& loops(int count, Loop kind = Loop::Restart); // -1: endless
    Tween& unscaled(bool unscaled = true);
    Tween& relative();                            // the end value counts from where the value stands at the tween's own start
    Tween& from();                                // runs from the given value to where it stands now
    Tween& onStart(std::function<void()> action); // after the delay
    Tween& onStep(std::function<void()> action);  // every frame
    Tween& onComplete(std::function<void()> action);

    void kill(bool complete = false); // with `complete`: jumps to the end and completes
    void pause();
    void resume();
    bool isRunning() const;
    void seek(float seconds); // any moment, backwards too

    const std::shared_ptr<TweenState>& state() const { return state_; }

private:
    std::shared_ptr<TweenState> state_;
};

// Tweens, callbacks and pauses on one time line. A tween put in no longer plays by itself.
class Sequence : public Tween {
public:
    explicit Sequence(Object* target = nullptr);
    Sequence& append(Tween tween);
    Sequence& join(Tween tween); // beside the one appended last
    Sequence& insert(float at, Tween tween);
    Sequence& call(std::function<void()> action);
    Sequence& callAt(float at, std::function<void()> action);
    Sequence& wait(float seconds);
    float length() const;
};

namespace tween {

void kill(Object* target, bool complete = false);

// The general form: `get` reads the start value when the tween starts, `set` receives the values in between.
Tween to(Object* target, std::function<Vec4()> get, std::function<void(Vec4)> set, Vec4 end, float duration);
Tween value(Object* target, float from, float end, float duration, std::function<void(float)> set);
Tween timer(Object* target, float seconds, std::function<void()> done);

namespace detail {
inline Vec4 wide(float v) { return {v, 0, 0, 0}; }
inline Vec4 wide(Vec2 v) { return {v, 0, 0}; }
inline Vec4 wide(Vec3 v) { return {v, 0}; }
inline Vec4 wide(Vec4 v) { return v; }
inline void narrow(float& v, Vec4 w) { v = w.x; }
inline void narrow(Vec2& v, Vec4 w) { v = Vec2(w); }
inline void narrow(Vec3& v, Vec4 w) { v = Vec3(w); }
inline void narrow(Vec4& v, Vec4 w) { v = w; }
} // namespace detail

// Any number, vector or colour field of a component. Its fieldsSet() is told of every change.
template <typename T, typename C, typename V> Tween to(T* target, V C::*field, std::type_identity_t<V> end, float duration) {
    return to(
        target, [target, field] { return detail::wide(target->*field); },
        [target, field](Vec4 value) {
            detail::narrow(target->*field, value);
            target->fieldsSet();
        },
        detail::wide(end), duration);
}

Tween move(SceneObject* object, Vec3 end, float duration); // world
Tween moveLocal(SceneObject* object, Vec3 end, float duration);
Tween moveAxis(SceneObject* object, int axis, float end, float duration); // world; 0 x, 1 y, 2 z
Tween moveLocalAxis(SceneObject* object, int axis, float end, float duration);
Tween scale(SceneObject* object, Vec3 end, float duration);
Tween rotate(SceneObject* object, Vec3 degrees, float duration); // world, the shortest way
Tween rotateLocal(SceneObject* object, Vec3 degrees, float duration);
// Shakes the local position by up to `strength` on each axis and ends where it began.
Tween shake(SceneObject* object, float duration, Vec3 strength, int vibrato = 10);

// Spare: nothing in the game calls these.
bool isTweening(Object* target);

} // namespace tween
