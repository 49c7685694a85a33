#pragma once
// Plays the real game without a window: a hand-driven clock, taps and keys that go the player's way, the log, pictures.
//
//   GameRun game;                                  // a fresh player
//   game.runUntil([&] { return game.isShown("Garage/Car/Btn-ArrowR"); }, 20);
//   game.tap("Garage/Car/Btn-ArrowR");
//   game.screenshot("race.png");
//
// A test that starts the game more than once keeps one store: `std::string store = newStore();` and, for each start,
//   inNewProcess([&] { GameRun game({.store = store}); ... });

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Input.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"

struct GameOptions {
    std::string store = {};            // folder of the player's data; "" a new one, deleted at the end
    std::string scene = "SplashScene"; // "" none
    bool graphics = false;             // true: screenshots can be taken
    int width = 1280, height = 720;
    std::uint64_t seed = 1;
    bool newcomer = false;  // true: owns no car yet and has all lessons ahead; else a new store begins with the first car
    bool firstRace = false; // true: a new store begins with the first race and its lessons, as it does for players
    bool server = false;    // true: the game runs its own server, as it does for players, and fetches content from there
    bool calendar = false;  // true: the garage opens the login calendar by itself, as it does for players
    // true: with its server, too, the same seed and WallClock::set() give the same game. A frame then waits for every answer.
    bool repeats = false;
};

class GameRun {
public:
    explicit GameRun(GameOptions options = {});
    ~GameRun(); // an orderly quit

    void frame(float seconds = 0.02f);
    void run(float seconds);
    // False, and a failed test, when the condition does not come true within `limit` seconds of game time.
    bool runUntil(const std::function<bool()>& condition, float limit, const char* what = "the awaited condition");
    // The same for answers of a server, which take real time: some 5 s of it. The game's own time goes as fast, or as
    // `frameSeconds` says. Silent when it fails.
    bool await(const std::function<bool()>& condition, float frameSeconds = 0.001f, int frames = 5000);

    SceneObject* find(const std::string& path) const; // null when missing
    bool isShown(const std::string& path) const;      // active, and within the screen
    // Presses and lets go in the middle of the control. A failed test when it is not shown or something else lies over it.
    bool tap(const std::string& path);
    void press(Key key); // down and up
    void hold(Key key);
    void release(Key key);

    // What a player would stumble over in what is shown now, on screens of 16:9, 16:10 and 4:3; see engine/ui/Check.h. A window's
    // test opens it and says EXPECT_EQ(game.layoutFaults(), Faults{}).
    using Faults = std::vector<std::string>;
    Faults layoutFaults();

    bool logged(const std::string& part) const;
    const std::vector<std::string>& log() const { return log_; }
    RecordingRenderer& drawn();               // the last frame
    bool screenshot(const std::string& file); // PNG of this moment

    // Plays with every frame drawn for real, as the player sees it, and says what each one cost.
    struct FrameCost {
        double real, processor, own; // ms: by the clock, of all threads, of the game's own thread
    };
    // From now on every frame is drawn, and its cost told, together with what was done since the last one.
    void watch(std::function<void(const FrameCost&)> seen);
    std::vector<FrameCost> play(int frames, float frameSeconds = 1.0f / 30);

private:
    GameOptions options_;
    bool ownStore_ = false;
    int logId_ = 0;
    std::vector<std::string> log_;
    std::unique_ptr<class Window> window_;
    std::shared_ptr<RecordingRenderer> recorder_ = std::make_shared<RecordingRenderer>();
    std::shared_ptr<class GlRenderer> gl_;
    std::function<void(const FrameCost&)> seen_;
    FrameCost before_{};
    void tellCost();
};

std::string newStore(); // an empty folder, deleted when the test program ends

// Runs the phase in a process of its own; its failures fail the calling test. Nothing of the game may run in the caller yet.
void inNewProcess(const std::function<void()>& phase);
int killedInNewProcess(
    const std::function<void()>& phase); // for phases that end themselves; returns the exit status or minus the signal

// Runs beside the caller until its object ends: `work` says one text, and what it owns then lives on until the end.
class OtherProcess {
public:
    explicit OtherProcess(const std::function<void(const std::function<void(std::string)>& say)>& work);
    ~OtherProcess();
    OtherProcess(const OtherProcess&) = delete;
    std::string hear(); // the text; waits for it; "" when there was none

private:
    int child_ = 0, said_ = -1, end_ = -1;
};
