/*
 * Turns a text with simple markup into lines of placed glyph quads, and keeps the glyph images in
 * shared textures. plain() takes out the tags, analyse() gives each character a script, a font and
 * a direction level, then breaks() finds the line ends and setLine() shapes and places the lines;
 * measuring goes the same way without drawing images. The steps after plain() share one numbering
 * of the characters, so unwanted ones are passed over and not removed. Open fonts, the shaping
 * buffer and the atlas are shared without a lock, so calls must not overlap on several threads.
 */
#include "engine/ui/TextLayout.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <optional>
#include <unordered_map>

#include <fribidi.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ft.h>
#include <hb.h>

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Theme.h"

namespace {

namespace fs = std::filesystem;

constexpr int kAtlasSize = 1024;
constexpr std::size_t kMostAtlases = 6;

// --- fonts

struct Face {
    FT_Face ft = nullptr;
    // Made by the first setSize(), so a face needs a size before it can shape.
    hb_font_t* hb = nullptr;
    float size = 0; // as last set
    bool isBold = false, isItalic = false;
    // Part of the key in slotOf().
    int id = 0;
};

const std::map<std::string, std::string>& fontFiles() { // name without extension -> path
    static const std::map<std::string, std::string> files = [] {
        std::vector<std::string> folders{"/usr/share/fonts", "/usr/local/share/fonts"};
        if (const char* home = std::getenv("HOME")) {
            folders.push_back(std::string(home) + "/.local/share/fonts");
            folders.push_back(std::string(home) + "/.fonts");
        }
        // emplace keeps the first file of a name, so the system folders win over those in the home
        // folder. The search runs once: a font installed later is not seen until a restart.
        std::map<std::string, std::string> found;
        for (const std::string& folder : folders) {
            std::error_code error;
            // A folder that does not exist sets `error`, and the loop is not entered.
            fs::recursive_directory_iterator walk(folder, fs::directory_options::skip_permission_denied, error), end;
            for (; !error && walk != end; walk.increment(error)) {
                fs::path path = walk->path();
                if (path.extension() == ".ttf" || path.extension() == ".otf" || path.extension() == ".ttc")
                    found.emplace(path.stem().string(), path.string());
            }
        }
        return found;
    }();
    return files;
}

FT_Library library() {
    static FT_Library lib = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) Log::error("text: the font library does not start");
        return made;
    }();
    return lib;
}

// Null for a name without a readable file. That answer is kept as well, so a missing font costs
// one search and a broken one gives one warning.
Face* openFace(const std::string& name) {
    static auto& faces = *new std::map<std::string, std::unique_ptr<Face>>; // kept to the end, like the library
    auto known = faces.find(name);
    if (known != faces.end()) return known->second.get();
    auto file = fontFiles().find(name);
    std::unique_ptr<Face> face;
    if (file != fontFiles().end()) {
        FT_Face ft = nullptr;
        if (FT_New_Face(library(), file->second.c_str(), 0, &ft))
            Log::warning("text: cannot read font '" + file->second + "'");
        else {
            face = std::make_unique<Face>();
            face->ft = ft;
            face->isBold = ft->style_flags & FT_STYLE_FLAG_BOLD;
            face->isItalic = ft->style_flags & FT_STYLE_FLAG_ITALIC;
            // Names without a font take up a number too, so there may be holes, but no two faces
            // share one.
            face->id = static_cast<int>(faces.size());
        }
    }
    return (faces[name] = std::move(face)).get();
}

// A face holds one size at a time for all its users, so this must come before shaping with it and
// before slotOf() draws from it.
void setSize(Face& face, float pixels) {
    if (face.size == pixels) return;
    face.size = pixels;
    // In 64ths of a point. At 72 dpi a point is a pixel, so 16.5 pixels become 1056.
    FT_Set_Char_Size(face.ft, 0, static_cast<FT_F26Dot6>(std::lround(pixels * 64)), 72, 72);
    if (!face.hb) {
        face.hb = hb_ft_font_create_referenced(face.ft);
        // The images in slotOf() are loaded without hinting too, so widths and pictures agree.
        hb_ft_font_set_load_flags(face.hb, FT_LOAD_NO_HINTING);
    } else
        hb_ft_font_changed(face.hb);
}

