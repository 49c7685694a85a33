/*
 * Turns the description of a car or of a wheel into the files a game loads: meshes, XML templates,
 * materials and pictures. bakeCar reads the car with its style and rim into a plan, builds models
 * from it at different levels of detail, and hands them to writeShow and writeRace, which share a
 * Writer for body parts, exhausts and wheels. Surfaces become meshes through carMesh, or through
 * joinedCarMesh where one material must do. Files refer to one another by path without extension,
 * so a name composed in one function has to match the one under which another writes it. Writer
 * collects the paths of painted renderers on the way, and these are joined only after the nodes
 * are made.
 */
#include "CarKind.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <pugixml.hpp>

#include "CarLines.h"
#include "CarPicture.h"
#include "CarWheel.h"

using namespace shapes;
using namespace carMaterials;
using Detail = CarPlan::Detail;
using Xml = pugi::xml_node;

namespace {

// Added on each side of the car, so a car 1.8 m wide gets a shadow 1.8 + 2 * 0.35 = 2.5 m wide.
// The shadow picture is drawn with the same margin as the ground square and the projected size;
// with different values the picture would be stretched.
constexpr float kShadowMargin = 0.35f;
// Also the hideDistance of the race car's parts, exhausts and wheels. The hull changes to its far
// mesh here, and that one holds the assembled car, so with two different values the parts would be
// missing or doubled in between.
constexpr float kFarDistance = 45;      // metres from which the far mesh is enough
constexpr float kFarWheelDistance = 18; // and that of a wheel

// With a point in every language.
std::string text(float v) { return fmt::format("{:.4g}", std::abs(v) < 5e-5f ? 0 : v); }
std::string text(Vec3 v) { return text(v.x) + " " + text(v.y) + " " + text(v.z); }

// The position is relative to the parent, and a zero position writes no "pos" at all. The returned
// node is only a handle into the document, so it can still be given attributes and children after
// other nodes have been added.
Xml object(Xml parent, const std::string& name, Vec3 position = Vec3(0), const char* layer = "Vehicle") {
    Xml node = parent.append_child("object");
    node.append_attribute("name") = name.c_str();
    node.append_attribute("layer") = layer;
    if (position != Vec3(0)) node.append_attribute("pos") = text(position).c_str();
    return node;
}

// Appends without looking for an attribute of that name, so setting a name twice on one node
// leaves two of them. Floats get nine digits, enough to read back the same value: 0.35f is written
// as 0.349999994. Integers and literals go to pugixml as they are.
template <typename V> void set(Xml node, const char* name, const V& value) {
    if constexpr (std::is_same_v<V, std::string>)
        node.append_attribute(name) = value.c_str();
    else if constexpr (std::is_floating_point_v<V>)
        node.append_attribute(name) = fmt::format("{:.9g}", value).c_str();
    else
        node.append_attribute(name) = value;
}

// The shared car paint in this car's own colour; dressing finds it by its name.
// On the road it carries the lines that a show car has as shapes.
std::string paintOf(const CarPlan& plan, bool race) {
    // Given without ".mat", as meshes name their materials; writePaint adds the extension. Both
    // sides must take the path from here, or a mesh would name a material that is not written.
    return "Cars/" + plan.name + (race ? "/race/Car_Body_Basic" : "/Car_Body_Basic");
}

// One JSON object serves both materials, so the order matters: the show paint is written before
// the race lines and the tint are put in. A shared material that cannot be read ends in an
// exception from the parser.
void writePaint(const CarPlan& plan, BakeOutput& out) {
    std::ifstream in(out.dependsOn(path(Finish::Paint) + ".mat"));
    nlohmann::ordered_json material = nlohmann::ordered_json::parse(in);
    material["_Color0"] = {plan.paint.r, plan.paint.g, plan.paint.b, 1};
    if (!plan.traffic) out.text(paintOf(plan, false) + ".mat", material.dump() + "\n");
    const std::string lines = "Cars/" + plan.name + "/race/lines";
    const CarPicture picture = carLines(plan);
    out.image(lines + ".png", picture.width, picture.height, picture.rgba);
    material["_MainTex"] = lines;
    // The reciprocal of the picture's plain value: multiplied with it, a plain texel gives 1 again
    // and leaves the paint's own colour as it is.
    constexpr float kPlain = 1 / kCarLinesPlain;
    material["_Color"] = {kPlain, kPlain, kPlain, 1};
    out.text(paintOf(plan, true) + ".mat", material.dump() + "\n");
}

// One car's template while it is written.
struct Writer {
    // Plan and output are borrowed, so a Writer must not outlive them; it is meant to live as long
    // as the writing of one template.
    const CarPlan& plan;
    BakeOutput& out;
    bool race;
    std::string folder;                    // of its meshes
    // Paths run from the template's root, not from the node's parent. Filled by renderer(), and by
    // writeRace for the hull it makes itself.
    std::vector<std::string> painted = {}; // paths of renderers that carry paint

