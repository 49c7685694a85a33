/*
 * Pairs the field names of two plain records with their members, so that Describe can handle them
 * by name.
 */
#include "economy/Goods.h"

#include "economy/EconomyState.h"
#include "engine/Describe.h"

// Name and member are tied only by this list: renaming a member leaves the quoted name as it was.
void Goods::NewGoodsData::describe(Describe& d) {
    d.field("newGoodsType", &NewGoodsData::newGoodsType)
        .field("chestType", &NewGoodsData::chestType)
        .field("goods_Value_Int", &NewGoodsData::goods_Value_Int)
        .field("goods_Value_Str", &NewGoodsData::goods_Value_Str);
}

// A member added to VipSet stays unknown to Describe until it has its own entry here.
void VipTypes::VipSet::describe(Describe& d) {
    d.field("levelReward", &VipSet::levelReward)
        .field("upgradeFeeOff", &VipSet::upgradeFeeOff)
        .field("carBuyOff", &VipSet::carBuyOff)
        .field("carDamageOff", &VipSet::carDamageOff)
        .field("taskReward", &VipSet::taskReward)
        .field("paintForFree", &VipSet::paintForFree)
        .field("achievementReward", &VipSet::achievementReward)
        .field("price", &VipSet::price)
        .field("extraGetDiamond", &VipSet::extraGetDiamond);
}
