// Plays thirty days by the game's own rules, without driving, and prints what players earn and when they buy their next car:
//
//     build/tests/economytable [--days 30] [--seeds 20] [--player keen] [--each] [--season TIMES]
//
// --season: half of the races are those of the season, and a table tells how far players get in it and whom they meet. TIMES is
// what "runmaker --times 3" printed.
// To tune prices and rewards: data/PIMData and the tables of race/RaceResult.cpp. --each prints every day of the first seed.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <map>
#include <numeric>
#include <random>

#include "economy/LoginRewards.h"
#include "economy/OnlineRewards.h"
#include "economy/Player.h"
#include "economy/RewardTimers.h"
#include "economy/ShopOffers.h"
#include "economytable/Season.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "garage/CarPurchase.h"
#include "garage/windows/DriverInfo.h"
#include "race/RaceResult.h"
#include "testkit/ManyGames.h"

namespace {

using PriceType = XGameConfigs::PriceType;
using enum MissionTypes::ContentType;

// What tells the players apart. The skill also picks the lap times for the season: above 0.6 those
// of the "good" driver, else those of the "ordinary" one.
struct Habits {
    const char* name;
    int races;            // a day
    float skill;          // chance of the first place in a car that is strong enough
    bool changes = false; // diamonds into gold, for the next car
    bool watches = false; // a video after a race whenever one is ready
};
constexpr Habits habits[] = {{"saving", 5, 0.5f},
                             {"ordinary", 5, 0.5f, true},
                             {"watching", 5, 0.5f, true, true},
                             {"keen", 20, 0.7f, true},
                             {"keen watching", 20, 0.7f, true, true}};

// The order must match sourceNames. The last entry is no source but their number, and gives the
// arrays in Month their size.
enum Source { Races, Tasks, Ladders, Achievements, Calendar, Time, Licences, Videos, Duels, Steps, sources };
constexpr const char* sourceNames[] = {"races",       "tasks",    "ladders", "achievements", "calendar",
                                       "time played", "licences", "videos",  "season races", "season steps"};
// Each race moves the time played on by this much and brings the next video nearer by as much.
constexpr float raceLength = 200; // seconds, with the way to the next race

// The result of one simulated game. It holds plain numbers only, and must go on doing so as its
// SeasonDeeds go through a pipe.
struct Month {
    // If the second car is bought on day 4, boughtOn[2] is 4; 0 means never. The index is the
    // number of cars owned, so that must stay below 32.
    int boughtOn[32] = {};         // day of each car, by how many the player then had
    int classSOn = 0;              // day of the first car of class S
    int cars = 0, longestWait = 0; // days without being able to buy anything
    float gold[sources] = {}, diamonds[sources] = {};
    float goldLeft = 0, diamondsLeft = 0, nextPrice = 0;
    int upgrades = 0, stars = 0, license = 0;
    SeasonDeeds first, last; // seasons
};

class Simulation {
public:
    // The season draws from the same generator as the simulation, so one more draw in either
    // shifts all that follow. The game's own random numbers get the same seed, before anything is
    // generated, so that a seed repeats its month.
    Simulation(const Habits& habits, unsigned seed, bool tell, const LapTimes* times)
        : habits_(habits), chance_(seed), tell_(tell), season_(times ? std::make_unique<Season>(*times, chance_) : nullptr) {
        rng::seed(seed);
        LocalDB::updateInnerGameForceGuide(false); // the first race is driven, and has paid for the first car
        LocalDB::updateCarUnlocked(0, "", true, false);
        XGlobal::generateLevelsAI();
        XGlobal::requestRemoteConfig();
        Json services = json::readResource("Data/Services.json");
        // The real pause is read before it is overwritten with 0. From then on videoIn_ counts it
        // in seconds of play, and the service finds a video ready whenever it is asked.
        videoPause_ = json::getFloat(services, "rewardVideoPause");
        services["rewardVideoPause"] = services["rewardVideoLength"] = 0; // this clock stands still
        VornSdk::use(services.dump());
    }

