/*
 * The list scrolls freely until an item asks for a snap, by its toggle or by coming near the mark
 * while the list is slow and not dragged. MoveFirstPanel then works out the content height that
 * puts the item on the mark, and lateFrame pulls the content there over several frames. The same
 * pass holds the content between its two end positions and measures its speed, which the items
 * read in their own frame. Items and list share firstMove, vertical and IsOnDragEndNow.
 */
#include "ui/spare/SnapScrollView.h"

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/ui/Ui.h"

REGISTER_COMPONENT(SnapScrollView);
REGISTER_COMPONENT(FirstItem);

// Equals the starting value of FirstPreY, so it marks that no earlier height was stored.
constexpr float kUnknown = 10000;
constexpr float kSlow = 480; // units per second: a list that slow may snap

// Dividing by the canvas scale keeps distances and speeds comparable between screen sizes.
float SnapScrollView::heightOf(const SceneObject* item) const { return item->position().y / Canvas::scaleAt(object()); }

void SnapScrollView::created() {
    ScrollRect::created();
    // The layout has to be up to date before the distance between items is measured.
    Canvas::updateAll();
    SceneObject* items = content ? content->object() : nullptr;
    // Items at heights 0 and -120 give 60; with fewer than two items it stays 0.
    if (items && items->childCount() > 1) ItemToItem_Dis = std::abs(heightOf(items->child(1)) - heightOf(items->child(0))) * 0.5f;
}

void SnapScrollView::started() {
    FirstMark = object()->child("Checkmark");
    if (!FirstMark) Log::error("Checkmark is null");
}

// Takes the item's offset from the content off the mark's height. Mark 300, content 500, item 380:
// the offset is -120, so the content belongs at 420.
float SnapScrollView::heightWith(int item) const {
    const SceneObject* items = content->object();
    return heightOf(FirstMark) - (heightOf(items->child(item)) - heightOf(items));
}

void SnapScrollView::MoveFirstPanel(int curIdx) {
    if (!FirstMark || !content || !content->object()->child(curIdx)) return;
    // Ends the list's own movement first, so that it does not work against the pull.
    StopMovement();
    CurFirstId = curIdx;
    FirstTargetPos = heightWith(curIdx);
    firstMove = FreshItemFlag = true;
}

// Goes a share of the way left, so the pull slows as it nears. A frame of 0.02 s at rate 15 covers
// 0.3 of it.
void SnapScrollView::pullTo(float height, float share) {
    SceneObject* items = content->object();
    Vec3 place = items->position();
    place.y = maths::lerp(place.y, height * Canvas::scaleAt(object()), share);
    items->setPosition(place);
}

void SnapScrollView::ResticteScroll(SceneObject* panel) {
    if (!FirstMark || panel->childCount() == 0) return;
    auto* grid = panel->get<GridGroup>();
    // A maxIndex outside the children falls back to the last child.
    const int last =
        grid && grid->maxIndex >= 0 && grid->maxIndex < panel->childCount() ? grid->maxIndex : panel->childCount() - 1;
    const float low = heightWith(0), high = heightWith(last), now = heightOf(panel);
    if (now < low) pullTo(low, Clock::unscaledDelta() * 40);
    if (now > high) pullTo(high, Clock::unscaledDelta() * 40);
}

float SnapScrollView::GetFirstSpeed() {
    const float now = heightOf(content->object());
    const float before = std::exchange(FirstPreY, now);
    // The first call has nothing to compare with: it returns a speed far above kSlow and leaves
    // FirstScroolSpeed alone.
    if (before == kUnknown) return 100000;
    // A frame without time keeps the speed measured before.
    if (Clock::unscaledDelta() > 0) FirstScroolSpeed = std::abs(now - before) / Clock::unscaledDelta();
    return FirstScroolSpeed;
}

void SnapScrollView::lateFrame() {
    ScrollRect::lateFrame();
    if (!content) return;
    if (firstMove) {
        pullTo(FirstTargetPos, Clock::unscaledDelta() * 15);
        if (std::abs(heightOf(content->object()) - FirstTargetPos) < 0.1f) {
            firstMove = false;
            // Gives back the scrolling that FirstItem::frame switched off for the snap.
            vertical = true;
        }
    }
    ResticteScroll(content->object());
    // Measured last, so the speed includes the pulls made above.
    GetFirstSpeed();
}

void SnapScrollView::OnBeginDrag(PointerData& data) {
    ScrollRect::OnBeginDrag(data);
    IsOnDragEndNow = false;
}
void SnapScrollView::OnDrag(PointerData& data) {
    ScrollRect::OnDrag(data);
    IsOnDragEndNow = false;
}
void SnapScrollView::OnEndDrag(PointerData& data) {
    ScrollRect::OnEndDrag(data);
    IsOnDragEndNow = true;
}

// --- its items

void FirstItem::describe(Describe& d) { d.field("FirstItmeId", &FirstItem::FirstItmeId); }

void FirstItem::created() {
    if (auto* toggle = object()->get<Toggle>()) toggle->onValueChanged.add(this, &FirstItem::OnClick);
}

void FirstItem::started() {
    scrollView = object()->getInParents<SnapScrollView>();
    // Read here and not in created, since the list measures it in its own created.
    if (scrollView) ItemToMarkDis = scrollView->ItemToItem_Dis;
}

void FirstItem::OnClick() {
    if (!scrollView) return;
    scrollView->firstMove = false;
    scrollView->MoveFirstPanel(FirstItmeId);
}

void FirstItem::frame() {
    if (!scrollView || !scrollView->FirstMark || scrollView->firstMove || !scrollView->IsOnDragEndNow) return;
    const float away = std::abs(scrollView->heightOf(scrollView->FirstMark) - scrollView->heightOf(object()));
    // Half the spacing as the limit lets one evenly spaced item at a time qualify.
    if (scrollView->FirstScroolSpeed >= kSlow || away >= ItemToMarkDis) return;
    scrollView->vertical = false;
    if (auto* toggle = object()->get<Toggle>()) toggle->setIsOn(true);
    // Starts the snap even if there is no toggle or it was on already.
    scrollView->MoveFirstPanel(FirstItmeId);
}
