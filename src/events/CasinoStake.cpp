/*
 * Moves gold between the purse and one stored stake, which place fills and settle clears.
 */
#include "events/CasinoStake.h"

#include "core/LocalDB.h"
#include "core/store/StoreKeys.h"
#include "economy/Spending.h"

using namespace store;

int CasinoStake::placed() { return read(keys::casinoStake); }

bool CasinoStake::place(int gold) {
    if (gold < 0 || LocalDB::gold < static_cast<float>(gold)) return false;
    Spending::restButton();
    const Settings::Group together;
    LocalDB::updateGold(static_cast<float>(-gold));
    // Stakes add up: 100 followed by a raise of 200 is stored as 300, which giveBack then returns
    // whole.
    write(keys::casinoStake, plus(placed(), gold));
    return true;
}

void CasinoStake::giveBack() { settle(placed()); }

void CasinoStake::settle(int won) {
    const Settings::Group together;
    if (won > 0) LocalDB::updateGold(static_cast<float>(won), false);
    if (placed() != 0) write(keys::casinoStake, 0);
}
