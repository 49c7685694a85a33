#pragma once

#include "core/BattlePassPlace.h"
#include "core/Goods.h"
#include "ui/IntroPanel.h"

// Tells what a reward of the battle pass is; of a chest that was opened, what it held.
class GoodIntro : public IntroPanel {
public:
    static void describe(Describe& d);

    // Each with "ItemIcon", "Name", "Text"; that of a chest has its texts below "ItemIcon", and "BoxItem/BoxIcon".
    Ref<RectTransform> normalGoodIntroContent, chestIntroContent;

    // By the row that the reward stands in.
    void init(const BattlePassPlace& place, const Goods::NewGoodsData& good);
    void show() override; // not while the reward can be claimed: the press then claims it

private:
    BattlePassPlace place_;
    Goods::NewGoodsData _newGoods;
};
