#pragma once

#include <memory>

#include "engine/sound/Audio.h"

// What a car sounds like. Each clip may be missing, and its source with it.
struct CarSounds {
    std::shared_ptr<AudioClip> engineClip, skidClip, impactClip, jet1Clip, jet2Clip, touchGroundClip, jetStopClip;
    Ref<AudioSource> engineSound, skidSound, impactSound, jet1Sound, jet2Sound, touchGroundSound, nitroStopSound;
    float engineTone = 1; // this engine's own pitch beside others of its kind
    int soundTimer = 0;   // physics steps

    void playSkidSound(float intensity); // 0..1

protected:
    void createSounds(SceneObject* car);
    void startEngineSound();
    void tuneEngineSound(float volume, float shareOfTopSpeed); // in every physics step
    void setSkidIntensity(float intensity);
    void stopSkidSound();
    void playJet(int step); // of the nitro: 1, 2, or 0 for none
    void silence();         // for good
};
