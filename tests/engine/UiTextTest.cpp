#include <gtest/gtest.h>

#include "engine/Text.h"
#include "engine/ui/TextLayout.h"

namespace {

TextRequest request(std::string_view text, float width = 0) {
    TextRequest r;
    r.text = text;
    r.fonts = {"NotoSans-Regular"};
    r.size = 20;
    r.width = width;
    return r;
}

// The texts of the lines.
std::vector<std::string> lines(const TextRequest& r) {
    std::u32string all = text::decode(r.text);
    TextBlock block = TextLayout::layout(r);
    std::vector<std::string> found;
    for (std::size_t i = 0; i < block.lines.size(); ++i) {
        int from = block.lines[i].firstCharacter,
            to = i + 1 < block.lines.size() ? block.lines[i + 1].firstCharacter : static_cast<int>(all.size());
        found.push_back(text::encode(all.substr(static_cast<std::size_t>(from), static_cast<std::size_t>(to - from))));
    }
    return found;
}

} // namespace

TEST(TextLayout, BreaksLinesWhereTheScriptAllows) {
    float word = TextLayout::measure(request("engine")).x;
    EXPECT_EQ(lines(request("engine engine engine", word * 2.3f)), (std::vector<std::string>{"engine engine ", "engine"}));
    EXPECT_EQ(lines(request("engineengine", word * 1.05f)).size(), 2u); // longer than the line: cut
    EXPECT_EQ(lines(request("a\n\nb")), (std::vector<std::string>{"a\n", "\n", "b"}));
    EXPECT_EQ(TextLayout::measure(request("")).x, 0);
    EXPECT_GT(TextLayout::measure(request("")).y, 0); // an empty line still has its height
}

TEST(TextLayout, ShapesScriptsAndOrdersThem) {
    // Arabic letters join: the same letter takes other forms, and the first one stands at the right.
    TextBlock arabic = TextLayout::layout(request("سباق"));
    ASSERT_FALSE(arabic.glyphs.empty());
    EXPECT_GT(arabic.glyphs.front().character, arabic.glyphs.back().character);
    // A Latin word within stays readable from the left.
    TextBlock mixed = TextLayout::layout(request("سباق GT"));
    std::vector<int> latin;
    for (const auto& glyph : mixed.glyphs)
        if (glyph.character >= 5) latin.push_back(glyph.character);
    EXPECT_EQ(latin, (std::vector<int>{5, 6}));
    // Devanagari: a vowel sign written after its consonant stands before it.
    TextBlock hindi = TextLayout::layout(request("कि"));
    EXPECT_EQ(hindi.glyphs.size(), 2u);
    // A letter carries four marks at most.
    EXPECT_EQ(TextLayout::layout(request("x\u0301\u0301\u0301\u0301\u0301\u0301\u0301q\u0301")).glyphs.size(), 7u);
}

TEST(TextLayout, MarkupChangesSizeAndColourWithoutShowing) {
    TextRequest r = request("a<size=40>a</size><color=#ff0000>a</color> 1<2 <x>");
    r.markup = true;
    TextBlock block = TextLayout::layout(r);
    EXPECT_EQ(block.characters, 11); // "aaa 1<2 <x>": what is no tag stays
    EXPECT_GT(block.glyphs[1].rect.height, block.glyphs[0].rect.height * 1.7f);
    EXPECT_EQ(block.glyphs[2].color, Color(1, 0, 0, 1));
    EXPECT_LT(block.glyphs[0].color.r, 0);
}

TEST(TextLayout, UpperCaseKnowsMoreThanAscii) {
    EXPECT_EQ(TextLayout::upperCase("Straße, été, гонка, ığ 5"), "STRASSE, ÉTÉ, ГОНКА, IĞ 5");
}
