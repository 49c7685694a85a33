/*
 * Turns script steps into waiting, input and printed state. Each handler reads its arguments from
 * the Step in the order of the script, and a missing one throws, which ends the step. Input
 * handlers push events and then run a frame, so that the game takes them in before the next step.
 * handWords() gives the table that joins a word to its handler; the shortest handlers stand in the
 * table itself.
 */
#include <chrono>
#include <iostream>
#include <thread>

#include "engine/ui/Ui.h"
#include "playscript/Words.h"
#include "ui/UIManager.h"

namespace {

void print(const SceneObject& object, int depth) {
    // activeSelf() is the object's own switch: a child of an object that is off gets no mark
    // unless it is off itself.
    std::cout << std::string(static_cast<std::size_t>(depth) * 2, ' ') << object.name << (object.activeSelf() ? "" : " (off)");
    for (const Component* component : object.components()) std::cout << " " << component->type().name;
    std::cout << "\n";
    for (const SceneObject* child : object.children()) print(*child, depth + 1);
}

void live(Step& step) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<float>(step.number());
    // The sleep is what ties the game to the clock: each poll costs at least 20 ms of real time,
    // against the 0.02 s passed to await.
    const auto over = [end] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return std::chrono::steady_clock::now() > end;
    };
    step.game.await(over, 0.02f, 1 << 20);
}

void untilShown(Step& step) {
    // The path is taken in a statement of its own, because the order in which a call's arguments
    // are evaluated is not fixed; the call below then has only one word left to read.
    const std::string path = step.text();
    Step::must(step.game.runUntil([&] { return step.game.isShown(path); }, step.number(), path.c_str()));
}

void click(Step& step) {
    // Braces evaluate from left to right, so X is read before Y. Y is counted from the top of the
    // picture and turned over here: at a height of 720, 100 becomes 620.
    InputEvent event{.position = {step.number(), static_cast<float>(Screen::height()) - step.number()}};
    // Each event gets its own frame, so that the pointer has arrived before it goes down, and down
    // and up are not seen at once.
    for (auto kind : {InputEvent::Kind::PointerMove, InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp}) {
        event.kind = kind;
        Input::push(event);
        step.game.frame();
    }
}

void type(Step& step) {
    // rest() takes the line to its end, so spaces within the text stay, while those before it are
    // dropped.
    Input::push({.kind = InputEvent::Kind::Text, .text = step.rest()});
    step.game.frame();
}

void every(Step& step) {
    const float seconds = step.number();
    const int count = step.whole();
    const std::string prefix = step.text();
    // Time runs before each picture: 'every 0.5 3 a' gives a0.png after 0.5 s and a2.png after 1.5
    // s.
    for (int i = 0; i < count; ++i) {
        step.game.run(seconds);
        step.game.screenshot(prefix + std::to_string(i) + ".png");
    }
}

void where(Step&) {
    const UIManager* windows = UIManager::Instance();
    const SceneObject* focus = EventSystem::current() ? EventSystem::current()->focus() : nullptr;
    std::cout << (windows ? windows->GetTopUIName() : "no windows") << ": " << (focus ? focus->path() : "no focus") << "\n";
}

void show(Step& step) {
    const std::string path = step.text();
    // A missing object is printed and does not throw, so the script goes on.
    if (const SceneObject* object = step.game.find(path))
        print(*object, 0);
    else
        std::cout << path << " is not there\n";
}

} // namespace

Words handWords() {
    return {
        {"run", "SECONDS", "as fast as it goes", [](Step& s) { s.game.run(s.number()); }},
        {"live", "SECONDS", "at the clock's pace: servers answer in real time", live},
        {"until", "OBJECT SECONDS", "it is shown", untilShown},
        {"tap", "OBJECT", "fails when something lies over it", [](Step& s) { Step::must(s.game.tap(s.text())); }},
        {"click", "X Y", "pixels of the picture, whatever lies there", click},
        {"press", "KEY", "down and up", [](Step& s) { s.game.press(s.member<Key>()); }},
        {"hold", "KEY", "down", [](Step& s) { s.game.hold(s.member<Key>()); }},
        {"release", "KEY", "up", [](Step& s) { s.game.release(s.member<Key>()); }},
        {"type", "TEXT", "into the field that is being edited", type},
        {"shot", "FILE", "a picture", [](Step& s) { Step::must(s.game.screenshot(s.text())); }},
        {"every", "SECONDS COUNT PREFIX", "a picture each", every},
        {"where", "", "prints the open window, and what the keys' focus is on", where},
        {"show", "OBJECT", "prints its tree", show},
    };
}
