/*
 * Turns the visible parts of the interface into coloured, textured quads: images, styled shapes
 * and texts each add theirs to the UiPaint that draw() is handed. A shape first merges its own
 * values with those of a named style from the theme. A text takes a longer way: its term is
 * translated, the result is laid out in screen pixels for one rectangle and scale, and that block
 * is kept until something it depends on changes. Drawing, fitting and the caret all read this one
 * block and divide by the scale to get back to the units of the rectangle. Y runs upwards
 * throughout.
 */
#include "engine/ui/Graphics.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Localization.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/Theme.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(Image);
REGISTER_COMPONENT(Shape);
REGISTER_COMPONENT(RawImage);
REGISTER_COMPONENT(Text);
REGISTER_COMPONENT(TextOutline);
REGISTER_COMPONENT(TextGradient);
REGISTER_COMPONENT(TextBlend);
REGISTER_COMPONENT(Icon);

void Graphic::describe(Describe& d) {
    d.field("color", &Graphic::color).field("raycastTarget", &Graphic::raycastTarget).field("material", &Graphic::material);
}

// Adds a RectTransform where the object has none, so even this const call can change the object.
RectTransform* Graphic::rect() const { return object()->getOrAdd<RectTransform>(); }

// --- images

void Image::describe(Describe& d) {
    Graphic::describe(d);
    d.field("sprite", &Image::sprite)
        .field("type", &Image::type)
        .field("preserveAspect", &Image::preserveAspect)
        .field("fillAmount", &Image::fillAmount)
        .field("fillMethod", &Image::fillMethod)
        .field("grayscale", &Image::grayscale);
}

Vec2 Image::preferredSize() const { return sprite ? sprite->size() : Vec2(0); }

// Without a sprite this is one plain rectangle. A sliced sprite with a border returns before
// fillAmount and preserveAspect are looked at; with a border of zero it is drawn as a single quad
// like the rest.
void Image::draw(UiPaint& paint) {
    Rect box = paint.rect;
    if (!sprite) {
        UiQuad& quad = paint.add(box, color);
        quad.fill = maths::clamp01(fillAmount);
        quad.fillTo = static_cast<UiQuad::Fill>(fillMethod);
        quad.grayscale = grayscale;
        return;
    }
    Rect uv = sprite->uv();
    Vec2 pixels = sprite->size();
    auto piece = [&](const Rect& place, const Rect& part) -> UiQuad& {
        UiQuad& quad = paint.add(place, color);
        quad.texture = sprite->texture.get();
        quad.uv = part;
        quad.grayscale = grayscale;
        return quad;
    };
    Vec4 border = sprite->border;
    if (type == Type::Sliced && border != Vec4(0)) {
        // Three by three pieces: corners keep their size, unless the rectangle is too small for them.
        float shrinkX = std::min(1.0f, box.width / std::max(border.x + border.z, 1e-3f)),
              shrinkY = std::min(1.0f, box.height / std::max(border.y + border.w, 1e-3f));
        // Borders of 20 and 20 in a box 100 wide cut it at 0, 20, 80 and 100. In a box 30 wide
        // shrinkX is 30 / 40 = 0.75, the cuts are 0, 15, 15 and 30, and the middle is gone. The
        // cuts in the sprite stay at the full border, so a corner is squeezed, not cropped.
        // Without a border on this axis, the 1e-3 above keeps the division from being by zero.
        float xs[4] = {0, border.x * shrinkX, box.width - border.z * shrinkX, box.width},
              us[4] = {0, border.x / pixels.x, 1 - border.z / pixels.x, 1};
        float ys[4] = {0, border.y * shrinkY, box.height - border.w * shrinkY, box.height},
              vs[4] = {0, border.y / pixels.y, 1 - border.w / pixels.y, 1};
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 3; ++x) {
                // A side without a border, or a middle that was squeezed away, gives a piece
                // without extent.
                if (xs[x + 1] <= xs[x] || ys[y + 1] <= ys[y]) continue;
                // The cuts are fractions of the sprite, so they are mapped into its own part of
                // the texture.
                piece({box.x + xs[x], box.y + ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]},
                      {uv.x + us[x] * uv.width, uv.y + vs[y] * uv.height, (us[x + 1] - us[x]) * uv.width,
                       (vs[y + 1] - vs[y]) * uv.height});
            }
        return;
    }
    if (preserveAspect && pixels.x > 0 && pixels.y > 0) {
        // The smaller ratio lets both sides fit, and what is left over is shared evenly. A sprite
        // of 200 by 100 in a box of 100 by 100 gets 0.5, so it is 100 by 50 and stands 25 above
        // the lower edge.
        float fit = std::min(box.width / pixels.x, box.height / pixels.y);
        Vec2 size = pixels * fit;
        box = {box.x + (box.width - size.x) / 2, box.y + (box.height - size.y) / 2, size.x, size.y};
    }
    UiQuad& quad = piece(box, uv);
    quad.fill = maths::clamp01(fillAmount);
    quad.fillTo = static_cast<UiQuad::Fill>(fillMethod);
}

