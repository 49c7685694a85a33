/*
 * Checks when a deep link opens its window: at once if the garage is there, later if the link came
 * first, and not at all for an unknown name or while the event lesson is pending.
 */
#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

using Link = XGlobal::DeepLinkType;

TEST(DeepLinks, OpenTheirWindowNowOrWhenTheGarageShows) {
    GameRun game;
    XGlobal::OnDeepLinkReceived("LoginReward"); // there is no garage yet
    EXPECT_EQ(XGlobal::DeepLinkData, Link::LoginReward);
    waitForGarage(game);
    game.runUntil([&] { return game.isShown("LoginReward/Frame"); }, 5, "the parked link's window");
    EXPECT_EQ(XGlobal::DeepLinkData, Link::None);

    UIManager* windows = UIManager::Instance();
    // Clears away the first link's window, so that an empty popup stack below means that nothing
    // was opened.
    windows->ClearUIStack(UIType::Popup);
    game.run(1);
    XGlobal::OnDeepLinkReceived("../../etc/passwd");
    EXPECT_EQ(windows->PeekUI(UIType::Popup), "");
    LocalDB::updateEventGuideState(true); // the events wait for their lesson
    XGlobal::OnDeepLinkReceived("BattlePass");
    EXPECT_EQ(windows->GetTopScreenName(), "Garage");
    LocalDB::updateEventGuideState(false);
    XGlobal::OnDeepLinkReceived("LoginReward");
    EXPECT_EQ(windows->PeekUI(UIType::Popup), "LoginReward");
}

} // namespace
