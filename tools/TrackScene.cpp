/*
 * Writes everything a baked track consists of: scene XML, meshes, materials, loading pictures and
 * mini maps. writeTrack runs one Writer for the track's own scene and one for each further hour.
 * The first writes the meshes and notes the hashes of the lit ones in a shared map; later ones
 * refer to those files, or store only new colours where the light has moved. Within a scene, the
 * objects made by one method are named by path in the attributes of another, so their names must
 * change together.
 */
#include "TrackScene.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <set>
#include <utility>

#include "TrackMirror.h"
#include "TrackPictures.h"

using namespace track_rules;

namespace {

// The fixed format always has a point, so stripping zeros stops there and 100.000 becomes 100, not
// 1. 1.500 gives 1.5, and -0.0001 is printed as -0.000 and comes out as 0. What needs more than
// three decimals has to go through std::to_string instead.
std::string number(float v) {
    char text[32];
    std::snprintf(text, sizeof text, "%.3f", static_cast<double>(v));
    std::string s = text;
    s.erase(s.find_last_not_of('0') + 1);
    if (s.back() == '.') s.pop_back();
    return s == "-0" ? "0" : s;
}
std::string numbers(Vec3 v) { return number(v.x) + " " + number(v.y) + " " + number(v.z); }
std::string color(Vec3 c) {
    char text[16];
    // Adding a half rounds to the nearest step: 0.5 becomes 128, written 80. The clamp keeps each
    // part at two digits, which the buffer relies on.
    auto part = [](float v) { return static_cast<unsigned>(maths::clamp01(v) * 255 + 0.5f); };
    std::snprintf(text, sizeof text, "#%02x%02x%02x", part(c.r), part(c.g), part(c.b));
    return text;
}

// Elements with their indentation.
class Xml {
public:
    // Grows as elements are written. Names and attributes go in unchanged, so callers must pass
    // text that is already valid inside XML quotes.
    std::string text = "<?xml version=\"1.0\"?>\n";
    // `attributes` as written: name="Lamp" pos="0 1 0"
    void open(const std::string& element, const std::string& attributes = "") {
        text += std::string(open_.size() * 2, ' ') + "<" + element + (attributes.empty() ? "" : " " + attributes) + ">\n";
        open_.push_back(element);
    }
    // Needs an open element. The name is taken off before indenting, so the end tag lines up with
    // its start tag.
    void close() {
        std::string element = open_.back();
        open_.pop_back();
        text += std::string(open_.size() * 2, ' ') + "</" + element + ">\n";
    }
    void single(const std::string& element, const std::string& attributes = "") {
        text += std::string(open_.size() * 2, ' ') + "<" + element + (attributes.empty() ? "" : " " + attributes) + "/>\n";
    }

private:
    // The names of the elements still open, outermost first; its size is the depth of the
    // indentation.
    std::vector<std::string> open_;
};

std::string named(const std::string& name, const std::string& more = "") {
    return "name=\"" + name + "\"" + (more.empty() ? "" : " " + more);
}
std::string at(Vec3 position) { return "pos=\"" + numbers(position) + "\""; }
std::string at(const TrackLine::Sample& s, Vec3 position) {
    // Only the heading is kept: forward along z gives 0 and along x gives 90. On a slope the
    // object still stands upright.
    return at(position) + " rot=\"0 " + number(std::atan2(s.forward.x, s.forward.z) * kRadToDeg) + " 0\"";
}

using Shapes = std::map<std::string, std::string>; // of the track's meshes, as hashes, by path

// Works in one of three ways. In the track's own scene it writes all meshes. In an hour that
// shares the world it only refers to them. In a relit hour it writes new colours, or whole meshes
// where the shape has changed too. mesh() and litMesh() make that choice, so the methods that
// describe the scene are the same for all three.
class Writer {
public:
    // `relit`: the world was lit anew for this scene, whose meshes are those of `shapes` in other colours.
    Writer(const TrackPlan& plan, const Theme& theme, const SceneryProps& items, const TrackWorld& world, BakeOutput& out,
           const std::string& scene, Shapes& shapes, bool relit)
        : plan_(plan), theme_(theme), items_(items), world_(world), out_(out), scene_(scene), shapes_(shapes),
          first_(scene == plan.name), relit_(relit), base_("Tracks/" + plan.name + "/"), open_(theme.light, {}) {}

    void write() {
        if (first_) materials();
        waterMaterial();
        xml_.open("scene");
        surroundings();
        land();
        for (std::size_t i = 0; i < plan_.variants.size(); ++i) variant(i);
        // Reversed roads come after all variants. By then the meshes they share have been written,
        // and asking for them again just gives the path.
        for (const TrackPlan::Reversed& back : plan_.reversed) variant(back.of, &back.road);
        items();
        race();
        rig();
        xml_.close();
        out_.text("Scenes/" + scene_ + ".xml", xml_.text);
    }

private:
    static std::string rgb(Color c) { return "[" + number(c.r) + ", " + number(c.g) + ", " + number(c.b) + "]"; }
    void waterMaterial() { // it mirrors this hour's sky
        // Written for every scene under its own name, unlike the other materials. The sky colours
        // are divided by the daylight that surroundings() hands to the scene, so the material
        // holds them without that tint.
        const LandLook& look = theme_.land;
        out_.text(base_ + "water_" + scene_ + ".mat",
                  "{\"shader\": \"water\", \"_Deep\": " + rgb(look.deep) + ", \"_Shallow\": " + rgb(look.shallow) +
                      ", \"_Top\": " + rgb(Color(theme_.sky.top / theme_.sky.daylight, 1)) +
                      ", \"_Horizon\": " + rgb(Color(theme_.sky.horizon / theme_.sky.daylight, 1)) + "}\n");
    }
    void materials() {
        const std::string colors = ", \"_Asphalt\": " + rgb(theme_.asphalt) + ", \"_Worn\": " + rgb(theme_.worn) +
                                   ", \"_Verge\": " + rgb(theme_.verge) + ", \"_EdgeLine\": " + rgb(theme_.edgeLine) +
                                   ", \"_MiddleLine\": " + rgb(theme_.middleLine) + ", \"_KerbA\": " + rgb(theme_.kerbA) +
                                   ", \"_KerbB\": " + rgb(theme_.kerbB);
        for (std::size_t i = 0; i < plan_.variants.size(); ++i) {
            std::string mirror;
            if (i < world_.mirrors.size()) {
                const TrackPicture& picture = world_.mirrors[i];
                const std::string path = base_ + "mirror" + plan_.variants[i].suffix;
                out_.image(path + ".png", picture.width, picture.height, picture.rgba);
                // The first value needs std::to_string: for a lap of 4000 m it is 0.00025, which
                // number() would round to 0.
                mirror = ", \"texture\": \"" + path + "\", \"_Mirror\": [" + std::to_string(1 / plan_.variants[i].line.length()) +
                         ", " + number(TrackMirror::kReach) + ", 0]";
            }
            out_.text(roadMaterial(i) + ".mat", "{\"shader\": \"road\"" + mirror + colors + "}\n");
            // Without mirrors roadMaterial() gives the same name for every variant, so one round
            // is enough.
            if (world_.mirrors.empty()) break; // all share it
        }
        // Below a covered sky the road's shadows are hardly seen.
        const float sun = theme_.light.sun.g / (theme_.light.sun.g + theme_.light.sky.g);
        out_.text(base_ + "Shade.mat", "{\"shader\": \"fade\", \"color\": [0.09, 0.05, 0.12, " +
                                           number(0.42f * std::clamp(5 * sun - 2, 0.0f, 1.0f)) + "]}\n");
        if (!theme_.houses.empty())
            out_.text(base_ + "houses.mat", "{\"shader\": \"houses\", \"_Lit\": [" + number(theme_.windows.lit) + ", 0, 0]" +
                                                ", \"_Warm\": " + rgb(theme_.windows.warm) + ", \"_Cool\": " +
                                                rgb(theme_.windows.cool) + ", \"_Glass\": " + rgb(theme_.windows.glass) + "}\n");
        const TrackPicture& sheet = world_.signSheet;
        // A width of zero means there is no sheet, and then no sign material is written either.
        if (sheet.width) {
            out_.image(base_ + "signs.png", sheet.width, sheet.height, sheet.rgba);
            out_.text(base_ + "signs.mat", "{\"shader\": \"sign\", \"texture\": \"" + base_ + "signs\"}\n");
        }
    }