void RawImage::describe(Describe& d) {
    Graphic::describe(d);
    d.field("texture", &RawImage::texture).field("uv", &RawImage::uv).field("radius", &RawImage::radius);
}

void RawImage::draw(UiPaint& paint) {
    UiQuad& quad = paint.add(paint.rect, color);
    quad.texture = texture.get();
    quad.uv = uv;
    // Never more than half the shorter side: radius 30 on 100 by 40 becomes 20.
    quad.radii = Vec4(std::min(radius, std::min(paint.rect.width, paint.rect.height) / 2));
}

// --- shapes

void Shape::describe(Describe& d) {
    Image::describe(d);
    d.field("shape", &Shape::shape)
        .field("radius", &Shape::radius)
        .field("radii", &Shape::radii)
        .field("slant", &Shape::slant)
        .field("top", &Shape::top)
        .field("bottom", &Shape::bottom)
        .field("borderWidth", &Shape::borderWidth)
        .field("borderColor", &Shape::borderColor)
        .field("glow", &Shape::glow)
        .field("glowColor", &Shape::glowColor)
        .field("shadow", &Shape::shadow)
        .field("ring", &Shape::ring);
}

namespace {
// No name and an unknown name both give the plain style, so callers need no null check. It is
// static because a reference to it is returned.
const UiTheme::ShapeStyle& styleOf(const Shape& shape) {
    static const UiTheme::ShapeStyle plain;
    const UiTheme::ShapeStyle* found = shape.shape.empty() ? nullptr : UiTheme::shape(shape.shape);
    return found ? *found : plain;
}
// A negative red means that no colour was set. Then the theme's colour of that name counts, and
// the fallback where the name is empty or the theme does not know it.
Color given(Color own, const std::string& named, Color fallback) {
    if (own.r >= 0) return own;
    return named.empty() ? fallback : UiTheme::color(named).value_or(fallback);
}
// Only a negative number leaves it to the style. Zero is a choice: radius 0 gives square corners
// even if the style rounds them.
float given(float own, float styled) { return own >= 0 ? own : styled; }
} // namespace

// The first of the four radii decides for all: if it is negative, one radius goes to every corner.
Vec4 Shape::cornerRadii() const { return radii.x >= 0 ? radii : Vec4(given(radius, styleOf(*this).radius)); }
// The slant is in percent of the height: 20 at a height of 50 leans by 10.
float Shape::lean(float height) const { return given(slant, styleOf(*this).slant) * height / 100; }

// Judged by the upper colour alone. A ring never covers, since draw() empties its inside.
bool Shape::covers() const { return ring <= 0 && given(top, styleOf(*this).top, Color(1)).a > 0.6f; }

