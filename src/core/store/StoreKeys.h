#pragma once
// How the player store writes its values: one table of keys with the kind and the default of each.
// Names of store keys never change. Many are the beginning of a key, completed by a car's name or numbers.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/Names.h"
#include "engine/Text.h"
#include "engine/WallClock.h"
#include "engine/io/Settings.h"

namespace store {

// The key for an id that came from outside: of a gift, a mail or a push. No such id can name a value of the player's own.
//     Settings::setInt(store::foreignKey(mail.id), 1);
std::string foreignKey(std::string_view id, std::string_view ending = {});

// `T` is bool (stored as 1 and 0, read as above 0), int, float, std::string_view, or std::int64_t (stored as decimal text).
template <typename T> struct Key {
    std::string_view text;
    T fallback;
};
using Flag = Key<bool>;
using Int = Key<int>;
using Float = Key<float>;
using Text = Key<std::string_view>;
using Seconds = Key<std::int64_t>;

inline std::string part(std::string_view text) { return std::string(text); }
template <typename N>
requires std::is_integral_v<N> std::string part(N number) { return std::to_string(number); }
template <typename E>
requires std::is_enum_v<E> std::string part(E member) { return nameOrNumber(member); }
template <typename... P> std::string keyText(std::string_view text, const P&... parts) {
    return (std::string(text) + ... + part(parts));
}

template <typename T, typename... P> auto readOr(const Key<T>& key, std::type_identity_t<T> fallback, const P&... parts) {
    const std::string name = keyText(key.text, parts...);
    if constexpr (std::is_same_v<T, bool>)
        return Settings::getInt(name, fallback ? 1 : 0) > 0;
    else if constexpr (std::is_same_v<T, int>)
        return Settings::getInt(name, fallback);
    else if constexpr (std::is_same_v<T, float>)
        return Settings::getFloat(name, fallback);
    else if constexpr (std::is_same_v<T, std::int64_t>)
        return text::parseInt<std::int64_t>(Settings::getText(name)).value_or(fallback);
    else
        return Settings::getText(name, fallback);
}
template <typename T, typename... P> auto read(const Key<T>& key, const P&... parts) {
    return readOr(key, key.fallback, parts...);
}

template <typename T, typename... P> void write(const Key<T>& key, std::type_identity_t<T> value, const P&... parts) {
    const std::string name = keyText(key.text, parts...);
    if constexpr (std::is_same_v<T, bool>)
        Settings::setInt(name, value ? 1 : 0);
    else if constexpr (std::is_same_v<T, int>)
        Settings::setInt(name, value);
    else if constexpr (std::is_same_v<T, float>)
        Settings::setFloat(name, value);
    else if constexpr (std::is_same_v<T, std::int64_t>)
        Settings::setText(name, std::to_string(value));
    else
        Settings::setText(name, value);
}

// Writes a value and its mirror.
template <typename T, typename M> void keep(const Key<T>& key, M& mirror, const std::type_identity_t<M>& value) {
    mirror = value;
    write(key, value);
}

int plus(int a, int b);               // stops at the limits of int
int countDown(int count, int addNum); // the same, and never below 0
std::string dateText(const WallClock::Date& date);
std::optional<WallClock::Date> parseDate(std::string_view text); // none for damaged texts

} // namespace store

