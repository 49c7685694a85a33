#pragma once
// Brings one bundle into the game: from the cache folder, or over the network into a partial file that a later try goes on with.
// What arrives has the length and SHA-256 that the list names, or it is refused.

#include <functional>
#include <memory>
#include <string>

#include "content/LoadedBundle.h"
#include "core/Action.h"
#include "engine/Names.h"
#include "engine/Task.h"

class AssetBundleGroup;

enum class ABDownloadState { None, Downloading, Downloaded };
enum class CheckABSizeState { None, Checking, CheckSuccess, CheckFailed };

class AssetBundleDownloadHelper {
public:
    using Ptr = std::shared_ptr<AssetBundleDownloadHelper>;
    using GroupPtr = std::shared_ptr<AssetBundleGroup>;

    std::shared_ptr<LoadedBundle> ab;
    ABDownloadState abDownloadState = ABDownloadState::None;
    CheckABSizeState abSizeCheckedState = CheckABSizeState::None;
    int abSize = 0;
    bool autoLoaded = false, supportRange = false, downloadingCancel = false;

    // The tasks run on the manager. No completion when another loader has the bundle already, or after a cancel.
    static Task LoadABByNameAsync(Ptr self, std::string abName, Action completeAction, GroupPtr abGroup, bool autoLoad,
                                  int timeoutSecond, bool containsSavedFileSize);
    static Task GetABSizeByNameAsync(Ptr self, std::string abName, int timeoutSecond, bool containsSavedFile);
    void ForceStopDownloading() { downloadingCancel = true; }

private:
    enum class Outcome { Done, Failed, DiskFailed, Cancelled };
    class Transfer;
    Task load(const std::string& abName, bool& loaded);
    void DownloadFailed(const std::string& abName, AssetBundleGroup& group, Outcome outcome);
    static inline int curLoadingLocalABCount = 0; // at most 3
};