void Shape::draw(UiPaint& paint) {
    const UiTheme::ShapeStyle& style = styleOf(*this);
    const Rect& box = paint.rect;
    Vec4 corners = glm::min(cornerRadii(), Vec4(std::min(box.width, box.height) / 2));
    float upperEdge = lean(box.height);
    // One soft copy of the outline, moved down and blurred by its reach. It takes the alpha of the
    // shape's colour, so it fades together with the shape, and the same fill, so it does not show
    // beyond a part that is not filled.
    auto beyond = [&](float reach, float down, Color tone) {
        UiQuad& quad = paint.add({box.x, box.y - down, box.width, box.height}, tone * Color(1, 1, 1, color.a));
        quad.radii = corners;
        quad.slant = upperEdge;
        quad.softness = reach;
        quad.fill = maths::clamp01(fillAmount);
        quad.fillTo = static_cast<UiQuad::Fill>(fillMethod);
    };
    // Shadow and glow are added before the body, which has to lie over them. A shadow with a reach
    // of 20 sits 7 lower.
    if (float reach = given(shadow, style.shadow); reach > 0) beyond(reach, reach * 0.35f, Color(0, 0, 0, 0.55f));
    if (float reach = given(glow, style.glow); reach > 0)
        beyond(reach, 0, given(glowColor, style.glowColor, Color(1, 1, 1, 0.5f)));
    UiQuad& quad = paint.add(box, Color(1));
    // These replace the white handed to add(), so the tint has to be multiplied in here.
    quad.top = color * given(top, style.top, Color(1)) * paint.tint;
    quad.bottom = color * given(bottom, style.bottom, Color(1)) * paint.tint;
    quad.radii = corners;
    quad.slant = upperEdge;
    quad.border = given(borderWidth, style.borderWidth);
    // The border takes only the alpha of the shape's colour, not its hue.
    quad.borderColor = given(borderColor, style.border, Color(0)) * paint.tint * Color(1, 1, 1, color.a);
    quad.fill = maths::clamp01(fillAmount);
    quad.fillTo = static_cast<UiQuad::Fill>(fillMethod);
    quad.grayscale = grayscale;
    // A ring is a border in the upper colour around nothing, in place of the border from the
    // style. The colour must be copied before its alpha is set to zero, or the ring would vanish
    // too.
    if (ring > 0) {
        quad.border = ring;
        quad.borderColor = quad.top;
        quad.top.a = quad.bottom.a = 0;
    }
    if (sprite) {
        quad.texture = sprite->texture.get();
        quad.uv = sprite->uv();
    }
}

// --- text

void TextOutline::describe(Describe& d) { d.field("color", &TextOutline::color).field("width", &TextOutline::width); }
void TextGradient::describe(Describe& d) { d.field("top", &TextGradient::top).field("bottom", &TextGradient::bottom); }
void TextBlend::describe(Describe& d) { d.field("color", &TextBlend::color); }

namespace {
int languageVersion = 0; // raised when texts may read differently
void watchLanguage() {
    // The static is set up on the first call only, so the callback is registered once however many
    // texts ask.
    static const int id [[maybe_unused]] = Localization::onChange([] { ++languageVersion; });
}
} // namespace

// The text as it was set last, and for what.
struct SetText {
    std::string text, style;
    float size = 0, width = 0, height = 0, scale = 0, minSize = 0, lineSpacing = 0, outline = 0;
    bool bold = false, italic = false, wrap = false, bestFit = false, ellipsis = false, markup = false;
    int atlas = 0;
    // Compared member by member: whatever changes how a text is laid out must be in here, or an
    // outdated block stays. The keys below are filled by position, so a new member has to go into
    // each of them at the same place.
    bool operator==(const SetText&) const = default;
};
// Three results with a key each, so that measuring for the layout does not throw away the block
// that is drawn, nor the other way round.
struct Text::Cache {
    SetText shown, measured, wrapped;
    TextBlock block;
    Vec2 preferred{0};
    float wrappedHeight = 0, used = 0; // size that the last block was set in
};

