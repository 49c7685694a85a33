/*
 * Renders songs, an engine and a single looped note, and examines the samples directly. toneAt()
 * tells which pitch sounds in a stretch, and seam() tells whether a loop can be repeated without a
 * click. Songs are put together from text by song(), which lets the tests on faults change just
 * the chords or the flute's pattern.
 */
#include <gtest/gtest.h>

#include "MusicSong.h"
#include "SoundBake.h"
#include "SoundCarEngine.h"

namespace {

// Strength of one frequency in the samples.
float toneAt(const std::vector<float>& samples, double hertz) {
    double re = 0, im = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        // Correlating with both cosine and sine makes the result independent of where in its wave
        // the tone begins. The scaling below turns a pure sine of amplitude 1 into about 1.
        re += samples[i] * std::cos(2 * M_PI * hertz * static_cast<double>(i) / synth::kRate);
        im += samples[i] * std::sin(2 * M_PI * hertz * static_cast<double>(i) / synth::kRate);
    }
    return static_cast<float>(2 * std::sqrt(re * re + im * im) / static_cast<double>(samples.size()));
}

// The step from the last sample to the first, compared with the largest one inside: above 1 it would click.
float seam(const std::vector<float>& samples) {
    // Needs samples that are not all equal, since the largest step inside is the divisor.
    float inside = 0;
    for (std::size_t i = 1; i < samples.size(); ++i) inside = std::max(inside, std::fabs(samples[i] - samples[i - 1]));
    return std::fabs(samples.front() - samples.back()) / inside;
}

const char* const kInstruments = R"({
  "drum": {"volume": -6, "drum": true, "layers": [{"wave": "sine", "pitch": 100, "decay": 0.2}]},
  "flute": {"volume": -10, "layers": [{"wave": "sine", "release": 0.4}]}})";

// Both arguments go into the JSON as they are, so a quotation mark in them would break it. The
// drum's pattern is fixed.
std::string song(const std::string& chords, const std::string& pattern) {
    return R"({"bpm": 120, "key": "A minor",
        "instruments": {"drum": {"sound": "drum", "ducks": true}, "flute": {"sound": "flute", "low": "A4", "reverb": 0.3, "echo": 0.3}},
        "sections": [{"chords": ")" +
           chords + R"(", "parts": {
            "flute": ")" +
           pattern + R"(", "drum": "x...x...x...x..."}}]})";
}

TEST(Sound, SongPlaysTheWrittenNotesInALoopWithoutASeam) {
    const Description sounds = Description::parse(kInstruments, "Instruments.json");
    const MusicSong written(Description::parse(song("Am C", "1------- 5-------"), "song.json"), sounds);
    // At 120 beats a minute a bar of four beats lasts 2 s, and each of the two chords fills one
    // bar.
    EXPECT_NEAR(written.seconds(), 4, 0.001);
    const synth::Stereo played = written.render();
    // A and E over A minor, then C and G over C major.
    const std::size_t second = synth::kRate;
    // One note for each second, in order: the eight steps of "1-------" take 1 s, then "5-------"
    // takes the next.
    const float expected[] = {440, 659.26f, 523.25f, 783.99f};
    for (std::size_t bar = 0; bar < 4; ++bar) {
        // Takes the second half of each second, because the note before may still ring in the
        // first.
        const std::vector<float> part(played.left.begin() + static_cast<std::ptrdiff_t>(bar * second + second / 2),
                                      played.left.begin() + static_cast<std::ptrdiff_t>((bar + 1) * second));
        for (std::size_t other = 0; other < 4; ++other) {
            if (other == bar) continue;
            EXPECT_GT(toneAt(part, expected[bar]), 2 * toneAt(part, expected[other])) << bar << " " << other;
        }
    }
    EXPECT_LT(seam(played.left), 1);
    EXPECT_LT(synth::peak(played.left), 1);
    // Rendering again must give the very same samples, so no state may carry over from one call to
    // the next.
    EXPECT_EQ(played.left, written.render().left);
}

TEST(Sound, FaultsInSongsNameTheField) {
    const Description sounds = Description::parse(kInstruments, "Instruments.json");
    // Each pair is a song with one mistake and the field that the message has to name.
    const std::pair<std::string, std::string> faults[] = {{song("Am Hm", "1..."), "chords"},
                                                          {song("Am", "1.z."), "flute"},
                                                          {song("Am", "@gone"), "flute"},
                                                          {song("Am", "1...*99"), "flute"}};
    for (const auto& [text, field] : faults) {
        try {
            MusicSong(Description::parse(text, "song.json"), sounds);
            // Reached when the constructor accepts the song, which is the failure here.
            ADD_FAILURE() << text;
        } catch (const DescriptionError& error) {
            EXPECT_NE(std::string(error.what()).find("song.json:"), std::string::npos);
            EXPECT_NE(std::string(error.what()).find(field), std::string::npos) << error.what();
        }
    }
}

TEST(Sound, LoopsHaveNoSeam) {
    const Description engine = Description::parse(R"({"banks": "LRLLRLRR", "rpm": 2000, "rough": 0.3})", "engine");
    EXPECT_LT(seam(CarEngineSound::read(engine).render(1, 7)), 1);

    const std::vector<synth::Layer> layers{synth::Layer::read(Description::parse(
        R"({"wave": "saw", "pitch": 333.3, "voices": 3, "spread": 30, "vibrato": 0.4, "filter": "low", "cutoff": 2000})",
        "layer"))};
    synth::Note note;
    // The output has exactly the length of the loop. With a pitch of 333.3, three spread voices
    // and a vibrato, a note would hardly end where it began by chance, so the check rests on
    // renderNote() closing the loop.
    note.loop = 20000;
    synth::Stereo out(note.loop);
    synth::renderNote(layers, note, out);
    EXPECT_LT(seam(out.left), 1);
}

} // namespace
