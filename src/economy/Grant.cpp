// How a good reaches the player.

#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/MissionTypes.h"
#include "core/MsgFacade.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/services/Analytics.h"
#include "economy/Granting.h"
#include "economy/QuietGrant.h"
#include "engine/Maths.h"
#include "engine/Task.h"
#include "ui/LanguageTerm.h"
#include "ui/NoticeManager.h"

using Good = Goods::NewGoodsType;
using UpStateCar = LocalDB::UpStateCar;

namespace {

void grantParts(const Goods::NewGoodsData& good, std::initializer_list<UpStateCar> kinds) {
    for (UpStateCar kind : kinds) LocalDB::updateCarStateUnlocked(good.goods_Value_Str, good.goods_Value_Int, true, kind, false);
}

void grantKeys(void (*update)(float, bool), XGameConfigs::CarRange range, int count) {
    update(static_cast<float>(count), false);
    MsgFacade::sendMsg(MsgType::SwitchGarageUIKeyState, range);
    MsgFacade::sendMsg(MsgType::UpdateNums);
}

} // namespace

void Granting::claimNewGoods(const Goods::NewGoodsData& good, Goods::GoodSource goodSource) {
    const std::string source(nameOf(goodSource));
    const int number = good.goods_Value_Int;
    if (!QuietGrant::isQuiet &&
        (good.newGoodsType == Good::Car || good.newGoodsType == Good::WholeMod || Goods::partKind(good.newGoodsType)))
        NoticeManager::SetNotice(UINoticeType::Normal, translate(LanguageTerm::Text_UnlockSuccess));
    switch (good.newGoodsType) {
    case Good::None:
        return; // also a closed chest
    case Good::Gold:
        LocalDB::updateGold(static_cast<float>(number), false);
        MsgFacade::sendMsg(MsgType::UpdateNums);
        return AnalyticsState::TrackEvent_Earn_Gold(source, number);
    case Good::Diamond:
        LocalDB::updateDiamond(static_cast<float>(number), false);
        MsgFacade::sendMsg(MsgType::UpdateNums);
        return AnalyticsState::TrackEvent_Earn_Diamonds(source, number);
    case Good::Car: {
        int car = CarCatalogue::getCarIdxByName(good.goods_Value_Str, 0);
        LocalDB::updateCarUnlocked(car, good.goods_Value_Str, true);
        return AnalyticsState::TrackEvent_Car(car, good.goods_Value_Str, "Unlock_" + source, 1);
    }
    case Good::Color:
        return grantParts(good, {UpStateCar::COLOR});
    case Good::Wheel:
        return grantParts(good, {UpStateCar::WHEEL});
    case Good::ModTail:
        return grantParts(good, {UpStateCar::TAIL});
    case Good::ModHood:
        return grantParts(good, {UpStateCar::Hood});
    case Good::ModBumpersF:
        return grantParts(good, {UpStateCar::BumpersF});
    case Good::ModBumpersR:
        return grantParts(good, {UpStateCar::BumpersR});
    case Good::ModExhaust:
        return grantParts(good, {UpStateCar::Exhaust});
    case Good::ModSideSkirts:
        return grantParts(good, {UpStateCar::SideSkirts});
    case Good::Decal:
        return grantParts(good, {UpStateCar::Decal});
    case Good::NitroFx:
        return grantParts(good, {UpStateCar::NitroFx});
    case Good::License:
        return grantParts(good, {UpStateCar::License});
    case Good::WholeMod:
        return grantParts(good, {UpStateCar::BumpersF, UpStateCar::BumpersR, UpStateCar::Exhaust, UpStateCar::Hood,
                                 UpStateCar::SideSkirts, UpStateCar::TAIL});
    case Good::Avatar:
        return LocalDB::updateAvatarUnlockedState(number, true);
    case Good::Brand:
        return LocalDB::updateBrandUnlockedState(number, true);
    case Good::DKey:
        return grantKeys(&LocalDB::updateDKey, XGameConfigs::CarRange::D, number);
    case Good::CKey:
        return grantKeys(&LocalDB::updateCKey, XGameConfigs::CarRange::C, number);
    case Good::BKey:
        return grantKeys(&LocalDB::updateBKey, XGameConfigs::CarRange::B, number);
    case Good::AKey:
        return grantKeys(&LocalDB::updateAKey, XGameConfigs::CarRange::A, number);
    case Good::SKey:
        return grantKeys(&LocalDB::updateSKey, XGameConfigs::CarRange::S, number);
    case Good::HotPoint:
        LocalDB::UpdateMissionHotPointScore(goodSource == Goods::GoodSource::DayTask ? MissionTypes::ContentType::Task
                                                                                     : MissionTypes::ContentType::WeekTask,
                                            number);
        MsgFacade::sendMsg(MsgType::OnHotPointValueChange);
    }
}

static void grantCar(int carIdx) {
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    if (!car) return;
    if (!LocalDB::isCarUnlocked(carIdx, car->name)) {
        LocalDB::updateCarUnlocked(carIdx, car->name, true);
        return AnalyticsState::TrackEvent_Car(carIdx, car->name, "Unlock_Buy", 1);
    }
    const auto& [currency, price] = car->unlockPrice;
    if (currency == XGameConfigs::PriceType::Diamond) LocalDB::updateDiamond(price);
    if (currency == XGameConfigs::PriceType::Gold) LocalDB::updateGold(price);
}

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
