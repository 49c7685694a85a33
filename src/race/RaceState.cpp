/*
 * Makes up rivals, as racers with a car and upgrade levels or as online players with an event
 * record, and works out the strength, numbering and places of career races. generateLevelsAI fills
 * the racers of the career races from the game config, while generateAIRacer draws a single one on
 * demand. The event rival is drawn that way first and then copied into an online player, and
 * getRacerByParsePlayer goes the other way. The draws share one random sequence, so adding,
 * dropping or reordering a draw changes those after it. Several methods use the config or the user
 * without a check, so these must be loaded first.
 */
#include "core/MatchKind.h"
#include "core/XGlobal.h"

#include <cmath>
#include <limits>

#include "core/LocalDB.h"
#include "core/XUser.h"
#include "online/ParsePlayer.h"

// A made-up online player, up to the name; the event record is empty.
static std::shared_ptr<ParsePlayer> makeUpPlayer(const std::string& eventTag) {
    // The upper end of a range is left out, as the index draws in this file rely on when they pass
    // a list's size.
    const std::string uid = "PlayerUid" + std::to_string(rng::range(0, 9999999));
    auto player = std::make_shared<ParsePlayer>(ZubUserTable::createUserTableByUid(uid), 1, false, false);
    player->eventTable = ZubEventTable::createEventTableByUid(uid, "E9172_" + eventTag);
    // b serves only as the lower end for c, so it must be drawn before it. The number in the name
    // is at least 6666 + 66 = 6732, and the largest sum still fits an int.
    const int a = rng::range(6666, 888888), b = rng::range(66, 6666), c = rng::range(b, 88888888);
    player->userTable->name = "Player" + std::to_string(a + c);
    return player;
}

static std::string drawCountry() {
    const auto& flags = XGlobal::majorCountryImgs;
    if (flags.empty()) return "";
    const std::string& flag = flags[static_cast<std::size_t>(rng::range(0, static_cast<int>(flags.size())))];
    // Takes the first two characters of the file name, so "imgs/fr.png" gives "fr". Without a
    // slash rfind returns npos, adding 1 wraps to 0, and the text is read from its start.
    return flag.substr(flag.rfind('/') + 1, 2);
}

XGameConfigs::Match* RaceState::careerMatch(int bigLv, int subLv) {
    if (!XGameConfigs::instance) return nullptr;
    auto& chapters = XGameConfigs::instance->matchLevels;
    // A negative index becomes a huge unsigned number and fails the range checks, so -1 gives null
    // like an index that is too high. The pointer leads into the config's own vectors and is not
    // the caller's to free.
    const auto chapter = static_cast<std::size_t>(bigLv), race = static_cast<std::size_t>(subLv);
    return chapter < chapters.size() && race < chapters[chapter].matches.size() ? &chapters[chapter].matches[race] : nullptr;
}

void RaceState::generateEventDummyPlayer() {
    const auto* season = XGameConfigs::season();
    if (!season) return;
    // Asks for car 0 as an easy rival, with another car in its place if its models are lacking.
    // The record below copies car and levels from this racer, so both describe the same run, but
    // name and colour are drawn separately and may differ.
    dummyAIRacer = generateAIRacer(0, XGameConfigs::CarRange::None, {}, true, true);
    auto player = makeUpPlayer(season->eventInfo.eventTag);
    ZubEventTable& run = *player->eventTable;
    run.carName = dummyAIRacer.carName;
    player->userTable->country = drawCountry();
    run.accLv = dummyAIRacer.accLevel;
    run.handleLv = dummyAIRacer.handleLevel;
    run.nosSpdLv = dummyAIRacer.nosSpdLevel;
    run.topSpdLv = dummyAIRacer.topSpdLevel;
    run.colorIdx = getRandomColor();
    run.wheelIdx = 29;
    run.tailIdx = run.bumpersFIdx = run.bumpersRIdx = run.hoodIdx = run.sideSkirtsIdx = 4;
    run.exhaustIdx = 5;
    run.decalIdx = 26;
    run.curEventMatchIdx = rng::range(0, static_cast<int>(season->eventMatches.size()));
    dummyAIParsePlayer_New = player;
}

std::shared_ptr<ParsePlayer> RaceState::getDummyPlayer(DummyPlayerType type, const std::string& rankTag) {
    static constexpr int offsets[] = {-3, -2, 1, 3, 5};
    const XUser::CarData& own = XUser::instance->GetCarData(LocalDB::curCarIdx);
    const auto at = static_cast<std::size_t>(type);
    // The type picks an offset to the player's own level. With an own level of 10 the first type
    // gets 7 and the fifth 15, and a type past the table gets 0. Nothing is clamped, so an own
    // level of 1 can become -2.
    auto level = [&](int real) { return at < std::size(offsets) ? real + offsets[at] : 0; };
    generateAIRacerName(); // its draws belong to the run of chances
    auto player = makeUpPlayer(rankTag);
    ZubEventTable& run = *player->eventTable;
    run.carName = own.carName;
    player->userTable->country = drawCountry();
    run.topSpdLv = level(own.realTopSpeedLevel);
    run.accLv = level(own.realAccLevel);
    run.nosSpdLv = level(own.realNosSpeedLevel);
    run.handleLv = level(own.realHandleLevel);
    run.colorIdx = getRandomColor();
    run.wheelIdx = run.tailIdx = run.bumpersFIdx = run.bumpersRIdx = run.hoodIdx = run.exhaustIdx = run.sideSkirtsIdx =
        run.decalIdx = -1;
    return player;
}

