#pragma once

#include "engine/ui/ScrollView.h"

// A list whose chosen item comes to rest on a mark, its child "Checkmark". Its first item cannot go below the mark and its last
// one not above. The items are the children of its content, which a GridGroup lays out.
class SnapScrollView : public ScrollRect {
public:
    static void describe(Describe& d) { ScrollRect::describe(d); }

    Ref<SceneObject> FirstMark;
    bool FreshItemFlag = false; // a snap was asked for
    float FirstScroolSpeed = 0; // of the content, units per second
    int CurFirstId = 0;         // item that was snapped to last
    float FirstTargetPos = 0;   // height of the content that puts it on the mark
    bool firstMove = false;     // a snap goes on
    float ItemToItem_Dis = 0;   // half the way from item to item
    bool IsOnDragEndNow = true; // no drag goes on
    bool canMoveFirst = true;   // these two are the owner's
    int CurMaxCount = 1;

    void MoveFirstPanel(int curIdx);
    float GetFirstSpeed();
    void ResticteScroll(SceneObject* panel);
    void InitSrollView(int) {}
    float heightOf(const SceneObject* item) const; // interface units

    void created() override;
    void started() override;
    void lateFrame() override;
    void OnBeginDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;

protected:
    Vec2 gap() const override { return Vec2(0); } // the mark holds it, not the view's edges

private:
    float heightWith(int item) const; // of the content, with that item on the mark
    void pullTo(float height, float share);
    float FirstPreY = 10000; // height of the content a frame ago; 10000: not known yet
};

// An item of such a list, on a toggle. Pressed, or near the mark when the list slows down, it goes to the mark.
class FirstItem : public Component {
public:
    static void describe(Describe& d);
    int FirstItmeId = 0;
    float ItemToMarkDis = 0; // units
    Ref<SnapScrollView> scrollView;

    void OnClick();
    void created() override;
    void started() override;
    void frame() override;
};
