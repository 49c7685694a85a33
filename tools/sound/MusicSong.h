#pragma once
// A song written as text: chords, patterns of sixteenth notes and instruments, rendered to a stereo loop without a seam.
//
// Patterns: one character per sixteenth.
//   .      rest                    -      the note before goes on
//   x X o  a hit: normal, loud, soft (drums; pitched instruments play the root)
//   1..9 a..f  steps of the scale, 1 = root, 8 = octave, f = two octaves
//   C      the whole chord, laid close to the notes before
//   P      root, fifth and octave
// Blanks may group them; "x...*4" repeats a group, "@name" stands for a text of "words" above. A pattern shorter than its
// section starts again.

#include <array>
#include <map>
#include <string>
#include <vector>

#include "SoundSynth.h"

struct MusicChord {
    int root = 0;                                   // semitones above C, 0..11
    std::array<int, 7> steps{0, 2, 3, 5, 7, 8, 10}; // semitones of its scale above the root
    bool seventh = false;
    std::vector<int> tones() const; // semitones above C
};

struct MusicInstrument {
    std::vector<synth::Layer> layers;
    float drive = 0, cabinet = 0;         // distortion of all notes together, Hz above which a loudspeaker would not sound
    float volume = -12;                   // dB of its louder moments in the mix
    float pan = 0;                        // -1 left .. 1 right
    int low = 48;                         // lowest note it plays, as a key number (60 = middle C)
    bool drum = false;                    // sounds the same whatever the chord
    bool melody = false;                  // steps count from the key, not from the chord
    float length = 1;                     // played part of each note's time
    float reverb = 0, echo = 0, duck = 0; // 0..1; duck: how far the bass drum pushes it down
    bool ducks = false;                   // this is the bass drum
};

class MusicSong {
public:
    MusicSong(const Description& song, const Description& sounds); // `sounds`: the shared instruments
    synth::Stereo render() const;
    static void checkInstruments(const Description& sounds); // faults in instruments that no song plays yet, too
    float seconds() const { return static_cast<float>(steps_) * stepSeconds_; }

private:
    struct Event {
        std::size_t instrument;
        int step, length; // sixteenths
        std::vector<int> keys;
        float volume, bright;
    };
    void readSection(const Description& section);
    void readPart(const Description& section, const Description& parts, const std::string& name, std::size_t instrument,
                  const std::vector<MusicChord>& chords);
    std::string expanded(const Description& from, std::string_view key, const std::string& text) const;
    MusicChord chordOf(const Description& from, std::string_view key, const std::string& name) const;
    void renderTrack(std::size_t instrument, synth::Stereo& track) const;
    std::size_t sampleOf(int step) const;

    Description song_;
    std::vector<std::string> names_;
    std::vector<MusicInstrument> instruments_;
    std::map<std::string, std::string> words_;
    std::vector<Event> events_;
    std::array<int, 7> scale_{};
    int tonic_ = 0, steps_ = 0;
    float stepSeconds_ = 0.125f, swing_ = 0;
};