    // Plays day by day: pass the night, take the calendar's reward, then for each race drive,
    // collect all that is due, perhaps watch a video, and spend. Spending comes last so that it
    // can use all that the race brought.
    Month play(int days) {
        int waits = 0;
        for (day_ = 1; day_ <= days; ++day_) {
            // The first day begins where the game starts. The season is looked up after the night
            // has passed, because it depends on the date.
            if (day_ > 1) player_.passDays(1);
            if (season_) enterSeason();
            XGlobal::calculateAllGotExp(true, true);
            earn(Calendar, [] { LoginRewards::claim(); });
            for (int race = 0; race < habits_.races; ++race) {
                // The parity changes with the day so that an odd number of races also splits in
                // half over time: of five races, two are for the season on day 1 and three on day
                // 2. The share of the day grows with each race up to 1.
                if (season_ && race % 2 == day_ % 2)
                    raceInSeason(static_cast<float>(race + 1) / static_cast<float>(habits_.races));
                else
                    earn(Races, [&] { this->race(); });
                LocalDB::onlineTime += raceLength;
                videoIn_ -= raceLength;
                claim();
                if (habits_.watches && videoIn_ <= 0) earn(Videos, [this] { watch(); });
                // A purchase after any race of the day starts the wait anew.
                waits = spend() ? 0 : waits;
            }
            // After a day with a purchase waits is 1 and the wait counts as 0. With a purchase on
            // day 3 and none on days 4 and 5 it reaches 3, a wait of two days.
            month_.longestWait = std::max(month_.longestWait, ++waits - 1);
            if (tell_)
                std::printf("  day %2d: %6.0f gold %4.0f diamonds, %d cars, %d stars, licence %s\n", day_, LocalDB::gold,
                            LocalDB::diamond, cars(), LocalDB::totalStar,
                            std::string(nameOf(XGlobal::curDrivingLicense)).c_str());
        }
        month_.cars = cars();
        month_.goldLeft = LocalDB::gold, month_.diamondsLeft = LocalDB::diamond;
        // Stays 0 when no car is left that gold and the licence can buy.
        if (const auto* next = nextCar(PriceType::Gold)) month_.nextPrice = next->unlockPrice.price;
        month_.stars = LocalDB::totalStar;
        month_.license = static_cast<int>(XGlobal::curDrivingLicense);
        return month_;
    }

private:
    static int cars() { return LocalDB::getTotalUnlockedCarCount(); }

    // Books what the balance gained while act ran. Whatever is spent inside would be subtracted,
    // and an earn within another would be counted twice, so purchases belong in spend().
    template <typename F> void earn(Source source, F&& act) {
        const float gold = LocalDB::gold, diamonds = LocalDB::diamond;
        act();
        month_.gold[source] += LocalDB::gold - gold;
        month_.diamonds[source] += LocalDB::diamond - diamonds;
    }

    float strength(int car) const {
        const std::string name = XGlobal::getCarNameByIdx(car);
        return XGlobal::calcCarPerformance(car, LocalDB::getCarAccLevel(name), LocalDB::getCarNosSpeedLevel(name),
                                           LocalDB::getCarTopSpeedLevel(name), LocalDB::getCarHandleLevel(name), false);
    }

    // The old tag must be read before the server's time moves on, as it is compared with the new
    // one to notice the change of season.
    void enterSeason() {
        const std::string before = SeasonState::seasonTag();
        LocalDB::serverTime = WallClock::localSeconds();
        SeasonState::setCurBattlePassData();
        if (before != SeasonState::seasonTag()) {
            // Only the first season that was really played is put aside, as later ones find days
            // above 0. If no change comes within the days played, first stays empty and last holds
            // the only season.
            if (month_.first.days == 0) month_.first = month_.last;
            month_.last = {};
        }
        ++month_.last.days;
    }
    void raceInSeason(float hour) {
        // The season's race changes the score itself but only returns its coins, so they are paid
        // here.
        earn(Duels, [&] { LocalDB::updateGold(static_cast<float>(season_->race(month_.last, month_.last.days, hour))); });
        // All steps up to the present score are claimed again after each race, the plain and the
        // VIP reward alike. Nothing here remembers which were taken; that is left to
        // claimBattlePassReward.
        earn(Steps, [&] {
            for (const auto& league : XGameConfigs::instance->battlePassEvent->eventLevels)
                for (const auto& step : league.lowLevels)
                    for (const bool vip : {false, true})
                        if (step.score <= month_.last.score) SeasonState::claimBattlePassReward(league.levelType, step, vip);
        });
    }

