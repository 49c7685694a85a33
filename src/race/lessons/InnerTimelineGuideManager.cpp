/*
 * Puts films in the place of the first race and gives the race back when one has ended.
 * PlayTimelineGuide hides the race and starts a director; the clip in that film, registered here
 * under its asset name, notices the end and calls handOver with the step that follows. handOver
 * then starts the next film, or calls PauseTimelineGuide to restore the race and opens the next
 * lesson. The clips reach the manager through the static instance, and without it nothing follows
 * a film. OnAnimatorEvent takes calls from along a film's time line, such as sounds.
 */
#include "race/lessons/InnerTimelineGuideManager.h"

#include "core/AudioPlayer.h"
#include "core/LocalDB.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Director.h"
#include "engine/ui/Ui.h"
#include "race/FlagMask.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "race/lessons/FilmStage.h"
#include "race/lessons/GuideItem.h"
#include "race/lessons/InnerGameGuideManager.h"
#include "ui/Parts.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/wheels/XWheelSkidmarks.h"

REGISTER_COMPONENT(InnerTimelineGuideManager);
REGISTER_COMPONENT(OnAnimatorEvent);

using parts::show;
using Guide = GuideTypes::GuideType;

void InnerTimelineGuideManager::describe(Describe& d) {
    using M = InnerTimelineGuideManager;
    d.field("cg1Director", &M::cg1Director)
        .field("cg2Director", &M::cg2Director)
        .field("driftDirector", &M::driftDirector)
        .field("overtakeDirector", &M::overtakeDirector)
        .field("cgCameraObj", &M::cgCameraObj)
        .field("selectControlCarPos", &M::selectControlCarPos)
        .field("driftRightCarPos", &M::driftRightCarPos)
        .field("cg1StartTime", &M::cg1StartTime)
        .field("cg2StartTime", &M::cg2StartTime)
        .field("cgDriftStartTime", &M::cgDriftStartTime)
        .field("cgOvertakeStartTime", &M::cgOvertakeStartTime)
        .handler("OnSkip", &M::OnSkip);
}

void InnerTimelineGuideManager::created() {
    instance = this;
    show(cgCameraObj, false);
}
void InnerTimelineGuideManager::started() { // by now the films' cars are there
    stopAll();
    auto* frame = cgCameraObj ? cgCameraObj->get<Canvas>("Frame") : nullptr;
    if (frame && GameUI::instance) frame->camera = GameUI::instance->uiCamera; // notices lie over the frame
}
void InnerTimelineGuideManager::destroyed() {
    // A manager that has registered itself in the meantime stays reachable; the pointer is cleared
    // only if it is empty or still means this object.
    if (!instance || instance.get() == this) instance = nullptr;
}

// In the order in which the first race plays them. An entry may be null, so the callers test it
// before use.
std::array<PlayableDirector*, 4> InnerTimelineGuideManager::films() const {
    return {cg1Director, cg2Director, driftDirector, overtakeDirector};
}

// PlayTimelineGuide stops the four films before it starts one, so the first found playing is the
// one on screen.
PlayableDirector* InnerTimelineGuideManager::playing() const {
    for (PlayableDirector* film : films())
        if (film && film->isPlaying()) return film;
    return nullptr;
}

// Returns false where no manager exists or no film plays. handOver is not called here; that is
// left to the film's clip.
bool InnerTimelineGuideManager::skipped() {
    PlayableDirector* film = instance ? instance->playing() : nullptr;
    // The pointer was taken before Stop because the result is about the film that played;
    // playing() could answer differently afterwards.
    if (film) film->Stop();
    return film != nullptr;
}

// Leaves the films stopped and their objects inactive, the state from which PlayTimelineGuide
// starts.
void InnerTimelineGuideManager::stopAll() {
    for (PlayableDirector* film : films()) {
        if (!film) continue;
        film->Stop();
        film->object()->setActive(false);
    }
}

