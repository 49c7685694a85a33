#pragma once
// Plays a film: clips and calls along one time line, in scaled time.
//
//   <PlayableDirector duration="6">
//     <clips><entry asset="CG1PlayableAsset" from="0" to="6"/></clips>
//     <events><entry time="1.2" target="Sounds" call="OnPlaySound" text="Skid"/></events>
//   </PlayableDirector>
//
// What a clip does is a PlayableBehaviour, made anew for each showing; see registerClip. Other components read `time`.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"

class PlayableDirector;

// Every callback may start and stop directors, also its own.
class PlayableBehaviour {
public:
    virtual ~PlayableBehaviour() = default;
    virtual void OnPlayableCreate() {}
    virtual void OnGraphStart() {}
    virtual void OnBehaviourPlay() {}
    virtual void OnBehaviourPause() {} // the clip's end, or the director stopped in it
    virtual void OnGraphStop() {}
    virtual void OnPlayableDestroy() {}
    PlayableDirector* director = nullptr; // that plays it
};

class PlayableDirector : public Component {
public:
    struct Clip {
        std::string asset;
        float from = 0, to = 0; // seconds
        static void describe(Describe& d);
    };
    struct Event {
        float time = 0;
        Ref<SceneObject> target;
        std::string call, text;
        static void describe(Describe& d);
    };
    static void describe(Describe& d);
    float duration = 0, initialTime = 0; // seconds
    std::vector<Clip> clips;
    std::vector<Event> events;

    void Play(); // from `initialTime`; starts over while it runs
    void Stop(); // nothing when it does not run
    bool isPlaying() const { return playing_; }
    bool isEnding() const { return ending_; } // its scene is left
    float time() const { return time_; }

    using Maker = std::function<std::shared_ptr<PlayableBehaviour>(SceneObject& owner)>; // the director's object
    static bool registerClip(const std::string& asset, Maker maker);

    void frame() override;
    void destroyed() override;

private:
    struct Running {
        std::shared_ptr<PlayableBehaviour> behaviour;
        float from, to;
        bool active = false, over = false;
    };
    void advance(float from);
    std::vector<Running> running_;
    bool playing_ = false, ending_ = false;
    float time_ = 0;
    int showing_ = 0; // counts up with each Play and Stop
};
