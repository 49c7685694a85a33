// What each road of a track has of its own. A match switches off the roads that it does not need.

#include <algorithm>
#include <array>

#include "TrackWriter.h"

using namespace track_rules;

namespace {

// Rounded, and the line is then divided by the count, so the spacing stays even round the lap:
// with 10 m asked for, 1234 m give 123 nodes about 10.03 m apart. road() and verges() must both
// use this count, for verges name their stretches by node number.
int nodeCountOf(const TrackLine& line) { return static_cast<int>(std::round(line.length() / kNodeSpacing)); }

// Barriers and closing boards both go through here, so that a car slides along them alike.
void barrierCollider(SceneXml object, const std::string& mesh) {
    object.add("MeshCollider", {{"mesh", mesh}}).add("material", {{"friction", kBarrierFriction}});
}

// "Path/PathNode 0", "Path/PathNode 1", ...
std::vector<std::string> numbered(const std::string& name, std::size_t count) {
    // Counts from 0 as the loops that make the objects do. These are references by name, so both
    // sides must build the same string.
    std::vector<std::string> names;
    for (std::size_t i = 0; i < count; ++i) names.push_back(name + " " + std::to_string(i));
    return names;
}

// Boards with arrows in the race direction, just behind the barrier's face: touching them is touching the barrier.
SceneryMesh closingBoards(const TrackLine& line, const TrackMouth& mouth, const Theme& theme) {
    SceneryMesh boards;
    // One board for each full 5 m and at least one: a mouth of 12 m gets two boards of 6 m, one of
    // 8 m a single board.
    const auto count = std::max(1, static_cast<int>((mouth.to - mouth.from) / 5));
    for (int k = 0; k < count; ++k) {
        // Corners as (share of the board's length, height), clockwise as seen from the road on the left side.
        auto face = [&](std::array<Vec2, 4> corners, float behind, Color c) {
            std::array<Vec3, 4> p;
            for (std::size_t i = 0; i < 4; ++i) {
                const float along =
                    glm::mix(mouth.from, mouth.to, (static_cast<float>(k) + corners[i].x) / static_cast<float>(count));
                // Each corner is put on the line by itself, so the boards follow a bend. A larger
                // `behind` is further from the road: the panel at 0.4 lies 5 cm behind the arrows
                // at 0.35.
                p[i] = line.point(along, mouth.side * (line.at(along).width / 2 + kVerge + behind), corners[i].y);
            }
            // On the right the road is seen from the other side. Exchanging the second and fourth
            // corner turns the winding round, so that the face still looks at the road.
            if (mouth.side > 0) std::swap(p[1], p[3]);
            boards.quad(p[0], p[1], p[2], p[3], c);
        };
        face({{{0.02f, 0.85f}, {0.02f, 2.15f}, {0.98f, 2.15f}, {0.98f, 0.85f}}}, 0.4f,
             Color(Vec3(theme.kerbB) * 0.84f, theme.kerbB.a)); // they face the low sun
        // Two arrows to a board, each of two slanted bars that meet at a height of 1.5 m. The tip
        // of the first is at 0.08 + 0.42 = 0.5 of the board, where the second begins.
        for (float t : {0.08f, 0.5f}) {
            face({{{t, 0.95f}, {t + 0.2f, 1.5f}, {t + 0.42f, 1.5f}, {t + 0.22f, 0.95f}}}, 0.35f, theme.kerbA);
            face({{{t + 0.2f, 1.5f}, {t, 2.05f}, {t + 0.22f, 2.05f}, {t + 0.42f, 1.5f}}}, 0.35f, theme.kerbA);
        }
    }
    return boards;
}

} // namespace

// Slot 0 is the foremost; the last one stands kLastSlotPastFinish after the finish, and each slot
// before it kGridAlong further on.
float TrackWriter::slotDistance(int slot) { return kLastSlotPastFinish + kGridAlong * static_cast<float>(kGridSlots - 1 - slot); }

