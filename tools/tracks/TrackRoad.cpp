/*
 * Builds the meshes of one variant's road: what is seen, near and far, and what cars collide with.
 * sweepRoad cuts the closed line into pieces, lets sweepSurface lay the asphalt and Sides line
 * both edges, then has the marks painted into the finished pieces and sweeps the collision meshes
 * along the whole line. The surface carries road coordinates and a code in its vertices instead of
 * a picture. lightRoad later replaces the vertex colours but keeps that code, and paintRoad
 * computes the colour of a point from both.
 */
#include "TrackRoad.h"

#include <algorithm>

#include "TrackSweep.h"
#include "TrackWorks.h"

using namespace track_rules;

namespace {

// Both are aims: sweepRoad fits whole pieces and an even number of steps to the line, so real ones
// differ a little.
constexpr float kPieceLength = 240, kStep = 10;
constexpr float kBarrierHeight = 1.6f, kBarrierDepth = 2.5f, kWallHeight = 12;

// Outside of a bend: a concrete wall and arrow boards; a rail elsewhere.
bool bendOutside(const TrackLine::Sample& s, float side) { return s.curvature * side < -1.0f / 420; }
// Reaches further than bendOutside: a bend of 500 m radius gets kerbs but no wall or arrow boards.
bool kerb(const TrackLine::Sample& s) { return std::abs(s.curvature) > 1.0f / 520; }

// Alpha tells the kind of surface and whether a kerb lines it.
Color surfaceCode(int kind, bool kerb) { return Color(1, 1, 1, static_cast<float>(kind * 2 + (kerb ? 1 : 0)) / 16); }

// Columns are given for a road whose drivable edge is at kRoadEdge. Each row stretches them to the
// real width but stores the original column as the texture coordinate, so painted lines follow the
// road as it widens.
void sweepSurface(const TrackPlan& plan, std::size_t variant, float from, float to, int steps, const std::vector<float>& columns,
                  SceneryMesh& mesh) {
    const TrackLine& line = plan.variants[variant].line;
    auto width = static_cast<std::uint32_t>(columns.size());
    auto row = [&](float d, int kind) {
        TrackLine::Sample s = line.at(d);
        Vec3 normal = glm::normalize(glm::cross(s.forward, s.right));
        for (float column : columns) {
            // Inside the edge the column is scaled, beyond it metres stay metres. On a road 30 m
            // wide, a column at half of kRoadEdge lies 7.5 m out and one at kRoadEdge + 1.2 lies
            // 16.2 m out.
            float half = s.width / 2, beyond = std::max(0.0f, std::abs(column) - kRoadEdge);
            float x = std::min(std::abs(column), kRoadEdge) * half / kRoadEdge + beyond;
            mesh.vertices.push_back(
                {s.position + s.right * (column < 0 ? -x : x), normal, surfaceCode(kind, kerb(s)), {column, d}});
        }
    };
    int last = -1;
    for (int i = 0; i < steps; ++i) {
        // Computed from the index rather than summed up, so a step starts exactly where the one
        // before ended.
        const float a = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)),
                    b = glm::mix(from, to, static_cast<float>(i + 1) / static_cast<float>(steps));
        const int kind = plan.stretches.empty() ? 0 : plan.character(variant, (a + b) / 2).surface;
        // Steps of one kind share the row between them. Where the kind changes the row is laid
        // twice with different codes; sharing it would blend the codes across a step into kinds
        // that are not there.
        if (kind != last) row(a, kind);
        last = kind;
        row(b, kind);
        // The last two rows are the ends of this step, whether or not a new one was started. With
        // 6 columns, 12 vertices give 0 and the next 6 give 6.
        auto first = static_cast<std::uint32_t>(mesh.vertices.size()) - 2 * width;
        for (std::uint32_t c = 0; c + 1 < width; ++c) {
            std::uint32_t v = first + c, w = v + width;
            mesh.indices.insert(mesh.indices.end(), {v, w, w + 1, v, w + 1, v + 1});
        }
    }
}

using Profile = TrackProfile;
constexpr float kMiddle = -1000; // a gap that ends at the middle of the road

Vec3 place(const TrackLine::Sample& s, float side, Profile p) { return besideRoad(s, side, p); }

