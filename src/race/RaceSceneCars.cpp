// The cars of a race: placed on the grid, dressed and tuned against the player's car.

#include <algorithm>
#include <cmath>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/config/XGamePrefabs.h"
#include "core/helpers/LogUtil.h"
#include "engine/Log.h"
#include "online/ParsePlayer.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"
#include "vehicle/parts/XSpoiler.h"

using Part = LocalDB::UpStateCar;
using Strength = XGlobal::AiType;

// Makes the cars of a race and fits them out: the player's, the rivals', the traffic and those
// that appear only in films. A model is cloned, here a little above its starting point, then given
// parts and paint, and then its fitted parts are joined into the body's mesh. Racers are tuned
// last, by AssignCarArguments, which reads isAI and compares with the player's car, so isAI has to
// be set before the call. The lists of rivals, their drivers and their data grow together, and one
// index serves all three. Traffic is neither dressed nor tuned here.
XCarController* RaceScene::placeCar(const std::string& model, SceneObject* point, float yaw) {
    SceneObject* original = model.empty() ? nullptr : Resources::loadTemplate(model);
    SceneObject* car = original ? clone(original, point->position() + kUp * 0.35f, maths::euler(0, yaw, 0)) : nullptr;
    return car ? car->get<XCarController>() : nullptr;
}

static XCarController* makeModel(const XGameConfigs::Car* car) { // null when the device lacks it
    SceneObject* model = car ? clone(Resources::loadTemplate(car->lowpoly)) : nullptr;
    return model ? model->get<XCarController>() : nullptr;
}

// The fitted parts become one mesh with the body: a car is drawn in four pieces, not in twenty. Only what moves stays apart.
static void joinBody(const XCarController& car) {
    MeshRenderer* body = car.bodyRenderer;
    const SceneObject* parts = car.trans->child("CarBody/Mod");
    if (!body || !body->mesh || !parts) return;
    // Brings a part's vertices from its own space through the world into that of the body, where
    // the joined mesh is drawn.
    const Mat4 toBody = glm::inverse(body->object()->worldMatrix());
    // Built aside: the body's mesh and the parts are touched only once the result is known to fit,
    // so giving up below leaves the car as it was.
    const auto joined = Mesh::create(body->mesh->data);
    std::vector<MeshRenderer*> taken;
    for (MeshRenderer* part : parts->getAllInChildren<MeshRenderer>(false)) {
        // The spoiler keeps its own renderer because it moves. Parts that are switched off must
        // not show up in the joined mesh.
        if (!part->isEnabled() || !part->mesh || part->object()->get<XSpoiler>()) continue;
        joined->data.append(part->mesh->data, toBody * part->object()->worldMatrix());
        taken.push_back(part);
    }
    joined->data.mergeParts();
    if (joined->partCount() != body->mesh->partCount()) return; // the materials would not fit
    joined->changed();
    body->mesh = joined;
    // Only the renderers go, the objects stay. After this no part can be painted or swapped by its
    // own renderer, so joining comes after paint and decal.
    for (MeshRenderer* part : taken) destroyNow(part);
}

// Apart from the other parts: flames are no part of the body's mesh.
static void fitNitroFx(const XCarController& car, int key) {
    if (car.curExhaust) XGlobal::setCarMod(Part::NitroFx, key, car.trans, false, "");
}

// --- the player

// As the player knows his car; the first race lends it parts that he can still win.
void RaceScene::dressAsPlayer(XCarController& engine, const XGameConfigs::Car& car) {
    auto fitted = [&](Part part) { return LocalDB::getCarCurState(car.name, part); };
    // In the guided first race, tail, hood, bumpers and skirts are fixed, while wheels, exhaust,
    // decal, licence plate and paint remain the player's own.
    if (LocalDB::hasInnerGameForceGuide)
        initCarMod(fitted(Part::WHEEL), 2, 2, 1, 2, fitted(Part::Exhaust), 3, fitted(Part::Decal), fitted(Part::License), "",
                   &engine, car.name);
    else
        initCarMod(fitted(Part::WHEEL), fitted(Part::TAIL), fitted(Part::Hood), fitted(Part::BumpersF), fitted(Part::BumpersR),
                   fitted(Part::Exhaust), fitted(Part::SideSkirts), fitted(Part::Decal), fitted(Part::License), "", &engine,
                   car.name);
    XGlobal::setCarMod(Part::COLOR, fitted(Part::COLOR), engine.trans, false, car.name);
    joinBody(engine);
    // Read from the current car's data and not from the parameter, so car has to be the player's
    // current car, as it is for both callers.
    fitNitroFx(engine, XUser::instance->GetCarData(LocalDB::curCarIdx).carNitroFx);
}

