/*
 * Turns a song's text into a stereo loop in two stages. The constructor settles tempo and key,
 * then words, then instruments, and last the sections, which need all of these. What comes out is
 * one flat list of events, counted in sixteenths from the beginning of the song. render() plays
 * that list one instrument at a time into a track, brings the track to its volume and mixes it,
 * then adds echo, reverb and the final loudness. Whatever sounds beyond the end is carried round
 * into the beginning.
 */
#include "MusicSong.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace {

// Moves `at` past the letter and its signs, so the caller finds the octave or the kind of chord
// there. The + 12 brings "Cb" from -1 to 11, and the remainder brings "B#" from 12 to 0.
int noteOf(std::string_view text, std::size_t& at) { // "F#" -> 6; -1 when it is none
    constexpr std::array<int, 7> white{9, 11, 0, 2, 4, 5, 7};
    if (at >= text.size() || text[at] < 'A' || text[at] > 'G') return -1;
    int note = white[static_cast<std::size_t>(text[at++] - 'A')];
    for (; at < text.size() && (text[at] == '#' || text[at] == 'b'); ++at) note += text[at] == '#' ? 1 : -1;
    return (note + 12) % 12;
}

int keyOf(const Description& from, std::string_view key, const std::string& text) { // "E2" -> 40
    std::size_t at = 0;
    const int note = noteOf(text, at);
    // Exactly one digit must be left after the note, so keys run from 12 for "C0" to 119 for "B8".
    if (note < 0 || at + 1 != text.size() || text[at] < '0' || text[at] > '8')
        from.fail(key, "must be a note with its octave, like \"F#2\"");
    return note + 12 * (text[at] - '0' + 1);
}

// A remainder in C++ keeps the sign, so it is lifted by 12 and taken again. For note 9 from 40 on:
// -31 % 12 is -7, plus 12 is 5, which gives 45. The result lies in low..low + 11.
int atLeast(int note, int low) { return low + ((note - low) % 12 + 12) % 12; } // lowest such note from `low` on

// Key 69 is the A of 440 Hz and 12 keys double the pitch, so key 60 gives about 261.6 Hz.
float hertz(int key) { return 440 * std::exp2(static_cast<float>(key - 69) / 12); }

// Serves both the check of the shared file and the songs. It fills only what belongs to the sound
// itself; pan, range and effects are set by the song afterwards.
MusicInstrument readSound(const Description& sound) {
    MusicInstrument instrument;
    for (const Description& layer : sound.list("layers")) instrument.layers.push_back(synth::Layer::read(layer));
    if (instrument.layers.empty()) sound.fail("layers", "an instrument needs one at least");
    instrument.drum = sound.flag("drum");
    instrument.drive = sound.numberIn("drive", 0, 50, 0);
    instrument.cabinet = sound.numberIn("cabinet", 0, 20000, 0);
    instrument.volume = sound.numberIn("volume", -60, 0);
    return instrument;
}

// Of its louder moments: nine tenths of the time in which it plays at all are softer.
float loudness(const synth::Stereo& track) {
    // A tenth of a second; a shorter rest at the end of the track is not measured.
    const std::size_t window = synth::kRate / 10;
    std::vector<float> levels;
    for (std::size_t i = 0; i + window <= track.size(); i += window) {
        const float l = synth::rms(std::span(track.left).subspan(i, window)),
                    r = synth::rms(std::span(track.right).subspan(i, window));
        // Silent windows are left out, so an instrument that plays in one section only is not
        // taken for a soft one and made too loud.
        if (l + r > 1e-4f) levels.push_back(std::sqrt((l * l + r * r) / 2));
    }
    // A silent track counts as 1, because render() divides by this value.
    if (levels.empty()) return 1;
    // With 20 levels this is index 18, the second loudest; with a single one it is index 0. The
    // index stays below the size, and nth_element puts the right value there without sorting the
    // rest.
    const auto loud = levels.begin() + static_cast<std::ptrdiff_t>(levels.size() * 9 / 10);
    std::nth_element(levels.begin(), loud, levels.end());
    return *loud;
}

} // namespace

void MusicSong::checkInstruments(const Description& sounds) {
    // The instruments read here are dropped; only the complaints of readSound() matter.
    for (const auto& [name, sound] : sounds.members()) readSound(sound);
    sounds.checkAllRead();
}

