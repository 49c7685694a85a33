/*
 * Checks how a window's size is fitted to the room on a display, and that losing or gaining the
 * focus switches SDL's screen saver on or off.
 */
#include "engine/desktop/Window.h"

#include <gtest/gtest.h>

#include <SDL2/SDL.h>

namespace {

TEST(Window, ANewOneTakesASensiblePartOfItsDisplay) {
    const struct {
        const char* display;
        int roomWidth, roomHeight, width, height;
        bool maximised = false;
    } cases[] = {
        {"small", 1366, 768, 1280, 720},
        {"smaller than the game", 1024, 738, 1024, 720, true},
        {"no room for the title bar", 1280, 720, 1280, 720, true},
        {"usual, with a panel", 1920, 1053, 1280, 720},
        {"large", 3840, 2160, 2560, 1440},
        {"wide", 5120, 1440, 1706, 960},
        {"upright", 1080, 1920, 1080, 607},
    };
    // The large rows follow from two thirds of the room at 16:9, with fractions cut. For 5120 x
    // 1440 the height sets the limit: 960 high, and 960 * 16 / 9 gives 1706 wide.
    for (const auto& c : cases) {
        const Window::Options fitted = Window::Options{.grows = true}.within(c.roomWidth, c.roomHeight);
        EXPECT_EQ(fitted.width, c.width) << c.display;
        EXPECT_EQ(fitted.height, c.height) << c.display;
        EXPECT_EQ(fitted.maximised, c.maximised) << c.display;
    }
    EXPECT_EQ((Window::Options{.width = 800, .height = 600}.within(3840, 2160).width), 800) << "as asked for";
}

TEST(Window, TheComputerMaySleepWhileThePlayerIsElsewhere) {
    Window window({.width = 200, .height = 100, .hidden = true});
    for (const auto& [event, sleeps] :
         {std::pair(SDL_WINDOWEVENT_FOCUS_LOST, SDL_TRUE), {SDL_WINDOWEVENT_FOCUS_GAINED, SDL_FALSE}}) {
        // The state before the event has to be the opposite one, or the check after it would prove
        // nothing. The second round relies on what the first one left.
        EXPECT_NE(SDL_IsScreenSaverEnabled(), sleeps);
        SDL_Event told{.type = SDL_WINDOWEVENT};
        told.window.event = static_cast<Uint8>(event);
        SDL_PushEvent(&told);
        window.takeEvents();
        EXPECT_EQ(SDL_IsScreenSaverEnabled(), sleeps);
    }
}

} // namespace
