/*
 * Ties together the three ways a surface is known: its word in a description, its tag while
 * modelling and its material in the finished mesh. `tagOf` turns words into tags, `lookOf` gives a
 * tag its colour and shine, and `finishOf` derives the shared material from those same numbers, so
 * changing a look can also move a surface to another material.
 */
#include "CarMaterials.h"

namespace carMaterials {

// A tag's number is its position in this list. A new name has to go in at the same place as its
// tag in the enum, or descriptions get the wrong surfaces.
const std::vector<std::string>& names() {
    static const std::vector<std::string> all{"paint",  "glass",    "black",     "plastic", "chrome", "lamp",    "light",
                                              "tail",   "tailGlow", "indicator", "reverse", "rim",    "rimDark", "tyre",
                                              "disc",   "caliper",  "interior",  "seat",    "under",  "gap",     "grille",
                                              "carbon", "mirror",   "plate",     "cargo",   "hole",   "brass"};
    return all;
}

int tagOf(const Description& from, std::string_view key) { return static_cast<int>(from.choice(key, names())); }
// The fallback stands in for a missing key only; a key that is there goes through the same choice
// as above.
int tagOf(const Description& from, std::string_view key, int fallback) { return from.has(key) ? tagOf(from, key) : fallback; }

// Only `Paint` uses the colour passed in. Values left out of a look are 0: neither metallic nor
// glowing.
Look lookOf(int tag, Color paint) {
    auto grey = [](float v) { return Color(v, v, v, 1); };
    switch (tag) {
    case Paint:
        return {paint, 0.95f};
    case Glass:
        return {{0.10f, 0.12f, 0.14f, 1}, 1};
    case Black:
        return {grey(0.10f), 0.9f};
    case Plastic:
        return {grey(0.17f), 0.3f};
    case Chrome:
        return {grey(0.92f), 0.95f, 1};
    case Lamp:
        return {grey(0.42f), 0.95f, 0.5f};
    case Light:
        return {{1, 0.98f, 0.94f, 1}, 0.9f, 0, 0.8f};
    case Tail:
        return {{0.62f, 0.03f, 0.04f, 1}, 0.95f};
    case TailGlow:
        return {{1, 0.22f, 0.16f, 1}, 0.9f, 0, 0.7f};
    case Indicator:
        return {{1, 0.58f, 0.12f, 1}, 0.9f, 0, 0.3f};
    case Reverse:
        return {grey(0.9f), 0.9f};
    case Rim:
        return {grey(0.74f), 0.8f, 0.4f};
    case RimDark:
        return {grey(0.24f), 0.7f, 0.4f};
    case Tyre:
        return {grey(0.2f), 0.15f};
    case Brass:
        return {{0.72f, 0.52f, 0.22f, 1}, 0.8f, 0.5f};
    case Disc:
        return {grey(0.62f), 0.6f, 0.8f};
    case Caliper:
        return {{0.85f, 0.16f, 0.12f, 1}, 0.7f};
    case Interior:
        return {grey(0.13f), 0.1f};
    case Seat:
        return {grey(0.24f), 0.2f};
    case Under:
        return {grey(0.07f), 0.05f};
    case Gap: // of the car's own colour: a seam, not a gash
        return {grey(0.12f), 0};
    case Grille:
        return {grey(0.09f), 0.4f};
    case Carbon:
        return {{0.17f, 0.175f, 0.19f, 1}, 0.85f};
    case Mirror:
        return {{0.75f, 0.8f, 0.85f, 1}, 1, 1};
    case Plate:
        return {grey(0.9f), 0.4f};
    case Cargo:
        return {{0.88f, 0.89f, 0.9f, 1}, 0.35f};
    // Tags without a look, such as `Hole`, show up in loud magenta.
    default:
        return {{1, 0, 1, 1}, 0};
    }
}

// The order of the tests matters. Glowing tags become lamps on race cars too, and glass must be
// caught before the smoothness test, which would make it gloss. `Lamp` itself does not glow: its
// metallic 0.5 just reaches `Metal`, or `Gloss` on a race car.
Finish finishOf(int tag, bool race) {
    Look look = lookOf(tag);
    if (tag == Paint || tag == Gap) return Finish::Paint;
    if (look.glow > 0) return Finish::Lamps;
    if (race) return tag == Glass || tag == Black || tag == Chrome || tag == Tail || tag == Lamp ? Finish::Gloss : Finish::Trim;
    if (tag == Glass) return Finish::Glass;
    if (look.metallic >= 0.5f) return Finish::Metal;
    return look.smoothness > 0.5f ? Finish::Gloss : Finish::Trim;
}

std::string path(Finish finish) {
    // The game finds what it paints by this name.
    static const char* const kFiles[] = {"Car_Body_Basic", "Car_Gloss", "Car_Trim", "Car_Metal", "Car_Lamps", "Car_Glass"};
    // The list follows the order of `Finish`, whose value is the index.
    return std::string("Cars/Materials/") + kFiles[static_cast<std::size_t>(finish)];
}

} // namespace carMaterials
