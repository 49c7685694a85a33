/*
 * Lets libsndfile decode a sound that is already in memory, through callbacks that act as a file.
 * The constructor opens the decoder and checks the format, then read() and seek() work on that one
 * position. factsOf() first tries to take the facts straight from the bytes of an Ogg Vorbis file
 * and opens a reader only if that fails.
 */
#include "engine/sound/SoundReader.h"

#include <algorithm>
#include <cstring>

#include <sndfile.h>

#include "engine/DataNode.h"

// libsndfile keeps this object's address for its callbacks, so it lives on the heap and must not
// move while `sound` is open.
struct SoundReader::File {
    ResourceBytes bytes;
    sf_count_t at = 0;
    SNDFILE* sound = nullptr;
    ~File() { sf_close(sound); }

    static sf_count_t length(void* self) { return static_cast<sf_count_t>(static_cast<File*>(self)->bytes.bytes.size()); }
    static sf_count_t seek(sf_count_t offset, int whence, void* self) {
        File& f = *static_cast<File*>(self);
        const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? f.at : length(self);
        return f.at = std::clamp<sf_count_t>(from + offset, 0, length(self));
    }
    static sf_count_t read(void* to, sf_count_t count, void* self) {
        File& f = *static_cast<File*>(self);
        // Asking for more than is left gives the rest, and 0 at the end.
        count = std::clamp<sf_count_t>(count, 0, length(self) - f.at);
        std::memcpy(to, f.bytes.bytes.data() + f.at, static_cast<std::size_t>(count));
        f.at += count;
        return count;
    }
    static sf_count_t write(const void*, sf_count_t, void*) { return 0; }
    static sf_count_t tell(void* self) { return static_cast<File*>(self)->at; }
};

SoundReader::SoundReader(const ResourceBytes& file) : file_(std::make_unique<File>()) {
    file_->bytes = file;
    SF_VIRTUAL_IO calls{File::length, File::seek, File::read, File::write, File::tell};
    SF_INFO info{};
    file_->sound = sf_open_virtual(&calls, SFM_READ, &info, file_.get());
    if (!file_->sound) throw DataError(file.file + ": " + sf_strerror(nullptr));
    const bool isLengthKnown = info.frames > 0 && info.frames != SF_COUNT_MAX;
    facts_ = {info.channels, info.samplerate, isLengthKnown ? info.frames : 0};
    // Throwing here still destroys `file_`, which closes the decoder.
    if (!facts_.canBePlayed()) throw DataError(file.file + ": sounds are mono or stereo");
}

SoundReader::~SoundReader() = default;

// An Ogg file's first page tells channels and rate, its last one how many samples came.
SoundFacts SoundReader::factsOf(const ResourceBytes& file) {
    // The first page has 27 bytes of header and one of segment table, hence 28; 7 bytes of mark
    // and 4 of version lead to the channels at 39.
    constexpr std::size_t kLastMark = 5, kSamples = 6, kCodec = 28, kChannels = 39, kRate = 40, kFirstPage = 58;
    const std::string_view text = file.text();
    auto number = [&](std::size_t at, std::size_t size) {
        // Lowest byte first in the file, so it is read from the back: 44 AC 00 00 (hex) gives
        // 44100.
        std::uint64_t value = 0;
        while (size--) value = value << 8 | static_cast<unsigned char>(text[at + size]);
        return static_cast<std::int64_t>(value);
    };
    if (text.size() > kFirstPage && text.starts_with("OggS") && text.substr(kCodec).starts_with("\1vorbis")) {
        // Starting 28 bytes before the end keeps the fields read below inside the text. The first
        // page matches at the latest, so something is found.
        const std::size_t last = text.rfind("OggS", text.size() - kCodec);
        const SoundFacts told{static_cast<int>(number(kChannels, 1)), static_cast<int>(number(kRate, 4)),
                              number(last + kSamples, 8)};
        // This bit marks the end of the stream. A file cut short lacks it and goes to the decoder.
        const bool whole = text[last + kLastMark] & 4;
        if (whole && told.canBePlayed() && told.frames > 0) return told;
    }
    return SoundReader(file).facts();
}

std::int64_t SoundReader::read(std::int16_t* samples, std::int64_t frames) {
    // `samples` needs room for frames times channels.
    return std::max<sf_count_t>(0, sf_readf_short(file_->sound, samples, frames));
}

void SoundReader::seek(std::int64_t frame) { sf_seek(file_->sound, frame, SEEK_SET); }
