// The player's car for the duel: choosing, buying, and the start.

#include <algorithm>
#include <array>

#include <fmt/format.h>

#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "core/helpers/Amount.h"
#include "core/services/Analytics.h"
#include "core/services/VornSdk.h"
#include "economy/EconomyState.h"
#include "engine/Text.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "events/EventState.h"
#include "events/Opponents.h"
#include "events/duels/UIEventBattle.h"
#include "events/duels/UIEventPlayerInfo.h"
#include "garage/CarPurchase.h"
#include "garage/GarageState.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/showroom/CarView.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "race/RaceState.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

using Car = XGameConfigs::Car;
using CarRange = XGameConfigs::CarRange;
using Price = XGameConfigs::PriceType;

namespace {

// Both enums are compared by number, so license and class must stay numbered in step: a license
// numbered 2 covers classes numbered up to 2.
bool licensed(CarRange range) { return static_cast<int>(RaceState::curDrivingLicense) >= static_cast<int>(range); }
// Both model names have to be filled in. A car that lacks either counts as missing in
// updateMyCarState, which then offers the download instead of the lock panel.
bool hasModels(const Car& car) { return !car.standard.empty() && !car.lowpoly.empty(); }

// Higher leagues admit stronger classes.
CarRange strongestClass() {
    // Worked out from the season's score at each call, so the limit follows the score without
    // anything to refresh.
    return EventState::getEventCanUseMaxLevelCarRange(EventState::getEventLevelType(EventState::seasonScore()));
}

} // namespace

// --- choosing

void UIEventBattle::initMyCarList() {
    // Without a season the earlier list stays as it was.
    if (!XGameConfigs::season()) return;
    curSelectCarList.clear();
    // The classes are appended from weakest to strongest. The arrows walk in this order, and the
    // fallback below relies on it.
    for (CarRange range : {CarRange::D, CarRange::C, CarRange::B, CarRange::A, CarRange::S})
        std::ranges::copy(GarageState::getCarListByCarRange(range, false, true), std::back_inserter(curSelectCarList));
    if (curSelectCarList.empty()) return;

    const CarRange strongest = strongestClass();
    // Null is refused here too, so a failed lookup simply leads on to the next candidate.
    auto admitted = [&](const Car* car) { return car && car->carRangeId <= strongest; };
    const CarView* garage = CarView::Instance();
    // The car standing in the garage has first claim, then the saved one. Both are dropped if
    // their class is above what the league admits.
    const Car* first = garage ? catalogue::carAt(garage->curCarIdx) : nullptr;
    if (!admitted(first)) first = catalogue::carAt(LocalDB::curCarIdx);
    if (!admitted(first)) {
        first = curSelectCarList.front();
        // There is no break on purpose: the last match wins, and as the list climbs from D to S,
        // that is an unlocked car of the strongest admitted class. With none unlocked, the front
        // of the list stays.
        for (const Car* car : curSelectCarList)
            if (admitted(car) && LocalDB::isCarUnlocked(GarageState::getCarIdx(*car), car->name)) first = car;
        NoticeManager::SetNotice(UINoticeType::Normal,
                                 text::replace(Localization::translate("Duel_ClassLimit"), "{class}", nameOf(strongest)));
    }
    // The list position and the catalogue index are different numbers, so the car is looked up by
    // name.
    curCarListIdx = getCarListIdx(first->name);
    updateMyCar(curCarListIdx, true, false);
}

int UIEventBattle::getCarListIdx(const std::string& carName) const {
    // A name that is not in the list gives 0, the first car, and not an error value.
    const auto found = std::ranges::find(curSelectCarList, carName, &Car::name);
    return found == curSelectCarList.end() ? 0 : static_cast<int>(found - curSelectCarList.begin());
}
int UIEventBattle::shownCarIdx() const {
    // The cast turns a negative position into a huge one, so the single comparison below guards
    // both ends. A name unknown to the catalogue ends as index 0 by way of max.
    const auto at = static_cast<std::size_t>(curCarListIdx);
    return at < curSelectCarList.size() ? std::max(0, GarageState::getCarIdxByName(curSelectCarList[at]->name, 0)) : -1;
}

