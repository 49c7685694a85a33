/*
 * Follows a set of bundles through loaders that sit in AssetBundleTool's maps by full name, so a
 * group itself keeps names, counts and flags but no loader. LoadAB or GetABSize has to come first:
 * it registers the group under its name, resolves the needs and starts what is not under way yet.
 * CheckGroupDownloadProgress or CheckGetABSizeComplete then looks at the maps frame by frame until
 * the set has ended. A shared_ptr must own the group, because it hands itself to the map and to
 * its loaders.
 */
#include "content/AssetBundleGroup.h"

#include <algorithm>

#include "content/AssetBundleTool.h"
#include "core/services/Analytics.h"
#include "engine/Clock.h"

void AssetBundleGroup::LoadAB(const std::vector<std::string>& fullNames, const std::string& abGroupName, bool autoLoad,
                              int timeoutSecond, bool containsSavedFileSize) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    groupName = abGroupName;
    autoLoaded = autoLoad;
    // Stopped before it began: no loader will run that could report an end, so the flag itself
    // makes the watcher finish with a failure at its first test.
    if (downloadingCancel) {
        downFailed = true;
        return;
    }
    // Nothing starts while the name is taken. LoadABByNamesAsync therefore erases a failed group
    // before it makes the next one under that name.
    if (!tool.downloadABGroupCache.try_emplace(abGroupName, shared_from_this()).second) return;
    dependencies = tool.withNeeds(fullNames);
    StartLoad(autoLoad, timeoutSecond, containsSavedFileSize);
}

void AssetBundleGroup::StartLoad(bool autoLoad, int timeoutSecond, bool containsSavedFileSize) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    totalDownloadedABSize = lastCheckSpeedDownloadSize = 0;
    // Starts the clock together with the byte counts, so the first speed covers this load alone.
    lastCheckSpeedTime = Clock::realTime();
    const auto names = dependencies; // a bundle that fails at once may end the group
    for (auto name = names.rbegin(); name != names.rend(); ++name) {
        auto found = tool.downloadHandlerCache.find(*name);
        if (found != tool.downloadHandlerCache.end()) {
            const AssetBundleDownloadHelper& loader = *found->second;
            // Finished but holding no bundle, as after UnloadNormalAB with unloadAll and without
            // removeCache. Such a loader is replaced even when its flags would suit this request.
            const bool lost = loader.abDownloadState == ABDownloadState::Downloaded && !loader.ab;
            if (!lost && (!autoLoad || loader.autoLoaded)) continue;
            if (!lost && loader.abDownloadState == ABDownloadState::Downloading) continue; // see GetGroupDownloadProgress
            // The old entry has to go first, since a new loader gives way when another one has the
            // bundle already.
            tool.downloadHandlerCache.erase(found);
        }
        tool.run(AssetBundleDownloadHelper::LoadABByNameAsync(std::make_shared<AssetBundleDownloadHelper>(), *name, {},
                                                              shared_from_this(), autoLoad, timeoutSecond,
                                                              containsSavedFileSize));
    }
}

// Counts afresh and may change state on the way: a loader that is gone can set downFailed, and a
// bundle that was fetched but not loaded gets a new loader. With 3 of 4 bundles done it returns
// 0.75; 4 of 4 divides to exactly 1, the value the watcher waits for. A group without bundles
// counts as done.
float AssetBundleGroup::GetGroupDownloadProgress() {
    if (dependencies.empty()) return 1;
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    downloadedCount = 0;
    for (const std::string& name : dependencies) {
        const auto found = tool.downloadHandlerCache.find(name);
        if (found == tool.downloadHandlerCache.end()) {
            // It failed under another group, or it was loaded and let go of.
            if (tool.isSaved(name) && !autoLoaded)
                ++downloadedCount;
            else
                downFailed = true;
        } else if (found->second->abDownloadState == ABDownloadState::Downloaded) {
            if (autoLoaded && !found->second->ab) { // another group fetched it without loading it
                tool.downloadHandlerCache.erase(found);
                tool.run(AssetBundleDownloadHelper::LoadABByNameAsync(std::make_shared<AssetBundleDownloadHelper>(), name, {},
                                                                      shared_from_this(), true, 15, false));
                // Not counted yet: the share stays below 1 until the new loader has finished too.
                continue;
            }
            ++downloadedCount;
        }
    }
    return groupProgress = static_cast<float>(downloadedCount) / static_cast<float>(dependencies.size());
}

bool AssetBundleGroup::CheckABDownloaded(const std::string& abName) const {
    const AssetBundleTool& tool = *AssetBundleTool::Instance;
    const auto found = tool.downloadHandlerCache.find(tool.GetABFullName(abName));
    return found != tool.downloadHandlerCache.end() && found->second->abDownloadState == ABDownloadState::Downloaded;
}