    // Variants have their own where the road mirrors what stands beside it.
    std::string roadMaterial(std::size_t variant) const {
        // Must agree with the loop in materials(), which writes a file for each name this can
        // give.
        return base_ + "road" + (world_.mirrors.empty() ? "" : plan_.variants[variant].suffix);
    }

    // Hours and reversed roads share meshes.
    bool isNew(const std::string& name) { return first_ && written_.insert(name).second; }
    // Writes the mesh and gives its path; "" when it is empty.
    std::string mesh(const SceneryMesh& mesh, const std::string& name, const std::string& material, bool withUvs = false) {
        if (mesh.empty()) return "";
        // The name alone decides whether a mesh is new. Two different meshes under one name would
        // leave only the first in the output, so names carry the variant's tag and the piece's
        // number.
        if (!isNew(name)) return base_ + name;
        MeshData data = mesh.toMesh(material, withUvs);
        data.normals.clear(); // its light is in the colours
        out_.mesh(base_ + name + ".mesh", data);
        return base_ + name;
    }
    // The same for what was lit with the world.
    std::string litMesh(const SceneryMesh& mesh, const std::string& name, const std::string& material, bool withUvs = false) {
        // Nothing to draw, or an hour that shares the world: both are handled as for unlit meshes.
        // `this->` is needed because the parameter hides the method of that name.
        if (mesh.empty() || (!first_ && !relit_)) return this->mesh(mesh, name, material, withUvs);
        MeshData data = mesh.toMesh(material, withUvs);
        data.normals.clear();
        // Takes the colours out before hashing, so the hash stands for the shape alone and two
        // lightings of one mesh compare equal.
        const std::vector<Color> colors = std::exchange(data.colors, {});
        const std::string shape = contentHash(data.encode()), shared = base_ + name;
        if (first_) {
            // Later scenes compare with this entry, so the track's own scene has to be written
            // before any relit one.
            shapes_[shared] = shape;
            return this->mesh(mesh, name, material, withUvs);
        }
        const std::string own = base_ + scene_ + "/" + name;
        // A reversed road asks for the same mesh again; it gets the path without a second file.
        if (!written_.insert(own).second) return own;
        // With the same shape, the colours are stored with a reference to the shared mesh. A mesh
        // that was empty in the first scene has no hash to match and is written whole.
        if (shapes_[shared] == shape)
            out_.bytes(own + ".paint", MeshData::encodePaint(shared, colors));
        else {
            data.colors = colors;
            out_.mesh(own + ".mesh", data);
        }
        return own;
    }
    // Not lit, so every hour uses the file that the first scene wrote.
    void solid(const MeshData& data, const std::string& name) {
        if (isNew(name)) out_.mesh(base_ + name + ".mesh", data);
    }
    void collider(const MeshData& data, const std::string& name, const std::string& attributes) {
        solid(data, name);
        xml_.open("object", attributes);
        xml_.single("MeshCollider", "mesh=\"" + base_ + name + "\"");
        xml_.close();
    }
    // Adds to the object that is open, so the caller must have opened one and must close it.
    void barrier(const std::string& mesh) {
        xml_.open("MeshCollider", "mesh=\"" + mesh + "\"");
        xml_.single("material", "friction=\"" + number(kBarrierFriction) + "\"");
        xml_.close();
    }
    void drawn(const std::string& name, const std::string& near, const std::string& far, float farDistance, float hideDistance,
               const std::string& material = "") {
        // Without a near mesh there is no object at all, whatever `far` holds. An empty `far` or a
        // hide distance of 0 leaves the attribute out altogether, it isn't written as zero.
        if (near.empty()) return;
        std::string fields = "mesh=\"" + near + "\"";
        if (!material.empty()) fields += " materials=\"" + material + "\"";
        if (!far.empty()) fields += " farMesh=\"" + far + "\" farDistance=\"" + number(farDistance) + "\"";
        if (hideDistance > 0) fields += " hideDistance=\"" + number(hideDistance) + "\"";
        xml_.open("object", named(name));
        xml_.single("MeshRenderer", fields + " castsShadow=\"false\"");
        xml_.close();
    }

    void surroundings() {
        const TrackSky& sky = theme_.sky;
        xml_.open("object", named("Environment"));
        // The haze density goes through std::to_string because its range ends at 0.1: a value of
        // 0.0004 would be lost with three decimals. The ambient light at the equator is the mean
        // of sky and ground, taken in linear light before it becomes a screen colour.
        xml_.single("Environment", "skyTop=\"" + color(sky.top) + "\" skyHorizon=\"" + color(sky.horizon) + "\" skyGround=\"" +
                                       color(sky.ground) + "\" haze=\"" + color(sky.haze) + "\" hazeDensity=\"" +
                                       std::to_string(sky.hazeDensity) + "\" sunSize=\"" + number(sky.sunSize) + "\" clouds=\"" +
                                       number(sky.clouds) + "\" stars=\"" + number(sky.stars) + "\" aurora=\"" +
                                       number(sky.aurora) + "\" daylight=\"" + color(sky.daylight) + "\" ambientSky=\"" +
                                       color(Vec3(screenColor(Vec3(theme_.light.sky)))) + "\" ambientEquator=\"" +
                                       color(Vec3(screenColor((Vec3(theme_.light.sky) + Vec3(theme_.light.ground)) * 0.5f))) +
                                       "\" ambientGround=\"" + color(Vec3(screenColor(Vec3(theme_.light.ground)))) + "\"");
        xml_.close();
        // The light's rotation is the way its rays go, so the direction to the sun is negated.
        Vec3 shines = maths::eulerAngles(maths::lookRotation(-theme_.light.toSun));
        Vec3 sun(theme_.light.sun);
        // Splits the sunlight into a colour and an intensity. A sun of (2, 1, 0.5) has intensity 2
        // and the ratios 1, 0.5 and 0.25, which are then turned into a screen colour whose
        // strongest part is 1. The floor of 0.01 keeps a black sun from dividing by zero.
        float strongest = std::max({sun.r, sun.g, sun.b, 0.01f});
        xml_.open("object", named("Sun", "rot=\"" + numbers(shines) + "\""));
        xml_.single("Light", "color=\"" + color(Vec3(screenColor(sun / strongest * 0.7f)) / Vec3(screenColor(Vec3(0.7f)))) +
                                 "\" intensity=\"" + number(strongest) + "\"");
        xml_.close();
    }

