// The parts of cars: how they are found, who owns them, what fits together.

#include <climits>

#include "core/LocalDB.h"
#include "core/XUser.h"
#include "core/config/CarCatalogue.h"
#include "core/config/XGameConfigs.h"
#include "engine/Maths.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "garage/GarageState.h"
#include "garage/ModParameter.h"
#include "garage/workshop/SingleModData.h"
#include "online/OnlineState.h"

using namespace catalogue;
using Car = XGameConfigs::Car;
using ModConfig = XGameConfigs::ModConfig;

// Null when there are no cars, so callers check the result first.
static const Car* carOf(const std::string& name) { return carAt(CarCatalogue::getCarIdxByName(name, 0)); }
// Ownership of these kinds is looked up under an empty car name in getSingleModDatas(), so a wheel
// once owned counts for every car.
static bool isShared(UpStateCar kind) {
    return kind == UpStateCar::WHEEL || kind == UpStateCar::NitroFx || kind == UpStateCar::License;
}
// A list that can be dressed and owned part by part: everything but paint.
static std::vector<const ModConfig*> fittings(UpStateCar kind, const Car* car) {
    // Paint and a missing car give an empty list. Callers rely on that: their loops do not run,
    // and look-ups by index end in null or -1.
    return car && kind != UpStateCar::COLOR ? partsOf(kind, *car) : std::vector<const ModConfig*>();
}

// Turns a save key into a position in the list of partsOf(). A key that is not found gives 0, the
// first part.
int GarageState::getModIdxBySaveKey(UpStateCar upState, const std::string& carName, int saveKey) {
    const Car* car = carOf(carName);
    if (!car) return 0;
    auto parts = partsOf(upState, *car);
    if (upState != UpStateCar::Decal) return positionOf(parts, saveKey, 0);
    const int shared = XGameConfigs::getNormalDecalCount();
    // This needs partsOf() to put all shared decals first, as many as getNormalDecalCount() says;
    // with fewer parts than that the range would be invalid.
    const std::vector own(parts.begin() + shared, parts.end());
    // The car's own decals are searched first, and only when a car was named. With 20 shared
    // decals, a key found second among the own ones has j = 1 and gives position 21.
    if (const int j = carName.empty() ? -1 : positionOf(own, saveKey, -1); j >= 0) return shared + j;
    // Cutting the list back to the shared decals keeps an empty car name from matching a decal of
    // the car that carOf() returned.
    parts.resize(static_cast<std::size_t>(shared));
    return positionOf(parts, saveKey, 0);
}

Color GarageState::getColorBySaveKey(int saveKey) {
    if (XGameConfigs::instance)
        for (const auto& paint : XGameConfigs::instance->normal_Color)
            if (paint.saveKey == saveKey) return paint.color;
    // A key that no paint has, or a missing configuration, ends here.
    return Color(1);
}

// decalIdx is used as a save key, not as a position. The result points into the configuration
// itself, so a change made through it is seen by everyone who reads that decal.
XGameConfigs::DecalModConfig* GarageState::getDecalModConfig(const std::string& carName, int decalIdx) {
    Car* car = carAt(getCarIdxByName(carName, 0));
    if (!car) return nullptr;
    auto& shared = XGameConfigs::instance->normal_Decal;
    int position = getModIdxBySaveKey(UpStateCar::Decal, carName, decalIdx);
    const int count = static_cast<int>(shared.size());
    // Positions run on from the shared list into the car's own. With 20 shared decals, position 21
    // is entry 21 - 20 = 1 of mod_Decal, while position 5 stays entry 5 of the shared list.
    const bool own = position >= count && !car->mod_Decal.empty();
    auto& list = own ? car->mod_Decal : shared;
    if (list.empty()) return nullptr;
    position = std::clamp(own ? position - count : position, 0, static_cast<int>(list.size()) - 1);
    return &list[static_cast<std::size_t>(position)];
}

