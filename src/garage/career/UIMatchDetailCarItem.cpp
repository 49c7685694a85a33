/*
 * One card in a race's list of cars, showing whether its car can race and, if not, what stands in
 * the way. UpdateState takes the car and the race from the owner, sets the panels and remembers
 * the car's strength; UpdateSelectState then uses that strength for the coloured frame. A selected
 * card makes its car current and has the owner refresh the race button. The button handlers make
 * the car current first and then open the window, or the download offer, that removes the
 * obstacle. Cards are reused for other cars, so UpdateState has to set each panel both ways.
 */
#include "garage/career/UIMatchDetailCarItem.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XUser.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/Tools.h"
#include "core/store/StoreKeys.h"
#include "economy/LoginRewards.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/WallClock.h"
#include "engine/ui/Ui.h"
#include "garage/CarPurchase.h"
#include "garage/GarageState.h"
#include "garage/career/RaceLooks.h"
#include "garage/showroom/CarRenderHelper.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/CarABPanel.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"
#include "ui/UiState.h"

REGISTER_COMPONENT(UIMatchDetailCarItem);

using Price = XGameConfigs::PriceType;
using parts::show;

void UIMatchDetailCarItem::describe(Describe& d) {
    using I = UIMatchDetailCarItem;
    d.field("redSelectObj", &I::redSelectObj)
        .field("yellowSelectObj", &I::yellowSelectObj)
        .field("greenSelectObj", &I::greenSelectObj)
        .field("carIconImg", &I::carIconImg)
        .field("lockedCarIconImg", &I::lockedCarIconImg)
        .field("lockPanelObj", &I::lockPanelObj)
        .field("gotoUnlockPanelObj", &I::gotoUnlockPanelObj)
        .field("yellowGotoObj", &I::yellowGotoObj)
        .field("greenGotoObj", &I::greenGotoObj)
        .field("countDownPanelObj", &I::countDownPanelObj)
        .field("countDownObj", &I::countDownObj)
        .field("countDownGreenGotoObj", &I::countDownGreenGotoObj)
        .field("gotoDownloadPanelObj", &I::gotoDownloadPanelObj)
        .field("carNameTxt", &I::carNameTxt)
        .field("carScoreTxt", &I::carScoreTxt)
        .field("maintainPanelObj", &I::maintainPanelObj)
        .field("gotoMaintainObj", &I::gotoMaintainObj)
        .field("maintainingObj", &I::maintainingObj)
        .field("suggestLabelObj", &I::suggestLabelObj)
        .field("testDriveLabelObj", &I::testDriveLabelObj)
        .handler("OnItemClick", &I::OnItemClick)
        .handler("OnGoLoginReward", &I::OnGoLoginReward)
        .handler("OnGoMaintain", &I::OnGoMaintain)
        .handler("OnGoUnlock", &I::OnGoUnlock)
        .handler("OnGoDownload", &I::OnGoDownload);
}

static bool lacksModel(const XGameConfigs::Car& car) { return car.standard.empty() || car.lowpoly.empty(); }

