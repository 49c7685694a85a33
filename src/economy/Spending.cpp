/*
 * Pays for purchases out of the player's balances and applies the VIP share to prices. balanceOf()
 * ties a currency to its present amount and to the function that changes it, and both the check
 * and the payment go through it. DoBuy() checks first, then rests the button, takes the price and
 * only then lets the caller hand over the goods.
 */
#include "economy/Spending.h"

#include <cmath>

#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "engine/Describe.h"
#include "engine/io/Settings.h"
#include "engine/ui/Events.h"

using PriceType = XGameConfigs::PriceType;

void Spending::VipSet::describe(Describe& d) {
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

namespace {

struct Balance {
    float value = -1; // below every price
    void (*change)(float, bool) = nullptr;
};
Balance balanceOf(PriceType currency) {
    switch (currency) {
    case PriceType::Gold:
        return {LocalDB::gold, &LocalDB::updateGold};
    case PriceType::Diamond:
        return {LocalDB::diamond, &LocalDB::updateDiamond};
    case PriceType::DKey:
        return {LocalDB::dKey, &LocalDB::updateDKey};
    case PriceType::CKey:
        return {LocalDB::cKey, &LocalDB::updateCKey};
    case PriceType::BKey:
        return {LocalDB::bKey, &LocalDB::updateBKey};
    case PriceType::AKey:
        return {LocalDB::aKey, &LocalDB::updateAKey};
    case PriceType::SKey:
        return {LocalDB::sKey, &LocalDB::updateSKey};
    default:
        // No amount and no function: canAfford() refuses such a currency even at price 0, so
        // DoBuy() never calls the null pointer.
        return {};
    }
}

} // namespace

bool Spending::canAfford(PriceType priceType, int price) {
    // A negative price is refused, since DoBuy() would add it to the balance.
    return price >= 0 && balanceOf(priceType).value >= static_cast<float>(price);
}

void Spending::restButton() { EventSystem::restClicked(0.5f); }

void Spending::DoBuy(PriceType priceType, int price, const Action& buySuccess, const Action& buyFailed) {
    if (!canAfford(priceType, price)) return callIfSet(buyFailed);
    restButton();
    // Lives until DoBuy() returns, so it spans both the payment and whatever buySuccess stores.
    const Settings::Group together;
    balanceOf(priceType).change(static_cast<float>(-price), false);
    MsgFacade::sendMsg(MsgType::UpdateNums);
    callIfSet(buySuccess);
}

bool Spending::canBuyThisCarByGoldOrDiamonds(const XGameConfigs::Car& car) {
    return car.unlockPrice.priceType == PriceType::Gold || car.unlockPrice.priceType == PriceType::Diamond;
}

float Spending::exactPriceForPlayer(float configured) {
    const int level = LocalDB::vipLv;
    // A level outside the table pays the full price.
    const bool vip = level >= 0 && level < static_cast<int>(vipSet.size());
    // carBuyOff is negative: with -0.1 a price of 1000 becomes 900.
    return configured * (vip ? 1 + vipSet[static_cast<std::size_t>(level)].carBuyOff : 1);
}
// In the default rounding mode a half goes to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
int Spending::priceForPlayer(float configured) { return static_cast<int>(std::nearbyint(exactPriceForPlayer(configured))); }