std::shared_ptr<Sprite> GarageState::getModSprite(int carIdx, UpStateCar upState, int itemIdx) {
    // An index without a car falls back to the first car, and below an index outside the list
    // falls back to its first part. Null is left for paint, an empty list or a part without a
    // picture.
    const auto parts = fittings(upState, carAt(carIdx) ? carAt(carIdx) : carAt(0));
    if (parts.empty()) return nullptr;
    if (itemIdx < 0 || itemIdx >= static_cast<int>(parts.size())) itemIdx = 0;
    const std::string& picture = parts[static_cast<std::size_t>(itemIdx)]->sprite;
    return picture.empty() ? nullptr : Resources::load<Sprite>(picture);
}

// "Free" means not unlocked yet: the first such part ends the search with true.
bool GarageState::checkThisCarHasFreeMod(int carIdx, UpStateCar upState) {
    const Car* car = nearestCar(carIdx);
    // Decals of the car's own are looked up from kOwnDecals on: with 20 shared ones, position 21
    // is asked for as 10000 + 21 - 20 = 10001. For other kinds INT_MAX keeps each position below
    // the limit, so it is its own key. Without a car the count is 0 and car->name is not touched.
    const int shared = upState == UpStateCar::Decal ? XGameConfigs::getNormalDecalCount() : INT_MAX;
    const int count = static_cast<int>(fittings(upState, car).size());
    for (int p = 0; p < count; ++p)
        if (!LocalDB::isCarStateUnlocked(car->name, p < shared ? p : kOwnDecals + p - shared, upState)) return true;
    return false;
}

// Only a rear bumper and an exhaust restrict each other; any other pair goes together. Whichever
// of the two is fitted already, both cases end in the same question: does this bumper take this
// exhaust?
bool GarageState::checkCurModCanUseTagertMod(int carIdx, UpStateCar curEquipedUpState, int curEquipedModIdx,
                                             UpStateCar targetUpState, int targetModIdx) {
    const Car* car = nearestCar(carIdx);
    int bumper = 0, exhaust = 0;
    if (curEquipedUpState == UpStateCar::Exhaust && targetUpState == UpStateCar::BumpersR) {
        bumper = targetModIdx;
        exhaust = curEquipedModIdx;
    } else if (curEquipedUpState == UpStateCar::BumpersR && targetUpState == UpStateCar::Exhaust) {
        bumper = curEquipedModIdx;
        exhaust = targetModIdx;
    } else
        return true;
    // This check also makes the index below valid, since an unknown bumper key falls back to
    // position 0, which an empty list would not have.
    if (!car || car->mod_BumpersR.empty()) return false;
    const auto position = static_cast<std::size_t>(getModIdxBySaveKey(UpStateCar::BumpersR, car->name, bumper));
    // The bumper's key was turned into a position, but the exhaust is compared as it came, so
    // canUseExhausts has to hold the same kind of number that callers pass in.
    const auto& fitting = car->mod_BumpersR[position].canUseExhausts;
    return std::ranges::find(fitting, exhaust) != fitting.end();
}

// --- inventory

bool SingleModData::checkNewState() const { return unlocked && LocalDB::isInventoryItemNew(UpState, carName, saveKey); }

// Lists the parts of one kind for a car. Locked parts appear only when their display state is
// Normal; owned ones appear whatever it is. Position 0 counts as the default part and is left out
// unless asked for.
std::vector<SingleModData> GarageState::getSingleModDatas(UpStateCar upState, const std::string& carName,
                                                          bool includeDefaultMod) {
    std::vector<SingleModData> list;
    if (upState == UpStateCar::Decal) return list; // see getDecalModDatas
    const Car* car = carOf(carName);
    const std::string owner = !car || isShared(upState) ? "" : car->name;
    for (int p = 0; const ModConfig* part : fittings(upState, car)) {
        const bool owned = LocalDB::isCarStateUnlocked(owner, p, upState);
        if ((includeDefaultMod || p != 0) && (owned || part->displayState == XGameConfigs::DisplayState::Normal))
            list.push_back({owner, p, part->modName, part->saveKey, upState, owned, false});
        // The position moves on for skipped parts too, because ownership is looked up by it;
        // counting only the listed parts would shift the later ones.
        ++p;
    }
    return list;
}

