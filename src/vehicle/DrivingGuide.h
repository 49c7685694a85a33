#pragma once

class XCarButtonInput;
class XCarTiltInput;

// Used as GuideItem::forceGuiding.
struct GuidedDriving {
    static inline bool forceGuiding = false; // the tutorial guides the player
};

// The tutorial's hand on the player's controls, and what it learns of his driving. Without one, nothing is held back.
class DrivingGuide {
public:
    static inline DrivingGuide* current = nullptr;

    virtual bool allowsHiddenLeftTilt() const { return false; } // the left input may steer although it isn't shown
    virtual void steerByTilt(XCarTiltInput& tilt) = 0;          // while it guides
    virtual void drifted() = 0;                                 // the player's car goes into a drift
    virtual void knockedDown() = 0;                             // it takes a racer down

protected:
    ~DrivingGuide() = default;
};
