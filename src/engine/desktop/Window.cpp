/*
 * Opens an SDL window with an OpenGL context and turns what SDL reports into calls on the rest of
 * the engine. The constructor starts SDL, fits the window to the display and tries OpenGL ES
 * before desktop OpenGL. From then on takeEvents() empties SDL's queue: input goes to Input,
 * quitting to World, a new size to Screen, and leaving or coming back to Engine as a lifecycle
 * step. show() swaps the drawn picture in and pace() tells how long a frame should last. The
 * methods share one Sdl object, whose destructor takes down the context, the window and the
 * library in that order.
 */
#include "engine/desktop/Window.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string_view>
#include <utility>

#include <SDL.h>
#include <epoxy/gl.h>

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "engine/desktop/GlTools.h"
#include "engine/desktop/Keys.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Controls.h"

namespace {

// Who sees the focus on a field simply types. Elsewhere letters are keys, and no input method may take them.
const InputField* fieldWithFocus() {
    // Null without an event system, without a focus, when the focused object has no InputField or
    // when that field is not usable, so callers need a single test.
    const EventSystem* events = EventSystem::current();
    const auto* field = events && events->focus() ? events->focus()->get<InputField>() : nullptr;
    return field && field->isUsable() ? field : nullptr;
}

// As if it was typed: the field takes what it has room for. `copied` is the library's own memory.
void paste(char* copied) {
    // The push reads from `copied`, so it has to come before the free. An empty text pushes
    // nothing, but its memory still goes back to SDL.
    if (copied && *copied) Input::push({.kind = InputEvent::Kind::Text, .text = copied});
    SDL_free(copied);
}

} // namespace

// It names no parent window, so it also works before a Window exists or after its constructor has
// thrown.
void showFault(const std::string& what) { SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Racer", what.c_str(), nullptr); }

// Works on a copy: grows it if asked to, returns it if it fits together with a title bar, and
// otherwise cuts it down to the room.
Window::Options Window::Options::within(int roomWidth, int roomHeight) const {
    constexpr int kTitleBar = 40;
    Options fitted = *this;
    if (grows) {
        // The tighter side decides, and the 1.0 keeps a small room from shrinking the window here.
        // 1280 x 720 in a room of 2560 x 1400 could grow by 1.33 in width but only by 1.296 in
        // height, so it becomes 1659 x 933.
        const double growth = std::max(1.0, std::min(roomWidth / 1.5 / width, roomHeight / 1.5 / height));
        fitted.width = static_cast<int>(width * growth);
        fitted.height = static_cast<int>(height * growth);
    }
    // The window's size is that of its inside, so the title bar comes on top: a height of 720
    // needs a room of at least 760.
    if (fitted.width <= roomWidth && fitted.height + kTitleBar <= roomHeight) return fitted;
    // Edges beyond the display's own would hide buttons.
    fitted.maximised = roomWidth > roomHeight;
    // In an upright room the height follows the width: 1280 x 720 in a room of 720 x 1200 becomes
    // 720 wide and 720 * 720 / 1280 = 405 high. The product has to come first, as 720 / 1280 is 0
    // in integers.
    fitted.height = std::min(fitted.maximised ? height : height * roomWidth / width, roomHeight);
    fitted.width = std::min(width, roomWidth);
    return fitted;
}

// It exists before the body of Window's constructor runs. When that throws NoDisplay, this
// destructor therefore still frees what had been made so far.
struct Window::Sdl {
    Options asked;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::map<SDL_FingerID, int> fingers; // pointer numbers from 1 on; the first one is also the mouse
    bool waits = false;                  // show() waits for the display
    bool unfocused = false;              // another window has the keys; false where nobody tells
    bool away = false;                   // as told last
    bool lostPicture = false;
    int opening = 30; // pictures in which the desktop still tells where it has opened the window

    // A hidden window keeps the size that was asked for, whatever display the computer has. So
    // does one on a display whose usable area SDL cannot tell.
    Options on(int display) const {
        SDL_Rect room;
        const bool known = !asked.hidden && SDL_GetDisplayUsableBounds(display, &room) == 0;
        return known ? asked.within(room.w, room.h) : asked;
    }
    // Only once: what moves the window later is the player.
    void settle(int display) {
        // Reads the count and ends the opening in one step, so a second change of display finds 0
        // and leaves the window alone.
        if (std::exchange(opening, 0) == 0) return;
        const Options fitted = on(display);
        // The size comes before the position, because SDL centres the window by the size it has at
        // that moment.
        SDL_SetWindowSize(window, fitted.width, fitted.height);
        SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED_DISPLAY(display), SDL_WINDOWPOS_CENTERED_DISPLAY(display));
        if (fitted.maximised) SDL_MaximizeWindow(window);
    }

    Vec2 toGame(int x, int y) const { // window points, upper left -> pixels, lower left
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        // The half aims at the middle of a point, and the ratio allows for displays with more
        // pixels than points. With 1280 x 720 points and 2560 x 1440 pixels, the point 0, 0
        // becomes 1, 1439.
        return {(static_cast<float>(x) + 0.5f) * static_cast<float>(Screen::width()) / static_cast<float>(width),
                static_cast<float>(Screen::height()) -
                    (static_cast<float>(y) + 0.5f) * static_cast<float>(Screen::height()) / static_cast<float>(height)};
    }
    void measure() {
        int width = 0, height = 0;
        // Asks for pixels, not window points. If either side is 0, Screen keeps the size it had.
        SDL_GL_GetDrawableSize(window, &width, &height);
        if (width > 0 && height > 0) Screen::setSize(width, height);
    }
    // The pointers are still null if the constructor gave up early. SDL_Quit may be called even
    // after a failed SDL_Init.
    ~Sdl() {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        SDL_Quit();
    }
};