    void land() {
        const std::string baked = "Tracks/Land";
        xml_.open("object", named("World"));
        for (std::size_t i = 0; i < world_.land.size(); ++i) {
            std::string n = std::to_string(i);
            drawn("Land " + n, litMesh(world_.land[i].near, "land_" + n, baked),
                  litMesh(world_.land[i].far, "landfar_" + n, baked), TrackWorld::kLandFar, 0);
        }
        for (std::size_t i = 0; i < world_.details.size(); ++i) {
            const TrackWorld::Detail& d = world_.details[i];
            std::string n = std::to_string(i);
            drawn("Props " + n, litMesh(d.props, "props_" + n, baked), litMesh(d.propsFar, "propsfar_" + n, baked),
                  TrackWorld::kPropsFar, TrackWorld::kPropsHide);
            drawn("Signs " + n, litMesh(d.signs, "signs_" + n, base_ + "signs", true), "", 0, TrackWorld::kPropsHide);
            drawn("Small " + n, litMesh(d.small, "small_" + n, baked), "", 0, TrackWorld::kSmallHide);
            for (const auto& [material, sheet] : d.sheets)
                drawn(material + " " + n, litMesh(sheet, material + "_" + n, "Tracks/" + material, true), "", 0,
                      material == "Crowd" ? TrackWorld::kCrowdHide : TrackWorld::kSheetsHide);
        }
        for (std::size_t i = 0; i < world_.houses.size(); ++i)
            drawn("Houses " + std::to_string(i), litMesh(world_.houses[i], "houses_" + std::to_string(i), base_ + "houses", true),
                  "", 0, 0);
        for (std::size_t i = 0; i < world_.horizon.size(); ++i)
            drawn("Horizon " + std::to_string(i), litMesh(world_.horizon[i], "horizon_" + std::to_string(i), baked), "", 0, 0);
        // Water carries no baked light, so hours share its mesh. What differs is the material,
        // which is therefore named on the renderer and left empty in the mesh.
        for (std::size_t i = 0; i < world_.water.size(); ++i)
            drawn("Water " + std::to_string(i), mesh(world_.water[i], "water_" + std::to_string(i), "", true), "", 0, 0,
                  base_ + "water_" + scene_);
        xml_.close();
    }

    // `back`: the same road driven the other way. Its nodes keep their order, the race runs against it.
    void variant(std::size_t index, const TrackPlan::Variant* back = nullptr) {
        const TrackPlan::Variant& variant = plan_.variants[index];
        const TrackLine& line = variant.line;
        // From here `line` and `road` belong to the road as built, and `driven` to the direction
        // of the race. Nodes, surfaces and collision use the first; grid, traffic, cameras and
        // signs use the second.
        const TrackPlan::Variant& driven = back ? *back : variant;
        const TrackRoad& road = world_.roads[index];
        std::string tag = variant.suffix.empty() ? "" : variant.suffix + "_"; // of its files
        std::string surfaces, nodes, grid, spline;
        auto nodeCount = static_cast<int>(std::round(line.length() / kNodeSpacing));
        auto join = [](std::string& list, const std::string& entry) { list += (list.empty() ? "" : "; ") + entry; };
        for (std::size_t i = 0; i < road.pieces.size(); ++i) join(surfaces, "Surface/Piece " + std::to_string(i));
        // The lap is closed, so the nodes stop one step before its end; a node there would double
        // the first. The spline takes the same places as the path nodes further down.
        for (int i = 0; i < nodeCount; ++i) {
            join(nodes, "Path/PathNode " + std::to_string(i));
            join(spline, numbers(line.at(line.length() * static_cast<float>(i) / static_cast<float>(nodeCount)).position));
        }
        for (int i = 0; i < kGridSlots; ++i) join(grid, "StartingPoint/StartingPoint " + std::to_string(i));
        auto mouths = findMouths(plan_, index);
        // Distances count from the other end and the sides swap. On a lap of 1000 m, a mouth from
        // 100 to 160 on the right becomes one from 840 to 900 on the left. Exchanging `from` and
        // `to` keeps them in rising order.
        if (back)
            for (TrackMouth& m : mouths) m = {line.length() - m.to, line.length() - m.from, -m.side};

        xml_.open("object", named(plan_.name + (driven.suffix.empty() ? "" : "@" + driven.suffix)));
        // The paths refer to children of the object just opened, most of which are written further
        // down. Their names and counts must match the loops that make them.
        xml_.open("XRoadSystem", std::string(back ? "antiClockwise=\"true\" " : "") + "pathNodes=\"" + nodes +
                                     "\" startingPoints=\"" + grid +
                                     "\" obstacleAiCarPoints=\"TrafficPoints\" roadRenderList=\"" + surfaces +
                                     "\" pathRoot=\"Path\" startingPointRoot=\"StartingPoint\"");
        cameraPaths("startCamPath", "StartCam");
        cameraPaths("startCamPath_OneVsOne", "DuelCam");
        if (!mouths.empty()) {
            xml_.open("roadBlocks");
            for (std::size_t i = 0; i < mouths.size(); ++i)
                xml_.single("block", "roadBlock=\"RoadBlocks/RoadBlock " + std::to_string(i) + "\"");
            xml_.close();
        }
        verges(index);
        xml_.close();
        xml_.single("Spline", "points=\"" + spline + "\"");

        xml_.open("object", named("Surface"));
        for (std::size_t i = 0; i < road.pieces.size(); ++i) {
            std::string n = std::to_string(i);
            drawn("Piece " + n, litMesh(road.pieces[i].surface, tag + "road_" + n, roadMaterial(index), true),
                  litMesh(road.pieces[i].surfaceFar, tag + "roadfar_" + n, roadMaterial(index), true), 260, 0);
        }
        xml_.close();
        xml_.open("object", named("Sides"));
        for (std::size_t i = 0; i < road.pieces.size(); ++i) {
            std::string n = std::to_string(i);
            drawn("Sides " + n, litMesh(road.pieces[i].sides, tag + "sides_" + n, "Tracks/Land"),
                  litMesh(road.pieces[i].sidesFar, tag + "sidesfar_" + n, "Tracks/Land"), 160, 0);
            drawn("Shade " + n, litMesh(road.pieces[i].shade, tag + "shade_" + n, base_ + "Shade"), "", 0, 300);
            // Asked for by day too: only the track's own scene writes meshes, and a later night
            // hour may need this one.
            const std::string pools = mesh(road.pieces[i].pools, tag + "pools_" + n, "Tracks/Pool", true);
            if (theme_.night) drawn("Pools " + n, pools, "", 0, 500);
        }
        xml_.close();
        closedBranches(index, tag);
        shelters(index);

        collider(road.ground, tag + "ground", named("Ground", "layer=\"Road\""));
        // Side 0 is the left, as in the arrays that sweepRoad fills.
        for (int side = 0; side < 2; ++side) {
            std::string name = side ? "Right" : "Left";
            solid(road.barriers[side], tag + "barrier" + name);
            xml_.open("object", named("Barrier" + name, "tag=\"RoadSide\" layer=\"RoadSide\""));
            barrier(base_ + tag + "barrier" + name);
            xml_.close();
            collider(road.walls[side], tag + "wall" + name, named("Wall" + name, "layer=\"Wall\""));
        }

        xml_.open("object", named("Path"));
        for (int i = 0; i < nodeCount; ++i) {
            TrackLine::Sample s = line.at(line.length() * static_cast<float>(i) / static_cast<float>(nodeCount));
            xml_.single("object", named("PathNode " + std::to_string(i), at(s.position)));
        }
        xml_.close();
        xml_.open("object", named("StartingPoint"));
        for (int i = 0; i < kGridSlots; ++i) {
            // Measured along the driven line, so a reversed race has a grid of its own. Even slots
            // stand on the left and odd ones on the right.
            TrackLine::Sample s = driven.line.at(slotDistance(i));
            xml_.single("object", named("StartingPoint " + std::to_string(i),
                                        at(s, s.position + s.right * (i % 2 ? kGridAcross / 2 : -kGridAcross / 2))));
        }
        xml_.close();
        traffic(driven.line);
        // A reversed road needs its own prefix because its boards point the other way; with the
        // forward tag mesh() would hand back the forward boards.
        roadBlocks(driven.line, mouths, back ? driven.suffix + "_" : tag);
        startShow(driven.line);
        guidePosts(driven);
        jumpBoards(driven.line, back);
        // What lies on every variant is left to items(), which puts it outside the roads, so no
        // obstacle appears in both places.
        obstacles("OwnItems", [&](const TrackPlan::Item& item) { return plan_.liesOn(item, index) && !isShared(item); });
        mapLine(line, tag);
        xml_.open("object", named("Ending", at(line.at(0), line.at(0).position)));
        xml_.single("object", named("yanhua", "use=\"Effects/Fireworks\" active=\"false\""));
        xml_.close();
        xml_.close();
    }

