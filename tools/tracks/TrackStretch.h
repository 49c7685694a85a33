#pragma once
// What single stretches of a road are like: their surface, what lines them, and whether they run on a deck or through a tunnel.

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "Description.h"

struct TrackStretch {
    enum Surface { Asphalt, Wet, Cobbles, Concrete }; // the shader "road" knows them by number
    enum Barrier { Rail, Wall, Parapet, Pavement };   // rail: with walls and arrow boards outside bends
    static constexpr int kInherit = -1;

    std::size_t variant = 0;
    float from = 0, to = 0; // metres after the finish
    int surface = kInherit, barrier = kInherit;
    bool arrows = false, crossing = false; // painted on the lanes: arrows; bars for those who walk, over the whole stretch
    bool deck = false;
    float land = 0;  // height of the ground below the deck
    float banks = 0; // metres over which the ground comes down to it from both ends
    bool tunnel = false;
    float tunnelHeight = 7.5f;
    std::optional<Color> mound; // of the rock or ice that covers a tunnel in open land
    std::vector<Color> ribs;    // glowing arches in the tunnel, in turn
    float ribsEvery = 24;       // metres
    std::string bridge;         // "suspension": towers and cables

    static TrackStretch read(const Description& from);
    float fromEnds(float distance) const { return std::min(std::abs(distance - from), std::abs(to - distance)); }
    bool covers(float distance) const {
        return from <= to ? distance >= from && distance <= to : distance >= from || distance <= to;
    }
};

// All that holds at one place.
struct RoadCharacter {
    int surface = TrackStretch::Asphalt, barrier = TrackStretch::Rail;
    const TrackStretch *deck = nullptr, *tunnel = nullptr;
};

// A row of houses along the road, without gaps.
struct HouseRow {
    std::string houses; // a kind of the theme's
    std::size_t variant = 0;
    float from = 0, to = 0; // metres after the finish
    float side = 6;         // of their fronts, metres beyond the drivable edge, negative on the left
    bool over = false;      // they span the road, above a tunnel
    float spacing = 0;      // metres between houses
    Description written;    // for messages

    static HouseRow read(const Description& from);
};
