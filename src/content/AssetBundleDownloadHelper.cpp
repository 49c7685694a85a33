/*
 * Fetches asset bundles over HTTP into the cache folder, checks them and opens them, in coroutine
 * tasks that wait frame by frame. LoadABByNameAsync() enters its helper in the tool's cache, runs
 * a Transfer if the bundle is not saved yet, and then loads it if asked to. The Transfer learns
 * the length, goes on with a partial file where it can, verifies the result and only then gives it
 * its final name. GetABSizeByNameAsync() asks for the size alone, and a later Transfer can use
 * that answer instead of asking again.
 */
#include "content/AssetBundleDownloadHelper.h"

#include <algorithm>
#include <future>
#include <optional>

#include <fmt/format.h>

#include "content/AssetBundleGroup.h"
#include "content/AssetBundleTool.h"
#include "content/ContentState.h"
#include "core/services/Analytics.h"
#include "core/store/StorePlayer.h"
#include "engine/Beside.h"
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
    // The size is compared first, so a file of the wrong length is refused without hashing it. One
    // that cannot be read counts as not genuine.
    return bytes && static_cast<int>(bytes->size()) == entry.size && hash::sha256(*bytes) == entry.sha256;
}

// Runs isGenuine() on a thread of its own. std::async copies the path and the entry, so the
// caller's may change meanwhile. The future's destructor waits for the thread, so dropping a Check
// early blocks until the file is reckoned. answer.get() may be called once.
struct Check {
    std::future<bool> answer;
    Check(const std::filesystem::path& file, const BundleEntry& entry)
        : answer(std::async(std::launch::async, isGenuine, file, entry)) {}
    bool done() const { return Beside::isDone(answer); }
};

// One of the places for loads from a file.
struct LoadPlace {
    int& taken;
    explicit LoadPlace(int& count) : taken(++count) {}
    ~LoadPlace() { --taken; }
};

// What a server tells of a file without sending it.
struct Offer {
    int length = 0; // bytes; 0: it does not say
    bool inParts = false;
};

// Tells its result through offer, so offer and cancelled must outlive the task; url is taken by
// value so that it does. If cancelled, or if the answer names no length, offer.length stays 0.
Task askOffer(std::string url, int timeoutSecond, const bool& cancelled, Offer& offer) {
    RequestSlot slot;
    while (!slot.take(3)) co_await nextFrame();
    WebRequest head = WebRequest::head(url);
    head.setTimeout(timeoutSecond);
    head.send();
    while (!head.done() && !cancelled) co_await nextFrame();
    if (cancelled) co_return;
    offer.length = text::parseInt(head.responseHeader("Content-Length").value_or("")).value_or(0);
    offer.inParts = head.responseHeader("Accept-Ranges").has_value();
}

} // namespace

// One bundle's way from the server into the cache folder. The first step that goes wrong sets the outcome, and none follows it.
class AssetBundleDownloadHelper::Transfer {
public:
    Transfer(AssetBundleDownloadHelper& loader, const std::string& abName, AssetBundleGroup& group)
        : loader_(loader), group_(group), name_(abName) {
        if (const BundleEntry* listed = tool_.entry(abName)) entry_ = *listed;
    }

    // Each step starts only while the outcome is still Done, so a file gets the final name only
    // after it has passed verify(). The object must outlive this task, which works on its members.
    Task run(int timeoutSecond) {
        if (url_.empty()) co_return fail("there is no server");
        if (!entry_ && !isMain_) co_return fail("it is not in the list");
        co_await learnLength();
        if (goesOn()) co_await download(timeoutSecond);
        if (goesOn()) co_await verify();
        if (goesOn()) SaveABFile();
    }
    Outcome outcome() const { return outcome_; }

private:
    Task learnLength();
    Task download(int timeoutSecond);
    void checkLength();
    void openPartial();
    Task receive(int timeoutSecond);
    void writeArrived(const WebRequest& get);
    void cutTo(std::int64_t length);
    Task verify();
    void SaveABFile();