// --- the opponent of an event

// As his record knows the car; he may drive another model of it where this game lacks one.
void RaceScene::dressAsOpponent(XCarController& engine, const std::string& car) {
    // Needs XGlobal::opponentPlayer; both callers test it first.
    const ZubEventTable& run = XGlobal::opponentPlayer->event();
    initCarMod(run.wheelIdx, run.tailIdx, run.hoodIdx, run.bumpersFIdx, run.bumpersRIdx, run.exhaustIdx, run.sideSkirtsIdx,
               run.decalIdx, run.licenseIdx, "", &engine, car);
    XGlobal::setCarMod(Part::COLOR, run.colorIdx, engine.trans, false, car);
    XGlobal::setCarMod(Part::Decal, run.decalIdx, engine.trans, false,
                       car); // new paint asks whether the player's own car wears one
    joinBody(engine);
    fitNitroFx(engine, run.nitroFxIdx);
}

XCarController* RaceScene::makeOpponentCar() {
    if (!XGlobal::opponentPlayer) return nullptr;
    const ZubEventTable& run = XGlobal::opponentPlayer->event();
    // The record may lack carName, in which case realCarName decides. A negative index becomes car
    // 0.
    const int wanted = XGlobal::getCarIdxByName(run.carName.empty() ? run.realCarName : run.carName, 0);
    const XGameConfigs::Car* car = XGameConfigs::carAt(std::max(wanted, 0));
    // An empty model name means that the car is not on the device. The similar car may be missing
    // as well; makeModel then returns null and nothing is dressed.
    if (car && car->lowpoly.empty()) car = XGameConfigs::carAt(XGlobal::GetDownloadedSimilarCar(car->name));
    XCarController* engine = makeModel(car);
    if (engine) dressAsOpponent(*engine, car->name);
    return engine;
}

// --- the player on the grid

// The road ahead at 180 km/h: two seconds of it. Cities whose colours hold the night have light enough.
static void addHeadlights(const XCarController& car) {
    // Nothing is added without an environment, or where the green part of its daylight is above
    // 0.8.
    if (const Environment* around = Environment::current(); !around || around->daylight.g > 0.8f) return;
    SceneObject* lamps = SceneObject::create("Headlights", car.trans);
    lamps->setLocalPosition({0, 0.9f, 1.6f});
    auto* beam = lamps->add<Light>();
    beam->kind = Light::Kind::Beam;
    beam->color = Color(1, 0.95f, 0.84f, 1);
    beam->intensity = 1.5f;
    // 180 km/h are 50 m/s, so two seconds cover 100 m, and the beam reaches a little further.
    beam->range = 110;
}

void RaceScene::generatePlayerCar() {
    const XGameConfigs::Match* match = XGlobal::curCfgMatch;
    const XGameConfigs::Car* car = XGameConfigs::carAt(LocalDB::curCarIdx);
    // A negative start index wraps to a huge number and is caught by the range check below.
    const std::size_t at = match ? static_cast<std::size_t>(match->playerStartIdx) : 0;
    // Tested apart from the rest so that the message can name the track and the road. Without a
    // place, a car and a model for the player the start cannot go on, so all these cases throw.
    if (match && !roadSystem)
        throw std::runtime_error("the track '" + match->scene + "' has no road '" + match->roadNameSuffix + "'");
    if (!car || !roadSystem || at >= roadSystem->startingPoints.size() || !XUser::instance)
        throw std::runtime_error("the race has no place or no car for the player");
    SceneObject* point = roadSystem->startingPoints[at];
    // The heading comes from the road, not from the way the starting point itself is turned.
    const float yaw = roadSystem->yawAt(point->position());
    XCarController* engine = placeCar(car->lowpoly, point, yaw);
    LogUtil::LogStep("RaceScene generatePlayerCar " + std::to_string(LocalDB::curCarIdx) + " " + car->name + " " + car->lowpoly);
    if (!engine) throw std::runtime_error("the car '" + car->name + "' has no model");
    playerCarEngine = engine;
    using Range = XGameConfigs::CarRange;
    engine->autoDriveSteerBrakeSpeedRatio = car->carRangeId == Range::S   ? 0.6f
                                            : car->carRangeId == Range::A ? 0.65f
                                            : car->carRangeId == Range::B ? 0.7f
                                            : car->carRangeId == Range::C ? 0.75f
                                                                          : 0.8f;
    // Set in all races, not just events: placeStartCams moves the start flights by it.
    eventMyselfPos = point->position();
    eventMyselfAngle = {0, yaw, 0};

    dressAsPlayer(*engine, *car);
    if (!cubemaps.empty()) engine->mirrored = Resources::load<Texture>(cubemaps[0]);

    engine->setEnabled(true);
    engine->nightLightOn = isNight;
    if (isNight) addHeadlights(*engine);
    // The player's model can carry a computer driver, which must not steer against him.
    if (auto* computer = engine->trans->get<XAICar>()) computer->setEnabled(false);
    playerCar = engine->trans->add<XPlayerCar>();
    // Must come before AssignCarArguments, which would otherwise hold the player's car down to
    // limits taken from itself.
    engine->isAI = false;
    AssignCarArguments(engine, XUser::instance->GetCarData(LocalDB::curCarIdx));
}

