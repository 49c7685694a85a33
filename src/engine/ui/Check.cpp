/*
 * Gathers the visible nodes of the interface into one list and runs geometric tests over it,
 * adding one sentence to a list of faults for each problem found. Texts are tested first, then
 * pairs of texts, then controls against the screen's edge. Where an event system is on, its
 * reachable controls are fetched, windows go through checkWindows, and those controls are compared
 * in pairs. A node's place in the list stands for its depth: a higher index lies further in front,
 * and the tests for covering rely on that order.
 */
#include "engine/ui/Check.h"

#include <algorithm>
#include <cctype>

#include "engine/ui/Tree.h"

namespace {

struct Seen {
    const UiNode* node;
    std::size_t order; // later ones lie over earlier ones
    Rect ink;          // screen pixels
};

// Zero or less when the boxes only touch or are apart, so callers compare the result with a
// tolerance in pixels. {0, 0, 10, 10} and {7, 2, 10, 10} share 3 by 8, which gives 3.
float overlap(const Rect& a, const Rect& b) { // the smaller side of what both cover
    float x = std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x),
          y = std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y);
    return std::min(x, y);
}

// Boxes that are apart would give a negative width or height, so layoutFaults calls this only
// after overlap() came out positive.
Rect common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.x + a.width, b.x + b.width) - x, std::min(a.y + a.height, b.y + b.height) - y};
}

// Each side of `inner` may stick out by less than 3; the comparisons are strict, so exactly 3
// already fails.
bool isWithin(const Rect& inner, const Rect& outer) {
    constexpr float margin = 3;
    return inner.x > outer.x - margin && inner.y > outer.y - margin && inner.x + inner.width < outer.x + outer.width + margin &&
           inner.y + inner.height < outer.y + outer.height + margin;
}

