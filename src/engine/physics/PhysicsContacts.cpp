// What touches what, how the two push each other, and who hears of it.

#include <algorithm>

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include "engine/Engine.h"
#include "engine/physics/PhysicsWorld.h"

// --- found

namespace {

// Decides from layers and kinds alone whether two overlapping bounds become a pair, before
// testPair() looks at any shape. Two triggers never pair, so later code can count on at most one
// trigger in a pair.
struct PairFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        if (!(a->m_collisionFilterGroup & b->m_collisionFilterMask) || !(b->m_collisionFilterGroup & a->m_collisionFilterMask))
            return false;
        auto* first = static_cast<btCollisionObject*>(a->m_clientObject);
        auto* second = static_cast<btCollisionObject*>(b->m_clientObject);
        bool firstTriggers = !first->hasContactResponse(), secondTriggers = !second->hasContactResponse();
        if (firstTriggers && secondTriggers) return false;
        RigidBody *firstBody = bodyOf(first), *secondBody = bodyOf(second);
        if (firstBody == secondBody) return false; // both fixed, or of one body
        // Comes before the rule for solids, so a trigger also pairs with a kinematic body;
        // deliver() decides later whether that starts an event.
        if (firstTriggers || secondTriggers) return true;
        return !first->isStaticOrKinematicObject() || !second->isStaticOrKinematicObject();
    }
};

bool isOnWheels(const btCollisionObject& object) {
    // The order matters: a separate collider may be fixed ground without a body, whose state could
    // not be read.
    return !separateCollider(&object) && PhysicsWorld::state(bodyOf(&object)).onWheels;
}

// What lies loose slows a car, but never lifts it: where it would, it pushes level.
void keepOnWheels(btManifoldPoint& point, const btCollisionObject& first, const btCollisionObject& second) {
    btVector3& normal = point.m_normalWorldOnB; // towards the first
    const bool isFirst = normal.y() > 0;
    const btCollisionObject &lifted = isFirst ? first : second, &below = isFirst ? second : first;
    // Changes the contact only when a car would be lifted by something loose. Another car, fixed
    // ground and kinematic bodies keep their normal, so a car can still stand on the last two.
    if (!isOnWheels(lifted) || isOnWheels(below) || below.isStaticOrKinematicObject()) return;
    constexpr float kSteep = 0.1f; // tells no direction
    // A nearly upright normal has too little level part to flatten, so the line between the two
    // centres gives the direction instead. Otherwise (0.6, 0.8, 0) simply becomes (1, 0, 0).
    if (normal.x() * normal.x() + normal.z() * normal.z() < kSteep * kSteep)
        normal = first.getWorldTransform().getOrigin() - second.getWorldTransform().getOrigin();
    normal.setY(0);
    // Centres straight above one another leave a zero vector here, which a plain normalize() would
    // divide by.
    normal.safeNormalize();
    // The depth stays, so the second object's point has to move to fit the new normal. Its local
    // copy must follow, because Bullet works out the contact again from the local points when it
    // refreshes the manifold.
    point.m_positionWorldOnB = point.m_positionWorldOnA - normal * point.m_distance1;
    point.m_localPointB = second.getWorldTransform().invXform(point.m_positionWorldOnB);
}

// A mesh's inner edges and open rims must neither trip a car nor lift it: a normal that doesn't point out of the face becomes the
// face's own. Bullet always makes the mesh the second object.
bool contactAdded(btManifoldPoint& point, const btCollisionObjectWrapper* other, int, int, const btCollisionObjectWrapper* mesh,
                  int part, int index) {
    if (mesh->getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) {
        keepOnWheels(point, *other->getCollisionObject(), *mesh->getCollisionObject());
        return true;
    }
    // Bullet's own edge correction goes first; the test below then catches the normals that still
    // lean too far from the face.
    btAdjustInternalEdgeContacts(point, mesh, other, part, index);
    btVector3 face;
    static_cast<const btTriangleShape*>(mesh->getCollisionShape())->calcNormal(face);
    face = mesh->getWorldTransform().getBasis() * face;
    // 0.3 is the cosine of about 72 degrees: a normal within that angle of the face's stays as it
    // is.
    if (point.m_normalWorldOnB.dot(face) > 0.3f) return true;
    point.m_normalWorldOnB = face;
    // The old depth was measured along the rejected normal. With 0 the contact stops further
    // movement into the face but has no depth to push out of.
    point.m_distance1 = 0;
    point.m_positionWorldOnB = point.m_positionWorldOnA;
    point.m_localPointB = mesh->getCollisionObject()->getWorldTransform().invXform(point.m_positionWorldOnB);
    return true;
}

