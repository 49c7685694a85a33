// What a player meets, by the real clock and with every frame drawn at 1280x720. Figures in ms unless their name says otherwise;
// "processor" is the time of all threads for one frame, "own" that of the game's thread: on a busy machine they
// say more than the clock.

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

#include <benchmark/benchmark.h>

#include "engine/Memory.h"
#include "engine/ui/Ui.h"
#include "engine/ui/WorldCover.h"
#include "race/CareerRace.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"

namespace {

using Costs = std::vector<GameRun::FrameCost>;
using Time = std::chrono::steady_clock;

double since(Time::time_point from) { return std::chrono::duration<double>(Time::now() - from).count(); }

// `share` 0.5: the median, 1: the longest.
double among(Costs costs, double GameRun::FrameCost::*part, double share) {
    std::ranges::sort(costs, {}, part);
    return costs.empty() ? 0 : costs[static_cast<std::size_t>(share * static_cast<double>(costs.size() - 1))].*part;
}

void report(benchmark::State& state, const Costs& costs) {
    state.counters["pictures_a_second"] = 1000 / among(costs, &GameRun::FrameCost::real, 0.5);
    state.counters["processor"] = among(costs, &GameRun::FrameCost::processor, 0.5);
    state.counters["longest"] = among(costs, &GameRun::FrameCost::real, 1);
    state.counters["longest_own"] = among(costs, &GameRun::FrameCost::own, 1);
    state.SetIterationTime(among(costs, &GameRun::FrameCost::real, 0.5) * 1e-3);
}

// The game's own frame loop, and a hand on the mouse.
class Player {
public:
    GameRun game;
    Costs costs; // of every frame so far

    explicit Player(const std::string& store = {}) : game({.store = store, .scene = "", .graphics = true, .server = true}) {
        Engine::spreadLoading(0.012);
        World::load("SplashScene");
    }

    // What was done or waited before belongs to no frame.
    void count() {
        game.watch([this](const GameRun::FrameCost& cost) { costs.push_back(cost); });
    }

    bool until(const std::function<bool()>& condition, double limit = 60) {
        for (const Time::time_point start = Time::now(); !condition();) {
            if (since(start) > limit) return false;
            if (!std::exchange(first_, false)) std::this_thread::sleep_until(last_ + std::chrono::microseconds(16667));
            const auto frame = static_cast<float>(since(last_));
            last_ = Time::now();
            count();
            game.frame(frame);
        }
        return true;
    }
    void wait(double seconds) {
        until([] { return false; }, seconds);
    }
    bool seesGarage() {
        return until([&] { return game.isShown("Garage/Car/Races/Btn-Career") && !WorldCover::current(); });
    }
    void click(const SceneObject* control) {
        for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp})
            Input::push({.kind = kind, .position = control->get<RectTransform>()->screenRect().center()});
    }

private:
    Time::time_point last_ = Time::now();
    bool first_ = true; // frame
};

// Of a player who has his first car.
std::string usedStore() {
    const std::string store = newStore();
    inNewProcess([&] {
        GameRun game({.store = store});
        waitForGarage(game);
    });
    return store;
}

