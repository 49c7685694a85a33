// What lies on a track's roads and stands over them.

#include "TrackWriter.h"

using namespace track_rules;

namespace {

// By prefix, so that both the blue and the yellow kind count.
bool isNitro(const TrackPlan::Item& item) { return item.kind.starts_with("Nitro"); }
bool isSolid(const TrackPlan::Item& item) { return item.kind == "Obstacle" || item.kind == "Bumper"; }
bool isSpeedPad(const TrackPlan::Item& item) { return item.kind == "SpeedUP"; }
// Together with isNitro and isSpeedPad this sorts items into three groups that do not overlap.
// "JumpBoard" is in none of them, because jumpBoards() makes those for each road.
bool staysInEveryMatch(const TrackPlan::Item& item) { return isSolid(item) || item.kind == "DriftPoint"; }

bool isWithin(const TrackLine& road, Vec3 place, float fromEdge) {
    const Vec2 seen(place.x, place.z);
    // beyondEdge is negative on the road: with fromEdge 2 the place must lie at least 2 m inside
    // the edge. It looks from above only, so the height check keeps out a road that crosses more
    // than 1 m over or under the place.
    return road.beyondEdge(seen) <= -fromEdge && std::abs(road.at(road.nearest(seen).distance).position.y - place.y) <= 1;
}

// Where roads part they differ a little, and a pick-up still serves both.
bool standsOn(const TrackPlan& plan, const TrackPlan::Item& item, std::size_t road) {
    return isNitro(item) || isSpeedPad(item) ? isWithin(plan.variants[road].line, plan.placeOf(item), 0)
                                             : plan.liesOn(item, road);
}

bool isShared(const TrackPlan& plan, const TrackPlan::Item& item) {
    // Must hold for each variant, so with a single variant whatever stands on it is shared and
    // nothing is left for ownItems(). An item that stands on no road is neither shared nor own,
    // and is not written.
    for (std::size_t i = 0; i < plan.variants.size(); ++i)
        if (!standsOn(plan, item, i)) return false;
    return true;
}

const char* soundOf(const TrackPlan::Item& item) {
    return item.kind == "NitroBlue"     ? "eatxiaodanqi"
           : item.kind == "NitroYellow" ? "eatdadanqi"
           : item.kind == "SpeedUP"     ? "Passby_car"
                                        : "";
}

void hover(SceneXml model) {
    const SceneXml tracks =
        model.add("Animator").add("states").add("State", {{"name", "Turn"}, {"length", 2.4f}, {"loop", true}}).add("tracks");
    // Keys are pairs of time and value. Both tracks end where they began, a full turn and the same
    // height, so the loop does not jump. They move the child "Model" and not the item, whose place
    // and trigger stay still.
    tracks.add("Track", {{"field", "rot.y"}, {"keys", "0 0; 2.4 360"}});
    tracks.add("Track", {{"field", "pos.y"}, {"keys", "0 -0.12; 1.2 0.12; 2.4 -0.12"}});
}

} // namespace

const TrackWriter::Model& TrackWriter::model(const std::string& name) {
    auto [entry, isNew] = models_.try_emplace(name);
    // Each shape is baked and stored once for a writer, however many items show it.
    if (!isNew) return entry->second;
    const SceneryProp* prop = items_.find(name);
    if (!prop) throw std::runtime_error("there is no shape \"" + name + "\" among the items");
    // Copies, because baking changes the colours in place and the props must stay unlit for the
    // next scene.
    SceneryMesh solid = prop->solid, signs = prop->signs;
    open_.bake(solid, 0);
    open_.bake(signs, 0);
    entry->second = {mesh(solid, "item_" + name, "Tracks/Land"),
                     mesh(signs, "item_" + name + "_signs", base_ + "itemsigns", true)};
    return entry->second;
}