// The task holds the group by shared_ptr, so it lives on while the task sleeps between frames,
// even if the map drops it. groupProgress is tested before a new count: once it has reached 1, a
// later watcher ends at once and is not failed by bundles unloaded since. The action receives true
// for failure.
Task AssetBundleGroup::CheckGroupDownloadProgress(std::shared_ptr<AssetBundleGroup> self, BoolAction failedAction) {
    while (!self->downFailed && self->groupProgress < 1 && self->GetGroupDownloadProgress() < 1) co_await nextFrame();
    callIfSet(failedAction, self->downFailed);
}

void AssetBundleGroup::GetABSize(const std::vector<std::string>& fullNames, const std::string& abGroupName, bool forceCheck,
                                 int timeoutSecond, bool containsSavedFile) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    groupName = abGroupName;
    if (!tool.abSizeGroupCache.try_emplace(abGroupName, shared_from_this()).second) return;
    allCheckedState = CheckABSizeState::Checking;
    dependencies = tool.withNeeds(fullNames);
    for (const std::string& name : dependencies) {
        const auto found = tool.abSizeHandlerCache.find(name);
        if (found != tool.abSizeHandlerCache.end()) {
            // An answer or a running probe is shared with other groups; a failed one is asked
            // again, and forceCheck asks again whatever the state.
            if (!forceCheck && found->second->abSizeCheckedState != CheckABSizeState::CheckFailed) continue;
            tool.abSizeHandlerCache.erase(found);
        }
        tool.run(AssetBundleDownloadHelper::GetABSizeByNameAsync(std::make_shared<AssetBundleDownloadHelper>(), name,
                                                                 timeoutSecond, containsSavedFile));
    }
}

// Reports once, when the last bundle has answered, and stores total and state first so that later
// requests can be served from the group. An empty group reports false and 0 at once.
Task AssetBundleGroup::CheckGetABSizeComplete(std::shared_ptr<AssetBundleGroup> self, SizeAction completeAction) {
    if (self->dependencies.empty()) {
        callIfSet(completeAction, false, 0);
        co_return;
    }
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    for (;;) {
        std::size_t answered = 0, good = 0;
        int total = 0;
        for (const std::string& name : self->dependencies) {
            const auto found = tool.abSizeHandlerCache.find(name);
            if (found == tool.abSizeHandlerCache.end()) continue;
            const AssetBundleDownloadHelper& probe = *found->second;
            // Relies on the order of the enum: None and Checking lie below CheckSuccess, while
            // CheckFailed lies above it and counts as an answer.
            if (probe.abSizeCheckedState < CheckABSizeState::CheckSuccess) continue;
            ++answered;
            total += probe.abSize;
            good += probe.abSizeCheckedState == CheckABSizeState::CheckSuccess;
        }
        if (answered == self->dependencies.size()) {
            // One failed probe makes the whole result a failure, though the total is still handed
            // on. Of 3 bundles with 2 good answers, good is 2 and answered is 3, so success is
            // false.
            const bool success = good == answered;
            self->checkedTotalABSize = total;
            self->allCheckedState = success ? CheckABSizeState::CheckSuccess : CheckABSizeState::CheckFailed;
            callIfSet(completeAction, success, total);
            co_return;
        }
        co_await nextFrame();
    }
}

void AssetBundleGroup::StartRangeDownloading(int downloadedSize) {
    totalDownloadedABSize += downloadedSize;
    // Moves the baseline along with the total, or bytes from an earlier try would pass for speed.
    // With 5000 bytes already there, the next call of GetDownloadingSpeed sees a growth of 0 and
    // not of 5000.
    lastCheckSpeedDownloadSize = totalDownloadedABSize;
    lastCheckSpeedTime = Clock::realTime();
}

// Each call starts a new interval, so two callers would split the growth between them. 300000
// bytes in half a second give 600000. Without growth, or before the clock was started, the result
// is 0.
float AssetBundleGroup::GetDownloadingSpeed() {
    const double now = Clock::realTime(), elapsed = now - lastCheckSpeedTime;
    const int grown = totalDownloadedABSize - lastCheckSpeedDownloadSize;
    const bool known = elapsed > 0 && lastCheckSpeedTime > 0 && grown > 0;
    lastCheckSpeedTime = now;
    lastCheckSpeedDownloadSize = totalDownloadedABSize;
    return known ? static_cast<float>(grown / elapsed) : 0;
}

void AssetBundleGroup::ForceStopDownloading() {
    // downFailed ends the watcher at its next test without waiting for the loaders;
    // downloadingCancel keeps a later LoadAB on this group from starting.
    downloadingCancel = downFailed = true;
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    for (const std::string& name : dependencies)
        if (const auto found = tool.downloadHandlerCache.find(name); found != tool.downloadHandlerCache.end())
            found->second->ForceStopDownloading();
    std::string key = groupName;
    std::ranges::replace(key, '@', '_');
    AnalyticsState::TrackEvent_Pim("DownloadAB", key, "DownloadCancel");
}

// Spare: nothing in the game calls these.

int AssetBundleGroup::GetGroupDownloadedCount() {
    // -1 means that nothing was counted yet. Later calls return the last count without a new one.
    if (downloadedCount < 0) GetGroupDownloadProgress();
    return downloadedCount;
}
