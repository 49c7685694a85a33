/*
 * Checks how a reward's explanation opens and closes, without a scene: the configuration, a cell
 * and two hidden panels are made by hand. init() gives the reward and the points it needs, and
 * each switchState() stands for one press. What opens depends on the kind of reward and on the
 * player's score in the season.
 */
#include <gtest/gtest.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/ui/Ui.h"
#include "events/season/GoodIntro.h"
#include "testkit/GameRun.h"

namespace {

// A press on a reward that can be claimed claims it; on any other it tells what it is.
TEST(GoodIntro, TellsOfRewardsThatAreNotYetToBeClaimed) {
    GameRun game({.scene = ""});
    auto* configs = SceneObject::create("Configs")->add<XGameConfigs>();
    LocalDB::init();
    XGameConfigs::BattlePassEvent season;
    season.eventInfo.eventTag = "spring";
    configs->battlePassEvent = &season;

    SceneObject* cell = SceneObject::create("Cell");
    auto panel = [&](const char* name) {
        SceneObject* made = SceneObject::create(name, cell);
        made->setActive(false);
        return made->add<RectTransform>();
    };
    auto* intro = cell->add<GoodIntro>();
    intro->normalGoodIntroContent = panel("Good");
    intro->chestIntroContent = panel("Chest");
    // Joins the names of the open panels, so "goodchest" would give away that both are open at
    // once.
    auto shown = [&] {
        return std::string(cell->child("Good")->isActive() ? "good" : "") + (cell->child("Chest")->isActive() ? "chest" : "");
    };

    intro->init({.score = 50}, {.newGoodsType = Goods::NewGoodsType::Gold, .goods_Value_Int = 100});
    intro->switchState();
    EXPECT_EQ(shown(), "good");
    intro->switchState();
    EXPECT_EQ(shown(), "");
    intro->init({.score = 50}, {.chestType = XGameConfigs::ChestType::B_Chest});
    intro->switchState();
    EXPECT_EQ(shown(), "chest");
    // switchState() turns an open panel off, so the chest's must be closed first; otherwise the
    // empty result below would prove nothing.
    intro->hide();
    // At 50 of 50 points the reward can be claimed, and the press opens no explanation.
    LocalDB::updateEventScore(SeasonState::seasonTag(), 50);
    intro->switchState();
    EXPECT_EQ(shown(), "");
    // The season is a local variable, so the pointer must not outlive this test.
    configs->battlePassEvent = nullptr;
}

} // namespace
