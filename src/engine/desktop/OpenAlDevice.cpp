/*
 * Plays what heardSounds() lists, through OpenAL on a sound card or into memory for a recording. A
 * call of update() gives new starts a voice, adjusts the running ones and ends those no longer
 * listed. Clips of up to 10 seconds are decoded on another thread into a buffer that voices share;
 * longer ones get a Stream for each voice, which update() tops up. When the card is lost, voices
 * and buffers go with it, and after a reconnect the sounds still listed start as new voices at
 * their source's position().
 */
#include "engine/desktop/OpenAlDevice.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <map>
#include <string>
#include <utility>
#include <vector>

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include "engine/Beside.h"
#include "engine/Clock.h"
#include "engine/DataNode.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/io/Files.h"
#include "engine/sound/Audio.h"
#include "engine/sound/SoundReader.h"

namespace {

constexpr float kLongestInMemory = 10; // seconds; longer clips are decoded while they play
constexpr std::size_t kPieces = 32;    // of such a clip that wait to be played: 4 s, enough for a slow scene change
constexpr int kPiecesPerSecond = 8;
constexpr float kHeadroom = 0.6f; // many sounds together stay below the loudest that a card can play
constexpr float kRing = 0.15f;    // seconds that the end of a sound may lie behind the game's clock
constexpr double kPatience = 2;   // seconds after which a sound card that went away is looked for again

struct Samples {
    SoundFacts facts;
    std::vector<std::int16_t> data;
};

// Runs on another thread through start(), so it touches no OpenAL. The reader counts frames, the
// vector single samples: 8192 stereo frames add 16384 values. What it throws waits in the future
// until bufferOf() asks.
Samples decode(const ResourceBytes& file) {
    SoundReader reader(file);
    Samples samples{reader.facts(), {}};
    const int channels = samples.facts.channels;
    std::vector<std::int16_t> piece(static_cast<std::size_t>(channels) * 8192);
    while (std::int64_t frames = reader.read(piece.data(), 8192))
        samples.data.insert(samples.data.end(), piece.begin(), piece.begin() + frames * channels);
    return samples;
}

void fill(ALuint buffer, const std::int16_t* data, std::size_t count, const SoundFacts& facts) {
    alBufferData(buffer, facts.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, data,
                 static_cast<ALsizei>(count * sizeof *data), facts.rate);
}

// A long clip, decoded piece by piece.
class Stream {
public:
    Stream(const AudioClip& clip, float from, bool loop) : reader_(clip.file), loop_(loop), buffers_(kPieces) {
        const SoundFacts& facts = reader_.facts();
        reader_.seek(static_cast<std::int64_t>(from * static_cast<float>(facts.rate)));
        // Divided before the channels are multiplied in, so that a piece holds whole frames: at
        // 44100 Hz in stereo 5512 * 2 = 11024 samples, an eighth of a second.
        piece_.resize(static_cast<std::size_t>(facts.rate / kPiecesPerSecond * facts.channels));
        alGenBuffers(static_cast<ALsizei>(kPieces), buffers_.data());
        free_ = buffers_;
    }
    // OpenAL does not delete buffers that a source still holds, so end() deletes the source before
    // the voice and its stream go.
    ~Stream() { alDeleteBuffers(static_cast<ALsizei>(kPieces), buffers_.data()); }

    // Queues at most `pieces` more.
    void feed(ALuint source, int pieces) {
        ALint played = 0;
        alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
        for (; played > 0; --played) {
            free_.emplace_back();
            alSourceUnqueueBuffers(source, 1, &free_.back());
        }
        // The last piece may be short: read() then sets `ended_` and still returns what it got,
        // which is queued before the loop stops.
        for (; pieces > 0 && !free_.empty() && !ended_; --pieces) {
            const std::size_t count = read();
            if (count == 0) break;
            fill(free_.back(), piece_.data(), count, reader_.facts());
            alSourceQueueBuffers(source, 1, &free_.back());
            free_.pop_back();
        }
    }
    bool ended() const { return ended_; }

private:
    // Fills one piece, across the end of a looping clip into its beginning, so that the loop has
    // no gap. `rewound` stays set until frames arrive: a file that yields none even from its start
    // ends the stream instead of looping here forever.
    std::size_t read() {
        const auto channels = static_cast<std::size_t>(reader_.facts().channels);
        std::size_t count = 0;
        for (bool rewound = false; count < piece_.size();) {
            const std::int64_t frames =
                reader_.read(piece_.data() + count, static_cast<std::int64_t>((piece_.size() - count) / channels));
            count += static_cast<std::size_t>(frames) * channels;
            if (frames > 0)
                rewound = false;
            else if (loop_ && !rewound)
                reader_.seek(0), rewound = true;
            else {
                ended_ = true;
                break;
            }
        }
        return count;
    }