// Switches what a film replaces: the UI camera, the race camera and the player's car. The UI
// camera comes on only if GameUI::isReady holds too. A part that does not exist is passed over.
static void showRace(bool shown) {
    if (GameUI* ui = GameUI::instance) ui->setUICamState(shown && GameUI::isReady);
    XCarCamera* camera = XCarCamera::instance;
    if (camera && camera->sceneCam) camera->sceneCam->setEnabled(shown);
    if (XCarController* player = RaceScene::player()) player->trans->setActive(shown);
}

// The lessons' skip button goes off here and comes back in PauseTimelineGuide, so a film has to be
// followed by that call before driving goes on.
void InnerTimelineGuideManager::PlayTimelineGuide(GuideType guideType) {
    stopAll();
    // Film and start time are picked as a pair, so they cannot get mixed up. The drift film is
    // requested with AutoDriftRight but hands over with DriftRight.
    const auto [film, start] = guideType == GuideType::Welcome          ? std::pair(cg1Director, cg1StartTime)
                               : guideType == GuideType::SelectControl  ? std::pair(cg2Director, cg2StartTime)
                               : guideType == GuideType::AutoDriftRight ? std::pair(driftDirector, cgDriftStartTime)
                               : guideType == GuideType::GuideEnd       ? std::pair(overtakeDirector, cgOvertakeStartTime)
                                                                        : std::pair(Ref<PlayableDirector>(), 0.0f);
    showRace(false);
    if (FlagMask::instance) FlagMask::instance->hide(); // a film has a frame of its own
    show(cgCameraObj, true);
    if (InnerGameGuideManager* lessons = InnerGameGuideManager::instance) lessons->SetSkipBtnState(false);
    if (!film) return;
    // stopAll has switched the object off, so it must be active again before Play. initialTime
    // comes before Play as well, since playing starts from it.
    film->object()->setActive(true);
    film->initialTime = start;
    film->Play();
    if (auto* stage = film->object()->get<FilmStage>()) stage->lateFrame(); // this very frame is drawn, too
}

// Moves the player's car to a marker and brings its progress along the road up to date. Without
// `turn` the car keeps its heading. If there is no road system or no node is found, the car is
// moved but its target node stays as it was.
void InnerTimelineGuideManager::putPlayer(const SceneObject* place, bool turn) {
    RaceScene* race = RaceScene::instance;
    XCarController* car = RaceScene::player();
    if (!race || !car || !place) return;
    car->trans->setPosition(place->position());
    if (turn) car->trans->setEuler(place->euler());
    // Read after the rotation, because forward() follows from it; the other way round the car
    // would keep its old running direction.
    car->runningForward = car->trans->forward();
    if (!race->roadSystem) return;
    const int node = race->roadSystem->GetNearestPathNode(place->position(), XRoadSystem::findPointDisY + 5);
    if (node < 0) return;
    // What the film left out counts as driven.
    for (int i = car->curTargetIdx, steps = 0; i != node && steps < race->pathNodesCount / 2; ++steps) {
        // Where nodes follow each other by number, a target of 10 and a marker at 14 add 10, 11,
        // 12 and 13, and 14 becomes the target. The walk gives up after half of pathNodesCount, so
        // a marker that is not met ahead cannot keep it going for a whole lap.
        car->addDetectedPoint(i);
        i = race->roadSystem->GetNextIndex(i);
    }
    car->curTargetIdx = node;
}

// The order matters: the film goes first, then the race and its car are switched on, and then the
// car is moved or given speed. A step without a branch below resumes with the car where it stood.
void InnerTimelineGuideManager::PauseTimelineGuide(GuideType guideType) {
    show(cgCameraObj, false);
    stopAll();
    showRace(true);
    XCarController* car = RaceScene::player();
    if (guideType == GuideType::GuideEnd && car) {
        // The clock runs at normal speed here, whatever scale was left behind. Velocity and
        // currentSpeed are set together so that the body and the controller agree.
        Clock::setScale(1);
        car->currentSpeed = car->topSpeed();
        car->rigid->setVelocity(car->runningForward * car->currentSpeed);
    } else if (guideType == GuideType::DriftRight && driftRightCarPos) {
        putPlayer(driftRightCarPos, true);
        if (XCarCamera* camera = XCarCamera::instance) {
            // 2 up and 6 back in the marker's own axes, so the view is behind the car whichever
            // way the marker points.
            camera->trans->setPosition(driftRightCarPos->toWorld({0, 2, -6}));
            camera->trans->lookAt(driftRightCarPos->position());
        }
    } else if (guideType == GuideType::SelectControl)
        putPlayer(selectControlCarPos, true);
    if (InnerGameGuideManager* lessons = InnerGameGuideManager::instance) lessons->SetSkipBtnState(true);
}

