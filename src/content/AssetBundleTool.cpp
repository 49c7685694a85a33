/*
 * Turns requests for short bundle names into groups of loaders and keeps the maps in which
 * requests for the same bundle meet. A request passes CheckMainABAsync, which goes on at once when
 * a list serves and otherwise queues it until fetchList ends. The list then gives full names,
 * sizes and needs, an AssetBundleGroup starts the loaders, and a task on this component watches it
 * for the end. parseABData belongs before the first fetch, because the content version is part of
 * the list's name and of the addresses.
 */
#include "content/AssetBundleTool.h"

#include <algorithm>
#include <stdexcept>

#include "content/ContentState.h"
#include "core/config/XGameConfigs.h"
#include "core/helpers/LogUtil.h"
#include "core/services/Servers.h"
#include "core/services/VornJson.h"
#include "core/services/VornSdk.h"
#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"

namespace {

constexpr const char* kCache = "abCache";
constexpr double kRetry = 60; // s between requests for the list while the last one serves

// True when a configured scene is not in the build, or when a car names a bundle and lacks one of
// its two built-in models. Without a configuration the answer is false.
bool isAnythingElsewhere() {
    const XGameConfigs* config = XGameConfigs::instance;
    if (!config) return false;
    return std::ranges::any_of(config->sceneABConfigList, [](const auto& scene) { return !World::hasScene(scene.sceneName); }) ||
           std::ranges::any_of(config->cars, [](const XGameConfigs::Car& car) {
               return !car.abName.empty() && (car.standard.empty() || car.lowpoly.empty());
           });
}

// "track_Harbour@3f9a01bc" gives "track_Harbour"; a name without '@' comes back whole, which
// DeleteOldAB relies on.
std::string baseOf(const std::string& fullName) { return fullName.substr(0, fullName.find('@')); }

} // namespace

AssetBundleTool* AssetBundleTool::wanted() {
    // A null answer is not remembered, so a call made after the configuration has arrived can
    // still create the manager.
    if (Instance || !isAnythingElsewhere()) return Instance;
    SceneObject* holder = SceneObject::create("AssetBundleTool");
    holder->keepAcrossScenes();
    Instance = holder->add<AssetBundleTool>();
    if (!Files::persistent().createFolder(kCache)) Log::error("ABTool Create Path Error:::");
    return Instance;
}

// --- versions

void AssetBundleTool::parseABData(const std::string& extraData) {
    const Json data = VornJson::Deserialize(extraData);
    const Json& versions = json::member(data, "ABVersion");
    // Data without a version table leaves the earlier table and version in force.
    if (!versions.is_object()) return;
    curAbVersionDic.clear();
    for (const auto& [version, codes] : versions.items()) curAbVersionDic.emplace_back(version, json::textOf(codes));
    // Must be emptied first, since CurABVersion returns a stored version without looking at the
    // table.
    _curABVersion.clear();
    _curABVersion = CurABVersion();
}

int AssetBundleTool::VersionCode() { return text::parseInt(VornSdk::GetConfig(VornSdk::CONFIG_KEY_VERSION_CODE)).value_or(0); }

// The first version whose codes contain the game's code wins and is kept. The added commas make
// whole numbers match: with codes "7,12", code 12 is found in ",7,12,", while code 1 is not. The
// name is checked because it becomes part of a path and an address. Without a match the part after
// '@' in LocalAbName serves, so "Android@v3" gives "v3", and "v1" if there is no such part.
std::string AssetBundleTool::CurABVersion() {
    const std::string code = std::to_string(VersionCode());
    for (const auto& [version, codes] : curAbVersionDic) {
        if (!_curABVersion.empty()) break;
        if (BundleList::isSafeName(version) && !codes.empty() && ("," + codes + ",").find("," + code + ",") != std::string::npos)
            _curABVersion = version;
    }
    if (!_curABVersion.empty()) return _curABVersion;
    const std::string& local = ContentState::LocalAbName;
    const std::size_t at = local.find('@');
    return at == local.npos || at + 1 == local.size() ? "v1" : local.substr(at + 1);
}

// --- places

