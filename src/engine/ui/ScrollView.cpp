/*
 * Moves a piece of content behind a viewport and, for long lists, keeps just enough row objects to
 * cover the view. Drag, wheel, slider and code shift the content through moveContent(); gap()
 * tells how far it has left its ends. The late frame turns a drag into a speed, glides or springs
 * back after it, and reports the position if it changed. The list adds a grid of slots: the
 * rolled-in distance picks those in view, and rows that leave are used again for those that enter.
 */
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(ScrollRect);
REGISTER_COMPONENT(RecyclingList);

void ScrollRect::describe(Describe& d) {
    d.field("content", &ScrollRect::content)
        .field("viewport", &ScrollRect::viewport)
        .field("bar", &ScrollRect::bar)
        .field("horizontal", &ScrollRect::horizontal)
        .field("vertical", &ScrollRect::vertical)
        .field("inertia", &ScrollRect::inertia)
        .field("elastic", &ScrollRect::elastic)
        .field("decelerationRate", &ScrollRect::decelerationRate)
        .field("scrollSensitivity", &ScrollRect::scrollSensitivity)
        .field("onValueChanged", &ScrollRect::onValueChanged);
}

void ScrollRect::created() {
    if (bar) bar->onValueChanged.add(this, &ScrollRect::onBar);
}

void ScrollRect::onBar(float value) {
    StopMovement();
    if (vertical)
        setVerticalNormalizedPosition(value);
    else
        setHorizontalNormalizedPosition(value);
}

RectTransform* ScrollRect::view() const { return viewport ? viewport.get() : object()->get<RectTransform>(); }
Vec2 ScrollRect::viewSize() const { return view() ? view()->size() : Vec2(0); }
Rect ScrollRect::viewRect() const { return view() ? view()->screenRect() : Rect{}; }

Rect ScrollRect::contentBox() const {
    content->setAnchoredPosition(content->anchoredPosition());
    Rect r = content->rect();
    Vec2 at = content->object()->localPosition(), scale = content->object()->localScale();
    return {at.x + r.x * scale.x, at.y + r.y * scale.y, r.width * scale.x, r.height * scale.y};
}

Vec2 ScrollRect::gap() const {
    if (!content || !view()) return Vec2(0);
    Rect box = contentBox(), frame = view()->rect();
    // With a frame of 0 to 100, content from 10 to 210 leaves a gap at its low end and gives -10.
    // Content from 0 to 60 fits and, when it starts high, gives 40, which lifts it to the top.
    auto along = [](float low, float high, float from, float to, bool startsHigh) {
        if (high - low <= to - from + 0.01f) return startsHigh ? to - high : from - low; // all of it fits: stays at its start
        return low > from ? from - low : high < to ? to - high : 0;
    };
    return {horizontal ? along(box.x, box.x + box.width, frame.x, frame.x + frame.width, false) : 0,
            vertical ? along(box.y, box.y + box.height, frame.y, frame.y + frame.height, true) : 0};
}

void ScrollRect::moveContent(Vec2 by) {
    if (content && by != Vec2(0)) content->setAnchoredPosition(content->anchoredPosition() + by);
}

// The share of the surplus that lies beyond the left or lower edge. Content of 300 whose lower
// edge is 150 below that of a view of 100 gives 150 / 200 = 0.75. Not clamped: pulled beyond an
// end it leaves 0..1.
Vec2 ScrollRect::normalizedPosition() const {
    if (!content || !view()) return Vec2(0);
    Rect box = contentBox(), frame = view()->rect();
    auto share = [](float hidden, float room, float none) { return room <= 0.01f ? none : hidden / room; };
    return {share(frame.x - box.x, box.width - frame.width, 0), share(frame.y - box.y, box.height - frame.height, 1)};
}

