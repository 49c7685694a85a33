#pragma once
// Components that no scene has.

#include <string>

#include "engine/Component.h"
#include "engine/Task.h"

// Destroys its object some time after its first frame.
class DestorySelf : public Component {
public:
    static void describe(Describe& d);
    float destorySelfTime = 1; // scaled seconds
    void started() override { run(waitAndDestroy()); }

private:
    Task waitAndDestroy(); // never comes to its end on an object that is switched off meanwhile
};

// Keeps its object across scene changes.
class DontDestroyed : public Component {
public:
    void created() override;
};

// Counts what an animation's clip reports at its events.
class AnimatorUmengEvent : public Component {
public:
    static void describe(Describe& d);
    void TrackEvent(std::string eventId);
};