    SoundReader reader_;
    bool loop_, ended_ = false;
    std::vector<ALuint> buffers_, free_;
    std::vector<std::int16_t> piece_;
};

} // namespace

struct OpenAlDevice::State {
    struct Loaded {
        std::weak_ptr<AudioClip> clip;
        // Valid from start() until bufferOf() takes the samples; until then `buffer` is 0.
        std::future<Samples> decoding;
        ALuint buffer = 0;
    };
    struct Voice {
        ALuint source = 0;
        // Held as long as the voice lives, so that prepare() does not find the clip expired and
        // delete a buffer in use.
        std::shared_ptr<AudioClip> clip;
        std::unique_ptr<Stream> stream;
        bool heard = true; // in this frame
        bool loop = false;
    };

    const int rate; // of a recording; 0: a sound card
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::future<ALCdevice*> coming; // in place of one that went away: the system takes its time
    double nextLook = 0;
    std::map<const AudioClip*, Loaded> loaded;
    std::map<unsigned, Voice> voices; // by AudioSource::starts()
    int listener = 0;

    explicit State(int recordingRate) : rate(recordingRate) {
        connect(find(rate));
        listener = Engine::onLifecycle([this](Engine::Lifecycle event) {
            if (!device || !alcIsExtensionPresent(device, "ALC_SOFT_pause_device")) return;
            if (event == Engine::Lifecycle::Paused) alcDevicePauseSOFT(device);
            if (event == Engine::Lifecycle::Resumed) alcDeviceResumeSOFT(device);
        });
    }
    ~State() {
        // The listener goes first, as it holds `this`. A search still under way is waited for, so
        // that the device it opens is closed too.
        Engine::removeListener(listener);
        if (coming.valid()) device = coming.get();
        disconnect();
    }

    static ALCdevice* find(int rate) { return rate ? alcLoopbackOpenDeviceSOFT(nullptr) : alcOpenDevice(nullptr); }

    void connect(ALCdevice* found) {
        device = found;
        // A loopback device has no card to take its format from, so it is told: stereo floats, as
        // record() hands them out. The 0 ends the list.
        const ALCint recording[] = {
            ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, rate, 0};
        context = device ? alcCreateContext(device, rate ? recording : nullptr) : nullptr;
        if (!context) return disconnect();
        alcMakeContextCurrent(context);
        alDistanceModel(AL_NONE); // the scene has reckoned with the distance
        alListenerf(AL_GAIN, kHeadroom);
    }

    // The order counts: sources let go of their buffers before these are deleted, and both go
    // while the context is still current. Clips whose samples have not been taken yet stay in
    // `loaded`, as those belong to no device; the others are decoded again when needed.
    void disconnect() {
        while (!voices.empty()) end(voices.begin());
        for (auto& [clip, entry] : loaded) alDeleteBuffers(entry.buffer ? 1 : 0, &entry.buffer);
        std::erase_if(loaded, [](const auto& entry) { return !entry.second.decoding.valid(); });
        alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(std::exchange(context, nullptr));
        if (device) alcCloseDevice(std::exchange(device, nullptr));
    }

    // Sound servers end and start again. Whatever plays then goes on where it should be by now.
    bool isConnected() {
        ALCint connected = ALC_FALSE;
        if (device) alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
        if (connected) return true;
        if (device) {
            Log::warning("The sound card went away: the game plays on silently until it is back.");
            disconnect();
        }
        // The search runs on another thread, and later calls ask whether it is done, so the game
        // does not wait for it. One search runs at a time, and the next starts no sooner than 2
        // seconds after the last began.
        if (coming.valid()) {
            if (Beside::isDone(coming)) connect(coming.get());
        } else if (Clock::realTime() > nextLook) {
            nextLook = Clock::realTime() + kPatience;
            coming = std::async(std::launch::async, find, rate);
        }
        return device;
    }

