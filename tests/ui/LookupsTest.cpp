/*
 * Checks that the names by which code and authored data refer to pictures, roads and texts lead to
 * something, and that the lookups in XGlobal give the right picture, text or size. The first two
 * tests walk through the authored lists as they are, so a new entry without its picture or text
 * fails there. The others put small lists or changed cars in place and check single results, with
 * the fallbacks for unknown input. They share a fixture with a game without a scene and a config
 * object that tests may alter.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/services/VornSdk.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "events/ActivityMatchData.h"
#include "testkit/GameRun.h"

namespace {

using Good = Goods::NewGoodsData;
using Type = Goods::NewGoodsType;
using Config = XGameConfigs;

struct Lookups : testing::Test {
    GameRun game{{.scene = ""}};
    // Members are built in the order they are declared, so the game has to stay above the config,
    // whose object is created in it.
    Config* config = SceneObject::create("Configs")->add<Config>();
    // Goods without a chest. A chest is written out in full where a test needs one, with the type
    // None.
    static Good good(Type type, int value = 0, const std::string& text = "") {
        return {type, Config::ChestType::None, value, text};
    }
    // A missing picture becomes "-", so a comparison fails with a readable text and no null is
    // followed.
    static std::string nameOfPicture(const XGlobal::Picture& picture) { return picture ? picture->name : "-"; }
    bool hasPicture(const std::string& path) { return Resources::read(path + ".pic") || Resources::read(path + ".jpg"); }
};

TEST_F(Lookups, EveryAuthoredPictureAndTextIsThere) {
    // A copy, to which all further paths are added; the check runs over it once at the end.
    std::vector<std::string> paths = XGlobal::countryImgs;
    auto add = [&](std::initializer_list<std::string> more) { paths.insert(paths.end(), more); };
    paths.insert(paths.end(), XGlobal::majorCountryImgs.begin(), XGlobal::majorCountryImgs.end());
    add({XGlobal::globalCountry, XGlobal::goodIcon.gold, XGlobal::goodIcon.diamond});
    for (const auto& keys : {XGlobal::keyIcon, XGlobal::keyIcon_UnlockCar})
        add({keys.dKey, keys.cKey, keys.bKey, keys.aKey, keys.sKey});
    for (const auto& chest : XGlobal::chestIcon) add({chest.sprite});
    for (const auto& badges : {XGlobal::eventLevelIcon, XGlobal::eventLevelIcon_Big})
        for (const auto& name : {badges.branzeName, badges.silverName, badges.goldName, badges.platinumName, badges.diamondName,
                                 badges.championName, badges.grandChampionName})
            add({XGlobal::EventLevelIconFolder + name});
    // Each road needs two pictures: the small map in the folder of its scene, and the one for the
    // race field.
    for (const auto& scene : XGlobal::roadPics)
        for (const auto& road : scene.roadSprite)
            add({"TransferedPictures/MiniMap/" + scene.sceneFolder + "/" + road.spriteName,
                 "RaceFieldTextures/" + road.roadImgName});
    for (int i = 0; const auto& avatar : XGlobal::defAvatarSpriteList) {
        EXPECT_EQ(avatar.saveKey, i++) << avatar.name; // goods name it by position and by save key
        add({avatar.sprite});
    }
    for (int i = 0; const auto& brand : XGlobal::brandList) {
        EXPECT_EQ(brand.saveKey, i++) << brand.name;
        add({brand.sprite, brand.icon});
    }
    for (const std::string& path : paths) EXPECT_TRUE(hasPicture(path)) << path;
    for (auto range : allValues<Config::CarRange>()) EXPECT_TRUE(XGlobal::getCarRangeIcon(range)) << nameOf(range);

    // Texts of a family are the term's name with a number from 1 up to and including last, for
    // example 章节1, 章节2. Most of the limits come from the sizes of the config's lists, so a chapter
    // or task added without its text is noticed.
    auto numbered = [](LanguageTerm term, int last) {
        for (int i = 1; i <= last; ++i) {
            std::string key = std::string(nameOf(term)) + std::to_string(i);
            EXPECT_TRUE(Localization::hasTerm(key)) << key;
        }
    };
    numbered(LanguageTerm::加载界面Tips, 21);
    numbered(LanguageTerm::章节, static_cast<int>(config->matchLevels.size()));
    numbered(LanguageTerm::每日任务描述, static_cast<int>(config->dailyTasks.size()));
    numbered(LanguageTerm::成就描述, static_cast<int>(config->achievements.size()));
    for (auto type : allValues<Config::MatchType>())
        for (const char* term : {MatchKind::of(type).nameTerm, MatchKind::of(type).rulesTerm})
            EXPECT_TRUE(Localization::hasTerm(term)) << nameOf(type) << ": " << term;
    // These terms need no text under their bare name. Three of them are stems that were checked
    // with their numbers above. 章节 is numbered as well but not listed, so it must have a bare text
    // too.
    const LanguageTerm families[] = {LanguageTerm::加载界面Tips, LanguageTerm::每日任务描述, LanguageTerm::成就描述,
                                     LanguageTerm::关卡类型说明};
    for (LanguageTerm term : allValues<LanguageTerm>())
        EXPECT_TRUE(std::ranges::count(families, term) || Localization::hasTerm(nameOf(term))) << nameOf(term);
}

// Without its road, map and picture a race would end before it begins.
TEST_F(Lookups, EveryMatchShowsItsTrackAndTitle) {
    // The road is passed beside the match because some races are also checked on a road other than
    // their own. An unknown road gives an empty picture name; the path then ends at the slash and
    // the check fails with the message that names the road.
    const auto expectShown = [this](const Config::Match& match, const std::string& where, const std::string& road) {
        EXPECT_TRUE(Localization::hasTerm(XGlobal::getSceneNameKey(match)))
            << where << ": unknown newShowSceneName '" << match.newShowSceneName << "'";
        EXPECT_TRUE(XGlobal::getRoadSprite(match.scene, road)) << where << ": no map of road '" << road << "' in roadPics";
        EXPECT_TRUE(hasPicture("RaceFieldTextures/" + XGlobal::getSceneImgByMatch(match.scene, road)))
            << where << ": no picture of road '" << road << "' in roadPics";
    };
    for (const Config::MatchLevel& chapter : config->matchLevels)
        for (int race = 0; const Config::Match& match : chapter.matches) {
            // The race number is raised while this text is built, so it starts at 1 and the
            // condition below means the first three races.
            const std::string where = chapter.name + ", race " + std::to_string(++race) + ", " + match.scene;
            expectShown(match, where, match.roadNameSuffix);
            // Compared by address, which works because the loop takes the chapters by reference. A
            // suffix "" is checked as "s" here as well.
            if (&chapter == &config->matchLevels.front() && race <= 3)
                expectShown(match, where, match.roadNameSuffix + "s"); // see RemoteConfig
        }
    for (const Config::BattlePassEvent& season : config->battlePassEventDataConfig)
        for (const Config::Match& match : season.eventMatches)
            expectShown(match, season.eventInfo.eventTag + ", " + match.scene, match.roadNameSuffix);

    // The ladder is read from the service's extra data, so Init has to come first.
    VornSdk::Init();
    const auto ladder = ActivityMatchData::read(VornSdk::GetExtraData());
    ASSERT_TRUE(ladder);
    // The loop runs over a copy because its body replaces the list it came from. With a single
    // level left in the ladder, GetCurMatch has no other to choose, and so each level gets its
    // turn.
    for (const auto& level : std::vector(ladder->activityLevels)) {
        ladder->activityLevels = {level};
        const Config::Match& match = *ladder->GetCurMatch();
        expectShown(match, "the ladder, " + match.scene, match.roadNameSuffix);
    }
}

TEST_F(Lookups, PicturesOfCountriesLeaguesAndTracks) {
    EXPECT_EQ(nameOfPicture(XGlobal::getCountryIconSprite("FR")), "FR");
    EXPECT_EQ(nameOfPicture(XGlobal::getCountryIconSprite("")), "global");
    // An unknown code is treated like an empty one: both give the global picture.
    EXPECT_EQ(nameOfPicture(XGlobal::getCountryIconSprite("XX")), "global");
    // The number behind the league is ignored. "GrandChampion2" also contains "Champion" and must
    // not be taken for it, and an empty text gives the lowest badge.
    for (auto [text, badge] :
         {std::pair("GrandChampion2", "GrandChampion"), {"Champion", "Champion"}, {"Silver1", "Silver"}, {"", "Branze"}})
        EXPECT_EQ(nameOfPicture(XGlobal::getEventLevelIcon(text)), badge);

    using Roads = std::vector<XGlobal::RoadNameSprite>;
    // Two entries for the same scene, each with two roads. The suffix "" is in both, "s" only in
    // the first and "a1" only in the second; the picture names "first" and "second" tell which
    // entry answered.
    XGlobal::roadPics = {{"Route66", "Elsewhere", Roads{{"", "a", "first"}, {"s", "b", "first"}}},
                         {"Route66", "Route66", Roads{{"", "Route66", "second"}, {"a1", "Route66_s", "second"}}}};
    EXPECT_EQ(XGlobal::getSceneImgByMatch("Route66", ""), "second"); // the later entry first
    // The later entry has no such road, so the search has to go on to the earlier one.
    EXPECT_EQ(XGlobal::getSceneImgByMatch("Route66", "s"), "first");
    EXPECT_EQ(XGlobal::getSceneImgByMatch("Route66", "x"), "");
    EXPECT_EQ(nameOfPicture(XGlobal::getRoadSprite("Route66", "a1")), "Route66_s");
    // Two and not four: the roads of the two entries are not added together.
    EXPECT_EQ(XGlobal::getRoadsBySceneName("Route66", true).size(), 2u);
    EXPECT_EQ(XGlobal::getRoadsBySceneName("Route66", false).size(), 1u);
    EXPECT_TRUE(XGlobal::getRoadsBySceneName("Moon", true).empty());
}

TEST_F(Lookups, Goods) {
    EXPECT_EQ(nameOfPicture(XGlobal::getGoodSprite(good(Type::BKey, 3))), "keyB");
    // With the type None the chest decides the picture. If that is None as well, there is no
    // picture at all.
    EXPECT_EQ(nameOfPicture(XGlobal::getGoodSprite({Type::None, Config::ChestType::S_Chest, 0, ""})), "chestLegend");
    EXPECT_FALSE(XGlobal::getGoodSprite(good(Type::None)));
    EXPECT_FALSE(XGlobal::getGoodSprite(good(Type::HotPoint, 5)));

    // A car's own decals are numbered after the shared ones, and come first when the car's name is given.
    Config::Car& car = config->cars.front();
    int shared = Config::getNormalDecalCount();
    car.mod_Decal.resize(1);
    car.mod_Decal[0].saveKey = 900;
    car.mod_Decal[0].modName = "Own";
    car.mod_Decal[0].sprite = "Sprites/gold";
    Good decal = good(Type::Decal, 900, car.name);
    // The car's only decal has position 0 in its own list, so its number is the count of the
    // shared ones plus 0. The checks below rely on this, hence the ASSERT.
    ASSERT_EQ(XGlobal::getModIdxBySaveKey(StoreEnums::UpStateCar::Decal, car.name, 900), shared);
    EXPECT_EQ(nameOfPicture(XGlobal::getGoodSprite(decal)), "gold");
    EXPECT_EQ(XGlobal::getNewGoodsDescription(decal), "Own");
    // No car is named here, so the value picks from the shared wheels.
    EXPECT_EQ(XGlobal::getGoodTitle(good(Type::Wheel, 2)), config->normal_Wheel[2].modName);
    // With the car's exhausts gone, the value 2 leads nowhere. The result is no picture and a log
    // line made of the type, the car and the value.
    car.mod_Exhaust.clear();
    EXPECT_FALSE(XGlobal::getGoodSprite(good(Type::ModExhaust, 2, car.name)));
    EXPECT_TRUE(game.logged("GoodDataError:ModExhaust_" + car.name + "_2"));

    car.mod_BumpersF.resize(3);
    // The front bumpers get the keys 10, 11 and 12. A whole set is found by such a key: 12 is at
    // index 2, and the description counts from one, which makes "Mod_03".
    for (int i = 0; i < 3; ++i) car.mod_BumpersF[static_cast<std::size_t>(i)].saveKey = 10 + i;
    EXPECT_EQ(XGlobal::getNewGoodsDescription(good(Type::WholeMod, 12, car.name)), "Mod_03");
    EXPECT_EQ(XGlobal::getNewGoodsDescription(good(Type::Gold, 250)), "250");
    EXPECT_EQ(XGlobal::getGoodTitle(good(Type::SKey, 1)), "Keys");
    EXPECT_EQ(XGlobal::getGoodTitle(good(Type::Avatar, 1)), XGlobal::defAvatarSpriteList[1].name);
    EXPECT_EQ(XGlobal::getGoodTitle(good(Type::Car, 0, car.name)), car.showName);

    // One size is entered, and it is used for that chest. Goods with neither type nor chest get
    // 100.
    XGlobal::chestIconSize = {{Config::ChestType::D_Chest, Vec2(70)}};
    EXPECT_EQ(XGlobal::getGoodIconSize({Type::None, Config::ChestType::D_Chest, 0, ""}), Vec2(70));
    EXPECT_EQ(XGlobal::getGoodIconSize(good(Type::None)), Vec2(100));
    EXPECT_EQ(XGlobal::getMailRewardIcon(Type::HotPoint), Vec2(56));
}

TEST_F(Lookups, AvatarsOpenWithTheLicence) {
    XGlobal::defAvatarSpriteList = {{"a", "Sprites/gold", {}, DrivingLicense::S, 0},
                                    {"b", "Sprites/gold", {}, DrivingLicense::S, 1},
                                    {"c", "Sprites/gold", {}, DrivingLicense::C, 2},
                                    {"d", "Sprites/gold", {}, DrivingLicense::A, 3}};
    // With licence B, C is reached but A and S are not. The first avatar can be used although it
    // asks for S, the second one with the same demand cannot. That leaves the positions 0 and 2.
    XGlobal::curDrivingLicense = DrivingLicense::B;
    EXPECT_EQ(XGlobal::getCanUseAvatarIdx(), (std::vector{0, 2}));
}

TEST_F(Lookups, TextsOfMatches) {
    Config::Match match;
    EXPECT_EQ(XGlobal::getMatchLimitCarInfo(match), "Any car");
    match.needCarRange = Config::CarRange::B;
    EXPECT_EQ(XGlobal::getMatchLimitCarInfo(match), "Class B cars only");
    // The class stays set, so this also shows that a demanded car goes before a demanded class. 0
    // is a real car; a match without such a demand must hold another value, as the first check
    // shows.
    match.needCarIdx = 0;
    EXPECT_EQ(XGlobal::getMatchLimitCarInfo(match), "Only \"" + config->cars[0].showName + "\"");
    EXPECT_EQ(XGlobal::getSceneNameKey(match), "Null");
    match.newShowSceneName = "Route66";
    EXPECT_EQ(Localization::translate(XGlobal::getSceneNameKey(match)), "Route 66");
    EXPECT_EQ(translate(XGlobal::GetMatchLanguageTerm(Config::MatchType::TimeTrail)), "Time trial");
    // One call tests one key. The many repeats give a changing choice the chance to reach a number
    // that has no text, and ASSERT stops at the first of these.
    for (int i = 0; i < 500; ++i) ASSERT_TRUE(Localization::hasTerm(XGlobal::generateTips()));
}

} // namespace