// carIdx is the car's place in the catalogue, itemIndex its place in the owner's list. The two
// differ as soon as the list is filtered. With state false the card is hidden and keeps its old
// car.
void UIMatchDetailCarItem::UpdateState(bool state, int carIdx, int itemIndex, MatchCarOwner* list, bool updateSelectState) {
    object()->setActive(state);
    if (!state) return;
    const XGameConfigs::Car* car = list ? list->GetCarCfg(itemIndex) : nullptr;
    if (!car) {
        object()->setActive(false);
        return Log::error("UIMatchDetailCarItem Get CarCfg data is null");
    }
    // Stored after the checks, so that a card that could not be filled does not take on a car it
    // has no data for.
    itemIdx = itemIndex;
    curCarIdx = carIdx;
    owner = list;

    const XGameConfigs::Match* match = list->match();
    const bool test = match && match->kind().lendsCar;
    const bool repairing = LocalDB::getCarStartMaintainTime(car->name) > 0, worn = GarageState::CheckCarMustMaintain(carIdx);
    // A repair that has begun is judged by its completion, otherwise by wear, the same rule the
    // race button follows.
    const bool usable = repairing ? GarageState::isCarMaintainComplete(carIdx) : !worn;
    // owned means unlocked for good; mine also takes in a car that GarageState lets the player
    // race without that. Repair panels and the player's own picture go by owned, the lock by mine.
    const bool owned = LocalDB::isCarUnlocked(carIdx, car->name), mine = owned || GarageState::mayRace(carIdx);
    const bool download = lacksModel(*car);
    for (Image* picture : {carIconImg.get(), lockedCarIconImg.get()})
        if (picture) picture->sprite = UiState::getCarImg(carIdx);

    if (auto* render = object()->getInChildren<CarRenderHelper>()) {
        // An owned car with its models is drawn as the player has it; the others get a ready-made
        // picture.
        if (owned && !download)
            render->renderPlayersCar(carIdx);
        else
            render->showSprite(carIdx);
    }

    const bool daily = car->unlockPrice.priceType == Price::DailyGift;
    show(testDriveLabelObj, test && !owned && !download);
    show(maintainPanelObj, owned && !usable && !download);
    show(gotoMaintainObj, owned && !repairing && worn && !download);
    show(maintainingObj, owned && repairing && !usable && !download);
    // Whenever the lock shows, exactly one of the next three panels shows in it. A missing
    // download comes first, then the daily gift, then the way to unlock.
    show(lockPanelObj, download || (!test && !mine));
    show(gotoDownloadPanelObj, download);
    show(countDownPanelObj, !test && !mine && !download && daily);
    show(gotoUnlockPanelObj, !test && !mine && !download && !daily);
    show(greenGotoObj, false);
    show(yellowGotoObj, false);
    if (!mine && !download) {
        if (daily)
            fillLoginReward(*car);
        else {
            // Green means the car can be bought now. UpdateSelectState reads this object's active
            // flag again and passes it on as canUnlockState, so the flag matters even while the
            // surrounding panel is hidden.
            show(greenGotoObj, canBuyCar(*car));
            show(yellowGotoObj, !canBuyCar(*car));
        }
    }

    XUser::CarData& data = XUser::instance->GetCarData(carIdx);
    data.updateCarProperty();
    // Kept for UpdateSelectState, which does not work it out again; it must be set before the call
    // at the end.
    carPerformance = data.Performance();
    const float need = list->needPerformance();
    const bool ready = owned && usable && !download;
    // This label and "Weak" exclude each other, and a car that is not owned and ready gets
    // neither.
    show(suggestLabelObj, ready && need <= carPerformance);
    show(object(), "Weak", ready && need > carPerformance);
    parts::write(carNameTxt, XGameConfigs::carShowName(carIdx));
    parts::write(carScoreTxt, fmt::format("{:.1f}", carPerformance));
    if (carScoreTxt) carScoreTxt->color = raceLooks::strengthColor(carPerformance, need);
    if (auto* badge = object()->get<Image>("Class")) badge->sprite = UiState::getCarRangeIcon(car->carRangeId);
    if (updateSelectState) UpdateSelectState(false);
}

