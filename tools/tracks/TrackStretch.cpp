/*
 * Turns parsed descriptions into TrackStretch and HouseRow values; what is not written keeps a
 * default. Neither reader sets variant, from or to, so these are still 0 in the result.
 */
#include "TrackStretch.h"

TrackStretch TrackStretch::read(const Description& from) {
    TrackStretch s;
    // The index in the list becomes the enum value, so both must keep the same order: "cobbles"
    // gives 2, Cobbles.
    if (from.has("surface")) s.surface = static_cast<int>(from.choice("surface", {"asphalt", "wet", "cobbles", "concrete"}));
    if (from.has("barrier")) s.barrier = static_cast<int>(from.choice("barrier", {"rail", "wall", "parapet", "pavement"}));
    s.arrows = from.flag("arrows");
    s.crossing = from.flag("crossing");
    s.deck = from.has("deck");
    if (s.deck) s.land = from.numberIn("deck", -200, 500);
    s.banks = from.numberIn("banks", 0, 500, 0);
    s.tunnel = from.has("tunnel");
    if (s.tunnel) s.tunnelHeight = from.numberIn("tunnel", 6, 30);
    if (from.has("mound")) s.mound = Color(Vec3(from.color("mound")), 0);
    // color() reads a named field, so each text of the list is wrapped in a small description of
    // its own.
    for (const std::string& color : from.texts("ribs"))
        s.ribs.push_back(Color(Vec3(Description::parse("{\"ribs\": \"" + color + "\"}", from.file()).color("ribs")), 1));
    s.ribsEvery = from.numberIn("ribsEvery", 5, 500, s.ribsEvery);
    if (from.has("bridge")) s.bridge = std::vector<std::string>{"suspension"}[from.choice("bridge", {"suspension"})];
    return s;
}

HouseRow HouseRow::read(const Description& from) {
    HouseRow row;
    row.houses = from.text("houses");
    row.over = from.flag("over");
    row.side = row.over ? 0 : from.number("side");
    if (!row.over && std::abs(row.side) < 4) from.fail("side", "houses need 4 m between the drivable edge and their fronts");
    row.spacing = from.numberIn("spacing", 0, 500, 0);
    row.written = from;
    return row;
}
