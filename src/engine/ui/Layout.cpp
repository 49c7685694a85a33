/*
 * Works out how large children want to be and sets their rectangles in rows, columns and grids.
 * Both preferredSize() and arrange() start from items(), which picks the children that count and
 * first lets their fitters resize them; arrange() then hands each position to place(). Sizes
 * travel upwards, because preferredOf() asks a group on a child, which asks its own children in
 * turn. Positions are reckoned from the upper left corner with y downwards, and place() alone
 * turns them into the upward y of RectTransform.
 */
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/ui/Tree.h"

REGISTER_COMPONENT(LayoutElement);
REGISTER_COMPONENT(HorizontalGroup);
REGISTER_COMPONENT(VerticalGroup);
REGISTER_COMPONENT(GridGroup);
REGISTER_COMPONENT(ContentSizeFitter);

void LayoutElement::describe(Describe& d) {
    d.field("ignoreLayout", &LayoutElement::ignoreLayout)
        .field("minSize", &LayoutElement::minSize)
        .field("preferredSize", &LayoutElement::preferredSize)
        .field("flexible", &LayoutElement::flexible);
}

namespace {

// What the components on the object would like; its present size where none has a wish.
Vec2 preferredOf(const SceneObject& object, const RectTransform& rect) {
    // The largest wish of the enabled components counts on each axis, then a LayoutElement
    // overrules it, and its minSize has the last word. A text wanting 120 x 20 with preferredSize
    // {-1, 40} and minSize {150, -1} gives 150 x 40.
    Vec2 wish(0);
    const LayoutElement* element = nullptr;
    for (Component* component : object.components()) {
        if (!component->isEnabled()) continue;
        if (auto* group = dynamic_cast<LayoutGroup*>(component))
            wish = glm::max(wish, group->preferredSize());
        else if (auto* text = dynamic_cast<Text*>(component)) {
            Vec2 size = text->preferredSize();
            // The height of a wrapped text depends on the present width of the rectangle, so that
            // width has to be set before this is asked.
            if (text->wrap) size = {std::min(size.x, rect.width()), text->preferredHeight(rect.width())};
            wish = glm::max(wish, size);
        } else if (auto* graphic = dynamic_cast<Graphic*>(component))
            wish = glm::max(wish, graphic->preferredSize());
        else if (auto* e = dynamic_cast<LayoutElement*>(component))
            element = e;
    }
    Vec2 size = rect.size();
    for (int i = 0; i < 2; ++i) {
        // 0 is a real wish here; just a negative value leaves the axis to the content.
        if (element && element->preferredSize[i] >= 0)
            wish[i] = element->preferredSize[i];
        else if (wish[i] <= 0)
            wish[i] = size[i];
        if (element) wish[i] = std::max(wish[i], element->minSize[i]);
    }
    return wish;
}

} // namespace

void LayoutGroup::describe(Describe& d) {
    d.field("padding", &LayoutGroup::padding)
        .field("spacing", &LayoutGroup::spacing)
        .field("align", &LayoutGroup::align)
        .field("reverse", &LayoutGroup::reverse);
}

// Not a mere query: fitters on the children resize them here, even when called from
// preferredSize(). A fitter on a child group asks that group's items() first, so the innermost
// sizes are settled before the outer ones.
std::vector<LayoutGroup::Item> LayoutGroup::items() const {
    std::vector<Item> found;
    for (SceneObject* child : object()->children()) {
        if (!child->activeSelf()) continue;
        auto* rect = child->get<RectTransform>();
        auto* element = child->get<LayoutElement>();
        if (!rect || (element && element->ignoreLayout)) continue;
        if (auto* fitter = child->get<ContentSizeFitter>()) fitter->fit();
        found.push_back({rect, element ? element->flexible : 0});
    }
    if (reverse) std::reverse(found.begin(), found.end());
    return found;
}

