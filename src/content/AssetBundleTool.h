#pragma once

#include <string>
#include <vector>

#include "core/Action.h"
#include "engine/Component.h"

// The content bundles on this device. NOT BUILT YET: everything is built in, nothing can be fetched.
class AssetBundleTool : public Component {
public:
    static inline Ref<AssetBundleTool> Instance;
    void Init(Action completeaction) { callIfSet(completeaction); }
    virtual void LoadABByNamesAsync(const std::vector<std::string>& abNames, const std::string& abGroupName, Action startSuccess,
                                    BoolAction completeAction, bool autoLoad, int timeoutSecond, bool containsSavedFileSize);
    virtual void UnloadSceneAb(const std::string& /*abName*/, const std::string& /*abGroupName*/, bool /*unloadAll*/,
                               bool /*removeCache*/) {}
    // Hands the resource path of one asset to the action; "" when the bundles don't have it.
    Task GetPrefabByName(std::string abName, std::string objName, TextAction completeAction);
    static std::string CurABVersion() { return ""; }
    static void parseABData(const std::string& /*extraData*/) {}
};
