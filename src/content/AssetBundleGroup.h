#pragma once
// Some bundles and all that they need, fetched, loaded or measured together.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "content/AssetBundleDownloadHelper.h"

class AssetBundleGroup : public std::enable_shared_from_this<AssetBundleGroup> {
public:
    using SizeAction = std::function<void(bool success, int bytes)>;

    bool downFailed = false; // a bundle failed, or the group was stopped
    bool diskFailed = false; // because it could not be written
    bool autoLoaded = false;
    CheckABSizeState allCheckedState = CheckABSizeState::None;

    void LoadAB(const std::vector<std::string>& fullNames, const std::string& abGroupName, bool autoLoad, int timeoutSecond,
                bool containsSavedFileSize);
    void GetABSize(const std::vector<std::string>& fullNames, const std::string& abGroupName, bool forceCheck, int timeoutSecond,
                   bool containsSavedFile);
    static Task CheckGroupDownloadProgress(std::shared_ptr<AssetBundleGroup> self, BoolAction failedAction);
    static Task CheckGetABSizeComplete(std::shared_ptr<AssetBundleGroup> self, SizeAction completeAction);

    float GetGroupDownloadProgress();                        // share of the bundles that are done
    bool CheckABDownloaded(const std::string& abName) const; // a loader has finished it
    int GetCheckedABTotalSize() const { return checkedTotalABSize; }
    int GetTotalDownloadedSize() const { return totalDownloadedABSize; }
    float GetDownloadingSpeed(); // bytes per second since the last call
    const std::string& GetGroupName() const { return groupName; }

    void ABDownloadingCallBack(int downloadedDeltaSize) { totalDownloadedABSize += downloadedDeltaSize; }
    void StartRangeDownloading(int downloadedSize); // so much is there already
    void ForceStopDownloading();

    // Spare: nothing in the game calls these.
    int GetGroupDownloadedCount();
    int GetGroupTotalDownloadingCount() const { return static_cast<int>(dependencies.size()); }

private:
    void StartLoad(bool autoLoad, int timeoutSecond, bool containsSavedFileSize);

    std::vector<std::string> dependencies; // full names
    std::string groupName;
    float groupProgress = 0;
    int downloadedCount = -1, checkedTotalABSize = 0, totalDownloadedABSize = 0, lastCheckSpeedDownloadSize = 0;
    double lastCheckSpeedTime = -1;
    bool downloadingCancel = false;
};
