// Kills the game at any moment of a duel, a ladder race or a betting duel, again and again with one store, and looks whether the
// next start finds a moment that the game has had, whole:
//
//     build/tests/killer FOLDER LIVES [SEED]
//
// "torn": money, points and marks that never stood together. "lost": what was not on the disk yet; after more than a second, or
// when it was won or claimed, that is a fault too. The folder keeps the player from run to run.

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <vector>

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "core/store/StoreKeys.h"
#include "engine/Engine.h"
#include "engine/Names.h"
#include "engine/ui/Ui.h"
#include "events/CasinoStake.h"
#include "events/LadderRewards.h"
#include "events/duels/UIEventBattle.h"
#include "events/hall/EventRacingDlg.h"
#include "events/hall/UIActivityMatchDlg.h"
#include "events/hall/UIEventCasino.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Garage.h"
#include "ui/UIManager.h"
#include "vehicle/XCarController.h"

namespace {

// The order counts: eachFrame() compares stages by their position, and main() draws the last stage
// by number. The two constants below must match the lengths of the lists.
NAMED_ENUM(Stage, Start, Garage, Search, Table, Loading, Film, Race, Line, Back, Claim)
NAMED_ENUM(Value, Gold, Diamonds, Points, RacesToday, LadderWins, LadderRaces, DuelsWon, DuelsLost, SeasonRewards, LadderRewards)
constexpr std::size_t kStages = 10, kValues = 10;

struct Moment {
    std::array<int, kValues> values{};
    Stage stage = Stage::Start;
    int& operator[](Value value) { return values[static_cast<std::size_t>(value)]; }
};
// Lies in shared memory, so that the record outlives the killed process. It is a flat array for
// that reason: a vector would keep its elements in the memory that dies with the game.
struct Life { // seen by both processes
    static constexpr int longest = 60000;
    int frames = 0;
    Moment moments[longest];
};

Life* life = nullptr;
Stage stage = Stage::Start, end = Stage::Start; // now, and where the game is killed
// Counted down only in frames of the stage "end"; at 0 the game is killed.
int framesLeft = 0;                             // of that stage

// Stakes and coins that the next start pays are the player's.
Moment look() {
    Moment now{.stage = stage};
    // Gold that moves between purse, stake and unclaimed winnings leaves the sum alone: 4800 in
    // the purse and 200 staked still read as 5000. Otherwise a kill during a bet would look like a
    // loss.
    now[Value::Gold] = static_cast<int>(LocalDB::gold) + store::read(keys::unclaimedGold) + CasinoStake::placed();
    now[Value::Diamonds] = static_cast<int>(LocalDB::diamond);
    now[Value::Points] = XGlobal::seasonScore();
    now[Value::RacesToday] = LocalDB::getEventDayPlayCount();
    now[Value::DuelsWon] = LocalDB::eventCasinoWinningCount;
    now[Value::DuelsLost] = LocalDB::eventCasinoFailedCount;
    const ActivityMatchData& ladder = *XGlobal::activityMatchData;
    now[Value::LadderWins] = ladder.GetWinCount();
    now[Value::LadderRaces] = ladder.GetTotalPlayCount();
    for (int i = 0; i < static_cast<int>(ladder.activityLevels.size()); ++i)
        now[Value::LadderRewards] += !ladder::isUnclaimed(ladder, i);
    for (const auto& league : XGameConfigs::season()->eventLevels)
        for (const auto& step : league.lowLevels)
            for (const bool vip : {false, true})
                now[Value::SeasonRewards] += !LocalDB::hasBattlePassReward(league.levelType, step.score, vip);
    return now;
}

// Runs within the game once a frame: works out the stage, records the moment, then kills if it is
// time. Recording comes before the kill, so the last moment is that of the very frame in which the
// game died.
void eachFrame() {
    // Nothing is recorded until the store and what hangs on it are there; a half-loaded state as
    // the first moment would pass for a torn one.
    if (!LocalDB::hasInit || !XGlobal::aiGenerated || !XGlobal::activityMatchData || !XGameConfigs::season()) return;
    // From loading to the finish line the stage follows the race itself. The latest phase is asked
    // for first, because the flags of earlier ones may still be set. Outside this span the
    // functions below set it.
    if (RaceScene::instance && stage >= Stage::Loading && stage < Stage::Back)
        stage = GameUI::levelComplete                ? Stage::Line
                : XGlobal::readied                   ? Stage::Race
                : RaceScene::instance->racingStarted ? Stage::Film
                                                     : Stage::Loading;
    if (life->frames < Life::longest) {
        life->moments[life->frames] = look();
        ++life->frames;
    }
    // SIGKILL cannot be caught, so no destructor runs and no buffer is written out: what is not on
    // the disk by now is gone.
    if (stage == end && --framesLeft == 0) kill(getpid(), SIGKILL);
}

void chooseDuel(GameRun& game) {
    UIManager::Instance()->ShowUI(UIScreen::EventBattle);
    auto& screen = dynamic_cast<UIEventBattle&>(*UIManager::Instance()->GetUI("EventBattle"));
    game.await([&] { return screen.opponentEventPlayer != nullptr; }, 0.01f);
    stage = Stage::Table;
    game.run(0.5f);
    screen.startRacing();
}

void climb(GameRun& game) {
    UIManager::Instance()->ShowUI(UIScreen::ActivityMatch);
    game.run(0.5f);
    stage = Stage::Table;
    for (int i = 0; i < 2; ++i) ladder::rejoin(*XGlobal::activityMatchData); // the free entry, then the lost races
    game.run(1.2f);
    auto& screen = dynamic_cast<UIActivityMatchDlg&>(*UIManager::Instance()->GetUI("ActivityMatch"));
    screen.OnClick(screen.startRacingBtn);
}

void bet(GameRun& game) {
    UIManager::Instance()->ShowUI(UIType::Popup, "EventRacing");
    game.run(0.5f);
    auto& hall = dynamic_cast<EventRacingDlg&>(*UIManager::Instance()->GetUI("EventRacing"));
    hall.showUICasino();
    UIEventCasino& table = *hall.uiCasino;
    game.await([&] { return table.duel.stage == CasinoDuel::Stage::Arriving; }, 0.01f);
    stage = Stage::Table;
    // Plays until the race loads or the table closes, for 4000 frames at most. As long as there is
    // no bet of the player's it acts in each frame of his turn, afterwards in every third.
    for (int i = 0; i < 4000 && !XGlobal::loadingGameScene && table.isShow; ++i) {
        if (table.duel.stage == CasinoDuel::Stage::PlayerTurn && (i % 3 == 0 || !table.duel.playerBet()))
            table.duel.playerStartGame();
        if (table.duel.stage == CasinoDuel::Stage::Escaped) game.press(Key::Escape);
        game.frame();
    }
}

void race(GameRun& game, bool win) {
    stage = Stage::Loading;
    game.runUntil([] { return RaceScene::instance && XGlobal::readied; }, 90, "the race");
    game.run(2.5f);
    // Nobody drives: place and time are written in, and they have to be there before gameOver()
    // evaluates the race.
    RaceScene::player()->rankIdx = win ? 1 : 2;
    RaceScene::player()->totalRunTime = 60;
    GameUI::instance->gameOver();
    // Enter in every 25th frame leads through the screens after the race, until the race's
    // interface is gone.
    for (int i = 0; i < 2000 && GameUI::instance; ++i) i % 25 == 24 ? game.press(Key::Enter) : game.frame();
    stage = Stage::Back;
    game.runUntil([] { return !GameUI::instance && !UILoading::instance; }, 30, "the garage");
    game.run(1);
}

// Tries each reward of the season, free and paid, and then those of the ladder. After a successful
// claim some time passes, so that moments are recorded between two claims and the kill can fall
// there.
void claim(GameRun& game) {
    stage = Stage::Claim;
    for (const auto& league : XGameConfigs::season()->eventLevels)
        for (const auto& step : league.lowLevels)
            for (const bool vip : {false, true})
                if (SeasonState::claimBattlePassReward(league.levelType, step, vip)) game.run(0.4f);
    for (int i = 0; i < XGlobal::activityMatchData->GetWinCount(); ++i)
        if (ladder::claimReward(*XGlobal::activityMatchData, i)) game.run(0.4f);
}

void play(const std::string& folder, unsigned seed) {
    GameRun game({.store = folder, .seed = seed, .server = true});
    Engine::addToPass(Engine::Pass::Input, &eachFrame);
    game.runUntil([] { return LocalDB::hasInit && XUser::instance; }, 25, "the store");
    if (!LocalDB::isCarUnlocked(LocalDB::curCarIdx, XGlobal::getCurCarName())) LocalDB::updateCurCarIdx(0); // he looked at others
    waitForGarage(game);
    game.await([] { return XGlobal::myselfPlayer != nullptr; }, 0.01f);
    LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), -100, false);
    if (XGlobal::seasonScore() < 40) LocalDB::updateEventScore(XGlobal::seasonTag(), 40); // the ladder is open
    // Adds to what is left, so 1500 would become 6500. The same player lives on through many runs
    // and could not pay his stakes for ever.
    if (LocalDB::gold < 2000) LocalDB::updateGold(5000);
    game.run(1.5f);
    for (int i = 0; i < 60 && UIManager::Instance()->GetTopUIName() != "Garage"; ++i) { // mails and offers
        game.press(Key::Escape);
        game.run(0.3f);
    }
    stage = Stage::Garage;
    game.run(1.2f);
    stage = Stage::Search;
    // The seed alone decides the course of a life. Seed 7 gives 7 % 3 = 1, the ladder, and 7 % 4 =
    // 3, a win; seeds divisible by 4 lose their race.
    seed % 3 == 0 ? chooseDuel(game) : seed % 3 == 1 ? climb(game) : bet(game);
    if (!XGlobal::loadingGameScene && CarView::Instance()) CarView::Instance()->StartRacing(); // advice was given
    if (XGlobal::loadingGameScene) race(game, seed % 4 != 0);
    if (UIManager::Instance()) claim(game);
}