// Index 2 is the third, 4 the fifth, 6 the seventh. The sums may pass 11, as in 9, 12, 16 for A
// minor; atLeast() moves them into range later.
std::vector<int> MusicChord::tones() const {
    std::vector<int> tones{root, root + steps[2], root + steps[4]};
    if (seventh) tones.push_back(root + steps[6]);
    return tones;
}

MusicSong::MusicSong(const Description& song, const Description& sounds) : song_(song) {
    // A beat has four sixteenths, so one lasts 60 / 4 / bpm seconds: 0.125 s at 120 bpm.
    stepSeconds_ = 15 / song.numberIn("bpm", 40, 240);
    // As part of a sixteenth; sampleOf() delays every second step by it.
    swing_ = song.numberIn("swing", 0, 0.5f, 0);

    std::istringstream key(song.text("key"));
    std::string note, mode;
    key >> note >> mode;
    std::size_t at = 0;
    tonic_ = noteOf(note, at);
    const std::map<std::string, std::array<int, 7>> modes{{"minor", {0, 2, 3, 5, 7, 8, 10}},
                                                          {"major", {0, 2, 4, 5, 7, 9, 11}},
                                                          {"dorian", {0, 2, 3, 5, 7, 9, 10}},
                                                          {"phrygian", {0, 1, 3, 5, 7, 8, 10}},
                                                          {"mixolydian", {0, 2, 4, 5, 7, 9, 10}}};
    if (tonic_ < 0 || !modes.contains(mode))
        song.fail("key", "must be a note and major, minor, dorian, phrygian or mixolydian, like \"F# minor\"");
    scale_ = modes.at(mode);

    if (song.has("words")) {
        const Description words = song.part("words");
        // A word is expanded before it is stored, so it can use only words stored earlier. It can
        // therefore never contain itself, and expanded() needs no recursion.
        for (const std::string& name : words.keys()) words_[name] = expanded(words, name, words.text(name));
    }
    for (const auto& [name, from] : song.part("instruments").members()) {
        const std::string soundName = from.text("sound");
        if (!sounds.has(soundName)) from.fail("sound", "no such instrument: " + soundName);
        const Description sound = sounds.part(soundName);
        MusicInstrument instrument = readSound(sound);
        // Both are decibels and add up: a shared -12 with 3 in the song plays at -9.
        instrument.volume += from.numberIn("volume", -40, 20, 0);
        instrument.pan = from.numberIn("pan", -1, 1, 0);
        instrument.low = keyOf(from, "low", from.text("low", "C3"));
        instrument.melody = from.flag("melody");
        instrument.length = from.numberIn("length", 0.05f, 2, 1);
        instrument.reverb = from.numberIn("reverb", 0, 1, 0);
        instrument.echo = from.numberIn("echo", 0, 1, 0);
        instrument.duck = from.numberIn("duck", 0, 1, 0);
        instrument.ducks = from.flag("ducks");
        // names_ and instruments_ grow together; the common index is also the number that each
        // event carries.
        names_.push_back(name);
        instruments_.push_back(std::move(instrument));
    }
    // Must come last: the patterns need the scale, the words and the range of each instrument.
    for (const Description& section : song.list("sections")) readSection(section);
    // Without steps the loop would have no samples, and render() takes remainders by its size.
    if (steps_ == 0) song.fail("sections", "must hold at least one section with chords");
}

// Replaces "@name" by its words and "group*3" by three groups, with a blank after each.
std::string MusicSong::expanded(const Description& from, std::string_view key, const std::string& text) const {
    std::istringstream groups(text);
    std::string group, result;
    while (groups >> group) {
        int times = 1;
        if (const std::size_t star = group.find('*'); star != std::string::npos) {
            times = std::atoi(group.c_str() + star + 1);
            // The count is cut off before the word is looked up, so "@riff*2" repeats all groups
            // of that word. Text that is no number gives 0 and is refused as well.
            group.resize(star);
            if (times < 1 || times > 64) from.fail(key, "repeats must lie between 1 and 64");
        }
        if (!group.empty() && group[0] == '@') {
            const auto word = words_.find(group.substr(1));
            if (word == words_.end()) from.fail(key, "no such word above: " + group);
            group = word->second;
        }
        // A word already ends in a blank, so two may follow each other. That does no harm, since
        // chords are split at blanks and patterns drop them.
        for (int i = 0; i < times; ++i) result += group + ' ';
    }
    return result;
}

