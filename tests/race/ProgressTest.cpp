// The order of the cars, the player's way, and who is out.

#include <gtest/gtest.h>

#include "CareerRace.h"
#include "core/AudioPlayer.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Transform.h"

using MatchType = CareerRace::MatchType;

namespace {

// Cars on the grid, sorted by hand.
struct Order : CareerRace {
    // Grid order as it was at load. sortCar reorders scene().rankedCars, while this copy stays
    // put, so a car's index here is its name in the tests.
    std::vector<XCarController*> cars;
    // Loads without starting. The same target node and empty node lists leave no difference in
    // progress, so a test decides the order by what it sets itself.
    Order() {
        load();
        cars = scene().rankedCars;
        for (XCarController* car : cars) {
            car->curTargetIdx = 20;
            car->curLapDetectList.clear();
            car->totalLapDetectList.clear();
        }
    }
    // Writes, place by place, the grid index of the car that stands there: "10..." means that car
    // 1 leads car 0. The ranking is sorted in place, so each call begins with the order that the
    // last one left.
    std::string sorted() {
        scene().sortCar();
        std::string places;
        for (XCarController* car : scene().rankedCars)
            places += std::to_string(std::find(cars.begin(), cars.end(), car) - cars.begin());
        return places;
    }
    // Node 20 is the target given to each car in the constructor, so the offset along x is the
    // whole distance to it.
    void stand(int car, float metresToTarget) {
        const auto at = scene().roadSystem->nodePosition(20);
        cars[static_cast<std::size_t>(car)]->trans->setPosition(at + Vec3(metresToTarget, 0, 0));
    }
};

} // namespace

TEST(Progress, MoreLapsThenMoreNodesThenTheNearerCarLeads) {
    Order order;
    for (int i = 0; i < 6; ++i) order.stand(i, 50);
    EXPECT_EQ(order.sorted(), "012345"); // equal: nobody moves
    order.stand(4, 49.9f);
    order.stand(5, 49.99f);              // whole squared metres count: 2499 here, 2490 for the other
    EXPECT_EQ(order.sorted(), "452301"); // who is passed changes places with who passes
    order.cars[3]->curTargetIdx = 21;
    // The number of nodes passed counts before the distance: car 2 with two leads car 3 with one,
    // although car 3 has the later target and both stand 50 m from node 20. Cars 4 and 5 have none
    // and follow.
    order.cars[3]->totalLapDetectList = {20};
    order.cars[2]->totalLapDetectList = {19, 20};
    EXPECT_EQ(order.sorted(), "234501");
    order.scene().matchTotalLap = 2;
    order.cars[0]->curLap = 2; // finished
    // A lap outweighs nodes: cars 0 and 1 have empty lists and still come before car 2 with its
    // two.
    order.cars[1]->curLap = 1;
    EXPECT_EQ(order.sorted(), "012345");
    order.cars[1]->curLap = 7; // drives on behind the finish
    EXPECT_EQ(order.sorted(), "012345");
    // An eliminated car no longer gains places: its one lap would otherwise put it before cars 2,
    // 3 and 5, which have none.
    order.cars[4]->eliminated = true;
    order.cars[4]->curLap = 1;
    EXPECT_EQ(order.sorted(), "012345");
}

TEST(Progress, OfThoseWhoCameInTogetherTheShorterTimeIsFirst) {
    Order order;
    auto arrive = [&](std::size_t car, float time) {
        order.cars[car]->curLap = order.scene().matchTotalLap;
        order.cars[car]->totalRunTime = time;
    };
    // The times lie only 0.04 s apart, so a comparison in whole seconds would see 68 twice and
    // leave car 0 in front.
    arrive(0, 68.92f);
    arrive(1, 68.88f);
    EXPECT_EQ(order.sorted().substr(0, 2), "10");
    // Gives 69.96, 69.94, 69.92 and 69.90 s to cars 2 to 5, so they have to come out in reverse
    // behind 1 and 0.
    for (std::size_t car : {2, 3, 4, 5}) arrive(car, 70 - 0.02f * static_cast<float>(car)); // the last ones, too
    EXPECT_EQ(order.sorted(), "105432");
}

// Who crosses the line first has won, even when the last ranking saw it otherwise.
TEST(Progress, ThePlaceIsThatAtTheLine) {
    CareerRace race;
    race.start();
    race.game.run(5);
    XCarController& player = race.player();
    // 200 nodes for each rival push the player down to sixth place in the next ranking.
    for (XCarController* rival : race.scene().getAICarControl()) rival->totalLapDetectList.assign(200, 0);
    race.game.run(0.1f);
    EXPECT_EQ(player.rankIdx, 6);
    player.curLap = race.match.lap - 1;
    // Completes the last lap by hand. No frame runs before the checks, so this call itself has to
    // end the race and correct the place from 6 to 1.
    player.updateLap(1, true);
    EXPECT_TRUE(GameUI::levelComplete);
    EXPECT_EQ(player.rankIdx, 1);
}

