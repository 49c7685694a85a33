#pragma once
// Sound clips and the sources that play them. Without a sound device everything runs the same, only silently.

#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Resources.h"

class AudioClip {
public:
    static std::shared_ptr<AudioClip> load(const std::string& path); // .ogg or .wav; null when missing
    std::string name;                                                // of the file, without folder
    float length = -1;                                               // seconds
    int channels = 1;                                                // positional sounds must have one
    ResourceBytes file;
};

class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> clip;
    float volume = 1; // 0..1
    float pitch = 1;
    bool loop = false;
    bool positional = false; // else the same everywhere
    float minDistance = 1;   // metres up to which it is at full volume
    float maxDistance = 500; // metres from which it is silent
    bool playOnCreation = false;

    void play(); // after pause() it goes on, else from the start
    void pause();
    void stop();
    bool isPlaying() const;                     // paused counts as not playing
    float position() const;                     // seconds into the clip
    unsigned starts() const { return starts_; } // grows with each play(): the device starts anew

    static const std::vector<AudioSource*>& all(); // active ones
    static void describe(Describe& d);
    void created() override;
    void onEnabled() override;
    void onDisabled() override; // stops it

private:
    enum class State { Stopped, Playing, Paused } state_ = State::Stopped;
    float from_ = 0;   // seconds into the clip, at `since_`
    double since_ = 0; // real time
    unsigned starts_ = 0;
};

// Hears the positional sources; the first active one counts.
class AudioListener : public Component {
public:
    static inline float volume = 1; // of everything, 0..1
};