    std::map<unsigned, Voice>::iterator end(std::map<unsigned, Voice>::iterator voice) {
        if (const ALuint source = voice->second.source) {
            alSourceStop(source);
            alSourcei(source, AL_BUFFER, 0);
            alDeleteSources(1, &source);
        }
        return voices.erase(voice);
    }

    // Decoded in the background as soon as a source holds it, so that the first play does not hold up a frame.
    void prepare() {
        for (auto entry = loaded.begin(); entry != loaded.end();) {
            // Asked before the clip is looked at, since erasing an entry whose std::async task
            // still runs would wait for that task.
            const bool running = entry->second.decoding.valid() &&
                                 entry->second.decoding.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
            if (running) return; // one at a time
            if (entry->second.clip.expired()) {
                alDeleteBuffers(entry->second.buffer ? 1 : 0, &entry->second.buffer);
                entry = loaded.erase(entry);
            } else
                ++entry;
        }
        for (const AudioSource* source : AudioSource::all())
            if (source->clip && !source->clip->file.bytes.empty() && source->clip->length <= kLongestInMemory &&
                !loaded.contains(source->clip.get())) {
                start(source->clip);
                return;
            }
    }

    Loaded& start(const std::shared_ptr<AudioClip>& clip) {
        Loaded& entry = loaded[clip.get()];
        entry.clip = clip;
        entry.decoding = std::async(std::launch::async, decode, clip->file);
        return entry;
    }

    // Waits if the samples are not ready yet. get() empties the future, so later calls return the
    // buffer at once. It also throws what decode() threw; `buffer` then stays 0, and later calls
    // return that without another try.
    ALuint bufferOf(const std::shared_ptr<AudioClip>& clip) {
        auto found = loaded.find(clip.get());
        if (found != loaded.end() && found->second.clip.expired()) { // another clip lay at this address
            alDeleteBuffers(found->second.buffer ? 1 : 0, &found->second.buffer);
            loaded.erase(found);
            found = loaded.end();
        }
        Loaded& entry = found == loaded.end() ? start(clip) : found->second;
        if (entry.decoding.valid()) {
            const Samples samples = entry.decoding.get();
            alGenBuffers(1, &entry.buffer);
            fill(entry.buffer, samples.data.data(), samples.data.size(), samples.facts);
        }
        return entry.buffer;
    }

    // Makes the source and gives it its sound; update() starts it after apply() has set volume and
    // pitch, so that it is not heard with OpenAL's defaults. A voice that got no source stays in
    // `voices`, so the same start is not tried again.
    void play(const AudioSource& source, Voice& voice) {
        voice.clip = source.clip;
        alGenSources(1, &voice.source);
        if (alGetError() != AL_NO_ERROR) { // more than the card can play at once
            voice.source = 0;
            return;
        }
        try {
            if (voice.clip->length > kLongestInMemory) {
                voice.stream = std::make_unique<Stream>(*voice.clip, source.position(), source.loop);
                // Half a second to begin with. update() adds 2 pieces a call, so the queue of 32
                // is full about 14 calls later.
                voice.stream->feed(voice.source, 4);
            } else {
                alSourcei(voice.source, AL_BUFFER, static_cast<ALint>(bufferOf(voice.clip)));
                alSourcef(voice.source, AL_SEC_OFFSET, source.position());
            }
        } catch (const DataError& damage) { // found only now, perhaps in a race: it stays silent
            Log::warning(damage.what());
        }
        // Positions count from the listener, who therefore need not be moved in OpenAL. Stereo
        // clips heed their position only with AL_SOURCE_SPATIALIZE_SOFT on.
        alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcei(voice.source, AL_SOURCE_SPATIALIZE_SOFT, source.positional ? AL_TRUE : AL_FALSE);
    }

    void apply(const HeardSound& sound, Voice& voice) {
        const AudioSource& source = *sound.source;
        voice.loop = source.loop;
        alSourcef(voice.source, AL_GAIN, std::min(1.0f, sound.volume));
        alSourcef(voice.source, AL_PITCH, std::max(0.01f, source.pitch));
        // A stream loops in its read(). AL_LOOPING would repeat the queued pieces instead and not
        // report them as played.
        if (!voice.stream) alSourcei(voice.source, AL_LOOPING, source.loop ? AL_TRUE : AL_FALSE);
        if (source.positional) {
            alSource3f(voice.source, AL_POSITION, sound.place.x, sound.place.y, -sound.place.z); // OpenAL looks along -z
            alSourcef(voice.source, AL_SOURCE_RADIUS, source.minDistance);
        }
    }