// `back`: the same road driven the other way. Its nodes keep their order, the race runs against it.
void TrackWriter::road(SceneXml scene, std::size_t index, const TrackPlan::Variant* back) {
    // `variant` gives the meshes and the nodes, `driven` the direction: grid, traffic, signs and
    // cameras. For a road that runs forward they are the same.
    const TrackPlan::Variant &variant = plan_.variants[index], &driven = back ? *back : variant;
    const TrackLine& line = variant.line;
    // Taken from the variant even for a reversed road, so that both directions name the same
    // files.
    const std::string tag = variant.suffix.empty() ? "" : variant.suffix + "_"; // of its files
    std::vector<Vec3> nodes;
    std::vector<std::string> spline;
    for (int i = 0, count = nodeCountOf(line); i < count; ++i) {
        // The line is closed: the last node stops one step short of the finish, because the next
        // one would be node 0 again.
        nodes.push_back(line.at(line.length() * static_cast<float>(i) / static_cast<float>(count)).position);
        spline.push_back(SceneXml::numbers(nodes.back()));
    }
    auto mouths = findMouths(plan_, index);
    // Seen from the other direction, distances count from the far end, start and end change
    // places, and right becomes left. On 3000 m, a mouth from 400 to 440 on the right becomes one
    // from 2560 to 2600 on the left.
    if (back)
        for (TrackMouth& m : mouths) m = {line.length() - m.to, line.length() - m.from, -m.side};

    const SceneXml root = scene.object(plan_.name + (driven.suffix.empty() ? "" : "@" + driven.suffix));
    // The lists name children that are only added further down. Their names and counts have to
    // agree with what pieces() and the loops for the path and the grid make.
    const SceneXml system =
        root.add("XRoadSystem", {{"pathNodes", numbered("Path/PathNode", nodes.size())},
                                 {"startingPoints", numbered("StartingPoint/StartingPoint", kGridSlots)},
                                 {"obstacleAiCarPoints", "TrafficPoints"},
                                 {"roadRenderList", numbered("Surface/Piece", world_.roads[index].pieces.size())},
                                 {"pathRoot", "Path"},
                                 {"startingPointRoot", "StartingPoint"}});
    if (back) system.set({{"antiClockwise", true}});
    if (!mouths.empty()) {
        const SceneXml blocks = system.add("roadBlocks");
        for (const std::string& name : numbered("RoadBlocks/RoadBlock", mouths.size()))
            blocks.add("block", {{"roadBlock", name}});
    }
    verges(system, index);
    root.add("Spline", {{"points", spline}});

    pieces(root, index, tag);
    closedBranches(root, index, tag);
    shelters(root, index);
    colliders(root, index, tag);
    const SceneXml path = root.object("Path"), grid = root.object("StartingPoint");
    for (std::size_t i = 0; i < nodes.size(); ++i) path.object("PathNode " + std::to_string(i), {{"pos", nodes[i]}});
    for (int i = 0; i < kGridSlots; ++i) {
        // Measured on the driven line, so a reversed race has its grid on the other side of the
        // finish. Odd slots go to the right, as paint() draws them.
        const TrackLine::Sample s = driven.line.at(slotDistance(i));
        grid.object("StartingPoint " + std::to_string(i))
            .at(s.position + s.right * (i % 2 ? kGridAcross / 2 : -kGridAcross / 2), s.forward);
    }
    traffic(root, driven.line);
    // The boards' arrows point in the race direction, so a reversed road needs its own meshes
    // here, under its own suffix.
    roadBlocks(root, driven.line, mouths, back ? driven.suffix + "_" : tag);
    startShow(root, system, driven.line);
    guidePosts(root, driven);
    jumpBoards(root, driven.line, back);
    // Chosen by variant and not by direction: both directions of a road carry the same items.
    ownItems(root, index);
    mapLine(root, line, tag);
    root.object("Ending")
        .at(line.at(0).position, line.at(0).forward)
        .object("yanhua", {{"use", "Effects/Fireworks"}, {"active", false}});
}

