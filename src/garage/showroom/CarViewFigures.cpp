// From a good just won to the page where it can be used.

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/config/CarCatalogue.h"
#include "garage/showroom/CarView.h"
#include "garage/workshop/ModShopDlg.h"
#include "ui/UIManager.h"

void CarView::UpdateCarProperty() { showFigures(curCarIdx); }

// Opens the page for a good just won. goods_Value_Str may name a car and goods_Value_Int goes on
// to the workshop as the item; kinds of goods without a case here do nothing.
void CarView::applyGood(const Goods::NewGoodsData& good) {
    using Type = Goods::NewGoodsType;
    using Kind = LocalDB::UpStateCar;
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    const int namedCar = good.goods_Value_Str.empty() ? -1 : CarCatalogue::getCarIdxByName(good.goods_Value_Str, -1);
    // Wants both a catalogue entry and a non-empty `standard`; OnRaceNow offers the download for a
    // car whose `standard` is empty.
    auto isLoaded = [](int car) { return catalogue::carAt(car) && !catalogue::carAt(car)->standard.empty(); };
    auto switchCar = [&] {
        if (namedCar >= 0) updateCurCar(namedCar, true, false, false);
    };
    auto shop = [&](Kind kind) { windows->ShowUI(UIPopup::ModShop, ModShopDlg::EnterModShopData{kind, good.goods_Value_Int}); };
    // The car is changed before the workshop opens, so that the part is seen on the car it belongs
    // to. For a car that is not loaded neither step happens.
    auto shopFor = [&](Kind kind, bool loaded) {
        if (!loaded) return;
        switchCar();
        shop(kind);
    };
    switch (good.newGoodsType) {
    case Type::Car:
        windows->ShowUI(UIScreen::Garage);
        return switchCar();
    case Type::Wheel:
        // Wheels, nitro effects and licences go to the shown car, so the car in the good is not
        // looked at.
        return isLoaded(curCarIdx) ? shop(Kind::WHEEL) : void();
    case Type::NitroFx:
        return isLoaded(curCarIdx) ? shop(Kind::NitroFx) : void();
    case Type::License:
        return isLoaded(curCarIdx) ? shop(Kind::License) : void();
    case Type::WholeMod:
        return isLoaded(namedCar) ? shop(Kind::BumpersR) : void();
    case Type::ModTail:
        return shopFor(Kind::TAIL, isLoaded(namedCar));
    case Type::ModHood:
        return shopFor(Kind::Hood, isLoaded(namedCar));
    case Type::ModBumpersF:
        return shopFor(Kind::BumpersF, isLoaded(namedCar));
    case Type::ModBumpersR:
        return shopFor(Kind::BumpersR, isLoaded(namedCar));
    case Type::ModExhaust:
        return shopFor(Kind::Exhaust, isLoaded(namedCar));
    case Type::ModSideSkirts:
        return shopFor(Kind::SideSkirts, isLoaded(namedCar));
    case Type::Decal:
        // A decal without a car's name is for the shown car: curCarIdx is checked, and switchCar
        // does nothing because namedCar is -1.
        return shopFor(Kind::Decal, isLoaded(good.goods_Value_Str.empty() ? curCarIdx : namedCar));
    case Type::Avatar:
    case Type::Brand:
        return windows->ShowUI(UIPopup::DriverInfo, good);
    default:
        return;
    }
}