    // An empty surface writes neither mesh nor renderer and returns a null node, while the object
    // around it stays. That is how a variant with nothing to show keeps its number. Without
    // pathForPaint the renderer is not listed as painted, even if it has paint.
    Xml renderer(Xml node, const std::string& file, const Surface& surface, const std::string& pathForPaint = "") {
        if (surface.triangles.empty()) return {};
        out.mesh(folder + file + ".mesh", carMesh(surface, race, paintOf(plan, race)));
        Xml mesh = node.append_child("MeshRenderer");
        set(mesh, "mesh", folder + file);
        if (race) set(mesh, "hideDistance", kFarDistance);
        // Looks at the tags of the surface rather than the name of the part, so a variant without
        // painted triangles stays out of the list of renderers to be recoloured.
        bool hasPaint =
            std::any_of(surface.triangles.begin(), surface.triangles.end(), [](const auto& t) { return t.tag == Paint; });
        if (hasPaint && !pathForPaint.empty()) painted.push_back(pathForPaint);
        return mesh;
    }

    // Two digits at least: 2 gives "02" and 12 gives "12". Nodes, mesh files and shop pictures are
    // all numbered through this, from zero.
    static std::string numbered(const std::string& name, std::size_t i) { return name + (i < 10 ? "0" : "") + std::to_string(i); }

    // Runs once for every rear bumper, so each bumper has the full choice of exhausts below it.
    // Only nodes are made here; the meshes they name are the same for all bumpers and are written
    // once, at the end of parts().
    void exhausts(Xml bumper, const CarModel& model) {
        for (std::size_t i = 0; i < model.exhausts.size(); ++i) {
            const auto& exhaust = model.exhausts[i];
            Xml node = object(bumper, numbered("Mod_Exhaust_", i));
            if (i > 0) set(node, "active", "false");
            // Pipes hold the points where flames come out; those look backwards.
            Xml pipes = object(node, "Pipes");
            // The points count from one, NitroPos1, NitroPos2, while the exhausts themselves count
            // from zero.
            for (std::size_t k = 0; k < exhaust.tips.size(); ++k) {
                Xml tip = object(pipes, "NitroPos" + std::to_string(k + 1), exhaust.tips[k]);
                set(tip, "rot", "0 180 0");
            }
            Xml mesh = node.append_child("MeshRenderer");
            set(mesh, "mesh", folder + numbered("exhaust_", i));
            if (race) set(mesh, "hideDistance", kFarDistance);
        }
    }

    // It rises at speed.
    static void risingSpoiler(Xml node) {
        // The animation moves the node's own pos.y from 0 to 0.05 and back. This relies on the
        // variant's node standing at the origin of its holder; a node placed higher would jump
        // down when the track starts.
        node.append_child("XSpoiler");
        Xml animator = node.append_child("Animator"), states = animator.append_child("states");
        set(states.append_child("State"), "name", "Rest");
        // Each keys string holds pairs of time and height. Close ends at the height where Open
        // begins and the other way round, so the spoiler does not jump between them; a new height
        // must be put in both.
        for (auto [name, keys] : {std::pair{"Open", "0 0; 0.4 0.05"}, {"Close", "0 0.05; 0.4 0"}}) {
            Xml state = states.append_child("State");
            set(state, "name", name);
            set(state, "length", "0.4");
            Xml track = state.append_child("tracks").append_child("Track");
            set(track, "field", "pos.y");
            set(track, "keys", keys);
        }
        Xml transitions = animator.append_child("transitions");
        // State 1 opens, from rest or after closing, and state 2 closes. Nothing leads back to
        // Rest, which has no tracks: after Close the height is 0 again anyway.
        for (auto [from, to, state] : {std::tuple{"Rest", "Open", 1}, {"Close", "Open", 1}, {"Open", "Close", 2}}) {
            Xml transition = transitions.append_child("Transition");
            set(transition, "from", from);
            set(transition, "to", to);
            set(transition, "when", "state");
            set(transition, "is", state);
        }
    }

    // `path` is where `parent` lies below the root, with a slash at its end, or empty for the root
    // itself. It must agree with `parent`, because the painted paths are composed from it and not
    // looked up in the document.
    void parts(Xml parent, const CarModel& model, const std::string& path) {
        Xml mod = object(parent, "Mod");
        for (const auto& part : model.parts) {
            std::string holderName = "Mod_" + part.name;
            Xml holder = object(mod, holderName);
            for (std::size_t i = 0; i < part.variants.size(); ++i) {
                std::string name = numbered(holderName + "_", i);
                Xml node = object(holder, name);
                // The first variant is the one seen until another is chosen. The others are in the
                // template from the start, only switched off.
                if (i > 0) set(node, "active", "false");
                renderer(node, numbered(part.name + "_", i), part.variants[i], path + "Mod/" + holderName + "/" + name);
                // The empty variant is left out: there is no mesh that could rise.
                if (part.name == "Spoiler" && !part.variants[i].triangles.empty()) risingSpoiler(node);
                if (part.name != "Bumpers_R") continue;
                // The back of the car is at minus z, so the plate stands 12 mm behind the plan's
                // place and is turned round to face backwards.
                Xml plate = object(node, "PlatePostion", plan.plate + Vec3(0, 0, -0.012f));
                set(plate, "rot", "0 180 0");
                exhausts(node, model);
            }
        }
        // Outside the loop over the parts, since the nodes under every rear bumper refer to the
        // same files.
        for (std::size_t i = 0; i < model.exhausts.size(); ++i)
            out.mesh(folder + numbered("exhaust_", i) + ".mesh", carMesh(model.exhausts[i].surface, race, paintOf(plan, race)));
    }