    // Where wheels beside the asphalt raise dust: not in tunnels, on decks, on wet roads and along pavements.
    void verges(std::size_t index) {
        if (theme_.dust.a <= 0) return;
        const TrackLine& line = plan_.variants[index].line;
        // The same count as for the path nodes in variant(), so the numbers of a run are numbers
        // of the stretches between nodes. Each stretch is judged at its middle.
        const auto count = static_cast<int>(std::round(line.length() / kNodeSpacing));
        // The dust is lit once, as a level surface under the open sky, and every run of this scene
        // gets that colour.
        const std::string dust = color(Vec3(screenColor(linearColor(theme_.dust) * open_.light(Vec3(0), kUp, 0))));
        struct Run {
            int from, to;
            float edge;
        };
        std::vector<Run> runs;
        for (int i = 0; i < count; ++i) {
            const TrackLine::Sample s = line.at(line.length() * (static_cast<float>(i) + 0.5f) / static_cast<float>(count));
            const RoadCharacter like = plan_.character(index, s.distance);
            if (like.deck || like.tunnel || like.surface == TrackStretch::Wet || like.barrier == TrackStretch::Pavement) continue;
            // The width is compared with the start of the run, not with the stretch before. Half
            // widths of 9, 9.15 and 9.3 make two runs, since the third is 0.3 from the first; so a
            // slowly widening road can't drift away from its edge.
            if (!runs.empty() && runs.back().to == i - 1 && std::abs(runs.back().edge - s.width / 2) < 0.2f)
                runs.back().to = i;
            else
                runs.push_back({i, i, s.width / 2});
        }
        if (runs.empty()) return;
        xml_.open("verges");
        for (const Run& run : runs)
            xml_.single("verge", "from=\"" + std::to_string(run.from) + "\" to=\"" + std::to_string(run.to) + "\" edge=\"" +
                                     number(run.edge) + "\" dust=\"" + dust + "\"");
        xml_.close();
    }

    // No rain falls in tunnels.
    void shelters(std::size_t index) {
        constexpr float kLength = 30;
        const TrackLine& line = plan_.variants[index].line;
        std::vector<TrackLine::Sample> dry;
        for (float d = 0; d < line.length(); d += kLength)
            if (plan_.character(index, d).tunnel) dry.push_back(line.at(d));
        if (dry.empty()) return;
        xml_.open("object", named("Tunnels"));
        // The boxes are 4 m longer than the distance between them, so neighbours overlap and leave
        // no wet gap in a tunnel. The size stands once on the parent, the children give the
        // places.
        xml_.single("RainShelter", "size=\"40 20 " + number(kLength + 4) + "\"");
        for (std::size_t i = 0; i < dry.size(); ++i)
            xml_.single("object", named("Dry " + std::to_string(i), at(dry[i], dry[i].position)));
        xml_.close();
    }

    // Slot 0 is at the front. The last slot lies kLastSlotPastFinish along the line, and each one
    // before it is kGridAlong further on.
    static float slotDistance(int slot) { return kLastSlotPastFinish + kGridAlong * static_cast<float>(kGridSlots - 1 - slot); }

    // Other variants' roads that end at this one's barrier.
    void closedBranches(std::size_t index, const std::string& tag) {
        xml_.open("object", named("ClosedBranches"));
        const TrackLine& own = plan_.variants[index].line;
        for (std::size_t other = 0; other < plan_.variants.size(); ++other) {
            if (other == index) continue;
            const TrackRoad& road = world_.roads[other];
            for (std::size_t i = 0; i < road.pieces.size(); ++i) {
                // A copy, because triangles are dropped and vertices lowered below while the other
                // variant still needs its own road unchanged.
                SceneryMesh branch = road.pieces[i].surface;
                // The open road lies over it, so it is enough to leave out what can't be seen.
                std::vector<std::uint32_t> kept;
                auto outside = [&](std::uint32_t v) {
                    Vec3 p = branch.vertices[v].position;
                    // Distances inside the road are negative. A triangle is kept if one of its
                    // corners lies outside or within 1 m of the edge, which leaves a small overlap
                    // under the open road.
                    return own.beyondEdge({p.x, p.z}) > -1;
                };
                for (std::size_t k = 0; k + 2 < branch.indices.size(); k += 3)
                    if (outside(branch.indices[k]) || outside(branch.indices[k + 1]) || outside(branch.indices[k + 2]))
                        kept.insert(kept.end(), branch.indices.begin() + static_cast<std::ptrdiff_t>(k),
                                    branch.indices.begin() + static_cast<std::ptrdiff_t>(k + 3));
                branch.indices = kept;
                for (auto& v : branch.vertices) {
                    Vec2 place(v.position.x, v.position.z);
                    // Lowered so that the two surfaces don't fight for the same pixels. Near the
                    // open road it must also be 0.3 m below that: with both at height 10 the
                    // branch first goes to 9.88 and then to 9.7.
                    v.position.y -= 0.12f;
                    if (own.beyondEdge(place) < 4)
                        v.position.y = std::min(v.position.y, own.at(own.nearest(place).distance).position.y - 0.3f);
                }
                std::string n = std::to_string(other) + "_" + std::to_string(i);
                drawn("Branch " + n, litMesh(branch, tag + "branch_" + n, roadMaterial(other), true), "", 0, 450);
            }
        }
        xml_.close();
    }

