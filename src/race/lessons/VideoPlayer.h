#pragma once

#include "engine/Component.h"

class Animator;

// A clip of the first race's lessons: it only keeps the time, and a VideoImage draws what shows at that moment.
class VideoPlayer : public Component {
public:
    static void describe(Describe& d);
    bool autoStart = true; // plays as soon as it is switched on
    bool isPlaying = false;
    float length = 3; // seconds; then it starts again

    void play() { isPlaying = true; }
    void rewind() { time_ = 0; }
    void close() { isPlaying = false, time_ = 0; }
    float progress() const { return time_ / length; } // 0..1

    void onEnabled() override;
    void frame() override; // in real time

private:
    float time_ = 0;
};

// Shows a clip: its Animator's state "Clip" is the film.
class VideoImage : public Component {
public:
    static void describe(Describe& d);
    Ref<VideoPlayer> source;
    void frame() override;
};
