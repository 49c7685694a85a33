#pragma once
// Content larger than its window: dragged, thrown, rolled by the wheel.

#include <optional>

#include "engine/ui/Controls.h"

class ScrollRect : public Component,
                   public InitializePotentialDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler {
public:
    static void describe(Describe& d);

    Ref<RectTransform> content;
    Ref<RectTransform> viewport; // left out: its own rectangle
    Ref<Slider> bar;             // shows and sets the position; optional
    bool horizontal = false, vertical = true;
    bool inertia = true;
    bool elastic = true;             // may be pulled beyond its ends, and glides back
    float decelerationRate = 0.135f; // share of the speed left after a second
    float scrollSensitivity = 60;    // units for one notch of the wheel
    UiEvent<Vec2> onValueChanged;    // with normalizedPosition()

    Vec2 velocity{0}; // of the content, units per second
    void StopMovement() { velocity = Vec2(0); }
    bool isDragging() const { return dragging_; }

    // 0 is left and bottom, 1 is right and top. Set: clamps to 0..1; lays out first, so new rows count.
    Vec2 normalizedPosition() const;
    void setNormalizedPosition(Vec2 position);
    float horizontalNormalizedPosition() const { return normalizedPosition().x; }
    float verticalNormalizedPosition() const { return normalizedPosition().y; }
    void setHorizontalNormalizedPosition(float x) { setNormalizedPosition({x, normalizedPosition().y}); }
    void setVerticalNormalizedPosition(float y) { setNormalizedPosition({normalizedPosition().x, y}); }
    void scrollTo(const RectTransform& item); // until it is wholly in view

    void OnInitializePotentialDrag(PointerData& data) override;
    void OnBeginDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;
    void OnScroll(PointerData& data) override;
    void lateFrame() override;

    Rect viewRect() const; // of the viewport, screen pixels
    void created() override;

protected:
    virtual Vec2 gap() const; // what the content must move by so that no gap shows at an end
    Vec2 viewSize() const;
    Rect contentBox() const; // in the viewport's frame
    RectTransform* view() const;
    virtual void moveContent(Vec2 by);

private:
    void onBar(float value);
    Vec2 grabbed_{0}, previous_{0}, told_{-1};
    bool dragging_ = false;
};

// A long list with few row objects. Rows come from `row` and go back when they leave the view. Each row's components hear
// "ScrollCellIndex" with their index when they show another entry, and "ScrollCellReturn" when they go back.
class RecyclingList : public ScrollRect {
public:
    static void describe(Describe& d);

    Ref<SceneObject> row; // a template, or an inactive object of the scene
    int totalCount = 0;   // entries; below 0: endless, indices go on in both directions
    float spacing = 0;
    std::function<void(SceneObject* row, int index)> fill; // optional, besides "ScrollCellIndex"

    void RefillCells(int first = 0);               // starts anew with entry `first` at the top (or left)
    void RefreshCells();                           // shows the entries in view again, after their data or totalCount changed
    void ScrollToCell(int index, float speed = 0); // units per second; 0: at once
    int firstIndex() const;                        // of the row at the top (or left)
    SceneObject* rowAt(int index) const;           // null when not in view
    void ClearCells();

    void lateFrame() override;

private:
    struct Row {
        int index;
        Ref<SceneObject> object;
    };
    int axis() const { return vertical ? 1 : 0; }
    float pitch() const; // from one row to the next
    int slots() const;   // rows that the content has room for
    int offset() const;  // index of the first slot
    void resize();
    float rolledIn() const; // how much of the content lies before the view
    void putAway(const Row& shown);
    void update(bool anew);
    std::vector<Row> rows_;
    std::vector<Ref<SceneObject>> spare_;
    int first_ = 0;
    std::optional<int> target_;
    float speed_ = 0;
};