namespace keys {
using namespace store;
using store::Text; // not the interface's

// --- settings
inline const Int localLanguage{"LocalLanguage", 4};
inline const Float musicVol{"MusicVol", 1}, soundVol{"SoundVol", 1};
inline const Flag musicOn{"MusicOn", true}, soundOn{"SoundOn", true}, shake{"ShakeSt", true}, blur{"BlurSt", true},
    highQuality{"HighQua", true}, fullScreen{"FullScreen", false};
inline const Int controlMode{"CtrlMode", 1}, controlModeChanges{"CtrlMCC", 0};
inline const Int camMode{"CamMode", 0}; // its default is a remote value

// --- currencies and counters
inline const Float gold{"Gold", 0}, diamond{"Diamond", 0}, dKey{"DKey", 0}, cKey{"CKey", 0}, bKey{"BKey", 0}, aKey{"AKey", 0},
    sKey{"SKey", 0}, snowBall{"SnowBall", 0};
inline const Int unclaimedGold{"RaceGoldDue", 0};
inline const Int statisticsVersion{"VerSt", 0}, racesWithTime{"LvNumSt", 0}, goldGained{"GainGoldSt", 0},
    diamondsGained{"GainDiamdSt", 0}, dKeysGained{"GainDKeySt", 0}, cKeysGained{"GainCKeySt", 0}, bKeysGained{"GainBKeySt", 0},
    aKeysGained{"GainAKeySt", 0}, sKeysGained{"GainSKeySt", 0}, upgradesBought{"UpgradeSt", 0}, partsOwned{"ModNumSt", 0},
    carsWornOut{"CarDamageSt", 0}, repairsStarted{"CarMaintSt", 0};

// --- cars: completed by the car's name
inline const Int topSpeedLevel{"TopSpdLv", 0}, accLevel{"AccLv", 0}, nosSpeedLevel{"NosSpdLv", 0}, handleLevel{"HandleLv", 0};
inline const Flag fullyUpgraded{"CarFulLv", false};
inline const Flag carUnlocked{"CarUnlk", false}; // older games wrote the car's index in place of its name
inline const Seconds repairStart{"StartT", 0};
inline const Float wear{"FixNum", 0}, repairValue{"curcarrepairvalue", -1};
inline const Int carVideos{"CarWVCount", 0};
inline const Flag carFreePlay{"CarCanFreePS", false}, waitsForParts{"ModItSt", true};
inline const Int videoUpgradeStat{"AD_Upgrade_", 0}; // + car index
inline const Text trialEnd{"Car_Ex_ED", ""};         // + car index
inline const Text carOrder{"CarOrder", ""};          // the names by which those indices were written, a line each

// --- parts
inline const Flag partOwned{"carupstateall", false};
inline const Flag itemNew{"IVNew", true}; // + kind, "_", car, "_", part
inline const Int nitroEffect{"defN2oE", 0}, licensePlate{"defLicPltIdx", 0};
inline const Flag nitroEffectUnlocked{"N2OEUnlk", false}, licensePlateUnlocked{"licPltUnlk", false};

// --- career: completed by chapter, or chapter and race
inline const Int curCar{"CurCar", 0}, curLevel{"CurLevel", 0};
inline const Float bestTime{"BestTime", 0};
inline const Int bestTimeRoads{"RoadsOfBest", 1}, eventBestTimeRoads{"RoadsOfLstBst", 1}; // kRoadEdition of each best time
inline const Int bestRank{"RankBest", -1}, raceStars{"SubLvStar", 0}, chapterStars{"BigLvStar", 0}, allStars{"AllStar", 0};
inline const Flag chapterUnlocked{"LvUnlk", false}, chapterRedPoint{"LvUnlkRP", false}, chapterUnlockEffect{"LvUnlkEt", false},
    chapterForced{"BigLvFOpn", false};
inline const Int highestChapter{"MaxBLv", 0}, highestRace{"MaxLv", 0}, lastChapter{"LastBLv", 0},
    lastEntered{"LastEnterSubLv", 0};
inline const Text lastRace{"LastSubLv", "00"}, raceCar{"LvlCar", ""};
inline const Flag autoNext{"AutNxtLv", false}, raceVideoEnabled{"LevelODVESt", false}, raceVideo{"LevelODVSt", true};
inline const Int mostKnockedDown{"KnockCar", 0};

// --- missions; the progress keys are list + mission, the claimed ones mission + list + index
inline const Flag achieveTipShown{"AchievePState", false}, taskTipShown{"TaskPState", false};
inline const Text dayTasks{"DayTskIdx", ""}, weekTasks{"WeekTskIdx", ""};
inline const Int hotPoints{"HtPt", 0};
inline const Flag hotPointsClaimed{"HtPtRd", false}, tasksOfThisSetUp{"Task20201215", false}, tasksCloned{"CloneTC", false},
    progressCloned{"CloneTCPro", false};
inline const Int vipLevel{"VipLv", -1}, licenseAnimations{"DLUpAnRStep", 0}, extraExp{"ExtraExp", 0};
inline const Flag loginCar{"RwdCar", false}, rated{"Rated", false};

// --- days and timers
inline const Text lastDay{"LastDay", "0,0"};
inline const Int lastWeek{"LstWeek", -1};
inline const Flag resetsDue{"DayRstDue", false}; // a day began while the game ran: its resets wait for the next start
inline const Int loginDay{".loginDay", 1};
inline const Text loginDate{".loginDate", "firstLogin"};
inline const Int loginRewardsInit{"loginRewardGotInit", 0}, loginRewards{"LGGCt", 0};
inline const Int freeCoins{"CoinFree", 0}, freeRepairs{"FixFree", 0}, doubleCoins{"DoubleCoinT", 0}, videoCoins{"FullAdCoin", 0},
    videosWatched{"RewardADCount", 0}, videoUpgrades{"AD_Upgrade", 0}, chestVideos{"VideoMainWC", 0};
inline const Text freeCoinTime{"CTimeFree", "0"}, freeDiamondTime{"DTimeFree", "0"}, videoCoinTime{"StTimeFuAd", "0"};
inline const Float onlineTime{"OnlineTime", 0};
inline const Flag onlineReward{"OnlineTime", true}; // + index
inline const Flag chestVideosEnabled{"VideoMainEB", false}, chestReward{"VideoMCState", true};
inline const Seconds nextChestVideo{"NextCWVMT", 0}, nextChestReset{"VideoMCNRT", 0};
inline const Seconds staminaFull{"SPFullTime", 0}; // its default is now
inline const Flag loginNoticeToday{"FstPNSt", false};
inline const Seconds lastLoginNotice{"LASTPSDNT", 0};
inline const Int graphicsReport{"OpenGlVerDay", -1}, critValue{"CritValue", 0};
inline const Flag gameOverVideoConfirmed{"GameOverComfirm", false};
inline const Seconds nextRewardClip{"NextClipT", 0};
inline const Int giftVideos{"VideoGiftWatchCount", 0};
inline const Text freeCar{"LmtTmFrCar", ""};
inline const Int freeCarGroup{"LmtGpIdx", -1};
inline const Text returnGift{"ReturnGiftInfo", ""};
inline const Text goodsDue{"GoodsDue", ""}; // JSON: mails and codes whose goods wait for the server's word

// --- events: completed by tags
inline const Seconds serverTime{"EvtSevTim", 0}; // its default is now
inline const Int serverDay{"SvrDay", 0}, eventBestTime{"LstBstT", -1}, eventGold{"EvtGold", 0}, eventDiamonds{"EvtDmond", 0};
inline const Flag eventRewardGot{"EvtRwdSt", false};
inline const Flag eventNew{"EvtNew", true}, casinoNew{"EvtCasino", true};
inline const Int casinoWins{"EvtCasinoW", 0}, casinoLosses{"EvtCasinoF", 0},
    casinoStake{"EvtCasinoBet", 0}; // gold of a duel that has not become a race
inline const Flag eventNotified{"EvtNfPush", false}, eventDayReward{"RewEtDay", false};
inline const Int eventRacesToday{"NumEtDay", 0}, eventEntries{"EnterEventCount", 0}, firstPlaces{"Get1stCount", 0};
inline const Seconds drivingTime{"DrvingTime", 0};

// --- battle pass: completed by the season's tag
inline const Text passRewardText{"BtPsRStateIF", ""};
inline const Flag passReward{"BtPsRewardState", true}, passRewardNew{"BtPsRNState", true}, passButtonNew{"BattlePassBtn", true},
    passVipAnimation{"BPVipAState", true}, passFinalAnimation{"FlBPLAState", true};

// --- activity matches: completed by the activity's tag
inline const Flag activityUnlocked{"ActULSt", false}, activityReward{"ActRdSt", true}, activityLossReport{"ActFDSt", true},
    activityNew{"ActNewSt", true}, activityFreePlay{"ActFPSt", true};
inline const Int activityWins{"ActWCt", 0}, activityWinsShown{"ActWCt_S", 0}, activityLossesShown{"ActWCt_FS", 0},
    activityRaces{"ActTPCt", 0};

// --- guides
inline const Flag forceGuide{"ForceGd", true}, snowManGuide{"SnowManGuide", true}, repairGuide{"DyMaint", true},
    eventGuide{"EventGuide", false}, eventBoardGuide{"ELGuide", false}, eventRevengeGuide{"ERGuide", false},
    modGuide{"ModGuide", false}, buyCarGuide{"BuyCarGuide", false}, upgradeGuide{"UpgradeGuide", false},
    missionGuide{"MissionGuide", false}, battlePassGuide{"BattlePassGuide", false}, inventoryGuide{"PimGuide", false},
    licenseGuide{"DrivingLcenseGuide", false}, licenseGuideForOld{"drivingLicenseGuideForOld", true},
    missionAnimation{"MissioinAnim", false}, licenseAnimation{"LicenseAnim", false};
inline const Int uiGuide{"UIGudId", -1};

// --- profile
inline const Text deviceUid{"UidDvC", "tol.zub"}, deviceName{"NameDvC", ""}, deviceAvatar{"AvatarDvC", ""},
    uniqueUid{"UniqueCUid", ""}, facebookUid{"FbUid", "tol.zub"};
inline const Flag facebookUser{"FbUser", false}, facebookAvatar{"UseFBAtr", true};
inline const Int avatar{"defAvatarIdx", 0}, brand{"BrandIdx", 0};
inline const Flag avatarUnlocked{"AvatarUnlk", false}, brandUnlocked{"BrandUnlk", false};
inline const Text playerName{"ChangeN", ""}, driverName{"SyncName", "NoneZub"}, rankInfo{"RankInfo", ""},
    country{"CotryCd", "NONE"};
inline const Flag registered{"SignCld", false}, followReward{"FaceGet", true};

// --- starts, versions, one-off flags
inline const Int storeVersion{"CodeVers", -1}, opened{"FirstOpen", 0};
inline const Text firstStart{"StFirstV3.0", ""};
inline const Int starts{"EnterGameCount", 0};
inline const Flag installKnown{"NewVCode", false};
inline const Int giftVersion{"VersionCodeNew", 0}, popupQueue{"PopupQueue", 0};
inline const Text promotionUrl{"MktUrl", ""}, promotionImage{"MktImgUrl", ""}, extraData{"ExtDt", ""};
inline const Flag reported{"OtrDotSt", false}, guideReported{"GDDtSt", false}, noviceReported{"NLDotSt", false},
    loginChoiceReported{"FSTCLST", false}, expReported{"ExpDotSt_", false}, downloadReported{"abDLSDot", false},
    bundleReported{"abLSDot", false}, alfieriRepaired{"AlfieriNEBFix", false};

} // namespace keys
