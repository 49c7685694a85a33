/*
 * Picks a slot of the wheel by weight and pays it if it holds money. spin calls draw and pays at
 * once, and both read the shared list of rewards.
 */
#include "economy/LuckyWheel.h"

#include "core/Goods.h"
#include "core/LocalDB.h"
#include "core/services/Analytics.h"
#include "engine/Describe.h"
#include "engine/Maths.h"

void LuckyWheel::SpinLotteryReward::describe(Describe& d) {
    d.field("probabilityValue", &SpinLotteryReward::probabilityValue).field("reward", &SpinLotteryReward::reward);
}

int LuckyWheel::draw() {
    // Whole hundredths of a percent: 12.5 weighs 1250.
    auto weight = [](const SpinLotteryReward& slot) { return maths::truncToInt(slot.probabilityValue * 100); };
    int all = 0;
    for (const SpinLotteryReward& slot : rewards) all += weight(slot);
    // Without weights slot 1 is taken, or slot 0 in a shorter list, even an empty one. That is why
    // spin checks the slot again.
    if (all <= 0) return rewards.size() > 1 ? 1 : 0;
    // With weights 3000 and 7000, a draw of 4200 leaves 1200 after slot 0 and falls below zero at
    // slot 1.
    int left = rng::range(0, all), slot = 0;
    while ((left -= weight(rewards[static_cast<std::size_t>(slot)])) >= 0) ++slot;
    return slot;
}

int LuckyWheel::spin() {
    const int slot = draw();
    AnalyticsState::TrackEvent_Firebase("video_raceover_randomrewards");
    if (slot >= static_cast<int>(rewards.size())) return slot;
    const Goods::GoodsData& good = rewards[static_cast<std::size_t>(slot)].reward;
    if (good.goodsType != Goods::GoodsType::Money) return slot;
    if (good.goodsId == Goods::GoodsId::Diamond) {
        AnalyticsState::TrackEvent_Earn_Diamonds("LuckyReward", good.goodsNum);
        LocalDB::updateDiamond(static_cast<float>(good.goodsNum));
    } else if (good.goodsId == Goods::GoodsId::Gold) {
        AnalyticsState::TrackEvent_Earn_Gold("LuckyReward", good.goodsNum);
        LocalDB::updateGold(static_cast<float>(good.goodsNum));
    }
    return slot;
}
