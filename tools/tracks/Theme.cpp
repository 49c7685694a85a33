/*
 * Turns a theme's description into a Theme, one part after another. Later steps lean on earlier
 * ones: the light takes the sun's direction from the sky, and the scatter entries are checked
 * against the regions of the land. Optional fields fall back to the values given beside them or to
 * the defaults of the struct.
 */
#include "Theme.h"

#include "TrackHour.h"

Theme Theme::read(const Description& from) {
    Theme t;
    t.name = from.name();
    t.props = from.text("props");
    t.night = from.flag("night");

    t.sky = readSky(from.part("sky"));
    t.light = readLight(from.part("light"), t.sky.toSun);

    Description ground = from.part("ground");
    // Gets the whole description, not just the "ground" part.
    t.land = LandLook::read(from);
    t.hillHeight = ground.numberIn("hillHeight", 0, 100);
    t.hillSize = ground.numberIn("hillSize", 50, 2000);

    t.paved = ground.flag("paved");
    t.rough = ground.numberIn("rough", 0, 5, 1);

    // A theme may leave out its houses and windows altogether.
    if (from.has("houses"))
        for (const auto& [name, d] : from.part("houses").members()) t.houses[name] = HouseStyle::read(d);
    for (const Description& d : from.list("skyline"))
        t.skyline.push_back({d.text("houses"), d.integer("count"), d.vec2("distance"), d});
    if (from.has("windows")) {
        Description windows = from.part("windows");
        t.windows.lit = windows.numberIn("lit", 0, 1, t.windows.lit);
        t.windows.warm = windows.color("warm", t.windows.warm);
        t.windows.cool = windows.color("cool", t.windows.cool);
        t.windows.glass = windows.color("glass", t.windows.glass);
    }

    Description road = from.part("road");
    t.asphalt = road.color("asphalt");
    t.worn = road.color("worn");
    t.verge = road.color("verge");
    t.dust = road.color("dust", Color(0));
    t.edgeLine = road.color("edgeLine");
    t.middleLine = road.color("middleLine");
    t.kerbA = road.color("kerbA");
    t.kerbB = road.color("kerbB");
    t.rail = road.color("rail");
    t.railPost = road.color("railPost");
    t.wall = road.color("wall");
    t.sign = road.color("sign");
    t.signMark = road.color("signMark");
    t.reflector = road.color("reflector");
    t.railLight = road.color("railLight", t.railLight);
    const float glow = road.numberIn("glow", 0, 1, 1);
    // One glow serves all five colours and travels in their alpha, so it has to be set after they
    // are read.
    for (Color* color : {&t.rail, &t.railPost, &t.wall, &t.kerbA, &t.kerbB}) color->a = glow;

    for (const Description& d : from.list("scatter")) {
        Scatter s;
        s.props = d.texts("props");
        if (s.props.empty()) d.fail("props", "must name at least one prop");
        s.in = d.texts("in");
        // Needs the land's regions, which are read above. An empty list passes, and so does "*".
        for (const std::string& name : s.in)
            if (name != "*" && !t.land.regions.contains(name)) d.fail("in", "there is no region \"" + name + "\"");
        s.spacing = d.numberIn("spacing", 2, 2000);
        s.nearest = d.numberIn("nearest", 0, 3000);
        // `nearest` is the lower limit here, so the range can't be upside down.
        s.furthest = d.numberIn("furthest", s.nearest, 3000);
        s.size = d.vec2("size", {1, 1});
        s.clumps = d.numberIn("clumps", 0, 1, 0);
        s.sink = d.numberIn("sink", 0, 20, 0);
        s.near = d.flag("small");
        // The description is kept so that later messages can point at this entry.
        s.written = d;
        t.scatter.push_back(s);
    }
    for (const Description& d : from.list("horizon")) {
        Horizon h;
        h.prop = d.text("prop");
        h.count = d.integer("count");
        h.distance = d.vec2("distance");
        h.size = d.vec2("size", {1, 1});
        h.written = d;
        t.horizon.push_back(h);
    }
    // Has to stay behind the reads, as it checks what they have asked for.
    from.checkAllRead();
    return t;
}
