/*
 * Holds the player's stored choices and progress as static members shared by the whole program.
 * The current values sit in public fields whose defaults hold until a load or an update replaces
 * them, while flags kept per key, such as the dotting states, are reached through a getter and an
 * update method. Code may read a field directly, but an assignment alone changes only memory, so
 * changes belong in the update methods. Loading is split into loadAudioSet, loadSettings and
 * loadProfile, and a reader that runs earlier sees the defaults.
 */
#pragma once
// Player store: settings, guides, profile, and flags that let something happen only once.

#include <string>

#include "core/Enums.h"
#include "core/GuideTypes.h"

// Every member is static, so no object is needed and a derived type shares these same fields. The
// inline fields are defined here, once for the program, however many sources include the header.
struct StorePlayer {
    using ControlMode = StoreEnums::ControlMode;
    using GuideType = GuideTypes::GuideType;

    // --- settings
    static inline float musicVolume = 1, soundVolume = 1; // 0..1
    static inline bool musicOn = true, soundOn = true, shockState = true, blurState = true;
    static void updateMusicVol(float vol); // stored by saveAudioSet
    static void updateSoundVol(float vol);
    static void saveAudioSet();
    static void loadAudioSet(); // also before the rest: the first music plays early
    static void updateShockState(bool state);
    static void updateBlurState(bool state);
    static bool isHighQuality();
    static void updateHighQuality(bool high);
    static inline ControlMode controlMode = ControlMode::Touch;
    static void updateControlMode(ControlMode mode);
    static int getChangeControlModeCount();
    static void updateChangeControlModeCount(int addCount);
    // A plain int, unlike controlMode: the compiler accepts any number, so the caller answers for
    // its range.
    static inline int camMode = 0;
    static void updateCamMode(int mode);
    // Constant true: a caller's refusal branch never runs, and updateTestDriveCount below has an
    // empty body, so no count changes the answer.
    static bool canTestDrive() { return true; }

    // --- guides and animations that come once
    static inline bool hasInnerGameForceGuide = false, hasSnowManGuide = false, dynamicMaintainGuideState = true;
    // These flags begin false, but dynamicMaintainGuideState above begins true, so one default for
    // the whole group cannot be assumed.
    static inline bool eventGuideState = false, eventLeaderboardGuideState = false, eventRevengeGuideState = false,
                       modGuideState = false, buyCarGuideState = false, upgradeGuideState = false, missionGuideState = false,
                       battlePassGuideState = false, inventoryGuideState = false, drivingLicenseGuideState = false,
                       drivingLicenseGuideForOld = false, missionUnlockAnimShown = false, drivingLicenseUnlockAnimShown = false;
    // As keys these texts must stay letter for letter as they are; a changed spelling would be a
    // different key.
    static inline const std::string MISSION_ANIM = "MissioinAnim", DRIVING_LICENSE_ANIM = "LicenseAnim"; // keys
    static void updateInnerGameForceGuide(bool state);
    static void updateDynamicMaintainGuideState(bool state);
    static void updateEventGuideState(bool state);
    static void updateEventLeaderboardGuideState(bool state);
    static void updateEventRvengeGuideState(bool state);
    static void updateModGuideState(bool state);
    static void updateBuyCarGuideState(bool state);
    static void updateUpgradeGuideState(bool state);
    static void updateMissionGuideState(bool state);
    static void updateBattlePassGuideState(bool state);
    static void updateDrivingLicenseGuideState(bool state);
    static void UpdateMissionUnlockAnimShown(bool state);
    static void UpdateDrivingLicenseUnlockAnimShown(bool state);
    static inline int curUIForceGuideIdx = -1;

    // --- profile
    static inline std::string deviceCloudUid, deviceCloudName, deviceCloudAvatar, uniqueCloudUid, facebookUid;
    static void updateDeviceCloudUid(const std::string& uid);
    static bool hasDeviceUid();               // one that is no placeholder
    static const std::string& ownDeviceUid(); // made and stored on first use: servers know the device by it
    static void updateUniqueCloudUid(const std::string& uid);
    static inline bool isFBUser = false, useFBAvatar = false;
    static void updateFbUserState(bool fbUser);
    static void updateUseFBAvatarState(bool state);
    static inline int defAvatarIdx = 0, brandIdx = 0;
    // Returns nothing, so the caller cannot learn here whether idx was accepted; isAvatarUnlocked
    // is a separate question.
    static void updateDefAvatarIdx(int idx);
    static void updateBrandIdx(int idx);
    static bool isAvatarUnlocked(int idx);
    static void updateAvatarUnlockedState(int idx, bool state);
    static bool isBrandUnlocked(int idx);
    static void updateBrandUnlockedState(int idx, bool state);
    static inline std::string playerChangedName;
    static void updatePlayerChangedName(const std::string& newName);
    static void updateDriverName(const std::string& name);
    static inline std::string rankUserInfo;
    static void updateRankUserInfo(const std::string& infoData);

    // --- one-off reports and repairs
    static bool GetOtherDottingState(const std::string& dottingTag);
    static void UpdateOtherDottingState(const std::string& dottingTag, bool state);
    static bool GetGuideDottingState(GuideType type);
    // For a guide known by text: a quoted name comes here, since it cannot convert to GuideType,
    // while an enumerator takes the version above.
    static bool GetGuideDottingState(const std::string& name);
    static void UpdateGuideDottingState(GuideType type, bool state);
    static void UpdateGuideDottingState(const std::string& name, bool state);
    static bool getFirstChoiseLoginDottingState();
    static void updateFirstChoiseLoginDottingState(bool state);
    // The flag belongs to the pair. Both arguments are ints, so swapped ones still compile and ask
    // about another pair: day 2 with exp 100 is not day 100 with exp 2.
    static bool GetExpDottingState(int day, int exp);
    static void UpdateExpDottingState(int day, int exp, bool state);
    static bool getABDownLoadDottingState(const std::string& abName);
    static void updateABDownLoadDottingState(const std::string& abName, bool state);
    static bool getABLoadDottingState(const std::string& abName);
    static void updateABLoadDottingState(const std::string& abName, bool state);
    static bool GetAlfieri_Name_Error_dataBugState();
    static void Update_FixCar_Alfieri_Name_Error_dataBugState(bool state);
    static inline bool isNewInstall = false;
    static void updateNewInstallState(bool newUpdate);

    // Spare: nothing in the game calls these.
    static void updateTestDriveCount() {}
    static void updateSnowManGuide(bool state);
    static void updateInventoryGuideState(bool state);
    static void updateDrivingLicenseForOldState(bool state);
    static void updateCurUIGuideIdx(int idx); // reaches the disk at once
    static void updateDeviceCloudName(const std::string& name);
    static void updateDeviceCloudAvatar(const std::string& avatarUrl);
    static void updateFacebookUid(const std::string& userData); // JSON with an "id"
    static std::string getDriverName();                         // as last sent to the leaderboards
    static bool getRegisterState();
    static void updateRegisterState(bool state);
    static bool hasFacebookFollowUsReward();
    static void updateFacebookFollowUsReward(bool state);
    static bool getNoviceDottingState(int bigLv, int subLv);
    static void updateNoviceDottingState(int bigLv, int subLv, bool state);

protected:
    // Protected, so a derived type can call them during its init, while outside code cannot run a
    // load at the wrong moment.
    static void loadSettings(); // parts of the first init
    static void loadProfile();
};