// The near mesh gets board, chevrons and post, the far one just the board. `side` is the outside
// of the bend, 1 for the right of the sample given.
void arrowBoard(const TrackLine::Sample& s, float side, const Theme& theme, SceneryMesh& near, SceneryMesh& far) {
    Vec3 foot = s.position + s.right * (side * (s.width / 2 + 3.4f)), right = s.right, ahead(s.forward.x, 0, s.forward.z);
    // 0.35 along the road to 1 across it is about 19 degrees.
    right = glm::normalize(right + ahead * (0.35f * side)); // turned a little towards the driver
    Vec3 base = foot + Vec3(0, 1.1f, 0), up(0, 1.5f, 0), half = right * 1.1f,
         front = glm::normalize(glm::cross(right, kUp)) * 0.04f;
    // Chevrons lie 4 cm before the board and must be on the side that approaching drivers see,
    // whichever way the cross product came out.
    if (glm::dot(front, s.forward) > 0) front = -front;
    auto board = [&](SceneryMesh& mesh) { mesh.quad(base - half, base - half + up, base + half + up, base + half, theme.sign); };
    board(near);
    board(far);
    for (float x : {-1.0f, 1.0f}) { // two chevrons pointing to the inside of the bend
        Vec3 tip = base + up * 0.5f - right * (side * 0.42f) + right * (x * 0.48f) + front;
        Vec3 back = right * (side * 0.55f), thick = right * (side * 0.42f);
        for (float y : {-1.0f, 1.0f}) {
            Vec3 end = tip + back + up * (0.42f * y);
            // Mirroring by side or by y each reverses the order of the corners. Swapping them when
            // just one applies keeps the chevron's faces towards the driver.
            if ((side > 0) == (y > 0))
                near.quad(tip, end, end + thick, tip + thick, theme.signMark);
            else
                near.quad(end, tip, tip + thick, end + thick, theme.signMark);
        }
    }
    // The post begins 0.3 m below the road, as the land beside it falls away.
    near.quad(base - right * 0.05f - Vec3(0, 1.4f, 0), base - right * 0.05f, base + right * 0.05f,
              base + right * 0.05f - Vec3(0, 1.4f, 0), theme.railPost);
}

// The same place for those who come the other way.
TrackLine::Sample turnedRound(TrackLine::Sample s) {
    // Right turns with forward, so callers have to negate their side as well to stay at the same
    // spot.
    s.forward = -s.forward;
    s.right = -s.right;
    return s;
}

// A flat post across the road, seen from both ways.
void upright(SceneryMesh& mesh, Vec3 foot, Vec3 half, float low, float high, Color color) {
    // Taken before the quad is added: the second pair of triangles uses its four vertices again in
    // the opposite order to show the back.
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    mesh.quad(foot - half + kUp * low, foot - half + kUp * high, foot + half + kUp * high, foot + half + kUp * low, color);
    mesh.indices.insert(mesh.indices.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
}

// What lines one side of a step of the road.
class Sides {
public:
    // Keeps references to everything but the index, so plan, theme, banners and piece must outlive
    // it. sweepRoad makes one for each piece.
    Sides(const TrackPlan& plan, std::size_t variant, const Theme& theme, const std::vector<SignSheet::Region>& banners,
          TrackRoadPiece& piece)
        : plan_(plan), variant_(variant), line_(plan.variants[variant].line), theme_(theme), banners_(banners), piece_(piece) {}

    void sweep(float from, float to, int steps) {
        for (int i = 0; i < steps; ++i) {
            const float a = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps));
            const float b = glm::mix(from, to, static_cast<float>(i + 1) / static_cast<float>(steps));
            const TrackLine::Sample s = line_.at(a), middle = line_.at((a + b) / 2);
            TrackLine::Sample e = line_.at(b);
            // The step that ends at the finish wraps to 0. On 3000 m it would run from 2990 to 0,
            // and wall() would put its middle joint at 1495 instead of 2995.
            if (e.distance < s.distance) e.distance += line_.length();
            const RoadCharacter like = plan_.character(variant_, (a + b) / 2);
            // Close to the land a deck needs no underside and gets the usual bank instead.
            const bool raised = like.deck && middle.position.y > like.deck->land + 0.3f;
            if (raised)
                for (SceneryMesh* mesh : {&piece_.sides, &piece_.sidesFar}) sweepDeck({s, e, i}, *like.deck, theme_, *mesh);
            if (like.tunnel) {
                sweepTunnel({s, e, i}, *like.tunnel, theme_, piece_.sides, piece_.sidesFar);
                // A tunnel brings its own sides, so verge, barriers, banners and posts are left
                // out.
                continue;
            }
            for (float side : {-1.0f, 1.0f}) {
                if (!raised) // the bank goes down below the land
                    for (SceneryMesh* mesh : {&piece_.sides, &piece_.sidesFar})
                        sweepStrip(s, e, side, {kVerge, 0}, {kVerge + 2.9f, -0.75f}, theme_.verge, ground(s, side), *mesh);
                const bool outside = bendOutside(middle, side);
                // A plain rail becomes a wall on the outside of bends; a pavement stays one even
                // there.
                if (like.barrier == TrackStretch::Wall || like.barrier == TrackStretch::Parapet ||
                    (outside && like.barrier == TrackStretch::Rail))
                    wall(s, e, side, i, outside, like.barrier == TrackStretch::Parapet);
                else if (like.barrier == TrackStretch::Pavement)
                    pavement(s, e, a, b, side);
                else
                    rail(s, e, a, b, side);
                if (!outside) banner(s, e, side, like.barrier != TrackStretch::Rail);
                // Boards for the two directions take turns, so each direction sees one about every
                // 20 m. As pieces have an even number of steps, the alternation goes on from piece
                // to piece.
                if (outside && i % 2) arrowBoard(s, side, theme_, piece_.sides, piece_.sidesFar);
                if (outside && i % 2 == 0) arrowBoard(turnedRound(s), -side, theme_, piece_.sides, piece_.sidesFar);
                if (i % 2 == 0 && !outside && like.barrier == TrackStretch::Rail) post(s, side);
            }
        }
    }