    // The first open race without three stars; else any of the career.
    void chooseRace() {
        // Filled in the order of the career, so the first match below is the earliest race that
        // still lacks stars.
        std::vector<std::pair<int, int>> open;
        const auto& chapters = XGameConfigs::instance->matchLevels;
        for (int chapter = 0; chapter < static_cast<int>(chapters.size()); ++chapter)
            for (int race = 0; race < static_cast<int>(chapters[static_cast<std::size_t>(chapter)].matches.size()); ++race) {
                const auto& match = chapters[static_cast<std::size_t>(chapter)].matches[static_cast<std::size_t>(race)];
                if (!LocalDB::isBigLevelUnlocked(chapter) || LocalDB::totalStar < match.unlockStarNum) continue;
                open.emplace_back(chapter, race);
            }
        auto chosen =
            std::ranges::find_if(open, [](auto& race) { return LocalDB::getSubLevelStar(race.first, race.second) < 3; });
        // One time in five, and whenever all open races have three stars, he drives any of them:
        // with ten open, a share of 0.37 gives number 3. At least one race must be open, as the
        // choice is used unchecked.
        if (chosen == open.end() || share() < 0.2f)
            chosen = open.begin() + static_cast<int>(share() * static_cast<float>(open.size()));
        std::tie(XGlobal::curBigLv, XGlobal::curSubLv) = *chosen;
        // Both are worked out from the chapter and race just set, so they have to come after them.
        XGlobal::curCfgMatch = XGlobal::careerMatch();
        XGlobal::curlv = XGlobal::careerRaceNumber();
    }

