#pragma once
// Decodes a sound file piece by piece.

#include <cstdint>
#include <memory>
#include <string>

#include "engine/io/Resources.h"

struct SoundFacts {
    int channels = 0;        // 1 or 2
    int rate = 0;            // samples per second and channel
    std::int64_t frames = 0; // samples per channel; 0 when unknown
    bool canBePlayed() const { return (channels == 1 || channels == 2) && rate >= 1000; }
    bool operator==(const SoundFacts&) const = default;
};

class SoundReader {
public:
    explicit SoundReader(const ResourceBytes& file); // DataError when it is no sound that can be read
    ~SoundReader();
    static SoundFacts factsOf(const ResourceBytes& file); // mostly without setting a decoder up, which takes a millisecond
    const SoundFacts& facts() const { return facts_; }
    std::int64_t read(std::int16_t* samples, std::int64_t frames); // fewer at the end, 0 after it
    void seek(std::int64_t frame);

private:
    struct File;
    std::unique_ptr<File> file_;
    SoundFacts facts_;
};