void ScrollRect::setNormalizedPosition(Vec2 position) {
    if (!content || !view()) return;
    Canvas::updateAll();
    Vec2 now = normalizedPosition(), room = Vec2(contentBox().width, contentBox().height) - viewSize();
    Vec2 by(0);
    if (horizontal && room.x > 0) by.x = (now.x - maths::clamp01(position.x)) * room.x;
    // The content moves against the position: from 1 to 0.25 with 200 units of surplus it goes up
    // by 150.
    if (vertical && room.y > 0) by.y = (now.y - maths::clamp01(position.y)) * room.y;
    moveContent(by);
}

// Measured on the screen, since the item may sit deep below the content, then turned into the
// viewport's units: 400 units seen as 800 pixels make 60 pixels a move of 30.
void ScrollRect::scrollTo(const RectTransform& item) {
    if (!content || !view() || !item.object()->isChildOf(content->object())) return;
    Rect seen = item.screenRect(), frame = viewRect();
    float scale = view()->worldCorners()[1].y - view()->worldCorners()[0].y;
    scale = scale > 0 ? viewSize().y / scale : 1;
    auto into = [](float low, float high, float from, float to) {
        return low < from ? from - low : high > to ? to - high : 0.0f;
    };
    Vec2 by{horizontal ? into(seen.x, seen.x + seen.width, frame.x, frame.x + frame.width) : 0,
            vertical ? into(seen.y, seen.y + seen.height, frame.y, frame.y + frame.height) : 0};
    StopMovement();
    moveContent(by * scale);
    moveContent(gap());
}

// --- pulled and thrown

void ScrollRect::OnInitializePotentialDrag(PointerData&) { StopMovement(); }

void ScrollRect::OnBeginDrag(PointerData& data) {
    if (!isActive() || !content || !view()) return;
    dragging_ = true;
    grabbed_ = view()->toLocal(data.pressPosition) - content->anchoredPosition(); // nothing of a quick pull gets lost
    previous_ = content->anchoredPosition();
}

void ScrollRect::OnDrag(PointerData& data) {
    if (!dragging_ || !content) return;
    // Taken from the pointer's place and not from its last step, so the softening below is worked
    // out afresh in each event and does not add up.
    Vec2 by = view()->toLocal(data.position) - grabbed_ - content->anchoredPosition();
    if (!horizontal) by.x = 0;
    if (!vertical) by.y = 0;
    moveContent(by);
    Vec2 back = gap();
    if (!elastic)
        moveContent(back);
    else {
        // The further beyond the end, the harder it pulls back.
        Vec2 size = glm::max(viewSize(), Vec2(1));
        Vec2 beyond = glm::abs(back);
        // Grows ever slower and stays below the view's size. With a view of 400, a pull of 100
        // beyond the end shows about 48.
        Vec2 soft = (1.0f - 1.0f / (beyond * 0.55f / size + 1.0f)) * size;
        moveContent(back - glm::sign(back) * glm::min(soft, beyond));
    }
}

void ScrollRect::OnEndDrag(PointerData&) { dragging_ = false; }

void ScrollRect::OnScroll(PointerData& data) {
    if (!isActive()) return;
    Vec2 by{-data.scroll.x, -data.scroll.y};
    if (horizontal && !vertical && by.x == 0) by.x = -by.y; // a plain wheel turns sideways lists too
    if (!horizontal) by.x = 0;
    if (!vertical) by.y = 0;
    StopMovement();
    moveContent(by * scrollSensitivity);
    moveContent(gap());
}