    // Draws a result instead of driving, then has it rated and paid by the game's own RaceResult.
    // The strength that the race asks for stays in needed_, by which spend() decides on upgrades.
    void race() {
        chooseRace();
        needed_ = static_cast<float>(XGlobal::getMatchPerformance(XGlobal::curBigLv, XGlobal::curSubLv));
        const float missing = std::max(0.0f, needed_ - strength(LocalDB::curCarIdx));
        // A car that is too weak lowers the chance of winning, down to a tenth. With a skill of
        // 0.5, 30 points missing give 0.25, and 54 or more give 0.05. A stronger car than needed
        // brings nothing extra.
        const float first = habits_.skill * std::max(0.1f, 1 - missing / 60), luck = share();
        RaceDeeds deeds;
        // One draw decides the place. With a chance of 0.5, below 0.5 is first, below 0.75 second,
        // below 0.9 third and the rest fourth. At 0.7 the third place reaches past 1, so nobody
        // comes fourth.
        deeds.place = luck < first ? 1 : luck < first + 0.25f ? 2 : luck < first + 0.4f ? 3 : 4;
        deeds.time = 85 + 10 * share();
        // A little more than the racing table's drivers, who never seek a drift or a hit.
        deeds.flyTime = share();
        deeds.driftDistance = 200 * share();
        deeds.knockDowns = count(0.5f);
        deeds.perfectNitros = count(0.2f);
        deeds.safeDrives = count(1.3f);
        deeds.obstaclesHit = count(0.3f);
        XGlobal::countMission(XGameConfigs::MissionType::TotalKnockDownCar, deeds.knockDowns);
        XGlobal::countMission(XGameConfigs::MissionType::CollectNitro, count(1.6f));
        RaceResult result(deeds);
        result.rate();
        result.pay(RaceResult::Payout::Single);
        LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), -100, false);
    }

    // Asks for everything after each race without looking whether it is due, and leaves that to
    // the game's claims. Each kind has its own earn so that the table can tell them apart.
    void claim() {
        earn(Tasks, [] {
            for (int id = 0; id < static_cast<int>(XGameConfigs::instance->dailyTasks.size()); ++id)
                for (auto list : {Task, WeekTask}) XGlobal::claimMissionReward(list, id);
        });
        earn(Ladders, [] {
            for (int step = 0; step < 10; ++step)
                for (auto list : {Task, WeekTask}) XGlobal::claimHotPointReward(list, step);
        });
        earn(Achievements, [] {
            for (int id = 0; id < static_cast<int>(XGameConfigs::instance->achievements.size()); ++id)
                XGlobal::claimMissionReward(Achieve, id);
        });
        earn(Time, [] { OnlineRewards::claim(); });
        earn(Licences, [] {
            static const auto* profile = Resources::loadTemplate("UIPrefab/DriverInfo")->get<DriverInfo>();
            // Brings the experience up to date before the loop asks whether a licence's reward is
            // waiting.
            XGlobal::calculateAllGotExp(true, true);
            // One round for each licence: pay its reward, then move the step on. A missing reward
            // ends the loop, since the step would not move and the flag could stay set.
            while (LocalDB::hasDrivingLicenseUpgradeReward) {
                const auto* reward = profile->getDrivingLicenseReward(LocalDB::driverLicenseUpgradeAnimationStep);
                if (!reward) break;
                LocalDB::updateGold(static_cast<float>(reward->gold), false);
                LocalDB::updateDiamond(static_cast<float>(reward->diamond), false);
                LocalDB::updateDriverLicenseUpgradeStep(1);
            }
        });
    }

    // The chest's next step, else the shop's free gold.
    void watch() {
        videoIn_ = videoPause_;
        RewardTimers::initVideoMainChestState();
        // The step is fixed before the video, so the callback claims the one that was offered. If
        // the chest pays nothing for it, the shop's 1000 gold is given and that offer's pause
        // begins.
        const int step = RewardTimers::CurVideoMainChestIdx;
        XGlobal::showRewardAd([step] {
            if (RewardTimers::claimVideoMainChest(step)) return;
            LocalDB::updateGold(1000);
            LocalDB::startFreeCoinTime();
        });
        // Reports the clip as finished at once, so nothing has to be played. It must follow
        // showRewardAd, which is given the callback that pays.
        XGlobal::showRewardAdResult(VornSdk::AdEventType::RewardAdShowFinished, 100, "", 0);
    }

    // Keys buy a car whatever the licence. Null tells that no car is left for this currency, on
    // which the loops in spend() rely.
    static const XGameConfigs::Car* nextCar(PriceType currency) { // the cheapest that it buys with the player's licence
        const XGameConfigs::Car* next = nullptr;
        // The index moves on inside the first condition, which is tested for each car. Behind
        // another condition it would miss some and point to the wrong car.
        for (int idx = 0; const auto& car : XGameConfigs::instance->cars)
            if (!LocalDB::isCarUnlocked(idx++, car.name) && car.displayState == XGameConfigs::DisplayState::Normal &&
                (isKey(currency) || static_cast<int>(car.carRangeId) <= static_cast<int>(XGlobal::curDrivingLicense)) &&
                car.unlockPrice.priceType == currency && (!next || car.unlockPrice.price < next->unlockPrice.price))
                next = &car;
        return next;
    }

    // The shop's gold for diamonds, when that is enough for the price.
    static void changeDiamonds(int price) {
        const auto& [diamonds, gold, item] = ShopOffers::boxes[0];
        // Rounds up to whole boxes: with 4100 gold, a price of 12000 and 2500 in a box, 3.16
        // becomes 4. If the gold is enough already, the number is not positive and nothing is
        // changed.
        const float boxes = std::ceil((static_cast<float>(price) - LocalDB::gold) / static_cast<float>(gold));
        // All or nothing: if the diamonds do not reach for the whole price, he keeps them all.
        if (boxes * static_cast<float>(diamonds) > LocalDB::diamond) return;
        for (float box = 0; box < boxes; ++box) ShopOffers::buyBox(ShopOffers::boxes[0]);
    }

    // The car that would be the strongest with all upgrades.
    static int mostPromisingCar() {
        // The car he drives is the fallback. Each car is rated as if fully upgraded, with its
        // number of price steps as the level, so the upgrades it has now do not matter.
        int best = LocalDB::curCarIdx;
        float strongest = 0;
        for (int idx = 0; const auto& car : XGameConfigs::instance->cars) {
            const int level = static_cast<int>(car.upgradePrices.size());
            const float full = XGlobal::calcCarPerformance(idx, level, level, level, level, false);
            if (LocalDB::isCarUnlocked(idx, car.name) && full > strongest) strongest = full, best = idx;
            ++idx;
        }
        return best;
    }

    // Upgrades until the car is strong enough for the race at hand, else saves for the next car; with all of them, upgrades the
    // best one on.
    bool spend() {
        bool bought = false;
        // With no car left to save for, all further gold goes into upgrades, so he first changes
        // to the car where they lead furthest.
        if (!nextCar(PriceType::Gold)) LocalDB::updateCurCarIdx(mostPromisingCar());
        const int current = LocalDB::curCarIdx;
        const XGameConfigs::Car& car = XGameConfigs::instance->cars[static_cast<std::size_t>(current)];
        // Stops when the car is strong enough while there is still a car to save for, when it has
        // all upgrades, or when a purchase fails.
        while (strength(current) < needed_ || !nextCar(PriceType::Gold)) {
            // The four levels only rise together here, so that of the top speed stands for all,
            // and the price is the sum of the four.
            const int level = LocalDB::getCarTopSpeedLevel(car.name);
            if (level >= static_cast<int>(car.upgradePrices.size())) break;
            const auto& price = car.upgradePrices[static_cast<std::size_t>(level)];
            // Set only by the callback of a purchase that went through. Without it a player short
            // of money would stay in this loop for ever.
            bool done = false;
            XGlobal::DoBuy(price.priceType, XGlobal::priceForPlayer(price.topSpeed + price.acc + price.nosSpeed + price.handle),
                           [&] {
                               LocalDB::updateCarTopSpeedLevel(car.name, level + 1);
                               LocalDB::updateCarAccLevel(car.name, level + 1);
                               LocalDB::updateCarNosSpeedLevel(car.name, level + 1);
                               LocalDB::updateCarHandleLevel(car.name, level + 1);
                               // One purchase here stands for four in the game, so the mission is
                               // counted four times.
                               for (int stat = 0; stat < 4; ++stat) XGlobal::updateUpgradeCarMission();
                               month_.upgrades += 4;
                               done = bought = true;
                           });
            if (!done) break;
        }
        // Buys as many cars as each currency allows. The next one is looked up anew each time,
        // since the last purchase has changed which is the cheapest.
        for (PriceType currency : allValues<PriceType>())
            while (const XGameConfigs::Car* next = nextCar(currency)) {
                bool done = false;
                // Comes before the purchase, so that the changed gold can pay for it. The price is
                // the one for this player, as in DoBuy.
                if (changes_ && currency == PriceType::Gold) changeDiamonds(XGlobal::priceForPlayer(next->unlockPrice.price));
                XGlobal::DoBuy(next->unlockPrice.priceType, XGlobal::priceForPlayer(next->unlockPrice.price), [&] {
                    const int idx = XGlobal::getCarIdx(*next);
                    LocalDB::updateCarUnlocked(idx, next->name, true, true);
                    // The car has been unlocked just above, so cars() already includes it.
                    month_.boughtOn[cars()] = day_;
                    if (next->carRangeId == XGameConfigs::CarRange::S && !month_.classSOn) month_.classSOn = day_;
                    // Compares the cars as they are now: a new one without upgrades may be weaker
                    // than the old one, which he then keeps driving.
                    if (strength(idx) > strength(LocalDB::curCarIdx)) LocalDB::updateCurCarIdx(idx);
                    done = bought = true;
                });
                if (!done) break;
            }
        return bought;
    }

    float share() { return std::uniform_real_distribution<float>(0, 1)(chance_); }
    // A whole number that is this large on average: a mean of 0.5 gives mostly 0, sometimes 1 and
    // seldom more.
    int count(float mean) { return std::poisson_distribution<int>(static_cast<double>(mean))(chance_); }

    // The order of the members matters: changes_ is read from habits_, and season_ keeps a
    // reference to chance_, so each must come after what it uses.
    const Habits habits_;
    const bool changes_ = habits_.changes;
    std::mt19937 chance_;
    const bool tell_;
    Player player_;
    Month month_;
    int day_ = 0;
    float needed_ = 0;
    // videoIn_ starts at 0, so a video is ready after the first race. It may fall below 0 while
    // nobody watches.
    float videoPause_ = 0, videoIn_ = 0; // seconds of play
    const std::unique_ptr<Season> season_;
};