// Pins the child to the upper left corner of its parent, where sizeDelta is the size itself. A
// child of 100 x 40 with its pivot in the middle, placed at (10, 20), gets the position (60, -40).
// Each value is compared first, so a settled layout writes nothing.
void LayoutGroup::place(RectTransform& child, Vec2 fromTopLeft, Vec2 size) {
    if (child.anchorMin() != Vec2(0, 1) || child.anchorMax() != Vec2(0, 1)) child.setAnchors({0, 1}, {0, 1});
    if (child.sizeDelta() != size) child.setSizeDelta(size);
    Vec2 pivot = child.pivot(), wanted{fromTopLeft.x + pivot.x * size.x, -fromTopLeft.y - (1 - pivot.y) * size.y};
    if (child.anchoredPosition() != wanted) child.setAnchoredPosition(wanted);
}

// --- rows and columns

void LinearGroup::describe(Describe& d) {
    LayoutGroup::describe(d);
    d.field("controlWidth", &LinearGroup::controlWidth)
        .field("controlHeight", &LinearGroup::controlHeight)
        .field("expandWidth", &LinearGroup::expandWidth)
        .field("expandHeight", &LinearGroup::expandHeight);
}
void HorizontalGroup::describe(Describe& d) { LinearGroup::describe(d); }
void VerticalGroup::describe(Describe& d) { LinearGroup::describe(d); }

Vec2 LinearGroup::sizeOf(const Item& item) const {
    Vec2 own = item.rect->size();
    // Spares the walk through components and nested groups when neither axis is controlled.
    if (!controlWidth && !controlHeight) return own;
    Vec2 wish = preferredOf(*item.rect->object(), *item.rect);
    return {controlWidth ? wish.x : own.x, controlHeight ? wish.y : own.y};
}

// Adds up the sizes along the axis and takes the largest across it. Three children 20 high in a
// column with spacing 5 and padding 10 all round give 60 + 10 + 20 = 90.
Vec2 LinearGroup::preferredSize() const {
    int along = axis(), across = 1 - along;
    Vec2 size(0);
    std::vector<Item> all = items();
    for (const Item& item : all) {
        Vec2 one = sizeOf(item);
        size[along] += one[along];
        size[across] = std::max(size[across], one[across]);
    }
    // Without children size() - 1 would wrap around, as it is unsigned; an empty group wants its
    // padding alone.
    if (!all.empty()) size[along] += spacing[along] * static_cast<float>(all.size() - 1);
    return size + Vec2(padding.x + padding.z, padding.y + padding.w);
}

void LinearGroup::arrange() {
    std::vector<Item> all = items();
    if (all.empty()) return;
    int along = axis(), across = 1 - along;
    bool expands[2] = {expandWidth, expandHeight};
    Vec2 room = object()->get<RectTransform>()->size() - Vec2(padding.x + padding.z, padding.y + padding.w);
    std::vector<Vec2> sizes;
    float used = spacing[along] * static_cast<float>(all.size() - 1), shares = 0;
    for (Item& item : all) {
        if (expands[across] && item.rect->sizeDelta()[across] != room[across]) { // wrapped texts must know their width first
            Vec2 size = item.rect->size();
            size[across] = room[across];
            item.rect->setSize(size);
        }
        sizes.push_back(sizeOf(item));
        if (expands[across]) sizes.back()[across] = room[across];
        used += sizes.back()[along];
        // The raised share is written back to the item, as the loop below reads it. Expanding
        // gives each child at least 1, so one with 3 beside a plain one takes three quarters of
        // the spare room.
        shares += item.flexible = std::max(item.flexible, expands[along] ? 1.0f : 0.0f);
    }
    float left = room[along] - used;
    Vec2 at(padding.x, padding.y);
    // With no shares the whole row moves by `align`. Since 1 means top but `at` runs downwards, y
    // is turned round.
    if (shares == 0) at[along] += left * (along == 0 ? align.x : 1 - align.y);
    for (std::size_t i = 0; i < all.size(); ++i) {
        // Room 300, children of 100 and 50, spacing 10: 140 are left, and expanding makes them 170
        // and 120. When room is lacking, `left` is negative and children shrink, down to 0, just
        // where the group expands; mere flexible ones keep their size.
        if (shares > 0 && (left > 0 || expands[along]))
            sizes[i][along] = std::max(sizes[i][along] + left * all[i].flexible / shares, 0.0f);
        Vec2 place = at;
        place[across] += (room[across] - sizes[i][across]) * (across == 0 ? align.x : 1 - align.y);
        LayoutGroup::place(*all[i].rect, place, sizes[i]);
        at[along] += sizes[i][along] + spacing[along];
    }
}

