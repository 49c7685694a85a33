// What a player finds on coming into the garage.

#include <gtest/gtest.h>

#include <algorithm>

#include "app/GameLoader.h"
#include "core/LocalDB.h"
#include "core/MsgFacade.h"
#include "core/XGlobal.h"
#include "engine/World.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Ui.h"
#include "garage/windows/TopBar.h"
#include "testkit/GameRun.h"

namespace {

// Allows the start-up 5 s to clear firstEnter; the tests that call this change or read the
// player's data only afterwards.
void enter(GameRun& game) {
    game.runUntil([] { return !GameLoader::firstEnter; }, 5, "the end of the start-up");
}

// Looks only for the garage's own tune, at a volume above 0, so a source that plays silently does
// not count.
bool hearsMusic() {
    return std::ranges::any_of(heardSounds(), [](const HeardSound& sound) {
        return sound.volume > 0 && sound.source->clip && sound.source->clip->name == nameOf(XGlobal::GarageMusic::xuanche);
    });
}

TEST(Entry, ThePurseShowsWhatIsStored) {
    // Both processes get the same store, and the second has no memory of the first, so the texts
    // it shows must come from what was saved.
    const std::string store = newStore();
    inNewProcess([&] {
        GameRun game({.store = store});
        enter(game);
        LocalDB::updateGold(663);
        LocalDB::updateDiamond(12);
    });
    inNewProcess([&] {
        GameRun game({.store = store});
        enter(game);
        EXPECT_EQ(TopBar::instance->goldNum->text, "663");
        EXPECT_EQ(TopBar::instance->diamondNum->text, "12");
    });
}

TEST(Entry, WhoseStoredCarIsNotHisFindsOneOfHis) {
    const std::string store = newStore();
    inNewProcess([&] {
        GameRun game({.store = store});
        enter(game);
        const int camaro = XGlobal::getCarIdxByName("Camaro", -1);
        LocalDB::updateCurCarIdx(camaro); // its free race is over
        World::load("Garage");
        game.run(1);
        EXPECT_EQ(XGlobal::getCurCarName(), "Golf");
        // Coming into the garage has replaced the Camaro by the Golf, so the wrong car is stored
        // once more for the next process to find.
        LocalDB::updateCurCarIdx(camaro);
    });
    inNewProcess([&] {
        GameRun game({.store = store});
        enter(game);
        EXPECT_EQ(XGlobal::getCurCarName(), "Golf");
    });
}

TEST(Entry, TheGarageHasMusicEachTime) {
    GameRun game;
    enter(game);
    game.run(0.5f);
    EXPECT_TRUE(hearsMusic());
    World::load("Garage"); // as after a race
    game.run(1);
    EXPECT_TRUE(hearsMusic());
}

TEST(Entry, MusicThatIsOffIsNeverHeard) {
    const std::string store = newStore();
    inNewProcess([&] {
        GameRun game({.store = store});
        enter(game);
        LocalDB::updateMusicVol(0);
        // Saves the setting before this process ends, so that the next one starts with the music
        // off.
        LocalDB::saveAudioSet();
    });
    inNewProcess([&] {
        GameRun game({.store = store});
        for (int entry = 0; entry < 2; ++entry) {
            // There is no enter() before this, so the start-up is listened to as well. Each frame
            // is checked, because one look at the end would miss a short burst.
            for (int frame = 0; frame < 60; ++frame) {
                game.frame();
                ASSERT_FALSE(hearsMusic()) << "entry " << entry << ", frame " << frame;
            }
            World::load("Garage");
        }
    });
}

TEST(Entry, ThePictureIsAsSharpAfterTheWindowHasGrown) {
    GameRun game({.width = 640, .height = 360});
    enter(game);
    // Once without and once with a race loading. Each round ends by setting the small size again,
    // so that the second one also grows from 640 x 360.
    for (bool racing : {false, true}) {
        XGlobal::loadingGameScene = racing;
        Screen::setSize(1920, 1080);
        game.frame();
        MsgFacade::sendMsg(MsgType::UpdateQuality); // as when the next scene comes
        EXPECT_FLOAT_EQ(Screen::worldScale(), 0.8f) << racing;
        Screen::setSize(640, 360);
        game.frame();
    }
}

} // namespace