// Lists only the values that differ, such as " Gold +60 Points -3", and is empty when the two
// moments agree.
std::string difference(Moment from, Moment to) {
    std::string text;
    for (std::size_t i = 0; i < kValues; ++i)
        if (const int more = to.values[i] - from.values[i])
            text += " " + std::string(nameOf(static_cast<Value>(i))) + (more > 0 ? " +" : " ") + std::to_string(more);
    return text;
}

// What the new life began with, against all that the last one had.
bool compare(const std::vector<Moment>& before, const Moment& start) {
    // Searched from the newest moment back, so the distance found is the smallest possible loss.
    // The stage is left out of the comparison, because a new life begins at Start wherever the old
    // one ended.
    const auto found = std::find_if(before.rbegin(), before.rend(), [&](const Moment& m) { return m.values == start.values; });
    const std::string missing = difference(start, before.back());
    if (found == before.rend())
        std::printf("  torn, against the last frame:%s\n", missing.c_str());
    else if (!missing.empty())
        std::printf("  lost after %td frames:%s\n", found - before.rbegin(), missing.c_str());
    // True for a loss as well: whether that was too much has to be read from the printed lines,
    // and only torn states count for the exit code.
    return found != before.rend();
}

} // namespace

int main(int count, char** words) {
    // Takes its own flags out of the arguments, so they are counted only after this.
    testing::InitGoogleTest(&count, words);
    if (count < 3) return std::fprintf(stderr, "killer FOLDER LIVES [SEED]\n"), 2;
    std::filesystem::create_directories(words[1]);
    // MAP_SHARED lets this process see what the game's process writes. In ordinary memory the
    // child would fill a copy of its own and the record here would stay empty.
    life = new (mmap(nullptr, sizeof(Life), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Life;
    std::vector<Moment> before;
    int torn = 0;
    const unsigned first = count > 3 ? static_cast<unsigned>(std::atoi(words[3])) : 1;
    for (unsigned seed = first; seed < first + static_cast<unsigned>(std::atoi(words[2])); ++seed) {
        std::mt19937 chance(seed);
        // Draws from 1 to 9, from Garage to Claim; Start is left out. These values are set before
        // the new process begins, which takes them over.
        end = static_cast<Stage>(1 + chance() % (kStages - 1));
        framesLeft = static_cast<int>(1 + chance() % 60);
        life->frames = 0;
        const int status = killedInNewProcess([&] {
            if (!std::freopen("/dev/null", "w", stderr)) return;
            play(words[1], seed);
        });
        const auto frames = static_cast<std::size_t>(life->frames);
        std::printf("life %u: %s in %s, frame %zu\n", seed,
                    status == -SIGKILL ? "killed"
                    : status == 0      ? "ended"
                                       : "FAILED",
                    std::string(nameOf(frames ? life->moments[frames - 1].stage : Stage::Start)).c_str(), frames);
        // The game did not get as far as a first moment. The record of the life before is kept,
        // and the next one is compared with that.
        if (frames == 0) continue;
        if (!before.empty()) torn += !compare(before, life->moments[0]);
        // Copied, because the next life writes over the shared record.
        before.assign(life->moments, life->moments + frames);
        std::fflush(stdout);
    }
    return torn > 0;
}
