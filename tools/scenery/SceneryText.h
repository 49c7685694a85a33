#pragma once
// The sheet with the pictures of all signs and billboards, drawn from a few words and colours.

#include <map>
#include <string>

#include "Description.h"
#include "TrackPicture.h"

struct SignSheet {
    struct Region {
        Vec2 low{0}, high{1}; // texture coordinates
        Color mean{1};        // the light it gives when it shines
    };
    TrackPicture picture;
    std::map<std::string, Region> regions;

    // "pictures": { "Motel": { "size": [256, 128], "colors": ["#..", "#.."], "frame": "#..", "lines": [ ... ] } }
    static SignSheet draw(const Description& file);
};
