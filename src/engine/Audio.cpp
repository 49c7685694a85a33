/*
 * Loads sound files and keeps the playing state of the sources. A clip keeps its file's bytes and
 * uses libsndfile only to measure length and channels. A source stores where it started and when,
 * and works out its position from the real time passed since, so nothing has to be advanced in
 * each frame. Enabled sources stand in one shared list.
 */
#include "engine/Audio.h"

#include <algorithm>
#include <cmath>

#include <sndfile.h>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"

REGISTER_COMPONENT(AudioSource);
REGISTER_COMPONENT(AudioListener);

namespace {

struct Reader { // of a file in memory
    std::span<const std::byte> bytes;
    sf_count_t at = 0;
};

// The callbacks through which libsndfile reads from memory; the user pointer is the Reader. There
// is none for writing, as files are opened for reading only.
SF_VIRTUAL_IO memoryFile() {
    SF_VIRTUAL_IO io{};
    io.get_filelen = [](void* user) { return static_cast<sf_count_t>(static_cast<Reader*>(user)->bytes.size()); };
    io.seek = [](sf_count_t offset, int whence, void* user) {
        auto* reader = static_cast<Reader*>(user);
        auto size = static_cast<sf_count_t>(reader->bytes.size());
        sf_count_t base = whence == SEEK_CUR ? reader->at : whence == SEEK_END ? size : 0;
        // Kept within the file: in one of 100 bytes, -10 from the end gives 90, and a step beyond
        // the end stops at 100.
        return reader->at = std::clamp<sf_count_t>(base + offset, 0, size);
    };
    io.read = [](void* to, sf_count_t count, void* user) {
        auto* reader = static_cast<Reader*>(user);
        // Near the end fewer bytes are given than asked for, and at the end 0.
        count = std::min(count, static_cast<sf_count_t>(reader->bytes.size()) - reader->at);
        std::copy_n(reader->bytes.data() + reader->at, count, static_cast<std::byte*>(to));
        reader->at += count;
        return count;
    };
    io.tell = [](void* user) { return static_cast<Reader*>(user)->at; };
    return io;
}

std::vector<AudioSource*>& sources() {
    static std::vector<AudioSource*> list;
    return list;
}

} // namespace

std::shared_ptr<AudioClip> AudioClip::load(const std::string& path) {
    // An .ogg is preferred to a .wav. Null means that neither exists; a file that cannot be
    // decoded still gives a clip, without a measured length.
    auto bytes = Resources::read(path + ".ogg");
    if (!bytes) bytes = Resources::read(path + ".wav");
    if (!bytes) return nullptr;
    auto clip = std::make_shared<AudioClip>();
    clip->name = path.substr(path.rfind('/') + 1);
    clip->file = *bytes;
    Reader reader{bytes->bytes};
    SF_VIRTUAL_IO io = memoryFile();
    SF_INFO info{};
    if (SNDFILE* file = sf_open_virtual(&io, SFM_READ, &info, &reader)) {
        clip->length = static_cast<float>(info.frames) / static_cast<float>(info.samplerate);
        clip->channels = info.channels;
        sf_close(file);
    } else
        Log::error(bytes->file + ": no sound that can be read");
    return clip;
}

const std::vector<AudioSource*>& AudioSource::all() { return sources(); }

void AudioSource::describe(Describe& d) {
    d.field("clip", &AudioSource::clip)
        .field("volume", &AudioSource::volume)
        .field("pitch", &AudioSource::pitch)
        .field("loop", &AudioSource::loop)
        .field("positional", &AudioSource::positional)
        .field("minDistance", &AudioSource::minDistance)
        .field("maxDistance", &AudioSource::maxDistance)
        .field("playOnCreation", &AudioSource::playOnCreation);
}

void AudioSource::created() {
    if (playOnCreation) play();
}
void AudioSource::onEnabled() { sources().push_back(this); }
void AudioSource::onDisabled() {
    std::erase(sources(), this);
    stop();
}

void AudioSource::play() {
    // Only a paused source goes on where it was; one that is playing starts again from 0.
    if (state_ != State::Paused) from_ = 0;
    state_ = State::Playing;
    since_ = Clock::realTime();
    ++starts_;
}

void AudioSource::pause() {
    if (!isPlaying()) return;
    // Read before the state changes, since position() counts the passed time only while playing.
    from_ = position();
    state_ = State::Paused;
}

void AudioSource::stop() {
    state_ = State::Stopped;
    from_ = 0;
}

bool AudioSource::isPlaying() const {
    if (state_ != State::Playing || !clip) return false;
    // The end is worked out, not stored: state_ stays Playing after it. A clip of 3 seconds at
    // pitch 2 is over after 1.5 seconds.
    return loop || from_ + static_cast<float>(Clock::realTime() - since_) * pitch < clip->length;
}

float AudioSource::position() const {
    if (state_ != State::Playing || !clip || clip->length <= 0) return from_;
    float at = from_ + static_cast<float>(Clock::realTime() - since_) * pitch;
    // After 7 seconds a looping clip of 3 seconds is at 1, and one that does not loop rests at 3.
    return loop ? std::fmod(at, clip->length) : std::min(at, clip->length);
}
