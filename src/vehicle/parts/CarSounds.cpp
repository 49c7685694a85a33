#include "vehicle/parts/CarSounds.h"

#include <algorithm>
#include <cmath>

#include "core/AudioPlayer.h"
#include "core/store/StorePlayer.h"
#include "engine/Maths.h"

void CarSounds::createSounds(SceneObject* car) {
    AudioPlayer* player = AudioPlayer::Instance();
    if (!player) return;
    auto source = [&](float volume, const std::shared_ptr<AudioClip>& clip, bool loop) {
        return clip ? player->createSoundSource(car, 5, volume, clip, loop, false) : nullptr;
    };
    engineSound = source(0, engineClip, true);
    if (engineSound) engineSound->maxDistance = 25; // or the whole grid roars in the driver's ear
    skidSound = source(0, skidClip, true);
    impactSound = source(1, impactClip, false);
    jet1Sound = source(1, jet1Clip, false);
    jet2Sound = source(1, jet2Clip, false);
    touchGroundSound = source(1, touchGroundClip, false);
    nitroStopSound = source(1, jetStopClip, false);
}

void CarSounds::startEngineSound() {
    if (!engineSound) return;
    // A field of equal loops in step would be one loud, hollow engine: each has a start and a tone of its own.
    static int started = 0;
    const float share = std::fmod(0.618f * static_cast<float>(++started), 1.0f);
    engineTone = 0.94f + 0.12f * share;
    engineSound->pitch = engineTone;
    engineSound->play(share * std::max(0.0f, engineSound->clip->length));
}

void CarSounds::tuneEngineSound(float volume, float shareOfTopSpeed) {
    if (++soundTimer < 3) return;
    soundTimer = 0;
    if (!engineSound) return;
    // The source's volume is the wanted one times the player's setting.
    float setting = StorePlayer::soundVolume, now = setting > 0 ? engineSound->volume / setting : 0;
    // Fixed shares: this counts steps, whatever the frame rate.
    engineSound->volume = maths::lerp(now, volume, 0.1f) * setting;
    engineSound->pitch = maths::lerp(engineSound->pitch, engineTone * maths::lerp(1, 3, shareOfTopSpeed), 0.17f);
}

void CarSounds::setSkidIntensity(float intensity) {
    if (skidSound) skidSound->volume = maths::clamp01(intensity) * StorePlayer::soundVolume;
}

void CarSounds::playSkidSound(float intensity) {
    setSkidIntensity(intensity);
    if (skidSound) skidSound->play();
}

void CarSounds::stopSkidSound() {
    if (skidSound) skidSound->stop();
}

void CarSounds::playJet(int step) {
    if (jet1Sound) step == 1 ? jet1Sound->play() : jet1Sound->stop();
    if (jet2Sound && step == 2) jet2Sound->play();
    if (jet2Sound && step == 0) jet2Sound->stop();
}

void CarSounds::silence() {
    for (AudioSource* source : {engineSound.get(), skidSound.get(), impactSound.get(), jet1Sound.get(), jet2Sound.get(),
                                touchGroundSound.get(), nitroStopSound.get()})
        if (source) source->setEnabled(false);
}