// The order of the steps counts: the driver hint has to stand before SDL_Init, and the GL
// attributes before the window that is created with them.
Window::Window(const Options& options) : sdl_(std::make_unique<Sdl>()) {
    constexpr const char* kAdvice = " Start it from a desktop session, or with --headless to run without a window.";
    const char* asked = std::getenv("SDL_VIDEODRIVER");
    if (options.hidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // Touches come as finger events. Without this hint SDL would report them as mouse events too,
    // and one touch would count twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str()); // the desktop tells what keeps it awake
    // Otherwise a full-screen window could vanish from its display when the player clicks into a
    // window on another one.
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) throw NoDisplay(std::string("No display was found (") + SDL_GetError() + ")." + kAdvice);
    // Without a display the library silently draws into nowhere.
    std::string_view driver = SDL_GetCurrentVideoDriver() ? SDL_GetCurrentVideoDriver() : "";
    // A driver named in SDL_VIDEODRIVER is taken at its word, even one that shows nothing.
    if (!options.hidden && !asked && (driver == "offscreen" || driver == "dummy"))
        throw NoDisplay(std::string("No display was found.") + kAdvice);

    sdl_->asked = options;
    // Where the window will open is not known yet, so the first display serves as a guess.
    // settle() fits it again if SDL soon reports another one.
    const Options fitted = sdl_->on(0);
    std::string fault;
    // Each try makes a new window, since the attributes take effect when one is created. The error
    // is read before the failed window is destroyed, as that could replace it, and the message
    // thrown below carries the one from the last try.
    for (bool es : {true, false}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, es ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, es ? 0 : 3);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
        SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        if (options.fullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
        if (fitted.maximised) flags |= SDL_WINDOW_MAXIMIZED;
        sdl_->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, fitted.width,
                                        fitted.height, flags);
        if (sdl_->window) sdl_->context = SDL_GL_CreateContext(sdl_->window);
        if (sdl_->context) break;
        fault = SDL_GetError();
        if (sdl_->window) SDL_DestroyWindow(sdl_->window);
        sdl_->window = nullptr;
    }
    if (!sdl_->context) throw NoDisplay("The display offers neither OpenGL ES 3.0 nor OpenGL 3.3 (" + fault + ")." + kAdvice);
    // Pictures change between two of the display's, or they tear. A late one comes at once where the driver can do that; the
    // processor draws too unevenly to wait for the display: every other picture would be lost.
    bool waits = !options.hidden && !gl::isSoftware();
    // -1 asks for the swap that lets a late picture through at once, 1 for the plain one. If the
    // driver refuses both, `waits` stays false and pace() gives the full length of a frame.
    sdl_->waits = waits && (SDL_GL_SetSwapInterval(-1) == 0 || SDL_GL_SetSwapInterval(1) == 0);
    if (!sdl_->waits) SDL_GL_SetSwapInterval(0);
    if (!options.hidden) SDL_SetWindowMinimumSize(sdl_->window, 640, 360);
    // Full screen, maximising or a dense display can make the picture larger than what was asked
    // for, so Screen gets the real size before the first frame.
    sdl_->measure();
    if (!options.hidden) Device::window = {[this] { return isFullScreen(); }, [this](bool on) { setFullScreen(on); }};
}

