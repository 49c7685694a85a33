/*
 * Measures what the game costs in time, memory and geometry, and how loud it sounds, and prints
 * the figures. Frame costs come from GameRun and end in printCosts; geometry comes from what
 * Renderer::collect returns for the main camera and is counted by costOf. tour uses one way or the
 * other, depending on whether it has a prefix. Two words leave something behind: watch a callback
 * in the game, listen a recording device that later calls use again.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <span>
#include <thread>

#include "core/XGlobal.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/desktop/OpenAlDevice.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Ui.h"
#include "engine/ui/WorldCover.h"
#include "playscript/Words.h"
#include "race/RaceScene.h"
#include "testkit/Garage.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

namespace {

// Sums up a series of frames. Each line sorts a copy of one field, while costs itself stays in the
// order of the frames, which the frame numbers below rely on. An empty series prints nothing, and
// the indexing needs at least one frame.
void printCosts(std::vector<GameRun::FrameCost> costs) {
    if (costs.empty()) return;
    auto line = [&](const char* what, double GameRun::FrameCost::*part) {
        // Searched in the unsorted costs, so that the index is the number of the frame, from 0. Of
        // equal frames the first one is named.
        auto worst =
            std::max_element(costs.begin(), costs.end(), [&](auto& a, auto& b) { return a.*part < b.*part; }) - costs.begin();
        std::vector<double> sorted;
        for (auto& cost : costs) sorted.push_back(cost.*part);
        std::sort(sorted.begin(), sorted.end());
        // The shares are plain indices, without interpolation: 25 frames give the entries 2, 12
        // and 22, and a single frame gives entry 0 for all of them. size * 9 / 10 stays below
        // size.
        std::printf("%-10s least %5.1f  tenth %5.1f  median %5.1f  worst tenth %5.1f  worst %6.1f ms (frame %td)\n", what,
                    sorted.front(), sorted[sorted.size() / 10], sorted[sorted.size() / 2], sorted[sorted.size() * 9 / 10],
                    sorted.back(), worst);
    };
    line("real", &GameRun::FrameCost::real);
    line("processor", &GameRun::FrameCost::processor);
    line("own thread", &GameRun::FrameCost::own);
    for (std::size_t i = 0; i < costs.size(); ++i) // what a player would notice
        if (costs[i].own > 30) std::printf("  frame %zu: %.0f ms, own thread %.0f\n", i, costs[i].real, costs[i].own);
    // Linux only: elsewhere the file does not open and the loop ends at once. VmRSS is the memory
    // resident now, VmHWM the highest it has been.
    std::ifstream status("/proc/self/status");
    for (std::string text; std::getline(status, text);)
        if (text.starts_with("VmRSS") || text.starts_with("VmHWM")) std::puts(text.c_str());
}

// Vertices and triangles.
std::pair<std::size_t, std::size_t> costOf(const DrawItem& item) {
    const MeshData& data = item.mesh->data;
    std::span<const std::uint32_t> corners = data.indices;
    // An item may draw only one part of its mesh, so the indices are narrowed to that part before
    // counting.
    if (!data.parts.empty()) {
        const MeshData::Part& part = data.parts[static_cast<std::size_t>(item.part)];
        corners = corners.subspan(part.firstIndex, part.indexCount);
    }
    // A vertex shared by several triangles counts once: the indices 0 1 2 0 2 3 give 4 vertices
    // and 2 triangles.
    return {std::set(corners.begin(), corners.end()).size(), corners.size() / 3};
}

// What the main camera draws, by kind: objects that differ in their number only are one.
void printDraws() {
    struct Sum {
        std::size_t draws = 0, vertices = 0, triangles = 0;
        void add(const DrawItem& item) {
            const auto [corners, faces] = costOf(item);
            ++draws;
            vertices += corners;
            triangles += faces;
        }
    };
    std::map<std::string, Sum> kinds;
    for (const DrawItem& item : Renderer::collect(*Camera::main()).draws) {
        std::string kind = item.renderer ? item.renderer->object()->name : "Cards";
        // Cuts digits and spaces off the end: "Tree 12" becomes "Tree". In a name of digits only
        // nothing is found, npos + 1 wraps to 0, and the whole name goes.
        kind.erase(kind.find_last_not_of(" 0123456789") + 1);
        // Whatever hangs below a car controller is put together, whatever its own name.
        if (item.renderer && item.renderer->object()->getInParents<XCarController>()) kind = "Cars";
        kinds[kind].add(item);
        // The total is one more kind in the same map; '=' sorts before letters, so it is printed
        // ahead of the kinds that begin with one.
        kinds["= all"].add(item);
    }
    for (const auto& [kind, sum] : kinds)
        std::printf("%-16s %4zu draws %7zu vertices %7zu triangles\n", kind.c_str(), sum.draws, sum.vertices, sum.triangles);
}

// Into the next race as a player sees it: until nothing covers it any more. With a prefix: a picture every tenth of a second, on
// to the countdown.
bool enterRace(GameRun& game, const std::string& prefix) {
    using Time = std::chrono::steady_clock;
    auto since = [](Time::time_point from) { return std::chrono::duration<float>(Time::now() - from).count(); };
    Time::time_point start = Time::now(), last = start;
    startNextRace(game);
    std::vector<std::pair<float, float>> stalls;
    float started = 0;
    // Zero in uncovered means not yet, here and in the loop's condition.
    float pictured = 0, uncovered = 0;
    // Without a prefix the loop ends with the first uncovered frame. With one it also waits for
    // XGlobal::readied. After 60 s of real time it gives up, and the step fails.
    while (uncovered == 0 || (!prefix.empty() && !XGlobal::readied)) {
        if (since(start) > 60) return false;
        // Holds the loop to 60 frames a second at most. The wait counts from the start of the last
        // frame, so a slow frame is followed at once by the next, and lost ones are not made up
        // for.
        std::this_thread::sleep_until(last + std::chrono::microseconds(16667));
        // The real time since the last frame becomes the game's step, so a stall of 200 ms moves
        // the game on by 0.2 s.
        float frame = since(last);
        last = Time::now();
        const std::string scene = World::sceneName();
        game.play(1, frame);
        if (started == 0 && RaceScene::instance && RaceScene::instance->racingStarted) started = since(start);
        // last was set just before play, so this is the time of that one frame, without the sleep
        // and the picture.
        if (since(last) > 0.05f) stalls.emplace_back(since(start), since(last));
        // The scene must exist as well: in the garage nothing may cover the world either, and that
        // does not count as being in the race.
        if (uncovered == 0 && RaceScene::instance && !WorldCover::current()) uncovered = since(start);
        if (!prefix.empty() && since(start) >= pictured &&
            World::sceneName() == scene) { // a new one isn't seen before it has started
            char time[16];
            std::snprintf(time, sizeof time, "%05.2f.png", static_cast<double>(since(start)));
            game.screenshot(prefix + time);
            // Counted from when the picture is finished, so the time it took to write comes on top
            // of the tenth of a second.
            pictured = since(start) + 0.1f;
        }
    }
    std::printf("start show after %.2f s, uncovered after %.2f s\n", static_cast<double>(started),
                static_cast<double>(uncovered));
    for (auto [at, took] : stalls)
        std::printf("  a frame of %.0f ms ended at %.2f s\n", static_cast<double>(took * 1000), static_cast<double>(at));
    return true;
}

// The whole road from a driver's height; what costs most is told beside each picture.
void tour(Step& step) {
    GameRun& game = step.game;
    const float every = step.number();
    const std::string prefix = step.textOr("");
    // The word asks for Needs::Race, so the player and the car camera have been there before these
    // instances are used.
    const XRoadSystem& road = *XRoadSystem::instance;
    SceneObject* camera = Camera::main()->object();
    // Windows and car camera are switched off so that they neither cover the road nor move the
    // camera. They stay off after this step.
    for (Canvas* canvas : World::all<Canvas>()) canvas->object()->setActive(false);
    XCarCamera::instance->setEnabled(false);
    int count = 0;
    // Starts full, so that the first node is measured too.
    float passed = every;
    std::vector<GameRun::FrameCost> costs;
    for (std::size_t i = 0, n = road.pathNodes.size(); i < n; ++i) {
        // Against the clock the nodes are taken backwards: of 100 nodes, i = 0 gives 100 % 100 = 0
        // and i = 1 gives 99.
        int node = road.antiClockwise ? static_cast<int>(n - i) % static_cast<int>(n) : static_cast<int>(i);
        Vec3 here = road.nodePosition(node), there = road.nodePosition(road.GetNextIndex(node));
        if (passed >= every) {
            // Keeps what is left over: with every = 50 and 57 passed, 7 count towards the next
            // place. There is at most one place per node, so the spacing is only as fine as the
            // nodes.
            passed -= every;
            camera->setPosition(here + kUp * 2.6f);
            camera->lookAt(there + kUp * 2.2f);
            game.run(0.04f);
            // The game has run with the camera here, and may have moved it; it is set once more so
            // that the picture is taken from the exact place.
            camera->setPosition(here + kUp * 2.6f);
            camera->lookAt(there + kUp * 2.2f);
            if (prefix.empty()) {
                // Of two frames only the second counts, since the first one after a jump may carry
                // work that the place itself does not cost. The tiny step keeps the world all but
                // still. The distance is added here because continue skips the line at the end.
                costs.push_back(game.play(2, 1e-6f).back());
                passed += glm::distance(here, there);
                continue;
            }
            std::size_t vertices = 0, draws = 0;
            for (const DrawItem& item : Renderer::collect(*Camera::main()).draws) vertices += costOf(item).first, ++draws;
            // Pads the number to three digits: 1000 + 7 gives "1007" and so "007", which keeps the
            // files in order.
            std::string file = prefix + std::to_string(1000 + count++).substr(1) + ".png";
            game.screenshot(file);
            std::printf("%s node %d: %zu draws, %zu vertices\n", file.c_str(), node, draws, vertices);
        }
        passed += glm::distance(here, there);
    }
    // Pictures leave costs empty, and then this prints nothing.
    printCosts(costs);
}

void watch(Step& step) {
    // main reads this flag before each step and prints the step, so that slow frames can be told
    // apart by what caused them.
    watchesFrames = true;
    Engine::spreadLoading(0.012);
    // The callback stays in the game after this step, so it holds limit by value and counts its
    // own frames, from 1.
    step.game.watch([limit = step.number(), frame = 0](const GameRun::FrameCost& cost) mutable {
        if (++frame; cost.own > limit) std::printf("  frame %d: %.0f ms, own thread %.0f\n", frame, cost.real, cost.own);
    });
}

// Mixes what the player hears while the game goes on.
void listen(Step& step) {
    constexpr int kRate = 44100, kFrames = 50; // a second
    // Made at the first 'listen' and kept until the program ends. If that fails, the null stays
    // too, and each later 'listen' fails at the check below.
    static OpenAlDevice* const device = OpenAlDevice::forRecording(kRate).release();
    Step::must(device);
    const int frames = static_cast<int>(step.number() * kFrames);
    const std::string clips = step.textOr(".");
    const std::regex wanted(clips);
    std::ofstream file(step.textOr("/dev/null"), std::ios::binary);
    // Left and right for one game frame: 2 * 44100 / 50 = 1764 floats, which last 0.02 s, just
    // what the game runs each time.
    std::vector<float> samples(2 * kRate / kFrames);
    double power = 0, peak = 0;
    for (int frame = 0; frame < frames; ++frame) {
        step.game.run(1.0f / kFrames);
        // Sources that do not fit the pattern are silent only while the device takes over the
        // volumes. They get their own back before the game runs again, so the game never sees the
        // zeros. The list is made anew each frame, because sources come and go.
        std::map<AudioSource*, float> muted;
        for (AudioSource* source : AudioSource::all())
            if (source->clip && !std::regex_search(source->clip->name, wanted))
                muted[source] = std::exchange(source->volume, 0.0f);
        device->update();
        for (const auto& [source, volume] : muted) source->volume = volume;
        device->record(samples);
        for (double sample : samples) power += sample * sample, peak = std::max(peak, std::abs(sample));
        file.write(reinterpret_cast<const char*>(samples.data()), std::ssize(samples) * std::streamsize{sizeof(float)});
    }
    // The mean is taken over the samples of both channels. Power takes 10 and amplitude 20 times
    // the logarithm, so a constant 0.5 reads -6.0 dB in both figures. Full silence prints -inf.
    const double mean = power / (frames * static_cast<double>(samples.size()));
    std::printf("heard %s: %.1f dB, peak %.1f dB\n", clips.c_str(), 10 * std::log10(mean), 20 * std::log10(peak));
}

} // namespace

// 'play' counts 30 frames to a second, so 2.5 makes 75. 'stand' takes the number of frames itself
// and moves the game on by a microsecond each, so that all of them draw nearly the same moment.
Words measuringWords() {
    return {
        {"play", "SECONDS", "every frame drawn; prints what they cost",
         [](Step& s) { printCosts(s.game.play(static_cast<int>(s.number() * 30))); }},
        {"stand", "FRAMES", "the same for a moment that stands still",
         [](Step& s) { printCosts(s.game.play(s.whole(), 1e-6f)); }},
        {"watch", "MS", "from here on: tells of frames above that", watch},
        {"listen", "SECONDS [CLIPS [FILE]]",
         "how loud the clips are that fit this pattern; the file gets stereo floats, 44.1 kHz", listen},
        {"draws", "", "prints what the camera draws", [](Step&) { printDraws(); }, Needs::Game},
        {"enter", "[PREFIX]", "as race, in real time; prints how long it took; with a prefix: pictures on to the countdown",
         [](Step& s) { Step::must(enterRace(s.game, s.textOr(""))); }, Needs::Garage},
        {"tour", "METRES [PREFIX]", "a picture every so many metres along the road; without a prefix: what drawing them costs",
         tour, Needs::Race},
    };
}
