#pragma once
// The game's configuration: one object that lives for the whole process and fills itself from data/PIMData.

#include "core/config/MatchRecords.h"
#include "engine/Component.h"

class XGameConfigs : public Component, public MatchRecords {
public:
    static void describe(Describe& d);
    static inline Ref<XGameConfigs> instance;

    // Full scale of the stat bars.
    float maxTopSpeed = 500, maxAcc = 10, maxNosSpeed = 20, maxHandle = 30;
    // Gain of one upgrade level.
    float topSpeedPerLevel = 5, accPerLevel = -0.1f, nosSpeedPerLevel = 1, handlePerLevel = 0.2f;

    std::vector<Car> cars; // the position is the car's index for ever
    std::vector<ModConfig> normal_Wheel, normal_NitroFx, normal_License;
    std::vector<DecalModConfig> normal_Decal;
    std::vector<ColorModConfig> normal_Color;
    std::string decalABGroupName;
    CarMaterialConfig dynamicMaterial;

    std::vector<MatchLevel> matchLevels; // career chapters, at most 5
    std::vector<MissionSet> dailyTasks, achievements;
    std::vector<TaskSet> fixedDayTaskList, fixedWeekTaskList;
    std::vector<HotPointReward> dayTaskPointRewardList, weekTaskPointRewardList;
    BattlePassEvent* battlePassEvent = nullptr; // the current season, one of the list below; null for none
    std::vector<BattlePassEvent> battlePassEventDataConfig;
    std::vector<ABSceneConfig> sceneABConfigList;
    std::vector<ChestConfig> chestConfig;

    static BattlePassEvent* season() { return instance ? instance->battlePassEvent : nullptr; }
    // Tag that the present season's records and stored values carry; "" without a season.
    static std::string seasonTag() { return season() ? season()->eventInfo.eventTag : ""; }
    static Car* carAt(int idx);                                            // null out of range and without configuration
    static int getNormalDecalCount();                                      // decals from this number on are the car's own
    const std::string* getSceneABName(const std::string& sceneName) const; // null: the scene is built in
    // Every text that shows a car's name to the player takes it from here.
    static std::string carShowName(const std::string& carName);
    static std::string carShowName(int carIdx);

    void Init();
    void created() override;

    // Spare: nothing in the game calls these.
    static std::string GetMatchTypeName(int t); // "" for an unknown type
};
