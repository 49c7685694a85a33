/*
 * Draws what a chest contains. A weighted draw over the goods of the chest picks one; a good that
 * the player already owns is exchanged for gold or diamonds according to the kind of chest. An
 * unknown chest, or a draw that meets no good, gives 2000 gold.
 */
#include <algorithm>

#include "core/GoodsTypes.h"
#include "core/config/XGameConfigs.h"
#include "economy/Granting.h"
#include "engine/Maths.h"

using Good = Goods::NewGoodsType;
using Chest = XGameConfigs::ChestType;

const XGameConfigs::ChestConfig* Granting::getChestConfig(Chest chestType) {
    // Null means no configuration at all or no entry for this chest; openChest treats both alike.
    if (!XGameConfigs::instance) return nullptr;
    const auto& chests = XGameConfigs::instance->chestConfig;
    const auto found = std::ranges::find(chests, chestType, &XGameConfigs::ChestConfig::chestType);
    return found == chests.end() ? nullptr : &*found;
}

// Weights that leave a gap below the total leave a chance for the gold.
Goods::NewGoodsData Granting::openChest(Chest chestType) {
    if (const XGameConfigs::ChestConfig* chest = getChestConfig(chestType)) {
        const float drawn = rng::range(0.0f, chest->totalPercent);
        float sum = 0;
        for (const auto* goods : {&chest->chestGoods_Decal, &chest->chestGoods_License, &chest->chestGoods_Mod,
                                  &chest->chestGoods_NitroFx, &chest->chestGoods_Wheel})
            for (const auto& [weight, good] : *goods) {
                // Each good owns a half-open stretch as long as its weight. With weights 30 and 20
                // of a total of 100, a draw of 40 lies in 30 to 50 and takes the second, while 70
                // falls through to the gold.
                if (sum <= drawn && drawn < sum + weight) return checkHasGoodAlready(good) ? getChestBaseGood(chestType) : good;
                sum += weight;
            }
    }
    return {.newGoodsType = Good::Gold, .goods_Value_Int = 2000};
}

Goods::NewGoodsData Granting::getChestBaseGood(Chest chestType) {
    const int least = static_cast<int>(chestType); // D_Chest: 1 to 3, and so on
    const int amount = chestType >= Chest::D_Chest && chestType <= Chest::S_Chest ? rng::range(least, least + 3) : 2;
    // The same amount serves both currencies: a D chest gives 1 to 3 diamonds or 500 to 1500 gold.
    if (rng::range(0, 100) > 50) return {.newGoodsType = Good::Gold, .goods_Value_Int = amount * 500};
    return {.newGoodsType = Good::Diamond, .goods_Value_Int = amount};
}
