#pragma once
// What an interface object shows. Fields may be written at any time; the next frame shows it.
// Colours in data: "#rrggbb", "#rrggbbaa", or a name of the theme, also with an opacity: "accent", "accent 0.5".

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Maths.h"
#include "engine/Names.h"
#include "engine/ui/Theme.h"

class Camera;
class Material;
class RectTransform;
class Sprite;
class Texture;
struct TextBlock;
struct UiBatch;
struct UiPaint;

class Graphic : public Component {
public:
    static void describe(Describe& d);

    Color color{1};
    bool raycastTarget = true;          // false: the pointer passes through
    std::shared_ptr<Material> material; // an own look instead of the usual one

    RectTransform* rect() const; // of its object; made when missing
    float alpha() const { return color.a; }
    void setAlpha(float alpha) { color.a = alpha; }

    virtual Vec2 preferredSize() const { return Vec2(0); } // for layout groups; 0: none
    virtual void draw(UiPaint& paint) = 0;
};

// Asked, when on the same object as a graphic, whether the pointer hits it at that point; a touch falls through where it says no.
struct HitFilter {
    virtual ~HitFilter() = default;
    virtual bool IsRaycastLocationValid(Vec2 screenPoint, Camera* eventCamera) = 0;
};

// A sprite, or a plain rectangle without one.
class Image : public Graphic {
public:
    NESTED_ENUM(Type, Simple, Sliced, Filled)
    NESTED_ENUM(FillMethod, Right, Left, Up, Down, Clockwise,
                Counterclockwise) // where the fill grows to; the last two start at the top
    static void describe(Describe& d);

    std::shared_ptr<Sprite> sprite;
    Type type = Type::Simple; // Sliced: the sprite's border keeps its size
    bool preserveAspect = false;
    float fillAmount = 1; // 0..1 of the picture that shows
    FillMethod fillMethod = FillMethod::Right;
    float grayscale = 0; // 0..1

    virtual bool covers() const { return true; } // hides what lies behind it
    Vec2 preferredSize() const override;
    void draw(UiPaint& paint) override;

    // Spare: nothing in the game calls these.
    void setNativeSize();
};

// A panel, bar, ring or glow, drawn from numbers. Also an Image: colour and fill work the same.
class Shape : public Image {
public:
    static void describe(Describe& d);

    KnownName<UiTheme::hasShape> shape; // named in the theme: gives all that is negative below
    float radius = -1;                  // of the corners
    Vec4 radii{-1};                     // of single corners: lower left, lower right, upper right, upper left; negative: `radius`
    float slant = -1;                   // units by which the upper edge leans forward (right) for each 100 units of height
    Color top{-1}, bottom{-1};          // gradient, multiplied with `color`
    float borderWidth = -1;
    Color borderColor{-1};
    float glow = -1; // units that the glow reaches beyond the edge
    Color glowColor{-1};
    float shadow = -1; // the same, dark and a little lower
    float ring = 0;    // width of a ring along the edge; 0: a full shape
    bool covers() const override;
    Vec4 cornerRadii() const;
    float lean(float height) const; // of the upper edge, in units
    void draw(UiPaint& paint) override;
};

class RawImage : public Graphic {
public:
    static void describe(Describe& d);
    std::shared_ptr<Texture> texture;
    Rect uv{0, 0, 1, 1};
    float radius = 0; // of the corners
    void draw(UiPaint& paint) override;
};

// Text in every script. "<b>", "<i>", "<color=#ff8000>", "<color=accent>" and "<size=20>" work inside, with their ends "</b>"...
class Text : public Graphic {
public:
    NESTED_ENUM(Align, Left, Center, Right)
    NESTED_ENUM(VerticalAlign, Top, Middle, Bottom)
    static void describe(Describe& d);
    void created() override;
    Text();
    ~Text() override;

    std::string text;
    KnownName<UiTheme::hasText> style = "body"; // of the theme: gives font, size, weight and slant
    float fontSize = 0;                         // units; 0: that of the style
    bool bold = false, italic = false;          // also on top of the style
    Align align = Align::Left;
    VerticalAlign verticalAlign = VerticalAlign::Middle;
    bool wrap = false;   // at the width of the rectangle; else one line each
    bool bestFit = true; // shrinks, down to `minSize` of its size, until it fits the rectangle
    float minSize = 0.5f;
    bool ellipsis = false; // one line of one size: what is too long ends in "…"; for names in lists
    bool richText = true;
    float lineSpacing = 1;
    int maxCharacters = -1; // shows only so many; -1: all
    float outline = 0;      // units
    Color outlineColor{0, 0, 0, 1};

    // A term of the localisation instead of a fixed text; follows the language.
    std::string term;
    void setTerm(const std::string& term);
    void setParameter(const std::string& name, const std::string& value); // "VALUE" fills "{[VALUE]}"

    float size() const; // units, as asked for: `fontSize`, or that of the style
    Vec2 preferredSize() const override;
    float preferredHeight(float width) const; // wrapped at that width
    void draw(UiPaint& paint) override;

    struct Caret {
        Vec2 position; // on the baseline, in the frame of the rectangle
        float height;
    };
    Caret caret(int character) const; // before that character

    struct Fit {
        bool isWhole; // within its rectangle
        float shrunk; // shown size / wanted size
        Rect ink;     // what the lines cover, in the frame of the rectangle
    };
    Fit fit(float scale) const; // pixels for one unit

private:
    struct Cache;
    void translate() const;
    const TextBlock& block(Vec2 space, float scale) const;
    float outlineWidth() const;
    float lineTop(const TextBlock& block, const Rect& box, float scale) const;
    float lineStart(float width, const Rect& box) const;
    std::vector<std::pair<std::string, std::string>> parameters_;
    mutable std::string shownTerm_, shownText_; // what `text` was filled with
    mutable int languageVersion_ = -1;
    mutable std::unique_ptr<Cache> cache_;
};

// Looks of a text that can be switched on and off one by one; on the same object.
class TextOutline : public Component {
public:
    static void describe(Describe& d);
    Color color{0, 0, 0, 1};
    float width = 1.5f; // units
};
class TextGradient : public Component { // multiplied with the text's colour
public:
    static void describe(Describe& d);
    Color top{1}, bottom{1};
};
class TextBlend : public Component { // instead of the text's colour, by its opacity
public:
    static void describe(Describe& d);
    Color color{1};
};

// A sign of the icon font by name: "gear", "play", "arrow-left". Icon::names() lists them.
class Icon : public Graphic {
public:
    static void describe(Describe& d);
    static bool isKnown(std::string_view icon);
    KnownName<isKnown> icon;
    float size = 0;     // units; 0: fills the rectangle
    float rotation = 0; // degrees, counterclockwise
    Vec2 preferredSize() const override;
    void draw(UiPaint& paint) override;
    static const std::vector<std::string_view>& names();
};
