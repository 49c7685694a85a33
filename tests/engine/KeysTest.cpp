#include <gtest/gtest.h>

#include "engine/desktop/Keys.h"

namespace {

// Places are those of the USB keyboard, whose letters stand as on an American one.
constexpr int kA = 4, kD = 7, kQ = 20, kW = 26, kFour = 33, kSpace = 44, kSemicolon = 51, kF11 = 68, kLeft = 80;
constexpr int kNoCharacter = 1 << 30;

TEST(Keys, LettersAreAsTypedAndAllElseGoesByItsPlace) {
    const struct {
        const char* layout;
        int symbol, place;
        Key key;
    } cases[] = {
        {"American", 'a', kA, Key::A},
        {"French", 'q', kA, Key::Q},
        {"French", 'a', kQ, Key::A},
        {"French", '\'', kFour, Key::Digit4},
        {"German", 0xF6, kSemicolon, Key::None},
        {"Russian", 0x444, kA, Key::A},
        {"Greek", 0x3B4, kD, Key::D},
        {"Arabic", 0x64A, kD, Key::D},
        {"Hebrew", '\'', kW, Key::W},
        {"any", ' ', kSpace, Key::Space},
        {"any", kNoCharacter | kF11, kF11, Key::F11},
        {"any", kNoCharacter | kLeft, kLeft, Key::Left},
    };
    for (const auto& c : cases) EXPECT_EQ(keyOf(c.symbol, c.place), c.key) << c.layout << ' ' << c.symbol << " at " << c.place;
}

} // namespace
