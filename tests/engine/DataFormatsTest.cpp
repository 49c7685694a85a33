// JSON, digests, base64 and LZMA: what leaves the game and comes back.
#include <gtest/gtest.h>

#include "engine/io/Hash.h"
#include "engine/io/Json.h"
#include "engine/io/Lzma.h"

namespace {

TEST(JsonText, KeepsOrderAndKindsOfNumbers) {
    // 9007199254740993 is 2^53 + 1, the first whole number a double cannot hold, so it comes back
    // intact only if it is kept as an integer. Sorted keys would put "a" before "z".
    Json value = json::parse(R"({"z": 1, "a": 2.0, "m": [9007199254740993, null, "é"]})");
    EXPECT_EQ(json::write(value), R"({"z":1,"a":2.0,"m":[9007199254740993,null,"é"]})");
    EXPECT_TRUE(value["z"].is_number_integer());
    EXPECT_TRUE(value["a"].is_number_float());
    // The byte FF never occurs in UTF-8, so U+FFFD is written in its place.
    EXPECT_EQ(json::write(Json("\xFF")), "\"\uFFFD\"") << "broken text is written, not thrown";
}

TEST(JsonText, InvalidTextGivesNullAndSaysWhere) {
    std::string error;
    EXPECT_TRUE(json::parse("{\"a\": 1,\n \"b\": }", &error).is_null());
    // Lines and columns count from 1: in the second line, the brace that stands where a value is
    // due is the seventh character.
    EXPECT_NE(error.find("line 2, column 7"), std::string::npos) << error;
    for (auto wrong : {"", "{", "{} x", "{'a':1}", "[1,]", "\"\xFF\"", "NaN"}) EXPECT_TRUE(json::parse(wrong).is_null()) << wrong;
}

TEST(JsonText, GettersNeverThrow) {
    Json value = json::parse(
        R"({"int": 7, "double": -2.9, "huge": 1e300, "long": 18446744073709551615, "text": "5", "yes": true, "null": null})");
    // The fallback is -1 throughout. Fractions are cut toward zero, -2.9 to -2, and numbers too
    // large for the type stop at its maximum: 18446744073709551615 is 2^64 - 1 and gives
    // INT64_MAX. Text is not converted, so "5" yields the fallback, just like null and a missing
    // key.
    struct {
        const char* key;
        int whole;
        std::int64_t wide;
        double real;
    } cases[] = {
        {"int", 7, 7, 7},
        {"double", -2, -2, -2.9},
        {"huge", INT32_MAX, INT64_MAX, 1e300},
        {"long", INT32_MAX, INT64_MAX, 18446744073709551615.0},
        {"text", -1, -1, -1},
        {"null", -1, -1, -1},
        {"missing", -1, -1, -1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.key);
        EXPECT_EQ(json::getInt(value, c.key, -1), c.whole);
        EXPECT_EQ(json::getInt64(value, c.key, -1), c.wide);
        EXPECT_EQ(json::getDouble(value, c.key, -1), c.real);
    }
    EXPECT_TRUE(json::getBool(value, "yes"));
    EXPECT_EQ(json::getText(value, "int", "none"), "none");
    // textOf, unlike getText, turns a number into text and null into nothing: "7" + "5" + "" is
    // "75".
    EXPECT_EQ(json::textOf(value["int"]) + json::textOf(value["text"]) + json::textOf(value["null"]), "75");
    // An array has no keys, so asking it for "0" gives the fallback and not its first element.
    EXPECT_EQ(json::getInt(Json::array({1}), "0", -1), -1);
}

TEST(Hash, Md5OfKnownTexts) {
    // From RFC 1321, and lengths around the block border against another implementation.
    EXPECT_EQ(hash::md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(hash::md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(hash::md5("12345678901234567890123456789012345678901234567890123456789012345678901234567890"),
              "57edf4a22be3c955ac49da2e2107b67a");
    EXPECT_EQ(hash::sha256(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(hash::sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(hash::sha256("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"),
              "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1");
    EXPECT_EQ(hash::md5("中"), "aed1dfbc31703955e64806b799b67645");
    // The padding needs one byte and the length eight, so 55 is the longest text that fits one
    // block of 64. At 56 a second block is needed for the padding, and 64 fills the first one
    // exactly.
    EXPECT_EQ(hash::md5(std::string(55, 'x')), "04364420e25c512fd958a70738aa8f72");
    EXPECT_EQ(hash::md5(std::string(56, 'x')), "668a72d5ba17f08e62dabcafad6db14b");
    EXPECT_EQ(hash::md5(std::string(64, 'x')), "c1bb4f81d892b2d57947682aeb252456");
}

TEST(Hash, Base64InBothForms) {
    // The rows leave every possible remainder of a division by three. In the last, FB EF FF splits
    // into the six-bit values 62, 62, 63, 63, the two places where the alphabets differ: + and /
    // against - and _.
    struct {
        std::string bytes, text, url;
    } cases[] = {{"", "", ""},
                 {"f", "Zg==", "Zg"},
                 {"fo", "Zm8=", "Zm8"},
                 {"foo", "Zm9v", "Zm9v"},
                 {"\xFB\xEF\xFF\xFE", "++///g==", "--___g"}};
    for (const auto& c : cases) {
        EXPECT_EQ(hash::base64(c.bytes), c.text);
        EXPECT_EQ(hash::base64Url(c.bytes), c.url);
        EXPECT_EQ(hash::decodeBase64(c.text), c.bytes);
        // One decoder takes both alphabets, with or without the padding.
        EXPECT_EQ(hash::decodeBase64(c.url), c.bytes);
    }
    // A single sign carries six bits, less than a byte. The others have padding in the middle, a
    // blank, or nothing but padding.
    for (auto wrong : {"Z", "Zg=g", "Z g=", "===="}) EXPECT_EQ(hash::decodeBase64(wrong), std::nullopt) << wrong;
}

TEST(Lzma, WritesTheSizeAheadAndReadsItBack) {
    std::string run = "zub#";
    for (int i = 0; i < 3000; ++i) run += std::to_string(i * 0.02) + ":" + std::to_string(i * i % 977) + ",0,1:";
    std::string data = lzma::compress(run).value();
    EXPECT_LT(data.size(), run.size() / 3);
    // The length is given because a zero byte would end the literal. Bytes 1 to 4 are the
    // dictionary size, lowest first: 00 00 01 00 is 65536.
    EXPECT_EQ(data.substr(0, 5), std::string("\x5D\0\0\1\0", 5));
    std::uint64_t size = 0;
    // The next eight bytes hold the length, lowest first. Without the unsigned char, a byte from
    // 80 up could be widened as a negative number and set all the higher bits.
    for (int i = 0; i < 8; ++i) size |= static_cast<std::uint64_t>(static_cast<unsigned char>(data[5 + i])) << 8 * i;
    EXPECT_EQ(size, run.size());
    EXPECT_EQ(lzma::decompress(data), run);
    EXPECT_EQ(lzma::decompress(data, run.size()), run);
    EXPECT_EQ(lzma::decompress(lzma::compress("").value()), "");

    std::string noise;
    // Unsigned arithmetic wraps, and x starts at 1, so each run gets the same bytes. The top eight
    // bits are taken, as the low ones of such a generator repeat soon.
    for (unsigned i = 0, x = 1; i < 5000; ++i) noise += static_cast<char>((x = x * 1664525 + 1013904223) >> 24);
    EXPECT_EQ(lzma::decompress(lzma::compress(noise).value()), noise);

    // From a writer who did not know the size ahead, and marked the end.
    const unsigned char marked[] = {0x5D, 0x00, 0x00, 0x01, 0x00, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF,
                                    0x00, 0x3C, 0x6F, 0xFB, 0xBF, 0xFE, 0xA3, 0xB1, 0x5E, 0xE5, 0xF8, 0x3F, 0xB2,
                                    0xA8, 0x1D, 0xEE, 0x77, 0x9E, 0xFF, 0xFF, 0x8A, 0x2A, 0x00, 0x00};
    // Eight bytes of FF where the length belongs mean that it is unknown, so reading has to stop
    // at the end mark.
    EXPECT_EQ(lzma::decompress({reinterpret_cast<const char*>(marked), sizeof marked}), std::string(2000, 'x'));
}

TEST(Lzma, RefusesDamagedAndTooLongData) {
    std::string data = lzma::compress(std::string(100'000, 'x')).value();
    // The limit may equal the length, as in the test above, but one byte less refuses the whole
    // text and does not cut it.
    EXPECT_EQ(lzma::decompress(data, 99'999), std::nullopt);
    EXPECT_EQ(lzma::decompress(data.substr(0, data.size() - 5)), std::nullopt);
    EXPECT_EQ(lzma::decompress(""), std::nullopt);
    EXPECT_EQ(lzma::decompress(std::string(2000, 'x')), std::nullopt);
    std::string greedy = data;
    // Only the dictionary size in bytes 1 to 4 changes; the compressed data behind it stays
    // intact.
    greedy.replace(1, 4, "\xFF\xFF\xFF\xFF"); // a dictionary of 4 GB
    EXPECT_EQ(lzma::decompress(greedy), std::nullopt);
}

} // namespace
