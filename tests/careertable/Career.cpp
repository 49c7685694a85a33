/*
 * Plays the career as a person would, through the game's own menus, and sums up in an outcome how
 * long it took and where it dragged. Each round of play collects rewards, shops, chooses a race,
 * readies a car, goes through the menus to the start and drives; now and then a duel follows.
 * Progress is read afresh from LocalDB and XGlobal at each step. Only the tries, the fruitless
 * tries and the things already met are remembered here, and the fruitless ones steer both shopping
 * and the choice of race.
 */
#include "careertable/Career.h"

#include <algorithm>
#include <cstdio>

#include "app/LoadingScreen.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/WallClock.h"
#include "events/ActivityMatchData.h"
#include "garage/CareerMap.h"
#include "garage/career/UIMatchDetail.h"
#include "garage/career/UIMatchDetailCarItem.h"
#include "garage/career/UIMatchListItemNew.h"
#include "garage/career/UISelectLevel.h"
#include "garage/showroom/CarView.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/Pupil.h"
#include "vehicle/XCarController.h"

namespace {

constexpr int kRacesBetweenDuels = 6;

int starsOf(std::pair<int, int> place) { return LocalDB::getSubLevelStar(place.first, place.second); }

// Asks only the last chapter: one star in each of its races is enough, whatever is missing in
// earlier ones.
bool lastChapterWon() {
    const int last = careerMap::chapterCount() - 1;
    for (int race = 0; race < careerMap::raceCount(last); ++race)
        if (starsOf({last, race}) == 0) return false;
    return true;
}

} // namespace

Career::Career(const Player& who, bool tellEach)
    : player(who), tell(tellEach),
      game({.seed = who.seed, .firstRace = true, .server = true, .calendar = true, .repeats = true}) {
    Renderer::use(nullptr); // a third of the time
    menus.wantsOffer = [] { // from what is in the purse: the offer would send him to the shop, and come back after it
        const int car = CarView::Instance()->curCarIdx;
        const auto& [money, price] = Workshop::car(car).unlockPrice;
        // For a price of 1000 the purse has to cover 800 as well as pass the workshop's own test.
        return Workshop::affords(car) && Spending::canAfford(money, static_cast<int>(0.8f * price));
    };
}

// The first race and the event sync come before anything else. The loop then ends with the last
// chapter won, the hours used up or ten rounds in a row without a start. The hours are only
// updated at the end of a round, so the last one may run over.
Career::Outcome Career::play(float hoursAtMost) {
    began = WallClock::now();
    Pupil(game).drive(400);
    game.await([] { return LocalDB::eventSyncSuccess; }, 0.005f);
    // The mode must be one that valueOf knows, as the result is dereferenced unchecked.
    LocalDB::updateControlMode(*valueOf<LocalDB::ControlMode>(player.mode));
    menus.settle();
    if (!Workshop::owns(0)) workshop.buy(0);

    for (int stuck = 0; stuck < 10 && outcome.hours < hoursAtMost && !lastChapterWon();) {
        menus.claimMissions();
        shop();
        const Place place = choose();
        prepare(place);
        if (openPage(place) && start(place)) {
            race(place);
            stuck = 0;
            if (!LocalDB::eventGuideState && outcome.races % kRacesBetweenDuels == 0) duel();
        } else {
            if (tell) std::printf("     %d.%d did not start: %s\n", place.first + 1, place.second + 1, Menus::top().c_str());
            // A race that can't be started counts as a fruitless try too; otherwise choose would
            // keep proposing the same one.
            ++stuck, ++fruitless[place];
        }
        if (!Menus::inGarage()) duel(); // a tour has led into one
        outcome.hours = static_cast<float>(WallClock::now() - began) / 3600;
    }
    outcome.finished = lastChapterWon();
    outcome.stars = LocalDB::totalStar;
    outcome.cars = LocalDB::getTotalUnlockedCarCount();
    return outcome;
}

// --- which race, and with which car

