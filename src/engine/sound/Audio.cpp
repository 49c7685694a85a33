/*
 * Keeps the playing state of sounds by the real clock and works out how loud and where each is
 * heard; no device is needed for it. Enabled sources and listeners enter themselves in two lists.
 * A source stores a position and the time at which it was true, and derives the present one from
 * both. Once per pass the playing sources are moved on, and heardSounds() turns them into volumes
 * and places relative to the ears.
 */
#include "engine/sound/Audio.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/graphics/Graphics.h"
#include "engine/sound/SoundReader.h"

REGISTER_COMPONENT(AudioSource);
REGISTER_COMPONENT(AudioListener);

namespace {

std::vector<AudioSource*>& sources() {
    static std::vector<AudioSource*> list;
    return list;
}

std::vector<AudioListener*>& listeners() {
    static std::vector<AudioListener*> list;
    return list;
}

} // namespace

// Moving on in each pass settles the time gone by at the pitch it was played with, so a new pitch
// does not change what has already been heard. After 1 s at pitch 1 and 1 s at pitch 2 the
// position is 3, not 4.
struct AudioStep {
    static void run() {
        for (AudioSource* source : sources())
            if (source->isPlaying()) source->moveOn();
    }
};

static const bool stepped [[maybe_unused]] = (Engine::addToPass(Engine::Pass::Listener, AudioStep::run), true);

std::shared_ptr<AudioClip> AudioClip::load(const std::string& path) {
    auto bytes = Resources::read(path + ".ogg");
    if (!bytes) bytes = Resources::read(path + ".wav");
    if (!bytes) return nullptr;
    const SoundFacts facts = SoundReader::factsOf(*bytes);
    auto clip = std::make_shared<AudioClip>();
    // Without a slash rfind gives npos, and adding 1 wraps to 0: the whole path is the name.
    clip->name = path.substr(path.rfind('/') + 1);
    clip->file = *bytes;
    clip->channels = facts.channels;
    if (facts.frames > 0) clip->length = static_cast<float>(facts.frames) / static_cast<float>(facts.rate);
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

void AudioSource::onEnabled() {
    sources().push_back(this);
    if (playOnCreation) play();
}
void AudioSource::onDisabled() {
    std::erase(sources(), this);
    stop();
}

// After a pause `from` is ignored and the stored position goes on. A source that is already
// playing starts again at `from`.
void AudioSource::play(float from) {
    if (!isActive()) return;
    if (state_ != State::Paused) from_ = from;
    state_ = State::Playing;
    since_ = Clock::realTime();
    static unsigned last = 0; // never the same for two sources: memory is used again
    starts_ = ++last;
}

void AudioSource::pause() {
    if (!isPlaying()) return;
    // Has to come before the state changes, since position() counts the time gone by only while
    // Playing.
    moveOn();
    state_ = State::Paused;
}

void AudioSource::stop() {
    state_ = State::Stopped;
    from_ = 0;
}

void AudioSource::moveOn() {
    from_ = position();
    since_ = Clock::realTime();
}

bool AudioSource::isPlaying() const {
    if (state_ != State::Playing || !clip) return false;
    // The state stays Playing when a clip runs out; only this comparison ends it.
    return loop || from_ + static_cast<float>(Clock::realTime() - since_) * pitch < clip->length;
}

float AudioSource::position() const {
    if (state_ != State::Playing || !clip || clip->length <= 0) return from_;
    float at = from_ + static_cast<float>(Clock::realTime() - since_) * std::max(0.0f, pitch);
    // The remainder also keeps `from_` small in a loop, as moveOn() stores it.
    return loop ? std::fmod(at, clip->length) : std::min(at, clip->length);
}

void AudioListener::onEnabled() { listeners().push_back(this); }
void AudioListener::onDisabled() { std::erase(listeners(), this); }

const SceneObject* AudioListener::ears() {
    if (!listeners().empty()) return listeners().front()->object();
    const Camera* camera = Camera::main();
    return camera ? camera->object() : nullptr;
}

std::vector<HeardSound> heardSounds() {
    std::vector<HeardSound> heard;
    const SceneObject* ears = AudioListener::ears();
    for (const AudioSource* source : sources()) {
        if (!source->isPlaying()) continue;
        // A source may be louder than 1, while the listener's volume is held within 0..1.
        HeardSound sound{source, std::max(0.0f, source->volume) * maths::clamp01(AudioListener::volume), Vec3(0)};
        if (source->positional) {
            sound.place = source->object()->position();
            if (ears) sound.place = glm::inverse(ears->rotation()) * (sound.place - ears->position());
            const float distance = glm::length(sound.place);
            // With distances 1 and 150, a sound 75.5 m away gets (150 - 75.5) / 149, half its
            // volume. Beyond the maximum the clamp gives 0, and the 0.01 avoids dividing by zero
            // when both distances are equal.
            if (distance > source->minDistance)
                sound.volume *=
                    maths::clamp01((source->maxDistance - distance) / std::max(0.01f, source->maxDistance - source->minDistance));
        }
        heard.push_back(sound);
    }
    return heard;
}