private:
    // For parts that look the same near and far; details go to piece_.sides alone.
    void both(const TrackLine::Sample& s, const TrackLine::Sample& e, float side, Profile a, Profile b, Color low, Color high) {
        for (SceneryMesh* mesh : {&piece_.sides, &piece_.sidesFar}) sweepStrip(s, e, side, a, b, low, high, *mesh);
    }

    void wall(const TrackLine::Sample& s, const TrackLine::Sample& e, float side, int i, bool outside, bool withRail) {
        const Color low = theme_.wall, high = i % 2 ? theme_.wall : Color(Vec3(theme_.wall) * 0.94f, 0);
        // Alternates between the kerb colours on the outside of a bend; elsewhere it is the wall's
        // own shade.
        const Color band = outside ? i % 2 ? theme_.kerbA : theme_.kerbB : high;
        both(s, e, side, {kVerge, 0}, {kVerge + 0.12f, 0.62f}, low, high);
        both(s, e, side, {kVerge + 0.12f, 0.62f}, {kVerge + 0.16f, 0.95f}, band, band);
        sweepStrip(s, e, side, {kVerge + 0.16f, 0.95f}, {kVerge + 0.5f, 0.95f}, high, high, piece_.sides);
        const Color joint(Vec3(theme_.wall) * 0.45f, 0); // between its blocks
        // Joints at the start and the middle of a step, about 5 m apart. The end is left to the
        // next step, which would draw it again.
        for (float share : {0.0f, 0.5f}) {
            const float at = glm::mix(s.distance, e.distance, share);
            // The joint leans back like the wall but stays a few centimetres in front of it over
            // the whole height, or the two would flicker.
            const float edge = kVerge - 0.03f;
            sweepStrip(line_.at(at), line_.at(at + 0.16f), side, {edge, 0}, {edge + 0.15f, 0.95f}, joint, joint, piece_.sides);
        }
        if (!withRail) return;
        // A railLight with alpha 0 counts as none, and the plain rail colour is used.
        const Color rail = theme_.railLight.a > 0 ? theme_.railLight : theme_.rail;
        both(s, e, side, {kVerge + 0.4f, 1.3f}, {kVerge + 0.4f, 1.42f}, rail, rail);
        // Starts at 0.9 m, just under the wall's top at 0.95.
        upright(piece_.sides, besideRoad(s, side, {kVerge + 0.42f, 0}), s.right * 0.06f, 0.9f, 1.4f, rail);
    }

    void rail(const TrackLine::Sample& s, const TrackLine::Sample& e, float a, float b, float side) {
        const Color dark(Vec3(theme_.rail) * 0.62f, theme_.rail.a);
        // Two strips meet in a fold 0.6 m up, the part nearest to the road. The far mesh has one
        // flat strip from the same bottom to the same top.
        sweepStrip(s, e, side, {kVerge + 0.1f, 0.44f}, {kVerge, 0.6f}, dark, theme_.rail, piece_.sides);
        sweepStrip(s, e, side, {kVerge, 0.6f}, {kVerge + 0.08f, 0.84f}, dark, theme_.rail, piece_.sides);
        sweepStrip(s, e, side, {kVerge, 0.44f}, {kVerge, 0.84f}, dark, theme_.rail, piece_.sidesFar);
        for (float share : {0.0f, 0.5f}) {
            // Mixes a and b, which do not wrap at the finish.
            const TrackLine::Sample p = line_.at(glm::mix(a, b, share));
            upright(piece_.sides, besideRoad(p, side, {kVerge + 0.18f, 0}), p.right * 0.07f, -0.3f, 0.8f, theme_.railPost);
        }
    }

    // A kerbstone and a railing between the lanes and those who walk.
    void pavement(const TrackLine::Sample& s, const TrackLine::Sample& e, float a, float b, float side) {
        const Color stone = theme_.kerbB;
        both(s, e, side, {kVerge, 0}, {kVerge + 0.03f, 0.2f}, stone, stone);
        // Three metres of pavement with a slight fall, shading from the verge's colour to that of
        // the land beyond it.
        both(s, e, side, {kVerge + 0.03f, 0.2f}, {kVerge + 3, 0.16f}, theme_.verge, ground(s, side));
        for (float height : {0.5f, 0.88f})
            sweepStrip(s, e, side, {kVerge + 0.1f, height}, {kVerge + 0.1f, height + 0.09f}, theme_.rail, theme_.rail,
                       piece_.sides);
        // One slightly thicker bar stands for both railings from afar.
        sweepStrip(s, e, side, {kVerge + 0.1f, 0.86f}, {kVerge + 0.1f, 0.99f}, theme_.rail, theme_.rail, piece_.sidesFar);
        for (float share : {0.0f, 0.25f, 0.5f, 0.75f}) {
            const TrackLine::Sample p = line_.at(glm::mix(a, b, share));
            upright(piece_.sides, besideRoad(p, side, {kVerge + 0.12f, 0}), p.right * 0.05f, 0.15f, 1, theme_.railPost);
        }
    }

    // A few of a kind hang side by side; in the open land seldom.
    void banner(const TrackLine::Sample& s, const TrackLine::Sample& e, float side, bool often) {
        // The seed depends on nothing but a 40 m block and the side, so the steps of a block come
        // to the same choice and picture without any shared state. On the right, distances from 80
        // to below 120 give 2 * 2 + 1 = 5.
        SceneryRandom random(static_cast<std::uint64_t>(s.distance / 40) * 2 + (side > 0));
        // The test for an empty list comes first, so pick below is never asked to choose from
        // nothing.
        if (banners_.empty() || random.value() > (often ? 0.36f : 0.12f)) return;
        const SignSheet::Region& picture = banners_[random.pick(banners_.size())];
        auto corner = [&](float share, float up) {
            const Profile on{kVerge - 0.06f, up};
            // Seen from the road, the way ahead is to the right on the left barrier but to the
            // left on the right one. Turning the share round there keeps pictures from being
            // mirrored.
            return glm::mix(besideRoad(s, side, on), besideRoad(e, side, on), side > 0 ? 1 - share : share);
        };
        piece_.banners.texturedQuad(corner(0.06f, 0.2f), corner(0.06f, 1.05f), corner(0.94f, 1.05f), corner(0.94f, 0.2f),
                                    picture.low, picture.high, Color(1, 1, 1, theme_.night ? 0.45f : 0.1f));
    }

    Color ground(const TrackLine::Sample& s, float side) const { // what the land beside the road looks like here
        // Looked up 3 m behind the barrier line, where the bank or pavement runs out, so that its
        // edge matches the land.
        const Vec3 place = besideRoad(s, side, {kVerge + 3, 0});
        return plan_.landscape.roadside(theme_.land, {place.x, place.z});
    }

    void post(const TrackLine::Sample& s, float side) { // the eye reads speed from them
        const Vec3 foot = besideRoad(s, side, {kVerge + 0.75f, 0}), half = s.right * 0.09f;
        upright(piece_.sides, foot, half, 0, 0.95f, Color(0.92f, 0.9f, 0.86f, 0));
        upright(piece_.sides, foot, half, 0.95f, 1.2f, theme_.reflector);
    }

    const TrackPlan& plan_;
    std::size_t variant_;
    const TrackLine& line_;
    const Theme& theme_;
    const std::vector<SignSheet::Region>& banners_;
    TrackRoadPiece& piece_;
};

