#pragma once
// Sound clips and the sources that play them. The sources themselves know what plays and how far it has come, by real time:
// without a sound device everything runs the same, only silently. A device asks heardSounds() once a frame.

#include <memory>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/io/Resources.h"

class AudioClip {
public:
    static std::shared_ptr<AudioClip> load(const std::string& path); // .ogg or .wav; null when missing
    std::string name;                                                // of the file, without folder
    float length = -1;                                               // seconds; -1 when unknown
    int channels = 1;                                                // positional sounds must have one
    ResourceBytes file;                                              // a SoundReader decodes it
};

class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> clip;
    float volume = 1; // 0..1
    float pitch = 1;
    bool loop = false;
    bool positional = false;     // else the same everywhere
    float minDistance = 1;       // metres up to which it is at full volume
    float maxDistance = 150;     // metres from which it is silent; in between it falls evenly
    bool playOnCreation = false; // each time it comes up

    void play(float from = 0); // after pause() it goes on, else from that second; nothing while inactive
    void pause();
    void stop();
    bool isPlaying() const;                     // paused counts as not playing
    float position() const;                     // seconds into the clip
    unsigned starts() const { return starts_; } // another number after each play()

    static const std::vector<AudioSource*>& all(); // active ones
    static void describe(Describe& d);
    void onEnabled() override;
    void onDisabled() override; // stops it

private:
    friend struct AudioStep;
    void moveOn(); // `from_` to now, at the pitch of this frame
    enum class State { Stopped, Playing, Paused } state_ = State::Stopped;
    float from_ = 0;   // seconds into the clip, at `since_`
    double since_ = 0; // real time
    unsigned starts_ = 0;
};

// Hears the positional sources; the first active one counts, without any the main camera.
class AudioListener : public Component {
public:
    static inline float volume = 1;   // of everything, 0..1
    static const SceneObject* ears(); // null when nothing hears
    void onEnabled() override;
    void onDisabled() override;
};

// A playing source as the listener hears it now.
struct HeardSound {
    const AudioSource* source;
    float volume; // all factors together
    Vec3 place;   // from the listener: x right, y up, z forward, metres; zero when not positional
};
std::vector<HeardSound> heardSounds();
