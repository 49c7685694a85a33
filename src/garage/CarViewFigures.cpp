// The figures of the shown car, and the way from a good just won to the page where it can be used.

#include <fmt/format.h>

#include "core/CarCatalogue.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "engine/Ui.h"
#include "garage/CarView.h"
#include "garage/ModShopDlg.h"
#include "garage/Upgrades.h"
#include "ui/Parts.h"
#include "ui/UIManager.h"

namespace {

// Fills the stat bars of the shown car and leads from a won good to the screen where it is used.
// UpdateCarProperty() compares two sets of levels of the same car, normal and real, and spreads
// them over three groups of bars: normal, gain and loss. applyGood() turns the type of the good
// into a window, first switching to the car that the good names where that is needed. Both do
// nothing until the objects they depend on exist.
constexpr float kHundred = 27.78f; // 100 km/h in m/s

// 0.1 s to 100 km/h at least, for the bars divide by it.
float timeTo100(float acceleration) { return acceleration > 0 ? acceleration : 0.1f; }

// The share is held between 0 and 1, and a maximum of 0 gives an empty bar instead of a division
// by zero.
void fill(Image* bar, float value, float most) {
    if (bar) bar->fillAmount = most > 0 ? maths::clamp01(value / most) : 0;
}
// The text is looked up below the bar's parent, so bar and text must share that parent.
void note(Image* bar, const char* name, const std::string& text) {
    if (bar) parts::write(bar->object()->parent(), name, text);
}
// Acts on the parent, so the texts beside the bar appear and vanish with it.
void showWith(Image* bar, bool state) {
    if (bar) parts::show(bar->object()->parent(), state);
}

// Filled by position, so the initialisers must keep this order. Each pointer may be null; the
// helpers above then skip that bar.
struct Bars {
    Image *topSpeed, *acceleration, *nitro, *handling;

    void fillFrom(float top, float acc, float nos, float handle, float mostAcc) const {
        const XGameConfigs& cfg = *XGameConfigs::instance;
        fill(topSpeed, top, cfg.maxTopSpeed);
        // acc is a time in seconds, so it is turned back into m/s² first: 5 s gives 27.78 / 5 =
        // 5.56, which fills 0.56 of the bar when the maximum is 10.
        fill(acceleration, kHundred / timeTo100(acc), mostAcc); // a quicker car has the longer bar
        fill(nitro, nos, cfg.maxNosSpeed);
        fill(handling, handle, cfg.maxHandle);
    }
    void showAll(bool state) const {
        for (Image* bar : {topSpeed, acceleration, nitro, handling}) showWith(bar, state);
    }
    void notes(const char* name, const std::string& top, const std::string& acc, const std::string& nos,
               const std::string& handle) const {
        note(topSpeed, name, top);
        note(acceleration, name, acc);
        note(nitro, name, nos);
        note(handling, name, handle);
    }
};

} // namespace

