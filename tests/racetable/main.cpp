// Races a chapter many times and prints how it went, to tune difficulty and to see whether a change left the races alone:
//
//     build/tests/racetable [--chapter 1 | --ladder | --bets] [--races 0,1,2]
//         [--drivers idle,quitter,scraper,clumsy,beginner,ordinary,good] [--in Golf:0,Kyrin:5]
//         [--modes Touch,AutoDrive] [--seeds 20 or 21-40] [--frame-rate 50] [--stock] [--each] [--cars]
//         [--at-once 4]
//
// --ladder: the levels of this month's ladder in place of a chapter's races; "three" is the share of them that was won.
// --bets: the tracks of the betting duel, against a rival whom the game makes up for a newcomer.
// The player's car is one that suits the race. It is upgraded as far as the race asks, evenly, as its upgrade page suggests;
// --stock leaves it as bought. --cars only lists the cars with their strengths and prices.
// --in: these cars in turn, each with so many steps of all four figures.
// A quitter is a beginner who lets go of the keys halfway, a scraper one who is at the barrier for a third of the time. Good
// hands drift.
// --each prints every race with its exact figures: the same program and seed always give the same line.

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <iostream>

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Text.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/EventRace.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "testkit/ManyGames.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

namespace {

constexpr int kLadder = -1, kBets = -2; // in place of a chapter

struct Job {
    int chapter, race;
    std::string driver, mode, car; // car: "Golf:3", or none for one that suits
    unsigned seed;
    float step; // seconds of a frame
    bool stock;
};

struct Outcome {
    int finished = 0, place = 0, stars = 0, changes = 0; // changes: of the player's place in the second half
    float time = 0, lead = 0, touching = 0;              // lead: metres from the first to the second at the end
    float drifting = 0, strength = 0;
    float pace = 0;    // km/h along the road, over the whole race
    float company = 0; // share of the race with a rival in sight
    int earned = 0;
    int crashes = 0, gold = 0; // gold: spent on the car before
};

// All figures in turn, until the car is what the race asks for. Gives the price.
int upgrade(float need, std::size_t mostSteps = 100) {
    const XGameConfigs::Car& car = *XGameConfigs::carAt(LocalDB::curCarIdx);
    int gold = 0;
    for (std::size_t step = 0; step < 4 * std::min(mostSteps, car.upgradePrices.size()); ++step) {
        XUser::CarData& data = XUser::instance->GetCarData(LocalDB::curCarIdx);
        data.updateCarProperty();
        if (data.Performance() >= need) break;
        const auto& price = car.upgradePrices[step / 4];
        const int level = static_cast<int>(step / 4) + 1;
        switch (step % 4) {
        case 0:
            LocalDB::updateCarTopSpeedLevel(car.name, level), gold += price.topSpeed;
            break;
        case 1:
            LocalDB::updateCarAccLevel(car.name, level), gold += price.acc;
            break;
        case 2:
            LocalDB::updateCarNosSpeedLevel(car.name, level), gold += price.nosSpeed;
            break;
        default:
            LocalDB::updateCarHandleLevel(car.name, level), gold += price.handle;
        }
    }
    return gold;
}

// What a player drives who has kept up: the best car for gold that is not above the race's demand, else the weakest admitted.
int carFor(const XGameConfigs::Match& match, float need) {
    int best = -1;
    for (int i = 0; const XGameConfigs::Car& car : XGameConfigs::instance->cars) {
        const bool admitted = match.needCarIdx >= 0
                                  ? match.needCarIdx == i
                                  : match.needCarRange == XGameConfigs::CarRange::None || match.needCarRange == car.carRangeId;
        const bool fits = XGlobal::getCarBasePerformance(i) <= need && car.unlockPrice.priceType == XGameConfigs::PriceType::Gold;
        if (admitted && (best < 0 || fits)) best = i;
        ++i;
    }
    return best;
}

// As the ladder's window does, with a car that is strong enough.
void startLadder(float need) {
    XGlobal::curMatchNeedPerformance = need;
    XGlobal::curMatchAiType = XGlobal::AiType::Fool;
    XGlobal::gameType = XGlobal::GameType::Activity;
    MsgFacade::sendMsg(MsgType::RaceNow);
}

void printCars() {
    GameRun game;
    waitForGarage(game);
    for (int i = 0; const XGameConfigs::Car& car : XGameConfigs::instance->cars) {
        std::printf("%2d %s %-10s %4.0f to %4.0f  costs %.0f %s\n", i, std::string(nameOf(car.carRangeId)).c_str(),
                    car.name.c_str(), XGlobal::getCarBasePerformance(i), XGlobal::CalcCarMaxPerformance(i),
                    static_cast<double>(car.unlockPrice.price), std::string(nameOf(car.unlockPrice.priceType)).c_str());
        ++i;
    }
}

// Ahead of him, and near enough to be hunted.
bool inSight(const XCarController& rival, const XCarController& player) {
    const Vec3 away = rival.trans->position() - player.trans->position();
    return !rival.eliminated && glm::dot(away, player.trans->forward()) > 1 && glm::length(away) < 150;
}

float nodes(const XCarController& car) { return static_cast<float>(car.totalLapDetectList.size()); }

Outcome play(const Job& job) {
    Outcome out;
    GameRun game({.seed = job.seed});
    LocalDB::updateControlMode(valueOf<LocalDB::ControlMode>(job.mode).value());
    game.runUntil([&] { return game.isShown("Garage/Car/Races/Btn-Career"); }, 25, "the garage");
    game.frame();
    const bool onLadder = job.chapter == kLadder, bets = job.chapter == kBets;
    ActivityMatchData* ladder = XGlobal::activityMatchData.get();
    if (onLadder)
        ladder->AddWinCount(job.race);
    else if (!bets) {
        LocalDB::updateLastPlayBigLv(job.chapter);
        LocalDB::updateLastPlaySubLv(job.chapter, job.race);
    }
    const XGameConfigs::Match& match = onLadder ? *ladder->GetCurMatch()
                                       : bets   ? XGlobal::casinoMatchList.at(job.race)
                                                : XGameConfigs::instance->matchLevels.at(job.chapter).matches.at(job.race);
    const auto need =
        bets ? XGlobal::getCarBasePerformance(0)
             : static_cast<float>(onLadder ? match.needPerformance : XGlobal::getMatchPerformance(job.chapter, job.race));
    const std::vector<std::string> named = text::split(job.car, ":");
    if (const int car = job.car.empty() ? carFor(match, need) : XGlobal::getCarIdxByName(named.at(0), 0); car > 0) {
        LocalDB::updateCarUnlocked(car, "", true, false);
        LocalDB::updateCurCarIdx(car);
    }
    if (!job.stock) out.gold = job.car.empty() ? upgrade(need) : upgrade(INFINITY, std::stoul(named.at(1)));
    onLadder ? startLadder(need) : bets ? startBet(job.race) : startRace(job.chapter, job.race);
    game.runUntil([] { return RaceScene::instance && RaceScene::instance->racingStarted; }, 10, "the race");
    game.runUntil([] { return XGlobal::readied; }, bets ? 40 : 12, "the start");

    Beginner hands(game, job.seed);
    hands.step = job.step;
    hands.driveAs(job.driver);
    RaceScene& scene = *RaceScene::instance;
    XCarController& player = *scene.playerCarEngine;
    const float road = scene.roadSystem->splineLength, all = static_cast<float>(scene.roadSystem->pathNodes.size());
    const int laps = scene.matchTotalLap;
    const int purse = LocalDB::gold;
    int place = player.rankIdx;
    bool quit = job.driver == "idle";
    Renderer::use(nullptr); // a third of the time
    for (float time = 0; time < 240 && !GameUI::levelComplete; time += job.step) {
        if (job.driver == "quitter" && nodes(player) > 0.5f * all * static_cast<float>(laps)) quit = true;
        if (quit) {
            hands.letGo();
            game.frame(job.step);
        } else
            hands.frame();
        if (nodes(player) > 0.5f * all * static_cast<float>(laps) && player.rankIdx != place) ++out.changes;
        place = player.rankIdx;
        const auto& cars = scene.rankedCars;
        out.company += job.step * static_cast<float>(std::ranges::any_of(cars, [&](auto& car) { return inSight(*car, player); }));
        const bool counts = match.kind().endlessLaps ? scene.getRacerCount() > 1 : out.lead == 0 && cars[0]->curLap >= laps;
        if (counts && cars.size() > 1) out.lead = (nodes(*cars[0]) - nodes(*cars[1])) * road / all;
    }
    hands.letGo();
    out.finished = GameUI::levelComplete;
    out.place = player.rankIdx;
    out.time = player.totalRunTime;
    out.company /= out.time;
    out.pace = 3.6f * nodes(player) * road / all / out.time;
    out.touching = hands.drove.touching;
    out.drifting = hands.drove.drifting;
    out.crashes = hands.drove.crashes;
    out.strength = XUser::instance->GetCarData(LocalDB::curCarIdx).Performance();
    if (bets) {
        out.stars = out.place == 1 ? 3 : 0;
        return out;
    }
    if (!out.finished) return out;
    for (float time = 0; time < 12 && !game.isShown("GameUI/RatingDlg"); time += 0.1f) {
        game.run(0.1f);
        if (game.isShown("GameUI/RaceOverDlg/BtnNext") || game.isShown("GameUI/RaceOverDlg")) game.press(Key::Enter);
    }
    LocalDB::payUnclaimedGold();
    out.earned = LocalDB::gold - purse;
    if (onLadder) // knows only won races; their times decide some of them
        out.stars = LocalDB::getActivityMatchWinCount(match.newRankTag) > job.race ? 3 : 0;
    else
        out.stars = std::max(0, LocalDB::getSubLevelStar(job.chapter, job.race));
    return out;
}

void printSummary(const std::string& title, const std::vector<Outcome>& races) {
    auto mean = [&](auto figure) {
        double sum = 0;
        for (const Outcome& race : races) sum += std::invoke(figure, race);
        return sum / static_cast<double>(races.size());
    };
    auto median = [&](auto figure) {
        std::vector<double> all;
        for (const Outcome& race : races) all.push_back(std::invoke(figure, race));
        std::ranges::sort(all);
        return (all[(all.size() - 1) / 2] + all[all.size() / 2]) / 2;
    };
    std::printf(
        "%-32s finished %3.0f%%  star %3.0f%%  three %3.0f%%  first %3.0f%%  time %5.1f s  lead %4.0f m  company %3.0f%%  "
        "changes %4.1f  pace %3.0f km/h  walls %4.1f s  drifts %4.1f s  crashes %3.1f  earns %4.0f  car %3.0f +%d gold\n",
        title.c_str(), 100 * mean(&Outcome::finished), 100 * mean([](const Outcome& o) { return o.stars > 0; }),
        100 * mean([](const Outcome& o) { return o.stars >= 3; }), 100 * mean([](const Outcome& o) { return o.place == 1; }),
        median(&Outcome::time), median(&Outcome::lead), 100 * mean(&Outcome::company), mean(&Outcome::changes),
        median(&Outcome::pace), mean(&Outcome::touching), mean(&Outcome::drifting), mean(&Outcome::crashes),
        median(&Outcome::earned), races.front().strength, races.front().gold);
}

} // namespace

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    std::string races = "0,1,2,3,4,5", drivers = "idle,beginner,good", modes = "Touch,AutoDrive";
    std::vector<std::string> cars{""};
    unsigned firstSeed = 1, seeds = 20;
    int chapter = 0;
    float step = 0.02f;
    std::size_t atOnce = freeProcessors();
    bool each = false, stock = false;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i], next = i + 1 < count ? words[i + 1] : "";
        if (word == "--cars") return printCars(), 0;
        if (word == "--each")
            each = true;
        else if (word == "--stock")
            stock = true;
        else if (word == "--ladder")
            chapter = kLadder, races = "0,1,2,3,4,5,6,7,8";
        else if (word == "--bets")
            chapter = kBets;
        else if (word == "--chapter")
            chapter = std::stoi(next) - 1, ++i;
        else if (word == "--races")
            races = next, ++i;
        else if (word == "--drivers")
            drivers = next, ++i;
        else if (word == "--in")
            cars = split(next), ++i;
        else if (word == "--modes")
            modes = next, ++i;
        else if (word == "--seeds")
            firstSeed = next.find('-') != std::string::npos ? static_cast<unsigned>(std::stoul(next)) : 1,
            seeds = static_cast<unsigned>(std::stoul(next.substr(next.find('-') + 1))), ++i;
        else if (word == "--at-once")
            atOnce = std::stoul(next), ++i;
        else if (word == "--frame-rate")
            step = 1 / std::stof(next), ++i;
        else
            return std::cerr << "what is '" << word << "'?\n", 2;
    }
    std::vector<Job> jobs;
    for (const auto& race : split(races))
        for (const auto& mode : split(modes))
            for (const auto& driver : split(drivers))
                for (const auto& car : cars)
                    for (unsigned seed = firstSeed; seed <= seeds; ++seed)
                        jobs.push_back({chapter, std::stoi(race), driver, mode, car, seed, step, stock});

    const std::vector<Outcome> outcomes = playMany(jobs, play, atOnce);

    for (std::size_t i = 0; i < jobs.size();) {
        std::vector<Outcome> same;
        const Job& job = jobs[i];
        for (const std::size_t end = i + seeds - firstSeed + 1; i < end; ++i) {
            same.push_back(outcomes[i]);
            const Outcome& out = outcomes[i];
            if (each)
                std::printf("%d %s %s %u: place %d stars %d time %.9g lead %.9g crashes %d changes %d\n", job.race,
                            job.mode.c_str(), job.driver.c_str(), jobs[i].seed, out.place, out.stars, out.time, out.lead,
                            out.crashes, out.changes);
        }
        if (!each) printSummary("race " + std::to_string(job.race) + " " + job.mode + " " + job.driver + " " + job.car, same);
    }
}