// "RobotoCondensed-Regular" in bold and italic: "RobotoCondensed-BoldItalic", when there is such a file.
std::string cut(const std::string& name, bool bold, bool italic) {
    std::size_t dash = name.rfind('-');
    std::string family = name.substr(0, dash), weight = dash == name.npos ? "Regular" : name.substr(dash + 1);
    // An italic name stays italic even if the style does not ask for it: "X-BoldItalic" is taken
    // as Bold plus italic.
    if (weight.ends_with("Italic")) {
        italic = true;
        weight.resize(weight.size() - 6);
    }
    if (weight.empty()) weight = "Regular";
    if (bold && weight != "Black") weight = "Bold";
    // The font's own weight first, then the plain one: "X-Light" in italic tries "X-LightItalic",
    // then "X-Italic".
    for (std::string wanted : {weight, std::string(bold ? "Bold" : "Regular")}) {
        if (italic) wanted = wanted == "Regular" ? "Italic" : wanted + "Italic";
        if (fontFiles().contains(family + "-" + wanted)) return family + "-" + wanted;
    }
    // No cut fits: take the upright bold, or the font as named. setLine() thickens and leans what
    // the file lacks.
    return bold && fontFiles().contains(family + "-Bold") ? family + "-Bold" : name;
}

// Fonts for characters that the theme's own do not have.
std::vector<std::string> fontsOfScript(hb_script_t script) {
    switch (script) {
    case HB_SCRIPT_ARABIC:
        return {"NotoSansArabic-Regular", "NotoNaskhArabic-Regular"};
    case HB_SCRIPT_HAN:
    case HB_SCRIPT_HIRAGANA:
    case HB_SCRIPT_KATAKANA:
    case HB_SCRIPT_HANGUL:
    case HB_SCRIPT_BOPOMOFO:
        return {"NotoSansCJK-Regular", "DroidSansFallbackFull", "DroidSansFallback", "wqy-microhei", "wqy-zenhei"};
    case HB_SCRIPT_DEVANAGARI:
        return {"NotoSansDevanagari-Regular"};
    case HB_SCRIPT_BENGALI:
        return {"NotoSansBengali-Regular"};
    case HB_SCRIPT_TAMIL:
        return {"NotoSansTamil-Regular"};
    case HB_SCRIPT_THAI:
        return {"NotoSansThai-Regular"};
    case HB_SCRIPT_HEBREW:
        return {"NotoSansHebrew-Regular"};
    case HB_SCRIPT_GEORGIAN:
        return {"NotoSansGeorgian-Regular"};
    case HB_SCRIPT_ARMENIAN:
        return {"NotoSansArmenian-Regular"};
    // Latin text ends up here as well, and so do signs that follow it, because analyse() gives
    // them its script.
    default:
        return {"NotoSansSymbols2-Regular", "NotoSansSymbols-Regular", "NotoSansMath-Regular"};
    }
}

// --- atlas

struct Slot {
    Rect uv;
    int width = 0, height = 0, left = 0, top = 0; // pixels; top: upper edge above the baseline
    // Null when there is nothing to draw: a space, or a glyph that failed or is too big for a
    // page.
    const Texture* texture = nullptr;
};

struct Shelf {
    int y, height, x;
};

// Packs the images side by side on shelves. Only the last page takes new ones; the earlier pages
// stay as they are until trim().
struct Atlas {
    std::vector<std::shared_ptr<Texture>> pages;
    std::vector<Shelf> shelves; // of the last page
    int nextY = 0;
    std::unordered_map<std::uint64_t, Slot> slots;
    int version = 0;

    void addPage() {
        auto page = Texture::create(kAtlasSize, kAtlasSize, Texture::Format::Alpha);
        page->pixels.assign(kAtlasSize * kAtlasSize, 0);
        page->mipmaps = false;
        page->repeats = false;
        pages.push_back(page);
        shelves.clear();
        nextY = 0;
    }

