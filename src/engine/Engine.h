#pragma once
// Runs the frames. One call of frame() is one frame of the game, whoever drives the clock.

#include <exception>
#include <functional>
#include <string_view>

class Engine {
public:
    // Order of one frame: clocks; input and finished downloads; starts; interface events; physics steps; frame steps;
    // tweens; tasks; animators; late steps; destroys; interface layout and drawing; a requested scene change.
    static void frame(double realSeconds);
    static void shutDown(); // destroys everything, callbacks included

    // A callback threw: logged, and the game goes on. Broken authored data ends it: frame() throws the DataError on.
    static void callbackFailed(const std::exception& failure, std::string_view context);

    // What modules and devices add to every frame: called in order of registration. BeforeStep and Simulate run in every physics
    // step, around the step callbacks.
    enum class Pass { Input, Interface, BeforeStep, Simulate, Interpolate, Animators, Listener, Store, Draw };
    static void addToPass(Pass pass, std::function<void()> action);

    static int targetFrameRate();
    static void setTargetFrameRate(int framesPerSecond);

    // World::loadAsync makes its scene over several frames, so that the window goes on answering. Otherwise in one: tests and
    // runs without a window count frames.
    static void spreadLoading(double secondsPerFrame);

    // Paused, resumed, quit: told by the window or a test.
    enum class Lifecycle { Paused, Resumed, Quit };
    static int onLifecycle(std::function<void(Lifecycle)> listener); // returns a number for removeListener
    static void removeListener(int id);
    static void tellLifecycle(Lifecycle event);
};
