/*
 * Sets isPlaying when the component is enabled, unless autoStart is off.
 */
#include "tutorial/VideoPlayer.h"

#include "engine/Describe.h"

REGISTER_COMPONENT(VideoPlayer);

void VideoPlayer::describe(Describe& d) { d.field("autoStart", &VideoPlayer::autoStart); }

void VideoPlayer::onEnabled() {
    if (autoStart) play();
}
