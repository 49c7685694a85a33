#include "engine/io/Hash.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <stdexcept>

#include <fmt/format.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>

namespace hash {
namespace {

constexpr std::string_view kBase64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// Looked up once and kept to the end: a server's threads may still be at work when the process exits.
const EVP_MD* method(const char* name) {
    OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
    return EVP_MD_fetch(nullptr, name, nullptr);
}

std::string digestBy(const EVP_MD* method, std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!method || !EVP_Digest(bytes.data(), bytes.size(), digest, &size, method, nullptr))
        throw std::runtime_error("the system's libcrypto offers no MD5 or no SHA-256");
    return fmt::format("{:02x}", fmt::join(std::span(digest, size), ""));
}

} // namespace

std::string md5(std::string_view bytes) {
    static const EVP_MD* const kept = method("MD5");
    return digestBy(kept, bytes);
}

std::string sha256(std::string_view bytes) {
    static const EVP_MD* const kept = method("SHA256");
    return digestBy(kept, bytes);
}

std::string base64(std::string_view bytes) {
    std::string result;
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        std::size_t count = std::min<std::size_t>(bytes.size() - i, 3);
        std::uint32_t group = 0;
        for (std::size_t k = 0; k < 3; ++k) group = group << 8 | (k < count ? static_cast<unsigned char>(bytes[i + k]) : 0);
        for (std::size_t k = 0; k < 4; ++k) result += k <= count ? kBase64[group >> (18 - 6 * k) & 63] : '=';
    }
    return result;
}

std::optional<std::string> decodeBase64(std::string_view text) {
    if (text.ends_with("=="))
        text.remove_suffix(2);
    else if (text.ends_with('='))
        text.remove_suffix(1);
    if (text.size() % 4 == 1) return std::nullopt;
    std::string result;
    std::uint32_t group = 0;
    int bits = 0;
    for (char c : text) {
        std::size_t value = kBase64.find(c == '-' ? '+' : c == '_' ? '/' : c);
        if (value == std::string_view::npos) return std::nullopt;
        group = group << 6 | static_cast<std::uint32_t>(value);
        if ((bits += 6) < 8) continue;
        bits -= 8;
        result += static_cast<char>(group >> bits);
    }
    return result;
}

// Spare: nothing in the game calls these.

std::string base64Url(std::string_view bytes) {
    std::string result = base64(bytes);
    result.erase(std::min(result.find('='), result.size()));
    for (char& c : result) c = c == '+' ? '-' : c == '/' ? '_' : c;
    return result;
}

} // namespace hash