    void traffic(const TrackLine& line) {
        xml_.open("object", named("TrafficPoints"));
        float from = 350, to = line.length() - 150;
        for (int i = 0; i < plan_.traffic; ++i) {
            // The half puts each car in the middle of its share. On a lap of 3000 m with five cars
            // they stand at 600, 1100 and so on to 2600, clear of the grid at both ends. With no
            // traffic the loop doesn't run, so nothing is divided by zero.
            TrackLine::Sample s = line.at(glm::mix(from, to, (static_cast<float>(i) + 0.5f) / static_cast<float>(plan_.traffic)));
            static constexpr float kLanes[] = {3, -9, 9, -3};
            xml_.single("object", named("Traffic " + std::to_string(i), at(s, s.position + s.right * kLanes[i % 4])));
        }
        xml_.close();
    }

    void roadBlocks(const TrackLine& line, const std::vector<TrackMouth>& mouths, const std::string& tag) {
        xml_.open("object", named("RoadBlocks"));
        for (std::size_t i = 0; i < mouths.size(); ++i) {
            // Boards with arrows in the race direction, just behind the barrier's face: touching them is touching the barrier.
            SceneryMesh boards;
            TrackMouth mouth = mouths[i];
            // Boards are at least 5 m long unless the mouth itself is shorter: 32 m gives six of
            // 5.33 m.
            auto count = std::max(1, static_cast<int>((mouth.to - mouth.from) / 5));
            for (int k = 0; k < count; ++k) {
                // Corners as (share of the board's length, height), clockwise as seen from the road on the left side.
                auto face = [&](std::array<Vec2, 4> corners, float behind, Color c) {
                    std::array<Vec3, 4> p;
                    for (std::size_t i = 0; i < 4; ++i)
                        p[i] = line.point(
                            glm::mix(mouth.from, mouth.to, (static_cast<float>(k) + corners[i].x) / static_cast<float>(count)),
                            mouth.side * (line.at(glm::mix(mouth.from, mouth.to,
                                                           (static_cast<float>(k) + corners[i].x) / static_cast<float>(count)))
                                                  .width /
                                              2 +
                                          kVerge + behind),
                            corners[i].y);
                    // On the right the road is seen from the other side, so exchanging two
                    // opposite corners reverses the order and turns the face towards the road
                    // again.
                    if (mouth.side > 0) std::swap(p[1], p[3]);
                    boards.quad(p[0], p[1], p[2], p[3], c);
                };
                face({{{0.02f, 0.85f}, {0.02f, 2.15f}, {0.98f, 2.15f}, {0.98f, 0.85f}}}, 0.4f,
                     Color(Vec3(theme_.kerbB) * 0.84f, theme_.kerbB.a)); // they face the low sun
                // Two arrows on each board, each made of a lower and an upper slanted strip that
                // meet at height 1.5. They lie 5 cm nearer to the road than the board, which keeps
                // them visible.
                for (float t : {0.08f, 0.5f}) {
                    face({{{t, 0.95f}, {t + 0.2f, 1.5f}, {t + 0.42f, 1.5f}, {t + 0.22f, 0.95f}}}, 0.35f, theme_.kerbA);
                    face({{{t + 0.2f, 1.5f}, {t, 2.05f}, {t + 0.22f, 2.05f}, {t + 0.42f, 1.5f}}}, 0.35f, theme_.kerbA);
                }
            }
            // Has to come before mesh(), which writes the colours as they are.
            open_.bake(boards, 0);
            std::string n = std::to_string(i), path = mesh(boards, tag + "block_" + n, "Tracks/Land");
            xml_.open("object", named("RoadBlock " + n, "tag=\"RoadSide\" layer=\"RoadSide\" active=\"false\""));
            xml_.single("MeshRenderer", "mesh=\"" + path + "\" castsShadow=\"false\"");
            barrier(path);
            xml_.close();
        }
        // Whoever still gets behind the barrier there comes back. Short boxes, for they must not reach into the road's bend.
        int resets = 0;
        for (const TrackMouth& mouth : mouths) {
            // Boxes are at least 25 m long unless the mouth is shorter: 60 m gives two of 30. Each
            // is 30 wide with its middle 24 m past the edge, so it covers the ground from 9 to 39
            // m beside the road.
            auto count = std::max(1, static_cast<int>((mouth.to - mouth.from) / 25));
            float length = (mouth.to - mouth.from) / static_cast<float>(count);
            for (int k = 0; k < count; ++k) {
                TrackLine::Sample s = line.at(mouth.from + (static_cast<float>(k) + 0.5f) * length);
                xml_.open("object", named("ResetCar " + std::to_string(resets++),
                                          "layer=\"Item\" " + at(s, s.position + s.right * (mouth.side * (s.width / 2 + 24)))));
                xml_.single("BoxCollider", "isTrigger=\"true\" size=\"30 12 " + number(length) + "\"");
                xml_.single("Item", "iType=\"ResetCar\"");
                xml_.close();
            }
        }
        xml_.close();
    }

    // Three flights over the grid while the countdown runs, each two seconds long.
    void cameraPaths(const std::string& field, const std::string& root) {
        // These names must match the objects that startShow() makes below the same root: three
        // targets, and three sets of three points.
        xml_.open(field, "lookAtType=\"TargetTransform; TargetTransform; TargetTransform\" lookAtTarget=\"" + root +
                             "/Target 0; " + root + "/Target 1; " + root + "/Target 2\"");
        xml_.open("pathSet");
        for (int set = 0; set < 3; ++set) {
            std::string points;
            for (int i = 0; i < 3; ++i)
                points += (i ? "; " : "") + root + "/Set " + std::to_string(set) + "/Point " + std::to_string(i);
            xml_.single("set", "pathNode=\"" + points + "\"");
        }
        xml_.close();
        xml_.close();
    }
    // Three flights each: down to the player's car in front, along the cars or round the only rival, to where the chase begins.
    void startShow(const TrackLine& line) {
        // The player's place is taken to be the front slot on the left and the only rival's the
        // last one on the right.
        float front = slotDistance(0), rear = slotDistance(kGridSlots - 1), own = -kGridAcross / 2;
        struct Point {
            float along, side, up;
        };
        struct Flight {
            Point way[3], target;
        };
        // They look a little over the cars, which leaves the middle to the countdown.
        const Flight fall{{{front + 26, -7, 5}, {front + 13, -3, 2.6f}, {front + 5, 1, 1.2f}}, {front, own, 1.3f}},
            field{{{front - 24, 8, 1.2f}, {front - 6, 9, 1.3f}, {front + 10, 5, 1.5f}}, {front - 2, own, 1.2f}},
            rival{{{rear + 9, 9, 1.7f}, {rear + 6.5f, 7.5f, 1.2f}, {rear + 5.5f, 5, 1}}, {rear, -own, 1.3f}},
            round{{{front + 9, -10, 4}, {front - 3, -11, 3.4f}, {front - 9, own - 3, 2.6f}}, {front + 1, own, 1.2f}};
        for (const auto& [name, flights] :
             {std::pair<const char*, std::array<const Flight*, 3>>{"StartCam", {&fall, &field, &round}},
              {"DuelCam", {&fall, &rival, &round}}}) {
            xml_.open("object", named(name));
            for (std::size_t set = 0; set < 3; ++set) {
                // Turns a point of a flight into a place in the world, by this direction's line.
                auto place = [&](const Point& p) { return at(line.point(p.along, p.side, p.up)); };
                xml_.open("object", named("Set " + std::to_string(set)));
                for (std::size_t i = 0; i < 3; ++i)
                    xml_.single("object", named("Point " + std::to_string(i), place(flights[set]->way[i])));
                xml_.close();
                xml_.single("object", named("Target " + std::to_string(set), place(flights[set]->target)));
            }
            xml_.close();
        }
    }

