/*
 * Works out where interface rectangles stand from anchors, pivot and size, and converts between
 * their own frames and the screen. Sizes are computed up the chain of parents on each request,
 * while positions are written into the scene object's local position. That position can also be
 * changed from outside, so sync() first takes such a move over into anchoredPosition_, and place()
 * then writes the result back; placed_ remembers the last agreed value. Queries about the screen
 * first bring the whole chain up to date from the top. Canvases supply the scale between interface
 * units and pixels.
 */
#include "engine/ui/Transform.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/World.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(RectTransform);
REGISTER_COMPONENT(Canvas);
REGISTER_COMPONENT(HitTester);
REGISTER_COMPONENT(CanvasGroup);
REGISTER_COMPONENT(Mask);

// "pos" is a second name for anchoredPosition. "size" fills sizeDelta_, so on a stretched axis it
// is added to the anchors' span. "anchor" and "insets" are only parked here until fieldsSet()
// applies them.
void RectTransform::describe(Describe& d) {
    d.field("anchor", &RectTransform::anchor_)
        .field("anchorMin", &RectTransform::anchorMin_)
        .field("anchorMax", &RectTransform::anchorMax_)
        .field("pivot", &RectTransform::pivot_)
        .field("anchoredPosition", &RectTransform::anchoredPosition_)
        .field("pos", &RectTransform::anchoredPosition_)
        .field("size", &RectTransform::sizeDelta_)
        .field("insets", &RectTransform::insets_);
}

// placed_ is set first so that the sync() calls below see no outside move, which would overwrite
// the position just read from data. The anchor goes before the insets, because insets act only on
// axes that are already stretched and depend on the pivot.
void RectTransform::fieldsSet() {
    placed_ = object()->localPosition();
    // Read once: what code changes later stays in clones.
    if (anchor_ != UiAnchor::Custom) setAnchor(std::exchange(anchor_, UiAnchor::Custom));
    if (insets_) {
        Vec4 i = *std::exchange(insets_, std::nullopt);
        setInsets(i.x, i.y, i.z, i.w);
    }
}

void RectTransform::setAnchor(UiAnchor anchor) {
    struct Preset {
        Vec2 min, max;
    };
    // Indexed by the enum's value, so the rows must keep the order of UiAnchor; Custom gets the
    // same row as Center.
    static constexpr Preset presets[] = {{{0.5f, 0.5f}, {0.5f, 0.5f}},
                                         {{0.5f, 0.5f}, {0.5f, 0.5f}},
                                         {{0.5f, 1}, {0.5f, 1}},
                                         {{0.5f, 0}, {0.5f, 0}},
                                         {{0, 0.5f}, {0, 0.5f}},
                                         {{1, 0.5f}, {1, 0.5f}},
                                         {{0, 1}, {0, 1}},
                                         {{1, 1}, {1, 1}},
                                         {{0, 0}, {0, 0}},
                                         {{1, 0}, {1, 0}},
                                         {{0, 0}, {1, 1}},
                                         {{0, 1}, {1, 1}},
                                         {{0, 0}, {1, 0}},
                                         {{0, 0}, {0, 1}},
                                         {{1, 0}, {1, 1}},
                                         {{0, 0.5f}, {1, 0.5f}},
                                         {{0.5f, 0}, {0.5f, 1}}};
    const Preset& preset = presets[static_cast<int>(anchor)];
    // The pivot lands in the middle of the anchors: (0, 1) for TopLeft, (0.5, 1) for StretchTop.
    // It has to be set before setAnchors(), which places the object with it.
    pivot_ = (preset.min + preset.max) * 0.5f;
    // A stretched axis starts out as wide as the parent.
    for (int i = 0; i < 2; ++i)
        if (preset.min[i] != preset.max[i] && anchorMin_[i] == anchorMax_[i] && sizeDelta_[i] == 100) sizeDelta_[i] = 0;
    setAnchors(preset.min, preset.max);
}

