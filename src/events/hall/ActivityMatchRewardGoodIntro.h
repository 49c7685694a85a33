#pragma once

#include "core/Goods.h"
#include "ui/IntroPanel.h"

// Tells what a level of the ladder pays, and how many wins it takes.
class ActivityMatchRewardGoodIntro : public IntroPanel {
public:
    static void describe(Describe& d);
    // With "ItemIcon", "Name" and "Text"; that of a chest with "BoxIcon"; both with "info/Win_num".
    Ref<RectTransform> normalGoodIntroContent, chestIntroContent;

    void init(const Goods::NewGoodsData& good, int idx);
    RectTransform* panel() const;
    void setEnable(bool state); // only what is still to be earned is told of
    void show() override;

private:
    Goods::NewGoodsData _newGoods;
    bool enable_ = false;
};
