#pragma once
// Decodes a sound file piece by piece.

#include <cstdint>
#include <memory>
#include <string>

#include "engine/io/Resources.h"

struct SoundFacts { // as a SoundReader tells them
    int channels = 0, rate = 0;
    std::int64_t frames = 0;
    bool operator==(const SoundFacts&) const = default;
};

class SoundReader {
public:
    explicit SoundReader(const ResourceBytes& file); // DataError when it is no sound that can be read
    ~SoundReader();
    static SoundFacts factsOf(const ResourceBytes& file); // mostly without setting a decoder up, which takes a millisecond
    int channels() const { return channels_; }            // 1 or 2
    int rate() const { return rate_; }                    // samples per second and channel
    std::int64_t frames() const { return frames_; }       // samples per channel; 0 when unknown
    std::int64_t read(std::int16_t* samples, std::int64_t frames); // fewer at the end, 0 after it
    void seek(std::int64_t frame);

private:
    struct File;
    std::unique_ptr<File> file_;
    int channels_ = 0, rate_ = 0;
    std::int64_t frames_ = 0;
};
