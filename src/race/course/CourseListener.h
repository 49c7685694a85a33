#pragma once

// Scaled seconds of a white flash over the screen. The course keeps these times whether or not anybody draws the flash: what
// changes abruptly does so behind it.
struct Veil {
    float delay, in, hold, out;
};

// The moments of a race, for whoever shows them. Nothing that a listener does or leaves undone changes the course.
class CourseListener {
public:
    virtual void veilBegins(const Veil&) {}

    virtual void digitShown(int /*digit*/) {} // 3, 2, 1, and 0 for "GO"
    virtual void digitHidden(int /*digit*/) {}
    virtual void carsReady() {}
    virtual void drivingBegins() {} // shortly after "GO"
    virtual void countdownOver() {}

    virtual void lapBegins(int /*lapsDone*/) {}
    virtual void carWorn() {}
    // Of a race that ends by a clock.
    virtual void timerStarts() {} // for the first time, or anew
    virtual void timerRuns(float /*secondsLeft*/) {}
    virtual void carIsOut(int /*place*/) {}

    virtual void raceEnded() {}   // for the player
    virtual void resultIsDue() {} // it is booked, and may be shown

protected:
    ~CourseListener() = default;
};
