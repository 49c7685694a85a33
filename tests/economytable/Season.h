#pragma once
// A player's season: whom he is offered, whom he chooses, and how his races against their runs end. How long he takes was
// measured in real races before.

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <map>
#include <random>
#include <span>
#include <sstream>
#include <stdexcept>

#include "backend/Rivals.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Text.h"
#include "testkit/Paths.h"

constexpr int seasonMatches = 6, seasonLeagues = 7;

// Seconds on each track, by the strength of the car, from what "runmaker --times 3" printed.
class LapTimes {
public:
    static constexpr std::size_t seeds = 3;

    LapTimes(const std::string& file, const std::string& driver) {
        std::vector<std::string> tracks;
        std::ifstream in(file);
        for (std::string line; std::getline(in, line);) {
            std::istringstream words(line);
            std::string track, car, who;
            int strength = 0;
            if (!(words >> track >> car >> strength >> who)) continue;
            if (tracks.empty() || tracks.back() != track) tracks.push_back(track);
            if (who != driver || tracks.size() > seasonMatches) continue;
            for (auto& seed : times_[tracks.size() - 1]) words >> seed[strength];
        }
        if (tracks.size() != seasonMatches) throw std::runtime_error("'" + file + "' does not tell the times of each track");
    }
    float of(int match, std::size_t seed, float strength) const {
        const auto& known = times_[static_cast<std::size_t>(match)][seed];
        auto after = known.lower_bound(static_cast<int>(strength));
        if (after == known.end()) return known.rbegin()->second;
        if (after == known.begin()) return after->second;
        const auto before = std::prev(after);
        const float part = (strength - static_cast<float>(before->first)) / static_cast<float>(after->first - before->first);
        return before->second + part * (after->second - before->second);
    }

private:
    std::array<std::array<std::map<int, float>, seeds>, seasonMatches> times_;
};

// What the table shows of one season; goes through a pipe.
struct SeasonDeeds {
    int score = 0, days = 0;
    int reachedOn[seasonLeagues] = {};                       // day of the season
    int races[seasonLeagues] = {}, wins[seasonLeagues] = {}; // in each league
    int offers[seasonLeagues] = {};                          // times that opponents were looked for
    int noneToBeat[seasonLeagues] = {}, noneToFear[seasonLeagues] = {};
};

class Season {
public:
    Season(const LapTimes& times, std::mt19937& chance) : times_(times), chance_(chance) {}

