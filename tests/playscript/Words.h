#pragma once
// The words of a script. A new one is an entry in one of the four tables.

#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Names.h"
#include "testkit/GameRun.h"

// One step of the script, behind its first word. What is missing or wrong throws, and ends the script.
class Step {
public:
    Step(GameRun& played, const std::string& rest) : game(played), words_(rest) {}
    GameRun& game;

    std::string textOr(const std::string& other) { return next<std::string>().value_or(other); }
    float numberOr(float other) { return next<float>().value_or(other); }
    std::string text() { return needed(next<std::string>()); }
    float number() { return needed(next<float>()); }
    int whole() { return static_cast<int>(number()); }
    template <typename Enum> Enum member() { return needed(valueOf<Enum>(text())); }
    std::string rest() {
        std::string all;
        std::getline(words_ >> std::ws, all);
        return all;
    }
    static void must(bool succeeded, const char* fault = "it failed") {
        if (!succeeded) throw std::runtime_error(fault);
    }

private:
    std::istringstream words_;

    template <typename T> std::optional<T> next() {
        T value{};
        return words_ >> value ? std::optional(value) : std::nullopt;
    }
    template <typename T> static T needed(std::optional<T> value) {
        if (!value) throw std::runtime_error("a word is missing or unknown");
        return *value;
    }
};

// Where the player must be for a word: Game stands for garage or race. From a race he is taken back to the garage.
enum class Needs { Nothing, Game, Garage, Race };

struct Word {
    const char *name, *arguments, *help;
    void (*play)(Step&);
    Needs needs = Needs::Nothing;
};
using Words = std::vector<Word>;

Words handWords();      // time, keys, pointer, pictures
Words storeWords();     // what the player has and where he is
Words raceWords();      // into a race, and through it
Words measuringWords(); // what frames cost

inline bool watchesFrames = false; // every frame is drawn, and each step is told
