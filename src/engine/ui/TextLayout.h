#pragma once
// Text set in lines: fonts of the system, shaped for every script, drawn from one atlas of glyphs. All lengths are pixels.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Maths.h"

class Texture;

struct TextRequest {
    std::string_view text;
    std::vector<std::string> fonts; // file names without extension, the first that has a character draws it; see UiTheme
    float size = 16;
    bool bold = false, italic = false; // takes the bold or slanted cut of a font, else makes one
    bool markup = false;               // "<b>", "<i>", "<color=...>", "<size=...>"
    float markupScale = 1;             // pixels for one unit of "<size=...>"
    float width = 0;                   // lines break there; 0: only where the text says
    float lineSpacing = 1;
    float tracking = 0; // more room between letters
    float outline = 0;  // width of the glyphs' outlines, in the same quads list, marked
};

struct TextBlock {
    struct Glyph {
        Rect rect; // from the start of its line's baseline
        Rect uv;
        const Texture* texture;
        Color color{-1}; // negative: that of the text
        int character;   // which of the text (without markup) it belongs to
        bool isOutline;  // lies under the others
        float slant;     // made-up italics: pixels the upper edge leans to the right
    };
    struct Line {
        std::size_t first = 0, count = 0; // of glyphs
        float width = 0;
        float baseline = 0; // below the block's upper edge
        int firstCharacter = 0;
        std::vector<float> carets; // x before each character, and behind the last
    };
    std::vector<Glyph> glyphs;
    std::vector<Line> lines;
    Vec2 size{0}; // the widest line; all lines
    int characters = 0;
};

namespace TextLayout {

TextBlock layout(const TextRequest& request);
Vec2 measure(const TextRequest& request); // without touching the atlas

// A single sign of a font, its ink centred on 0, 0. False when the font has none.
bool glyph(const std::string& font, char32_t character, float size, TextBlock::Glyph& out);

std::string upperCase(std::string_view text);
bool hasFont(const std::string& name); // "NotoSans-Regular"; looked for below the usual font folders

void trim();        // between frames: empties the atlas once it has grown too large
int atlasVersion(); // raised by that: glyphs laid out earlier are no longer there
const std::vector<std::shared_ptr<Texture>>& atlas();

} // namespace TextLayout
