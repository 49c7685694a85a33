#pragma once
// The window: its size, its events as Input and Engine::Lifecycle, and the graphics context that GlRenderer draws with.

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>

// There is no display, or no way to draw on it; what() says so in a sentence for the player.
struct NoDisplay : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// In a window of the desktop's own, until the player closes it. Nothing without a display.
void showFault(const std::string& what);

class Window {
public:
    struct Options {
        std::string title = "Racer";
        int width = 1280, height = 720;
        bool grows = false;     // to two thirds of a large display
        bool maximised = false; // in all the room that the display's panels leave
        bool fullScreen = false;
        bool hidden = false;                                 // draws without any display: for tests and screenshots
        std::function<void(bool)> choseFullScreen = nullptr; // the player did, in the settings or by a key

        Options within(int roomWidth, int roomHeight) const; // on a display with this room
    };
    explicit Window(const Options& options); // throws NoDisplay
    ~Window();

    void takeEvents();                // into Input and the lifecycle; once before each frame
    void hide();                      // at once, whatever still has to be put away
    void show();                      // what was drawn
    bool lostPicture();               // perhaps, since the last call: uncovered, resized, on another display
    double pace(int frameRate) const; // least seconds from one frame to the next; shorter where the display itself keeps the rate
    bool isAway() const;              // minimised, or the player is in another window: the game stands still meanwhile
    bool isFullScreen() const;
    void setFullScreen(bool on); // also Alt+Enter and F11

private:
    struct Sdl;
    std::unique_ptr<Sdl> sdl_;
};