void UIEventBattle::updateMyCar(int idx, bool leftBtn, bool force) {
    // During the half second after a change further calls are dropped, not queued.
    if (carChanging || curSelectCarList.empty()) return;
    carChanging = true;
    after(0.5f, &UIEventBattle::allowCarChange);
    const int last = static_cast<int>(curSelectCarList.size()) - 1;
    // Stepping past an end stays there: with 5 cars, position 5 becomes 4 and the right arrow goes
    // away.
    curCarListIdx = std::clamp(idx, 0, last);
    parts::show(leftArrow, curCarListIdx > 0);
    parts::show(rightArrow, curCarListIdx < last);
    // From here on the catalogue index counts, since the garage, the loan and the renderer do not
    // know this screen's list.
    const int carIdx = shownCarIdx();
    if (CarView* garage = CarView::Instance()) garage->updateCurCar(carIdx, force, leftBtn, false);
    GarageState::lendCar(carIdx);
    if (myCarRenderHelper) {
        parts::show(myCarRenderHelper->object(), true);
        myCarRenderHelper->renderPlayersCar(carIdx);
    }
    updateMyCarState(carIdx);
}
void UIEventBattle::allowCarChange() { carChanging = false; }

// --- what is shown of it

void UIEventBattle::updateMyCarState(int realCarIdx) {
    const Car* car = catalogue::carAt(realCarIdx);
    if (!car) return;
    // A car that may be driven for free counts as owned here, so it gets no lock panel and no
    // price.
    const bool owned = LocalDB::isCarUnlocked(realCarIdx, car->name) || LocalDB::getCarCanFreePlayState(car->name);
    const bool missing = !hasModels(*car), capped = strongestClass() < car->carRangeId;
    const bool repairing = GarageState::CheckCarIsMainttaining(realCarIdx);
    // Repair under way takes precedence over wear, so the two hints below cannot show together.
    const bool worn = !repairing && GarageState::CheckCarMustMaintain(realCarIdx);
    const bool daily = car->unlockPrice.priceType == Price::DailyGift, canBuy = canBuyCar(*car);

    using parts::show;
    show(carLockPanel, !missing && !owned);
    show(downloadCarBtn, missing);
    if (!missing && !owned) fillLockPanel(*car);
    if (const SceneObject* repair =
            carLockPanel && carLockPanel->parent() ? carLockPanel->parent()->child("NeedMaintain") : nullptr) {
        show(repair->parent(), "NeedMaintain", !missing && owned && (worn || repairing));
        show(repair, "Bg/Bg/NeedMaintain", worn);
        show(repair, "Bg/Bg/Repairing", repairing);
    }
    // The mask stands beside the start button and takes its place while the car's class is above
    // the league. It then names the lowest league that admits the class.
    if (SceneObject* mask = racingBtn ? racingBtn->object()->parent()->child("DivisionMask") : nullptr) {
        show(mask, capped);
        show(racingBtn->object(), !capped);
        const auto league = EventState::getLowestEventLevelUseCar(car->carRangeId);
        if (auto* icon = mask->get<Image>("Icon")) icon->sprite = UiState::getEventLevelIcon(std::string(nameOf(league)));
        parts::write(mask, "Division", EventState::getEventLevelDescription(league));
    }
    // These two exclude each other, and both are false for a missing or capped car. Of the six
    // labels below, a capped car gets none and any other car exactly one: a worn car of his own
    // shows only the maintenance text, a missing one only the "go to" text.
    const bool mine = owned && !missing && !capped, forSale = !owned && !missing && !capped;
    show(btnPlayTxtObj, mine && !repairing && !worn);
    show(btnMaintainTxtObj, mine && worn);
    show(btnMaintainingTxtObj, mine && repairing);
    show(btnUnlockTxtObj, forSale && canBuy && !daily);
    show(btnDailyTxtObj, forSale && daily);
    show(btnGotoTxtObj, !capped && (missing || (!owned && !canBuy && !daily)));
    if (myInfo) myInfo->updateMyCarProperty(car->name);
}