// Splits a name like "F#m7" into root 6 and kind "m7", then works out seven steps above the root
// for the digits in patterns.
MusicChord MusicSong::chordOf(const Description& from, std::string_view key, const std::string& name) const {
    std::size_t at = 0;
    MusicChord chord;
    chord.root = noteOf(name, at);
    struct Kind {
        int third, fifth, seventh;
    };
    // Semitones above the root; a seventh of 0 means that the chord has none.
    const std::map<std::string, Kind> kinds{{"", {4, 7, 0}},      {"m", {3, 7, 0}},   {"7", {4, 7, 10}},
                                            {"maj7", {4, 7, 11}}, {"m7", {3, 7, 10}}, {"sus4", {5, 7, 0}},
                                            {"sus2", {2, 7, 0}},  {"dim", {3, 6, 0}}, {"m7b5", {3, 6, 10}}};
    const auto kind = kinds.find(name.substr(std::min(at, name.size())));
    if (chord.root < 0 || kind == kinds.end()) from.fail(key, "no such chord: " + name);
    // The steps between the chord's own tones come from the song's scale, as far as the root lies in it.
    const int above = (chord.root - tonic_ + 12) % 12;
    const auto place = std::find(scale_.begin(), scale_.end(), above);
    if (place != scale_.end()) {
        const auto first = static_cast<std::size_t>(place - scale_.begin());
        // Begins the scale anew at the root. In A minor a C lies 3 above the tonic, at index 2, so
        // 3 5 7 8 10 0 2 become 0 2 4 5 7 9 11.
        for (std::size_t i = 0; i < 7; ++i) chord.steps[i] = (scale_[(first + i) % 7] - above + 12) % 12;
    } else if (kind->second.third == 4) {
        chord.steps = {0, 2, 4, 5, 7, 9, 10};
    }
    // The chord's name wins over the scale: an E in A minor gets its major third here. Without a
    // seventh in the name, steps[6] stays that of the scale.
    chord.steps[2] = kind->second.third;
    chord.steps[4] = kind->second.fifth;
    chord.seventh = kind->second.seventh > 0;
    if (chord.seventh) chord.steps[6] = kind->second.seventh;
    return chord;
}

void MusicSong::readSection(const Description& section) {
    std::vector<MusicChord> chords; // one per sixteenth
    const int shift = section.integer("shift", 0);
    std::istringstream bars(expanded(section, "chords", section.text("chords")));
    std::string bar;
    while (bars >> bar) {
        std::vector<MusicChord> inBar;
        std::istringstream names(bar); // "Am,G": half a bar each
        std::string name;
        while (std::getline(names, name, ',')) inBar.push_back(chordOf(section, "chords", name));
        if (16 % inBar.size() != 0) section.fail("chords", "a bar holds 1, 2, 4 or 8 chords");
        // With two chords, steps 0 to 7 take the first and 8 to 15 the second.
        for (std::size_t step = 0; step < 16; ++step) chords.push_back(inBar[step * inBar.size() / 16]);
    }
    // Shifted only after chordOf() has compared the roots with the unshifted key. The steps count
    // from the root, so they move along. Root 9 shifted by -10 gives -1 and then 11.
    for (MusicChord& chord : chords) chord.root = ((chord.root + shift) % 12 + 12) % 12;

    const Description parts = section.part("parts");
    // An instrument without a pattern here rests for the section.
    for (std::size_t i = 0; i < names_.size(); ++i)
        if (parts.has(names_[i])) readPart(section, parts, names_[i], i, chords);
    // Raised after all parts are read, because readPart() takes steps_ as the first step of the
    // current section.
    steps_ += static_cast<int>(chords.size());
}