    // A shelf takes images up to 6 pixels lower than itself, so little height is wasted: one of
    // height 26 accepts 20 to 26. The place returned is the shelf's old x; afterwards x stands
    // behind the image.
    std::pair<int, int> place(int width, int height) {
        for (Shelf& shelf : shelves)
            if (shelf.height >= height && shelf.height <= height + 6 && shelf.x + width <= kAtlasSize) {
                shelf.x += width;
                return {shelf.x - width, shelf.y};
            }
        // addPage() empties the shelves, so it has to come before the new one is added.
        if (pages.empty() || nextY + height > kAtlasSize) addPage();
        shelves.push_back({nextY, height, width});
        nextY += height;
        return {0, shelves.back().y};
    }

    void add(const FT_Bitmap& bitmap, Slot& slot) {
        int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
        slot.width = width;
        slot.height = height;
        // The slot stays without a texture, and slotOf() does not try this glyph again.
        if (!width || !height || width + 2 > kAtlasSize || height + 2 > kAtlasSize) return;
        auto [x, y] = place(width + 2, height + 2); // one empty pixel around
        Texture& page = *pages.back();
        // FreeType's first row is the top one and goes to the highest y, hence the turned row
        // number.
        for (int row = 0; row < height; ++row)
            std::memcpy(&page.pixels[static_cast<std::size_t>((y + 1 + height - 1 - row) * kAtlasSize + x + 1)],
                        bitmap.buffer + row * bitmap.pitch, static_cast<std::size_t>(width));
        page.changedRows(y, y + height + 2);
        slot.texture = &page;
        constexpr float unit = 1.0f / kAtlasSize;
        slot.uv = {static_cast<float>(x + 1) * unit, static_cast<float>(y + 1) * unit, static_cast<float>(width) * unit,
                   static_cast<float>(height) * unit};
    }
};

Atlas& theAtlas() {
    static auto* made = new Atlas;
    return *made;
}

