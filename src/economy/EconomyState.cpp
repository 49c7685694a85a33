#include "economy/EconomyState.h"

#include "core/LocalDB.h"

// Full after 2400 s; each point takes 300 s.
void EconomyState::initSP() {
    constexpr float full = SP_MAX_VALUE * SP_RESUME_TIME;
    SP_LeftResumeFullTime = maths::clamp(static_cast<float>(LocalDB::getLeftSpFullTime()), 0.0f, full);
    SP = maths::truncToInt((full - SP_LeftResumeFullTime) / SP_RESUME_TIME);
}

Goods::GoodsId EconomyState::getGoodsIdByName(const std::string& name) {
    return name == "1" ? GoodsId::Gold : name == "2" ? GoodsId::Diamond : GoodsId::None;
}
Goods::GoodsType EconomyState::getGoodsTypeByName(const std::string& name) {
    return name == "1" ? GoodsType::Money : name == "2" ? GoodsType::Car : GoodsType::None;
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
Goods::NewGoodsData EconomyState::openChest(XGameConfigs::ChestType) { return {}; }
void EconomyState::setGoodModConfig(const NewGoodsData&, int) {}
const XGameConfigs::ModConfig* EconomyState::getModConfgByGood(NewGoodsType, const std::string&, int) { return nullptr; }