void CarView::UpdateCarProperty() {
    if (!XUser::instance || !XGameConfigs::instance) return;
    XUser::CarData& car = XUser::instance->GetCarData(curCarIdx);
    // Brings the figures up to date before any of them is read below.
    car.updateCarProperty();
    const Bars normal{uiTopSpdFill, uiAccFill, uiNosSpdFill, uiHandleFill};
    const Bars gain{uiUpTopSpdFill, uiUpAccFill, uiUpNosSpdFill, uiUpHandleFill};
    const Bars loss{uiDownTopSpdFill, uiDownAccFill, uiDownNosSpdFill, uiDownHandleFill};
    const float maxAcc = XGameConfigs::instance->maxAcc;

    const float acc = timeTo100(car.NormalAcc());
    // Takes the bars as a parameter because the normal figures go to the loss bars too when the
    // car has become worse.
    auto showNormal = [&](const Bars& bars) {
        bars.fillFrom(car.NormalTopSpeed(), acc, car.NormalNosSpeed(), car.NormalHandle(), maxAcc);
    };
    showNormal(normal);
    normal.notes("Text-Num", upgrades::figure(car.NormalTopSpeed()) + "km/h", upgrades::figure(acc) + "s", upgrades::figure(car.NormalNosSpeed()) + "km/h",
                 upgrades::figure(car.NormalHandle()) + "s");

    // The same formula is run twice, with the normal levels here and the real ones next, so that
    // only the levels can make a difference.
    const float asBought = XGlobal::calcCarPerformance(curCarIdx, car.normalAccLevel, car.normalNosSpeedLevel,
                                                       car.normalTopSpeedLevel, car.normalHandleLevel, false);
    const float real = XGlobal::calcCarPerformance(curCarIdx, car.realAccLevel, car.realNosSpeedLevel, car.realTopSpeedLevel,
                                                   car.realHandleLevel, false);
    const float difference = real - asBought;
    const bool owned = LocalDB::isCarUnlocked(curCarIdx, car.carName);
    // A difference of up to 1 either way counts as equal: 500 against 500.8 shows no arrow. A car
    // that is not owned shows neither gain nor loss.
    const bool better = owned && difference > 1, worse = owned && difference < -1;
    parts::show(uiCarTitle, "IconUp", better);
    parts::show(uiCarTitle, "IconDown", worse);
    // Called with false too, which hides what the previous car left on display.
    gain.showAll(better);
    loss.showAll(worse);
    parts::write(uiCarTitle, "BG-CarName/Name", XGameConfigs::carShowName(car.carName));
    parts::write(uiCarTitle, "BG-CarValue/Text-Value", fmt::format("{:.1f}", owned ? real : asBought));
    // A car not yet owned keeps the normal bars filled above and needs no comparison.
    if (!owned) return;

    const float worn = timeTo100(car.RealAcc());
    if (better)
        gain.notes("Text-Short", upgrades::figure(car.RealTopSpeed() - car.NormalTopSpeed()), fmt::format("{:.1f}", acc - worn),
                   upgrades::figure(car.RealNosSpeed() - car.NormalNosSpeed()), upgrades::figure(car.RealHandle() - car.NormalHandle()));
    if (worse) {
        // The operands are swapped against the gain texts, so the loss reads as a positive number:
        // 5.0 s normal and 5.8 s real give 0.8.
        loss.notes("Text-Short", upgrades::figure(car.NormalTopSpeed() - car.RealTopSpeed()), fmt::format("{:.1f}", worn - acc),
                   upgrades::figure(car.NormalNosSpeed() - car.RealNosSpeed()), upgrades::figure(car.NormalHandle() - car.RealHandle()));
        // The two groups trade roles: the normal bars drop to the real figures and the loss bars
        // take the normal ones. With a maximum of 400, speeds of 200 and 180 fill 0.5 and 0.45,
        // and the gap is what was lost.
        normal.fillFrom(car.RealTopSpeed(), worn, car.RealNosSpeed(), car.RealHandle(), maxAcc);
        showNormal(loss);
    }
    gain.fillFrom(car.RealTopSpeed(), worn, car.RealNosSpeed(), car.RealHandle(), 1);
}

void CarView::applyGood(const Goods::NewGoodsData& good) {
    using Type = Goods::NewGoodsType;
    using Kind = LocalDB::UpStateCar;
    UIManager* windows = UIManager::Instance();
    if (!windows) return;
    // Stays -1 both for a good without a car name and for a name that is not found.
    const int namedCar = good.goods_Value_Str.empty() ? -1 : XGlobal::getCarIdxByName(good.goods_Value_Str, -1);
    // A car without a model path cannot be dressed, so the shop is not opened for it.
    auto isLoaded = [](int car) { return catalogue::carAt(car) && !catalogue::carAt(car)->standard.empty(); };
    auto switchCar = [&] {
        if (namedCar >= 0) updateCurCar(namedCar, true, false, false);
    };
    auto shop = [&](Kind kind) { windows->ShowUI(UIPopup::ModShop, ModShopDlg::EnterModShopData{kind, good.goods_Value_Int}); };
    auto shopFor = [&](Kind kind, bool loaded) {
        if (!loaded) return;
        // The car is changed first, so that the shop opens on the one the part belongs to.
        switchCar();
        shop(kind);
    };
    switch (good.newGoodsType) {
    case Type::Car:
        // The garage is opened before the car is switched in it.
        windows->ShowUI(UIScreen::Garage);
        return switchCar();
    case Type::Wheel:
        // Wheels, nitro effects and licence plates go on whichever car is shown, so the car is not
        // switched.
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
        // A decal without a car name is for the shown car; switchCar() then has nothing to do, as
        // namedCar is -1.
        return shopFor(Kind::Decal, isLoaded(good.goods_Value_Str.empty() ? curCarIdx : namedCar));
    case Type::Avatar:
    case Type::Brand:
        return windows->ShowUI(UIPopup::DriverInfo, good);
    default:
        return;
    }
}
