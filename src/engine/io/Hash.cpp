#include "engine/io/Hash.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstdint>

namespace hash {
namespace {

constexpr std::string_view kBase64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// RFC 1321: the integer part of 2^32 * |sin(i + 1)|.
const std::array<std::uint32_t, 64> kSines = [] {
    std::array<std::uint32_t, 64> table{};
    for (int i = 0; i < 64; ++i) table[i] = static_cast<std::uint32_t>(std::floor(std::fabs(std::sin(i + 1.0)) * 4294967296.0));
    return table;
}();
constexpr int kTurns[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

void addBlock(std::array<std::uint32_t, 4>& state, const char* block) {
    std::uint32_t words[16];
    for (int i = 0; i < 64; ++i) {
        if (i % 4 == 0) words[i / 4] = 0;
        words[i / 4] |= static_cast<std::uint32_t>(static_cast<unsigned char>(block[i])) << (i % 4 * 8);
    }
    auto [a, b, c, d] = state;
    for (int i = 0; i < 64; ++i) {
        std::uint32_t mixed = 0;
        int word = 0;
        switch (i / 16) {
        case 0:
            mixed = (b & c) | (~b & d), word = i;
            break;
        case 1:
            mixed = (d & b) | (~d & c), word = (5 * i + 1) % 16;
            break;
        case 2:
            mixed = b ^ c ^ d, word = (3 * i + 5) % 16;
            break;
        case 3:
            mixed = c ^ (b | ~d), word = 7 * i % 16;
            break;
        }
        std::uint32_t turned = b + std::rotl(a + mixed + kSines[i] + words[word], kTurns[i / 16][i % 4]);
        a = d, d = c, c = b, b = turned;
    }
    state[0] += a, state[1] += b, state[2] += c, state[3] += d;
}

} // namespace

std::string md5(std::string_view bytes) {
    std::array<std::uint32_t, 4> state = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    std::size_t whole = bytes.size() / 64 * 64;
    for (std::size_t i = 0; i < whole; i += 64) addBlock(state, bytes.data() + i);

    std::string tail(bytes.substr(whole));
    tail += '\x80';
    tail.resize(tail.size() <= 56 ? 56 : 120);
    for (int i = 0; i < 8; ++i) tail += static_cast<char>(static_cast<std::uint64_t>(bytes.size()) * 8 >> 8 * i);
    for (std::size_t i = 0; i < tail.size(); i += 64) addBlock(state, tail.data() + i);

    std::string digits;
    for (int i = 0; i < 16; ++i) {
        unsigned byte = state[i / 4] >> (i % 4 * 8) & 0xFF;
        digits += "0123456789abcdef"[byte >> 4];
        digits += "0123456789abcdef"[byte & 15];
    }
    return digits;
}

// FIPS 180-4.
std::string sha256(std::string_view bytes) {
    static const auto constants = [] { // the first 32 binary places of the roots of the first primes
        auto places = [](double root) { return static_cast<std::uint32_t>((root - std::floor(root)) * 4294967296.0); };
        struct {
            std::array<std::uint32_t, 64> cube;
            std::array<std::uint32_t, 8> square;
        } roots{};
        for (std::size_t number = 2, found = 0; found < 64; ++number) {
            bool prime = true;
            for (std::size_t i = 2; i * i <= number; ++i) prime = prime && number % i != 0;
            if (!prime) continue;
            if (found < 8) roots.square[found] = places(std::sqrt(number));
            roots.cube[found++] = places(std::cbrt(number));
        }
        return roots;
    }();
    std::array<std::uint32_t, 8> state = constants.square;
    auto add = [&](const char* block) {
        std::uint32_t words[64];
        for (int i = 0; i < 16; ++i) {
            words[i] = 0;
            for (int j = 0; j < 4; ++j) words[i] = words[i] << 8 | static_cast<unsigned char>(block[i * 4 + j]);
        }
        for (int i = 16; i < 64; ++i) {
            const std::uint32_t near = words[i - 2], far = words[i - 15];
            words[i] = words[i - 16] + (std::rotr(far, 7) ^ std::rotr(far, 18) ^ far >> 3) + words[i - 7] +
                       (std::rotr(near, 17) ^ std::rotr(near, 19) ^ near >> 10);
        }
        auto [a, b, c, d, e, f, g, h] = state;
        for (int i = 0; i < 64; ++i) {
            const std::uint32_t first =
                h + (std::rotr(e, 6) ^ std::rotr(e, 11) ^ std::rotr(e, 25)) + ((e & f) ^ (~e & g)) + constants.cube[i] + words[i];
            const std::uint32_t second = (std::rotr(a, 2) ^ std::rotr(a, 13) ^ std::rotr(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
            h = g, g = f, f = e, e = d + first, d = c, c = b, b = a, a = first + second;
        }
        const std::uint32_t mixed[8] = {a, b, c, d, e, f, g, h};
        for (int i = 0; i < 8; ++i) state[i] += mixed[i];
    };
    const std::size_t whole = bytes.size() / 64 * 64;
    for (std::size_t i = 0; i < whole; i += 64) add(bytes.data() + i);
    std::string tail(bytes.substr(whole));
    tail += '\x80';
    tail.resize(tail.size() <= 56 ? 56 : 120);
    for (int i = 56; i >= 0; i -= 8) tail += static_cast<char>(static_cast<std::uint64_t>(bytes.size()) * 8 >> i);
    for (std::size_t i = 0; i < tail.size(); i += 64) add(tail.data() + i);

    std::string text;
    for (std::uint32_t word : state)
        for (int i = 28; i >= 0; i -= 4) text += "0123456789abcdef"[word >> i & 15];
    return text;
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

std::string base64Url(std::string_view bytes) {
    std::string result = base64(bytes);
    result.erase(std::min(result.find('='), result.size()));
    for (char& c : result) c = c == '+' ? '-' : c == '/' ? '_' : c;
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

} // namespace hash