// From the start of the game to the first picture of a race, with a button every 0.25 s, and on through 20 s of that race with
// nitro. "slow": frames over 33 ms between the garage's first picture and the race's.
void startToRace(benchmark::State& state, bool emptyShaderCache) {
    Memory::keepAtHand();
    const std::string store = usedStore();
    if (emptyShaderCache) setenv("MESA_SHADER_CACHE_DIR", newStore().c_str(), 1);
    for (auto _ : state) {
        const Time::time_point start = Time::now();
        Player player(store);
        GameRun& game = player.game;
        if (!player.seesGarage()) return state.SkipWithError("no garage");
        state.counters["garage_after"] = since(start) * 1e3;
        player.costs.clear();
        const std::function<SceneObject*()> buttons[] = {
            [&] { return game.find("Garage/Car/Races/Btn-Career"); },
            [&] { return game.find("SelectMatch")->get<UISelectLevel>()->matchItemList.front()->object(); },
            [&] { return game.find("LevelDetail")->descendant("RaceBtn"); }};
        for (const auto& button : buttons) {
            player.wait(0.25);
            player.click(button());
        }
        if (!player.until([] { return RaceScene::instance && !WorldCover::current(); })) return state.SkipWithError("no race");
        state.SetIterationTime(since(start));
        state.counters["slow"] = static_cast<double>(std::ranges::count_if(player.costs, [](auto& c) { return c.real > 33; }));

        player.costs.clear();
        LocalDB::controlMode = LocalDB::ControlMode::AutoDrive;
        MsgFacade::sendMsg(MsgType::UpdateControlMode);
        player.until([] { return XGlobal::readied; });
        for (int i = 0; i < 600; ++i) {
            if (i % 100 == 99) game.press(Key::Space);
            game.frame(1.0f / 30);
        }
        state.counters["longest_in_race"] = among(player.costs, &GameRun::FrameCost::real, 1);
        state.counters["longest_own_in_race"] = among(player.costs, &GameRun::FrameCost::own, 1);
    }
}
BENCHMARK_CAPTURE(startToRace, usual, false)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();
BENCHMARK_CAPTURE(startToRace, emptyShaderCache, true)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

// A race of six cars with display and map, as fast as it can be drawn.
void raceDrawn(benchmark::State& state, bool nitro) {
    Memory::keepAtHand();
    CareerRace race(CareerRace::MatchType::Classic, {.scene = "Garage", .graphics = true});
    race.start();
    race.game.run(8);
    Costs costs;
    for (auto _ : state) {
        for (int i = 0; i < 330; ++i) {
            if (nitro) race.player().totalNitro = 100, race.player().setNitroState(XCarController::NosState::Step1, false);
            const GameRun::FrameCost cost = race.game.play(1, 1.0f / 60).front();
            if (i >= 30) costs.push_back(cost);
        }
        report(state, costs);
    }
}
BENCHMARK_CAPTURE(raceDrawn, plain, false)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();
BENCHMARK_CAPTURE(raceDrawn, nitro, true)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

// The garage, or a window from the moment when it is opened over it.
void garageDrawn(benchmark::State& state, const std::string& window) {
    Memory::keepAtHand();
    Player player(usedStore());
    if (!player.seesGarage()) return state.SkipWithError("no garage");
    player.wait(1);
    for (auto _ : state) {
        player.costs.clear();
        player.count();
        if (const BaseUI* shown = UIManager::Instance()->GetUI(window); shown && window != "Garage")
            UIManager::Instance()->ShowUI(shown->uIType, window);
        for (int i = 0; i < 120; ++i) player.game.frame(1.0f / 60);
        if (UIManager::Instance()->GetTopUIName() != window) return state.SkipWithError("the window did not open");
        report(state, player.costs);
    }
}
const bool windowsListed [[maybe_unused]] = [] {
    for (const std::string window : {"Garage", "EventBattlePass", "VideoMainChest", "Shop", "Activity", "Inventory", "Mission",
                                     "Setting", "Upgrade", "SelectMatch", "EventSelect"})
        benchmark::RegisterBenchmark(("garageDrawn/" + window).c_str(), garageDrawn, window)
            ->Unit(benchmark::kMillisecond)
            ->Iterations(1)
            ->UseManualTime();
    return true;
}();

// A camera that sees what it saw before doesn't draw: this is the garage while its camera moves.
void garageMoving(benchmark::State& state) {
    Memory::keepAtHand();
    Player player(usedStore());
    if (!player.seesGarage()) return state.SkipWithError("no garage");
    player.wait(1);
    SceneObject* eye = Camera::main()->object();
    for (auto _ : state) {
        player.costs.clear();
        for (int i = 0; i < 120; ++i) {
            const Vec3 before = eye->position();
            eye->setPosition(before + eye->right() * 0.002f);
            player.game.frame(1.0f / 60);
            if (eye->position() == before) return state.SkipWithError("the view stood still");
        }
        report(state, player.costs);
    }
}
BENCHMARK(garageMoving)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

} // namespace