// --- computer racers

XCarController* RaceScene::addRacer(XGameConfigs::Racer& racer, SceneObject* point) {
    int index = XGlobal::getCarIdxByName(racer.carName, 0);
    // A car that is missing here is replaced by a similar one, and the new name is written back
    // into the racer, so that the data built from it below belong to the car that is really
    // driven.
    if (const XGameConfigs::Car* wanted = XGameConfigs::carAt(index); !wanted || wanted->lowpoly.empty()) {
        index = XGlobal::GetDownloadedSimilarCar(racer.carName);
        if (!XGameConfigs::carAt(index)) return nullptr;
        racer.carName = XGameConfigs::carAt(index)->name;
    }
    const float yaw = roadSystem->yawAt(point->position());
    XCarController* engine = placeCar(XGameConfigs::carAt(index)->lowpoly, point, yaw);
    auto* driver = engine ? engine->trans->get<XAICar>() : nullptr;
    // Leaves before any list has grown, so a racer without a car creates no gap between them.
    if (!driver) return nullptr; // no car of the catalogue is on the device
    eventOpponentAIPos = point->position();
    eventOpponentAIAngle = {0, yaw, 0};
    // Stored before the tuning, which reads this last entry. Its index equals the one the car gets
    // in aiCtrlList, and setAIType relies on that.
    aiCarDataList.emplace_back(racer);
    SetAIMod(static_cast<int>(aiCtrlList.size()), engine, index, racer.carColorIdx);
    engine->isAI = true;
    engine->nightLightOn = isNight;
    engine->setEnabled(true);
    engine->playerName = racer.name;
    driver->setEnabled(false);
    AssignCarArguments(engine, aiCarDataList.back());
    aiCtrlList.push_back(engine);
    aiCarList.push_back(driver);
    return engine;
}

// Starts from empty lists. An event with a verified recording gets no computer racer at all, since
// started brings in the recorded car instead.
void RaceScene::generateAICars() {
    aiCtrlList.clear();
    aiCarList.clear();
    aiCarDataList.clear();
    XGameConfigs::Match* match = XGlobal::curCfgMatch;
    std::vector<XGameConfigs::Racer*> racers;
    realEventPlayer = XGlobal::eventRacing && PlayerRecord::Instance && PlayerRecord::Instance->trackDataVerifyOk;
    if (realEventPlayer) return;
    if (XGlobal::eventRacing)
        racers = {XGlobal::eventType == XGlobal::EventType::Casino ? &XGlobal::dummyAICasinoRacer : &XGlobal::dummyAIRacer};
    else if (match)
        for (XGameConfigs::Racer& racer : match->racers) racers.push_back(&racer);

    std::vector<SceneObject*> free;
    // The player's place is left out, so no rival can be put on top of him.
    for (std::size_t i = 0; i < roadSystem->startingPoints.size(); ++i)
        if (!match || static_cast<int>(i) != match->playerStartIdx) free.push_back(roadSystem->startingPoints[i]);
    for (XGameConfigs::Racer* racer : racers) {
        // With more racers than places, the rest do not take part.
        if (free.empty()) {
            Log::error("AI数量多于开始点的个数");
            break;
        }
        const int count = static_cast<int>(free.size());
        // A single rival gets the last free place, several are spread at random. With places 0 to
        // 3 and the player on 0, three are free, and a lone rival takes index 2, which is place 3.
        const auto at = free.begin() + (racers.size() == 1 ? count - 1 : rng::range(0, count));
        SceneObject* point = *at;
        // The point is read before this, because erasing makes the iterator invalid.
        free.erase(at);
        addRacer(*racer, point);
    }
    if (XGlobal::eventRacing && !aiCtrlList.empty()) eventOpponentCarTrans = aiCtrlList.front()->trans;
}

