#pragma once
// How goods reach the player. Used as XGlobal::claimNewGoods and so on.

#include <deque>
#include <string>
#include <vector>

#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"

// Used as GetGoodTip::GetGoodTipDataPack.
struct GoodsPacks {
    struct GetGoodTipDataPack {
        Goods::GoodSource goodSource = Goods::GoodSource::Unkonw;
        std::vector<Goods::NewGoodsData> goods;
        MsgBody body; // BattlePassPlace for a reward of the battle pass
    };
};

struct Granting : GoodsPacks {
    // One good. A closed chest gives nothing: giveGoods opens it. Owned parts and cars are granted again, see
    // checkHasGoodAlready.
    static void claimNewGoods(const Goods::NewGoodsData& newGoods, Goods::GoodSource goodSource);
    static void claimGoodsReward(const std::vector<Goods::GoodsData>& goodsList, bool doubleReward);

    // The way for everything that is worth a look: grants all goods at once, chests opened, then shows them in the tip
    // "GetNewGoods" where there is one. An open tip shows them after its own. Whoever marks a claim does it in one
    // Settings::Group with this call.
    static void giveGoods(const GetGoodTipDataPack& pack);

    // Between giveGoods and the tip. The tip takes goods from the front; they are the player's already, so it may drop them.
    // A chest's content carries the chest's type. A tip that was opened with a pack as its data calls grantPack(pack) first.
    static inline std::deque<Goods::NewGoodsData> goodsToShow;
    static void grantPack(const GetGoodTipDataPack& pack, std::deque<Goods::NewGoodsData>& given = goodsToShow);

    static bool checkHasGoodAlready(const Goods::NewGoodsData& newGoods); // cars, parts, avatars, brands
    // `got` in place of a good that the player owns.
    static const Goods::NewGoodsData& goodOrSubstitute(const Goods::NewGoodsData& good, const Goods::NewGoodsData& got) {
        return checkHasGoodAlready(good) ? got : good;
    }
    static XGameConfigs::ModConfig* getModConfgByGood(Goods::NewGoodsType type, const std::string& good_Value_Str,
                                                      int good_Value_Int);          // null: no such part
    static void setGoodModConfig(const Goods::NewGoodsData& newGoods, int version); // binds it to a season

    // Goods from the server. Texts that are no numbers throw std::invalid_argument.
    static Goods::NewGoodsData ParseNewGoodsDataByPimBackstage(const std::string& goodType, const std::string& goodId,
                                                               const std::string& goodNum);
    static Goods::GoodsId getGoodsIdByName(const std::string& name);     // "1", "2"
    static Goods::GoodsType getGoodsTypeByName(const std::string& name); // "1", "2"
    static Goods::NewGoodsType GetGoodType(int input) { return static_cast<Goods::NewGoodsType>(input); }
    static XGameConfigs::ChestType GetChestType(int input) { return static_cast<XGameConfigs::ChestType>(input); }

    // Chests
    static const XGameConfigs::ChestConfig* getChestConfig(XGameConfigs::ChestType chestType); // null for none
    static Goods::NewGoodsData openChest(XGameConfigs::ChestType chestType);                   // draws, grants nothing
    static Goods::NewGoodsData getChestBaseGood(XGameConfigs::ChestType chestType);            // in place of an owned good

    // Spare: nothing in the game calls these.
    static Goods::NewGoodsData getBaseGood(const Goods::NewGoodsData& newGoods); // what a part is worth
    static Goods::NewGoodsData getGoodDataByModConfigInfo(StoreEnums::UpStateCar upState, int saveKey,
                                                          const std::string& carName); // None for paint
    static int getGiftIdxByCar(int carIdx);                                            // price band, 1 to 5
    static void getCDKeyReward(const std::string& /*key*/) {}
    static void cdKeyResult(int state); // a fixed gift for a code, unless the state is 0
};
