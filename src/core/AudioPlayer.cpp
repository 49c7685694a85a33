/*
 * Plays the game's music and sounds through one shared AudioPlayer. created builds a source for
 * each configured clip and applies the stored settings; from then on a sound or a piece of music
 * is known by its index in the configured list, and a name is turned into that index first. The
 * latest sounds are remembered, so that switching the sound off can stop them. Sounds placed in
 * the scene are kept apart, in createdSounds and createdSoundNames, which must stay in step. Audio
 * loops clips of its own beside all this.
 */
#include "core/AudioPlayer.h"

#include <algorithm>

#include "core/store/StorePlayer.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"

REGISTER_COMPONENT(AudioPlayer);
REGISTER_COMPONENT(Audio);

namespace {

int indexOf(const std::vector<std::string>& names, const std::string& name) {
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

AudioSource* at(const std::vector<Ref<AudioSource>>& sources, int id) {
    // Takes the -1 of indexOf as well as an index past the end and gives null, so a caller's
    // single null check covers unknown names, bad ids and emptied slots.
    return id < 0 || id >= static_cast<int>(sources.size()) ? nullptr : sources[static_cast<std::size_t>(id)].get();
}

void restart(AudioSource& source) {
    // Stopped first, so that a sound under way begins again.
    source.stop();
    source.play();
}

} // namespace

AudioPlayer* AudioPlayer::Instance() {
    // When none has announced itself, the main camera's object is searched. The result can still
    // be null, which the static methods below accept by doing nothing.
    if (!instance)
        if (Camera* camera = Camera::main()) instance = camera->object()->get<AudioPlayer>();
    return instance;
}

void AudioPlayer::setInstance(AudioPlayer* audioPlayer) {
    // Does not replace a player that is set; created does.
    if (!instance) instance = audioPlayer;
}

void AudioPlayer::play(std::string_view soundName) {
    if (AudioPlayer* player = Instance()) player->playSound(std::string(soundName));
}

void AudioPlayer::stop(std::string_view soundName) {
    if (AudioPlayer* player = Instance()) player->stopSound(std::string(soundName));
}

void AudioPlayer::applySettings() {
    AudioPlayer* player = Instance();
    if (!player) return;
    player->updateMusicState(StorePlayer::musicOn);
    player->updateSoundState(StorePlayer::soundOn);
    player->setMusicVolume(StorePlayer::musicVolume);
    player->setSoundVolume(StorePlayer::soundVolume);
}

void AudioPlayer::AudioSet::describe(Describe& d) {
    d.field("clip", &AudioSet::clip).field("volume", &AudioSet::volume).field("pitch", &AudioSet::pitch);
    d.field("loop", &AudioSet::loop).field("mode", &AudioSet::mode);
}

void AudioPlayer::describe(Describe& d) { d.field("sounds", &AudioPlayer::sounds).field("musics", &AudioPlayer::musics); }

void AudioPlayer::created() {
    // The order matters: applySettings finds the player through Instance, and its volumes go to
    // the sources that build makes.
    instance = this;
    build();
    applySettings();
}

void AudioPlayer::build() {
    // Counts down, because removing a child moves those after it. Without this clearing, a second
    // build would leave two sets of sources.
    for (int i = object()->childCount() - 1; i >= 0; --i) {
        SceneObject* child = object()->child(i);
        if (child->name.starts_with("Sound") || child->name.starts_with("Music")) destroyNow(child);
    }
    soundSrcs = buildSources("Sound", sounds);
    musicSrcs = buildSources("Music", musics);
    const auto names = [](const std::vector<AudioSet>& sets) {
        std::vector<std::string> result;
        // A set without a clip gets an empty name, so that the names keep the same indexes as the
        // sets.
        for (const AudioSet& set : sets) result.push_back(set.clip ? set.clip->name : "");
        return result;
    };
    soundNames = names(sounds);
    musicNames = names(musics);
}

std::vector<Ref<AudioSource>> AudioPlayer::buildSources(const char* container, const std::vector<AudioSet>& sets) {
    SceneObject* parent = SceneObject::create(container, object());
    // Sized up front: a set without a clip leaves a null in its slot, and the index of a source
    // stays that of its set.
    std::vector<Ref<AudioSource>> sources(sets.size());
    for (std::size_t i = 0; i < sets.size(); ++i) {
        const AudioSet& set = sets[i];
        if (!set.clip) continue;
        auto* source = SceneObject::create(set.clip->name, parent)->add<AudioSource>();
        source->clip = set.clip;
        source->volume = set.volume;
        source->pitch = set.pitch;
        source->loop = set.loop;
        sources[i] = source;
    }
    return sources;
}

int AudioPlayer::soundIdOf(const std::string& name) { return indexOf(soundNames, name); }
int AudioPlayer::musicIdOf(const std::string& name) { return indexOf(musicNames, name); }
int AudioPlayer::createdIndexOf(const std::string& name) const { return indexOf(createdSoundNames, name); }
AudioSource* AudioPlayer::sound(int id) const { return at(soundSrcs, id); }
AudioSource* AudioPlayer::music(int id) const { return at(musicSrcs, id); }

// --- by id

void AudioPlayer::playSound(int soundId) {
    AudioSource* source = sound(soundId);
    if (!soundOn || !source) return;
    // The oldest entry makes room. It is just forgotten here and not stopped.
    if (lastPlayedSounds.size() >= MaxLastSoundCount) lastPlayedSounds.erase(lastPlayedSounds.begin());
    lastPlayedSounds.push_back(soundId);
    // A loop that is already playing goes on without a break; other sounds start over.
    if (!source->loop || !source->isPlaying()) restart(*source);
}

void AudioPlayer::playMusic(int musicId) {
    if (!musicOn) {
        // Remembered while the music is off, so that updateMusicState can start it when it is
        // switched on.
        if (musicId >= 0) curMusicId = musicId;
        return;
    }
    if (musicId < 0 || musicId >= static_cast<int>(musicSrcs.size())) return;
    if (AudioSource* current = music(curMusicId)) {
        if (musicId == curMusicId) {
            // Asking for the current music again does not start it over.
            if (!current->isPlaying()) current->play();
            return;
        }
        current->stop();
    }
    if (AudioSource* next = music(musicId)) next->play();
    curMusicId = musicId;
}

void AudioPlayer::pauseMusic(int musicId) {
    if (AudioSource* source = music(musicId)) source->pause();
}
void AudioPlayer::stopMusic(int musicId) {
    if (AudioSource* source = music(musicId)) source->stop();
}
void AudioPlayer::stopSound(int soundId) {
    if (AudioSource* source = sound(soundId)) source->stop();
}
float AudioPlayer::getSoundSourceLength(int soundId) const {
    const AudioSource* source = sound(soundId);
    // -1 stands for no source or no clip.
    return source && source->clip ? source->clip->length : -1;
}
bool AudioPlayer::isSoundPlaying(int soundId) const {
    const AudioSource* source = sound(soundId);
    return source && source->isPlaying();
}
void AudioPlayer::setSoundSourceVolume(int soundId, float volume) {
    if (AudioSource* source = sound(soundId)) source->volume = volume;
}
void AudioPlayer::setMusicSourceVolume(int musicId, float volume) {
    if (AudioSource* source = music(musicId)) source->volume = volume;
}
void AudioPlayer::setSoundPitch(int soundId, float pitch) {
    if (AudioSource* source = sound(soundId)) source->pitch = pitch;
}

void AudioPlayer::destroySound(int soundId) {
    AudioSource* source = sound(soundId);
    if (!source) return;
    source->stop();
    // The slot is emptied and not erased, since erasing would shift the ids of the sounds behind
    // it. soundNames keeps the name, which then leads to an empty slot, and playing it does
    // nothing.
    soundSrcs[static_cast<std::size_t>(soundId)] = nullptr;
    sounds[static_cast<std::size_t>(soundId)].clip = nullptr;
    destroy(source->object());
}

// --- by name

void AudioPlayer::playSound(const std::string& soundName, bool forcePlay) {
    // While onlyForced is set, sounds asked for by name need forcePlay. An unknown name gives -1,
    // which the call by id ignores.
    if (soundOn && (forcePlay || !onlyForced)) playSound(soundIdOf(soundName));
}

// --- the current music

float AudioPlayer::getCurMusicVolume() const {
    const AudioSource* source = music(curMusicId);
    // -1 when there is no current music.
    return source ? source->volume : -1;
}

// --- all of them

void AudioPlayer::setSoundVolume(float volume) {
    // Starts from the configured volume and not from the source's present one, so repeated calls
    // do not add up: 0.5 at a setting of 0.8 is 0.4 each time.
    for (std::size_t i = 0; i < soundSrcs.size(); ++i)
        if (soundSrcs[i]) soundSrcs[i]->volume = sounds[i].volume * volume;
    // Created sounds have no configured set here and take the value as it is.
    for (const Ref<AudioSource>& source : createdSounds)
        if (source) source->volume = volume;
}

void AudioPlayer::setMusicVolume(float volume) {
    for (std::size_t i = 0; i < musicSrcs.size(); ++i)
        if (musicSrcs[i]) musicSrcs[i]->volume = musics[i].volume * volume;
}

void AudioPlayer::setSoundPitch(float pitch) {
    // As with the volume, the configured pitch is the base, so a pitch of 1 brings back the
    // original.
    for (std::size_t i = 0; i < soundSrcs.size(); ++i)
        if (soundSrcs[i]) soundSrcs[i]->pitch = sounds[i].pitch * pitch;
    for (const Ref<AudioSource>& source : createdSounds)
        if (source) source->pitch = pitch;
}

void AudioPlayer::updateSoundState(bool turnOn) {
    soundOn = turnOn;
    // Reaches the sounds that are still in the list of the latest ones.
    if (!turnOn) stopLastSounds();
}

void AudioPlayer::updateMusicState(bool turnOn) {
    musicOn = turnOn;
    // Works in both directions through curMusicId, which playMusic keeps up to date even while the
    // music is off.
    if (turnOn)
        playMusic(curMusicId);
    else
        pauseMusic(curMusicId);
}

void AudioPlayer::stopLastSounds() {
    while (!lastPlayedSounds.empty()) stopLastestSound();
}

void AudioPlayer::stopLastestSound() {
    if (lastPlayedSounds.empty()) return;
    // An id whose source is gone is passed over but still removed, so the loop in stopLastSounds
    // comes to an end.
    stopSound(lastPlayedSounds.back());
    lastPlayedSounds.pop_back();
}

// --- sounds at a place in the scene

AudioSource* AudioPlayer::createSoundSource(SceneObject* parent, float minDistance, float volume,
                                            std::shared_ptr<AudioClip> soundClip, bool loop, bool playNow) {
    if (!soundClip) return nullptr;
    auto* source = SceneObject::create(soundClip->name, parent)->add<AudioSource>();
    // The clip is moved away here, so its name is read from the source further down.
    source->clip = std::move(soundClip);
    source->minDistance = minDistance;
    source->volume = StorePlayer::soundVolume * volume;
    source->loop = loop;
    source->positional = true;
    source->playOnCreation = playNow;
    if (playNow && StorePlayer::soundOn) source->play();
    // Both lists grow together: an index found by name in one is used in the other.
    createdSounds.push_back(source);
    createdSoundNames.push_back(source->clip->name);
    return source;
}

void AudioPlayer::playCreatedSound(const std::string& soundName, float volume, bool createIfNoActive) {
    // Of several sounds with the same name, the oldest is taken.
    AudioSource* source = at(createdSounds, createdIndexOf(soundName));
    if (!source) return;
    if (!source->object()->isActive() && createIfNoActive) {
        // Without a camera it sounds where the player itself is.
        SceneObject* parent = ears ? ears.get() : object();
        // Not started here, since restart below does that once the volume is set; the 1 is
        // replaced there as well.
        source = createSoundSource(parent, source->minDistance, 1, source->clip, source->loop, false);
        if (!source) return;
    }
    // A negative volume stands for the player's setting, and 0 is silence.
    source->volume = volume < 0 ? StorePlayer::soundVolume : volume;
    restart(*source);
}

void AudioPlayer::stopCreatedSound(const std::string& soundName, bool destroySound) {
    if (!destroySound) {
        if (AudioSource* source = at(createdSounds, createdIndexOf(soundName))) source->stop();
        return;
    }
    // Searched from the back, so the newest sound of this name is the one destroyed.
    const auto last = std::find(createdSoundNames.rbegin(), createdSoundNames.rend(), soundName);
    if (last == createdSoundNames.rend()) return;
    // Turns the reverse position into an index: for a, b, a and the name a, it is 3 - 0 - 1 = 2.
    const auto index = createdSoundNames.rend() - last - 1;
    // The source may be gone already, and its entries are removed all the same.
    if (AudioSource* source = createdSounds[static_cast<std::size_t>(index)]) {
        source->stop();
        destroy(source->object());
    }
    // Both must lose the same index, or later names would lead to the wrong sources.
    createdSoundNames.erase(createdSoundNames.begin() + index);
    createdSounds.erase(createdSounds.begin() + index);
}

void AudioPlayer::playSound(AudioSource* sound, float volume) {
    if (!soundOn || !sound) return;
    // Here 0 also means the player's setting, unlike in playCreatedSound. Otherwise the value is a
    // share of it: 0.5 at a setting of 0.8 plays at 0.4.
    sound->volume = volume <= 0 ? StorePlayer::soundVolume : StorePlayer::soundVolume * volume;
    restart(*sound);
}

void AudioPlayer::PlayExistSound(const std::string& soundName, bool createIfNoActive) {
    if (soundName.empty()) return;
    // Configured sounds come first, so a created sound of the same name is not reached from here.
    if (const int id = soundIdOf(soundName); id >= 0)
        playSound(id);
    else
        playCreatedSound(soundName, -1, createIfNoActive);
}

void AudioPlayer::StopExistSound(const std::string& soundName, bool destroySound) {
    if (soundName.empty()) return;
    // destroySound counts for created sounds; a configured one is stopped and kept.
    if (const int id = soundIdOf(soundName); id >= 0)
        stopSound(id);
    else
        stopCreatedSound(soundName, destroySound);
}

void Audio::describe(Describe& d) { d.field("clips", &Audio::clips); }

// Makes a looping source for each clip and starts it at once. These sources are in none of
// AudioPlayer's lists, so its switches and volumes do not reach them.
void Audio::started() {
    for (const std::shared_ptr<AudioClip>& clip : clips) {
        auto* source = SceneObject::create("Audio", object())->add<AudioSource>();
        source->clip = clip;
        source->loop = true;
        source->play();
        sources.push_back(source);
    }
}

// Spare: nothing in the game calls these.

void AudioPlayer::destroyMusic(int musicId) {
    AudioSource* source = music(musicId);
    if (!source) return;
    // With no current music, a later resumeMusic does not turn to the emptied slot.
    if (source->isPlaying()) {
        source->stop();
        curMusicId = -1;
    }
    // Emptied and not erased, so that the other ids stay valid.
    musicSrcs[static_cast<std::size_t>(musicId)] = nullptr;
    musics[static_cast<std::size_t>(musicId)].clip = nullptr;
    destroy(source->object());
}

void AudioPlayer::resumeMusic() {
    if (curMusicId >= 0) playMusic(curMusicId);
}

void AudioPlayer::updateAudioState(bool turnOn) {
    updateSoundState(turnOn);
    updateMusicState(turnOn);
}

void AudioPlayer::setCreatedSoundVolume(const std::string& soundName, float volume) {
    // Holds until the next setSoundVolume, which gives created sounds the plain value again.
    if (AudioSource* source = at(createdSounds, createdIndexOf(soundName))) source->volume = StorePlayer::soundVolume * volume;
}
