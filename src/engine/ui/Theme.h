#pragma once
// The look that all windows share, from Theme/theme.json: colours, fonts, type sizes and shapes by name.

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/DataNode.h"
#include "engine/Maths.h"

class Describe;

struct UiTheme {
    struct TextStyle {
        std::vector<std::string> fonts; // file names without extension, first choice first
        float size = 20;                // units
        bool bold = false, italic = false, upperCase = false;
        float tracking = 0; // more room between letters, share of the size
        static void describe(Describe& d);
    };
    struct ShapeStyle {
        float radius = 0, slant = 0, borderWidth = 0, glow = 0, shadow = 0;
        std::string top, bottom, border, glowColor; // colours
        static void describe(Describe& d);
    };

    // "#rrggbb", "#rrggbbaa" or a name of the theme, also with an opacity: "accent 0.5". None for anything else.
    static std::optional<Color> color(std::string_view name);
    static const TextStyle& text(std::string_view style);  // "body" for an unknown one
    static const ShapeStyle* shape(std::string_view name); // null for an unknown one
    static bool hasText(std::string_view style);
    static bool hasShape(std::string_view name) { return shape(name) != nullptr; }
    static void load(); // again; otherwise once, when first asked
};

// A field that data may only set to a name that `isKnown`, or to nothing.
template <bool (*isKnown)(std::string_view)> struct KnownName : std::string {
    using std::string::string;
    using std::string::operator=;
    template <typename Context> void readFrom(const DataNode& node, const Context&) {
        if (!node.text.empty() && !isKnown(node.text)) node.fail("there is no " + node.name + " '" + node.text + "'");
        *this = node.text;
    }
    template <typename Clones> void copyFrom(const KnownName& from, const Clones&) { *this = from; }
};
