// The race from the loaded scene to the moment the cars go.

#include "race/RaceScene.h"

#include <stdexcept>

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/XGlobal.h"
#include "core/helpers/LogUtil.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Layers.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"
#include "race/EventIntro.h"
#include "race/EventResult.h"
#include "race/FlagMask.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/RaceResult.h"
#include "race/RainClouds.h"
#include "race/course/RaceCourse.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "race/lessons/InnerTimelineGuideManager.h"
#include "race/lessons/VideoPlayer.h"
#include "vehicle/CameraAnimator.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/XPlayerCar.h"
#include "vehicle/XRoadSystem.h"

// Takes a race from its loaded scene to the moment the cars are released. While the scene starts,
// the road is read first, then the player's car, the rivals and the traffic are made, and only
// then the start flights, pick-ups, HUD and map camera, since these build on the road and the
// cars. StartRacing later sets the camera and, a second on, hands over to the event intro, the
// guide or the countdown. Both the countdown and the guide's own start go through ReadyGo, which
// releases the cars. The static instance is what the result getters work on, so one race at a time
// owns it.
REGISTER_COMPONENT(RaceScene);

void RaceScene::describe(Describe& d) {
    d.field("isNight", &RaceScene::isNight)
        .field("trafficCars", &RaceScene::trafficCars)
        .field("mapCamera", &RaceScene::mapCamera)
        .field("roadSystem", &RaceScene::roadSystem)
        .field("NosItem", &RaceScene::NosItem)
        .field("SpeedUpItem", &RaceScene::SpeedUpItem)
        .field("cubemaps", &RaceScene::cubemaps)
        .field("normalRoadSmoothness", &RaceScene::normalRoadSmoothness)
        .field("rainRoadSmoothness", &RaceScene::rainRoadSmoothness)
        .field("normalSkyboxColor", &RaceScene::normalSkyboxColor)
        .field("rainSkyboxColor", &RaceScene::rainSkyboxColor)
        .field("normalAmbientSkyColor", &RaceScene::normalAmbientSkyColor)
        .field("rainAmbientSkyColor", &RaceScene::rainAmbientSkyColor)
        .field("normalEquatorColor", &RaceScene::normalEquatorColor)
        .field("rainEquatorColor", &RaceScene::rainEquatorColor)
        .field("normalGroundColor", &RaceScene::normalGroundColor)
        .field("rainGroundColor", &RaceScene::rainGroundColor)
        .field("normalLight", &RaceScene::normalLight)
        .field("rainLight", &RaceScene::rainLight)
        .field("touchMediaPlayer", &RaceScene::touchMediaPlayer)
        .field("tiltMediaPlayer", &RaceScene::tiltMediaPlayer)
        .field("autoDriftGuidePlayerResetPoint", &RaceScene::autoDriftGuidePlayerResetPoint)
        .field("autoCrashAIGuideAIGeneratePoint", &RaceScene::autoCrashAIGuideAIGeneratePoint)
        .field("crashAIGuideAIGeneratePoint", &RaceScene::crashAIGuideAIGeneratePoint)
        .field("playerCrashingAILookAtPoint", &RaceScene::playerCrashingAILookAtPoint)
        .field("afterAutoDriftGuideLookAtPoint", &RaceScene::afterAutoDriftGuideLookAtPoint)
        .field("crashAIGuideResetPoint", &RaceScene::crashAIGuideResetPoint);
}

// --- the loaded scene

void RaceScene::created() {
    // A second scene must not take over from a running race. The throw comes before current and
    // instance are assigned, so the running race keeps both.
    if (!XGlobal::instance || instance) {
        setEnabled(false);
        throw std::logic_error(instance ? "" : "XGlobal not initialize, please start game from scene: Garage");
    }
    current = instance = this;
    eventReady = false;
    fpsChecked = true;
    // Quitting after the finish closes the result as leaving the scene would. The getters create a
    // result that nobody has asked for yet, so an event race is booked even then.
    lifecycle_ = Engine::onLifecycle([](Engine::Lifecycle event) {
        if (event != Engine::Lifecycle::Quit || !DriveGates::levelComplete) return;
        XGlobal::eventRacing ? eventResult()->close() : playerResult()->close();
    });
}