// Lists the shared decals, then those of each car whose display state is Normal. Unlike the other
// parts, decals are looked up by save key here, and locked ones are listed as well.
std::vector<SingleModData> GarageState::getDecalModDatas(bool includeDefaultMod) {
    std::vector<SingleModData> list;
    if (!XGameConfigs::instance) return list;
    auto add = [&](const std::string& owner, int position, const ModConfig& decal) {
        const bool owned = LocalDB::isCarStateUnlocked(owner, decal.saveKey, UpStateCar::Decal);
        list.push_back({owner, position, decal.modName, decal.saveKey, UpStateCar::Decal, owned, false});
    };
    for (int p = 0; const auto& decal : XGameConfigs::instance->normal_Decal) {
        if (p != 0 || includeDefaultMod) add("", p, decal);
        ++p;
    }
    // Each car's own decals start again at the number of shared ones. With 20 shared, the first
    // own decal of every car gets position 20, so a position is unique only together with its
    // owner.
    for (const Car& car : cars())
        if (car.displayState == XGameConfigs::DisplayState::Normal)
            for (int position = XGameConfigs::getNormalDecalCount(); const auto& decal : car.mod_Decal)
                add(car.name, position++, decal);
    return list;
}

void GarageState::initMod() {
    for (const Car& car : cars()) {
        // Only cars whose flag is still set are initialised, and the flag is cleared along the
        // way, so a second call leaves their state alone.
        if (!LocalDB::getModInitState(car.name)) continue;
        LocalDB::updateModInitState(car.name, false);
        LocalDB::initCarCurState(car.name);
    }
}

void ModParameter::initPlayerMod(const std::string& carName) {
    // Without a name or a user the fields keep their earlier values.
    if (carName.empty() || !XUser::instance) return;
    auto fitted = [&](UpStateCar kind) { return LocalDB::getCarCurState(carName, kind); };
    // Paint is kept in the user's car data, the other parts in LocalDB.
    colorIdx = XUser::instance->GetCarData(CarCatalogue::getCarIdxByName(carName, 0)).carColor;
    wheelIdx = fitted(UpStateCar::WHEEL);
    bumpersFIdx = fitted(UpStateCar::BumpersF);
    bumpersRIdx = fitted(UpStateCar::BumpersR);
    exhaustIdx = fitted(UpStateCar::Exhaust);
    hoodIdx = fitted(UpStateCar::Hood);
    sideSkirtsIdx = fitted(UpStateCar::SideSkirts);
    tailIdx = fitted(UpStateCar::TAIL);
    decalIdx = fitted(UpStateCar::Decal);
    licenseIdx = fitted(UpStateCar::License);
    nitroFxIdx = fitted(UpStateCar::NitroFx);
    licenseStr = OnlineState::getPlayerName();
}
void ModParameter::dress(SceneObject* showModel, const std::string& carName, bool withNitro) const {
    // The parts go on in the order of this table. A new kind has to be added both here and in
    // initPlayerMod(), or it is either not read or not shown.
    const std::pair<UpStateCar, int> parts[] = {{UpStateCar::Decal, decalIdx},       {UpStateCar::COLOR, colorIdx},
                                                {UpStateCar::WHEEL, wheelIdx},       {UpStateCar::BumpersF, bumpersFIdx},
                                                {UpStateCar::BumpersR, bumpersRIdx}, {UpStateCar::Exhaust, exhaustIdx},
                                                {UpStateCar::Hood, hoodIdx},         {UpStateCar::SideSkirts, sideSkirtsIdx},
                                                {UpStateCar::TAIL, tailIdx},         {UpStateCar::License, licenseIdx}};
    for (const auto& [kind, part] : parts) GarageState::setCarMod(kind, part, showModel, true, carName);
    if (withNitro) GarageState::setCarMod(UpStateCar::NitroFx, nitroFxIdx, showModel, true, carName);
}