std::vector<Career::Place> Career::openRaces() {
    std::vector<Place> open;
    for (int chapter = 0; chapter < careerMap::chapterCount(); ++chapter)
        for (int race = 0; race < careerMap::raceCount(chapter); ++race)
            if (careerMap::isRaceOpen(chapter, race)) open.emplace_back(chapter, race);
    return open;
}

const XGameConfigs::Match& Career::match(Place place) {
    return careerMap::chapterAt(place.first)->matches[static_cast<std::size_t>(place.second)];
}

// 0 when the race lends the car, so that nothing is bought or upgraded for its sake.
float Career::strengthAsked(Place place) {
    return match(place).kind().lendsCar ? 0 : static_cast<float>(XGlobal::getMatchPerformance(place.first, place.second));
}

// The strongest car the race admits, the first of equals, or -1 if there is none. With a lent car
// his own doesn't matter, and the current one is returned to avoid a needless change.
int Career::bestCarFor(Place place) {
    if (match(place).kind().lendsCar) return LocalDB::curCarIdx;
    int best = -1;
    for (const auto* car : XGlobal::getCanUseCars(&match(place), true, true, true))
        if (const int index = XGlobal::getCarIdx(*car); best < 0 || Workshop::strength(index) > Workshop::strength(best))
            best = index;
    return best;
}

void Career::shop() {
    if (player.shopper) {
        // Goes down from the last car to the first that he owns or can buy now, so at most one is
        // bought per call. It relies on him owning some car, else the index would fall below zero.
        int best = Workshop::cars() - 1;
        while (!Workshop::owns(best) && !workshop.buy(best)) --best;
    }
    // The next race without a star admits none of his cars: he gets the recommended one, else any, else works on the licence.
    // What he has tried in vain does not keep him from that.
    const auto open = openRaces();
    // Indexing `fruitless` adds a zero for a race not tried yet. Races with three fruitless tries
    // are passed over, so shopping looks ahead to the next one.
    const auto next = std::ranges::find_if(open, [this](Place place) { return starsOf(place) == 0 && fruitless[place] < 3; });
    if (next == open.end() || bestCarFor(*next) >= 0) return;
    if (const auto* advised = XGlobal::GetRecommendCar(match(*next), strengthAsked(*next)))
        if (workshop.buy(XGlobal::getCarIdx(*advised))) return;
    // front needs at least one car in this list, which is asked for with the second flag off,
    // unlike in bestCarFor.
    const int cheapest = XGlobal::getCarIdx(*XGlobal::getCanUseCars(&match(*next), true, false, true).front());
    if (Workshop::licensed(cheapest))
        workshop.buy(cheapest);
    else
        workshop.upgradeForLicence();
}

// The first race without a star. After three tries in vain he turns to others for a while: to those that lack stars first.
Career::Place Career::choose() {
    // Chapter index 2, race index 3 has the number 23. Without a star it is worth 977, from the
    // third fruitless try 677 and from the sixth 377, so earlier races come first. With one or two
    // stars it is worth 523, less 20 for each fruitless try and less what the car lacks in
    // strength. With three stars the 500 fall away, and later races are preferred.
    const auto worth = [this](Place place) {
        const int car = bestCarFor(place), stars = starsOf(place), number = 10 * place.first + place.second;
        // Has to come before the strength is asked, as -1 is no car. Such a race is chosen only if
        // no other can be driven.
        if (car < 0) return -1e9f;
        const float weaker = std::max(0.0f, strengthAsked(place) - Workshop::strength(car));
        if (stars == 0) return static_cast<float>(1000 - number - 300 * (fruitless[place] / 3));
        return static_cast<float>((stars < 3 ? 500 : 0) + number - 20 * fruitless[place]) - weaker;
    };
    // Needs at least one open race; of equal ones the first is taken.
    return std::ranges::max(openRaces(), {}, worth);
}

// As the advice before a race says: the recommended car if upgrades can't do it, else upgrades.
void Career::prepare(Place place) {
    const float asked = strengthAsked(place);
    if (XGlobal::CalcCarMaxPerformance(bestCarFor(place)) < asked)
        if (const auto* advised = XGlobal::GetRecommendCar(match(place), asked)) workshop.buy(XGlobal::getCarIdx(*advised));
    // The best car is looked up again here and below, because the purchase above may have changed
    // it.
    workshop.upgrade(bestCarFor(place), asked);
    if (LocalDB::curCarIdx != bestCarFor(place)) menus.showCar(bestCarFor(place));
}