// The deeds are read at the first call and kept for the rest of the race. A call before the
// player's finish would freeze unfinished figures.
std::shared_ptr<RaceResult> RaceScene::playerResult() {
    if (!instance) return nullptr;
    if (!instance->result_) instance->result_ = std::make_shared<RaceResult>(RaceDeeds::ofPlayer());
    return instance->result_;
}

std::shared_ptr<EventResult> RaceScene::eventResult() {
    if (!instance) return nullptr;
    if (!instance->eventResult_) {
        RaceDeeds deeds = RaceDeeds::ofPlayer();
        deeds.place = instance->getPlayerRankIdx(); // who was first, also where the clock decides else
        instance->eventResult_ = std::make_shared<EventResult>(deeds);
        // Runs once per race, because later calls find eventResult_ set and skip this block.
        instance->eventResult_->book();
    }
    return instance->eventResult_;
}

// The listener goes first, so that a quit can no longer reach the getters while the race is being
// taken down.
void RaceScene::destroyed() {
    Engine::removeListener(lifecycle_);
    if (result_) result_->close();
    if (eventResult_) eventResult_->close();
    // A scene that created turned away also ends here, and must leave the running race's pointers,
    // opponent and road alone.
    if (instance.get() != this && instance) return; // another race runs
    current = instance = nullptr;
    if (PlayerRecord* runs = PlayerRecord::Instance) runs->DestroyOpponent();
    // readRoad falls back on this pointer, so the next race must not find the old road in it.
    XRoadSystem::instance = nullptr;
}

// The flights lie round the first place of the grid, a duel's second one round the last. They move along the road with a player
// who starts elsewhere.
static void placeStartCams(RaceScene& race) {
    CameraPaths::CameraPath& flights = race.startCamPath;
    const auto& places = race.roadSystem->startingPoints;
    // Needs at least one starting point; generatePlayerCar has already thrown if the road or the
    // player's place is missing.
    const Vec3 first = places.front()->position(), last = places.back()->position(), right = places.front()->right();
    // The player's offset from the first place, and the same without its sideways part. With right
    // = (1, 0, 0) and away = (3, 0, -12), the dot product is 3 and along becomes (0, 0, -12).
    const Vec3 away = race.eventMyselfPos - first, along = away - right * glm::dot(away, right);
    for (std::size_t i = 0; i < flights.pathSet.size(); ++i) {
        flights.pathSet[i].initPath();
        SceneObject* target = i < flights.lookAtTarget.size() ? flights.lookAtTarget[i].get() : nullptr;
        // A target nearer to the last place belongs to the duel's second car and stays where it
        // is, as does its flight. A flight without a target stays too.
        if (!target || glm::distance(target->position(), last) < glm::distance(target->position(), first)) continue;
        // The target follows the player fully, while the camera's points move only along the road
        // and so keep their distance from its edges.
        target->setPosition(target->position() + away);
        for (Vec3& point : flights.pathSet[i].path) point += along;
    }
}

