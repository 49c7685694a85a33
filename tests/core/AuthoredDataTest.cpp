/*
 * Checks the configs in the data folder against what the rules assume about them: keys that equal
 * positions, names that must lead to a car, roads that must exist on their track. AuthoredData
 * loads the configs anew for every test and turns errors logged meanwhile into failures. Two tests
 * read the data as it stands, with expectGood and expectRoad doing the lookups for a single reward
 * and a single race. The other two let XGlobal::generateLevelsAI() draw up the opponents and look
 * at the result.
 */
#include <gtest/gtest.h>

#include <set>

#include "core/GoodsTypes.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/XUser.h"
#include "core/helpers/Tools.h"
#include "engine/DataNode.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "engine/ui/Localization.h"
#include "testkit/Paths.h"
#include "ui/GoodKind.h"

namespace {

using Config = XGameConfigs;
using Kind = StoreEnums::UpStateCar;

// The key of a part has to equal its index, so the fourth part must have saveKey 3. On an empty
// list ASSERT_FALSE leaves just this helper; the calling test goes on.
template <typename Part> void expectSaveKeysAsPositions(const std::vector<Part>& list, const std::string& where) {
    ASSERT_FALSE(list.empty()) << where;
    for (int i = 0; const Part& part : list) {
        EXPECT_EQ(part.saveKey, i) << where << ", " << part.modName;
        EXPECT_TRUE(i > 0 || part.price == 0) << where << ": the stock part is free";
        ++i;
    }
}

bool isCar(const std::string& name) { return XGlobal::getCarIdxByName(name, -1) >= 0; }

// What goods_Value_Int means depends on the type: a position in a list for wheels, decals, nitro
// effects and plates, a position among the kits of the named car for mods, and a number above zero
// for the types in the default case.
void expectGood(const Goods::NewGoodsData& good, const std::string& where) {
    using Type = Goods::NewGoodsType;
    const Config& config = *Config::instance;
    auto below = [&](std::size_t count) { EXPECT_LT(static_cast<std::size_t>(good.goods_Value_Int), count) << where; };
    EXPECT_GE(good.goods_Value_Int, 0) << where;
    const int carIdx = XGlobal::getCarIdxByName(good.goods_Value_Str, -1);
    const Config::Car* car = carIdx < 0 ? nullptr : &config.cars[static_cast<std::size_t>(carIdx)];
    switch (good.newGoodsType) {
    case Type::None:
        // A good may have no type if it names a chest instead.
        if (good.chestType != Config::ChestType::None) break;
        ADD_FAILURE() << where << ": no kind of good";
        break;
    case Type::Wheel:
        below(config.normal_Wheel.size());
        break;
    case Type::Decal:
        below(config.normal_Decal.size());
        break;
    case Type::NitroFx:
        below(config.normal_NitroFx.size());
        break;
    case Type::License:
        below(config.normal_License.size());
        break;
    case Type::Car:
        EXPECT_TRUE(car) << where;
        break;
    case Type::WholeMod:
    case Type::ModTail:
    case Type::ModHood:
    case Type::ModBumpersF:
    case Type::ModBumpersR:
    case Type::ModExhaust:
    case Type::ModSideSkirts:
        ASSERT_TRUE(car) << where << ": unknown car " << good.goods_Value_Str;
        // One list stands for the whole kit: the cars' part lists are required to have equal
        // lengths further down.
        below(car->mod_Hood.size());
        break;
    default:
        EXPECT_GT(good.goods_Value_Int, 0) << where;
    }
}

// Its track has that road and hour. Gives the roads in the usual direction.
std::set<std::string> expectRoad(const Config::Match& match, const std::string& where) {
    const std::optional<DataNode> track = Resources::loadData("Tracks/" + match.newShowSceneName);
    EXPECT_TRUE(track) << where << ": " << match.newShowSceneName;
    // A missing track ends the checks here, and the empty result makes the caller's search for a
    // short road fail as well.
    if (!track) return {};
    std::set<std::string> variants, reversed, hours{match.newShowSceneName};
    for (const DataNode& variant : track->find("variants")->items) {
        variants.emplace(variant.textOf("suffix"));
        if (variant.find("reversed")) reversed.emplace(variant.textOf("reversed"));
    }
    if (const DataNode* others = track->find("hours"))
        for (const DataNode& hour : others->items) hours.emplace(hour.textOf("scene"));
    EXPECT_TRUE(hours.contains(match.scene)) << where << ": " << match.scene;
    // A reversed race looks its suffix up among the reversed names, which a variant may lack.
    EXPECT_TRUE((match.antiClockwise ? reversed : variants).contains(match.roadNameSuffix)) << where;
    EXPECT_LE(match.obstacleAiCars.size(), text::parseInt<std::size_t>(track->textOf("traffic")).value_or(16)) << where;
    return variants;
}

// Everything in data/ that the rules look up by name or number.
struct AuthoredData : testing::Test {
    void SetUp() override {
        Resources::mountFolder(dataFolder());
        // The subscription covers just the loading of the configs, so that an error logged then
        // fails the test; it ends before the test body runs.
        const int log = Log::subscribe([&](const std::string& message, const std::string&, LogType type) {
            if (type == LogType::Error) ADD_FAILURE() << message;
        });
        SceneObject::create("Configs")->add<XGameConfigs>();
        Log::unsubscribe(log);
        config = Config::instance;
    }
    Config* config = nullptr;
};

TEST_F(AuthoredData, HoldsNothingThatTheRulesTripOver) {
    // --- cars
    std::set<std::string> names, shownNames;
    Config::CarRange range = Config::CarRange::D;
    for (const Config::Car& car : config->cars) {
        EXPECT_TRUE(names.insert(car.name).second) << car.name << " twice";
        EXPECT_TRUE(!car.showName.empty() && shownNames.insert(car.showName).second) << car.name;
        // Moving along with the list, range lets the class stay or rise from car to car but not
        // fall back.
        EXPECT_GE(car.carRangeId, range) << car.name << ": cars are grouped by class";
        range = car.carRangeId;
        // Compared as two truths, so it fails both for a hidden car that has a model or a bundle
        // and for a shown car with neither.
        EXPECT_EQ(car.displayState == Config::DisplayState::Hide, car.lowpoly.empty() && car.abName.empty())
            << car.name << ": hidden when it has no model and none to fetch";
        EXPECT_FALSE(car.upgradePrices.empty()) << car.name;
        EXPECT_TRUE(std::ranges::any_of(config->normal_Color, [&](auto& paint) { return paint.color == car.color; })) << car.name;
        for (std::size_t i = 0; i < 9; ++i)
            EXPECT_NE(config->normal_Color.at(i).color, car.color) << car.name << ": rivals wear the first nine paints";
        EXPECT_LT(car.defaultDecal.defaultDecalIdx, static_cast<int>(config->normal_Decal.size())) << car.name;
        // Equal lengths let one kit number pick a part from all six lists; mod_BumpersR is the
        // measure and gets its own key check below.
        for (auto* list : {&car.mod_Spoiler, &car.mod_Hood, &car.mod_BumpersF, &car.mod_Exhaust, &car.mod_SideSkirts}) {
            expectSaveKeysAsPositions(*list, car.name);
            EXPECT_EQ(list->size(), car.mod_BumpersR.size()) << car.name << ": a whole kit takes one part of each list";
        }
        expectSaveKeysAsPositions(car.mod_BumpersR, car.name);
        for (const auto& bumper : car.mod_BumpersR)
            for (int exhaust : bumper.canUseExhausts) EXPECT_LT(exhaust, static_cast<int>(car.mod_Exhaust.size())) << car.name;
    }
    for (const char* name : {"Golf", "Camaro", "M3"}) EXPECT_TRUE(isCar(name)) << name;
    EXPECT_TRUE(config->cars[0].unlockPrice.priceType == Config::PriceType::Gold && config->cars[0].unlockPrice.price <= 500);
    expectSaveKeysAsPositions(config->normal_Wheel, "wheels");
    expectSaveKeysAsPositions(config->normal_NitroFx, "nitro effects");
    expectSaveKeysAsPositions(config->normal_License, "plates");
    expectSaveKeysAsPositions(config->normal_Decal, "decals");
    expectSaveKeysAsPositions(config->normal_Color, "paints");

    // --- career
    ASSERT_LE(config->matchLevels.size(), XGlobal::levelBaseScore.size());
    ASSERT_GE(config->matchLevels.at(0).matches.size(), 3u);
    // Starts at -1 so that the first chapter may open at 0 stars; after that the number has to
    // rise strictly.
    int stars = -1;
    for (const Config::MatchLevel& chapter : config->matchLevels) {
        EXPECT_GT(chapter.unlockStarNum, stars) << chapter.name << ": chapters open one after the other";
        stars = chapter.unlockStarNum;
        EXPECT_TRUE(isCar(chapter.saleCarName)) << chapter.name;
        for (const Config::Match& match : chapter.matches) {
            const std::string where = chapter.name + ", " + std::string(nameOf(match.type));
            EXPECT_TRUE(match.needCarName.empty() || isCar(match.needCarName)) << where;
            EXPECT_EQ(match.timeStar.size(), 3u) << where;
            EXPECT_GE(match.timeStar[0], match.timeStar[2]) << where;

            const std::set<std::string> variants = expectRoad(match, where);
            // Both loop variables are references into the lists, so their addresses give the
            // position: the first three races of the first chapter. With the suffix A, such a
            // track also needs a road As.
            if (&chapter == &config->matchLevels[0] && &match - chapter.matches.data() < 3) { // the game may choose the short one
                EXPECT_TRUE(match.roadNameSuffix.find('s') == std::string::npos && variants.contains(match.roadNameSuffix + "s"))
                    << where;
            }
        }
    }

    // --- goods
    for (const Config::ChestConfig& chest : config->chestConfig) {
        const std::string name(nameOf(chest.chestType));
        EXPECT_GT(chest.totalPercent, 0) << name;
        for (auto* goods : {&chest.chestGoods_Mod, &chest.chestGoods_Decal, &chest.chestGoods_NitroFx, &chest.chestGoods_License,
                            &chest.chestGoods_Wheel})
            for (const auto& good : *goods) expectGood(good.newGoods, name);
    }
    EXPECT_EQ(config->chestConfig.size(), allValues<Config::ChestType>().size() - 1);
    // The steps must lie above 0 and rise strictly, as in 20, 40, 60; a repeated number would
    // fail.
    for (auto* ladder : {&config->dayTaskPointRewardList, &config->weekTaskPointRewardList})
        for (int points = 0; const auto& step : *ladder) {
            EXPECT_GT(step.hotPoint, points);
            points = step.hotPoint;
            for (const auto& good : step.goods) expectGood(good, "activity points " + std::to_string(points));
        }

    // --- missions
    for (auto* missions : {&config->dailyTasks, &config->achievements}) {
        // Made anew for both lists, so a daily task and an achievement may share a key.
        std::set<int> claimed;
        for (const Config::MissionSet& mission : *missions) {
            expectGood(mission.newGoods, mission.missionName);
            EXPECT_GT(mission.completeNum, 0) << mission.missionName;
            EXPECT_TRUE(claimed.insert(mission.saveKey).second) << mission.missionName << ": claimed together with another";
        }
    }
    for (auto* pools : {&config->fixedDayTaskList, &config->fixedWeekTaskList}) {
        // Bounds for the number of tasks a draw can give. If a pool has lists of 2 and 3 tasks and
        // spawnListCount is 2, it adds 4 to fewest and 6 to most; the sums over the pools must
        // stay within 6 and 10.
        std::size_t fewest = 0, most = 0;
        for (const Config::TaskSet& pool : *pools) {
            std::size_t shortest = 10, longest = 0;
            for (const auto& list : pool.taskIdxListRandomList) {
                shortest = std::min(shortest, list.taskIdxList.size());
                longest = std::max(longest, list.taskIdxList.size());
                for (int task : list.taskIdxList) EXPECT_LT(task, static_cast<int>(config->dailyTasks.size()));
            }
            // Also catches a pool that draws from no lists at all, for which shortest would stay
            // at 10.
            EXPECT_LE(pool.spawnListCount, static_cast<int>(pool.taskIdxListRandomList.size()));
            fewest += shortest * static_cast<std::size_t>(pool.spawnListCount);
            most += longest * static_cast<std::size_t>(pool.spawnListCount);
        }
        EXPECT_GE(fewest, 6u) << "a shorter list is taken for a damaged one and drawn again at every start";
        EXPECT_LE(most, 10u);
    }

    // --- texts
    auto terms = Resources::read("Localization/terms.csv");
    ASSERT_TRUE(terms && Localization::load(terms->text()));
    // The keys are Chinese for daily task description, achievement description, chapter and
    // loading screen tips. A number counted from 1 follows, so two chapters would need 章节1 and
    // 章节2.
    for (auto [term, count] : {std::pair("每日任务描述", config->dailyTasks.size()),
                               {"成就描述", config->achievements.size()},
                               {"章节", config->matchLevels.size()},
                               {"加载界面Tips", std::size_t{21}}})
        for (std::size_t i = 1; i <= count; ++i) EXPECT_TRUE(Localization::hasTerm(term + std::to_string(i))) << term << i;
    for (auto [file, list] : {std::pair("NameDict", "FirstName"), {"NameDict", "LastName"}, {"Tips", "Tip"}}) {
        auto node = Resources::loadData(std::string("Data/") + file);
        ASSERT_TRUE(node && node->find(list)) << list;
        EXPECT_FALSE(node->find(list)->items.empty()) << list;
    }
}

// There is a season at any time, and it keeps what the league arithmetic relies on.
TEST_F(AuthoredData, HasASeasonForEachMonth) {
    using Type = Goods::NewGoodsType;
    const std::vector<Config::BattlePassEvent>& seasons = config->battlePassEventDataConfig;
    std::set<std::string> tags;
    // Seasons must join without gap or overlap: each starts at the moment the one before it
    // finished, the first at this one.
    std::int64_t end = Tools::convertDateTimeToSecond("2026-1-1-0-0-0");
    for (const Config::BattlePassEvent& season : seasons) {
        const Config::EventInfo& info = season.eventInfo;
        EXPECT_TRUE(info.enable && tags.insert(info.eventTag).second) << info.eventTag;
        EXPECT_EQ(info.version, &season - seasons.data());
        EXPECT_EQ(Tools::convertDateTimeToSecond(info.startTime), end) << info.eventTag;
        end = Tools::convertDateTimeToSecond(info.finishTime);
    }
    // Goes by the clock, three years of 365 days ahead. As time passes this fails without a change
    // to the data, and then more seasons have to be added.
    EXPECT_GT(end, WallClock::localSeconds() + std::int64_t{3} * 365 * 86400);

    for (std::size_t i = 0; i < 3; ++i) { // then they come round again
        const Config::BattlePassEvent& season = seasons.at(i);
        std::set<std::string> tracks;
        for (const Config::Match& match : season.eventMatches) {
            expectRoad(match, season.eventInfo.eventTag);
            tracks.insert(match.newShowSceneName);
        }
        // Six different tracks by newShowSceneName; the same track at another hour or in the other
        // direction does not add one.
        EXPECT_EQ(tracks.size(), 6u);
        ASSERT_EQ(season.eventLevels.size(), allValues<Config::EventLevelType>().size());
        // Neither number starts over between leagues, so a league's first step must ask for more
        // than the last step of the league before.
        int score = 0, league = 0;
        for (const Config::EventLevel& level : season.eventLevels) {
            EXPECT_EQ(static_cast<int>(level.levelType), league++);
            for (const Config::EventLowLevel& step : level.lowLevels) {
                const std::string where = season.eventInfo.eventTag + ", " + std::to_string(step.score);
                EXPECT_GT(step.score, score) << where;
                score = step.score;
                for (auto [good, instead] :
                     {std::pair(&step.baseReward, &step.baseReward_got), {&step.advancedReward, &step.advancedReward_got}}) {
                    expectGood(*good, where);
                    // The _got reward is checked just for kinds that are not counted. A None type,
                    // as with chests, is ruled out before GoodKind::of() is called.
                    if (good->newGoodsType != Type::None && !GoodKind::of(good->newGoodsType).counted)
                        expectGood(*instead, where);
                }
            }
        }
        EXPECT_EQ(season.eventLevels[0].lowLevels.at(0).score, 5) << "the lesson of the first reward waits for it";
        EXPECT_EQ(season.eventLevels.back().lowLevels.size(), 1u);
        for (const std::string& picture : {season.battlePassImgs.champion_freeCarImg, season.battlePassImgs.champion_vipCarImg})
            EXPECT_TRUE(std::ranges::count(config->cars, picture, &Config::Car::carIconImg)) << picture;
    }
}

TEST_F(AuthoredData, RivalsAreAsStrongAsTheirRaceSays) {
    const Config::Match& race = config->matchLevels.at(2).matches.at(0);
    // In the data two entries describe five opponents: the first gives the strength of the front
    // one, the second that of the four others.
    ASSERT_EQ(race.racers.size(), 2u);
    // Copied beforehand, because generateLevelsAI() changes race.racers, which is reached by
    // reference in the configs.
    const float first = race.racers[0].performance, others = race.racers[1].performance;
    ASSERT_GT(first, others);
    // The second round starts from five drawn-up racers instead of two entries and must come to
    // the same strengths.
    for (int times = 0; times < 2; ++times) { // a server's answer draws them up again
        XGlobal::generateLevelsAI();
        ASSERT_EQ(race.racers.size(), 5u);
        for (const Config::Racer& racer : race.racers) {
            EXPECT_EQ(XUser::CarData(racer).realTopSpeedLevel,
                      XGlobal::getCarPerformanceLevel(racer.carIndex, &racer == &race.racers.front() ? first : others));
            EXPECT_FALSE(racer.carName.empty());
        }
    }
}

TEST_F(AuthoredData, ABeginnerWinsTheFirstTwoRacesWithoutUpgrades) {
    XGlobal::generateLevelsAI();
    const Config::Car& first = config->cars[0];
    for (int race : {0, 1}) {
        // The loop value also counts as a number in the formula below: the first race asks for
        // levelBaseScore[0] alone, the second for levelFactor[0] + subLevelFactor on top.
        const Config::Match& match = config->matchLevels[0].matches[static_cast<std::size_t>(race)];
        // The strongest opponents aim at this; a car that reaches it meets the easy ones.
        const float asked =
            (XGlobal::levelFactor[0] + XGlobal::subLevelFactor) * static_cast<float>(race) + XGlobal::levelBaseScore[0];
        EXPECT_GE(XGlobal::getCarBasePerformance(0), std::floor(asked));
        EXPECT_TRUE(!match.racers.empty() || match.kind().byTheClock);
        for (const auto& racer : match.racers) {
            const XUser::CarData opponent(racer);
            EXPECT_LT(opponent.RealTopSpeed(), first.topSpeed) << racer.carName;
            EXPECT_FALSE(opponent.cfg->lowpoly.empty()) << racer.carName << " has no model";
        }
    }
}

} // namespace