XGameConfigs::Racer RaceState::getRacerByParsePlayer(const ParsePlayer& parsePlayer) {
    const ZubEventTable& run = parsePlayer.event();
    XGameConfigs::Racer racer;
    racer.name = parsePlayer.user().name;
    racer.accLevel = run.accLv;
    racer.handleLevel = run.handleLv;
    racer.nosSpdLevel = run.nosSpdLv;
    racer.topSpdLevel = run.topSpdLv;
    racer.carName = run.carName;
    racer.carColorIdx = run.colorIdx;
    // Not above 0, so it does not count as a named strength where generateLevelsAI reads this
    // field.
    racer.performance = -1;
    return racer;
}

std::string RaceState::generateAIRacerName() {
    auto draw = [](const std::vector<std::string>& names) {
        // An empty list gives an empty string and uses up no draw.
        return names.empty() ? std::string() : names[static_cast<std::size_t>(rng::range(0, static_cast<int>(names.size())))];
    };
    // Drawn in its own statement to fix the order. In one expression with the last name, the
    // language would not say which of the two is drawn first.
    const std::string first = draw(XGlobal::firstNames);
    return first + " " + draw(XGlobal::lastNames);
}

// Adds the races of all chapters before the current one to the index in this chapter. With
// chapters of 10 and 12 races, chapter index 2 and race index 3 give 25.
int RaceState::careerRaceNumber() {
    int number = curSubLv;
    for (int i = 0; const auto& chapter : XGameConfigs::instance->matchLevels)
        if (i++ < curBigLv) number += static_cast<int>(chapter.matches.size());
    return number;
}

int RaceState::getRandomColor() {
    return XGameConfigs::instance ? rng::range(0, static_cast<int>(XGameConfigs::instance->normal_Color.size())) : 0;
}

// Gathers the cars allowed, draws one, and gives all four upgrades the same level. A valid index
// wins over everything else, then a range, then the list. An index outside the cars is ignored,
// not refused.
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
            // Hidden cars are left out only when a range is asked for. Without range and list,
            // every car is a candidate.
            if (needCarRange == XGameConfigs::CarRange::None ||
                (car.carRangeId == needCarRange && car.displayState != XGameConfigs::DisplayState::Hide))
                candidates.push_back(i);
        }
    } else
        for (int i : needCarsIdx)
            if (i >= 0 && i < count) candidates.push_back(i);
    // Keeps the draw below from running on an empty list when no car fits.
    if (candidates.empty()) candidates = {0};

    // An easy rival takes the first candidate without a draw, so it uses one random number fewer
    // than the others.
    const std::size_t drawn = easyAI ? 0 : static_cast<std::size_t>(rng::range(0, static_cast<int>(candidates.size())));
    // The upper end is left out: easy rivals get -6 or -5, the others 0 to 2.
    const int level = easyAI ? rng::range(-6, -4) : rng::range(0, 3);
    int car = candidates[drawn];
    const XGameConfigs::Car& chosen = cars.at(static_cast<std::size_t>(car));
    // Either model missing is enough to change the car. Only the index changes, so the name must
    // be read from the list again below.
    if (changeCarIfNotExist && (chosen.standard.empty() || chosen.lowpoly.empty())) car = GetDownloadedSimilarCar(chosen.name);
    XGameConfigs::Racer racer;
    racer.topSpdLevel = racer.accLevel = racer.nosSpdLevel = racer.handleLevel = level;
    racer.carName = cars[static_cast<std::size_t>(car)].name;
    racer.name = generateAIRacerName();
    racer.performance = -1;
    racer.carColorIdx = getRandomColor();
    return racer;
}

// Finds the car with both models whose base performance is closest to the wanted one. If no car
// has them, the wanted index comes back unchanged, so the result is no promise that models exist.
int RaceState::GetDownloadedSimilarCar(const std::string& needCarName) {
    const auto& cars = XGameConfigs::instance->cars;
    const int wanted = XGlobal::getCarIdxByName(needCarName, 0);
    auto hasModels = [&](int i) {
        const XGameConfigs::Car& car = cars[static_cast<std::size_t>(i)];
        return !car.standard.empty() && !car.lowpoly.empty();
    };
    auto strength = [](int i) { return maths::truncToInt(XGlobal::getCarBasePerformance(i, true)); };
    const int count = static_cast<int>(cars.size());
    // The range test comes first because hasModels indexes the list unchecked.
    if (wanted >= count || hasModels(wanted)) return wanted;
    const int needed = strength(wanted);
    int best = wanted, distance = std::numeric_limits<int>::max();
    for (int i = 0; i < count; ++i) {
        if (!hasModels(i)) continue;
        const int d = std::abs(strength(i) - needed);
        // A tie keeps the earlier car: for a need of 500, cars of 480 and 520 are both 20 away and
        // the one with the lower index stays.
        if (d >= distance) continue;
        best = i;
        distance = d;
    }
    return best;
}

