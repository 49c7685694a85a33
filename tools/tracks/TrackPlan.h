#pragma once
// One track as its description gives it, checked: lines of all variants, and what stands where.

#include <string>
#include <vector>

#include "Description.h"
#include "TrackHour.h"
#include "TrackLandscape.h"
#include "TrackLine.h"
#include "TrackStretch.h"

// What cars of this game need of a road.
namespace track_rules {
constexpr float kFarthest = 5000;         // metres from the middle of the land
constexpr float kTightestBend = 150;      // metres; racers leave the road in sharper ones
constexpr float kTightestVertical = 1000; // metres; cars take off or touch the ground at 340 km/h below it
constexpr float kNarrowest = 24;          // drivable metres; racers aim up to 10 m beside the middle
constexpr float kNodeSpacing = 20;        // metres, 15 to 25 allowed
constexpr int kFewestNodes = 20;
constexpr int kGridSlots = 6;
constexpr float kGridAcross = 4.5f, kGridAlong = 9; // metres between neighbours
constexpr float kLastSlotPastFinish = 55;           // metres; laps count up to 35 m before the line
constexpr float kDriftBend = 180;                   // metres; a bend up to this radius and from 75 degrees on asks for a drift
constexpr float kDriftTurn = 75;
constexpr int kDriftBends = 2;
constexpr float kVerge = 1.2f;        // metres between the drivable edge and the barrier
constexpr float kOpenDeck = 2.6f;     // metres above the ground from which one can look below a deck
constexpr float kOverTunnel = 13;     // metres beyond the drivable edge that houses on top of a tunnel reach
constexpr float kBarrierFriction = 5; // against a car's smooth 0.05; rougher ones hold its nose in the barrier until it stands
} // namespace track_rules

struct TrackBend {
    float from = 0, to = 0; // metres after the finish
    float radius = 0;       // metres
    float turn = 0;         // degrees, positive to the right
    bool asksForDrift() const { return std::abs(turn) >= track_rules::kDriftTurn && radius <= track_rules::kDriftBend; }
};

struct TrackPlan {
    struct Variant {
        std::string suffix; // "" long, "s" short
        std::vector<TrackLine::Corner> corners;
        TrackLine line; // distance 0 is the finish
        std::vector<TrackBend> bends() const;
    };
    // A variant's road driven the other way, as a road of its own.
    struct Reversed {
        std::size_t of = 0;
        Variant road;
    };
    // One prop or a row of them beside a variant's road.
    struct Stand {
        std::string prop;
        std::size_t variant = 0;
        float from = 0, to = 0, every = 0; // metres after the finish; every 0: a single one at `from`
        float side = 0;                    // metres beyond the drivable edge, negative on the left
        bool over = false;                 // spans the road, in its middle
        bool away = false;                 // stands at `place`, far from any road
        Vec2 place{0};
        float turn = 0; // degrees, 0: facing the oncoming cars
        float size = 1;
        int make = -1; // -1: any
        float sink = 0;
        Description written; // for messages
    };
    struct Item {
        std::string kind; // member of Item::ItemType, or "Bumper"
        std::size_t variant = 0;
        float at = 0, side = 0; // metres after the finish, metres right of the middle
        std::string sign;       // guide posts: member of GuidePostType
    };
    // Where a picture for the loading screen and the lists of races is taken.
    struct Picture {
        std::size_t variant = 0;
        float at = 0, height = 3, side = 0; // metres after the finish, above the road, right of its middle
        float turn = 0;                     // degrees
    };

    std::string name, theme;
    std::uint64_t seed = 1;
    int traffic = 16;
    std::vector<std::string> trafficCars; // drawn from these; empty: the usual ones
    Vec2 finish{0};
    std::vector<Variant> variants;
    std::vector<Reversed> reversed;
    std::vector<TrackHour> hours;
    std::vector<Stand> stands;
    std::vector<Item> items;
    float bumperMass = 0; // kg
    std::vector<TrackStretch> stretches;
    std::vector<HouseRow> rows;
    TrackLandscape landscape;
    std::vector<Picture> pictures; // the track's, then those that variants have of their own

    static TrackPlan read(const Description& from);

    Vec3 placeOf(const Item& item) const;
    bool liesOn(const Item& item, std::size_t variant) const; // its own, or one that shares the road there
    float gap(Vec2 position) const;       // metres beyond the drivable edge of the nearest road, negative on it
    float groundGap(Vec2 position) const; // the same of roads that lie on the ground
    RoadCharacter character(std::size_t variant, float distance) const;
    // Height of the ground that a road lies on: below a deck it is the land's.
    float ground(std::size_t variant, const TrackLine::Sample& road) const;

private:
    float gapTo(Vec2 position, bool withDecks) const;
    void lineBends(float every); // bumpers at the foot of the barriers outside bends, metres between them
};
