#pragma once
// Player store: upgrades, wear, parts and ownership of each car. Cars go by their configured name, parts by save key.

#include <cstdint>
#include <string>

#include "core/Enums.h"

struct StoreCars : StoreEnums {
    static int getCarTopSpeedLevel(const std::string& carName);
    static int getCarAccLevel(const std::string& carName);
    static int getCarNosSpeedLevel(const std::string& carName);
    static int getCarHandleLevel(const std::string& carName);
    static void updateCarTopSpeedLevel(const std::string& carName, int level);
    static void updateCarAccLevel(const std::string& carName, int level);
    static void updateCarNosSpeedLevel(const std::string& carName, int level);
    static void updateCarHandleLevel(const std::string& carName, int level);
    static bool isCarFullLv(const std::string& carName);
    static void updateCarFullLv(const std::string& carName, bool full, bool updateTask = true);

    static bool isCarUnlocked(int idx, const std::string& carName);
    // The name decides when it is given.
    static void updateCarUnlocked(int carIdx, const std::string& carName, bool unlock, bool updateTaskAchieve = true);
    static int getTotalUnlockedCarCount();

    static int getCarCurState(const std::string& carName, UpStateCar upstate);              // fitted part
    static void updateCarCurSTATE(const std::string& carName, int Idx, UpStateCar upstate); // fits a part
    // Wheels, nitro effects, plates and shared decals are owned for every car.
    static bool isCarStateUnlocked(const std::string& carName, int stateIdx, UpStateCar state);
    static void updateCarStateUnlocked(const std::string& carName, int stateIdx, bool unlock, UpStateCar state,
                                       bool uploadStatistics = true);
    static bool isInventoryItemNew(UpStateCar UpState, const std::string& carName, int modIdx);
    static void updateInventoryItemNewState(UpStateCar UpState, const std::string& carName, int modIdx, bool state);
    static void initCarCurState(const std::string& carName); // owns and fits the stock parts
    static bool getModInitState(const std::string& carName); // the car still waits for initCarCurState
    static void updateModInitState(const std::string& carName, bool state);
    static inline int curN2oEffectIdx = 0, curLicensePlateIdx = 0;

    static float getCarReducedMaintainNum(const std::string& carName); // wear, 0..100
    static void updateCarReducedMaintainNum(const std::string& carName, float reducedMaintainNum,
                                            bool uploadStatistics = true); // adds
    static void startMaintainCar(const std::string& carName);
    static void maintainCarComplete(const std::string& carName);
    static std::int64_t getCarStartMaintainTime(const std::string& carName); // 0: no repair is running

    static int getCarWatchVideoCount(const std::string& carName);
    static void updateCarWatchVideoCount(const std::string& carName, int count); // adds
    static bool getCarCanFreePlayState(const std::string& carName);
    static void updateCarCanFreePlayState(const std::string& carName, bool state);

    static inline bool hasRewardADToUpgrade = false;  // a free upgrade by video is left today
    static void updateDailyADUpgradeInfo(bool state); // true: one was used, false: a new day
    static void initRemoteConfig();
    static int GetADUpgradeType(int carIndex); // 1 top speed, 2 acceleration, 3 nitro speed, 4 handling, 5 none left

    // Spare: nothing in the game calls these.
    static void updateDefN2oEffect(int effectIdx);
    static void updateDefLicensePlate(int licensePlateIdx);
    static bool isN2oEffectUnlocked(int idx);
    static void updateN2oEffectUnlockedState(int idx, bool state);
    static bool isLicensePlateUnlocked(int idx);
    static void updateLicensePlateUnlockedState(int idx, bool state);
    static float getCurCarRepairValue(const std::string& carname); // 0..100, -1 for none
    static void updateCurCarRepairValue(const std::string& carname, float value);
    static bool isCarExperiencing(int idx); // a timed trial is running
    static void updateCarExperiencing(int idx, float experiencingTime_hour);

protected:
    static void followCarOrder(); // first of all
    static void loadCars();       // part of the first init
};