// Makes a car that drives by itself and is tuned like a rival, but enters none of the lists, so it
// is not ranked. The caller gets the only pointer handed out here.
XCarController* RaceScene::generateTempAI(int carIdx) {
    XGameConfigs::Car* car = XGameConfigs::carAt(carIdx);
    XCarController* engine = makeModel(car);
    if (!engine) return nullptr;
    SetAIMod(99, engine, carIdx, XGlobal::getRandomColor());
    engine->nightLightOn = isNight;
    engine->isAI = true;
    engine->setEnabled(true);
    if (auto* driver = engine->trans->get<XAICar>()) driver->setEnabled(true);
    AssignCarArguments(engine, XUser::CarData(*car));
    return engine;
}

XCarController* RaceScene::makeFilmCar(int carIdx) {
    // Three cases by number: 0 and above is a car of the catalogue in random dress, kOpponent (-2)
    // the event's opponent, and other negative numbers such as -1 the player's own car.
    const XGameConfigs::Car* car = XGameConfigs::carAt(carIdx < 0 ? LocalDB::curCarIdx : carIdx);
    XCarController* engine = carIdx == kOpponent ? makeOpponentCar() : makeModel(car);
    if (!engine) return nullptr;
    if (carIdx >= 0)
        SetAIMod(99, engine, carIdx, XGlobal::getRandomColor());
    else if (carIdx != kOpponent)
        dressAsPlayer(*engine, *car);
    if (!cubemaps.empty()) engine->mirrored = Resources::load<Texture>(cubemaps[0]);
    engine->nightLightOn = true; // lamps look good in films
    engine->isAI = true;
    engine->setEnabled(true);
    SceneObject* model = engine->trans;
    if (auto* driver = model->get<XAICar>()) driver->setEnabled(false);
    // Kinematic and without colliders, the car is neither pushed by forces nor able to hit
    // anything, so the film alone moves it. It is not tuned either.
    if (auto* body = model->get<RigidBody>()) body->setKinematic(true);
    for (Collider* collider : model->getAllInChildren<Collider>()) collider->setEnabled(false);
    return engine;
}

// --- tuning

void RaceScene::AssignCarArguments(XCarController* car, const XUser::CarData& data) {
    const XUser::CarData& player = XUser::instance->GetCarData(LocalDB::curCarIdx);
    const bool normalRace = XGlobal::gameType == XGlobal::GameType::Normal;
    // These are references to the car's own fields: whatever the cases below assign takes effect
    // on the car at once.
    float &top = car->topSpeedKPH, &acceleration = car->maxAcceleration, &handling = car->maxSteerAngle;
    car->carName = data.carName;
    car->carRange = data.carRange;
    // Works from the acceleration as it stands at the call, so it must come after limit, or the
    // nitro would be based on the old figure.
    auto boost = [car](float first, float second) {
        car->nitro1Acceleration = first * car->maxAcceleration;
        car->nitro2Acceleration = second * car->maxAcceleration;
    };
    car->takeStats(data);
    // The player drives with his plain figures; what follows is for computer cars only.
    if (!car->isAI) return;

    // Acceleration and handling take the top speed's figure and so always end at their upper limits.
    const float playerTop = player.RealTopSpeed(), playerAcceleration = XCarController::kHundred / player.RealAcc();
    auto limit = [&](float accelerationShare, float handlingShare) {
        acceleration = maths::clamp(top, 0.0f, accelerationShare * playerAcceleration);
        handling = maths::clamp(top, 0.0f, handlingShare * player.RealHandle());
    };
    switch (XGlobal::curMatchAiType) {
    case Strength::Fool:
        top = normalRace ? maths::clamp(top, 0.0f, playerTop - 45)
                         : static_cast<float>(rng::range(maths::truncToInt(std::floor(std::max(top, 0.5f * playerTop))),
                                                         maths::truncToInt(std::floor(0.7f * playerTop))));
        limit(0.7f, 0.9f);
        boost(0.1f, 0.2f);
        break;
    case Strength::Normal:
        // Held just below the player, without speeding up slower cars. If his top speed is 203, 95
        // % of it is 192.85, and the limit is 192.
        top = maths::clamp(std::floor(top), 0.0f, std::floor(0.95f * playerTop));
        limit(1, 1);
        boost(0.5f, 0.3f);
        break;
    case Strength::Crazy:
        // The only strength that lifts a rival instead of capping it. Outside normal races its own
        // top speed no longer counts: against a player with 200 it gets between 260 and 290.
        top = normalRace ? top + 15 : rng::range(playerTop + 60, playerTop + 90);
        acceleration += normalRace ? 2 : 5;
        handling += normalRace ? 2 : 5;
        break;
    }
    // Comes after the switch to override any strength chosen there. If the player reaches 200, no
    // rival gets beyond 140. As limit changes the acceleration, boost is called again.
    if (normalRace && XGlobal::curlv == 0) { // nobody loses their first race by speed
        top = maths::clamp(top, 0.0f, playerTop - 60);
        limit(0.6f, 0.6f);
        boost(0.3f, 0.5f);
    }
}

