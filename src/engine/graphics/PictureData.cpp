/*
 * Stores RGBA pictures with their mipmaps in a run-length form and builds those mipmaps by
 * repeated halving. Encoding writes three header numbers, then the packed pixels, then the packed
 * mipmaps. Neither packed block stores its length: decoding derives both sizes from width and
 * height and unpacks until each buffer is full, so the order and the size formula must agree on
 * both sides.
 */
#include "engine/graphics/PictureData.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace {

constexpr std::uint32_t kPictureMagic = 0x31434950; // "PIC1"
constexpr std::size_t kHead = 3;                    // numbers before the pixels
constexpr std::uint32_t kRun = 0x80000000;          // in a count: one pixel follows, so many times; else so many different ones
constexpr std::uint32_t kLargestStored = 8192;

// Counts the pixels of all levels under the full picture, down to 1 by 1: for 4 by 2 that is 2 * 1
// + 1 * 1 = 3. A side that has reached 1 stays there while the other goes on halving.
std::size_t pixelsBelow(std::size_t width, std::size_t height) {
    std::size_t sum = 0;
    while (width > 1 || height > 1) {
        width = std::max<std::size_t>(width / 2, 1);
        height = std::max<std::size_t>(height / 2, 1);
        sum += width * height;
    }
    return sum;
}

// Seven pixels A A A A A B C become five words: kRun | 5, A, 2, B, C. The largest picture that
// decodeSize accepts has 8192 * 8192 = 2^26 pixels, so a count stays clear of the kRun bit.
void pack(const std::vector<std::uint8_t>& bytes, std::vector<std::uint32_t>& out) {
    std::vector<std::uint32_t> pixels(bytes.size() / 4);
    if (pixels.empty()) return;
    std::memcpy(pixels.data(), bytes.data(), pixels.size() * 4);
    auto runAt = [&](std::size_t i) {
        std::size_t end = i + 1;
        while (end < pixels.size() && pixels[end] == pixels[i]) ++end;
        return end - i;
    };
    for (std::size_t i = 0; i < pixels.size();) {
        // A run of 3 takes two words instead of three, but splitting a stretch of different pixels
        // can cost another count, which eats the gain. From 4 on, it pays.
        if (std::size_t run = runAt(i); run > 3) {
            out.push_back(kRun | static_cast<std::uint32_t>(run));
            out.push_back(pixels[i]);
            i += run;
            continue;
        }
        std::size_t end = i;
        // Short runs are swallowed whole. The run at `i` is known to be 3 or less here, so `end`
        // moves at least once and the outer loop always advances.
        for (std::size_t run; end < pixels.size() && (run = runAt(end)) <= 3;) end += run;
        out.push_back(static_cast<std::uint32_t>(end - i));
        out.insert(out.end(), pixels.begin() + static_cast<std::ptrdiff_t>(i), pixels.begin() + static_cast<std::ptrdiff_t>(end));
        i = end;
    }
}

// Takes what it reads off the front of `words`.
void unpack(std::span<const std::byte>& words, std::vector<std::uint8_t>& bytes) {
    auto take = [&](void* to, std::size_t size) {
        if (size > words.size()) throw std::runtime_error("the picture ends too early");
        std::memcpy(to, words.data(), size);
        words = words.subspan(size);
    };
    for (std::size_t at = 0; at < bytes.size();) {
        std::uint32_t count = 0, pixel = 0;
        take(&count, 4);
        const std::size_t size = std::size_t(count & ~kRun) * 4;
        // A count of 0 would never advance the loop, and a run longer than the remaining space
        // would write past the buffer, so both are refused before any copying.
        if (size == 0 || size > bytes.size() - at) throw std::runtime_error("the picture has a run that does not fit");
        if (count & kRun) {
            take(&pixel, 4);
            for (std::size_t i = 0; i < size; i += 4) std::memcpy(bytes.data() + at + i, &pixel, 4);
        } else
            take(bytes.data() + at, size);
        at += size;
    }
}

} // namespace

