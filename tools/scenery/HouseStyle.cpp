/*
 * Fills a HouseStyle from a theme's description, starting from the defaults of the struct and
 * checking ranges that House.cpp and HouseRows.cpp rely on.
 */
#include "HouseStyle.h"

HouseStyle HouseStyle::read(const Description& from) {
    // In the order of HouseStyle::Windows, since the place in this list becomes the number in
    // windows; a new kind has to be added to both, and to kHalf in House.cpp.
    static const std::vector<std::string> kinds{"plain", "ribbon", "glass", "tall", "balcony", "blank", "sash"};
    auto colors = [&from](const char* key) {
        std::vector<Color> list;
        // Each text is wrapped into a small description of its own, so that a colour in a list is
        // read like a single one.
        for (const std::string& text : from.texts(key))
            list.push_back(
                Color(Vec3(Description::parse("{\"" + std::string(key) + "\": \"" + text + "\"}", from.file()).color(key)), 0));
        return list;
    };
    auto chance = [&from](const char* key, float fallback = 0) { return from.numberIn(key, 0, 1, fallback); };
    HouseStyle s;
    s.walls = colors("walls");
    // The Builder picks a wall colour without asking whether there is one.
    if (s.walls.empty()) from.fail("walls", "needs at least one colour");
    s.floors = from.vec2("floors", s.floors);
    // Must stay above 0, because heights are divided by it and the fire stairs climb by it.
    s.floorHeight = from.numberIn("floorHeight", 2, 8, s.floorHeight);
    s.width = from.vec2("width", s.width);
    if (s.width.x < 4 || s.width.y < s.width.x) from.fail("width", "must be at least 4 m, the smaller one first");
    s.depth = from.numberIn("depth", 4, 80, s.depth);
    s.windows = static_cast<int>(from.has("windows") ? from.choice("windows", kinds) : 0);
    s.windowWidth = from.numberIn("windowWidth", 0.8f, 12, s.windowWidth);
    s.shops = from.texts("shops");
    s.shopWidth = from.numberIn("shopWidth", 3, 40, s.shopWidth);
    s.shopHeight = from.numberIn("shopHeight", 2, 12, s.shopHeight);
    s.shopGlow = chance("shopGlow");
    s.blades = from.texts("blades");
    // With no pictures named the chance defaults to 0, otherwise to 0.6; screens and awnings
    // follow the same pattern.
    s.bladeChance = chance("bladeChance", s.blades.empty() ? 0 : 0.6f);
    s.bladeGlow = chance("bladeGlow", s.bladeGlow);
    s.screens = from.texts("screens");
    s.screenChance = chance("screenChance", s.screens.empty() ? 0 : 0.2f);
    s.screenGlow = chance("screenGlow", s.screenGlow);
    s.awnings = colors("awnings");
    s.awningChance = chance("awningChance", s.awnings.empty() ? 0 : 0.5f);
    s.stairs = chance("stairs");
    s.cornice = from.numberIn("cornice", 0, 3, 0);
    s.trim = Color(Vec3(from.color("trim", s.trim)), 0);
    s.roofs = from.texts("roofs");
    s.roofChance = chance("roofChance", s.roofChance);
    s.steps = from.integer("steps", 0);
    s.gable = from.numberIn("gable", 0, 20, 0);
    s.roof = Color(Vec3(from.color("roof", s.roof)), 0);
    return s;
}
