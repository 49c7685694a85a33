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

struct State {
    std::map<Engine::Pass, std::vector<std::function<void()>>> passes;
    std::map<int, std::function<void(Engine::Lifecycle)>> listeners;
    int lastListener = 0;
    int frameRate = 30;
    std::string wantedScene;
    std::shared_ptr<AsyncOperation> loading;
    std::unique_ptr<SceneBuild> building; // over several frames
    double buildPerFrame = std::numeric_limits<double>::infinity();
    std::string brokenData; // what the first DataError of this frame said
};

State& state() {
    static auto* s = new State;
    return *s;
}

void runPass(Engine::Pass pass) {
    for (auto& action : state().passes[pass]) action();
}

void changeScene() {
    if (!state().wantedScene.empty()) {
        state().building = nullptr; // overtaken
        state().building = std::make_unique<SceneBuild>(std::exchange(state().wantedScene, {}));
    }
    std::unique_ptr<SceneBuild> build = std::move(state().building);
    if (!build) return;
    // Who loads at once wants the old scene to be gone before the new one is made.
    if (state().loading && std::isfinite(state().buildPerFrame) && !build->advance(state().buildPerFrame)) {
        state().building = std::move(build);
        return;
    }
    auto operation = std::exchange(state().loading, nullptr);
    Lifecycle::loadScene(*build);
    if (!operation) return;
    operation->progress = 1;
    operation->done = true;
    if (operation->completed) operation->completed();
}

} // namespace

void Engine::callbackFailed(const std::exception& failure, std::string_view context) {
    Log::exception(failure, context);
    if (dynamic_cast<const DataError*>(&failure) && state().brokenData.empty()) state().brokenData = failure.what();
}

void Engine::frame(double realSeconds) {
    ClockControl::beginFrame(realSeconds);
    WallClock::advance(realSeconds);
    runPass(Pass::Input);
    Input::beginFrame();
    ::Lifecycle::startPending();
    runPass(Pass::Interface);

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
    if (!state().brokenData.empty()) throw DataError(std::exchange(state().brokenData, {}));
}

void Engine::shutDown() {
    state().building = nullptr;
    ::Lifecycle::endScene(true);
    runPass(Pass::Store);
}

void Engine::addToPass(Pass pass, std::function<void()> action) { state().passes[pass].push_back(std::move(action)); }

int Engine::targetFrameRate() { return state().frameRate; }
void Engine::setTargetFrameRate(int framesPerSecond) { state().frameRate = framesPerSecond; }

int Engine::onLifecycle(std::function<void(Lifecycle)> listener) {
    state().listeners[++state().lastListener] = std::move(listener);
    return state().lastListener;
}
void Engine::removeListener(int id) { state().listeners.erase(id); }
void Engine::tellLifecycle(Lifecycle event) {
    for (auto& [id, listener] : std::map(state().listeners)) listener(event);
}

void Engine::spreadLoading(double secondsPerFrame) { state().buildPerFrame = secondsPerFrame; }

void World::load(const std::string& scene) {
    state().wantedScene = scene;
    state().loading = nullptr;
}

std::shared_ptr<AsyncOperation> World::loadAsync(const std::string& scene) {
    load(scene);
    return state().loading = std::make_shared<AsyncOperation>();
}

// --- layers

namespace {
std::string& layerName(int index) {
    static std::string names[32] = {"Default", "", "", "", "", "UI"};
    return names[index & 31];
}
} // namespace

void Layers::define(int index, std::string name) { layerName(index) = std::move(name); }
const std::string& Layers::name(int index) { return layerName(index); }
int Layers::index(std::string_view name) {
    for (int i = 0; i < 32 && !name.empty(); ++i)
        if (layerName(i) == name) return i;
    return -1;
}
