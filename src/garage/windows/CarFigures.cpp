/*
 * Fills a panel with a car's four figures and its strength, comparing the car as bought with the
 * car as it is now. The levels of both states give two strengths, and their difference decides
 * whether the bars for gain, for loss or neither are shown. `Bars` groups four pictures so that
 * the same filling code serves all three sets. For a car the player does not own, only the normal
 * figures are written.
 */
#include "garage/windows/CarFigures.h"

#include <fmt/format.h>

#include "core/LocalDB.h"
#include "core/XUser.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "engine/ui/Ui.h"
#include "garage/Upgrades.h"
#include "ui/Parts.h"
#include "vehicle/XCarController.h"

using upgrades::figure;

namespace {

// 0.1 s to 100 km/h at least, for the bars divide by it.
float timeTo100(float acceleration) { return acceleration > 0 ? acceleration : 0.1f; }

// A limit of zero or less gives an empty bar instead of a division by zero, and values beyond the
// limit stop at a full bar.
void fill(Image* bar, float value, float most) {
    if (bar) bar->fillAmount = most > 0 ? maths::clamp01(value / most) : 0;
}
// The text is a sibling of the bar, so it is looked up from their common parent.
void note(Image* bar, const char* name, const std::string& text) {
    if (bar) parts::write(bar->object()->parent(), name, text);
}
// Hides the parent, so that the bar and its text go together.
void showWith(Image* bar, bool state) {
    if (bar) parts::show(bar->object()->parent(), state);
}

// Borrowed pointers for one call of `showFigures`; any of them may be null and is then skipped.
struct Bars {
    Image *topSpeed, *acceleration, *nitro, *handling;

    void fillFrom(float top, float acc, float nos, float handle, float mostAcc) const {
        const XGameConfigs& cfg = *XGameConfigs::instance;
        fill(topSpeed, top, cfg.maxTopSpeed);
        // The figure is a time, so it is turned into a rate: 5 s gives twice the length of 10 s.
        // `mostAcc` must be a rate in the same unit.
        fill(acceleration, XCarController::kHundred / timeTo100(acc), mostAcc); // a quicker car has the longer bar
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

void CarFigures::showFigures(int carIdx) const {
    // `Bars::fillFrom` uses the configuration without a check of its own, so it must be there
    // before any bar is filled.
    if (!XUser::instance || !XGameConfigs::instance) return;
    XUser::CarData& car = XUser::instance->GetCarData(carIdx);
    // Has to come before the normal and real figures are read below.
    car.updateCarProperty();
    const Bars normal{uiTopSpdFill, uiAccFill, uiNosSpdFill, uiHandleFill};
    const Bars gain{uiUpTopSpdFill, uiUpAccFill, uiUpNosSpdFill, uiUpHandleFill};
    const Bars loss{uiDownTopSpdFill, uiDownAccFill, uiDownNosSpdFill, uiDownHandleFill};
    const float maxAcc = XGameConfigs::instance->maxAcc;

    const float acc = timeTo100(car.NormalAcc());
    // Takes the set of bars as a parameter because a worn car needs the normal figures on the loss
    // bars as well.
    auto showNormal = [&](const Bars& bars) {
        bars.fillFrom(car.NormalTopSpeed(), acc, car.NormalNosSpeed(), car.NormalHandle(), maxAcc);
    };
    showNormal(normal);
    normal.notes("Text-Num", figure(car.NormalTopSpeed()) + "km/h", figure(acc) + "s", figure(car.NormalNosSpeed()) + "km/h",
                 figure(car.NormalHandle()) + "s");

    // The levels go in as acceleration, nitro, top speed, handling, which is not the order used by
    // `Bars`.
    const float asBought = CarCatalogue::calcCarPerformance(carIdx, car.normalAccLevel, car.normalNosSpeedLevel,
                                                            car.normalTopSpeedLevel, car.normalHandleLevel, false);
    const float real = CarCatalogue::calcCarPerformance(carIdx, car.realAccLevel, car.realNosSpeedLevel, car.realTopSpeedLevel,
                                                        car.realHandleLevel, false);
    const float difference = real - asBought;
    const bool owned = LocalDB::isCarUnlocked(carIdx, car.carName);
    // Differences of up to 1 either way count as unchanged: 400.0 against 400.7 shows no mark,
    // 400.0 against 398.5 shows the one for loss.
    const bool better = owned && difference > 1, worse = owned && difference < -1;
    parts::show(uiCarTitle, "IconUp", better);
    parts::show(uiCarTitle, "IconDown", worse);
    gain.showAll(better);
    loss.showAll(worse);
    parts::write(uiCarTitle, "BG-CarName/Name", XGameConfigs::carShowName(car.carName));
    // A car not yet owned shows the strength it would have when bought.
    parts::write(uiCarTitle, "BG-CarValue/Text-Value", fmt::format("{:.1f}", owned ? real : asBought));
    if (!owned) return;

    // The real time to 100 km/h; despite the name it may also be shorter than the normal one.
    const float worn = timeTo100(car.RealAcc());
    if (better)
        gain.notes("Text-Short", figure(car.RealTopSpeed() - car.NormalTopSpeed()), fmt::format("{:.1f}", acc - worn),
                   figure(car.RealNosSpeed() - car.NormalNosSpeed()), figure(car.RealHandle() - car.NormalHandle()));
    if (worse) {
        // Every difference is turned round so that a loss reads as a positive number. Time works
        // the other way from the rest: 5.0 s normal and 5.6 s now is a loss of 0.6.
        loss.notes("Text-Short", figure(car.NormalTopSpeed() - car.RealTopSpeed()), fmt::format("{:.1f}", worn - acc),
                   figure(car.NormalNosSpeed() - car.RealNosSpeed()), figure(car.NormalHandle() - car.RealHandle()));
        // The normal bars shrink to the real figures while the loss bars take the normal ones, so
        // the difference in length is the wear. With 200 normal, 180 real and a limit of 400, they
        // stand at 0.45 and 0.5.
        normal.fillFrom(car.RealTopSpeed(), worn, car.RealNosSpeed(), car.RealHandle(), maxAcc);
        showNormal(loss);
    }
    gain.fillFrom(car.RealTopSpeed(), worn, car.RealNosSpeed(), car.RealHandle(), 1);
}
