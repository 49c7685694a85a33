// Starts the game: resources, window, first scene, then frame by frame.

#include <charconv>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "app/GameSetup.h"
#include "app/LocalServer.h"
#include "app/Serve.h"
#include "content/AssetBundleTool.h"
#include "core/services/Servers.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Memory.h"
#include "engine/WallClock.h"
#include "engine/World.h"
#include "engine/desktop/GlRenderer.h"
#include "engine/desktop/OpenAlDevice.h"
#include "engine/desktop/Window.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/io/Resources.h"
#include "engine/io/Settings.h"
#include "engine/ui/Check.h"
#include "engine/ui/Ui.h"

namespace {

// The text file is compiled in as the initializer, so it must hold a string literal without a
// semicolon of its own, and a change to it needs a new build.
constexpr const char* kHelp =
#include "app/help.txt" // ./play shows it too
    ;

// Where the build leaves the program, and beside it all that is baked.
std::filesystem::path programFolder() {
    // With the error code a link that cannot be read gives an empty path instead of an exception.
    // Callers then look relative to the working directory.
    std::error_code unknown;
    return std::filesystem::read_symlink("/proc/self/exe", unknown).parent_path();
}

// That folder lies in the project's.
std::string findData() {
    // A program at /games/build/play looks for /games/data. If that does not exist, "data" in the
    // working directory is taken unchecked.
    std::error_code unknown;
    const auto data = programFolder().parent_path() / "data";
    return std::filesystem::exists(data, unknown) ? data.string() : "data";
}

// Empty strings mean "not given" and are settled in play(). The defaults describe a run without
// any option.
struct Options {
    Window::Options window{.grows = true};
    std::string scene = "SplashScene", show, data = findData(), pack, store, screenshot, server;
    bool headless = false, help = false;
    int serve = 0;     // the port; 0: play
    double after = -1; // seconds; below 0: not given
    // What the game itself asks for (Engine::targetFrameRate) was chosen for phones: it only sets the pace of runs without a
    // window.
    int frameRate = 60;
};

// It does not derive from std::exception, so only its own handler in main catches it, which adds
// the help and returns 2.
struct Mistake {
    std::string what;
};

// True only if the whole text is one number in range. On "12x" it returns false but has already
// written 12, so callers must not go on with the number after a failure.
template <typename T> bool readNumber(std::string_view text, T& number) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

// Reads from left to right: a repeated option overwrites the earlier one, and the first mistake
// ends the reading, even after --help.
Options readOptions(const std::vector<std::string>& words) {
    Options options;
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        // Moves the loop's own index onto the value, so the loop then steps past it. Each option
        // may therefore call this only once. The next word is taken as it is, even if it starts
        // with "--".
        auto value = [&]() -> const std::string& {
            if (i + 1 >= words.size()) throw Mistake{word + " needs a value"};
            return words[++i];
        };
        if (word == "--help" || word == "-h")
            options.help = true;
        else if (word == "--headless")
            options.headless = true;
        else if (word == "--full-screen")
            options.window.fullScreen = true;
        else if (word == "--scene")
            options.scene = value();
        else if (word == "--show")
            options.show = value();
        else if (word == "--data")
            options.data = value();
        else if (word == "--pack")
            options.pack = value();
        else if (word == "--store")
            options.store = value();
        else if (word == "--screenshot")
            options.screenshot = value();
        else if (word == "--server") {
            options.server = value();
            if (options.server != "none" && !options.server.starts_with("http://") && !options.server.starts_with("https://"))
                throw Mistake{"--server needs an address such as http://192.168.0.2:8080, or none"};
        } else if (word == "--serve") {
            // 0 is refused because Options uses it for "play, do not serve".
            if (!readNumber(value(), options.serve) || options.serve < 1 || options.serve > 65535)
                throw Mistake{"--serve needs a port from 1 to 65535"};
        } else if (word == "--after") {
            // Written as a negation so that "nan", which from_chars accepts, is refused too: each
            // comparison with it is false.
            if (!readNumber(value(), options.after) || !(options.after >= 0)) throw Mistake{"--after needs a number of seconds"};
        } else if (word == "--frame-rate") {
            if (!readNumber(value(), options.frameRate) || options.frameRate < 1 || options.frameRate > 1000)
                throw Mistake{"--frame-rate needs a number from 1 to 1000"};
        } else if (word == "--size") {
            // For "1280x720" the x is found at 4, which leaves "1280" and "720". A missing x has
            // to be tested first, as the parts are cut by its position.
            std::string_view size = value();
            std::size_t x = size.find('x');
            int &width = options.window.width, &height = options.window.height;
            if (x == size.npos || !readNumber(size.substr(0, x), width) || !readNumber(size.substr(x + 1), height) ||
                width < 64 || height < 64 || width > 8192 || height > 8192)
                throw Mistake{"--size needs width and height, for example 1280x720"};
            options.window.grows = false;
        } else
            throw Mistake{"unknown option '" + word + "'"};
    }
    return options;
}

