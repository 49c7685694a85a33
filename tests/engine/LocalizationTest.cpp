/*
 * Loads a table of terms from CSV text and checks translation, change notices, refusal of broken
 * tables and the filling of placeholders. The table and the chosen language are static and outlast
 * a test, so the first test counts on nothing having been loaded before it.
 */
#include "engine/ui/Localization.h"

#include <gtest/gtest.h>

namespace {

// Packs the awkward cases together: a byte order mark, mixed line ends, a comment with a stray
// quote, a quoted cell with comma, line break and doubled quotes, an empty term and a row that is
// too short.
constexpr std::string_view kTerms = "\xEF\xBB\xBFKey,English,German\r\n"
                                    "# loading, \"screen\n"
                                    "正在加载,Loading,Lädt\r\n"
                                    "\n"
                                    "Price,\"Costs {tmp},\nnow \"\"half\"\"\",\n"
                                    "Empty,,\n"
                                    "Short,Short";

TEST(Localization, TranslatesWithVisibleFallbacks) {
    EXPECT_EQ(Localization::translate("Price"), "Price") << "before anything is loaded";
    EXPECT_EQ(Localization::language(), "");
    ASSERT_TRUE(Localization::load(kTerms));
    // Without a choice, the first language column is used.
    EXPECT_EQ(Localization::language(), "English");
    EXPECT_EQ(Localization::translate("正在加载"), "Loading");
    EXPECT_TRUE(Localization::setLanguage("German"));
    struct {
        const char *term, *text;
    } cases[] = {
        {"正在加载", "Lädt"},     {"Price", "Costs {tmp},\nnow \"half\""}, // no German text
        {"Empty", "Empty"},       {"Short", "Short"},
        {"Missing1", "Missing1"},
    };
    // A missing text falls back to the first language and then to the term itself, so gaps stay
    // visible on screen.
    for (const auto& c : cases) EXPECT_EQ(Localization::translate(c.term), c.text);
}

TEST(Localization, TellsChangesOnly) {
    Localization::load(kTerms);
    Localization::setLanguage("English");
    // Registered after the setup, so that loading and choosing English are not counted.
    int changes = 0, id = Localization::onChange([&] { ++changes; });
    EXPECT_FALSE(Localization::setLanguage("Klingon"));
    EXPECT_FALSE(Localization::hasLanguage("Klingon"));
    EXPECT_TRUE(Localization::setLanguage("English"));
    EXPECT_EQ(changes, 0);
    Localization::setLanguage("German");
    Localization::load(kTerms);
    // One notice for the switch to German and one for the reload, which may have changed any text.
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Localization::language(), "German") << "the choice survives a reload";
    Localization::removeOnChange(id);
    Localization::setLanguage("English");
    EXPECT_EQ(changes, 2);
}

TEST(Localization, RefusesBrokenTablesAndKeepsTheOldOne) {
    Localization::load(kTerms);
    // In turn: no language column, a row wider than the header, a term given twice, a quote left
    // open, and text after a closing quote.
    for (auto broken : {"Key\n", "Key,English\na,b,c", "Key,English\na,b\na,c", "Key,English\na,\"b", "Key,English\na,\"b\"c"})
        EXPECT_FALSE(Localization::load(broken)) << broken;
    EXPECT_TRUE(Localization::hasTerm("Price"));
}

TEST(Localization, FillsNamedValues) {
    // VALUE has no value and stays as written; it must not be taken for the start of VALUE1.
    EXPECT_EQ(Localization::fill("{[VALUE1]} of {[VALUE2]}, {[VALUE]}", {{"VALUE1", "3"}, {"VALUE2", "5"}}), "3 of 5, {[VALUE]}");
}

} // namespace
