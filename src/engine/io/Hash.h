#pragma once
// Digests and text forms of bytes. Bytes travel as std::string.

#include <optional>
#include <string>
#include <string_view>

namespace hash {

std::string md5(std::string_view bytes);                        // 32 lower-case hexadecimal digits
std::string sha256(std::string_view bytes);                     // 64 of them
std::string base64(std::string_view bytes);                     // padded with "="
std::optional<std::string> decodeBase64(std::string_view text); // either form, padded or not; none for anything else

// Spare: nothing in the game calls these.
std::string base64Url(std::string_view bytes); // "-" and "_" in place of "+" and "/", no padding

} // namespace hash