    bool goesOn() const { return outcome_ == Outcome::Done; }
    void checkDownloadingCancel() {
        if (goesOn() && loader_.downloadingCancel) outcome_ = Outcome::Cancelled;
    }
    void fail(const std::string& why) {
        Log::error("AB Download Fail:::" + name_ + ", " + why);
        outcome_ = Outcome::Failed;
    }
    void failAndDrop(const std::string& why) { // going on with the partial file would never end well
        file_.reset();
        disk_.remove(partial_);
        fail(why);
    }
    void failOnDisk(const std::string& why = "cannot write") { // the player's own data needs the room
        failAndDrop(why);
        // Set after failAndDrop(), which goes through fail() and would overwrite it with Failed.
        outcome_ = Outcome::DiskFailed;
    }

    AssetBundleTool& tool_ = *AssetBundleTool::Instance;
    Folder& disk_ = Files::persistent();
    AssetBundleDownloadHelper& loader_;
    AssetBundleGroup& group_;
    // name_ has to be declared before the others: members are initialised in the order of their
    // declaration, and url_, partial_ and isMain_ are made from it.
    const std::string name_, url_ = AssetBundleTool::urlOf(name_), partial_ = AssetBundleTool::saved(name_) + ".tmp";
    const bool isMain_ = AssetBundleTool::isMain(name_);
    std::optional<BundleEntry> entry_; // a copy: a new list may come meanwhile

    std::optional<OpenFile> file_;
    std::int64_t total_ = 0, written_ = 0; // bytes of the bundle, and of the partial file
    std::size_t taken_ = 0;                // bytes of the answer that are in the file
    Outcome outcome_ = Outcome::Done;
};

Task AssetBundleDownloadHelper::Transfer::learnLength() {
    Offer offer;
    // An earlier probe saves a request. Its length has to exceed the shortest as well, because a
    // probe of a saved bundle can end in CheckSuccess without having set abSize.
    const auto probe = tool_.abSizeHandlerCache.find(name_);
    if (probe != tool_.abSizeHandlerCache.end() && probe->second->abSizeCheckedState == CheckABSizeState::CheckSuccess &&
        probe->second->abSize > BundleList::shortest) {
        offer = {probe->second->abSize, probe->second->supportRange};
    } else {
        co_await askOffer(url_, 15, loader_.downloadingCancel, offer);
        checkDownloadingCancel();
    }
    total_ = offer.length;
    loader_.supportRange = offer.inParts;
}

Task AssetBundleDownloadHelper::Transfer::download(int timeoutSecond) {
    RequestSlot slot;
    while (!slot.take(2)) co_await nextFrame();
    checkDownloadingCancel();
    if (goesOn()) checkLength();
    if (goesOn()) openPartial();
    if (goesOn() && written_ < total_) co_await receive(timeoutSecond);
    // Bytes may still be on their way to the disk until the file is closed, so a failure here
    // counts as a failed write. verify() reads the file by its path afterwards and needs it
    // complete.
    if (goesOn() && !file_->close()) failOnDisk();
    file_.reset();
}

void AssetBundleDownloadHelper::Transfer::checkLength() {
    if (total_ < BundleList::shortest || (isMain_ && total_ > BundleList::longest)) return fail(fmt::format("length {}", total_));
    if (entry_ && total_ != entry_->size) fail(fmt::format("length {}, the list says {}", total_, entry_->size));
}

