#pragma once

#include <array>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"

class XWheelSuspension;

// Flames from the exhausts, smoke from the tyres, and the streaks of speed over the player's screen.
struct CarFlames {
    using Effects = std::vector<Ref<SceneObject>>; // one entry for each effect point

    Effects fxRunNitro, fxRunNitro_normal, fxRunNitro_nitrol1, fxRunNitro_nitrol2, fxAccNitro1, fxAccNitro2;
    Ref<SceneObject> fastSpeedFx, nitro1SpeedFx, nitro2SpeedFx; // over the screen, player only
    Ref<SceneObject> fastSpeedFxPos;
    Ref<SceneObject> blueNitroEf, yellowNitroEf; // flash when nitro is picked up
    Ref<ParticleSystem> fxDriftFL, fxDriftFR, fxDriftRL, fxDriftRR;
    float firstStartSmokeTime = -1; // seconds that the tyres still smoke from the start

protected:
    void createPickUpFlashes(SceneObject* at);
    void createSmoke(const std::array<XWheelSuspension*, 4>& wheels);
    void createSpeedStreaks();
    void findFlames(const Effects& points, bool withRunFires);
    void showSmoke(bool smoking, Vec3 direction);
    void showFlames(const Effects& flames, bool show);
    void showSpeedStreaks(SceneObject* streaks, bool show); // in place of those of the top speed
    void showRunFires(const Effects& fires, bool show);
};
