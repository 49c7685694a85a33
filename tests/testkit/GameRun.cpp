/*
 * Starts the game inside the test process, steps it by hand and asks what it shows, logs and
 * draws. The constructor prepares store, log, seed and screen before setting up the game, then
 * picks a renderer and loads the scene; from there the other methods move time on through frame().
 * Normally a Recorder only notes what is drawn, while watch() with a function switches to real
 * drawing and measures each frame. The functions at the end fork processes of their own, because
 * much of the game's state is global and a test may need a fresh start or a second program beside
 * it.
 */
#include "testkit/GameRun.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <clocale>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <time.h>
#include <unistd.h>

#include <gtest/gtest.h>

#include "app/GameSetup.h"
#include "app/LocalServer.h"
#include "core/RoomCalls.h"
#include "core/config/XGameConfigs.h"
#include "engine/Beside.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/desktop/GlRenderer.h"
#include "engine/desktop/Window.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "engine/io/Settings.h"
#include "engine/ui/Check.h"
#include "engine/ui/Ui.h"
#include "garage/windows/GarageScene.h"
#include "testkit/Paths.h"

namespace fs = std::filesystem;

namespace {

// Records frames, and draws for real only what is drawn once and then kept: pictures of cars.
struct Recorder : Renderer {
    std::shared_ptr<RecordingRenderer> records;
    std::shared_ptr<GlRenderer> gl;
    bool inFrame = false;
    Recorder(std::shared_ptr<RecordingRenderer> r, std::shared_ptr<GlRenderer> g) : records(std::move(r)), gl(std::move(g)) {}
    void beginFrame() override {
        inFrame = true;
        records->beginFrame();
    }
    void endFrame() override { inFrame = false; }
    void drawInterface(const UiBatch& batch, const RenderTexture* target) override { records->drawInterface(batch, target); }
    void drawCamera(const CameraView& view) override {
        records->drawCamera(view);
        // Only a camera with a target of its own, drawn outside a frame, goes to the real
        // renderer. Without graphics gl is null and everything is merely recorded.
        if (inFrame || !gl || !view.camera->target) return;
        gl->beginFrame();
        gl->drawCamera(view);
        gl->endFrame();
    }
};

// The content for later, as a player has it who has fetched all.
void addLaterContent() {
    const Json later = Json::parse(std::ifstream(dataFolder() + "/Bundles.json"));
    const fs::path bundles = fs::path(packFile()).replace_filename("bundles/Android@" + json::getText(later, "version"));
    // With an error code given, a missing folder yields no entries instead of an exception.
    std::error_code none;
    for (const auto& bundle : fs::directory_iterator(bundles, none)) Resources::mountPack(bundle.path());
    // Static, so it keeps the listener found by the first call. A second game in the same process
    // would otherwise wrap the lambda below in another one.
    static const auto configured = RoomCalls::configured.listener;
    RoomCalls::configured.listener = [] {
        // The empty names are filled in before the first listener runs, so that it already sees
        // them.
        for (XGameConfigs::Car& car : XGameConfigs::instance->cars) {
            if (car.standard.empty()) car.standard = car.carShowPrefabName;
            if (car.lowpoly.empty()) car.lowpoly = car.carRacePrefabName;
        }
        configured();
    };
}

} // namespace

GameRun::GameRun(GameOptions options) : options_(std::move(options)) {
    std::setlocale(LC_ALL, ""); // as a library of the desktop may do: numbers with a comma
    ownStore_ = options_.store.empty();
    if (ownStore_) options_.store = newStore();
    logId_ = Log::subscribe([this](const std::string& message, const std::string&, LogType) { log_.push_back(message); });
    rng::seed(options_.seed);
    Beside::waits = options_.repeats;
    Screen::setSize(options_.width, options_.height);
    // Asked before setUpGame is handed the folder, after which it need no longer be empty. Without
    // a scene nothing counts as new, and neither the first car nor the setting below is touched.
    const bool isNew = !options_.scene.empty() && fs::is_empty(options_.store),
               begins = isNew && !options_.newcomer && !options_.firstRace;
    setUpGame({dataFolder(), packFile(), options_.store});
    if (!options_.server) addLaterContent();
    if (begins) skipFirstRace();
    if (isNew && !options_.firstRace) Settings::setInt("ForceGd", 0);
    if (options_.graphics) {
        window_ = std::make_unique<Window>(Window::Options{.width = options_.width, .height = options_.height, .hidden = true});
        gl_ = std::make_shared<GlRenderer>();
    }
    GarageScene::loginRewardPushed = !options_.calendar;
    if (options_.server) LocalServer::allow(options_.repeats ? options_.seed : 0);
    // An empty function chooses the Recorder. It copies gl_, so this has to come after the
    // renderer is made.
    watch({});
    if (!options_.scene.empty()) {
        World::load(options_.scene);
        frame();
    }
}

