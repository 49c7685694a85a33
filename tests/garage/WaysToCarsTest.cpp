// Cars that gold does not buy: for keys, from the calendar, for clips. And the achievements that lead to them.

#include <set>

#include <fmt/format.h>

#include "core/GoodsTypes.h"
#include "engine/ui/Localization.h"
#include "garage/CarPurchase.h"
#include "garage/Workshop.h"

namespace {

using PriceType = XGameConfigs::PriceType;
using Mission = XGameConfigs::MissionType;

struct WaysToCars : Workshop {
    static int index(const char* name) { return XGlobal::getCarIdxByName(name, -1); }

    // What a keen player can have in his first days: from the stars so far, the chapters behind him, the week's tasks and the
    // season's first league.
    static int keysWith(int stars, int chapter, PriceType key) {
        const auto& config = *XGameConfigs::instance;
        int keys = 0;
        // Adds a good to the sum if it is the wanted key. Goods and prices have different enums,
        // so they are matched by the names of their values.
        const auto count = [&](const XGlobal::NewGoodsData& good) {
            if (nameOf(good.newGoodsType) == nameOf(key)) keys += good.goods_Value_Int;
        };
        for (const auto& achievement : config.achievements) {
            // Turns the type into a number of chapters, which needs these enum values to stand in
            // a row. UnlockLevel2 gives 1 and counts once one chapter is done; PerfectLevel1 gives
            // 0 below and counts from then on too. With two chapters done, UnlockLevel2 and 3 and
            // PerfectLevel1 and 2 are counted.
            const int opens = static_cast<int>(achievement.type) - static_cast<int>(Mission::UnlockLevel2) + 1;
            const int perfects = static_cast<int>(achievement.type) - static_cast<int>(Mission::PerfectLevel1);
            if ((achievement.type == Mission::TotalStar && achievement.completeNum <= stars) ||
                (opens >= 1 && opens <= chapter) || (perfects >= 0 && perfects < chapter))
                count(achievement.newGoods);
        }
        for (const auto& step : config.weekTaskPointRewardList) std::ranges::for_each(step.goods, count);
        // Takes the base rewards of the first league in the season's first entry and leaves out
        // the other leagues.
        for (const auto& step : config.battlePassEventDataConfig.front().eventLevels.front().lowLevels) count(step.baseReward);
        return keys;
    }
};

TEST_F(WaysToCars, NoRaceAsksForAKeyCarBeforeItsKeysCanBeThere) {
    XGlobal::curDrivingLicense = DrivingLicense::S;
    int recommended = 0;
    for (int chapter = 0; const auto& level : XGameConfigs::instance->matchLevels) {
        EXPECT_TRUE(XGlobal::canBuyThisCarByGoldOrDiamonds(car(index(level.saleCarName.c_str())))) << level.saleCarName;
        for (int race = 0; const auto& match : level.matches) {
            // The count goes up here already, so below this line the race is numbered from 1 for
            // the messages, while the chapter still counts from 0 and is printed with + 1.
            const auto need = static_cast<float>(XGlobal::getMatchPerformance(chapter, race++));
            const auto* advised = XGlobal::GetRecommendCar(match, need);
            if (advised && need > XGlobal::CalcCarMaxPerformance(0)) { // else the advice is to upgrade the first car
                EXPECT_NE(advised->unlockPrice.priceType, PriceType::DailyGift) << chapter + 1 << "." << race;
            }
            // A race that lends a car needs none of the player's own, and without advice, or with
            // a car that is not bought with keys, there is nothing to compare.
            if (match.kind().lendsCar || !advised || !isKey(advised->unlockPrice.priceType)) continue;
            ++recommended;
            // Both thresholds must be reached to drive the race, so the higher one tells how many
            // stars the player has at least.
            const int stars = std::max(match.unlockStarNum, level.unlockStarNum);
            EXPECT_GE(keysWith(stars, chapter, advised->unlockPrice.priceType), advised->unlockPrice.price)
                << advised->name << " in " << chapter + 1 << "." << race;
        }
        ++chapter;
    }
    // Without this the test would also pass if no race recommended a key car and nothing had been
    // compared.
    EXPECT_GT(recommended, 0);
}

TEST_F(WaysToCars, StarsWonBeforeTheirAchievementsCameBuyTheKyrin) {
    const int kyrin = index("Kyrin");
    CarView::Instance()->updateCurCar(kyrin, true, false, false);
    game.run(1);
    game.tap("Garage/Car/Locked/Btn-BuyKey");
    game.run(1);
    // Shows that the player starts without enough keys, so the purchase below can only come from
    // the rewards.
    EXPECT_EQ(topWindow(), "NoEnoughKey");
    game.press(Key::Escape);

    LocalDB::updateMissionProgress(Mission::TotalStar, MissionTypes::ContentType::Achieve, 80);
    // The position in the list serves as the id of the achievement.
    for (int id = 0; id < static_cast<int>(XGameConfigs::instance->achievements.size()); ++id)
        XGlobal::claimMissionReward(MissionTypes::ContentType::Achieve, id);
    buyCarOrShowWay(kyrin, {});
    EXPECT_TRUE(owns(kyrin));
    // The rewards bring exactly the price of the car: nothing is missing and no key is left over.
    EXPECT_EQ(LocalDB::aKey, 0);
}

TEST_F(WaysToCars, EnterAfterABrokenOffClipDoesNotBuyTheCar) {
    VornSdk::use(R"({"rewardVideos": true, "rewardVideoLength": 6, "rewardVideoPause": 600})");
    XGlobal::curDrivingLicense = DrivingLicense::B;
    // With money at hand, an Enter that reached the buy button could really buy the car.
    LocalDB::updateGold(50000, false);
    const int quillon = index("Quillon");
    CarView::Instance()->updateCurCar(quillon, true, false, false);
    game.run(1.5f);
    EventSystem::current()->showFocus(game.find("Garage/Car/Locked/Btn_TestDrive/VideoBtn"));
    game.press(Key::Enter);
    // The clip takes 6, so Escape comes after about a third of it and the reward must not be
    // given.
    game.run(2);
    // No second clip may be ready, or the next Enter could start one and the test would miss the
    // case it is about.
    ASSERT_FALSE(VornSdk::HasRewardAd());
    game.press(Key::Escape);
    game.run(1);
    ASSERT_FALSE(XGlobal::mayRace(quillon));
    for (int press = 0; press < 3 && topWindow() == "Garage"; ++press) {
        game.press(Key::Enter);
        game.run(0.3f);
    }
    EXPECT_FALSE(owns(quillon));
}

TEST_F(WaysToCars, EnterBuysNoCarThatTheMouseOnlyLooksAt) {
    LocalDB::updateGold(50000, false);
    // Both cars get the same gold price and the range of car 0, so neither money nor licence
    // stands in the way. What remains to prevent the purchase is where the focus goes.
    for (int other : {1, 2}) car(other).unlockPrice = {PriceType::Gold, 1200}, car(other).carRangeId = car(0).carRangeId;
    open(UIScreen::LevelDetail);
    {
        // Lives until the end of the block, so it covers the opening of the garage but not the
        // arrow and the Enter that follow.
        const Focus::Asking asking(true); // a race led him to that car
        open(UIScreen::Garage, 2);
    }
    game.run(1);
    ASSERT_EQ(EventSystem::current()->focus(), game.find("Garage/Car/Locked/Btn-BuyGold"));
    // The mouse moves on from car 2, whose buy button had the focus, to car 1. Enter must not
    // carry that focus over and buy the new car.
    game.tap("Garage/Car/Btn-ArrowL");
    game.run(1);
    game.press(Key::Enter);
    game.run(0.3f);
    EXPECT_FALSE(owns(1));
}

TEST_F(WaysToCars, EveryAchievementHasItsTextAndAKeyOfItsOwn) {
    std::set<int> saveKeys;
    for (const auto& achievement : XGameConfigs::instance->achievements) {
        EXPECT_TRUE(saveKeys.insert(achievement.saveKey).second) << achievement.describeText;
        // After the insertion the size of the set is the running number of the achievement,
        // starting at 1. This holds as long as the keys differ, which the line above checks; a
        // double key would leave the number behind.
        const std::string text = Localization::translate(fmt::format("成就描述{}", saveKeys.size()));
        EXPECT_TRUE(text == achievement.describeText || text.find("{[VALUE]}") != text.npos) << text;
    }
}

} // namespace