// --- grids

void GridGroup::describe(Describe& d) {
    LayoutGroup::describe(d);
    d.field("cellSize", &GridGroup::cellSize)
        .field("columns", &GridGroup::columns)
        .field("rows", &GridGroup::rows)
        .field("maxIndex", &GridGroup::maxIndex);
}

glm::ivec2 GridGroup::shape(int count) const {
    // An empty grid counts as one cell, which also keeps the divisions in arrange() away from 0.
    count = std::max(count, 1);
    if (rows > 0) return {(count + rows - 1) / rows, std::min(rows, count)};
    int wide = columns;
    if (wide <= 0) {
        // n cells have n - 1 gaps, so one more spacing is added before dividing: 320 wide with
        // cells of 100 and spacing 10 gives 330 / 110 = 3 columns, where 320 / 110 would give 2.
        // The 0.01 absorbs rounding.
        float room = object()->get<RectTransform>()->width() - padding.x - padding.z + spacing.x;
        wide = std::max(1, static_cast<int>((room + 0.01f) / std::max(cellSize.x + spacing.x, 1.0f)));
    }
    return {std::min(wide, count), (count + wide - 1) / wide};
}

Vec2 GridGroup::preferredSize() const {
    Vec2 cells(shape(static_cast<int>(items().size())));
    return cells * cellSize + (cells - 1.0f) * spacing + Vec2(padding.x + padding.z, padding.y + padding.w);
}

void GridGroup::arrange() {
    std::vector<Item> all = items();
    glm::ivec2 cells = shape(static_cast<int>(all.size()));
    Vec2 grid = Vec2(cells) * cellSize + (Vec2(cells) - 1.0f) * spacing;
    Vec2 left = object()->get<RectTransform>()->size() - Vec2(padding.x + padding.z, padding.y + padding.w) - grid;
    // Spare room is never negative here, so a grid too large for its rectangle starts at the
    // padding and runs over to the right and below.
    Vec2 start = Vec2(padding.x, padding.y) + glm::max(left, Vec2(0)) * Vec2(align.x, 1 - align.y);
    for (int i = 0; i < static_cast<int>(all.size()); ++i) {
        // Child 5 lands in column 1, row 2 with three rows, but in column 2, row 1 with three
        // columns.
        glm::ivec2 cell = rows > 0 ? glm::ivec2(i / cells.y, i % cells.y) : glm::ivec2(i % cells.x, i / cells.x);
        place(*all[static_cast<std::size_t>(i)].rect, start + Vec2(cell) * (cellSize + spacing), cellSize);
    }
}

// --- fitting the content

void ContentSizeFitter::describe(Describe& d) {
    d.field("width", &ContentSizeFitter::width).field("height", &ContentSizeFitter::height);
}

void ContentSizeFitter::fit() {
    auto* rect = object()->get<RectTransform>();
    if (!rect) return;
    Vec2 size = rect->size(), wish = preferredOf(*object(), *rect);
    Vec2 wanted{width ? wish.x : size.x, height ? wish.y : size.y};
    // Differences up to 0.01 are left alone, so rounding does not resize the object again and
    // again.
    if (glm::any(glm::greaterThan(glm::abs(wanted - size), Vec2(0.01f)))) rect->setSize(wanted);
}

// Spare: nothing in the game calls these.

void LayoutGroup::rebuild() {
    // Its own children come first, so that the groups below arrange themselves in the sizes they
    // have just been given.
    arrange();
    for (LayoutGroup* group : object()->getAllInChildren<LayoutGroup>(false))
        if (group != this) group->arrange();
}
