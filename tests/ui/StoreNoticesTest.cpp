#include <csignal>
#include <sys/resource.h>

#include <gtest/gtest.h>

#include "engine/Settings.h"
#include "engine/Ui.h"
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
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit none{1, room.rlim_max}; // a full disk: no file grows
    setrlimit(RLIMIT_FSIZE, &none);
    Settings::setInt("Gold", 5);
    game.runUntil(says("Progress cannot be saved. Is the disk full?"), 5);
    setrlimit(RLIMIT_FSIZE, &room);
    game.runUntil(says("Progress is saved again"), 20);
}

} // namespace
