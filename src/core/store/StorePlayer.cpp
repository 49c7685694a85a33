/*
 * Keeps the player's settings, guide states and profile in memory together with their stored
 * values, and marks one-off reports in the store. Most setters update both at once through keep,
 * but the audio volumes change in memory and wait for saveAudioSet. The report flags have no copy
 * in memory and are read from the store each time. loadSettings and loadProfile fill the copies
 * and must come before their use: ownDeviceUid, for one, would otherwise miss the saved id and
 * store a new one over it. Changes to blur, avatar, brand and name are also passed on to
 * RoomCalls.
 */
#include "core/store/StorePlayer.h"

#include "core/AudioPlayer.h"
#include "core/RoomCalls.h"
#include "core/config/RemoteConfig.h"
#include "core/store/StoreEvents.h"
#include "core/store/StoreKeys.h"
#include "engine/Device.h"
#include "engine/io/Json.h"

using namespace store;

using ControlMode = StoreEnums::ControlMode;
using GuideType = GuideTypes::GuideType;

// --- settings

namespace {
// The lowest volume that counts as on: 0.05 is on, 0.04 is off.
constexpr float kAudible = 0.05f;
}

// Changes memory alone, so a slider can call it often; saveAudioSet makes it last. The switch
// follows from the volume, and a volume of 0.04 is kept as 0.04 with the music off.
void StorePlayer::updateMusicVol(float vol) {
    musicVolume = vol;
    musicOn = vol >= kAudible;
}
void StorePlayer::updateSoundVol(float vol) {
    soundVolume = vol;
    soundOn = vol >= kAudible;
}
// Stores the four values first and then hands the two switches, not the volumes, to the player.
// Without an AudioPlayer the values are still stored.
void StorePlayer::saveAudioSet() {
    write(keys::musicVol, musicVolume);
    write(keys::soundVol, soundVolume);
    write(keys::musicOn, musicOn);
    write(keys::soundOn, soundOn);
    if (AudioPlayer* player = AudioPlayer::Instance()) {
        player->updateMusicState(musicOn);
        player->updateSoundState(soundOn);
    }
}
void StorePlayer::updateShockState(bool state) { keep(keys::shake, shockState, state); }
void StorePlayer::updateBlurState(bool state) {
    keep(keys::blur, blurState, state);
    // Comes after keep, so that code reached by this call finds the new state in memory and in the
    // store.
    RoomCalls::blurChanged(state);
}
bool StorePlayer::isHighQuality() { return read(keys::highQuality); }
// The test needs the old stored quality, so it has to come before the write. Blur is therefore
// turned off on the step from high to low; calling this again with false leaves a blur that was
// switched on since.
void StorePlayer::updateHighQuality(bool high) {
    if (!high && isHighQuality()) updateBlurState(false); // goes with it, and stays on if switched on again
    write(keys::highQuality, high);
}
// The store holds the number of the enum member, so renumbering ControlMode would change what
// saved games mean.
void StorePlayer::updateControlMode(ControlMode mode) {
    controlMode = mode;
    write(keys::controlMode, static_cast<int>(mode));
}
int StorePlayer::getChangeControlModeCount() { return read(keys::controlModeChanges); }
// Takes the number to add, not the new count, and stops at the limits of int.
void StorePlayer::updateChangeControlModeCount(int addCount) {
    write(keys::controlModeChanges, plus(getChangeControlModeCount(), addCount));
}
// Once a mode is stored here, it takes the place of the remote default in loadSettings.
void StorePlayer::updateCamMode(int mode) { keep(keys::camMode, camMode, mode); }

// --- guides and animations that come once

