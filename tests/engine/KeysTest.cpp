/*
 * Checks how keyboard, clipboard and mouse reach the engine through SDL. The first test asks the
 * key table alone. The others open a hidden window, put a text field in the scene and let the
 * window take its events, which is also when SDL's text input follows the focus; they end with
 * Engine::shutDown() to clear the scene.
 */
#include <gtest/gtest.h>

#include <SDL2/SDL.h>

#include "engine/Engine.h"
#include "engine/desktop/Keys.h"
#include "engine/desktop/Window.h"
#include "engine/ui/Ui.h"

namespace {

// A Latin letter wins over its place: on a French keyboard the key at A types q and counts as Q.
// Other symbols fall back on the place, so Cyrillic 0x444 at A is A, and the quote at 4 is Digit4.
// A place without a key of its own gives None.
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
    // Takes the events first, because that is when the window switches text input on or off.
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
    // The focus outlives the pause: text input returns without another setFocus().
    field->setActive(true);
    EXPECT_TRUE(areText());
    Engine::shutDown(); // with its scene
    EXPECT_FALSE(areText());
}

TEST(Keys, ACopiedTextGoesIntoTheFieldThatHasThem) {
    Window window({.width = 200, .height = 100, .hidden = true});
    // Two sources: Ctrl+V pastes the clipboard, the middle button the primary selection.
    SDL_SetClipboardText("Zoë\n2026-and on");
    SDL_SetPrimarySelectionText("7x");
    auto* events = SceneObject::create("EventSystem")->add<EventSystem>();
    SceneObject* canvas = SceneObject::create("Canvas");
    canvas->add<Canvas>();
    SceneObject* box = SceneObject::create("Field", canvas);
    // In a window of 200 by 100 the box covers 50 to 150 across and 25 to 75 in height, so a click
    // at 10 misses and one at 100 hits.
    box->add<Image>()->rect()->setSize({100, 50}); // in the middle
    auto* field = box->add<InputField>();
    field->characterLimit = 8;
    const auto after = [&](SDL_Event event) {
        SDL_PushEvent(&event);
        window.takeEvents();
        Engine::frame(0.02);
        return field->text();
    };
    const auto key = [](Uint16 modifiers) {
        SDL_Event event{.type = SDL_KEYDOWN};
        event.key.keysym = {SDL_SCANCODE_V, SDLK_v, modifiers, 0};
        return event;
    };
    const auto middleButton = [](int x) {
        SDL_Event event{.type = SDL_MOUSEBUTTONDOWN};
        event.button.button = SDL_BUTTON_MIDDLE;
        event.button.x = x, event.button.y = 50;
        return event;
    };
    EXPECT_EQ(after(key(KMOD_LCTRL)), "") << "no field has the keys";
    events->setFocus(box);
    EXPECT_EQ(after(key(0)), "");
    EXPECT_EQ(after(middleButton(10)), "") << "beside it";
    EXPECT_EQ(after(middleButton(100)), "7x");
    // "7x", "Zoë" and "202" make eight characters, with ë counted as one although it has two
    // bytes. The line break is dropped.
    EXPECT_EQ(after(key(KMOD_RCTRL)), "7xZoë202") << "on one line, and no more than there is room for";
    field->setText("");
    // Whole numbers keep just the digits of the same clipboard text.
    field->content = InputField::Content::Whole;
    EXPECT_EQ(after(key(KMOD_LCTRL)), "2026");
    Engine::shutDown();
}

} // namespace