// `shift`: quarter pixels to the right.
const Slot& slotOf(Face& face, unsigned glyph, int shift, bool embolden, float outline) {
    // setSize() must have set the wanted size before, as the key and the image use the face's
    // present one. The reference stays valid while other glyphs are added, but not beyond trim().
    Atlas& atlas = theAtlas();
    // From the low end: 16 bits of glyph, 2 of shift, 1 for bold, 9 for the outline in quarter
    // pixels, 20 for the size in eighths, then the face. Size 16.5 is stored as 132, an outline of
    // 1.5 as 6. The outline may go up to 127.75 pixels before it reaches the bits of the size.
    std::uint64_t key = glyph | static_cast<std::uint64_t>(shift) << 16 | static_cast<std::uint64_t>(embolden) << 18 |
                        static_cast<std::uint64_t>(std::lround(outline * 4)) << 19 |
                        static_cast<std::uint64_t>(std::lround(face.size * 8)) << 28 | static_cast<std::uint64_t>(face.id) << 48;
    auto [place, isNew] = atlas.slots.try_emplace(key);
    Slot& slot = place->second;
    // Also for a glyph that failed before: its empty slot is the answer from then on.
    if (!isNew) return slot;
    if (FT_Load_Glyph(face.ft, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return slot;
    FT_Glyph drawn = nullptr;
    // The extra weight grows with the size and comes to one pixel at size 28.
    if (face.ft->glyph->format == FT_GLYPH_FORMAT_OUTLINE && embolden)
        FT_Outline_Embolden(&face.ft->glyph->outline, static_cast<FT_Pos>(face.size * 64 / 28));
    if (FT_Get_Glyph(face.ft->glyph, &drawn)) return slot;
    // The outer border is a filled shape, the letter made larger by `outline`. The letter itself
    // has a slot of its own.
    if (outline > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(library(), &stroker);
        FT_Stroker_Set(stroker, static_cast<FT_Fixed>(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&drawn, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    // In 64ths of a pixel: shift 3 is 48, three quarters.
    FT_Vector origin{shift * 16, 0};
    // On success `drawn` becomes the bitmap and the old glyph is freed; on failure it stays what
    // it was. Either way there is one glyph left for FT_Done_Glyph().
    if (!FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, &origin, true)) {
        auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn);
        atlas.add(bitmap->bitmap, slot);
        slot.left = bitmap->left;
        slot.top = bitmap->top;
    }
    FT_Done_Glyph(drawn);
    return slot;
}

// --- markup

struct Style {
    bool bold, italic;
    float size;
    // -1 until a color tag sets one.
    Color color{-1};
    bool operator==(const Style&) const = default;
};

// Takes "<b>" and the like out of `text`; `styles` gets one entry for each character that is left.
std::u32string plain(const TextRequest& request, std::vector<Style>& all, std::vector<std::uint8_t>& styleOf) {
    std::u32string characters = text::decode(request.text), out;
    // The tags that are open, each with the style from before it.
    std::vector<std::pair<std::string, Style>> open;
    Style style{request.bold, request.italic, request.size, Color(-1)};
    all = {style};
    // The numbers must fit into a byte, so the list ends at 255 styles; further new ones get the
    // number of the last.
    auto use = [&] {
        auto found = std::find(all.begin(), all.end(), style);
        if (found == all.end() && all.size() < 255) found = all.insert(all.end(), style);
        return static_cast<std::uint8_t>(
            std::min<std::ptrdiff_t>(found - all.begin(), static_cast<std::ptrdiff_t>(all.size()) - 1));
    };
    std::uint8_t now = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
        if (request.markup && characters[i] == U'<') {
            std::size_t end = characters.find(U'>', i);
            // A "<" whose ">" is 40 or more characters away, or absent, is ordinary text.
            if (end != characters.npos && end - i < 40) {
                std::string tag = text::encode(characters.substr(i + 1, end - i - 1));
                std::size_t equals = std::min(tag.find('='), tag.size());
                std::string name = tag.substr(0, equals), value = tag.substr(std::min(equals + 1, tag.size()));
                bool known = true;
                if (name.starts_with('/') && (name == "/b" || name == "/i" || name == "/color" || name == "/size")) {
                    // The innermost opening of that name counts: when a size of 30 inside a size
                    // of 20 closes, 20 is back. A closing tag without an opening is taken out and
                    // changes nothing.
                    auto opened = std::find_if(open.rbegin(), open.rend(), [&](auto& o) { return o.first == name.substr(1); });
                    if (opened != open.rend()) {
                        style = opened->second;
                        open.erase(std::next(opened).base());
                    }
                } else {
                    Style before = style;
                    if (name == "b")
                        style.bold = true;
                    else if (name == "i")
                        style.italic = true;
                    else if (name == "size" && text::parseFloat(value))
                        style.size = maths::clamp(*text::parseFloat(value), 1.0f, 200.0f) * request.markupScale;
                    else if (name == "color" && UiTheme::color(value))
                        style.color = *UiTheme::color(value);
                    else
                        known = false;
                    // Unknown names, and sizes or colors that cannot be read, stay in the text as
                    // they were typed.
                    if (known) open.emplace_back(name, before);
                }
                if (known) {
                    now = use();
                    i = end;
                    continue;
                }
            }
        }
        out += characters[i];
        styleOf.push_back(now);
    }
    return out;
}

// --- shaping

struct Run {          // same font, style, script and direction
    int start, count; // characters
    Face* face;
    const Style* style;
    hb_script_t script;
    bool rightToLeft;
};

// One character can give several glyphs, and several can share one; `character` is then the first
// of them. Offset and advance are in pixels.
struct Shaped {
    unsigned glyph;
    int character;
    Vec2 offset;
    float advance;
    Face* face;
    const Style* style;
};

// Asks the request's fonts, those of the script, then two general ones. If none has the character,
// a font that opens at all will do; null means that there is none.
Face* faceFor(char32_t character, hb_script_t script, const TextRequest& request, const Style& style) {
    for (const std::string& font : request.fonts)
        if (Face* face = openFace(cut(font, style.bold, style.italic)); face && FT_Get_Char_Index(face->ft, character))
            return face;
    // Asked for upright cuts even in italic text; setLine() leans them.
    for (const std::string& font : fontsOfScript(script))
        if (Face* face = openFace(cut(font, style.bold, false)); face && FT_Get_Char_Index(face->ft, character)) return face;
    for (const char* font : {"NotoSans-Regular", "DejaVuSans"})
        if (Face* face = openFace(cut(font, style.bold, style.italic)); face && FT_Get_Char_Index(face->ft, character))
            return face;
    for (const std::string& font : request.fonts)
        if (Face* face = openFace(cut(font, style.bold, style.italic))) return face; // shows its sign for "missing"
    for (const auto& [name, path] : fontFiles())
        if (Face* face = openFace(name)) return face;
    return nullptr;
}

// The lists have one entry per character, apart from `styles`, which styleOf points into. Runs and
// glyphs keep pointers to the styles, so that list must not change after plain().
struct Paragraph {
    std::u32string text;
    std::vector<Style> styles;
    std::vector<std::uint8_t> styleOf;
    std::vector<FriBidiLevel> levels;
    std::vector<hb_script_t> scripts;
    std::vector<Face*> faces;
};

// No language piles more on one letter. A stranger's name could, and would draw over the lines above.
void dropPiledMarks(Paragraph& p) {
    constexpr int most = 4;
    for (std::size_t i = 0, pile = 0; i < p.text.size(); ++i) {
        const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), p.text[i]);
        if (kind == HB_UNICODE_GENERAL_CATEGORY_FORMAT) continue; // joiners have no width: the pile goes on
        pile = kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ? pile + 1 : 0;
        // shape() passes over a character without a face. The mark stays in the text, so the
        // numbers of those behind it hold.
        if (pile > most) p.faces[i] = nullptr;
    }
}

