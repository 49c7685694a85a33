#pragma once
// LZMA-compressed buffers: 13 bytes of header (coder properties, dictionary size, uncompressed size), then the stream.

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace lzma {

std::optional<std::string> compress(std::string_view bytes); // none only when memory runs out
// None for damaged or cut data, and when the result would be longer than `limit` bytes.
std::optional<std::string> decompress(std::string_view data, std::size_t limit = 64u << 20);

} // namespace lzma
