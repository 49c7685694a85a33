#pragma once
// Surfaces of a car: tags while it is modelled, materials below Cars/Materials/ in the finished mesh.

#include <string>
#include <vector>

namespace carMaterials {

enum Tag {
    Paint, Glass, Black, Plastic, Chrome, Lamp, Light, Tail, TailGlow, Indicator, Reverse, Rim, RimDark, Tyre, Disc, Caliper,
    Interior, Seat, Under, Gap, Grille, Carbon, Mirror, Plate, Cargo, Hole,
    Count
};

const std::vector<std::string>& names(); // as descriptions write them, in order of the tags
std::string path(int tag);               // resource path of the material

} // namespace carMaterials
