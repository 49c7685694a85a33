/*
 * Starts races, drives the player's car through them and tells or photographs what comes of it.
 * race and ghost start one and wait until it is there; the words after them find the car through
 * RaceScene::instance. The driving is left to helpers from the testkit, which are asked for one
 * frame at a time or, in pupil, for the whole way. Pictures takes the optional words at the end of
 * a step, so the required ones must be read before it is made.
 */
#include <cstdio>
#include <iostream>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/graphics/Graphics.h"
#include "playscript/Words.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/EventRace.h"
#include "testkit/Garage.h"
#include "testkit/Pupil.h"
#include "testkit/WallRider.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

namespace {

// "[SECONDS PREFIX]" of a step: a picture every so many seconds.
class Pictures {
public:
    // Fields are initialised in the order of their declaration, so SECONDS is read before PREFIX
    // only as long as each stands before prefix below.
    explicit Pictures(Step& step) : game(step.game), each(step.numberOr(0)), prefix(step.textOr("")) {}
    // Due times are multiples of each, so they do not drift: with 0.5 they are 0, 0.5, 1.0 and so
    // on. A call takes one picture at most, and without SECONDS each is 0 and none is taken.
    void at(float time) {
        if (each > 0 && time >= each * static_cast<float>(taken))
            game.screenshot(prefix + std::to_string(100 + taken++) + ".png");
    }

private:
    GameRun& game;
    float each;
    std::string prefix;
    // Serves both for the next due time and for the file's number, which starts at 100 so that
    // names sort.
    int taken = 0;
};

// A track that was fetched is checked beside the game, which takes real time.
void awaitRace(Step& step) {
    // The same two conditions by which main knows that the player is in a race, so a following
    // word that needs one can start at once.
    Step::must(step.game.await([] { return RaceScene::player() && XCarCamera::instance; }, 0.02f, 3000), "the race did not come");
}

void race(Step& step) {
    startNextRace(step.game);
    // Checked before the wait, so that a car without a model fails at once with its reason and not
    // later as a race that did not come.
    Step::must(!XGameConfigs::carAt(LocalDB::curCarIdx)->lowpoly.empty(), "its car is still to be fetched");
    awaitRace(step);
}

void ghost(Step& step) {
    const std::string run = step.textOr("");
    // Checked first, since keepRun() below is to have a run to keep.
    Step::must(run != "last" || !PlayerRecord::Instance->playerRecordData.empty(), "no run was driven yet against a 'ghost'");
    startEventRace(run == "last" ? keepRun() : run);
    awaitRace(step);
}

void drive(Step& step) {
    const float limit = step.number();
    Pictures pictures(step);
    // The seed is drawn from rng, so the driving depends on the state rng has by now; strike takes
    // a fixed 1.
    Beginner hands(step.game, static_cast<unsigned>(rng::range(0, 1 << 30)));
    // The limit is game time in steps of 0.02 s: 20 means about 1000 frames, fewer if the race is
    // over before.
    for (float time = 0; time < limit && !GameUI::levelComplete; time += 0.02f) {
        hands.frame();
        pictures.at(time);
    }
    hands.letGo();
    const XCarController& car = *RaceScene::instance->playerCarEngine;
    std::cout << nameOf(XGlobal::curCfgMatch->type) << " place " << car.rankIdx << " time " << car.totalRunTime << " crashes "
              << hands.drove.crashes << " takedowns " << hands.drove.knockDowns << " wrong ways " << hands.drove.wrongWays
              << " at barriers " << hands.drove.touching << " s, top " << hands.drove.topSpeed << " km/h, strength "
              << XGlobal::curCarPerformance << " of " << XGlobal::curMatchNeedPerformance << " against "
              << nameOf(XGlobal::curMatchAiType) << ";";
    // In the order of rankedCars, each with the length of its totalLapDetectList.
    for (const XCarController* other : RaceScene::instance->rankedCars)
        std::cout << " " << (other == &car ? "me" : other->carName) << ":" << other->totalLapDetectList.size();
    std::cout << std::endl;
}

void pupil(Step& step) {
    const float limit = step.number();
    Pictures pictures(step);
    float time = 0;
    Pupil learner(step.game);
    // pupil has no loop of its own, so the pictures hang on the learner's look, and each call
    // counts as 0.24 s. With a picture each second the first call takes one, and then the fifth,
    // at 1.2. The callback refers to time and pictures, which are declared before the learner and
    // so outlive it.
    learner.look = [&] { pictures.at(time += 0.24f); };
    for (auto lesson : learner.drive(limit)) std::cout << nameOf(lesson) << " ";
    std::cout << std::endl;
}

void from(Step& step) {
    // Braces evaluate from left to right, which keeps X, Y and Z in the order of the script.
    const Vec3 place{step.number(), step.number(), step.number()};
    const SceneObject* car = RaceScene::instance->playerCarEngine->trans;
    // The place is given in the car's own frame and turned into the world's, so the same numbers
    // show the same side wherever the car stands.
    Camera::main()->object()->setPosition(car->toWorld(place));
    Camera::main()->object()->lookAt(car->position() + kUp * 0.6f);
    Step::must(step.game.screenshot(step.text()));
}

// Tells where a barrier stops the car.
void scrape(Step& step) {
    GameRun& game = step.game;
    const Key side = step.member<Key>();
    const float seconds = step.number();
    const SceneObject& car = *RaceScene::instance->playerCarEngine->trans;
    const XRoadSystem& road = *XRoadSystem::instance;
    WallRider rider(game, side);
    for (float time = 0; time < seconds && !GameUI::levelComplete; time += 0.02f) {
        // Each call drives one frame; zero means that there is nothing to tell.
        const float lost = rider.frame();
        if (lost == 0) continue;
        const Vec3 at = car.position();
        const int node = road.GetNearestPathNode(at, 50);
        // The distance goes to a point on the path, looked up by the next node's index, and not to
        // the nearest node, whose distance along the road would count as well.
        std::printf("%.1f s: lost %.0f km/h at %.1f %.1f %.1f, node %d, %.1f m from the middle\n", static_cast<double>(time),
                    static_cast<double>(lost), static_cast<double>(at.x), static_cast<double>(at.y), static_cast<double>(at.z),
                    node, static_cast<double>(glm::distance(at, road.GetNearestPointOnPath(road.GetNextIndex(node), at))));
    }
}

// Drives until the car is fast enough to wreck something, puts an oncoming lorry, a slow one or a rival in its way, and takes a
// picture of every tenth of a second.
void strike(Step& step) {
    GameRun& game = step.game;
    const std::string what = step.text();
    const int count = step.whole();
    const std::string prefix = step.text();
    XCarController& player = *RaceScene::instance->playerCarEngine;
    Beginner hands(game, 1);
    for (float time = 0; player.currentSpeedKPH < 190; time += hands.step) {
        // Gives up after 60 s of game time, for instance when the car is stuck and never gets to
        // 190 km/h.
        Step::must(time < 60);
        hands.frame();
    }
    hands.letGo();
    // Two flags for three cases: 'lorry' sets both, 'slow' only the first, 'rival' neither.
    const bool lorry = what != "rival", oncoming = what == "lorry";
    const Vec3 ahead = player.rigid->velocity(), way = maths::normalized(ahead);
    XAICar* other = nullptr;
    // Takes the first car of the right sort, but one whose name starts with "Lorry" replaces it,
    // so the last of these wins. The player's own car is left out.
    for (XAICar* car : XAICar::all)
        if (car->obstacleAI == lorry && car->carEngine != &player && (!other || car->object()->name.starts_with("Lorry")))
            other = car;
    Step::must(other);
    if (lorry) other->actived = true, other->clockwise = RaceScene::instance->roadSystem->antiClockwise != oncoming;
    // The gap suits the speeds: 30 to one that comes towards the player, 15 to a slow lorry, 9 to
    // a rival, which is nearly as fast.
    other->trans->setPosition(player.trans->position() + way * (oncoming ? 30.0f : lorry ? 15.0f : 9.0f) + kUp * 0.1f);
    other->trans->setForward(oncoming ? -way : way);
    // At 190 km/h a slow lorry gets 76 and a rival 152, both in the player's direction, so he
    // catches up with them. The oncoming one has a fixed speed against him.
    other->rigid->setVelocity(oncoming ? -way * 15.0f : ahead * (lorry ? 0.4f : 0.8f));
    for (int i = 0; i < count; ++i) {
        game.run(0.1f);
        game.screenshot(prefix + std::to_string(100 + i) + ".png");
    }
}

} // namespace

// 'pupil' has no Needs and so starts at once, wherever the player is; the words that use the
// player's car directly wait for a race.
Words raceWords() {
    return {
        {"race", "", "the next one of the career", race, Needs::Garage},
        {"ghost", "[NAME]", "against a recorded run; 'last' is the player's own; against the computer without a name", ghost,
         Needs::Garage},
        {"drive", "LIMIT [SECONDS PREFIX]", "a beginner's hands, to the end of the race", drive, Needs::Race},
        {"pupil", "LIMIT [SECONDS PREFIX]", "does what the first race's lessons ask for", pupil},
        {"from", "X Y Z FILE", "a picture of the player's car, from that place in its own frame", from, Needs::Race},
        {"scrape", "KEY SECONDS", "steers into the barrier all along and tells where the car lost much speed at once", scrape,
         Needs::Race},
        {"strike", "lorry|slow|rival COUNT PREFIX", "at full speed; so many pictures, each a tenth of a second later", strike,
         Needs::Race},
    };
}