// Renderers of a model: on the object, and on a child for its signs.
void TrackWriter::show(SceneXml object, const std::string& name, float hideDistance) {
    const Model& meshes = model(name);
    if (!meshes.solid.empty()) {
        const SceneXml drawing = renderer(object, meshes.solid);
        // The distance goes to the solid part alone; a renderer for signs gets none.
        if (hideDistance > 0) drawing.set({{"hideDistance", hideDistance}});
    }
    if (!meshes.signs.empty()) renderer(object.object("Signs"), meshes.signs);
}

// The boxes of the grid, and the chequered line, which both directions share.
void TrackWriter::paint(SceneXml scene, const TrackLine& line, const std::string& name, bool chequered) {
    SceneryMesh marks;
    // A bar is given by its middle: length along the road, width across it. It lies 3 cm above the
    // road, so that the two surfaces don't flicker.
    auto bar = [&](float along, float side, float length, float width, Color color) {
        auto corner = [&](float a, float b) { return line.point(along + a * length / 2, side + b * width / 2, 0.03f); };
        marks.quad(corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1), color);
    };
    Color white(0.93f, 0.92f, 0.88f, 0), black(0.1f, 0.1f, 0.11f, 0);
    // Three rows of 24 squares, each 1 m wide. Their middles run from -11.5 to 11.5, so they fill
    // the 24 m between the drivable edges.
    for (int row = 0; chequered && row < 3; ++row)
        for (int i = 0; i < 24; ++i)
            bar(static_cast<float>(row) - 1, static_cast<float>(i) - 11.5f, 1, 1, (row + i) % 2 ? white : black);
    for (int i = 0; i < kGridSlots; ++i) {
        // Even slots are on the left and odd ones on the right, as road() places the cars. The
        // front bar lies 2.9 m ahead of the slot's point, and the two side bars reach 1.4 m back
        // from it.
        float front = slotDistance(i) + 2.9f, side = i % 2 ? kGridAcross / 2 : -kGridAcross / 2;
        bar(front, side, 0.18f, 2.8f, white);
        for (float edge : {-1.4f, 1.4f}) bar(front - 0.7f, side + edge, 1.4f, 0.18f, white);
    }
    open_.bake(marks, 0);
    drawn(scene, "RoadMarks", mesh(marks, name, "Tracks/Land"), "", 0, 260);
}

void TrackWriter::items(SceneXml scene) {
    const TrackLine::Sample finish = plan_.variants[0].line.at(0);
    paint(scene, plan_.variants[0].line, "marks", true);
    // Only the first reversed road gets a grid. Its slots lie elsewhere, so the mesh needs a name
    // of its own.
    if (!plan_.reversed.empty()) paint(scene, plan_.reversed[0].road.line, "marks_back", false);
    show(scene.object("FinishGate").at(finish.position, finish.forward), "FinishGate");
    const SceneXml flag = scene.object("EndFlag", {{"layer", "Item"}}).at(finish.position, finish.forward);
    // The trigger spans the road and both verges, 4 m along it. With its middle at 5 and a height
    // of 12 it reaches from 1 m under the road to 11 m above.
    flag.add("BoxCollider", {{"isTrigger", true}, {"center", "0 5 0"}, {"size", Vec3(finish.width + 2 * kVerge, 12, 4)}});
    flag.add("Item", {{"iType", "EndFlag"}});
    const SceneXml display = flag.object("display", {{"active", false}});
    for (const char* name : {"LAP2", "FINISH"}) show(display.object(name), name);

    // What serves every road hangs at the scene's root; the rest follows with each road in
    // ownItems().
    layers(scene, "Items", [&](const TrackPlan::Item& item) { return isShared(plan_, item); });
}

// They go with their road: without its ground they would fall through the world, or hang in the fields.
void TrackWriter::ownItems(SceneXml road, std::size_t index) {
    layers(road, "OwnItems", [&](const TrackPlan::Item& item) { return standsOn(plan_, item, index) && !isShared(plan_, item); });
}

