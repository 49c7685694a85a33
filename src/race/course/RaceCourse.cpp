/*
 * Takes one race from the countdown to the results. Timed steps run as tasks on the scaled clock
 * and tell the listener what happens, while frame() lets the ending's rule watch the race once the
 * cars are ready. Laps and endForAll() both finish through gameOver(), where levelComplete lets
 * only the first call pass. The result is booked there at once; the tasks after it only lead over
 * to the results.
 */
#include "race/course/RaceCourse.h"

#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/GameSounds.h"
#include "core/PlayState.h"
#include "core/XGlobal.h"
#include "engine/Clock.h"
#include "engine/motion/Tween.h"
#include "race/RacePlace.h"
#include "race/RaceResult.h"
#include "race/RaceScene.h"
#include "race/RaceState.h"
#include "race/lessons/GuideItem.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XRoadSystem.h"

using CarState = XCarController::CarState;
using NosState = XCarController::NosState;

RaceScene& RaceCourse::race() const { return *object()->get<RaceScene>(); }

CourseListener& RaceCourse::listener() const {
    // The base class's empty methods serve as the listener when none is set, so callers need no
    // null check.
    static struct Nobody final : CourseListener {
    } nobody;
    return listener_ ? *listener_ : nobody;
}

void RaceCourse::created() {
    instance = this;
    isReady = levelComplete = gamePaused = false;
    forgetFeats();
    ending_ = RaceEnding::of(PlayState::matchKind().ending);
    MsgFacade::registorMediator(this);
    if (XCarController* player = RaceScene::player()) player->OnNosStateChanged.add(this, &RaceCourse::nitroChanged);
}

// Slow motion also sets gamePaused, so the ending's rule rests during it as well.
void RaceCourse::frame() {
    if (ending_ && isReady && !gamePaused) ending_->frame(*this);
}

void RaceCourse::handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) {
    if (const auto* amount = msgId == MsgType::UpdateCarMaintainNum ? body.as<float>() : nullptr) wearCar(*amount);
}

// Lasts as long as the veil; `behind` is called when it is full.
Task RaceCourse::veiled(Veil veil, Action behind) {
    listener().veilBegins(veil);
    // Both waits aim at times fixed at the start, so a late wake-up for the first doesn't delay
    // the second. With delay 1 and in 0.3, `behind` runs after 1.3 s.
    const double full = Clock::time() + veil.delay + veil.in;
    co_await moment(full);
    callIfSet(behind);
    co_await moment(full + veil.hold + veil.out);
}

// --- the start

void RaceCourse::startCountDown(Action go) {
    RaceState::readied = false;
    // A countdown still running is stopped first, so that two never count side by side.
    countDown_.stop();
    countDown_ = run(countDown(std::move(go)));
}

// Digits 3 and 2 take 1.6 s each and digit 1 takes 2 s because of its hold, which makes 5.2 s.
// Behind the first two flashes the start camera changes to views 1 and 2; behind the last one the
// cars become ready.
Task RaceCourse::countDown(Action go) {
    race().showStartCam(0);
    for (int digit = 3; digit > 0; --digit) {
        const bool last = digit == 1;
        const Veil veil{.delay = 1, .in = 0.3f, .hold = last ? 0.4f : 0, .out = 0.3f};
        const Action behind = [this, digit, last] {
            last ? readyCars() : race().showStartCam(4 - digit);
            listener().digitHidden(digit);
        };
        listener().digitShown(digit);
        co_await veiled(veil, behind);
    }
    listener().digitShown(0);
    if (go) {
        go();
        DelayInvoke::DelayDo([] { RaceState::readied = true; }, 1.5f, true);
    }
    run(afterGo());
}

void RaceCourse::readyCars() {
    isReady = true;
    if (XCarCamera::instance) tween::kill(XCarCamera::instance->object());
    listener().carsReady();
}

// Ends the countdown 1.9 s after "GO", even when no `go` was given.
Task RaceCourse::afterGo() {
    co_await seconds(0.9f);
    if (GuideItem::forceGuiding) GuideItem::curGuideType = GuideItem::GuideType::SelectControl;
    listener().drivingBegins();
    co_await seconds(1);
    endCountDown();
}

void RaceCourse::endCountDown() {
    RaceState::readied = true;
    // Roadside hits from before this moment are forgotten.
    if (XCarController* player = RaceScene::player()) player->hitLeftRoadSide = player->hitRightRoadSide = false;
    race().autoCheckGameQuality(15);
    listener().countdownOver();
}

// --- on the way

