/*
 * Hands out two gifts, each at most once: the mark of the gift is removed before anything is paid,
 * and the displayed numbers are told to refresh. Both claims answer false where there was no gift.
 */
#include "economy/Gifts.h"

#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/store/StoreKeys.h"
#include "economy/Granting.h"
#include "online/OnlineState.h"

bool VersionGift::claim() {
    if (!LocalDB::hasVersionGift) return false;
    const Settings::Group together;
    LocalDB::hasVersionGift = false;                          // also while the version cannot be read
    store::write(keys::giftVersion, LocalDB::nowVersionCode); // as it was when the gift was found
    LocalDB::updateDiamond(diamonds);
    LocalDB::updateGold(gold);
    MsgFacade::sendMsg(MsgType::UpdateNums);
    LocalDB::updateVersionCode(false);
    return true;
}

bool ReturningGift::claim() {
    const auto gift = OnlineState::returnGift;
    if (gift) {
        const Settings::Group together;
        std::vector<Goods::GoodsData> money;
        // Only money is passed on to the grant; goods of other types are left out.
        for (const Goods::GoodsData& good : gift->goods)
            if (good.goodsType == Goods::GoodsType::Money) money.push_back(good);
        // The money was copied above, so the grant does not need the stored gift any more.
        LocalDB::deleteReturnGift();
        Granting::claimGoodsReward(money, false);
    }
    // Sent even when there was no gift.
    MsgFacade::sendMsg(MsgType::UpdateNums);
    return gift != nullptr;
}
