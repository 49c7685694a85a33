#include "core/XGlobal.h"

#include <cmath>
#include <limits>

#include "race/PlayerRecord.h"

std::string RaceState::generateAIRacerName() {
    auto draw = [](const std::vector<std::string>& names) {
        return names.empty() ? std::string() : names[static_cast<std::size_t>(rng::range(0, static_cast<int>(names.size())))];
    };
    const std::string first = draw(XGlobal::firstNames);
    return first + " " + draw(XGlobal::lastNames);
}

int RaceState::getRandomColor() {
    return XGameConfigs::instance ? rng::range(0, static_cast<int>(XGameConfigs::instance->normal_Color.size())) : 0;
}

XGameConfigs::Racer RaceState::generateAIRacer(int needCarIdx, XGameConfigs::CarRange needCarRange,
                                               const std::vector<int>& needCarsIdx, bool easyAI, bool changeCarIfNotExist) {
    const auto& cars = XGameConfigs::instance->cars;
    const int count = static_cast<int>(cars.size());
    std::vector<int> candidates;
    if (needCarIdx >= 0 && needCarIdx < count)
        candidates = {needCarIdx};
    else if (needCarRange != XGameConfigs::CarRange::None || needCarsIdx.empty()) {
        for (int i = 0; i < count; ++i) {
            const XGameConfigs::Car& car = cars[static_cast<std::size_t>(i)];
            if (needCarRange == XGameConfigs::CarRange::None ||
                (car.carRangeId == needCarRange && car.displayState != XGameConfigs::DisplayState::Hide))
                candidates.push_back(i);
        }
    } else
        for (int i : needCarsIdx)
            if (i >= 0 && i < count) candidates.push_back(i);
    if (candidates.empty()) candidates = {0};

    const std::size_t drawn = easyAI ? 0 : static_cast<std::size_t>(rng::range(0, static_cast<int>(candidates.size())));
    const int level = easyAI ? rng::range(-6, -4) : rng::range(0, 3);
    int car = candidates[drawn];
    const XGameConfigs::Car& chosen = cars.at(static_cast<std::size_t>(car));
    if (changeCarIfNotExist && (chosen.standard.empty() || chosen.lowpoly.empty())) car = GetDownloadedSimilarCar(chosen.name);
    XGameConfigs::Racer racer;
    racer.topSpdLevel = racer.accLevel = racer.nosSpdLevel = racer.handleLevel = level;
    racer.carName = cars[static_cast<std::size_t>(car)].name;
    racer.name = generateAIRacerName();
    racer.performance = -1;
    racer.carColorIdx = getRandomColor();
    return racer;
}

int RaceState::GetDownloadedSimilarCar(const std::string& needCarName) {
    const auto& cars = XGameConfigs::instance->cars;
    const int wanted = XGlobal::getCarIdxByName(needCarName, 0);
    auto hasModels = [&](int i) {
        const XGameConfigs::Car& car = cars[static_cast<std::size_t>(i)];
        return !car.standard.empty() && !car.lowpoly.empty();
    };
    auto strength = [](int i) { return maths::truncToInt(XGlobal::getCarBasePerformance(i, true)); };
    const int count = static_cast<int>(cars.size());
    if (wanted >= count || hasModels(wanted)) return wanted;
    int best = wanted, distance = std::numeric_limits<int>::max();
    for (int i = 0; i < count; ++i) {
        const int d = std::abs(strength(i) - strength(wanted));
        if (!hasModels(i) || d >= distance) continue;
        best = i;
        distance = d;
    }
    return best;
}

int RaceState::getMatchPerformance(int bigLv, int subLv) {
    const auto chapter = static_cast<std::size_t>(bigLv);
    const XGameConfigs::Match& match =
        XGameConfigs::instance->matchLevels.at(chapter).matches.at(static_cast<std::size_t>(subLv));
    if (match.needPerformance > 0) return match.needPerformance;
    return maths::truncToInt((levelFactor.at(chapter) + subLevelFactor) * static_cast<float>(subLv) + levelBaseScore.at(chapter));
}

XGameConfigs::MatchType RaceState::getMatchType(const std::string& typeStr) {
    using Type = XGameConfigs::MatchType;
    for (Type type : {Type::Elimination, Type::OneVsOne, Type::TimeTrail, Type::TestDrive})
        if (nameOf(type) == typeStr) return type;
    return Type::Classic;
}

int RaceState::getTimeTrailPlace(const XGameConfigs::Match& match, float time) {
    const int count = static_cast<int>(match.timeStar.size());
    for (int i = count - 1; i >= 0; --i)
        if (match.timeStar[static_cast<std::size_t>(i)] >= time) return count - i;
    return 0;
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
