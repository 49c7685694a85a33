#pragma once

#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "engine/SceneObject.h"
#include "ui/CoinsAnimation.h"

// Icons of gold, diamonds or keys fly from the control that shows them into their counter. Other goods stay where they are.
inline void flyToCounter(const Goods::NewGoodsData& good, const SceneObject* from) {
    using enum Goods::NewGoodsType;
    const int key = static_cast<int>(good.newGoodsType) - static_cast<int>(DKey);
    const bool money = good.newGoodsType == Gold || good.newGoodsType == Diamond;
    if (!from || (!money && (key < 0 || good.newGoodsType > SKey))) return;
    const fly_type icons = good.newGoodsType == Gold      ? fly_type::Coin
                           : good.newGoodsType == Diamond ? fly_type::Gem
                                                          : static_cast<fly_type>(static_cast<int>(fly_type::dKey) + key);
    MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{icons, from->position(), 10, {}});
}
