/*
 * Checks the rules by which goods are paid for and handed out: purchases, chests, calendar, time
 * played, wheel, videos and single gifts. The RewardRules tests act on one running game whose gold
 * and diamonds start at zero, so a balance shows what the test itself has moved. Buying and
 * Claiming have no such fixture: they take one store through several processes, one to prepare it,
 * one that dies in the middle and one that looks at what reached the disk.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <unistd.h>

#include "core/GoodsTypes.h"
#include "core/services/VornSdk.h"
#include "economy/Gifts.h"
#include "economy/LoginRewards.h"
#include "economy/LuckyWheel.h"
#include "economy/OnlineRewards.h"
#include "economy/Player.h"
#include "economy/ShopOffers.h"

namespace {

using Type = Goods::NewGoodsType;
using Chest = XGameConfigs::ChestType;
using PriceType = XGameConfigs::PriceType;

struct RewardRules : testing::Test, Player {
    // Runs after the Player constructor, when the store is loaded. A balance stops at zero, so
    // taking a million empties whatever a new player starts with.
    void SetUp() override {
        LocalDB::updateGold(-1e6f);
        LocalDB::updateDiamond(-1e6f);
    }
};

TEST_F(RewardRules, APriceIsPaidFromItsOwnBalanceOrNotAtAll) {
    LocalDB::updateGold(100);
    LocalDB::updateDKey(5);
    std::string done;
    auto buy = [&](PriceType currency, int price) {
        XGlobal::DoBuy(
            currency, price, [&] { done += "+"; }, [&] { done += "-"; });
    };
    buy(PriceType::Gold, 100);
    buy(PriceType::Gold, 1);
    buy(PriceType::Gold, 0);
    buy(PriceType::Gold, -50);
    buy(PriceType::BKey, 1);
    buy(PriceType::Video, 0);
    // In order: 100 of 100 gold is paid; 1 more is refused; a price of 0 passes; -50 is refused,
    // for it would add gold; BKey has nothing although DKey holds 5; Video is no balance to pay
    // from.
    EXPECT_EQ(done, "+-+---");
    EXPECT_EQ(LocalDB::gold, 0);
    LocalDB::updateVipLevel(2);
    XGlobal::vipSet[2].carBuyOff = -0.1f;
    EXPECT_EQ(XGlobal::priceForPlayer(1005), 904); // 904.5
}

// The game is killed between the price and the good, after something has asked for the disk.
TEST(Buying, PriceAndGoodReachTheDiskTogether) {
    const std::string store = newStore();
    auto open = [&](const std::function<void(GameRun&)>& play) {
        return [&store, play] {
            GameRun game({.store = store, .scene = ""});
            SceneObject::create("Configs")->add<XGameConfigs>();
            LocalDB::init();
            play(game);
        };
    };
    inNewProcess(open([](GameRun&) { LocalDB::updateGold(1000 - LocalDB::gold); }));
    killedInNewProcess(open([](GameRun& game) {
        // The callback is where the good is handed over, after the price has been taken. A save in
        // there must hold the price back: _exit skips destructors and exit handlers, so 600 on the
        // disk would mean a price paid for nothing.
        XGlobal::DoBuy(PriceType::Gold, 400, [&] {
            LocalDB::save();
            game.run(3);
            _exit(0);
        });
    }));
    inNewProcess(open([](GameRun&) { EXPECT_EQ(LocalDB::gold, 1000); }));
}

// The game is killed in the middle of each claim, as soon as the purse has changed. Claimed again, it has paid once.
TEST(Claiming, WhatIsInterruptedIsNeitherLostNorPaidTwice) {
    // Dies at the first UpdateNums, while the claim is still at work, and asks for a save just
    // before. Code 7 tells this death from a claim that ended without touching the purse.
    struct Kill : MsgMediator {
        void handleMsg(MsgType message, const MsgBody&, const Action&, const Action&) override {
            if (message != MsgType::UpdateNums) return;
            LocalDB::save();
            _exit(7);
        }
    };
    using enum MissionTypes::ContentType;
    const Goods::NewGoodsData hundred{.newGoodsType = Type::Gold, .goods_Value_Int = 100};
    struct Claim {
        const char* name;
        float gold;
        std::function<void()> claim;
    };
    const Claim claims[] = {
        {"tasks", 200, // for coming, and for the wins
         [] {
             for (int id : XGlobal::dayTaskIdxes) XGlobal::claimMissionReward(Task, id);
         }},
        {"a ladder", 100, [] { XGlobal::claimHotPointReward(WeekTask, 0); }},
        {"the calendar", 100, [] { LoginRewards::claim(); }},
        {"time played", 100, [] { OnlineRewards::claim(); }},
        {"the video chest", 100, [] { XGlobal::claimVideoMainChest(0); }},
        {"a new version", 5000, [] { VersionGift::claim(); }},
        {"the battle pass", 100,
         [] {
             const auto& league = XGameConfigs::instance->battlePassEvent->eventLevels.front();
             XGlobal::claimBattlePassReward(league.levelType, league.lowLevels.front(), false);
         }},
        {"a box of gold", 2500, [] { ShopOffers::buyBox(ShopOffers::boxes[0]); }},
    };
    for (const auto& [name, gold, claim] : claims) {
        SCOPED_TRACE(name);
        const std::string store = newStore();
        auto play = [&](const std::function<void()>& act) {
            return [&, act] {
                GameRun game({.store = store, .scene = ""});
                // It is the same moment in each process, so no new day or week can open a claim
                // again. The configuration is set up anew each time, and the tasks are drawn only
                // after their rewards have been replaced.
                WallClock::set(1772618400);
                SceneObject::create("Configs")->add<XGameConfigs>();
                LocalDB::init();
                XGameConfigs& config = *XGameConfigs::instance;
                config.weekTaskPointRewardList = {{10, {hundred}}};
                for (auto& task : config.dailyTasks) task.newGoods = hundred;
                LoginRewards::rewardSet.fill({hundred, {}});
                for (auto& step : OnlineRewards::onlineRewards)
                    step.onlineReward = {{Goods::GoodsType::Money, Goods::GoodsId::Gold, 100}};
                XGlobal::videoMainChestRewards = {hundred};
                XGlobal::InitTaskData();
                config.battlePassEventDataConfig.resize(1);
                config.battlePassEvent = &config.battlePassEventDataConfig.front();
                config.battlePassEvent->eventLevels.resize(1);
                config.battlePassEvent->eventLevels.front().lowLevels.assign(1, {});
                config.battlePassEvent->eventLevels.front().lowLevels.front().baseReward = hundred;
                // The gift is there while the stored version is below 5. A claim has to move that
                // number, or the next process would offer it again.
                LocalDB::hasVersionGift = Settings::getInt("VersionCodeNew") < 5;
                LocalDB::nowVersionCode = 5;
                act();
            };
        };
        // Fulfils the condition of each claim in advance: a time of 400 is past the first step at
        // 300, nine wins finish the task, and 10 points reach the week's only step. With no
        // diamonds beyond one box, a second purchase has to fail.
        inNewProcess(play([] {
            LocalDB::updateGold(-LocalDB::gold);
            LocalDB::updateDiamond(5 - LocalDB::diamond); // for one box
            LocalDB::onlineTime = 400;
            LocalDB::saveOnlineTime();
            XGlobal::updateTask(XGameConfigs::MissionType::Rank1st, 9);
            LocalDB::UpdateMissionHotPointScore(WeekTask, 10);
            LocalDB::save();
        }));
        EXPECT_EQ(killedInNewProcess(play([&] {
                      Kill kill;
                      MsgFacade::registorMediator(&kill);
                      claim();
                  })),
                  7);
        // Both the gold and the mark of the claim must have reached the disk, or neither. With
        // both, these two claims are refused; with neither, the first pays and the second is
        // refused: 100 either way. A mark without gold would end at 0, gold without a mark at 200.
        inNewProcess(play([&] {
            claim();
            claim();
            EXPECT_EQ(LocalDB::gold, gold);
        }));
    }
}

TEST_F(RewardRules, AChestHoldsWhatItsWeightsSay) {
    XGameConfigs& config = *XGameConfigs::instance;
    auto good = [](float weight, int part) {
        return XGameConfigs::ChestGoodData{weight, {.newGoodsType = Type::Wheel, .goods_Value_Int = part}};
    };
    XGameConfigs::ChestConfig chest;
    chest.chestType = Chest::D_Chest;
    chest.chestGoods_Wheel = {good(1, 1), good(0, 2), good(3, 3)};
    // The weights 1, 0 and 3 add up to 4 of 8; the other half of the draws gives gold. In 4000
    // draws that means 500, 0, 1500 and 2000, and the tolerances are more than four standard
    // deviations wide.
    chest.totalPercent = 8; // half of it is empty
    config.chestConfig = {chest};
    std::array<int, 5> drawn{};
    for (int i = 0; i < 4000; ++i) {
        const Goods::NewGoodsData won = XGlobal::openChest(Chest::D_Chest);
        ++drawn[won.newGoodsType == Type::Gold ? 4 : static_cast<std::size_t>(won.goods_Value_Int)];
    }
    EXPECT_NEAR(drawn[1], 500, 100);
    EXPECT_EQ(drawn[2], 0);
    EXPECT_NEAR(drawn[3], 1500, 150);
    EXPECT_NEAR(drawn[4], 2000, 150);
    EXPECT_EQ(XGlobal::openChest(Chest::S_Chest).goods_Value_Int, 2000); // not configured

    // With parts 1 and 3 owned, nothing new is left, because part 2 has weight 0. A draw of an
    // owned part turns into gold or a few diamonds.
    for (int part : {1, 3}) LocalDB::updateCarStateUnlocked("", part, true, LocalDB::UpStateCar::WHEEL, false);
    for (int i = 0; i < 200; ++i) {
        const auto [type, chestType, amount, text] = XGlobal::openChest(Chest::D_Chest);
        if (type == Type::Gold)
            EXPECT_TRUE(amount == 500 || amount == 1000 || amount == 1500 || amount == 2000) << amount;
        else
            EXPECT_TRUE(type == Type::Diamond && amount >= 1 && amount <= 3) << nameOf(type) << amount;
    }
}

TEST_F(RewardRules, APackIsGrantedAtOnceAndChestsOpen) {
    const XGlobal::GetGoodTipDataPack pack{
        Goods::GoodSource::Mail,
        {{.newGoodsType = Type::Gold, .goods_Value_Int = 70}, {.chestType = Chest::C_Chest, .goods_Value_Int = 1}},
        {}};
    XGlobal::grantPack(pack);
    ASSERT_EQ(XGlobal::goodsToShow.size(), 2u);
    EXPECT_EQ(XGlobal::goodsToShow[1].chestType, Chest::C_Chest);
    EXPECT_TRUE(XGlobal::checkHasGoodAlready(XGlobal::goodsToShow[1])) << nameOf(XGlobal::goodsToShow[1].newGoodsType);
    EXPECT_EQ(LocalDB::gold, 70);
    XGlobal::giveGoods({Goods::GoodSource::Mail, {pack.goods[0]}, {}}); // nobody can show it
    EXPECT_EQ(LocalDB::gold, 140);
    EXPECT_TRUE(XGlobal::goodsToShow.empty());

    // The first text decides: 10003 is a chest and leaves the type at None, 3 is a car named by
    // the second text. A type that is no number throws, so whoever reads such data has to be ready
    // for the exception.
    const Goods::NewGoodsData chest = XGlobal::ParseNewGoodsDataByPimBackstage("10003", "", "1");
    EXPECT_TRUE(chest.chestType == Chest::B_Chest && chest.newGoodsType == Type::None);
    EXPECT_EQ(XGlobal::ParseNewGoodsDataByPimBackstage("3", "Camaro", "1").newGoodsType, Type::Car);
    EXPECT_THROW(XGlobal::ParseNewGoodsDataByPimBackstage("gold", "", "1"), std::invalid_argument);
}

TEST_F(RewardRules, TheCalendarPaysOnceADay) {
    const Goods::NewGoodsData gold{.newGoodsType = Type::Gold, .goods_Value_Int = 10},
        car{.newGoodsType = Type::Car, .goods_Value_Str = "Camaro"};
    LoginRewards::rewardSet.fill({gold, {}});
    LoginRewards::rewardSet[1] = {car, {}};
    // The second good replaces a car that is already owned. Gold comes to 70: days 0, 3, 4, 5, 6
    // and 7 bring 10 each, day 2 brings 10 in place of another Camaro, and day 8 finds the car
    // owned with nothing to replace it.
    LoginRewards::rewardSet[2] = {car, gold};
    std::string days;
    for (int day = 0; day < 9; ++day) {
        days += std::to_string(LoginRewards::dayNumber(0)) + " ";
        const auto claim = LoginRewards::claim();
        ASSERT_TRUE(claim) << day;
        EXPECT_EQ(claim->cell, day % 7);
        EXPECT_FALSE(LoginRewards::claim()); // pressed again
        if (day == 6) {
            EXPECT_EQ(LoginRewards::dayNumber(6), 7);
        }
        if (day == 1) {
            EXPECT_EQ(XGlobal::getCurCarName(), "Camaro");
        }
        start();
        EXPECT_FALSE(LoginRewards::claim());
        passDays(1);
    }
    EXPECT_EQ(LocalDB::gold, 70);
    EXPECT_EQ(days, "1 1 1 1 1 1 1 8 8 ");
    EXPECT_TRUE(LocalDB::loginRewardCar(1) || LocalDB::loginDay > 1);
}

TEST_F(RewardRules, TimePlayedPaysEachStepOnce) {
    for (auto& step : OnlineRewards::onlineRewards)
        step.onlineReward = {{Goods::GoodsType::Money, Goods::GoodsId::Gold, 10},
                             {Goods::GoodsType::Money, Goods::GoodsId::Diamond, 1}};
    auto wait = [](float time) {
        LocalDB::onlineTime = time;
        XGlobal::updateOnlineRewardState();
        return XGlobal::getNextOnlineRewardTime();
    };
    // The first step lies at 300, so one is missing at 299. A time of 1800 has passed three steps,
    // and one claim pays them all: 30 gold and 3 diamonds. At 1900 the next step, at 3600, is 1700
    // away.
    EXPECT_EQ(wait(299), 1);
    EXPECT_TRUE(OnlineRewards::claim().steps.empty());
    EXPECT_EQ(wait(1800), 0);
    EXPECT_EQ(OnlineRewards::claim().steps, (std::vector{0, 1, 2}));
    EXPECT_TRUE(OnlineRewards::claim().steps.empty());
    EXPECT_EQ(LocalDB::gold, 30);
    EXPECT_EQ(LocalDB::diamond, 3);
    EXPECT_EQ(wait(1900), 1700);
    EXPECT_EQ(wait(4000), 0);
    EXPECT_TRUE(LocalDB::hasOnlineReward);
}

TEST_F(RewardRules, TheWheelPaysWhatItDrew) {
    std::array<int, 8> drawn{};
    for (int i = 0; i < 5000; ++i) ++drawn.at(static_cast<std::size_t>(LuckyWheel::draw()));
    for (std::size_t slot = 0; slot < drawn.size(); ++slot)
        EXPECT_NEAR(static_cast<float>(drawn[slot]) / 50, LuckyWheel::rewards.at(slot).probabilityValue, 3) << slot;
    // draw only picks a slot, while spin also pays. Both balances began at 0, so their sum is the
    // amount won, whichever of the two it was.
    const auto& [weight, good] = LuckyWheel::rewards[static_cast<std::size_t>(LuckyWheel::spin())];
    EXPECT_EQ(LocalDB::gold + LocalDB::diamond, static_cast<float>(good.goodsNum));
}

TEST_F(RewardRules, AVideoPaysOnceAndMayLeadToTheNext) {
    VornSdk::use(R"({"rewardVideos": true, "rewardVideoPause": 60})");
    std::string paid;
    // The reward callback starts the next video itself, once the pause has been taken away; the
    // first video must be over and done with by then, or the second would be refused with "x". The
    // request marked "!" comes while none is to be had and is dropped.
    XGlobal::showRewardAd([&] {
        paid += "1";
        VornSdk::use(R"({"rewardVideos": true})");
        XGlobal::showRewardAd([&] { paid += "2"; }, [&] { paid += "x"; });
    });
    EXPECT_FALSE(VornSdk::HasRewardAd()); // the next one has to be waited for
    XGlobal::showRewardAd([&] { paid += "!"; });
    game.run(2);
    VornSdkListener::Instance()->onVideoAdClosed("");
    EXPECT_EQ(paid, "12");
    EXPECT_EQ(LocalDB::getMissionProgress(XGameConfigs::MissionType::WatchRewardAd, MissionTypes::ContentType::Achieve), 2);

    XGlobal::showRewardAd([&] { paid += "3"; }, [&] { paid += "-"; });
    VornSdkListener::Instance()->onVideoAdClosed(""); // too early
    game.run(2);
    EXPECT_EQ(paid, "12-");

    VornSdk::use(R"({"rewardVideos": true, "rewardVideoPause": 60})");
    VornSdk::ShowRewardAd(100);
    game.run(59);
    EXPECT_FALSE(VornSdk::HasRewardAd());
    game.run(2);
    EXPECT_TRUE(VornSdk::HasRewardAd());
}

TEST_F(RewardRules, TheVideoChestOpensStepByStep) {
    XGlobal::video_main_chest_config = {true, 28800};
    XGlobal::initVideoMainChestState();
    EXPECT_EQ(XGlobal::CurVideoMainChestIdx, 0);
    for (int step = 0; step < 5; ++step) {
        EXPECT_TRUE(XGlobal::claimVideoMainChest(step));
        EXPECT_FALSE(XGlobal::claimVideoMainChest(step));
    }
    EXPECT_EQ(XGlobal::CurVideoMainChestIdx, 999999);
    EXPECT_FALSE(XGlobal::claimVideoMainChest(999999));
    WallClock::advance(28800);
    XGlobal::initVideoMainChestState();
    EXPECT_EQ(XGlobal::CurVideoMainChestIdx, 0);
    EXPECT_TRUE(XGlobal::claimVideoMainChest(3)); // its video began before all came back
    EXPECT_FALSE(XGlobal::claimVideoMainChest(3));
}

// Whoever played while the clock was weeks ahead gets his offers again as soon as anybody.
TEST_F(RewardRules, AClockThatWasSetBackEndsNoOffer) {
    XGlobal::video_main_chest_config = {true, 28800};
    const double now = WallClock::now();
    WallClock::set(now + 40 * 86400);
    XGlobal::initVideoMainChestState();
    for (int step = 0; step < 5; ++step) EXPECT_TRUE(XGlobal::claimVideoMainChest(step));
    LocalDB::startFreeCoinTime();
    LocalDB::startFreeDiamondTime();
    LocalDB::startRewardAdsFreeCoinTime();
    XGlobal::VideoGift gift;
    gift.videoGiftId = "gift8";
    gift.updateState(false);
    EXPECT_EQ(ShopOffers::freeGoldWait(), 120);

    // The stored starts now lie 40 days in the future. Counted plainly, each wait would be 40 days
    // longer; the free offers must count as ready instead. The video chest begins a full wait of
    // 28800 from the present clock.
    WallClock::set(now);
    EXPECT_EQ(ShopOffers::freeGoldWait() + ShopOffers::freeDiamondWait() + ShopOffers::videoDiamondWait(), 0);
    gift.InitState();
    EXPECT_TRUE(gift.isCoolDown);
    XGlobal::initVideoMainChestState();
    EXPECT_EQ(XGlobal::leftResetVideoMainChestTime, 28800);
    WallClock::advance(28800);
    start();
    XGlobal::initVideoMainChestState();
    EXPECT_EQ(XGlobal::CurVideoMainChestIdx, 0);
}

TEST_F(RewardRules, OnceIsOnce) {
    LocalDB::hasVersionGift = true;
    EXPECT_TRUE(VersionGift::claim());
    EXPECT_FALSE(VersionGift::claim());
    EXPECT_EQ(LocalDB::diamond, VersionGift::diamonds);
    XGlobal::returnGift = std::make_shared<XGlobal::ReturnGift>(XGlobal::ReturnGift{
        "gift7", {{Goods::GoodsType::Money, Goods::GoodsId::Gold, 300}, {Goods::GoodsType::Car, Goods::GoodsId::None, 3}}});
    const float before = LocalDB::gold;
    EXPECT_TRUE(ReturningGift::claim());
    EXPECT_FALSE(ReturningGift::claim());
    EXPECT_EQ(LocalDB::gold, before + 300);

    // Exactly one box can be paid; the second is refused for lack of diamonds, in the other shop
    // too. The 220 then buy one VIP level down to a balance of 0, so a second press cannot raise
    // it again.
    LocalDB::updateDiamond(5 - LocalDB::diamond);
    EXPECT_TRUE(ShopOffers::buyBox(ShopOffers::boxes[0]));
    EXPECT_FALSE(ShopOffers::buyBox(ShopOffers::boxes[1], ShopOffers::Shop::Race));
    const int level = LocalDB::vipLv;
    LocalDB::updateDiamond(220);
    EXPECT_TRUE(ShopOffers::buyVip());
    EXPECT_FALSE(ShopOffers::buyVip());
    EXPECT_EQ(LocalDB::vipLv, level + 1);
    EXPECT_EQ(LocalDB::diamond, 0);
}

} // namespace