TEST(Progress, WhoIsFurtherRoundTheTrackIsAhead) {
    CareerRace race;
    race.start();
    race.game.run(1.2f);
    const XRoadSystem& road = *race.scene().roadSystem;
    // Metres along the spline, measured from the position alone and thus independent of the node
    // lists that the ranking counts.
    auto metres = [&](const XCarController* car) {
        return road.getPassedTimeOnSpline(car->trans->position(), 5) * road.splineLength;
    };
    for (int step = 0; step < 1500; ++step) {
        race.game.frame();
        const auto& cars = race.scene().rankedCars;
        // Compares neighbours in the ranking, with 8 m to spare: with the car behind at 108 m, the
        // one ranked before it may be at 101 m, but not at 99 m.
        for (std::size_t i = 1; i < cars.size(); ++i) {
            if (cars[i - 1]->flashing || cars[i]->flashing) continue;    // put back onto the road, some metres from where it was
            ASSERT_GT(metres(cars[i - 1]), metres(cars[i]) - 8) << step; // they overtake between two looks
        }
    }
}

TEST(Progress, TheCarNamedAheadIsTheNextOne) {
    CareerRace race;
    race.start();
    const std::vector<XCarController*> rivals = race.scene().getAICarControl();
    for (XCarController* rival : rivals) rival->playerName = "Rival at " + std::to_string(rival->rankIdx);
    // The ranking looks at the length of the list, so zeros will do as nodes.
    auto leadBy = [](XCarController& car, std::size_t nodes) { car.totalLapDetectList.assign(nodes, 0); };
    leadBy(*rivals[0], 600);
    leadBy(*rivals[1], 400);
    // With 600, 400 and 200 nodes the player is third. The tag must name rivals[1], who is next,
    // and not the leader.
    leadBy(race.player(), 200); // already while no place is announced yet
    const SceneObject& tag = *GameUI::instance->frontCarTip->object();
    int shown = 0;
    for (int frame = 0; frame < 350; ++frame) {
        race.game.frame();
        if (!tag.isActive()) continue;
        ++shown;
        ASSERT_EQ(tag.get<Text>("Name")->text, rivals[1]->playerName) << frame;
    }
    // Frames without the tag are skipped above, so a tag that never appeared would pass unnoticed
    // without this count.
    EXPECT_GT(shown, 50);
    rivals[0]->playerName = race.player().playerName; // has no tag
    // 800 nodes take rivals[1] past rivals[0], who is now the next one ahead with his 600 and
    // bears the player's name.
    leadBy(*rivals[1], 800);
    race.game.run(0.1f);
    EXPECT_FALSE(tag.isActive()) << tag.get<Text>("Name")->text;
}

TEST(Progress, WrongWayWarnsAndPutsTheCarBack) {
    CareerRace race(MatchType::TimeTrail);
    race.match.obstacleAiCars.clear();
    // Set before the start, as the computer would steer out of the wrong way at once; the end of
    // this test relies on that.
    LocalDB::controlMode = LocalDB::ControlMode::Touch;
    race.start();
    race.game.run(2);
    XCarController& player = race.player();
    RaceScene& scene = race.scene();
    EXPECT_FALSE(scene.reverseDir);
    const std::size_t passed = player.totalLapDetectList.size();
    EXPECT_GT(passed, 0u);
    player.trans->setEuler({0, player.trans->euler().y + 180, 0});
    auto warned = [] { return AudioPlayer::Instance()->isSoundPlaying(std::string("sfx_countdown_warning_loop")); };
    EXPECT_FALSE(warned());
    race.game.run(0.26f);
    EXPECT_TRUE(scene.reverseDir);
    EXPECT_TRUE(warned());
    race.game.run(2.4f);
    EXPECT_TRUE(scene.reverseDir);
    EXPECT_LT(player.totalLapDetectList.size(), passed); // driven back past them
    // By now 3.26 s have gone by since the turn: the warning was there after 0.26 s and still
    // after 2.66 s, and the car is put back in between that and now.
    race.game.run(0.6f);
    EXPECT_FALSE(scene.reverseDir);
    EXPECT_FALSE(warned());
    EXPECT_LT(maths::angle(player.trans->forward(), scene.roadSystem->GetPathNodeDirection(player.curTargetIdx)), 45);

    player.trans->setEuler({0, player.trans->euler().y + 180, 0});
    race.game.run(0.26f);
    EXPECT_TRUE(scene.reverseDir);
    LocalDB::controlMode = LocalDB::ControlMode::AutoDrive; // turns round by itself
    // Hands the changed mode to the running race. The flag is gone 0.36 s after the turn, long
    // before the car would be put back.
    GameUI::instance->updateCarCtrl();
    race.game.run(0.1f);
    EXPECT_FALSE(scene.reverseDir);
}

