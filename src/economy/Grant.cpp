// How a good reaches the player.

#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "economy/Granting.h"
#include "economy/QuietGrant.h"
#include "engine/io/Settings.h"
#include "ui/GoodKind.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"

// The kind found for the good decides both steps: whether the unlock is announced and how the good
// is handed over.
void Granting::claimNewGoods(const Goods::NewGoodsData& good, Goods::GoodSource goodSource) {
    const GoodKind kind = GoodKind::of(good);
    // QuietGrant silences only the notice; the grant below runs either way.
    if (kind.announced && !QuietGrant::isQuiet)
        NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::Text_UnlockSuccess));
    kind.grant(good, goodSource);
}

// An index without a car gives nothing. A car that the player owns already pays its unlock price
// instead.
static void grantCar(int carIdx) {
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    if (!car) return;
    if (!LocalDB::isCarUnlocked(carIdx, car->name)) {
        LocalDB::updateCarUnlocked(carIdx, car->name, true);
        return AnalyticsState::TrackEvent_Car(carIdx, car->name, "Unlock_Buy", 1);
    }
    // The price goes to the balance of its own currency: an owned car priced at 5000 gold adds
    // 5000 gold. Other price types add nothing.
    const auto& [currency, price] = car->unlockPrice;
    if (currency == XGameConfigs::PriceType::Diamond) LocalDB::updateDiamond(price);
    if (currency == XGameConfigs::PriceType::Gold) LocalDB::updateGold(price);
}

// goodsNum is an amount for money but a car index for cars. So doubling touches money only, 50
// becoming 100, and car 0 cannot be given this way.
void Granting::claimGoodsReward(const std::vector<Goods::GoodsData>& goodsList, bool doubleReward) {
    for (const Goods::GoodsData& good : goodsList) {
        if (good.goodsType == Goods::GoodsType::Money) {
            float amount = static_cast<float>(good.goodsNum) * (doubleReward ? 2 : 1);
            if (good.goodsId == Goods::GoodsId::Diamond) LocalDB::updateDiamond(amount);
            if (good.goodsId == Goods::GoodsId::Gold) LocalDB::updateGold(amount);
            MsgFacade::sendMsg(MsgType::UpdateNums);
        } else if (good.goodsType == Goods::GoodsType::Car && good.goodsNum > 0)
            grantCar(good.goodsNum);
    }
}

// Spare: nothing in the game calls these.

void Granting::cdKeyResult(int state) {
    if (state == 0) return;
    const Settings::Group together;
    LocalDB::updateDiamond(20);
    LocalDB::updateGold(10000);
}
