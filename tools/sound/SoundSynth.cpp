/*
 * Turns a note and its layers into stereo samples, and filters, distorts and echoes finished
 * buffers. renderNote makes one LayerRun per layer, which reads the tracks in short blocks,
 * produces oscillator, noise or string samples, distorts and filters them and adds them to the
 * output, so layers and notes mix by summing. For a loop, filters, reverb and echo first run
 * without output until they carry what the end of the loop leaves behind. Noise is computed from
 * an index and a seed, so a second pass meets the same values.
 */
#include "SoundSynth.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace synth {

namespace {

constexpr int kBlock = 16; // samples between two readings of the tracks
constexpr float kStep = 1.0f / kRate;

float softClip(float x) { // close to tanh, and cheaper
    // At 3 the curve reaches 3 * 36 / 108 = 1 with slope 0, so the clamp joins it without a
    // corner; beyond 3 it would grow past 1.
    x = std::clamp(x, -3.0f, 3.0f);
    return x * (27 + x * x) / (27 + 9 * x * x);
}

// Rounds off the jump of a saw or square, so that it does not ring with false tones.
float jumpSmoothing(float phase, float step) {
    // The samples on both sides of the jump are bent towards 0. With step 0.1 and phase 0.05, t is
    // 0.5 and the result -0.25, which lifts the saw from -0.9 to -0.65. The two ranges stay apart
    // only while step is below 0.5.
    if (phase < step) {
        const float t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        const float t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

float saw(float phase, float step) { return 2 * phase - 1 - jumpSmoothing(phase, step); }

float wrap(float phase) { return phase - std::floor(phase); }

float sine(float phase) { // phase in periods; parabola with one correction, error below 0.1 %
    const float x = 2 * wrap(phase) - 1;
    const float y = -4 * x * (1 - std::fabs(x));
    return y * (0.775f + 0.225f * std::fabs(y));
}

// State-variable filter that stays stable while its cutoff moves.
struct VariableFilter {
    float a1 = 0, a2 = 0, a3 = 0, k = 1, s1 = 0, s2 = 0;

    void set(float hertz, float resonance) {
        const float g = std::tan(kPi * std::clamp(hertz, 15.0f, kRate * 0.46f) / kRate);
        // The damping falls from 2 to 0.06 as resonance rises and never reaches 0, where the
        // filter would ring for ever.
        k = 2 - 1.94f * std::clamp(resonance, 0.0f, 1.0f);
        a1 = 1 / (1 + g * (g + k));
        a2 = g * a1;
        a3 = g * a2;
    }

    float next(float in, Filter kind) {
        const float v3 = in - s2;
        const float v1 = a1 * s1 + a2 * v3;
        const float v2 = s2 + a2 * s1 + a3 * v3;
        s1 = 2 * v1 - s1;
        s2 = 2 * v2 - s2;
        // Low, band and high add up to the input. The factor k holds the band's peak at 1 however
        // strong the resonance.
        return kind == Filter::Low ? v2 : kind == Filter::Band ? k * v1 : in - k * v1 - v2;
    }
};

// The release fades from the level reached at `gate`, so a key let go during the attack makes no
// jump: attack 0.01 and gate 0.005 start the fade at 0.5. Halfway through the release the square
// leaves a quarter of that.
float envelope(const Layer& layer, float time, float gate) {
    const auto held = [&](float t) {
        if (t < layer.attack) return t / layer.attack;
        return layer.decay > 0 ? layer.sustain + (1 - layer.sustain) * std::exp(-4 * (t - layer.attack) / layer.decay)
                               : layer.sustain;
    };
    if (time < gate) return held(time);
    const float left = 1 - (time - gate) / layer.release;
    return left <= 0 ? 0 : held(gate) * left * left;
}

struct Voice {
    float phase = 0, modulator = 0, detune = 1, left = 1, right = 1;
    float tuning = 1; // makes its periods fit the loop
};

std::vector<Voice> makeVoices(const Layer& layer, std::uint32_t seed) {
    std::vector<Voice> voices(static_cast<std::size_t>(std::max(1, layer.voices)));
    // Copies with unrelated phases add in power, so dividing by the root of their number keeps the
    // loudness about the same.
    const float scale = 1 / std::sqrt(static_cast<float>(voices.size()));
    for (std::size_t i = 0; i < voices.size(); ++i) {
        const float place = voices.size() == 1 ? 0 : 2.0f * static_cast<float>(i) / static_cast<float>(voices.size() - 1) - 1;
        const float side = (i % 2 ? 1.0f : -1.0f) * std::fabs(place) * layer.width;
        // An octave has 1200 cents and each outer copy gets half the spread: 20 cents put them at
        // -10 and +10.
        voices[i].detune = std::exp2(place * layer.spread / 2400);
        voices[i].left = scale * std::sqrt(1 - side);
        voices[i].right = scale * std::sqrt(1 + side);
        // A lone voice starts at 0, without a click; several start scattered, or they would begin
        // as one sharp pulse.
        voices[i].phase = voices.size() == 1 ? 0 : 0.5f + 0.5f * hashNoise(static_cast<std::uint32_t>(i), seed);
    }
    return voices;
}

// A plucked string: a noise burst running round in a delay line that dulls it at each turn.
class StringLine {
public:
    StringLine(float hertz, float damping, std::uint32_t seed) : dull_(0.08f + 0.42f * std::clamp(damping, 0.0f, 1.0f)) {
        // The whole samples of the period go into the line, the fraction into an all-pass filter.
        // 440 Hz at damping 0 needs 100.23 - 0.08 = 100.15 samples: a line of 100 and a rest of
        // 0.15, so a coefficient of 0.74. The minimum of 3 keeps the line from being empty.
        const float period = std::max(3.0f, kRate / hertz - dull_); // the averaging delays by `dull_` samples
        line_.resize(static_cast<std::size_t>(period));
        const float rest = period - std::floor(period);
        allPass_ = (1 - rest) / (1 + rest);
        float smooth = 0;
        for (std::size_t i = 0; i < line_.size(); ++i) {
            smooth += (1 - damping * 0.8f) * (hashNoise(static_cast<std::uint32_t>(i), seed) - smooth);
            line_[i] = smooth;
        }
    }

    float next() {
        const float out = line_[at_];
        const float averaged = (1 - dull_) * out + dull_ * last_;
        last_ = out;
        const float delayed = allPass_ * (averaged - passedOut_) + passedIn_;
        passedIn_ = averaged;
        passedOut_ = delayed;
        // The slot just read is overwritten, so the value returns one line length later. The
        // factor below 1 makes even the lowest tones die away.
        line_[at_] = delayed * 0.9985f;
        at_ = at_ + 1 == line_.size() ? 0 : at_ + 1;
        return out * 1.6f;
    }

private:
    std::vector<float> line_;
    std::size_t at_ = 0;
    float dull_, allPass_ = 0, last_ = 0, passedIn_ = 0, passedOut_ = 0;
};

// `step` is the part of a period that one sample covers; it must stay below 1, as the phase is
// taken back only once. Noise and String give 0 here because LayerRun::render makes them itself.
float oscillate(const Layer& layer, Voice& voice, float step, float index) {
    float out = 0;
    switch (layer.wave) {
    case Wave::Sine:
        out = sine(voice.phase);
        break;
    case Wave::Triangle:
        out = 1 - 4 * std::fabs(wrap(voice.phase + 0.25f) - 0.5f);
        break;
    case Wave::Saw:
        out = saw(voice.phase, step);
        break;
    case Wave::Square:
        // Two saws half a period apart cancel their slopes and leave a level of -1 or 1, scaled to
        // 0.7.
        out = 0.7f * (saw(voice.phase, step) - saw(wrap(voice.phase + 0.5f), step));
        break;
    case Wave::Fm:
        out = sine(voice.phase + index * 0.159f * sine(voice.modulator));
        voice.modulator = wrap(voice.modulator + step * layer.ratio);
        break;
    case Wave::Noise:
    case Wave::String:
        break;
    }
    voice.phase += step;
    if (voice.phase >= 1) voice.phase -= 1;
    return out;
}

// Renders one layer of one note. It keeps references to both, so they must outlive it. Phases,
// string and filters carry on from one render call to the next, while time starts again at 0.
class LayerRun {
public:
    LayerRun(const Layer& layer, const Note& note) : layer_(layer), note_(note), voices_(makeVoices(layer, note.seed)) {
        // The string takes its pitch once, at time 0, so later bend and vibrato do not reach it.
        if (layer.wave == Wave::String) string_.emplace_back(pitchAt(0), layer.damping, note.seed);
        const float loopSeconds = static_cast<float>(note.loop) * kStep;
        const auto fit = [&](float rate) {
            // Whole swings per loop, at least one: 5.6 Hz over 2 s is 11.2 swings, which become
            // 11, or 5.5 Hz.
            return note.loop ? std::max(1.0f, std::round(rate * loopSeconds)) / loopSeconds : rate;
        };
        vibratoRate_ = fit(layer.vibratoRate);
        tremoloRate_ = fit(layer.tremoloRate);
        if (!note.loop) return;
        // Sums the periods in the same blocks as render, so bends and vibrato count as they will
        // be played. The rates must be fitted before, as pitchAt reads vibratoRate_.
        double periods = 0;
        for (std::size_t i = 0; i < note.loop; i += kBlock)
            periods += static_cast<double>(pitchAt(static_cast<float>(i) * kStep)) *
                       static_cast<double>(std::min<std::size_t>(kBlock, note.loop - i)) / kRate;
        for (Voice& voice : voices_) {
            const double own = periods * static_cast<double>(voice.detune);
            // Each copy is tuned by itself to end on a whole period: 440.3 periods become 440 by a
            // factor of 0.9993.
            voice.tuning = own > 0 ? static_cast<float>(std::max(1.0, std::round(own)) / own) : 1;
        }
    }

    void render(Stereo& out, std::size_t offset, std::size_t count, bool silent) {
        const float gate = note_.length;
        for (std::size_t i = 0; i < count; i += kBlock) {
            const std::size_t n = std::min<std::size_t>(kBlock, count - i);
            const float time = static_cast<float>(i) * kStep;
            const float pitch = pitchAt(time), index = layer_.index.at(time);
            if (layer_.filter != Filter::None) {
                const float follow = layer_.follow > 0 ? std::pow(note_.pitch / 261.63f, layer_.follow) : 1;
                const float cutoff = layer_.cutoff.atGeometric(time) * follow * note_.bright;
                left_.set(cutoff, layer_.resonance);
                right_.set(cutoff, layer_.resonance);
            }
            // The gain is read at both ends of the block and blended between them, as steps every
            // 16 samples could be heard.
            const float from = level(time, gate), to = level(time + static_cast<float>(n) * kStep, gate);
            for (std::size_t j = 0; j < n; ++j) {
                float l = 0, r = 0;
                if (layer_.wave == Wave::Noise) {
                    // The index counts from the start of the call, so both passes of a loop get
                    // the same noise.
                    l = hashNoise(static_cast<std::uint32_t>(i + j), note_.seed);
                    r = layer_.width > 0 ? hashNoise(static_cast<std::uint32_t>(i + j), note_.seed + 77) : l;
                } else if (!string_.empty()) {
                    l = r = string_[0].next();
                } else {
                    for (Voice& voice : voices_) {
                        // The cap at 0.45 keeps a very high pitch below half the sample rate and
                        // within what jumpSmoothing can take.
                        const float sample =
                            oscillate(layer_, voice, std::min(0.45f, pitch * voice.detune * voice.tuning * kStep), index);
                        l += sample * voice.left;
                        r += sample * voice.right;
                    }
                }
                if (layer_.drive > 0) {
                    l = softClip(l * (1 + layer_.drive));
                    r = softClip(r * (1 + layer_.drive));
                }
                if (layer_.filter != Filter::None) {
                    l = left_.next(l, layer_.filter);
                    r = right_.next(r, layer_.filter);
                }
                // Leaves only here, after oscillators, string and filters have moved on, which is
                // what the silent pass is for.
                if (silent) continue;
                const float gain = from + (to - from) * static_cast<float>(j) / static_cast<float>(n);
                out.left[offset + i + j] += l * gain;
                out.right[offset + i + j] += r * gain;
            }
        }
    }

private:
    float pitchAt(float time) const {
        // A layer pitch above 0 holds for middle C and moves with the note: 100 Hz becomes 200 Hz
        // an octave higher.
        const float own = layer_.pitch.at(0) > 0 ? layer_.pitch.atGeometric(time) * note_.pitch / 261.63f : note_.pitch;
        float semitones = layer_.tune + layer_.bend.at(time);
        if (layer_.vibrato > 0) semitones += layer_.vibrato * sine(time * vibratoRate_);
        return own * std::exp2(semitones / 12);
    }

    float level(float time, float gate) const {
        float gain = note_.volume * layer_.volume.at(time);
        if (layer_.tremolo > 0) gain *= 1 - layer_.tremolo * (0.5f + 0.5f * sine(time * tremoloRate_));
        // A loop has no beginning or end, so it gets no envelope and the note's length does not
        // count.
        return note_.loop ? gain : gain * envelope(layer_, time, gate);
    }

    const Layer& layer_;
    const Note& note_;
    std::vector<Voice> voices_;
    std::vector<StringLine> string_;
    VariableFilter left_, right_;
    float vibratoRate_ = 0, tremoloRate_ = 0;
};

// Walks over the samples; for a loop it first runs over enough of its end to have forgotten how it began.
template <class Step> void sweep(std::size_t size, bool loop, float memorySeconds, Step step) {
    if (size == 0) return;
    const std::size_t warmUp = loop ? static_cast<std::size_t>(memorySeconds * kRate) : 0;
    // The warm-up ends at the last sample, so that sample 0 follows on as in the loop: with size
    // 10, a warm-up of 25 begins at 5 and reaches the end three times.
    for (std::size_t i = 0; i < warmUp; ++i) step((i + size - warmUp % size) % size, false);
    for (std::size_t i = 0; i < size; ++i) step(i, true);
}

void filterAll(std::vector<float>& samples, Filter kind, float hertz, float resonance, bool loop) {
    VariableFilter filter;
    filter.set(hertz, resonance);
    const std::vector<float> in = samples;
    sweep(samples.size(), loop, 0.5f, [&](std::size_t i, bool keep) {
        const float out = filter.next(in[i], kind);
        if (keep) samples[i] = out;
    });
}

} // namespace

Track::Track(const Description& from, std::string_view key, float fallback) : points{{0, fallback}} {
    const std::vector<float> values = from.numbers(key);
    if (values.empty()) return;
    if (values.size() % 2 == 0) from.fail(key, "must be a number or [value, time, value, time, value, ...]");
    points[0].y = values[0];
    for (std::size_t i = 1; i < values.size(); i += 2) {
        // Equal times pass and make a sudden step: [1, 0.5, 1, 0.5, 0] holds 1 until 0.5 s and is
        // 0 from there.
        if (values[i] < points.back().x) from.fail(key, "times must rise");
        points.push_back({values[i], values[i + 1]});
    }
}

float Track::at(float seconds) const {
    // Also makes the search below end, since past this line some point lies later than `seconds`.
    if (seconds >= points.back().x) return points.back().y;
    std::size_t i = 1;
    while (points[i].x <= seconds) ++i;
    const Vec2 a = points[i - 1], b = points[i];
    return a.y + (b.y - a.y) * std::max(0.0f, seconds - a.x) / (b.x - a.x);
}

float Track::atGeometric(float seconds) const {
    if (seconds >= points.back().x) return points.back().y;
    std::size_t i = 1;
    while (points[i].x <= seconds) ++i;
    const Vec2 a = points[i - 1], b = points[i];
    // Ratios need both ends above 0; otherwise the stretch is a straight line. Halfway from 100 to
    // 400 Hz this gives 200, where at() gives 250.
    if (a.y <= 0 || b.y <= 0) return at(seconds);
    return a.y * std::pow(b.y / a.y, std::max(0.0f, seconds - a.x) / (b.x - a.x));
}

Layer Layer::read(const Description& from) {
    Layer layer;
    // The position in the list is cast to the enum, so the names must keep the order of Wave.
    layer.wave = static_cast<Wave>(from.choice("wave", {"sine", "triangle", "saw", "square", "noise", "fm", "string"}));
    layer.start = from.numberIn("start", 0, 60, 0);
    layer.pitch = Track(from, "pitch", 0);
    layer.tune = from.number("tune", 0);
    layer.bend = Track(from, "bend", 0);
    layer.vibrato = from.numberIn("vibrato", 0, 24, 0);
    layer.vibratoRate = from.numberIn("vibratoRate", 0.01f, 100, 5.5f);
    layer.tremolo = from.numberIn("tremolo", 0, 1, 0);
    layer.tremoloRate = from.numberIn("tremoloRate", 0.01f, 200, 6);
    layer.voices = static_cast<int>(from.numberIn("voices", 1, 16, 1));
    layer.spread = from.numberIn("spread", 0, 1200, 0);
    layer.width = from.numberIn("width", 0, 1, 0);
    layer.ratio = from.numberIn("ratio", 0.01f, 50, 1);
    layer.index = Track(from, "index", 0);
    layer.damping = from.numberIn("damping", 0, 1, 0.5f);
    layer.drive = from.numberIn("drive", 0, 50, 0);
    if (from.has("filter")) layer.filter = static_cast<Filter>(1 + from.choice("filter", {"low", "high", "band"}));
    layer.cutoff = Track(from, "cutoff", 1000);
    layer.follow = from.numberIn("follow", 0, 1, 0);
    layer.resonance = from.numberIn("resonance", 0, 1, 0);
    layer.attack = from.numberIn("attack", 0.0005f, 20, 0.002f);
    layer.decay = from.numberIn("decay", 0, 20, 0);
    // Needs `decay` to be read first: a layer with a decay fades to nothing by default, one
    // without holds its level.
    layer.sustain = from.numberIn("sustain", 0, 1, layer.decay > 0 ? 0.0f : 1.0f);
    layer.release = from.numberIn("release", 0.001f, 20, 0.02f);
    layer.volume = Track(from, "volume", 1);
    return layer;
}

// Mixes index and seed in unsigned arithmetic, where overflow just wraps, and scales the bits,
// read as a signed number, to -1..1. It keeps no state, so samples can be asked for in any order.
float hashNoise(std::uint32_t index, std::uint32_t seed) {
    std::uint32_t x = index * 0x9E3779B9u + seed * 0x85EBCA6Bu + 0x165667B1u;
    x ^= x >> 16;
    x *= 0x7FEB352Du;
    x ^= x >> 15;
    x *= 0x846CA68Bu;
    x ^= x >> 16;
    return static_cast<float>(static_cast<std::int32_t>(x)) * (1.0f / 2147483648.0f);
}

float noteTail(std::span<const Layer> layers) {
    float tail = 0;
    for (const Layer& layer : layers) tail = std::max(tail, layer.start + layer.release);
    return tail;
}

void renderNote(std::span<const Layer> layers, const Note& note, Stereo& out) {
    std::uint32_t seed = note.seed;
    for (const Layer& layer : layers) {
        Note own = note;
        // With one seed for all, two equal noise layers would be the same signal, only louder.
        own.seed = seed += 101;
        LayerRun run(layer, own);
        // A loop ignores the layer's `start`, and `out` must hold at least note.loop samples.
        if (note.loop) {
            run.render(out, 0, note.loop, true); // filters settle, phases come round
            run.render(out, 0, note.loop, false);
            continue;
        }
        const auto from = static_cast<std::size_t>(layer.start * kRate);
        float seconds = note.length + layer.release;
        if (layer.decay > 0 && layer.sustain == 0) seconds = std::min(seconds, layer.attack + layer.decay * 2.2f); // below -75 dB
        if (!layer.volume.constant() && layer.volume.points.back().y == 0)
            seconds = std::min(seconds, layer.volume.points.back().x);
        if (from < out.size())
            run.render(out, from, std::min(out.size() - from, static_cast<std::size_t>(seconds * kRate)), false);
    }
}

void lowPass(std::vector<float>& samples, float hertz, bool loop) { filterAll(samples, Filter::Low, hertz, 0.3f, loop); }
void highPass(std::vector<float>& samples, float hertz, bool loop) { filterAll(samples, Filter::High, hertz, 0.3f, loop); }
void bandPass(std::vector<float>& samples, float hertz, float resonance, bool loop) {
    filterAll(samples, Filter::Band, hertz, resonance, loop);
}

void saturate(std::vector<float>& samples, float drive) {
    const float gain = 1 + drive;
    // The root takes back only half of the gain in dB: drive 3 doubles small signals and limits
    // loud ones to 0.5.
    for (float& sample : samples) sample = softClip(sample * gain) / std::sqrt(gain);
}

void addReverb(const std::vector<float>& input, Stereo& out, float seconds, float brightness, float amount, bool loop) {
    // No two lengths share a factor, so the echoes of different lines seldom fall together.
    constexpr std::array<int, 8> lengths{1116, 1277, 1433, 1607, 1811, 2039, 2309, 2621};
    std::array<std::vector<float>, 8> lines;
    std::array<std::size_t, 8> at{};
    std::array<float, 8> damped{}, gain{};
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i].resize(static_cast<std::size_t>(lengths[i]));
        // Each pass costs a line its share of the 60 dB: 1116 samples are 0.025 s, which for a
        // fade of 1 s gives a factor of 0.84.
        gain[i] = std::pow(10.0f, -3.0f * static_cast<float>(lengths[i]) / (kRate * std::max(0.05f, seconds)));
    }
    const float open = std::clamp(brightness, 0.05f, 1.0f);
    sweep(input.size(), loop, seconds, [&](std::size_t n, bool keep) {
        std::array<float, 8> read;
        float sum = 0;
        for (std::size_t i = 0; i < 8; ++i) {
            damped[i] += open * (lines[i][at[i]] - damped[i]);
            read[i] = damped[i] * gain[i];
            sum += read[i];
        }
        // Taking a quarter of the sum from each of eight lines is a reflection, which keeps the
        // total energy, so only gain and damping make the sound fade. A larger factor could make
        // it grow.
        sum *= 0.25f;
        for (std::size_t i = 0; i < 8; ++i) {
            lines[i][at[i]] = read[i] - sum + input[n] * (i & 1 ? -0.35f : 0.35f);
            at[i] = at[i] + 1 == lines[i].size() ? 0 : at[i] + 1;
        }
        if (keep) {
            out.left[n] += amount * (read[0] - read[2] + read[4] - read[7]);
            out.right[n] += amount * (read[1] - read[3] + read[5] - read[6]);
        }
    });
}