void TrackWriter::pieces(SceneXml road, std::size_t index, const std::string& tag) {
    const SceneXml surface = road.object("Surface"), sides = road.object("Sides");
    for (int i = 0; const TrackRoadPiece& piece : world_.roads[index].pieces) {
        // The number is the place in the list that roadRenderList counts through, so Surface may
        // hold no other order.
        const std::string n = std::to_string(i++);
        // Two materials' worth of detail is not needed far off: from 260 m the far mesh takes
        // over, and the surface itself is never hidden by distance.
        drawn(surface, "Piece " + n, litMesh(piece.surface, tag + "road_" + n, roadMaterial(index), true),
              litMesh(piece.surfaceFar, tag + "roadfar_" + n, roadMaterial(index), true), 260, 0);
        drawn(sides, "Sides " + n, litMesh(piece.sides, tag + "sides_" + n, base_ + "sides"),
              litMesh(piece.sidesFar, tag + "sidesfar_" + n, base_ + "sides"), 160, 0);
        drawn(sides, "Banners " + n, litMesh(piece.banners, tag + "banners_" + n, base_ + "signs", true), "", 0, 260);
        drawn(sides, "Shade " + n, litMesh(piece.shade, tag + "shade_" + n, base_ + "Shade"), "", 0, 300);
        // The mesh is made in every scene, but only a night scene draws it; by day the pools of
        // lamplight would lie on a sunlit road.
        const std::string pools = mesh(piece.pools, tag + "pools_" + n, "Tracks/Pool", true);
        if (theme_.night) drawn(sides, "Pools " + n, pools, "", 0, 500);
    }
}

void TrackWriter::colliders(SceneXml road, std::size_t index, const std::string& tag) {
    const TrackRoad& built = world_.roads[index];
    road.object("Ground", {{"layer", "Road"}}).add("MeshCollider", {{"mesh", solid(built.ground, tag + "ground")}});
    // Index 0 is left and 1 right, as in TrackRoad. Only the barrier gets friction and the
    // RoadSide tag; the wall has a layer of its own. Both are named with the variant's tag, so a
    // reversed road uses the same shapes.
    for (int side = 0; side < 2; ++side) {
        const std::string name = side ? "Right" : "Left";
        barrierCollider(road.object("Barrier" + name, {{"tag", "RoadSide"}, {"layer", "RoadSide"}}),
                        solid(built.barriers[side], tag + "barrier" + name));
        road.object("Wall" + name, {{"layer", "Wall"}})
            .add("MeshCollider", {{"mesh", solid(built.walls[side], tag + "wall" + name)}});
    }
}

// Where wheels beside the asphalt raise dust: not in tunnels, on decks, on wet roads and along pavements.
void TrackWriter::verges(SceneXml system, std::size_t index) {
    // A dust colour without alpha turns dust off for the whole theme.
    if (theme_.dust.a <= 0) return;
    const TrackLine& line = plan_.variants[index].line;
    const auto count = nodeCountOf(line);
    // The dust gets the open light that falls on level ground, in linear values and then back to
    // screen colour, so it is as bright as the land in this scene.
    const std::string dust = SceneXml::color(Vec3(screenColor(linearColor(theme_.dust) * open_.light(Vec3(0), kUp, 0))));
    struct Run {
        int from, to;
        float edge;
    };
    std::vector<Run> runs;
    for (int i = 0; i < count; ++i) {
        // Stretch i lies between node i and the next, so it is judged at its middle.
        const TrackLine::Sample s = line.at(line.length() * (static_cast<float>(i) + 0.5f) / static_cast<float>(count));
        const RoadCharacter like = plan_.character(index, s.distance);
        if (like.deck || like.tunnel || like.surface == TrackStretch::Wet || like.barrier == TrackStretch::Pavement) continue;
        // A stretch joins the last run if it follows directly and its edge is within 0.2 m of the
        // edge where that run began, not of its neighbour's. With edges of 12, 12.15 and 12.3 the
        // third starts a new run, so a slowly widening road cannot drift away from its stored
        // edge. Runs are not joined across the finish.
        if (!runs.empty() && runs.back().to == i - 1 && std::abs(runs.back().edge - s.width / 2) < 0.2f)
            runs.back().to = i;
        else
            runs.push_back({i, i, s.width / 2});
    }
    if (runs.empty()) return;
    const SceneXml list = system.add("verges");
    for (const Run& run : runs) list.add("verge", {{"from", run.from}, {"to", run.to}, {"edge", run.edge}, {"dust", dust}});
}

