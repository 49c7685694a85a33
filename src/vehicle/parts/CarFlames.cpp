/*
 * Clones effect templates onto a car, keeps references to their parts and later switches these on
 * and off. The create methods and findFlames have to run first, since the show methods work on
 * what they stored. A reference that stayed null is skipped, so a missing template costs just its
 * own effect.
 */
#include "vehicle/parts/CarFlames.h"

#include "core/config/XGamePrefabs.h"
#include "engine/io/Resources.h"
#include "vehicle/wheels/XWheelSuspension.h"

void CarFlames::createPickUpFlashes(SceneObject* at) {
    SceneObject* effect = clone(Resources::loadTemplate("CarEffect"), at);
    if (!effect) return;
    effect->setLocalPosition(Vec3(0));
    effect->setLocalRotation(Quat(1, 0, 0, 0));
    blueNitroEf = effect->child("NitroBlue");
    yellowNitroEf = effect->child("NitroYellow");
    for (SceneObject* child : effect->children()) child->setActive(false);
}

void CarFlames::createSmoke(const std::array<XWheelSuspension*, 4>& wheels) {
    const XGamePrefabs* prefabs = XGamePrefabs::instance;
    Ref<ParticleSystem>* smoke[] = {&fxDriftFL, &fxDriftFR, &fxDriftRL, &fxDriftRR};
    for (std::size_t i = 0; i < wheels.size(); ++i) {
        SceneObject* effect = prefabs && wheels[i] ? clone(prefabs->fxDriftSmoke.get(), wheels[i]->object()) : nullptr;
        if (!effect) continue;
        // Lowered by the radius from the hub to where the tyre meets the road: 0.35 gives a height
        // of -0.35.
        effect->setLocalPosition({0, -wheels[i]->Radius(), 0});
        *smoke[i] = effect->getInChildren<ParticleSystem>();
        if (*smoke[i]) (*smoke[i])->stop();
    }
}

void CarFlames::createSpeedStreaks() {
    SceneObject* speed = fastSpeedFxPos ? clone(Resources::loadTemplate("FastSpeedFx"), fastSpeedFxPos.get()) : nullptr;
    if (!speed) return;
    fastSpeedFx = speed->child("TopSpeed");
    nitro1SpeedFx = speed->child("Nitro1");
    nitro2SpeedFx = speed->child("Nitro2");
}

void CarFlames::findFlames(const Effects& points, bool withRunFires) {
    for (SceneObject* point : points) {
        SceneObject* fire = point ? point->child("Fire") : nullptr;
        // Nulls are stored too, so that index i means the same effect point in each list filled
        // here. Without run fires those three lists do not grow, which is why showRunFires checks
        // their size.
        fxRunNitro.push_back(fire);
        if (withRunFires) {
            fxRunNitro_normal.push_back(fire ? fire->child("CarExhaustFire") : nullptr);
            fxRunNitro_nitrol1.push_back(fire ? fire->child("CarExhaustFire_Blue") : nullptr);
            fxRunNitro_nitrol2.push_back(fire ? fire->child("CarExhaustFire_Yellow") : nullptr);
        }
        fxAccNitro1.push_back(point ? point->child("Nitro1") : nullptr);
        fxAccNitro2.push_back(point ? point->child("Nitro2") : nullptr);
    }
}

void CarFlames::showSmoke(bool smoking, Vec3 direction) {
    for (ParticleSystem* smoke : {fxDriftFL.get(), fxDriftFR.get(), fxDriftRL.get(), fxDriftRR.get()}) {
        if (!smoke) continue;
        if (smoking) smoke->object()->setForward(direction);
        // Started and stopped only on a change, so this may be called again and again with the
        // same state.
        if (smoking && !smoke->isPlaying()) smoke->play();
        if (!smoking && smoke->isPlaying()) smoke->stop();
    }
}

void CarFlames::showFlames(const Effects& flames, bool show) {
    // The test comes before the decrement, so an empty list ends at once and the unsigned index is
    // not used after it wraps.
    for (std::size_t i = flames.size(); i-- > 0;)
        if (flames[i]) flames[i]->setActive(show);
}

void CarFlames::showSpeedStreaks(SceneObject* streaks, bool show) {
    // The top speed streaks go out even when show is false; the caller has to bring them back.
    if (fastSpeedFx) fastSpeedFx->setActive(false);
    if (streaks) streaks->setActive(show);
}

void CarFlames::showRunFires(const Effects& fires, bool show) {
    for (std::size_t i = fxRunNitro.size(); i-- > 0;)
        if (fxRunNitro[i] && i < fires.size() && fires[i]) fires[i]->setActive(show);
}