void UIEventBattle::fillLockPanel(const Car& car) {
    const SceneObject* panel = carLockPanel;
    if (!panel) return;
    const Price money = car.unlockPrice.priceType;
    // A price in gold or diamonds shows only if the license covers the class. Otherwise the
    // license needed takes its place in the panel.
    const bool forMoney = money == Price::Gold || money == Price::Diamond, mayDrive = licensed(car.carRangeId);
    const std::string price = amount(EconomyState::priceForPlayer(car.unlockPrice.price));
    using parts::show, parts::write;
    show(panel, "GoldBuy", money == Price::Gold && mayDrive);
    show(panel, "DiamondBuy", money == Price::Diamond && mayDrive);
    show(panel, "Price", forMoney && mayDrive);
    if (forMoney) write(panel, "Price", price);
    show(panel, "Icon-Lock", money == Price::DailyGift || forMoney);
    show(panel, "DailyCar", money == Price::DailyGift);
    show(panel, "Icon-DriverLevel", forMoney && !mayDrive);
    show(panel, "Driverlevel", forMoney && !mayDrive);
    // The class number is used directly as a license number, the same pairing that licensed()
    // relies on.
    if (auto* icon = panel->get<Image>("Icon-DriverLevel"))
        icon->sprite =
            Sprite::load(GarageState::getCurDriverLicenseUIInfo(static_cast<DrivingLicense>(static_cast<int>(car.carRangeId)))
                             .drivingLicenseIcon);
    write(panel, "Driverlevel/Text", text::replace(translate(LanguageTerm::需要驾驶级别), "{tmp}", nameOf(car.carRangeId)));
    show(panel, "BattlePass", money == Price::BattlePassLimit || money == Price::BattlePassOverDue);
    show(panel, "KeyBuy", isKey(money));
    // The rest concerns cars bought with keys, whose price has a text and an icon of its own.
    if (!isKey(money)) return;
    write(panel, "KeyBuy/Price", price);
    if (auto* icon = panel->get<Image>("KeyBuy/Icon")) icon->sprite = UiState::getKey_UnlockCarSprite(money);
}

void UIEventBattle::onBuyCar() {
    const int carIdx = shownCarIdx();
    // The purchase may end after the screen is gone, hence the checked Ref. The index is captured
    // so that the answer refers to the car that was asked for.
    buyCarOrShowWay(carIdx, [self = Ref<UIEventBattle>(this), carIdx] {
        if (self) self->updateMyCarState(carIdx);
    });
}

// --- the start

bool UIEventBattle::hasNetwork(float seconds) {
    // The notice comes at once and the tip later. The delayed lambda captures nothing, so it does
    // not depend on this screen still being there.
    if (VornSdk::IsNetworkConnected()) return true;
    NoticeManager::SetNotice(UINoticeType::NetWorking);
    auto tell = [] {
        if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UITip::NetworkError);
    };
    DelayInvoke::DelayDo(tell, seconds, true);
    return false;
}

void UIEventBattle::startRacing() {
    // Sent before the checks, so it counts presses and not races.
    AnalyticsState::TrackEvent_Firebase("pvp_3rdPage_BP_match_racing");
    if (!hasNetwork(1)) return;
    if (!EventState::eventBattlePassTimeIsLegal()) return UIManager::Instance()->ShowUI(UIPopup::BattlePassEnd);
    // The reload ends in a check function that stores the new season's tag, so the next press gets
    // past this point.
    if (loadedSeason_ != EventState::seasonTag()) { // it has begun since: these opponents drove on other tracks
        resetLoadDataFlag();
        showMyself();
        initMyCarList(); // he is back in the lowest league, with its cars
        initBattlepassBtnUI();
        return challengeToggleBtn && challengeToggleBtn->isOn() ? checkChallengeData(false) : checkRevengeData(false);
    }
    // The race uses the saved car index, not the position in this screen's list, so class and
    // maintenance are checked on that one.
    const Car* car = catalogue::carAt(LocalDB::curCarIdx);
    if (!car || strongestClass() < car->carRangeId) return; // the button says so
    if (!GarageState::CheckCarCanUse_Maintain(LocalDB::curCarIdx)) {
        AnalyticsState::TrackEvent_Firebase("pvp_3rdPage_BP_match_racing_carrepair");
        return UIManager::Instance()->ShowUI(UIPopup::Maintain);
    }
    AnalyticsState::TrackGuideOnce("EventStart", "tutorial_first_pvp_start");
    // Opponent, match index and race mode are all set before the message goes out, so whoever
    // handles it finds them ready.
    if (opponents::canBeRaced(opponentUserPlayer)) {
        OnlineState::opponentPlayer = opponentUserPlayer;
        EventState::curEventMatchIdx = opponentUserPlayer->event().curEventMatchIdx;
        RaceState::eventRacing = true;
        RaceState::gameType = RaceState::GameType::Normal; // the ladder may have been refused before
        return MsgFacade::sendMsg(MsgType::StartRace);     // the gate looks whether the track is here
    }
    const bool challenge = challengeToggleBtn && challengeToggleBtn->isOn();
    // An opponent with such an id sends the player into a new search when he cannot be raced. On
    // the revenge tab there is no new search, only the notice if nobody is chosen.
    const bool madeUp = opponentUserPlayer && opponentUserPlayer->uid().starts_with("PlayerUid");
    if (challenge && (challengePlayerList.empty() || madeUp)) return refreshChallengePlayer();
    if (!opponentUserPlayer) NoticeManager::SetNotice(UINoticeType::Normal, Localization::translate("Duel_Who"));
}