// Constructor and destructor stand here because destroying the cache needs its full type.
Text::Text() = default;
Text::~Text() = default;

void Text::describe(Describe& d) {
    Graphic::describe(d);
    d.field("text", &Text::text)
        .field("style", &Text::style)
        .field("fontSize", &Text::fontSize)
        .field("bold", &Text::bold)
        .field("italic", &Text::italic)
        .field("align", &Text::align)
        .field("verticalAlign", &Text::verticalAlign)
        .field("wrap", &Text::wrap)
        .field("bestFit", &Text::bestFit)
        .field("minSize", &Text::minSize)
        .field("ellipsis", &Text::ellipsis)
        .field("richText", &Text::richText)
        .field("lineSpacing", &Text::lineSpacing)
        .field("maxCharacters", &Text::maxCharacters)
        .field("outline", &Text::outline)
        .field("outlineColor", &Text::outlineColor)
        .field("term", &Text::term);
}

// Const because the measuring and drawing calls start with it, though it may write the text.
// Without a new term or language it returns at once.
void Text::translate() const {
    if (term.empty()) return;
    watchLanguage();
    if (term == shownTerm_ && languageVersion_ == languageVersion) return;
    // A text that code wrote over the term's stays until another term is set.
    bool isOurs = term != shownTerm_ || text == shownText_;
    // Noted also when the text is not ours, so that this is not decided anew on every call.
    shownTerm_ = term;
    languageVersion_ = languageVersion;
    if (!isOurs) return;
    std::string filled = Localization::translate(term);
    // With "count" set to "3", "{[count]} laps" becomes "3 laps".
    for (const auto& [name, value] : parameters_) filled = text::replace(filled, "{[" + name + "]}", value);
    // Both are set together: as long as they are equal, no code has written over the text, and the
    // next change of language may replace it.
    const_cast<Text*>(this)->text = shownText_ = filled;
}

void Text::created() { translate(); }

void Text::setTerm(const std::string& wanted) {
    term = wanted;
    // Forgetting the shown term makes translate() fetch it even if it is the same one, also over a
    // text that code wrote. An empty term leaves the text as it is.
    shownTerm_.clear();
    translate();
}

void Text::setParameter(const std::string& name, const std::string& value) {
    auto found = std::find_if(parameters_.begin(), parameters_.end(), [&](auto& p) { return p.first == name; });
    if (found != parameters_.end())
        found->second = value;
    else
        parameters_.emplace_back(name, value);
    // The term has not changed, so it must be forgotten for the new value to get in. Without a
    // term the value waits until one is set.
    shownTerm_.clear();
    translate();
}

template <typename Effect> static Effect* effectOn(const SceneObject& object) {
    auto* effect = object.get<Effect>();
    return effect && effect->isEnabled() ? effect : nullptr;
}

// An enabled TextOutline wins over the text's own outline, even with a width of 0.
float Text::outlineWidth() const {
    auto* effect = effectOn<TextOutline>(*object());
    return effect ? effect->width : outline;
}

float Text::size() const { return fontSize > 0 ? fontSize : UiTheme::text(style).size; }

