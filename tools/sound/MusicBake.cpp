// Songs: data/Music/NAME.json becomes the stereo clip "Music/NAME". All of them play the instruments of Instruments.json.

#include "MusicSong.h"
#include "SoundBake.h"

BakeKind musicKind() {
    return {"song", "Music", ".json", [](const Description& file, BakeOutput& output) {
                // Instruments.json lies in the songs' folder and so arrives here like a song; it
                // is only checked and gives no clip.
                if (file.name() == "Instruments") {
                    MusicSong::checkInstruments(file);
                    return;
                }
                const Description sounds =
                    Description::read(output.dependsOn("Music/Instruments.json"), "data/Music/Instruments.json");
                const synth::Stereo song = MusicSong(file, sounds).render();
                // Has to follow render(), which still reads "room", "echoSteps" and "loudness"
                // from the song.
                file.checkAllRead();
                // Left and right alternate: moment i fills places 2i and 2i + 1, hence twice the
                // song's size.
                std::vector<float> samples(song.size() * 2);
                for (std::size_t i = 0; i < song.size(); ++i) {
                    samples[2 * i] = song.left[i];
                    samples[2 * i + 1] = song.right[i];
                }
                output.sound("Music/" + file.name() + ".ogg", samples, synth::kRate, 2);
            }};
}
