/*
 * Draws the pictures of a description onto one shared texture and notes where each one landed. The
 * pictures are first sorted by height and laid out on shelves, because the size of the sheet must
 * be known before anything is painted. Then each picture gets its gradient and its marks through a
 * canvas that clips to its own area, its edge is repeated into the gap, and its mean colour is
 * taken. Fonts are found by file name in a list that is read once.
 */
#include "SceneryText.h"

#include <algorithm>
#include <filesystem>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace {

constexpr int kGap = 4; // pixels around each picture, filled with its edge, so that neighbours never bleed in

// Gives the path of the .ttf file whose name without extension equals `name`, or an empty string.
// The folder is read on the first call and the list kept, so a font installed later is not seen by
// a running program.
std::string findFont(const std::string& name) {
    static const std::vector<std::pair<std::string, std::string>> known = [] {
        std::vector<std::pair<std::string, std::string>> fonts;
        std::error_code ignored;
        for (const auto& entry : std::filesystem::recursive_directory_iterator("/usr/share/fonts", ignored))
            if (entry.path().extension() == ".ttf") fonts.push_back({entry.path().stem().string(), entry.path().string()});
        return fonts;
    }();
    for (const auto& [stem, path] : known)
        if (stem == name) return path;
    return {};
}

// "Sans-Bold" is one of the usual family; others go by the name of their file.
std::string fontNamed(const std::string& name) { return findFont("Noto" + name).empty() ? name : "Noto" + name; }

// A lead byte keeps its payload bits, and a continuation byte shifts them up by 6 and adds its
// own. "é" is C3 A9: 0xC3 & 0x1F = 3, then 3 << 6 | 0x29 = 233. A continuation byte with nothing
// before it is dropped.
std::vector<unsigned> characters(const std::string& text) { // of UTF-8
    std::vector<unsigned> result;
    for (unsigned char c : text)
        if (c < 0x80)
            result.push_back(c);
        else if (c >= 0xC0)
            result.push_back(c & (c < 0xE0 ? 0x1F : c < 0xF0 ? 0x0F : 0x07));
        else if (!result.empty())
            result.back() = result.back() << 6 | (c & 0x3F);
    return result;
}

struct Canvas {
    TrackPicture& picture;
    int left, top, width, height;

    // x and y count from the top left of this picture, not of the sheet. Clipping here keeps
    // glyphs that stick out from reaching a neighbour. Alpha is left at the 255 the sheet starts
    // with.
    void blend(int x, int y, Vec3 color, float share) {
        if (x < 0 || y < 0 || x >= width || y >= height || share <= 0) return;
        std::uint8_t* p = &picture.rgba[static_cast<std::size_t>((top + y) * picture.width + left + x) * 4];
        for (int k = 0; k < 3; ++k)
            p[k] = static_cast<std::uint8_t>(glm::mix(static_cast<float>(p[k]), color[k] * 255.0f, std::min(share, 1.0f)) + 0.5f);
    }