// Takes the upper of the two middle values when their number is even: the eleventh of 20. There
// must be at least one month.
template <typename F> float median(const std::vector<Month>& months, F&& value) {
    std::vector<float> all;
    for (const Month& month : months) all.push_back(static_cast<float>(value(month)));
    std::ranges::sort(all);
    return all[all.size() / 2];
}

void print(const Habits& habits, const std::vector<Month>& months, int days) {
    std::printf("%s player, %d races a day, %d days (medians)\n", habits.name, habits.races, days);
    std::printf("  next car on day:");
    // Starts at 2, as the first car is given. A car never bought counts as day 999, so a day is
    // only printed if more than half of the games got that far: at least 11 of 20.
    for (int car = 2; car < 32; ++car)
        if (const float day = median(months, [&](auto& m) { return m.boughtOn[car] ? m.boughtOn[car] : 999; }); day < 999)
            std::printf(" %.0f", day);
    if (const float day = median(months, [](auto& m) { return m.classSOn ? m.classSOn : 999; }); day < 999)
        std::printf("; class S on day %.0f", day);
    std::printf("\n  longest time without a purchase: %.0f days; %.0f upgrades, %.0f stars\n",
                median(months, [](auto& m) { return m.longestWait; }), median(months, [](auto& m) { return m.upgrades; }),
                median(months, [](auto& m) { return m.stars; }));
    std::printf("  left: %.0f gold, %.0f diamonds; the next car costs %.0f\n", median(months, [](auto& m) { return m.goldLeft; }),
                median(months, [](auto& m) { return m.diamondsLeft; }), median(months, [](auto& m) { return m.nextPrice; }));
    // Each number is a median of its own, so the lines need not add up to what any one game
    // earned.
    for (int source = 0; source < sources; ++source)
        std::printf("  %-13s %7.0f gold %5.0f diamonds\n", sourceNames[source],
                    median(months, [&](auto& m) { return m.gold[source]; }),
                    median(months, [&](auto& m) { return m.diamonds[source]; }));
}

