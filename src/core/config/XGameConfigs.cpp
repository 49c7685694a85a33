/*
 * Fills the one configuration object and answers lookups on it. created claims the instance, keeps
 * the object across scenes and calls Init, which reads the main data file and then copies further
 * lists from their own assets. Only after that are the rooms told that the configuration is there.
 * The static lookups also work without an instance and then give null, 0 or the name they were
 * handed.
 */
#include "core/config/XGameConfigs.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/MatchKind.h"
#include "core/RoomCalls.h"
#include "core/config/BattlePassConfig.h"
#include "core/config/ConfigAsset.h"
#include "core/config/ConfigAssets.h"
#include "core/config/NormalModDataConfig.h"
#include "core/helpers/LogUtil.h"
#include "engine/Log.h"

REGISTER_COMPONENT(XGameConfigs);

// The rest comes from files of its own, see Init.
void XGameConfigs::describe(Describe& d) {
    using C = XGameConfigs;
    d.field("maxTopSpeed", &C::maxTopSpeed)
        .field("maxAcc", &C::maxAcc)
        .field("maxNosSpeed", &C::maxNosSpeed)
        .field("maxHandle", &C::maxHandle)
        .field("topSpeedPerLevel", &C::topSpeedPerLevel)
        .field("accPerLevel", &C::accPerLevel)
        .field("nosSpeedPerLevel", &C::nosSpeedPerLevel)
        .field("handlePerLevel", &C::handlePerLevel)
        .field("decalABGroupName", &C::decalABGroupName)
        .field("dynamicMaterial", &C::dynamicMaterial)
        .field("matchLevels", &C::matchLevels)
        .field("sceneABConfigList", &C::sceneABConfigList);
}

void XGameConfigs::created() {
    // A second object only logs a warning: it neither replaces the instance nor loads any data.
    if (instance && instance != this) {
        Log::routine("Already has XGameConfigs object.", LogType::Warning);
        return;
    }
    // Set before Init, so that whatever Init calls can already reach this object through instance.
    instance = this;
    object()->keepAcrossScenes();
    Init();
}

// The asset builder draws each part on its car.
static void namePartPictures(XGameConfigs::Car& car) {
    // Keeps the path up to the last slash: "cars/a/body" gives "cars/a/parts/". Without a slash
    // rfind returns npos, and substr then keeps the whole text.
    const std::string folder = car.standard.substr(0, car.standard.rfind('/')) + "/parts/";
    auto name = [&](auto& parts, const char* kind) {
        // Numbers are positions from 0, padded to two digits, so the third hood gets "Hood_02"
        // after the folder. A part with its own sprite keeps it but still uses up its number;
        // reordering parts therefore changes the generated names.
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i].sprite.empty()) parts[i].sprite = fmt::format("{}{}_{:02}", folder, kind, i);
    };
    name(car.mod_Spoiler, "Spoiler");
    name(car.mod_Hood, "Hood");
    name(car.mod_BumpersF, "Bumpers_F");
    name(car.mod_BumpersR, "Bumpers_R");
    name(car.mod_Exhaust, "Exhaust");
    name(car.mod_SideSkirts, "SideSkirts");
}

void XGameConfigs::Init() {
    LogUtil::LogStep("XGameConfigs Init");
    // This file is required and its absence throws. The assets below are optional: when one gives
    // null, its lists stay as they are.
    if (std::optional<DataNode> game = Resources::loadData("PIMData/GameConfigs"))
        Describe::of<XGameConfigs>().read(static_cast<Component*>(this), *game, {});
    else
        throw DataError("PIMData/GameConfigs.json: there is no such file");

    // battlePassEvent points into this list, so filling the list again makes an earlier pointer
    // invalid.
    if (auto seasons = BattlePassConfig::GetData()) battlePassEventDataConfig = seasons->GetCloneData();
    if (auto chests = ChestDataConfig::GetData()) {
        // Must come before the copy on the next line, which would otherwise be taken without the
        // computed percentages.
        ChestConfig::SetAllPercent(); // authors write the weights only
        chestConfig = chests->GetCloneData();
    }
    if (auto parts = NormalModDataConfig::GetData()) {
        normal_Wheel = parts->GetCloneData(StoreEnums::UpStateCar::WHEEL);
        normal_Decal = parts->GetCloneData_Decal();
        normal_License = parts->GetCloneData(StoreEnums::UpStateCar::License);
        normal_NitroFx = parts->GetCloneData(StoreEnums::UpStateCar::NitroFx);
        normal_Color = parts->GetCloneData_Color();
    }
    if (auto catalogue = CarDataConfig::GetData()) cars = catalogue->GetCloneData();
    // Works on the copies held here, by reference, so it has to follow the assignment of cars.
    for (Car& car : cars) namePartPictures(car);
    if (auto missions = TaskAndAchievementConfig::GetData()) {
        dailyTasks = missions->dailyTasks;
        achievements = missions->achievements;
        fixedDayTaskList = missions->fixedDayTasks;
        fixedWeekTaskList = missions->fixedWeekTasks;
        dayTaskPointRewardList = missions->dayHotPointRewards;
        weekTaskPointRewardList = missions->weekHotPointRewards;
    }
    // Stays behind all the loading above, so that the lists are filled when the rooms hear of it.
    RoomCalls::configured();
    Resources::releaseUnused();
}

XGameConfigs::Car* XGameConfigs::carAt(int idx) {
    // The test for a negative index comes before the cast to size_t, which would turn -1 into a
    // huge number.
    const bool known = instance && idx >= 0 && idx < static_cast<int>(instance->cars.size());
    // The pointer leads into the vector and holds only until cars is assigned or resized.
    return known ? &instance->cars[static_cast<std::size_t>(idx)] : nullptr;
}

int XGameConfigs::getNormalDecalCount() { return instance ? static_cast<int>(instance->normal_Decal.size()) : 0; }

// Searches in list order and the first entry with that scene name wins. The result points into the
// list, so do not keep it past a change of the list.
const std::string* XGameConfigs::getSceneABName(const std::string& sceneName) const {
    auto found = std::ranges::find(sceneABConfigList, sceneName, &ABSceneConfig::sceneName);
    return found == sceneABConfigList.end() ? nullptr : &found->abName;
}

// Falls back to the name passed in when there is no configuration, no such car or an empty
// showName.
std::string XGameConfigs::carShowName(const std::string& carName) {
    if (!instance) return carName;
    for (const Car& car : instance->cars)
        if (car.name == carName) return car.showName.empty() ? carName : car.showName;
    return carName;
}
// An index out of range gives "", as there is no name to fall back on.
std::string XGameConfigs::carShowName(int carIdx) {
    const Car* car = carAt(carIdx);
    return car ? carShowName(car->name) : "";
}

// Spare: nothing in the game calls these.

std::string XGameConfigs::GetMatchTypeName(int t) {
    // A number without an enum name is sorted out first, so MatchKind::of is asked only about
    // named types.
    const bool known = !nameOf(static_cast<MatchType>(t)).empty();
    return known ? MatchKind::of(static_cast<MatchType>(t)).title : "";
}