// Whether a trigger's pair was already found touching in this step.
bool isEntered(const btBroadphasePair& pair) {
    static btManifoldArray manifolds;
    // Bullet appends to the array, so it has to be emptied first; being static, it keeps its
    // memory between calls. The caller makes sure that the pair has an algorithm.
    manifolds.resize(0);
    pair.m_algorithm->getAllContactManifolds(manifolds);
    for (int i = 0; i < manifolds.size(); ++i)
        for (int k = 0; k < manifolds[i]->getNumContacts(); ++k)
            if (manifolds[i]->getContactPoint(k).getDistance() <= 0) return true;
    return false;
}

// The bounds of a road or a barrier around a whole track hold every car: most of the time none of its triangles is near.
void testPair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
    btBroadphaseProxy *body = pair.m_pProxy0, *fixed = pair.m_pProxy1;
    auto objectOf = [](btBroadphaseProxy* proxy) { return static_cast<btCollisionObject*>(proxy->m_clientObject); };
    auto shapeOf = [&](btBroadphaseProxy* proxy) { return objectOf(proxy)->getCollisionShape(); };
    // Two sleeping objects keep their old manifold untested; collectTouches() passes over it and
    // deliver() keeps the pair alive through sleeps().
    if (!objectOf(body)->isActive() && !objectOf(fixed)->isActive()) return;
    PhysicsWorld& world = PhysicsWorld::get();
    if (!objectOf(body)->hasContactResponse() || !objectOf(fixed)->hasContactResponse()) {
        // Once a touch is found, the remaining sub-steps leave it alone. A body that enters in
        // sub-step 2 and is through by sub-step 3 is thus still seen when touches are collected.
        // Sub-step 1 tests afresh.
        if (world.subStep == 1 || !pair.m_algorithm || !isEntered(pair))
            btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
        return;
    }
    if (shapeOf(body)->getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) std::swap(body, fixed);
    btCollisionObject* object = objectOf(body);
    // The short cut is for a body's own compound shape against a triangle mesh. Everything else,
    // separate colliders included, takes Bullet's usual way.
    if (shapeOf(fixed)->getShapeType() != TRIANGLE_MESH_SHAPE_PROXYTYPE || !shapeOf(body)->isCompound() ||
        separateCollider(object))
        return btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);

    Surroundings& around = PhysicsWorld::state(bodyOf(object)).around;
    // The gathered surroundings serve until the fixed objects change or the body's bounds are no
    // longer covered.
    if (!around.cover(world.fixedVersion, body->m_aabbMin, body->m_aabbMax))
        around.gather(world.broadphase, world.fixedVersion, body->m_aabbMin, body->m_aabbMax,
                      static_cast<btRigidBody*>(object)->getLinearVelocity());
    if (NearMesh* near = around.touched(objectOf(fixed), *object)) {
        // Lends the mesh's shape this body's list of near triangles for one test. It has to be
        // taken back right after, or the next test of the same mesh would use another body's list.
        // For the same reason pairs must be tested one after another.
        near->mesh->shape->close = &near->close;
        btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
        near->mesh->shape->close = nullptr;
    } else if (pair.m_algorithm) // forgets old contacts
        world.broadphase.getOverlappingPairCache()->cleanOverlappingPair(pair, &dispatcher);
}

} // namespace

void PhysicsWorld::findContacts() {
    // Static because Bullet keeps only the pointer.
    static PairFilter filter;
    world.getPairCache()->setOverlapFilterCallback(&filter);
    dispatcher.setNearCallback(testPair);
    // A global of Bullet's, not of this world, and called only for contacts where one of the
    // objects has the custom material flag.
    gContactAddedCallback = contactAdded;
}

// --- collected

Collider* PhysicsWorld::colliderOf(const btCollisionObject* object, int child) const {
    // Here `child` is ignored: for a mesh it is a triangle's number, not a collider's.
    if (Collider* collider = separateCollider(object)) return collider;
    const auto& colliders = state(bodyOf(object)).colliders;
    if (colliders.empty()) return nullptr;
    // Relies on the colliders standing in the same order as the children of the compound shape. A
    // number out of range, such as -1, falls back to the first.
    return colliders[child >= 0 && child < static_cast<int>(colliders.size()) ? static_cast<std::size_t>(child) : 0];
}