void ScrollRect::lateFrame() {
    if (!content || !view()) return;
    float dt = Clock::unscaledDelta();
    if (dt > 0) {
        Vec2 now = content->anchoredPosition();
        // While held, the speed is averaged from the content's own movement, about a sixth of it
        // new per frame at 60 frames a second. OnEndDrag() leaves it as it is, and the glide
        // starts from there.
        if (dragging_)
            velocity = glm::mix(velocity, inertia ? (now - previous_) / dt : Vec2(0), std::min(dt * 10, 1.0f));
        else {
            Vec2 back = gap();
            for (int axis = 0; axis < 2; ++axis) {
                float by = 0;
                if (back[axis] != 0 && elastic) {
                    by = maths::smoothDamp(0, back[axis], velocity[axis], 0.1f, dt);
                    // The spring slows down near its goal; the last 0.3 units are taken at once.
                    if (std::abs(back[axis] - by) < 0.3f) {
                        by = back[axis];
                        velocity[axis] = 0;
                    }
                } else if (back[axis] != 0) {
                    by = back[axis];
                    velocity[axis] = 0;
                } else if (velocity[axis] != 0) {
                    // The power makes the slowing independent of the frame rate: at 0.135, a speed
                    // of 1000 is about 367 after half a second.
                    velocity[axis] *= std::pow(decelerationRate, dt);
                    if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
                    by = velocity[axis] * dt;
                }
                Vec2 step(0);
                step[axis] = by;
                moveContent(step);
            }
        }
        previous_ = content->anchoredPosition();
    }
    const bool upright = vertical || !horizontal; // also while it is held still
    if (bar && content && view()) {               // none where all of it fits
        Vec2 room = Vec2(contentBox().width, contentBox().height) - viewSize();
        bar->object()->setActive((upright ? room.y : room.x) > 0.5f);
    }
    Vec2 position = normalizedPosition();
    if (position == told_) return;
    told_ = position;
    // Without notice, because onBar() would stop the glide that has just moved the bar.
    if (bar) bar->setValueWithoutNotify(upright ? position.y : position.x);
    onValueChanged.call(object(), position);
}

// --- few rows for many entries

void RecyclingList::describe(Describe& d) {
    ScrollRect::describe(d);
    d.field("row", &RecyclingList::row).field("totalCount", &RecyclingList::totalCount).field("spacing", &RecyclingList::spacing);
}

static constexpr int kEndlessSlots = 2001;

int RecyclingList::slots() const { return totalCount < 0 ? kEndlessSlots : totalCount; }
// An endless list is a window of 2001 slots with first_ in the middle: after RefillCells(5), slot
// 1000 is entry 5 and slot 0 is entry -995.
int RecyclingList::offset() const { return totalCount < 0 ? first_ - kEndlessSlots / 2 : 0; }

// At least 1, because update() divides by it.
float RecyclingList::pitch() const {
    auto* rect = row ? row->get<RectTransform>() : nullptr;
    return std::max(rect ? rect->sizeDelta()[axis()] + spacing : 0.0f, 1.0f);
}

// No spacing follows the last row: 10 rows of 80 with spacing 10 take 890.
void RecyclingList::resize() {
    Vec2 size = content->size();
    size[axis()] = std::max(static_cast<float>(slots()) * pitch() - spacing, 0.0f);
    if (size != content->size()) content->setSize(size);
}

float RecyclingList::rolledIn() const {
    Rect box = contentBox(), frame = view()->rect();
    return vertical ? box.y + box.height - frame.y - frame.height : frame.x - box.x;
}

void RecyclingList::putAway(const Row& shown) {
    if (!shown.object) return;
    shown.object->call("ScrollCellReturn");
    shown.object->setActive(false);
    spare_.push_back(shown.object);
}

void RecyclingList::ClearCells() {
    for (const Row& shown : rows_) putAway(shown);
    rows_.clear();
}

void RecyclingList::RefillCells(int first) {
    if (!content || !row) return;
    StopMovement();
    target_.reset();
    // The rows go before first_ changes, since it decides which entry a slot of an endless list
    // stands for.
    ClearCells();
    first_ = first;
    resize();
    moveContent(gap());
    // The way from the present roll to the wanted one; near the end gap() takes part of it back.
    // With 10 rows of pitch 90, content of 890 and a view of 400, entry 8 asks for 720 and gets
    // 490.
    float by = static_cast<float>(first - offset()) * pitch() - rolledIn();
    moveContent(vertical ? Vec2(0, by) : Vec2(-by, 0));
    moveContent(gap());
    update(true);
}

