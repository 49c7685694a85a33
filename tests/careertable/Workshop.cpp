/*
 * Spends the player's money as he would, by way of Menus. The static methods judge from the game's
 * own data what he owns and can pay, and buy() and upgrade() act on that. Diamonds count as gold
 * not yet changed: withinReach() tells whether they suffice, and haveGold() does the changing only
 * when a purchase is due. Whether a purchase worked is read from the data afterwards, not from the
 * success of a click.
 */
#include "careertable/Workshop.h"

#include <algorithm>
#include <cmath>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "economy/ShopOffers.h"
#include "garage/CarPurchase.h"
#include "garage/Upgrades.h"

namespace {

using PriceType = XGameConfigs::PriceType;

struct NextLevel {
    upgrades::Stat stat{};
    int level = 0;
    float price = INFINITY; // the car is fully upgraded
};

// The infinite price stays when no level is left. withinReach() is then false, which ends
// upgrade() without a special case. On equal prices the earlier figure in kStats wins.
NextLevel cheapestLevel(const XGameConfigs::Car& car) {
    NextLevel cheapest;
    for (const auto stat : upgrades::kStats) {
        const int level = upgrades::level(car, stat);
        if (level < upgrades::most(car) && upgrades::price(car, stat, level) < cheapest.price)
            cheapest = {stat, level, upgrades::price(car, stat, level)};
    }
    return cheapest;
}

// Rounded up, as boxes are sold whole: with 1000 gold in a box, 2500 missing gold takes 3 boxes.
// With enough gold it is 0 boxes.
float boxesFor(float price) {
    const auto& [diamonds, gold, item] = ShopOffers::boxes[0];
    return std::ceil(std::max(0.0f, price - LocalDB::gold) / static_cast<float>(gold));
}

bool withinReach(float price) {
    const auto& [diamonds, gold, item] = ShopOffers::boxes[0];
    return boxesFor(price) * static_cast<float>(diamonds) <= LocalDB::diamond;
}

} // namespace

int Workshop::cars() { return static_cast<int>(XGameConfigs::instance->cars.size()); }
const XGameConfigs::Car& Workshop::car(int index) { return XGameConfigs::instance->cars.at(static_cast<std::size_t>(index)); }
bool Workshop::owns(int index) { return LocalDB::isCarUnlocked(index, car(index).name); }
bool Workshop::licensed(int index) {
    return static_cast<int>(car(index).carRangeId) <= static_cast<int>(XGlobal::curDrivingLicense);
}

bool Workshop::affords(int index) {
    const auto& [money, price] = car(index).unlockPrice;
    if (isKey(money)) return Spending::canAfford(money, Spending::priceForPlayer(price)); // keys ask for no licence
    if (money == PriceType::Gold) return licensed(index) && withinReach(price);
    return money == PriceType::Diamond && canBuyCar(car(index));
}

// The properties are refreshed first, because upgrade() compares this figure again after each
// level bought.
float Workshop::strength(int index) {
    auto& data = XUser::instance->GetCarData(index);
    data.updateCarProperty();
    return data.Performance();
}

// Buys one box at a time and reads the gold after each, then goes back to the window it came from.
bool Workshop::haveGold(float price) {
    if (LocalDB::gold >= price) return true;
    const std::string from = Menus::top();
    if (!withinReach(price) || !menus.click("TopBar/Bar/Right/BG-Money")) return false;
    for (int tries = 0; tries < 100 && LocalDB::gold < price; ++tries) {
        menus.settle("Shop");
        if (!menus.click("Shop/Frame/Body/Offers/Boxes/Box 1/BuyBtn")) break;
    }
    menus.settle(from);
    return LocalDB::gold >= price;
}

bool Workshop::buy(int index) {
    if (owns(index) || !affords(index)) return false;
    // Kept before browsing, so that a failed purchase leads back to the car he had.
    const int before = LocalDB::curCarIdx;
    const auto& [money, price] = car(index).unlockPrice;
    menus.settle();
    // Changed before the car is shown, since the shop would cover the garage.
    if (money == PriceType::Gold) haveGold(price);
    const std::string button = isKey(money) ? "Key" : money == PriceType::Gold ? "Gold" : "Diamond";
    if (menus.showCar(index)) menus.click("Garage/Car/Locked/Btn-Buy" + button, 1.5f);
    menus.showCar(owns(index) ? index : before);
    return owns(index);
}

void Workshop::upgrade(int index, float strengthWanted) {
    // Indexed by the number of the Stat, so the names must stay in that enum's order.
    constexpr const char* rows[] = {"TopSpeed", "ACC", "NosSpeed", "Handle"};
    for (int tries = 0; tries < 60 && strength(index) < strengthWanted; ++tries) {
        const NextLevel next = cheapestLevel(car(index));
        if (!withinReach(next.price)) break;
        if (LocalDB::gold < next.price) {
            menus.settle();
            if (!haveGold(next.price)) break;
        }
        if (Menus::top() != "Upgrade") {
            // If Upgrade only lay beneath something, this brings it back. Otherwise it ends in the
            // garage, from where the page is opened for this car.
            menus.settle("Upgrade");
            if (Menus::top() != "Upgrade" && !(menus.showCar(index) && menus.click("Garage/Car/Tools/Upgrade/Btn-Upgrade")))
                break;
            menus.followTour();
        }
        menus.click(std::string("PopupCanvas/Upgrade/ValueBg/ValueDetail/") + rows[static_cast<int>(next.stat)], 0.1f);
        if (!menus.click("PopupCanvas/Upgrade/Upgrade/BottomBg/UpgradeBtn", 1.4f)) game.run(1);
    }
    // The page must not stay open: the next call would take it for its own car's and upgrade the
    // wrong one.
    menus.settle();
}

void Workshop::upgradeForLicence() {
    int best = -1;
    float lowest = INFINITY; // gold for a point of experience
    for (int index = 0; index < cars(); ++index) {
        if (!owns(index)) continue;
        const NextLevel next = cheapestLevel(car(index));
        // 600 gold for 30 points (20 each) beats 500 gold for 20 points (25 each). A fully
        // upgraded car comes out infinite and is never below lowest, so with nothing left to
        // upgrade best stays -1.
        const float price = next.price / static_cast<float>(XGlobal::getCarNextUpgradeLevelExp(index, next.level));
        if (price < lowest) lowest = price, best = index;
    }
    if (best >= 0) upgrade(best, strength(best) + 25);
}