// Axes that are not stretched keep their size and position. With pivot 0.5, left 20 and right 0
// give a size delta of -20 and a position of 10, so the left edge moves in by 20 and the right one
// stays. For y, bottom counts as positive because y points up.
void RectTransform::setInsets(float left, float top, float right, float bottom) {
    Vec2 position = anchoredPosition();
    if (anchorMin_.x != anchorMax_.x) {
        sizeDelta_.x = -left - right;
        position.x = left * (1 - pivot_.x) - right * pivot_.x;
    }
    if (anchorMin_.y != anchorMax_.y) {
        sizeDelta_.y = -top - bottom;
        position.y = bottom * (1 - pivot_.y) - top * pivot_.y;
    }
    setAnchoredPosition(position);
}

// Takes the nearest ancestor that has a RectTransform, passing over objects without one.
RectTransform* RectTransform::parentRect() const {
    if (isCanvas_) return nullptr;
    for (SceneObject* up = object()->parent(); up; up = up->parent())
        if (auto* rect = up->get<RectTransform>()) return rect;
    return nullptr;
}

// Equal anchors span nothing, which also saves the climb through the parents. Anchors 0 and 1 in a
// parent 400 wide span 400; with a size delta of -16 the true width is 384.
Vec2 RectTransform::anchorSpan() const {
    if (anchorMin_ == anchorMax_) return Vec2(0);
    RectTransform* parent = parentRect();
    return parent ? (anchorMax_ - anchorMin_) * parent->size() : Vec2(0);
}

Vec2 RectTransform::size() const { return anchorSpan() + sizeDelta_; }

void RectTransform::setSize(Vec2 size) { setSizeDelta(size - anchorSpan()); }

void RectTransform::setSizeDelta(Vec2 delta) {
    if (delta == sizeDelta_) return;
    // Without this, place() would overwrite a position that was written to the object directly.
    sync();
    sizeDelta_ = delta;
    place();
}

void RectTransform::setAnchors(Vec2 min, Vec2 max) {
    // Has to run while the old anchors still hold, as an outside move is measured from their
    // anchor point. The same goes for the pivot in setPivot().
    sync();
    anchorMin_ = min;
    anchorMax_ = max;
    place();
}

void RectTransform::setPivot(Vec2 pivot) {
    sync();
    pivot_ = pivot;
    place();
}

Vec2 RectTransform::anchoredPosition() const {
    sync();
    return anchoredPosition_;
}

// Needs no sync(): the new position replaces both axes, including any outside move.
void RectTransform::setAnchoredPosition(Vec2 position) {
    anchoredPosition_ = position;
    place();
}

// From the parent's pivot to the point that anchoredPosition counts from.
static Vec2 anchorPoint(const RectTransform& r, const RectTransform* parent) {
    if (!parent) return Vec2(0);
    Vec2 size = parent->size();
    // The parent's origin is its pivot, hence the subtraction. Anchors at (1, 1) in a parent of
    // 400 by 200 with a centred pivot give (200, 100).
    return (glm::mix(r.anchorMin(), r.anchorMax(), r.pivot()) - parent->pivot()) * size;
}

// The reverse of place(): with the anchor point at x 200, an object moved to local x 180 gets an
// anchored x of -20. Depth is not compared. A parent that merely changed its size causes no
// difference here, so the anchored position survives and the next place() moves the object.
void RectTransform::sync() const {
    Vec3 now = object()->localPosition();
    if (now.x == placed_.x && now.y == placed_.y) return;
    anchoredPosition_ = Vec2(now) - anchorPoint(*this, parentRect());
    placed_ = now;
}

void RectTransform::place() const {
    RectTransform* parent = parentRect();
    if (isCanvas_) return; // stands where the screen is
    // Keeps the object's own z, since anchors only decide x and y.
    Vec3 wanted(anchorPoint(*this, parent) + anchoredPosition_, object()->localPosition().z);
    if (wanted != object()->localPosition()) object()->setLocalPosition(wanted);
    placed_ = wanted;
}

// A pivot of (0, 1) and a size of 200 by 60 give x 0, y -60: the rectangle hangs below its origin.
Rect RectTransform::rect() const {
    Vec2 s = size();
    return {-pivot_.x * s.x, -pivot_.y * s.y, s.x, s.y};
}

