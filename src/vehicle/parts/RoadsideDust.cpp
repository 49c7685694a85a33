/*
 * Blows dust from the rear wheels while they roll over a verge. started() clones one cloud for
 * each rear suspension, and frame() asks the road system what lies under each cloud, then colours,
 * turns, starts or stops it. The two wheels are judged apart, so one may raise dust while the
 * other is on asphalt.
 */
#include "vehicle/parts/RoadsideDust.h"

#include "core/PlayState.h"
#include "core/config/XGameConfigs.h"
#include "engine/Describe.h"
#include "engine/io/Resources.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XRoadSystem.h"
#include "vehicle/wheels/XWheelSuspension.h"

REGISTER_COMPONENT(RoadsideDust);

void RoadsideDust::started() {
    car_ = object()->get<XCarController>();
    const bool rain = PlayState::curCfgMatch && PlayState::curCfgMatch->rainEffect;
    SceneObject* cloud = car_ && !rain ? Resources::loadTemplate("Effects/RoadsideDust") : nullptr;
    // In rain, or on a road without verges, the component switches itself off.
    if (!cloud || !XRoadSystem::instance || XRoadSystem::instance->verges.empty()) return setEnabled(false);
    const XWheelSuspension* rear[] = {car_->suspensionRL, car_->suspensionRR};
    for (std::size_t i = 0; i < clouds_.size(); ++i) {
        if (!rear[i]) continue;
        SceneObject* effect = clone(cloud, rear[i]->object());
        effect->setLocalPosition({0, -rear[i]->Radius(), 0});
        clouds_[i] = effect->getInChildren<ParticleSystem>();
        clouds_[i]->stop();
    }
}

void RoadsideDust::frame() {
    const XRoadSystem* road = XRoadSystem::instance;
    const bool rolls = road && car_ && car_->currentSpeedKPH > 30 && !car_->floating && !DriveGates::gamePaused;
    for (ParticleSystem* cloud : {clouds_[0].get(), clouds_[1].get()}) {
        if (!cloud) continue;
        // A slow, floating or paused car gets no verge, so its clouds stop by the same path as on
        // asphalt.
        const XRoadSystem::Verge* verge = rolls ? road->vergeAt(cloud->object()->position(), car_->curTargetIdx) : nullptr;
        if (verge) {
            // The start keeps its own alpha and the end has none, so the dust fades out in the
            // verge's colour.
            cloud->startColor = Color(Vec3(verge->dust), cloud->startColor.a);
            cloud->endColor = Color(Vec3(verge->dust), 0);
            cloud->object()->setForward(-car_->runningForward);
        }
        if (verge && !cloud->isPlaying()) cloud->play();
        if (!verge && cloud->isPlaying()) cloud->stop();
    }
}