    // Signs on the display before each real bend.
    void guidePosts(const TrackPlan::Variant& variant) {
        xml_.open("object", named("GuidePosts"));
        for (std::size_t i = 0; i < variant.corners.size(); ++i) {
            float turn = TrackLine::turnDegrees(variant.corners, i);
            if (std::abs(turn) < 35) continue;
            // Half the length of the bend's arc: 90 degrees at a radius of 60 gives 47 m. Taken
            // from the middle of the bend it leads to where the bend begins; the trigger then
            // reaches from 110 to 20 m before that.
            float half = std::abs(turn) * kDegToRad * variant.corners[i].radius / 2;
            float begin = variant.line.cornerDistance(i) - half - 110, length = 90;
            TrackLine::Sample s = variant.line.at(begin + length / 2);
            std::string sign = std::string(turn > 0 ? "Right" : "Left") + (std::abs(turn) >= kDriftTurn ? "_Big" : "");
            xml_.open("object", named("GuidePost " + std::to_string(i), "layer=\"Item\" " + at(s, s.position + Vec3(0, 3, 0))));
            xml_.single("BoxCollider", "isTrigger=\"true\" size=\"44 12 " + number(length) + "\"");
            xml_.single("Item", "iType=\"GuidePost\" guidePostType=\"" + sign + "\"");
            xml_.close();
        }
        xml_.close();
    }

    // Each road has its own: from behind they are walls.
    void jumpBoards(const TrackLine& driven, bool isBack) {
        xml_.open("object", named("JumpBoards"));
        int count = 0;
        for (const TrackPlan::Item& item : plan_.items) {
            if (item.kind != "JumpBoard") continue;
            const TrackLine& line = plan_.variants[item.variant].line;
            Vec3 place = line.point(item.at, item.side);
            // Someone driving the other way comes from higher distances, so this board is met 10 m
            // sooner than the forward one would be.
            if (isBack) place = line.point(item.at + 10, item.side);
            const TrackLine::Place here = driven.nearest({place.x, place.z});
            // Boards of all variants are tried. One counts only if it lies at least 2 m inside the
            // driven road and within 1 m of its height, which leaves out roads that merely pass
            // above or below.
            if (driven.beyondEdge({place.x, place.z}) > -2 || std::abs(driven.at(here.distance).position.y - place.y) > 1)
                continue;
            const TrackLine::Sample s = driven.at(here.distance);
            xml_.open("object", named("JumpBoard " + std::to_string(count++), "layer=\"JumpingBoard\" " + at(s, place)));
            std::string path = model(item.kind).solid;
            xml_.single("MeshRenderer", "mesh=\"" + path + "\" castsShadow=\"false\"");
            xml_.single("MeshCollider", "mesh=\"" + path + "\"");
            xml_.single("Item", "iType=\"JumpBoard\" hitCarSndName=\"\"");
            xml_.close();
        }
        xml_.close();
    }

    void mapLine(const TrackLine& line, const std::string& tag) {
        SceneryMesh map;
        auto count = static_cast<int>(line.length() / 20);
        for (int i = 0; i < count; ++i) {
            auto point = [&](int k, float side) {
                // At k = count this is the length of the lap, the place where the line began, so
                // the band closes.
                return line.point(line.length() * static_cast<float>(k) / static_cast<float>(count), side);
            };
            map.quad(point(i, -16), point(i + 1, -16), point(i + 1, 16), point(i, 16), Color(0.95f, 0.96f, 1, 1));
        }
        // The start is marked by a bar 52 m across, wider than the band's 32, and 1 m higher so
        // that it isn't hidden by it.
        map.quad(line.point(-8, -26, 1), line.point(8, -26, 1), line.point(8, 26, 1), line.point(-8, 26, 1),
                 Color(1, 0.35f, 0.13f, 1));
        std::string path = mesh(map, tag + "map", "Tracks/Land");
        xml_.open("object", named("Map", "layer=\"Map\""));
        xml_.single("MeshRenderer", "mesh=\"" + path + "\" castsShadow=\"false\"");
        xml_.close();
    }

    // The boxes of the grid, and the chequered line, which both directions share.
    void paint(const TrackLine& line, const std::string& name, bool chequered) {
        SceneryMesh marks;
        // Takes the middle of the bar and its size along and across the road. The marks float 3 cm
        // over the asphalt so that they don't flicker in it.
        auto bar = [&](float along, float side, float length, float width, Color color) {
            auto corner = [&](float a, float b) { return line.point(along + a * length / 2, side + b * width / 2, 0.03f); };
            marks.quad(corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1), color);
        };
        Color white(0.93f, 0.92f, 0.88f, 0), black(0.1f, 0.1f, 0.11f, 0);
        // Three rows of 24 squares of 1 m, centred on the line, so they reach 12 m to either side.
        for (int row = 0; chequered && row < 3; ++row)
            for (int i = 0; i < 24; ++i)
                bar(static_cast<float>(row) - 1, static_cast<float>(i) - 11.5f, 1, 1, (row + i) % 2 ? white : black);
        for (int i = 0; i < kGridSlots; ++i) {
            // Each box is open at the back: a bar across in front of the slot, and two side pieces
            // that run 1.4 m back from it.
            float front = slotDistance(i) + 2.9f, side = i % 2 ? kGridAcross / 2 : -kGridAcross / 2;
            bar(front, side, 0.18f, 2.8f, white);
            for (float edge : {-1.4f, 1.4f}) bar(front - 0.7f, side + edge, 1.4f, 0.18f, white);
        }
        open_.bake(marks, 0);
        drawn("RoadMarks", mesh(marks, name, "Tracks/Land"), "", 0, 260);
    }

