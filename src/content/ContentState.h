#pragma once
// Cars and tracks that are not built in. Used as XGlobal::CheckSceneHasDownloaded and so on.

#include <string>
#include <vector>

#include "core/Action.h"
#include "core/XGameConfigs.h"

struct ContentState {
    static inline bool canPreDownlaodInMobileData = false, userPausedPreDownloading = false;
    static inline int predownloadFailedTimes = 0, predownloadTimeoutSeconds = 300;
    static inline std::string LocalAbName = "Android@v1";
    static inline std::vector<std::string> loadingLocalABGroupNameList;

    // True when the cars' models stand ready or are not on the device; `loadCompleteAction` has run then.
    static bool checkCarRangeABExist(const std::string& abGroupName, const std::vector<XGameConfigs::Car*>& carList,
                                     const BoolAction& checkComplete, const std::function<void(float)>& loadingProgress,
                                     const Action& loadCompleteAction, bool asyncLoadPrefab);
    static bool CheckSceneHasDownloaded(const std::string& sceneName);
    static bool isPreDownloading() { return false; }    // NOT BUILT YET: a group is fetched in the background
    static float GetPreDownloadProgress() { return 0; } // NOT BUILT YET: 0..1
    static void CheckPreDownload() {}                   // NOT BUILT YET
};
