// Packs of goods, and what the player owns of them.

#include <algorithm>
#include <stdexcept>

#include "core/BattlePassPlace.h"
#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "economy/QuietGrant.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Settings.h"
#include "ui/GoodKind.h"
#include "ui/UIManager.h"

using Good = Goods::NewGoodsType;
using Chest = XGameConfigs::ChestType;
using PriceType = XGameConfigs::PriceType;
using UpStateCar = StoreEnums::UpStateCar;

namespace {

// The parts that a WholeMod good stands for; setGoodModConfig binds each of them with the same car
// name and key.
constexpr Good wholeKit[] = {Good::ModBumpersF, Good::ModBumpersR,   Good::ModExhaust,
                             Good::ModHood,     Good::ModSideSkirts, Good::ModTail};

Goods::NewGoodsData money(Good kind, int amount) { return {.newGoodsType = kind, .goods_Value_Int = amount}; }

} // namespace

void Granting::grantPack(const GetGoodTipDataPack& pack, std::deque<Goods::NewGoodsData>& given) {
    const Settings::Group together;
    const auto* row = pack.body.as<BattlePassPlace>();
    // Taken by value, because opening a chest replaces the good while the pack stays as it is.
    for (Goods::NewGoodsData good : pack.goods) {
        const Chest chest = good.chestType;
        // From here on good is the content of the chest, and that is what gets claimed.
        if (chest != Chest::None) good = openChest(chest);
        claimNewGoods(good, pack.goodSource);
        // The drawn good does not have to carry the chest it came from, so the kind is put back
        // for the record and for those who read given. This comes after the claim, which sees the
        // good as it was drawn.
        good.chestType = chest;
        // Within a battle pass row only the content of chests is recorded: it was drawn, and could
        // not be told from the row afterwards.
        if (row && chest != Chest::None)
            XGlobal::saveBattlePassRewardAchieve(row->level, row->score, row->isVip, &good, row->season);
        // Moved last, since the record above still reads the good.
        given.push_back(std::move(good));
    }
}

void Granting::giveGoods(const GetGoodTipDataPack& pack) {
    UIManager* windows = UIManager::Instance();
    // Both the manager and this window must exist; otherwise the goods are granted without being
    // shown.
    const bool canShow = windows && windows->GetUI(std::string(nameOf(UITip::GetNewGoods)));
    {
        // The block ends the quiet grant before the window is shown.
        const QuietGrant quiet(canShow);
        grantPack(pack);
    }
    if (canShow)
        windows->ShowUI(UITip::GetNewGoods);
    else
        goodsToShow.clear(); // as in a race
}

bool Granting::checkHasGoodAlready(const Goods::NewGoodsData& good) {
    const GoodKind kind = GoodKind::of(good);
    // A kind without an ownership test counts as not owned, so openChest can hand out such a good
    // any number of times.
    return kind.owned && kind.owned(good);
}

XGameConfigs::ModConfig* Granting::getModConfgByGood(Good type, const std::string& good_Value_Str, int good_Value_Int) {
    const auto kind = GoodKind::of(type).part;
    // Both goods that are no part and Color end here with null.
    if (!kind || type == Good::Color) {
        Log::error("getModConfgByGood Error:0type:" + nameOrNumber(type));
        return nullptr;
    }
    const XGameConfigs::Car* car = catalogue::carAt(XGlobal::getCarIdxByName(good_Value_Str, 0));
    // An unknown car gives an empty list, which the check below handles like a car without parts.
    const auto parts = car ? catalogue::partsOf(*kind, *car) : std::vector<const XGameConfigs::ModConfig*>();
    if (parts.empty()) {
        Log::error("modConfigs count is 00000000000000000000");
        return nullptr;
    }
    const int position = XGlobal::getModIdxBySaveKey(*kind, good_Value_Str, good_Value_Int);
    // Gives write access to the shared configuration: bindPart changes the entry itself, so
    // everyone who reads it sees the new price and display state.
    return const_cast<XGameConfigs::ModConfig*>(parts[static_cast<std::size_t>(position)]); // seasons change it
}

// --- seasons

static void bindPart(Good type, const Goods::NewGoodsData& good, int version, int season) {
    auto* part = Granting::getModConfgByGood(type, good.goods_Value_Str, good.goods_Value_Int);
    // Parts that are not unlocked by the battle pass keep all their values, including the version.
    if (!part || part->unlockType != XGameConfigs::UnlockType::BattlePass) return;
    part->battlePassVersion = version;
    // A part of a past season only has its version noted; its price type and display state stay as
    // they are.
    if (version < season) return;
    part->priceType = PriceType::BattlePassLimit;
    // In season 5, a part of version 5 is shown and one of version 6 stays hidden until its
    // season.
    part->displayState = version == season ? XGameConfigs::DisplayState::Normal : XGameConfigs::DisplayState::Hide;
}