void RaceScene::started() {
    LogUtil::LogStep("RaceScene Start！");
    XGlobal::watchRewardADSuccess = false;
    Clock::setScale(1);
    AudioListener::volume = 1;
    DelayInvoke::DelayDo(&AudioPlayer::applySettings, 0.1f, true);
    readRoad();
    // The permission is used up by this race: the flag holds for it, and the next race needs a new
    // one.
    XGlobal::testDriveFlag = std::exchange(XGlobal::canTestDrive, false);

    // The player comes first, as his car is what the rivals are tuned against and his place is
    // what the start flights are moved by.
    generatePlayerCar();
    generateAICars();
    // The scene may be gone when the second is over, hence the Ref, which is tested before use.
    DelayInvoke::DelayDo(
        [self = Ref<RaceScene>(this)] {
            if (self) self->setAIType();
        },
        1);
    generateObstacleCars();
    // The player leads the list until the first sorting, then come the rivals in the order they
    // were made. rankedCarsTargetDis must keep the same length.
    rankedCars.clear();
    if (playerCarEngine) rankedCars.push_back(playerCarEngine);
    rankedCars.insert(rankedCars.end(), aiCtrlList.begin(), aiCtrlList.end());
    rankedCarsTargetDis.assign(rankedCars.size(), 0);

    const XGameConfigs::Match* match = XGlobal::curCfgMatch;
    // Has to follow readRoad, which fills both sets, and precede placeStartCams, which moves the
    // chosen one.
    if (!XGlobal::eventRacing && XGlobal::matchKind().duelCamera && !startCamPath_OneVsOne.pathSet.empty())
        startCamPath = startCamPath_OneVsOne;
    placeStartCams(*this);
    placePlayerTarget();

    setMapCamState(true);
    frontCar = nullptr;
    frontCarDisInterval = 5;
    showFrontCarDelay = 5;
    choosePickUps();
    pathNodesCount = roadSystem ? static_cast<int>(roadSystem->pathNodes.size()) : 0;
    // The map camera stays off from here until ReadyGo turns it on.
    setMapCamState(false);

    after(15, &RaceScene::reportControlMode);
    XGlobal::setUMPage(XGlobal::UM_PAGE::PlayGame);
    // Set before the HUD and the clips are dealt with, as both read it.
    GuideItem::forceGuiding = LocalDB::hasInnerGameForceGuide;
    if (GuideItem::forceGuiding) clone(Resources::loadTemplate("FirstRace"));
    course = object()->add<RaceCourse>();
    // The HUD must exist before setUpMapCamera, which takes the minimap's texture from it.
    createHud();
    setUpMapCamera();
    for (VideoPlayer* clip : {touchMediaPlayer.get(), tiltMediaPlayer.get()}) {
        if (!clip) continue;
        // A guided race keeps the clips at hand but lets none start by itself; other races have no
        // use for them and drop them.
        if (GuideItem::forceGuiding) {
            clip->autoStart = false;
            clip->object()->setActive(true);
        } else {
            clip->close();
            destroy(clip->object());
        }
    }
    // The recorded opponent's car exists only after initCar. EventIntro::place follows, so that
    // both kinds of opponent have their transform set by then.
    if (realEventPlayer) {
        PlayerRecord::Instance->initCar();
        eventOpponentCarTrans = PlayerRecord::Instance->opponentCarTrans;
    }
    if (XGlobal::eventRacing) {
        EventIntro::place();
        LocalDB::updateEnterEventCount();
    }
    setUpRoadSides();

    // Endless matches get a lap count that is far out of reach and do not wait for all racers to
    // finish. Without a match the race has one lap.
    const bool endless = XGlobal::matchKind().endlessLaps;
    matchTotalLap = endless ? 888 : match ? match->lap : 1;
    needCheckAllRacerCompleted = !endless;
    if (XGlobal::eventRacing)
        XGlobal::TrackEvent_Firebase("pvp_4thPage_BP_racing_success");
    else if (XGlobal::gameType == XGlobal::GameType::Activity)
        XGlobal::TrackEvent_Firebase("pvp_4thPage_Activity_challenge_success");
}

