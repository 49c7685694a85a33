#pragma once

#include <string>

#include "engine/Component.h"

// The scene's sounds and music, played by name. NOT BUILT YET: the bodies come with the sound device.
class AudioPlayer : public Component {
public:
    static inline Ref<AudioPlayer> instance;
    static AudioPlayer* Instance() { return instance; } // null when the scene has none

    void playSound(const std::string& /*soundName*/, bool /*forcePlay*/ = false) {}
    void stopSound(const std::string& /*soundName*/) {}
    void playMusic(const std::string& /*musicName*/) {}
    void updateMusicState(bool /*turnOn*/) {}
    void updateSoundState(bool /*turnOn*/) {}
    void setMusicVolume(float /*volume*/) {}
    void setSoundVolume(float /*volume*/) {}
};