void PictureData::makeMipmaps() { mipmaps = mipmapsOf(width, height, pixels); }

// Gives all smaller levels one after another, largest first. `rgba` must hold width * height * 4
// bytes.
std::vector<std::uint8_t> PictureData::mipmapsOf(int width, int height, std::span<const std::uint8_t> rgba) {
    auto w = static_cast<std::size_t>(width), h = static_cast<std::size_t>(height);
    std::vector<std::uint8_t> all(pixelsBelow(w, h) * 4);
    // After the first level this points into `all` itself, which works because the vector has its
    // full size from the start and never moves.
    const std::uint8_t* from = rgba.data();
    std::uint8_t* to = all.data();
    while (w > 1 || h > 1) {
        const std::size_t halfW = std::max<std::size_t>(w / 2, 1), halfH = std::max<std::size_t>(h / 2, 1);
        const std::uint8_t* next = to;
        for (std::size_t y = 0; y < halfH; ++y) {
            // Scales by the real ratio so that odd sizes work: 5 rows halve to 2, which read rows
            // 0 and 1, then 2 and 3. With a single row left, `lower` is held to it and the row
            // counts twice.
            const std::size_t y0 = y * h / halfH;
            const std::uint8_t *upper = from + y0 * w * 4, *lower = from + std::min(y0 + 1, h - 1) * w * 4;
            for (std::size_t x = 0; x < halfW; ++x) {
                // Divides before multiplying by 4, so the offset lands on the first byte of a
                // pixel.
                const std::size_t x0 = x * w / halfW * 4, x1 = std::min(x0 + 4, (w - 1) * 4);
                // Adding 2 before the division by 4 rounds to the nearest value: 1, 1, 0, 0 gives
                // 1 instead of 0.
                for (std::size_t c = 0; c < 4; ++c)
                    *to++ = static_cast<std::uint8_t>((upper[x0 + c] + upper[x1 + c] + lower[x0 + c] + lower[x1 + c] + 2) / 4);
            }
        }
        from = next;
        w = halfW, h = halfH;
    }
    return all;
}

std::vector<std::byte> PictureData::encode() const {
    std::vector<std::uint32_t> words{kPictureMagic, static_cast<std::uint32_t>(width), static_cast<std::uint32_t>(height)};
    pack(pixels, words);
    pack(mipmaps, words);
    auto bytes = std::as_bytes(std::span(words));
    return {bytes.begin(), bytes.end()};
}

// Reads the header alone and leaves both pixel arrays empty, so a size can be had without
// unpacking. The limits are tested before the casts to int and before decode reserves memory by
// them.
PictureData PictureData::decodeSize(std::span<const std::byte> bytes) {
    std::uint32_t head[kHead] = {};
    if (bytes.size() < sizeof head) throw std::runtime_error("the picture ends too early");
    std::memcpy(head, bytes.data(), sizeof head);
    if (head[0] != kPictureMagic || head[1] < 1 || head[2] < 1 || head[1] > kLargestStored || head[2] > kLargestStored)
        throw std::runtime_error("not a picture of the game's own form");
    return {static_cast<int>(head[1]), static_cast<int>(head[2]), {}, {}};
}

PictureData PictureData::decode(std::span<const std::byte> bytes) {
    PictureData picture = decodeSize(bytes);
    bytes = bytes.subspan(kHead * sizeof(std::uint32_t));
    const auto w = static_cast<std::size_t>(picture.width), h = static_cast<std::size_t>(picture.height);
    const std::size_t below = pixelsBelow(w, h) * 4;
    picture.pixels.reserve(w * h * 4 + below); // the mipmaps follow them, see Texture::recallPixels
    picture.pixels.resize(w * h * 4);
    picture.mipmaps.resize(below);
    // The first call moves `bytes` past the pixels, which is where the second finds the mipmaps.
    unpack(bytes, picture.pixels);
    unpack(bytes, picture.mipmaps);
    return picture;
}