void analyse(Paragraph& p, const TextRequest& request) {
    std::size_t count = p.text.size();
    p.levels.assign(count, 0);
    p.scripts.resize(count);
    p.faces.resize(count);
    auto* unicode = hb_unicode_funcs_get_default();
    bool anyRightToLeft = false;
    hb_script_t last = HB_SCRIPT_LATIN;
    for (std::size_t i = 0; i < count; ++i) {
        hb_script_t script = hb_unicode_script(unicode, p.text[i]);
        // Digits, spaces and signs take the script of the letters before them, or Latin at the
        // beginning, so they do not cut a run in pieces.
        if (script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED && script != HB_SCRIPT_UNKNOWN) last = script;
        p.scripts[i] = last;
        anyRightToLeft |= hb_script_get_horizontal_direction(last) == HB_DIRECTION_RTL;
        // Marks and joiners stay with the font of what they belong to.
        bool follows = i > 0 && (script == HB_SCRIPT_INHERITED ||
                                 (script == HB_SCRIPT_COMMON && p.text[i] == U' ' && p.styleOf[i] == p.styleOf[i - 1]));
        const Style& style = p.styles[p.styleOf[i]];
        // Neighbours mostly share their font: ask that one first.
        if (follows)
            p.faces[i] = p.faces[i - 1];
        else if (i > 0 && p.styleOf[i] == p.styleOf[i - 1] && p.scripts[i] == p.scripts[i - 1] && script != HB_SCRIPT_COMMON &&
                 hb_unicode_script(unicode, p.text[i - 1]) == script && p.faces[i - 1] &&
                 FT_Get_Char_Index(p.faces[i - 1]->ft, p.text[i]))
            p.faces[i] = p.faces[i - 1];
        else
            p.faces[i] = faceFor(p.text[i], p.scripts[i], request, style);
    }
    dropPiledMarks(p);
    // Text without right-to-left letters keeps level 0 throughout and needs no more work.
    if (!anyRightToLeft) return;
    static_assert(sizeof(FriBidiChar) == sizeof(char32_t));
    std::vector<FriBidiCharType> types(count);
    auto* characters = reinterpret_cast<const FriBidiChar*>(p.text.data());
    int length = static_cast<int>(count);
    fribidi_get_bidi_types(characters, length, types.data());
    // Undecided: the first character with a strong direction sets that of the whole text, all its
    // lines together.
    FriBidiParType base = FRIBIDI_PAR_ON;
    // On failure the text is shown in the order in which it is stored.
    if (!fribidi_get_par_embedding_levels_ex(types.data(), nullptr, length, &base, p.levels.data())) p.levels.assign(count, 0);
}

// Chinese, Japanese and Korean characters with their full-width signs. Lines may break between
// them without a space.
bool isIdeograph(char32_t c) {
    return (c >= 0x2E80 && c < 0xA000) || (c >= 0xAC00 && c < 0xD7B0) || (c >= 0xF900 && c < 0xFB00) ||
           (c >= 0xFF00 && c < 0xFFEF) || (c >= 0x20000 && c < 0x30000);
}

