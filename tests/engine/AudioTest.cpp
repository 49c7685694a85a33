/*
 * Checks sound on two levels: what the scene reports through isPlaying, position and heardSounds,
 * and what a device really mixes. tone builds a wave file in memory and source hangs a clip on a
 * new scene object. Recording steps the engine, updates the device and collects stereo samples in
 * one loop, so scene time and recorded time advance together. The replaced alcGetIntegerv lets a
 * test feign the loss of the sound card through the shared flag cardGoesAway.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <utility>

#include "engine/Beside.h"
#include "engine/DataNode.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/desktop/OpenAlDevice.h"
#include "engine/io/Files.h"
#include "engine/sound/Audio.h"
#include "engine/sound/SoundReader.h"
#include "testkit/GameRun.h"
#include "testkit/Paths.h"

static bool cardGoesAway = false; // at the next look whether it is there

// In place of the library's.
extern "C" void alcGetIntegerv(void* device, int what, int size, int* values) {
    using Function = void (*)(void*, int, int, int*);
    // RTLD_NEXT finds the definition that comes after this one in the search order; calling by
    // name would come back here without end. Being static, it is looked up once.
    static const auto library = reinterpret_cast<Function>(dlsym(RTLD_NEXT, "alcGetIntegerv"));
    library(device, what, size, values);
    constexpr int kConnected = 0x313;
    // The && comes first so that a query about something else does not use up the flag. exchange
    // clears it while reading, so one setting gives one false answer and the next query hears the
    // truth again.
    if (what == kConnected && std::exchange(cardGoesAway, false)) *values = 0;
}

namespace {

constexpr int kRate = 44100;

// A tone as a .wav file in memory.
std::shared_ptr<AudioClip> tone(float hertz, float seconds) {
    // The cast drops a fraction of a sample: 0.5 seconds give 22050.
    const auto count = static_cast<std::uint32_t>(seconds * kRate);
    // all counts what follows the first 8 bytes of the file: 36 more bytes of headers and the
    // samples. One second has 44100 samples, so size is 88200 and all is 88236.
    const std::uint32_t size = count * 2, all = 36 + size, header = 16, rate = kRate, perSecond = kRate * 2;
    const std::uint16_t pcm = 1, channels = 1, block = 2, bits = 16;
    auto bytes = std::make_shared<std::vector<std::byte>>();
    const auto put = [&](const void* from, std::size_t length) {
        const auto* first = static_cast<const std::byte*>(from);
        // Numbers go in as they lie in memory, which fits the little-endian wave format on a
        // little-endian machine.
        bytes->insert(bytes->end(), first, first + length);
    };
    put("RIFF", 4), put(&all, 4), put("WAVEfmt ", 8), put(&header, 4), put(&pcm, 2), put(&channels, 2), put(&rate, 4);
    put(&perSecond, 4), put(&block, 2), put(&bits, 2), put("data", 4), put(&size, 4);
    for (std::uint32_t i = 0; i < count; ++i) {
        // The peak of 20000 stays below 32767, the most that 16 signed bits hold.
        const auto sample = static_cast<std::int16_t>(20000 * std::sin(2 * M_PI * hertz * i / kRate));
        put(&sample, 2);
    }
    auto clip = std::make_shared<AudioClip>();
    clip->name = "tone";
    clip->length = seconds;
    // The span points into the vector, so it is taken after the last put, which may have moved the
    // storage. The shared pointer beside it keeps the bytes alive for as long as the file is held.
    clip->file = {{bytes->data(), bytes->size()}, bytes, "tone.wav"};
    return clip;
}

AudioSource* source(std::shared_ptr<AudioClip> clip) {
    auto* made = SceneObject::create("Sound")->add<AudioSource>();
    made->clip = std::move(clip);
    return made;
}

TEST(Audio, WhatIsToldOfAFileIsWhatItsDecoderFinds) {
    Resources::mountPack(packFile());
    std::vector<ResourceBytes> files{tone(440, 1)->file};
    for (const char* folder : {"Sounds", "Music"})
        for (const std::string& path : Resources::list(folder))
            if (path.ends_with(".ogg")) files.push_back(*Resources::read(path));
    // Without this, a pack whose lists come back empty would pass with the tone alone.
    ASSERT_GT(files.size(), 20u);
    // whole is a copy made before the half file is added, so the short cuts at the end are still
    // taken from the full file.
    auto cut = [whole = files.back()](std::size_t size) { return ResourceBytes{whole.bytes.first(size), whole.keep, "cut.ogg"}; };
    files.push_back(cut(files.back().bytes.size() / 2));
    for (const ResourceBytes& file : files) {
        const SoundReader reader(file);
        EXPECT_EQ(SoundReader::factsOf(file), reader.facts()) << file.file;
    }
    for (std::size_t size : {0, 30, 59, 100}) EXPECT_THROW(SoundReader::factsOf(cut(size)), DataError) << size;
}

TEST(Audio, SourceKeepsItsPlaceInRealTime) {
    // No device is opened here, so the place has to follow from engine time alone.
    auto* s = source(tone(440, 1));
    s->play();
    EXPECT_TRUE(s->isPlaying());
    Engine::frame(0.25);
    s->pitch = 2;
    Engine::frame(0.25);
    // 0.25 seconds at pitch 1 and 0.25 at pitch 2 make 0.25 + 0.5 = 0.75.
    EXPECT_NEAR(s->position(), 0.75f, 0.001f);
    s->pause();
    Engine::frame(5);
    EXPECT_FALSE(s->isPlaying());
    s->play(); // goes on
    EXPECT_NEAR(s->position(), 0.75f, 0.001f);
    // At pitch 2 this frame covers 0.5 seconds, more than the 0.25 left of the clip.
    Engine::frame(0.25);
    EXPECT_FALSE(s->isPlaying()); // over
    s->play();
    EXPECT_FLOAT_EQ(s->position(), 0);
    s->loop = true;
    Engine::frame(0.8);
    EXPECT_TRUE(s->isPlaying());
    // 0.8 seconds at pitch 2 are 1.6, which wraps in a loop of one second to 0.6.
    EXPECT_NEAR(s->position(), 0.6f, 0.001f);
    s->pause();
    // stop forgets the place that pause had kept, so the next play begins at 0.
    s->stop();
    s->play();
    EXPECT_FLOAT_EQ(s->position(), 0);
    s->stop();
    s->play(0.4f);
    EXPECT_FLOAT_EQ(s->position(), 0.4f);

    s->object()->setActive(false);
    EXPECT_FALSE(s->isPlaying());
    // A play on an inactive object is dropped, not remembered for later.
    s->play();
    EXPECT_FALSE(s->isPlaying());
    s->object()->setActive(true);
    EXPECT_FALSE(s->isPlaying()); // it does not come up by itself
    s->playOnCreation = true;
    s->object()->setActive(false);
    s->object()->setActive(true);
    EXPECT_TRUE(s->isPlaying());
    destroyNow(s->object());
    EXPECT_TRUE(heardSounds().empty());
}

TEST(Audio, DistanceAndDirectionAreThoseOfTheListener) {
    auto* ears = SceneObject::create("Head")->add<AudioListener>();
    ears->object()->setPosition({10, 0, 0});
    ears->object()->setEuler({0, 90, 0}); // looks along +x
    auto* s = source(tone(440, 1));
    s->positional = s->loop = true;
    s->minDistance = 5;
    s->maxDistance = 105;
    s->play();
    struct Case {
        // seen is the place in the listener's own axes: x to the right, y up, z ahead. Facing +x,
        // the world's -z lies to the right, so {10, 0, -55} becomes {55, 0, 0}.
        Vec3 at, seen;
        float volume;
    };
    // Full volume holds up to minDistance and nothing is left beyond maxDistance. At 55 it is (105
    // - 55) / (105 - 5) = 0.5.
    for (const Case& c : {Case{{13, 0, 0}, {0, 0, 3}, 1}, Case{{65, 0, 0}, {0, 0, 55}, 0.5f},
                          Case{{10, 0, -55}, {55, 0, 0}, 0.5f}, Case{{10, 200, 0}, {0, 200, 0}, 0}}) {
        s->object()->setPosition(c.at);
        const std::vector<HeardSound> heard = heardSounds();
        // The sound 200 away is silent but still listed, with volume 0.
        ASSERT_EQ(heard.size(), 1u);
        EXPECT_NEAR(heard[0].volume, c.volume, 0.001f);
        EXPECT_LT(glm::length(heard[0].place - c.seen), 0.001f);
    }
    // The source still stands where it was silent a moment ago; now distance no longer counts and
    // the listener's volume alone is left.
    s->positional = false;
    AudioListener::volume = 0.25f;
    EXPECT_FLOAT_EQ(heardSounds()[0].volume, 0.25f);
}

// Loudness of both sides and of a tone over the next part of what the device plays.
struct Recording {
    // These hold sums of squares while the samples are read, and the root of their mean at the
    // end.
    float left = 0, right = 0;
    std::vector<float> samples;
    Recording(OpenAlDevice& device, float seconds) : samples(static_cast<std::size_t>(seconds * kRate) * 2) {
        // One block is 44100 / 50 = 882 pairs of left and right, the 0.02 seconds of one engine
        // frame. A tail shorter than a block would stay zero, so the lengths asked for are
        // multiples of 0.02.
        const auto frame = static_cast<std::size_t>(kRate / 50 * 2);
        for (std::size_t i = 0; i + frame <= samples.size(); i += frame) {
            Engine::frame(0.02);
            device.update();
            device.record(std::span(samples).subspan(i, frame));
        }
        for (std::size_t i = 0; i < samples.size(); i += 2) {
            left += samples[i] * samples[i];
            right += samples[i + 1] * samples[i + 1];
        }
        left = std::sqrt(left / static_cast<float>(samples.size() / 2));
        right = std::sqrt(right / static_cast<float>(samples.size() / 2));
    }
    int rises() const { // of the left side through zero
        int count = 0;
        // Samples alternate left and right, so the one before on the same side is two back.
        // Pairing <= with > counts a crossing once even if a sample is exactly zero. A 400 Hz tone
        // gives about 400 in a second.
        for (std::size_t i = 2; i < samples.size(); i += 2) count += samples[i - 2] <= 0 && samples[i] > 0;
        return count;
    }
};

TEST(Audio, ADamagedClipStaysSilent) {
    const auto device = OpenAlDevice::forRecording(kRate);
    SceneObject::create("Head")->add<AudioListener>();
    for (float seconds : {0.5f, 12.0f}) { // held whole, and streamed
        const auto clip = tone(400, seconds);
        // Drops the first 20 bytes, up to and including the length of the format block, so the
        // data no longer begins as a wave file.
        clip->file.bytes = clip->file.bytes.subspan(20);
        // The second round plays a clip that has already failed once.
        for (int times = 0; times < 2; ++times) {
            source(clip)->play();
            EXPECT_EQ(Recording(*device, 0.2f).left, 0);
        }
    }
    source(tone(400, 0.5f))->play();
    EXPECT_GT(Recording(*device, 0.2f).left, 0.05f);
}

// Seen by a sound card that writes a file, as the settings name it.
TEST(Audio, WhatThePlayerSetForHisSoundCountsMoreThanTheGamesSettings) {
    namespace fs = std::filesystem;
    for (const bool hasOwn : {false, true}) {
        const fs::path shipped = newStore(), home = newStore();
        const auto set = [](const fs::path& folder) {
            // Appending puts these lines after the copied settings in the shipped folder, and
            // creates the file in the home folder. Each names a heard.wav beside itself, so the
            // one that appears tells which settings counted.
            std::ofstream(folder / "alsoft.conf", std::ios::app)
                << "\n[general]\ndrivers = wave\n[wave]\nfile = " << (folder / "heard.wav").string() << '\n';
        };
        fs::copy_file(fs::path(dataFolder()) / "alsoft.conf", shipped / "alsoft.conf");
        set(shipped);
        if (hasOwn) set(home);
        // A process of its own keeps the changed environment away from the other tests.
        OtherProcess game([&](const std::function<void(std::string)>& say) {
            setenv("HOME", home.c_str(), 1);
            setenv("XDG_CONFIG_HOME", home.c_str(), 1);
            setenv("XDG_CONFIG_DIRS", "/etc/xdg", 1);
            Files::setShipped(shipped);
            const auto device = OpenAlDevice::open();
            say(std::getenv("XDG_CONFIG_DIRS"));
        });
        EXPECT_EQ(game.hear(), "/etc/xdg") << "other programs have their own";
        EXPECT_EQ(fs::exists(home / "heard.wav"), hasOwn);
        EXPECT_EQ(fs::exists(shipped / "heard.wav"), !hasOwn);
        fs::remove_all(shipped), fs::remove_all(home);
    }
}

TEST(Audio, WhenTheSoundCardComesBackWhatPlaysGoesOnWhereItShouldBe) {
    Beside::waits = true; // a recorded second is over at once
    const auto device = OpenAlDevice::forRecording(kRate);
    SceneObject::create("Head")->add<AudioListener>();
    for (float seconds : {4.0f, 12.0f}) { // held whole, and streamed
        auto* s = source(tone(400, seconds));
        // Leaves four seconds to play in both cases: the long clip starts at 8.
        s->play(seconds - 4);
        EXPECT_NEAR(Recording(*device, 1).rises(), 400, 4);
        cardGoesAway = true;
        EXPECT_EQ(Recording(*device, 0.02f).left, 0);
        // A cleared flag proves that the device did ask for the connection during that block.
        EXPECT_FALSE(cardGoesAway);
        Recording(*device, 1.48f); // looks for it
        EXPECT_NEAR(Recording(*device, 1).rises(), 400, 4);
        Recording(*device, 0.7f); // its last half second
        // 4.2 seconds have passed since play. A sound that had waited for the card would still be
        // heard; silence shows that it moved on with the engine.
        EXPECT_EQ(Recording(*device, 0.5f).left, 0);
    }
}

TEST(Audio, DevicePlaysWhatTheSceneHolds) {
    const auto device = OpenAlDevice::forRecording(kRate);
    SceneObject::create("Head")->add<AudioListener>();
    EXPECT_EQ(Recording(*device, 0.2f).left, 0);

    auto* s = source(tone(400, 0.5f));
    s->loop = true;
    s->play();
    const Recording flat(*device, 1);
    EXPECT_GT(flat.left, 0.05f);
    EXPECT_NEAR(flat.left, flat.right, 0.001f);
    EXPECT_NEAR(flat.rises(), 400, 4);
    s->pitch = 2;
    EXPECT_NEAR(Recording(*device, 1).rises(), 800, 8);

    s->positional = true;
    s->minDistance = 1;
    s->stop();
    s->object()->setPosition({10, 0, 0});
    s->play();
    const Recording aside(*device, 0.5f);
    EXPECT_GT(aside.right, 3 * aside.left);

    s->stop();
    // Taken and thrown away, as it may still hold the end of the tone.
    Recording(*device, 0.1f);
    EXPECT_LT(Recording(*device, 0.1f).right, 0.0001f);
    auto* longer = source(tone(400, 12)); // streamed
    longer->loop = true;
    longer->play();
    Recording(*device, 11);
    // Covers seconds 11 to 13 of a 12-second loop. 800 rises are due, and the tolerance of 4
    // leaves room for a gap of only 0.01 seconds.
    const Recording acrossTheSeam(*device, 2);
    EXPECT_NEAR(acrossTheSeam.rises(), 800, 4);
}

} // namespace
