// What the garage screen offers for the shown car: the race and the workshop, or the ways to get it.

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/CarCatalogue.h"
#include "core/helpers/Amount.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Ui.h"
#include "garage/CarPurchase.h"
#include "garage/showroom/CarView.h"
#include "garage/windows/CarABPanel.h"
#include "garage/windows/GarageScene.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/TipHelper.h"

using Price = XGameConfigs::PriceType;

// Redraws everything that depends on the car in view, which need not be the chosen one; without a
// view the stored index is used. nameMain comes last because it looks at which buttons ended up
// visible.
void GarageScene::UpdateCarDetail() {
    const CarView* view = CarView::Instance();
    const int carIdx = view ? view->curCarIdx : LocalDB::curCarIdx;
    const XGameConfigs::Car* car = catalogue::carAt(carIdx);
    if (!car) return;
    const bool freePlay = LocalDB::getCarCanFreePlayState(car->name);
    // A car lent for a test drive counts as usable, though it is not unlocked.
    const bool usable = freePlay || LocalDB::isCarUnlocked(carIdx, car->name);
    const bool hasModel = !car->standard.empty();
    // Only a usable car becomes the chosen one, so leafing past locked cars leaves the choice
    // alone.
    if (usable && isShow) chooseCar(carIdx);
    if (!usable && carLockContent) fillLockPanel(*car, carIdx);

    // The marks wait until the matching guide is done. For maintenance the count must reach 50: 49
    // shows nothing.
    parts::show(maintainNew, !LocalDB::dynamicMaintainGuideState && LocalDB::getCarReducedMaintainNum(car->name) >= 50);
    parts::show(upgradeNew, !LocalDB::upgradeGuideState && !XGlobal::isCarUpgradeFull(carIdx));
    using Kind = LocalDB::UpStateCar;
    // One free part among these kinds is enough for the mark. A kind that is not listed here never
    // raises it.
    constexpr Kind kinds[] = {Kind::BumpersF,   Kind::BumpersR, Kind::COLOR, Kind::Decal,   Kind::Exhaust, Kind::Hood,
                              Kind::SideSkirts, Kind::TAIL,     Kind::WHEEL, Kind::NitroFx, Kind::License};
    parts::show(modNew, std::ranges::any_of(kinds, [&](Kind kind) { return XGlobal::checkThisCarHasFreeMod(carIdx, kind); }));
    checkCarMaintainState(carIdx);

    // With a model, either the lock or the menu with the race buttons is shown, never both;
    // without one, neither is.
    parts::show(carLockContent, hasModel && !usable);
    parts::show(iconLock, hasModel && !usable);
    parts::show(menuList, hasModel && usable);
    parts::show(gameBtnParent, hasModel && usable);
    parts::show(testDrive, hasModel && freePlay);
    parts::show(object(), "Car/CarStop", hasModel); // it would lie over the offer to fetch the car
    updateBottomBtnState(freePlay);
    nameMain();
}

// Texts are filled in even for hidden buttons. What the player sees is decided separately, by the
// kind of price, the licence and the videos watched.
void GarageScene::fillLockPanel(const XGameConfigs::Car& car, int carIdx) {
    SceneObject* panel = carLockContent;
    if (auto* animator = panel->get<Animator>()) animator->play("CarLocked");
    const Price money = car.unlockPrice.priceType;
    const auto& free = car.freeCarCnfig;
    // Range and licence are compared as numbers on one scale, so a car of range 2 needs a licence
    // of at least 2.
    const bool licensed = static_cast<int>(XGlobal::curDrivingLicense) >= static_cast<int>(car.carRangeId);
    const bool forMoney = XGlobal::canBuyThisCarByGoldOrDiamonds(car);
    const int watched = LocalDB::getCarWatchVideoCount(car.name);
    // With a videoCount of 3, two videos show "2/3" on the video button. The third hides it along
    // with the gold and diamond buttons, and Btn_TestUnlock appears instead.
    const bool videosDone = free.canFreeUnlock && watched >= free.videoCount;
    const std::string price = amount(XGlobal::priceForPlayer(car.unlockPrice.price));
    const std::string experience = fmt::format("+{}", XGlobal::getCarExp(car.carRangeId, carIdx));
    // Seasons are stored from 0, so season 0 is shown as "S1".
    const std::string season = fmt::format("S{}", car.season + 1);

    using parts::show, parts::write;
    show(panel, "Btn-BuyKey", isKey(money));
    if (isKey(money)) {
        if (auto* icon = panel->get<Image>("Btn-BuyKey/Icon")) icon->sprite = XGlobal::getKey_UnlockCarSprite(money);
        write(panel, "Btn-BuyKey/Text", price);
    }
    // Gold and diamond buttons need the licence as well; without it Btn-DrivingLicense takes their
    // place.
    show(panel, "Btn-BuyGold", money == Price::Gold && licensed && forMoney && !videosDone);
    write(panel, "Btn-BuyGold/Text", price);
    show(panel, "Btn-BuyDiamond", money == Price::Diamond && licensed && forMoney && !videosDone);
    write(panel, "Btn-BuyDiamond/Text", price);
    show(panel, "Btn-DailyCar", money == Price::DailyGift);

    show(panel, "Btn-DrivingLicense", forMoney && !licensed);
    std::string needs = translate(LanguageTerm::需要驾驶级别);
    // The 5 is the length of "{tmp}". A translation without the placeholder is shown unchanged.
    if (const auto at = needs.find("{tmp}"); at != std::string::npos) needs.replace(at, 5, nameOf(car.carRangeId));
    write(panel, "Btn-DrivingLicense/Text", needs);
    if (auto* icon = panel->get<Image>("Btn-DrivingLicense/LevelIcon"))
        icon->sprite = Sprite::load(
            XGlobal::getCurDriverLicenseUIInfo(static_cast<DrivingLicense>(static_cast<int>(car.carRangeId))).drivingLicenseIcon);

    // Cars for a key or a daily gift show their experience whatever the licence. Once the videos
    // are done it is hidden here, because Btn_TestUnlock carries its own figure.
    show(panel, "EXPNum",
         !videosDone && money != Price::BattlePassOverDue && (isKey(money) || licensed || money == Price::DailyGift));
    write(panel, "EXPNum/Text", experience);
    show(panel, "Btn_TestDrive", free.canFreeUnlock && !videosDone && licensed && XGlobal::hasRewardVideos());
    write(panel, "Btn_TestDrive/VideoBtn/Num", fmt::format("{}/{}", watched, free.videoCount));
    show(panel, "Btn_TestUnlock", videosDone);
    write(panel, "Btn_TestUnlock/EXPNum", experience);
    show(panel, "Btn-BattlePass", money == Price::BattlePassLimit);
    write(panel, "Btn-BattlePass/SeasonText", season);
    show(panel, "Btn-BattlePassLimited", money == Price::BattlePassOverDue);
    write(panel, "Btn-BattlePassLimited/SeasonText", season);
}

