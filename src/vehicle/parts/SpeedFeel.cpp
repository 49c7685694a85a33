/*
 * Turns the car's speed into sound, streaks and a jolt. started() sets two silent loops playing,
 * and frame() then steers just their volume and pitch. The streaks of air and the landing are
 * worked out afresh from the car's state in each frame.
 */
#include "vehicle/parts/SpeedFeel.h"

#include "core/AudioPlayer.h"
#include "core/store/StorePlayer.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/io/Resources.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XCarCamera.h"

REGISTER_COMPONENT(SpeedFeel);

void SpeedFeel::started() {
    car_ = object()->get<XCarController>();
    AudioPlayer* player = AudioPlayer::Instance();
    if (!player) return;
    auto loop = [&](const char* name) {
        auto clip = Resources::load<AudioClip>(name);
        AudioSource* source = clip ? player->createSoundSource(object(), 5, 0, clip, true, false) : nullptr;
        if (source) source->play();
        return source;
    };
    wind = loop("Sounds/Wind");
    tyres = loop("Sounds/Tyres");
}

void SpeedFeel::frame() {
    if (!car_) return;
    const bool driving = DriveGates::isReady && !DriveGates::gamePaused && !DriveGates::levelComplete;
    // Silent up to 10 and full from 60 on; a speed of 35 gives 0.5.
    const float speed = driving ? maths::clamp01((car_->currentSpeed - 10) / 50) : 0;
    // Slow motion and crashes fade them as they fade the speed.
    auto follow = [&](AudioSource* source, float loudness, float pitch) {
        if (!source) return;
        source->volume = maths::lerp(source->volume, loudness * StorePlayer::soundVolume, 5 * Clock::unscaledDelta());
        source->pitch = pitch;
    };
    // The wind comes late and the tyres early: at 0.5 the wind is at 0.35 and the tyres at nearly
    // 0.5.
    follow(wind, speed * std::sqrt(speed), 0.8f + 0.7f * speed);
    follow(tyres, car_->floating ? 0 : 0.7f * std::sqrt(speed), 0.7f + 0.7f * speed);

    // Below the speed of the strong streaks.
    if (SceneObject* strong = car_->fastSpeedFx; strong != strong_) {
        // Looked up again only when the car's strong streaks are another object than before.
        strong_ = strong;
        streaks_ = strong && strong->parent() ? strong->parent()->child("Air") : nullptr;
    }
    if (streaks_)
        streaks_->setActive(driving && car_->currentSpeedKPH > 135 && !strong_->activeSelf() && !car_->nitroAccelerating);

    // The first frame on the ground takes the flight time and clears it, so a landing jolts once
    // at most, and only after more than 0.3 s.
    if (car_->floating)
        flown_ = car_->curFlyTime;
    else if (std::exchange(flown_, 0.0f) > 0.3f && driving && !car_->isCrashed() && XCarCamera::instance)
        XCarCamera::instance->shakeCam({0.03f, 0.25f, 0.03f}, 0.3f);
}