void RaceScene::setAIType() {
    if (XGlobal::eventRacing || aiCarDataList.empty()) return;
    std::vector<PerformanceData> field;
    // The index is kept with the figure, because sorting loses the place in the list and the role
    // has to go to the right car.
    for (int i = 0; const XUser::CarData& data : aiCarDataList) field.push_back({i++, data.Performance()});
    // Strongest first; equal cars keep their order. Figures of 500, 700 and 600 give the cars 1,
    // 2, 0.
    std::ranges::stable_sort(field, [](const auto& x, const auto& y) { return PerformanceCompare::Compare(x, y) < 0; });
    static constexpr RacerRole kinds[] = {RacerRole::Advanced, RacerRole::Follower, RacerRole::Follower, RacerRole::Middle,
                                          RacerRole::Lowest};
    // Roles are dealt from the top, so a field of three has one Advanced and two Followers but no
    // Middle or Lowest. From the sixth racer on, none is assigned.
    for (std::size_t i = 0; i < field.size() && i < std::size(kinds); ++i)
        if (XCarController* racer = getAICarControl(field[i].carListIndex)) racer->setAIType(kinds[i]);
}

// --- parts

void RaceScene::SetAIMod(int, XCarController* xc, int realCarIdx, int colorSaveKey) {
    const std::string name = XGlobal::getCarNameByIdx(realCarIdx);
    // A known opponent is dressed from his record, and the colour passed in is ignored.
    if (XGlobal::eventRacing && XGlobal::opponentPlayer) return dressAsOpponent(*xc, name);
    int decal = -1;
    // Outside events all parts are drawn at random, from 0 to 8 each, and the drawn paint replaces
    // the caller's. An event without a record uses the caller's colour and fits no parts.
    if (!XGlobal::eventRacing) {
        int parts[10]; // paint first
        for (int& part : parts) part = rng::range(0, 9);
        colorSaveKey = parts[0];
        initCarMod(parts[1], parts[2], parts[3], parts[4], parts[5], parts[6], parts[7], parts[8], parts[9], "", xc, name);
        decal = parts[8];
    }
    XGlobal::setCarMod(Part::COLOR, colorSaveKey, xc->trans, false, name);
    // New paint takes over whether the player's own car of that name wears a decal; a rival shows its own.
    if (decal >= 0) XGlobal::setCarMod(Part::Decal, decal, xc->trans, false, name);
    // After paint and decal, since the separate renderers of the joined parts are gone from here
    // on.
    joinBody(*xc);
    fitNitroFx(*xc, 0);
}

