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

    static void calculateAllGotExp(bool reCalculateCarExp, bool reCalculateCareerExp);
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