// Turns one pattern into events. The pattern runs round until the section ends, and each sign that
// is neither rest nor hold becomes one event with its keys already settled.
void MusicSong::readPart(const Description& section, const Description& parts, const std::string& name, std::size_t number,
                         const std::vector<MusicChord>& chords) {
    const MusicInstrument& instrument = instruments_[number];
    std::string pattern = expanded(parts, name, parts.text(name));
    // Blanks must go first, for the position in the text is the position in time.
    std::erase(pattern, ' ');
    if (pattern.empty()) parts.fail(name, "must hold a pattern");
    // "sweep": {"lead": [0.3, 1]}: the instrument opens over the section.
    std::vector<float> sweep;
    if (section.has("sweep")) sweep = section.part("sweep").numbers(name);
    const int tonic = ((tonic_ + section.integer("shift", 0)) % 12 + 12) % 12;

    for (std::size_t step = 0; step < chords.size(); ++step) {
        const char sign = pattern[step % pattern.size()];
        // A "-" is counted by the note before it; after a rest or at the section's start it stays
        // silent.
        if (sign == '.' || sign == '-') continue;
        Event event{number, steps_ + static_cast<int>(step), 1, {}, step % 4 == 0 ? 1.0f : 0.86f, 1};
        // A note may be held past the end of a pattern into its next round, but not past the
        // section. It keeps the chord of its first step even when the chord changes meanwhile.
        while (step + static_cast<std::size_t>(event.length) < chords.size() &&
               pattern[(step + static_cast<std::size_t>(event.length)) % pattern.size()] == '-')
            ++event.length;
        if (sweep.size() == 2)
            event.bright = sweep[0] * std::pow(sweep[1] / sweep[0], static_cast<float>(step) / static_cast<float>(chords.size()));

        const MusicChord& chord = chords[step];
        const int root = atLeast(chord.root, instrument.low);
        if (sign == 'C') {
            // Each tone is placed for itself within the octave above `low`, so chords stay close
            // together. A minor from 48 on becomes 57, 48, 52.
            for (const int tone : chord.tones()) event.keys.push_back(atLeast(tone, instrument.low));
        } else if (sign == 'P') {
            event.keys = {root, root + chord.steps[4], root + 12};
        } else if (sign == 'x' || sign == 'X' || sign == 'o') {
            // Drums have one fixed key, so a change of chord does not retune them.
            event.keys = {instrument.drum ? 60 : root};
            event.volume = sign == 'X' ? 1.0f : sign == 'x' ? 0.8f : 0.42f;
        } else if ((sign >= '1' && sign <= '9') || (sign >= 'a' && sign <= 'f')) {
            // Counts from 0: "1" is 0, "9" is 8, "a" is 9. Seven steps make an octave, so "a" is
            // step 2 plus 12 semitones.
            const int above = sign <= '9' ? sign - '1' : sign - 'a' + 9;
            const std::array<int, 7>& steps = instrument.melody ? scale_ : chord.steps;
            event.keys = {(instrument.melody ? atLeast(tonic, instrument.low) : root) +
                          steps[static_cast<std::size_t>(above % 7)] + 12 * (above / 7)};
        } else {
            parts.fail(name, std::string("no such sign in a pattern: ") + sign);
        }
        events_.push_back(std::move(event));
    }
}

// Counts from the beginning of the song each time, so rounding does not add up from step to step.
// With swing 0.5 at 120 bpm, step 1 falls at 0.1875 s instead of 0.125.
std::size_t MusicSong::sampleOf(int step) const {
    const float late = step % 2 ? swing_ : 0;
    return static_cast<std::size_t>((static_cast<double>(step) + static_cast<double>(late)) * static_cast<double>(stepSeconds_) *
                                    synth::kRate);
}

void MusicSong::renderTrack(std::size_t number, synth::Stereo& track) const {
    const MusicInstrument& instrument = instruments_[number];
    // render() hands in the same buffer for each instrument, so the last one's sound must be wiped
    // out.
    std::fill(track.left.begin(), track.left.end(), 0.0f);
    std::fill(track.right.begin(), track.right.end(), 0.0f);
    synth::Stereo note;
    std::uint32_t count = 0;
    for (const Event& event : events_) {
        if (event.instrument != number) continue;
        synth::Note played;
        played.length = static_cast<float>(event.length) * stepSeconds_ * instrument.length;
        // Varies the volume a little from note to note. The count covers this instrument alone, so
        // changes to other parts leave it as it was.
        played.volume = event.volume * (1 + 0.05f * synth::hashNoise(++count, 5));
        played.bright = event.bright;
        // Leaves room for what sounds on after the note's own length.
        const auto length = static_cast<std::size_t>((played.length + synth::noteTail(instrument.layers)) * synth::kRate);
        note.left.assign(length, 0);
        note.right.assign(length, 0);
        for (const int key : event.keys) {
            played.pitch = hertz(key);
            played.seed = static_cast<std::uint32_t>(number * 131 + static_cast<std::size_t>(key));
            synth::renderNote(instrument.layers, played, note);
        }
        // Distortion depends on the sum, so all keys of a chord must be in the buffer first.
        // Separate events are distorted each for itself, even where they overlap.
        for (std::vector<float>* side : {&note.left, &note.right}) {
            if (instrument.drive > 0) synth::saturate(*side, instrument.drive);
            if (instrument.cabinet > 0) synth::lowPass(*side, instrument.cabinet, false);
        }
        std::size_t at = sampleOf(event.step) % track.size();
        for (std::size_t i = 0; i < length; ++i) {
            track.left[at] += note.left[i];
            track.right[at] += note.right[i];
            at = at + 1 == track.size() ? 0 : at + 1; // what sounds on at the end sounds into the beginning
        }
    }
}