namespace {

// Size, width and outline are multiplied by the scale, so the result is in screen pixels. Without
// `draw` only the block's size is filled in; it has no lines or glyphs.
TextBlock set(const Text& t, const std::string& text, float size, float scale, float width, bool draw, float outline = 0) {
    const UiTheme::TextStyle& style = UiTheme::text(t.style);
    TextRequest request;
    std::string upper;
    request.text = text;
    // A text with "<" in it is left alone, as its tags would be changed as well.
    if (style.upperCase && text.find('<') == std::string::npos) request.text = upper = TextLayout::upperCase(text);
    request.fonts = style.fonts;
    request.size = size * scale;
    request.bold = t.bold || style.bold;
    request.italic = t.italic || style.italic;
    request.markup = t.richText;
    // Includes how far the text was shrunk to fit: size 30 set in 24 at scale 2 gives 2 * 24 / 30
    // = 1.6.
    request.markupScale = scale * size / t.size();
    request.width = width * scale;
    request.lineSpacing = t.lineSpacing;
    request.tracking = style.tracking * request.size;
    request.outline = outline * scale;
    if (draw) return TextLayout::layout(request);
    TextBlock measured;
    measured.size = TextLayout::measure(request);
    return measured;
}

// The longest beginning of the text that fits the width together with its "…".
std::string shortened(const Text& t, float scale, float width) {
    // Cut by whole code points, so that no character is split in the middle of its bytes.
    std::u32string whole = text::decode(t.text);
    auto beginning = [&](std::size_t count) {
        while (count > 0 && whole[count - 1] == U' ') --count;
        return text::encode(whole.substr(0, count)) + "…";
    };
    // Halves the range of lengths until one is left. Rounding the middle up is needed: with 6 and
    // 7 left, rounding down would try 6 for ever. If 6 of 10 characters fit, it tries 5, 8, 6 and
    // 7 and ends at 6. If nothing fits, "…" stands alone.
    std::size_t least = 0, most = whole.size();
    while (least < most) {
        std::size_t middle = (least + most + 1) / 2;
        if (set(t, beginning(middle), t.size(), scale, 0, false).size.x <= width)
            least = middle;
        else
            most = middle - 1;
    }
    return beginning(least);
}

} // namespace

// The reference points into the cache and its content changes with the next call for another
// space, scale or text. Translation comes first because the text is part of the key.
const TextBlock& Text::block(Vec2 space, float scale) const {
    translate();
    if (!cache_) cache_ = std::make_unique<Cache>();
    SetText wanted{text,
                   style,
                   size(),
                   wrap || bestFit || ellipsis ? space.x : 0,
                   bestFit ? space.y : 0,
                   scale,
                   minSize,
                   lineSpacing,
                   outlineWidth(),
                   bold,
                   italic,
                   wrap,
                   bestFit,
                   ellipsis,
                   richText,
                   TextLayout::atlasVersion()};
    // Width and height are in the key only where they matter, so a plain text is not laid out
    // again when its rectangle changes size.
    if (cache_->shown == wanted) return cache_->block;
    float full = size(), use = full, width = wrap ? space.x : 0;
    TextBlock block = set(*this, text, use, scale, width, true, outlineWidth());
    if (ellipsis && !wrap) {
        // In screen pixels like the block, with half a pixel to spare for rounding.
        float room = space.x * scale + 0.5f;
        if (block.size.x > room) block = set(*this, shortened(*this, scale, room), use, scale, 0, true, outlineWidth());
    } else if (bestFit && space.x > 0 && space.y > 0) {
        Vec2 room = space * scale + 0.5f;
        // A line may be a little higher than its rectangle: the letters themselves are not.
        auto fits = [&](const TextBlock& b) { return b.size.x <= room.x && b.size.y <= room.y * 1.25f; };
        // Shrinks step by step, to no less than the share `minSize` of the full size. After eight
        // rounds, or at that limit, the last try is used even if it does not fit.
        for (int i = 0; i < 8 && !fits(block) && use > full * minSize; ++i) {
            // A wrapped text breaks differently when it is smaller, so its ratio says little and
            // it goes down by a tenth. On one line the ratio nearly hits: 400 wide in a room of
            // 300 takes size 40 to about 30.
            float ratio =
                wrap ? 0.9f : std::min(room.x / std::max(block.size.x, 1.0f), room.y * 1.25f / std::max(block.size.y, 1.0f));
            // At least 2 percent smaller each time, or a ratio close to 1 would use up the rounds
            // without getting anywhere.
            use = std::max(use * std::min(ratio, 0.98f), full * minSize);
            block = set(*this, text, use, scale, width, true, outlineWidth());
        }
    }
    cache_->shown = std::move(wanted);
    // Laying out may itself change the atlas. With the version from before, the next call would
    // find the key outdated and set the text again.
    cache_->shown.atlas = TextLayout::atlasVersion();
    cache_->block = std::move(block);
    cache_->used = use;
    return cache_->block;
}

