/*
 * Works out the SP from the time left until it is full, translates the names of goods and finds
 * the part that a good stands for. The functions do not build on one another; they read the
 * player's store and the car catalogue and hand back a value or set the static SP fields. Lookups
 * that find nothing answer with None or null, and the part lookup logs the reason as well.
 */
#include "economy/EconomyState.h"

#include "core/CarCatalogue.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Describe.h"
#include "engine/Log.h"

// Full after 2400 s; each point takes 300 s.
void EconomyState::initSP() {
    constexpr float full = SP_MAX_VALUE * SP_RESUME_TIME;
    // The clamp keeps SP between 0 and its maximum: a time that has run below 0 counts as full,
    // and one above 2400 s as empty.
    SP_LeftResumeFullTime = maths::clamp(static_cast<float>(LocalDB::getLeftSpFullTime()), 0.0f, full);
    // Only finished points count: with 700 s left, 1700 / 300 = 5.67 gives 5.
    SP = maths::truncToInt((full - SP_LeftResumeFullTime) / SP_RESUME_TIME);
}

Goods::GoodsId EconomyState::getGoodsIdByName(const std::string& name) {
    // The digits mean something else here than in getGoodsTypeByName: "2" is diamonds as an id,
    // but a car as a type. Other text gives None.
    return name == "1" ? GoodsId::Gold : name == "2" ? GoodsId::Diamond : GoodsId::None;
}
Goods::GoodsType EconomyState::getGoodsTypeByName(const std::string& name) {
    return name == "1" ? GoodsType::Money : name == "2" ? GoodsType::Car : GoodsType::None;
}

const XGameConfigs::ModConfig* EconomyState::getModConfgByGood(NewGoodsType type, const std::string& good_Value_Str,
                                                               int good_Value_Int) {
    const auto kind = partKind(type);
    // Color is refused by name, whatever partKind answers for it.
    if (!kind || type == NewGoodsType::Color) {
        Log::error("getModConfgByGood Error:0type:" + nameOrNumber(type));
        return nullptr;
    }
    const XGameConfigs::Car* car = catalogue::carAt(XGlobal::getCarIdxByName(good_Value_Str, 0));
    // An unknown car yields an empty list and so ends in the same error as a car without parts.
    const auto parts = car ? catalogue::partsOf(*kind, *car) : std::vector<const XGameConfigs::ModConfig*>();
    if (parts.empty()) {
        Log::error("modConfigs count is 00000000000000000000");
        return nullptr;
    }
    // The list is local, but it holds pointers, so the result does not point into it. The position
    // must count in the order that partsOf gives.
    return parts[static_cast<std::size_t>(XGlobal::getModIdxBySaveKey(*kind, good_Value_Str, good_Value_Int))];
}

// NOT BUILT YET: tasks and chests.
void EconomyState::InitTaskData() {}
void EconomyState::updateTask(XGameConfigs::MissionType, int) {}
void EconomyState::updateAchieve(XGameConfigs::MissionType, int) {}
void EconomyState::checkMissionProgress() {}
void EconomyState::cloneAchievementDataPro() {}
int EconomyState::GetAchievementCompletedCount() { return 0; }
void EconomyState::initVideoMainChestState() {}
void EconomyState::updateOnlineRewardState() {}
Goods::NewGoodsData EconomyState::openChest(XGameConfigs::ChestType) {
    return {NewGoodsType::Gold, ConfigEnums::ChestType::None, 2000, ""}; // as from an empty chest
}
void EconomyState::setGoodModConfig(const NewGoodsData&, int) {}

void VipTypes::VipSet::describe(Describe& d) {
    d.field("levelReward", &VipSet::levelReward)
        .field("upgradeFeeOff", &VipSet::upgradeFeeOff)
        .field("carBuyOff", &VipSet::carBuyOff)
        .field("carDamageOff", &VipSet::carDamageOff)
        .field("taskReward", &VipSet::taskReward)
        .field("paintForFree", &VipSet::paintForFree)
        .field("achievementReward", &VipSet::achievementReward)
        .field("price", &VipSet::price)
        .field("extraGetDiamond", &VipSet::extraGetDiamond);
}