void StorePlayer::updateInnerGameForceGuide(bool state) { keep(keys::forceGuide, hasInnerGameForceGuide, state); }
// Look at the key before passing a state, as the guides differ in their defaults: with nothing
// stored, forceGuide, snowManGuide, repairGuide and licenseGuideForOld read as true, the others as
// false.
void StorePlayer::updateDynamicMaintainGuideState(bool state) { keep(keys::repairGuide, dynamicMaintainGuideState, state); }
void StorePlayer::updateEventGuideState(bool state) { keep(keys::eventGuide, eventGuideState, state); }
void StorePlayer::updateEventLeaderboardGuideState(bool state) { keep(keys::eventBoardGuide, eventLeaderboardGuideState, state); }
void StorePlayer::updateEventRvengeGuideState(bool state) { keep(keys::eventRevengeGuide, eventRevengeGuideState, state); }
void StorePlayer::updateModGuideState(bool state) { keep(keys::modGuide, modGuideState, state); }
void StorePlayer::updateBuyCarGuideState(bool state) { keep(keys::buyCarGuide, buyCarGuideState, state); }
void StorePlayer::updateUpgradeGuideState(bool state) { keep(keys::upgradeGuide, upgradeGuideState, state); }
void StorePlayer::updateMissionGuideState(bool state) { keep(keys::missionGuide, missionGuideState, state); }
void StorePlayer::updateBattlePassGuideState(bool state) { keep(keys::battlePassGuide, battlePassGuideState, state); }
void StorePlayer::updateDrivingLicenseGuideState(bool state) { keep(keys::licenseGuide, drivingLicenseGuideState, state); }
void StorePlayer::UpdateMissionUnlockAnimShown(bool state) { keep(keys::missionAnimation, missionUnlockAnimShown, state); }
void StorePlayer::UpdateDrivingLicenseUnlockAnimShown(bool state) {
    keep(keys::licenseAnimation, drivingLicenseUnlockAnimShown, state);
}

// --- profile

void StorePlayer::updateDeviceCloudUid(const std::string& uid) { keep(keys::deviceUid, deviceCloudUid, uid); }
// An id counts when it is neither empty nor one of two placeholders. The current placeholder is
// taken from the key's default, so the two cannot drift apart; the older one may still stand in
// saved games.
bool StorePlayer::hasDeviceUid() {
    constexpr std::string_view olderPlaceholder = "mqy.voz";
    return !deviceCloudUid.empty() && deviceCloudUid != keys::deviceUid.fallback && deviceCloudUid != olderPlaceholder;
}
// Takes the device's id when there is no real one yet and stores it. Later calls return the stored
// id, even if Device::id() has changed since. The result refers to the member itself, so it
// follows later updates; copy it to keep the old value.
const std::string& StorePlayer::ownDeviceUid() {
    if (!hasDeviceUid()) updateDeviceCloudUid(Device::id());
    return deviceCloudUid;
}
void StorePlayer::updateUniqueCloudUid(const std::string& uid) { keep(keys::uniqueUid, uniqueCloudUid, uid); }
void StorePlayer::updateFbUserState(bool fbUser) { keep(keys::facebookUser, isFBUser, fbUser); }
void StorePlayer::updateUseFBAvatarState(bool state) { keep(keys::facebookAvatar, useFBAvatar, state); }
void StorePlayer::updateDefAvatarIdx(int idx) {
    keep(keys::avatar, defAvatarIdx, idx);
    // Last, so that whoever reads the profile during this call finds the new index.
    RoomCalls::profileChanged();
}
void StorePlayer::updateBrandIdx(int idx) {
    keep(keys::brand, brandIdx, idx);
    RoomCalls::profileChanged();
}
// The index completes the key, so avatar 3 is stored under "AvatarUnlk3". The index is not checked
// against a range; one that was never written reads as locked.
bool StorePlayer::isAvatarUnlocked(int idx) { return read(keys::avatarUnlocked, idx); }
// In write the value comes before the parts of the key. Both convert silently between int and
// bool, so swapping them would compile and write to the wrong key.
void StorePlayer::updateAvatarUnlockedState(int idx, bool state) { write(keys::avatarUnlocked, state, idx); }
bool StorePlayer::isBrandUnlocked(int idx) { return read(keys::brandUnlocked, idx); }
void StorePlayer::updateBrandUnlockedState(int idx, bool state) { write(keys::brandUnlocked, state, idx); }
// loadProfile also ends in this method, so RoomCalls hears of the name at loading too.
void StorePlayer::updatePlayerChangedName(const std::string& newName) {
    keep(keys::playerName, playerChangedName, newName);
    RoomCalls::profileChanged();
}
// Has no copy in memory; getDriverName reads it back from the store.
void StorePlayer::updateDriverName(const std::string& name) { write(keys::driverName, name); }
void StorePlayer::updateRankUserInfo(const std::string& infoData) { keep(keys::rankInfo, rankUserInfo, infoData); }