// --- to the start, and back

bool Career::openPage(Place place) {
    menus.settle();
    if (!menus.click("Garage/Car/Races/Btn-Career")) return false;
    menus.settle("SelectMatch");
    if (Menus::top() != "SelectMatch") return false;
    auto* map = game.find("SelectMatch")->get<UISelectLevel>();
    // The list of races used below belongs to the chapter shown, so the chapter has to be switched
    // first.
    if (XGlobal::curBigLv != place.first) menus.click(map->levelItems[static_cast<std::size_t>(place.first)]);
    menus.click(map->matchItemList[static_cast<std::size_t>(place.second)]->object());
    menus.followTour();
    // A tour may have led elsewhere; race would otherwise book its result under the wrong place.
    if (Menus::top() != "LevelDetail" || Place{XGlobal::curBigLv, XGlobal::curSubLv} != place) return false;
    const int car = bestCarFor(place);
    for (const auto& card : game.find("LevelDetail")->get<UIMatchDetail>()->carItemList)
        if (card->curCarIdx == car && LocalDB::curCarIdx != car) menus.click(card->object(), 0.3f);
    return true;
}

// Answers whatever window is on top, for at most twelve steps, until the garage is gone. Leaving
// the garage is the only sign of success.
bool Career::start(Place place) {
    for (int step = 0; step < 12 && Menus::inGarage(); ++step) {
        const std::string window = Menus::top();
        if (window == "LevelDetail")
            menus.click(game.find("LevelDetail")->descendant("RaceBtn"), 1);
        else if (window == "RecommendCarTip" && menus.click("RecommendCarTip/Tip/Frame/BtnContinue", 1))
            continue;
        else if (window == "Maintain" || window == "TipMaintainDlg") {
            menus.press(Key::Enter, 2.5f);
            // Maintenance can lead away from the race's page, so the way there is taken again from
            // the garage.
            if (Menus::inGarage() && !openPage(place)) return false;
        } else if (!menus.wait([] { return !Menus::inGarage(); }, 1))
            return false;
    }
    return !Menus::inGarage();
}

// Returns what the drive yields, or 0 if the race never appeared or never became ready.
float Career::drive() {
    game.await([] { return RaceScene::instance && !UILoading::instance; }, 0.02f, 20000);
    if (!RaceScene::instance || !menus.wait([] { return XGlobal::readied; }, 60)) return 0;
    // The seed shifts with the races and duels so far, so the hands vary from drive to drive and
    // yet repeat in a new run: seed 3 after 12 races and 2 duels gives 4012.
    Beginner hands(game, player.seed * 1000 + static_cast<unsigned>(outcome.races + 500 * outcome.duels));
    hands.driveAs(player.driver);
    return hands.drive(420);
}

