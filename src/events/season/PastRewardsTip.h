#pragma once

#include <deque>

#include "core/Goods.h"
#include "ui/BaseUI.h"

class GridGroup;

// One list of all that the player got for a season and a ladder that are over: XGlobal::claimPastRewards, which is its data.
class PastRewardsTip : public BaseTip {
public:
    static void describe(Describe& d);
    Ref<RectTransform> panel; // as high as it is without parts
    Ref<SceneObject> prizes;  // holds a cell for money, keys and cars
    Ref<GridGroup> others;    // holds one for parts of cars and the like

    void created() override;
    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;

private:
    void fill(const std::deque<Goods::NewGoodsData>& goods);
    float height_ = 0;
};
