/*
 * Plays the opening of an event race: a film of the rival, one of the player, then the player's
 * car rolling to its start place. start() runs films(), which awaits play() for each film and then
 * starts rollIn(); skip() stops the films and starts rollIn() itself, and canSkip_ keeps that from
 * happening twice. rollIn() moves the car through roll(), while lateFrame() places the camera from
 * last_ and rollTime_, which these two update. At the end the race's camera is back, the countdown
 * begins and the object destroys itself.
 */
#include "race/EventIntro.h"

#include <cmath>

#include "core/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "engine/motion/Director.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Ui.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "race/RaceState.h"
#include "race/lessons/FilmStage.h"
#include "race/lessons/RoadPlace.h"
#include "ui/LanguageTerm.h"
#include "ui/Parts.h"
#include "ui/UiState.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XRoadSystem.h"

REGISTER_COMPONENT(EventIntro);

using parts::show;
using parts::write;

static constexpr float kWay = 10, kRollTime = 5; // m, s
// Delay and fade add up to kRollTime, 2 + 3 = 5 s, so the ghost reaches its final opacity as the
// car arrives. Change one and the others must follow.
static constexpr float kFadeDelay = 2, kFadeTime = 3, kGhostOpacity = 0.2f;
static constexpr const char* kEngine = "SportEngine";

void EventIntro::describe(Describe& d) {
    d.field("stage", &EventIntro::stage).field("rival", &EventIntro::rival).field("own", &EventIntro::own);
    d.field("camera", &EventIntro::camera);
}

void EventIntro::place() {
    SceneObject* intro = clone(Resources::loadTemplate("EventIntro"));
    auto* frame = intro ? intro->get<Canvas>("Film/Canvas") : nullptr;
    if (frame && GameUI::instance) frame->camera = GameUI::instance->uiCamera; // its button lies over the frame
}

bool EventIntro::skipped() {
    if (!instance || !instance->canSkip_) return false;
    instance->skip();
    return true;
}

void EventIntro::created() { instance = this; }
void EventIntro::started() { // by now the films' cars are there
    for (SceneObject* part : {stage.get(), rival.get(), own.get()}) show(part, false);
}
void EventIntro::destroyed() {
    if (!instance || instance.get() == this) instance = nullptr;
}

// White for a moment; what changes 0.1 s from now is not seen.
void EventIntro::flash() {
    if (GameUI* ui = GameUI::instance) ui->showWhiteBgMask(0, 0.1f, {}, 0.1f, 0.2f, {});
}

static void showSkipButton(bool shown) {
    if (GameUI* ui = GameUI::instance) ui->updateSkipEventStartingBtnState(shown);
}

static void playEngine(float pitch) {
    AudioPlayer* audio = AudioPlayer::Instance();
    if (!audio) return;
    audio->setSoundPitch(kEngine, pitch);
    audio->playSound(std::string(kEngine));
}

// Traffic waits on the road that the films drive along.
static void showTraffic(bool shown) {
    if (!RaceScene::instance) return;
    for (XAICar* car : RaceScene::instance->obstacleAiCars)
        if (car->carEngine) car->carEngine->updateRenderState(shown);
}

// --- the two films

void EventIntro::start() {
    RaceState::readied = false;
    films_ = run(films());
}

static std::string countryOf(const std::shared_ptr<ParsePlayer>& player) { return player ? player->user().country : ""; }

Task EventIntro::films() {
    if (AudioPlayer* audio = AudioPlayer::Instance()) audio->playMusic(std::string("pvp"));
    if (rival && OnlineState::opponentPlayer) {
        const std::string name = OnlineState::opponentPlayer->user().name, country = countryOf(OnlineState::opponentPlayer);
        co_await play(rival, name, country);
    }
    if (own) {
        const std::string name = translate(LanguageTerm::你), country = countryOf(OnlineState::myselfPlayer);
        co_await play(own, name, country);
    }
    // A task of its own and not awaited, so films_ covers only the films and stopping it does not
    // touch the roll-in.
    run(rollIn());
}

Task EventIntro::play(SceneObject* film, std::string name, std::string country) {
    auto* scene = film->get<FilmStage>();
    auto* director = film->get<PlayableDirector>();
    if (!scene || !director || !RaceScene::instance) co_return;
    showSkipButton(false);
    flash();
    co_await seconds(0.1f);
    showTraffic(false);
    for (SceneObject* other : {rival.get(), own.get()}) show(other, other == film);
    show(stage, true);
    write(stage, "Canvas/Name", name);
    if (auto* flag = stage ? stage->get<Image>("Canvas/Flag") : nullptr) flag->sprite = UiState::getCountryIconSprite(country);
    if (XCarCamera* race = XCarCamera::instance; race && race->sceneCam) race->sceneCam->setEnabled(false);
    scene->start = RoadLine::along(RaceScene::instance->eventMyselfPos);
    director->Play();
    playEngine(pitch_ = 1);
    canSkip_ = true;
    co_await seconds(0.3f);
    showSkipButton(true);
    // With the 0.3 s above, play() returns 0.2 s before the film ends. An 8 s film is left at 7.8
    // s, and the next flash hides the change at 7.9 s, while the picture still moves.
    co_await seconds(director->duration - 0.5f);
}