void Career::race(Place place) {
    // Noted before the drive, since the race changes the stars and the menus may change the car.
    const int before = starsOf(place), car = LocalDB::curCarIdx;
    const float took = drive();
    bool repaired = false;
    for (int step = 0; step < 200 && RaceScene::instance; ++step) {
        game.run(0.5f);
        // The exchange lets this happen once per race, however long the dialog stays.
        if (game.isShown("GameUI/MaintainDlg") && !std::exchange(repaired, true)) menus.press(Key::Enter, 2);
        const bool went = menus.click("GameUI/MaintainDlg/BtnNext") || menus.click("GameUI/UpgradeCarDlg/BtnNext") ||
                          menus.click("GameUI/RatingDlg/BtnNext");
        // Enter goes to whatever has the focus, so it is held back while that is BtnReplay or the
        // upgrade dialog is open.
        if (!went && !game.isShown("GameUI/UpgradeCarDlg") && Menus::focus() != "BtnReplay") game.press(Key::Enter);
    }
    menus.wait(Menus::inGarage, 25);
    menus.settle();

    ++outcome.races, ++tries[place];
    // Only a star more than before clears the count; winning again with the same stars is
    // fruitless as well.
    fruitless[place] = starsOf(place) > before ? 0 : fruitless[place] + 1;
    // Races in a row that already had a star when they were started.
    repeated = before > 0 ? repeated + 1 : 0;
    outcome.mostRepeated = std::max(outcome.mostRepeated, repeated);
    // Counts the tries up to and including the one that brings the first star; later repeats don't
    // make a race harder.
    if (before == 0 && tries[place] > outcome.mostTries)
        outcome.mostTries = tries[place], std::tie(outcome.hardestChapter, outcome.hardestRace) = place;
    const std::string fresh = news(place);
    // Raised before it is reset, so the race that brings something new counts too: news in race 4
    // and next in race 7 make a lull of 3.
    outcome.longestLull = std::max(outcome.longestLull, ++lull);
    if (!fresh.empty()) lull = 0;
    if (tell)
        std::printf("%4d %d.%-2d %-8s %3.0f of %3.0f, %3.0f s, stars %d>%d, all %3d, %5.0f gold, %3.0f diamonds, licence %s%s\n",
                    outcome.races, place.first + 1, place.second + 1, Workshop::car(car).name.c_str(), Workshop::strength(car),
                    strengthAsked(place), took, before, starsOf(place), LocalDB::totalStar, LocalDB::gold, LocalDB::diamond,
                    std::string(nameOf(XGlobal::curDrivingLicense)).c_str(), fresh.c_str());
}

// A duel of the season, against whom the game proposes.
void Career::duel() {
    if (Menus::inGarage()) {
        menus.settle();
        if (!menus.click("Garage/Car/Races/Btn-Event")) return;
    }
    for (int step = 0; step < 25 && Menus::inGarage(); ++step) {
        // The condition never holds, so this just lets the game run on for a while before the next
        // look.
        game.await([] { return false; }, 0.02f, 60);
        if (!Menus::touring() && Menus::top() == "EventBattle")
            menus.click(game.find("EventBattle")->descendant("RaceBtn"));
        else if (Menus::top() == "Garage")
            return;
        else if (!menus.click("RecommendCarTip/Tip/Frame/BtnContinue"))
            game.press(Key::Enter);
    }
    if (!Menus::inGarage()) {
        drive();
        ++outcome.duels;
        for (int step = 0; step < 200 && RaceScene::instance; ++step) {
            game.await([] { return false; }, 0.02f, 25);
            menus.click("GameUI/EventRatingDlg/BtnNext");
            // Leaves alone each button whose name begins with BtnRe, such as BtnReplay, and the
            // upgrade button; Enter would press them instead of moving on.
            if (const std::string focus = Menus::focus(); !focus.starts_with("BtnRe") && focus != "UpgradeBtn")
                game.press(Key::Enter);
        }
        game.await(Menus::inGarage, 0.02f);
        if (tell) std::printf("     a duel: %d points\n", XGlobal::seasonScore());
    }
    // Reached also when no duel came about, except where the garage was back on top or its event
    // button could not be clicked.
    menus.claimSeason();
}

// What the player has met for the first time since the last race.
std::string Career::news(Place place) {
    std::vector<std::string> all = {match(place).newShowSceneName, std::string(nameOf(match(place).type))};
    // Looked at only after a race, so the first duel shows up as news of the race that follows it.
    if (outcome.duels > 0) all.push_back("duels");
    if (XGlobal::activityMatchData && XGlobal::activityMatchData->IsActivityLevelUnLock()) all.push_back("ladder");
    for (int car = 0; car < Workshop::cars(); ++car)
        if (Workshop::owns(car)) all.push_back(Workshop::car(car).name);
    for (const auto& achievement : XGameConfigs::instance->achievements)
        if (LocalDB::getMissionProgress(achievement.type, MissionTypes::ContentType::Achieve) >= achievement.completeNum)
            all.push_back(achievement.missionName);
    std::string fresh;
    for (const std::string& name : all)
        if (met.insert(name).second) fresh += ", " + name;
    return fresh;
}
