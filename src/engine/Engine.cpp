/*
 * One call of frame() leads from clocks and input through a varying number of physics steps to
 * frame steps and drawing, and ends with the change of scene. What must last between calls sits in
 * one FrameLoop: World only leaves a scene's name there, and changeScene() takes it up after
 * drawing, building in one go or in slices. A DataError told to callbackFailed() waits there too,
 * until the frame is over. The layer names at the end are a separate table.
 */
#include "engine/Engine.h"

#include <cmath>
#include <limits>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/Clock.h"
#include "engine/DataNode.h"
#include "engine/Input.h"
#include "engine/Layers.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/SceneBuild.h"
#include "engine/WallClock.h"
#include "engine/graphics/Renderer.h"
#include "engine/motion/Animator.h"

namespace {

struct FrameLoop {
    std::map<Engine::Pass, std::vector<std::function<void()>>> passes;
    std::map<int, std::function<void(Engine::Lifecycle)>> listeners;
    int lastListener = 0;
    int frameRate = 30;
    std::string wantedScene;
    std::shared_ptr<AsyncOperation> loading;
    std::unique_ptr<SceneBuild> building; // over several frames
    std::string expectedScene;
    std::unique_ptr<SceneBuild> ahead; // of the expected scene, as far as it has come
    double buildPerFrame = std::numeric_limits<double>::infinity();
    std::string brokenData; // what the first DataError of this frame said
};

FrameLoop& frameLoop() {
    static auto* s = new FrameLoop;
    return *s;
}

// An action must not add to the pass that is running: push_back could move the vector under this
// loop.
void runPass(Engine::Pass pass) {
    for (auto& action : frameLoop().passes[pass]) action();
}

// Reached only in frames with no scene to load. The first one just creates the build, later ones
// advance it.
void buildAhead() {
    FrameLoop& loop = frameLoop();
    if (loop.ahead)
        loop.ahead->advance(loop.buildPerFrame);
    else if (!loop.expectedScene.empty() && std::isfinite(loop.buildPerFrame))
        loop.ahead = std::make_unique<SceneBuild>(loop.expectedScene);
}

void beginWantedScene() {
    FrameLoop& loop = frameLoop();
    const std::string scene = std::exchange(loop.wantedScene, {});
    loop.building = nullptr; // overtaken
    if (loop.loading) {
        // Only loadAsync of the expected scene takes over the work done ahead. expect({}) then
        // drops whatever is left, while a plain load leaves it alone.
        if (scene == loop.expectedScene) loop.building = std::move(loop.ahead);
        World::expect({});
    }
    if (!loop.building) loop.building = std::make_unique<SceneBuild>(scene);
}

void changeScene() {
    if (!frameLoop().wantedScene.empty()) beginWantedScene();
    std::unique_ptr<SceneBuild> build = std::move(frameLoop().building);
    if (!build) return buildAhead();
    // Who loads at once wants the old scene to be gone before the new one is made.
    if (frameLoop().loading && std::isfinite(frameLoop().buildPerFrame) && !build->advance(frameLoop().buildPerFrame)) {
        frameLoop().building = std::move(build);
        return;
    }
    // Taken out before completed() runs: that callback may call loadAsync again, and its new
    // operation must not be cleared here.
    auto operation = std::exchange(frameLoop().loading, nullptr);
    Lifecycle::loadScene(*build);
    if (!operation) return;
    operation->progress = 1;
    operation->done = true;
    if (operation->completed) operation->completed();
}

} // namespace

void Engine::callbackFailed(const std::exception& failure, std::string_view context) {
    Log::exception(failure, context);
    if (dynamic_cast<const DataError*>(&failure) && frameLoop().brokenData.empty()) frameLoop().brokenData = failure.what();
}

void Engine::frame(double realSeconds) {
    ClockControl::beginFrame(realSeconds);
    WallClock::advance(realSeconds);
    runPass(Pass::Input);
    Input::beginFrame();
    ::Lifecycle::startPending();
    runPass(Pass::Interface);

    // Runs not at all or several times in a frame. Starts are repeated so that what one step
    // created is started before the next step's physics.
    while (ClockControl::takeStep()) {
        ::Lifecycle::startPending();
        runPass(Pass::BeforeStep);
        ::Lifecycle::step(ComponentType::Physics);
        runPass(Pass::Simulate);
        Tasks::stepAfterPhysics();
    }
    ClockControl::endSteps();
    runPass(Pass::Interpolate);

    ::Lifecycle::startPending();
    ::Lifecycle::step(ComponentType::Frame);
    Tweens::step();
    Tasks::step();
    Animator::stepAll();
    runPass(Pass::Animators);
    ::Lifecycle::step(ComponentType::Late);
    runPass(Pass::Listener);
    ::Lifecycle::endOfFrame();
    runPass(Pass::Store);
    runPass(Pass::Draw);
    Renderer::drawFrame();
    changeScene();
    // Thrown last, so that the rest of the frame still runs. The exchange clears the text, or
    // every later frame would throw again.
    if (!frameLoop().brokenData.empty()) throw DataError(std::exchange(frameLoop().brokenData, {}));
}

void Engine::shutDown() {
    frameLoop().building = nullptr;
    World::expect({});
    ::Lifecycle::endScene(true);
    runPass(Pass::Store);
}

void Engine::addToPass(Pass pass, std::function<void()> action) { frameLoop().passes[pass].push_back(std::move(action)); }

int Engine::targetFrameRate() { return frameLoop().frameRate; }
void Engine::setTargetFrameRate(int framesPerSecond) { frameLoop().frameRate = framesPerSecond; }

int Engine::onLifecycle(std::function<void(Lifecycle)> listener) {
    frameLoop().listeners[++frameLoop().lastListener] = std::move(listener);
    return frameLoop().lastListener;
}
void Engine::removeListener(int id) { frameLoop().listeners.erase(id); }
void Engine::tellLifecycle(Lifecycle event) {
    // Walks a copy, so a listener may remove itself or add others. One that is removed meanwhile
    // is still told this event.
    for (auto& [id, listener] : std::map(frameLoop().listeners)) listener(event);
}

void Engine::spreadLoading(double secondsPerFrame) { frameLoop().buildPerFrame = secondsPerFrame; }

void World::load(const std::string& scene) {
    frameLoop().wantedScene = scene;
    // An unfinished loadAsync loses its operation here, so its completed() is never called. Of
    // several requests in one frame the last one wins.
    frameLoop().loading = nullptr;
}

std::shared_ptr<AsyncOperation> World::loadAsync(const std::string& scene) {
    load(scene);
    return frameLoop().loading = std::make_shared<AsyncOperation>();
}

void World::expect(const std::string& scene) {
    frameLoop().ahead = nullptr;
    frameLoop().expectedScene = hasScene(scene) ? scene : "";
}

// --- layers

namespace {
std::string& layerName(int index) {
    static std::string names[32] = {"Default", "", "", "", "", "UI"};
    // Wraps round instead of failing: 33 gives 1, -1 gives 31.
    return names[index & 31];
}
} // namespace

void Layers::define(int index, std::string name) { layerName(index) = std::move(name); }
const std::string& Layers::name(int index) { return layerName(index); }
int Layers::index(std::string_view name) {
    // Unnamed layers hold an empty string, so an empty name would match one of them; it gives -1
    // instead.
    for (int i = 0; i < 32 && !name.empty(); ++i)
        if (layerName(i) == name) return i;
    return -1;
}