    // The mesh of a pick-up or gate; written once.
    struct Model {
        std::string solid, signs;
    };
    const Model& model(const std::string& name) {
        // Adds an empty entry if the name is new, so lookup and insertion are one step. References
        // into the map stay valid while further models are added, which show() relies on.
        auto [entry, isNew] = models_.try_emplace(name);
        if (!isNew) return entry->second;
        const SceneryProp* prop = items_.find(name);
        if (!prop) throw std::runtime_error("there is no shape \"" + name + "\" among the items");
        // Copies, since baking replaces the colours and the shapes in items_ are shared by all
        // scenes.
        SceneryMesh solid = prop->solid, signs = prop->signs;
        open_.bake(solid, 0);
        open_.bake(signs, 0);
        entry->second = {mesh(solid, "item_" + name, "Tracks/Land"),
                         mesh(signs, "item_" + name + "_signs", base_ + "itemsigns", true)};
        return entry->second;
    }
    void show(const std::string& name,
              float hideDistance = 0) { // renderers of a model, on the open object and a child for its signs
        const auto& [solid, signs] = model(name);
        // The hide distance applies to the solid part only; signs are written without one.
        const std::string hides = hideDistance > 0 ? " hideDistance=\"" + number(hideDistance) + "\"" : "";
        if (!solid.empty()) xml_.single("MeshRenderer", "mesh=\"" + solid + "\" castsShadow=\"false\"" + hides);
        if (!signs.empty()) {
            xml_.open("object", named("Signs"));
            xml_.single("MeshRenderer", "mesh=\"" + signs + "\" castsShadow=\"false\"");
            xml_.close();
        }
    }

    void items() {
        const TrackPicture& sheet = items_.signs().picture;
        // Only the first scene writes the sheet, as later ones refer to the same material.
        if (sheet.width && first_) {
            out_.image(base_ + "itemsigns.png", sheet.width, sheet.height, sheet.rgba);
            out_.text(base_ + "itemsigns.mat", "{\"shader\": \"sign\", \"texture\": \"" + base_ + "itemsigns\"}\n");
        }
        TrackLine::Sample finish = plan_.variants[0].line.at(0);
        paint(plan_.variants[0].line, "marks", true);
        // The grid differs from the forward one and so needs marks under a name of its own. It is
        // drawn for the first reversed road only, without repeating the finish line.
        if (!plan_.reversed.empty()) paint(plan_.reversed[0].road.line, "marks_back", false);
        xml_.open("object", named("FinishGate", at(finish, finish.position)));
        show("FinishGate");
        xml_.close();
        xml_.open("object", named("EndFlag", "layer=\"Item\" " + at(finish, finish.position)));
        // As wide as the road and both its verges, so a car can't pass the finish beside the
        // trigger.
        xml_.single("BoxCollider", "isTrigger=\"true\" center=\"0 5 0\" size=\"" + number(finish.width + 2 * kVerge) + " 12 4\"");
        xml_.single("Item", "iType=\"EndFlag\"");
        xml_.open("object", named("display", "active=\"false\""));
        for (const char* name : {"LAP2", "FINISH"}) {
            xml_.open("object", named(name));
            show(name);
            xml_.close();
        }
        xml_.close();
        xml_.close();

        // Pick-ups are passed without a choice and so appear in every variant's race, while
        // obstacles are split between here and the roads.
        group("NosItem", {"NitroBlue", "NitroYellow"});
        group("SpeedUpItem", {"SpeedUP"});
        obstacles("Items", [&](const TrackPlan::Item& item) { return isShared(item); });
    }

    bool isShared(const TrackPlan::Item& item) const {
        for (std::size_t i = 0; i < plan_.variants.size(); ++i)
            if (!plan_.liesOn(item, i)) return false;
        return true;
    }
    using Choice = std::function<bool(const TrackPlan::Item&)>;
    void obstacles(const std::string& name, const Choice& chosen) { group(name, {"Obstacle", "Bumper", "DriftPoint"}, chosen); }

    void group(const std::string& name, const std::vector<std::string>& kinds, const Choice& chosen = {}) {
        xml_.open("object", named(name));
        int count = 0;
        for (const TrackPlan::Item& item : plan_.items) {
            // An empty `chosen` takes all items of the wanted kinds.
            if (std::find(kinds.begin(), kinds.end(), item.kind) == kinds.end() || (chosen && !chosen(item))) continue;
            // An item's distance and offset are measured on the variant it was planned for, also
            // when it lies on others too.
            const TrackLine& line = plan_.variants[item.variant].line;
            TrackLine::Sample s = line.at(item.at);
            bool floats = item.kind.starts_with("Nitro"), bumper = item.kind == "Bumper",
                 solid = bumper || item.kind == "Obstacle";
            Vec3 place = s.position + s.right * item.side + Vec3(0, floats ? 1.1f : 0, 0);
            xml_.open("object", named(item.kind + " " + std::to_string(count++), "layer=\"Item\" " + at(s, place)));
            // Obstacles and bumpers can be pushed and have a body of their own; the rest are
            // triggers that cars drive through. The solid box is 1.1 high with its middle at 0.55,
            // so it rests on the road.
            if (solid) {
                xml_.single("BoxCollider", "center=\"0 0.55 0\" size=\"1.1 1.1 1.1\"");
                xml_.single("RigidBody", bumper ? "mass=\"250\"" : "mass=\"40\"");
                show(item.kind, 320); // then it is three pixels high
            } else {
                xml_.single("BoxCollider", std::string("isTrigger=\"true\" ") +
                                               (floats ? "size=\"2.4 2.4 2.4\"" : "center=\"0 1 0\" size=\"5 2 7\""));
            }
            const char* sound = item.kind == "NitroBlue"     ? "eatxiaodanqi"
                                : item.kind == "NitroYellow" ? "eatdadanqi"
                                : item.kind == "SpeedUP"     ? "Passby_car"
                                                             : "";
            xml_.single("Item", "iType=\"" + (bumper ? "None" : item.kind) + "\" hitCarSndName=\"" + sound + "\"");
            // Solid items have been shown above, and a drift point stays invisible: it is only a
            // trigger.
            if (!solid && item.kind != "DriftPoint") {
                // The model is a child so that the animation moves it alone. The trigger on the
                // parent stays where it is.
                xml_.open("object", named("Model"));
                show(item.kind);
                if (floats) {
                    xml_.open("Animator");
                    xml_.open("states");
                    xml_.open("State", named("Turn", "length=\"2.4\" loop=\"true\""));
                    xml_.open("tracks");
                    xml_.single("Track", "field=\"rot.y\" keys=\"0 0; 2.4 360\"");
                    xml_.single("Track", "field=\"pos.y\" keys=\"0 -0.12; 1.2 0.12; 2.4 -0.12\"");
                    // Closes the tracks, the state and the states; the animator follows on the
                    // next line.
                    for (int i = 0; i < 3; ++i) xml_.close();
                    xml_.close();
                }
                xml_.close();
            }
            xml_.close();
        }
        xml_.close();
    }