// --- one-off reports and repairs

bool StorePlayer::GetOtherDottingState(const std::string& dottingTag) { return read(keys::reported, dottingTag); }
void StorePlayer::UpdateOtherDottingState(const std::string& dottingTag, bool state) { write(keys::reported, state, dottingTag); }
// The member is turned into text by nameOrNumber to complete the key. The overload for a name uses
// the same beginning, so a type and a name that give the same text share one flag.
bool StorePlayer::GetGuideDottingState(GuideType type) { return read(keys::guideReported, type); }
bool StorePlayer::GetGuideDottingState(const std::string& name) { return read(keys::guideReported, name); }
void StorePlayer::UpdateGuideDottingState(GuideType type, bool state) { write(keys::guideReported, state, type); }
void StorePlayer::UpdateGuideDottingState(const std::string& name, bool state) { write(keys::guideReported, state, name); }
bool StorePlayer::getFirstChoiseLoginDottingState() { return read(keys::loginChoiceReported); }
void StorePlayer::updateFirstChoiseLoginDottingState(bool state) { write(keys::loginChoiceReported, state); }
// The "_" keeps the two numbers apart: day 1 with exp 23 gives "ExpDotSt_1_23", and day 12 with
// exp 3 gives "ExpDotSt_12_3". Joined directly, both would end in 123. The setter below must build
// the key the same way.
bool StorePlayer::GetExpDottingState(int day, int exp) { return read(keys::expReported, day, "_", exp); }
void StorePlayer::UpdateExpDottingState(int day, int exp, bool state) { write(keys::expReported, state, day, "_", exp); }
// Downloading and loading have separate keys, so one bundle name can be marked for each on its
// own.
bool StorePlayer::getABDownLoadDottingState(const std::string& abName) { return read(keys::downloadReported, abName); }
void StorePlayer::updateABDownLoadDottingState(const std::string& abName, bool state) {
    write(keys::downloadReported, state, abName);
}
bool StorePlayer::getABLoadDottingState(const std::string& abName) { return read(keys::bundleReported, abName); }
void StorePlayer::updateABLoadDottingState(const std::string& abName, bool state) { write(keys::bundleReported, state, abName); }
bool StorePlayer::GetAlfieri_Name_Error_dataBugState() { return read(keys::alfieriRepaired); }
void StorePlayer::Update_FixCar_Alfieri_Name_Error_dataBugState(bool state) { write(keys::alfieriRepaired, state); }
// The store holds the opposite of the member. A game with nothing stored thus reads installKnown
// as false, and loadProfile takes it for a new install.
void StorePlayer::updateNewInstallState(bool newUpdate) {
    isNewInstall = newUpdate;
    write(keys::installKnown, !newUpdate);
}

// --- parts of the first init

void StorePlayer::loadAudioSet() {
    musicVolume = read(keys::musicVol);
    soundVolume = read(keys::soundVol);
    // The switches come from their own keys and are not worked out from the volumes again. With
    // nothing stored, both are on at volume 1.
    musicOn = read(keys::musicOn);
    soundOn = read(keys::soundOn);
}