// Welcome goes straight to the next film, so the race stays hidden between the two; the other
// three steps restore the race first. A step without a case does nothing.
void InnerTimelineGuideManager::handOver(GuideType guideType) {
    InnerGameGuideManager* lessons = InnerGameGuideManager::instance;
    GameUI* ui = GameUI::instance;
    switch (guideType) {
    case GuideType::Welcome:
        return PlayTimelineGuide(GuideType::SelectControl);
    case GuideType::SelectControl:
        PauseTimelineGuide(guideType);
        if (RaceScene::instance) RaceScene::instance->TimelineGuideReadyGo();
        // Set before the clock stops and the lesson opens. The second film's clip reads it too, to
        // decide whether the clock must stay at 0. The -1 below means no closing by itself: the
        // race waits for the choice.
        GuideItem::curGuideType = guideType;
        Clock::setScale(0);
        if (lessons) lessons->showGuide(guideType, -1);
        return;
    case GuideType::DriftRight:
        PauseTimelineGuide(guideType);
        if (lessons) lessons->StartAutoDriftGuide();
        return;
    case GuideType::GuideEnd:
        PauseTimelineGuide(guideType);
        // Comes after PauseTimelineGuide, which has already put the car at top speed.
        if (RaceScene::instance) RaceScene::instance->letPlayerWin();
        GuideItem::curGuideType = guideType;
        if (ui) ui->showGuide(guideType, -1);
        return;
    default:
        return;
    }
}

// --- the films' clips

class InnerGameCGPlayableBehaviour : public PlayableBehaviour {
public:
    // `next` is what handOver receives when the clip ends.
    InnerGameCGPlayableBehaviour(const char* name, Guide next) : name_(name), next_(next) {}
    void OnBehaviourPlay() override {
        running_ = true;
        Log::info(name_ + ".OnBehaviourPlay" + (next_ == Guide::Welcome ? ", playable.type:::" + name_ : ""));
    }
    void OnBehaviourPause() override {
        Log::info(name_ + ".OnBehaviourPause");
        // Cleared before Stop is called below, so a pause raised by that Stop returns here and one
        // run of the clip hands over once. A pause without a play before it hands over nothing.
        if (!std::exchange(running_, false)) return;
        // A director that is ending must not start the next film or lesson.
        if (director->isEnding()) return;
        director->Stop();
        if (InnerTimelineGuideManager* films = InnerTimelineGuideManager::instance) films->handOver(next_);
    }
    // A pause that arrives after the graph has stopped hands nothing over.
    void OnGraphStop() override { running_ = false; }
    void OnPlayableDestroy() override {
        running_ = false;
        Log::info(name_ + ".OnPlayableDestroy");
    }

protected:
    std::string name_;
    Guide next_; // the step that follows
    bool running_ = false;
};

class CG1PlayableBehaviour final : public InnerGameCGPlayableBehaviour {
public:
    CG1PlayableBehaviour() : InnerGameCGPlayableBehaviour("CG1PlayableBehaviour", Guide::Welcome) {}
};
// The choice of the controls stands still, but not what follows a race that is left.
class CG2PlayableBehaviour final : public InnerGameCGPlayableBehaviour {
public:
    CG2PlayableBehaviour() : InnerGameCGPlayableBehaviour("CG2PlayableBehaviour", Guide::SelectControl) {}
    void OnGraphStop() override {
        InnerGameCGPlayableBehaviour::OnGraphStop();
        standStill();
    }
    void OnPlayableDestroy() override {
        InnerGameCGPlayableBehaviour::OnPlayableDestroy();
        standStill();
    }

private:
    // Called when the graph stops and again when the clip is destroyed, so the clock is held at 0
    // at both points. With another step current it is left alone.
    void standStill() const {
        if (GuideItem::curGuideType == Guide::SelectControl && !director->isEnding()) Clock::setScale(0);
    }
};
class CGDriftPlayableBehaviour final : public InnerGameCGPlayableBehaviour {
public:
    CGDriftPlayableBehaviour() : InnerGameCGPlayableBehaviour("CGDriftPlayableBehaviour", Guide::DriftRight) {}
};
class CGOvertakePlayableBehaviour final : public InnerGameCGPlayableBehaviour {
public:
    CGOvertakePlayableBehaviour() : InnerGameCGPlayableBehaviour("CGOvertakePlayableBehaviour", Guide::GuideEnd) {}
};

