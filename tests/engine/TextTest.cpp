/*
 * Fixes the exact results of the text and number helpers with tables of inputs and expected
 * outputs. The tests cover UTF-8, splitting and trimming, writing and reading numbers, and
 * rounding to int. Reading gives nullopt for text it does not accept, and one test sends written
 * floats back through the reader. They share only a constant, so their order does not matter.
 */
#include "engine/Text.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "engine/Maths.h"

namespace {

constexpr std::string_view kMixed = "aé中😀"; // 1, 2, 3 and 4 bytes

TEST(Text, CountsAndCutsWholeCharacters) {
    EXPECT_EQ(text::characters(kMixed), 4u);
    // The last character lies above U+FFFF and takes two UTF-16 units: 1 + 1 + 1 + 2 = 5.
    EXPECT_EQ(text::utf16Length(kMixed), 5u);
    EXPECT_EQ(text::cut(kMixed, 3), "aé中");
    EXPECT_EQ(text::cut(kMixed, 9), kMixed);
    EXPECT_EQ(text::cutUtf16(kMixed, 4), "aé中") << "half of the last character would fit";
    EXPECT_EQ(text::cutUtf16(kMixed, 5), kMixed);
    EXPECT_EQ(text::encode(text::decode(kMixed)), kMixed);
}

TEST(Text, BrokenBytesDecodeToTheReplacementCharacter) {
    // Each piece is an invalid byte or a sequence that stops too early. The decoder must not
    // swallow the x as a missing continuation byte.
    for (std::string_view broken : {"\xFF", "\xC0", "\xE4\xB8", "\xF0\x9F\x98"})
        EXPECT_EQ(text::decode(std::string(broken) + "x").back(), U'x') << "what follows survives";
    EXPECT_EQ(text::decode("\xE4\xB8"), U"\uFFFD\uFFFD");
    EXPECT_EQ(text::decode("\xED\xA0\x80")[0], U'\uFFFD') << "a lone surrogate";
    // C1 81 would give 0x41, the letter A, which has a form of one byte. Accepting the longer form
    // would give one character two spellings.
    EXPECT_EQ(text::decode("\xC1\x81")[0], U'\uFFFD') << "an overlong form";
}

TEST(Text, SplitsJoinsReplacesTrims) {
    // Three separators always give four parts, empty ones included; by the same rule an empty text
    // gives one empty part.
    EXPECT_EQ(text::split("a,,b,", ","), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(text::split("", ","), std::vector<std::string>{""});
    // The replacement contains the pattern itself, so inserted text must not be searched again.
    EXPECT_EQ(text::replace("{tmp} of {tmp}", "{tmp}", "{tmp}!"), "{tmp}! of {tmp}!");
    EXPECT_EQ(text::trim(" \r\n a b\t"), "a b");
    EXPECT_EQ(text::trim("  "), "");
}

// At most seven significant digits are written, without trailing zeros. Plain notation reaches up
// to 9999999, and from 1e7 on the exponent form takes over. Negative zero loses its sign.
TEST(Text, WritesFloats) {
    struct {
        float value;
        const char* text;
    } cases[] = {
        {0, "0"},
        {-0.0f, "0"},
        {270, "270"},
        {12.345f, "12.345"},
        {0.0001f, "0.0001"},
        {0.1f, "0.1"},
        {1024.0625f, "1024.063"}, // a tie goes up, printf would give 1024.062
        {-1024.0625f, "-1024.063"},
        {1.0f / 3, "0.3333333"},
        {9999999, "9999999"},
        {12345678, "1.234568E+07"},
        {1e7f, "1E+07"},
        {1.5e-7f, "1.5E-07"},
        {1e23f, "1E+23"},
        {std::numeric_limits<float>::max(), "3.402823E+38"},
        {std::numeric_limits<float>::denorm_min(), "1.401298E-45"},
        {std::numeric_limits<float>::infinity(), "Infinity"},
    };
    for (const auto& c : cases) EXPECT_EQ(text::number(c.value), c.text);
    EXPECT_EQ(text::number(std::nanf("")), "NaN");
}

// Rounding starts from the seven digits and not from the exact binary value: 0.35f is slightly
// less than 0.35 and still gives 0.4, and 123456.78f is first 123456.8. A result of zero has no
// minus sign.
TEST(Text, WritesFixedDecimalsAndPaddedNumbers) {
    struct {
        float value;
        int decimals;
        const char* text;
    } cases[] = {
        {2, 1, "2.0"},
        {0.25f, 1, "0.3"},
        {-0.25f, 1, "-0.3"},
        {0.35f, 1, "0.4"},
        {9.96f, 1, "10.0"},
        {-0.04f, 1, "0.0"},
        {0.04f, 1, "0.0"},
        {0.5f, 0, "1"},
        {0.4f, 0, "0"},
        {0.05f, 1, "0.1"},
        {123456.78f, 2, "123456.80"},
        {1e9f, 1, "1000000000.0"},
        {0.999f, 2, "1.00"},
        {0.00001f, 2, "0.00"},
    };
    for (const auto& c : cases) EXPECT_EQ(text::fixed(c.value, c.decimals), c.text) << c.value;
    EXPECT_EQ(text::padded(7, 2), "07");
    // The width counts digits without the sign, and longer numbers are not cut.
    EXPECT_EQ(text::padded(-7, 2), "-07");
    EXPECT_EQ(text::padded(123, 2), "123");
}

TEST(Text, ReadsNumbersOrNothing) {
    EXPECT_EQ(text::parseInt(" +42 "), 42);
    EXPECT_EQ(text::parseInt("-2147483648"), -2147483647 - 1);
    EXPECT_EQ(text::parseInt<std::int64_t>("9000000000"), 9000000000);
    // The whole text has to be one number that fits the type: 9000000000 is refused here and
    // accepted as int64 above.
    for (auto wrong : {"", "4.5", "9000000000", "12a", "+-1", "--1", "0x10"})
        EXPECT_EQ(text::parseInt(wrong), std::nullopt) << wrong;

    EXPECT_EQ(text::parseFloat(" -12.5e1 "), -125.0f);
    EXPECT_EQ(text::parseFloat("+.5"), 0.5f);
    for (auto wrong : {"", "1,5", "nan", "inf", "1e99", "1.5x", "-", "+-1"})
        EXPECT_EQ(text::parseFloat(wrong), std::nullopt) << wrong;
}

TEST(Text, EveryWrittenFloatReadsBackToItsSevenDigits) {
    // The odd factor walks through about sixty powers of ten with ever different digits. Seven
    // digits are off by at most 5e-7 of the value, so 6e-7 leaves a little room for the float
    // itself.
    for (float value = 1.2345678e-30f; value < 1e30f; value *= 7.7f) {
        auto back = text::parseFloat(text::number(value));
        ASSERT_TRUE(back);
        EXPECT_NEAR(*back / value, 1, 6e-7);
    }
}

// Halves go to the even neighbour. Values outside the range of int stop at its ends and NaN gives
// 0, where a plain cast would be undefined.
TEST(Rounding, SaturatesAndPrefersEven) {
    EXPECT_EQ(maths::roundToInt(2.5f), 2);
    EXPECT_EQ(maths::roundToInt(3.5f), 4);
    EXPECT_EQ(maths::truncToInt(-2.9f), -2);
    EXPECT_EQ(maths::truncToInt(1e20f), 2147483647);
    EXPECT_EQ(maths::truncToInt(-1e20f), -2147483647 - 1);
    EXPECT_EQ(maths::truncToInt(std::nanf("")), 0);
}

} // namespace
