// Who races whom, with what.

#include <gtest/gtest.h>

#include "CareerRace.h"
#include "garage/career/UISelectLevel.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/parts/XSpoiler.h"

using MatchType = CareerRace::MatchType;
using Strength = XGlobal::AiType;

// The grid takes its size from the road, not from the match: there are as many ranked cars as
// starting points, however many racers are listed.
TEST(Grid, MoreRacersThanPlacesShrinkTheField) {
    CareerRace race;
    // The added entries are copies of the first racer, so the list holds nine. The road must have
    // fewer starting points than that for the shortage to be logged.
    race.match.racers.resize(9, race.match.racers.front());
    race.start();
    const std::size_t places = race.scene().roadSystem->startingPoints.size();
    EXPECT_TRUE(race.game.logged("AI数量多于开始点的个数"));
    EXPECT_EQ(race.scene().rankedCars.size(), places);
    // The player's own car takes one of the places, which leaves one fewer for opponents.
    EXPECT_EQ(race.scene().aiCarList.size(), places - 1);
    race.game.run(7); // the order is kept and told
    // The list counts from 0 and rankIdx from 1, so the car at index 0 must hold rank 1.
    for (std::size_t i = 0; i < places; ++i) EXPECT_EQ(race.scene().rankedCars[i]->rankIdx, static_cast<int>(i) + 1);
}

// The track scene is started directly, without the garage before it. The game must log the reason
// and leave RaceScene::instance empty.
TEST(Grid, ATrackByItselfHoldsNoRace) {
    GameRun game({.scene = "Route66"});
    game.run(1);
    EXPECT_TRUE(game.logged("XGlobal not initialize, please start game from scene: Garage"));
    EXPECT_FALSE(RaceScene::instance);
}

TEST(Grid, ASingleOpponentStandsOnTheLastFreePlace) {
    CareerRace race(MatchType::OneVsOne);
    // The start index is set before load(), because the cars already stand on their places when it
    // returns. With the player on index 5, the opponent belongs on index 4.
    race.match.playerStartIdx = 5;
    race.load();
    const Vec3 place = race.scene().roadSystem->startingPoints[4]->position();
    EXPECT_LT(glm::distance(race.scene().aiCtrlList.front()->trans->position(), place), 1);
}

TEST(Grid, TheStartShowFindsThePlayerWhereverHeStarts) {
    for (int place : {0, 5})
        inNewProcess([=] {
            CareerRace race(MatchType::TimeTrail);
            race.match.playerStartIdx = place;
            race.load();
            race.game.run(0.5f);
            race.scene().StartRacing();
            race.game.run(0.8f);
            // One check for each digit of the countdown, 1.5 seconds apart, so a camera that finds
            // the car only at the end fails.
            for (int digit = 3; digit > 0; --digit) {
                race.game.run(1.5f);
                // In the camera's own axes the length is the distance to the car, and the angle to
                // kForward tells how far it is from the middle of the view. A car straight ahead
                // gives 0 degrees.
                const Vec3 seen = XCarCamera::instance->trans->toLocal(race.player().trans->position());
                EXPECT_LT(glm::length(seen), 20) << place << ' ' << digit;
                EXPECT_LT(maths::angle(seen, kForward), 30) << place << ' ' << digit;
            }
        });
}

TEST(Grid, OpponentsAreTunedAgainstThePlayersCar) {
    CareerRace race;
    race.load();
    // This is a reference into the shared configuration, so the new top speed also applies to the
    // records made below under the same car name.
    XGameConfigs::Car& car = XGameConfigs::instance->cars[0];
    car.topSpeed = 200;
    XCarController& racer = *race.scene().aiCtrlList.front();
    const XUser::CarData& player = XUser::instance->GetCarData(0);
    struct Case {
        Strength strength;
        int level; // of the opponent, 5 km/h each
        int career;
        float top;
    };
    // At 5 km/h a level, Fool at -2 would reach 190 and is held to 155, while at -10 it keeps its
    // 150. Normal at 6 would reach 230 and is held to 190, and at -4 it keeps 180. Crazy at 0 is
    // lifted from 200 to 215, but gets only 140 when curlv is 0.
    for (const Case& c :
         {Case{Strength::Fool, -2, 1, 155}, Case{Strength::Fool, -10, 1, 150}, Case{Strength::Normal, 6, 1, 190},
          Case{Strength::Normal, -4, 1, 180}, Case{Strength::Crazy, 0, 1, 215}, Case{Strength::Crazy, 0, 0, 140}}) {
        XGlobal::curMatchAiType = c.strength;
        XGlobal::curlv = c.career;
        XGameConfigs::Racer record;
        record.carName = car.name;
        record.topSpdLevel = c.level;
        race.scene().AssignCarArguments(&racer, XUser::CarData(record));
        EXPECT_EQ(racer.topSpeedKPH, c.top) << nameOf(c.strength) << ' ' << c.level;
        // Only for Normal opponents is the steering angle expected to equal the player's own
        // handling.
        if (c.strength == Strength::Normal) {
            EXPECT_NEAR(racer.maxSteerAngle, player.RealHandle(), 0.01f);
        }
    }
}