// A long closed strip of triangles for collisions: each pair of neighbouring corners of the profile makes one face.
MeshData sweepCollision(const TrackLine& line, const std::vector<Profile>& profile, float side) {
    // The count is rounded down, so steps are a little longer than 4 m: 3001 m make 750 steps.
    constexpr float kStepLength = 4;
    MeshData mesh;
    auto count = static_cast<std::uint32_t>(line.length() / kStepLength), width = static_cast<std::uint32_t>(profile.size());
    for (std::uint32_t i = 0; i < count; ++i) {
        TrackLine::Sample s = line.at(line.length() * static_cast<float>(i) / static_cast<float>(count));
        for (Profile p : profile) mesh.positions.push_back(place(s, side, p));
    }
    for (std::uint32_t i = 0; i < count; ++i)
        for (std::uint32_t c = 0; c + 1 < width; ++c) {
            // The last ring joins the first, which closes the strip without a second ring at the
            // finish.
            std::uint32_t a = i * width + c, b = (i + 1) % count * width + c;
            // The profile is mirrored on the left, which would turn its faces round; the reversed
            // order makes up for it.
            if (side > 0)
                mesh.indices.insert(mesh.indices.end(), {b, b + 1, a + 1, b, a + 1, a});
            else
                mesh.indices.insert(mesh.indices.end(), {a, a + 1, b + 1, a, b + 1, b});
        }
    return mesh;
}

} // namespace

