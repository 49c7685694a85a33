/*
 * Draws boxes, texts, buttons and sliders for developers in immediate mode: each call appends
 * quads to a batch and asks the input at once, and no widget is remembered between frames.
 * Rectangles come in with y down; onScreen() adds the scroll shift and turns them into pixels with
 * y up, for drawing and for hit tests alike. beginScroll() sets the shift and the clip area for
 * the calls after it and endScroll() resets both, so the two belong in pairs and can't be nested.
 * Panels enter a shared list when constructed and leave it when destroyed.
 */
#include "engine/ui/Debug.h"

#include <algorithm>

#include "engine/Input.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/TextLayout.h"

static std::vector<DebugPanel*>& panels() {
    static std::vector<DebugPanel*> all;
    return all;
}
DebugPanel::DebugPanel() { panels().push_back(this); }
DebugPanel::~DebugPanel() { std::erase(panels(), this); }
const std::vector<DebugPanel*>& DebugPanel::all() { return panels(); }

// Screen pixels, y up.
Rect DebugGui::onScreen(Rect place) const {
    // The result's y is the lower edge, so the height is taken off too: on a screen 720 high, y =
    // 10 with a height of 30 becomes 680.
    return {place.x + shift_.x, static_cast<float>(Screen::height()) - place.y - shift_.y - place.height, place.width,
            place.height};
}

bool DebugGui::isOver(Rect place) const {
    Vec2 pointer = Input::pointerPosition();
    // The clip area counts as well, so a button that is scrolled out of view doesn't react.
    return onScreen(place).contains(pointer) && clip_.contains(pointer);
}

UiQuad& DebugGui::quad(Rect place, Color color) {
    UiQuad& quad = batch_.quads.emplace_back();
    quad.rect = onScreen(place);
    quad.top = quad.bottom = color;
    quad.clip = clip_;
    return quad;
}

static TextRequest request(std::string_view text, float size, float width) {
    TextRequest request;
    request.text = text;
    request.fonts = {"Roboto-Regular", "NotoSans-Regular"};
    request.size = size;
    request.width = width;
    return request;
}

void DebugGui::text(Rect place, std::string_view text, float size, Color color, bool centred) {
    TextBlock block = TextLayout::layout(request(text, size, place.width));
    Rect box = onScreen(place);
    // Lines hang from the upper edge. A centred block that is higher than its box has a negative
    // rest and sticks out evenly above and below.
    float top = box.y + box.height - (centred ? (box.height - block.size.y) / 2 : 0);
    for (const TextBlock::Line& line : block.lines) {
        // Whole pixels keep the glyphs from being blurred by sampling between texels.
        float x = std::round(box.x + (centred ? (box.width - line.width) / 2 : 0)), y = std::round(top - line.baseline);
        for (std::size_t i = line.first; i < line.first + line.count; ++i) {
            const TextBlock::Glyph& glyph = block.glyphs[i];
            UiQuad& quad = batch_.quads.emplace_back();
            quad.rect = {x + glyph.rect.x, y + glyph.rect.y, glyph.rect.width, glyph.rect.height};
            quad.uv = glyph.uv;
            quad.texture = glyph.texture;
            quad.top = quad.bottom = color;
            quad.clip = clip_;
        }
    }
}

void DebugGui::label(Rect place, std::string_view words, float size, Color color) { text(place, words, size, color, false); }

void DebugGui::box(Rect place, std::string_view words) {
    quad(place, Color(0, 0, 0, 0.6f)).radii = Vec4(4);
    if (!words.empty()) text(place, words, 16, Color(1), true);
}

bool DebugGui::button(Rect place, std::string_view words) {
    bool over = isOver(place), held = over && Input::mouseHeld();
    quad(place, held   ? Color(0.5f, 0.55f, 0.7f, 0.9f)
                : over ? Color(0.35f, 0.4f, 0.55f, 0.9f)
                       : Color(0.2f, 0.24f, 0.35f, 0.9f))
        .radii = Vec4(4);
    text(place, words, 16, Color(1), true);
    return over && Input::mouseReleased();
}

float DebugGui::slider(Rect place, float value, float least, float most) {
    quad({place.x, place.y + place.height / 2 - 3, place.width, 6}, Color(0, 0, 0, 0.7f)).radii = Vec4(3);
    // The value changes before the knob is drawn, so the knob follows in the same frame. With a
    // range of 0 to 10 and a width of 200, a pointer 50 pixels in gives 2.5.
    if (isOver(place) && Input::mouseHeld() && place.width > 0)
        value = least + (most - least) * maths::clamp01((Input::pointerPosition().x - onScreen(place).x) / place.width);
    float share = most > least ? maths::clamp01((value - least) / (most - least)) : 0;
    quad({place.x + share * place.width - 5, place.y, 10, place.height}, Color(0.85f, 0.9f, 1, 1)).radii = Vec4(3);
    return value;
}

void DebugGui::texture(Rect place, const Texture& texture) { quad(place, Color(1)).texture = &texture; }

Vec2 DebugGui::beginScroll(Rect view, Vec2 position, Vec2 contentSize) {
    // How far the content can move; zero on an axis where it fits, which then pins the position to
    // 0.
    Vec2 room = glm::max(contentSize - Vec2(view.width, view.height), Vec2(0));
    if (isOver(view)) position.y -= Input::wheel().y * 60;
    if (room.y > 0) {
        Rect track{view.x + view.width - 12, view.y, 12, view.height};
        // The bar takes the share of the track that the view has of the content: 200 of 800 gives
        // 50 pixels, but never less than 30.
        float length = std::max(view.height * view.height / contentSize.y, 30.0f);
        if (isOver(track) && Input::mouseHeld()) {
            Rect area = onScreen(track);
            // Half the length is taken off so that the bar's middle goes to the pointer. The
            // maximum avoids a division by zero when the bar fills its track.
            position.y = room.y * maths::clamp01((area.y + area.height - Input::pointerPosition().y - length / 2) /
                                                 std::max(view.height - length, 1.0f));
        }
        position = glm::clamp(position, Vec2(0), room);
        quad(track, Color(0, 0, 0, 0.5f));
        quad({track.x + 2, track.y + position.y / room.y * (view.height - length), 8, length}, Color(0.7f, 0.75f, 0.9f, 0.9f))
            .radii = Vec4(4);
    }
    position = glm::clamp(position, Vec2(0), room);
    // Set only now, because the bar above must not scroll or be clipped with the content, and
    // before `shift_`, which onScreen() reads.
    clip_ = onScreen(view);
    // With the view at y = 100 and a position of 40, content at y = 50 is drawn at 110.
    shift_ = Vec2(view.x, view.y) - position;
    return position;
}

void DebugGui::endScroll() {
    shift_ = Vec2(0);
    // An area so large that it clips nothing.
    clip_ = {-1e6f, -1e6f, 2e6f, 2e6f};
}

// Spare: nothing in the game calls these.

float DebugGui::labelHeight(std::string_view text, float width, float size) const {
    // Uses the same request as label(), so the lines break at the same places.
    return TextLayout::measure(request(text, size, width)).y;
}