// Fills the copies and passes nothing on to the audio player or to RoomCalls.
void StorePlayer::loadSettings() {
    loadAudioSet();
    shockState = read(keys::shake);
    blurState = read(keys::blur);
    // Brings any stored number into 0 to 2 before the cast: 4 becomes 1. In C++ the remainder of a
    // negative number is not positive, so -1 stays -1 and is then taken as 0.
    const int mode = read(keys::controlMode) % 3;
    controlMode = static_cast<ControlMode>(mode < 0 ? 0 : mode);
    // Uses the remote value when nothing is stored, so that value has to be there before this
    // runs. It is not written back, and a player who never chose a mode gets a changed remote
    // value at a later load.
    camMode = readOr(keys::camMode, RemoteConfigState::defalut_camera_config);

    hasInnerGameForceGuide = read(keys::forceGuide);
    hasSnowManGuide = read(keys::snowManGuide);
    dynamicMaintainGuideState = read(keys::repairGuide);
    // The stored state counts just while isFirstPlayEvent holds. Otherwise the copy is false, and
    // the stored flag stays as it was.
    eventGuideState = read(keys::eventGuide) && StoreEvents::isFirstPlayEvent();
    eventLeaderboardGuideState = read(keys::eventBoardGuide);
    eventRevengeGuideState = read(keys::eventRevengeGuide);
    modGuideState = read(keys::modGuide);
    buyCarGuideState = read(keys::buyCarGuide);
    drivingLicenseGuideState = read(keys::licenseGuide);
    drivingLicenseGuideForOld = read(keys::licenseGuideForOld);
    drivingLicenseUnlockAnimShown = read(keys::licenseAnimation);
    upgradeGuideState = read(keys::upgradeGuide);
    missionGuideState = read(keys::missionGuide);
    missionUnlockAnimShown = read(keys::missionAnimation);
    battlePassGuideState = read(keys::battlePassGuide);
    inventoryGuideState = read(keys::inventoryGuide);
}

// Reads the profile, then settles the name, which is the one value written here.
void StorePlayer::loadProfile() {
    defAvatarIdx = read(keys::avatar);
    useFBAvatar = read(keys::facebookAvatar);
    brandIdx = read(keys::brand);
    isNewInstall = !read(keys::installKnown);
    rankUserInfo = read(keys::rankInfo);
    deviceCloudUid = read(keys::deviceUid);
    facebookUid = read(keys::facebookUid);
    uniqueCloudUid = read(keys::uniqueUid);
    isFBUser = read(keys::facebookUser);

    // The name drawn at the first start stays.
    const int number = rng::range(1, 999999) + rng::range(rng::range(66, 6666), 888888);
    // A stored name wins, and the number drawn above then goes unused. Otherwise the new name is
    // stored at once and found at the next load. Nothing checks that a drawn name is unique.
    updatePlayerChangedName(readOr(keys::playerName, "Player" + std::to_string(number)));
}

// Spare: nothing in the game calls these.

void StorePlayer::updateSnowManGuide(bool state) { keep(keys::snowManGuide, hasSnowManGuide, state); }
void StorePlayer::updateInventoryGuideState(bool state) { keep(keys::inventoryGuide, inventoryGuideState, state); }

void StorePlayer::updateDrivingLicenseForOldState(bool state) {
    keep(keys::licenseGuideForOld, drivingLicenseGuideForOld, state);
}

// Saves at once, which the other setters here leave to their callers.
void StorePlayer::updateCurUIGuideIdx(int idx) {
    keep(keys::uiGuide, curUIForceGuideIdx, idx);
    Settings::save();
}

void StorePlayer::updateDeviceCloudName(const std::string& name) { keep(keys::deviceName, deviceCloudName, name); }

void StorePlayer::updateDeviceCloudAvatar(const std::string& avatarUrl) {
    keep(keys::deviceAvatar, deviceCloudAvatar, avatarUrl);
}

// Expects JSON text with the uid in its "id" member: from {"id":"42"} it keeps 42. When no id
// comes out, the uid known so far stays in memory and in the store.
void StorePlayer::updateFacebookUid(const std::string& userData) {
    const std::string id = json::textOf(json::member(json::parse(userData), "id"));
    if (!id.empty()) keep(keys::facebookUid, facebookUid, id);
}

std::string StorePlayer::getDriverName() { return read(keys::driverName); }
bool StorePlayer::getRegisterState() { return read(keys::registered); }
void StorePlayer::updateRegisterState(bool state) { write(keys::registered, state); }
bool StorePlayer::hasFacebookFollowUsReward() { return read(keys::followReward); }
void StorePlayer::updateFacebookFollowUsReward(bool state) { write(keys::followReward, state); }
bool StorePlayer::getNoviceDottingState(int bigLv, int subLv) { return read(keys::noviceReported, bigLv, subLv); }
void StorePlayer::updateNoviceDottingState(int bigLv, int subLv, bool state) { write(keys::noviceReported, state, bigLv, subLv); }
