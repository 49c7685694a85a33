/*
 * Ties the fields of both models of a good to their data keys.
 */
#include "core/Goods.h"

#include "core/GoodsTypes.h"
#include "engine/Describe.h"

void Goods::NewGoodsData::describe(Describe& d) {
    // Each key is a string of its own, so renaming a member does not change the data.
    d.field("newGoodsType", &NewGoodsData::newGoodsType)
        .field("chestType", &NewGoodsData::chestType)
        .field("goods_Value_Int", &NewGoodsData::goods_Value_Int)
        .field("goods_Value_Str", &NewGoodsData::goods_Value_Str);
}

void Goods::GoodsData::describe(Describe& d) {
    d.field("goodsType", &GoodsData::goodsType).field("goodsId", &GoodsData::goodsId).field("goodsNum", &GoodsData::goodsNum);
}
