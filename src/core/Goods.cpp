#include "core/Goods.h"

#include "engine/Describe.h"

std::optional<StoreEnums::UpStateCar> Goods::partKind(NewGoodsType type) {
    using Kind = StoreEnums::UpStateCar;
    switch (type) {
    case NewGoodsType::Color:
        return Kind::COLOR;
    case NewGoodsType::Wheel:
        return Kind::WHEEL;
    case NewGoodsType::ModTail:
        return Kind::TAIL;
    case NewGoodsType::ModHood:
        return Kind::Hood;
    case NewGoodsType::ModBumpersF:
        return Kind::BumpersF;
    case NewGoodsType::ModBumpersR:
        return Kind::BumpersR;
    case NewGoodsType::ModExhaust:
        return Kind::Exhaust;
    case NewGoodsType::ModSideSkirts:
        return Kind::SideSkirts;
    case NewGoodsType::Decal:
        return Kind::Decal;
    case NewGoodsType::NitroFx:
        return Kind::NitroFx;
    case NewGoodsType::License:
        return Kind::License;
    default:
        return {};
    }
}

void Goods::NewGoodsData::describe(Describe& d) {
    d.field("newGoodsType", &NewGoodsData::newGoodsType)
        .field("chestType", &NewGoodsData::chestType)
        .field("goods_Value_Int", &NewGoodsData::goods_Value_Int)
        .field("goods_Value_Str", &NewGoodsData::goods_Value_Str);
}

void Goods::GoodsData::describe(Describe& d) {
    d.field("goodsType", &GoodsData::goodsType).field("goodsId", &GoodsData::goodsId).field("goodsNum", &GoodsData::goodsNum);
}

bool Goods::isCounted(NewGoodsType type) {
    return type == NewGoodsType::Gold || type == NewGoodsType::Diamond ||
           (type >= NewGoodsType::DKey && type <= NewGoodsType::HotPoint);
}
