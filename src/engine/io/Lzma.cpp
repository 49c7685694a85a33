#include "engine/io/Lzma.h"

#include <algorithm>
#include <cstdint>
#include <lzma.h>

namespace lzma {
namespace {

constexpr std::uint32_t kDictionary = 65536;
constexpr char kProperties = 0x5D;                 // lc 3, lp 0, pb 2
constexpr std::uint64_t kMemoryLimit = 128u << 20; // a header may claim a dictionary of 4 GB

template <class Int> void appendLittleEndian(std::string& out, Int value) {
    for (std::size_t i = 0; i < sizeof value; ++i) out += static_cast<char>(value >> 8 * i);
}

} // namespace

std::optional<std::string> compress(std::string_view bytes) {
    lzma_options_lzma options;
    if (lzma_lzma_preset(&options, 5)) return std::nullopt;
    options.dict_size = kDictionary;
    options.lc = 3, options.lp = 0, options.pb = 2;
    options.nice_len = 32;
    options.ext_flags = 0; // no end marker: the header says how long the text is
    lzma_set_ext_size(options, bytes.size());
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};

    std::string result(1, kProperties);
    appendLittleEndian(result, kDictionary);
    appendLittleEndian(result, static_cast<std::uint64_t>(bytes.size()));
    std::size_t length = result.size();
    result.resize(length + bytes.size() + bytes.size() / 4 + 256); // incompressible bytes grow a little
    if (lzma_raw_buffer_encode(filters, nullptr, reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size(),
                               reinterpret_cast<std::uint8_t*>(result.data()), &length, result.size()) != LZMA_OK)
        return std::nullopt;
    result.resize(length);
    return result;
}

std::optional<std::string> decompress(std::string_view data, std::size_t limit) {
    lzma_stream stream = LZMA_STREAM_INIT;
    if (lzma_alone_decoder(&stream, kMemoryLimit) != LZMA_OK) return std::nullopt;
    stream.next_in = reinterpret_cast<const std::uint8_t*>(data.data());
    stream.avail_in = data.size();

    // The buffer grows with what really arrives; one byte above the limit shows that there is too much.
    std::string result;
    lzma_ret state = LZMA_OK;
    while (state == LZMA_OK && result.size() <= limit) {
        std::size_t done = result.size();
        result.resize(std::min(std::max<std::size_t>(done * 2, 65536), limit + 1));
        stream.next_out = reinterpret_cast<std::uint8_t*>(result.data()) + done;
        stream.avail_out = result.size() - done;
        state = lzma_code(&stream, LZMA_FINISH);
        result.resize(result.size() - stream.avail_out);
    }
    lzma_end(&stream);
    if (state != LZMA_STREAM_END || result.size() > limit) return std::nullopt;
    return result;
}

} // namespace lzma