std::string AssetBundleTool::urlOf(const std::string& fullName) {
    const std::string root = Servers::url(Servers::Server::content);
    return root.empty() ? "" : root + "/9172/Android@" + CurABVersion() + "/" + fullName;
}
std::string AssetBundleTool::saved(const std::string& fullName) { return std::string(kCache) + "/" + fullName; }

std::filesystem::path AssetBundleTool::fileOf(const std::string& fullName) {
    const auto shipped = Files::shipped().root() / "Android" / fullName;
    // The shipped list is used only if it exists and has exactly the wanted version; otherwise the
    // path points into the cache, whether or not a file lies there.
    const bool isShipped = fullName.find("streaming") != fullName.npos ||
                           (fullName == ContentState::LocalAbName && std::filesystem::exists(shipped));
    return isShipped ? shipped : Files::persistent().root() / saved(fullName);
}

bool AssetBundleTool::isSaved(const std::string& fullName) const {
    if (fullName.find("streaming") != fullName.npos) return true;
    // A list counts as saved only in its shipped form, never as a copy in the cache.
    if (isMain(fullName)) return fileOf(fullName) != Files::persistent().root() / saved(fullName);
    const BundleEntry* known = entry(fullName);
    // Compares the length alone: with 1000 bytes listed, a file of 800 is not saved. A bundle that
    // the list does not know is not saved either.
    return known && Files::persistent().length(saved(fullName)) == known->size;
}

// --- the list

void AssetBundleTool::Init(Action completeaction) {
    // Has to precede the request, which asks for the list of the current version.
    parseABData(VornSdk::GetExtraData());
    CheckMainABAsync(std::move(completeaction));
}

// Runs the action at once, inside this call, when the list is fresh or a kept one is not yet due
// for another try. If a fetch fails at second 100 with a list at hand, calls before second 160 use
// that list and the next one asks again. Without a list there is no such pause. The action runs
// after a failure too, so it has to test list_ itself.
void AssetBundleTool::CheckMainABAsync(Action completeAction) {
    const bool serves = mainABDownstate == ABDownloadState::Downloaded || (list_ && Clock::realTime() < nextTry_);
    if (serves && mainABDownstate != ABDownloadState::Downloading) return callIfSet(completeAction);
    waiting_.push_back(std::move(completeAction));
    if (mainABDownstate == ABDownloadState::Downloading) return;
    // Set before the task starts, so that further calls queue up behind this fetch and do not
    // start a second one.
    mainABDownstate = ABDownloadState::Downloading;
    run(fetchList());
}

// Without network the last list serves on, so that what was fetched can be played.
Task AssetBundleTool::fetchList() {
    const std::string name = "Android@" + CurABVersion();
    const auto group = std::make_shared<AssetBundleGroup>();
    // A loader gives way to one that is in the map already, so the entry of an earlier try must
    // go.
    downloadHandlerCache.erase(name);
    co_await AssetBundleDownloadHelper::LoadABByNameAsync(std::make_shared<AssetBundleDownloadHelper>(), name, {}, group, false,
                                                          10, false);
    // Read even after a failed fetch, as a shipped or earlier file may still be there. If it
    // cannot be read, the list in memory stays.
    if (auto fresh = BundleList::read(fileOf(name))) list_ = std::move(fresh);
    mainABDownstate = list_ && !group->downFailed ? ABDownloadState::Downloaded : ABDownloadState::None;
    nextTry_ = Clock::realTime() + kRetry;
    // The queue is emptied before the first action runs, because an action may call
    // CheckMainABAsync and queue a new one. State and nextTry_ are set by then, so such a call
    // sees the outcome.
    for (const Action& action : std::exchange(waiting_, {})) callIfSet(action);
}

std::string AssetBundleTool::GetABFullName(const std::string& abName) const {
    const std::string* found = list_ ? list_->fullName(abName) : nullptr;
    return found ? *found : "";
}

// Unknown names are dropped, so the result can be shorter than the input and must not be matched
// by index. Without a list it starts a fetch and returns nothing.
std::vector<std::string> AssetBundleTool::GetABFullNames(const std::vector<std::string>& abNames) {
    if (!list_) {
        if (!isFetchingList()) Init({});
        return {};
    }
    std::vector<std::string> all;
    for (const std::string& name : abNames)
        if (std::string full = GetABFullName(name); !full.empty()) all.push_back(std::move(full));
    return all;
}