    template <typename Inside> void fill(Vec3 color, Inside inside) { // inside(x, y) with y upwards, both 0..1
        constexpr int kSamples = 3;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // 3 x 3 points are tested in a pixel, so edges soften in ninths: 5 hits blend the
                // colour in at 0.56.
                int hits = 0;
                for (int k = 0; k < kSamples * kSamples; ++k) {
                    float u = (static_cast<float>(x) + (static_cast<float>(k % kSamples) + 0.5f) / kSamples) /
                              static_cast<float>(width);
                    float v = (static_cast<float>(y) + (static_cast<float>(k / kSamples) + 0.5f) / kSamples) /
                              static_cast<float>(height);
                    hits += inside(Vec2(u, 1 - v));
                }
                blend(x, y, color, static_cast<float>(hits) / (kSamples * kSamples));
            }
    }

    // `middle` and `size` (height of a capital, widest length) as shares of the picture.
    void text(FT_Library library, const std::string& font, const std::string& text, Vec2 middle, float capital, float widest,
              Vec3 color, bool bold) {
        std::string path = findFont(font);
        FT_Face face = nullptr;
        if (FT_New_Face(library, path.c_str(), 0, &face)) throw std::runtime_error(path + " is no font");
        // Besides measuring, this leaves the face set to the given size, which the drawing loop
        // below relies on. At 72 dpi a point is a pixel, and FreeType counts sizes and advances in
        // 64ths.
        auto measure = [&](float pixels) {
            FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(pixels * 64), 72, 72);
            float length = 0;
            for (unsigned c : characters(text))
                if (!FT_Load_Char(face, c, FT_LOAD_NO_HINTING)) length += static_cast<float>(face->glyph->advance.x) / 64;
            return length;
        };
        // A capital is taken as 0.714 of the font size: a share of 0.5 in a picture 128 high is 64
        // pixels, which gives a size of 89.6.
        float pixels = capital * static_cast<float>(height) / 0.714f, length = measure(pixels),
              room = widest * static_cast<float>(width);
        // Text that is too long shrinks in height as well. The second call is needed for centring
        // and to set the smaller size on the face.
        if (length > room) pixels *= room / length, length = measure(pixels);
        float pen = middle.x * static_cast<float>(width) - length / 2;
        // `middle` has y upwards, pixels have it downwards. The baseline lies half a capital below
        // the middle: 0.357 is half of 0.714.
        float base = (1 - middle.y) * static_cast<float>(height) + pixels * 0.357f;
        for (unsigned c : characters(text)) {
            if (FT_Load_Char(face, c, FT_LOAD_NO_HINTING)) continue;
            // Thickens the strokes by 4.5/64, about 7% of the size. The advance stays as measured,
            // so bold text remains centred.
            if (bold) FT_Outline_Embolden(&face->glyph->outline, static_cast<FT_Pos>(pixels * 4.5f));
            if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL)) continue;
            const FT_Bitmap& bitmap = face->glyph->bitmap;
            for (unsigned y = 0; y < bitmap.rows; ++y)
                for (unsigned x = 0; x < bitmap.width; ++x)
                    blend(static_cast<int>(pen) + face->glyph->bitmap_left + static_cast<int>(x),
                          static_cast<int>(base) - face->glyph->bitmap_top + static_cast<int>(y), color,
                          static_cast<float>(bitmap.buffer[static_cast<int>(y) * bitmap.pitch + static_cast<int>(x)]) / 255.0f);
            pen += static_cast<float>(face->glyph->advance.x) / 64;
        }
        FT_Done_Face(face);
    }
};

// Counts the edges crossed on the way from p to the right; an odd number means inside. Level edges
// fail the first test, so the division never meets a zero. The corners may run either way round.
bool insidePolygon(const std::vector<std::vector<float>>& corners, Vec2 p) {
    bool inside = false;
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
        const auto &a = corners[i], &b = corners[j];
        if ((a[1] > p.y) != (b[1] > p.y) && p.x < (b[0] - a[0]) * (p.y - a[1]) / (b[1] - a[1]) + a[0]) inside = !inside;
    }
    return inside;
}

} // namespace

