/*
 * Plays the Towers of Hanoi scene through real pointer input and reads the outcome from the public
 * fields of UHanoi. The fixture starts the scene, lets it run briefly and only then looks for the
 * game object. Clicks on the middle button start a round or lead on to the next one, and clicks on
 * towers pick up and put down discs.
 */
#include <gtest/gtest.h>

#include "devtools/UHanoi.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "engine/io/Settings.h"
#include "testkit/GameRun.h"

namespace {

class Hanoi : public testing::Test {
protected:
    void click(Vec2 fromUpperLeft) {
        // Callers measure from the upper edge but input counts from the lower one, on a screen 720
        // high: 300 from the top becomes 420.
        const Vec2 at{fromUpperLeft.x, 720 - fromUpperLeft.y};
        for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
            // Each event gets a frame of its own, so the game sees the pointer arrive before it is
            // pressed and released.
            Input::push({.kind = kind, .position = at});
            run.frame();
        }
    }
    void clickMiddle() { click({500, 300}); } // "Start" and "Next"
    void tower(int tower) { click({120 + 394 * tower, 500}); }
    void solve(int discs, int from, int to) {
        if (discs == 0) return;
        // The three indices add up to 3, so from 0 to 2 the spare tower is 1.
        const int spare = 3 - from - to;
        solve(discs - 1, from, spare);
        tower(from);
        tower(to);
        solve(discs - 1, spare, to);
    }
    GameRun run{{.scene = "Developers/Hanoi"}};
    void SetUp() override {
        run.run(0.1f);
        game = World::first<UHanoi>();
        ASSERT_TRUE(game);
    }
    UHanoi* game = nullptr;
};

TEST_F(Hanoi, IsPlayedToItsEndAndGrows) {
    clickMiddle();
    ASSERT_TRUE(game->bStarting);
    EXPECT_EQ(game->lTowers, (std::vector<std::vector<int>>{{3, 2, 1}, {}, {}}));
    solve(3, 0, 2);
    EXPECT_TRUE(game->bGameOver);
    // The shortest solution takes 2^n - 1 moves, 7 for three discs; a move is two clicks but
    // counts once.
    EXPECT_EQ(game->ioperationCount, 7);
    EXPECT_EQ(Settings::getInt("CurLevel"), 1);
    clickMiddle();
    EXPECT_FALSE(game->bStarting);
    clickMiddle();
    EXPECT_EQ(game->lTowers[0].size(), 4u);
}

TEST_F(Hanoi, KeepsTheRules) {
    clickMiddle();
    tower(1); // empty: nothing to pick up
    EXPECT_FALSE(game->selectedTower);
    tower(0);
    tower(1);
    tower(0);
    tower(1); // the larger disc stays where it is, and picked up
    // The selection is optional, as 0 is a valid tower and cannot stand for none.
    EXPECT_EQ(game->selectedTower, 0);
    EXPECT_EQ(game->lTowers, (std::vector<std::vector<int>>{{3, 2}, {1}, {}}));
    tower(0);
    EXPECT_FALSE(game->selectedTower);
    tower(1);
    tower(0); // all on the first tower again: not won
    EXPECT_FALSE(game->bGameOver);
    // Only the two real moves count, not the refused one nor putting a disc back where it came
    // from.
    EXPECT_EQ(game->ioperationCount, 2);
}

} // namespace
