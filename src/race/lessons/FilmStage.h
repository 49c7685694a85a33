#pragma once

#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

class Camera;
class PlayableDirector;
class Text;
class XCarController;

// What a film shows: cars on the road, and a camera between them. Beside the PlayableDirector that keeps the
// time. Places are in metres: x to the right of the road's middle, y above it, z along it.
class FilmStage : public Component {
public:
    struct Actor {
        std::string name;
        int car = -1;      // number in the catalogue; -1: the player's own, as he knows it; -2: the event's opponent's
        Curve along, side; // seconds -> metres after the finish line, and beside the middle
        Curve yaw;         // degrees against the road's direction
        Curve smoke;       // above 0.5 the tyres smoke and leave marks
        static void describe(Describe& d);
    };
    struct Shot {
        float from = 0;        // seconds; until the next one
        std::string with;      // actor that the camera goes along with; "" it stands by the road
        Vec3 eye{0}, eyeTo{0}; // from that actor's place, or z after the finish line; glides from one to the other
        std::string at;        // actor that it looks at; "" that of `with`
        Vec3 look{0, 0.6f, 0}, lookTo{0, 0.6f, 0};       // from that actor's place
        float fov = 40, fovTo = 40, roll = 0, shake = 0; // degrees; metres
        std::string term;                                // what is said
        static void describe(Describe& d);
    };
    static void describe(Describe& d);
    std::vector<Actor> actors;
    std::vector<Shot> shots;
    float start = 0; // metres, added to all places along the road
    Ref<Camera> camera;
    Ref<Text> caption;

    void created() override; // the cars stand ready before the film begins
    void lateFrame() override;

private:
    struct Played {
        Ref<XCarController> car;
        float along = 0, side = 0, speed = 0;
    };
    void play(std::size_t actor, float time);
    void film(const Shot& shot, float until, float time);
    Vec3 placeOf(std::size_t actor, Vec3 offset) const;
    std::size_t find(const std::string& name) const;
    std::vector<Played> played_;
};
