#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"

// Plays the authored states of an object: each moves fields of the object and its descendants along curves and may call
// operations.
//
//   <Animator start="Idle">
//     <states>
//       <State name="Idle"/>
//       <State name="Show" length="0.3" next="Idle">
//         <tracks><Track object="Panel" field="CanvasGroup.alpha" keys="0 0; 0.3 1"/> <Track field="scale" keys="0 0.8; 0.3
//         1"/></tracks> <events><Event time="0.3" call="ShowAnimationEnd"/></events>
//       </State>
//     </states>
//     <transitions><Transition to="Show" when="State" is="1"/> <Transition from="Idle" to="Show" when="Open"/></transitions>
//   </Animator>
//
// Fields: pos.x/y/z, rot.x/y/z (degrees), scale, scale.x/y/z, active (above 0.5), or a number field "Component.field",
// with .x/.y/.z/.w (.r/.g/.b/.a) for a part of a vector or colour.
class Animator : public Component {
public:
    struct Track {
        std::string object; // path from the animator's object; "" itself
        std::string field;
        Curve keys; // seconds -> value
        static void describe(Describe& d);
    };
    struct Event {
        float time = 0;   // seconds; the clip's end at the latest
        std::string call; // operation on the animator's object
        std::string text; // its argument, if any
        static void describe(Describe& d);
    };
    struct State {
        std::string name;
        float length = 0; // seconds
        bool loop = false;
        std::string next; // entered at the end; "" rests at the last moment
        std::vector<Track> tracks;
        std::vector<Event> events;
        static void describe(Describe& d);
    };
    struct Transition {
        std::string from; // "" any state
        std::string to;
        std::string when; // parameter: an integer or flag equal to `is`, or a trigger that is set
        int is = 1;
        static void describe(Describe& d);
    };

    std::vector<State> states;
    std::vector<Transition> transitions;
    std::string start;            // first state, again at every activation; "" the first one
    std::optional<bool> unscaled; // left out: on interface objects, which go on while the game is paused
    float speed = 1;

    static void describe(Describe& d);

    // A parameter, state or target that does not exist is ignored.
    void setInteger(const std::string& name, int value) { parameters_[name] = value; }
    void setBool(const std::string& name, bool value) { parameters_[name] = value; }
    void setTrigger(const std::string& name) { triggers_[name] = true; }
    void play(std::string_view state, float normalizedTime = 0);
    std::string_view state() const; // "" without any
    float normalizedTime() const;   // 0..1 within one run, above 1 after the end of a resting state

    void onEnabled() override;
    void onDisabled() override;
    static void stepAll();

    // Spare: nothing in the game calls these.
    int integer(const std::string& name) const;
    void resetTrigger(const std::string& name) { triggers_.erase(name); }
    bool hasState(std::string_view state) const;

private:
    void step(float seconds);
    void takeTransitions();
    void show();
    void fire(float from, float to);

    const State* current_ = nullptr;
    bool isInterface_ = false;
    float time_ = 0;
    std::map<std::string, int> parameters_;
    std::map<std::string, bool> triggers_;
};
