/*
 * Tells whether a scene or the models of a group of cars are at hand, and loads car models from
 * bundles that were downloaded before. checkCarRangeABExist picks the cars that lack a model,
 * fetches their bundles and runs getCarRangePrefab, which writes the model paths into the shared
 * car records. Further calls for a group that is loading wait in one list, which is emptied when
 * the load ends.
 */
#include "content/ContentState.h"

#include <algorithm>
#include <map>

#include "content/AssetBundleTool.h"
#include "core/services/VornSdk.h"
#include "engine/World.h"

namespace {

using Cars = std::vector<XGameConfigs::Car*>;

bool isLoaded(const XGameConfigs::Car& car) { return !car.standard.empty() && !car.lowpoly.empty(); }

std::map<std::string, std::vector<Action>> waiting; // for the models of a group that loads already

// Takes the models out of the loaded bundles. The configuration's records last as long as the program.
Task getCarRangePrefab(AssetBundleTool* tool, Cars cars, std::function<void(float)> progress, Action complete) {
    // Counts two models a car, also those that were there already, so the progress ends at 1: with
    // 3 cars a step is 1/6.
    float done = 0;
    for (XGameConfigs::Car* car : cars) {
        const std::pair<std::string*, std::string> models[] = {{&car->standard, car->carShowPrefabName},
                                                               {&car->lowpoly, car->carRacePrefabName}};
        for (const auto& [place, asset] : models) {
            if (place->empty())
                co_await tool->GetPrefabByName(car->abName, asset, [place = place](const std::string& path) { *place = path; });
            callIfSet(progress, ++done / (2 * static_cast<float>(cars.size())));
        }
        // A car that still lacks a model keeps its bundle open.
        if (isLoaded(*car)) tool->UnloadNormalAB(tool->GetABFullName(car->abName), false, true);
    }
    callIfSet(complete);
}

} // namespace

bool ContentState::checkCarRangeABExist(const std::string& abGroupName, const Cars& carList, const BoolAction& checkComplete,
                                        const std::function<void(float)>& loadingProgress, const Action& loadCompleteAction,
                                        bool) {
    Cars missing; // a class may have cars of both kinds
    std::ranges::copy_if(carList, std::back_inserter(missing),
                         [](const XGameConfigs::Car* car) { return car && !isLoaded(*car); });
    AssetBundleTool* tool = missing.empty() ? nullptr : AssetBundleTool::wanted();
    // Without a tool nothing more can be loaded, so this counts as done too.
    if (!tool) {
        callIfSet(loadCompleteAction);
        callIfSet(checkComplete, true);
        return true;
    }
    std::vector<std::string> names;
    for (const XGameConfigs::Car* car : missing) names.push_back(car->abName);
    auto& loading = loadingLocalABGroupNameList;
    if (std::ranges::find(loading, abGroupName) != loading.end()) {
        // The load under way will run this action; the progress function of this call is not used.
        waiting[abGroupName].push_back(loadCompleteAction);
    } else if (!tool->CheckABAllDownloaded(names)) {
        // A bundle is still to be downloaded, which is not started here: the action runs and the
        // answer is false.
        callIfSet(loadCompleteAction);
    } else {
        loading.push_back(abGroupName);
        waiting[abGroupName].push_back(loadCompleteAction);
        // Both lists let go of the group before the actions run, so an action may ask for the same
        // group again and start a new load without disturbing this loop.
        const Action end = [abGroupName] {
            std::erase(loadingLocalABGroupNameList, abGroupName);
            if (auto heard = waiting.extract(abGroupName))
                for (const Action& action : heard.mapped()) callIfSet(action);
        };
        // The models are looked for whatever the fetch reports, because that coroutine calls end,
        // and without end the group would count as loading for good.
        tool->fetch(
            names, abGroupName, {}, [=](bool) { tool->run(getCarRangePrefab(tool, missing, loadingProgress, end)); }, true, 15);
    }
    callIfSet(checkComplete, false);
    return false;
}

bool ContentState::CheckSceneHasDownloaded(const std::string& sceneName) {
    if (World::hasScene(sceneName)) return true;
    const std::string* bundle = XGameConfigs::instance ? XGameConfigs::instance->getSceneABName(sceneName) : nullptr;
    AssetBundleTool* tool = bundle ? AssetBundleTool::wanted() : nullptr;
    return tool && tool->CheckABAllDownloaded({*bundle});
}

bool ContentState::onLocalNetwork() { return VornSdk::IsNetworkConnected() && !onMobileData; }

// Spare: nothing in the game calls these.

int ContentState::getBestCarHasDownLoaded() {
    const auto& cars = XGameConfigs::instance->cars;
    // The test comes before the decrement, so the unsigned index stops at 0: 3 cars give 2, 1, 0.
    for (std::size_t i = cars.size(); i-- > 0;)
        if (!cars[i].standard.empty()) return static_cast<int>(i);
    return 0;
}
