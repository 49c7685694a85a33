#pragma once

#include <string>

#include "engine/physics/Physics.h"
#include "race/GuidePostType.h"
#include "vehicle/TrackItem.h"

class XCarController;

// Something on the track that reacts to a car: a pick-up, an obstacle, the finish, a speed pad, a ramp, a sign.
class Item : public TrackItem {
public:
    ItemType iType = ItemType::None;
    Ref<Collider> iCollider;        // none: the object's own
    float nitroVolume = 20;         // of a pick-up; the gauge holds 100
    std::string hitCarSndName;      // "" silent
    float SpeedUpItemDelayTime = 2; // seconds after a speed pad until nitro is used up again
    GuidePostType guidePostType = GuidePostType::None;

    bool beHit = false; // triggered, and not armed again yet
    Vec3 originPos{0}, originAngle{0}, originScale{1};
    Ref<RigidBody> rigid;
    bool useGravity = true;

    static void describe(Describe& d);
    void created() override;
    void contactBegin(const Contact& contact) override;
    void contactEnd(const Contact& contact) override;
    void triggerEnter(Collider& other) override;
    void triggerExit(Collider& other) override;

    void reset(); // armed, and back where it started
    void recycle();
    void carStartSkill() override;

private:
    void resetAfter(float seconds);
    void greet(XCarController& car); // its sound
    void crossFinish(XCarController& car);
    void showBanner(bool shown, bool lap2);
    void enterSpeedPad(XCarController& car);
    void leaveSpeedPad(XCarController& car);
    Task bannerOfFirstLap();
    Task bannerAfter(float seconds, bool shown, bool lap2);
    Task hideObstacle();
    Task returnWhenLost();

    Ref<XCarController> hitBy_; // the last one
};
