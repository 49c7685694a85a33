/*
 * Turns a pressed key, as SDL reports it, into one of the game's keys: first by the letter it
 * types, then by its place in the runs of letters, digits and function keys, and at last by a
 * search of a table. The first match wins, and a key that none of these knows gives Key::None.
 */
#include "engine/desktop/Keys.h"

#include <utility>

#include <SDL.h>

static constexpr std::pair<SDL_Scancode, Key> kPlaces[] = {
    {SDL_SCANCODE_LEFT, Key::Left},
    {SDL_SCANCODE_RIGHT, Key::Right},
    {SDL_SCANCODE_UP, Key::Up},
    {SDL_SCANCODE_DOWN, Key::Down},
    {SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_RETURN, Key::Enter},
    {SDL_SCANCODE_KP_ENTER, Key::Enter},
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_TAB, Key::Tab},
    {SDL_SCANCODE_BACKSPACE, Key::Backspace},
    {SDL_SCANCODE_DELETE, Key::Delete},
    {SDL_SCANCODE_HOME, Key::Home},
    {SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_PAGEUP, Key::PageUp},
    {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
    {SDL_SCANCODE_RSHIFT, Key::RightShift},
    {SDL_SCANCODE_LCTRL, Key::LeftControl},
    {SDL_SCANCODE_RCTRL, Key::RightControl},
    {SDL_SCANCODE_LALT, Key::LeftAlt},
    {SDL_SCANCODE_RALT, Key::RightAlt},
    {SDL_SCANCODE_MINUS, Key::Minus},
    {SDL_SCANCODE_EQUALS, Key::Equals},
    {SDL_SCANCODE_COMMA, Key::Comma},
    {SDL_SCANCODE_PERIOD, Key::Period},
};

Key keyOf(int symbol, int place) {
    // Counts on both numberings having no gaps from `first` to `last`: for the symbol 'c', 99 - 97
    // adds 2 to Key::A.
    const auto run = [](int code, int first, int last, Key from) {
        return code >= first && code <= last ? static_cast<Key>(static_cast<int>(from) + code - first) : Key::None;
    };
    if (Key key = run(symbol, SDLK_a, SDLK_z, Key::A); key != Key::None) return key;
    if (Key key = run(place, SDL_SCANCODE_A, SDL_SCANCODE_Z, Key::A); key != Key::None) return key;
    if (Key key = run(place, SDL_SCANCODE_1, SDL_SCANCODE_9, Key::Digit1); key != Key::None) return key;
    // SDL numbers the place of 0 behind that of 9, so the run from 1 does not reach it.
    if (place == SDL_SCANCODE_0) return Key::Digit0;
    if (Key key = run(place, SDL_SCANCODE_F1, SDL_SCANCODE_F12, Key::F1); key != Key::None) return key;
    for (auto [code, key] : kPlaces)
        if (code == place) return key;
    return Key::None;
}
