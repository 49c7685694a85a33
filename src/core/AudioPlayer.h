#pragma once
// The scene's sounds and music, played by the names of their clips or by their place in the lists. One player per scene.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/sound/Audio.h"

class AudioPlayer : public Component {
public:
    struct AudioSet {
        std::shared_ptr<AudioClip> clip; // null: the entry only keeps its number
        float volume = 1, pitch = 1;
        bool loop = false;
        int mode = 1; // how it fades with distance; 1: evenly
        static void describe(Describe& d);
    };

    static constexpr std::size_t MaxLastSoundCount = 5;
    static inline Ref<AudioPlayer> instance;
    static inline std::vector<std::string> soundNames, musicNames; // by id; "" without a clip
    static inline Ref<SceneObject> ears;                           // the race's camera: sounds made on demand stand there
    static inline bool onlyForced = false;                         // named sounds are silent, unless forced
    static AudioPlayer* Instance();                    // without one, that of the main camera; null when the scene has none
    static void setInstance(AudioPlayer* audioPlayer); // only when none is registered
    // For the scene's player; nothing happens without one.
    static void play(std::string_view soundName);
    static void stop(std::string_view soundName);
    static void applySettings(); // the volumes and switches that the player of the game has chosen

    std::vector<AudioSet> sounds, musics;
    std::vector<Ref<AudioSource>> soundSrcs, musicSrcs; // by id
    int curMusicId = -1;
    bool soundOn = true, musicOn = true;
    std::vector<int> lastPlayedSounds; // ids, oldest first
    std::vector<std::string> createdSoundNames;
    std::vector<Ref<AudioSource>> createdSounds; // positional ones, as createdSoundNames

    // --- by id; ids and names that mean nothing are ignored
    void playSound(int soundId);
    void playMusic(int musicId); // with music off it is only remembered
    void pauseMusic(int musicId);
    void stopMusic(int musicId);
    void stopSound(int soundId);
    float getSoundSourceLength(int soundId) const; // seconds; -1 without a source
    bool isSoundPlaying(int soundId) const;
    void setSoundSourceVolume(int soundId, float volume);
    void setMusicSourceVolume(int musicId, float volume);
    void setSoundPitch(int soundId, float pitch);
    void destroySound(int soundId);

    // --- by name
    void playSound(const std::string& soundName, bool forcePlay = false); // forcePlay: also beside the lucky wheel
    void playMusic(const std::string& musicName) { playMusic(musicIdOf(musicName)); }
    void pauseMusic(const std::string& musicName) { pauseMusic(musicIdOf(musicName)); }
    void stopMusic(const std::string& musicName) { stopMusic(musicIdOf(musicName)); }
    void stopSound(const std::string& soundName) { stopSound(soundIdOf(soundName)); }
    float getSoundSourceLength(const std::string& soundName) const { return getSoundSourceLength(soundIdOf(soundName)); }
    bool isSoundPlaying(const std::string& soundName) const { return isSoundPlaying(soundIdOf(soundName)); }
    void setSoundSourceVolume(const std::string& soundName, float volume) { setSoundSourceVolume(soundIdOf(soundName), volume); }
    void setMusicSourceVolume(const std::string& musicName, float volume) { setMusicSourceVolume(musicIdOf(musicName), volume); }
    void setSoundPitch(const std::string& soundName, float pitch) { setSoundPitch(soundIdOf(soundName), pitch); }
    void destroySound(const std::string& soundName) { destroySound(soundIdOf(soundName)); }

    // --- the current music
    int getCurMusicId() const { return curMusicId; }
    float getCurMusicVolume() const; // -1 when there is none
    void pauseMusic() { pauseMusic(curMusicId); }

    // --- all of them
    void setSoundVolume(float volume); // 0..1
    void setMusicVolume(float volume);
    void setSoundPitch(float pitch);
    void updateSoundState(bool turnOn);
    void updateMusicState(bool turnOn);
    void stopLastSounds();
    void stopLastestSound();

    // --- sounds at a place in the scene; `volume` is a factor on the player's setting
    // Null when there is no clip. Without a parent it stands at the origin.
    AudioSource* createSoundSource(SceneObject* parent, float minDistance, float volume, std::shared_ptr<AudioClip> soundClip,
                                   bool loop, bool playNow);
    void playCreatedSound(const std::string& soundName, float volume,
                          bool createIfNoActive); // volume below 0: as set by the player
    void stopCreatedSound(const std::string& soundName, bool destroySound);
    void playSound(AudioSource* sound, float volume);
    void PlayExistSound(const std::string& soundName, bool createIfNoActive);
    void StopExistSound(const std::string& soundName, bool destroySound);

    static void describe(Describe& d);
    void created() override;

    // Spare: nothing in the game calls these.
    void destroyMusic(int musicId);
    void destroyMusic(const std::string& musicName) { destroyMusic(musicIdOf(musicName)); }
    void resumeMusic();
    void updateAudioState(bool turnOn);
    void setCreatedSoundVolume(const std::string& soundName, float volume);

private:
    static int soundIdOf(const std::string& name);
    static int musicIdOf(const std::string& name);
    int createdIndexOf(const std::string& name) const; // -1 when there is none
    AudioSource* sound(int id) const;
    AudioSource* music(int id) const;
    void build();
    std::vector<Ref<AudioSource>> buildSources(const char* container, const std::vector<AudioSet>& sets);
};

// Plays clips for ever, whatever the settings.
class Audio : public Component {
public:
    std::vector<std::shared_ptr<AudioClip>> clips;
    std::vector<Ref<AudioSource>> sources;
    static void describe(Describe& d);
    void started() override;
};
