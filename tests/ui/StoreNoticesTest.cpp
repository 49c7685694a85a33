
/*
 * Runs the whole game, writes a setting while the disk is full and waits for the notice that
 * progress cannot be saved, then lets the FullDisk scope end and waits for the notice that saving
 * works again.
 */
#include <gtest/gtest.h>

#include "engine/io/Settings.h"
#include "engine/ui/Ui.h"
#include "testkit/FullDisk.h"
#include "testkit/GameRun.h"

namespace {

TEST(StoreNotices, TheGameSaysWhenProgressCannotBeSavedAndWhenItCanAgain) {
    GameRun game;
    auto says = [&](const char* text) {
        return [&game, text] {
            SceneObject* notice = game.find("NoticeManager/Normal/Text");
            return notice && notice->isActive() && notice->get<Text>()->text == text;
        };
    };
    game.run(2);
    {
        const FullDisk full;
        Settings::setInt("Gold", 5);
        game.runUntil(says("Progress cannot be saved. Is the disk full?"), 5);
    }
    game.runUntil(says("Progress is saved again"), 20);
}

} // namespace