    void wheels(Xml parent, const CarModel& model) {
        Surface left;
        // The model's wheel is the right one, as plus x is the car's right side; the left one is
        // its mirror image in x.
        left.append(model.wheel, glm::scale(Mat4(1), Vec3(-1, 1, 1)));
        out.mesh(folder + "wheelR.mesh", carMesh(model.wheel, race, paintOf(plan, race)));
        out.mesh(folder + "wheelL.mesh", carMesh(left, race, paintOf(plan, race)));
        Xml holder = object(parent, "Wheels");
        // For every wheel set of the game: where its four wheels go. They are modelled one metre high and wide.
        std::string places;
        Xml util = holder.append_child("WheelUtil");
        Xml status = util.append_child("localWheelStatus");
        // Every set gets the same four places and sizes, because any set is one metre high and
        // wide before scaling. A radius of 0.33 gives a scale of 0.66 in height and length.
        for (int i = 0; i < kWheelSets; ++i) {
            Xml entry = status.append_child("entry").append_child("wheels");
            for (Vec3 center : model.wheels) {
                Xml wheel = entry.append_child("entry");
                set(wheel, "position", text(center));
                set(wheel, "scale", text(Vec3(plan.wheelWidth, plan.wheelRadius * 2, plan.wheelRadius * 2)));
            }
        }
        Xml stock = object(holder, "Wheel");
        // In the order of model.wheels: front left, front right, back left, back right. The loop
        // below takes odd numbers for right wheels, so another order would put mirrored meshes on
        // the wrong side. These wheels have the car's own size and need no scale.
        const char* const names[] = {"Wheel_FL", "Wheel_FR", "Wheel_BL", "Wheel_BR"};
        for (std::size_t i = 0; i < 4; ++i) {
            Xml wheel = object(stock, names[i], model.wheels[i]);
            Xml mesh = wheel.append_child("MeshRenderer");
            set(mesh, "mesh", folder + (i % 2 ? "wheelR" : "wheelL"));
            if (race) set(mesh, "hideDistance", kFarDistance);
        }
    }

    // Separated by semicolons, with none at the ends; empty if nothing is painted. Ask for it only
    // after the body and parts have been written, as later paths would be missing.
    std::string paintedList() const {
        std::string all;
        for (const std::string& path : painted) all += (all.empty() ? "" : ";") + path;
        return all;
    }

    void save(const pugi::xml_document& document, const std::string& path) {
        std::ostringstream stream;
        document.save(stream, " ", pugi::format_indent | pugi::format_no_declaration);
        out.text(path, stream.str());
    }

