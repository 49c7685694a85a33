#include "content/AssetBundleDownloadHelper.h"

#include <algorithm>
#include <chrono>
#include <future>

#include <fmt/format.h>

#include "content/AssetBundleGroup.h"
#include "content/AssetBundleTool.h"
#include "content/ContentState.h"
#include "core/services/Analytics.h"
#include "core/store/StorePlayer.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Files.h"
#include "engine/io/Hash.h"
#include "engine/io/Http.h"

namespace {

constexpr std::int64_t kFetchedAgain = 5120; // bytes before the end of a partial file

void report(const std::string& abName, const char* step) {
    std::string key = abName;
    std::ranges::replace(key, '@', '_');
    AnalyticsState::TrackEvent_Pim("DownloadAB", key, step);
}

void reportOnce(const std::string& abName, const char* step, bool (*known)(const std::string&),
                void (*remember)(const std::string&, bool)) {
    std::string key = abName;
    std::ranges::replace(key, '@', '_');
    if (known(key)) return;
    remember(key, true);
    report(abName, step);
}

// Read and reckoned beside the game: a track has many megabytes.
bool isGenuine(const std::filesystem::path& file, const BundleEntry& entry) {
    const auto bytes = Folder(file.parent_path()).read(file.filename().string());
    return bytes && static_cast<int>(bytes->size()) == entry.size && hash::sha256(*bytes) == entry.sha256;
}

struct Check {
    std::future<bool> answer;
    Check(const std::filesystem::path& file, const BundleEntry& entry)
        : answer(std::async(std::launch::async, isGenuine, file, entry)) {}
    bool done() const { return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
};

// One of the places for loads from a file.
struct LoadPlace {
    int& taken;
    explicit LoadPlace(int& count) : taken(++count) {}
    ~LoadPlace() { --taken; }
};

} // namespace

Task AssetBundleDownloadHelper::LoadABByNameAsync(Ptr self, std::string abName, Action completeAction, GroupPtr abGroup,
                                                  bool autoLoad, int timeoutSecond, bool containsSavedFileSize) {
    AssetBundleTool& tool = *AssetBundleTool::Instance; // it runs this task
    if (!abGroup) {
        callIfSet(completeAction);
        co_return;
    }
    if (!tool.downloadHandlerCache.try_emplace(abName, self).second) co_return;
    self->autoLoaded = autoLoad;
    if (tool.isSaved(abName)) {
        if (!autoLoad && containsSavedFileSize)
            abGroup->StartRangeDownloading(
                static_cast<int>(std::max<std::int64_t>(0, Files::persistent().length(tool.saved(abName)))));
    } else {
        self->abDownloadState = ABDownloadState::Downloading;
        Outcome outcome = Outcome::Failed;
        co_await self->fetch(abName, *abGroup, timeoutSecond, outcome);
        if (outcome != Outcome::Done) {
            self->DownloadFailed(abName, *abGroup, outcome);
            if (outcome == Outcome::Cancelled) co_return;
            report(abName, "DownloadFailed");
            ++ContentState::predownloadFailedTimes;
            callIfSet(completeAction);
            co_return;
        }
        reportOnce(abName, "DownloadSuccessful", StorePlayer::getABDownLoadDottingState,
                   StorePlayer::updateABDownLoadDottingState);
    }
    if (autoLoad) {
        self->abDownloadState = ABDownloadState::Downloading;
        bool loaded = false;
        co_await self->load(abName, loaded);
        if (!loaded) {
            self->DownloadFailed(abName, *abGroup, Outcome::Failed);
            report(abName, "LoadingFailed");
            callIfSet(completeAction);
            co_return;
        }
        reportOnce(abName, "LoadingSuccessful", StorePlayer::getABLoadDottingState, StorePlayer::updateABLoadDottingState);
    }
    self->abDownloadState = ABDownloadState::Downloaded;
    callIfSet(completeAction);
}

Task AssetBundleDownloadHelper::load(const std::string& abName, bool& loaded) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    while (curLoadingLocalABCount >= 3) co_await nextFrame();
    const LoadPlace place(curLoadingLocalABCount);
    const auto file = tool.fileOf(abName);
    if (const BundleEntry* entry = tool.entry(abName)) { // it may have suffered on the disk
        Check check(file, *entry);
        while (!check.done()) co_await nextFrame();
        if (!check.answer.get()) {
            Log::error("Local File, ab is NULL, abName:::" + abName);
            co_return;
        }
    }
    ab = LoadedBundle::open(abName, file);
    loaded = ab != nullptr;
}

