/*
 * Builds one CarData for each configured car and turns levels into driving figures. The player's
 * cars take bought levels, wear and fitted parts from StoreCars and CarCatalogue; an opponent's
 * car takes its levels from its Racer record. The stat methods compute afresh from cfg and the
 * stored levels at each call, so after a purchase or wear the update methods must run before the
 * figures change. The configuration has to be loaded first and its car list must stay in place,
 * because each CarData points into it.
 */
#include "core/XUser.h"

#include "core/config/CarCatalogue.h"
#include "core/store/StoreCars.h"

namespace {

using Gain = float XGameConfigs::*;

// Linear in the level, and a negative level goes below the base: base 200 with 5 per level gives
// 215 at level 3 and 190 at level -2.
float stat(float base, Gain perLevel, int level) { return base + XGameConfigs::instance->*perLevel * static_cast<float>(level); }

// One price per upgrade step, so the number of prices is the top level. An unknown car gives 0,
// which makes its Max figures equal the base.
int maxLevel(int index) {
    const XGameConfigs::Car* car = XGameConfigs::carAt(index);
    return car ? static_cast<int>(car->upgradePrices.size()) : 0;
}

} // namespace

XUser::XUser() {
    instance = this;
    // Without a configuration the object is still the instance, but cars stays empty and
    // GetCarData has no valid index.
    if (!XGameConfigs::instance) return;
    // By reference, because CarData keeps the address and works out its index from it; a copy
    // would give -1 and a dangling cfg.
    for (XGameConfigs::Car& car : XGameConfigs::instance->cars) cars.emplace_back(car);
}

// The index is the record's distance from the start of the list, or -1 for a record outside it. It
// must be set before updateCarProperty, which looks up the wear by it.
XUser::CarData::CarData(XGameConfigs::Car& cfgCar) : carName(cfgCar.name), carRange(cfgCar.carRangeId), cfg(&cfgCar) {
    auto& all = XGameConfigs::instance->cars;
    const bool listed = !all.empty() && &cfgCar >= &all.front() && &cfgCar <= &all.back();
    index = listed ? static_cast<int>(&cfgCar - all.data()) : -1;
    updateCarProperty();
    updateModData();
}

XUser::CarData::CarData(const XGameConfigs::Racer& racer) : index(CarCatalogue::getCarIdxByName(racer.carName, 0)) {
    cfg = &XGameConfigs::instance->cars.at(static_cast<std::size_t>(index));
    carName = cfg->name;
    carRange = cfg->carRangeId;
    // A positive performance overrides the racer's single levels and gives all four stats the same
    // level.
    if (racer.performance > 0)
        realTopSpeedLevel = realAccLevel = realNosSpeedLevel = realHandleLevel =
            CarCatalogue::getCarPerformanceLevel(index, racer.performance);
    else {
        realTopSpeedLevel = racer.topSpdLevel;
        realAccLevel = racer.accLevel;
        realNosSpeedLevel = racer.nosSpdLevel;
        realHandleLevel = racer.handleLevel;
    }
    // Equal levels mean no wear, so Normal and Real differ only where RealAcc clamps.
    normalTopSpeedLevel = realTopSpeedLevel;
    normalAccLevel = realAccLevel;
    normalNosSpeedLevel = realNosSpeedLevel;
    normalHandleLevel = realHandleLevel;
}

// Meant for the player's cars: it reads by car name, so on an opponent's record it would put the
// player's levels in place of the racer's.
void XUser::CarData::updateCarProperty() {
    normalTopSpeedLevel = StoreCars::getCarTopSpeedLevel(carName);
    normalAccLevel = StoreCars::getCarAccLevel(carName);
    normalNosSpeedLevel = StoreCars::getCarNosSpeedLevel(carName);
    normalHandleLevel = StoreCars::getCarHandleLevel(carName);
    // Added, not subtracted, so wear lowers a level only as a negative number: bought 1 with -3
    // gives -2.
    const int penalty = CarCatalogue::getCarReducedLevel(index);
    realTopSpeedLevel = normalTopSpeedLevel + penalty;
    realAccLevel = normalAccLevel + penalty;
    realNosSpeedLevel = normalNosSpeedLevel + penalty;
    realHandleLevel = normalHandleLevel + penalty;
}

void XUser::CarData::updateModData() {
    using Kind = StoreCars::UpStateCar;
    // Looks up one kind of part for this car; the opponent's constructor skips this, so its part
    // fields stay 0.
    auto fitted = [this](Kind kind) { return StoreCars::getCarCurState(carName, kind); };
    carWheel = fitted(Kind::WHEEL);
    carTail = fitted(Kind::TAIL);
    carColor = fitted(Kind::COLOR);
    carHood = fitted(Kind::Hood);
    carBumpersF = fitted(Kind::BumpersF);
    carBumpersR = fitted(Kind::BumpersR);
    carExhaust = fitted(Kind::Exhaust);
    carSideSkirts = fitted(Kind::SideSkirts);
    carDecal = fitted(Kind::Decal);
    carNitroFx = fitted(Kind::NitroFx);
    carLicense = fitted(Kind::License);
}

float XUser::CarData::RealTopSpeed() const { return stat(cfg->topSpeed, &XGameConfigs::topSpeedPerLevel, realTopSpeedLevel); }
float XUser::CarData::RealAcc() const {
    // The limits keep extreme levels from giving a zero or negative time. NormalAcc and MaxAcc
    // have no such limits.
    return maths::clamp(stat(cfg->acc, &XGameConfigs::accPerLevel, realAccLevel), 0.5f, 100.0f);
}
float XUser::CarData::RealNosSpeed() const { return stat(cfg->nosSpeed, &XGameConfigs::nosSpeedPerLevel, realNosSpeedLevel); }
float XUser::CarData::RealHandle() const { return stat(cfg->handle, &XGameConfigs::handlePerLevel, realHandleLevel); }
float XUser::CarData::NormalTopSpeed() const { return stat(cfg->topSpeed, &XGameConfigs::topSpeedPerLevel, normalTopSpeedLevel); }
float XUser::CarData::NormalAcc() const { return stat(cfg->acc, &XGameConfigs::accPerLevel, normalAccLevel); }
float XUser::CarData::NormalNosSpeed() const { return stat(cfg->nosSpeed, &XGameConfigs::nosSpeedPerLevel, normalNosSpeedLevel); }
float XUser::CarData::NormalHandle() const { return stat(cfg->handle, &XGameConfigs::handlePerLevel, normalHandleLevel); }
float XUser::CarData::MaxTopSpeed() const { return stat(cfg->topSpeed, &XGameConfigs::topSpeedPerLevel, maxLevel(index)); }
float XUser::CarData::MaxAcc() const { return stat(cfg->acc, &XGameConfigs::accPerLevel, maxLevel(index)); }
float XUser::CarData::MaxNosSpeed() const { return stat(cfg->nosSpeed, &XGameConfigs::nosSpeedPerLevel, maxLevel(index)); }
float XUser::CarData::MaxHandle() const { return stat(cfg->handle, &XGameConfigs::handlePerLevel, maxLevel(index)); }
float XUser::CarData::Performance() const {
    // The order here is acceleration, nitro, top speed, handling, unlike elsewhere in the class.
    // All are ints, so the compiler would not notice a swap.
    return CarCatalogue::calcCarPerformance(index, realAccLevel, realNosSpeedLevel, realTopSpeedLevel, realHandleLevel, false);
}
