#pragma once

#include "core/BattlePassPlace.h"
#include "core/GoodsTypes.h"
#include "core/config/XGameConfigs.h"
#include "economy/Granting.h"

// The good that a step of a season has on one of its two tracks.
namespace seasonRewards {

inline const Goods::NewGoodsData& of(const XGameConfigs::EventLowLevel& step, bool isVip) {
    return isVip ? step.advancedReward : step.baseReward;
}
inline bool exists(const XGameConfigs::EventLowLevel& step, bool isVip) {
    const Goods::NewGoodsData& good = of(step, isVip);
    return good.newGoodsType != Goods::NewGoodsType::None || good.chestType != XGameConfigs::ChestType::None;
}
// Marks it as claimed; what comes back is to be given in the same Settings::Group.
Granting::GetGoodTipDataPack take(const XGameConfigs::EventLowLevel& step, const BattlePassPlace& place);

} // namespace seasonRewards
