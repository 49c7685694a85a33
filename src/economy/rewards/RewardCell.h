/*
 * Fills a cell with a good's picture and its amount or name, and sends icons flying from it to a
 * counter. Helpers for windows that show rewards; they keep no state, and without a cell they do
 * nothing.
 */
#pragma once

#include "core/GoodsTypes.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Amount.h"
#include "engine/ui/Graphics.h"
#include "ui/CoinsAnimation.h"
#include "ui/GoodKind.h"
#include "ui/Parts.h"
#include "ui/UiState.h"

// A good in a cell of data/Pieces/reward.xml: its picture, and its amount or name.
namespace rewardCell {

inline Goods::NewGoodsData newForm(const Goods::GoodsData& good) { // of money
    // An id other than Diamond becomes gold, so goods that aren't money have to be sorted out
    // before.
    const bool diamonds = good.goodsId == Goods::GoodsId::Diamond;
    return {.newGoodsType = diamonds ? Goods::NewGoodsType::Diamond : Goods::NewGoodsType::Gold,
            .goods_Value_Int = good.goodsNum};
}

inline void show(const SceneObject* cell, const Goods::NewGoodsData& good, std::string_view number = "Num") {
    if (!cell) return;
    if (auto* icon = cell->get<Image>("Icon")) {
        icon->sprite = UiState::getGoodSprite(good);
        // Without a sprite the image would be drawn as a plain rectangle.
        icon->object()->setActive(icon->sprite != nullptr);
    }
    parts::write(cell, number, GoodKind::of(good).counted ? UiState::getNewGoodsDescription(good) : UiState::getGoodTitle(good));
}

inline void fly(fly_type icons, const SceneObject* from) {
    if (from) MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{icons, from->position(), 10, {}});
}

} // namespace rewardCell