// No rain falls in tunnels.
void TrackWriter::shelters(SceneXml road, std::size_t index) {
    constexpr float kLength = 30;
    const TrackLine& line = plan_.variants[index].line;
    std::vector<TrackLine::Sample> dry;
    // The line is asked every 30 m, and each point inside a tunnel gets a box.
    for (float d = 0; d < line.length(); d += kLength)
        if (plan_.character(index, d).tunnel) dry.push_back(line.at(d));
    if (dry.empty()) return;
    const SceneXml tunnels = road.object("Tunnels");
    // One size for all the boxes. The extra 4 m let neighbours overlap, so no rain falls through
    // between them.
    tunnels.add("RainShelter", {{"size", Vec3(40, 20, kLength + 4)}});
    for (std::size_t i = 0; i < dry.size(); ++i) tunnels.object("Dry " + std::to_string(i)).at(dry[i].position, dry[i].forward);
}

// Other variants' roads that end at this one's barrier.
void TrackWriter::closedBranches(SceneXml parent, std::size_t index, const std::string& tag) {
    const SceneXml branches = parent.object("ClosedBranches");
    const TrackLine& own = plan_.variants[index].line;
    for (std::size_t other = 0; other < plan_.variants.size(); ++other) {
        if (other == index) continue;
        const TrackRoad& road = world_.roads[other];
        for (std::size_t i = 0; i < road.pieces.size(); ++i) {
            // A copy, for it is cut and lowered below, while the piece is still needed whole for
            // its own road.
            SceneryMesh branch = road.pieces[i].surface;
            // The open road lies over it, so it is enough to leave out what can't be seen.
            std::vector<std::uint32_t> kept;
            auto outside = [&](std::uint32_t v) {
                Vec3 p = branch.vertices[v].position;
                // The last metre inside the edge still counts as outside, and one such corner
                // keeps the triangle. So the branch reaches a little under the open road and no
                // gap shows at the seam.
                return own.beyondEdge({p.x, p.z}) > -1;
            };
            for (std::size_t k = 0; k + 2 < branch.indices.size(); k += 3)
                if (outside(branch.indices[k]) || outside(branch.indices[k + 1]) || outside(branch.indices[k + 2]))
                    kept.insert(kept.end(), branch.indices.begin() + static_cast<std::ptrdiff_t>(k),
                                branch.indices.begin() + static_cast<std::ptrdiff_t>(k + 3));
            // Only the triangles go; the vertices stay, so the numbers in the remaining indices
            // hold.
            branch.indices = kept;
            for (auto& v : branch.vertices) {
                Vec2 place(v.position.x, v.position.z);
                v.position.y -= 0.12f;
                // Near the open road the branch must not poke through it: it is pushed to at least
                // 30 cm below. With this road at 10 m and the branch at 10.1, a vertex sinks to
                // 9.98, and within 4 m of the edge to 9.7.
                if (own.beyondEdge(place) < 4)
                    v.position.y = std::min(v.position.y, own.at(own.nearest(place).distance).position.y - 0.3f);
            }
            // Both numbers are needed, since pieces of several roads hang under the same parent.
            std::string n = std::to_string(other) + "_" + std::to_string(i);
            drawn(branches, "Branch " + n, litMesh(branch, tag + "branch_" + n, roadMaterial(other), true), "", 0, 450);
        }
    }
}

void TrackWriter::traffic(SceneXml road, const TrackLine& line) {
    const SceneXml points = road.object("TrafficPoints");
    // Keeps traffic away from the grid and the finish: none in the first 350 m and the last 150 m.
    float from = 350, to = line.length() - 150;
    for (int i = 0; i < plan_.traffic; ++i) {
        // Each car stands in the middle of an equal share. With 10 cars on 3000 m a share is 250
        // m, and the first stands at 475.
        TrackLine::Sample s = line.at(glm::mix(from, to, (static_cast<float>(i) + 0.5f) / static_cast<float>(plan_.traffic)));
        // Metres from the middle, to the right if positive. Neighbours in the row always change
        // sides, so two cars in succession do not block one half.
        static constexpr float kLanes[] = {3, -9, 9, -3};
        points.object("Traffic " + std::to_string(i)).at(s.position + s.right * kLanes[i % 4], s.forward);
    }
}

