#pragma once

class XCarController;
class XRoadSystem;

// How two cars stand to each other on the track: what the display and the computer racers reckon their distances from. Metres.
struct TrackGap {
    TrackGap(const XRoadSystem& road, const XCarController& back, const XCarController& front);

    const XRoadSystem& road;
    int backNode, frontNode;   // that each passed last
    float backPast, frontPast; // from that node to the car
    float straight;            // from car to car
    int laps;                  // that the front car has more

    float along() const;                 // node by node from the back car's to the front car's, in race direction
    float against(int rounds = 0) const; // the same the other way round, and that many whole rounds more

private:
    float walk(bool backwards, int rounds) const;
};