void GarageScene::checkCarMaintainState(int carIdx) {
    const bool repairing = XGlobal::CheckCarIsMainttaining(carIdx), must = XGlobal::CheckCarMustMaintain(carIdx);
    // Wear holds back only cars that the player has unlocked, so a lent car can still race.
    const bool blocked = LocalDB::isCarUnlocked(carIdx, XGlobal::getCarNameByIdx(carIdx)) && (repairing || must);
    parts::show(needMaintain, blocked);
    // A car under repair may also count as one that must be maintained; the repair wins, so only
    // one of the two notices shows.
    parts::show(needMaintain, "Bg/NeedMaintain", must && !repairing);
    parts::show(needMaintain, "Bg/Repairing", repairing);
    if (CarView* view = CarView::Instance()) view->SetCarSmokeState(blocked);
    if (careerBtn_) careerBtn_->interactable = !blocked;
    if (eventBtn_) eventBtn_->interactable = !blocked;
}

// A car on a test drive stays as it is: there is nothing that would open the workshop for it.
static void lock(Button* button, const char* lockImage, bool locked, bool freePlay = false) {
    if (!button) return;
    // The lock image is a sibling of the button, hence the way through the parent.
    SceneObject* cover = button->object()->parent()->child(lockImage);
    parts::show(cover, locked);
    if (auto* tip = cover ? cover->get<TipHelper>() : nullptr) tip->term = freePlay ? "Garage_OnlyLent" : "";
    button->interactable = !locked;
}

void GarageScene::updateBottomBtnState(bool freePlay) {
    // A lent car keeps all three buttons locked. For an owned car each one is locked as long as
    // its own guide is outstanding.
    lock(maintainBtn, "ManitainLock", freePlay || LocalDB::dynamicMaintainGuideState, freePlay);
    lock(colorBtn, "ColorLock", freePlay || LocalDB::modGuideState, freePlay);
    lock(upgradeBtn, "UpgradeLock", freePlay || LocalDB::upgradeGuideState, freePlay);
}

// Opens just the button that the guide needs, while LocalDB may still list that guide as
// outstanding. The next updateBottomBtnState works the lock out afresh from LocalDB.
void GarageScene::SetGuideUI(TutorialState::UIGuideType type) {
    using Guide = TutorialState::UIGuideType;
    if (type == Guide::UpgradeCar)
        lock(upgradeBtn, "UpgradeLock", false);
    else if (type == Guide::RepairCar)
        lock(maintainBtn, "ManitainLock", false);
    else if (type == Guide::Mod)
        lock(colorBtn, "ColorLock", false);
    else if (type == Guide::Event && eventBtn_)
        parts::show(eventBtn_->object()->parent(), "Btn-Event-Lock", false);
}

// Enter does what the player most likely wants: race with a car that he has, get one that he came for.
void GarageScene::nameMain() {
    // The first visible button in this order wins, so a purchase comes before the licence and
    // battle pass notices.
    for (const char* name : {"Btn-BuyGold", "Btn-BuyDiamond", "Btn-BuyKey", "Btn_TestUnlock", "Btn-DailyCar",
                             "Btn-DrivingLicense", "Btn-BattlePass", "Btn-BattlePassLimited"})
        if (SceneObject* button = carLockContent ? carLockContent->child(name) : nullptr; button && button->isActive()) {
            // Without a single car there is no race to go back to, so the focus is put on the
            // button directly.
            if (LocalDB::getTotalUnlockedCarCount() == 0) return Focus::show(button); // there is no other way on
            return Focus::main({button, object()->child("Car/CarStop")});
        }
    const CarView* view = CarView::Instance();
    const CarABPanel* missing = view ? view->carABPanel.get() : nullptr;
    if (careerBtn_ && maintainBtn) // a worn car goes to the workshop, one whose file is missing is fetched
        Focus::main({careerBtn_->object(), maintainBtn->object(), missing ? missing->downloadBtn.get() : nullptr});
}
