#pragma once

#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "engine/ui/Graphics.h"
#include "ui/CoinsAnimation.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

// A good in a cell of data/Pieces/reward.xml: its picture, and its amount or name.
namespace rewardCell {

inline Goods::NewGoodsData newForm(const Goods::GoodsData& good) { // of money
    const bool diamonds = good.goodsId == Goods::GoodsId::Diamond;
    return {.newGoodsType = diamonds ? Goods::NewGoodsType::Diamond : Goods::NewGoodsType::Gold,
            .goods_Value_Int = good.goodsNum};
}

inline void show(const SceneObject* cell, const Goods::NewGoodsData& good, std::string_view number = "Num") {
    if (!cell) return;
    if (auto* icon = cell->get<Image>("Icon")) {
        icon->sprite = UiState::getGoodSprite(good);
        icon->object()->setActive(icon->sprite != nullptr);
    }
    std::string text = Goods::isCounted(good.newGoodsType) ? UiState::getNewGoodsDescription(good) : UiState::getGoodTitle(good);
    if (good.newGoodsType == Goods::NewGoodsType::Car) text = XGameConfigs::carShowName(good.goods_Value_Str);
    parts::write(cell, number, text);
}

inline void fly(fly_type icons, const SceneObject* from) {
    if (from) MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{icons, from->position(), 10, {}});
}

} // namespace rewardCell