// These functions hold `this`, so they have to go before the window does. sdl_ is destroyed only
// after this body.
Window::~Window() { Device::window = {}; }

void Window::takeEvents() {
    // SDL is called only when its state differs from what the focus needs, not once a frame.
    if (const bool text = fieldWithFocus(); text != SDL_IsTextInputActive()) text ? SDL_StartTextInput() : SDL_StopTextInput();
    SDL_Event event;
    using Kind = InputEvent::Kind;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
        case SDL_QUIT:
            World::quit();
            break;
        case SDL_WINDOWEVENT:
            // Set for each window event, even a mere move, as the flag only says that the picture
            // may be lost.
            sdl_->lostPicture = true;
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) sdl_->measure();
            if (event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED) sdl_->settle(event.window.data1);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                // The release of a key that is held now would go to the other window, and the key
                // would stay down here.
                Input::releaseAll();
                sdl_->unfocused = true;
            }
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) sdl_->unfocused = false;
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            Key key = keyOf(event.key.keysym.sym, event.key.keysym.scancode);
            bool down = event.type == SDL_KEYDOWN;
            if (down) SDL_ShowCursor(SDL_DISABLE); // out of the way until the mouse is used again
            bool toggles = key == Key::F11 || (key == Key::Enter && (event.key.keysym.mod & KMOD_ALT));
            // Repeats and the release of such a key are swallowed too: holding F11 switches once,
            // and the game does not see the key.
            if (toggles) {
                if (down && !event.key.repeat) setFullScreen(!isFullScreen());
            } else if (key != Key::None)
                Input::push({.kind = down ? Kind::KeyDown : Kind::KeyUp, .key = key, .repeated = event.key.repeat != 0});
            if (down && key == Key::V && (event.key.keysym.mod & KMOD_CTRL) && fieldWithFocus()) paste(SDL_GetClipboardText());
            break;
        }
        case SDL_TEXTINPUT:
            Input::push({.kind = Kind::Text, .text = event.text.text});
            break;
        case SDL_MOUSEMOTION:
            SDL_ShowCursor(SDL_ENABLE);
            Input::push({.kind = Kind::PointerMove, .position = sdl_->toGame(event.motion.x, event.motion.y)});
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            SDL_ShowCursor(SDL_ENABLE);
            // Left becomes 0, right 1 and the rest 2, which differs from SDL's own order of left,
            // middle, right.
            int button = event.button.button == SDL_BUTTON_LEFT ? 0 : event.button.button == SDL_BUTTON_RIGHT ? 1 : 2;
            const Vec2 position = sdl_->toGame(event.button.x, event.button.y);
            Input::push({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::PointerDown : Kind::PointerUp,
                         .button = button,
                         .position = position});
            // The middle button brings what is selected in any window.
            const InputField* field = button == 2 && event.type == SDL_MOUSEBUTTONDOWN ? fieldWithFocus() : nullptr;
            if (field && field->object()->get<RectTransform>()->screenRect().contains(position))
                paste(SDL_GetPrimarySelectionText());
            break;
        }
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            // The position is that of the mouse right now. The precise values keep the fractions
            // of a notch that a touchpad can send.
            SDL_GetMouseState(&x, &y);
            Input::push(
                {.kind = Kind::Wheel, .position = sdl_->toGame(x, y), .wheel = {event.wheel.preciseX, event.wheel.preciseY}});
            break;
        }
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION: {
            auto& fingers = sdl_->fingers;
            auto finger = fingers.find(event.tfinger.fingerId);
            if (finger == fingers.end()) {
                int number = 0; // the lowest free one
                // Tries numbers upwards until no finger holds the present one. With 0 and 2 in
                // use, 0 is passed over and 1 is taken; with no finger down the first gets 0.
                for (bool taken = true; taken; number += taken) {
                    taken = false;
                    for (auto [id, used] : fingers) taken |= used == number;
                }
                finger = fingers.emplace(event.tfinger.fingerId, number).first;
            }
            // Finger positions are shares of the window, counted from the top. A touch a quarter
            // of the way down a picture 720 high lands at 0.75 * 720 = 540.
            Vec2 position(event.tfinger.x * static_cast<float>(Screen::width()),
                          (1 - event.tfinger.y) * static_cast<float>(Screen::height()));
            Input::push({.kind = event.type == SDL_FINGERDOWN ? Kind::PointerDown
                                 : event.type == SDL_FINGERUP ? Kind::PointerUp
                                                              : Kind::PointerMove,
                         .pointer = finger->second,
                         .position = position});
            // Erased only after the push, which still reads the number through `finger`. From here
            // on the number is free for the next touch.
            if (event.type == SDL_FINGERUP) fingers.erase(finger);
            break;
        }
        default:
            break;
        }
    }
    // Compared once after the whole queue, so a focus lost and regained within one round tells
    // Engine nothing.
    if (isAway() == sdl_->away) return;
    sdl_->away = !sdl_->away;
    sdl_->away ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver(); // who left the game lets the computer sleep
    Engine::tellLifecycle(sdl_->away ? Engine::Lifecycle::Paused : Engine::Lifecycle::Resumed);
}