    // One race, at that share of the day. Gives the coins that it brings.
    int race(SeasonDeeds& deeds, int day, float hour) {
        const std::string list = SeasonState::seasonTag();
        const int before = LocalDB::getEventScore(list);
        const auto league = static_cast<std::size_t>(SeasonState::getEventLevelType(before));
        const std::int64_t midnight = WallClock::localSeconds() / 86400 * 86400;
        const std::int64_t now = midnight + static_cast<std::int64_t>(hour * 86000);
        if (began_.try_emplace(list, now).second) courage_ = 30; // other cars, other opponents

        // The twenty above him, or the best there are, as the server gives them.
        std::vector<backend::Score> others = rivals_.scores(list, began_.at(list), now);
        std::ranges::sort(others, {}, [](const backend::Score& entry) { return std::pair(entry.score, entry.uid); });
        const auto above = std::ranges::lower_bound(others, before, {}, &backend::Score::score) - others.begin();
        const std::ptrdiff_t first = std::min(above, std::ssize(others) - 20);
        std::vector<Opponent> offered;
        for (std::ptrdiff_t i = first; i < first + 20; ++i) {
            const backend::Score& entry = others[static_cast<std::size_t>(i)];
            offered.push_back(read(rivals_.run(entry.uid, list, entry.score, now)));
        }

        ++deeds.offers[league];
        const auto hope = [&](const Opponent& other) { return chanceAgainst(other, bestCar(other.match, before)); };
        deeds.noneToBeat[league] += std::ranges::none_of(offered, [&](auto& other) { return hope(other) > 0.4f; });
        deeds.noneToFear[league] += std::ranges::none_of(offered, [&](auto& other) { return hope(other) < 0.8f; });

        // He sees three at a time, and how strong their cars are; the first that he dares to challenge will do.
        const Opponent* chosen = nullptr;
        for (const Opponent& other : std::span(offered).first(9))
            if (other.strength <= strengthOf(bestCar(other.match, before)) + courage_) {
                chosen = &other;
                break;
            }
        if (!chosen) chosen = &*std::ranges::min_element(offered.begin(), offered.begin() + 9, {}, &Opponent::strength);

        const float own = strengthOf(bestCar(chosen->match, before));
        const bool won = share() < chanceAgainst(*chosen, bestCar(chosen->match, before));
        courage_ = std::clamp(courage_ + (won ? 15.0f : -50.0f), -300.0f, 60.0f);
        ++deeds.races[league];
        deeds.wins[league] += won;
        LocalDB::updateEventScore(list, before + SeasonState::getEventAddScore(won, before));
        deeds.score = LocalDB::getEventScore(list);
        const auto reached = static_cast<std::size_t>(SeasonState::getEventLevelType(deeds.score));
        if (deeds.reachedOn[reached] == 0) deeds.reachedOn[reached] = day;
        return won ? static_cast<int>(own * 0.3f + (own + static_cast<float>(chosen->strength)) / 2) : 0;
    }

private:
    struct Opponent {
        int match = 0, strength = 0;
        float time = 0; // s
    };
    static Opponent read(const backend::Records::Texts& run) {
        auto number = [&](const char* key) { return text::parseInt(run.at(key)).value_or(0); };
        const int car = XGlobal::getCarIdxByName(run.at("carName"), 0), tuned = number("accLv");
        return {number("curEvtMchIdx"), static_cast<int>(XGlobal::calcCarPerformance(car, tuned, tuned, tuned, tuned, false)),
                static_cast<float>(number("time")) / 1000};
    }
    static float strengthOf(int car) {
        const std::string name = XGlobal::getCarNameByIdx(car);
        return XGlobal::calcCarPerformance(car, LocalDB::getCarAccLevel(name), LocalDB::getCarNosSpeedLevel(name),
                                           LocalDB::getCarTopSpeedLevel(name), LocalDB::getCarHandleLevel(name), false);
    }
    // Of his cars that the league and his licence admit, the one that he is quickest in.
    int bestCar(int match, int score) const {
        const int admitted =
            std::min(static_cast<int>(SeasonState::getEventCanUseMaxLevelCarRange(SeasonState::getEventLevelType(score))),
                     static_cast<int>(XGlobal::curDrivingLicense));
        int best = 0;
        for (int idx = 0; const auto& car : XGameConfigs::instance->cars) {
            if (LocalDB::isCarUnlocked(idx, car.name) && static_cast<int>(car.carRangeId) <= admitted &&
                usualTime(match, idx) < usualTime(match, best))
                best = idx;
            ++idx;
        }
        return best;
    }
    float usualTime(int match, int car) const {
        float sum = 0;
        for (std::size_t seed = 0; seed < LapTimes::seeds; ++seed) sum += times_.of(match, seed, strengthOf(car));
        return sum;
    }
    // Nobody drives twice alike: by some 2 %.
    float chanceAgainst(const Opponent& other, int car) const {
        float sum = 0;
        for (std::size_t seed = 0; seed < LapTimes::seeds; ++seed) {
            const float own = times_.of(other.match, seed, strengthOf(car));
            sum += 0.5f * std::erfc((own - other.time) / (0.02f * own) / std::sqrt(2.0f));
        }
        return sum / LapTimes::seeds;
    }
    float share() { return std::uniform_real_distribution<float>(0, 1)(chance_); }

    const LapTimes& times_;
    std::mt19937& chance_;
    float courage_ = 0; // how much stronger a car may be that he challenges; less after each defeat
    const backend::Rivals rivals_{dataFolder() + "/Backend"};
    std::map<std::string, std::int64_t> began_;
};