// Maps two opposite corners, which is exact for moves and for scaling along the axes. The minimum
// and the absolute difference keep the size positive when a negative scale mirrors the node.
Rect onScreen(const UiNode& node, const Rect& box) {
    Vec2 a = node.place * Vec3(box.x, box.y, 1), b = node.place * Vec3(box.x + box.width, box.y + box.height, 1);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

std::string name(const UiNode& node) { return node.graphic->object()->path(); }

constexpr float kTinyPrint = 12.5f; // units
constexpr float kOverhang = 18;     // units that badges and ribbons may stick out of their window

bool isWindow(const SceneObject& object) {
    auto* shape = object.get<Shape>();
    return shape && shape->shape == "panel";
}

// By the name that such controls have throughout the game: "Btn-Close", "NoBtn", "BtnContinue", ...
bool leadsOut(const SceneObject& control) {
    std::string name = control.name;
    // std::tolower is undefined for negative values, which a plain char may hold for bytes above
    // 127; hence the cast to unsigned char.
    for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    for (const char* way : {"close", "back", "cancel", "nobtn", "btnno", "later", "exit", "continue", "next", "confirm", "submit",
                            "ok", "claim", "receive", "btnget"})
        if (name.find(way) != name.npos) return true;
    return false;
}

// The search starts at the parent, so a panel is never its own window. It ends at the nearest
// panel even if that one has no node in `all`; the result is then null and the caller skips the
// object.
const UiNode* windowAround(const std::vector<const UiNode*>& all, const SceneObject* object) {
    for (object = object->parent(); object; object = object->parent())
        if (isWindow(*object)) {
            auto found = std::find_if(all.begin(), all.end(), [&](auto* node) { return node->graphic->object() == object; });
            return found == all.end() ? nullptr : *found;
        }
    return nullptr;
}

void checkWindows(const std::vector<const UiNode*>& all, const std::vector<Selectable*>& controls,
                  std::vector<std::string>& faults) {
    std::vector<const SceneObject*> spilling; // what is in them spills out too
    bool isCovered = false;                   // all before the last shade lies behind a dialog
    // Walks from the front to the back. The test comes before the decrement, so the body sees size
    // - 1 down to 0 and an empty list never enters it.
    for (std::size_t i = all.size(); i-- > 0 && !isCovered;) {
        const UiNode& node = *all[i];
        SceneObject* object = node.graphic->object();
        Vec2 screen = UiTree::screenSize(*node.canvas->rootCanvas());
        Rect box = onScreen(node, node.box), whole{0, 0, screen.x, screen.y};
        auto* image = dynamic_cast<Image*>(node.graphic);
        // Here the screen is the inner box: the image must reach over all of it. A panel that
        // fills the screen doesn't count as a shade, so the walk goes on behind it.
        isCovered = image && image->covers() && image->raycastTarget && isWithin(whole, box) && !isWindow(*object);
        if (!isWindow(*object)) continue;
        if (!isWithin(box, whole)) faults.push_back("the screen's edge cuts off the window: " + name(node));
        // A window is a dialog when something that takes the pointer fills the screen behind it,
        // that is, at a lower index.
        bool isDialog = std::any_of(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(i), [&](const UiNode* behind) {
            auto* shade = dynamic_cast<Image*>(behind->graphic);
            return shade && shade->raycastTarget && isWithin(whole, onScreen(*behind, behind->box));
        });
        bool hasWayOut =
            std::any_of(controls.begin(), controls.end(), [](auto* control) { return leadsOut(*control->object()); });
        if (isDialog && !hasWayOut && EventSystem::current())
            faults.push_back("no control (Btn-Close, NoBtn, BtnContinue, ...) closes the window: " + name(node));
    }
    // The second pass compares each node with its nearest window. Contents of a scroll list are
    // left out, as they normally reach beyond its view.
    for (const UiNode* node : all) {
        SceneObject* object = node->graphic->object();
        if (object->getInParents<ScrollRect>()) continue;
        const UiNode* window = windowAround(all, object);
        if (!window || std::any_of(spilling.begin(), spilling.end(), [&](auto* o) { return object->isChildOf(o); })) continue;
        Rect frame = onScreen(*window, window->box);
        // The overhang is in canvas units and is turned into pixels here: at a scale of 1.5, 18
        // units allow 27 pixels on each side.
        float margin = kOverhang * node->canvas->scale();
        frame = {frame.x - margin, frame.y - margin, frame.width + 2 * margin, frame.height + 2 * margin};
        auto* text = dynamic_cast<Text*>(node->graphic);
        if (text && text->text.empty()) continue;
        // A text is judged by the ink of its letters, not by its box, which may be much larger
        // than what is seen.
        if (isWithin(onScreen(*node, text ? text->fit(node->canvas->scale()).ink : node->box), frame)) continue;
        faults.push_back("this spills out of its window: " + name(*node));
        spilling.push_back(object);
    }
}

} // namespace

