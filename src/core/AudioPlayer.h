#pragma once

#include <memory>
#include <string>

#include "engine/Component.h"

class AudioClip;
class AudioSource;

// The scene's sounds and music, played by name. NOT BUILT YET: the bodies come with the sound device.
class AudioPlayer : public Component {
public:
    static inline Ref<AudioPlayer> instance;
    static AudioPlayer* Instance() { return instance; } // null when the scene has none

    void playSound(const std::string& /*soundName*/, bool /*forcePlay*/ = false) {}
    void stopSound(const std::string& /*soundName*/) {}
    // A positional sound on an object.
    AudioSource* createSoundSource(SceneObject* /*parent*/, float /*minDistance*/, float /*volume*/,
                                   const std::shared_ptr<AudioClip>& /*soundClip*/, bool /*loop*/, bool /*playNow*/) {
        return nullptr;
    }
    void playMusic(const std::string& /*musicName*/) {}
    void updateMusicState(bool /*turnOn*/) {}
    void updateSoundState(bool /*turnOn*/) {}
    void setMusicVolume(float /*volume*/) {}
    void setSoundVolume(float /*volume*/) {}
};