// --- groups

void AssetBundleTool::LoadABByNamesAsync(const std::vector<std::string>& abNames, const std::string& abGroupName,
                                         GroupAction startSuccessAction, BoolAction completeAction, bool autoLoad,
                                         int timeoutSecond, bool containsSavedFileSize) {
    LogUtil::LogStep("LoadABByNamesAsync " + abGroupName);
    if (isFetchingList()) return callIfSet(startSuccessAction, nullptr);
    if (const Group running = GetABDownloadGroup(abGroupName)) {
        // A group that has finished well stays in the map and is handed out again too. One that
        // only fetched does not satisfy a request with autoLoad.
        if (!running->downFailed && (!autoLoad || running->autoLoaded)) return callIfSet(startSuccessAction, running);
        downloadABGroupCache.erase(abGroupName);
    }
    lastDownloadingStartGroupName = abGroupName;
    if (lastDownloadingCancelGroupName == abGroupName) lastDownloadingCancelGroupName.clear(); // it meant an earlier request
    // The arguments are captured by value, as the action may run long after this call has
    // returned.
    CheckMainABAsync([=, this] {
        startGroup(abNames, abGroupName, startSuccessAction, completeAction, autoLoad, timeoutSecond, containsSavedFileSize);
    });
}

void AssetBundleTool::startGroup(const std::vector<std::string>& abNames, const std::string& abGroupName,
                                 const GroupAction& startSuccessAction, const BoolAction& completeAction, bool autoLoad,
                                 int timeoutSecond, bool containsSavedFileSize) {
    // True when ForceStopDownloading named this group while it waited for the list. Clearing both
    // names makes the cancel work once.
    const bool cancelled = lastDownloadingCancelGroupName == abGroupName && lastDownloadingStartGroupName == abGroupName;
    if (cancelled) {
        lastDownloadingStartGroupName.clear();
        lastDownloadingCancelGroupName.clear();
    }
    // list_ is tested first because GetABFullNames would answer a missing list with another fetch.
    const auto names = cancelled || !list_ ? std::vector<std::string>() : GetABFullNames(abNames);
    if (names.empty()) {
        callIfSet(startSuccessAction, nullptr);
        return callIfSet(completeAction, false);
    }
    const auto group = std::make_shared<AssetBundleGroup>();
    group->LoadAB(names, abGroupName, autoLoad, timeoutSecond, containsSavedFileSize);
    callIfSet(startSuccessAction, group);
    // The watcher tells of failure while the caller wants to hear of success, hence the reversal.
    run(AssetBundleGroup::CheckGroupDownloadProgress(group,
                                                     [completeAction](bool failed) { callIfSet(completeAction, !failed); }));
}

void AssetBundleTool::GetABSizeByNamesAsync(const std::vector<std::string>& abNames, const std::string& abGroupName,
                                            GroupAction startSuccessAction, AssetBundleGroup::SizeAction completeAction,
                                            bool forceCheck, int timeoutSecond, bool containsSavedFile) {
    if (isFetchingList()) return callIfSet(startSuccessAction, nullptr);
    if (const auto found = abSizeGroupCache.find(abGroupName); found != abSizeGroupCache.end()) {
        const Group known = found->second;
        if (forceCheck || known->allCheckedState == CheckABSizeState::CheckFailed) {
            // GetABSize starts nothing under a name that is taken, so the old group is removed
            // before the new check.
            abSizeGroupCache.erase(found);
        } else {
            callIfSet(startSuccessAction, known);
            if (known->allCheckedState == CheckABSizeState::CheckSuccess)
                return callIfSet(completeAction, true, known->GetCheckedABTotalSize());
        }
    }
    CheckMainABAsync([=, this] {
        const auto names = list_ ? GetABFullNames(abNames) : std::vector<std::string>();
        if (names.empty()) {
            callIfSet(startSuccessAction, nullptr);
            return callIfSet(completeAction, false, 0);
        }
        const auto group = std::make_shared<AssetBundleGroup>();
        group->GetABSize(names, abGroupName, forceCheck, timeoutSecond, containsSavedFile);
        callIfSet(startSuccessAction, group);
        run(AssetBundleGroup::CheckGetABSizeComplete(group, completeAction));
    });
}

