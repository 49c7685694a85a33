// The season's leaderboard, with a real server behind.

#include <gtest/gtest.h>

#include <algorithm>

#include "EventWindows.h"
#include "core/services/Servers.h"
#include "engine/io/Http.h"
#include "events/season/UIEventBattleRank.h"
#include "events/season/UIEventBattleRankItem.h"
#include "online/ParsePlayer.h"
#include "testkit/FaultyBackend.h"

namespace {

// The base brings the garage up first, and the server member starts only after that, so the game
// knows no server address until a test calls logIn().
struct Leaderboard : EventWindows {
    FaultyBackend server{
        {.records = newStore(), .data = dataFolder() + "/Backend", .tokenWord = VornSdk::GetServer("tokenWord")}};
    static constexpr const char* pages = "/Gameappdata/getRankPageData";
    // This body runs before the server member is destroyed, so the address is dropped while the
    // server still stands and no later test inherits it.
    ~Leaderboard() override { Servers::common.clear(); }

    bool wait(const std::function<bool()>& condition) { return game.await(condition, 0.002f); }
    // A failing ASSERT_TRUE leaves only this helper, before the season is set; the calling test
    // still goes on.
    void logIn() {
        Servers::common = server.url();
        XGlobal::loginZubCloud();
        ASSERT_TRUE(wait([] { return XGlobal::userSigned && RequestSlot::inFlight() == 0; }));
        XGameConfigs::instance->battlePassEvent = &season;
    }
    UIEventBattleRank& screen() { return *dynamic_cast<UIEventBattleRank*>(UIManager::Instance()->GetUI("EventRank")); }
    // Both halves are needed: rankDataLoaded also turns true after a failed page, and the player's
    // own place has its own sign that it has come.
    bool loaded() {
        return wait([this] { return screen().rankDataLoaded && screen().myRankIdx != UIEventBattleRank::noRankYet; });
    }
    UIEventBattleRankItem& row(int idx) { return *screen().verticalScrollRect->rowAt(idx)->get<UIEventBattleRankItem>(); }
};

TEST_F(Leaderboard, ComesInPagesAndShowsThePlayersOwnPlace) {
    logIn();
    LocalDB::updateEventScore(XGlobal::seasonTag(), 10);
    open(UIScreen::EventRank);
    ASSERT_TRUE(loaded());
    game.run(1);
    EXPECT_EQ(game.layoutFaults(), Faults{});
    EXPECT_EQ(screen().GetRankDataCount(), 20);
    EXPECT_TRUE(
        std::ranges::is_sorted(screen().rankDataList, std::greater(), [](auto& player) { return player->curEventScore(); }));
    EXPECT_FALSE(row(0).nameTxt->text.empty());
    EXPECT_GT(screen().myRankIdx, 20);
    EXPECT_TRUE(game.isShown("EventRank/Body/Down"));
    EXPECT_EQ(textOf("EventRank/Body/Down/Rank"), std::to_string(screen().myRankIdx));

    // Row 19 is the last of the first page's twenty. The way back to row 0 puts the first item
    // under the tap and the row(0) calls that follow.
    screen().verticalScrollRect->ScrollToCell(19);
    game.run(0.1f);
    EXPECT_TRUE(game.isShown("EventRank/Body/Down"));
    screen().verticalScrollRect->ScrollToCell(0);
    game.run(0.1f);

    // A like counts once, here and at the server.
    game.tap("EventRank/Body/List/View/Content/EventRankItem/Like");
    // The handler is called directly, past the button, so the count must stay at 1 by the
    // handler's own doing and not just because the button is disabled.
    row(0).onLikeClick();
    EXPECT_EQ(row(0).likeNumTxt->text, "1");
    EXPECT_FALSE(row(0).likeBtn->interactable);

    game.tap("EventRank/Body/Next");
    ASSERT_TRUE(wait([this] { return screen().GetRankDataCount() == 40; }));
    EXPECT_EQ(screen().globalRankDataPage, 2);
}

TEST_F(Leaderboard, AFailedFirstPageIsAskedForAgain) {
    logIn();
    // One fault only: the first request for the page gets a 500 and the next one a proper answer.
    // The failed try must not count as a page, so globalRankDataPage ends at 1 and not at 2.
    FaultyBackend::Fault fault;
    fault.code = 500, fault.times = 1;
    server.fail(pages, fault);
    open(UIScreen::EventRank);
    ASSERT_TRUE(wait([this] { return screen().rankDataLoaded; }));
    EXPECT_TRUE(game.isShown("EventRank/Body/Failed"));
    EXPECT_EQ(game.layoutFaults(), Faults{});
    screen().GetNextPageGlobalRankData();
    ASSERT_TRUE(wait([this] { return screen().GetRankDataCount() == 20; }));
    EXPECT_EQ(screen().globalRankDataPage, 1);
}

} // namespace
