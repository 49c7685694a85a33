// Plays the game by a script and takes pictures, without a display:
//
//     build/tests/playscript 'until Garage/Car 20' 'race' 'run 8' 'hold Right' 'run 1' 'release Right'
//         'shot turn.png'
//
// Words of a step: run SECONDS, until OBJECT SECONDS (is shown), tap OBJECT, press KEY, hold KEY, release KEY, shot FILE, every
// SECONDS COUNT PREFIX (a picture each), show OBJECT (prints its tree), drive LIMIT [SECONDS PREFIX] (a beginner's hands, to the
// end of the race), race (the next one of the career), from X Y Z FILE (a picture of the player's car, from that place in its
// own frame), mode NAME (Touch, Tilt, AutoDrive), career N (race N of the first chapter is next), stars N (the first N races of
// the career are won), play SECONDS (every frame drawn; prints what they cost), watch MS (from here on: tells of frames above
// that), stand FRAMES (the same for a moment that stands still), window NAME (opens it), say MESSAGE (on the bus), gold AMOUNT
// (and a tenth in diamonds), points AMOUNT (of the season), own CAR, wear AMOUNT and tune STEPS (of the chosen car), teach NAME
// (starts that tour of the menus), pupil LIMIT [SECONDS PREFIX] (does what the first race's lessons ask for), draws (prints what
// the camera draws), enter [PREFIX] (as race, in real time to the start show; prints how long it took; with a prefix: pictures
// on to the countdown, named by the second), track SCENE [SUFFIX] [rain] (where the first career race takes place), tour METRES
// PREFIX (a picture every so many metres along the road, as a driver sees it, with their names printed; without a prefix: what
// drawing them costs). scrape KEY SECONDS (steers into the barrier all along and tells where the car lost much speed at once).
// strike lorry|slow|rival COUNT PREFIX (at full speed; so many pictures, each a tenth of a second later). ghost [NAME] (on that
// track against a recorded run, "last" is the player's own of the last race; against the computer without a name). click X Y
// (pixels of the picture), type TEXT, where (the open window, and what the keys' focus is on). A lone - reads further steps from
// the standard input, a line each: to play by hand. First, if at all: size WxH, store FOLDER, seed N, newcomer (the first start
// of all, without its race), firstrace (with it), server (the game runs its own, as for players), join ADDRESS (the server that
// `./play --serve` names). Servers answer in real time, the script goes faster: live SECONDS keeps the clock's pace.

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <span>
#include <sstream>
#include <thread>

#include <gtest/gtest.h>

#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "core/services/Servers.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Ui.h"
#include "engine/ui/WorldCover.h"
#include "race/GameUI.h"
#include "race/RaceScene.h"
#include "testkit/Beginner.h"
#include "testkit/EventRace.h"
#include "testkit/GameRun.h"
#include "testkit/Garage.h"
#include "testkit/Pupil.h"
#include "testkit/WallRider.h"
#include "tutorial/UI_TutorManager.h"
#include "ui/BaseUI.h"
#include "ui/UIManager.h"
#include "vehicle/XAICar.h"
#include "vehicle/XCarCamera.h"
#include "vehicle/XCarController.h"
#include "vehicle/XRoadSystem.h"

