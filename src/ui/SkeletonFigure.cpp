/*
 * Plays one named Animator state at a time by placing it itself. setAnimation() picks the state
 * and restarts the clock, even for the name already playing; frame() advances the clock, sets the
 * matching position and reports the end of a run.
 */
#include "ui/SkeletonFigure.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/SceneObject.h"
#include "engine/motion/Animator.h"

REGISTER_COMPONENT(SkeletonFigure);

void SkeletonFigure::created() {
    animator_ = object()->get<Animator>();
    if (animator_) animator_->speed = 0; // this component moves it
}

void SkeletonFigure::setAnimation(int track, const std::string& animName, bool loop) {
    if (!animator_) animator_ = object()->get<Animator>();
    if (track != 0 || !animator_) return;
    const auto state = std::ranges::find(animator_->states, animName, &Animator::State::name);
    if (state == animator_->states.end()) return;
    name_ = animName;
    length_ = state->length;
    loop_ = loop;
    time_ = 0;
    animator_->play(name_);
}

void SkeletonFigure::frame() {
    if (freeze || name_.empty() || length_ <= 0 || !animator_ || (!loop_ && time_ >= length_)) return;
    time_ += Clock::unscaledDelta();
    const bool over = time_ >= length_;
    // With a length of 2, a time of 4.5 goes on at 0.5. A run without loop stays at its length,
    // which the check above takes as finished, so onComplete comes once.
    if (over) time_ = loop_ ? std::fmod(time_, length_) : length_;
    animator_->play(name_, std::min(time_ / length_, 0.9999f));
    if (!over || !onComplete) return;
    const auto completed = onComplete; // it may set another
    completed();
}