GameRun::~GameRun() {
    Engine::tellLifecycle(Engine::Lifecycle::Quit);
    Engine::shutDown();
    LocalServer::stop();
    Settings::close();
    // The Recorder shares gl_, so it is let go of before gl_ itself. window_ is a member and is
    // destroyed only after this body, so it outlasts both.
    Renderer::use(nullptr);
    gl_.reset();
    // The listener captures this object and must not outlive it. It stays until here so that lines
    // logged during the shutdown are still gathered for the check below.
    Log::unsubscribe(logId_);
    EXPECT_FALSE(logged("doesn't say buys"));
    if (ownStore_) fs::remove_all(options_.store);
}

void GameRun::frame(float seconds) {
    Engine::frame(seconds);
    if (seen_) tellCost();
}

GameRun::Faults GameRun::layoutFaults() {
    Faults all;
    int width = Screen::width(), height = Screen::height();
    for (auto [w, h] : {std::pair{1280, 720}, {1280, 800}, {1024, 768}}) {
        Screen::setSize(w, h);
        run(0.3f); // lets opening animations end
        for (const std::string& fault : ::layoutFaults())
            all.push_back(std::to_string(w) + "x" + std::to_string(h) + ": " + fault);
    }
    Screen::setSize(width, height);
    frame();
    return all;
}

void GameRun::run(float seconds) {
    // The small margin keeps rounding errors from adding a frame: 0.3 s gives 15 frames of 0.02 s.
    // A part of a step becomes a whole one, so 0.05 s gives 3.
    for (float done = 0; done < seconds - 1e-4f; done += 0.02f) frame();
}

bool GameRun::await(const std::function<bool()>& condition, float frameSeconds, int frames) {
    // The condition is asked before each frame and once more at the end, so one that comes true in
    // the last frame still counts. It must bear being asked again after it has said yes.
    for (int i = 0; i < frames && !condition(); ++i) {
        if (!Beside::waits) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        frame(frameSeconds);
    }
    return condition();
}

bool GameRun::runUntil(const std::function<bool()>& condition, float limit, const char* what) {
    // Asked before each frame but not after the last, so what comes true only in that last frame
    // is still reported as a failure.
    for (float done = 0; done < limit; done += 0.02f) {
        if (condition()) return true;
        frame();
    }
    ADD_FAILURE() << what << " did not come within " << limit << " s; the last lines of the log:\n"
                  << [&] {
                         std::string lines;
                         // The size is unsigned, so subtracting 8 from a shorter log would wrap
                         // round. With 3 lines it starts at 0, with 20 at 12.
                         for (std::size_t i = log_.size() > 8 ? log_.size() - 8 : 0; i < log_.size(); ++i)
                             lines += "  " + log_[i] + "\n";
                         return lines;
                     }();
    return false;
}

SceneObject* GameRun::find(const std::string& path) const { return World::find(path); }

bool GameRun::isShown(const std::string& path) const {
    SceneObject* object = find(path);
    if (!object || !object->isActive()) return false;
    auto* rect = object->get<RectTransform>();
    // Only the centre has to be on the screen, so a control may stick out over the edge. An active
    // object without a RectTransform counts as shown.
    return !rect || Rect{0, 0, static_cast<float>(Screen::width()), static_cast<float>(Screen::height())}.contains(
                        rect->screenRect().center());
}

bool GameRun::tap(const std::string& path) {
    if (!isShown(path)) {
        ADD_FAILURE() << "'" << path << "' is not shown";
        return false;
    }
    SceneObject* object = find(path);
    Vec2 middle = object->get<RectTransform>()->screenRect().center();
    auto hits = EventSystem::current() ? EventSystem::current()->hits(middle) : std::vector<UiHit>();
    // The hit may land on a label or picture inside the control, so its descendants count as well.
    if (hits.empty() || !hits.front().object->isChildOf(object)) {
        ADD_FAILURE() << "'" << path << "' is covered by "
                      << (hits.empty() ? "nothing that can be hit" : hits.front().object->path());
        return false;
    }
    // Each step gets a frame of its own, so that the game meets move, down and up one after
    // another. A tap therefore takes 0.06 s of game time.
    for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
        InputEvent event;
        event.kind = kind;
        event.position = middle;
        Input::push(event);
        frame();
    }
    return true;
}

// Runs no frame, so a caller can hold several keys before the game moves on, as Pupil::drive does.
void GameRun::hold(Key key) {
    InputEvent event;
    event.key = key;
    Input::push(event);
}

void GameRun::release(Key key) {
    InputEvent event;
    event.kind = InputEvent::Kind::KeyUp;
    event.key = key;
    Input::push(event);
}

void GameRun::press(Key key) {
    hold(key);
    frame();
    release(key);
    frame();
}

bool GameRun::logged(const std::string& part) const {
    return std::any_of(log_.begin(), log_.end(), [&](const std::string& line) { return line.find(part) != line.npos; });
}

RecordingRenderer& GameRun::drawn() { return *recorder_; }

bool GameRun::screenshot(const std::string& file) {
    if (!gl_) {
        ADD_FAILURE() << "a screenshot needs .graphics = true";
        return false;
    }
    Renderer::use(gl_); // only pictures are drawn for real: a long drive takes seconds
    Renderer::drawFrame();
    bool written = gl_->screenshot(file);
    // Puts back the renderer that was in use and restarts the clocks, so the picture is not
    // charged to the next frame.
    watch(seen_);
    return written;
}