    static constexpr int kWheelSets = 7;
};

// Middle of the right lamps of one kind, at one end of the car.
Vec3 lampPlace(const Surface& car, std::vector<int> tags, bool front, Vec3 fallback) {
    // Takes only the right half, since the mean of both halves would lie in the middle of the car;
    // callers mirror the result in x for the left lamp. It is a mean over triangles, not over
    // area, so a finely divided lamp pulls it towards itself.
    Vec3 sum(0);
    float count = 0;
    for (const auto& t : car.triangles) {
        if (std::find(tags.begin(), tags.end(), t.tag) == tags.end()) continue;
        Vec3 middle =
            (car.vertices[t.corners[0]].position + car.vertices[t.corners[1]].position + car.vertices[t.corners[2]].position) /
            3.0f;
        if (middle.x < 0.2f || (middle.z > 0) != front || middle.y > 1.2f || middle.y < 0.54f) continue; // nor the reflectors
        sum += middle;
        ++count;
    }
    // The place is moved 3 cm out of the car, forwards or backwards. The fallback, for a car
    // without such lamps, is returned unmoved.
    return count > 0 ? sum / count + Vec3(0, 0, front ? 0.03f : -0.03f) : fallback;
}

// Flares look along plus z, so those at the back are turned by half a circle.
void flare(Xml parent, const std::string& name, Vec3 place, bool front, const char* color, float size) {
    Xml node = object(parent, name, place);
    if (!front) set(node, "rot", "0 180 0");
    Xml lens = node.append_child("LensFlare");
    set(lens, "color", color);
    set(lens, "size", size);
    set(lens, "maxAngle", 75);
}

// Flat things: the shadow's square, one metre wide and long, and the arrow of the mini-map.
void writeFlat(BakeOutput& out, const std::string& path, const std::string& material, const Polygon& outline) {
    // The outline's y becomes z and the height is 0. Adding a half to the corners gives picture
    // coordinates from 0 to 1 for the one metre square; a larger outline runs beyond that.
    MeshData mesh;
    for (Vec2 p : outline) {
        mesh.positions.emplace_back(p.x, 0, p.y);
        mesh.normals.push_back(kUp);
        mesh.uvs.emplace_back(p + Vec2(0.5f));
    }
    for (const Polygon& piece : convexPieces(outline)) {
        // Finds a corner by exact equality, so the pieces must consist of the outline's own
        // points. Any other point would get an index one past the last vertex.
        auto index = [&](Vec2 p) {
            return static_cast<std::uint32_t>(std::find(outline.begin(), outline.end(), p) - outline.begin());
        };
        // A fan around the first corner: a square gives 0 2 1 and 0 3 2. The last two corners are
        // swapped because x cross z points down, so that a counterclockwise piece faces up like
        // its normals.
        for (std::size_t i = 1; i + 1 < piece.size(); ++i)
            mesh.indices.insert(mesh.indices.end(), {index(piece[0]), index(piece[i + 1]), index(piece[i])});
    }
    mesh.parts.push_back({material, 0, static_cast<std::uint32_t>(mesh.indices.size())});
    out.mesh(path, mesh);
}

// What shops show: "parts/Spoiler_02" and so on, numbered as in the car's list.
void writePartPictures(const CarPlan& plan, const CarModel& model, BakeOutput& out) {
    struct View {
        const char* part;
        // Plus z looks at the front of the car and minus z at the back, as for Bumpers_R, Spoiler
        // and Exhaust.
        Vec3 from;
        float shown; // metres across, at least
    };
    static constexpr View views[] = {{"Hood", {0.45f, 0.55f, 0.8f}, 1.5f},      {"Bumpers_F", {0.5f, 0.2f, 0.9f}, 1.4f},
                                     {"Bumpers_R", {0.5f, 0.25f, -0.9f}, 1.4f}, {"SideSkirts", {0.95f, 0.25f, 0.45f}, 1.6f},
                                     {"Spoiler", {0.5f, 0.35f, -0.85f}, 1.2f},  {"Exhaust", {0.35f, 0.12f, -0.95f}, 1.2f}};
    for (const View& view : views) {
        std::vector<Surface> variants;
        for (const auto& part : model.parts)
            if (part.name == view.part) variants = part.variants;
        // Exhausts are kept in a list of their own in the model, not among the parts, so their
        // surfaces are gathered here.
        if (view.part == std::string("Exhaust"))
            for (const auto& exhaust : model.exhausts) variants.push_back(exhaust.surface);
        // Starts inside out, so the first surface with triangles sets both corners. If there is
        // none it stays that way, and the check after the loop skips the view. One box serves all
        // variants, which keeps their pictures at the same scale and place.
        carPictures::Box place{Vec3(1e9f), Vec3(-1e9f)};
        for (const Surface& variant : variants) {
            if (variant.triangles.empty()) continue;
            place.low = glm::min(place.low, variant.minimum());
            place.high = glm::max(place.high, variant.maximum());
        }
        if (place.low.x > place.high.x) continue;
        if (view.part == std::string("SideSkirts")) place.low.x = 0; // the near side
        // Widens the box about its middle in height only. For the hood, 1.5 * 0.2 gives 0.3 m up
        // and down, so the box is at least 0.6 m high and a flat part does not fill the whole
        // picture.
        const Vec3 middle = (place.low + place.high) * 0.5f, least(0, view.shown * 0.2f, 0);
        place.low = glm::min(place.low, middle - least);
        place.high = glm::max(place.high, middle + least);
        const Surface rest = model.assembled(0, view.part);
        // Empty variants get a picture too, of the car without that part. Skipping them would
        // shift nothing in the names but leave a gap in the shop's list.
        for (std::size_t i = 0; i < variants.size(); ++i) {
            const CarPicture picture = carPictures::part(rest, variants[i], place, view.from, 192, 112);
            out.image("Cars/" + plan.name + "/parts/" + Writer::numbered(std::string(view.part) + "_", i) + ".png", picture.width,
                      picture.height, picture.rgba);
        }
    }
}

void writeShow(const CarPlan& plan, const CarModel& model, BakeOutput& out) {
    Writer w{plan, out, false, "Cars/" + plan.name + "/show/"};
    pugi::xml_document document;
    Xml root = object(document, plan.name);
    set(root, "use", "Cars/ShowCar");
    // Made early, filled late: its attributes name nodes and painted renderers that exist only
    // after the parts, wheels and lights have been written.
    Xml car = root.append_child("CarInGarage");
    Xml meshes = object(root, "Meshes");
    w.renderer(object(meshes, "Car_Body"), "body", model.body, "Meshes/Car_Body");
    w.parts(root, model, "");
    w.wheels(root, model);

    // The parts are separate nodes in the template, but lamps and outer bounds may lie on any of
    // them, so these are measured on the assembled car. The portraits and the shadow are drawn
    // from it as well.
    Surface whole = model.assembled();
    Vec3 head = lampPlace(whole, {Light}, true, {0.6f, 0.7f, plan.length / 2}),
         tail = lampPlace(whole, {TailGlow, Tail}, false, {0.6f, 0.8f, -plan.length / 2});
    Xml lights = object(root, "Lights");
    // The measured lamps are those on the right; a side of -1 mirrors x and leaves height and
    // length alone.
    for (float side : {-1.0f, 1.0f}) {
        std::string end = side < 0 ? "L" : "R";
        flare(lights, "FrontLight" + end, head * Vec3(side, 1, 1), true, "#fff4e0", 0.35f);
        flare(lights, "TailLight" + end, tail * Vec3(side, 1, 1), false, "#ff2a20", 0.3f);
    }
    float middle = (whole.maximum().z + whole.minimum().z) / 2;
    object(root, "CenterAxis", {0, 0, middle});
    // Lifted 12 mm off the ground so that the two do not lie in one plane and flicker. The scale
    // turns the one metre square of writeFlat into the car's size with its margin.
    Xml shadow = object(root, "Shadow", {0, 0.012f, middle});
    set(shadow, "scale", text(Vec3(plan.width + 2 * kShadowMargin, 1, plan.length + 2 * kShadowMargin)));
    Xml ground = shadow.append_child("MeshRenderer");
    set(ground, "mesh", "Cars/" + plan.name + "/ground");
    set(ground, "castsShadow", "false");

    set(car, "bodyRenderer", "Meshes/Car_Body");
    set(car, "colorModRenderers", w.paintedList());
    set(car, "decalModRenderers", w.paintedList());
    set(car, "centerAxis", "CenterAxis");
    for (const char* name : {"FrontLightL", "FrontLightR", "TailLightL", "TailLightR"}) {
        // The attribute is the node's name with a small first letter: frontLightL points to
        // Lights/FrontLightL.
        std::string field = name;
        field[0] = static_cast<char>(std::tolower(field[0]));
        set(car, field.c_str(), std::string("Lights/") + name);
    }
    set(car, "shadow", "Shadow");
    w.save(document, "Cars/" + plan.name + "/show.xml");

    out.text("Cars/" + plan.name + "/shadow.mat", "{ \"shader\": \"fade\", \"texture\": \"Cars/" + plan.name + "/shadow\" }\n");
    writeFlat(out, "Cars/" + plan.name + "/ground.mesh", "Cars/" + plan.name + "/shadow",
              rectangle({-0.5f, -0.5f}, {0.5f, 0.5f}));
    CarPicture icon = carPictures::portrait(whole, plan, 512, 288), ground2 = carPictures::shadow(whole, plan, kShadowMargin);
    out.image("Cars/" + plan.name + "/icon.png", icon.width, icon.height, icon.rgba);
    if (!plan.traffic) { // for where it fills the screen
        const CarPicture large = carPictures::portrait(whole, plan, 1152, 648);
        out.image("Cars/" + plan.name + "/large.png", large.width, large.height, large.rgba);
    }
    out.image("Cars/" + plan.name + "/shadow.png", ground2.width, ground2.height, ground2.rgba);
    writePartPictures(plan, model, out);
}

// `model` gives the hull, parts and wheels seen from near, `far` the single mesh that replaces
// them at a distance. The shadow's picture is not written here, only named; writeShow or, for
// traffic, bakeCar writes it.
void writeRace(const CarPlan& plan, const CarModel& model, const CarModel& far, BakeOutput& out) {
    Writer w{plan, out, true, "Cars/" + plan.name + "/race/"};
    pugi::xml_document document;
    Xml root = object(document, plan.name);
    // Mass, driving curves, drivers and sounds are the same for all, in one authored piece.
    const std::string racer = plan.steering.empty() ? "Cars/RaceCar" : "steering." + plan.steering;
    set(root, "use", plan.traffic ? "Cars/TrafficCar" : racer);
    Xml car = root.append_child("XCarController");
    set(car, "engineClip", "Sounds/" + plan.engine);
    Surface whole = model.assembled();
    Vec3 low = whole.minimum(), high = whole.maximum();
    Xml ground = root.append_child("ProjectedShadow");
    set(ground, "texture", "Cars/" + plan.name + "/shadow");
    set(ground, "size", text(plan.width + 2 * kShadowMargin) + " " + text(plan.length + 2 * kShadowMargin));

    Xml body = object(root, "CarBody");
    Xml meshes = object(body, "Meshes");
    Xml hull = object(meshes, "Car_Body");
    // A fixed list, so the hull has these four parts in this order for every car, even where one
    // is empty. Triangles of a finish that is not listed would be left out of the mesh.
    std::vector<Finish> slots{Finish::Gloss, Finish::Trim, Finish::Lamps, Finish::Paint};
    out.mesh("Cars/" + plan.name + "/race/body.mesh", carMesh(model.body, true, paintOf(plan, true), slots));
    out.mesh("Cars/" + plan.name + "/race/far.mesh", joinedCarMesh(far.assembled(), Finish::Paint, paintOf(plan, true)));
    Xml mesh = hull.append_child("MeshRenderer");
    set(mesh, "mesh", "Cars/" + plan.name + "/race/body");
    set(mesh, "farMesh", "Cars/" + plan.name + "/race/far");
    set(mesh, "farDistance", kFarDistance);
    // The hull is made without renderer(), as it needs fixed slots and a far mesh, so its path has
    // to be added by hand.
    w.painted.push_back("CarBody/Meshes/Car_Body");

    // Two boxes: body and cabin. They are lifted by a quarter of a metre when the race starts.
    float belt = plan.cabin.rails.front().heights.front();
    // The cabin stands on the body at the belt, 76 percent as wide as the car and with its ends
    // drawn in: a width of 1.8 m gives 1.368 m. Outlines run from the front to the back, so back()
    // is the lower z.
    Vec3 cabinLow(-plan.width * 0.38f, belt, plan.cabin.outline.back().y * 0.85f),
        cabinHigh(plan.width * 0.38f, plan.hitTop, plan.cabin.outline.front().y * 0.6f);
    Vec3 bodyLow(-plan.width / 2, 0.08f, plan.body.outline.back().y), bodyHigh(plan.width / 2, belt, plan.body.outline.front().y);
    // Above two metres the upper box takes the full width and length of the lower one instead of
    // the narrower cabin.
    if (plan.hitTop > 2)
        cabinLow.x = -plan.width / 2, cabinHigh.x = plan.width / 2, cabinLow.z = bodyLow.z,
        cabinHigh.z = bodyHigh.z; // a box on wheels
    // Colliders want a middle and a size, not corners: heights from 0.08 to 0.9 become a centre of
    // 0.49 and a size of 0.82.
    for (auto [name, a, b] : {std::tuple{"BodyBox", bodyLow, bodyHigh}, std::tuple{"CabinBox", cabinLow, cabinHigh}}) {
        Xml box = object(meshes, name).append_child("BoxCollider");
        set(box, "center", text((a + b) / 2.0f));
        set(box, "size", text(b - a));
    }
    w.parts(body, model, "CarBody/");
    w.wheels(body, model);
    object(body, "Shadow");

    Xml marker = object(root, "MapCarPoint", {0, 130, 0}, "Map");
    Xml arrow = marker.append_child("MeshRenderer");
    set(arrow, "mesh", "Cars/" + plan.name + "/marker");
    set(arrow, "castsShadow", "false");
    object(root, "FrontRotateCenter", {0, 0, plan.frontAxle});
    object(root, "BackRotateCenter", {0, 0, plan.rearAxle});
    object(root, "COM", {0, 0.25f, 0});
    object(root, "FastSpeedFxPos", {0, plan.height * 0.6f, plan.frontAxle});

    // With the car's weight on it the spring holds the wheel 5.8 cm below its mount.
    Xml suspensions = object(root, "Suspensions");
    // Suspensions say R for the rear where wheels say B for the back. Both lists follow the order
    // of model.wheels, so one index joins a mount, its wheel and the two attributes of the car.
    const char* const ends[] = {"FL", "FR", "RL", "RR"};
    const char* const wheelNames[] = {"Wheel_FL", "Wheel_FR", "Wheel_BL", "Wheel_BR"};
    for (std::size_t i = 0; i < 4; ++i) {
        object(suspensions, ends[i], model.wheels[i] + Vec3(0, 0.058f, 0), "Wheel").append_child("XWheelSuspension");
        set(car, (std::string("suspension") + ends[i]).c_str(), std::string("Suspensions/") + ends[i]);
        set(car, (std::string("wheel") + ends[i]).c_str(), std::string("CarBody/Wheels/Wheel/") + wheelNames[i]);
    }

    Vec3 head = lampPlace(whole, {Light}, true, {0.6f, 0.7f, high.z}),
         tail = lampPlace(whole, {TailGlow, Tail}, false, {0.6f, 0.8f, low.z});
    Xml lights = object(body, "Lights");
    for (float side : {-1.0f, 1.0f}) {
        std::string end = side < 0 ? "L" : "R";
        flare(lights, "NightLight" + end, head * Vec3(side, 1, 1), true, "#fff4e0", 0.7f);
        flare(lights, "BrakeLight" + end, tail * Vec3(side, 1, 1), false, "#ff2418", 0.6f);
        // A light of its own at the place of the flare: NightLight is what one sees of the lamp,
        // FrontLight is what falls on the road.
        Xml beam = object(lights, "FrontLight" + end, head * Vec3(side, 1, 1)).append_child("Light");
        set(beam, "kind", "Spot");
        set(beam, "range", 18);
        set(beam, "spotAngle", 50);
        // Turns nightLight with L into the attribute nightLightL and the node NightLightL. A new
        // kind needs a node of that name under Lights, or the path leads nowhere.
        for (const char* kind : {"nightLight", "brakeLight", "frontLight"}) {
            std::string name = kind;
            name[0] = static_cast<char>(std::toupper(name[0]));
            set(car, (kind + end).c_str(), "CarBody/Lights/" + name + end);
        }
    }
    set(car, "bodyRenderer", "CarBody/Meshes/Car_Body");
    set(car, "colorModRenderers", w.paintedList());
    set(car, "decalModRenderers", w.paintedList());
    set(car, "frontRotateCenter", "FrontRotateCenter");
    set(car, "backRotateCenter", "BackRotateCenter");
    set(car, "COM", "COM");
    set(car, "fastSpeedFxPos", "FastSpeedFxPos");
    // An arrowhead with a notch at its back. The notch makes it concave, so a plain fan over the
    // whole outline would not do and writeFlat cuts it into convex pieces first.
    writeFlat(out, "Cars/" + plan.name + "/marker.mesh", "Cars/Materials/MapMarker", {{0, 16}, {-12, -14}, {0, -6}, {12, -14}});
    w.save(document, "Cars/" + plan.name + "/race.xml");
}

void bakeCar(const Description& car, BakeOutput& out) {
    std::string stylePath = "CarStyles/" + car.text("style") + ".json", rimPath = "CarWheels/" + car.text("rim") + ".json";
    // Checked before reading so that the message points to the key in the car's own description,
    // where the wrong name stands.
    for (const auto& [key, path] : {std::pair<const char*, std::string>{"style", stylePath}, {"rim", rimPath}})
        if (!std::filesystem::exists(out.dependsOn(path))) car.fail(key, "there is no data/" + path);
    Description style = Description::read(out.dependsOn(stylePath), "data/" + stylePath);
    Description rimText = Description::read(out.dependsOn(rimPath), "data/" + rimPath);
    CarPlan plan = CarPlan::read(car, style);
    CarWheel rim = CarWheel::read(rimText);
    // Only a look: a change of the sounds does not make the cars anew.
    if (!Description::read(out.dataFolder() / "Sounds/Car.json").has(plan.engine))
        car.fail("engine", "there is no sound \"" + plan.engine + "\" in data/Sounds/Car.json");
    if (!plan.traffic)
        writeShow(plan, CarModel::build(plan, rim, Detail::Show), out);
    else {
        // Traffic has no show template, yet its race template names a shadow picture, so that one
        // is drawn here from the simpler race model.
        CarModel show = CarModel::build(plan, rim, Detail::Race);
        CarPicture shadow = carPictures::shadow(show.assembled(), plan, kShadowMargin);
        out.image("Cars/" + plan.name + "/shadow.png", shadow.width, shadow.height, shadow.rgba);
    }
    writeRace(plan, CarModel::build(plan, rim, Detail::Race), CarModel::build(plan, rim, Detail::Far), out);
    writePaint(plan, out);
    // Has to follow CarPlan::read, which takes its values from the style; earlier, values still to
    // be read would count as unread.
    style.checkAllRead();
}

// A wheel set fits every car: wheels one metre high and wide, which the car scales.
void bakeWheel(const Description& description, BakeOutput& out) {
    CarWheel rim = CarWheel::read(description);
    const Surface sample = rim.build(0.35f, 0.26f, Detail::Show);
    const CarPicture look = carPictures::part({}, sample, {sample.minimum(), sample.maximum()}, {1, 0.1f, 0.35f}, 128, 128);
    out.image("Sprites/Wheels/" + description.name() + ".png", look.width, look.height, look.rgba);
    // A rim without a set number is used only through the cars that name it and needs no more than
    // its picture.
    if (!description.has("set")) return;
    int number = description.integer("set");
    std::string name = std::string("Wheel_") + (number < 10 ? "0" : "") + std::to_string(number);
    std::string folder = "TransferedPictures/WheelPrefab/";
    constexpr float kRadius = 0.35f, kWidth = 0.26f;
    Surface wheel = rim.build(kRadius, kWidth, Detail::Show), right, left;
    // Built at an ordinary size so that its proportions are right, then stretched to one metre:
    // 0.26 / 0.26 = 1 in width, and 0.35 * 0.5 / 0.35 = 0.5 as radius. The scales written by
    // Writer::wheels undo this for each car.
    Vec3 unit(1 / kWidth, 0.5f / kRadius, 0.5f / kRadius);
    right.append(wheel, glm::scale(Mat4(1), unit));
    left.append(wheel, glm::scale(Mat4(1), unit * Vec3(-1, 1, 1)));
    const Surface simple = rim.build(kRadius, kWidth, Detail::Race);
    Surface farRight, farLeft;
    farRight.append(simple, glm::scale(Mat4(1), unit));
    farLeft.append(simple, glm::scale(Mat4(1), unit * Vec3(-1, 1, 1)));
    for (const auto& [end, near, far] : {std::tuple{"_R", &right, &farRight}, {"_L", &left, &farLeft}}) {
        out.mesh(folder + name + end + ".mesh", carMesh(*near, false));
        out.mesh(folder + name + end + "_far.mesh", joinedCarMesh(*far, Finish::Trim));
    }
    pugi::xml_document document;
    Xml root = object(document, name);
    for (const char* place : {"FL", "FR", "BL", "BR"}) {
        Xml mesh = object(root, std::string("Wheel_") + place).append_child("MeshRenderer");
        // The second letter of the place tells the side: FL and BL take the left mesh, FR and BR
        // the right one.
        const std::string file = folder + name + (place[1] == 'L' ? "_L" : "_R");
        set(mesh, "mesh", file);
        set(mesh, "farMesh", file + "_far");
        set(mesh, "farDistance", kFarWheelDistance);
        set(mesh, "hideDistance", kFarDistance + 2); // the car's far mesh has wheels
    }
    std::ostringstream stream;
    document.save(stream, " ", pugi::format_indent | pugi::format_no_declaration);
    out.text(folder + name + ".xml", stream.str());
}

} // namespace