Task AssetBundleDownloadHelper::fetch(const std::string& abName, AssetBundleGroup& group, int timeoutSecond, Outcome& outcome) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    Folder& disk = Files::persistent();
    const std::string url = tool.urlOf(abName), saved = tool.saved(abName), partial = saved + ".tmp";
    const bool isMain = AssetBundleTool::isMain(abName);
    auto fail = [&](const std::string& why, Outcome kind = Outcome::Failed) {
        Log::error("AB Download Fail:::" + abName + ", " + why);
        if (kind == Outcome::DiskFailed) disk.remove(partial); // the player's own data needs the room
        outcome = kind;
    };
    const BundleEntry* listed = tool.entry(abName);
    if (url.empty() || (!listed && !isMain)) co_return fail(url.empty() ? "there is no server" : "it is not in the list");
    const BundleEntry entry = listed ? *listed : BundleEntry{};

    // How long is it, and can a part be asked for?
    std::int64_t total = 0;
    const auto probe = tool.abSizeHandlerCache.find(abName);
    if (probe != tool.abSizeHandlerCache.end() && probe->second->abSizeCheckedState == CheckABSizeState::CheckSuccess &&
        probe->second->abSize > BundleList::shortest) {
        total = probe->second->abSize;
        supportRange = probe->second->supportRange;
    } else {
        RequestSlot slot;
        while (!slot.take(3)) co_await nextFrame();
        WebRequest head = WebRequest::head(url);
        head.setTimeout(15);
        head.send();
        while (!head.done() && !downloadingCancel) co_await nextFrame();
        if (downloadingCancel) co_return void(outcome = Outcome::Cancelled);
        total = text::parseInt(head.responseHeader("Content-Length").value_or("")).value_or(0);
        supportRange = head.responseHeader("Accept-Ranges").has_value();
    }
    RequestSlot slot;
    while (!slot.take(2)) co_await nextFrame();
    if (downloadingCancel) co_return void(outcome = Outcome::Cancelled);
    if (total < BundleList::shortest || (isMain && total > BundleList::longest)) co_return fail(fmt::format("length {}", total));
    if (listed && total != entry.size) co_return fail(fmt::format("length {}, the list says {}", total, entry.size));

    // The main bundle keeps its name when it changes, so a part of an older one is worth nothing.
    if (isMain) disk.remove(partial);
    auto file = disk.open(partial);
    if (!file) co_return fail("cannot write", Outcome::DiskFailed);
    const std::int64_t offset = supportRange ? std::max<std::int64_t>(0, file->length() - kFetchedAgain) : 0;
    std::int64_t written = offset;
    if (offset > total) {
        file->close();
        disk.remove(partial);
        co_return fail(fmt::format(
            "downloadedLength > totalLength, force set download failed, downloadedLength:::{}, totalLength:::{}", offset, total));
    }
    group.StartRangeDownloading(static_cast<int>(offset));
    if (!file->truncate(offset) || !file->seek(offset)) co_return fail("cannot write", Outcome::DiskFailed);
    if (offset < total) {
        WebRequest get = WebRequest::get(url);
        get.setTimeout(timeoutSecond);
        get.setLimit(static_cast<std::size_t>(total));
        get.setHeader("Range", fmt::format("bytes={}-{}", offset, total));
        get.send();
        for (std::size_t taken = 0;;) {
            const bool done = get.done();
            if (const int code = get.code()) {
                const std::string& body = get.body();
                if (code == 200 && taken == 0 && written > 0) { // the whole bundle comes after all
                    group.ABDownloadingCallBack(static_cast<int>(-written));
                    written = 0;
                    if (!file->truncate(0) || !file->seek(0)) co_return fail("cannot write", Outcome::DiskFailed);
                }
                const auto fresh = static_cast<std::int64_t>(body.size() - taken);
                if ((code != 200 && code != 206) || written + fresh > total)
                    co_return fail(fmt::format("responseCode:::{}, downloadedLength:::{}, totalLength:::{}, downloadedBytes:::{}",
                                               code, written, total, body.size()));
                if (fresh > 0) {
                    if (!file->write(std::string_view(body).substr(taken))) co_return fail("cannot write", Outcome::DiskFailed);
                    group.ABDownloadingCallBack(static_cast<int>(fresh));
                    written += fresh;
                    taken = body.size();
                }
            }
            if (downloadingCancel) co_return void(outcome = Outcome::Cancelled);
            if (done) break;
            co_await nextFrame();
        }
        if (written != total) co_return fail(fmt::format("it ends after {} of {} bytes: {}", written, total, get.error()));
    }
    slot.release();
    if (!file->close()) co_return fail("cannot write", Outcome::DiskFailed);

    bool genuine = false;
    if (isMain) {
        genuine = BundleList::read(disk.root() / partial).has_value();
    } else {
        Check check(disk.root() / partial, entry);
        while (!check.done()) co_await nextFrame();
        genuine = check.answer.get();
    }
    if (!genuine) {
        disk.remove(partial); // going on with it would never end well
        co_return fail("it is damaged");
    }
    if (!isMain) tool.DeleteOldAB(abName);
    if (!disk.rename(partial, saved)) co_return fail("Save AB File Error:::abName, " + abName, Outcome::DiskFailed);
    outcome = Outcome::Done;
}