    // Tells a sound that is ending from one that was cut off: with 0.1 seconds left it may ring
    // out, with 0.5 it may not. A looping one has no end to wait for. AL_SEC_OFFSET counts the
    // clip's own seconds, whatever the pitch.
    bool almostOver(const Voice& voice) const {
        if (voice.loop) return false;
        if (voice.stream) return voice.stream->ended();
        ALfloat at = 0;
        alGetSourcef(voice.source, AL_SEC_OFFSET, &at);
        return voice.clip->length - at < kRing;
    }

    static bool isState(ALuint source, ALint wanted) {
        ALint state = 0;
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        return state == wanted;
    }
};

OpenAlDevice::OpenAlDevice(std::unique_ptr<State> state) : state_(std::move(state)) {}
OpenAlDevice::~OpenAlDevice() = default;

std::unique_ptr<OpenAlDevice> OpenAlDevice::open() {
    // The library's first call reads its settings from these folders. The game's is the last: what the player set counts more.
    constexpr const char* kFolders = "XDG_CONFIG_DIRS";
    const char* set = std::getenv(kFolders);
    // Copied, since setenv may make getenv's pointer invalid. /etc/xdg is what the XDG standard
    // takes when the variable is unset or empty.
    const std::string before = set && *set ? set : "/etc/xdg";
    setenv(kFolders, (before + ':' + std::filesystem::absolute(Files::shipped().root()).string()).c_str(), 1);
    auto state = std::make_unique<State>(0);
    setenv(kFolders, before.c_str(), 1); // for the browser and all else that the game starts
    if (!state->device) {
        Log::warning("No sound card: the game plays on silently.");
        return nullptr;
    }
    return std::unique_ptr<OpenAlDevice>(new OpenAlDevice(std::move(state)));
}

// A loopback device moves on only when record() asks for samples. Unlike open(), this throws when
// there is no device.
std::unique_ptr<OpenAlDevice> OpenAlDevice::forRecording(int rate) {
    auto state = std::make_unique<State>(rate);
    if (!state->device) throw std::runtime_error("sound cannot be recorded here");
    return std::unique_ptr<OpenAlDevice>(new OpenAlDevice(std::move(state)));
}

void OpenAlDevice::update() {
    State& s = *state_;
    if (!s.isConnected()) return s.prepare();
    for (auto& [id, voice] : s.voices) voice.heard = false;
    for (const HeardSound& sound : heardSounds()) {
        if (sound.source->clip->file.bytes.empty()) continue;
        // A voice belongs to one start, not to the source: when the number changes, a new voice
        // begins and the old one, no longer marked as heard, goes below.
        auto [entry, isNew] = s.voices.try_emplace(sound.source->starts());
        State::Voice& voice = entry->second;
        if (isNew) s.play(*sound.source, voice);
        voice.heard = true;
        if (!voice.source) continue;
        s.apply(sound, voice);
        if (isNew) alSourcePlay(voice.source);
    }
    for (auto voice = s.voices.begin(); voice != s.voices.end();) {
        State::Voice& v = voice->second;
        const bool stopped = v.source && State::isState(v.source, AL_STOPPED);
        // A voice no longer listed goes if it never had a source, has played out or was cut off.
        // What remains is a sound in its last moments, which may finish.
        if (!v.heard && (!v.source || stopped || !s.almostOver(v))) {
            voice = s.end(voice);
            continue;
        }
        if (v.stream && v.source) {
            v.stream->feed(v.source, 2);
            if (stopped && v.heard && !v.stream->ended())
                alSourcePlay(v.source); // the game stood still for longer than the queue
        }
        ++voice;
    }
    // Comes last, when ended voices have let go of their clips: the buffer of a clip that nothing
    // else holds can then go in this same call.
    s.prepare();
}

// Needs a device from forRecording(). OpenAL counts frames of two floats here: a span of 1024
// makes 512.
void OpenAlDevice::record(std::span<float> stereo) {
    alcRenderSamplesSOFT(state_->device, stereo.data(), static_cast<ALCsizei>(stereo.size() / 2));
}