// The factory makes a new behaviour at every call, so running_ is not shared between clips.
template <typename Behaviour> static bool clip(const char* asset) {
    return PlayableDirector::registerClip(asset, [](SceneObject&) { return std::make_shared<Behaviour>(); });
}
// Initialising this constant is what registers the clips. The chain goes on only while
// registerClip returns true; a false result leaves the clips after it unregistered.
static const bool clips [[maybe_unused]] =
    clip<CG1PlayableBehaviour>("CG1PlayableAsset") && clip<CG2PlayableBehaviour>("CG2PlayableAsset") &&
    clip<CGDriftPlayableBehaviour>("CGDriftPlayableAsset") && clip<CGOvertakePlayableBehaviour>("CGOvertakePlayableAsset");

// --- calls along the time line

void OnAnimatorEvent::describe(Describe& d) {
    using O = OnAnimatorEvent;
    d.handler("OnPlaySound", &O::OnPlaySound)
        .handler("OnStopSound", &O::OnStopSound)
        .handler("OnStartSkidMark", &O::OnStartSkidMark)
        .handler("OnStopSkidMark", &O::OnStopSkidMark)
        .handler("ShowNextGuide", &O::ShowNextGuide);
}

// Plays only while the player has sound on. OnStopSound does not test the setting, so a sound
// begun before it was turned off can still be stopped.
void OnAnimatorEvent::OnPlaySound(std::string soundName) {
    AudioPlayer* audio = AudioPlayer::Instance();
    if (audio && !soundName.empty() && LocalDB::soundOn) audio->PlayExistSound(soundName, true);
}

// Spare: nothing in the game calls these.

// A clip like the first film's that tells who plays it.
struct InnerTimelinePlayableAsset {
    static std::shared_ptr<PlayableBehaviour> CreatePlayable(SceneObject& owner) {
        Log::info("InnerTimelimePlayableAsset CreatePlayable, owner:::" + owner.name);
        // The same behaviour as the first film's, so the end of this clip leads to handOver with
        // Welcome and on to the second film.
        return std::make_shared<CG1PlayableBehaviour>();
    }
};
static const bool spareClip [[maybe_unused]] =
    PlayableDirector::registerClip("InnerTimelinePlayableAsset", &InnerTimelinePlayableAsset::CreatePlayable);

void OnAnimatorEvent::OnStopSound(std::string soundName) {
    if (AudioPlayer* audio = AudioPlayer::Instance(); audio && !soundName.empty()) audio->StopExistSound(soundName, true);
}

void OnAnimatorEvent::OnStartSkidMark(std::string carName) { setSkid(carName, true); }

void OnAnimatorEvent::OnStopSkidMark(std::string carName) { setSkid(carName, false); }

// The text must name a GuideType value; an unknown one does nothing. A known one takes the same
// path as the end of a film.
void OnAnimatorEvent::ShowNextGuide(std::string guideType) {
    InnerTimelineGuideManager* films = InnerTimelineGuideManager::instance;
    if (const auto step = valueOf<Guide>(guideType); step && films) films->handOver(*step);
}

// The car is looked up below the object that carries this component, and the flag goes to each of
// its wheels with skid marks. An empty or unknown name changes nothing.
void OnAnimatorEvent::setSkid(const std::string& carName, bool state) {
    const SceneObject* car = carName.empty() ? nullptr : object()->child(carName);
    if (!car) return;
    for (XWheelSkidmarks* wheel : car->getAllInChildren<XWheelSkidmarks>()) wheel->animatorCtrlSkid = state;
}