// The order matters: pieces are complete before marks are painted, since the marks are added by
// reference and a growing list would move them.
TrackRoad sweepRoad(const TrackPlan& plan, std::size_t variant, const Theme& theme, const SignSheet& signs) {
    const TrackLine& line = plan.variants[variant].line;
    std::vector<SignSheet::Region> banners;
    for (const auto& [name, region] : signs.regions)
        if (name.starts_with("Barrier")) banners.push_back(region);
    TrackRoad road;
    // A line of 3000 m gives 13 pieces of about 231 m.
    auto count = static_cast<int>(std::ceil(line.length() / kPieceLength));
    float edge = kRoadEdge + kVerge;
    for (int i = 0; i < count; ++i) {
        float from = line.length() * static_cast<float>(i) / static_cast<float>(count);
        float to = line.length() * static_cast<float>(i + 1) / static_cast<float>(count);
        // Rounded to an even number: the far surface takes half the steps, and the sides alternate
        // boards, posts and shades. For 231 m that is 24 steps of 9.6 m.
        auto steps = static_cast<int>(std::round((to - from) / kStep / 2)) * 2;
        TrackRoadPiece piece;
        // What a wet road mirrors would jump from one step to the next of a bend.
        const TrackLine::Sample middle = line.at((from + to) / 2);
        // Judged by the middle of the piece alone, for its whole length.
        const bool mirrors = plan.character(variant, middle.distance).surface == TrackStretch::Wet;
        const int fine = mirrors && std::abs(middle.curvature) > 1.0f / 600 ? 2 * steps : steps;
        // lightRoad lights vertices and nothing between them, so the light of a lamp needs more
        // columns to show.
        if (theme.night) // lamps make pools of light
            sweepSurface(plan, variant, from, to, fine, {-edge, -kRoadEdge, -8, -4, 0, 4, 8, kRoadEdge, edge}, piece.surface);
        else
            sweepSurface(plan, variant, from, to, fine, {-edge, -kRoadEdge, -4, 4, kRoadEdge, edge}, piece.surface);
        sweepSurface(plan, variant, from, to, steps / 2, {-edge, edge}, piece.surfaceFar);
        Sides(plan, variant, theme, banners, piece).sweep(from, to, steps);
        road.pieces.push_back(std::move(piece));
    }
    // Takes distances from beyond either end, as marks may cross the finish: -10 on 3000 m is
    // 2990, in the last piece. The remainder guards against rounding up to one past it.
    auto piece = [&](float d) -> TrackRoadPiece& {
        return road.pieces[static_cast<std::size_t>(maths::repeat(d, line.length()) / line.length() * static_cast<float>(count)) %
                           road.pieces.size()];
    };
    paintRoadMarks(
        plan, variant, [&](float d) -> SceneryMesh& { return piece(d).sides; },
        [&](float d) -> SceneryMesh& { return piece(d).shade; });
    // Two halves from the middle out to the back of the barriers, 3.7 m beyond the edge, so no gap
    // opens under them.
    road.ground = sweepCollision(line, {{kMiddle, 0}, {kVerge + kBarrierDepth, 0}}, 1);
    road.ground.append(sweepCollision(line, {{kMiddle, 0}, {kVerge + kBarrierDepth, 0}}, -1));
    for (int k = 0; k < 2; ++k) {
        float side = k ? 1.0f : -1.0f;
        // Index 0 is the left side, 1 the right. The faces start 1 m below the road, which leaves
        // no slit at its edge.
        road.barriers[k] = sweepCollision(
            line,
            {{kVerge, -1}, {kVerge, kBarrierHeight}, {kVerge + kBarrierDepth, kBarrierHeight}, {kVerge + kBarrierDepth, -1}},
            side);
        // Goes on from the barrier's top at 1.6 m up to 12 m, as a mesh of its own.
        road.walls[k] =
            sweepCollision(line, {{kVerge, kBarrierHeight}, {kVerge, kWallHeight}, {kVerge + kBarrierDepth, kWallHeight}}, side);
    }
    return road;
}