void TrackWriter::roadBlocks(SceneXml road, const TrackLine& line, const std::vector<TrackMouth>& mouths,
                             const std::string& tag) {
    const SceneXml blocks = road.object("RoadBlocks");
    for (std::size_t i = 0; i < mouths.size(); ++i) {
        SceneryMesh boards = closingBoards(line, mouths[i], theme_);
        // The boards stand in the open, so they get the open light before they are stored.
        open_.bake(boards, 0);
        const std::string n = std::to_string(i), path = mesh(boards, tag + "block_" + n, "Tracks/Land");
        // Inactive at first. The road system knows them by these names, through the list that
        // road() writes in the same order.
        const SceneXml block = blocks.object("RoadBlock " + n, {{"tag", "RoadSide"}, {"layer", "RoadSide"}, {"active", false}});
        renderer(block, path);
        barrierCollider(block, path);
    }
    // Whoever still gets behind the barrier there comes back. Short boxes, for they must not reach into the road's bend.
    int resets = 0;
    for (const TrackMouth& mouth : mouths) {
        // Boxes of at least 25 m, unless the mouth is shorter: 60 m give two of 30 m. The length
        // is shared out evenly so that they leave no gap.
        auto count = std::max(1, static_cast<int>((mouth.to - mouth.from) / 25));
        float length = (mouth.to - mouth.from) / static_cast<float>(count);
        for (int k = 0; k < count; ++k) {
            TrackLine::Sample s = line.at(mouth.from + (static_cast<float>(k) + 0.5f) * length);
            const SceneXml reset = blocks.object("ResetCar " + std::to_string(resets++), {{"layer", "Item"}});
            // The middle is 24 m beyond the edge and the box 30 m wide, so it begins 9 m beyond
            // the edge, behind the barrier and the boards.
            reset.at(s.position + s.right * (mouth.side * (s.width / 2 + 24)), s.forward);
            reset.add("BoxCollider", {{"isTrigger", true}, {"size", Vec3(30, 12, length)}});
            reset.add("Item", {{"iType", "ResetCar"}});
        }
    }
}

// Three flights over the grid while the countdown runs, each two seconds long: down to the player's car in front, along the cars
// or round the only rival, to where the chase begins.
void TrackWriter::startShow(SceneXml road, SceneXml system, const TrackLine& line) {
    // Slot 0 is even and so on the left, which makes `own` negative. The rival is looked for in
    // the last slot on the right, which needs an even number of slots.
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
    const auto place = [&](const Point& p) { return SceneXml::Field("pos", line.point(p.along, p.side, p.up)); };
    // Each flight is written twice: as objects with places under the road, and as paths to them in
    // the system's list. Target n belongs to set n, so both must be numbered in the order of the
    // flights.
    const auto film = [&](const char* list, const std::string& name, const std::array<Flight, 3>& flights) {
        const SceneXml root = road.object(name),
                       sets = system
                                  .add(list, {{"lookAtType", std::vector<std::string>(3, "TargetTransform")},
                                              {"lookAtTarget", numbered(name + "/Target", 3)}})
                                  .add("pathSet");
        for (int number = 0; const Flight& flight : flights) {
            const std::string n = std::to_string(number++);
            sets.add("set", {{"pathNode", numbered(name + "/Set " + n + "/Point", 3)}});
            const SceneXml way = root.object("Set " + n);
            for (std::size_t i = 0; i < 3; ++i) way.object("Point " + std::to_string(i), {place(flight.way[i])});
            root.object("Target " + n, {place(flight.target)});
        }
    };
    // The two films differ only in the middle flight; the first and last are the same places,
    // written again under the other name.
    film("startCamPath", "StartCam", {fall, field, round});
    film("startCamPath_OneVsOne", "DuelCam", {fall, rival, round});
}