// The partial file stays, unless the disk is full. That takes nothing away that is there, and the main bundle's last list serves
// without network.
void AssetBundleDownloadHelper::DownloadFailed(const std::string& abName, AssetBundleGroup& group, Outcome outcome) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    const auto place = tool.downloadHandlerCache.find(abName);
    if (place != tool.downloadHandlerCache.end() && place->second.get() == this) tool.downloadHandlerCache.erase(place);
    abDownloadState = ABDownloadState::None;
    if (outcome != Outcome::DiskFailed && !AssetBundleTool::isMain(abName)) tool.DeleteOldAB(abName);
    group.downFailed = true;
    group.diskFailed = group.diskFailed || outcome == Outcome::DiskFailed;
    Log::error("Set downFailed:::true:::abName, " + abName);
}

Task AssetBundleDownloadHelper::GetABSizeByNameAsync(Ptr self, std::string abName, int timeoutSecond, bool containsSavedFile) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    if (!tool.abSizeHandlerCache.try_emplace(abName, self).second) co_return;
    if (tool.isSaved(abName)) {
        if (containsSavedFile)
            self->abSize = static_cast<int>(std::max<std::int64_t>(0, Files::persistent().length(tool.saved(abName))));
        self->abSizeCheckedState = CheckABSizeState::CheckSuccess;
        co_return;
    }
    self->abSizeCheckedState = CheckABSizeState::Checking;
    const std::string url = tool.urlOf(abName);
    int size = 0;
    if (!url.empty()) {
        RequestSlot slot;
        while (!slot.take(3)) co_await nextFrame();
        WebRequest head = WebRequest::head(url);
        head.setTimeout(timeoutSecond);
        head.send();
        while (!head.done()) co_await nextFrame();
        size = text::parseInt(head.responseHeader("Content-Length").value_or("")).value_or(0);
        self->supportRange = head.responseHeader("Accept-Ranges").has_value();
    }
    self->abSize = std::max(size, 0);
    self->abSizeCheckedState = size > 0 ? CheckABSizeState::CheckSuccess : CheckABSizeState::CheckFailed;
}