bool mayNotStartLine(char32_t c) {
    return std::u32string_view(U"、。，．：；！？）」』】》〉”’.,:;!?)]}%").find(c) != std::u32string_view::npos;
}

// `i` must be at least 1. A space stays at the end of the line before, and closing punctuation is
// not parted from what it follows.
bool mayBreakBefore(const std::u32string& text, int i) {
    char32_t before = text[static_cast<std::size_t>(i) - 1], here = text[static_cast<std::size_t>(i)];
    if (here == U' ' || mayNotStartLine(here)) return false;
    return before == U' ' || before == U'-' || before == U'/' || isIdeograph(before) || isIdeograph(here);
}

// Shapes the characters from..to and puts their glyphs in the order in which they are seen.
std::vector<Shaped> shape(const Paragraph& p, int from, int to, const TextRequest& request) {
    std::vector<Run> runs;
    for (int i = from; i < to; ++i) {
        auto at = static_cast<std::size_t>(i);
        Run run{i, 1, p.faces[at], &p.styles[p.styleOf[at]], p.scripts[at], (p.levels[at] & 1) != 0};
        Run* last = runs.empty() ? nullptr : &runs.back();
        // Equal styles share one entry in the list, so comparing the pointers is enough.
        if (last && last->face == run.face && last->style == run.style && last->script == run.script &&
            last->rightToLeft == run.rightToLeft && p.levels[at] == p.levels[at - 1])
            ++last->count;
        else
            runs.push_back(run);
    }
    // Runs of each level and above are turned round, from the highest down to the lowest odd one.
    auto levelOf = [&](const Run& run) { return static_cast<int>(p.levels[static_cast<std::size_t>(run.start)]); };
    int highest = 0;
    for (const Run& run : runs) highest = std::max(highest, levelOf(run));
    // Runs A B C D E with levels 0 1 2 1 0: level 2 turns C alone, level 1 turns B C D, and the
    // eye sees A D C B E.
    for (int level = highest; level > 0; --level)
        for (std::size_t i = 0; i < runs.size(); ++i) {
            std::size_t end = i;
            while (end < runs.size() && levelOf(runs[end]) >= level) ++end;
            if (end > i) {
                std::reverse(runs.begin() + static_cast<std::ptrdiff_t>(i), runs.begin() + static_cast<std::ptrdiff_t>(end));
                i = end;
            }
        }

    std::vector<Shaped> out;
    static hb_buffer_t* buffer = hb_buffer_create();
    for (const Run& run : runs) {
        if (!run.face) continue;
        setSize(*run.face, run.style->size);
        hb_buffer_reset(buffer);
        // The whole text goes along as context, so letters at the edge of a run can still join,
        // and the clusters come back as character numbers of the paragraph.
        hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(p.text.data()), static_cast<int>(p.text.size()),
                            static_cast<unsigned>(run.start), run.count);
        hb_buffer_set_script(buffer, run.script);
        // HarfBuzz returns right-to-left runs in the order seen from the left too, so the glyphs
        // can be appended as they come.
        hb_buffer_set_direction(buffer, run.rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_shape(run.face->hb, buffer, nullptr, 0);
        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        for (unsigned i = 0; i < count; ++i) {
            float advance = static_cast<float>(places[i].x_advance) / 64;
            // Control characters such as tabs give no glyph and take no room.
            if (p.text[infos[i].cluster] < 32) continue;
            // Glyphs without an advance, such as most marks, get no tracking; it would push what
            // follows away twice.
            if (advance > 0) advance += request.tracking;
            out.push_back({infos[i].codepoint, static_cast<int>(infos[i].cluster),
                           Vec2(static_cast<float>(places[i].x_offset), static_cast<float>(places[i].y_offset)) / 64.0f, advance,
                           run.face, run.style});
        }
    }
    return out;
}