// Spare: nothing in the game calls these.

static constexpr SingleModData ModData::*kBodyParts[] = {&ModData::hood,    &ModData::bumperF,    &ModData::bumperR,
                                                         &ModData::exhaust, &ModData::sideSkirts, &ModData::spoiler};
// Runs parallel to kBodyParts: the same index has to mean the same part in both, as spoiler and
// TAIL do at index 5. getModDatas() would otherwise file parts under the wrong member.
static constexpr UpStateCar kBodyKinds[] = {UpStateCar::Hood,    UpStateCar::BumpersF,   UpStateCar::BumpersR,
                                            UpStateCar::Exhaust, UpStateCar::SideSkirts, UpStateCar::TAIL};

// The way back from getModIdxBySaveKey(), except that an index outside the list, and any index for
// paint, gives -1.
int GarageState::getGetModSaveKeyByIdx(UpStateCar upState, const std::string& carName, int modIdx) {
    const auto parts = fittings(upState, carOf(carName));
    return modIdx >= 0 && modIdx < static_cast<int>(parts.size()) ? parts[static_cast<std::size_t>(modIdx)]->saveKey : -1;
}

int GarageState::getDefDecalIdx(const std::string& carName) {
    const Car* car = carOf(carName);
    if (!car) return 0;
    const bool own = car->defaultDecal.decalType == XGameConfigs::DecalType::Special;
    // A special decal is moved into the range of the car's own: index 2 becomes 10002, while a
    // shared one stays 2.
    return car->defaultDecal.defaultDecalIdx + (own ? kOwnDecals : 0);
}

bool GarageState::isUseCarDecalColor(int carIdx, int decalIdx) {
    const Car* car = nearestCar(carIdx);
    const auto* decal = car ? getDecalModConfig(car->name, decalIdx) : nullptr;
    return decal && decal->decalProperty.useDecalColor;
}

std::string GarageState::getModName(UpStateCar upState) {
    switch (upState) {
    case UpStateCar::TAIL:
        return "Spoiler";
    case UpStateCar::WHEEL:
        return "Wheel";
    case UpStateCar::NitroFx:
        return "Nitro";
    case UpStateCar::COLOR:
        return "";
    default:
        return std::string(nameOf(upState));
    }
}

// Builds sets of body parts, one for each position in a car's hood list, and keeps those with at
// least one unlocked part. A car that is not unlocked starts at position 1, without its default
// set.
std::vector<ModData> GarageState::getModDatas() {
    std::vector<ModData> rows;
    for (const Car& car : cars())
        for (int i = LocalDB::isCarUnlocked(-1, car.name) ? 0 : 1; i < static_cast<int>(car.mod_Hood.size()); ++i) {
            ModData row{car.name, i, {}, {}, {}, {}, {}, {}};
            for (std::size_t k = 0; k < std::size(kBodyKinds); ++k) {
                const auto parts = partsOf(kBodyKinds[k], car);
                // A kind with fewer parts than there are hoods leaves its place in the set empty:
                // with 4 hoods and 3 exhausts, the set at position 3 has no exhaust.
                if (i >= static_cast<int>(parts.size())) continue;
                const ModConfig* part = parts[static_cast<std::size_t>(i)];
                row.*kBodyParts[k] = {car.name,      i,
                                      part->modName, part->saveKey,
                                      kBodyKinds[k], LocalDB::isCarStateUnlocked(car.name, i, kBodyKinds[k]),
                                      false};
            }
            if (row.getUnlockedModCount() > 0) rows.push_back(std::move(row));
        }
    return rows;
}

int ModData::getUnlockedModCount() const {
    return static_cast<int>(std::ranges::count_if(kBodyParts, [this](auto part) { return (this->*part).unlocked; }));
}

// Counts unlocked parts only, since checkNewState() is false for a locked one.
int ModData::getNewStateCount() const {
    return static_cast<int>(std::ranges::count_if(kBodyParts, [this](auto part) { return (this->*part).checkNewState(); }));
}