void RecyclingList::RefreshCells() {
    if (!content || !row) return;
    resize();
    moveContent(gap());
    update(true);
}

void RecyclingList::ScrollToCell(int index, float speed) {
    if (!content || !row) return;
    if (speed <= 0)
        RefillCells(index);
    else {
        StopMovement();
        target_ = index;
        speed_ = speed;
    }
}

SceneObject* RecyclingList::rowAt(int index) const {
    for (const Row& shown : rows_)
        if (shown.index == index) return shown.object;
    return nullptr;
}

int RecyclingList::firstIndex() const { return rows_.empty() ? 0 : rows_.front().index; }

void RecyclingList::update(bool anew) {
    float before = rolledIn(), step = pitch();
    // Rolled in by 100, with rows of 80, spacing 10 and a view of 400: floor(110 / 90) = 1 and
    // ceil(500 / 90) = 6, so slots 1 to 5. Adding the spacing drops a row once its own end is out,
    // without waiting for the gap behind it.
    int from = std::max(static_cast<int>(std::floor((before + spacing) / step)), 0);
    int to = std::min(static_cast<int>(std::ceil((before + viewSize()[axis()]) / step)), slots());
    // Leaving rows reach spare_ before the loop below looks there, so a scrolled list reuses them
    // instead of cloning more.
    std::erase_if(rows_, [&](Row& shown) {
        int slot = shown.index - offset();
        if (shown.object && slot >= from && slot < to) return false;
        putAway(shown);
        return true;
    });
    for (int slot = from; slot < to; ++slot) {
        int index = slot + offset();
        Ref<SceneObject> object = rowAt(index);
        bool isNew = !object;
        while (!object && !spare_.empty()) {
            object = spare_.back();
            spare_.pop_back();
        }
        if (!object) object = clone(row.get(), content->object());
        if (isNew) {
            auto* rect = object->getOrAdd<RectTransform>();
            Vec2 min = rect->anchorMin(), max = rect->anchorMax(), at = rect->anchoredPosition();
            float size = rect->sizeDelta()[axis()], start = static_cast<float>(slot) * step;
            min[axis()] = max[axis()] = vertical ? 1 : 0;
            // Puts the row's edge at the slot, wherever its pivot is: slot 2 with pitch 90, size
            // 80 and pivot 0.5 gives -180 - 40 = -220.
            at[axis()] = vertical ? -start - (1 - rect->pivot().y) * size : start + rect->pivot().x * size;
            rect->setAnchors(min, max);
            rect->setAnchoredPosition(at);
            rows_.push_back({index, object});
            object->setActive(true);
        }
        if (!isNew && !anew) continue;
        object->call("ScrollCellIndex", index);
        if (fill && object) fill(object, index);
    }
    // New rows were added at the back even if they came in at the top; firstIndex() relies on the
    // order.
    std::sort(rows_.begin(), rows_.end(), [](const Row& a, const Row& b) { return a.index < b.index; });
}

void RecyclingList::lateFrame() {
    if (!content || !row || !view()) return;
    // Comes before the base class, so that its report already has this step. The rows follow last,
    // at the final place.
    if (target_) {
        float wanted = static_cast<float>(*target_ - offset()) * pitch();
        float now = rolledIn();
        float by = maths::moveTowards(now, wanted, speed_ * Clock::unscaledDelta()) - now;
        moveContent(vertical ? Vec2(0, by) : Vec2(-by, 0));
        Vec2 back = gap();
        moveContent(back);
        // Ends in a frame without a step, at an end of the content, or when the list is grabbed.
        if (by == 0 || back != Vec2(0) || isDragging()) target_.reset();
    }
    ScrollRect::lateFrame();
    update(false);
}
