#pragma once
// Makes the scene's playing sources heard. Call update() once a frame. A sound card that goes away, or its server, is taken up
// again when it is back.

#include <memory>
#include <span>

class OpenAlDevice {
public:
    static std::unique_ptr<OpenAlDevice> open();                 // null when there is no sound card: the game goes on silently
    static std::unique_ptr<OpenAlDevice> forRecording(int rate); // plays into record() instead of a sound card
    ~OpenAlDevice();

    void update();
    void record(std::span<float> stereo); // the next samples, left and right in turn

private:
    struct State;
    explicit OpenAlDevice(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};