// Where the lines of from..to end.
std::vector<int> breaks(const Paragraph& p, int from, int to, const TextRequest& request) {
    if (request.width <= 0) return {to};
    // The paragraph is shaped once as a whole, and the widths are summed per character. The width
    // of a ligature counts for its first one.
    std::vector<float> advances(static_cast<std::size_t>(to - from), 0.0f);
    for (const Shaped& g : shape(p, from, to, request)) advances[static_cast<std::size_t>(g.character - from)] += g.advance;
    std::vector<int> ends;
    float width = 0;
    int lastBreak = -1, start = from;
    for (int i = from; i < to; ++i) {
        if (i > start && mayBreakBefore(p.text, i)) lastBreak = i;
        width += advances[static_cast<std::size_t>(i - from)];
        // Spaces may hang over the edge, and the first character is kept however wide it is, so
        // that the loop gets on with each line.
        if (width <= request.width + 0.01f || i == start || p.text[static_cast<std::size_t>(i)] == U' ') continue;
        start = lastBreak > start ? lastBreak : i; // a word longer than the line is cut
        ends.push_back(start);
        // What has been read since the break moves to the new line. With characters 10 wide and
        // room for 45, "aaa bbb" overflows at the first b: the line ends before it, and the new
        // one starts with a width of 10.
        width = 0;
        for (int k = start; k <= i; ++k) width += advances[static_cast<std::size_t>(k - from)];
    }
    // An empty stretch gives one end as well, so a blank line gets its height.
    ends.push_back(to);
    return ends;
}

// Adds one line below those already in `block`, whose size.y is the height so far. Without `draw`
// the sizes and carets are the same, but there are no quads.
void setLine(TextBlock& block, const Paragraph& p, int from, int to, const TextRequest& request, bool draw) {
    TextBlock::Line line;
    line.first = block.glyphs.size();
    line.firstCharacter = from;
    int shownEnd = to;
    while (request.width > 0 && shownEnd > from && p.text[static_cast<std::size_t>(shownEnd) - 1] == U' ') --shownEnd;
    std::vector<Shaped> glyphs = shape(p, from, to, request);

    float size = request.size;
    // The largest size on the line decides its height, though it is not less than the request's
    // own.
    for (int i = from; i < to; ++i) size = std::max(size, p.styles[p.styleOf[static_cast<std::size_t>(i)]].size);
    float height = size * 1.2f * request.lineSpacing;
    // Size 20 with spacing 1 gives a height of 24 and a baseline 12 + 7.1 = 19.1 below the top of
    // the line.
    line.baseline = block.size.y + height * 0.5f + size * 0.355f; // capitals stand in the middle of the line
    block.size.y += height;

    // One caret for each character and one for the end; -1 marks those that no glyph has set yet.
    line.carets.assign(static_cast<std::size_t>(to - from) + 1, -1.0f);
    float x = 0;
    for (const Shaped& g : glyphs) {
        auto place = static_cast<std::size_t>(g.character - from);
        bool backwards = p.levels[static_cast<std::size_t>(g.character)] & 1;
        // A letter that is read from right to left begins at its right edge.
        if (line.carets[place] < 0) line.carets[place] = backwards ? x + g.advance : x;
        // Leaves the spaces at the end of a wrapped line out of its width.
        if (g.character < shownEnd) line.width = std::max(line.width, x + g.advance);
        if (draw) {
            // shape() may have left the face at another size, when the line uses it in several.
            setSize(*g.face, g.style->size);
            bool embolden = g.style->bold && !g.face->isBold;
            float slant = g.style->italic && !g.face->isItalic ? 0.2f : 0;
            for (bool outline : {true, false}) {
                if (outline && request.outline <= 0) continue;
                float at = x + g.offset.x;
                // Images exist at quarter pixels: 10.6 becomes pixel 10 with shift 2.
                float whole = std::floor(at);
                int shift = static_cast<int>((at - whole) * 4);
                const Slot& slot = slotOf(*g.face, g.glyph, shift, embolden, outline ? request.outline : 0);
                if (!slot.texture) continue;
                Rect rect{whole + static_cast<float>(slot.left),
                          std::round(g.offset.y) + static_cast<float>(slot.top - slot.height), static_cast<float>(slot.width),
                          static_cast<float>(slot.height)};
                // The slant turns about the baseline, the quad leans about its middle.
                rect.x += slant * (rect.y + rect.height * 0.5f);
                block.glyphs.push_back({rect, slot.uv, slot.texture, g.style->color, g.character, outline, slant * rect.height});
            }
        }
        x += g.advance;
    }
    float last = 0;
    bool backwards = !p.levels.empty() && from < to && (p.levels[static_cast<std::size_t>(from)] & 1);
    // Where "fi" is one glyph, the i gets the caret of the f.
    for (std::size_t i = 0; i + 1 < line.carets.size(); ++i) // letters that share a glyph with the one before
        last = line.carets[i] = line.carets[i] < 0 ? last : line.carets[i];
    // The end of a line that begins from right to left is at its left edge.
    line.carets.back() = backwards ? 0 : x;
    line.count = block.glyphs.size() - line.first;
    block.size.x = std::max(block.size.x, line.width);
    block.lines.push_back(std::move(line));
}

