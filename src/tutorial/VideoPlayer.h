#pragma once

#include "engine/Component.h"

// A clip of the tutorial, shown as a still picture. NOT BUILT YET: the picture moves.
class VideoPlayer : public Component {
public:
    static void describe(Describe& d);
    bool autoStart = true; // plays as soon as it is switched on
    bool isPlaying = false;

    void onEnabled() override;
    void play() { isPlaying = true; }
    void close() { isPlaying = false; }
};