void RaceCourse::pause(float timeScale, bool pauseAudio) {
    // Tiny scales become exactly 0, a full stop. Only then can the sound be muted; slow motion
    // keeps it.
    Clock::setScale(timeScale < 0.001f ? 0 : timeScale);
    if (timeScale < 0.001f && pauseAudio) AudioListener::volume = 0;
    gamePaused = true;
}

void RaceCourse::resume() {
    Clock::setScale(1);
    AudioListener::volume = 1;
    gamePaused = false;
}

void RaceCourse::playerLapped() {
    const XCarController* player = RaceScene::player();
    if (PlayState::matchKind().endlessLaps || !player) return;
    listener().lapBegins(player->curLap);
    if (!PlayState::curCfgMatch || player->curLap < PlayState::curCfgMatch->lap) return;
    // The cars are ranked first, because gameOver() uses the player's place for the sound and then
    // books the result.
    race().rankAtTheLine();
    gameOver();
}

void RaceCourse::wearCar(float amount) {
    if (!XGlobal::ownsCurCar()) return;
    // Wear is charged in whole steps: 4.9 counts as 4.
    XGlobal::wearCurCar(static_cast<float>(maths::truncToInt(amount)));
    listener().carWorn();
}

// Reported in the first two chapters.
void RaceCourse::nitroChanged(NosState state) {
    const bool reported = !PlayState::eventRacing && PlayState::gameType == PlayState::GameType::Normal &&
                          PlayState::curBigLv <= 1 && !GuideItem::forceGuiding;
    // Only switching nitro on is counted, not its return to None.
    if (state == NosState::None || levelComplete || !reported) return;
    ++trackEventNitroCount;
    XGlobal::TrackEvent_Career_Action("nitro");
}

// --- the end

static void startFireworks() {
    const XRoadSystem* road = XRoadSystem::instance;
    if (!road) return;
    Ref<SceneObject> fireworks = road->object()->child("Ending/yanhua");
    if (!fireworks) fireworks = road->object()->child("Starting/yanhua");
    if (!fireworks) return;
    fireworks->setActive(true);
    DelayInvoke::DelayDo(
        [fireworks] {
            // The fireworks may have gone with their scene by the time the delay is over.
            if (fireworks) fireworks->setActive(false);
        },
        3, true);
}

// Whatever ends the game from here on, the race is the player's.
static void bookAtTheLine() {
    if (PlayState::eventRacing)
        RaceScene::eventResult();
    else if (const auto result = RaceScene::playerResult())
        result->book();
}

void RaceCourse::gameOver() {
    if (levelComplete) return;
    levelComplete = true;
    countDown_.stop();
    startFireworks();
    race().setMapCamState(false);
    if (XCarCamera::instance) XCarCamera::instance->showCompleteFx();
    // The race may end while paused. Without this the scaled clock would stand still and
    // toTheResult() would never get past its veil.
    resume();
    listener().raceEnded();
    XCarController* player = RaceScene::player();
    if (!player) return;
    using Sound = GameSounds::GameSound;
    AudioPlayer::play(nameOf(racePlace(*player) <= 3 ? Sound::sfx_finish_win : Sound::sfx_finish_lose));
    player->SetState(CarState::Run);
    player->setNitroState(NosState::None, false);
    // Booked before the wait, so the result doesn't depend on the veil running to its end.
    bookAtTheLine();
    run(toTheResult());
}

void RaceCourse::endForAll() {
    if (levelComplete) return;
    // Ranked while the cars are still racing, then all are marked as eliminated. The check above
    // keeps a finished race from being ranked again.
    race().rankCars();
    for (XCarController* car : race().rankedCars) car->eliminated = true;
    gameOver();
}

// The veil takes 0.5 + 0.3 + 0.3 = 1.1 s. The player is looked up again afterwards, as it may have
// gone in the meantime.
Task RaceCourse::toTheResult() {
    constexpr Veil veil{.delay = 0.5f, .in = 0.3f, .hold = 0, .out = 0.3f};
    co_await veiled(veil, nullptr);
    XCarController* player = RaceScene::player();
    if (!player) co_return;
    if (race().reverseDir) {
        AudioPlayer::play(nameOf(GameSounds::GameSound::sfx_crash_impact_big_3));
        player->resetCar();
    }
    listener().resultIsDue();
    handOver(*player);
}

// The computer drives on behind the results.
void RaceCourse::handOver(XCarController& player) {
    player.setNitroState(NosState::None, true);
    if (player.car) player.car->setEnabled(false);
    player.gameOver();
    if (auto* computer = player.trans->get<XAICar>()) {
        player.car = computer;
        computer->activeAI();
    }
}