// The pointer to a member chooses which of the two seasons in each month is printed.
void printSeason(const char* title, const std::vector<Month>& months, SeasonDeeds Month::*season) {
    std::printf("  %s: %.0f points in %.0f days\n    league         reached on day  won  nobody to beat  nobody to fear\n", title,
                median(months, [&](auto& m) { return (m.*season).score; }),
                median(months, [&](auto& m) { return (m.*season).days; }));
    for (std::size_t league = 0; league < seasonLeagues; ++league) {
        // The shares are taken over the races of all games together, not as medians, so a game
        // with more races in a league weighs more.
        int races = 0, wins = 0, offers = 0, noneToBeat = 0, noneToFear = 0;
        for (const Month& month : months) {
            const SeasonDeeds& deeds = month.*season;
            races += deeds.races[league], wins += deeds.wins[league], offers += deeds.offers[league];
            noneToBeat += deeds.noneToBeat[league], noneToFear += deeds.noneToFear[league];
        }
        // Leaves out leagues in which nobody raced. It also keeps the divisions below from a zero,
        // as each race counts one look for opponents too.
        if (races == 0) continue;
        auto percent = [](int part, int all) { return 100.0f * static_cast<float>(part) / static_cast<float>(all); };
        // A league not reached counts as day 99, so 99 in the table means that at least about half
        // of the games never got there.
        const float day =
            median(months, [&](auto& m) { return (m.*season).reachedOn[league] ? (m.*season).reachedOn[league] : 99; });
        std::printf("    %-13s  %14.0f %3.0f%% %14.0f%% %14.0f%%\n",
                    std::string(nameOf(static_cast<XGameConfigs::EventLevelType>(league))).c_str(), day, percent(wins, races),
                    percent(noneToBeat, offers), percent(noneToFear, offers));
    }
}

} // namespace

int main(int count, char** words) {
    int days = 30;
    unsigned seeds = 20;
    bool each = false;
    std::string times, only;
    // The words take effect in their order: --season sets 58 days, so a --days must follow it to
    // count. An option that needs a value skips the word after it.
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i], next = i + 1 < count ? words[i + 1] : "";
        if (word == "--each")
            each = true;
        else if (word == "--season")
            times = next, ++i, days = 58; // from 4 March: the first one, and the next
        else if (word == "--player")
            only = next, ++i;
        else if (word == "--days")
            days = std::stoi(next), ++i;
        else if (word == "--seeds")
            seeds = static_cast<unsigned>(std::stoul(next)), ++i;
        else
            return std::cerr << "what is '" << word << "'?\n", 2;
    }
    // A map does not move its entries when it grows, so the pointer taken below stays valid. The
    // times are read once for each driver, and again used by other players with the same one.
    std::map<std::string, LapTimes> known; // by driver
    for (const Habits& player : habits) {
        if (!only.empty() && player.name != only) continue;
        const std::string driver = player.skill > 0.6f ? "good" : "ordinary";
        const LapTimes* taken = times.empty() ? nullptr : &known.try_emplace(driver, times, driver).first->second;
        std::vector<unsigned> numbers(seeds);
        std::iota(numbers.begin(), numbers.end(), 1u);
        // The seeds run from 1, and --each tells of the first game only. Its lines are flushed
        // before the month is returned, so that they come out ahead of the medians.
        const auto months = playMany(numbers, [&](unsigned seed) {
            const Month month = Simulation(player, seed, each && seed == 1, taken).play(days);
            std::fflush(stdout);
            return month;
        });
        print(player, months, days);
        if (!taken) continue;
        printSeason("first season", months, &Month::first);
        printSeason("next season", months, &Month::last);
    }
}
