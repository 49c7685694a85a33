#include "core/XGlobal.h"

#include <cmath>

#include "race/PlayerRecord.h"

std::string RaceState::generateAIRacerName() {
    auto draw = [](const std::vector<std::string>& names) {
        return names.empty() ? std::string() : names[static_cast<std::size_t>(rng::range(0, static_cast<int>(names.size())))];
    };
    const std::string first = draw(XGlobal::firstNames);
    return first + " " + draw(XGlobal::lastNames);
}

// NOT BUILT YET: no run can be fetched.
void PlayerRecord::initOpponentData(Action, Action failedAction) { callIfSet(failedAction); }

void RaceState::generateLevelsAI() {
    using MatchType = XGameConfigs::MatchType;
    if (!XGameConfigs::instance) return;
    const auto& cars = XGameConfigs::instance->cars;
    auto& chapters = XGameConfigs::instance->matchLevels;
    for (std::size_t i = 0; i < chapters.size() && i < levelBaseScore.size(); ++i) {
        for (std::size_t j = 0; j < chapters[i].matches.size(); ++j) {
            XGameConfigs::Match& match = chapters[i].matches[j];
            match.needCarIdx = match.needCarName.empty() ? -1 : XGlobal::getCarIdxByName(match.needCarName, -1);
            if (match.type == MatchType::TimeTrail || match.type == MatchType::DriftMode || cars.empty()) continue;

            const bool single = match.type == MatchType::OneVsOne || match.type == MatchType::TestDrive;
            match.racers.assign(single ? 1 : 5, {});
            const float race = static_cast<float>(j), given = static_cast<float>(match.needPerformance);
            const float usual = given > 0 ? given : (levelFactor[i] + subLevelFactor) * race + levelBaseScore[i];
            const float strong = given > 0 ? given : (levelFactor[i] + 2 * subLevelFactor) * race + levelBaseScore[i];
            for (std::size_t k = 0; k < match.racers.size(); ++k) {
                XGameConfigs::Racer& racer = match.racers[k];
                racer.carIndex =
                    match.needCarIdx >= 0 ? match.needCarIdx : XGlobal::getCarIdxByPerference(usual, match.needCarRange);
                racer.carName = cars[static_cast<std::size_t>(racer.carIndex)].name;
                const int level = XGlobal::getCarPerformanceLevel(racer.carIndex, !single && k < 2 ? strong : usual);
                racer.topSpdLevel = racer.accLevel = racer.nosSpdLevel = racer.handleLevel = level;
            }
        }
    }
}