    // Where the lessons of the first race put cars: on the main straight, and before the first bend that asks for a drift.
    void lessons() {
        const TrackPlan::Variant& variant = plan_.variants[0];
        const TrackLine& line = variant.line;
        // Starting at the lap's length lets the first bend that qualifies replace it, and after
        // that only earlier ones do. A bend counts if it turns by at least kDriftTurn within a
        // radius of kDriftBend. Without one, the lesson begins 130 m before the end of the lap.
        float bend = line.length(), after = 0;
        for (std::size_t i = 0; i < variant.corners.size(); ++i) {
            float turn = std::abs(TrackLine::turnDegrees(variant.corners, i)),
                  half = turn * kDegToRad * variant.corners[i].radius / 2;
            if (turn < kDriftTurn || variant.corners[i].radius > kDriftBend || line.cornerDistance(i) - half > bend) continue;
            // The bend's beginning, and below a place 80 m past its end. For 90 degrees at a
            // radius of 60 with its middle at 900, that makes 853 and 1027, and the lesson puts
            // the car at 723.
            bend = line.cornerDistance(i) - half;
            after = line.cornerDistance(i) + half + 80;
        }
        struct Lesson {
            const char* name;
            float along, side;
        };
        xml_.open("object", named("Lessons"));
        for (Lesson l :
             {Lesson{"AutoDriftReset", bend - 130, 0}, Lesson{"AfterDriftLookAt", after, 0}, Lesson{"CrashReset", 400, 2},
              Lesson{"CrashRacer", 365, -2}, Lesson{"CrashLookAt", 640, 2}, Lesson{"AutoCrashRacer", 430, 2}}) {
            TrackLine::Sample s = line.at(l.along);
            xml_.single("object", named(l.name, at(s, s.position + s.right * l.side + Vec3(0, 0.1f, 0))));
        }
        xml_.close();
    }

    // The cameras, which glare towards this track's sun.
    void rig() {
        xml_.open("object", "use=\"Tracks/Rig\"");
        xml_.open("object", named("LensFlaresFixed"));
        // Stands 1000 m away in the direction of the sun and bears the scene's name, so each hour
        // has its own flare.
        xml_.open("object", named(scene_, at(theme_.light.toSun * 1000.0f)));
        xml_.single("OnRenderFlare", "minBloom=\"0\" maxBloom=\"2\"");
        for (int i = 0; i < 3; ++i) xml_.close();
    }

    void race() {
        lessons();
        std::string traffic;
        // Gives a list such as @Cars/a/race; @Cars/b/race.
        for (const std::string& car : plan_.trafficCars) traffic += (traffic.empty() ? "@Cars/" : "; @Cars/") + car + "/race";
        xml_.open("object", named("RaceScene"));
        // The piece for the traffic ends inside its quotes, and the quote that opens the next
        // piece closes it, with or without traffic. The absolute paths lead to what items(),
        // lessons() and rig() make at the top of the scene.
        xml_.single("RaceScene",
                    std::string("isNight=\"") + (theme_.night ? "true" : "false") +
                        (traffic.empty() ? "" : "\" trafficCars=\"" + traffic) +
                        "\" NosItem=\"/NosItem\" SpeedUpItem=\"/SpeedUpItem\" mapCamera=\"/Rig/MapCamera\" "
                        "autoDriftGuidePlayerResetPoint=\"/Lessons/AutoDriftReset\" "
                        "afterAutoDriftGuideLookAtPoint=\"/Lessons/AfterDriftLookAt\" "
                        "crashAIGuideResetPoint=\"/Lessons/CrashReset\" crashAIGuideAIGeneratePoint=\"/Lessons/CrashRacer\" "
                        "playerCrashingAILookAtPoint=\"/Lessons/CrashLookAt\" "
                        "autoCrashAIGuideAIGeneratePoint=\"/Lessons/AutoCrashRacer\" "
                        "touchMediaPlayer=\"/Rig/TouchClip\" tiltMediaPlayer=\"/Rig/TiltClip\"");
        xml_.close();
    }

    // These are references, so the plan, theme, items and world must outlive the writer.
    // writeTrack uses each writer within a single statement.
    const TrackPlan& plan_;
    const Theme& theme_;
    const SceneryProps& items_;
    const TrackWorld& world_;
    BakeOutput& out_;
    std::string scene_;
    // Shared by all writers of a track: filled by the first, compared with by the relit ones.
    Shapes& shapes_;
    bool first_; // the track's own hour, which writes the meshes
    bool relit_;
    // Names written in this scene only; each writer starts with an empty set.
    std::set<std::string> written_;
    std::string base_;
    SceneryLight open_; // sun and sky, nothing in the way
    std::map<std::string, Model> models_;
    Xml xml_;
};

} // namespace

std::vector<TrackMouth> findMouths(const TrackPlan& plan, std::size_t variant) {
    const TrackLine& line = plan.variants[variant].line;
    std::vector<TrackMouth> mouths;
    constexpr float kStep = 4;
    for (float side : {-1.0f, 1.0f})
        for (float d = 0; d < line.length(); d += kStep) {
            TrackLine::Sample s = line.at(d);
            // Looks 1 m behind the barrier's face. If that spot is inside another variant's road,
            // the barrier crosses an opening there.
            Vec3 p = s.position + s.right * (side * (s.width / 2 + kVerge + 1));
            bool open = std::any_of(plan.variants.begin(), plan.variants.end(), [&](const TrackPlan::Variant& other) {
                return &other.line != &line && other.line.beyondEdge({p.x, p.z}) < 0;
            });
            if (!open) continue;
            // Samples 4 m apart join, but one missing sample makes a gap of 8 m and starts a new
            // mouth. The side is compared because the second round begins with the left side's
            // last mouth still at the back. A mouth across the start of the lap comes out as two.
            if (!mouths.empty() && mouths.back().side == side && d - mouths.back().to <= kStep * 1.5f)
                mouths.back().to = d;
            else
                mouths.push_back({d, d, side});
        }
    // At least three samples in a row are needed to reach 8 m.
    std::erase_if(mouths, [](const TrackMouth& m) { return m.to - m.from < 8; });
    return mouths;
}

void writeTrack(const TrackPlan& plan, const Theme& theme, const SceneryProps& items,
                const std::function<TrackWorld(const Theme&)>& build, BakeOutput& out) {
    const TrackWorld world = build(theme);
    Shapes shapes;
    auto write = [&](const Theme& look, const std::string& scene, const TrackWorld& lit) {
        // The address tells whether the world was built anew: only the first one counts as not
        // relit.
        Writer(plan, look, items, lit, out, scene, shapes, &lit != &world).write();
        TrackPicture loading = drawLoadingPicture(plan, look, lit);
        out.photo("RaceFieldTextures/" + scene + ".jpg", loading.width, loading.height, loading.rgba);
    };
    // Has to be the first call: later scenes refer to the meshes it writes and compare with the
    // hashes it leaves in `shapes`.
    write(theme, plan.name, world);
    for (const TrackHour& hour : plan.hours) {
        Theme look = theme;
        look.night = hour.night;
        look.sky = hour.sky;
        look.light = hour.light;
        // Building a world again is needed only where the shadows move. Otherwise the hour keeps
        // the baked colours and differs in its sky, lights and water.
        if (hour.movesShadows(theme.light)) {
            Theme sunlit = theme; // the scene's tint makes the hour's colours of the theme's
            sunlit.light = hour.sunlight(theme.light);
            // The new world lives until this call returns, which is long enough because the writer
            // is done by then.
            write(look, hour.scene, build(sunlit));
        } else
            write(look, hour.scene, world);
    }
    // The maps depend on the plan alone, so there is one for each variant and none for the hours.
    for (std::size_t i = 0; i < plan.variants.size(); ++i) {
        TrackPicture map = drawMiniMap(plan, i);
        const std::string& suffix = plan.variants[i].suffix;
        out.image("TransferedPictures/MiniMap/" + plan.name + "/" + plan.name + (suffix.empty() ? "" : "_" + suffix) + ".png",
                  map.width, map.height, map.rgba);
    }
}
