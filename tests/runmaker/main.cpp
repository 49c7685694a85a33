// Makes the races that the computer players are met in, on all processors. Needed again when a track of the season, a car's
// figures or the driving itself changed. --help tells how it is called.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>

#include <gtest/gtest.h>

#include "core/config/BattlePassConfig.h"
#include "core/config/ConfigAssets.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "testkit/GameRun.h"
#include "testkit/ManyGames.h"
#include "testkit/Paths.h"
#include "testkit/SeasonRace.h"

namespace {

namespace fs = std::filesystem;

// From the first car to the best one. In each class the last is the one to be afraid of.
struct Entry {
    const char *car, *driver;
    int tuned;
};
constexpr Entry entries[] = {
    {"Golf", "beginner", 0},     {"Golf", "ordinary", 3},      {"Wren", "ordinary", 3},    {"Wren", "ordinary", 9},
    {"Tarrow", "assisted", 7},   {"Tarrow", "computer", 10},   {"Camaro", "ordinary", 2},  {"Camaro", "ordinary", 8},
    {"Brannock", "ordinary", 8}, {"Solvik", "computer", 10},   {"M3", "ordinary", 2},      {"Quillon", "ordinary", 3},
    {"Quillon", "assisted", 9},  {"Ostra", "computer", 10},    {"Merrowe", "assisted", 2}, {"Kyrin", "assisted", 3},
    {"Kyrin", "assisted", 9},    {"Vanteur", "computer", 10},  {"Vortex", "assisted", 4},  {"Nocturne", "assisted", 5},
    {"Nocturne", "computer", 8}, {"Aurelion", "computer", 10},
};

struct Catalogue {
    std::vector<MatchRecords::Match> matches;
    std::map<std::string, std::string> classes;