TextBlock compose(const TextRequest& request, bool draw) {
    TextBlock block;
    Paragraph p;
    p.text = plain(request, p.styles, p.styleOf);
    block.characters = static_cast<int>(p.text.size());
    analyse(p, request);
    int start = 0, count = block.characters;
    // The line feed itself belongs to no line. An "a" with a line feed after it makes two lines,
    // the second one empty; an empty text makes one.
    while (true) {
        int end = start;
        while (end < count && p.text[static_cast<std::size_t>(end)] != U'\n') ++end;
        int from = start;
        // Each line is shaped anew from where the one before ended, because joins and the order of
        // the runs can change at the cut.
        for (int to : breaks(p, start, end, request)) {
            setLine(block, p, from, to, request, draw);
            from = to;
        }
        if (end >= count) break;
        start = end + 1;
    }
    return block;
}

} // namespace

TextBlock TextLayout::layout(const TextRequest& request) { return compose(request, true); }

// Starts the atlas over once it has more than kMostAtlases pages. Blocks from before point to
// textures and places that the atlas has given up, so they need a new layout when atlasVersion()
// has changed.
void TextLayout::trim() {
    Atlas& atlas = theAtlas();
    if (atlas.pages.size() <= kMostAtlases) return;
    atlas.pages.clear();
    atlas.shelves.clear();
    atlas.slots.clear();
    atlas.nextY = 0;
    ++atlas.version;
}

Vec2 TextLayout::measure(const TextRequest& request) { return compose(request, false).size; }

// One character as a quad centred on the origin, from exactly this font and no other. False when
// the font, the character or its image is missing; `out` is then left as it was.
bool TextLayout::glyph(const std::string& font, char32_t character, float size, TextBlock::Glyph& out) {
    Face* face = openFace(font);
    unsigned index = face ? FT_Get_Char_Index(face->ft, character) : 0;
    if (!index) return false;
    setSize(*face, size);
    const Slot& slot = slotOf(*face, index, 0, false, 0);
    if (!slot.texture) return false;
    auto width = static_cast<float>(slot.width), height = static_cast<float>(slot.height);
    out = {{-width / 2, -height / 2, width, height}, slot.uv, slot.texture, Color(-1), 0, false, 0};
    return true;
}

// Goes by ranges of Latin, Greek and Cyrillic; other characters pass unchanged. Where capitals and
// small letters alternate, odd or even tells them apart: 0x101 becomes 0x100, but 0x13A becomes
// 0x139. The result can be longer than the text, as ß becomes SS.
std::string TextLayout::upperCase(std::string_view text) {
    std::u32string characters = text::decode(text), out;
    for (char32_t c : characters) {
        if (c == U'ß')
            out += U"SS";
        else if ((c >= U'a' && c <= U'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7) || (c >= 0x3B1 && c <= 0x3C9 && c != 0x3C2) ||
                 (c >= 0x430 && c <= 0x44F))
            out += c - 32;
        else if (c >= 0x450 && c <= 0x45F)
            out += c - 80;
        else if (((c >= 0x100 && c <= 0x137) || (c >= 0x14A && c <= 0x177)) && c % 2 && c != 0x131)
            out += c - 1;
        else if (c == 0x131)
            out += U'I';
        else if (((c >= 0x139 && c <= 0x148) || (c >= 0x179 && c <= 0x17E)) && c % 2 == 0)
            out += c - 1;
        else
            out += c;
    }
    return text::encode(out);
}

bool TextLayout::hasFont(const std::string& name) { return fontFiles().contains(name); }
int TextLayout::atlasVersion() { return theAtlas().version; }
const std::vector<std::shared_ptr<Texture>>& TextLayout::atlas() { return theAtlas().pages; }