void AssetBundleTool::fetch(const std::vector<std::string>& abNames, const std::string& abGroupName, GroupAction started,
                            BoolAction ended, bool autoLoad, int timeoutSecond) {
    // Waits and then calls itself again, since LoadABByNamesAsync would only answer null now and
    // never report an end.
    if (isFetchingList())
        return CheckMainABAsync([=, this] { fetch(abNames, abGroupName, started, ended, autoLoad, timeoutSecond); });
    // The end can come twice: for a new group both startGroup and follow run a watcher, while for
    // one that exists already only follow does. The shared flag lets the first report through and
    // drops the second.
    const auto over = std::make_shared<bool>(false);
    const BoolAction once = [over, ended](bool success) {
        if (!std::exchange(*over, true)) callIfSet(ended, success);
    };
    const GroupAction follow = [this, started, once](const Group& group) {
        callIfSet(started, group);
        if (group) run(AssetBundleGroup::CheckGroupDownloadProgress(group, [once](bool failed) { once(!failed); }));
    };
    LoadABByNamesAsync(abNames, abGroupName, follow, once, autoLoad, timeoutSecond, false);
}

void AssetBundleTool::measure(const std::vector<std::string>& abNames, const std::string& abGroupName,
                              AssetBundleGroup::SizeAction ended, int timeoutSecond) {
    if (isFetchingList()) return CheckMainABAsync([=, this] { measure(abNames, abGroupName, ended, timeoutSecond); });
    // After a failed check it adds up the listed sizes of the bundles and their needs that are not
    // saved. With 300 bytes saved and 500 still to come it reports 500, along with false to show
    // that the server did not confirm it. The ended action must be set, as it is called without a
    // test.
    const auto orAsListed = [=, this](bool success, int size) {
        if (success) return ended(true, size);
        size = 0;
        for (const std::string& name : withNeeds(GetABFullNames(abNames)))
            if (const BundleEntry* listed = isSaved(name) ? nullptr : entry(name)) size += listed->size;
        ended(false, size);
    };
    GetABSizeByNamesAsync(abNames, abGroupName, {}, orAsListed, true, timeoutSecond, false);
}

void AssetBundleTool::ForceStopDownloading(const std::string& abGroupName) {
    // The note matters only while no group exists; otherwise both names are cleared below and the
    // group is stopped directly. It stays registered as failed, so the next request replaces it.
    lastDownloadingCancelGroupName = abGroupName; // for one that still waits for the list
    const Group group = GetABDownloadGroup(abGroupName);
    if (!group) return;
    lastDownloadingStartGroupName.clear();
    lastDownloadingCancelGroupName.clear();
    group->ForceStopDownloading();
}

AssetBundleTool::Group AssetBundleTool::GetABDownloadGroup(const std::string& groupname) const {
    const auto found = downloadABGroupCache.find(groupname);
    return found == downloadABGroupCache.end() ? nullptr : found->second;
}

// --- what loaded bundles have

Task AssetBundleTool::GetPrefabByName(std::string abName, std::string objName, TextAction completeAction) {
    // The answer comes a frame later at the earliest, not within the call. The names are taken by
    // value so that they survive the wait.
    co_await nextFrame();
    const std::string full = GetABFullName(abName);
    const auto loader = downloadHandlerCache.find(full);
    const bool found = loader != downloadHandlerCache.end() && loader->second->ab && loader->second->ab->has(objName);
    if (!found) Log::error("GetPrefabByName ERROR, FullABName: " + full + ":::abName, " + abName + ":::objName, " + objName);
    callIfSet(completeAction, found ? objName : "");
}