Vec2 Text::preferredSize() const {
    translate();
    if (!cache_) cache_ = std::make_unique<Cache>();
    // Measured on one line at scale 1, so rectangle, outline and atlas are left at zero in the
    // key.
    SetText wanted{text, style, size(), 0, 0, 1, 0, lineSpacing, 0, bold, italic, false, false, ellipsis, richText, 0};
    if (cache_->measured != wanted) {
        // Rounded up, so that a rectangle of this size is not a fraction too small.
        cache_->preferred = glm::ceil(set(*this, text, size(), 1, 0, false).size);
        cache_->measured = std::move(wanted);
    }
    return cache_->preferred;
}

float Text::preferredHeight(float width) const {
    if (!wrap || width <= 0) return preferredSize().y;
    translate();
    if (!cache_) cache_ = std::make_unique<Cache>();
    SetText wanted{text, style, size(), width, 0, 1, 0, lineSpacing, 0, bold, italic, true, false, ellipsis, richText, 0};
    if (cache_->wrapped != wanted) {
        cache_->wrappedHeight = std::ceil(set(*this, text, size(), 1, width, false).size.y);
        cache_->wrapped = std::move(wanted);
    }
    return cache_->wrappedHeight;
}

// The upper edge of the block. In a box from 0 to 100, a block 40 high starts at 100, 70 or 40 for
// top, middle and bottom. If it is higher than the box, the room is negative and in the middle it
// sticks out equally at both ends.
float Text::lineTop(const TextBlock& block, const Rect& box, float scale) const {
    float height = block.size.y / scale;
    float room = box.height - height;
    return box.y + box.height -
           (verticalAlign == VerticalAlign::Top      ? 0
            : verticalAlign == VerticalAlign::Middle ? room / 2
                                                     : room);
}

float Text::lineStart(float width, const Rect& box) const {
    float room = box.width - width;
    return box.x + (align == Align::Left ? 0 : align == Align::Center ? room / 2 : room);
}

