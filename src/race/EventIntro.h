#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Maths.h"

class Camera;
class FilmStage;
class XCarController;

// What an event shows before its countdown: the opponent's car on the road, the player's own, and how that one rolls to its place
// while a recorded opponent turns see-through. The player may skip to the last part.
class EventIntro : public Component {
public:
    static inline Ref<EventIntro> instance; // until the countdown
    static void place();                    // into the loaded race
    static bool skipped();                  // skips if something can be skipped now

    static void describe(Describe& d);
    Ref<SceneObject> stage, rival, own; // what all films share, and the two
    Ref<Camera> camera;

    void created() override;
    void started() override;
    void lateFrame() override;
    void destroyed() override;

    void start();
    void skip();

private:
    Task films();
    Task play(SceneObject* film, std::string name, std::string country);
    Task rollIn();
    void endFilms();
    void roll(float share); // 0..1 of the way to the start
    static void flash();

    TaskHandle films_;
    bool canSkip_ = false, rolling_ = false;
    float rollTime_ = 0;                 // s
    Vec3 home_{0}, behind_{0}, last_{0}; // where the car starts, 10 m before that, and where it is
    Quat turn_{1, 0, 0, 0};
    float pitch_ = 1; // of the engine's sound
};
