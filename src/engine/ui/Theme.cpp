/*
 * Keeps colours, text styles and shapes in maps and answers lookups by name from them. Built-in
 * colours and a "body" text style are set first and the data is laid over them, so lookups also
 * work when no data is found. The first lookup that needs the maps starts the reading. load()
 * refills the same object, so references from text() and pointers from shape() must not be kept
 * across it.
 */
#include "engine/ui/Theme.h"

#include <charconv>

#include "engine/Describe.h"
#include "engine/Text.h"

namespace {

// The transparent std::less<> lets find() take a string_view without building a string for each
// lookup.
struct Theme {
    std::map<std::string, Color, std::less<>> colors;
    std::map<std::string, UiTheme::TextStyle, std::less<>> texts;
    std::map<std::string, UiTheme::ShapeStyle, std::less<>> shapes;
};

// Takes the digits without '#'. All of them must be consumed, so "12345g" fails although
// from_chars can read its start. "ff8000" has no alpha, becomes ff8000ff and then about (1, 0.5,
// 0, 1).
std::optional<Color> fromHex(std::string_view digits) {
    std::uint32_t bits = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), bits, 16);
    if (error != std::errc() || end != digits.data() + digits.size() || (digits.size() != 6 && digits.size() != 8)) return {};
    if (digits.size() == 6) bits = bits << 8 | 0xFF;
    return Color(bits >> 24 & 0xFF, bits >> 16 & 0xFF, bits >> 8 & 0xFF, bits & 0xFF) / 255.0f;
}

std::optional<Color> colorIn(const Theme& theme, std::string_view name) {
    if (name.starts_with('#')) return fromHex(name.substr(1));
    std::size_t blank = name.find(' ');
    auto found = theme.colors.find(name.substr(0, blank));
    if (found == theme.colors.end()) return {};
    Color color = found->second;
    if (blank != name.npos) {
        std::optional<float> opacity = text::parseFloat(name.substr(blank + 1));
        if (!opacity) return {};
        // Multiplies instead of replacing: if "accent" has an alpha of 0.8, "accent 0.5" ends at
        // 0.4.
        color.a *= *opacity;
    }
    return color;
}

Theme read() {
    Theme theme;
    theme.colors = {{"white", Color(1)},
                    {"black", Color(0, 0, 0, 1)},
                    {"clear", Color(0)},
                    {"red", Color(1, 0, 0, 1)},
                    {"green", Color(0, 1, 0, 1)},
                    {"blue", Color(0, 0, 1, 1)},
                    {"yellow", Color(1, 0.92f, 0.02f, 1)},
                    {"orange", Color(1, 0.5f, 0, 1)}};
    theme.texts["body"].fonts = {"RobotoCondensed-Regular", "NotoSans-Regular"};
    std::optional<DataNode> data = Resources::loadData("Theme/theme");
    if (!data) return theme;
    for (const DataNode& item : data->items)
        if (item.name != "colors" && item.name != "text" && item.name != "shapes")
            item.fail("unknown part '" + item.name + "'; known: colors, text, shapes");
    auto part = [&](const char* name) { // members of one part of the file
        const DataNode* found = data->find(name);
        return found ? found->items : std::vector<DataNode>();
    };
    for (const DataNode& item : part("colors")) {
        std::optional<Color> value = item.text.starts_with('#') ? fromHex(std::string_view(item.text).substr(1)) : std::nullopt;
        if (!value) item.fail("colour '" + item.name + "' must be #rrggbb or #rrggbbaa");
        theme.colors[item.name] = *value;
    }
    // Each style copies "body" as it is at that moment, so changes to "body" reach only the styles
    // listed after it.
    for (const DataNode& item : part("text")) {
        UiTheme::TextStyle style = theme.texts["body"]; // the others tell what differs
        readRecord(style, item);
        theme.texts[item.name] = style;
    }
    // Must follow the colours, whose names are looked up here. The check passes the local theme to
    // colorIn(), since UiTheme::color() would enter theme() again while its static is still being
    // initialised.
    for (const DataNode& item : part("shapes")) {
        UiTheme::ShapeStyle& style = theme.shapes[item.name];
        readRecord(style, item);
        for (const std::string& color : {style.top, style.bottom, style.border, style.glowColor})
            if (!color.empty() && !colorIn(theme, color)) item.fail("there is no colour '" + color + "'");
    }
    return theme;
}

Theme& theme() {
    // Never deleted, so lookups from destructors at program exit still find it.
    static auto* loaded = new Theme(read());
    return *loaded;
}

} // namespace

void UiTheme::TextStyle::describe(Describe& d) {
    d.field("fonts", &TextStyle::fonts)
        .field("size", &TextStyle::size)
        .field("bold", &TextStyle::bold)
        .field("italic", &TextStyle::italic)
        .field("upperCase", &TextStyle::upperCase)
        .field("tracking", &TextStyle::tracking);
}

// The four strings at the end are checked as colours in read(); a further colour field has to join
// that list too.
void UiTheme::ShapeStyle::describe(Describe& d) {
    d.field("radius", &ShapeStyle::radius)
        .field("slant", &ShapeStyle::slant)
        .field("borderWidth", &ShapeStyle::borderWidth)
        .field("glow", &ShapeStyle::glow)
        .field("shadow", &ShapeStyle::shadow)
        .field("top", &ShapeStyle::top)
        .field("bottom", &ShapeStyle::bottom)
        .field("border", &ShapeStyle::border)
        .field("glowColor", &ShapeStyle::glowColor);
}

std::optional<Color> UiTheme::color(std::string_view name) {
    return name.starts_with('#') ? fromHex(name.substr(1)) : colorIn(theme(), name);
}

bool UiTheme::hasText(std::string_view style) { return theme().texts.contains(style); }

// The fallback is there even without data, as read() creates "body" before loading any.
const UiTheme::TextStyle& UiTheme::text(std::string_view style) {
    auto found = theme().texts.find(style);
    return found == theme().texts.end() ? theme().texts["body"] : found->second;
}

const UiTheme::ShapeStyle* UiTheme::shape(std::string_view name) {
    auto found = theme().shapes.find(name);
    return found == theme().shapes.end() ? nullptr : &found->second;
}

void UiTheme::load() { theme() = read(); }