void Text::draw(UiPaint& paint) {
    // An empty text with a term goes on, since block() may still fetch it.
    if (text.empty() && term.empty()) return;
    const TextBlock& b = block({paint.rect.width, paint.rect.height}, paint.scale);
    float pixel = 1 / paint.scale;
    float top = lineTop(b, paint.rect, paint.scale);
    // Unturned text stands on whole pixels of the screen, so that it is sharp.
    bool upright = paint.place[0].y == 0 && std::abs(paint.place[0].x - paint.scale) < 1e-3f;
    // Of a long text most is scrolled out of sight.
    const float lowest = (paint.clip.y - paint.place[2].y) * pixel, highest = lowest + paint.clip.height * pixel;
    Color over = color, edge = outlineColor;
    // The blend's alpha says how much of its colour is mixed in; the text keeps its own alpha.
    if (auto* blend = effectOn<TextBlend>(*object()))
        over = Color(glm::mix(Vec3(color), Vec3(blend->color), blend->color.a), color.a);
    if (auto* outlined = effectOn<TextOutline>(*object())) edge = outlined->color;
    Color under = over;
    if (auto* gradient = effectOn<TextGradient>(*object())) {
        // The lower colour is taken before the upper one is multiplied in. Both go to every glyph,
        // so the gradient runs over each letter and not over the whole text.
        under = over * gradient->bottom;
        over *= gradient->top;
    }
    over *= paint.tint;
    under *= paint.tint;
    // After the tint, so that the outline fades with the letters, but without the tint's hue.
    Color line = edge * Color(1, 1, 1, over.a);
    for (const TextBlock::Line& row : b.lines) {
        Vec2 start{lineStart(row.width * pixel, paint.rect), top - row.baseline * pixel};
        if (upright) {
            Vec2 onScreen = paint.place * Vec3(start, 1);
            // Moves the line by what it lacks to a whole pixel: 100.4 on screen at scale 2 shifts
            // it by -0.2.
            start += (glm::round(onScreen) - onScreen) * pixel;
        }
        // Outlines first, then the letters over them; without an outline the first pass is left
        // out.
        for (int pass = outlineWidth() > 0 ? 0 : 1; pass < 2; ++pass)
            for (std::size_t i = row.first; i < row.first + row.count; ++i) {
                const TextBlock::Glyph& glyph = b.glyphs[i];
                // A negative maxCharacters shows all. The whole text is laid out in any case, so
                // letters do not move while more of them appear.
                if (glyph.isOutline != (pass == 0) || (maxCharacters >= 0 && glyph.character >= maxCharacters)) continue;
                const Rect box{start.x + glyph.rect.x * pixel, start.y + glyph.rect.y * pixel, glyph.rect.width * pixel,
                               glyph.rect.height * pixel};
                // The limits were worked out for upright text by scale and offset alone, so a
                // turned one is not tested.
                if (upright && (box.y > highest || box.y + box.height < lowest)) continue;
                // Goes straight into the batch, so transform and clip have to be set here.
                UiQuad& quad = paint.batch->quads.emplace_back();
                quad.rect = box;
                quad.uv = glyph.uv;
                quad.texture = glyph.texture;
                quad.slant = glyph.slant * pixel;
                // A glyph with a colour of its own keeps it, taking only the alpha, and has no
                // gradient.
                quad.top = pass == 0 ? line : glyph.color.r >= 0 ? glyph.color * Color(1, 1, 1, over.a) : over;
                quad.bottom = pass == 0 ? line : glyph.color.r >= 0 ? quad.top : under;
                quad.transform = paint.place;
                quad.clip = paint.clip;
            }
    }
}

Text::Fit Text::fit(float scale) const {
    Rect box = rect()->rect();
    const TextBlock& b = block({box.width, box.height}, scale);
    Vec2 ink = b.size / scale;
    float low = lineTop(b, box, scale) - ink.y;
    // Lines have some air above and below their letters.
    bool isWhole = ink.x <= box.width + 2 && ink.y <= std::max(box.height * 1.3f, box.height + 6);
    // cache_->used belongs to the block() call above. The ink leaves out 12 percent at the top and
    // at the bottom: of 50 it keeps 38, starting 6 above the lower edge.
    return {isWhole, cache_->used / size(), {lineStart(ink.x, box), low + ink.y * 0.12f, ink.x, ink.y * 0.76f}};
}

Text::Caret Text::caret(int character) const {
    Rect box = rect()->rect();
    const Canvas* canvas = object()->getInParents<Canvas>();
    float scale = canvas ? canvas->scale() : 1;
    const TextBlock& b = block({box.width, box.height}, scale);
    // From the last line back to the first that begins at or before the character, so one at a
    // break stands at the start of the new line. The first line takes whatever is left.
    for (std::size_t i = b.lines.size(); i-- > 0;) {
        const TextBlock::Line& line = b.lines[i];
        if (character < line.firstCharacter && i > 0) continue;
        // Before the line's start it is the first place, beyond its end the last one. The line
        // needs at least one caret for this.
        auto place =
            std::min<std::size_t>(static_cast<std::size_t>(std::max(character - line.firstCharacter, 0)), line.carets.size() - 1);
        return {{lineStart(line.width / scale, box) + line.carets[place] / scale, lineTop(b, box, scale) - line.baseline / scale},
                size()};
    }
    // Without any lines the caret stands in the lower left corner.
    return {{box.x, box.y}, size()};
}

// Spare: nothing in the game calls these.

void Image::setNativeSize() {
    if (sprite) rect()->setSize(sprite->size());
}