// Without slots, a part is made for each finish that occurs. With slots, there is exactly one part
// per slot in the given order, empty ones included, and joinedCarMesh counts on that.
MeshData carMesh(const Surface& given, bool race, const std::string& paint, std::vector<Finish> slots) {
    Surface surface = given;
    // The cross product is twice the area, so triangles without a measurable area go. Only
    // triangles are removed and the vertices stay, so the corner numbers remain valid in both
    // surfaces.
    std::erase_if(surface.triangles, [&](const auto& t) {
        Vec3 a = given.vertices[t.corners[0]].position, b = given.vertices[t.corners[1]].position,
             c = given.vertices[t.corners[2]].position;
        return glm::length(glm::cross(b - a, c - a)) < 1e-9f;
    });
    if (slots.empty())
        // Paint last: moving decals are drawn over a mesh's last part. Far meshes wear that part's material, those of wheels
        // trim.
        for (Finish finish : {Finish::Metal, Finish::Gloss, Finish::Trim, Finish::Lamps, Finish::Glass, Finish::Paint})
            if (std::any_of(surface.triangles.begin(), surface.triangles.end(),
                            [&](const auto& t) { return finishOf(t.tag, race) == finish; }))
                slots.push_back(finish);
    MeshData mesh;
    for (Finish finish : slots) {
        auto first = static_cast<std::uint32_t>(mesh.indices.size());
        // Begins anew for each slot, so two parts never share a vertex. Within a part, a corner
        // used by two tags becomes two vertices, one in each colour, while neighbours of the same
        // tag share theirs.
        std::map<std::pair<std::uint32_t, int>, std::uint32_t> made; // vertex and tag: the colour lies in the vertex
        for (const auto& t : surface.triangles) {
            if (finishOf(t.tag, race) != finish) continue;
            for (std::uint32_t corner : t.corners) {
                // The number stored is the place the new vertex is about to take, so positions,
                // normals, uvs and colours must each grow by one together below.
                auto [entry, fresh] = made.try_emplace({corner, t.tag}, static_cast<std::uint32_t>(mesh.positions.size()));
                if (fresh) {
                    const auto& v = surface.vertices[corner];
                    Vec3 normal = glm::length(v.normal) > 0.5f ? v.normal : kUp;
                    // Darker near the ground and where the surface looks down.
                    float shade =
                        glm::mix(0.72f, 1.0f, maths::clamp01(v.position.y / 0.45f)) * (1 + 0.35f * std::min(0.0f, normal.y));
                    // Paint and glass stay white, because their colour comes from the material;
                    // the others carry theirs in the vertex.
                    Color color = t.tag == Paint || finish == Finish::Glass ? Color(1) : lookOf(t.tag).color;
                    if (race && lookOf(t.tag).metallic > 0.5f) color *= Color(0.55f, 0.55f, 0.55f, 1); // there is no metal here
                    // At the ground, a face looking straight down gets 0.72 * 0.65 = 0.468 of its
                    // colour; from 0.45 m up, a face looking sideways or up keeps all of it. Lamps
                    // and glass are not darkened.
                    if (finish != Finish::Lamps && finish != Finish::Glass) color *= Color(shade, shade, shade, 1);
                    mesh.positions.push_back(v.position);
                    mesh.normals.push_back(normal);
                    mesh.uvs.push_back(v.uv);
                    mesh.colors.push_back(color);
                }
                mesh.indices.push_back(entry->second);
            }
        }
        mesh.parts.push_back({finish == Finish::Paint && !paint.empty() ? paint : path(finish), first,
                              static_cast<std::uint32_t>(mesh.indices.size()) - first});
    }
    return mesh;
}

