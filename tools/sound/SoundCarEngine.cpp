/*
 * Builds the loop of an engine at one steady speed from its single blows. read() takes and checks
 * the figures; render() lays one pulse of pressure for each firing on the track of its bank, sends
 * each bank through a ringing pipe, and adds resonances and whine before the last distortion and
 * filters. Each step wraps round the end and whole engine cycles fill the length, so the end runs
 * on into the beginning.
 */
#include "SoundCarEngine.h"

#include <algorithm>
#include <cmath>

#include "SoundSynth.h"

CarEngineSound CarEngineSound::read(const Description& from) {
    CarEngineSound engine;
    engine.banks = from.text("banks");
    // The length of the text is the number of cylinders and its order that of the blows. An empty
    // one would make render() divide by zero.
    if (engine.banks.empty() || engine.banks.find_first_not_of("LR") != std::string::npos)
        from.fail("banks", "must hold an L or R for each cylinder");
    engine.rpm = from.numberIn("rpm", 500, 12000);
    engine.rough = from.numberIn("rough", 0, 1, engine.rough);
    engine.punch = from.numberIn("punch", 0.02f, 1, engine.punch);
    engine.hiss = from.numberIn("hiss", 0, 1, engine.hiss);
    engine.pipes = from.vec2("pipes", engine.pipes);
    if (std::min(engine.pipes.x, engine.pipes.y) < 0.0005f || std::max(engine.pipes.x, engine.pipes.y) > 0.1f)
        from.fail("pipes", "must lie in 0.0005 to 0.1 s");
    engine.ring = from.numberIn("ring", 0, 0.95f, engine.ring);
    engine.body = from.rows("body");
    engine.whine = from.rows("whine");
    for (const auto* list : {&engine.body, &engine.whine})
        for (const std::vector<float>& row : *list)
            if (row.size() != 2) from.fail(list == &engine.body ? "body" : "whine", "must be a list of pairs");
    engine.drive = from.numberIn("drive", 0, 20, engine.drive);
    return engine;
}

std::vector<float> CarEngineSound::render(float seconds, std::uint32_t seed) const {
    const auto size = static_cast<std::size_t>(seconds * synth::kRate);
    const auto cylinders = static_cast<std::uint32_t>(banks.size());
    // A four-stroke engine needs two turns for one cycle of all cylinders.
    const auto cycles = std::max(1u, static_cast<std::uint32_t>(std::lround(seconds * rpm / 120)));
    const float between = static_cast<float>(size) / static_cast<float>(cycles * cylinders); // samples from blow to blow

    std::vector<float> blows[2] = {std::vector<float>(size), std::vector<float>(size)};
    for (std::uint32_t i = 0; i < cycles * cylinders; ++i) {
        const std::uint32_t cylinder = i % cylinders;
        // Noise by cylinder returns in each cycle and gives the engine its own uneven beat; the
        // weaker noise by blow varies from one cycle to the next.
        const float strength = 1 + rough * synth::hashNoise(cylinder, seed) + 0.25f * rough * synth::hashNoise(i, seed + 1);
        const float shift = 0.12f * rough * synth::hashNoise(cylinder, seed + 2) + 0.03f * rough * synth::hashNoise(i, seed + 3);
        // The half step leaves room for a negative shift, so the first blow does not begin before
        // sample 0.
        const float begin = (static_cast<float>(i) + 0.5f + shift) * between;
        const float fade = punch * between;
        const auto first = static_cast<std::size_t>(begin);
        std::vector<float>& bank = blows[banks[cylinder] == 'R'];
        for (std::size_t n = 0; n < static_cast<std::size_t>(fade * 6); ++n) {
            // Measured from the exact begin, not from the whole sample: for 100.4 the first t is
            // 0.6 / fade. Otherwise rounding would make the beat jitter.
            const float t = (static_cast<float>(n) + 1 - (begin - static_cast<float>(first))) / fade;
            // Peaks at t = 1 / 2.2 and has almost vanished by t = 6, where the loop ends.
            const float pressure = t * std::exp(1 - t * 2.2f);
            bank[(first + n) % size] +=
                strength * pressure * (1 + hiss * 2 * synth::hashNoise(static_cast<std::uint32_t>(n), seed + 10 + i));
        }
    }

    std::vector<float> sum(size);
    for (int side = 0; side < 2; ++side) {
        // A ring buffer as long as the wave's way through the pipe; the value at `at` is the
        // oldest one, written one such length ago.
        std::vector<float> pipe(std::max<std::size_t>(2, static_cast<std::size_t>(pipes[side] * synth::kRate)));
        std::size_t at = 0;
        float dull = 0;
        for (std::size_t n = 0; n < size * 2; ++n) { // first round: the pipe begins to ring
            dull += 0.45f * (pipe[at] - dull);       // open end: the wave comes back turned over and duller
            const float out = blows[side][n % size] - ring * dull;
            pipe[at] = out;
            at = at + 1 == pipe.size() ? 0 : at + 1;
            // Only the second round is kept. It starts with the ringing left over from the end of
            // the first, as the loop will when it repeats.
            if (n >= size) sum[n - size] += out;
        }
    }
    // The loop below runs backwards so that each step still finds its neighbour unchanged. It
    // overwrites the last sample first, which sample 0 needs as its forerunner.
    const float before = sum.back();
    // Heard from outside, a pipe's end gives off the change of pressure, not the pressure.
    for (std::size_t n = size; n-- > 1;) sum[n] -= 0.96f * sum[n - 1];
    sum[0] -= 0.96f * before;
    synth::highPass(sum, 40, true);
    synth::lowPass(sum, 1500, true); // bodywork and road swallow the hiss

    std::vector<float> out = sum;
    for (const std::vector<float>& resonance : body) {
        // Each band is cut from `sum`, not from `out`, so the resonances do not feed each other.
        std::vector<float> band = sum;
        synth::bandPass(band, resonance[0], 0.75f, true);
        for (std::size_t n = 0; n < size; ++n) out[n] += band[n] * resonance[1];
    }
    const float loud = std::max(1e-6f, synth::rms(out));
    // Brings the engine to an rms of 0.5, so the whine's share and the distortion do not depend on
    // how strong the blows came out.
    for (float& sample : out) sample /= loud * 2;
    for (const std::vector<float>& tone : whine) {
        // The first number counts periods per turn, with two turns to a cycle. Rounding makes the
        // tone fit the loop: 7.125 over 25 cycles is 356.25 and becomes 356.
        const double periods = std::round(static_cast<double>(tone[0]) * cycles * 2);
        for (std::size_t n = 0; n < size; ++n)
            out[n] += tone[1] *
                      static_cast<float>(std::sin(2 * static_cast<double>(kPi) *
                                                  std::fmod(periods * static_cast<double>(n) / static_cast<double>(size), 1.0)));
    }
    synth::saturate(out, drive);
    synth::lowPass(out, 2000, true); // at full speed three times that: what lies above tires the ear, and is the music's
    synth::lowPass(out, 3500, true);
    return out;
}
