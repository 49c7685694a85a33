#pragma once
// Cars and tracks that are not built in. Used as XGlobal::CheckSceneHasDownloaded and so on.

#include <string>
#include <vector>

#include "core/Action.h"
#include "core/config/XGameConfigs.h"

struct ContentState {
    static inline bool userPausedPreDownloading = false;
    static inline bool onMobileData = false; // no computer tells: a switch for tests
    static inline int predownloadFailedTimes = 0, predownloadTimeoutSeconds = 300;
    static inline std::string LocalAbName = "Android@v1";
    static inline std::vector<std::string> loadingLocalABGroupNameList; // classes whose models are being loaded

    // True when the cars' models stand ready. Those that were fetched are loaded; `loadCompleteAction` runs once, when there is
    // nothing more to load.
    static bool checkCarRangeABExist(const std::string& abGroupName, const std::vector<XGameConfigs::Car*>& carList,
                                     const BoolAction& checkComplete, const std::function<void(float)>& loadingProgress,
                                     const Action& loadCompleteAction, bool asyncLoadPrefab);
    static bool CheckSceneHasDownloaded(const std::string& sceneName);

    // --- fetched in the background: tracks of the chapters ahead, then cars around the player's licence, one group at a time
    static void CheckPreDownload();
    static void CancelPreDownload(); // stops what is on its way
    // Every end of a track's or a class's turn: frees its place, and tells the screens a second later.
    static void CancelPreDownloadScene();
    static void CancelPreDownloadCar();
    static bool isPreDownloading();
    static float GetPreDownloadProgress(); // 0..1; -1: nothing is fetched
    static int GetTotalPreABSize();        // bytes
    static int GetPreDownloadedABSize();   // bytes; -1: nothing is fetched
    static bool onLocalNetwork();          // online, and not at the cost of mobile data

    // Spare: nothing in the game calls these.
    static int getBestCarHasDownLoaded(); // index of the last car whose model is here
};