void Window::hide() {
    SDL_HideWindow(sdl_->window);
    // Lets SDL deal with the desktop's messages now, without waiting for another takeEvents(). The
    // events themselves stay in the queue.
    SDL_PumpEvents();
}
void Window::show() {
    SDL_GL_SwapWindow(sdl_->window);
    // Counts pictures, not time. At 0 settle() no longer moves the window.
    sdl_->opening = std::max(0, sdl_->opening - 1);
}
bool Window::lostPicture() { return std::exchange(sdl_->lostPicture, false); }
double Window::pace(int frameRate) const {
    SDL_DisplayMode mode{};
    bool known = sdl_->waits && SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(sdl_->window), 0), &mode) == 0;
    // The rate is a rounded one. Two clocks of nearly the same pace would make a picture come late now and then.
    bool alike = known && std::abs(mode.refresh_rate - frameRate) <= 2;
    // At 60 frames on a 60 Hz display this gives 15 ms, less than the 16.7 ms between two of its
    // pictures, so the wait in show() sets the pace. At 144 Hz the rates are too far apart and the
    // full 16.7 ms hold. frameRate has to be above 0.
    return (alike ? 0.9 : 1.0) / frameRate;
}
bool Window::isAway() const { return sdl_->unfocused || (SDL_GetWindowFlags(sdl_->window) & SDL_WINDOW_MINIMIZED); }
bool Window::isFullScreen() const { return SDL_GetWindowFlags(sdl_->window) & SDL_WINDOW_FULLSCREEN_DESKTOP; }
void Window::setFullScreen(bool on) {
    SDL_SetWindowFullscreen(sdl_->window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    // Screen gets the new size at once, not only with the next events. choseFullScreen is told
    // after that, for a key as well as for a call through Device::window, but not for a window
    // that opens in full screen.
    sdl_->measure();
    if (sdl_->asked.choseFullScreen) sdl_->asked.choseFullScreen(on);
}