// The day on which the login calendar gives this car.
void UIMatchDetailCarItem::fillLoginReward(const XGameConfigs::Car& car) {
    int day = 0;
    // Counts days from 1, so 0 afterwards means that the calendar does not hold this car. If
    // several days give it, the last one counts.
    for (int i = 0; const LoginRewards::LoginRewardSet& rewards : LoginRewards::rewardSet) {
        ++i;
        const bool isCar = rewards.baseReward.newGoodsType == Goods::NewGoodsType::Car;
        // The second reward of a day is looked at when the first is no car.
        const Goods::NewGoodsData& good = isCar ? rewards.baseReward : rewards.baseReward_got;
        if (good.newGoodsType == Goods::NewGoodsType::Car && good.goods_Value_Str == car.name) day = i;
    }
    const bool waits = LocalDB::hasLoginReward;
    // Days until the car's turn. The calendar repeats after seven: with the car on day 2 and the
    // player on day 5, -3 + 7 = 4.
    int days = day - LocalDB::loginDay;
    if (day > 0 && days < 0) days += 7;
    // The green arrow replaces the countdown when the car's day has come and its reward is
    // waiting. If an earlier reward still waits, a text takes the place of the time, as the days
    // do not move on until it is collected.
    show(countDownObj, days != 0 || !waits);
    show(countDownGreenGotoObj, days == 0 && waits);
    show(countDownObj, "Time", !waits && days >= 0);
    show(countDownObj, "Text", waits);
    const auto claimed = store::parseDate(store::read(keys::loginDate)); // maybe before the last midnight
    // Counted from the last claim: days = 0 means one day after it, days = 2 means 3 * 86400 =
    // 259200 seconds. Zero stands for no countdown and is what writeTime tests.
    givenAt_ = !waits && days >= 0 && claimed ? *WallClock::localSeconds(*claimed) + (days + 1) * 86400 : 0;
    writeTime();
}
void UIMatchDetailCarItem::writeTime() {
    if (givenAt_ == 0) return;
    // The time since a future moment is negative, so the sign is turned to get what is left; the
    // floor holds it at zero once the moment has passed.
    const std::int64_t left = std::max<std::int64_t>(-WallClock::since(givenAt_), 0);
    parts::write(countDownObj, "Time", Tools::convertSecondToDHMTime(left));
}
void UIMatchDetailCarItem::frame() {
    // At 60 frames a second this is about twice a second, often enough for the countdown without
    // building the text each frame.
    if (Clock::frame() % 31 == 0) writeTime();
}

// At most one frame shows. With a need of 60, a car of 60 is green, one of 50 yellow and one of 49
// red.
void UIMatchDetailCarItem::UpdateSelectState(bool state) {
    const float need = owner ? owner->needPerformance() : 0;
    show(greenSelectObj, state && carPerformance >= need);
    show(yellowSelectObj, state && carPerformance < need && need <= carPerformance + 10);
    show(redSelectObj, state && carPerformance + 10 < need);
    // Losing the selection ends here, so the cards being cleared change neither the current car
    // nor the button.
    if (!state || !owner) return;
    // Before the owner is called, because UpdateRaceBtnState judges whichever car is current.
    GarageState::lendCar(curCarIdx);
    // The final false keeps UpdateState from calling back here with false, which would wipe the
    // frame just drawn.
    if (const XGameConfigs::Car* car = catalogue::carAt(curCarIdx); car && lacksModel(*car))
        UpdateState(true, curCarIdx, itemIdx, owner, false);
    owner->UpdateRaceBtnState(greenGotoObj && greenGotoObj->activeSelf());
}

void UIMatchDetailCarItem::OnItemClick() {
    if (!owner) return;
    chooseCar(curCarIdx);
    // Goes through the owner, as the other cards have to lose their frames; the call comes back to
    // this card's UpdateSelectState.
    owner->SelectItem(itemIdx);
}

// --- the ways to a car that cannot race yet

void UIMatchDetailCarItem::makeCurrent() {
    chooseCar(curCarIdx);
    if (CarView* view = CarView::Instance()) view->updateCurCar(curCarIdx, false, false, false);
}

void UIMatchDetailCarItem::OnGoLoginReward() {
    makeCurrent();
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::LoginReward);
}
void UIMatchDetailCarItem::OnGoMaintain() {
    makeCurrent();
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIPopup::Maintain);
}
void UIMatchDetailCarItem::OnGoUnlock() {
    makeCurrent();
    // Hands the index over as well, so the garage is told which car is meant.
    if (UIManager* windows = UIManager::Instance()) windows->ShowUI(UIScreen::Garage, curCarIdx);
}

void UIMatchDetailCarItem::OnGoDownload() {
    makeCurrent();
    // An index unknown to the catalogue offers nothing, though the car has been made current by
    // then.
    if (const XGameConfigs::Car* car = catalogue::carAt(curCarIdx)) CarABPanel::offerDownload(*car);
}
