// Sound effects: data/Sounds/*.json holds many sounds by name, each becomes the mono clip "Sounds/NAME".

#include <algorithm>
#include <cmath>

#include "Baker.h"
#include "SoundBake.h"
#include "SoundCarEngine.h"
#include "SoundSynth.h"

namespace {

// This is the FNV-1a hash. It depends on the name alone, so a sound gets the same seed on each
// bake. The cast makes the result the same whether char is signed or not.
std::uint32_t seedOf(std::string_view name) {
    std::uint32_t seed = 2166136261u;
    for (const char c : name) seed = (seed ^ static_cast<std::uint8_t>(c)) * 16777619u;
    return seed;
}

// Loudness is that of the loudest tenth of a second, without the deep tones that small loudspeakers leave out. Peaks that
// would not fit are rounded off.
void setLoudness(std::vector<float>& samples, float decibels) {
    // Only this copy loses its deep tones; the gain found with it goes to the full sound.
    std::vector<float> heard = samples;
    synth::highPass(heard, 130, false);
    const std::size_t window = synth::kRate / 10;
    // Not 0, because the gain divides by it even when the sound is silent.
    float loudest = 1e-9f;
    // Windows overlap by half, so a short blow on a border is still caught nearly whole. Shorter
    // ones at the end count as if filled up with silence: a quarter of a window is scaled by 0.5.
    for (std::size_t i = 0; i < heard.size(); i += window / 2)
        loudest = std::max(loudest, synth::rms(std::span(heard).subspan(i, std::min(window, heard.size() - i))) *
                                        std::sqrt(std::min(1.0f, static_cast<float>(heard.size() - i) / window)));
    const float gain = std::pow(10.0f, decibels / 20) / loudest;
    for (float& sample : samples) {
        const float x = sample * gain;
        const float over = std::fabs(x) - 0.6f;
        sample = over <= 0 ? x : std::copysign(0.6f + 0.35f * std::tanh(over / 0.35f), x);
    }
}

void bakeSound(const std::string& name, const Description& sound, const Description& file, BakeOutput& output) {
    // A sound with "like" takes everything from the other one except its name and "tune".
    const bool copy = sound.has("like");
    if (copy && !file.has(sound.text("like"))) sound.fail("like", "no such sound in this file");
    const Description source = copy ? file.part(sound.text("like")) : sound;
    const float seconds = source.numberIn("length", 0.01f, 60);
    const float tune = copy ? sound.numberIn("tune", -24, 24, 0) : 0;
    const bool loop = source.flag("loop");
    const auto size = static_cast<std::size_t>(seconds * synth::kRate);
    // From the sound's own name, so a copy gets a seed other than its model's.
    const std::uint32_t seed = seedOf(name);

    synth::Stereo dry(size);
    std::vector<synth::Layer> layers;
    for (const Description& layer : source.list("layers")) layers.push_back(synth::Layer::read(layer));
    std::vector<std::vector<float>> notes = source.rows("notes"); // s, semitones, volume, length
    // Without notes the layers play once, from the beginning over the whole length.
    if (notes.empty()) notes.push_back({0, 0, 1, seconds});
    for (const std::vector<float>& row : notes) {
        // A begin within the sound also keeps the size of `one` below from going under zero.
        if (row.size() < 2 || row.size() > 4 || row[0] < 0 || row[0] >= seconds)
            source.fail("notes", "each must be [seconds, semitones, volume, length] and begin within the sound");
        synth::Note note;
        // Twelve semitones double the pitch; "tune" moves all notes alike.
        note.pitch *= std::exp2((row[1] + tune) / 12);
        note.volume = row.size() > 2 ? row[2] : 1;
        note.length = row.size() > 3 ? row[3] : 0.1f;
        note.seed = seed + static_cast<std::uint32_t>(row[0] * 1000);
        note.loop = loop ? size : 0;
        // Reaches from the note's begin to the end of the sound: a note at 0.25 s in a sound of 1
        // s gets 0.75 s. The loop below therefore sets it flush with the end.
        synth::Stereo one(size - static_cast<std::size_t>(row[0] * synth::kRate));
        synth::renderNote(layers, note, one);
        for (std::size_t i = 0; i < one.size(); ++i) dry.left[size - one.size() + i] += one.left[i];
    }
    // A reference, so what echo and reverb add to `dry` later is in `samples` too.
    std::vector<float>& samples = dry.left;
    if (source.has("engine")) {
        const std::vector<float> engine = CarEngineSound::read(source.part("engine")).render(seconds, seed);
        for (std::size_t i = 0; i < size; ++i) samples[i] += engine[i];
    }

    // Distortion goes before the filters, so they also shape the overtones it makes.
    if (const float drive = source.numberIn("drive", 0, 50, 0); drive > 0) synth::saturate(samples, drive);
    if (source.has("lowcut")) synth::highPass(samples, source.numberIn("lowcut", 10, 15000), loop);
    if (source.has("highcut")) synth::lowPass(samples, source.numberIn("highcut", 50, 20000), loop);
    // Both effects take this copy as input. Reading `samples` instead would feed the echo into the
    // reverb.
    const std::vector<float> beforeRoom = samples;
    if (const std::vector<float> echo = source.numbers("echo"); !echo.empty()) { // s, feedback, amount
        if (echo.size() != 3) source.fail("echo", "must be [seconds, feedback, amount]");
        synth::addEcho(beforeRoom, dry, echo[0], echo[1], echo[2], loop);
    }
    if (const std::vector<float> room = source.numbers("reverb"); !room.empty()) { // s, brightness, amount
        if (room.size() != 3) source.fail("reverb", "must be [seconds, brightness, amount]");
        synth::addReverb(beforeRoom, dry, room[0], room[1], room[2], loop);
    }
    if (!loop) { // no click at the end
        // The last fiftieth of a second, or the whole sound if it is shorter; the very last sample
        // becomes 0.
        const std::size_t fade = std::min<std::size_t>(size, synth::kRate / 50);
        for (std::size_t i = 0; i < fade; ++i) samples[size - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
    // Comes last, so that the loudness measured includes the effects and the fade.
    setLoudness(samples, source.numberIn("loudness", -60, 0, -14));
    // Loops stay uncompressed: compression would leave a seam.
    output.sound("Sounds/" + name + (loop ? ".wav" : ".ogg"), samples, synth::kRate);
}

} // namespace

BakeKind soundKind() {
    return {"sound", "Sounds", ".json", [](const Description& file, BakeOutput& output) {
                for (const auto& [name, sound] : file.members()) bakeSound(name, sound, file, output);
                file.checkAllRead();
            }};
}
