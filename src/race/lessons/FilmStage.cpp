/*
 * Plays a film with real cars on the road. created() makes one car for an actor, and lateFrame()
 * reads the director's time, moves the cars with play() and then sets the camera with film(). The
 * cars must come first, because placeOf() reads the places that play() has just stored. played_
 * runs parallel to actors, so one index serves both.
 */
#include "race/lessons/FilmStage.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Particles.h"
#include "engine/motion/Director.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "race/RaceScene.h"
#include "race/lessons/RoadPlace.h"
#include "vehicle/XAICar.h"
#include "vehicle/wheels/XWheelSkidmarks.h"

REGISTER_COMPONENT(FilmStage);

void FilmStage::Actor::describe(Describe& d) {
    d.field("name", &Actor::name).field("car", &Actor::car).field("along", &Actor::along).field("side", &Actor::side);
    d.field("yaw", &Actor::yaw).field("smoke", &Actor::smoke);
}
void FilmStage::Shot::describe(Describe& d) {
    d.field("from", &Shot::from).field("with", &Shot::with).field("eye", &Shot::eye).field("eyeTo", &Shot::eyeTo);
    d.field("at", &Shot::at).field("look", &Shot::look).field("lookTo", &Shot::lookTo).field("fov", &Shot::fov);
    d.field("fovTo", &Shot::fovTo).field("roll", &Shot::roll).field("shake", &Shot::shake).field("term", &Shot::term);
}
void FilmStage::describe(Describe& d) {
    d.field("actors", &FilmStage::actors).field("shots", &FilmStage::shots).field("camera", &FilmStage::camera);
    d.field("caption", &FilmStage::caption);
}

void FilmStage::created() {
    for (const Actor& actor : actors) {
        // The entry is added before the car is made, and stays without one if that fails, so that
        // the indices keep matching actors. play() skips it.
        Played& played = played_.emplace_back();
        XCarController* car = RaceScene::instance ? RaceScene::instance->makeFilmCar(actor.car) : nullptr;
        if (!car) continue;
        played.car = car;
        car->trans->name = actor.name;
        car->trans->setParent(object(), false);
    }
}

std::size_t FilmStage::find(const std::string& name) const {
    // An unknown name gives 0, so the camera then goes by the first actor.
    const auto found = std::ranges::find(actors, name, &Actor::name);
    return found == actors.end() ? 0 : static_cast<std::size_t>(found - actors.begin());
}

void FilmStage::play(std::size_t index, float time) {
    const Actor& actor = actors[index];
    Played& played = played_[index];
    if (!played.car) return;
    XCarController& car = *played.car;
    constexpr float kMoment = 0.02f;
    played.along = start + actor.along.at(time);
    played.side = actor.side.at(time);
    // Speed is the slope of the curve over the next 0.02 s: 0.6 m in that moment make 30 m/s.
    played.speed = (actor.along.at(time + kMoment) - actor.along.at(time)) / kMoment;
    const Vec3 place = RoadLine::at(played.along, played.side), next = RoadLine::at(played.along + 1.3f, played.side),
               last = RoadLine::at(played.along - 1.3f, played.side);
    // Taken from points 1.3 m ahead and behind, so the car also pitches with the road.
    const Quat slope = maths::lookRotation(maths::normalized(next - last));
    // Sideways way over 0.2 s against forward way in the same time, which turns the nose into a
    // lane change: 1 m at 25 m/s is 1 / 5, about 11 degrees. The floor of 2 m keeps a slow or
    // standing car from swinging round.
    const float drift = (actor.side.at(time + 0.1f) - actor.side.at(time - 0.1f)) / std::max(0.2f * played.speed, 2.0f);
    const float yaw = actor.yaw.at(time);
    car.trans->setPosition(place);
    car.trans->setRotation(slope * maths::euler(0, yaw + glm::degrees(std::atan(drift)), 0));
    car.runningForward = slope * kForward;
    car.currentSpeed = played.speed;
    // The wheels steer against a slide: yaw 20 gives -20, while up to 4 degrees they stay
    // straight.
    car.steerAngle = std::abs(yaw) > 4 ? -yaw : 0.0f;
    const bool smokes = actor.smoke.at(time) > 0.5f;
    // Front tyres never smoke in a film. The rear ones follow the curve, and are started or
    // stopped only when the state changes.
    for (ParticleSystem* smoke : {car.fxDriftFL.get(), car.fxDriftFR.get()})
        if (smoke && smoke->isPlaying()) smoke->stop();
    for (ParticleSystem* smoke : {car.fxDriftRL.get(), car.fxDriftRR.get()}) {
        if (!smoke) continue;
        smoke->object()->setForward(-car.runningForward);
        if (smokes != smoke->isPlaying()) smokes ? smoke->play() : smoke->stop();
    }
    for (XWheelSkidmarks* mark : car.trans->getAllInChildren<XWheelSkidmarks>()) mark->animatorCtrlSkid = smokes;
    car.rotateWheels();
}

Vec3 FilmStage::placeOf(std::size_t actor, Vec3 offset) const {
    const Played& played = played_[actor];
    // The offset turns with the road and not with the car, so a sliding car does not swing the
    // camera about.
    return RoadLine::at(played.along, played.side) + RoadLine::heading(played.along) * offset;
}

void FilmStage::film(const Shot& shot, float until, float time) {
    // Share of the shot that has passed: from 4 to 6 s, the time 5 gives 0.5. The floor of 0.01
    // prevents a division by zero when two shots start together.
    const float share = maths::clamp01((time - shot.from) / std::max(until - shot.from, 0.01f));
    const Vec3 eye = glm::mix(shot.eye, shot.eyeTo, share), look = glm::mix(shot.look, shot.lookTo, share);
    // Without an actor to follow, eye.z counts along the road from `start`; with one, eye is an
    // offset from his place.
    const Vec3 place = shot.with.empty() ? RoadLine::at(start + eye.z, eye.x, eye.y) : placeOf(find(shot.with), eye);
    const Vec3 target = placeOf(find(shot.at.empty() ? shot.with : shot.at), look);
    // Three unlike frequencies keep the axes from moving in step. It depends on the film's time
    // alone, so a moment looks the same each time it is shown.
    const Vec3 tremble = Vec3(std::sin(time * 61), std::sin(time * 47 + 1), std::sin(time * 53 + 2)) * shot.shake;
    SceneObject* lens = camera->object();
    lens->setPosition(place + tremble);
    lens->lookAt(target + tremble * 0.5f);
    // Roll comes after lookAt(), which sets the rotation anew, and is multiplied on the right to
    // turn about the lens's own axis.
    lens->setRotation(lens->rotation() * maths::euler(0, 0, shot.roll));
    camera->fieldOfView = maths::lerp(shot.fov, shot.fovTo, share);
    if (caption) caption->text = shot.term.empty() ? "" : Localization::translate(shot.term);
}

void FilmStage::lateFrame() {
    const auto* director = object()->get<PlayableDirector>();
    if (!director || !director->isPlaying() || !camera || shots.empty()) return;
    const float time = director->time();
    for (std::size_t i = 0; i < actors.size(); ++i) play(i, time);
    // Finds the last shot that has begun, so shots must be sorted by `from`: with starts at 0, 4
    // and 9, second 5 shows the middle one. The last shot runs until the director's duration.
    std::size_t now = 0;
    while (now + 1 < shots.size() && shots[now + 1].from <= time) ++now;
    film(shots[now], now + 1 < shots.size() ? shots[now + 1].from : director->duration, time);
}