namespace {

// Places that wait for the next layout are brought up to date from the top down.
void placeAll(const RectTransform& rect) {
    if (auto* canvas = rect.object()->get<Canvas>(); canvas && canvas->isRoot())
        UiTree::placeCanvas(*canvas);
    else if (RectTransform* parent = rect.parentRect()) {
        // The parent goes first, because this object's anchor point depends on the parent's size.
        // Reading and setting the same position then runs sync() followed by place().
        placeAll(*parent);
        const_cast<RectTransform&>(rect).setAnchoredPosition(rect.anchoredPosition());
    }
}

} // namespace

std::array<Vec3, 4> RectTransform::worldCorners() const {
    placeAll(*this);
    Rect r = rect();
    const SceneObject& o = *object();
    return {o.toWorld({r.x, r.y, 0}), o.toWorld({r.x, r.y + r.height, 0}), o.toWorld({r.x + r.width, r.y + r.height, 0}),
            o.toWorld({r.x + r.width, r.y, 0})};
}

// For a turned object this is the enclosing upright box, larger than the object itself; contains()
// tests the exact shape.
Rect RectTransform::screenRect() const {
    auto corners = worldCorners();
    Vec3 low = corners[0], high = corners[0];
    for (Vec3 c : corners) {
        low = glm::min(low, c);
        high = glm::max(high, c);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vec2 RectTransform::toLocal(Vec2 screenPoint) const {
    placeAll(*this);
    // Columns 0 and 1 are the object's x and y axes and column 3 its origin, all in screen pixels.
    // If no point can be worked out, the result is the pivot.
    const Mat4& m = object()->worldMatrix();
    return toOwnFrame({Vec2(m[0]), Vec2(m[1]), Vec2(m[3])}, screenPoint).value_or(Vec2(0));
}

Vec2 RectTransform::toScreen(Vec2 localPoint) const {
    placeAll(*this);
    return Vec2(object()->toWorld(Vec3(localPoint, 0)));
}

bool RectTransform::contains(Vec2 screenPoint) const { return rect().contains(toLocal(screenPoint)); }

// --- canvas

void Canvas::describe(Describe& d) {
    d.field("camera", &Canvas::camera)
        .field("sortingLayer", &Canvas::sortingLayer)
        .field("sortingOrder", &Canvas::sortingOrder)
        .field("overrideSorting", &Canvas::overrideSorting)
        .field("reference", &Canvas::reference);
}

// Starts at the parent so that the canvas does not find itself.
bool Canvas::isRoot() const { return !object()->parent() || !object()->parent()->getInParents<Canvas>(); }

// Climbs to the very top instead of stopping at the first canvas, so the outermost one wins.
Canvas* Canvas::rootCanvas() {
    Canvas* top = this;
    for (SceneObject* up = object()->parent(); up; up = up->parent())
        if (auto* canvas = up->get<Canvas>()) top = canvas;
    return top;
}

float Canvas::scaleAt(const SceneObject* object) {
    auto* canvas = object->getInParents<Canvas>();
    return canvas ? canvas->scale() : 1;
}

float Canvas::scale() const {
    const Canvas* root = const_cast<Canvas*>(this)->rootCanvas();
    Vec2 screen = UiTree::screenSize(*root);
    // The smaller ratio makes both sides at least as large as the reference: 1920x1080 gives 1.67
    // and 1.5, so 1.5, and the screen measures 1280x720 units. A nested canvas's own reference is
    // ignored. The lower limit keeps the scale above zero when the screen has no extent.
    return std::max(std::min(screen.x / root->reference.x, screen.y / root->reference.y), 0.01f);
}

void HitTester::describe(Describe&) {}

void CanvasGroup::describe(Describe& d) {
    d.field("alpha", &CanvasGroup::alpha)
        .field("interactable", &CanvasGroup::interactable)
        .field("blocksRaycasts", &CanvasGroup::blocksRaycasts)
        .field("ignoreParentGroups", &CanvasGroup::ignoreParentGroups);
}

void Mask::describe(Describe& d) { d.field("padding", &Mask::padding); }