    Catalogue() {
        Resources::mountFolder(dataFolder());
        matches = BattlePassConfig::GetData()->battlePassEventDataConfig.at(0).eventMatches;
        for (const auto& car : CarDataConfig::GetData()->GetCloneData()) classes[car.name] = nameOf(car.carRangeId);
    }
};

// As players have them on their way up.
constexpr std::pair<const char*, int> usualCars[] = {{"Golf", 0},   {"Golf", 3},     {"Wren", 5},   {"Tarrow", 7},
                                                     {"Camaro", 6}, {"Brannock", 8}, {"Solvik", 8}, {"Quillon", 6},
                                                     {"Ostra", 8},  {"Kyrin", 6},    {"Vanteur", 8}};

int printTimes(const Catalogue& known, unsigned seeds) {
    std::vector<SeasonRace> races;
    for (int match = 0; match < static_cast<int>(known.matches.size()); ++match)
        for (const auto& [car, tuned] : usualCars)
            for (const char* driver : {"ordinary", "good"})
                for (unsigned seed = 1; seed <= seeds; ++seed) races.push_back({match, car, tuned, driver, seed});
    const auto outcomes = playMany(races, [](const SeasonRace& race) { return race.play(); });
    for (std::size_t i = 0; i < races.size(); ++i) {
        if (i % seeds == 0)
            std::printf("\n%-8s %-9s %4d %-9s", known.matches[static_cast<std::size_t>(races[i].match)].newShowSceneName.c_str(),
                        races[i].car.c_str(), outcomes[i].strength, races[i].driver.c_str());
        std::printf(" %6.2f", outcomes[i].time / 1000.0);
    }
    std::puts("");
    return 0;
}

// Chance moves a time by some per cent. Whose time changed tries again, and keeps the run nearest to his last one: so each stays
// where he was among the others.
void tryAgain(const std::vector<SeasonRace>& races, std::vector<SeasonRace::Outcome>& outcomes, const std::string& lastRuns) {
    const Json before = Json::parse(std::ifstream(lastRuns));
    std::map<std::string, int> last;
    for (const Json& run : before.at("runs")) last[run.at("name")] = run.at("time");
    std::vector<SeasonRace> tries;
    std::vector<std::size_t> of;
    for (std::size_t i = 0; i < races.size(); ++i) {
        const auto time = last.find(fs::path(races[i].recording).stem());
        if (time == last.end() || time->second == outcomes[i].time) continue;
        for (unsigned k = 1; k <= 4; ++k) {
            tries.push_back(races[i]);
            tries.back().seed += 1000 * k;
            tries.back().recording += std::to_string(k);
            of.push_back(i);
        }
    }
    const auto further = playMany(tries, [](const SeasonRace& race) { return race.play(); });
    for (std::size_t k = 0; k < tries.size(); ++k) {
        const SeasonRace& race = races[of[k]];
        const int time = last.at(fs::path(race.recording).stem());
        SeasonRace::Outcome& best = outcomes[of[k]];
        if (further[k].time > 0 && std::abs(further[k].time - time) < std::abs(best.time - time)) {
            best = further[k];
            fs::rename(tries[k].recording, race.recording);
        } else
            fs::remove(tries[k].recording);
    }
}

int makeRuns(const Catalogue& known) {
    const fs::path made = newStore(), folder = fs::path(dataFolder()) / "RoadRecordData";
    std::vector<SeasonRace> races;
    std::vector<std::string> names;
    Json index = Json::object();
    for (int match = 0; match < static_cast<int>(known.matches.size()); ++match)
        for (const auto& [car, driver, tuned] : entries) {
            const auto& road = known.matches[static_cast<std::size_t>(match)];
            Json& listed = index[road.newShowSceneName][road.roadNameSuffix][car];
            names.push_back(road.newShowSceneName + road.roadNameSuffix + car + std::to_string(listed.size()));
            listed.push_back(names.back());
            races.push_back(
                {match, car, tuned, driver, static_cast<unsigned>(races.size() + 1), made / (names.back() + ".bytes")});
        }
    auto outcomes = playMany(races, [](const SeasonRace& race) { return race.play(); });
    const std::string runs = dataFolder() + "/Backend/Runs.json";
    tryAgain(races, outcomes, runs);
    for (std::size_t i = 0; i < races.size(); ++i)
        if (outcomes[i].time == 0 || !fs::exists(races[i].recording)) {
            std::fprintf(stderr, "%s did not arrive; the runs stay as they were\n", names[i].c_str());
            return 1;
        }
    std::ofstream(made / "RecordFileList.txt") << json::write(index, 2) << '\n';

    // Until here the game has those of before, also when this was broken off.
    fs::copy(made, folder, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    for (const auto& file : fs::directory_iterator(folder))
        if (!fs::exists(made / file.path().filename())) fs::remove(file);
    std::ofstream list(runs);
    list << "{\n  \"runs\": [\n";
    for (std::size_t i = 0; i < races.size(); ++i) {
        const Json run = {{"name", names[i]},        {"match", races[i].match},
                          {"car", races[i].car},     {"class", known.classes.at(races[i].car)},
                          {"tuned", races[i].tuned}, {"strength", outcomes[i].strength},
                          {"time", outcomes[i].time}};
        list << "    " << json::write(run) << (i + 1 < races.size() ? ",\n" : "\n");
    }
    list << "  ]\n}\n";
    return list ? 0 : 1;
}

} // namespace

int main(int count, char** words) {
    const std::string word = count > 1 ? words[1] : "";
    const int seeds = word == "--times" && count == 3 ? std::atoi(words[2]) : 0;
    if (count > 1 && seeds < 1) {
        std::puts("usage: runmaker [--times N]\n"
                  "  Races the runs of the computer players anew, some minutes long, and writes data/RoadRecordData/ and\n"
                  "  data/Backend/Runs.json when all have arrived.\n"
                  "  --times N  changes nothing: prints how long players take on each track, with N seeds");
        return word == "--help" ? 0 : 2;
    }
    testing::InitGoogleTest(&count, words);
    const Catalogue known;
    return seeds > 0 ? printTimes(known, static_cast<unsigned>(seeds)) : makeRuns(known);
}