// Goes on where an earlier try ended, if the server sends parts.
void AssetBundleDownloadHelper::Transfer::openPartial() {
    // The main bundle keeps its name when it changes, so a part of an older one is worth nothing.
    if (isMain_) disk_.remove(partial_);
    file_ = disk_.open(partial_);
    if (!file_) return failOnDisk();
    // Of 100000 saved bytes 94880 are kept and the last 5120 are fetched again; of 3000 none are
    // kept. Without parts it starts at 0.
    const std::int64_t offset = loader_.supportRange ? std::max<std::int64_t>(0, file_->length() - kFetchedAgain) : 0;
    if (offset > total_)
        return failAndDrop(
            fmt::format("downloadedLength > totalLength, force set download failed, downloadedLength:::{}, totalLength:::{}",
                        offset, total_));
    // The group is told of the kept bytes at once, so writeArrived() has to take them back if the
    // server sends everything.
    group_.StartRangeDownloading(static_cast<int>(offset));
    cutTo(offset);
}

void AssetBundleDownloadHelper::Transfer::cutTo(std::int64_t length) {
    written_ = length;
    if (!file_->truncate(length) || !file_->seek(length)) failOnDisk();
}

Task AssetBundleDownloadHelper::Transfer::receive(int timeoutSecond) {
    WebRequest get = WebRequest::get(url_);
    get.setTimeout(timeoutSecond);
    get.setLimit(static_cast<std::size_t>(total_));
    // The end of a range is inclusive, so total_ lies one byte behind the last; a server stops at
    // the end of the file. "bytes=94880-100000" of a bundle of 100000 thus brings 5120 bytes.
    get.setHeader("Range", fmt::format("bytes={}-{}", written_, total_));
    get.send();
    for (;;) {
        const bool done = get.done(); // asked first: then its last bytes are there
        if (get.code()) writeArrived(get);
        checkDownloadingCancel();
        if (done || !goesOn()) break;
        co_await nextFrame();
    }
    // fail() leaves the partial file in place, so the next try can go on from it, except for the
    // main bundle. No answer at all ends here too, as written_ is then still below total_.
    if (goesOn() && written_ != total_) fail(fmt::format("it ends after {} of {} bytes: {}", written_, total_, get.error()));
}

void AssetBundleDownloadHelper::Transfer::writeArrived(const WebRequest& get) {
    const int code = get.code();
    // Status 200 brings the file from its first byte, so what was kept must go: after a start at
    // 94880 the group gets -94880. The test of taken_ limits this to the beginning of the answer;
    // later, written_ is above 0 in any case.
    if (code == 200 && taken_ == 0 && written_ > 0) { // the whole bundle comes after all
        group_.ABDownloadingCallBack(static_cast<int>(-written_));
        cutTo(0);
        if (!goesOn()) return;
    }
    // body() holds the whole answer so far, and the part up to taken_ is in the file already.
    const std::string_view fresh = std::string_view(get.body()).substr(taken_);
    // Checked before writing, so neither an error page nor bytes beyond total_ reach the file.
    if ((code != 200 && code != 206) || written_ + std::ssize(fresh) > total_)
        return fail(fmt::format("responseCode:::{}, downloadedLength:::{}, totalLength:::{}, downloadedBytes:::{}", code,
                                written_, total_, get.body().size()));
    if (fresh.empty()) return;
    if (!file_->write(fresh)) return failOnDisk();
    group_.ABDownloadingCallBack(static_cast<int>(fresh.size()));
    // The two counts differ after a resume: with 94880 bytes kept and 1000 arrived, written_ is
    // 95880 and taken_ is 1000.
    written_ += std::ssize(fresh);
    taken_ += fresh.size();
}

Task AssetBundleDownloadHelper::Transfer::verify() {
    bool genuine = false;
    if (isMain_) {
        genuine = BundleList::read(disk_.root() / partial_).has_value();
    } else {
        Check check(disk_.root() / partial_, *entry_);
        while (!check.done()) co_await nextFrame();
        genuine = check.answer.get();
    }
    if (!genuine) failAndDrop("it is damaged");
}

void AssetBundleDownloadHelper::Transfer::SaveABFile() {
    if (!isMain_) tool_.DeleteOldAB(name_);
    if (!disk_.rename(partial_, AssetBundleTool::saved(name_))) failOnDisk("Save AB File Error:::abName, " + name_);
}