TEST(Progress, TheLastCarIsOutUntilOneIsLeft) {
    CareerRace race(MatchType::Elimination);
    // Two rivals and the player make three cars, so two eliminations leave one.
    race.match.racers.resize(2);
    race.start();
    race.game.run(3);
    RaceScene& scene = race.scene();
    EXPECT_EQ(scene.matchTotalLap, 888);
    XCarController* last = scene.rankedCars.back();
    scene.eliminateCar();
    EXPECT_TRUE(last->eliminated);
    EXPECT_EQ(scene.getRacerCount(), 2);
    scene.eliminateCar();
    scene.eliminateCar(); // nobody left to take
    EXPECT_EQ(scene.eliminatedCars.size(), 2u);
    race.game.run(0.6f);
    EXPECT_TRUE(GameUI::levelComplete);
    EXPECT_EQ(scene.getRacerCount(), 1);
}

TEST(Progress, NoSlowMotionBehindTheResults) {
    CareerRace race;
    race.start();
    race.game.run(3);
    race.player().SetState(XCarController::CarState::PlayerCrash);
    race.game.run(0.2f);
    GameUI::instance->gameOver(); // thrown over the line, or out while the car lies there
    // Looks at each frame, since a slow motion begun by the crash could also set in after the
    // results are up.
    for (int frame = 0; frame < 200; ++frame) {
        race.game.frame();
        ASSERT_EQ(Clock::scale(), 1) << frame;
    }
    EXPECT_GT(race.player().currentSpeedKPH, 50);
}

TEST(Progress, DistanceToTheCarAhead) {
    Order order;
    RaceScene& scene = order.scene();
    XCarController &player = *order.cars[0], &front = *order.cars[1];
    // Set by hand, because no ranking runs here that would choose the car ahead.
    scene.frontCar = &front;
    XRoadSystem& road = *scene.roadSystem;
    // Puts the car on the last node of its list, so that lap, nodes and position agree.
    auto place = [&](XCarController& car, int lap, std::vector<int> nodes) {
        car.curLap = lap;
        car.curLapDetectList = nodes;
        car.trans->setPosition(road.nodePosition(nodes.back()));
    };
    const int count = static_cast<int>(road.pathNodes.size());
    place(player, 0, {10});
    place(front, 0, {14});
    EXPECT_NEAR(scene.calcFrontCarDis(), glm::distance(road.nodePosition(10), road.nodePosition(14)), 0.1f);
    place(front, 0, {10 + count / 2}); // too far round for the straight line
    EXPECT_NEAR(scene.calcFrontCarDis(), road.splineLength / 2, 60);
    place(front, 1, {14}); // near, but a lap ahead
    // One whole round plus the four nodes from 10 to 14, at about 20 m each, which makes the 80.
    EXPECT_NEAR(scene.calcFrontCarDis(), road.splineLength + 80, 5);
    // The player is about to finish the lap that the other has just begun.
    std::vector<int> most(static_cast<std::size_t>(count - 5));
    for (int i = 0; i < count - 5; ++i) most[static_cast<std::size_t>(i)] = i;
    // The list ends at node count - 6. From there it is 6 nodes to the line and 2 beyond it, hence
    // 8 * 20 m, although the laps differ by one.
    place(player, 0, most);
    place(front, 1, {2});
    EXPECT_NEAR(scene.calcFrontCarDis(), 8 * 20, 15);
}

TEST(Progress, SlowDevicesLoseBlurAndQuality) {
    for (float rate : {24.0f, 26.0f})
        inNewProcess([rate] {
            CareerRace race(MatchType::TimeTrail);
            race.start();
            LocalDB::updateBlurState(true);
            LocalDB::updateHighQuality(true);
            race.scene().autoCheckGameQuality(5);
            // The frame length is handed in, so the speed of the testing machine does not matter.
            // Six seconds carry the check past the 5 it was given.
            for (float time = 0; time < 6; time += 1 / rate) race.game.frame(1 / rate);
            EXPECT_EQ(LocalDB::blurState, rate > 25);
            EXPECT_EQ(LocalDB::isHighQuality(), rate > 25);
            EXPECT_EQ(race.game.isShown("GameUI/SystemTip/Normal"), rate < 25) << "what is taken back is said";
        });
}
// The player's own car of that model wears none: that is not the rivals' business.
TEST(Rivals, WearDecalsOfTheirOwn) {
    CareerRace race;
    race.load();
    // Counts materials, not cars: a rival with two such materials adds two.
    int dressed = 0;
    for (XCarController* rival : race.scene().getAICarControl())
        for (int i = 0; i < rival->bodyRenderer->materialCount(); ++i)
            dressed += rival->bodyRenderer->sharedMaterial(i)->getFloat("_kaiguan") > 0;
    EXPECT_GE(dressed, 2);
}