TEST(Grid, TheStrongestLeadsThePack) {
    CareerRace race;
    for (std::size_t i = 0; i < 5; ++i) race.match.racers[i].performance = 200 + 50 * static_cast<float>((i * 2) % 5);
    race.load(); // strengths 200 300 400 250 350
    race.game.run(1.1f);
    std::string kinds;
    // Only the first letters of the kinds are joined, in the order of aiCtrlList, so two kinds
    // with the same initial look alike here.
    for (const XCarController* car : race.scene().aiCtrlList) kinds += nameOf(car->AiType).substr(0, 1);
    EXPECT_EQ(kinds, "LFAMF");
}

TEST(Career, OpponentsGrowFromRaceToRace) {
    CareerRace race;
    auto& matches = XGameConfigs::instance->matchLevels[0].matches;
    // With -1 in the record, getMatchPerformance must not hand back the stored number but come to
    // 215 for this race.
    matches.at(3).needPerformance = -1;
    EXPECT_EQ(XGlobal::getMatchPerformance(0, 3), 215);
    for (const auto& match : matches) {
        const std::size_t racers = match.type == MatchType::TimeTrail                                        ? 0
                                   : match.type == MatchType::OneVsOne || match.type == MatchType::TestDrive ? 1
                                                                                                             : 5;
        EXPECT_EQ(match.racers.size(), racers) << nameOf(match.type);
    }
    XGameConfigs::Match timed;
    // The limits run from the third place to the first, and a limit itself still counts: 40
    // seconds is first, 55 misses 50 but keeps 60 and is third, 61 is nothing.
    timed.timeStar = {60, 50, 40};
    for (auto [time, place] : {std::pair(39.0f, 1), {40.0f, 1}, {55.0f, 3}, {61.0f, 0}})
        EXPECT_EQ(XGlobal::getTimeTrailPlace(timed, time), place);
    // Without limits even a time of one second earns no place.
    timed.timeStar.clear();
    EXPECT_EQ(XGlobal::getTimeTrailPlace(timed, 1), 0);
}

TEST(Career, TheNextRaceIsProposedOnceItIsOpen) {
    CareerRace race;
    auto& chapters = XGameConfigs::instance->matchLevels;
    chapters[0].matches.at(1).unlockStarNum = 1;
    const int last = static_cast<int>(chapters[0].matches.size()) - 1;
    // A race is named by the chapter's digit and then its index, so index 1 of chapter 0 is "01".
    const std::string lastRace = "0" + std::to_string(last);
    struct Case {
        std::string played;
        bool finished, bought;
        int stars;
        std::string next;
    };
    // Race 1 needs one star here. Finishing race 0 with that star moves on; not finishing it, or
    // having no star, stays. A bought chapter needs no stars, and after the last race even 99
    // stars lead nowhere.
    for (const Case& c : {Case{"00", true, false, 1, "01"}, Case{"00", false, false, 1, "00"}, Case{"00", true, false, 0, "00"},
                          Case{"00", true, true, 0, "01"}, Case{lastRace, true, false, 99, lastRace}}) {
        const int sub = std::atoi(c.played.c_str() + 1);
        LocalDB::updateAutoNextLevel(0, sub, c.finished);
        LocalDB::totalStar = c.stars;
        int chapter = 0;
        std::string match = c.played;
        // The chapter and the match are changed in place, so match holds the proposal afterwards.
        UISelectLevel::autoCheckNextLevel(chapter, match, c.bought);
        EXPECT_EQ(match, c.next) << c.played << ' ' << c.stars;
        // A proposal is made once: the mark set above must be gone after the check.
        EXPECT_FALSE(LocalDB::canAutoNextLevel(0, sub));
    }
}

TEST(Grid, FittedPartsAreDrawnWithTheBody) {
    CareerRace race;
    race.load();
    std::vector<const XCarController*> cars{&race.player()};
    for (const XCarController* car : race.scene().aiCtrlList) cars.push_back(car);
    for (const XCarController* car : cars) {
        const auto stock = Resources::load<Mesh>("Cars/" + car->trans->name + "/race/body");
        // An assertion that ends the test, since the lines below dereference both.
        ASSERT_TRUE(stock && car->bodyRenderer);
        // More indices than the stock body, yet the same number of materials: the fitted parts are
        // merged into the body's mesh and use its materials. Only spoilers may keep a renderer of
        // their own.
        EXPECT_GT(car->bodyRenderer->mesh->data.indices.size(), stock->data.indices.size());
        EXPECT_EQ(car->bodyRenderer->materialCount(), stock->partCount());
        for (const MeshRenderer* part : car->trans->child("CarBody/Mod")->getAllInChildren<MeshRenderer>(false))
            EXPECT_TRUE(part->object()->get<XSpoiler>()) << part->object()->name << " is drawn by itself";
    }
}
