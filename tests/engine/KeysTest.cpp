#include <gtest/gtest.h>

#include <SDL2/SDL_keyboard.h>

#include "engine/Engine.h"
#include "engine/desktop/Keys.h"
#include "engine/desktop/Window.h"
#include "engine/ui/Ui.h"

namespace {

TEST(Keys, LettersAreAsTypedAndAllElseGoesByItsPlace) {
    const struct {
        const char* layout;
        int symbol;
        SDL_Scancode place;
        Key key;
    } cases[] = {
        {"American", 'a', SDL_SCANCODE_A, Key::A},
        {"French", 'q', SDL_SCANCODE_A, Key::Q},
        {"French", 'a', SDL_SCANCODE_Q, Key::A},
        {"French", '\'', SDL_SCANCODE_4, Key::Digit4},
        {"German", 0xF6, SDL_SCANCODE_SEMICOLON, Key::None},
        {"Russian", 0x444, SDL_SCANCODE_A, Key::A},
        {"Greek", 0x3B4, SDL_SCANCODE_D, Key::D},
        {"Arabic", 0x64A, SDL_SCANCODE_D, Key::D},
        {"Hebrew", '\'', SDL_SCANCODE_W, Key::W},
        {"any", ' ', SDL_SCANCODE_SPACE, Key::Space},
        {"any", SDLK_F11, SDL_SCANCODE_F11, Key::F11},
        {"any", SDLK_LEFT, SDL_SCANCODE_LEFT, Key::Left},
    };
    for (const auto& c : cases) EXPECT_EQ(keyOf(c.symbol, c.place), c.key) << c.layout << ' ' << c.symbol << " at " << c.place;
}

TEST(Keys, InputMethodsTakeThemOnlyForAFieldThatIsThere) {
    Window window({.width = 200, .height = 100, .hidden = true});
    const auto areText = [&] {
        window.takeEvents();
        return SDL_IsTextInputActive() == SDL_TRUE;
    };
    auto* events = SceneObject::create("EventSystem")->add<EventSystem>();
    SceneObject* field = SceneObject::create("Field");
    field->add<InputField>();
    Engine::frame(0.02);
    EXPECT_FALSE(areText());
    events->setFocus(field);
    EXPECT_TRUE(areText());
    field->setActive(false); // with its window
    EXPECT_FALSE(areText());
    field->setActive(true);
    EXPECT_TRUE(areText());
    Engine::shutDown(); // with its scene
    EXPECT_FALSE(areText());
}

} // namespace
