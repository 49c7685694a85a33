#include "content/ContentState.h"

#include "content/AssetBundleTool.h"
#include "engine/World.h"

// NOT BUILT YET: everything is built in.
bool ContentState::checkCarRangeABExist(const std::string&, const std::vector<XGameConfigs::Car*>&, const BoolAction&,
                                        const std::function<void(float)>&, const Action& loadCompleteAction, bool) {
    callIfSet(loadCompleteAction);
    return true;
}
bool ContentState::CheckSceneHasDownloaded(const std::string& sceneName) { return World::hasScene(sceneName); }

void AssetBundleTool::LoadABByNamesAsync(const std::vector<std::string>&, const std::string&, Action, BoolAction completeAction,
                                         bool, int, bool) {
    callIfSet(completeAction, false);
}

Task AssetBundleTool::GetPrefabByName(std::string, std::string, TextAction completeAction) {
    co_await nextFrame();
    callIfSet(completeAction, "");
}
