#pragma once
// The content bundles: which there are, where they come from and lie, and what is being fetched. Callers name groups of them.
// Short names are a part of a bundle's full name: "track_Harbour" for "track_Harbour@3f9a01bc".

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "content/AssetBundleGroup.h"
#include "content/BundleList.h"
#include "core/Action.h"
#include "engine/Component.h"

class AssetBundleTool : public Component {
public:
    using Group = std::shared_ptr<AssetBundleGroup>;
    using GroupAction = std::function<void(const Group&)>; // null: it cannot start

    static inline Ref<AssetBundleTool> Instance;
    // The manager, made when the game knows a car or a track that is not built in. Else null: then nothing is ever asked.
    static AssetBundleTool* wanted();

    void Init(Action completeaction); // fetches the list
    void CheckMainABAsync(Action completeAction);

    // While the list is being fetched, and for a group that runs already, only `startSuccessAction` is called.
    virtual void LoadABByNamesAsync(const std::vector<std::string>& abNames, const std::string& abGroupName,
                                    GroupAction startSuccessAction, BoolAction completeAction, bool autoLoad, int timeoutSecond,
                                    bool containsSavedFileSize);
    void GetABSizeByNamesAsync(const std::vector<std::string>& abNames, const std::string& abGroupName,
                               GroupAction startSuccessAction, AssetBundleGroup::SizeAction completeAction, bool forceCheck,
                               int timeoutSecond, bool containsSavedFile);
    void ForceStopDownloading(const std::string& abGroupName);

    // The same for callers who need to hear the end in any case: they wait for the list, and follow a group that runs already.
    // What the server does not tell of the size is in the list.
    void fetch(const std::vector<std::string>& abNames, const std::string& abGroupName, GroupAction started, BoolAction ended,
               bool autoLoad, int timeoutSecond);
    void measure(const std::vector<std::string>& abNames, const std::string& abGroupName, AssetBundleGroup::SizeAction ended,
                 int timeoutSecond);

    // Hands the resource path of one asset to the action; "" when no loaded bundle has it.
    Task GetPrefabByName(std::string abName, std::string objName, TextAction completeAction);
    void UnloadNormalAB(const std::string& fullName, bool unloadAll, bool removeCache);
    virtual void UnloadSceneAb(const std::string& abName, const std::string& abGroupName, bool unloadAll, bool removeCache);

    Group GetABDownloadGroup(const std::string& groupname) const; // null: there is none
    bool CheckABAllDownloaded(const std::vector<std::string>& abNames);
    std::string GetABFullName(const std::string& abName) const; // "": unknown
    std::vector<std::string> GetABFullNames(const std::vector<std::string>& abNames);
    enum class Update { None = 1, Old, Present }; // Old: another version lies in the cache
    bool CheckHasOldFile(const std::string& abName) const;
    std::vector<bool> CheckHasOldFiles(const std::vector<std::string>& abNames) const; // empty without a cache folder
    void DeleteOldAB(const std::string& fullName); // all its saved versions; partial files stay
    // A fault in the game's data ends the game. When a fetched bundle is to blame it is deleted, or every later start would end
    // the same way. False when it was no bundle.
    static bool dropBroken(std::string_view fault);

    static std::string CurABVersion();
    static int VersionCode(); // of the game; 0 when the services name none
    static void parseABData(const std::string& extraData);

    // --- for loaders and groups
    std::map<std::string, AssetBundleDownloadHelper::Ptr> downloadHandlerCache, abSizeHandlerCache; // by full name
    std::map<std::string, Group> downloadABGroupCache, abSizeGroupCache;                            // by group name

    static bool isMain(const std::string& fullName) { return fullName.starts_with("Android@"); }
    static std::string urlOf(const std::string& fullName); // "": there is no server
    static std::string saved(const std::string& fullName); // its place below the player's folder
    static std::filesystem::path fileOf(const std::string& fullName);
    bool isSaved(const std::string& fullName) const; // whole, or shipped with the game
    bool isFetchingList() const { return mainABDownstate == ABDownloadState::Downloading; }
    const BundleEntry* entry(const std::string& fullName) const { return list_ ? list_->find(fullName) : nullptr; }
    std::vector<std::string> withNeeds(const std::vector<std::string>& names) const {
        return list_ ? list_->withNeeds(names) : names;
    }

    // Spare: nothing in the game calls these.
    float GetABDownloadGroupProgress(const std::string& groupname) const;
    Update GetABDownloadGroupIsUpdate(const std::vector<std::string>& abnames) const;
    bool isListed() const { return list_.has_value(); }
    static int AppId();

private:
    Task fetchList();
    void startGroup(const std::vector<std::string>& abNames, const std::string& abGroupName,
                    const GroupAction& startSuccessAction, const BoolAction& completeAction, bool autoLoad, int timeoutSecond,
                    bool containsSavedFileSize);

    std::optional<BundleList> list_;
    ABDownloadState mainABDownstate = ABDownloadState::None;
    double nextTry_ = 0; // real time from which on a kept list is worth another request
    std::vector<Action> waiting_;
    std::string lastDownloadingStartGroupName, lastDownloadingCancelGroupName;
    static inline std::vector<std::pair<std::string, std::string>> curAbVersionDic; // version, the game's version codes
    static inline std::string _curABVersion;
};
