#pragma once
// What can be given to the player. Used as XGlobal::NewGoodsData and so on.

#include <optional>
#include <string>

#include "core/Enums.h"

class Describe;

struct Goods {
    enum class NewGoodsType : int; // its members: core/GoodsTypes.h
    NESTED_ENUM(GoodSource, Unkonw, BattlePass, DailyReward, VideoMainChest, Easter, Activity, Mail, HotPoint, Achievement,
                DayTask, CDK, WeekTask)

    struct NewGoodsData {
        static void describe(Describe& d);
        NewGoodsType newGoodsType{};                                     // None
        ConfigEnums::ChestType chestType = ConfigEnums::ChestType::None; // set for a chest
        int goods_Value_Int = 0;          // amount, level, or the save key of the part, avatar or brand
        std::string goods_Value_Str = {}; // name of the car for cars and car parts, else an id
    };

    // The older model of a good: money or a car.
    NESTED_ENUM(GoodsType, None, Money, Car)
    NESTED_ENUM(GoodsId, None, Gold, Diamond)
    struct GoodsData {
        static void describe(Describe& d);
        GoodsType goodsType = GoodsType::Money;
        GoodsId goodsId = GoodsId::Gold;
        int goodsNum = -1; // amount, or the index of the car
    };
};
