// Plays whole careers through the game's own windows, from an empty store to the last race, and prints how they went:
//
//     build/tests/careertable [--drivers clumsy,ordinary,good] [--buys advised,better] [--mode Touch] [--seeds 1,2,3] [--each]
//         [--at-once 4]
//
// advised: buys only what the game recommends. better: also each better car as soon as he can.
// --each tells every race of a career, with what was new in it: the same program and seed always give the same career. The
// program fails when a career is not worth finishing.

#include <cstdio>
#include <iostream>

#include <gtest/gtest.h>

#include "careertable/Career.h"
#include "engine/WallClock.h"
#include "testkit/ManyGames.h"

namespace {

constexpr float kHours = 6;

bool worthFinishing(const Career::Outcome& career) {
    return career.finished && career.mostRepeated <= 5 && career.mostTries <= 6 && career.longestLull <= 5;
}

} // namespace

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    std::map<std::string, std::string> options = {{"--drivers", "clumsy,ordinary,good"},
                                                  {"--buys", "advised,better"},
                                                  {"--mode", "Touch"},
                                                  {"--seeds", "1,2,3"},
                                                  {"--at-once", std::to_string(freeProcessors())}};
    bool each = false;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--each")
            each = true;
        else if (options.contains(word) && i + 1 < count)
            options[word] = words[++i];
        else
            return std::cerr << "what is '" << word << "'?\n", 2;
    }

    std::vector<Career::Player> players;
    for (const std::string& driver : split(options["--drivers"]))
        for (const std::string& buys : split(options["--buys"]))
            for (const std::string& seed : split(options["--seeds"]))
                players.push_back({driver, options["--mode"], buys == "better", static_cast<unsigned>(std::stoul(seed))});

    const auto play = [each](const Career::Player& player) {
        WallClock::setTimeZone("UTC");
        WallClock::set(1772618400); // Wednesday, 4 March 2026, 10:00
        static char story[1 << 16]; // told in one piece, apart from the others'
        std::setvbuf(stdout, story, _IOFBF, sizeof story);
        if (each) std::printf("%s, %s, seed %u\n", player.driver.c_str(), player.shopper ? "better" : "advised", player.seed);
        const Career::Outcome outcome = Career(player, each).play(kHours);
        std::fflush(stdout);
        return outcome;
    };
    const auto careers = playMany(players, play, std::stoul(options["--at-once"]));

    std::puts("| hands | buys | seed | races | duels | hours | stars | cars | repeated in a row | most tries | longest lull | |");
    std::puts("|---|---|---|---|---|---|---|---|---|---|---|---|");
    for (std::size_t i = 0; i < careers.size(); ++i) {
        const auto& career = careers[i];
        std::printf("| %s | %s | %u | %d | %d | %.1f | %d | %d | %d | %d (%d.%d) | %d | %s |\n", players[i].driver.c_str(),
                    players[i].shopper ? "better" : "advised", players[i].seed, career.races, career.duels, career.hours,
                    career.stars, career.cars, career.mostRepeated, career.mostTries, career.hardestChapter + 1,
                    career.hardestRace + 1, career.longestLull,
                    worthFinishing(career) ? "ok"
                    : career.finished      ? "dull or hard"
                                           : "not at the end");
    }
    return std::ranges::all_of(careers, worthFinishing) ? 0 : 1;
}