// self and the names are taken by value because the task goes on after the call has returned; self
// keeps the helper alive even when DownloadFailed() removes it from the cache.
Task AssetBundleDownloadHelper::LoadABByNameAsync(Ptr self, std::string abName, Action completeAction, GroupPtr abGroup,
                                                  bool autoLoad, int timeoutSecond, bool containsSavedFileSize) {
    AssetBundleTool& tool = *AssetBundleTool::Instance; // it runs this task
    if (!abGroup) {
        callIfSet(completeAction);
        co_return;
    }
    // The cache entry is also the claim: the first helper for a name does the work, and a later
    // call returns at once, without its completeAction.
    if (!tool.downloadHandlerCache.try_emplace(abName, self).second) co_return;
    self->autoLoaded = autoLoad;
    if (tool.isSaved(abName)) {
        if (!autoLoad && containsSavedFileSize)
            abGroup->StartRangeDownloading(
                static_cast<int>(std::max<std::int64_t>(0, Files::persistent().length(tool.saved(abName)))));
    } else {
        self->abDownloadState = ABDownloadState::Downloading;
        Transfer transfer(*self, abName, *abGroup);
        co_await transfer.run(timeoutSecond);
        if (const Outcome outcome = transfer.outcome(); outcome != Outcome::Done) {
            self->DownloadFailed(abName, *abGroup, outcome);
            // A cancelled load ends quietly: no report, no count and no completeAction, though
            // DownloadFailed() has freed its place in the cache.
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
    // Nothing suspends between the test above and this line. The place is held through the check
    // and the opening, and is given back on every way out.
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

// The partial file stays, unless the disk is full. That takes nothing away that is there, and the main bundle's last list serves
// without network.
void AssetBundleDownloadHelper::DownloadFailed(const std::string& abName, AssetBundleGroup& group, Outcome outcome) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    const auto place = tool.downloadHandlerCache.find(abName);
    // Removes only its own place: another helper may stand there under the same name.
    if (place != tool.downloadHandlerCache.end() && place->second.get() == this) tool.downloadHandlerCache.erase(place);
    abDownloadState = ABDownloadState::None;
    if (outcome != Outcome::DiskFailed && !AssetBundleTool::isMain(abName)) tool.DeleteOldAB(abName);
    group.downFailed = true;
    group.diskFailed = group.diskFailed || outcome == Outcome::DiskFailed;
    Log::error("Set downFailed:::true:::abName, " + abName);
}

Task AssetBundleDownloadHelper::GetABSizeByNameAsync(Ptr self, std::string abName, int timeoutSecond, bool containsSavedFile) {
    AssetBundleTool& tool = *AssetBundleTool::Instance;
    // One probe for each name. Nothing here removes the entry, even after a failure; learnLength()
    // then asks the server itself.
    if (!tool.abSizeHandlerCache.try_emplace(abName, self).second) co_return;
    if (tool.isSaved(abName)) {
        if (containsSavedFile)
            self->abSize = static_cast<int>(std::max<std::int64_t>(0, Files::persistent().length(tool.saved(abName))));
        self->abSizeCheckedState = CheckABSizeState::CheckSuccess;
        co_return;
    }
    self->abSizeCheckedState = CheckABSizeState::Checking;
    const std::string url = tool.urlOf(abName);
    Offer offer;
    // Without a server the offer stays empty, which ends as CheckFailed below, like a probe
    // cancelled before its answer.
    if (!url.empty()) co_await askOffer(url, timeoutSecond, self->downloadingCancel, offer);
    self->supportRange = offer.inParts;
    self->abSize = std::max(offer.length, 0);
    self->abSizeCheckedState = offer.length > 0 ? CheckABSizeState::CheckSuccess : CheckABSizeState::CheckFailed;
}