// Signs on the display before each real bend.
void TrackWriter::guidePosts(SceneXml road, const TrackPlan::Variant& variant) {
    constexpr float kLength = 90, kBefore = 110; // metres
    const SceneXml posts = road.object("GuidePosts");
    for (int count = 0; const TrackBend& bend : variant.bends()) {
        // In degrees. Weaker bends get no sign, to either side.
        if (std::abs(bend.turn) < 35) continue;
        // The box is 90 m long with its middle 65 m before the bend, so the sign is on from 110 m
        // to 20 m before it.
        const TrackLine::Sample s = variant.line.at(bend.from - kBefore + kLength / 2);
        // A positive turn goes right. From kDriftTurn on, the sign is the big one.
        const std::string sign =
            std::string(bend.turn > 0 ? "Right" : "Left") + (std::abs(bend.turn) >= kDriftTurn ? "_Big" : "");
        const SceneXml post = posts.object("GuidePost " + std::to_string(count++), {{"layer", "Item"}});
        post.at(s.position + Vec3(0, 3, 0), s.forward);
        // With the middle 3 m above the road the box reaches from 3 m below to 9 m above it, so
        // slopes and jumps within its length don't carry a car past it.
        post.add("BoxCollider", {{"isTrigger", true}, {"size", Vec3(44, 12, kLength)}});
        post.add("Item", {{"iType", "GuidePost"}, {"guidePostType", sign}});
    }
}

void TrackWriter::mapLine(SceneXml road, const TrackLine& line, const std::string& tag) {
    SceneryMesh map;
    // Quads of about 20 m. The last one ends at the line's full length, which is the finish again,
    // so the ring closes.
    auto count = static_cast<int>(line.length() / 20);
    for (int i = 0; i < count; ++i) {
        auto point = [&](int k, float side) {
            return line.point(line.length() * static_cast<float>(k) / static_cast<float>(count), side);
        };
        map.quad(point(i, -16), point(i + 1, -16), point(i + 1, 16), point(i, 16), Color(0.95f, 0.96f, 1, 1));
    }
    // The finish is a bar 52 m wide across a road drawn 32 m wide. It lies 1 m higher, so that it
    // covers the road when seen from above.
    map.quad(line.point(-8, -26, 1), line.point(8, -26, 1), line.point(8, 26, 1), line.point(-8, 26, 1),
             Color(1, 0.35f, 0.13f, 1));
    // Stored without baking, so the map has the same colours in each scene.
    renderer(road.object("Map", {{"layer", "Map"}}), mesh(map, tag + "map", "Tracks/Land"));
}

std::vector<TrackMouth> findMouths(const TrackPlan& plan, std::size_t variant) {
    const TrackLine& line = plan.variants[variant].line;
    std::vector<TrackMouth> mouths;
    constexpr float kStep = 4;
    for (float side : {-1.0f, 1.0f})
        for (float d = 0; d < line.length(); d += kStep) {
            TrackLine::Sample s = line.at(d);
            // The probe stands 1 m behind the verge, where this road has ended. If another
            // variant's road is there, the barrier closes it off.
            Vec3 p = s.position + s.right * (side * (s.width / 2 + kVerge + 1));
            bool open = std::any_of(plan.variants.begin(), plan.variants.end(), [&](const TrackPlan::Variant& other) {
                return &other.line != &line && other.line.beyondEdge({p.x, p.z}) < 0;
            });
            if (!open) continue;
            // Samples are 4 m apart and the limit is 6, so only neighbouring samples join; a
            // single miss leaves 8 m and opens a new mouth. The side is compared because the right
            // side's search follows the left one in the same list.
            if (!mouths.empty() && mouths.back().side == side && d - mouths.back().to <= kStep * 1.5f)
                mouths.back().to = d;
            else
                mouths.push_back({d, d, side});
        }
    // `to` is the last sample that was open, so a mouth needs three samples in a row to stay.
    // Shorter ones would hardly hold a board.
    std::erase_if(mouths, [](const TrackMouth& m) { return m.to - m.from < 8; });
    return mouths;
}