namespace {

void print(const SceneObject& object, int depth) {
    std::cout << std::string(static_cast<std::size_t>(depth) * 2, ' ') << object.name << (object.activeSelf() ? "" : " (off)");
    for (const Component* component : object.components()) std::cout << " " << component->type().name;
    std::cout << "\n";
    for (const SceneObject* child : object.children()) print(*child, depth + 1);
}

void printCosts(std::vector<GameRun::FrameCost> costs) {
    if (costs.empty()) return;
    auto line = [&](const char* what, double GameRun::FrameCost::*part) {
        auto worst =
            std::max_element(costs.begin(), costs.end(), [&](auto& a, auto& b) { return a.*part < b.*part; }) - costs.begin();
        std::vector<double> sorted;
        for (auto& cost : costs) sorted.push_back(cost.*part);
        std::sort(sorted.begin(), sorted.end());
        std::printf("%-10s least %5.1f  tenth %5.1f  median %5.1f  worst tenth %5.1f  worst %6.1f ms (frame %td)\n", what,
                    sorted.front(), sorted[sorted.size() / 10], sorted[sorted.size() / 2], sorted[sorted.size() * 9 / 10],
                    sorted.back(), worst);
    };
    line("real", &GameRun::FrameCost::real);
    line("processor", &GameRun::FrameCost::processor);
    line("own thread", &GameRun::FrameCost::own);
    for (std::size_t i = 0; i < costs.size(); ++i) // what a player would notice
        if (costs[i].own > 30) std::printf("  frame %zu: %.0f ms, own thread %.0f\n", i, costs[i].real, costs[i].own);
    std::ifstream status("/proc/self/status");
    for (std::string text; std::getline(status, text);)
        if (text.starts_with("VmRSS") || text.starts_with("VmHWM")) std::puts(text.c_str());
}

// Vertices and triangles.
std::pair<std::size_t, std::size_t> costOf(const DrawItem& item) {
    const MeshData& data = item.mesh->data;
    std::span<const std::uint32_t> corners = data.indices;
    if (!data.parts.empty()) {
        const MeshData::Part& part = data.parts[static_cast<std::size_t>(item.part)];
        corners = corners.subspan(part.firstIndex, part.indexCount);
    }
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
        kind.erase(kind.find_last_not_of(" 0123456789") + 1);
        if (item.renderer && item.renderer->object()->getInParents<XCarController>()) kind = "Cars";
        kinds[kind].add(item);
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
    float pictured = 0, uncovered = 0;
    while (uncovered == 0 || (!prefix.empty() && !XGlobal::readied)) {
        if (since(start) > 60) return false;
        std::this_thread::sleep_until(last + std::chrono::microseconds(16667));
        float frame = since(last);
        last = Time::now();
        const std::string scene = World::sceneName();
        game.play(1, frame);
        if (started == 0 && RaceScene::instance && RaceScene::instance->racingStarted) started = since(start);
        if (since(last) > 0.05f) stalls.emplace_back(since(start), since(last));
        if (uncovered == 0 && RaceScene::instance && !WorldCover::current()) uncovered = since(start);
        if (!prefix.empty() && since(start) >= pictured &&
            World::sceneName() == scene) { // a new one isn't seen before it has started
            char time[16];
            std::snprintf(time, sizeof time, "%05.2f.png", static_cast<double>(since(start)));
            game.screenshot(prefix + time);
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
void tour(GameRun& game, float every, const std::string& prefix) {
    const XRoadSystem& road = *XRoadSystem::instance;
    SceneObject* camera = Camera::main()->object();
    for (Canvas* canvas : World::all<Canvas>()) canvas->object()->setActive(false);
    XCarCamera::instance->setEnabled(false);
    int count = 0;
    float passed = every;
    std::vector<GameRun::FrameCost> costs;
    for (std::size_t i = 0, n = road.pathNodes.size(); i < n; ++i) {
        int node = road.antiClockwise ? static_cast<int>(n - i) % static_cast<int>(n) : static_cast<int>(i);
        Vec3 here = road.nodePosition(node), there = road.nodePosition(road.GetNextIndex(node));
        if (passed >= every) {
            passed -= every;
            camera->setPosition(here + kUp * 2.6f);
            camera->lookAt(there + kUp * 2.2f);
            game.run(0.04f);
            camera->setPosition(here + kUp * 2.6f);
            camera->lookAt(there + kUp * 2.2f);
            if (prefix.empty()) {
                costs.push_back(game.play(2, 1e-6f).back());
                passed += glm::distance(here, there);
                continue;
            }
            std::size_t vertices = 0, draws = 0;
            for (const DrawItem& item : Renderer::collect(*Camera::main()).draws) vertices += costOf(item).first, ++draws;
            std::string file = prefix + std::to_string(1000 + count++).substr(1) + ".png";
            game.screenshot(file);
            std::printf("%s node %d: %zu draws, %zu vertices\n", file.c_str(), node, draws, vertices);
        }
        passed += glm::distance(here, there);
    }
    printCosts(costs);
}

// Tells where a barrier stops the car.
void scrape(GameRun& game, Key side, float seconds) {
    const SceneObject& car = *RaceScene::instance->playerCarEngine->trans;
    const XRoadSystem& road = *XRoadSystem::instance;
    WallRider rider(game, side);
    for (float time = 0; time < seconds && !GameUI::levelComplete; time += 0.02f) {
        const float lost = rider.frame();
        if (lost == 0) continue;
        const Vec3 at = car.position();
        const int node = road.GetNearestPathNode(at, 50);
        std::printf("%.1f s: lost %.0f km/h at %.1f %.1f %.1f, node %d, %.1f m from the middle\n", static_cast<double>(time),
                    static_cast<double>(lost), static_cast<double>(at.x), static_cast<double>(at.y), static_cast<double>(at.z),
                    node, static_cast<double>(glm::distance(at, road.GetNearestPointOnPath(road.GetNextIndex(node), at))));
    }
}

// Drives until the car is fast enough to wreck something, puts an oncoming lorry, a slow one or a rival in its way, and takes a
// picture of every tenth of a second.
bool strike(GameRun& game, const std::string& what, int count, const std::string& prefix) {
    XCarController& player = *RaceScene::instance->playerCarEngine;
    Beginner hands(game, 1);
    for (float time = 0; player.currentSpeedKPH < 190; time += hands.step) {
        if (time > 60) return false;
        hands.frame();
    }
    hands.letGo();
    const bool lorry = what != "rival", oncoming = what == "lorry";
    const Vec3 ahead = player.rigid->velocity(), way = maths::normalized(ahead);
    XAICar* other = nullptr;
    for (XAICar* car : XAICar::all)
        if (car->obstacleAI == lorry && car->carEngine != &player && (!other || car->object()->name.starts_with("Lorry")))
            other = car;
    if (!other) return false;
    if (lorry) other->actived = true, other->clockwise = RaceScene::instance->roadSystem->antiClockwise != oncoming;
    other->trans->setPosition(player.trans->position() + way * (oncoming ? 30.0f : lorry ? 15.0f : 9.0f) + kUp * 0.1f);
    other->trans->setForward(oncoming ? -way : way);
    other->rigid->setVelocity(oncoming ? -way * 15.0f : ahead * (lorry ? 0.4f : 0.8f));
    for (int i = 0; i < count; ++i) {
        game.run(0.1f);
        game.screenshot(prefix + std::to_string(100 + i) + ".png");
    }
    return true;
}

bool watches = false; // every frame is drawn

bool play(GameRun& game, const std::string& step) {
    std::istringstream words(step);
    std::string verb, name;
    float seconds = 0;
    words >> verb;
    auto key = [&] {
        words >> name;
        return valueOf<Key>(name).value_or(Key::None);
    };
    if (verb == "run" && words >> seconds)
        game.run(seconds);
    else if (verb == "live" && words >> seconds)
        game.await(
            [end = std::chrono::steady_clock::now() + std::chrono::duration<float>(seconds)] {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                return std::chrono::steady_clock::now() > end;
            },
            0.02f, 1 << 20);
    else if (verb == "until" && words >> name >> seconds)
        return game.runUntil([&] { return game.isShown(name); }, seconds, name.c_str());
    else if (verb == "tap" && words >> name)
        return game.tap(name);
    else if (verb == "click" && words >> seconds) { // as the mouse does, whatever lies there
        InputEvent event{.position = {seconds, 0}};
        words >> event.position.y;
        event.position.y = static_cast<float>(Screen::height()) - event.position.y;
        for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
            event.kind = kind;
            Input::push(event);
            game.frame();
        }
    } else if (verb == "type") {
        words >> std::ws;
        std::getline(words, name);
        Input::push({.kind = InputEvent::Kind::Text, .text = name});
        game.frame();
    } else if (verb == "where") {
        const UIManager* windows = UIManager::Instance();
        const SceneObject* focus = EventSystem::current() ? EventSystem::current()->focus() : nullptr;
        std::cout << (windows ? windows->GetTopUIName() : "no windows") << ": " << (focus ? focus->path() : "no focus") << "\n";
    } else if (verb == "race") {
        if (!CarView::Instance()) waitForGarage(game);
        startNextRace(game);
        return game.runUntil([] { return RaceScene::player() && XCarCamera::instance; }, 20, "the race");
    } else if (verb == "ghost") {
        words >> name;
        startEventRace(name == "last" ? keepRun() : name);
    } else if (verb == "enter")
        return enterRace(game, words >> name ? name : "");
    else if (verb == "draws")
        printDraws();
    else if (verb == "track" && words >> name) {
        game.runUntil([] { return XGameConfigs::instance != nullptr; }, 20, "the settings");
        for (auto& level : XGameConfigs::instance->matchLevels)
            for (XGameConfigs::Match& match : level.matches) {
                match.scene = match.newShowSceneName = name;
                match.roadNameSuffix.clear();
                std::istringstream rest(step);
                rest >> verb >> name;
                for (match.rainEffect = false; rest >> name;)
                    if (name == "rain")
                        match.rainEffect = true;
                    else
                        match.roadNameSuffix = name;
            }
    } else if (verb == "tour" && words >> seconds)
        tour(game, seconds, words >> name ? name : "");
    else if (verb == "play" && words >> seconds)
        printCosts(game.play(static_cast<int>(seconds * 30)));
    else if (verb == "watch" && words >> seconds)
        watches = true, Engine::spreadLoading(0.012), game.watch([limit = seconds](const GameRun::FrameCost& cost) {
            static int frame = 0;
            if (++frame; cost.own > limit) std::printf("  frame %d: %.0f ms, own thread %.0f\n", frame, cost.real, cost.own);
        });
    else if (verb == "stand" && words >> seconds)
        printCosts(game.play(static_cast<int>(seconds), 1e-6f));
    else if (verb == "press")
        game.press(key());
    else if (verb == "hold")
        game.hold(key());
    else if (verb == "release")
        game.release(key());
    else if (verb == "shot" && words >> name)
        return game.screenshot(name);
    else if (verb == "every" && words >> seconds) {
        int count = 0;
        words >> count >> name;
        for (int i = 0; i < count; ++i) {
            game.run(seconds);
            game.screenshot(name + std::to_string(i) + ".png");
        }
    } else if (verb == "career" && words >> seconds) { // the next race is this one of the first chapter
        LocalDB::updateLastPlayBigLv(0);
        LocalDB::updateLastPlaySubLv(0, static_cast<int>(seconds));
    } else if (verb == "stars" && words >> seconds) {
        if (!XGameConfigs::instance) throw std::runtime_error("stars: only once the garage is there");
        int chapter = 0, race = 0;
        for (int won = 0; won < static_cast<int>(seconds); ++won, ++race) {
            if (race ==
                static_cast<int>(XGameConfigs::instance->matchLevels.at(static_cast<std::size_t>(chapter)).matches.size()))
                ++chapter, race = 0;
            LocalDB::updateSubLevelStar(chapter, race, 3, false);
            LocalDB::updateLevelBestTime(chapter, race, 60, false);
        }
    } else if (verb == "from") { // a picture of the player's car from a place in its own frame
        Vec3 place;
        words >> place.x >> place.y >> place.z >> name;
        SceneObject* car = RaceScene::instance->playerCarEngine->trans;
        Camera::main()->object()->setPosition(car->toWorld(place));
        Camera::main()->object()->lookAt(car->position() + kUp * 0.6f);
        return game.screenshot(name);
    } else if (verb == "window" && words >> name) {
        UIManager* windows = UIManager::Instance();
        const BaseUI* window = windows ? windows->GetUI(name) : nullptr;
        if (window) windows->ShowUI(window->uIType, name);
        return window;
    } else if (verb == "say" && words >> name) {
        MsgFacade::sendMsg(valueOf<MsgType>(name).value());
    } else if (verb == "scrape") {
        const Key side = key();
        words >> seconds;
        scrape(game, side, seconds);
    } else if (verb == "strike" && words >> name >> seconds) {
        std::string prefix;
        words >> prefix;
        return strike(game, name, static_cast<int>(seconds), prefix);
    } else if (verb == "gold" && words >> seconds) {
        LocalDB::updateGold(seconds);
        LocalDB::updateDiamond(seconds / 10);
        MsgFacade::sendMsg(MsgType::UpdateNums);
    } else if (verb == "points" && words >> seconds) {
        LocalDB::updateEventScore(XGlobal::seasonTag(), static_cast<int>(seconds));
    } else if (verb == "own" && words >> name) {
        LocalDB::updateCarUnlocked(-1, name, true, false);
        if (CarView* view = CarView::Instance()) view->updateCurCar(XGlobal::getCarIdxByName(name, 0), true, false, false);
    } else if (verb == "wear" && words >> seconds) {
        LocalDB::updateCarReducedMaintainNum(XGlobal::getCurCarName(), seconds, false);
    } else if (verb == "pupil" && words >> seconds) {
        float each = 1e9f, next = 0, time = 0;
        int number = 100;
        words >> each >> name;
        Pupil pupil(game);
        pupil.look = [&] {
            if ((time += 0.24f) < next || each > 1e8f) return;
            game.screenshot(name + std::to_string(number++) + ".png");
            next += each;
        };
        for (auto step : pupil.drive(seconds)) std::cout << nameOf(step) << " ";
        std::cout << std::endl;
    } else if (verb == "tune" && words >> seconds) {
        const std::string car = XGlobal::getCurCarName();
        const int steps = static_cast<int>(seconds);
        LocalDB::updateCarTopSpeedLevel(car, steps);
        LocalDB::updateCarAccLevel(car, steps);
        LocalDB::updateCarNosSpeedLevel(car, steps);
        LocalDB::updateCarHandleLevel(car, steps);
    } else if (verb == "teach" && words >> name) {
        Pim::UI_TutorManager::GetInstance()->RunTutorWithName(name);
        MsgFacade::sendMsg(MsgType::OnGuideTriggered, valueOf<XGlobal::UIGuideType>(name).value());
    } else if (verb == "mode" && words >> name) {
        LocalDB::updateControlMode(valueOf<LocalDB::ControlMode>(name).value());
    } else if (verb == "drive" && words >> seconds) {
        float each = 1e9f;
        words >> each >> name;
        Beginner hands(game, static_cast<unsigned>(rng::range(0, 1 << 30)));
        float time = 0, next = 0;
        for (int i = 0; time < seconds && !GameUI::levelComplete; time += 0.02f) {
            hands.frame();
            if (each < 1e8f && time >= next) {
                game.screenshot(name + std::to_string(100 + i++) + ".png");
                next += each;
            }
        }
        hands.letGo();
        const XCarController& car = *RaceScene::instance->playerCarEngine;
        std::cout << nameOf(XGlobal::curCfgMatch->type) << " place " << car.rankIdx << " time " << car.totalRunTime << " crashes "
                  << hands.drove.crashes << " takedowns " << hands.drove.knockDowns << " wrong ways " << hands.drove.wrongWays
                  << " at barriers " << hands.drove.touching << " s, top " << hands.drove.topSpeed << " km/h, strength "
                  << XGlobal::curCarPerformance << " of " << XGlobal::curMatchNeedPerformance << " against "
                  << nameOf(XGlobal::curMatchAiType) << ";";
        for (const XCarController* other : RaceScene::instance->rankedCars)
            std::cout << " " << (other == &car ? "me" : other->carName) << ":" << other->totalLapDetectList.size();
        std::cout << std::endl;
    } else if (verb == "show" && words >> name) {
        if (SceneObject* object = game.find(name))
            print(*object, 0);
        else
            std::cout << name << " is not there\n";
    } else {
        std::cerr << "what is '" << step << "'?\n";
        return false;
    }
    return true;
}

} // namespace

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    std::vector<std::string> steps(words + 1, words + count);
    GameOptions options{.graphics = true};
    std::erase_if(steps, [&](const std::string& step) {
        std::istringstream in(step);
        std::string verb;
        char x;
        in >> verb;
        if (verb == "size")
            in >> options.width >> x >> options.height;
        else if (verb == "store" && in >> options.store)
            std::filesystem::create_directories(options.store);
        else if (verb == "seed")
            in >> options.seed;
        else if (verb == "server")
            options.server = true;
        else if (verb == "join")
            in >> Servers::common;
        else if (verb == "newcomer")
            options.newcomer = options.calendar = true;
        else if (verb == "firstrace")
            options.firstRace = options.calendar = true;
        else
            return false;
        return true;
    });
    mallopt(M_TRIM_THRESHOLD, 512 << 20); // as the game does
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    GameRun game(options);
    for (const std::string& step : steps) {
        if (watches) std::puts(step.c_str());
        if (step == "-") {
            for (std::string line; std::getline(std::cin, line); std::cout << "done" << std::endl) play(game, line);
        } else if (!play(game, step))
            return 1;
    }
    return 0;
}