SignSheet SignSheet::draw(const Description& file) {
    SignSheet sheet;
    if (!file.has("pictures")) return sheet;
    auto pictures = file.part("pictures").members();

    // Shelves: the tallest first.
    struct Entry {
        std::string name;
        Description from;
        int width, height, x = 0, y = 0;
    };
    std::vector<Entry> entries;
    for (auto& [name, from] : pictures) {
        Vec2 size = from.vec2("size");
        // With its gaps a picture of 1000 takes 1008 pixels, so even the widest fits on an empty
        // shelf of 1024.
        if (size.x < 8 || size.y < 8 || size.x > 1000 || size.y > 1000) from.fail("size", "must be between 8 and 1000 pixels");
        entries.push_back({name, from, static_cast<int>(size.x), static_cast<int>(size.y)});
    }
    std::stable_sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.height > b.height; });
    int width = 1024, x = 0, y = 0, shelf = 0;
    for (Entry& e : entries) {
        // Two pictures 512 wide need 520 each, together 1040, so the second opens a new shelf
        // below the first.
        if (x + e.width + 2 * kGap > width) x = 0, y += shelf, shelf = 0;
        e.x = x + kGap;
        e.y = y + kGap;
        x += e.width + 2 * kGap;
        shelf = std::max(shelf, e.height + 2 * kGap);
    }
    int height = 64;
    while (height < y + shelf) height *= 2;
    sheet.picture = {width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width * height) * 4, 255)};

    FT_Library library = nullptr;
    if (FT_Init_FreeType(&library)) throw std::runtime_error("the font library does not start");
    for (const Entry& e : entries) {
        Canvas canvas{sheet.picture, e.x, e.y, e.width, e.height};
        Vec3 top(e.from.color("top")), bottom(e.from.color("bottom", Color(top, 1)));
        for (int py = 0; py < e.height; ++py)
            for (int px = 0; px < e.width; ++px)
                canvas.blend(px, py, glm::mix(top, bottom, static_cast<float>(py) / static_cast<float>(e.height)), 1);
        for (const Description& mark : e.from.list("marks")) {
            Vec3 color(mark.color("color"));
            if (mark.has("text")) {
                std::string font = fontNamed(mark.text("font", "Sans-Bold"));
                // Checked before drawing, so that the complaint points at the mark that asked for
                // the font.
                if (findFont(font).empty()) mark.fail("font", "the font " + font + " is not installed");
                canvas.text(library, font, mark.text("text"), mark.vec2("at", {0.5f, 0.5f}), mark.numberIn("height", 0.02f, 1),
                            mark.numberIn("widest", 0.02f, 1, 0.9f), color, mark.flag("bold"));
            } else if (mark.has("disc")) {
                // Distances are measured in heights of the picture to keep the disc round. At 256
                // x 128 the aspect is 2, and a radius of 0.25 is 32 pixels both ways.
                Vec2 middle = mark.vec2("disc"), aspect(static_cast<float>(e.width) / static_cast<float>(e.height), 1);
                float radius = mark.numberIn("radius", 0.005f, 3);
                canvas.fill(color, [&](Vec2 p) { return glm::length((p - middle) * aspect) < radius; });
            } else {
                auto corners = mark.rows("shape");
                for (const auto& corner : corners)
                    if (corner.size() != 2) mark.fail("shape", "each corner is [x, y]");
                if (corners.size() < 3) mark.fail("shape", "a mark needs \"text\", \"disc\" or a \"shape\" of 3 corners or more");
                canvas.fill(color, [&](Vec2 p) { return insidePolygon(corners, p); });
            }
        }
        // The gap repeats the edge.
        auto pixel = [&](int px, int py) { return &sheet.picture.rgba[static_cast<std::size_t>(py * width + px) * 4]; };
        // Must follow the marks, since it copies finished edge pixels. Clamping finds the nearest
        // pixel of the picture, so the corners of the gap take the corner pixel.
        for (int py = e.y - kGap; py < e.y + e.height + kGap; ++py)
            for (int px = e.x - kGap; px < e.x + e.width + kGap; ++px) {
                int sx = std::clamp(px, e.x, e.x + e.width - 1), sy = std::clamp(py, e.y, e.y + e.height - 1);
                if (sx != px || sy != py) std::copy_n(pixel(sx, sy), 4, pixel(px, py));
            }
        Vec3 sum(0);
        for (int py = e.y; py < e.y + e.height; ++py)
            for (int px = e.x; px < e.x + e.width; ++px) sum += Vec3(pixel(px, py)[0], pixel(px, py)[1], pixel(px, py)[2]);
        Vec2 scale(1.0f / static_cast<float>(width), 1.0f / static_cast<float>(height));
        // Texture coordinates run upwards, rows downwards. A 256 x 128 picture at (4, 4) on a
        // sheet 256 high spans the heights 124 to 252, divided by 256. The gap belongs neither to
        // the region nor to the mean.
        sheet.regions[e.name] = {Vec2(e.x, height - e.y - e.height) * scale, Vec2(e.x + e.width, height - e.y) * scale,
                                 Color(sum / (255.0f * static_cast<float>(e.width * e.height)), 1)};
    }
    FT_Done_FreeType(library);
    return sheet;
}