void addEcho(const std::vector<float>& input, Stereo& out, float seconds, float feedback, float amount, bool loop) {
    std::vector<float> left(std::max<std::size_t>(1, static_cast<std::size_t>(seconds * kRate))), right(left.size());
    std::size_t at = 0;
    float dulled = 0;
    // The logarithms count the passes until an echo is down to 0.001, about 10 at feedback 0.5.
    // The clamp keeps the divisor away from log(1) = 0.
    const float memory = seconds * 2 * (1 + std::log(0.001f) / std::log(std::clamp(feedback, 0.01f, 0.9f)));
    sweep(input.size(), loop, memory, [&](std::size_t n, bool keep) {
        const float l = left[at], r = right[at];
        dulled += 0.35f * (r - dulled);
        // Input enters on the left only, the left feeds the right, and the right, dulled, feeds
        // the left. The first repeat comes left at full strength, the second right at `feedback`.
        left[at] = input[n] + dulled * feedback;
        right[at] = l * feedback;
        at = at + 1 == left.size() ? 0 : at + 1;
        if (keep) {
            out.left[n] += l * amount;
            out.right[n] += r * amount;
        }
    });
}

float peak(std::span<const float> samples) {
    float most = 0;
    for (const float sample : samples) most = std::max(most, std::fabs(sample));
    return most;
}

float rms(std::span<const float> samples) {
    double sum = 0;
    for (const float sample : samples) sum += static_cast<double>(sample) * static_cast<double>(sample);
    return samples.empty() ? 0 : static_cast<float>(std::sqrt(sum / static_cast<double>(samples.size())));
}

} // namespace synth