void EventIntro::skip() {
    // Clears the flag as it reads it, so a second press cannot start a second roll-in.
    if (!std::exchange(canSkip_, false)) return;
    films_.stop();
    run(rollIn());
}

void EventIntro::endFilms() {
    for (SceneObject* film : {rival.get(), own.get()}) destroy(film);
    if (stage) show(stage, "Canvas", false);
    showTraffic(true);
}

// --- to the start

static float groundUnder(Vec3 place) {
    RayHit hit;
    // Looks from 3 m above the place to 17 m below it; where no road is hit, the place's own
    // height counts.
    return Physics::rayCast(place + kUp * 3.0f, -kUp, 20, Layers::mask("Road"), &hit) ? hit.point.y : place.y;
}

Task EventIntro::rollIn() {
    canSkip_ = false;
    showSkipButton(false);
    flash();
    co_await seconds(0.1f);
    endFilms();
    XCarController* car = RaceScene::player();
    RaceScene* race = RaceScene::instance;
    if (!car || !race) co_return;
    if (race->roadSystem) race->roadSystem->showRoadBlock();
    // play() may never have run, if neither film could be shown, so the race camera is switched
    // off here too.
    if (XCarCamera* view = XCarCamera::instance; view && view->sceneCam) view->sceneCam->setEnabled(false);
    show(stage, true);
    if (PlayerRecord* runs = PlayerRecord::Instance) runs->setOpponentCarToStartPos();
    home_ = last_ = car->trans->position();
    turn_ = car->trans->rotation();
    behind_ = home_ - car->trans->forward() * kWay;
    // Adds only the difference of the two ground heights, so the car keeps its height above the
    // road. With a level heading, the car at 5.3, and ground at 5.0 here and 4.6 behind, it begins
    // at 4.9.
    behind_.y += groundUnder(behind_) - groundUnder(home_);
    roll(0);
    rolling_ = true;
    AudioPlayer::play("LoadingComplete");
    playEngine(pitch_ = 0.4f);

    const double begin = Clock::time();
    for (rollTime_ = 0; rollTime_ < kRollTime; rollTime_ = static_cast<float>(Clock::time() - begin)) {
        roll(rollTime_ / kRollTime);
        if (PlayerRecord* runs = PlayerRecord::Instance; runs && rollTime_ > kFadeDelay)
            runs->setOpacity(maths::lerp(1, kGhostOpacity, (rollTime_ - kFadeDelay) / kFadeTime));
        co_await nextFrame();
    }
    // The loop ends before a share of 1 is drawn, so this call puts the car exactly home with
    // speed 0.
    roll(1);
    AudioPlayer::stop(kEngine);

    flash();
    co_await seconds(0.1f);
    if (XCarCamera* view = XCarCamera::instance; view && view->sceneCam) {
        view->sceneCam->setEnabled(true);
        view->resetCamera(Vec3(0), Vec3(0));
    }
    RaceScene::eventReady = true;
    if (PlayerRecord* runs = PlayerRecord::Instance) {
        runs->setOpacity(kGhostOpacity);
        runs->updateStartState(true);
    }
    show(stage, false);
    rolling_ = false;
    co_await seconds(0.2f); // or the countdown's first flash would cut this one off
    race->startCountDown(0.3f);
    destroy(object());
}

void EventIntro::roll(float share) {
    XCarController* car = RaceScene::player();
    if (!car) return;
    // At half the time 0.5 * 1.5 = 0.75 of the way is done: 7.5 m of 10 after 2.5 s, and the rest
    // ever slower.
    const float eased = share * (2 - share); // rolls out
    const Vec3 place = share < 1 ? maths::lerp(behind_, home_, eased) : home_;
    car->trans->setPlace(place, turn_);
    // The way since the last call gives the speed: 0.08 m in 0.02 s is 4 m/s. A frame of no length
    // gives 0 instead of a division by zero.
    car->currentSpeed = share < 1 && Clock::delta() > 0 ? glm::distance(place, last_) / Clock::delta() : 0;
    last_ = place;
    car->rotateWheels();
}

// From the car's nose round to its tail, where the race's own camera takes over.
void EventIntro::lateFrame() {
    if (!rolling_ || !camera) {
        // During a film the pitch creeps towards 2, closing about a fifth of the remaining gap
        // each second.
        if (canSkip_ && AudioPlayer::Instance())
            AudioPlayer::Instance()->setSoundPitch(kEngine, pitch_ = maths::lerp(pitch_, 2, Clock::delta() * 0.2f));
        return;
    }
    // Slow at both ends and 0.5 halfway, when the camera stands 103 degrees round from the car's
    // forward direction and 5.9 m away.
    const float share = maths::clamp01(rollTime_ / kRollTime), eased = share * share * (3 - 2 * share);
    const float around = glm::radians(maths::lerp(28, 178, eased)), away = maths::lerp(5.4f, 6.4f, eased);
    const Vec3 eye(std::sin(around) * away, maths::lerp(0.75f, 2.3f, eased), std::cos(around) * away);
    // The camera's centre leads the car by 30% of the way left: 3 m at the beginning, nothing once
    // the car is home.
    const Vec3 car = maths::lerp(last_, home_, 0.3f);
    camera->object()->setPosition(car + turn_ * eye);
    camera->object()->lookAt(last_ + kUp * maths::lerp(0.6f, 1.2f, eased));
    camera->fieldOfView = maths::lerp(42, 52, eased);
}