static void bindCar(const Goods::NewGoodsData& good, int version, int season) {
    using Range = XGameConfigs::CarRange;
    XGameConfigs::Car* car = XGameConfigs::carAt(XGlobal::getCarIdxByName(good.goods_Value_Str, 0));
    if (!car) return;
    // Noted for every car that is found, even one that the battle pass does not unlock.
    car->season = version;
    if (car->unlockType != XGameConfigs::UnlockType::BattlePass) return;
    if (version < season) { // now to be had for keys
        const int range = car->carRangeId == Range::None ? 0 : static_cast<int>(car->carRangeId);
        // From now on the car no longer counts as a battle pass car, so another call for it stops
        // at the check above and changes only its season.
        car->unlockType = XGameConfigs::UnlockType::None;
        // The key is found by counting on from DKey, so the key price types must follow one
        // another in the order of the car ranges. A car without a range takes DKey itself.
        car->unlockPrice.priceType = static_cast<PriceType>(static_cast<int>(PriceType::DKey) + range);
        return;
    }
    car->unlockPrice.priceType = PriceType::BattlePassLimit;
    car->displayState = version == season ? XGameConfigs::DisplayState::Normal : XGameConfigs::DisplayState::Hide;
}

void Granting::setGoodModConfig(const Goods::NewGoodsData& good, int version) {
    // Without a season there is no version to compare with, and the configuration stays untouched.
    if (!XGameConfigs::season()) return;
    const int season = XGameConfigs::season()->eventInfo.version;
    if (good.newGoodsType == Good::Car) return bindCar(good, version, season);
    if (good.newGoodsType == Good::WholeMod)
        for (Good part : wholeKit) bindPart(part, good, version, season);
    else if (good.newGoodsType != Good::Color && GoodKind::of(good).part)
        bindPart(good.newGoodsType, good, version, season);
}

// --- goods from the server

Goods::NewGoodsData Granting::ParseNewGoodsDataByPimBackstage(const std::string& goodType, const std::string& goodId,
                                                              const std::string& goodNum) {
    const std::optional<int> type = text::parseInt(goodType), number = text::parseInt(goodNum);
    // Both numbers must parse before a good is built, so a bad entry throws instead of yielding a
    // good with a made-up amount. The id is kept as text and not checked.
    if (!type || !number) throw std::invalid_argument("no number in a good: " + goodType + ", " + goodNum);
    constexpr int firstChest = 10000;
    Goods::NewGoodsData good{.goods_Value_Int = *number, .goods_Value_Str = goodId};
    // Types from 10000 on are chests: 10002 becomes chest number 2, while 7 is looked up as a
    // plain good. A chest leaves newGoodsType at its default, and grantPack opens it because
    // chestType is set.
    if (*type < firstChest)
        good.newGoodsType = GetGoodType(*type);
    else
        good.chestType = GetChestType(*type - firstChest);
    return good;
}

Goods::GoodsId Granting::getGoodsIdByName(const std::string& name) {
    // Text other than "1" and "2" gives None, here and in getGoodsTypeByName.
    return name == "1" ? Goods::GoodsId::Gold : name == "2" ? Goods::GoodsId::Diamond : Goods::GoodsId::None;
}
Goods::GoodsType Granting::getGoodsTypeByName(const std::string& name) {
    return name == "1" ? Goods::GoodsType::Money : name == "2" ? Goods::GoodsType::Car : Goods::GoodsType::None;
}

// Spare: nothing in the game calls these.

Goods::NewGoodsData Granting::getBaseGood(const Goods::NewGoodsData& good) {
    const auto* part = getModConfgByGood(good.newGoodsType, good.goods_Value_Str, good.goods_Value_Int);
    // A good that leads to no part is worth a fixed 66 gold.
    if (!part) return money(Good::Gold, 66);
    if (part->priceType == PriceType::Diamond) return money(Good::Diamond, part->price);
    // A price in a currency other than diamonds is paid as the same number of gold; a part without
    // a price gives 666.
    return money(Good::Gold, part->price > 0 ? part->price : 666);
}

Goods::NewGoodsData Granting::getGoodDataByModConfigInfo(UpStateCar upState, int saveKey, const std::string& carName) {
    // Goes from the kind of part back to the type of good and takes the first that matches. Color
    // is passed over, as getModConfgByGood would refuse it. Without a match the result is an empty
    // good.
    for (Good type : allValues<Good>())
        if (type != Good::Color && GoodKind::of(type).part == upState)
            return {.newGoodsType = type, .goods_Value_Int = saveKey, .goods_Value_Str = carName};
    return {};
}

int Granting::getGiftIdxByCar(int carIdx) {
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    if (!car) return 1;
    const auto& [currency, price] = car->unlockPrice;
    // Gold gives 3 at any price; other currencies apart from diamonds give 1, like an unknown car.
    if (currency == PriceType::Gold) return 3;
    if (currency != PriceType::Diamond || price < 40) return 1;
    // For diamonds the price decides: below 40 gives 1, 40 to 139 gives 2, 140 to 799 gives 4, and
    // 800 or more gives 5.
    return price < 140 ? 2 : price < 800 ? 4 : 5;
}