void RaceScene::readRoad() {
    // A road set in the scene wins over the live one. If there is neither, this returns quietly
    // and generatePlayerCar throws.
    if (!roadSystem) roadSystem = XRoadSystem::instance;
    if (!roadSystem) return;
    const bool rain = XGlobal::curCfgMatch && XGlobal::curCfgMatch->rainEffect;
    roadSystem->setRain(rain, rain ? rainRoadSmoothness : normalRoadSmoothness);
    if (rain && !isNight) bringRainClouds();
    startCamPath = roadSystem->startCamPath;
    startCamPath_OneVsOne = roadSystem->startCamPath_OneVsOne;
    obstacleAiCarPoints = roadSystem->obstacleAiCarPoints;
}

void RaceScene::placePlayerTarget() {
    // Squared once here, so that distances can be compared without a root: 35 m gives 1225.
    sqrDetectDis = pathNodeDetectDistance * pathNodeDetectDistance;
    if (!playerCarEngine || !roadSystem) return;
    XCarController& player = *playerCarEngine;
    // A negative answer, when no node is found, becomes node 0. The start node is stored as well,
    // since creditPassedNodes compares the cars' places on the grid by it.
    player.curTargetIdx = std::max(roadSystem->GetNearestPathNode(player.trans->position(), XRoadSystem::findPointDisY), 0);
    player.startPathNodeIdx = player.curTargetIdx;
    checkPlayerTarget();
    Log::info("player curTargetIdx: " + std::to_string(player.curTargetIdx));
    // A negative z in the car's own space means that the node lies behind it, so the one after it
    // becomes the target. startPathNodeIdx keeps the nearest node.
    if (player.trans->toLocal(roadSystem->nodePosition(player.curTargetIdx)).z < 0)
        player.curTargetIdx = roadSystem->GetNextIndex(player.curTargetIdx);
}

// Event races show neither kind of item; other races show nitro or speed pads, never both. The
// shared layer and the road's own child of the same name are switched together.
void RaceScene::choosePickUps() {
    if (!NosItem || !SpeedUpItem) return;
    const bool speedPads = XGlobal::matchKind().speedPads;
    const auto ownOf = [&](const SceneObject& shared) { return roadSystem ? roadSystem->object()->child(shared.name) : nullptr; };
    for (SceneObject* layer : {NosItem.get(), ownOf(*NosItem)})
        if (layer) layer->setActive(!XGlobal::eventRacing && !speedPads);
    for (SceneObject* layer : {SpeedUpItem.get(), ownOf(*SpeedUpItem)}) {
        if (!layer) continue;
        layer->setActive(!XGlobal::eventRacing && speedPads);
        // The half turn is added to the present angle, so this may run only once per loaded scene:
        // 90 becomes 270, and a second run would bring it back to 90.
        if (roadSystem && roadSystem->antiClockwise) // their arrows point along the race
            for (SceneObject* pad : layer->children()) pad->setEuler(pad->euler() + Vec3(0, 180, 0));
    }
}

void RaceScene::createHud() {
    SceneObject* original = XGlobal::gameUIPrefab.empty() ? nullptr : Resources::loadTemplate(XGlobal::gameUIPrefab);
    SceneObject* hud = clone(original);
    if (!hud) return;
    if (GameUI* ui = hud->get<GameUI>(); ui && ui->innerGuideManager)
        ui->innerGuideManager->object()->setActive(GuideItem::forceGuiding);
}

void RaceScene::setUpMapCamera() {
    Camera* camera = mapCamera ? mapCamera->get<Camera>() : nullptr;
    if (!camera) return;
    camera->clear = Camera::Clear::Color;
    camera->color = {0, 0, 0, 1};
    camera->orthographicSize = 350; // metres
    camera->nearPlane = -1000;
    camera->farPlane = 1000;
    camera->viewport = {0, 0, 1, 1};
    camera->target = GameUI::instance ? GameUI::instance->miniMapRenderTexture : nullptr;
    // The camera draws for the minimap alone, so without its texture it stays off.
    camera->setEnabled(camera->target != nullptr);
    if (!playerCarEngine) return;
    // Hung 500 m above the player's car and pitched straight down, the camera moves and turns with
    // it. Without a car it keeps its place in the scene.
    mapCamera->setParent(playerCarEngine->trans, false);
    mapCamera->setLocalPosition({0, 500, 0});
    mapCamera->setLocalEuler({90, 0, 0});
}

