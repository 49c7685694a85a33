/*
 * Pins down how LocalDB lays out its values in the settings store. Each KEPT row names a key, the
 * default, a second value, and the expressions that read and write it; expectKept checks the
 * default, writes, looks into the store under the literal key, and reads the value back through
 * LocalDB. All rows share one game and one store and run from top to bottom, so a few of them
 * build on what earlier rows wrote. A failing row means that a saved game would be read
 * differently.
 */
#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"

namespace {

// The unnamed second parameter only selects the overload, so the value's type decides how the
// store is read. The fallbacks are values that no row expects, so a missing key or one of another
// kind shows up as a mismatch.
std::string stored(const std::string& key, const std::string&) { return Settings::getText(key, "(another kind)"); }
int stored(const std::string& key, int) { return Settings::getInt(key, -777); }
float stored(const std::string& key, float) { return Settings::getFloat(key, -777); }

// A value answers its default, is written under its key in its kind, and is read back.
template <typename T, typename Get, typename Set>
void expectKept(int line, const std::string& key, T fallback, T value, Get get, Set set) {
    // The caller's line goes into the message, since a failure would otherwise point into this
    // template for every row alike.
    const std::string where = key + ", line " + std::to_string(line);
    EXPECT_EQ(T(get()), fallback) << where;
    set(value);
    // A bool is stored as the integer 1 or 0, and a 64-bit number as decimal text, so 5000000000,
    // which does not fit into 32 bits, is kept whole. Other types are stored as they are.
    if constexpr (std::is_same_v<T, bool>)
        EXPECT_EQ(stored(key, 0), value ? 1 : 0) << where;
    else if constexpr (std::is_same_v<T, std::int64_t>)
        EXPECT_EQ(stored(key, std::string()), std::to_string(value)) << where;
    else
        EXPECT_EQ(stored(key, value), value) << where;
    // Reading through the game again shows that the getter or the field follows the write, not
    // only the store.
    EXPECT_EQ(T(get()), value) << where;
}

// Wrapping get and set in lambdas delays them: get runs once before and once after the write, and
// set sees the new value as v. Some setters ignore v, hence maybe_unused. Default and value must
// have the same type, or T cannot be deduced, which is why rows spell out 0.0f, Text() or
// std::int64_t{0}. Two calls joined by a comma need parentheses of their own, or the macro would
// take them for another argument.
#define KEPT(key, fallback, value, get, set)                                                                                     \
    expectKept(                                                                                                                  \
        __LINE__, key, fallback, value, [&] { return get; }, [&]([[maybe_unused]] auto v) { set; })

using DB = LocalDB;
using Text = std::string;
using Part = DB::UpStateCar;
using Mission = XGameConfigs::MissionType;
using List = MissionTypes::ContentType;
using Reward = EventTypes::EventRewardType;
using League = XGameConfigs::EventLevelType;

// What players have on their disks: keys, kinds and defaults never change.
TEST(StoreKeys, EveryValueHasItsKeyKindAndDefault) {
    GameRun game({.scene = ""});
    // The component has to exist before the battle pass rows, which set a season through
    // XGameConfigs::instance.
    SceneObject::create("Configs")->add<XGameConfigs>();
    DB::init();

    // --- settings
    KEPT("ShakeSt", true, false, DB::shockState, DB::updateShockState(v));
    KEPT("BlurSt", true, false, DB::blurState, DB::updateBlurState(v));
    KEPT("HighQua", true, false, DB::isHighQuality(), DB::updateHighQuality(v));
    // Stored as the number of the mode, so the order of ControlMode is part of the saved format.
    KEPT("CtrlMode", 1, 2, static_cast<int>(DB::controlMode), DB::updateControlMode(DB::ControlMode(v)));
    KEPT("CtrlMCC", 0, 2, DB::getChangeControlModeCount(), DB::updateChangeControlModeCount(v));
    KEPT("CamMode", 0, 2, DB::camMode, DB::updateCamMode(v));
    // The volume is changed first and stored by saveAudioSet. The same call writes the on and off
    // flags checked below: 0.04 gives MusicOn 0, and 0.5 gives SoundOn 1. The 9 would appear only
    // if no flag had been written.
    KEPT("MusicVol", 1.0f, 0.04f, DB::musicVolume, (DB::updateMusicVol(v), DB::saveAudioSet()));
    KEPT("SoundVol", 1.0f, 0.5f, DB::soundVolume, (DB::updateSoundVol(v), DB::saveAudioSet()));
    EXPECT_EQ(Settings::getInt("MusicOn", 9), 0) << "inaudible counts as off";
    EXPECT_EQ(Settings::getInt("SoundOn", 9), 1);

    // --- currencies and counters
    KEPT("Gold", 0.0f, 10.5f, DB::gold, DB::updateGold(v));
    KEPT("Diamond", 0.0f, 3.0f, DB::diamond, DB::updateDiamond(v));
    KEPT("DKey", 0.0f, 3.0f, DB::dKey, DB::updateDKey(v));
    KEPT("CKey", 0.0f, 3.0f, DB::cKey, DB::updateCKey(v));
    KEPT("BKey", 0.0f, 3.0f, DB::bKey, DB::updateBKey(v));
    KEPT("AKey", 0.0f, 3.0f, DB::aKey, DB::updateAKey(v));
    KEPT("SKey", 0.0f, 3.0f, DB::sKey, DB::updateSKey(v));
    // The count may go below zero, and it is stored as a float although it is set as an int.
    KEPT("SnowBall", 0.0f, -3.0f, DB::snowBall, DB::updateSnowBall(int(v)));
    // With true the argument is a change to the count, not the new count: 6 - 10 = -4 turns the
    // default 10 into 6. The rows that pass false hand over the value itself. The getter says
    // Spend while the key says Gain, yet both reach the same entry.
    KEPT("GainGoldSt", 10, 6, DB::getStatisticsSpendGoldCount(), DB::updateStatisticsSpendGoldCount(v - 10, true));
    KEPT("GainDiamdSt", 3, 8, DB::getStatisticsGainDiamondCount(), DB::updateStatisticsGainDiamondCount(v - 3, true));
    KEPT("GainSKeySt", 3, 4, DB::getStatisticsSpendSKeyCount(), DB::updateStatisticsGainSKeyCount(v - 3, true));
    KEPT("LvNumSt", 0, 2, DB::getStatisticsMatchLevelCount(), DB::updateStatisticsMatchLevelCount(v, false));
    KEPT("CarDamageSt", 0, 2, DB::getStatisticsCarDamageCount(), DB::updateStatisticsCarDamageCount(v, false));
    KEPT("CarMaintSt", 0, 2, DB::getStatisticsCarMaintainCount(), DB::updateStatisticsCarMaintainCount(v, false));
    KEPT("DrvingTime", std::int64_t{0}, std::int64_t{5000000000}, DB::drvingTime, DB::updateDrivingTime(v));
    KEPT("Get1stCount", 0, 2, DB::get1stCount, DB::updateGet1stCount(v));

    // --- cars
    KEPT("TopSpdLvWren", 0, 2, DB::getCarTopSpeedLevel("Wren"), DB::updateCarTopSpeedLevel("Wren", v));
    KEPT("AccLvWren", 0, 2, DB::getCarAccLevel("Wren"), DB::updateCarAccLevel("Wren", v));
    KEPT("NosSpdLvWren", 0, 2, DB::getCarNosSpeedLevel("Wren"), DB::updateCarNosSpeedLevel("Wren", v));
    KEPT("HandleLvWren", 0, 2, DB::getCarHandleLevel("Wren"), DB::updateCarHandleLevel("Wren", v));
    KEPT("UpgradeSt", 4, 5, DB::getStatisticsUpgradeCarCount(), DB::updateStatisticsUpgradeCarCount(v - 4, true));
    KEPT("CarFulLvWren", false, true, DB::isCarFullLv("Wren"), DB::updateCarFullLv("Wren", v));
    // Reading with index 1 and writing with index -1 meet in the same entry, as the key is made
    // from the name alone.
    KEPT("CarUnlkWren", false, true, DB::isCarUnlocked(1, "Wren"), DB::updateCarUnlocked(-1, "Wren", v));
    KEPT("FixNumWren", 0.0f, 12.5f, DB::getCarReducedMaintainNum("Wren"), DB::updateCarReducedMaintainNum("Wren", v));
    KEPT("curcarrepairvalueWren", -1.0f, 40.0f, DB::getCurCarRepairValue("Wren"), DB::updateCurCarRepairValue("Wren", v));
    KEPT("CarWVCountWren", 0, 2, DB::getCarWatchVideoCount("Wren"), DB::updateCarWatchVideoCount("Wren", v));
    KEPT("CarCanFreePSWren", false, true, DB::getCarCanFreePlayState("Wren"), DB::updateCarCanFreePlayState("Wren", v));
    KEPT("ModItStWren", true, false, DB::getModInitState("Wren"), DB::updateModInitState("Wren", v));

    // --- parts
    KEPT("carupstatecolorWren", -1, 4, DB::getCarCurState("Wren", Part::COLOR), DB::updateCarCurSTATE("Wren", v, Part::COLOR));
    KEPT("carupstatetailWren", 0, 4, DB::getCarCurState("Wren", Part::TAIL), DB::updateCarCurSTATE("Wren", v, Part::TAIL));
    KEPT("carupstatebumpersRWren", 0, 4, DB::getCarCurState("Wren", Part::BumpersR),
         DB::updateCarCurSTATE("Wren", v, Part::BumpersR));
    KEPT("carupstateDecalWren", -1, 4, DB::getCarCurState("Wren", Part::Decal), DB::updateCarCurSTATE("Wren", v, Part::Decal));
    KEPT("carupstateallcarupstatehoodWren3", false, true, DB::isCarStateUnlocked("Wren", 3, Part::Hood),
         DB::updateCarStateUnlocked("Wren", 3, v, Part::Hood));
    // Wheels belong to every car: the key has no car name, so what is unlocked for one car is read
    // for the other. The hood above is kept for each car separately.
    KEPT("carupstateallcarupstatewheel3", false, true, DB::isCarStateUnlocked("Golf", 3, Part::WHEEL),
         DB::updateCarStateUnlocked("Wren", 3, v, Part::WHEEL));
    KEPT("carupstateallcarupstateDecal40", false, true, DB::isCarStateUnlocked("Golf", 40, Part::Decal),
         DB::updateCarStateUnlocked("Wren", 40, v, Part::Decal));
    // Decal 40 is shared in the same way, but 12000 carries the car's name in its key and stays
    // locked for the other car.
    KEPT("carupstateallcarupstateDecalWren12000", false, true, DB::isCarStateUnlocked("Wren", 12000, Part::Decal),
         DB::updateCarStateUnlocked("Wren", 12000, v, Part::Decal));
    EXPECT_FALSE(DB::isCarStateUnlocked("Golf", 12000, Part::Decal));
    // The first number stands for the part, 3 for the hood and 8 for a decal, so renumbering the
    // parts would mix up stored flags. A shared decal leaves the name blank, which gives two
    // underscores in a row.
    KEPT("IVNew3_Wren_3", true, false, DB::isInventoryItemNew(Part::Hood, "Wren", 3),
         DB::updateInventoryItemNewState(Part::Hood, "Wren", 3, v));
    KEPT("IVNew8__40", true, false, DB::isInventoryItemNew(Part::Decal, "Wren", 40),
         DB::updateInventoryItemNewState(Part::Decal, "Golf", 40, v));
    EXPECT_FALSE(DB::isInventoryItemNew(Part::Hood, "Golf", 0)) << "stock parts are never new";
    EXPECT_TRUE(DB::isInventoryItemNew(Part::WHEEL, "Golf", 0));
    KEPT("defN2oE", 0, 2, DB::curN2oEffectIdx, DB::updateDefN2oEffect(v));
    KEPT("defLicPltIdx", 0, 2, DB::curLicensePlateIdx, DB::updateDefLicensePlate(v));
    KEPT("N2OEUnlk2", false, true, DB::isN2oEffectUnlocked(2), DB::updateN2oEffectUnlockedState(2, v));
    KEPT("licPltUnlk2", false, true, DB::isLicensePlateUnlocked(2), DB::updateLicensePlateUnlockedState(2, v));

    // --- career
    KEPT("CurCar", 0, 2, DB::curCarIdx, DB::updateCurCarIdx(v));
    KEPT("CurLevel", 0, 2, DB::curLevelIdx, DB::updateCurLevelIdx(v));
    // Level and sub-level are written one after the other without a separator, so 1 and 5 give
    // "15". Other keys, such as LevelODVSt1_2, do use an underscore; each form has to stay as it
    // is.
    KEPT("BestTime15", 0.0f, 75.5f, DB::getLevelBestTime(1, 5), DB::updateLevelBestTime(1, 5, v));
    KEPT("RankBest15", -1, 2, DB::getLevelBestRank(1, 5), DB::updateLevelBestRank(1, 5, v));
    KEPT("SubLvStar05", 0, 2, DB::getSubLevelStar(0, 5), DB::updateSubLevelStar(0, 5, v));
    // Begins at 2 because the row above gave sub-level 5 two stars. Raising that sub-level to 3
    // lifts the level's sum to 3 as well.
    KEPT("BigLvStar0", 2, 3, DB::getBigLevelStar(0), DB::updateSubLevelStar(0, 5, v));
    // The total stands at 3 by now. Sub-level 4 then gets 5 - 3 = 2 stars, which makes 5, so these
    // three rows have to keep their order.
    KEPT("AllStar", 3, 5, DB::totalStar, DB::updateSubLevelStar(0, 4, v - 3));
    KEPT("LvUnlk2", false, true, DB::isBigLevelUnlocked(2), DB::updateBigLevelUnlocked(2, v));
    KEPT("LvUnlkRP2", false, true, DB::getBigLevelRedPointState(2), DB::updateBigLevelRedPointState(2, v));
    KEPT("LvUnlkEt2", false, true, DB::getBigLevelUnLockEffect(2), DB::updateBigLevelUnlockEffect(2, v));
    KEPT("BigLvFOpn2", false, true, DB::isBigLevelForceUnlocked(2), DB::updateBigLevelForceUnlocked(2, v));
    KEPT("MaxBLv", 0, 2, DB::getCurMaxBigLv(), DB::updateCurMaxBigLv(v));
    KEPT("MaxLv", 0, 2, DB::GetMaxLv(), DB::UpdateMaxLv(v));
    // Level and sub-level are kept as one text: 1 and 12 give "112". The setter does not use v.
    KEPT("LastSubLv", Text("00"), Text("112"), DB::lastPlaySubLv, DB::updateLastPlaySubLv(1, 12));
    KEPT("LastBLv", 0, 2, DB::lastPlayBigLv, DB::updateLastPlayBigLv(v));
    KEPT("LastEnterSubLv1", 0, 2, DB::getLastEnterSubLv(1), DB::updateLastEnterSubLv(1, v));
    KEPT("AutNxtLv12", false, true, DB::canAutoNextLevel(1, 2), DB::updateAutoNextLevel(1, 2, v));
    KEPT("LevelODVESt", false, true, DB::getLevelOverDiamondVideoEnableState(), DB::updateLevelOverDiamondVideoEnableState(v));
    KEPT("LevelODVSt1_2", true, false, DB::getLevelOverDiamondVideoState(1, 2), DB::updateLevelOverDiamondVideoState(1, 2, v));
    KEPT("KnockCar", 0, 2, DB::oneLevelMaxKnockDownCar, DB::updateOneLevelMaxKnockDownCar(v));
    KEPT("LvlCarRoute66", Text(), Text("Golf"), DB::getLevelUsedCar("Route66"), DB::updateLevelUsedCar("Route66", v));

    // --- missions: progress is list + mission, a claimed reward mission + list + key
    KEPT("TaskBrushPast", 0, 2, DB::getMissionProgress(Mission::BrushPast, List::Task),
         DB::updateMissionProgress(Mission::BrushPast, List::Task, v));
    KEPT("BrushPastTask7", false, true, DB::isMissionRewardGetted(Mission::BrushPast, List::Task, 7),
         DB::updateMissionRewardGetted(Mission::BrushPast, List::Task, 7, v));
    // Achievements and tasks keep separate flags, although both are addressed by the same number.
    KEPT("AchievePState7", false, true, DB::getAchieveFinishTipPushState(7), DB::updateAchieveFinishTipPushState(7, v));
    KEPT("TaskPState7", false, true, DB::getTaskFinishTipPushState(7), DB::updateTaskFinishTipPushState(7, v));
    KEPT("HtPtWeekTask", 0, 20, DB::GetMissionHotPointScore(List::WeekTask), DB::UpdateMissionHotPointScore(List::WeekTask, v));
    KEPT("HtPtRdTask1", false, true, DB::GetMissionHotPointRewardGotState(List::Task, 1),
         DB::UpdateMissionHotPointRewardGotState(List::Task, 1, v));
    KEPT("VipLv", -1, 2, DB::vipLv, DB::updateVipLevel(v));
    KEPT("DLUpAnRStep", 0, 2, DB::driverLicenseUpgradeAnimationStep, DB::updateDriverLicenseUpgradeStep(v));
    KEPT("ExtraExp", 0, 20, DB::GetExtraExp(), DB::UpdateExtraExp(v));
    KEPT("RwdCar7", false, true, DB::loginRewardCar(7), DB::updateLoginRewardCar(7, v));
    // The overall flag and the one for push 7 differ only by the number at the end of the key.
    KEPT("Rated", false, true, DB::getPlayerRated(), DB::updatePlayerRated(v));
    KEPT("Rated7", false, true, DB::getPlayerRatedPushed(7), DB::updatePlayerRatedPushed(7, v));
    // The setter takes no value: a single call with false brings it from 0 to 20.
    KEPT("CritValue", 0, 20, DB::doubleRewardCritValue, (DB::updateDoubleRewardCritValue(false)));

    // --- days
    KEPT("CoinFree", 0, 2, DB::freeCoinCount, DB::updateFreeCoinCount(v));
    KEPT("FixFree", 0, 2, DB::freeRepairCount, DB::updateFreeRepairCount(v));
    KEPT("DoubleCoinT", 0, 2, DB::curDoubleCoinTimes, DB::updateDoubleCoinTimes(v));
    KEPT("FullAdCoin", 0, 2, DB::rewardAdsFreeCoinCount, DB::updateRewardAdsFreeCoinCount(v));
    KEPT("VideoMainWC", 0, 2, DB::videoMainWatchCount, DB::updateVideoMainWatchCount(v));
    // The default true means the reward is still open; storing false marks it as taken. The chest
    // flags of VideoMCState work the same way.
    KEPT("OnlineTime2", true, false, DB::checkHasOnlineReward(2), DB::updateOnlineRewardState(2, v));
    KEPT("VideoMainEB", false, true, DB::videoMainEnable, DB::updateVideoMainEnableState(v));
    KEPT("VideoMCState4", true, false, DB::getVideoMainChestRewardState(4), DB::updateVideoMainChestRewardState(4, v));
    KEPT("VideoMCNRT", std::int64_t{0}, std::int64_t{5000000000}, DB::getNextResetVideoMainChestTimeStamp(),
         DB::updateNextResetVideoMainChestTimeStamp(v));
    KEPT("FstPNSt", false, true, DB::GetFirstPushNotificationState(), DB::UpdatFirstPushNotificationState(v));
    KEPT("LmtTmFrCar", Text(), Text("Golf,M3"), DB::getLimitFreeCarData(), DB::updateLimitFreeCarData(v));
    KEPT("LmtGpIdx", -1, 2, DB::getLimitFreeCarGroupIdx(), DB::updateLimitFreeCarGroupIdx(v));

    // --- events
    KEPT("LstBstTrank", -1, 83456, DB::getEventBestMillisecond("rank"), DB::updateEventBestMillisecond(v, "rank"));
    KEPT("EvtGoldrankWeak", 0, 2, DB::getEventRewardGold("rank", Reward::Weak),
         DB::updateEventRewardGold("rank", Reward::Weak, v));
    KEPT("EvtDmondrankFinish", 0, 2, DB::getEventRewardDiamond("rank", Reward::Finish),
         DB::updateEventRewardDiamond("rank", Reward::Finish, v));
    // Here the event's tag stands first and the word follows; in most other event keys the tag
    // comes after the prefix.
    KEPT("cupscore", 0, 800, DB::getEventScore("cup"), DB::updateEventScore("cup", v));
    KEPT("cuprank", -1, 2, DB::getEventRank("cup"), DB::updateEventRank("cup", v));
    KEPT("showcupscore", 0, 2, DB::getEventScore_Show("cup"), DB::updateEventScore_Show("cup", v));
    KEPT("showcuplevel", 0, 2, DB::getEventLevel_Show("cup"), DB::updateEventLevel_Show("cup", v));
    KEPT("EvtNew", true, false, DB::isFirstPlayEvent(), DB::updateFirstPlayEventState(v));
    KEPT("EvtCasino", true, false, DB::isFirestPlayCasino(), DB::updateFirstPlayCasino(v));
    KEPT("RewEtDay2", false, true, DB::getEventDayRewardReceivedState(2), DB::updateEventDayRewardReceivedState(2, v));
    KEPT("NumEtDay", 0, 2, DB::getEventDayPlayCount(), DB::updateEventDayPlayCount(v));
    KEPT("ActRdSttag_2", true, false, DB::getActivityMatchRewardState("tag", 2), DB::updateActivityMatchRewardState("tag", 2, v));
    KEPT("ActWCttag", 0, 2, DB::getActivityMatchWinCount("tag"), DB::updateActivityMatchWinCount("tag", v));
    KEPT("ActFPSttag", true, false, DB::getActivityFreePlayState("tag"), DB::updateActivityFreePlayState("tag", v));

    // --- battle pass: only with a season
    DB::updateBattlePassRewardState(League::Gold, 50, false, true);
    EXPECT_FALSE(DB::hasBattlePassReward(League::Gold, 50, true));
    XGameConfigs::BattlePassEvent season;
    season.eventInfo.eventTag = "S1";
    // Only the address of a local variable is handed over, so it has to be taken back before the
    // end of the test, as season is destroyed before the game.
    XGameConfigs::instance->battlePassEvent = &season;
    // The key joins the season's tag S1, the league's number 2, the score 50 and the flag as 1 or
    // 0. A new tag therefore starts every reward afresh.
    KEPT("BtPsRewardStateS12_50_1", true, false, DB::hasBattlePassReward(League::Gold, 50, true),
         DB::updateBattlePassRewardState(League::Gold, 50, v, true));
    KEPT("BtPsRStateIFS12_50_0", Text(), Text("1|5|"), DB::getBattlePassRewardAchieve(League::Gold, 50, false),
         DB::updateBattlePassRewardAchieve(League::Gold, 50, false, v));
    KEPT("BtPsRNStateS12_50", true, false, DB::isBattlepassRewardNewState(League::Gold, 50),
         DB::updateBattlePassRewardNewState(League::Gold, 50, v));
    XGameConfigs::instance->battlePassEvent = nullptr;

    // --- guides, profile, one-off flags
    KEPT("EventGuide", false, true, DB::eventGuideState, DB::updateEventGuideState(v));
    KEPT("PimGuide", false, true, DB::inventoryGuideState, DB::updateInventoryGuideState(v));
    KEPT("DrivingLcenseGuide", false, true, DB::drivingLicenseGuideState, DB::updateDrivingLicenseGuideState(v));
    KEPT("MissioinAnim", false, true, DB::missionUnlockAnimShown, DB::UpdateMissionUnlockAnimShown(v));
    KEPT("UidDvC", Text("tol.zub"), Text("u1"), DB::deviceCloudUid, DB::updateDeviceCloudUid(v));
    // Three calls in a row: the first stores the id, and an answer without an id or with broken
    // JSON must leave 77 in place.
    KEPT("FbUid", Text("tol.zub"), Text("77"), DB::facebookUid,
         (DB::updateFacebookUid(R"({"id": "77"})"), DB::updateFacebookUid(R"({"name": "x"})"), DB::updateFacebookUid("{")));
    KEPT("defAvatarIdx", 0, 3, DB::defAvatarIdx, DB::updateDefAvatarIdx(v));
    KEPT("SyncName", Text("NoneZub"), Text("Ada"), DB::getDriverName(), DB::updateDriverName(v));
    KEPT("OtrDotSttag", false, true, DB::GetOtherDottingState("tag"), DB::UpdateOtherDottingState("tag", v));
    // The key holds the guide's name as text, so renaming the enumerator would change the key.
    KEPT("GDDtStBrake", false, true, DB::GetGuideDottingState(GuideTypes::GuideType::Brake),
         DB::UpdateGuideDottingState(GuideTypes::GuideType::Brake, v));
    // The two numbers are the days and the points of an experience report; the flag is what keeps
    // such a report from being sent twice.
    KEPT("ExpDotSt_3_500", false, true, DB::GetExpDottingState(3, 500), DB::UpdateExpDottingState(3, 500, v));
    // The stored flag is the opposite of isNewInstall, so both directions are negated: a v of true
    // means no longer new and is stored as 1.
    KEPT("NewVCode", false, true, !DB::isNewInstall, DB::updateNewInstallState(!v));
}

} // namespace