Party PhysicsWorld::partyOf(const btCollisionObject* object, int child) const {
    Party party;
    if (Collider* collider = separateCollider(object)) {
        party.id = state(collider).id;
        // With solid siblings of ids 12, 9 and 15, a touch on any of them gets id 9, so the object
        // makes one pair and one event. Triggers keep their own id and are reported singly.
        if (!state(collider).isTrigger) // the first of an object's solid colliders stands for them all
            for (Component* c : collider->object()->components())
                if (auto* sibling = dynamic_cast<Collider*>(c); sibling && state(sibling).object && !state(sibling).isTrigger)
                    party.id = std::min(party.id, state(sibling).id);
        party.generation = state(collider).generation;
        party.object = collider->object();
        party.body = state(collider).owner;
        party.collider = collider;
        party.isTrigger = state(collider).isTrigger;
    } else {
        RigidBody* body = bodyOf(object);
        const BodyState& s = state(body);
        party.id = s.id;
        party.generation = s.generation;
        party.object = body->object();
        party.body = body;
        party.collider = colliderOf(object, child);
    }
    return party;
}

void PhysicsWorld::collectTouches(std::map<PairKey, Pair>& touches) {
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold* manifold = dispatcher.getManifoldByIndexInternal(i);
        if (!manifold->getBody0()->isActive() && !manifold->getBody1()->isActive()) continue;
        // Bullet also keeps points that are close but still apart; only a distance of 0 or less is
        // a touch.
        int first = 0;
        while (first < manifold->getNumContacts() && manifold->getContactPoint(first).getDistance() > 0) ++first;
        if (first == manifold->getNumContacts()) continue;
        const btManifoldPoint& touch = manifold->getContactPoint(first);
        Party a = partyOf(manifold->getBody0(), touch.m_index0), b = partyOf(manifold->getBody1(), touch.m_index1);
        // Puts a trigger on side 0, otherwise the lower id, so that a pair has the same key
        // whichever way round Bullet reports it: bodies 8 and 5 give {5, 8}.
        bool swapped = b.isTrigger || (!a.isTrigger && b.id < a.id);
        if (swapped) std::swap(a, b);
        auto [place, isNew] = touches.try_emplace({a.id, b.id});
        Pair& pair = place->second;
        // Several manifolds can lead to one key; the first one touching supplies the sides,
        // velocity and points.
        if (!isNew) continue;
        auto velocity = [](const Party& party) { return party.body ? state(party.body).velocityBefore : Vec3(0); };
        // Side 1 minus side 0, which is what side 0 is told; addEvents() turns the sign for side
        // 1. Without a body a party counts as standing still.
        pair.relativeVelocity = velocity(b) - velocity(a);
        pair.sides[0] = std::move(a);
        pair.sides[1] = std::move(b);
        for (int p = first; p < manifold->getNumContacts(); ++p) {
            const btManifoldPoint& point = manifold->getContactPoint(p);
            if (point.getDistance() > 0) continue;
            // Bullet's normal leads from its second object to its first.
            Vec3 normal = fromBullet(point.m_normalWorldOnB);
            // Whether swapped or not, the stored normal leads from side 0 to side 1. That suits
            // side 1 as it is, and addEvents() flips it for side 0.
            pair.points.push_back({fromBullet(point.getPositionWorldOnB()), swapped ? normal : -normal});
        }
    }
}

// --- told

