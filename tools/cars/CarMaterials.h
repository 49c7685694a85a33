#pragma once
// Surfaces of a car: tags while it is modelled, materials below Cars/Materials/ in the finished mesh.

#include <string>
#include <vector>

#include "Description.h"

namespace carMaterials {

enum Tag {
    Paint,
    Glass,
    Black,
    Plastic,
    Chrome,
    Lamp,
    Light,
    Tail,
    TailGlow,
    Indicator,
    Reverse,
    Rim,
    RimDark,
    Tyre,
    Disc,
    Caliper,
    Interior,
    Seat,
    Under,
    Gap,
    Grille,
    Carbon,
    Mirror,
    Plate,
    Cargo,
    Hole, // cut away: an open roof
    Brass,
    Count
};

const std::vector<std::string>& names(); // as descriptions write them, in order of the tags
int tagOf(const Description& from, std::string_view key);
int tagOf(const Description& from, std::string_view key, int fallback);

// How a surface looks; colours as on screen.
struct Look {
    Color color;
    float smoothness, metallic = 0, glow = 0;
};
Look lookOf(int tag, Color paint = Color(1));

// Few materials draw fast: everything but paint and glass shares one of these, with its colour in the vertices.
// A race car has only paint, gloss, trim and lamps; its windows are not see-through.
enum class Finish { Paint, Gloss, Trim, Metal, Lamps, Glass };
Finish finishOf(int tag, bool race);
std::string path(Finish finish); // resource path of the material

} // namespace carMaterials