void RaceScene::initCarMod(int wheelIdx, int tailIdx, int hood, int BumpersF, int BumpersR, int Exhaust, int SideSkirts,
                           int decal, int license, const std::string&, XCarController* car, const std::string& carName) {
    auto fit = [&](Part part, int key) { return XGlobal::setCarMod(part, key, car->trans, false, carName); };
    // Of the parts only the wheels are needed again, as the controller keeps a reference to each.
    // If none are fitted, it keeps the references it had.
    if (SceneObject* wheels = fit(Part::WHEEL, wheelIdx)) {
        auto take = [wheels](Ref<SceneObject>& wheel, const char* name, const char* olderName) {
            SceneObject* found = wheels->child(name);
            // Wheel sets come with two ways of naming: if there is no Wheel_BL, for example,
            // Wheel_Back_L is taken.
            wheel = found ? found : wheels->child(olderName);
        };
        take(car->wheelFL, "Wheel_FL", "Wheel_L");
        take(car->wheelFR, "Wheel_FR", "Wheel_R");
        take(car->wheelRL, "Wheel_BL", "Wheel_Back_L");
        take(car->wheelRR, "Wheel_BR", "Wheel_Back_R");
    }
    fit(Part::TAIL, tailIdx);
    fit(Part::Hood, hood);
    fit(Part::BumpersF, BumpersF);
    fit(Part::BumpersR, BumpersR);
    fit(Part::Exhaust, Exhaust);
    fit(Part::SideSkirts, SideSkirts);
    fit(Part::License, license);
    fit(Part::Decal, decal);
}

// --- traffic

void RaceScene::generateObstacleCars() {
    obstacleAiCars.clear();
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    const XGameConfigs::Match* match = XGlobal::curCfgMatch;
    // Traffic is optional: without a match, models or points the race simply runs without it.
    if (!match || !prefabs || prefabs->obstacleAiCar.empty() || !obstacleAiCarPoints) return;
    // A list of its own, so points can be struck off without touching the scene. No two cars share
    // a point.
    std::vector<SceneObject*> free = obstacleAiCarPoints->children();
    for (const XGameConfigs::ObstacleAiCarSet& set : match->obstacleAiCars) {
        if (free.empty()) break;
        // On the right of its way, as long as there is room.
        const bool withRace = set.clockwise != roadSystem->antiClockwise;
        // Moves the points on the set's own right to the front. For cars that come towards the
        // race these lie left of the race's direction, hence the comparison with withRace.
        const auto wrongSide = std::ranges::stable_partition(free, [&](const SceneObject* point) {
            // If no node is near, the negative answer becomes node 0.
            const Vec3 middle = roadSystem->nodePosition(std::max(roadSystem->GetNearestPathNode(point->position(), 100), 0));
            const Vec3 right = maths::euler(0, roadSystem->yawAt(point->position()), 0) * kRight;
            return (glm::dot(point->position() - middle, right) > 0) == withRace;
        });
        const int fitting = static_cast<int>(wrongSide.begin() - free.begin());
        // Draws among the fitting points at the front, or among all that are left if none fits.
        // With 8 points of which 5 fit, the index is 0 to 4; with none fitting, 0 to 7.
        const auto at = free.begin() + rng::range(0, fitting > 0 ? fitting : static_cast<int>(free.size()));
        SceneObject* point = *at;
        free.erase(at);
        // Traffic belonging to this place goes before the common models.
        const auto& models = trafficCars.empty() ? prefabs->obstacleAiCar : trafficCars;
        const int model = rng::range(0, static_cast<int>(models.size()));
        SceneObject* car = clone(models[static_cast<std::size_t>(model)].get(), point->position(), point->rotation());
        auto* driver = car ? car->get<XAICar>() : nullptr;
        auto* engine = car ? car->get<XCarController>() : nullptr;
        // A model without a driver or controller is not counted as traffic, though its point stays
        // used up.
        if (!driver || !engine) continue;
        engine->isAI = true;
        engine->nightLightOn = isNight;
        engine->setEnabled(true);
        driver->setEnabled(true);
        const bool against = driver->clockwise == roadSystem->antiClockwise;
        car->setEuler({0, roadSystem->yawAt(point->position()) + (against ? 180.0f : 0.0f), 0});
        driver->clockwise = set.clockwise;
        addObstacleCar(driver);
    }
}

void RaceScene::addObstacleCar(XAICar* car) {
    // The list holds a car once however often it is added, so a reset reaches it once.
    if (std::ranges::find(obstacleAiCars, car) == obstacleAiCars.end()) obstacleAiCars.push_back(car);
}

void RaceScene::resetAllObstacleCar() {
    // Counts down with an unsigned index: the test comes before the decrement, so three cars give
    // 2, 1, 0 and an empty list gives no step. Going backwards, an entry that drops out does not
    // shift those still to come.
    for (std::size_t i = obstacleAiCars.size(); i-- > 0;) obstacleAiCars[i]->resetObstacleCar(true);
}
