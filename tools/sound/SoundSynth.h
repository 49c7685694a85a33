#pragma once
// A small software synthesiser: notes made of layers (oscillators or noise, filter, envelopes) and room effects.
// Deterministic: the same settings give the same samples on every run.

#include <cstdint>
#include <span>
#include <vector>

#include "Description.h"

namespace synth {

constexpr int kRate = 44100; // samples per second of everything that is rendered

// A value over time: points (seconds, value), held before the first and after the last one.
// Described as a number, or as [v0, t1, v1, t2, v2, ...].
struct Track {
    std::vector<Vec2> points{{0, 0}};
    Track() = default;
    explicit Track(float value) : points{{0, value}} {}
    Track(const Description& from, std::string_view key, float fallback);
    float at(float seconds) const;          // straight lines between points
    float atGeometric(float seconds) const; // equal ratios in equal times, for frequencies
    bool constant() const { return points.size() == 1; }
};

enum class Wave { Sine, Triangle, Saw, Square, Noise, Fm, String };
enum class Filter { None, Low, High, Band };

struct Layer {
    Wave wave = Wave::Sine;
    float start = 0;                       // s after the note's start
    Track pitch{0};                        // Hz; 0 = the note's own pitch
    float tune = 0;                        // semitones
    Track bend{0};                         // semitones over the note
    float vibrato = 0, vibratoRate = 5.5f; // semitones, Hz
    float tremolo = 0, tremoloRate = 6;    // 0..1, Hz
    int voices = 1;                        // detuned copies
    float spread = 0;                      // cents between the outermost copies
    float width = 0;                       // 0..1, how far the copies spread over left and right
    float ratio = 1;                       // Fm: modulator / carrier
    Track index{0};                        // Fm: depth
    float damping = 0.5f;                  // String: 0 bright .. 1 dull
    float drive = 0;                       // 0 clean .. 10 heavily distorted
    Filter filter = Filter::None;
    Track cutoff{1000};  // Hz
    float follow = 0;    // 0..1, how far the cutoff follows the note's pitch (around middle C)
    float resonance = 0; // 0..1
    float attack = 0.002f, decay = 0, sustain = 1, release = 0.02f; // s, s, 0..1, s
    Track volume{1};
    static Layer read(const Description& from);
};

struct Stereo {
    std::vector<float> left, right;
    explicit Stereo(std::size_t samples = 0) : left(samples), right(samples) {}
    std::size_t size() const { return left.size(); }
};

struct Note {
    float pitch = 261.63f; // Hz
    float length = 1;      // s until the key is released
    float volume = 1;
    float bright = 1; // factor on every cutoff
    std::uint32_t seed = 1;
    // Above 0: the layer repeats after so many samples without a seam; all its pitches snap to whole periods.
    std::size_t loop = 0;
};

float noteTail(std::span<const Layer> layers); // s that sound on after the key is released
// Adds the note into `out` from sample 0 on; what lies beyond its end is dropped.
void renderNote(std::span<const Layer> layers, const Note& note, Stereo& out);

float hashNoise(std::uint32_t index, std::uint32_t seed); // white noise, -1..1

// The effects below work in place. With `loop`, the buffer is taken as repeating for ever, tails included.
void lowPass(std::vector<float>& samples, float hertz, bool loop);
void highPass(std::vector<float>& samples, float hertz, bool loop);
void bandPass(std::vector<float>& samples, float hertz, float resonance, bool loop);
void saturate(std::vector<float>& samples, float drive); // soft clipping, keeps small signals as they are at drive 0
// Reverberation of `input` added to `out`; `seconds` until it has faded by 60 dB.
void addReverb(const std::vector<float>& input, Stereo& out, float seconds, float brightness, float amount, bool loop);
// Repeats alternating between left and right.
void addEcho(const std::vector<float>& input, Stereo& out, float seconds, float feedback, float amount, bool loop);

float peak(std::span<const float> samples);
float rms(std::span<const float> samples);

} // namespace synth
