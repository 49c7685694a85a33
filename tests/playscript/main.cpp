// Plays the game by a script and takes pictures, without a display:
//
//     build/tests/playscript 'until Garage/Car 20' 'race' 'run 8' 'hold Right' 'run 1' 'release Right' 'shot turn.png'
//
// Without a script it lists its words.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iostream>

#include <gtest/gtest.h>

#include "app/LoadingScreen.h"
#include "app/LocalServer.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "engine/Memory.h"
#include "engine/World.h"
#include "playscript/Words.h"
#include "race/RaceScene.h"
#include "testkit/Paths.h"
#include "ui/UIManager.h"
#include "vehicle/XCarCamera.h"

namespace {

// The order of the tables is that of the help. play takes the first entry that fits, so a name
// used twice would hide the later one.
Words allWords() {
    Words all;
    for (const Words& table : {handWords(), storeWords(), raceWords(), measuringWords()})
        all.insert(all.end(), table.begin(), table.end());
    return all;
}

void printHelp() {
    std::puts(
        "How the game starts: size WxH, store FOLDER, seed N, newcomer (the first start of all, without its race), firstrace\n"
        "(with it), server (the game runs its own, as for players), join ADDRESS (the one that ./play --serve names).\n"
        "A lone - reads further steps from the standard input, a line each. Steps:");
    for (const Word& word : allWords()) std::printf("  %-8s%-30s %s\n", word.name, word.arguments, word.help);
}

// Lets the game go on until the player is where the word needs him.
void await(GameRun& game, Needs needs) {
    // Returns at once for words without needs. Otherwise it waits for garage or race first, since
    // during loading there is neither and a missing race could not be told from one still to come.
    const auto inRace = [] { return RaceScene::player() && XCarCamera::instance; };
    const auto inGarage = [] {
        const std::string window = UIManager::Instance() ? UIManager::Instance()->GetTopUIName() : "";
        // The scene's name alone comes too early: the loading screen must be gone and a window
        // must be open.
        return World::sceneName() == "Garage" && !UILoading::instance && !window.empty() && window != "MainMenu"; // the title
    };
    const auto waitFor = [&](const auto& arrived, const char* fault) {
        // The condition is asked before the time, so a player who is already there costs no frame.
        // The 30 s are game time, 0.02 s a frame.
        for (float time = 0; !arrived(); time += 0.02f) {
            Step::must(time < 30, fault);
            game.frame();
        }
    };
    if (needs == Needs::Nothing) return;
    waitFor([&] { return inRace() || inGarage(); }, "neither garage nor race came within 30 s");
    Step::must(needs != Needs::Race || inRace(), "there is no race; 'race' starts the next one");
    // Beyond this line the garage is needed and the player is in a race, so he is taken out of it,
    // with 30 s of its own for the way.
    if (needs != Needs::Garage || inGarage()) return;
    XGlobal::LoadGarageLevel("Garage", {});
    waitFor(inGarage, "the garage did not come within 30 s");
}

// Plays one line and tells whether it succeeded. Looking up the word takes it off the step, so the
// handler finds only its arguments. A runtime_error, also that of an empty line, is printed and
// becomes false; other exceptions pass through.
bool play(GameRun& game, const std::string& line) {
    static const Words words = allWords();
    Step step(game, line);
    try {
        const auto word = std::ranges::find(words, step.text(), &Word::name);
        if (word == words.end()) throw std::runtime_error("no such word");
        // Comes before the handler, which may then use the race's or the garage's objects without
        // asking.
        await(game, word->needs);
        word->play(step);
        return true;
    } catch (const std::runtime_error& fault) {
        std::cerr << "'" << line << "': " << fault.what() << "\n";
        return false;
    }
}

} // namespace

int main(int count, char** words) {
    if (count == 1 || words[1] == std::string_view("--help")) return printHelp(), 0;
    // Takes GoogleTest's own flags out of words and lowers count, so it must come before the steps
    // are copied.
    testing::InitGoogleTest(&count, words);
    std::vector<std::string> steps(words + 1, words + count);
    GameOptions options{.graphics = true};
    // Picks out the words that set up the start, wherever they stand, since the options must be
    // complete before the GameRun is made. True removes the step. 'store' without a folder falls
    // through to false, stays among the steps and fails later as an unknown word.
    std::erase_if(steps, [&](const std::string& step) {
        std::istringstream in(step);
        std::string verb;
        char x;
        in >> verb;
        if (verb == "size")
            in >> options.width >> x >> options.height;
        else if (verb == "store" && in >> options.store)
            std::filesystem::create_directories(options.store);
        else if (verb == "seed")
            in >> options.seed;
        else if (verb == "server") {
            options.server = true;
            // The folder "bundles" beside the pack file: data/game.pak would give data/bundles.
            LocalServer::bundles = std::filesystem::path(packFile()).replace_filename("bundles").string();
        } else if (verb == "join")
            in >> Servers::common;
        else if (verb == "newcomer")
            options.newcomer = options.calendar = true;
        else if (verb == "firstrace")
            options.firstRace = options.calendar = true;
        else
            return false;
        return true;
    });
    Memory::keepAtHand();
    GameRun game(options);
    // A failed step ends the program with 1, and those after it are not played.
    for (const std::string& step : steps) {
        if (watchesFrames) std::puts(step.c_str());
        if (step == "-") {
            // Here a failed line does not end the run. "done" follows each line, failed or not,
            // and endl flushes it, so a program at the other end can wait for it before it sends
            // the next.
            for (std::string line; std::getline(std::cin, line); std::cout << "done" << std::endl) play(game, line);
        } else if (!play(game, step))
            return 1;
    }
    return 0;
}