void RaceScene::setMapCamState(bool state) {
    if (mapCamera) mapCamera->setActive(state);
}

void RaceScene::setUpRoadSides() {
    const int layer = Layers::index("RoadSide");
    for (SceneObject* side : World::withTag("RoadSide")) {
        // If the project has no such layer the index is negative; the objects then keep theirs,
        // but still lose their bounce.
        if (layer >= 0) side->setLayer(layer);
        for (Collider* collider : side->getAllInChildren<Collider>())
            if (collider->material) collider->material->bounciness = 0;
    }
}

void RaceScene::reportControlMode() {
    static constexpr const char* modes[] = {"touch", "tilt", "auto"};
    // A negative mode turns into a huge unsigned number, so the one comparison below rejects it
    // along with modes that are too high.
    const auto mode = static_cast<std::size_t>(LocalDB::controlMode);
    if (mode < std::size(modes)) XGlobal::TrackEvent_Pim("prop", "control", modes[mode]);
}

// --- from the loading screen to "GO"

static SceneObject* raceCamera() {
    if (XCarCamera::instance) return XCarCamera::instance->object();
    return Camera::main() ? Camera::main()->object() : nullptr;
}

void RaceScene::StartRacing() {
    racingStarted = true;
    if (FlagMask::instance) FlagMask::instance->show(3, {});
    SceneObject* camera = raceCamera();
    // Puts the camera at the start of the first flight already, a second before anything moves.
    if (camera && !startCamPath.pathSet.empty() && !startCamPath.pathSet.front().path.empty()) {
        camera->setPosition(startCamPath.pathSet.front().path.front());
        const LookAtType kind = startCamPath.lookAtType.empty() ? LookAtType::None : startCamPath.lookAtType.front();
        const auto& targets = startCamPath.lookAtTarget;
        // With NextPathNode the first flight looks at the second target, index 1; otherwise at its
        // own, index 0. The index is checked, as the list may be shorter.
        const std::size_t at = kind == LookAtType::NextPathNode ? 1 : 0;
        if (kind != LookAtType::None && at < targets.size() && targets[at]) camera->lookAt(targets[at]->position());
    }
    DelayInvoke::DelayDo(
        [self = Ref<RaceScene>(this)] {
            if (self) self->afterStartDelay();
        },
        1, true);
}

// One of three ways on. An event without its intro, or a guided race without its guide manager,
// falls through to a later branch and so still gets going.
void RaceScene::afterStartDelay() {
    if (XGlobal::eventRacing && EventIntro::instance) {
        EventIntro::instance->start();
    } else if (GuideItem::forceGuiding && InnerTimelineGuideManager::instance) {
        InnerTimelineGuideManager::instance->PlayTimelineGuide(GuideItem::GuideType::Welcome);
        // Started here because ReadyGo leaves the music out in guided races.
        playRaceMusic();
    } else
        startCountDown(0.5f);
}

void RaceScene::skipEventStartingShow() { EventIntro::skipped(); }

void RaceScene::startCountDown(float raceStartSoundDelay) {
    run(DelayInvoke::Run(
        [] {
            if (XGlobal::eventRacing) return AudioPlayer::play(nameOf(XGlobal::GameSound::RaceStart_Event));
            AudioPlayer* player = AudioPlayer::Instance();
            // While the welcome voice still speaks, the start sound is turned down to a tenth so
            // as not to drown it.
            if (player && player->isSoundPlaying("Guide_Voice_1_Welcome")) player->setSoundSourceVolume("RaceStart", 0.1f);
            AudioPlayer::play(nameOf(XGlobal::GameSound::RaceStart));
        },
        raceStartSoundDelay));
    // course is made in started, so no countdown can begin before that.
    course->startCountDown([this] { ReadyGo(); });
}

