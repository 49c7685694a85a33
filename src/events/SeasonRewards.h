#pragma once

#include "core/GoodsTypes.h"
#include "core/config/XGameConfigs.h"

// The good that a step of the season has on one of its two tracks.
namespace seasonRewards {

inline const Goods::NewGoodsData& of(const XGameConfigs::EventLowLevel& step, bool isVip) {
    return isVip ? step.advancedReward : step.baseReward;
}
inline bool exists(const XGameConfigs::EventLowLevel& step, bool isVip) {
    const Goods::NewGoodsData& good = of(step, isVip);
    return good.newGoodsType != Goods::NewGoodsType::None || good.chestType != XGameConfigs::ChestType::None;
}

} // namespace seasonRewards
