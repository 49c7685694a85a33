/*
 * Moves an object by keys or by itself in the physics step, and answers contacts by changing the
 * global time scale and turning its speed round. Settings keys are read once a frame, movement
 * keys in Move. The contact methods pass through reactsTo, which also logs, then set the scale at
 * once and again later through delayed calls, which can overlap when contacts follow quickly.
 */
#include "devtools/CollisionTestMove.h"

#include "core/DelayInvoke.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/Log.h"

REGISTER_COMPONENT(CollisionTestMove);

void CollisionTestMove::describe(Describe& d) {
    using C = CollisionTestMove;
    d.field("speedX", &C::speedX)
        .field("speedZ", &C::speedZ)
        .field("pointPrefab", &C::pointPrefab)
        .field("autoMove", &C::autoMove)
        .field("translateMove", &C::translateMove)
        .field("slowMotionWhenCollisionEnter", &C::slowMotionWhenCollisionEnter)
        .field("slowMotionWhenCollisionStay", &C::slowMotionWhenCollisionStay)
        .field("slowMotionWhenCollisionExit", &C::slowMotionWhenCollisionExit)
        .field("reverseSpeedWhenCollision", &C::reverseSpeedWhenCollision)
        .field("randomSpeedAfterCollision", &C::randomSpeedAfterCollision);
}

// The world stands still for half a real second, whatever else asks for.
static void standStill(Action then) {
    Clock::setScale(0);
    // The wait has to count real time: at scale 0 a scaled wait would never end.
    DelayInvoke::DelayDo(std::move(then), 0.5f, true, [] { Clock::setScale(0); });
}

void CollisionTestMove::started() { rigid = object()->get<RigidBody>(); }

void CollisionTestMove::frame() {
    if (Input::wasPressed(Key::Space))
        autoMove = !autoMove;
    else if (Input::wasPressed(Key::Digit1))
        Engine::setTargetFrameRate(30);
    else if (Input::wasPressed(Key::Digit2))
        Engine::setTargetFrameRate(60);
    else if (Input::wasPressed(Key::Digit3))
        Engine::setTargetFrameRate(120);
}

void CollisionTestMove::physicsStep() { Move(); }

// With W and D held, translation adds both steps: (10, 0, 10) times kStep at the default speeds.
// As a velocity the later key in the table replaces the earlier, so D alone counts, and with no
// key held no new velocity is set.
void CollisionTestMove::Move() {
    // Pushed along, S goes straight back; as a velocity it also drifts sideways.
    const std::pair<Key, Vec3> keys[] = {{Key::W, {0, 0, speedZ}},
                                         {Key::S, {translateMove ? 0 : speedX, 0, -speedZ}},
                                         {Key::A, {-speedX, 0, 0}},
                                         {Key::D, {speedX, 0, 0}}};
    auto go = [this](Vec3 speed) {
        if (translateMove)
            object()->translate(speed * Clock::kStep);
        else if (rigid)
            rigid->setVelocity(speed);
    };
    if (autoMove) return go({speedX, 0, speedZ});
    for (const auto& [key, speed] : keys)
        if (Input::isHeld(key)) go(speed);
}

bool CollisionTestMove::reactsTo(const Contact& contact, const char* event) const {
    Log::info(std::string(event) + ":::" + (contact.object ? contact.object->name : ""));
    return contact.object && contact.object->tag == "RoadSide" && pointPrefab;
}

// Freezes for 0.5 real seconds, runs at 0.02 for 3 more, in which about 0.06 seconds of game time
// pass, then returns to 1. The delayed calls do not block, so the speeds turn during the freeze.
void CollisionTestMove::slowDownAndBounce() {
    if (slowMotionWhenCollisionEnter) {
        Clock::setScale(0);
        DelayInvoke::DelayDo(
            [] {
                Clock::setScale(0.02f);
                DelayInvoke::DelayDo([] { Clock::setScale(1); }, 3, true);
            },
            0.5f, true);
    } else
        Clock::setScale(1);
    if (!reverseSpeedWhenCollision) return;
    // X and Z draw separately, so the direction can change as well as the speed: a draw of 3 gives
    // -1.5 and turns 10 into -15.
    speedX *= randomSpeedAfterCollision ? -0.5f * static_cast<float>(rng::range(1, 5)) : -1;
    speedZ *= randomSpeedAfterCollision ? -0.5f * static_cast<float>(rng::range(1, 5)) : -1;
    Move();
}

void CollisionTestMove::contactBegin(const Contact& contact) {
    if (reactsTo(contact, "Enter")) slowDownAndBounce();
}

void CollisionTestMove::contactStay(const Contact& contact) {
    if (!reactsTo(contact, "Stay")) return;
    slowDownAndBounce();
    if (slowMotionWhenCollisionStay)
        standStill([] { Clock::setScale(0.02f); });
    else
        Clock::setScale(1);
}

void CollisionTestMove::contactEnd(const Contact& contact) {
    // Called for its log line only: the answer is dropped, so the end of contact with any object
    // sets the time scale.
    reactsTo(contact, "Exit");
    if (slowMotionWhenCollisionExit)
        standStill([] { Clock::setScale(1); });
    else
        Clock::setScale(1);
}
