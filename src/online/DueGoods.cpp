/*
 * Keeps a ledger of promised goods as one JSON object in the store, from a key such as "code:ABC"
 * to a list of goods. Each function parses the whole ledger anew and writes it back whole, so
 * nothing is held in memory between calls. A caller promises first, then tells the server, and
 * then either pays or forgets. readGoods checks the server's lists as well as those written here,
 * so both must have the same three fields.
 */
#include "online/DueGoods.h"

#include <stdexcept>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/store/StoreKeys.h"
#include "engine/Log.h"
#include "engine/io/Json.h"
#include "ui/GoodKind.h"

namespace {

using Good = Goods::NewGoodsType;
constexpr int kFirstChest = 10000; // types from here on are chests

Json promises() {
    Json all = json::parse(store::read(keys::goodsDue));
    return all.is_object() ? all : Json::object();
}
void keep(const Json& all) {
    if (all.empty())
        Settings::deleteKey(keys::goodsDue.text);
    else
        store::write(keys::goodsDue, json::write(all));
}

// An unknown car would become the first one; other texts end in a key of the store.
bool exists(const Goods::NewGoodsData& good) {
    using Chest = XGameConfigs::ChestType;
    if (good.chestType != Chest::None) return XGlobal::getChestConfig(good.chestType);
    const Good type = good.newGoodsType;
    if (type == Good::None || nameOf(type).empty() || good.goods_Value_Int < 0) return false;
    const GoodKind kind = GoodKind::of(type);
    // A part may come without a car's name and then passes; a kind that belongs to one car must
    // name a known one.
    const bool namesCar = kind.ofOneCar || (kind.part && !good.goods_Value_Str.empty());
    return !namesCar || XGlobal::getCarIdxByName(good.goods_Value_Str, -1) >= 0;
}

Json writeGoods(const std::vector<Goods::NewGoodsData>& goods) {
    Json list = Json::array();
    for (const Goods::NewGoodsData& good : goods) {
        const int chest = static_cast<int>(good.chestType);
        // Chest and plain type share one number: chest type 3 is written as 10003, a plain type as
        // itself. readGoods has to get the same good back from it.
        list.push_back({{"goods_type", chest > 0 ? kFirstChest + chest : static_cast<int>(good.newGoodsType)},
                        {"goods_id", good.goods_Value_Str},
                        {"goods_num", good.goods_Value_Int}});
    }
    return list;
}

} // namespace

// One unknown good rejects the whole list, so a caller never gets part of it. Entries that are no
// objects are skipped, and an empty list comes back empty without an exception.
std::vector<Goods::NewGoodsData> due::readGoods(const Json& list) {
    std::vector<Goods::NewGoodsData> goods;
    if (!list.is_array()) throw std::invalid_argument("no list of goods");
    for (const Json& entry : list) {
        if (!entry.is_object()) continue;
        auto text = [&](const char* name) { return json::textOf(json::member(entry, name)); };
        goods.push_back(XGlobal::ParseNewGoodsDataByPimBackstage(text("goods_type"), text("goods_id"), text("goods_num")));
        if (!exists(goods.back())) throw std::invalid_argument("an unknown good: " + json::write(entry));
    }
    return goods;
}

bool due::promise(const std::string& key, const std::vector<Goods::NewGoodsData>& goods) {
    const Json before = promises();
    Json all = before;
    all[key] = writeGoods(goods);
    keep(all);
    if (Settings::save()) return true;
    // The store already has the new promise when saving fails; writing the former state back keeps
    // a later save from bringing it to the disk after all.
    keep(before);
    return false;
}

bool due::isPromised(const std::string& key) { return promises().contains(key); }

void due::forget(const std::string& key) {
    Json all = promises();
    if (all.erase(key) > 0) keep(all);
}

std::vector<std::string> due::idsOf(std::string_view kind) {
    std::vector<std::string> ids;
    const Json all = promises();
    for (const auto& [key, goods] : all.items())
        if (key.starts_with(kind)) ids.push_back(key.substr(kind.size()));
    return ids;
}

bool due::pay(const std::string& key, Goods::GoodSource source) {
    const Json all = promises();
    // This refers into the local copy "all". forget() edits a copy of its own, so the list stays
    // readable after the promise has left the store.
    const Json& promised = json::member(all, key);
    if (promised.is_null()) return false;
    const Settings::Group together;
    forget(key);
    try {
        XGlobal::giveGoods({.goodSource = source, .goods = readGoods(promised), .body = {}});
        return true;
    } catch (const std::invalid_argument& failure) { // a newer or older game promised them
        Log::error("goods that are due: " + std::string(failure.what()));
        return false;
    }
}
