#pragma once
// Inside the engine: how objects come to life, step and end. The game uses SceneObject and World.

#include <memory>
#include <string>
#include <vector>

#include "engine/World.h"

class SceneBuild;

struct Lifecycle {
    // Objects of a subtree whose activity changes come up or go down here.
    static void refreshActive(SceneObject* top);
    static void wake(const std::vector<SceneObject*>& tops);
    static void end(Object* object, bool atOnce);
    static void endComponent(Component* component);
    static void endObject(SceneObject* object);

    static void startPending();
    static void step(ComponentType::Step kind);
    static void endOfFrame(); // deferred and timed destroys, then the memory of the dead
    static void freeDead();

    static SceneObject* bare(const std::string& name, SceneObject* parent); // not in the scene, not awake
    static Component* attach(SceneObject* object, const ComponentType& type);
    static void toScene(SceneObject* root);
    static void detach(SceneObject* object);

    static void endScene(bool persistentToo);
    static void loadScene(SceneBuild& build); // destroys the old one first; throws DataError

    static void enter(Component* component); // into the step lists
    static void leave(Component* component);
    static void goDown(Component* component);
    static void comeUp(Component* component);
};

// Inside the engine: the running tasks.
struct Tasks {
    static void step();             // once per frame
    static void stepAfterPhysics(); // those that wait for a physics step
};

// Inside the engine: the running tweens.
struct Tweens {
    static void step();
};

struct ClockControl {
    static void beginFrame(double realSeconds);
    static bool takeStep(); // true as long as a physics step is due; advances the step's time
    static void endSteps();
    static void sceneLoaded();
    static float stepFraction(); // how far the drawn moment lies between the last two physics steps, 0..1
};