static GameRun::FrameCost spent() {
    auto now = [](clockid_t clock) {
        timespec time{};
        // Milliseconds: 2 s and 500000 ns become 2000.5.
        clock_gettime(clock, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
    };
    return {now(CLOCK_MONOTONIC), now(CLOCK_PROCESS_CPUTIME_ID), now(CLOCK_THREAD_CPUTIME_ID)};
}

// A function needs .graphics = true, because tellCost then uses window_ and gl_ after every frame.
void GameRun::watch(std::function<void(const FrameCost&)> seen) {
    seen_ = std::move(seen);
    if (seen_)
        Renderer::use(gl_);
    else
        Renderer::use(std::make_shared<Recorder>(recorder_, gl_));
    before_ = spent();
}

void GameRun::tellCost() {
    window_->show();
    gl_->finish();
    const FrameCost now = spent();
    seen_({now.real - before_.real, now.processor - before_.processor, now.own - before_.own});
    // Read afresh, so the time spent in seen_ is left out of the next cost.
    before_ = spent();
}

std::vector<GameRun::FrameCost> GameRun::play(int frames, float frameSeconds) {
    std::vector<FrameCost> costs;
    if (!gl_) {
        ADD_FAILURE() << "drawn play needs .graphics = true";
        return costs;
    }
    // A copy, since watch() replaces seen_. It has to be put back before returning because the
    // function set below refers to the local costs.
    const auto before = seen_;
    watch([&](const FrameCost& cost) { costs.push_back(cost); });
    for (int i = 0; i < frames; ++i) frame(frameSeconds);
    watch(before);
    return costs;
}

std::string newStore() {
    static const struct Stores {
        std::vector<std::string> folders;
        pid_t owner = getpid();
        ~Stores() {
            std::error_code ignored;
            // A forked child inherits this list. Were it to run this destructor, it must not
            // delete folders its parent still uses.
            if (getpid() == owner)
                for (const auto& folder : folders) fs::remove_all(folder, ignored);
        }
    } stores;
    std::string pattern = (fs::temp_directory_path() / "racer_store_XXXXXX").string();
    // mkdtemp writes the chosen letters over the X's, so pattern then holds the real name.
    if (!mkdtemp(pattern.data())) throw std::runtime_error("no temporary folder");
    const_cast<Stores&>(stores).folders.push_back(pattern);
    return pattern;
}

int killedInNewProcess(const std::function<void()>& phase) {
    const std::string stores = newStore(); // a process that ends like this removes none of its own
    // Text still buffered would be copied into the child and printed twice.
    std::fflush(nullptr);
    pid_t child = fork();
    if (child == 0) {
        // newStore() asks for the temporary folder, which follows TMPDIR. Stores made in the child
        // thus lie inside `stores`, which the parent removes even when the child was killed.
        setenv("TMPDIR", stores.c_str(), 1);
        phase();
        std::fflush(nullptr);
        _exit(testing::Test::HasFailure() ? 1 : 0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A child ended by SIGKILL gives -9, one with failed expectations 1.
    return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
}

void inNewProcess(const std::function<void()>& phase) {
    EXPECT_EQ(killedInNewProcess(phase), 0) << "the phase in a process of its own failed";
}

OtherProcess::OtherProcess(const std::function<void(const std::function<void(std::string)>& say)>& work) {
    // The first pipe carries the text to the parent. Nothing is ever written to the second: its
    // closing is the sign to end.
    int said[2], end[2];
    if (pipe2(said, O_CLOEXEC) != 0 || pipe2(end, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    std::fflush(nullptr);
    child_ = fork();
    if (child_ == 0) {
        // If the child kept its own copy of end[1], its read below would never see that pipe
        // closed.
        close(said[0]), close(end[1]);
        work([&](const std::string& text) {
            const bool written = write(said[1], text.data(), text.size()) == static_cast<ssize_t>(text.size());
            // Closing marks the end of the text, which hear() waits for.
            close(said[1]);
            char none;
            // Blocks until the parent closes its end, and a signal in between only repeats the
            // read. While say has not returned, the locals of `work` stay alive.
            while (written && read(end[0], &none, 1) < 0 && errno == EINTR) {
            }
        });
        _exit(0);
    }
    // With said[1] still open here, hear() would never reach the end of the text.
    close(said[1]), close(end[0]);
    said_ = said[0], end_ = end[1];
}

OtherProcess::~OtherProcess() {
    // Closed before the wait, since the child leaves say only then. The other order would wait
    // forever.
    close(end_), close(said_);
    waitpid(child_, nullptr, 0);
}

std::string OtherProcess::hear() {
    std::string text;
    char part[512];
    // Reads on until the end, as a longer text comes in several parts. A second call finds the
    // pipe at its end and returns "".
    for (ssize_t n; (n = read(said_, part, sizeof part)) > 0;) text.append(part, static_cast<std::size_t>(n));
    return text;
}