namespace {

// Still there and asleep: its contacts with others that sleep stay as they are, and nobody is told of them.
bool sleeps(const Party& party) {
    if (party.body && !party.isTrigger) {
        const BodyState& s = PhysicsWorld::state(party.body);
        // A changed generation means that the body was put into the world anew since the touch, so
        // its old contact can't be carried on.
        return s.generation == party.generation && s.rigid && !s.rigid->isActive();
    }
    if (!party.collider) return false;
    const ShapeState& s = PhysicsWorld::state(party.collider);
    return s.generation == party.generation && s.object && !s.object->isActive();
}

// Holds its own copies and references, since the pairs it came from may be moved or erased before
// it is told.
struct Event {
    enum Kind { Begin, Stay, End, Enter, Exit } kind;
    Ref<SceneObject> listener;
    Party other;
    std::vector<ContactPoint> points;
    Vec3 relativeVelocity{0};
};

void tell(const Event& event) {
    SceneObject* listener = event.listener;
    SceneObject* other = event.other.object;
    Collider* collider = event.other.collider;
    // When the other party is gone, only the end of a contact is still told, with a null object.
    if (!listener || (!other && event.kind != Event::End)) return;
    if ((event.kind == Event::Enter || event.kind == Event::Exit) && !collider) return;
    Contact contact{other, event.other.body, collider, event.points, event.relativeVelocity};
    // A copy, because a callback may add or remove components while the loop runs; the references
    // turn null for those destroyed meanwhile.
    std::vector<Ref<Component>> components(listener->components().begin(), listener->components().end());
    for (const Ref<Component>& component : components) {
        if (!component) continue;
        // Caught for each component, so that one failing callback doesn't keep the others from
        // hearing of the contact.
        try {
            switch (event.kind) {
            case Event::Begin:
                component->contactBegin(contact);
                break;
            case Event::Stay:
                component->contactStay(contact);
                break;
            case Event::End:
                component->contactEnd(contact);
                break;
            case Event::Enter:
                component->triggerEnter(*collider);
                break;
            case Event::Exit:
                component->triggerExit(*collider);
                break;
            }
        } catch (const std::exception& failure) {
            Engine::callbackFailed(failure,
                                   "contact of " + (event.listener ? listener->path() : std::string("a destroyed object")));
        }
        if (!event.listener || (other && !event.other.object)) return; // a callback destroyed one of the two
    }
}

void addEvents(std::vector<Event>& events, Event::Kind kind, const Pair& pair) {
    bool trigger = pair.sides[0].isTrigger;
    // Stay is never passed for a trigger, so whatever isn't Begin is an Exit.
    if (trigger) kind = kind == Event::Begin ? Event::Enter : Event::Exit;
    for (int side = 0; side < 2; ++side) {
        const Party& own = pair.sides[side];
        Event event{kind, own.object, pair.sides[1 - side], pair.points,
                    side == 0 ? pair.relativeVelocity : -pair.relativeVelocity};
        if (side == 0)
            for (ContactPoint& point : event.points) point.normal = -point.normal;
        events.push_back(event);
        // Skipped when the trigger sits on the body's own object, which would otherwise hear the
        // same event twice.
        if (trigger && side == 0 && own.body && own.body->object() != own.object) { // a body hears of its triggers
            event.listener = own.body->object();
            events.push_back(std::move(event));
        }
    }
}

} // namespace

void PhysicsWorld::deliver(std::map<PairKey, Pair>& touches) {
    // Events are gathered first and told last, so no callback runs while `pairs` or `touches` is
    // being walked.
    std::vector<Event> events;
    auto renewed = [](const Pair& was, const Pair& is) {
        return was.sides[0].generation != is.sides[0].generation || was.sides[1].generation != is.sides[1].generation;
    };
    for (auto it = pairs.begin(); it != pairs.end();) {
        auto now = touches.find(it->first);
        // A pair that is no longer found ends unless both sides sleep, as sleeping pairs are not
        // collected. One whose side was put in anew ends here too, and the loop below then begins
        // it again, so End comes before Begin.
        if (now == touches.end() ? !std::ranges::all_of(it->second.sides, sleeps) : renewed(it->second, now->second)) {
            it->second.points.clear();
            addEvents(events, Event::End, it->second);
            it = pairs.erase(it);
        } else
            ++it;
    }
    for (auto& [key, touch] : touches) {
        auto known = pairs.find(key);
        if (known != pairs.end()) {
            if (!touch.sides[0].isTrigger) addEvents(events, Event::Stay, touch);
            // Moved only after the Stay event has copied it. Keeping the latest touch gives a
            // later End the current parties.
            known->second = std::move(touch);
            continue;
        }
        // A standing, kinematic body starts nothing.
        auto moves = [](const Party& party) { return party.body && !party.body->isKinematic(); };
        // A pair refused here is not remembered, so it can still begin in a later step, once one
        // of its bodies is no longer kinematic.
        if (!moves(touch.sides[0]) && !moves(touch.sides[1])) continue;
        addEvents(events, Event::Begin, touch);
        pairs.emplace(key, std::move(touch));
    }
    for (const Event& event : events) tell(event);
}