void RaceScene::playRaceMusic() {
    // The upper bound is excluded, so r runs from 0 to 99: 33 values for the first track, 33 for
    // the second and 34 for the third.
    const int r = rng::range(0, 100);
    if (AudioPlayer* player = AudioPlayer::Instance())
        player->playMusic(std::string(r <= 32 ? "guanka1" : r <= 65 ? "guanka2" : "guanka3"));
}

// Common to the countdown and the guide's start. The nodes are credited a second after the cars
// are released.
void RaceScene::ReadyGo() {
    if (AudioPlayer* player = AudioPlayer::Instance()) player->stopMusic(std::string("pvp"));
    setMapCamState(true);
    if (!GuideItem::forceGuiding) playRaceMusic();
    if (playerCarEngine) playerCarEngine->readyGo();
    for (XCarController* racer : aiCtrlList) racer->readyGo();
    after(1, &RaceScene::creditPassedNodes);
}

// The order counts passed nodes: who starts further ahead has, as it were, passed those of the rows behind.
void RaceScene::creditPassedNodes() {
    if (!playerCarEngine || !roadSystem) return;
    auto ahead = [this](const XCarController* car) { // of the player's place on the grid, in nodes
        const int steps = (car->startPathNodeIdx - playerCarEngine->startPathNodeIdx) * (roadSystem->antiClockwise ? -1 : 1);
        // Takes the shorter way round the loop. With 100 nodes, the player at 2 and a car at 98,
        // 96 is more than half and becomes -4: four nodes behind.
        return steps > pathNodesCount / 2 ? steps - pathNodesCount : steps < -pathNodesCount / 2 ? steps + pathNodesCount : steps;
    };
    int last = 0;
    // The player counts as 0, so last is 0 or below and the loop that follows never runs a
    // negative number of times.
    for (const XCarController* car : rankedCars) last = std::min(last, ahead(car));
    for (XCarController* car : rankedCars) {
        int node = car->startPathNodeIdx;
        // Walks backwards from the car's own start. If three cars are at -2, 0 and 3, last is -2
        // and they are credited with 0, 2 and 5 nodes.
        for (int rows = ahead(car) - last; rows > 0; --rows) car->addDetectedPoint(node = roadSystem->GetPrevIndex(node));
    }
}

void RaceScene::TimelineGuideReadyGo() {
    DriveGates::isReady = true;
    ReadyGo();
    course->endCountDown();
    if (GameUI::instance) GameUI::instance->setUICamState(true);
    if (!playerCarEngine) return;
    // The controller's figure and the body's velocity are set together so that they agree from the
    // first step. A top speed of 60 gives 39.
    playerCarEngine->currentSpeed = 0.65f * playerCarEngine->topSpeed();
    playerCarEngine->rigid->setVelocity(playerCarEngine->runningForward * playerCarEngine->currentSpeed);
    if (SceneObject* camera = raceCamera()) camera->lookAt(playerCarEngine->trans->position());
}

void RaceScene::showStartCam(int camIndex) {
    if (camIndex < 0 || static_cast<std::size_t>(camIndex) >= startCamPath.pathSet.size()) return;
    const auto at = static_cast<std::size_t>(camIndex);
    // The type and target lists may be shorter than the flights, so each is checked by itself.
    // Flights of other types are played without a target.
    const bool hasTarget = at < startCamPath.lookAtType.size() && at < startCamPath.lookAtTarget.size() &&
                           startCamPath.lookAtType[at] == LookAtType::TargetTransform;
    if (auto* animator = Pim::Car::CameraAnimator::GetInstance())
        animator->SetAnimator(raceCamera(), 2, hasTarget ? startCamPath.lookAtTarget[at].get() : nullptr,
                              startCamPath.pathSet[at].path);
}