int RaceState::getMatchPerformance(int bigLv, int subLv) {
    const XGameConfigs::Match* match = careerMatch(bigLv, subLv);
    if (!match) return 0;
    // A strength named in the data wins over the formula.
    if (match->needPerformance > 0) return match->needPerformance;
    const auto chapter = static_cast<std::size_t>(bigLv);
    // With a level factor of 10, a sub level factor of 2, a base of 300 and race index 5, this is
    // 12 * 5 + 300 = 360. generateLevelsAI uses the same formula for its usual strength, so change
    // both together. A chapter beyond the tables throws.
    return maths::truncToInt((XGlobal::levelFactor.at(chapter) + subLevelFactor) * static_cast<float>(subLv) +
                             XGlobal::levelBaseScore.at(chapter));
}

int RaceState::getTimeTrailPlace(const XGameConfigs::Match& match, float time) {
    const int count = static_cast<int>(match.timeStar.size());
    // Expects the limits to get tighter towards the end, and a time equal to a limit meets it.
    // With 90, 80 and 70, a time of 65 is place 1, 75 is place 2, and 95 meets none and gives 0.
    for (int i = count - 1; i >= 0; --i)
        if (match.timeStar[static_cast<std::size_t>(i)] >= time) return count - i;
    return 0;
}

void RaceState::generateLevelsAI() {
    if (!XGameConfigs::instance) return;
    const auto& cars = XGameConfigs::instance->cars;
    auto& chapters = XGameConfigs::instance->matchLevels;
    // Chapters without a base score are left as they are. levelFactor is indexed unchecked with
    // the same i, so it must be at least as long.
    for (std::size_t i = 0; i < chapters.size() && i < XGlobal::levelBaseScore.size(); ++i) {
        for (std::size_t j = 0; j < chapters[i].matches.size(); ++j) {
            XGameConfigs::Match& match = chapters[i].matches[j];
            // Set before the races without rivals are skipped, so those get it too. -1 stands for
            // no name given as well as for a name not found.
            match.needCarIdx = match.needCarName.empty() ? -1 : XGlobal::getCarIdxByName(match.needCarName, -1);
            const int rivals = match.kind().rivals;
            if (rivals == 0 || cars.empty()) continue;

            // They drive cars for which the race is made. The data may name their strengths, the last one for all the rest; else
            // they are as strong as the player should be.
            const auto listed = std::exchange(match.racers, std::vector<XGameConfigs::Racer>(static_cast<std::size_t>(rivals)));
            const float race = static_cast<float>(j), given = static_cast<float>(match.needPerformance);
            const float usual =
                given > 0 ? given : (XGlobal::levelFactor[i] + subLevelFactor) * race + XGlobal::levelBaseScore[i];
            // Counts the sub level factor twice. With the numbers 10, 2, 300 and race index 5,
            // usual is 360 and strong is 370. When the data gives a needed performance, both are
            // that value.
            const float strong =
                given > 0 ? given : (XGlobal::levelFactor[i] + 2 * subLevelFactor) * race + XGlobal::levelBaseScore[i];
            for (std::size_t k = 0; k < match.racers.size(); ++k) {
                XGameConfigs::Racer& racer = match.racers[k];
                // The car is chosen by the usual strength even for a stronger rival, who differs
                // only in the level worked out below.
                racer.carIndex =
                    match.needCarIdx >= 0 ? match.needCarIdx : XGlobal::getCarIdxByPerference(usual, match.needCarRange);
                racer.carName = cars[static_cast<std::size_t>(racer.carIndex)].name;
                // With 2 strengths listed and 5 rivals, the third to the fifth all use the second
                // entry.
                const float named = listed.empty() ? 0 : listed[std::min(k, listed.size() - 1)].performance;
                // Without a named strength the first two rivals are the strong ones, but a lone
                // rival gets the usual strength.
                const float strength = named > 0 ? named : rivals > 1 && k < 2 ? strong : usual;
                const int level = XGlobal::getCarPerformanceLevel(racer.carIndex, strength);
                racer.topSpdLevel = racer.accLevel = racer.nosSpdLevel = racer.handleLevel = level;
                // Keeps the named strength, not the one worked out. A second run reads these
                // racers as its list, and so comes to the same strengths again.
                racer.performance = named;
            }
        }
    }
}

// Spare: nothing in the game calls these.

XGameConfigs::MatchType RaceState::getMatchType(const std::string& typeStr) {
    const auto type = valueOf<XGameConfigs::MatchType>(typeStr);
    // An unknown text and DriftMode both end up as Classic.
    return type && *type != XGameConfigs::MatchType::DriftMode ? *type : XGameConfigs::MatchType::Classic;
}
