/*
 * Prepares the engine and the player's store before a scene exists. setUpGame() mounts the data,
 * opens the settings, defines layers and texts, and then hooks sounds, network and saving into the
 * engine's passes and events. skipFirstRace() and keepFullScreen() read and write the same store,
 * so they belong after it.
 */
#include "app/GameSetup.h"

#include <stdexcept>

#include "app/RoomCalls.h"
#include "core/AudioPlayer.h"
#include "core/store/StoreKeys.h"
#include "engine/Clock.h"
#include "engine/Engine.h"
#include "engine/Layers.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/io/Resources.h"
#include "engine/io/Settings.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Localization.h"
#include "ui/PictureTables.h"
#include "ui/StoreNotices.h"
#include "ui/TipHelper.h"
#include "vehicle/XCarInput.h"

namespace {

void nameLayers() {
    static constexpr const char* names[] = {"Vehicle",      "Wheel",  "Flash", "Road", "RoadSide", "Item",
                                            "JumpingBoard", "Region", "Map",   "Wall", "SpeedBar"};
    // Numbering starts at 8, so Vehicle is 8 and SpeedBar is 18.
    int index = 8;
    for (const char* name : names) Layers::define(index++, name);

    // Everything is switched off first, so a pair collides only if it is listed below. With b <= a
    // the loops visit each unordered pair once.
    for (int a = 0; a < 32; ++a)
        for (int b = 0; b <= a; ++b) Physics::setCollides(a, b, false);
    auto collide = [](const char* a, std::initializer_list<const char*> others) {
        for (const char* b : others) Physics::setCollides(Layers::index(a), Layers::index(b), true);
    };
    collide("Vehicle", {"Vehicle", "Road", "RoadSide", "Item", "JumpingBoard", "Wall", "Default"});
    // A blinking car passes through others, but still crosses the finish.
    collide("Flash", {"Road", "RoadSide", "Item", "JumpingBoard", "Wall", "Default"});
    collide("Default", {"Default", "Road"});
    collide("Item", {"Road", "RoadSide"}); // barrels stand on the ground
}

void loadTerms() {
    auto terms = Resources::read("Localization/terms.csv");
    if (!terms || !Localization::load(terms->text(), terms->file))
        throw std::runtime_error("the texts of the game cannot be read: Localization/terms.csv");
}

// Controls with an XCarInput make no sound here. One with a TipHelper sounds denied even when it
// is usable.
void soundOfClicks(const Selectable& control, bool usable) {
    if (!control.object()->get<XCarInput>())
        AudioPlayer::play(usable && !control.object()->get<TipHelper>() ? "Tap" : "TapDenied");
}

} // namespace

void setUpGame(const GameFolders& folders) {
    // The order counts: loadTerms() reads through the mounted resources, and the folder for player
    // data is set before the settings open.
    Resources::mountFolder(folders.data);
    if (!folders.pack.empty()) Resources::mountPack(folders.pack);
    if (!folders.persistent.empty()) Files::setPersistent(folders.persistent);
    Files::setShipped(folders.data);
    Settings::open();
    nameLayers();
    loadTerms();
    Selectable::clicked = &soundOfClicks;
    PictureTables::loadPictureTables();
    connectRooms();
    Engine::addToPass(Engine::Pass::Input, &Http::pump);
    Engine::addToPass(Engine::Pass::Store, [] {
        Settings::endOfFrame(Clock::unscaledDelta());
        tellOfStore();
    });
    Engine::onLifecycle([](Engine::Lifecycle event) {
        // Every event but Resumed saves at once.
        if (event != Engine::Lifecycle::Resumed) Settings::save();
    });
}

void skipFirstRace() {
    // The key's presence decides, not its value, so a player whose guide is still stored as true
    // is left alone too.
    if (Settings::hasKey(keys::forceGuide.text)) return; // not new
    store::write(keys::forceGuide, false);
    Settings::setInt("CarUnlkGolf", 1);
}

void keepFullScreen(Window::Options& window) {
    // A request for full screen stands whatever is stored. The stored choice is read only for a
    // visible window that may grow.
    window.fullScreen |= window.grows && !window.hidden && store::read(keys::fullScreen); // pictures keep their size
    window.choseFullScreen = [](bool on) { store::write(keys::fullScreen, on); };
}