synth::Stereo MusicSong::render() const {
    // An even step has no swing, which would otherwise lengthen the loop.
    const std::size_t size = sampleOf(steps_ - steps_ % 2);
    synth::Stereo mix(size);
    std::vector<float> reverb(size), echo(size), push(size); // push: how far the bass drum presses the others down, 0..1
    for (const Event& event : events_) {
        if (!instruments_[event.instrument].ducks) continue;
        // Each hit presses for 0.3 s and wraps round the end like the notes.
        const std::size_t from = sampleOf(event.step), length = synth::kRate * 3 / 10;
        for (std::size_t i = 0; i < length; ++i) {
            const float left = 1 - static_cast<float>(i) / static_cast<float>(length);
            float& value = push[(from + i) % size];
            // Rises over 150 samples to avoid a click, then falls as a square: halfway 0.25 is
            // left. Taking the larger value instead of the sum keeps close hits from passing 1, so
            // the factor below cannot turn negative.
            value = std::max(value, event.volume * left * left * std::min(1.0f, static_cast<float>(i) / 150));
        }
    }

    synth::Stereo track(size);
    for (std::size_t i = 0; i < instruments_.size(); ++i) {
        const MusicInstrument& instrument = instruments_[i];
        renderTrack(i, track);
        // Decibels become a factor, -20 dB being 0.1. A track with loudness 0.2 then gets a gain
        // of 0.5.
        const float gain = std::pow(10.0f, instrument.volume / 20) / loudness(track);
        // The squares of both sides add up to 2 wherever the instrument stands, so panning keeps
        // its power. The middle gives 1 and 1, pan 0.5 about 0.71 and 1.22.
        const float left = gain * std::sqrt(1 - instrument.pan), right = gain * std::sqrt(1 + instrument.pan);
        for (std::size_t n = 0; n < size; ++n) {
            const float duck = 1 - instrument.duck * push[n];
            const float l = track.left[n] * left * duck, r = track.right[n] * right * duck;
            mix.left[n] += l;
            mix.right[n] += r;
            // Taken after volume, pan and ducking, so the effects follow the instrument's place in
            // the mix.
            reverb[n] += (l + r) * instrument.reverb;
            echo[n] += (l + r) * instrument.echo;
        }
    }

    const std::vector<float> room = song_.has("room") ? song_.numbers("room") : std::vector<float>{2.2f, 0.6f}; // s, brightness
    if (room.size() != 2) song_.fail("room", "must be [seconds, brightness]");
    const float echoSteps = song_.numberIn("echoSteps", 1, 16, 3);
    // The deep tones are taken out of what feeds the effects only; in the mix itself they stay.
    synth::highPass(reverb, 220, true);
    synth::highPass(echo, 250, true);
    // The delay is counted in sixteenths to stay in time: 3 steps at 120 bpm are 0.375 s. Echo and
    // reverb have inputs of their own, so the echoes get no reverb.
    synth::addEcho(echo, mix, stepSeconds_ * echoSteps, 0.5f, 0.5f, true);
    synth::addReverb(reverb, mix, room[0], room[1], 0.5f, true);
    synth::highPass(mix.left, 28, true);
    synth::highPass(mix.right, 28, true);

    // Every song comes out equally loud; peaks are rounded off.
    const float loud = std::sqrt((std::pow(synth::rms(mix.left), 2.0f) + std::pow(synth::rms(mix.right), 2.0f)) / 2);
    // The lower bound keeps a silent song from dividing by zero.
    const float gain = std::pow(10.0f, song_.numberIn("loudness", -40, -6, -16) / 20) / std::max(loud, 1e-6f);
    for (std::vector<float>* side : {&mix.left, &mix.right})
        for (float& sample : *side) {
            const float x = sample * gain, over = std::fabs(x) - 0.5f;
            // Up to 0.5 nothing changes; above, the curve goes on with the same slope and stays
            // within 0.84. A value of 1 comes out at about 0.81.
            sample = over <= 0 ? x : std::copysign(0.5f + 0.34f * std::tanh(over / 0.34f), x);
        }
    return mix;
}