// One layout on an empty screen, for those who write it.
void showLayout(const std::string& path) {
    SceneObject* layout = Resources::loadTemplate(path);
    if (!layout) throw std::runtime_error("there is no layout '" + path + "'");
    if (layout->getAllInChildren<RectTransform>().empty()) throw std::runtime_error("'" + path + "' is not a layout");
    SceneObject::create("EventSystem")->add<EventSystem>();
    SceneObject* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    canvas->add<HitTester>();
    SceneObject* ground = SceneObject::create("Ground", canvas);
    ground->add<RectTransform>()->setAnchor(UiAnchor::Stretch);
    ground->add<Image>()->color = Color(0.16f, 0.2f, 0.3f, 1);
    // A layout with a canvas of its own becomes a root object. Any other is put under the canvas
    // made above.
    clone(layout, layout->get<Canvas>() ? nullptr : canvas)->setActive(true);
}

// They run on while the computer sleeps.
double secondsOfWorld() {
    // Only differences between two readings are of use, as the count starts at boot. The main loop
    // compares them with the steady clock.
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

std::string findPack() {
    std::error_code unknown;
    const auto pack = programFolder() / "assets.pack";
    if (!std::filesystem::exists(pack, unknown))
        throw std::runtime_error("its pictures, models and sounds are not built yet. ./play builds them and starts it.");
    return pack.string();
}

// Where the build leaves what games can load later.
std::string bundlesBeside(const std::string& pack) {
    // "/games/a.pack" gives "/games/bundles". Without a pack it is the program's folder, so that
    // serving and playing look in the same place.
    return ((pack.empty() ? programFolder() : std::filesystem::path(pack).parent_path()) / "bundles").string();
}

// A visible run has a window and a renderer, a screenshot run has both but hidden, and a purely
// headless run has neither. The visible part of the loop uses both pointers without a check and
// relies on this.
void play(const Options& options) {
    Memory::keepAtHand(); // a server would keep what a crowd needed once
    std::string store = options.store;
    // What developers try out leaves the player's own data alone.
    const bool triesOut = options.scene.starts_with("Developers/"), hidden = options.headless || !options.screenshot.empty();
    // A store that was named by option wins even for developers' scenes.
    if (store.empty() && triesOut) store = (Files::persistent().root() / "developers").string();
    if (!triesOut && !hidden) {
        Device::keepIdForUser();
        Log::showOnlyFaults(true);
        Device::printWithoutWaiting();
    }
    Device::keepIdSecret(store);
    // findPack throws when nothing is built yet. Here that happens before a window opens.
    setUpGame({options.data, options.pack.empty() ? findPack() : options.pack, store});
    if (triesOut) skipFirstRace();

    // Locals are destroyed in reverse order, so the renderer goes while the window still exists.
    // Keep this order of declaration.
    std::unique_ptr<Window> window;
    std::shared_ptr<GlRenderer> renderer;
    Screen::setSize(options.window.width, options.window.height);
    // --screenshot needs something to draw with, so it gets a hidden window even together with
    // --headless.
    if (!options.headless || !options.screenshot.empty()) {
        Window::Options wanted = options.window;
        wanted.hidden = hidden;
        keepFullScreen(wanted);
        window = std::make_unique<Window>(wanted);
        renderer = std::make_shared<GlRenderer>();
        renderer->restsWhenStill = !hidden;
        Renderer::use(renderer);
    }
    std::unique_ptr<OpenAlDevice> sound = hidden ? nullptr : OpenAlDevice::open();
    if (options.show.empty())
        World::load(options.scene);
    else
        showLayout(options.show);

    LocalServer::bundles = bundlesBeside(options.pack);
    // A visible run without --server may use the local server. A hidden one falls through to the
    // second branch, where npos + 1 wraps to 0 and the common address becomes empty. A given
    // address loses its trailing slashes, and "none" changes nothing.
    if (options.server.empty() && !hidden)
        LocalServer::allow();
    else if (options.server != "none")
        Servers::common = options.server.substr(0, options.server.find_last_not_of('/') + 1);

    using Time = std::chrono::steady_clock;
    // "last" is when the previous frame began, "next" is when the following one is due.
    Time::time_point last = Time::now(), next = last;
    double seen = secondsOfWorld();
    // Both count only in hidden runs. "run" adds up game time, not real time.
    double after = options.after < 0 ? 3 : options.after, run = 0;
    if (!hidden) Engine::spreadLoading(0.012);
    while (!World::isQuitting()) {
        if (window) window->takeEvents();
        if (World::isQuitting()) break; // a frame that loads a scene takes seconds
        if (hidden) {                   // as fast as it goes, in even frames
            // At a target of 60 each frame lasts 1/60 s, so the usual 3 seconds take about 180
            // frames however fast they are computed. The sum is compared after the frame, so
            // --after 0 still plays one.
            double frame = 1.0 / Engine::targetFrameRate();
            Engine::frame(frame);
            if ((run += frame) < after) continue;
            for (const std::string& fault : layoutFaults()) Log::warning("layout: " + fault);
            // The option is tested first because a purely headless run has no renderer.
            if (!options.screenshot.empty() && !renderer->screenshot(options.screenshot))
                throw std::runtime_error("cannot write '" + options.screenshot + "'");
            break;
        }
        const bool lostPicture = window->lostPicture();
        if (lostPicture) renderer->drawAnew();
        // The game stands still while the window is away, and only network traffic goes on.
        // Resetting "last" keeps the absence out of the next frame's length. "seen" is left alone
        // on purpose, so the absence reaches the wall clock below.
        if (window->isAway()) {
            if (lostPicture) Renderer::drawFrame(), window->show(); // uncovered, it would keep what lay over it
            Http::carryOn(50);
            last = next = Time::now();
            continue;
        }
        const Time::time_point now = Time::now();
        const double length = std::chrono::duration<double>(now - last).count(), before = std::exchange(seen, secondsOfWorld());
        // After 60 s away and a frame of 0.02 s, "seen" has grown by 60.02 and the clock is
        // advanced by 60. In ordinary frames the difference is about 0. Sleep of the computer is
        // made good in the same way.
        WallClock::advance(seen - before - length); // what passed without a frame
        Engine::frame(length);
        last = now;
        if (sound) sound->update();
        if (!renderer->isStill()) window->show();
        std::chrono::duration<double> frame(window->pace(options.frameRate));
        // Adding to the planned time instead of the present one keeps small delays from piling up.
        // After a frame of half a second at most 20 ms of lateness are carried over, so no burst
        // of hurried frames follows.
        next = std::max(next + std::chrono::duration_cast<Time::duration>(frame), Time::now() - std::chrono::milliseconds(20));
        std::this_thread::sleep_until(next);
    }
    // The window disappears first, so that the player does not watch the closing. Quit is told
    // while the engine still runs, and the settings close after both.
    if (window) window->hide();
    Engine::tellLifecycle(Engine::Lifecycle::Quit);
    Engine::shutDown();
    LocalServer::stop();
    Settings::close();
    Renderer::use(nullptr);
}

// Players who start the game from their desktop see no terminal.
int endWith(const std::exception& fault, bool hidden) {
    std::string what = fault.what();
    // It gets nothing but the message, so exceptions on the way here must keep their text whole.
    if (AssetBundleTool::dropBroken(what)) what += "\nIt came over the network and was deleted. Start the game again.";
    std::cerr << "The game cannot go on: " << what << '\n';
    if (!hidden) showFault(what);
    return 1;
}

} // namespace

// Returns 0 for a normal end, 1 for a fault, 2 for wrong options and 3 without a display. --help
// goes before --serve, and that before playing. The options live outside the try because the last
// handler needs them.
int main(int count, char** words) {
    Options options;
    try {
        options = readOptions({words + 1, words + count});
        if (options.help)
            std::fputs(kHelp, stdout);
        else if (options.serve)
            serve({options.serve, options.data, options.store, bundlesBeside(options.pack)});
        else
            play(options);
        return 0;
    } catch (const Mistake& mistake) {
        std::cerr << mistake.what << "\n\n" << kHelp;
        return 2;
    } catch (const NoDisplay& fault) {
        std::cerr << fault.what() << '\n';
        return 3;
    } catch (const std::exception& fault) {
        // A server and hidden runs report on the terminal alone, as nobody may be there to close a
        // message window.
        return endWith(fault, options.serve || options.headless || !options.screenshot.empty());
    }
}
