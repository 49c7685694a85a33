#pragma once
// The car catalogue's queries, experience and licence, wear, parts and dressing of cars. Used as XGlobal::getCarIdxByName and so
// on. A car's index is its position in the catalogue.

#include <memory>
#include <string>
#include <vector>

#include "core/config/CarCatalogue.h"
#include "core/store/StoreCareer.h"
#include "garage/workshop/SingleModData.h"

class SceneObject;
class Sprite;

struct GarageState : CarCatalogue {
    static inline int allGotExp = 0, carExp = 0, careerExp = 0;
    static inline bool hasInitExp = false, needPlayDrivingLicenseAnima = false;
    static inline int curFreeRepairCarIdx = -1, curFreeModCarIdx = -1, curFreePartsIdx = -1, curFreeTailIdx = -1,
                      curFreeTrialCarIdx = -1;

    // --- the catalogue; more of it in core/config/CarCatalogue.h
    static std::string getCurCarName(); // of the player's choice
    static bool ownsCurCar();           // not one that is lent
    static bool mayRace(int carIdx);    // the player's own, or granted for a race
    // A race lends its car; afterwards the player has his own one again.
    static void lendCar(int carIdx);
    static void returnLentCar();
    static void startInOwnCar(); // the stored one may have been free for one race, or only looked at in an older game
    static int GetCarCount_AlreadyHave();
    using CarList = std::vector<XGameConfigs::Car*>;
    static CarList getCarListByCarRange(XGameConfigs::CarRange range, bool exceptDailyCar, bool exceptHideCar);

    static bool isCarUpgradeFull(int carIdx);

    // --- cars for a race
    // Without a match, or one that asks for no car: all that the licence allows.
    static CarList getCanUseCars(const XGameConfigs::Match* match, bool ignoreTestDrive, bool ignoreLocked,
                                 bool ignoreNeedDownload);
    static bool checkPlayerCanPlayThisMatch(int bigLv, int subLv);
    static XGameConfigs::Car* GetRecommendCar(const XGameConfigs::Match& match, float needPerformance); // to buy; null for none

    // --- cars that are free for this week
    static inline std::vector<int> limitFreeCarIdx;
    static inline std::vector<std::string> limitFreeCarName;
    static void initLimitFreeCar(const std::string& carData); // names, with commas; "" moves on to the next group
    static bool isCarLimitFree(int carIdx);
    static bool isCarLimitFree(const std::string& carName);

    // Experience: what cars, their upgrades and races with three stars are worth, and gifts. The total gives the licence.
    static void calculateAllGotExp(bool reCalculateCarExp, bool reCalculateCareerExp);
    static void calculateCarExp();
    static void calculateCareerExp();
    static int getCarExp(XGameConfigs::CarRange carRange, int carIdx);     // of owning the car
    static int getCarID_BaseRange(int carIdx);                             // position within its class
    static int getCarNextUpgradeLevelExp(int carIdx, int curUpgradeLevel); // of one stat, to the next level
    static int getCarAllUpgradeGotExp(int carIdx, int curUpgradeLevel);    // of one stat, up to that level
    static int getCarAllUpgradeExp(int carIdx);                            // of one stat, all levels
    static int getMatchExp(int bigLv, int subLv);
    static int getMatchBigLvExp(int bigLv);      // of a chapter's first race
    static int getMatchBigLvExpRatio(int bigLv); // more for each later one
    static DrivingLicense getDriverLicense(int exp);
    static int getDrivingLicenseNeedExp(DrivingLicense license); // 0 for the first one
    static int getNextLevelDrivingLicenseNeedExp();              // 0 beyond the last one
    struct DrivingLicenseUIInfo {
        std::string drivingLicenseIcon; // sprite
        std::string color;              // of the theme
    };
    static const DrivingLicenseUIInfo& getCurDriverLicenseUIInfo(DrivingLicense license);

    // --- wear, 0..100, and repairs, which take time
    static void wearCurCar(float wear);             // the player's own, once the lesson on repairs is over
    static bool isCarMaintainComplete(int carIdx);  // the time of its repair has passed; tells everybody when it has
    static bool CheckCarMustMaintain(int carIdx);   // too worn to race
    static bool CheckCarIsMainttaining(int carIdx); // under repair
    static bool CheckCarCanUse_Maintain(int carIdx) { return !CheckCarMustMaintain(carIdx) && !CheckCarIsMainttaining(carIdx); }

    // --- parts: known by save key, which equals their position; a car's own decals are 10000 + position
    using UpStateCar = StoreEnums::UpStateCar;
    static int getModIdxBySaveKey(UpStateCar upState, const std::string& carName, int saveKey); // position; 0 for an unknown one
    static Color getColorBySaveKey(int saveKey);                                                // white for an unknown one
    static XGameConfigs::DecalModConfig* getDecalModConfig(const std::string& carName, int decalIdx); // null without decals
    static std::shared_ptr<Sprite> getModSprite(int carIdx, UpStateCar upState, int itemIdx);         // by position
    static bool checkThisCarHasFreeMod(int carIdx, UpStateCar upState); // parts that the player does not own yet
    static bool checkCurModCanUseTagertMod(int carIdx, UpStateCar curEquipedUpState, int curEquipedModIdx,
                                           UpStateCar targetUpState, int targetModIdx); // rear bumper and exhaust must match
    static std::vector<SingleModData> getSingleModDatas(UpStateCar upState, const std::string& carName, bool includeDefaultMod);
    static std::vector<SingleModData> getDecalModDatas(bool includeDefaultMod);
    static void initMod(); // stock parts of cars that still wait for them
    static void fix_Car_Alfieri_NameChangeDataLost();

    // Puts one part on a car's model. Fit the rear bumper before exhaust and plate, the exhaust before the nitro effect.
    // Returns the part's object; null for paint, decals, nitro effects and what the model cannot take.
    static SceneObject* setCarMod(UpStateCar upState, int saveKey, SceneObject* carRoot, bool isCarForShow,
                                  const std::string& carName);
    static inline bool hasReadDecal = false;
    static void readDecalAB(); // fetches the decals that are not built in, once

    // Spare: nothing in the game calls these.
    static CarList getCarListByDrivingLicense(DrivingLicense license, bool isLock); // for sale; isLock: only those not owned
    static bool CheckCarCanUpgrade();                                               // any of the player's cars
    static XGameConfigs::Car* getLowestPerformanceCarForMatch(const CarList& cars, float matchPerformance);
    static int GetCanUseCar(const std::vector<int>& carIdxs);        // the last one fit to race, or -1
    static int getTestDriveCar(const XGameConfigs::Match& curMatch); // a car to offer, by chance; -1 for none
    static bool canTestDriveCar();
    static int getLevelExp(int level);
    static int getGetModSaveKeyByIdx(UpStateCar upState, const std::string& carName, int modIdx);
    static int getDefDecalIdx(const std::string& carName);
    static bool isUseCarDecalColor(int carIdx, int decalIdx);
    static std::string getModName(UpStateCar upState);
    static bool checkIsDefaultMod(UpStateCar upState, int modIdx) { return modIdx == 0 && !getModName(upState).empty(); }
    static std::vector<SingleModData> getSingleModData(UpStateCar) { return {}; }
    static std::vector<ModData> getModDatas();
};
