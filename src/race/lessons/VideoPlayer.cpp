/*
 * Keeps a looping clock and shows it as a pose of an animation. VideoPlayer moves its time on
 * while it plays, and a VideoImage reads that as a fraction and sets its Animator to the same
 * point of the clip.
 */
#include "race/lessons/VideoPlayer.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/SceneObject.h"
#include "engine/motion/Animator.h"

REGISTER_COMPONENT(VideoPlayer);
REGISTER_COMPONENT(VideoImage);

void VideoPlayer::describe(Describe& d) { d.field("autoStart", &VideoPlayer::autoStart).field("length", &VideoPlayer::length); }

void VideoPlayer::onEnabled() {
    if (autoStart) play();
}

void VideoPlayer::frame() {
    // The rest of the division carries over into the next round: with length 3, 2.9 s plus 0.2 s
    // gives 0.1 s.
    if (isPlaying && length > 0) time_ = std::fmod(time_ + Clock::unscaledDelta(), length);
}

void VideoImage::describe(Describe& d) { d.field("source", &VideoImage::source); }

void VideoImage::frame() {
    auto* film = object()->get<Animator>();
    if (!film || !source) return;
    // At speed 0 the Animator doesn't move on by itself, so the pose depends on the source alone.
    film->speed = 0;
    film->play("Clip", source->progress());
}
