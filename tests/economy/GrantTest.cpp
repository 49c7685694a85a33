/*
 * Hands goods to XGlobal and checks that they arrive in LocalDB, and for currency and keys also
 * which messages go out. The fixture builds the little it needs by hand: the configs, the store
 * and a listener on the message bus. Both ways of giving are covered, claimNewGoods for single
 * goods and claimGoodsReward for lists that can be doubled.
 */
#include <gtest/gtest.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "testkit/GameRun.h"

namespace {

using Type = Goods::NewGoodsType;
using Source = Goods::GoodSource;
using List = MissionTypes::ContentType;

// Writes down the names of the messages in the order they come, each followed by a space, and
// after it the car range if the body carries one. It signs off when destroyed, so the bus is not
// left with a listener that is gone.
struct Listener : Component, MsgMediator {
    std::string heard;
    void created() override { MsgFacade::registorMediator(this); }
    void destroyed() override { MsgFacade::removeMediator(this); }
    void handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) override {
        heard += std::string(nameOf(msgId)) + " ";
        if (auto* range = body.as<XGameConfigs::CarRange>()) heard += std::string(nameOf(*range)) + " ";
    }
};

struct Grant : testing::Test {
    GameRun game{{.scene = ""}};
    Listener* bus = nullptr;
    std::vector<XGameConfigs::Car>& cars() { return XGameConfigs::instance->cars; }

    void SetUp() override {
        SceneObject::create("Configs")->add<XGameConfigs>();
        LocalDB::init();
        bus = SceneObject::create("Bus")->add<Listener>();
        // Far more than the starting balance; since it stops at 0, the tests can compare with the
        // exact amounts they give.
        LocalDB::updateGold(-1e6f);
        LocalDB::updateDiamond(-1e6f);
    }
    void give(Type type, int number, const std::string& text = "", Source source = Source::Mail) {
        // Forgets earlier messages, so a check sees those of the latest gift alone.
        bus->heard.clear();
        XGlobal::claimNewGoods({.newGoodsType = type, .goods_Value_Int = number, .goods_Value_Str = text}, source);
    }
};

TEST_F(Grant, EachGoodReachesItsPlaceInTheStore) {
    give(Type::Gold, 300);
    EXPECT_EQ(LocalDB::gold, 300);
    EXPECT_EQ(bus->heard, "UpdateNums ");
    give(Type::Diamond, 7);
    EXPECT_EQ(LocalDB::diamond, 7);
    float keys = LocalDB::bKey;
    give(Type::BKey, 2);
    EXPECT_EQ(LocalDB::bKey, keys + 2);
    EXPECT_EQ(bus->heard, "SwitchGarageUIKeyState B UpdateNums ");

    const std::string car = cars()[1].name;
    give(Type::Car, 0, car);
    EXPECT_TRUE(LocalDB::isCarUnlocked(1, car));
    give(Type::WholeMod, 2, car);
    using Part = LocalDB::UpStateCar;
    // A whole mod unlocks these six body parts at number 2, but not the decal.
    for (Part part : {Part::BumpersF, Part::BumpersR, Part::Exhaust, Part::Hood, Part::SideSkirts, Part::TAIL})
        EXPECT_TRUE(LocalDB::isCarStateUnlocked(car, 2, part)) << nameOf(part);
    EXPECT_FALSE(LocalDB::isCarStateUnlocked(car, 2, Part::Decal));
    give(Type::Avatar, 3);
    EXPECT_TRUE(LocalDB::isAvatarUnlocked(3));

    // The source decides which score the points go to: those of a day task count for the day,
    // those of a code for the week.
    give(Type::HotPoint, 20, "", Source::DayTask);
    give(Type::HotPoint, 30, "", Source::CDK);
    EXPECT_EQ(LocalDB::GetMissionHotPointScore(List::Task), 20);
    EXPECT_EQ(LocalDB::GetMissionHotPointScore(List::WeekTask), 30);
}

TEST_F(Grant, OlderGoodsAreDoubledExceptCarsAndOwnedCarsAreRefunded) {
    using enum Goods::GoodsId;
    cars()[1].unlockPrice = {XGameConfigs::PriceType::Diamond, 40};
    Goods::GoodsData car{Goods::GoodsType::Car, None, 1};
    // Money is doubled, 50 to 100 and 3 to 6, while the car is simply unlocked. It has to be
    // claimed here first so that the next claim finds it owned.
    XGlobal::claimGoodsReward({{Goods::GoodsType::Money, Gold, 50}, {Goods::GoodsType::Money, Diamond, 3}, car}, true);
    EXPECT_EQ(LocalDB::gold, 100);
    EXPECT_EQ(LocalDB::diamond, 6);
    EXPECT_TRUE(LocalDB::isCarUnlocked(1, cars()[1].name));
    // The owned car pays back its price of 40 once, although doubling is on: 6 + 40 = 46. Car 0
    // adds no diamonds here, and neither does 999, which is beyond the list.
    XGlobal::claimGoodsReward({car, {Goods::GoodsType::Car, None, 0}, {Goods::GoodsType::Car, None, 999}}, true);
    EXPECT_EQ(LocalDB::diamond, 46);
}

} // namespace