// The match decides which pick-ups there are.
void TrackWriter::layers(SceneXml parent, const char* others, const Choice& chosen) {
    // race() looks for these two names at the scene's root, and ownItems() makes the same names
    // under its road.
    group(parent.object("NosItem"), [&](const TrackPlan::Item& item) { return isNitro(item) && chosen(item); });
    group(parent.object("SpeedUpItem"), [&](const TrackPlan::Item& item) { return isSpeedPad(item) && chosen(item); });
    group(parent.object(others), [&](const TrackPlan::Item& item) { return staysInEveryMatch(item) && chosen(item); });
}

void TrackWriter::group(SceneXml parent, const Choice& chosen) {
    for (int count = 0; const TrackPlan::Item& item : plan_.items) {
        // Skipped before the counter moves, so the numbers in the names have no gaps within a
        // group.
        if (!chosen(item)) continue;
        const bool floats = isNitro(item), bumper = item.kind == "Bumper";
        const SceneXml object = parent.object(item.kind + " " + std::to_string(count++), {{"layer", "Item"}});
        // The direction comes from the variant that the item was planned on, even when the group
        // belongs to another road.
        object.at(plan_.placeOf(item) + Vec3(0, floats ? 1.1f : 0, 0), plan_.variants[item.variant].line.at(item.at).forward);
        if (isSolid(item)) {
            // A cube of 1.1 m with its middle at half its height, so it rests on the road.
            object.add("BoxCollider", {{"center", "0 0.55 0"}, {"size", "1.1 1.1 1.1"}});
            object.add("RigidBody", {{"mass", bumper ? plan_.bumperMass : 40}}); // a bumper slows a car by its weight alone
            show(object, item.kind, bumper ? 170 : 320); // they are many; the others are three pixels high then
        } else if (floats)
            object.add("BoxCollider", {{"isTrigger", true}, {"size", "2.4 2.4 2.4"}});
        else
            object.add("BoxCollider", {{"isTrigger", true}, {"center", "0 1 0"}, {"size", "5 2 7"}});
        object.add("Item", {{"iType", bumper ? "None" : item.kind}, {"hitCarSndName", soundOf(item)}});
        // Solid things were shown above, on the body itself, so that the picture moves with it. A
        // "DriftPoint" ends here too and stays an unseen trigger.
        if (staysInEveryMatch(item)) continue;
        const SceneXml shown = object.object("Model");
        show(shown, item.kind);
        if (floats) hover(shown);
    }
}

// Each road has its own: from behind they are walls.
void TrackWriter::jumpBoards(SceneXml road, const TrackLine& driven, bool isBack) {
    const SceneXml boards = road.object("JumpBoards");
    int count = 0;
    for (const TrackPlan::Item& item : plan_.items) {
        if (item.kind != "JumpBoard") continue;
        const TrackLine& line = plan_.variants[item.variant].line;
        Vec3 place = line.point(item.at, item.side);
        // Who drives the other way comes from larger distances, so 10 m further along the line is
        // 10 m sooner for them.
        if (isBack) place = line.point(item.at + 10, item.side);
        if (!isWithin(driven, place, 2)) continue;
        // The place was found on the item's own variant. Its direction must come from the driven
        // line, which for a reversed road points the other way.
        const TrackLine::Place here = driven.nearest({place.x, place.z});
        const SceneXml board = boards.object("JumpBoard " + std::to_string(count++), {{"layer", "JumpingBoard"}});
        board.at(place, driven.at(here.distance).forward);
        // Drawing and collision use the same mesh, so the ramp that is seen is the one that is
        // driven on.
        const std::string path = model(item.kind).solid;
        renderer(board, path);
        board.add("MeshCollider", {{"mesh", path}});
        board.add("Item", {{"iType", "JumpBoard"}, {"hitCarSndName", ""}});
    }
}