// Files are read when they are needed, so a bundle whose assets are to live on stays open.
void AssetBundleTool::UnloadNormalAB(const std::string& fullName, bool unloadAll, bool removeCache) {
    const auto loader = downloadHandlerCache.find(fullName);
    if (loader == downloadHandlerCache.end() || !loader->second->ab) return;
    // Without unloadAll the bundle stays open, even if its loader is dropped below. With unloadAll
    // but without removeCache the loader stays behind empty, which StartLoad recognises and
    // replaces.
    if (unloadAll) {
        loader->second->ab.reset();
        LoadedBundle::close(fullName);
    }
    if (removeCache) downloadHandlerCache.erase(loader);
}

void AssetBundleTool::UnloadSceneAb(const std::string& abName, const std::string& abGroupName, bool unloadAll, bool removeCache) {
    UnloadNormalAB(GetABFullName(abName), unloadAll, removeCache);
    // Frees the group's name, or the next request would be handed the finished group and load
    // nothing. Bundles that the scene needed besides its own stay loaded.
    downloadABGroupCache.erase(abGroupName);
}

// --- what lies in the cache

bool AssetBundleTool::CheckABAllDownloaded(const std::vector<std::string>& abNames) {
    const auto names = GetABFullNames(abNames);
    // The test for empty is needed because all_of is true for no names. What the bundles need is
    // not looked at.
    return !names.empty() && std::ranges::all_of(names, [&](const std::string& name) { return isSaved(name); });
}

bool AssetBundleTool::CheckHasOldFile(const std::string& abName) const {
    const std::string base = baseOf(abName.find('@') == abName.npos ? GetABFullName(abName) : abName);
    // An unknown name has an empty base, which would be found in every file name. A match may be
    // the current version as well, so isSaved has to be asked first when only older ones matter.
    return !base.empty() && std::ranges::any_of(Files::persistent().list(kCache),
                                                [&](const std::string& file) { return file.find(base) != file.npos; });
}

// Gives one answer per name in the same order, or none at all without the folder, so check the
// size before using an index.
std::vector<bool> AssetBundleTool::CheckHasOldFiles(const std::vector<std::string>& abNames) const {
    std::vector<bool> old;
    if (abNames.empty()) return old;
    if (!Files::persistent().isFolder(kCache)) {
        Log::error(std::string("CheckHasOldFiles ERROR:::") + kCache + " not exists");
        return old;
    }
    for (const std::string& name : abNames) old.push_back(CheckHasOldFile(name));
    return old;
}

// The version named is deleted along with the others, so this belongs before a new file is put in
// place. The '@' in the comparison protects longer names: "track_Harbour" does not match
// "track_Harbour2@11aa".
void AssetBundleTool::DeleteOldAB(const std::string& fullName) {
    const std::string base = baseOf(fullName);
    if (base.empty() || base == fullName) return;
    for (const std::string& file : Files::persistent().list(kCache))
        if (file.starts_with(base + "@") && !file.ends_with(".tmp")) Files::persistent().remove(saved(file));
}

bool AssetBundleTool::dropBroken(std::string_view fault) {
    // A fault has to begin with the file's name and a colon, as in "track_Harbour@3f9a01bc: bad
    // length". The colon keeps a name from matching a longer one that begins with it.
    for (const std::string& file : Files::persistent().list(kCache))
        if (fault.starts_with(file + ":")) return Files::persistent().remove(saved(file));
    return false;
}

// Spare: nothing in the game calls these.

float AssetBundleTool::GetABDownloadGroupProgress(const std::string& groupname) const {
    // Asking is a full count by the group, which may start loaders or mark it as failed. An
    // unknown group gives 0.
    const Group group = GetABDownloadGroup(groupname);
    return group ? group->GetGroupDownloadProgress() : 0;
}

AssetBundleTool::Update AssetBundleTool::GetABDownloadGroupIsUpdate(const std::vector<std::string>& abnames) const {
    bool present = false;
    for (const std::string& name : abnames) {
        const std::string full = GetABFullName(name);
        present = !full.empty() && isSaved(full);
        if (!present && full.find('@') != full.npos && CheckHasOldFile(full)) return Update::Old;
    }
    return present ? Update::Present : Update::None;
}

// 0 stands for a missing number as well as for one that cannot be read.
int AssetBundleTool::AppId() { return text::parseInt(VornSdk::GetConfig(VornSdk::CONFIG_KEY_APP_ID)).value_or(0); }
