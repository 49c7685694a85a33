/*
 * Maps material tags to the names that descriptions use and to resource paths, by position in one
 * list, so that list must keep the order of the enum.
 */
#include "CarMaterials.h"

namespace carMaterials {

const std::vector<std::string>& names() {
    static const std::vector<std::string> all{
        "paint", "glass",    "black", "plastic", "chrome", "lamp",   "light",   "tail",   "tailGlow", "indicator", "reverse", "rim",  "rimDark",
        "tyre",  "disc",     "caliper", "interior", "seat",  "under",  "gap",     "grille", "carbon",   "mirror",    "plate",   "cargo", "hole"};
    return all;
}

std::string path(int tag) {
    // The game finds what it paints by this name.
    if (tag == Paint) return "Cars/Materials/Car_Body_Basic";
    std::string name = names()[static_cast<std::size_t>(tag)];
    // rimDark gives Car_RimDark; the sum needs a name that starts with a lower-case letter.
    name[0] = static_cast<char>(name[0] - 'a' + 'A');
    return "Cars/Materials/Car_" + name;
}

} // namespace carMaterials