std::vector<std::string> layoutFaults() {
    std::vector<std::string> faults;
    std::vector<const UiNode*> all;
    // Nodes that are nearly transparent are left out: a tint of 0.5 on a graphic of 0.08 gives
    // 0.04 and is dropped. `all` points into the layers' own lists, so these must not be rebuilt
    // while the tests run.
    for (const UiLayer* layer : UiTree::layers())
        for (const UiNode& node : layer->nodes)
            if (node.graphic && !node.focused && node.tint.a * node.graphic->color.a > 0.05f) all.push_back(&node);

    // Tests a single point against the nodes in front of `from`. An image hides it only if it is
    // more than half opaque and its clip area lets it show at that point.
    auto isCovered = [&](std::size_t from, Vec2 point) {
        for (std::size_t i = from + 1; i < all.size(); ++i) {
            auto* image = dynamic_cast<Image*>(all[i]->graphic);
            if (image && image->color.a * all[i]->tint.a > 0.5f && image->covers() && all[i]->clip.contains(point) &&
                onScreen(*all[i], all[i]->box).contains(point))
                return true;
        }
        return false;
    };

    std::vector<Seen> texts;
    for (std::size_t i = 0; i < all.size(); ++i) {
        auto* text = dynamic_cast<Text*>(all[i]->graphic);
        if (!text || text->text.empty()) continue;
        Text::Fit fit = text->fit(all[i]->canvas->scale());
        Rect ink = onScreen(*all[i], fit.ink);
        // A text that is clipped away entirely, or whose middle is hidden, can't be read anyway
        // and isn't compared with other texts either.
        if (overlap(ink, all[i]->clip) <= 0 || isCovered(i, ink.center())) continue;
        auto* list = text->object()->getInParents<ScrollRect>();
        // One text gets at most one of these faults, in this order. Its height on the screen is
        // the size times the shrinking times the vertical scale of its transform: 16 units shrunk
        // to 0.75 at scale 1 make 12, below 12.5, and are reported.
        if (!fit.isWhole)
            faults.push_back("the text \"" + text->text + "\" is too large for its place: " + name(*all[i]));
        else if (fit.shrunk < 0.72f ||
                 text->size() * fit.shrunk * glm::length(Vec2(all[i]->place[1])) < kTinyPrint * all[i]->canvas->scale())
            faults.push_back("the text \"" + text->text + "\" is shrunk to be hard to read: " + name(*all[i]));
        else if (!list && !isWithin(ink, all[i]->clip))
            faults.push_back("the text \"" + text->text + "\" is cut off: " + name(*all[i]));
        texts.push_back({all[i], i, common(ink, all[i]->clip)}); // a list shows a part of it
    }
    // Each pair is met once because `b` starts after `a`. Up to 4 pixels of shared ink are let
    // pass.
    for (std::size_t a = 0; a < texts.size(); ++a)
        for (std::size_t b = a + 1; b < texts.size(); ++b)
            if (overlap(texts[a].ink, texts[b].ink) > 4)
                faults.push_back("two texts lie over each other: " + name(*texts[a].node) + " and " + name(*texts[b].node));

    for (std::size_t i = 0; i < all.size(); ++i) {
        SceneObject* object = all[i]->graphic->object();
        auto* control = object->get<Selectable>();
        if (!control || !control->isUsable() || object->getInParents<ScrollRect>()) continue;
        Vec2 screen = UiTree::screenSize(*all[i]->canvas->rootCanvas());
        Rect box = onScreen(*all[i], all[i]->box), whole{0, 0, screen.x, screen.y};
        // Controls that are wholly outside count as put away, and those wholly inside are fine;
        // only one that straddles the edge goes on.
        if (overlap(box, whole) <= 0 || isWithin(box, whole)) continue;
        // The centre may itself lie off the screen, so it is pulled to the nearest point at least
        // a pixel inside: on a screen 1280 wide, x = 1300 becomes 1279.
        if (!isCovered(i, glm::clamp(box.center(), Vec2(1), screen - 1.0f)))
            faults.push_back("the control leaves the screen: " + name(*all[i]));
    }

    EventSystem* events = EventSystem::current();
    if (!events) return faults;
    std::vector<Selectable*> controls = events->reachable();
    checkWindows(all, controls, faults);
    for (std::size_t a = 0; a < controls.size(); ++a) {
        SceneObject* object = controls[a]->object();
        auto* list = object->getInParents<ScrollRect>();
        Rect box = object->get<RectTransform>()->screenRect();
        for (std::size_t b = a + 1; b < controls.size(); ++b) {
            SceneObject* other = controls[b]->object();
            // Nested controls overlap by design. Two controls are compared only if they share the
            // same list or are both in none, because a list's hidden rows may lie under what is
            // next to it.
            if (object->isChildOf(other) || other->isChildOf(object) || other->getInParents<ScrollRect>() != list) continue;
            if (overlap(box, other->get<RectTransform>()->screenRect()) > 6)
                faults.push_back("two controls lie over each other: " + object->path() + " and " + other->path());
        }
    }
    return faults;
}
