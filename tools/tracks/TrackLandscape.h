#pragma once
// What shapes the land around a track's roads: regions with a look of their own, cliffs and dams beside the road, hills and
// water.

#include <string>
#include <vector>

#include "Description.h"
#include "LandLook.h"
#include "TrackLine.h"

struct TrackLandscape {
    // Land beside a stretch of road, on one side or both.
    struct Beside {
        const TrackLine* line = nullptr;
        float from = 0, to = 0;        // metres after the finish
        float side = 0;                // 1 right, -1 left, 0 both
        float begin = 0, end = 0;      // metres beyond the drivable edge
        float ease = 60;               // metres over which the stretch begins and ends
        float share(Vec2 place) const; // 0..1
    };
    struct Region {
        std::string name; // of the theme
        Beside land;
        Description written; // for messages
    };
    struct Cliff {
        Beside land;
        float height = 20; // negative: falls away from the road
        float run = 14;    // metres from its foot to its edge
    };
    struct Hill {
        Vec2 at{0};
        float radius = 200, height = 50;
        float steep = 1; // 1 round, above: a flat top with steep sides
    };
    struct Water {
        std::vector<Vec2> shore; // closed
        Vec2 low{0}, high{0};
        float level = 0, depth = 3;
        float beach = 25;             // metres over which the land comes down to it; 0: a quay
        float away(Vec2 place) const; // metres to the shore, negative in the water
    };

    std::vector<Region> regions; // later ones lie over earlier ones
    std::vector<Cliff> cliffs;
    std::vector<Hill> hills;
    std::vector<Water> waters;

    TrackLandscape() = default;
    TrackLandscape(TrackLandscape&&) = default; // never copied: it points at the lines of its track
    TrackLandscape& operator=(TrackLandscape&&) = default;

    // `lineOf` gives the road that a stretch's "variant" names.
    template <typename LineOf> void read(const Description& from, const LineOf& lineOf) {
        for (const Description& d : from.list("regions"))
            regions.push_back({d.text("region"), readBeside(d, lineOf(d), 0, 400), d});
        for (const Description& d : from.list("cliffs")) {
            Cliff cliff;
            cliff.land = readBeside(d, lineOf(d), 9, 160);
            cliff.height = d.numberIn("height", -80, 150);
            cliff.run = d.numberIn("run", 2, 200, 14);
            cliffs.push_back(cliff);
        }
        readPlaces(from);
    }

    // The land's height with all this; `gap` metres beyond the drivable edge of the nearest road.
    float height(Vec2 place, float gap, float land) const;
    const Water* waterAt(Vec2 place, float* away = nullptr) const; // the nearest shore's, if within a few hundred metres
    bool isWet(Vec2 place) const;
    Color roadside(const LandLook& look, Vec2 place) const;
    const std::string& regionAt(Vec2 place, float dice) const; // where regions meet, `dice` (0..1) decides; "" in none

private:
    static Beside readBeside(const Description& d, const TrackLine& line, float begin, float end);
    void readPlaces(const Description& from);
};
