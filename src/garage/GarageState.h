#pragma once
// The car catalogue's queries, experience and licence, dressing of cars. Used as XGlobal::getCarIdxByName and so on.

#include <string>
#include <vector>

#include "core/XGameConfigs.h"

class SceneObject;

struct GarageState {
    static inline int allGotExp = 0, carExp = 0, careerExp = 0;
    static inline DrivingLicense curDrivingLicense = DrivingLicense::None;
    static inline bool hasInitExp = false, needPlayDrivingLicenseAnima = false;
    static inline int curFreeRepairCarIdx = -1, curFreeModCarIdx = -1, curFreePartsIdx = -1, curFreeTailIdx = -1,
                      curFreeTrialCarIdx = -1;
    static inline std::vector<int> limitFreeCarIdx; // cars that are free for a limited time
    static inline std::vector<std::string> limitFreeCarName;
    static void initLimitFreeCar(const std::string& data);

    // Experience: what cars, their upgrades and races with three stars are worth, and gifts. The total gives the licence.
    static void calculateAllGotExp(bool reCalculateCarExp, bool reCalculateCareerExp);
    static void calculateCarExp();
    static void calculateCareerExp();
    static int getCarNextUpgradeLevelExp(int carIdx, int curUpgradeLevel); // of one stat, to the next level
    static int getCarAllUpgradeGotExp(int carIdx, int curUpgradeLevel);    // of one stat, up to that level
    static int getCarAllUpgradeExp(int carIdx);                            // of one stat, all levels
    static int getMatchExp(int bigLv, int subLv);
    static DrivingLicense getDriverLicense(int exp);
    static int getDrivingLicenseNeedExp(DrivingLicense license); // 0 for the first one
    static int getNextLevelDrivingLicenseNeedExp();              // 0 beyond the last one
    struct DrivingLicenseUIInfo {
        std::string drivingLicenseIcon; // sprite
        std::string color;              // of the theme
    };
    static const DrivingLicenseUIInfo& getCurDriverLicenseUIInfo(DrivingLicense license);
    static void fix_Car_Alfieri_NameChangeDataLost();
    static int GetCarCount_AlreadyHave();

    static int getCarIdxByName(const std::string& carName, int defaultIdx);               // the last car of that name
    static std::string getCarNameByIdx(int carIdx);                                       // "" out of range
    static int getCarExp(XGameConfigs::CarRange carRange, int carIdx);                    // what owning the car is worth
    static int getCarID_BaseRange(int carIdx);                                            // position within its class
    static float getCarBasePerformance(int carIdx, bool ignoreCarIdxPerformance = false); // later cars count as stronger
    static float calcCarPerformance(int carIdx, int accLv, int nosSpdLv, int topSpdLv, int handleLv, bool ignoreCarIdxPerformance);
    static int getCarIdxByPerference(float score, XGameConfigs::CarRange range);          // car of the nearest base performance
    static int getCarPerformanceLevel(int carIdx, float targetPerform); // level of all stats that reaches the performance
    static bool isCarUpgradeFull(int carIdx);
    static int getCarReducedLevel(int carIndex);                        // 0 to -3 by wear
    static std::string GetCarShadowTexture(int carIdx);

    // Parts are stored by save key; the lists are searched for it.
    static int getCarDefColorSaveKey(int carIdx);
    static int getModIdxBySaveKey(StoreEnums::UpStateCar upState, const std::string& carName, int saveKey);
    static void initMod(); // stock parts of cars that still wait for them
    static void readDecalAB();
    static SceneObject* setCarMod(StoreEnums::UpStateCar upState, int saveKey, SceneObject* carRoot, bool isCarForShow,
                                  const std::string& carName);
};