// Overwrites the colour, so lighting again does not add up. Alpha has to survive, because
// paintRoad reads the surface code from it.
void lightRoad(SceneryMesh& surface, const SceneryLight& light) {
    for (auto& v : surface.vertices)
        v.color = Color(Vec3(screenColor(light.light(v.position, v.normal) * kRoadLight)), v.color.a);
}

Vec3 paintRoad(const Theme& theme, Color color, Vec2 uv, float footprint) {
    // The lower limit keeps the divisions by blur finite when the footprint is 0.
    float x = std::abs(uv.x), blur = std::max(footprint, 0.01f);
    auto band = [blur](float v, float middle, float half) {
        return maths::clamp01((half - std::abs(v - middle)) / blur + 0.5f) * std::min(1.0f, 2 * half / blur);
    };
    // Peaks 1.5 m from the middle and every 3 m from there, which moves the share of worn asphalt
    // between 0.25 and 0.6.
    float tracks = std::abs(std::sin(uv.x * (kPi / 3))); // wheels have polished the lanes
    Vec3 paint = glm::mix(Vec3(theme.asphalt), Vec3(theme.worn), 0.25f + 0.35f * tracks);
    // The coarse noise is drawn out along the road. The fine one fades until the footprint reaches
    // 0.1 m, beyond which it would only shimmer.
    paint *= 1 + 0.05f * sceneryNoise(uv * Vec2(0.35f, 0.06f), 3) +
             0.06f * sceneryNoise(uv * 7.0f, 5) * maths::clamp01(1 - footprint * 10);
    // The two sides read different rows of the noise, so their edges are not mirror images.
    float ragged = kRoadEdge + 0.25f * sceneryNoise(Vec2(uv.y * 0.5f, uv.x > 0 ? 1.0f : 9.0f), 8);
    // Runs from -6 to 6, with 0 in the middle of a dash: 4 m painted, 8 m free.
    float dash = maths::repeat(uv.y, 12) - 6;
    paint = glm::mix(paint, Vec3(theme.edgeLine), 0.9f * band(x, kRoadEdge - 0.8f, 0.13f));
    paint = glm::mix(paint, Vec3(theme.edgeLine), 0.9f * band(x, kRoadEdge / 2, 0.11f) * band(dash, 0, 2));
    // As x has no sign, this paints two lines, each 0.2 m wide and 0.22 m from the middle.
    paint = glm::mix(paint, Vec3(theme.middleLine), 0.95f * band(x, 0.22f, 0.1f));
    float beyond = maths::clamp01((x - ragged) / blur + 0.5f);
    Vec3 verge = theme.verge;
    // Undoes surfaceCode: kind 1 with a kerb is 3 / 16, and 3 + 0.5 cut off is 3 again. Odd codes
    // have a kerb.
    const int code = static_cast<int>(color.a * 16 + 0.5f);
    if (code % 2) {
        // A kerb has a straight edge in place of the ragged one, and its colours change every 2.5
        // m.
        beyond = maths::clamp01((x - kRoadEdge) / blur + 0.5f);
        verge = glm::mix(Vec3(theme.kerbB), Vec3(theme.kerbA), band(maths::repeat(uv.y, 5) - 2.5f, 0, 1.25f));
    }
    // Divides out the kRoadLight that lightRoad multiplied in. The power is there because the
    // vertex colour is already a screen colour while the factor was applied to light.
    return Vec3(color) * glm::mix(paint, verge, beyond) / std::pow(kRoadLight, 1 / 2.2f);
}
