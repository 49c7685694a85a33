// What a player sees of goods that arrive.

#include <gtest/gtest.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "economy/InGarage.h"
#include "engine/ui/Ui.h"

namespace {

using Good = Goods::NewGoodsType;
using Chest = XGameConfigs::ChestType;

// Starts every test in the garage with no dialog open and no gold. Goods go in through
// XGlobal::giveGoods, and the tests look at the GetNewGoods window as well as at the balance.
struct GoodsTip : testing::Test {
    GameRun game;
    void SetUp() override {
        enterGarage(game);
        // Takes away more than there is; the balance stops at 0 and does not go below it.
        LocalDB::updateGold(-1e6f);
    }
    static Goods::NewGoodsData gold(int amount) { return {.newGoodsType = Good::Gold, .goods_Value_Int = amount}; }
    static void give(std::vector<Goods::NewGoodsData> goods) {
        XGlobal::giveGoods({Goods::GoodSource::Mail, std::move(goods), {}});
    }
    std::string shown(const char* label) { return game.find(std::string("GetNewGoods/") + label)->get<Text>()->text; }
    bool isOpen() { return game.isShown("GetNewGoods"); }
};

TEST_F(GoodsTip, EverythingIsGivenAtOnceAndShownOneByOne) {
    give({gold(12500), {.chestType = Chest::B_Chest}});
    EXPECT_GE(LocalDB::gold, 12500); // the chest may hold gold, too
    game.run(0.5f);
    EXPECT_EQ(shown("Normal/Num"), "12,500");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // Read after both goods were given. The check against gold + 7 at the end thus also proves
    // that showing the chest does not pay a second time.
    const float gold = LocalDB::gold;
    // The local variable hides the helper of the same name, hence the qualified call.
    give({GoodsTip::gold(7)}); // while others are shown
    game.press(Key::Escape);
    game.press(Key::Enter);
    game.run(0.3f);
    EXPECT_TRUE(game.isShown("GetNewGoods/Chest/Boxes/B_Chest"));
    // The button to go on stays hidden while the chest is still opening. Once 0.3 + 2.7 seconds
    // have passed, the reward has a name and the button can be tapped.
    EXPECT_FALSE(game.isShown("GetNewGoods/Chest/Buttons/NextChest"));
    game.run(2.7f);
    EXPECT_NE(shown("Chest/Boxes/B_Chest/RewardName"), "");
    EXPECT_EQ(game.layoutFaults(), GameRun::Faults{});
    // This button leads on because the 7 gold are still waiting; a chest with nothing behind it
    // offers OkChest instead, as the next test shows.
    game.tap("GetNewGoods/Chest/Buttons/NextChest");
    game.run(0.5f);
    EXPECT_EQ(shown("Normal/Num"), "7");
    game.tap("GetNewGoods/Normal/Buttons/OkNor");
    game.run(0.1f);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(LocalDB::gold, gold + 7);

    UIManager::Instance()->ShowUI(UITip::GetNewGoods); // nothing to show
    game.run(0.1f);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(UIManager::Instance()->GetTopUIName(), "Garage");
}

TEST_F(GoodsTip, AnImpatientPlayerSkipsTheChest) {
    give({{.chestType = Chest::S_Chest}});
    game.run(0.4f);
    // At 0.4 seconds the chest is still opening, so the first Enter only jumps to its end and the
    // second one closes the window.
    game.press(Key::Enter); // skips
    game.run(0.05f);
    EXPECT_TRUE(game.isShown("GetNewGoods/Chest/Buttons/OkChest"));
    game.press(Key::Enter);
    game.run(0.1f);
    EXPECT_FALSE(isOpen());
}

TEST_F(GoodsTip, OnlyWhatFitsTheCarCanBeTried) {
    // Gives one good, notes whether the preview button is offered and closes the window again, so
    // that the next good finds nothing open.
    const auto canTry = [&](Goods::NewGoodsData good) {
        give({std::move(good)});
        game.run(0.1f);
        const bool can = game.isShown("GetNewGoods/Normal/Buttons/PreviewNor");
        game.tap("GetNewGoods/Normal/Buttons/OkNor");
        game.run(0.1f);
        return can;
    };
    const std::string own = XGlobal::getCurCarName(), other = XGlobal::getCarNameByIdx(6);
    // With equal names the case of the foreign car below would contradict the one before it.
    ASSERT_NE(own, other);
    // A wheel names no car and can be tried, a hood only on the car it names, and diamonds not at
    // all.
    EXPECT_TRUE(canTry({.newGoodsType = Good::Wheel, .goods_Value_Int = 2}));
    EXPECT_TRUE(canTry({.newGoodsType = Good::ModHood, .goods_Value_Int = 1, .goods_Value_Str = own}));
    EXPECT_FALSE(canTry({.newGoodsType = Good::ModHood, .goods_Value_Int = 1, .goods_Value_Str = other}));
    EXPECT_FALSE(canTry({.newGoodsType = Good::Diamond, .goods_Value_Int = 3}));
}

} // namespace