// One material for the whole mesh: what the other materials would have told is put into the
// vertices, the colour by carMesh and smoothness and glow here into the uvs. Paint keeps its uvs
// for the picture with the lines.
MeshData joinedCarMesh(const Surface& surface, Finish wears, const std::string& paint) {
    std::vector<Finish> slots{Finish::Gloss, Finish::Trim, Finish::Lamps, Finish::Paint};
    MeshData mesh = carMesh(surface, true, paint, slots);
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (slots[i] == Finish::Paint) continue;
        const float smoothness = slots[i] == Finish::Gloss ? 0.85f : 0, glow = slots[i] == Finish::Lamps ? 1 : 0;
        // Goes by indices, so a shared vertex is written several times with the same value. Paint
        // is not touched, as carMesh gives each part its own vertices.
        for (std::uint32_t k = 0; k < mesh.parts[i].indexCount; ++k)
            mesh.uvs[mesh.indices[mesh.parts[i].firstIndex + k]] = {kOwnColorUv + smoothness, glow};
    }
    // Replaces the parts only now, since the loop above still needs their ranges. The indices lie
    // one after another, so a single range covers them.
    mesh.parts = {
        {wears == Finish::Paint && !paint.empty() ? paint : path(wears), 0, static_cast<std::uint32_t>(mesh.indices.size())}};
    return mesh;
}

BakeKind carKind() {
    // The pieces of path match what writeShow writes: icon.png, large.png and the pictures under
    // parts.
    return {.name = "car", .folder = "Cars", .extension = ".json", .bake = bakeCar, .inMenus = {"/icon.", "/large.", "/parts/"}};
}
// Bakes the same descriptions that bakeCar reads as rims, so a change in one of them concerns the
// cars that wear it too.
BakeKind wheelKind() { return {"wheel", "CarWheels", ".json", bakeWheel}; }
